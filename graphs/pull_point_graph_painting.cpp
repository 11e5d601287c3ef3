/*
 * Draws the equalizer's bands over the graph as numbered circles, with bars for width and dynamic
 * gain. Paint hands each band to PaintBand, which finds its pixel through mapping_, so the mapping
 * has to be up to date by then. The functions for handle lengths also decide whether a handle
 * exists at all: 0 means there is none. While drag_ holds a band, its value goes to the editor as
 * a hint.
 */
#include "core/format.h"
#include "graphs/graph_editor.h"
#include "graphs/pull_point_graph.h"
#include "values/rounding.h"
#include "values/unit_texts.h"

#include <algorithm>
#include <cmath>

int YPullPointGraph::GetWidthHandle(const BandPoint& band)
{
    return band.enabled && band.HasWidth() ? ToInteger<int>(RoundHalfUp(10 + 40 * band.width)) : 0;
}

// With one on each side, only that on the gain's side is there, and both at 0 dB.
int YPullPointGraph::GetDynamicHandle(const BandPoint& band, int direction) const
{
    if (!band.enabled || !band.HasGain() || !hasDynamicGain || !(direction < 0 ? hasUpperHandle : hasLowerHandle))
        return 0;
    const double gain = band.dynamicGain / YEqualizerBase::MaximumGain;
    // A lone handle has to show the sign by its length: gains of -1, 0 and 1 give 10, 30 and 50.
    if (hasUpperHandle != hasLowerHandle)
        return ToInteger<int>(RoundHalfUp(30 + 20 * gain));
    // At a gain of 0.5 the lower handle gets 0 and the upper one 10 + 20 = 30. The margin of 0.002
    // keeps both in place around 0 dB.
    return gain * direction > 0.002 ? 0 : ToInteger<int>(RoundHalfUp(10 + 40 * std::abs(gain)));
}

YColor YPullPointGraph::GetBandColor(int band)
{
    // The band indexes these unchecked, so it must be 0 to 5.
    static constexpr int Hues[] = {0, 31, 63, 95, 127, 159};
    YColor color = {0, 0, 0, 255};
    color.SetHSV({Hues[band], 100, 220});
    return color;
}

void YPullPointGraph::Paint(YGraphEditor& editor, YDrawer& drawer)
{
    const YDrawerClip clip(drawer, editor.GetOverlayRect());
    // Backwards, so that the lower number lies on top where points overlap.
    for (int i = YEqualizerBase::BandCount; i-- > 0;)
        PaintBand(drawer, i);
    if (drag_.band >= 0)
        editor.SetHint(GetHint(editor));
}

void YPullPointGraph::PaintBand(YDrawer& drawer, int index) const
{
    const BandPoint& band = equalizer_.bands[index];
    const YPointF pixel = GetPixel(band);
    const YPoint at = {ToInteger<int>(RoundHalfUp(pixel.x)), ToInteger<int>(RoundHalfUp(pixel.y))};
    // With a state metric of 255, a band that is off gets 255 * 51 >> 8 = 50, and its circle an
    // alpha of 50 * 221 / 256 = 43, against 220 when it is on.
    const int opacity = band.enabled ? drawer.GetStateMetric() : drawer.GetStateMetric() * 51 >> 8;
    const YColor color = GetBandColor(index).WithAlpha(static_cast<uint8_t>(opacity * 221 / 256));
    if (band.enabled)
        PaintHandles(drawer, band, at, color);
    const int radius = drawer.ScaleY(PointRadius);
    drawer.FillCircle(at, radius, color, YColorOp::Alphablend);
    // On the faint ground of a band that is off, a dark number couldn't be read.
    const YColor textColor = band.enabled
                                 ? drawer.GetStyleColor(YStdColor::Dark).WithAlpha(static_cast<uint8_t>(opacity))
                                 : color.WithAlpha(static_cast<uint8_t>(drawer.GetStateMetric() * 160 >> 8));
    drawer.AlignedTextOut(drawer.GetFont(YStdFont::Small), {at.x - radius, at.y - radius, at.x + radius, at.y + radius},
                          YString::FromInteger(index + 1),
                          YTextLayout::Center | YTextLayout::Middle | YTextLayout::SingleLine, textColor,
                          YColorOp::Alphablend);
}

void YPullPointGraph::PaintHandles(YDrawer& drawer, const BandPoint& band, YPoint at, YColor color) const
{
    // At small scales this could round to 0, and the bars would have no thickness.
    const int half = std::max(1, drawer.ScaleX(1));
    const int cap = drawer.ScaleX(3);
    const int radius = drawer.ScaleY(PointRadius);
    const auto fill = [&](const YRect& rect) { drawer.FillRectangle(rect, color, YColorOp::Alphablend); };
    if (const int length = GetWidthHandle(band)) {
        // The bars stop half a line short of the end, where the caps begin: pixels blended twice
        // would look stronger.
        const int end = radius + drawer.ScaleX(length);
        fill({at.x - end + half, at.y - half, at.x - radius, at.y + half});
        fill({at.x + radius, at.y - half, at.x + end - half, at.y + half});
        for (const int x : {at.x - end, at.x + end})
            fill({x - half, at.y - cap, x + half, at.y + cap});
    }
    for (const int direction : {-1, 1}) {
        const int length = GetDynamicHandle(band, direction);
        if (length == 0)
            continue;
        // Upwards the end has the smaller y, hence the min and max below.
        const int start = at.y + direction * radius;
        const int end = start + direction * drawer.ScaleY(length);
        fill({at.x - half, std::min(start, end), at.x + half, std::max(start, end)});
        fill({at.x - cap, end - half, at.x + cap, end + half});
    }
}

YString YPullPointGraph::GetHint(const YGraphEditor& editor) const
{
    const BandPoint& band = equalizer_.bands[drag_.band];
    if (drag_.thing == Thing::Width)
        return "Q\n" + FormatEqualizerQ(band.width);
    if (drag_.thing == Thing::DynamicGain)
        return Format("Dynamic gain\n{+0.2} dB", band.dynamicGain);
    return pointText ? pointText(band) : editor.GetPointText({band.x, band.gain});
}
