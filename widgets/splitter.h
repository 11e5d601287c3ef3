#pragma once

#include "gui/panel.h"

#include <vector>

// A grid of cells with one control each. The dividers between them are dragged to trade room between neighbours.
class YSplitter final : public YPanel {
public:
    explicit YSplitter(YControl* parent, const YString& name = {}, bool isFramed = false);

    void LoadFromXml(const YXMLItem& element) override;
    bool SaveState(YXMLItem& element) override;
    void LoadState(const YXMLItem& element) override;

    void SetCellCount(int columns, int rows);
    // A child; its layout ratios weigh the column and the row. Null empties the cell.
    void SetCellControl(int column, int row, YControl* control);
    double GetColumnSize(int column) const { return columns_[static_cast<size_t>(column)].size; }

    YSize GetContentSize() override;
    int GetResizableAxes() const override;
    void UpdateVisibleRect() override;
    void Paint(YDrawer& drawer) override;
    bool OnEvent(const YSystemEvent& event) override;
    void OnCaptureLost() override;
    YStdCursor GetCursorAt(YPoint point, const YCursor*& custom) const override;
    void WriteHelpInfo(YXMLItem& record) override;
    bool HasCustomHelp() const override { return true; }

private:
    struct Track {
        double share = 100; // of the room, as it was chosen; a small window leaves it
        double size = 100;  // at present
        int minimum = 1;
    };
    using Tracks = std::vector<Track>;
    // A divider under a point, and how far into it; -1: none.
    struct Grab {
        int index = -1;
        int offset = 0;
    };

    YControlWatch& GetCell(size_t column, size_t row) { return cells_[row * columns_.size() + column]; }
    int GetDividerWidth() const;
    int GetDividerHeight() const;
    void MeasureCells();
    static void Distribute(Tracks& tracks, int room);
    static int GetStart(const Tracks& tracks, size_t index, int divider);
    static int GetNeed(const Tracks& tracks, int divider);
    static Grab FindDivider(const Tracks& tracks, int along, int divider);
    static bool Drag(Tracks& tracks, const Grab& grab, int along, int divider);
    void EndDrag();

    std::vector<YControlWatch> cells_; // row by row
    Tracks columns_;
    Tracks rows_;
    Grab column_;
    Grab row_;
};
