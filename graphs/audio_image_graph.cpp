/*
 * Draws the waveform of a sound into a bitmap that Paint then only copies. An empty bitmap is the
 * sign that it has to be rendered, so the setters and PrepareMapping merely free it and the next
 * Paint does the work. Render brings both directions into one View, measured along and across the
 * samples, and then picks a method for each channel: ranges from the overview when many samples
 * share a pixel, or else a line through the single samples.
 */
#include "graphs/audio_image_graph.h"

#include "graphics/bitmap_drawer.h"
#include "graphs/graph_editor.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr uint8_t Opacity = 240; // of each channel
constexpr uint8_t ImageOpacity = 200;

} // namespace

// Along the samples and across them, whichever way they run.
struct YAudioImageGraph::View {
    YDrawerToYBitmap& drawer;
    bool isVertical;
    int length; // pixels
    int height;
    double first; // of the sound, from 0 to 1
    double last;
    double low; // heights at the edges
    double high;

    // The highest value lands on 0 and the lowest on height - 1: with -1 to 1 shown on 101 pixels,
    // 0 lies at 50. Values outside the view give places outside the bitmap.
    double GetAcross(double value) const { return (high - value) / (high - low) * (height - 1); }
    YPointF GetPoint(double along, double across) const
    {
        return isVertical ? YPointF{across, length - 1 - along} : YPointF{along, across};
    }
    // As high as a line that goes through both places. The pixels at its ends are covered in part.
    void DrawSpan(int along, double from, double to, YColor color) const
    {
        // The limits keep far places from overflowing the conversion to int, yet leave them
        // outside the bitmap. The end gets one more because a place stands for a whole pixel. From
        // 2.25 to 4.5 becomes 2.25 to 5.5: pixel 2 is covered by 0.75, pixels 3 and 4 fully and
        // pixel 5 by 0.5.
        const double start = std::clamp(std::min(from, to), -1.0, double(height));
        const double end = std::clamp(std::max(from, to), -1.0, double(height)) + 1;
        const int first = static_cast<int>(std::floor(start));
        const int last = static_cast<int>(std::ceil(end)) - 1;
        DrawPixels(along, first, first, color, first + 1 - start);
        DrawPixels(along, first + 1, last - 1, color, 1);
        // If both ends fall into one pixel, the first call has drawn it already, and a second one
        // would blend it twice.
        if (last > first)
            DrawPixels(along, last, last, color, end - last);
    }

private:
    void DrawPixels(int along, int first, int last, YColor color, double coverage) const
    {
        // The middle part is empty when a span has no more than two pixels.
        if (last < first)
            return;
        color.alpha = static_cast<uint8_t>(color.alpha * coverage);
        if (isVertical)
            drawer.HorizontalLine(first, length - 1 - along, last, color, YColorOp::Overlay);
        else
            drawer.VerticalLine(along, first, last, color, YColorOp::Overlay);
    }
};

void YAudioImageGraph::SetSource(const YAudioSampleData* source)
{
    // A sound without samples counts as none, so the rendering methods can rely on at least one
    // sample.
    source_ = source && source->GetLength() > 0 ? source : nullptr;
    // The overview keeps a reference to the sound, so both have to be replaced together.
    overview_ = source_ ? std::make_unique<YAudioOverview>(*source_) : nullptr;
    image_.Free();
    Invalidate();
}

void YAudioImageGraph::SetScale(YValueScale scale)
{
    scale_ = scale;
    image_.Free();
    Invalidate();
}

void YAudioImageGraph::SetVertical(bool isVertical)
{
    isVertical_ = isVertical;
    image_.Free();
    Invalidate();
}

void YAudioImageGraph::PrepareMapping(const YGraphEditor& /*editor*/)
{
    image_.Free();
}

void YAudioImageGraph::Paint(YGraphEditor& editor, YDrawer& drawer)
{
    if (!source_)
        return;
    if (image_.IsEmpty())
        Render(editor, drawer);
    drawer.BitBlt(editor.GetGraphRect(), image_, {0, 0}, ImageOpacity, YColorOp::Alphablend);
}

void YAudioImageGraph::Render(const YGraphEditor& editor, YDrawer& drawer)
{
    const YRect& rect = editor.GetGraphRect();
    const YGraphRange& shown = editor.GetView();
    image_.SetSize(rect.Width(), rect.Height());
    YDrawerToYBitmap imageDrawer(image_);
    View view = {imageDrawer, isVertical_, image_.GetWidth(), image_.GetHeight(),
                 shown.minX,  shown.maxX,  shown.minY,        shown.maxY};
    // The editor gives its range as x and y. When the samples run upwards, y is the direction
    // along them, so each pair changes places and the rest of the code needs no second version.
    if (isVertical_) {
        std::swap(view.length, view.height);
        std::swap(view.first, view.low);
        std::swap(view.last, view.high);
    }
    // The graph's heights run from 0 to 1, but linear samples from -1 to 1, so that 0.5 becomes
    // the zero line. This has to follow the swap, since only then do low and high belong to the
    // level.
    if (scale_ == ValueLinear) {
        view.low = 2 * view.low - 1;
        view.high = 2 * view.high - 1;
    }
    const int channels = source_->GetChannels();
    const auto getColor = [&](int channel) {
        return channels == 1      ? drawer.GetStyleColor(YStdColor::Shape)
               : channel % 2 == 0 ? drawer.GetStyleColor(YStdColor::Blue)
                                  : drawer.GetStyleColor(YStdColor::Red);
    };
    image_.Fill(getColor(0).WithAlpha(0));
    // More than four samples for each pixel: with the whole sound on 800 pixels, ranges are used
    // from 3201 samples on.
    const bool hasManySamples = (view.last - view.first) * source_->GetLength() > 4 * view.length;
    for (int channel = 0; channel < channels; ++channel) {
        const YColor color = getColor(channel).WithAlpha(Opacity);
        if (hasManySamples)
            RenderRanges(view, channel, color);
        else
            RenderSamples(view, channel, color);
    }
}

// Several samples for each pixel: from the lowest to the highest one, joined to those of the pixel before.
void YAudioImageGraph::RenderRanges(const View& view, int channel, YColor color) const
{
    const int length = source_->GetLength();
    const auto getSample = [&](int pixel) {
        const double place = view.first + (view.last - view.first) * pixel / view.length;
        // The result may be the length itself, one behind the last sample. That is right for the
        // end of a range, while its start is limited once more below.
        return static_cast<int>(std::clamp(place * length, 0.0, double(length)));
    };
    YAudioOverview::Range previous = {0, 0};
    // When the view starts inside the sound, the pixel to the left of it is measured too, but not
    // drawn, so that the first visible one can be joined to it. At the start of the sound the line
    // comes from zero.
    for (int pixel = getSample(0) > 0 ? -1 : 0; pixel < view.length; ++pixel) {
        const int first = std::min(getSample(pixel), length - 1);
        const YAudioOverview::Range range =
            overview_->GetRange(channel, first, std::max(first + 1, getSample(pixel + 1)));
        // Stretches the range just far enough to touch the one before: after 0.2 to 0.4, a range
        // of 0.6 to 0.8 is drawn from 0.4 to 0.8. Ranges that overlap stay as they are.
        const double lowest = std::min(range.lowest, previous.highest);
        const double highest = std::max(range.highest, previous.lowest);
        // The measured range is kept, not the stretched one, or each pixel would pass its extra
        // height on to the next.
        previous = range;
        if (pixel < 0)
            continue;
        // The other scales drop the sign, so a range that crosses zero has to reach down to the
        // lower edge. From -0.7 to 0.3 it stands as high as 0.7; its two ends alone would leave
        // the part below 0.3 empty.
        if (scale_ == ValueLinear || lowest > 0 || highest < 0)
            view.DrawSpan(pixel, view.GetAcross(ToHeight(lowest)), view.GetAcross(ToHeight(highest)), color);
        else
            view.DrawSpan(pixel, view.GetAcross(ToHeight(std::max(highest, -lowest))), view.height, color);
    }
}

// A line through the samples, in steps of at most a pixel: longer ones would show where they meet.
void YAudioImageGraph::RenderSamples(const View& view, int channel, YColor color) const
{
    const float* const samples = source_->GetChannel(channel);
    const int last = source_->GetLength() - 1;
    // Counted in gaps between samples, not in samples, so that the last sample falls on the last
    // pixel when the whole sound is shown.
    const double first = view.first * last;
    const double span = (view.last - view.first) * last;
    // The larger number wins: a step is then neither longer than a pixel nor longer than the gap
    // between two samples, so no sample is skipped.
    const int steps = std::max(view.length - 1, static_cast<int>(std::ceil(span)));
    for (int i = 0; i <= steps; ++i) {
        const double place = std::clamp(first + span * i / steps, 0.0, double(last));
        const int index = static_cast<int>(place);
        // Behind the last sample there is nothing to read, so it serves as its own neighbour.
        // Between others the value is interpolated: a quarter of the way from 0.4 to 0.8 gives
        // 0.5.
        const double next = samples[std::min(index + 1, last)];
        const double sample = samples[index] + (next - samples[index]) * (place - index);
        const YPointF point = view.GetPoint(double(i) / steps * (view.length - 1), view.GetAcross(ToHeight(sample)));
        if (i == 0)
            view.drawer.MoveToF(point);
        else
            view.drawer.LineToF(point, color, YColorOp::Overlay);
    }
}
