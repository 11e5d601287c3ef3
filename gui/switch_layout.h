#pragma once

#include "gui/layout.h"

// Pages in one place, of which one shows. The room is that of the largest, so changing the page changes no sizes.
class YLayoutSwitch final : public YLayout {
public:
    // None: all are hidden.
    void ShowControl(YControl* page, bool relayout = true);

    YRect Arrange(YControl& owner, const YRect& rect) override;
    void ComputeSizes(YControl& owner, YLayoutDemand& demand, const SizeComputer& sizes) override;
    int GetResizableAxes() const override;
};
