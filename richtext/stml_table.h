#pragma once

#include "richtext/stml_item.h"

class YSTMLTableCell final : public YSTMLContainer {
public:
    YSTMLTableCell() = default;

    std::unique_ptr<YSTMLItem> Clone() const override;
    int GetMinimalWidth(const YSTMLContext& context) override;
    void Paint(const YSTMLContext& context, const YRect& rect, bool isInverted) override;

    // The width that the content takes in one line, with the margins. Found once in each operation: rows in rows would
    // ask for it again and again.
    int GetNaturalWidth(const YSTMLContext& context);
    int GetMargin() const { return padding + border; }

    YSTMLSize widthSize = {YSTMLSize::Percent, 0, {}}; // 0 percent: a share of the rest
    int padding = 2;
    int border = 0; // frames of one pixel
    uint8_t borderAlpha = 255;
    YVerticalObjectLayout vertical = YVerticalObjectLayout::Top;
    bool isAutoSized = false;

protected:
    int Arrange(const YSTMLContext& context, int width, int room, int& usedWidth) override;

private:
    YSTMLTableCell(const YSTMLTableCell& other) = default;

    int contentHeight_ = 0;
    int naturalWidth_ = 0;
    uint64_t naturalFor_ = 0;
};

class YSTMLTableRow final : public YSTMLItem {
public:
    YSTMLTableRow() = default;

    std::unique_ptr<YSTMLItem> Clone() const override;
    int GetMinimalWidth(const YSTMLContext& context) override;
    void Paint(const YSTMLContext& context, const YRect& rect, bool isInverted) override;
    bool IsMultiLine() const override;

    std::vector<std::unique_ptr<YSTMLTableCell>> cells;
    YSTMLSize heightSize;
    int padding = 0;
    int border = 0;
    uint8_t borderAlpha = 255;
    int cellSpacing = 0;

protected:
    int Arrange(const YSTMLContext& context, int width, int room, int& usedWidth) override;

private:
    // Columns of fixed width, and others that share the rest in percents.
    struct Columns {
        std::vector<int> widths;
        std::vector<int> shares; // 0: fixed
        int64_t fixed = 0;
    };

    YSTMLTableRow(const YSTMLTableRow& other);
    int GetMargins() const;
    Columns GetFixedColumns(const YSTMLContext& context) const;
    Columns GetColumns(const YSTMLContext& context, int width) const;
    // Of the width that shares need so that each column has what it asks for.
    template<class GetNeed>
    int64_t GetNeededWidth(const Columns& columns, GetNeed getNeed) const;
};
