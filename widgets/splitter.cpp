/*
 * Divides its area into rows and columns of cells and lets the dividers be dragged. Each track has
 * a chosen share, a present size and a minimum. A layout pass runs MeasureCells for the minimums,
 * Distribute for the sizes and GetStart for the positions, then places the controls. A drag
 * changes the sizes of two neighbours, makes the sizes the new shares and asks for another layout.
 * Only the shares are saved, so the proportions survive a window that is too small for a while.
 */
#include "widgets/splitter.h"

#include "core/format.h"
#include "streams/xml_item.h"
#include "styles/style.h"
#include "widgets/control_help.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double LargestSize = 100'000;

double LimitSize(double size)
{
    // NaN and infinity become 1, as one such share would spoil the sum in Distribute and with it
    // every size.
    return std::isfinite(size) ? std::clamp(size, 1.0, LargestSize) : 1;
}

} // namespace

YSplitter::YSplitter(YControl* parent, const YString& name, bool isFramed) : YPanel(parent, name, isFramed)
{
    if (!isFramed)
        SetControlType(YControlType::NoBackground);
    isPassive = false;
    countsChildren = false; // the cells know what they need
    isContainer = true;
    ApplyDefaultSize();
}

void YSplitter::LoadFromXml(const YXMLItem& element)
{
    YPanel::LoadFromXml(element);
    if (element.HasAttribute("background"))
        SetControlType(element.GetCachedAttribute().ToInteger() != 0 ? YControlType::Control
                                                                     : YControlType::NoBackground);
    // A missing attribute keeps the present count; others are limited to 0 to 100.
    const auto read = [&element](const char* key, size_t present) {
        return element.HasAttribute(key)
                   ? static_cast<int>(std::clamp<int64_t>(element.GetCachedAttribute().ToInteger(), 0, 100))
                   : static_cast<int>(present);
    };
    const int columns = read("columns", columns_.size());
    SetCellCount(columns, read("rows", rows_.size()));
    // Children fill the cells row by row: with two columns, child 3 goes to column 1, row 1. With
    // no columns there are no cells, so the loop ends before it could divide by zero.
    for (int i = 0; i < GetChildren().Count() && i < static_cast<int>(cells_.size()); ++i)
        SetCellControl(i % columns, i / columns, GetChildren()[i]);
}

bool YSplitter::SaveState(YXMLItem& element)
{
    YPanel::SaveState(element);
    // LoadState reads the same keys, "row0" and "columns0" and so on; a change here must be made
    // there too.
    for (size_t i = 0; i < rows_.size(); ++i)
        element.SetAttributeDouble(Format("row{0}", i), rows_[i].share);
    for (size_t i = 0; i < columns_.size(); ++i)
        element.SetAttributeDouble(Format("columns{0}", i), columns_[i].share);
    return true;
}

void YSplitter::LoadState(const YXMLItem& element)
{
    // The base class may run code that destroys this splitter; the watch tells, so that no member
    // is touched afterwards.
    const YControlWatch self = this;
    YPanel::LoadState(element);
    if (!self)
        return;
    const auto read = [&element](Tracks& tracks, const char* name) {
        for (size_t i = 0; i < tracks.size(); ++i) {
            if (element.HasAttribute(Format(name, i)))
                tracks[i].share = LimitSize(element.GetCachedAttribute().ToDouble());
        }
    };
    read(rows_, "row{0}");
    read(columns_, "columns{0}");
    Relayout();
}

// --- Cells

void YSplitter::SetCellCount(int columns, int rows)
{
    {
        // Held only while the cells and tracks don't match each other; the block ends it before
        // Relayout.
        const YSyncGuard guard = LockForChange();
        std::vector<YControlWatch> before = std::exchange(cells_, {});
        const size_t columnsBefore = columns_.size();
        const size_t rowsBefore = rows_.size();
        columns_.resize(static_cast<size_t>(columns));
        rows_.resize(static_cast<size_t>(rows));
        cells_.resize(columns_.size() * rows_.size());
        // A cell's index depends on the number of columns, so the old ones are read with the old
        // count. Going from two columns to three, the first cell of the second row moves from
        // index 2 to 3. Controls outside the new grid merely lose their cell.
        for (size_t row = 0; row < std::min(rowsBefore, rows_.size()); ++row) {
            for (size_t column = 0; column < std::min(columnsBefore, columns_.size()); ++column)
                GetCell(column, row) = before[row * columnsBefore + column];
        }
    }
    Relayout();
}

void YSplitter::SetCellControl(int column, int row, YControl* control)
{
    // Column and row must lie within the grid, as nothing checks them here.
    GetCell(static_cast<size_t>(column), static_cast<size_t>(row)) = control;
    if (!control)
        return;
    control->UpdateLayoutSizes();
    // A column or row has one share, so the control set last decides it. A ratio of 0 still counts
    // as 1.
    columns_[static_cast<size_t>(column)].share = std::max(1, control->layoutRatio.x);
    rows_[static_cast<size_t>(row)].share = std::max(1, control->layoutRatio.y);
}

int YSplitter::GetDividerWidth() const
{
    return GetStyle().GetMetric(YStyleMetric::VSplitterSize);
}

int YSplitter::GetDividerHeight() const
{
    return GetStyle().GetMetric(YStyleMetric::HSplitterSize);
}

// Anew each time: another style or scale changes what controls need.
void YSplitter::MeasureCells()
{
    for (Tracks* const tracks : {&columns_, &rows_}) {
        for (Track& track : *tracks)
            track.minimum = 2;
    }
    for (size_t row = 0; row < rows_.size(); ++row) {
        for (size_t column = 0; column < columns_.size(); ++column) {
            const YControl* const control = GetCell(column, row);
            // Empty cells and hidden controls ask for almost nothing, so their tracks can shrink
            // to 2.
            const YSize need = control && control->IsVisible() ? control->GetMinimalSize() : YSize{1, 1};
            // One more than needed makes up for the rounding in GetStart, which can cost a track
            // with a fractional size up to one unit.
            columns_[column].minimum = std::max(columns_[column].minimum, need.width + 1);
            rows_[row].minimum = std::max(rows_[row].minimum, need.height + 1);
        }
    }
}

int YSplitter::GetNeed(const Tracks& tracks, int divider)
{
    // Dividers lie only between tracks: minimums of 51 and 31 with a divider of 4 need 86.
    int need = tracks.empty() ? 0 : static_cast<int>(tracks.size() - 1) * divider;
    for (const Track& track : tracks)
        need += track.minimum;
    return need;
}

YSize YSplitter::GetContentSize()
{
    MeasureCells();
    return {GetNeed(columns_, GetDividerWidth()), GetNeed(rows_, GetDividerHeight())};
}

int YSplitter::GetResizableAxes() const
{
    int axes = NoAxis;
    for (const YControl* control : cells_) {
        // One visible control that wants to grow along an axis is enough.
        if (control && control->IsVisible())
            axes |= (control->layoutRatio.x > 0 ? AxisX : 0) | (control->layoutRatio.y > 0 ? AxisY : 0);
    }
    return axes;
}

// In the chosen proportions. Who would get less than it needs takes it from those that have more than they need, the
// first ones first; when that isn't enough, the proportions stay.
void YSplitter::Distribute(Tracks& tracks, int room)
{
    if (tracks.empty() || room < 1)
        return;
    double sum = 0;
    // Each share counts as at least 1, so the sum can't be zero.
    for (const Track& track : tracks)
        sum += std::max(1.0, track.share);
    int64_t missing = 0;
    int64_t spare = 0;
    for (Track& track : tracks) {
        // With equal shares, a room of 200 and minimums of 150 and 20, both start at 100. The
        // first misses 50 and the second has 80 to spare, so they end at 150 and 50. The shares
        // stay as they were, and a larger room brings the proportions back.
        track.size = std::clamp<double>(std::max(1.0, track.share) * room / sum, 1, room);
        const int64_t difference = static_cast<int64_t>(track.size - track.minimum);
        (difference < 0 ? missing : spare) += std::abs(difference);
    }
    if (missing == 0 || spare < missing)
        return;
    for (Track& track : tracks) {
        const int64_t difference = static_cast<int64_t>(track.size - track.minimum);
        if (difference < 0) {
            track.size = track.minimum;
            continue;
        }
        // The total in missing was found beforehand, so a track can give to one that comes later.
        // If 30 are missing and two tracks can spare 20 and 40, they give 20 and 10.
        const int64_t given = std::min(missing, difference);
        track.size -= static_cast<double>(given);
        missing -= given;
    }
}

int YSplitter::GetStart(const Tracks& tracks, size_t index, int divider)
{
    double start = 0;
    for (size_t i = 0; i < index; ++i)
        start += tracks[i].size;
    // Rounding the sum instead of each size keeps errors from adding up; the 0.001 lifts a sum
    // such as 99.9999 to 100. The index may be the number of tracks: that start lies one divider
    // past the end.
    return static_cast<int>(start + 0.001) + static_cast<int>(index) * divider;
}

void YSplitter::UpdateVisibleRect()
{
    YPanel::UpdateVisibleRect();
    MeasureCells();
    const YSize room = GetClientRect().GetSize();
    const int width = GetDividerWidth();
    const int height = GetDividerHeight();
    // Only the room without dividers is shared out. With no columns the count is -1, but
    // Distribute returns at once for empty tracks.
    Distribute(columns_, room.width - static_cast<int>(columns_.size() - 1) * width);
    Distribute(rows_, room.height - static_cast<int>(rows_.size() - 1) * height);
    for (size_t row = 0; row < rows_.size(); ++row) {
        for (size_t column = 0; column < columns_.size(); ++column) {
            YControl* const control = GetCell(column, row);
            if (!control)
                continue;
            const YPoint start = {GetStart(columns_, column, width), GetStart(rows_, row, height)};
            // The size is the distance to the next start less the divider, so rounding leaves no
            // gaps. Two columns of 50 with a divider of 4 start at 0 and 54, and the end counts as
            // 108: both get 50.
            control->SetSize({std::max(1, GetStart(columns_, column + 1, width) - width - start.x),
                              std::max(1, GetStart(rows_, row + 1, height) - height - start.y)});
            control->SetPosition(start);
        }
    }
}

// --- Dividers

void YSplitter::Paint(YDrawer& drawer)
{
    YStyle& style = YStyle::Of(*this);
    const YRect client = GetClientRect();
    const auto isGrabbed = [](const Grab& grab, size_t index) { return grab.index == static_cast<int>(index); };
    for (size_t i = 0; i + 1 < columns_.size(); ++i) {
        // A divider ends just before the next track: with a start of 54 and a width of 4 it covers
        // 50 to 53.
        const int end = client.left + GetStart(columns_, i + 1, GetDividerWidth()) - 1;
        const YRect divider = {end - GetDividerWidth() + 1, client.top, end, client.bottom};
        style.PaintSplitter(*this, drawer, divider, true, isGrabbed(column_, i));
    }
    for (size_t i = 0; i + 1 < rows_.size(); ++i) {
        const int end = client.top + GetStart(rows_, i + 1, GetDividerHeight()) - 1;
        const YRect divider = {client.left, end - GetDividerHeight() + 1, client.right, end};
        style.PaintSplitter(*this, drawer, divider, false, isGrabbed(row_, i));
    }
}

YSplitter::Grab YSplitter::FindDivider(const Tracks& tracks, int along, int divider)
{
    for (size_t i = 1; i < tracks.size(); ++i) {
        // The offset is kept so that the divider doesn't jump to the pointer when the drag begins.
        // The index is that of the track before the divider.
        const int offset = along - (GetStart(tracks, i, divider) - divider);
        if (offset >= 0 && offset < divider)
            return {static_cast<int>(i - 1), offset};
    }
    return {};
}

bool YSplitter::Drag(Tracks& tracks, const Grab& grab, int along, int divider)
{
    if (grab.index < 0)
        return false;
    const auto index = static_cast<size_t>(grab.index);
    Track& first = tracks[index];
    Track& second = tracks[index + 1];
    const double pair = first.size + second.size;
    const double wish = along - grab.offset - GetStart(tracks, index, divider);
    // Only these two tracks trade room, so their sum stays. With 50 each, minimums of 20, an
    // offset of 2 and the pointer at 62, the first gets 60 and the second 40; the first can't pass
    // 80. Where both minimums don't fit, the first one's counts.
    const double size = std::max<double>(first.minimum, std::min(wish, pair - second.minimum));
    if (size == first.size || size >= pair)
        return false;
    first.size = size;
    second.size = pair - size;
    // All tracks take over their sizes, since Distribute may have moved them away from the shares.
    // Otherwise the next layout would shift tracks that weren't dragged.
    for (Track& track : tracks)
        track.share = track.size;
    return true;
}

void YSplitter::EndDrag()
{
    if (column_.index < 0 && row_.index < 0)
        return;
    column_ = row_ = {};
    Invalidate();
}

bool YSplitter::OnEvent(const YSystemEvent& event)
{
    const YRect client = GetClientRect();
    const YPoint point = {event.point.x - client.left, event.point.y - client.top};
    switch (event.kind) {
    case YSystemEvent::LeftDown:
        if (client.Contains(event.point.x, event.point.y)) {
            // Both are looked up, so a press on a crossing grabs a column and a row divider
            // together.
            column_ = FindDivider(columns_, point.x, GetDividerWidth());
            row_ = FindDivider(rows_, point.y, GetDividerHeight());
            Invalidate();
        }
        return true;
    case YSystemEvent::MouseMove: {
        const bool isWider = Drag(columns_, column_, point.x, GetDividerWidth());
        // The row's Drag comes first in the condition; after || it would be skipped whenever the
        // column had moved.
        if (Drag(rows_, row_, point.y, GetDividerHeight()) || isWider)
            Relayout();
        break;
    }
    case YSystemEvent::LeftUp:
    case YSystemEvent::Hiding:
        EndDrag();
        break;
    default:
        break;
    }
    return YPanel::OnEvent(event);
}

void YSplitter::OnCaptureLost()
{
    const YControlWatch self = this;
    YPanel::OnCaptureLost();
    if (self)
        EndDrag();
}

YStdCursor YSplitter::GetCursorAt(YPoint point, const YCursor*& custom) const
{
    const YRect client = GetClientRect();
    // During a drag the grabbed dividers decide, not the place of the pointer. The cursor thus
    // stays when the pointer runs ahead of a divider held back by a minimum.
    const bool isDragging = column_.index >= 0 || row_.index >= 0;
    const bool isColumn =
        (isDragging ? column_ : FindDivider(columns_, point.x - client.left, GetDividerWidth())).index >= 0;
    const bool isRow = (isDragging ? row_ : FindDivider(rows_, point.y - client.top, GetDividerHeight())).index >= 0;
    if (isColumn && isRow)
        return YStdCursor::Size;
    if (isColumn || isRow)
        return isColumn ? YStdCursor::ArrowLeftRight : YStdCursor::ArrowUpDown;
    return YPanel::GetCursorAt(point, custom);
}

void YSplitter::WriteHelpInfo(YXMLItem& record)
{
    YPanel::WriteHelpInfo(record);
    WriteControlHelp(record, "Splitter", "Splitter is typically used to subdivide an area between multiple editors. ",
                     {"<control>Drag a separator</control> to resize a row or column.",
                      "<control>Drag a crossing of two separators</control> to resize all affected rows and columns."});
}
