/*
 * Arranges controls in a table whose columns and rows take their extents from the controls in
 * them. Controls enter at a running position that moves on cell by cell and adds rows when it
 * passes the end. Both the size computation and the arranging measure rows first, then columns,
 * and after that fix the heights of plastic rows, since these depend on the final column widths.
 * The first widens columns until their ratios hold, the second shares out the room there is.
 * Hidden controls keep their cells but count for nothing in either.
 */
#include "gui/grid_layout.h"

#include "gui/control.h"

#include <algorithm>

YLayoutGrid::YLayoutGrid(int columns, int rows) : columnCount_(std::clamp(columns, 1, MaximumColumns))
{
    rows_.resize(static_cast<size_t>(std::max(rows, 0)));
}

void YLayoutGrid::LoadFromXml(const YXMLItem& element)
{
    YLayout::LoadFromXml(element);
    // The locals start with the present values, so a key that is not read changes nothing. The
    // setters then bring the numbers into range and let go of controls that no longer fit.
    int columns = columnCount_;
    int rows = static_cast<int>(rows_.size());
    int fills = fillsHeight;
    ReadInteger(element, "columns", columns);
    ReadInteger(element, "rows", rows);
    ReadInteger(element, "verticalfill", fills);
    ReadInteger(element, "columnspancount", columnGroup);
    SetColumnCount(columns);
    SetRowCount(rows);
    fillsHeight = fills != 0;
}

// Has to follow directly on AddControl, as the cells for the span are reserved at the running
// position. In a grid of three columns, a control in column 0 with "hspan" 3 skips two more cells,
// and the next control starts a new row. "vspan" reserves nothing in the rows below.
void YLayoutGrid::LoadControlFromXml(YControl& control, const YXMLItem& element)
{
    int span = control.columnSpan;
    ReadInteger(element, "hspan", span);
    SetControlSpan(control, span, span > 1);
    ReadInteger(element, "vspan", control.rowSpan);
}

void YLayoutGrid::RemoveCell(YControl*& cell)
{
    // The cell is emptied before the control is forgotten. Should that lead to OnControlRemoved,
    // it finds no cell and erases no row under the loops that call this.
    if (YControl* const control = std::exchange(cell, nullptr))
        ForgetControl(*control);
}

void YLayoutGrid::SetColumnCount(int count)
{
    count = std::clamp(count, 1, MaximumColumns);
    for (size_t row = 0; row < rows_.size(); ++row) {
        for (int column = count; column < columnCount_; ++column)
            RemoveCell(rows_[row].cells[static_cast<size_t>(column)]);
    }
    columnCount_ = count;
    // Going from four columns to two moves a running column of 3 back to 1, so the next control
    // still gets a valid cell.
    nextColumn_ = std::min(nextColumn_, count - 1);
}

void YLayoutGrid::SetRowCount(int count)
{
    const size_t size = static_cast<size_t>(std::max(count, 0));
    for (size_t row = size; row < rows_.size(); ++row) {
        for (YControl*& cell : rows_[row].cells)
            RemoveCell(cell);
    }
    rows_.resize(size);
    // A position just behind the last row is allowed, since AddControl and SkipCell make the row
    // when they need it.
    if (nextRow_ > count) {
        nextRow_ = static_cast<int>(size);
        nextColumn_ = 0;
    }
}

void YLayoutGrid::AddRow()
{
    // The running position jumps to the new row, even if the row before still has free cells.
    rows_.emplace_back();
    nextRow_ = static_cast<int>(rows_.size()) - 1;
    nextColumn_ = 0;
}

void YLayoutGrid::AddControl(YControl& control)
{
    if (nextRow_ >= static_cast<int>(rows_.size()))
        AddRow();
    SetCell(nextColumn_, nextRow_, control);
    SkipCell();
}

void YLayoutGrid::SetCell(int column, int row, YControl& control)
{
    // Checked before anything changes, so a wrong index leaves the grid as it was.
    if (column < 0 || column >= columnCount_ || row < 0 || row >= static_cast<int>(rows_.size()))
        ThrowIndexOutOfRange();
    // Who only moves leaves an empty cell; the rows keep their numbers.
    for (Row& each : rows_)
        std::replace(each.cells.begin(), each.cells.end(), &control, static_cast<YControl*>(nullptr));
    AttachControl(control);
    YControl*& cell = rows_[static_cast<size_t>(row)].cells[static_cast<size_t>(column)];
    // The control's old cell was emptied above, so whoever is found here is another control, and
    // never the one being placed.
    if (YControl* const previous = std::exchange(cell, &control))
        ForgetControl(*previous);
    // Spans do not survive a new placing; they must be set after this call.
    control.columnSpan = 1;
    control.rowSpan = 1;
}

void YLayoutGrid::SkipCell()
{
    if (nextRow_ >= static_cast<int>(rows_.size()))
        AddRow();
    // A full row only moves the position on. The next row is made at the next use, so no empty one
    // is left at the end.
    if (++nextColumn_ < columnCount_)
        return;
    nextColumn_ = 0;
    ++nextRow_;
}

void YLayoutGrid::AppendCells(int count)
{
    for (int i = 0; i < count; ++i)
        SkipCell();
}

void YLayoutGrid::SetControlSpan(YControl& control, int span, bool reserve)
{
    // The stored span may reach beyond the grid; GetColumnSpan cuts it to the columns there are
    // whenever it is used.
    control.columnSpan = std::clamp(span, 1, MaximumColumns);
    if (reserve)
        AppendCells(control.columnSpan - 1);
}

bool YLayoutGrid::IsEmpty(const Row& row) const
{
    return std::all_of(row.cells.begin(), row.cells.end(), [](const YControl* cell) { return !cell; });
}

void YLayoutGrid::OnControlRemoved(YControl& control)
{
    for (size_t row = 0; row < rows_.size(); ++row) {
        auto& cells = rows_[row].cells;
        const auto cell = std::find(cells.begin(), cells.end(), &control);
        // SetCell keeps a control in one cell at most, so the search can stop at the first hit.
        if (cell == cells.end())
            continue;
        *cell = nullptr;
        if (!IsEmpty(rows_[row]))
            return;
        // A row that has become empty goes away and those below move up. If row 1 goes while the
        // next control is due in row 3, it is now due in row 2, which is the same row as before.
        rows_.erase(rows_.begin() + static_cast<std::ptrdiff_t>(row));
        if (static_cast<int>(row) < nextRow_)
            --nextRow_;
        else if (static_cast<int>(row) == nextRow_)
            nextColumn_ = 0;
        return;
    }
}

// A control with a span is visited once, at its first cell; the visitor has to look after the
// other cells.
template<class Visit>
void YLayoutGrid::ForEachVisible(Visit visit) const
{
    for (int row = 0; row < static_cast<int>(rows_.size()); ++row) {
        for (int column = 0; column < columnCount_; ++column) {
            YControl* const control = rows_[static_cast<size_t>(row)].cells[static_cast<size_t>(column)];
            if (control && control->IsVisible())
                visit(*control, column, row);
        }
    }
}

int YLayoutGrid::GetColumnSpan(const YControl& control, int column) const
{
    // In column 2 of 4 a span of 5 counts as 2. The stored value stays, so it takes effect again
    // when columns are added.
    return std::clamp(control.columnSpan, 1, columnCount_ - column);
}

int YLayoutGrid::GetRowSpan(const YControl& control, int row) const
{
    return std::clamp(control.rowSpan, 1, static_cast<int>(rows_.size()) - row);
}

// Also sets isPlastic of each row anew, which MeasureColumns and FitPlasticRows read, so it must
// run before them. A row stays plastic if no visible control of a single row says otherwise, and
// so does a row without any.
std::vector<YLayoutGrid::Track> YLayoutGrid::MeasureRows(const SizeComputer& sizes)
{
    std::vector<Track> tracks(rows_.size());
    for (Row& row : rows_)
        row.isPlastic = true;
    ForEachVisible([&](const YControl& control, int, int row) {
        // What spans several rows raises none of them; it gets the height that the others bring
        // about.
        if (GetRowSpan(control, row) > 1)
            return;
        Track& track = tracks[static_cast<size_t>(row)];
        if (!control.isPlastic)
            rows_[static_cast<size_t>(row)].isPlastic = false;
        track.need = std::max({track.need, sizes.GetHeight(control), GetCurrentSizes().GetHeight(control)});
        track.ratio = std::max(track.ratio, control.layoutRatio.y);
    });
    for (Track& track : tracks)
        track.extent = track.need;
    return tracks;
}

std::vector<YLayoutGrid::Track> YLayoutGrid::MeasureColumns(const std::vector<Track>& rows,
                                                            const SizeComputer& sizes) const
{
    std::vector<Track> columns(static_cast<size_t>(columnCount_));
    std::vector<bool> isAlone(columns.size());
    std::vector<bool> beginsSpan(columns.size());
    const auto getNeed = [&](YControl& control, int row) {
        const bool isRowPlastic = rows_[static_cast<size_t>(row)].isPlastic;
        // In a plastic row the width decides the height, so the plain width counts. In another row
        // the height is fixed already, and a plastic control derives its width from it: a row of
        // 30 with a border of 2 leaves it 26.
        if (!control.isPlastic || isRowPlastic)
            return sizes.GetWidth(control);
        const int height = rows[static_cast<size_t>(row)].extent - 2 * control.layoutBorder.y;
        return control.GetPlasticExtent(YControl::Vertical, height) + 2 * control.layoutBorder.x;
    };
    ForEachVisible([&](YControl& control, int column, int row) {
        const size_t index = static_cast<size_t>(column);
        if (GetColumnSpan(control, column) > 1) {
            beginsSpan[index] = true;
            return;
        }
        isAlone[index] = true;
        columns[index].need = std::max(columns[index].need, getNeed(control, row));
        columns[index].ratio = std::max(columns[index].ratio, control.layoutRatio.x);
    });
    // Columns that only spans touch would have neither need nor ratio. If nothing but one span
    // covers columns 0 and 1, column 0 gets the ratio 100 and takes the whole width, while column
    // 1 stays at 0.
    for (size_t i = 0; i < columns.size(); ++i) {
        if (!isAlone[i] && (beginsSpan[i] || (i > 0 && columns[i - 1].need > 0)))
            columns[i].ratio = 100;
    }
    // Spans come after the single controls, so they add only what is still missing. The gaps
    // within the span already give room: a need of 100 over three columns with a spacing of 5
    // leaves 90.
    ForEachVisible([&](YControl& control, int column, int row) {
        const int span = GetColumnSpan(control, column);
        if (span > 1)
            RaiseSpannedColumns(columns, column, span, getNeed(control, row) - (span - 1) * GetSpacing());
    });
    AlignColumnGroups(columns);
    return columns;
}

// The stretching columns take what is missing, by their ratios; without any, all share it.
void YLayoutGrid::RaiseSpannedColumns(std::vector<Track>& columns, int first, int span, int need) const
{
    const auto begin = columns.begin() + first;
    const auto end = begin + span;
    int64_t ratios = 0;
    int64_t fixed = 0;
    int64_t sum = 0;
    for (auto column = begin; column != end; ++column) {
        ratios += column->ratio;
        fixed += column->ratio == 0 ? column->need : 0;
        sum += column->need;
    }
    if (sum >= need)
        return;
    if (ratios > 0) {
        for (auto column = begin; column != end; ++column) {
            // Rounded up so that the shares never fall short: 100 with 20 fixed and ratios 1 and 2
            // gives 27 and 54. A column that is wider already is not narrowed.
            const int64_t share = ((need - fixed) * column->ratio + ratios - 1) / ratios;
            if (column->ratio > 0)
                column->need = std::max(column->need, static_cast<int>(share));
        }
        return;
    }
    const int missing = static_cast<int>(need - sum);
    for (auto column = begin + 1; column != end; ++column)
        column->need += missing / span;
    // The first column takes the remainder of the division: 10 missing over three columns adds 4,
    // 3 and 3.
    begin->need += missing - (span - 1) * (missing / span);
}

void YLayoutGrid::AlignColumnGroups(std::vector<Track>& columns) const
{
    // With a group of 2, columns 0, 2, 4 belong together, and so do 1, 3, 5. A group as wide as
    // the grid has nothing to repeat.
    if (columnGroup <= 0 || columnGroup >= columnCount_)
        return;
    const size_t step = static_cast<size_t>(columnGroup);
    for (size_t first = 0; first < step; ++first) {
        bool isAnyFixed = false;
        int widest = 0;
        for (size_t i = first; i < columns.size(); i += step) {
            isAnyFixed |= columns[i].ratio <= 0;
            widest = std::max(widest, columns[i].need);
        }
        for (size_t i = first; isAnyFixed && i < columns.size(); i += step) {
            // One fixed column in a set stops the others from stretching: beside a fixed 40, a
            // stretching 60 becomes a fixed 60. The new track has the ratio 0.
            if (columns[i].ratio > 0)
                columns[i] = {.need = widest};
        }
    }
}

// Finds the smallest total at which each share covers its need. Needs of 30 and 20 with ratios 1
// and 2 ask for totals of 90 and 30; 90 wins, and the extents become 30 and 60. Tracks without a
// ratio just keep their need.
void YLayoutGrid::WidenToRatios(std::vector<Track>& tracks)
{
    int64_t ratios = 0;
    for (const Track& track : tracks)
        ratios += track.ratio;
    int64_t total = 0; // of all that stretch, so that each has what it needs
    for (const Track& track : tracks) {
        if (track.ratio > 0)
            total = std::max(total, (track.need * ratios + track.ratio - 1) / track.ratio);
    }
    for (Track& track : tracks) {
        track.extent = track.need;
        if (track.ratio > 0)
            track.extent = static_cast<int>((total * track.ratio + ratios - 1) / ratios);
    }
}

// A track whose share is below its need is set to that need, and the rest is shared again. With
// room for 100, equal ratios and needs of 70 and 10, the first pass gives 50 each, the second 70
// and 30. Each further pass has one more short track, so the loop ends. If the needs exceed the
// room, so does the sum.
void YLayoutGrid::ShareOut(std::vector<Track>& tracks, int room)
{
    std::vector<bool> isShort(tracks.size());
    for (bool isAgain = true; isAgain;) {
        isAgain = false;
        int64_t rest = room;
        int64_t ratios = 0;
        for (size_t i = 0; i < tracks.size(); ++i) {
            if (tracks[i].ratio > 0 && !isShort[i])
                ratios += tracks[i].ratio;
            else
                rest -= tracks[i].need;
        }
        for (size_t i = 0; i < tracks.size(); ++i) {
            Track& track = tracks[i];
            track.extent = track.need;
            if (track.ratio <= 0 || isShort[i])
                continue;
            track.extent = static_cast<int>(std::max<int64_t>(0, rest) * track.ratio / ratios);
            // Taking each share from the rest hands the rounding on to later tracks: 100 for three
            // equal ones gives 33, 33 and 34.
            rest -= track.extent;
            ratios -= track.ratio;
            if (track.extent < track.need)
                isShort[i] = isAgain = true;
        }
    }
}

// Needs the final column extents, so it runs after WidenToRatios or ShareOut. It replaces need and
// extent of plastic rows, and a row without visible controls ends at 0.
void YLayoutGrid::FitPlasticRows(std::vector<Track>& rows, const std::vector<Track>& columns) const
{
    std::vector<int> heights(rows.size());
    ForEachVisible([&](YControl& control, int column, int row) {
        if (!rows_[static_cast<size_t>(row)].isPlastic || GetRowSpan(control, row) > 1)
            return;
        // Starts with the gaps inside the span, less the borders: two columns of 40 and 50 with a
        // spacing of 5 and a border of 2 give 91.
        int width = (GetColumnSpan(control, column) - 1) * GetSpacing() - 2 * control.layoutBorder.x;
        for (int i = 0; i < GetColumnSpan(control, column); ++i)
            width += columns[static_cast<size_t>(column + i)].extent;
        const int height = control.GetPlasticExtent(YControl::Horizontal, width) + 2 * control.layoutBorder.y;
        heights[static_cast<size_t>(row)] = std::max(heights[static_cast<size_t>(row)], height);
    });
    for (size_t row = 0; row < rows.size(); ++row) {
        if (rows_[row].isPlastic)
            rows[row].need = rows[row].extent = heights[row];
    }
}

void YLayoutGrid::ComputeSizes(YControl&, YLayoutDemand& demand, const SizeComputer& sizes)
{
    bool isAnyVisible = false;
    ForEachVisible([&](const YControl&, int, int) { isAnyVisible = true; });
    // With nothing to show the demand stays untouched, without even a spacing.
    if (!isAnyVisible)
        return;
    std::vector<Track> rows = MeasureRows(sizes);
    std::vector<Track> columns = MeasureColumns(rows, sizes);
    WidenToRatios(columns);
    FitPlasticRows(rows, columns);
    if (fillsHeight)
        WidenToRatios(rows);

    const int spacing = GetSpacing();
    int width = spacing * (columnCount_ - 1);
    for (const Track& column : columns)
        width += column.extent;
    // Each row that has a height brings a gap, and the start takes one back: 20, 0 and 30 with a
    // spacing of 5 make 55. If all are 0, the bound below lifts the result to 0.
    int height = -spacing;
    for (const Track& row : rows)
        height += row.extent > 0 ? row.extent + spacing : 0;
    height = std::max(height, 0);

    const int taken = spacing + height;
    // What exceeds the inner height may be dropped, but at most the one spacing below the grid: 60
    // taken from 57 makes 3 droppable.
    demand.droppableTop = std::clamp(taken - demand.inner.height, 0, spacing);
    demand.droppableLeft = demand.droppableRight = 0;
    demand.used.height += taken;
    demand.inner = {std::max(demand.inner.width, width), std::max(0, demand.inner.height - taken)};
}

YRect YLayoutGrid::Arrange(YControl&, const YRect& rect)
{
    const int spacing = GetSpacing();
    std::vector<Track> rows = MeasureRows(GetMinimalSizes());
    std::vector<Track> columns = MeasureColumns(rows, GetMinimalSizes());
    ShareOut(columns, rect.Width() - spacing * (columnCount_ - 1));
    FitPlasticRows(rows, columns);
    if (fillsHeight) {
        // Counts one gap fewer than there are rows to separate. A row with a ratio counts even at
        // height 0, since ShareOut may still give it some.
        int gaps = -1;
        for (const Track& row : rows)
            gaps += row.extent > 0 || row.ratio > 0;
        ShareOut(rows, rect.Height() - spacing * std::max(gaps, 0));
    }

    std::vector<int> tops(rows.size());
    int y = rect.top;
    for (size_t row = 0; row < rows.size(); ++row) {
        tops[row] = y;
        // An empty row does not move y on, so the next one starts at the same place without a
        // double gap.
        y += rows[row].extent > 0 ? rows[row].extent + spacing : 0;
    }
    ForEachVisible([&](YControl& control, int column, int row) {
        int left = rect.left;
        for (int i = 0; i < column; ++i)
            left += columns[static_cast<size_t>(i)].extent + spacing;
        int width = -spacing;
        for (int i = 0; i < GetColumnSpan(control, column); ++i)
            width += columns[static_cast<size_t>(column + i)].extent + spacing;
        int height = -spacing;
        for (int i = 0; i < GetRowSpan(control, row); ++i) {
            const int extent = rows[static_cast<size_t>(row + i)].extent;
            height += extent > 0 ? extent + spacing : 0;
        }
        const int top = tops[static_cast<size_t>(row)];
        control.PlaceInCell({left, top, left + width - 1, top + height - 1});
    });
    // y already lies one spacing below the last row, which matches the height that ComputeSizes
    // adds. With nothing visible the whole rectangle is handed back.
    return {rect.left, y, rect.right, rect.bottom};
}

int YLayoutGrid::GetResizableAxes() const
{
    int axes = 0;
    ForEachVisible([&](const YControl& control, int, int) {
        // Ratios in height matter only if the rows fill the height; otherwise the grid never
        // stretches downwards.
        if (control.layoutRatio.x > 0)
            axes |= control.GetResizableAxes() & YControl::AxisX;
        if (fillsHeight && control.layoutRatio.y > 0)
            axes |= control.GetResizableAxes() & YControl::AxisY;
    });
    return axes;
}
