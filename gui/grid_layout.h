#pragma once

#include "gui/layout.h"

#include <array>
#include <vector>

// Rows and columns at the top of the room. Controls may cover several cells; columns, and with `fillsHeight` rows,
// share the room by the ratios of their controls.
class YLayoutGrid final : public YLayout {
public:
    static constexpr int MaximumColumns = 32;

    explicit YLayoutGrid(int columns = 1, int rows = 0);

    void LoadFromXml(const YXMLItem& element) override;
    void LoadControlFromXml(YControl& control, const YXMLItem& element) override;

    // Controls in cells that fall away leave the layout.
    void SetColumnCount(int count);
    void SetRowCount(int count);
    void AddRow();

    // Into the next cell; what stood there leaves the layout.
    void AddControl(YControl& control) override;
    void SetCell(int column, int row, YControl& control);
    void SkipCell();
    void AppendCells(int count);
    // Reserving leaves the cells empty that the control covers.
    void SetControlSpan(YControl& control, int span, bool reserve);

    YRect Arrange(YControl& owner, const YRect& rect) override;
    void ComputeSizes(YControl& owner, YLayoutDemand& demand, const SizeComputer& sizes) override;
    int GetResizableAxes() const override;

    bool fillsHeight = false;
    // Columns this far apart have the same width when one of them doesn't stretch.
    int columnGroup = 0;

private:
    // A column or a row: what it needs, and its share of the room.
    struct Track {
        int need = 0;
        int ratio = 0;
        int extent = 0;
    };
    struct Row {
        std::array<YControl*, MaximumColumns> cells = {};
        // Whether its height follows from the widths of the columns.
        bool isPlastic = false;
    };

    void OnControlRemoved(YControl& control) override;
    void RemoveCell(YControl*& cell);
    bool IsEmpty(const Row& row) const;

    template<class Visit>
    void ForEachVisible(Visit visit) const;
    int GetColumnSpan(const YControl& control, int column) const;
    int GetRowSpan(const YControl& control, int row) const;

    std::vector<Track> MeasureRows(const SizeComputer& sizes);
    std::vector<Track> MeasureColumns(const std::vector<Track>& rows, const SizeComputer& sizes) const;
    void RaiseSpannedColumns(std::vector<Track>& columns, int first, int span, int need) const;
    void AlignColumnGroups(std::vector<Track>& columns) const;
    // Those whose share would be less than they need get that.
    static void ShareOut(std::vector<Track>& tracks, int room);
    static void WidenToRatios(std::vector<Track>& tracks);
    void FitPlasticRows(std::vector<Track>& rows, const std::vector<Track>& columns) const;

    int columnCount_;
    std::vector<Row> rows_;
    int nextColumn_ = 0;
    int nextRow_ = 0;
};
