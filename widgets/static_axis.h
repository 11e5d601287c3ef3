#pragma once

#include "gui/control.h"
#include "widgets/axis_renderer.h"

// The labels of an axis beside a control. The renderer stays the caller's.
class YStaticAxis final : public YControl {
public:
    YStaticAxis(YControl* parent, const YString& name, const YAxisRenderer* renderer);

    void Paint(YDrawer& drawer) override;

    YAxisLabelParams params;

private:
    const YAxisRenderer* renderer_;
};
