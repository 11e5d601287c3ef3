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

    YSamplePosition() = default;
    YSamplePosition(float position, int size, uint32_t one)
        : first(std::clamp(static_cast<int>(position), 0, std::max(size - 2, 0))),
          second(std::min(first + 1, size - 1)),
          weight(static_cast<uint32_t>(std::clamp<double>(position - static_cast<float>(first), 0, 1) * one))
    {
    }
};

// Two pixels, or two columns of them, by their weight. Two channels at a time share a number.
template<class Sampler>
uint32_t MixPixels(uint32_t a, uint32_t b, uint32_t weight)
{
    constexpr uint32_t EvenBytes = 0x00FF00FF;
    const uint32_t rest = Sampler::One - weight;
    const uint32_t even = (a & EvenBytes) * rest + (b & EvenBytes) * weight + Sampler::Rounding;
    const uint32_t odd = (a >> 8 & EvenBytes) * rest + (b >> 8 & EvenBytes) * weight + Sampler::Rounding;
    return (even >> 8 & EvenBytes) | (odd & ~EvenBytes);
}

// Clear pixels lend their alpha but not their colour, else icons would get a rim.
inline YColor MixVisible(const YColor (&corners)[4], uint32_t one, uint32_t x, uint32_t y, uint8_t alpha)
{
    const uint64_t weights[4] = {
        uint64_t{one - x} * (one - y) * corners[0].alpha,
        uint64_t{x} * (one - y) * corners[1].alpha,
        uint64_t{one - x} * y * corners[2].alpha,
        uint64_t{x} * y * corners[3].alpha,
    };
    const uint64_t total = weights[0] + weights[1] + weights[2] + weights[3];
    if (total == 0)
        return corners[0].WithAlpha(alpha);
    const auto mixed = [&](uint8_t YColor::*channel) {
        uint64_t sum = total / 2;
        for (int i = 0; i < 4; ++i)
            sum += weights[i] * (corners[i].*channel);
        return static_cast<uint8_t>(sum / total);
    };
    return YColor(mixed(&YColor::red), mixed(&YColor::green), mixed(&YColor::blue), alpha);
}

// The colour between four pixels.
template<class Sampler>
YColor Sample(const YColor* above, const YColor* below, const YSamplePosition& column, const YSamplePosition& row)
{
    const YColor corners[4] = {above[column.first], above[column.second], below[column.first], below[column.second]};
    const uint32_t a = corners[0].Value();
    const uint32_t b = corners[1].Value();
    const uint32_t c = corners[2].Value();
    const uint32_t d = corners[3].Value();
    const uint32_t differences = (a ^ b) | (a ^ c) | (a ^ d);
    if (differences == 0 && Sampler::One == 256)
        return corners[0];
    const bool isNarrow = column.first == column.second;
    const uint32_t upper = isNarrow ? a : MixPixels<Sampler>(a, b, column.weight);
    const uint32_t lower = isNarrow ? c : MixPixels<Sampler>(c, d, column.weight);
    const YColor mixed(MixPixels<Sampler>(upper, lower, row.weight));
    if (differences >> 24 == 0)
        return mixed;
    return MixVisible(corners, Sampler::One, column.weight, row.weight, mixed.alpha);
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
    YSamplePosition At(int position, uint32_t one) const
    {
        const int64_t index = position - first_;
        const double offset =
            period_ > 0 ? static_cast<double>(index % period_) : double{step_} * static_cast<double>(index);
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

// A piece of a source row, stretched to the target's columns. Enlarged pictures use one for many rows.
template<class Sampler>
class YStretchedRow {
public:
    static constexpr int Width = 256;
    using Positions = std::array<YSamplePosition, Width>;

    bool Holds(const YColor* source) const { return source_ == source; }
    void Take(const YColor* source, const Positions& positions, int count)
    {
        if (Holds(source))
            return;
        source_ = source;
        uint32_t differences = 0;
        const uint32_t first = source[positions[0].first].Value();
        for (size_t i = 0; i < static_cast<size_t>(count); ++i) {
            const YSamplePosition& column = positions[i];
            const uint32_t a = source[column.first].Value();
            const uint32_t b = source[column.second].Value();
            differences |= (a ^ first) | (b ^ first);
            pixels[i] = column.first == column.second ? a : MixPixels<Sampler>(a, b, column.weight);
        }
        alpha_ = differences >> 24 == 0 ? static_cast<int>(first >> 24) : -1;
    }
    void Forget() { source_ = nullptr; }
    // Then the channels of both can be mixed one by one.
    bool HasAlphaOf(const YStretchedRow& other) const { return alpha_ >= 0 && alpha_ == other.alpha_; }

    std::array<uint32_t, Width> pixels;

private:
    const YColor* source_ = nullptr;
    int alpha_ = -1;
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
    using Row = YStretchedRow<Sampler>;
    typename Row::Positions positions;
    std::array<YColor, Row::Width> samples;
    Row upper;
    Row lower;
    for (int x = left; x <= right; x += Row::Width) {
        const int count = std::min(Row::Width, right - x + 1);
        for (int i = 0; i < count; ++i)
            positions[static_cast<size_t>(i)] = columns.At(x + i, Sampler::One);
        upper.Forget();
        lower.Forget();
        for (int y = top; y <= bottom; ++y) {
            const YSamplePosition row = rows.At(y, Sampler::One);
            const YColor* above = source.GetRow(row.first);
            const YColor* below = source.GetRow(row.weight > 0 ? row.second : row.first);
            if (lower.Holds(above))
                std::swap(upper, lower);
            upper.Take(above, positions, count);
            if (below != above)
                lower.Take(below, positions, count);
            const Row& second = below != above ? lower : upper;
            const bool sameAlpha = upper.HasAlphaOf(second);
            for (size_t i = 0; i < static_cast<size_t>(count); ++i)
                samples[i] = sameAlpha ? YColor(MixPixels<Sampler>(upper.pixels[i], second.pixels[i], row.weight))
                                       : Sample<Sampler>(above, below, positions[i], row);
            BlendRow<Op>(bitmap.GetRow(y) + x, samples.data(), count, opacity);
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
