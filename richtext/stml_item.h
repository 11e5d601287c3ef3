#pragma once

#include "core/rect.h"
#include "graphics/bitmap_cache.h"
#include "graphics/drawer.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

// What a document is measured and painted with.
struct YSTMLContext {
    const YBitmapCache& images;
    YDrawer& drawer;
    YStdFont font; // of text without a font of its own
    YColor color;
    uint64_t operation; // items keep what they found out in the same one
};

// A length as markup states it.
struct YSTMLSize {
    enum Mode { Pixels, Percent, Metric };

    Mode mode = Pixels;
    int value = 0;
    YStyleMetric metric = {};

    bool IsGiven() const { return value != 0 || mode == Metric; }
    // In pixels; percents are those of the room.
    int Resolve(YDrawer& drawer, bool isVertical, int room) const;
};

// A block of a document: a paragraph, a row of a table, a line. A document stacks them from top to bottom.
class YSTMLItem {
public:
    static constexpr int Unlimited = INT32_MAX;

    YSTMLItem() = default;
    virtual ~YSTMLItem() = default;
    YSTMLItem& operator=(const YSTMLItem&) = delete;

    virtual std::unique_ptr<YSTMLItem> Clone() const = 0;
    // The height at a width, which painting uses next. Only rows with a height in percent ask for the room.
    int Layout(const YSTMLContext& context, int width, int room = Unlimited);
    // The same, and how much of the width it needs.
    int Measure(const YSTMLContext& context, int width, int& usedWidth);
    virtual int GetMinimalWidth(const YSTMLContext& context) = 0;
    // What is inverted shows the style's text colour as its background.
    virtual void Paint(const YSTMLContext& context, const YRect& rect, bool isInverted) = 0;
    virtual bool IsMultiLine() const { return false; }

    int GetHeight() const { return height_; }

    bool invert = false;
    uint8_t fillAlpha = 0;
    YColor fill; // clear: none

protected:
    YSTMLItem(const YSTMLItem&) = default;

    virtual int Arrange(const YSTMLContext& context, int width, int room, int& usedWidth) = 0;
    // With so many frames around it. Answers whether the content is inverted.
    bool PaintBackground(const YSTMLContext& context, YRect rect, bool isInverted, int frames = 0,
                         uint8_t frameAlpha = 255) const;

private:
    int height_ = 0;
};

class YSTMLContainer : public YSTMLItem {
public:
    YSTMLContainer() = default;

    std::unique_ptr<YSTMLItem> Clone() const override;
    int GetMinimalWidth(const YSTMLContext& context) override;
    void Paint(const YSTMLContext& context, const YRect& rect, bool isInverted) override;
    bool IsMultiLine() const override;

    template<class Item>
    Item& Add(std::unique_ptr<Item> item)
    {
        Item& added = *item;
        items.push_back(std::move(item));
        return added;
    }

    std::vector<std::unique_ptr<YSTMLItem>> items;

protected:
    YSTMLContainer(const YSTMLContainer& other);
    int Arrange(const YSTMLContext& context, int width, int room, int& usedWidth) override;
    // Only those that the clip rectangle touches.
    void PaintItems(const YSTMLContext& context, const YRect& rect, bool isInverted) const;
};

// The second colour of a gradient that makes areas look like more than paper.
YColor GetGradientColor(YColor color);
