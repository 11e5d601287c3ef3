#include "widgets/axis_renderer.h"

#include "core/format.h"
#include "values/rounding.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr double Tolerance = 1e-50;

bool IsClose(double a, double b)
{
    return std::fabs(a - b) < Tolerance;
}

struct Span {
    int start;
    int end;
};

} // namespace

void YAxisRenderer::AddLabel(double value, const YString& text)
{
    labels_.push_back({{text, YTextLayout::OneLine}, value, {}});
}

void YAxisRenderer::AddNumbers(int first, int last, int step, const char* unit)
{
    for (int number = first; number <= last; number += step)
        AddLabel((double(number) - first) / (double(last) - first), YString::FromInteger(number) + unit);
}

// The ends of the axis come first, then the others from the far end on, where there is room between.
YAxisLabelLayout YAxisRenderer::Render(YDrawer& drawer, const YRect& rect, Orientation orientation,
                                       const YAxisLabelParams& params, double viewMinimum, double viewMaximum) const
{
    YAxisLabelLayout layout;
    layout.hasMinorTicks = showsRejected_;
    if (labels_.empty())
        return layout;
    const bool isVertical = orientation == Vertical;
    const bool isZoomed = !IsClose(viewMinimum, 0) || !IsClose(viewMaximum, 1);
    const double start = isVertical ? 0 : rect.left;
    const double length = isVertical ? double(rect.bottom) - rect.top : double(rect.right) - rect.left;
    const auto toView = [&](double value) { return (value - viewMinimum) / (viewMaximum - viewMinimum); };
    const auto toPixel = [&](double value) { return start + toView(value) * length; };
    const auto place = [&](const YAxisLabel& label, Span span) {
        const double pixel = toPixel(label.value);
        const YRect horizontal = {span.start, rect.top, span.end, rect.bottom};
        const YRect vertical = {rect.left, rect.bottom - span.end, rect.right, rect.bottom - span.start};
        layout.labels.push_back({&label, isVertical ? rect.bottom - pixel : pixel, toView(label.value),
                                 isVertical ? vertical : horizontal});
    };
    const auto getSize = [&](const YAxisLabel& label) {
        const YSize size = label.content->Measure(drawer);
        return isVertical ? size.height : size.width;
    };
    const auto toInt = [](double pixel) { return static_cast<int>(std::clamp(pixel, -1e9, 1e9)); };

    int64_t lowestStart = std::numeric_limits<int64_t>::min();
    int64_t highestEnd = std::numeric_limits<int64_t>::max();
    size_t first = 0;
    size_t end = labels_.size();
    if (const YAxisLabel& last = labels_.back(); IsClose(last.value, 1)) {
        const int at = toInt(toPixel(1));
        const int size = getSize(last);
        place(last, {at - size + 1, at});
        highestEnd = int64_t(at) - params.gap - size;
        --end;
    }
    Span firstSpan = {0, 0};
    if (labels_.size() > 1 && IsClose(labels_.front().value, 0)) {
        const int at = toInt(toPixel(0));
        const int size = getSize(labels_.front());
        firstSpan = {at, at + size - 1};
        lowestStart = int64_t(at) + size + params.gap;
        first = 1;
    }
    std::vector<double> rejected;
    for (size_t i = end; i-- > first;) {
        const YAxisLabel& label = labels_[i];
        const int size = getSize(label);
        const int from = toInt(toPixel(label.value)) - size / 2;
        if (from >= lowestStart && from + size - 1 <= highestEnd) {
            place(label, {from, from + size - 1});
            highestEnd = int64_t(from) - params.gap - 1;
        } else if (const double position = toView(label.value);
                   showsRejected_ && (!isZoomed || (position >= 0 && position < 1))) {
            rejected.push_back(label.value);
        }
    }
    if (first == 1)
        place(labels_.front(), firstSpan);
    std::reverse(layout.labels.begin(), layout.labels.end());

    const auto addTick = [&](double value) {
        layout.minorTicks.push_back({isVertical ? rect.bottom - toPixel(value) : toPixel(value), value});
    };
    if (showsRejected_ && !rejected.empty()) {
        std::for_each(rejected.begin(), rejected.end(), addTick);
    } else if (showsRejected_) {
        for (const YAxisLabelLayout::Label& placed : layout.labels)
            std::for_each(placed.label->subTicks.begin(), placed.label->subTicks.end(), addTick);
    }
    return layout;
}

void YAxisRenderer::Draw(YDrawer& drawer, const YRect& rect, Orientation orientation,
                         const YAxisLabelParams& params) const
{
    YColor color = drawer.GetStyleColor(YStdColor::Shape);
    color.alpha = static_cast<uint8_t>((color.alpha + 1) / 2);
    const int tick = params.tickLength - 1;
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
        YContentData text = *placed.label->content;
        text.alignment = params.isFlipped ? YAlignment::Left : YAlignment::Right;
        text.textFlags |= params.isFlipped ? 0 : YTextLayout::Right;
        text.Paint(drawer, placed.rect);
    }
}

// --- The scales

void YAxisRendererIntegers::Set(int first, int last, int step)
{
    labels_.clear();
    AddNumbers(first, last, step, "");
}

void YAxisRendererPercents::Set(int first, int last, int step)
{
    labels_.clear();
    AddNumbers(first, last, step, "%");
}

YAxisRendererFrequencyLog::YAxisRendererFrequencyLog(double lowest, double highest)
{
    static constexpr struct {
        double frequency;
        const char* text;
        int parts; // up to the next one
    } Marks[] = {{20, "20", 3},   {50, "50", 5},   {100, "100", 1}, {200, "200", 3},   {500, "500", 5},
                 {1000, "1k", 1}, {2000, "2k", 3}, {5000, "5k", 5}, {10000, "10k", 1}, {20000, "20k", 1}};
    showsRejected_ = true;
    const auto toValue = [=](double frequency) { return (std::log10(frequency) - lowest) / (highest - lowest); };
    for (size_t i = 0; i < std::size(Marks); ++i) {
        const double frequency = Marks[i].frequency;
        if (std::log10(frequency) < lowest - 1e-20 || std::log10(frequency) > highest + 1e-20)
            continue;
        AddLabel(toValue(frequency), Marks[i].text);
        for (int part = 1; part < Marks[i].parts; ++part)
            labels_.back().subTicks.push_back(
                toValue(frequency + (Marks[i + 1].frequency - frequency) * part / Marks[i].parts));
    }
}

YAxisRendererVolumedB::YAxisRendererVolumedB(int topLevel)
{
    showsRejected_ = true;
    AddLabel(0, Translate("silence"));
    for (int level = -120; level <= topLevel; level += 6)
        AddLabel(std::sqrt(std::pow(10, (level - topLevel) / 20.0)), Format("{0} dB", level));
}

YAxisRendererVolumedBValues::YAxisRendererVolumedBValues(double lowest, double highest, int step, bool withUnit)
{
    int first = RoundHalfUp(lowest);
    const int last = RoundHalfUp(highest);
    if (first < 0 && last >= 0)
        first = step * (first / step); // so that 0 dB is there
    for (int level = first; level <= last; level += step)
        AddLabel(level == last ? 1 : (level - lowest) / (highest - lowest),
                 withUnit ? Format("{0} dB", level) : YString::FromInteger(level));
}
