#pragma once

#include "graphs/graph.h"
#include "graphs/graph_drag.h"
#include "gui/content.h"
#include "values/value.h"
#include "values/value_ref.h"

#include <vector>

// The horizontal axis in neighbouring intervals, like the bands of a crossover. Their limits can be dragged; each
// interval may have a value, shown as a bar, and little pictures to click.
class YGraphIntervals : public YGraph {
public:
    struct IntervalItem {
        YValueRef<bool> state;
        YSharedContentData offContent; // all items get the size of the largest
        YSharedContentData onContent;
        // Those on the right are stacked apart from the others, from the top or from the bottom.
        YAlignment placement = YAlignment::RightTop;
        YRect rect = {}; // of the last painting; empty when there was no room
    };
    struct Interval {
        std::unique_ptr<YValue> value; // may be missing
        std::optional<YColor> color;
        std::vector<IntervalItem> items;
    };
    struct ItemPlace {
        int interval;
        int item;
    };

    // Limits in ascending order, and one more interval. A drag goes on when there are as many as before.
    void Show(std::vector<std::unique_ptr<YValue>> limits, std::vector<Interval> intervals);
    YValue& GetLimit(int index) const { return *limits_[static_cast<size_t>(index)]; }
    const Interval& GetInterval(int index) const { return intervals_[static_cast<size_t>(index)]; }
    int GetLimitCount() const { return static_cast<int>(limits_.size()); }
    int GetIntervalCount() const { return static_cast<int>(intervals_.size()); }
    int FindIntervalAt(YPoint point) const; // in the editor; -1: there is none
    // Moves a limit as a person does: those in its way go with it. Tells of all that moved.
    void MoveLimit(int index, double position);

    YValueRef<int> selection = -1; // the owner's own, or none
    bool isSelectable = true;
    bool isUnselectable = false; // by a click on the selected one
    double referenceLevel = 0;   // from which the bars rise

    // Posted, with the index.
    YEvent<YOnItemParams<int>> OnLimitChanged;
    YEvent<YOnItemParams<int>> OnValueChanged;
    YEvent<YOnItemParams<int>> OnValueDoubleClick;
    // At once: these open menus and change what is shown.
    YEvent<YOnNotifyParams> OnSelectionChanged;
    YEvent<YOnItemParams<YPoint>> OnContextClick; // in the editor
    YEvent<YOnItemParams<ItemPlace>> OnItemClick;

    void Paint(YGraphEditor& editor, YDrawer& drawer) override;
    bool OnMouse(YGraphEditor& editor, const YSystemEvent& event) override;
    std::optional<YStdCursor> GetCursorType(const YGraphEditor& editor, YPoint point) override;
    void AddMouseHelp(YXMLItem& record) const override;
    void PrepareMapping(const YGraphEditor& editor) override;
    void EndDrag() override;

protected:
    struct Extent {
        int left;
        int right;
    };
    // The inside of an interval: its bar, its center point and its items.
    virtual void PaintInterval(YGraphEditor& editor, YDrawer& drawer, YColor color, int index, Extent extent,
                               bool isSelected);

private:
    enum class Drag { None, Limit, Value, Center };

    // --- What lies where
    int FindLimitAt(YPoint point) const;
    int FindItemAt(int interval, YPoint point) const;
    bool IsOnValueLine(int interval, YPoint point) const;
    bool IsOnCenterPoint(int interval, YPoint point) const;
    bool HasCenterPoint(int interval) const { return interval > 0 && interval < GetLimitCount(); }
    YPointF GetCenter(int interval) const;

    // --- Input
    bool PressLeft(const YSystemEvent& event);
    bool ReleaseLeft(const YSystemEvent& event);
    bool ContinueDrag(const YSystemEvent& event);
    bool TurnWheel(const YSystemEvent& event);
    void BeginDrag(Drag drag, int index, const YSystemEvent& event);
    YPointF GetGrabbedPlace() const;
    void DragCenter(YPoint pointer, bool isFine);
    void MeasureCenter(YPoint pointer);
    std::vector<double> GetLimitPositions() const;
    void SetLimits(const std::vector<double>& positions);
    void SetIntervalValue(int interval, double position);

    // --- Painting
    static void PlaceItems(YDrawer& drawer, Interval& interval, const YRect& box);
    YString GetHint(YPoint pointer) const;

    std::vector<std::unique_ptr<YValue>> limits_;
    std::vector<Interval> intervals_;

    YGraphMapping mapping_;
    Drag drag_ = Drag::None;
    int dragIndex_ = -1; // of a limit or an interval
    YGraphDrag way_;
    YPoint anchor_; // of a center drag, whose pointer may be put back
    bool isFine_ = false;
    double wayToLeft_ = 0; // pixels to the limits of a dragged interval
    double wayToRight_ = 0;
    bool isLeftPressed_ = false;
    bool isRightPressed_ = false;
    bool hasHint_ = false;
};
