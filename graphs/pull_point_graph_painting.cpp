#include "core/format.h"
#include "graphs/graph_editor.h"
#include "graphs/pull_point_graph.h"
#include "values/rounding.h"
#include "values/unit_texts.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double MaximumGain = YEqualizerBase::MaximumGain;

double GetDynamicPosition(const YPullPointGraph::BandPoint& band)
{
    return (band.dynamicGain + MaximumGain) / (2 * MaximumGain);
}

} // namespace

YColor YPullPointGraph::GetBandColor(int band)
{
    static constexpr int Hues[] = {0, 31, 63, 95, 127, 159};
    YColor color = {0, 0, 0, 255};
    color.SetHSV({Hues[band], 100, 220});
    return color;
}

void YPullPointGraph::Paint(YGraphEditor& editor, YDrawer& drawer)
{
    const YDrawerClip clip(drawer, editor.GetOverlayRect());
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
    const int opacity = band.enabled ? drawer.GetStateMetric() : drawer.GetStateMetric() * 51 >> 8;
    const YColor color = GetBandColor(index).WithAlpha(static_cast<uint8_t>(opacity * 221 / 256));
    if (band.enabled)
        PaintHandles(drawer, band, at, color);
    const int radius = drawer.ScaleX(PointRadius);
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
    const int half = std::max(1, drawer.ScaleX(1));
    const int cap = drawer.ScaleX(3);
    const int radius = drawer.ScaleX(PointRadius);
    const auto fill = [&](const YRect& rect) { drawer.FillRectangle(rect, color, YColorOp::Alphablend); };
    if (band.HasWidth()) {
        const int end = radius + drawer.ScaleX(static_cast<int>(RoundHalfUp(10 + 40 * band.width)));
        fill({at.x - end + half, at.y - half, at.x - radius, at.y + half});
        fill({at.x + radius, at.y - half, at.x + end - half, at.y + half});
        for (const int x : {at.x - end, at.x + end})
            fill({x - half, at.y - cap, x + half, at.y + cap});
    }
    if (!hasDynamicGain || !band.HasGain())
        return;
    const double position = GetDynamicPosition(band);
    const auto paintHandle = [&](int direction, double distance) {
        const int end = at.y + direction * (radius + drawer.ScaleY(static_cast<int>(RoundHalfUp(distance))));
        const int start = at.y + direction * radius;
        fill({at.x - half, std::min(start, end), at.x + half, std::max(start, end)});
        fill({at.x - cap, end - half, at.x + cap, end + half});
    };
    if (hasUpperHandle != hasLowerHandle)
        return paintHandle(hasUpperHandle ? -1 : 1, 10 + 40 * position);
    if (!hasUpperHandle)
        return;
    // Both: only the one on the gain's side, and none pulled out at 0 dB.
    const bool isNone = std::abs(position - 0.5) < 0.001;
    if (isNone || position > 0.5)
        paintHandle(-1, isNone ? 10 : 10 + 80 * (position - 0.5));
    if (isNone || position < 0.5)
        paintHandle(1, isNone ? 10 : 50 - 80 * position);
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
