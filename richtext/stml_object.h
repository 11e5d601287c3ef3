#pragma once

#include "richtext/stml_item.h"

// Something with a size of its own: it stands in a line of text or is a block.
class YSTMLObject : public YSTMLItem {
public:
    // Without the sizes that the markup states.
    virtual YSize GetNaturalSize(const YSTMLContext& context) const { return (void)context, YSize{1, 1}; }
    int GetMinimalWidth(const YSTMLContext& context) override { return GetNaturalSize(context).width; }
    void Paint(const YSTMLContext& context, const YRect& rect, bool isInverted) override;

    YSTMLSize widthSize;
    YSTMLSize heightSize;
    YHorizontalObjectLayout horizontal = YHorizontalObjectLayout::Left;
    YVerticalObjectLayout vertical = YVerticalObjectLayout::Center;

protected:
    int Arrange(const YSTMLContext& context, int width, int room, int& usedWidth) override;
    // Into its final place.
    virtual void PaintObject(const YSTMLContext& context, const YRect& rect, bool isInverted) const = 0;
};

class YSTMLImage final : public YSTMLObject {
public:
    std::unique_ptr<YSTMLItem> Clone() const override { return std::make_unique<YSTMLImage>(*this); }
    YSize GetNaturalSize(const YSTMLContext& context) const override;

    // The number of a picture of the document's, or one of the style's.
    std::variant<int, YStdIcon, YStdBitmap> source = 0;

private:
    const YBitmap* Find(const YSTMLContext& context) const;
    void PaintObject(const YSTMLContext& context, const YRect& rect, bool isInverted) const override;
};

class YSTMLLine final : public YSTMLObject {
public:
    YSTMLLine() { widthSize = {YSTMLSize::Percent, 100, {}}; }
    std::unique_ptr<YSTMLItem> Clone() const override { return std::make_unique<YSTMLLine>(*this); }
    YSize GetNaturalSize(const YSTMLContext& context) const override;

    int thickness = 1;
    YStdColor color = YStdColor::Shape;
    uint8_t alpha = 200;
    int horizontalSpace = 6;
    int verticalSpace = 6;

private:
    void PaintObject(const YSTMLContext& context, const YRect& rect, bool isInverted) const override;
};

class YSTMLRectangle final : public YSTMLObject {
public:
    std::unique_ptr<YSTMLItem> Clone() const override { return std::make_unique<YSTMLRectangle>(*this); }

    YColor color = YColor(255, 0, 0);
    YColor borderColor; // clear: no frame

private:
    void PaintObject(const YSTMLContext& context, const YRect& rect, bool isInverted) const override;
};

// A bar from a middle value to the shown one.
class YSTMLIndicator final : public YSTMLObject {
public:
    std::unique_ptr<YSTMLItem> Clone() const override { return std::make_unique<YSTMLIndicator>(*this); }

    YColor color = YColor(255, 0, 0);
    YColor borderColor = YColor(0, 0, 0);
    double value = 0;
    double minimum = 0;
    double maximum = 1;
    double middle = 0;

private:
    void PaintObject(const YSTMLContext& context, const YRect& rect, bool isInverted) const override;
};
