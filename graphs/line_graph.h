#pragma once

#include "graphs/graph.h"
#include "graphs/graph_drag.h"
#include "values/value_ref.h"

// A vertical line at a value between 0 and 1, which can be dragged.
class YLineGraphVertical : public YGraph {
public:
    // Null: nothing is shown. The variable stays the caller's; others may read it meanwhile.
    void SetValue(double* value);

    bool isThick = false;

    YEvent<YOnNotifyParams> OnChanged; // posted

    void Paint(YGraphEditor& editor, YDrawer& drawer) override;
    bool OnMouse(YGraphEditor& editor, const YSystemEvent& event) override;
    std::optional<YStdCursor> GetCursorType(const YGraphEditor& editor, YPoint point) override;
    void PrepareMapping(const YGraphEditor& editor) override;
    void EndDrag() override;

protected:
    // From the value to its place on the axis, and back.
    virtual double ToAxis(double value) const { return value; }
    virtual double FromAxis(double position) const { return position; }

private:
    double GetPosition() const { return ToAxis(LoadShared(*value_)); }
    bool IsOnMarker(YPoint point) const;

    double* value_ = nullptr;
    YGraphMapping mapping_;
    YGraphDrag way_;
    bool isDragging_ = false;
};

// The value is the logarithm of a frequency from 20 Hz to 20 kHz.
class YLineGraphVerticalLogFrequency final : public YLineGraphVertical {
protected:
    double ToAxis(double value) const override;
    double FromAxis(double position) const override;
};
