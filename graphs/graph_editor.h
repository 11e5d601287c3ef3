#pragma once

#include "graphs/graph.h"
#include "gui/control.h"

#include <array>
#include <vector>

class YZoomer;

// Shows graphs one over the other, between axes, with a view that can be zoomed and moved. The first graph lies on top
// and is asked first; graphs stay their owner's.
class YGraphEditor final : public YControl {
public:
    explicit YGraphEditor(YControl* parent, const YString& name = {});
    ~YGraphEditor() override;

    // The first one may set the ranges.
    void AddGraph(YGraph& graph, bool setsRange = false);
    void RemoveGraph(YGraph& graph);
    // Its data or ranges were replaced, and with them the texts beside it.
    void UpdateGraph(YGraph& /*graph*/) { Refresh(); }

    // What the whole graph spans, for axes and coordinates.
    YGraphRange range;
    // On the right edge.
    double rightMin = 0;
    double rightMax = 1;
    std::array<YGraphAxis, 3> axes; // by YGraph::AxisEdge
    std::function<YString(YPointF)> pointText;

    bool hasBottomLabels = true;
    bool hasLeftLabels = true;
    bool hasRightLabels = false;
    bool hasFrameLines = true;
    bool showsCoordinates = false; // of the pointer
    int labelSpacingX = 60;
    int labelSpacingY = 30;
    int subdivisionsX = 4;
    int subdivisionsY = 4;

    // Otherwise the whole range shows, without a scroll bar.
    void SetZooming(bool x, bool y);

    // From sizes at 100 %.
    int ScaleX(int value) const;
    int ScaleY(int value) const;
    // Inside the labels. Smaller than two pixels it is empty, and nothing is shown.
    const YRect& GetGraphRect() const { return graphRect_; }
    YRect GetFrameRect() const; // with the lines around it
    YRect GetOverlayRect() const;
    bool HasRoom() const { return graphRect_.Width() > 1 && graphRect_.Height() > 1; }
    // The part of the range that is shown, from 0 to 1.
    const YGraphRange& GetView() const { return view_; }
    void SetView(const YGraphRange& view);
    YGraphMapping MakeMapping(const YGraphRange& valueRange) const
    {
        return HasRoom() ? YGraphMapping(graphRect_, valueRange.GetPart(view_)) : YGraphMapping();
    }

    YString GetXText(double x) const { return GetText(YGraph::BottomAxis, x, 0); }
    YString GetYText(double y) const { return GetText(YGraph::LeftAxis, y, 0); }
    YString GetPointText(YPointF point) const;
    // The grid lines of the last painting, from 0 to 1. The nearest one, or the ends; without any the value itself.
    const std::vector<double>& GetGridX() const { return gridX_; }
    const std::vector<double>& GetGridY() const { return gridY_; }
    double SnapToGridX(double x) const { return SnapToGrid(gridX_, x); }
    double SnapToGridY(double y) const { return SnapToGrid(gridY_, y); }

    // A text beside the pointer, set by graphs while they paint.
    void SetHint(const YString& text) { hint_ = text; }
    void InvalidateGraphs() { Invalidate(); }
    static void PaintSelectionRect(YDrawer& drawer, const YRect& rect, YColor color);

    YSize GetContentSize() override;
    YSize GetMinimalContentSize() override;
    int GetResizableAxes() const override { return BothAxes; }
    void UpdateVisibleRect() override;
    void Refresh() override;
    void Paint(YDrawer& drawer) override;
    bool OnEvent(const YSystemEvent& event) override;
    void OnCaptureLost() override;
    YStdCursor GetCursorAt(YPoint point, const YCursor*& custom) const override;
    void WriteHelpInfo(YXMLItem& record) override;
    bool HasCustomHelp() const override { return true; }
    bool SaveState(YXMLItem& element) override;
    void LoadState(const YXMLItem& element) override;

private:
    class OverlayPainter;
    enum class ViewDrag { None, Rectangle, Panning };
    struct Margins {
        int left;
        int top;
        int right;
        int bottom;
    };
    static constexpr int ColumnGap = 4; // between the labels of a side and the graph
    // The evenly spaced values along an edge. All but the first depends on the zoom only, not on the place of the view.
    struct Steps {
        double first; // at the beginning of the view
        double size;
        int count;
        int textWidth;
    };

    static double SnapToGrid(const std::vector<double>& grid, double value);
    YString GetText(YGraph::AxisEdge edge, double value, double step) const;
    const YGraphAxis& GetAxis(YGraph::AxisEdge edge) const;
    Steps GetSteps(YGraph::AxisEdge edge, int length) const;
    int GetColumnWidth(YGraph::AxisEdge edge, int height) const;
    Margins GetMargins() const;
    void PlaceGraph();
    void PrepareGraphs();

    // --- The view
    YPointF GetViewPoint(YPoint point) const;
    void ZoomAt(YPoint point, bool closer);
    void TakeViewFromZoomers();
    void HearZoomer(const YOnNotifyParams&) { TakeViewFromZoomers(); }
    bool HandleViewGesture(const YSystemEvent& event);
    bool BeginViewDrag(const YSystemEvent& event);
    bool EndViewDrag();
    bool HandleViewKey(const YSystemEvent& event);
    void EndDrags();

    // --- Painting
    struct Colors;
    void PaintFrame(YDrawer& drawer, const Colors& colors) const;
    void PaintBottomAxis(YDrawer& drawer, const Colors& colors);
    void PaintSideAxis(YDrawer& drawer, const Colors& colors, YGraph::AxisEdge edge);
    void PaintSideTexts(YDrawer& drawer, const Colors& colors, YGraph::AxisEdge edge, const YRect& column) const;
    void PaintGraphs(YDrawer& drawer);
    void PaintHint(YDrawer& drawer, const YString& text) const;

    std::vector<YGraph*> graphs_;
    YZoomer& zoomerX_;
    YZoomer& zoomerY_;
    bool zoomsX_ = true;
    bool zoomsY_ = true;
    YRect graphRect_;
    YGraphRange view_;
    std::vector<double> gridX_;
    std::vector<double> gridY_;
    YString hint_;

    ViewDrag viewDrag_ = ViewDrag::None;
    YPointF dragStart_;
    YPointF dragEnd_;
    int ownButtons_ = 0; // pressed for a gesture of the view: platform::Modifier
};
