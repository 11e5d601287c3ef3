#pragma once

#include "graphs/graph.h"

// Numbers as bars side by side. The left button draws them, the right one puts them back to where they start from.
class YBarGraph : public YGraph {
public:
    // The numbers and their count stay the owner's, who may change them at any time.
    YBarGraph(float* values, const int* count) : values_(values), count_(count) {}

    double minimum = 0;
    double maximum = 1;
    double base = 0;
    // Posted for each bar that a person has changed.
    YEvent<YOnItemParams<int>> OnBarChanged;

    void Paint(YGraphEditor& editor, YDrawer& drawer) override;
    bool OnMouse(YGraphEditor& editor, const YSystemEvent& event) override;
    void PrepareMapping(const YGraphEditor& editor) override;
    void EndDrag() override;

protected:
    // Answers whether the bar is another one now.
    virtual bool SetBar(int index, double value);
    int GetCount() const;

private:
    enum class Stroke { None, Drawing, Resetting };

    bool HasRoomForBars() const;
    int FindBar(double pixel) const; // one before the first or behind the last when there is none
    void DrawTo(YPoint pointer);

    float* values_;
    const int* count_;
    YGraphMapping mapping_;
    double width_ = 0; // of all bars, in pixels; most of them may be out of view
    Stroke stroke_ = Stroke::None;
    YPoint lastPointer_;
};
