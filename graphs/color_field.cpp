/*
 * Draws a colour picker as two bitmaps, a square plane and a strip, and turns mouse presses and
 * drags on them into hue, saturation and value. The pictures are rebuilt from color_ and
 * activeChannel_ whenever one of these is set, and Paint copies them and draws the marks on top.
 * SetHSV changes the colour silently, while Pick, reached from OnEvent, also posts a change.
 */
#include "graphs/color_field.h"

#include <algorithm>

namespace {

constexpr int Levels = 256;
constexpr int StripLeft = 272;
constexpr int StripWidth = 24;
constexpr int StripBegin = 263; // points right of it belong to the strip
constexpr int MarkWidth = 8;
constexpr int MarkRadius = 4;

// Indexed with activeChannel_, which therefore has to stay between 0 and 2; SetActiveChannel
// clamps it.
constexpr int YColor::HSV::*Channels[] = {&YColor::HSV::hue, &YColor::HSV::saturation, &YColor::HSV::value};

YColor MakeColor(const YColor::HSV& hsv)
{
    YColor color(0, 0, 0);
    color.SetHSV(hsv);
    return color;
}

} // namespace

bool IsLight(YColor color)
{
    // The weights add up to 65535, so grey 128 gives 8388480 and just misses the threshold of
    // 8388608, while grey 129 counts as light.
    return color.red * 19595 + color.green * 38469 + color.blue * 7471 >= 128 * 65536;
}

YColorEditorField::YColorEditorField(YControl* parent, const YString& name)
    : YControl(parent, name), plane_(Levels, Levels), strip_(StripWidth, Levels)
{
    SetControlType(YControlType::NoBackground);
    isTabStop = false;
    layoutRatio = {};
    // Needed here because SetHSV returns early for a colour equal to the initial one and would
    // leave the bitmaps undrawn.
    DrawPictures();
}

YSize YColorEditorField::GetContentSize()
{
    return {StripLeft + StripWidth + 2 * MarkWidth, Levels};
}

void YColorEditorField::SetHSV(const YColor::HSV& color)
{
    if (color_ == color)
        return;
    color_ = color;
    DrawPictures();
}

void YColorEditorField::SetActiveChannel(int channel)
{
    activeChannel_ = std::clamp(channel, 0, 2);
    DrawPictures();
}

std::array<int YColor::HSV::*, 2> YColorEditorField::GetPlaneChannels() const
{
    // Hue in the strip leaves saturation and value, saturation leaves hue and value, and value
    // leaves hue and saturation.
    return {Channels[activeChannel_ == 0 ? 1 : 0], Channels[activeChannel_ == 2 ? 1 : 2]};
}

void YColorEditorField::DrawPictures()
{
    const auto [right, up] = GetPlaneChannels();
    for (int level = 0; level < Levels; ++level) {
        // The hue strip ignores the current saturation and value; with a grey or black colour it
        // would otherwise show no hues.
        YColor::HSV shown = activeChannel_ == 0 ? YColor::HSV{0, 255, 255} : color_;
        shown.*Channels[activeChannel_] = level;
        // Bitmap rows run downwards and levels upwards, so level 255 lands in row 0.
        std::fill_n(strip_.GetRow(Levels - 1 - level), StripWidth, MakeColor(shown));

        YColor::HSV point = color_;
        point.*up = level;
        YColor* const row = plane_.GetRow(Levels - 1 - level);
        for (int i = 0; i < Levels; ++i) {
            point.*right = i;
            row[i] = MakeColor(point);
        }
    }
    Invalidate();
}

void YColorEditorField::Paint(YDrawer& drawer)
{
    drawer.BitBlt({0, 0, Levels - 1, Levels - 1}, plane_, {}, 255, YColorOp::Copy);
    drawer.BitBlt({StripLeft, 0, StripLeft + StripWidth - 1, Levels - 1}, strip_, {}, 255, YColorOp::Copy);

    const auto [right, up] = GetPlaneChannels();
    // With the initial colour {0, 128, 128} and hue in the strip, the mark stands at x 128, y 127.
    const YPoint mark = {color_.*right, Levels - 1 - color_.*up};
    const YColor contrast = IsLight(MakeColor(color_)) ? YColor(0, 0, 0) : YColor(255, 255, 255);
    drawer.Circle(mark, MarkRadius, contrast, YColorOp::Alphablend);

    const int y = Levels - 1 - color_.*Channels[activeChannel_];
    const YColor color = drawer.GetStyleColor(YStdColor::Shape);
    drawer.HorizontalLine(StripLeft - MarkWidth, y, StripLeft - 1, color, YColorOp::Alphablend);
    drawer.HorizontalLine(StripLeft + StripWidth, y, StripLeft + StripWidth + MarkWidth, color, YColorOp::Alphablend);
}

void YColorEditorField::Pick(YPoint point)
{
    // A drag may leave the picture: y = -10 gives level 255 and y = 300 gives level 0.
    const int level = Levels - 1 - std::clamp(point.y, 0, Levels - 1);
    if (isInStrip_) {
        color_.*Channels[activeChannel_] = level;
    } else {
        const auto [right, up] = GetPlaneChannels();
        color_.*right = std::clamp(point.x, 0, Levels - 1);
        color_.*up = level;
    }
    DrawPictures();
    PostChanged();
}

bool YColorEditorField::OnEvent(const YSystemEvent& event)
{
    const bool isUsed = YControl::OnEvent(event); // it captures the mouse
    const bool isPress = event.kind == YSystemEvent::LeftDown || event.kind == YSystemEvent::LeftDoubleClick;
    const bool isDrag = event.kind == YSystemEvent::MouseMove && (GetPressedButtons() & platform::LeftButton);
    if (!isPress && !isDrag)
        return isUsed;
    // Decided on the press alone, so a drag that began in the plane keeps changing the plane's
    // channels even above the strip.
    if (isPress)
        isInStrip_ = event.point.x > StripBegin;
    Pick(event.point);
    return true;
}
