#pragma once

#include "graphics/kernels/pen.h"

#include <array>
#include <cmath>

// Between which two pixels of a row or column a sample lies, and how near it is to the second one.
struct YSamplePosition {
    int first = 0;
    int second = 0;
    float fraction = 0;

    YSamplePosition() = default;
    YSamplePosition(float position, int size)
        : first(std::clamp(static_cast<int>(position), 0, std::max(size - 2, 0))),
          second(std::min(first + 1, size - 1)), fraction(std::clamp(position - static_cast<float>(first), 0.0f, 1.0f))
    {
    }
};

// Each of its two steps gives up a little of every channel; the editor's pictures are made for that.
struct YBilinearSampler {
    static constexpr int One = 255;

    static int Mix(int a, int b, int weight) { return (a * (One - weight) + b * weight) >> 8; }
    static int Mix(const int (&corners)[4], int x, int y, bool isWide)
    {
        return Mix(isWide ? Mix(corners[0], corners[1], x) : corners[0],
                   isWide ? Mix(corners[2], corners[3], x) : corners[2], y);
    }
};

// Gives nothing up: equal pixels give that pixel.
struct YExactSampler {
    static constexpr int One = 256;

    static int Mix(const int (&corners)[4], int x, int y, bool)
    {
        const int above = corners[0] * (One - x) + corners[1] * x;
        const int below = corners[2] * (One - x) + corners[3] * x;
        return (above * (One - y) + below * y + One * One / 2) >> 16;
    }
};

// Clear pixels lend their alpha but not their colour, else icons would get a rim.
inline YColor MixVisible(const YColor (&corners)[4], int one, int x, int y, uint8_t alpha)
{
    const int64_t weights[4] = {
        int64_t{one - x} * (one - y) * corners[0].alpha,
        int64_t{x} * (one - y) * corners[1].alpha,
        int64_t{one - x} * y * corners[2].alpha,
        int64_t{x} * y * corners[3].alpha,
    };
    const int64_t total = weights[0] + weights[1] + weights[2] + weights[3];
    if (total == 0)
        return corners[0].WithAlpha(alpha);
    const auto mixed = [&](uint8_t YColor::*channel) {
        int64_t sum = total / 2;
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
    const int x = static_cast<int>(column.fraction * double{Sampler::One});
    const int y = static_cast<int>(row.fraction * double{Sampler::One});
    const YColor corners[4] = {above[column.first], above[column.second], below[column.first], below[column.second]};
    const auto mixed = [&](uint8_t YColor::*channel) {
        const int values[4] = {corners[0].*channel, corners[1].*channel, corners[2].*channel, corners[3].*channel};
        return static_cast<uint8_t>(Sampler::Mix(values, x, y, column.first != column.second));
    };
    const uint8_t alpha = mixed(&YColor::alpha);
    if (std::ranges::any_of(corners, [&](YColor corner) { return corner.alpha != corners[0].alpha; }))
        return MixVisible(corners, Sampler::One, x, y, alpha);
    return YColor(mixed(&YColor::red), mixed(&YColor::green), mixed(&YColor::blue), alpha);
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
    YSamplePosition At(int position) const
    {
        const int64_t index = position - first_;
        const double offset =
            period_ > 0 ? static_cast<double>(index % period_) : double{step_} * static_cast<double>(index);
        return {static_cast<float>(start_ + offset), size_};
    }

private:
    int64_t first_ = 0;
    int64_t last_ = -1;
    float start_ = 0;
    float step_ = 0;
    int period_ = 0;
    int size_ = 0;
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
    constexpr int PieceWidth = 256;
    std::array<YSamplePosition, PieceWidth> positions;
    std::array<YColor, PieceWidth> samples;
    for (int x = left; x <= right; x += PieceWidth) {
        const int count = std::min(PieceWidth, right - x + 1);
        for (int i = 0; i < count; ++i)
            positions[static_cast<size_t>(i)] = columns.At(x + i);
        for (int y = top; y <= bottom; ++y) {
            const YSamplePosition row = rows.At(y);
            const YColor* above = source.GetRow(row.first);
            const YColor* below = source.GetRow(row.second);
            for (int i = 0; i < count; ++i)
                samples[static_cast<size_t>(i)] = Sample<Sampler>(above, below, positions[static_cast<size_t>(i)], row);
            BlendRow<Op>(bitmap.GetRow(y) + x, samples.data(), count, opacity);
        }
    }
}

template<class Op>
inline constexpr bool UsesExactSampler = std::is_same_v<Op, ColorOps::SourceOver>;

template<class Op>
using YSamplerOf = std::conditional_t<UsesExactSampler<Op>, YExactSampler, YBilinearSampler>;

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
