#pragma once

#include "graphics/kernels/pen.h"

#include <array>
#include <cmath>

// The editor's pictures are made for this one: it gives up a little of every channel, twice.
struct YBilinearSampler {
    static constexpr uint32_t One = 255;
    static constexpr uint32_t Rounding = 0;
};

// Gives nothing up: equal pixels give that pixel.
struct YExactSampler {
    static constexpr uint32_t One = 256;
    static constexpr uint32_t Rounding = 0x00800080;
};

// Between which two pixels of a row or column a sample lies, and the weight of the second one.
struct YSamplePosition {
    int first;
    int second;
    uint32_t weight;

    YSamplePosition(float position, int size, uint32_t one)
        : first(std::clamp(static_cast<int>(position), 0, std::max(size - 2, 0))),
          second(std::min(first + 1, size - 1)),
          weight(static_cast<uint32_t>(std::clamp<double>(position - static_cast<float>(first), 0, 1) * one))
    {
    }
};

// Two pixels by their weight. Two channels at a time share a number.
template<class Sampler>
uint32_t MixPixels(uint32_t a, uint32_t b, uint32_t weight)
{
    constexpr uint32_t EvenBytes = 0x00FF00FF;
    const uint32_t rest = Sampler::One - weight;
    const uint32_t even = (a & EvenBytes) * rest + (b & EvenBytes) * weight + Sampler::Rounding;
    const uint32_t odd = (a >> 8 & EvenBytes) * rest + (b >> 8 & EvenBytes) * weight + Sampler::Rounding;
    return (even >> 8 & EvenBytes) | (odd & ~EvenBytes);
}

// How the pixels from first to last of the target, on one axis, take theirs from the source: stretched, with the end
// pixels on each other, or repeated. Positions count from the whole rectangle, so that a part drawn alone looks the
// same.
class YStretchAxis {
public:
    static YStretchAxis Stretched(int first, int last, int sourceFirst, int sourceLast, int sourceSize)
    {
        YStretchAxis axis;
        if (last < first || sourceLast < sourceFirst || sourceLast < 0 || sourceFirst >= sourceSize)
            return axis;
        const double length = static_cast<double>(last) - first;
        axis.step_ = length > 0 ? static_cast<float>((static_cast<double>(sourceLast) - sourceFirst) / length) : 0.0f;
        const float inverse = axis.step_ > 0 ? static_cast<float>(1.0 / axis.step_) : 0.0f;
        axis.first_ = first;
        axis.last_ = last;
        axis.start_ = static_cast<float>(sourceFirst);
        // What hangs over the source is not drawn.
        if (sourceFirst < 0) {
            axis.first_ = first + static_cast<int64_t>(-double{axis.start_} * inverse);
            axis.start_ = 0;
        }
        if (sourceLast >= sourceSize)
            axis.last_ = axis.first_ + static_cast<int64_t>(inverse * (sourceSize - 1.0 - axis.start_));
        axis.size_ = sourceSize;
        return axis;
    }
    static YStretchAxis Repeated(int first, int last, int sourceFirst, int sourceLast, int sourceSize)
    {
        YStretchAxis axis;
        sourceFirst = std::max(sourceFirst, 0);
        sourceLast = std::min(sourceLast, sourceSize - 1);
        if (last < first || sourceLast < sourceFirst)
            return axis;
        axis.first_ = first;
        axis.last_ = last;
        axis.start_ = static_cast<float>(sourceFirst);
        axis.period_ = sourceLast - sourceFirst + 1;
        axis.size_ = sourceSize;
        return axis;
    }

    int64_t GetFirst() const { return first_; }
    int64_t GetLast() const { return last_; }
    // After so many pixels the samples repeat themselves.
    int64_t GetPeriod() const { return period_ > 0 ? period_ : last_ - first_ + 1; }
    YSamplePosition At(int position, uint32_t one) const
    {
        const auto index = static_cast<uint32_t>(position - first_);
        const double offset = period_ > 0 ? index % static_cast<uint32_t>(period_) : double{step_} * index;
        return {static_cast<float>(start_ + offset), size_, one};
    }

private:
    int64_t first_ = 0;
    int64_t last_ = -1;
    float start_ = 0;
    float step_ = 0;
    int period_ = 0;
    int size_ = 0;
};

// The columns that a piece of a target row takes its samples from.
struct YSampleColumns {
    static constexpr int Width = 256;

    std::array<int, Width> first;
    std::array<int, Width> second;
    std::array<uint32_t, Width> weight;
};

// What one source row gives to every sample.
struct YSampledRow {
    // Aligned for the widest registers.
    struct alignas(64) Words : std::array<uint32_t, YSampleColumns::Width> {};

    const YColor* source = nullptr;
    // The pixels on either side of the sample, and the two mixed.
    Words first;
    Words second;
    Words mixed;
    // -1 when the pixels have several.
    int alpha = -1;

    // The sums of both by weight and alpha; made only for rows that need them.
    bool isWeighed = false;
    Words visible;
    Words blue;
    Words green;
    Words red;
    // Whatever is not an alpha stands for two different ones.
    Words sharedAlpha;
};

template<class Sampler>
void SampleRow(YSampledRow* row, const YSampleColumns* columns, int count, bool isNarrow)
{
    const YPixelWord* source = ToWords(row->source);
    uint32_t differences = 0;
    for (int i = 0; i < count; ++i) {
        row->first[i] = source[columns->first[i]];
        row->second[i] = source[columns->second[i]];
    }
    for (int i = 0; i < count; ++i) {
        const uint32_t mixed = MixPixels<Sampler>(row->first[i], row->second[i], columns->weight[i]);
        row->mixed[i] = isNarrow ? row->first[i] : mixed;
        differences |= (row->first[i] ^ row->first[0]) | (row->second[i] ^ row->first[0]);
    }
    row->alpha = differences >> 24 == 0 ? static_cast<int>(row->first[0] >> 24) : -1;
    row->isWeighed = false;
}

template<class Sampler>
void WeighRow(YSampledRow* row, const YSampleColumns* columns, int count)
{
    for (int i = 0; i < count; ++i) {
        const uint32_t a = row->first[i];
        const uint32_t b = row->second[i];
        const uint32_t visibleA = (Sampler::One - columns->weight[i]) * (a >> 24);
        const uint32_t visibleB = columns->weight[i] * (b >> 24);
        row->visible[i] = visibleA + visibleB;
        row->blue[i] = visibleA * (a & 255) + visibleB * (b & 255);
        row->green[i] = visibleA * (a >> 8 & 255) + visibleB * (b >> 8 & 255);
        row->red[i] = visibleA * (a >> 16 & 255) + visibleB * (b >> 16 & 255);
        row->sharedAlpha[i] = (a ^ b) >> 24 == 0 ? a >> 24 : 256;
    }
    row->isWeighed = true;
}

template<class Sampler>
void MixRows(YPixelWord* samples, const YSampledRow* above, const YSampledRow* below, uint32_t weight, int count)
{
    for (int i = 0; i < count; ++i)
        samples[i] = MixPixels<Sampler>(above->mixed[i], below->mixed[i], weight);
}

// Clear pixels lend their alpha but not their colour, else icons would get a rim.
template<class Sampler>
void MixVisibleRows(YPixelWord* samples, const YSampledRow* above, const YSampledRow* below, uint32_t weight, int count)
{
    const uint32_t rest = Sampler::One - weight;
    for (int i = 0; i < count; ++i) {
        const uint32_t visible = above->visible[i] * rest + below->visible[i] * weight;
        // A little less than the true one, so that a quotient is right or one too small.
        const float inverse = 0.9999995f / std::max(static_cast<float>(visible), 1.0f);
        const auto average = [=](uint32_t sumAbove, uint32_t sumBelow) {
            const uint32_t sum = sumAbove * rest + sumBelow * weight + visible / 2;
            const auto quotient = static_cast<uint32_t>(static_cast<float>(sum) * inverse);
            return quotient + (sum - quotient * visible >= visible ? 1 : 0);
        };
        const uint32_t colors = average(above->blue[i], below->blue[i]) |
                                average(above->green[i], below->green[i]) << 8 |
                                average(above->red[i], below->red[i]) << 16;
        const uint32_t plain = MixPixels<Sampler>(above->mixed[i], below->mixed[i], weight);
        const auto alphaAbove = above->sharedAlpha[i];
        const auto alphaBelow = below->sharedAlpha[i];
        const bool sameAlpha = alphaAbove < 256 && alphaAbove == alphaBelow;
        const uint32_t shown = visible == 0 ? above->first[i] & 0xFFFFFF : colors;
        samples[i] = sameAlpha ? plain : shown | (plain & 0xFF000000);
    }
}

// Takes the samples for a piece of every target row. Rows of an enlarged picture share most of the work.
template<class Sampler>
class YRowSampler {
public:
    YRowSampler(const YBitmap& source, const YStretchAxis& columns, int left, int count)
        : source_(source), count_(count)
    {
        for (int i = 0; i < count; ++i) {
            const YSamplePosition column = columns.At(left + i, Sampler::One);
            columns_.first[i] = column.first;
            columns_.second[i] = column.second;
            columns_.weight[i] = column.weight;
        }
    }
    YRowSampler(const YRowSampler&) = delete;
    YRowSampler& operator=(const YRowSampler&) = delete;

    const YColor* Take(const YSamplePosition& row)
    {
        if (below_->source == source_.GetRow(row.first))
            std::swap(above_, below_);
        Read(*above_, row.first);
        YSampledRow* second = above_;
        if (row.weight > 0 && row.second != row.first) {
            Read(*below_, row.second);
            second = below_;
        }
        if (above_->alpha >= 0 && above_->alpha == second->alpha) {
            RunVectorized<MixRows<Sampler>>(ToWords(samples_.data()), above_, second, row.weight, count_);
        } else {
            Weigh(*above_);
            Weigh(*second);
            RunVectorized<MixVisibleRows<Sampler>>(ToWords(samples_.data()), above_, second, row.weight, count_);
        }
        return samples_.data();
    }

private:
    void Read(YSampledRow& row, int y)
    {
        if (row.source == source_.GetRow(y))
            return;
        row.source = source_.GetRow(y);
        RunVectorized<SampleRow<Sampler>>(&row, &columns_, count_, source_.GetWidth() == 1);
    }

    void Weigh(YSampledRow& row)
    {
        if (!row.isWeighed)
            RunVectorized<WeighRow<Sampler>>(&row, &columns_, count_);
    }

    const YBitmap& source_;
    int count_;
    YSampleColumns columns_;
    YSampledRow rows_[2];
    YSampledRow* above_ = &rows_[0];
    YSampledRow* below_ = &rows_[1];
    std::array<YColor, YSampleColumns::Width> samples_;
};

template<class Op, class Sampler>
void DrawStretched(YBitmap& bitmap, const YBitmap& source, const YStretchAxis& columns, const YStretchAxis& rows,
                   int opacity)
{
    const YRect clip = GetDrawableRect(bitmap);
    const auto left = static_cast<int>(std::max<int64_t>(columns.GetFirst(), clip.left));
    const auto top = static_cast<int>(std::max<int64_t>(rows.GetFirst(), clip.top));
    const auto right = static_cast<int>(std::min<int64_t>(columns.GetLast(), clip.right));
    const auto bottom = static_cast<int>(std::min<int64_t>(rows.GetLast(), clip.bottom));
    if (right < left || bottom < top || !source.PreparePixels())
        return;
    const int64_t period = rows.GetPeriod();
    for (int x = left; x <= right; x += YSampleColumns::Width) {
        const int count = std::min(YSampleColumns::Width, right - x + 1);
        YRowSampler<Sampler> sampler(source, columns, x, count);
        for (int first = top; first <= bottom && first < top + period; ++first) {
            const YColor* samples = sampler.Take(rows.At(first, Sampler::One));
            for (int64_t y = first; y <= bottom; y += period)
                BlendRow<Op>(bitmap.GetRow(static_cast<int>(y)) + x, samples, count, opacity);
        }
    }
}

template<class Op>
using YSamplerOf = std::conditional_t<std::is_same_v<Op, ColorOps::SourceOver>, YExactSampler, YBilinearSampler>;

// The corner pixels of the source land on those of the rectangle. Reducing takes single samples, it doesn't average.
template<class Op, class Sampler = YSamplerOf<Op>>
void StretchBlt(YBitmap& bitmap, const YRect& rect, const YBitmap& source, const YRect& sourceRect, int opacity)
{
    DrawStretched<Op, Sampler>(
        bitmap, source,
        YStretchAxis::Stretched(rect.left, rect.right, sourceRect.left, sourceRect.right, source.GetWidth()),
        YStretchAxis::Stretched(rect.top, rect.bottom, sourceRect.top, sourceRect.bottom, source.GetHeight()), opacity);
}

template<class Op, class Sampler = YSamplerOf<Op>>
void StretchBltH(YBitmap& bitmap, const YRect& rect, const YBitmap& source, const YRect& sourceRect, int opacity)
{
    DrawStretched<Op, Sampler>(
        bitmap, source,
        YStretchAxis::Stretched(rect.left, rect.right, sourceRect.left, sourceRect.right, source.GetWidth()),
        YStretchAxis::Repeated(rect.top, rect.bottom, sourceRect.top, sourceRect.bottom, source.GetHeight()), opacity);
}

template<class Op, class Sampler = YSamplerOf<Op>>
void StretchBltV(YBitmap& bitmap, const YRect& rect, const YBitmap& source, const YRect& sourceRect, int opacity)
{
    DrawStretched<Op, Sampler>(
        bitmap, source,
        YStretchAxis::Repeated(rect.left, rect.right, sourceRect.left, sourceRect.right, source.GetWidth()),
        YStretchAxis::Stretched(rect.top, rect.bottom, sourceRect.top, sourceRect.bottom, source.GetHeight()), opacity);
}
