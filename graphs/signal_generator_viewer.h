#pragma once

#include "gui/control.h"

class YSignalGenerator;

// One cycle of a signal generator, as it sounds.
class YSignalGeneratorViewer final : public YControl {
public:
    YSignalGeneratorViewer(YControl* parent, const YString& name, const YSignalGenerator& generator);

    // A value from -1 to 1 that dragging sideways moves, and the owner's. Null: the mouse does nothing.
    double* draggedValue = nullptr;

    YSize GetContentSize() override;
    int GetResizableAxes() const override { return BothAxes; }
    void Paint(YDrawer& drawer) override;
    bool OnEvent(const YSystemEvent& event) override;
    void OnCaptureLost() override;
    YStdCursor GetCursorAt(YPoint point, const YCursor*& custom) const override;

private:
    void MoveTo(double value);

    const YSignalGenerator& generator_;
    bool isDragging_ = false;
    YPoint anchor_;
};
