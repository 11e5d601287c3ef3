/*
 * Lays out and paints table rows and their cells. A row first divides its width into columns, some
 * fixed and some sharing the rest in percents, then arranges each cell in its column and takes the
 * height of the tallest. Painting works the columns out again from the rectangle it is given,
 * while each cell relies on the content height that its last arrangement left behind, so layout
 * has to come before painting.
 */
#include "richtext/stml_table.h"

#include <algorithm>

namespace {

// Widths are summed in 64 bits; the cap lets them fit an int and stay below Unlimited.
int ToInt(int64_t length)
{
    return static_cast<int>(std::min<int64_t>(length, YSTMLItem::Unlimited / 2));
}

} // namespace

// --- Cells

std::unique_ptr<YSTMLItem> YSTMLTableCell::Clone() const
{
    return std::unique_ptr<YSTMLItem>(new YSTMLTableCell(*this));
}

// Takes the margins off, arranges the content and adds them again. With the default padding of 2
// and no border, a width of 100 leaves 96 for the content. Unlimited is passed on untouched, since
// less the margins it would look like a real limit.
int YSTMLTableCell::Arrange(const YSTMLContext& context, int width, int room, int& usedWidth)
{
    const int margins = 2 * GetMargin();
    contentHeight_ = YSTMLContainer::Arrange(context, std::max(1, width - margins),
                                             room == Unlimited ? Unlimited : std::max(0, room - margins), usedWidth);
    usedWidth += margins;
    return contentHeight_ + margins;
}

int YSTMLTableCell::GetNaturalWidth(const YSTMLContext& context)
{
    // The stored number starts at 0, so operations have to be numbered otherwise, or a new cell
    // would count as measured.
    if (naturalFor_ != context.operation) {
        Measure(context, Unlimited / 2, naturalWidth_);
        naturalFor_ = context.operation;
    }
    return naturalWidth_;
}

int YSTMLTableCell::GetMinimalWidth(const YSTMLContext& context)
{
    int width = YSTMLContainer::GetMinimalWidth(context);
    // A percentage says nothing here, as the width it refers to isn't known yet.
    if (widthSize.mode != YSTMLSize::Percent)
        width = std::max(width, widthSize.Resolve(context.drawer, false, 0));
    return width + 2 * GetMargin();
}

void YSTMLTableCell::Paint(const YSTMLContext& context, const YRect& rect, bool isInverted)
{
    const bool isContentInverted = PaintBackground(context, rect, isInverted, border, borderAlpha);
    const int margin = GetMargin();
    YRect inside = {rect.left + margin, rect.top + margin, rect.right - margin, rect.bottom - margin};
    // What is left over goes above the content: all of it for Bottom, half for Center, so 11 spare
    // pixels put 5 on top. Content taller than the cell starts at the top.
    const int spare = inside.Height() - contentHeight_;
    if (spare > 0 && vertical != YVerticalObjectLayout::Top)
        inside.top += vertical == YVerticalObjectLayout::Bottom ? spare : spare / 2;
    PaintItems(context, inside, isContentInverted);
}

// --- Rows

YSTMLTableRow::YSTMLTableRow(const YSTMLTableRow& other)
    : YSTMLItem(other), heightSize(other.heightSize), padding(other.padding), border(other.border),
      borderAlpha(other.borderAlpha), cellSpacing(other.cellSpacing)
{
    // The cells are owned by pointer and have to be cloned one by one. The cast holds because the
    // Clone of a cell makes a cell.
    for (const auto& cell : other.cells)
        cells.emplace_back(static_cast<YSTMLTableCell*>(cell->Clone().release()));
}

std::unique_ptr<YSTMLItem> YSTMLTableRow::Clone() const
{
    return std::unique_ptr<YSTMLItem>(new YSTMLTableRow(*this));
}

bool YSTMLTableRow::IsMultiLine() const
{
    return std::any_of(cells.begin(), cells.end(), [](const auto& cell) { return cell->IsMultiLine(); });
}

// Three cells with padding 1, border 1 and spacing 5 give 4 + 10 = 14. Without the lower bound, an
// empty row would count a spacing of -1.
int YSTMLTableRow::GetMargins() const
{
    return 2 * (padding + border) + cellSpacing * std::max(0, static_cast<int>(cells.size()) - 1);
}

// Sorts the columns into fixed widths and shares; each column gets one of the two and has 0 for
// the other. Cells of 0 percent divide what the given percentages leave of 100: with 40, 0 and 0
// percent, the last two get 30 each.
YSTMLTableRow::Columns YSTMLTableRow::GetFixedColumns(const YSTMLContext& context) const
{
    Columns columns = {std::vector<int>(cells.size()), std::vector<int>(cells.size()), 0};
    int given = 0;
    int unsized = 0;
    for (size_t i = 0; i < cells.size(); ++i) {
        YSTMLTableCell& cell = *cells[i];
        const bool isShare = !cell.isAutoSized && cell.widthSize.mode == YSTMLSize::Percent;
        if (isShare) {
            columns.shares[i] = cell.widthSize.value;
            given += cell.widthSize.value;
            unsized += cell.widthSize.value == 0;
            continue;
        }
        const int width =
            cell.isAutoSized ? cell.GetNaturalWidth(context) : cell.widthSize.Resolve(context.drawer, false, 0);
        // At least 1, because a width of 0 marks a column below that still needs its share.
        columns.widths[i] = std::max(1, width + 2 * cell.GetMargin());
        columns.fixed += columns.widths[i];
    }
    // When the given percentages use up 100, 1 percent remains for each unsized column.
    int rest = std::max(unsized, 100 - given);
    for (size_t i = 0; i < cells.size(); ++i) {
        if (columns.widths[i] || columns.shares[i])
            continue;
        // Dividing the remainder anew each time loses nothing to rounding: three unsized columns
        // get 33, 33 and 34.
        columns.shares[i] = std::max(1, rest / unsized--);
        rest -= columns.shares[i];
    }
    return columns;
}

YSTMLTableRow::Columns YSTMLTableRow::GetColumns(const YSTMLContext& context, int width) const
{
    Columns columns = GetFixedColumns(context);
    // The shares refer to what margins and fixed columns leave. If they leave nothing, each
    // sharing column still gets one pixel.
    const int64_t room = std::max<int64_t>(0, width - GetMargins() - columns.fixed);
    for (size_t i = 0; i < cells.size(); ++i) {
        if (columns.shares[i])
            columns.widths[i] = std::max(1, ToInt(room * columns.shares[i] / 100));
    }
    return columns;
}

// The reverse of GetColumns: the width at which each share is large enough for its column. The
// column that asks for the most decides, and rounding goes up: a need of 50 at 30 percent takes
// 167, of which 30 percent is 50 again.
template<class GetNeed>
int64_t YSTMLTableRow::GetNeededWidth(const Columns& columns, GetNeed getNeed) const
{
    int64_t shared = 0;
    for (size_t i = 0; i < cells.size(); ++i) {
        if (columns.shares[i])
            shared = std::max(shared, (int64_t(getNeed(i)) * 100 + columns.shares[i] - 1) / columns.shares[i]);
    }
    return GetMargins() + columns.fixed + shared;
}

// With unlimited room the cells are only measured, otherwise laid out in the room within the row's
// margins. The width reported is what the cells' used widths need, not the width offered.
int YSTMLTableRow::Arrange(const YSTMLContext& context, int width, int room, int& usedWidth)
{
    const int margins = 2 * (padding + border);
    const Columns columns = GetColumns(context, width);
    std::vector<int> used(cells.size());
    int content = 0;
    for (size_t i = 0; i < cells.size(); ++i) {
        const int height = room == Unlimited
                               ? cells[i]->Measure(context, columns.widths[i], used[i])
                               : cells[i]->Layout(context, columns.widths[i], std::max(0, room - margins));
        content = std::max(content, height);
    }
    usedWidth = ToInt(GetNeededWidth(columns, [&](size_t i) { return used[i]; }));
    const int height = content + margins;
    // A percentage of unlimited room has no meaning, so the content decides. Otherwise the given
    // height is a minimum: the row grows with its content.
    if (!heightSize.IsGiven() || (heightSize.mode == YSTMLSize::Percent && room == Unlimited))
        return height;
    return std::max(height, heightSize.Resolve(context.drawer, true, room));
}

int YSTMLTableRow::GetMinimalWidth(const YSTMLContext& context)
{
    return ToInt(
        GetNeededWidth(GetFixedColumns(context), [&](size_t i) { return cells[i]->GetMinimalWidth(context); }));
}

void YSTMLTableRow::Paint(const YSTMLContext& context, const YRect& rect, bool isInverted)
{
    const bool isContentInverted = PaintBackground(context, rect, isInverted, border, borderAlpha);
    const int margin = padding + border;
    const Columns columns = GetColumns(context, rect.Width());
    int left = rect.left + margin;
    for (size_t i = 0; i < cells.size(); ++i) {
        // Right edges are inclusive, hence the 1 taken off here and added again for the next cell.
        // All cells get the full inner height of the row, which is what gives a shorter one space
        // to align in.
        const int right = left + columns.widths[i] - 1;
        cells[i]->Paint(context, {left, rect.top + margin, right, rect.bottom - margin}, isContentInverted);
        left = right + 1 + cellSpacing;
    }
}
