#pragma once

#include "graphics/bitmap_drawer.h"

class YControl;
class YControlStyle;

// Draws with the style of a control's window and in the control's state. Without a bitmap it measures.
class YDrawerUsingStyle final : public YDrawerToYBitmap {
public:
    YDrawerUsingStyle(const YControl& control, YControlStyle& style, YBitmap* bitmap);

    const YBitmap& GetIcon(YStdIcon icon) const override;
    const YBitmap& GetBitmap(YStdBitmap bitmap) const override;
    YFont& GetFont(YStdFont font) const override;
    YColor GetStyleColor(YStdColor color) const override;
    int GetMetric(YStyleMetric metric) const override;
    int GetStateMetric() const override;
    bool HasRoomForIcons() const override;
    int ScaleX(int value) const override;
    int ScaleY(int value) const override;
    int GetState() const override { return state_; }
    void SetState(int state) override { state_ = state; }

private:
    const YControl& control_;
    YControlStyle& style_;
    int state_;
};
