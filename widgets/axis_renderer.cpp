/*
 * Chooses the labels of an axis that have room and works out where they stand. The scales at the
 * end fill labels_ in ascending order. Render lays all of them out in a Row, takes a subset and
 * converts it to pixels of the view; Draw paints that result for the whole axis. Whether origin_
 * is set decides the way: with it, labels are taken at even steps, without it from the far end,
 * and then minor ticks are added.
 */
#include "widgets/axis_renderer.h"

#include "core/format.h"
#include "values/rounding.h"

#include <algorithm>
#include <cmath>

namespace {

// Labels on the whole axis at its present scale, so that what has room doesn't depend on the part in view.
class Row {
public:
    explicit Row(int gap) : gap_(gap) {}

    void Add(double mark, int offset, int size)
    {
        constexpr double Rounding = 1e-3; // scrolling changes the last digits of the scale
        // So 99.9996 and 100.0002 both start from pixel 100.
        const double start = std::floor(mark + Rounding) + offset;
        spans_.push_back({start, start + size - 1});
    }

    // The ends come first, then the others from the far end on, where there is room between.
    std::vector<size_t> ChooseFromFarEnd() const
    {
        std::vector<size_t> chosen = {GetLast()};
        // Goes from the last but one down to 1. A candidate must clear label 0, which is added
        // after the loop, as well as the one chosen before it.
        for (size_t i = GetLast(); i-- > 1;) {
            if (HasRoom(0, i) && HasRoom(i, chosen.back()))
                chosen.push_back(i);
        }
        if (GetLast() > 0)
            chosen.push_back(0);
        // Render searches the result with a binary search, which needs ascending order.
        std::reverse(chosen.begin(), chosen.end());
        return chosen;
    }

    // Every n-th, counted from the origin; rather a larger n than an uneven gap at one of the ends.
    std::vector<size_t> ChooseEvenly(size_t origin) const
    {
        size_t smallest = 1;
        // Ends at the latest when n is larger than the last index, where no pair is left to
        // compare.
        while (smallest <= GetLast() && !FitsEvery(smallest, origin))
            ++smallest;
        // With 11 labels, origin 0 and 3 as the smallest, this tries 3, 4 and 5. Since 5 divides
        // 10, the labels 0, 5 and 10 are taken if they fit.
        for (size_t n = smallest; 2 * n <= GetLast(); ++n) {
            if (origin % n == 0 && GetLast() % n == 0 && FitsEvery(n, origin))
                return Take(n, 0);
        }
        // Starting at the remainder keeps the origin in the sequence: origin 4 with n = 3 gives 1,
        // 4, 7.
        return Take(smallest, origin % smallest);
    }

private:
    struct Span {
        double start;
        double end;
    };

    // Unsigned, so an empty row would wrap around. Render returns early when there are no labels.
    size_t GetLast() const { return spans_.size() - 1; }
    bool HasRoom(size_t a, size_t b) const { return spans_[b].start - spans_[a].end > gap_; }
    bool FitsEvery(size_t n, size_t origin) const
    {
        // Compares neighbours in the sequence through the origin. The two ends may lie outside it;
        // Take deals with them.
        for (size_t i = origin % n; i + n <= GetLast(); i += n) {
            if (!HasRoom(i, i + n))
                return false;
        }
        return true;
    }
    // With both ends, and without what stands too near to them.
    std::vector<size_t> Take(size_t n, size_t first) const
    {
        std::vector<size_t> chosen = {0};
        for (size_t i = first; i < GetLast(); i += n) {
            if (i > 0 && HasRoom(0, i) && HasRoom(i, GetLast()))
                chosen.push_back(i);
        }
        if (GetLast() > 0)
            chosen.push_back(GetLast());
        return chosen;
    }

    std::vector<Span> spans_;
    int gap_;
};

} // namespace

void YAxisRenderer::AddLabel(double value, const YString& text)
{
    labels_.push_back({{text, YTextLayout::OneLine}, value, {}});
}

void YAxisRenderer::AddNumbers(int first, int last, int step, double lowest, double highest, const char* unit)
{
    // Marks the scale as even. Counting starts at the first label unless the loop comes to the
    // number 0.
    origin_ = 0;
    for (int number = first; number <= last; number += step) {
        if (number == 0)
            origin_ = labels_.size();
        // The last one gets exactly 1 because Render compares with 1 to keep it inside the axis.
        // It also spares a range of a single number the division by zero. The step must be
        // positive for the loop to end.
        AddLabel(number == last ? 1 : (number - lowest) / (highest - lowest), YString::FromInteger(number) + unit);
    }
}

YAxisLabelLayout YAxisRenderer::Render(YDrawer& drawer, const YRect& rect, Orientation orientation,
                                       const YAxisLabelParams& params, double viewMinimum, double viewMaximum) const
{
    YAxisLabelLayout layout;
    layout.hasMinorTicks = !origin_;
    if (labels_.empty())
        return layout;
    const bool isVertical = orientation == Vertical;
    const double length = isVertical ? double(rect.bottom) - rect.top : double(rect.right) - rect.left;
    // Pixels for the whole axis: 200 pixels that show 0.25 to 0.75 make a scale of 400.
    const double scale = length / (viewMaximum - viewMinimum);
    const auto toView = [&](double value) { return (value - viewMinimum) / (viewMaximum - viewMinimum); };
    // For a vertical axis this is the height above the bottom edge, which is subtracted from
    // rect.bottom later.
    const auto toPixel = [&](double value) { return (isVertical ? 0 : rect.left) + toView(value) * length; };

    // Labels at the ends stand inside the axis, all others in the middle of their marks.
    const auto getSize = [&](const YAxisLabel& label) {
        const YSize size = label.content->Measure(drawer);
        return isVertical ? size.height : size.width;
    };
    // A size of 21 gives -20 at value 1, 0 at value 0 and -10 in between. The comparison is exact,
    // so a mark that is merely close to an end is centred.
    const auto getOffset = [&](const YAxisLabel& label, int size) {
        return label.value == 1 ? 1 - size : label.value == 0 ? 0 : -(size / 2);
    };
    Row row(params.gap);
    for (const YAxisLabel& label : labels_) {
        const int size = getSize(label);
        row.Add(label.value * scale, getOffset(label, size), size);
    }
    const std::vector<size_t> chosen = origin_ ? row.ChooseEvenly(*origin_) : row.ChooseFromFarEnd();

    for (const size_t index : chosen) {
        const YAxisLabel& label = labels_[index];
        const double pixel = toPixel(label.value);
        const int size = getSize(label);
        // Far zoomed in, marks outside the view can lie beyond the range of int, where the cast
        // would be undefined. The limit leaves room for the offset. Chosen labels outside the view
        // are still returned.
        const int from = static_cast<int>(std::clamp(pixel, -1e9, 1e9)) + getOffset(label, size);
        const int to = from + size - 1;
        layout.labels.push_back({&label, isVertical ? rect.bottom - pixel : pixel, toView(label.value),
                                 isVertical ? YRect{rect.left, rect.bottom - to, rect.right, rect.bottom - from}
                                            : YRect{from, rect.top, to, rect.bottom}});
    }
    if (!layout.hasMinorTicks)
        return layout;
    const auto addTick = [&](double value) {
        layout.minorTicks.push_back({isVertical ? rect.bottom - toPixel(value) : toPixel(value), value});
    };
    for (size_t i = 0; i < labels_.size(); ++i) {
        const double position = toView(labels_[i].value);
        // Marks in view whose labels were left out become ticks.
        if (position >= 0 && position < 1 && !std::binary_search(chosen.begin(), chosen.end(), i))
            addTick(labels_[i].value);
    }
    // When no mark in view had to give up its label, there is room for the finer division between
    // the labels.
    if (layout.minorTicks.empty()) {
        for (const YAxisLabelLayout::Label& placed : layout.labels)
            std::for_each(placed.label->subTicks.begin(), placed.label->subTicks.end(), addTick);
    }
    return layout;
}

void YAxisRenderer::Draw(YDrawer& drawer, const YRect& rect, Orientation orientation,
                         const YAxisLabelParams& params) const
{
    const YColor color = drawer.GetStyleColor(YStdColor::Shape).Faded(128);
    // A tickLength of 2 draws from bottom - 1 to bottom.
    const int tick = params.tickLength - 1;
    // The loop refers to a member of the returned layout, which keeps that temporary alive until
    // the loop ends.
    for (const YAxisLabelLayout::Label& placed : Render(drawer, rect, orientation, params).labels) {
        const int at = static_cast<int>(placed.pixel);
        if (orientation == Horizontal) {
            if (params.hasTicks)
                drawer.VerticalLine(at, params.isFlipped ? rect.top : rect.bottom - tick,
                                    params.isFlipped ? rect.top + tick : rect.bottom, color, YColorOp::Alphablend);
            placed.label->content->Paint(drawer, placed.rect);
            continue;
        }
        if (params.hasTicks)
            drawer.HorizontalLine(params.isFlipped ? rect.left : rect.right - tick, at,
                                  params.isFlipped ? rect.left + tick : rect.right, color, YColorOp::Alphablend);
        // Alignment depends on the parameters of this call, so it is set on a copy and the stored
        // label stays as it is.
        YContentData text = *placed.label->content;
        text.alignment = params.isFlipped ? YAlignment::Left : YAlignment::Right;
        text.textFlags |= params.isFlipped ? 0 : YTextLayout::Right;
        text.Paint(drawer, placed.rect);
    }
}

// --- The scales

void YAxisRendererIntegers::Set(int first, int last, int step)
{
    *this = {first, last, step};
}

// Assigning a newly built object drops the old labels; AddNumbers alone would append to them.
void YAxisRendererPercents::Set(int first, int last, int step)
{
    *this = {first, last, step};
}

YAxisRendererFrequencyLog::YAxisRendererFrequencyLog(double lowest, double highest)
{
    static constexpr struct {
        double frequency;
        const char* text;
        int parts; // up to the next one
    } Marks[] = {{20, "20", 3},   {50, "50", 5},   {100, "100", 1}, {200, "200", 3},   {500, "500", 5},
                 {1000, "1k", 1}, {2000, "2k", 3}, {5000, "5k", 5}, {10000, "10k", 1}, {20000, "20k", 1}};
    // From 20 Hz to 20 kHz the limits are about 1.301 and 4.301, so 1 kHz stands at (3 - 1.301) /
    // 3 = 0.566.
    const auto toValue = [=](double frequency) { return (std::log10(frequency) - lowest) / (highest - lowest); };
    for (size_t i = 0; i < std::size(Marks); ++i) {
        const double frequency = Marks[i].frequency;
        if (std::log10(frequency) < lowest - 1e-20 || std::log10(frequency) > highest + 1e-20)
            continue;
        AddLabel(toValue(frequency), Marks[i].text);
        // The 3 parts from 20 to 50 put ticks at 30 and 40. The last mark must keep 1 part, since
        // no entry follows it.
        for (int part = 1; part < Marks[i].parts; ++part)
            labels_.back().subTicks.push_back(
                toValue(frequency + (Marks[i + 1].frequency - frequency) * part / Marks[i].parts));
    }
}

YAxisRendererVolumedB::YAxisRendererVolumedB(int topLevel)
{
    AddLabel(0, Translate("silence"));
    // With topLevel 0, -12 dB is an amplitude of 0.251 and stands at 0.501. Quiet levels crowd
    // together near 0, so origin_ stays unset and labels are chosen from the loud end.
    for (int level = -120; level <= topLevel; level += 6)
        AddLabel(std::sqrt(std::pow(10, (level - topLevel) / 20.0)), Format("{0} dB", level));
}

YAxisRendererVolumedBValues::YAxisRendererVolumedBValues(double lowest, double highest, int step, bool withUnit)
{
    int first = RoundHalfUp(lowest);
    const int last = RoundHalfUp(highest);
    if (first < 0 && last >= 0)
        first = step * (first / step); // so that 0 dB is there
    AddNumbers(first, last, step, lowest, highest, withUnit ? " dB" : "");
}
