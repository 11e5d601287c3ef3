/*
 * Paints the editor from the back to the front: frame line, axis texts and grid, then the graphs,
 * and over them a hint and the rectangle of a running zoom drag. Each axis first asks its renderer
 * for a layout of labels; when that would leave some place of the view with fewer than two labels,
 * evenly spaced texts and lines from GetSteps take over. The axes also store their grid values in
 * gridX_ and gridY_, so they must run before the graphs, which may read them for snapping. Graphs
 * in turn may set hint_ while they paint, and it is shown once they are done.
 */
#include "graphics/drawer.h"
#include "graphics/font.h"
#include "graphs/graph_editor.h"
#include "gui/text_measure.h"
#include "values/rounding.h"
#include "widgets/axis_renderer.h"

#include <algorithm>

namespace {

constexpr YColorOp Blend = YColorOp::Alphablend;
// Renderers label whole axes: deeper in, evenly spaced values say more.
constexpr double SmallestRenderedView = 0.1;
constexpr double Rounding = 1e-6; // of views, by their scroll bars

// The value is a part of the whole range and outlives the painting in gridX_ and gridY_; the pixel
// holds for the current view only.
struct GridLine {
    int pixel;
    double value;
    bool isMajor;
};

// An empty layout tells the callers to use even steps. It comes back without a renderer, or when
// the view is small: from 0.2 to 0.25 is a twentieth of the axis, below the limit of a tenth.
YAxisLabelLayout RenderLabels(const YAxisRenderer* renderer, YDrawer& drawer, const YRect& rect,
                              YAxisRenderer::Orientation orientation, double from, double to)
{
    if (!renderer || to - from <= SmallestRenderedView)
        return {};
    return renderer->Render(drawer, rect, orientation, {}, from, to);
}

// Wherever one scrolls to; else evenly spaced values say more.
bool ShowsTwoAnywhere(const YAxisLabelLayout& layout, double viewSize)
{
    // The ends of the axis count as marks, and labels must ascend. Between marks[i - 2] and
    // marks[i] lies a single label, so a view shorter than that distance could show it alone.
    // Labels at 0.2, 0.5 and 0.8 give distances of 0.5, 0.6 and 0.5: a view of 0.6 passes, one of
    // 0.5 does not.
    std::vector<double> marks = {0};
    for (const YAxisLabelLayout::Label& placed : layout.labels)
        marks.push_back(placed.label->value);
    marks.push_back(1);
    for (size_t i = 2; i < marks.size(); ++i) {
        if (marks[i] - marks[i - 2] > viewSize + Rounding)
            return false;
    }
    // Without labels the loop does not run at all, and a single one passes it when the whole axis
    // is in view.
    return layout.labels.size() >= 2;
}

// At the labels but for the first and the last one, and parts between them.
std::vector<GridLine> GetGridLines(const YAxisLabelLayout& layout, int subdivisions)
{
    std::vector<GridLine> lines;
    const auto& labels = layout.labels;
    // Written as i + 1 because size() - 1 would wrap around for an empty layout.
    for (size_t i = 1; i + 1 < labels.size(); ++i)
        lines.push_back({static_cast<int>(labels[i].pixel), labels[i].label->value, true});
    // Minor ticks of the renderer replace the even subdivisions.
    if (layout.hasMinorTicks) {
        for (const YAxisLabelLayout::Tick& tick : layout.minorTicks)
            lines.push_back({static_cast<int>(tick.pixel), tick.value, false});
        return lines;
    }
    for (size_t i = 1; i < labels.size(); ++i) {
        const int pixel = static_cast<int>(labels[i - 1].pixel);
        const int distance = static_cast<int>(labels[i].pixel) - pixel;
        const double value = labels[i - 1].label->value;
        const double difference = labels[i].label->value - value;
        // Multiplying before dividing keeps rounding errors from adding up: a distance of 50 in 4
        // parts gives offsets 12, 25 and 37. With one subdivision or none the loop is skipped, and
        // so is the division.
        for (int part = 1; part < subdivisions; ++part)
            lines.push_back({pixel + part * distance / subdivisions, value + part * difference / subdivisions, false});
    }
    return lines;
}

// Things snap to all of them, whatever is in view.
std::vector<double> GetValues(const std::vector<GridLine>& lines)
{
    // Lines at labels come before those between them, so the values are not in ascending order.
    std::vector<double> values;
    for (const GridLine& line : lines)
        values.push_back(line.value);
    return values;
}

// At the edges of the view texts move inside, or a minus would be cut off. Those in their way come first.
void PaintLabels(YDrawer& drawer, const YAxisLabelLayout& layout, const YRect& area, YColor color, YAlignment alignment,
                 int textFlags)
{
    constexpr int Gap = 4;
    const auto& labels = layout.labels;
    for (size_t i = 0; i < labels.size(); ++i) {
        if (labels[i].viewPosition < -Rounding || labels[i].viewPosition > 1 + Rounding)
            continue;
        const YRect& own = labels[i].rect;
        // Moves the text by what sticks out on each side. A label from -6 to 14 in an area
        // beginning at 0 goes to 0 to 20.
        const YRect rect = own.Moved(std::max(0, area.left - own.left) - std::max(0, own.right - area.right),
                                     std::max(0, area.top - own.top) - std::max(0, own.bottom - area.bottom));
        const YRect needed = {rect.left - Gap, rect.top, rect.right + Gap, rect.bottom};
        // Neighbours count where the layout put them, not where they may be moved, so the moved
        // text gives way and the other stays. For the first label i - 1 wraps to a huge index,
        // which the size check turns away.
        const auto meets = [&](size_t other) {
            return other < labels.size() && !YRect::Intersect(needed, labels[other].rect).IsEmpty();
        };
        if (meets(i - 1) || meets(i + 1))
            continue;
        // Colour and alignment change on a copy; the label keeps its own content.
        YContentData text = *labels[i].label->content;
        text.ownTextColor = color;
        text.alignment = alignment;
        text.textFlags |= textFlags;
        text.Paint(drawer, rect);
    }
}

} // namespace

// All colours of the axes derive from a single style colour, so texts and grid change together
// with the style.
struct YGraphEditor::Colors {
    YColor label;
    YColor major;
    YColor minor;

    explicit Colors(YColor color)
        : label(color.Faded(150)), major(color.Inverted().Faded(120)), minor(color.Inverted().Faded(50))
    {
    }
};

void YGraphEditor::Paint(YDrawer& drawer)
{
    // Grids and hint of the previous painting stay as they were in this case.
    if (!HasRoom())
        return;
    const Colors colors(drawer.GetStyleColor(YStdColor::Shape));
    PaintFrame(drawer, colors);
    PaintBottomAxis(drawer, colors);
    PaintSideAxis(drawer, colors, YGraph::LeftAxis);
    PaintSideAxis(drawer, colors, YGraph::RightAxis);
    PaintGraphs(drawer);
    if (viewDrag_ == ViewDrag::Rectangle) {
        // The corners of the drag are not pixels but points in the default range, so they go
        // through the view like graph values.
        const YGraphMapping mapping = MakeMapping({});
        // Values grow upwards and pixels downwards, so the top left corner takes the smallest x
        // and the largest y. A drag from (0.6, 0.2) to (0.3, 0.7) starts the rectangle at (0.3,
        // 0.7), whatever its direction.
        const YPointF from = mapping.GetPixel({std::min(dragStart_.x, dragEnd_.x), std::max(dragStart_.y, dragEnd_.y)});
        const YPointF to = mapping.GetPixel({std::max(dragStart_.x, dragEnd_.x), std::min(dragStart_.y, dragEnd_.y)});
        PaintSelectionRect(drawer,
                           {ToInteger<int>(RoundHalfUp(from.x)), ToInteger<int>(RoundHalfUp(from.y)),
                            ToInteger<int>(RoundHalfUp(to.x)), ToInteger<int>(RoundHalfUp(to.y))},
                           drawer.GetStyleColor(YStdColor::Blue));
    }
}

void YGraphEditor::PaintFrame(YDrawer& drawer, const Colors& colors) const
{
    const YRect& rect = graphRect_;
    if (hasFrameLines && hasBottomLabels)
        drawer.HorizontalLine(rect.left, rect.bottom, rect.right, colors.label, Blend);
    if (hasFrameLines && (hasLeftLabels || hasRightLabels))
        drawer.VerticalLine(rect.left, rect.top, rect.bottom, colors.label, Blend);
}

void YGraphEditor::PaintBottomAxis(YDrawer& drawer, const Colors& colors)
{
    const YRect& graph = graphRect_;
    // The texts begin one pixel lower because PaintFrame draws its line at graph.bottom.
    const YRect row = {graph.left, graph.bottom + 1, graph.right, GetClientRect().bottom};
    // Needed even when labels are hidden, since the grid comes from the same layout.
    const YAxisLabelLayout layout = RenderLabels(GetAxis(YGraph::BottomAxis).renderer.get(), drawer, row,
                                                 YAxisRenderer::Horizontal, view_.minX, view_.maxX);
    const std::vector<GridLine> grid = GetGridLines(layout, subdivisionsX);
    // An empty layout clears the grid, and snapping then leaves values unchanged.
    gridX_ = GetValues(grid);
    if (ShowsTwoAnywhere(layout, view_.Width())) {
        if (hasBottomLabels)
            PaintLabels(drawer, layout, row, colors.label, YAlignment::LeftTop, 0);
        // The grid covers the whole axis, also outside the view. The clip starts after the labels,
        // which lie beyond the graph.
        const YDrawerClip clip(drawer, graph);
        for (const GridLine& line : grid)
            drawer.VerticalLine(line.pixel, graph.top, graph.bottom, line.isMajor ? colors.major : colors.minor, Blend);
        return;
    }
    const int width = graph.Width();
    const Steps steps = GetSteps(YGraph::BottomAxis, width);
    const int last = width > 2 * steps.textWidth ? steps.count : 0; // two texts may be too many
    for (int i = 0; hasBottomLabels && i <= last; ++i) {
        const int x = graph.left + i * width / steps.count;
        const bool isEnd = i == 0 || i == steps.count;
        // The end texts align to the edges of the row so that they stay inside it; those between
        // are centred on their position.
        const int side = i == 0 ? 0 : isEnd ? YTextLayout::Right : YTextLayout::Center;
        drawer.AlignedTextOut(drawer.GetFont(YStdFont::Small),
                              isEnd ? row : YRect{x - steps.textWidth, row.top, x + steps.textWidth, row.bottom},
                              GetText(YGraph::BottomAxis, steps.first + i * steps.size, steps.size),
                              side | YTextLayout::Middle | YTextLayout::SingleLine, colors.label, Blend);
    }
    // Wider label spacing gets more lines, to keep the cells roughly square. Spacings of 60 and 30
    // double them here, while PaintSideTexts gets 30 / 60 = 0, raised to 1. Zero subdivisions give
    // zero lines, so the remainder below is never taken by zero.
    const int lines = steps.count * subdivisionsX * std::max(1, labelSpacingX / std::max(1, labelSpacingY));
    for (int i = 1; i < lines; ++i) {
        drawer.VerticalLine(graph.left + i * width / lines, graph.top, graph.bottom,
                            i % subdivisionsX == 0 ? colors.major : colors.minor, Blend);
    }
}

// Both sides share the vertical view, but only the left one stores gridY_ and draws horizontal
// lines; the right one adds texts.
void YGraphEditor::PaintSideAxis(YDrawer& drawer, const Colors& colors, YGraph::AxisEdge edge)
{
    const YRect& graph = graphRect_;
    const YRect client = GetClientRect();
    const bool isLeft = edge == YGraph::LeftAxis;
    const int gap = ScaleX(ColumnGap);
    const YRect column = isLeft ? YRect{client.left, graph.top, graph.left - gap, graph.bottom}
                                : YRect{graph.right + gap, graph.top, client.right, graph.bottom};
    const YAxisLabelLayout layout =
        RenderLabels(GetAxis(edge).renderer.get(), drawer, column, YAxisRenderer::Vertical, view_.minY, view_.maxY);
    const std::vector<GridLine> grid = GetGridLines(layout, subdivisionsY);
    if (isLeft)
        gridY_ = GetValues(grid);
    // Each side decides for itself, so one may show rendered labels and the other even steps.
    if (!ShowsTwoAnywhere(layout, view_.Height()))
        return PaintSideTexts(drawer, colors, edge, column);
    if (isLeft ? hasLeftLabels : hasRightLabels)
        PaintLabels(drawer, layout, column, colors.label, isLeft ? YAlignment::Right : YAlignment::Left,
                    isLeft ? YTextLayout::Right : 0);
    if (!isLeft)
        return;
    const YDrawerClip clip(drawer, graph);
    for (const GridLine& line : grid)
        drawer.HorizontalLine(graph.left, line.pixel, graph.right, line.isMajor ? colors.major : colors.minor, Blend);
}

void YGraphEditor::PaintSideTexts(YDrawer& drawer, const Colors& colors, YGraph::AxisEdge edge,
                                  const YRect& column) const
{
    const bool isLeft = edge == YGraph::LeftAxis;
    const YRect& graph = graphRect_;
    const int height = graph.Height();
    const Steps steps = GetSteps(edge, height);
    for (int i = 0; (isLeft ? hasLeftLabels : hasRightLabels) && i <= steps.count; ++i) {
        // Counted from the bottom, as values grow upwards: with a height of 200 and 4 steps, the
        // second text lies 50 pixels above the bottom.
        const int y = graph.bottom - i * height / steps.count;
        const int half = ScaleY(10);
        const bool isEnd = i == 0 || i == steps.count;
        // The lowest text stands on the bottom of the column and the highest hangs from its top,
        // so neither sticks out.
        const int place = i == 0 ? YTextLayout::Bottom : isEnd ? 0 : YTextLayout::Middle;
        drawer.AlignedTextOut(drawer.GetFont(YStdFont::Small),
                              isEnd ? column : YRect{column.left, y - half, column.right, y + half},
                              GetText(edge, steps.first + i * steps.size, steps.size),
                              (isLeft ? YTextLayout::Right : 0) | place | YTextLayout::SingleLine, colors.label, Blend);
    }
    if (!isLeft)
        return;
    const int lines = steps.count * subdivisionsY * std::max(1, labelSpacingY / std::max(1, labelSpacingX));
    for (int i = 1; i < lines; ++i) {
        drawer.HorizontalLine(graph.left, graph.bottom - i * height / lines, graph.right,
                              i % subdivisionsY == 0 ? colors.major : colors.minor, Blend);
    }
}

void YGraphEditor::PaintGraphs(YDrawer& drawer)
{
    // Cleared first, or a hint would remain after the pointer has left its graph. The last graph
    // to set one wins, which is the one painted uppermost.
    hint_.Clear();
    for (const bool onTop : {false, true}) {
        // Backwards, because the first graph must cover the others; those with isOnTop follow in a
        // second pass.
        for (size_t i = graphs_.size(); i-- > 0;) {
            YGraph& graph = *graphs_[i];
            if (graph.isVisible && !graph.hasOverlay && graph.isOnTop == onTop)
                graph.Paint(*this, drawer);
        }
    }
    if (!hint_.IsEmpty())
        return PaintHint(drawer, hint_);
    // Coordinates appear only when no graph has set a hint.
    const YPoint pointer = GetMousePosition();
    if (showsCoordinates && graphRect_.Contains(pointer.x, pointer.y))
        PaintHint(drawer, GetPointText(MakeMapping(range).GetValue({double(pointer.x), double(pointer.y)})));
}

void YGraphEditor::PaintHint(YDrawer& drawer, const YString& text) const
{
    const YColor shape = drawer.GetStyleColor(YStdColor::Shape);
    // Weighted brightness in fixed point. The weights add up to 65535, so the result fits a byte:
    // white gives 254.
    const auto grey = static_cast<uint8_t>((shape.red * 19595 + shape.green * 38469 + shape.blue * 7471) >> 16);
    const YColor frame = {grey, grey, grey, shape.alpha};

    YFont& font = drawer.GetFont(YStdFont::Normal);
    const YSize size = MeasureText(font, text);
    const int border = ScaleX(2);
    const int width = size.width + 2 * border;
    const int height = size.height + 2 * border;
    const YRect& graph = graphRect_;
    const YPoint pointer = GetMousePosition();
    const int distance = ScaleX(20);
    // To the right of the pointer first, else to its left. In a graph from 50 to 450, with a box
    // of 100 and a distance of 20, a pointer at 400 would need 520 and gets a box at 280 instead.
    int left = std::max(graph.left, pointer.x) + distance;
    if (left + width > graph.right)
        left = std::min(pointer.x, graph.right) - distance - width;
    // Beside the pointer when there is room, but never over the axes.
    left = std::max(std::min(left, graph.right - width), graph.left + 1);
    // The upper limit is applied last, so a text higher than the graph keeps its beginning in
    // view.
    const int top = std::max(std::min(pointer.y - height / 2, graph.bottom - height), graph.top + 1);

    const YRect box = {left, top, left + width - 1, top + height - 1};
    const YRect inner = {box.left + 1, box.top + 1, box.right - 1, box.bottom - 1};
    drawer.Rectangle(box, frame, Blend);
    drawer.FillRectangle(inner, frame.Faded(200), Blend);
    drawer.AlignedTextOut(font, {left + border, top + border, box.right, box.bottom}, text, 0, shape.Inverted(), Blend);
}

void YGraphEditor::PaintSelectionRect(YDrawer& drawer, const YRect& rect, YColor color)
{
    // A fifth of the opacity lets the graphs show through, 51 for an opaque colour, while the
    // border is fully opaque.
    drawer.FillRectangle(rect, color.WithAlpha(color.alpha / 5), Blend);
    drawer.Rectangle(rect, color.WithAlpha(255), Blend);
}
