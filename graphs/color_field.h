#pragma once

#include "graphics/bitmap.h"
#include "gui/control.h"

#include <array>

// Black stands out against it, not white.
bool IsLight(YColor color);

// A plane and a strip beside it in which colours are picked. The strip shows one of hue, saturation and value, the
// plane the other two.
class YColorEditorField final : public YControl {
public:
    explicit YColorEditorField(YControl* parent, const YString& name = {});

    const YColor::HSV& GetHSV() const { return color_; }
    void SetHSV(const YColor::HSV& color);
    // 0 hue, 1 saturation, 2 value.
    void SetActiveChannel(int channel);

    YSize GetContentSize() override;
    void Paint(YDrawer& drawer) override;
    bool OnEvent(const YSystemEvent& event) override;

private:
    // The two channels that the plane shows: to the right and upwards.
    std::array<int YColor::HSV::*, 2> GetPlaneChannels() const;
    void Pick(YPoint point);
    void DrawPictures();

    YColor::HSV color_ = {0, 128, 128};
    int activeChannel_ = 0;
    bool isInStrip_ = false; // where the button went down, which keeps the drag
    YBitmap plane_;
    YBitmap strip_;
};
