#pragma once

#include "graphics/kernels/color_ops.h"

#include <cstdint>
#include <type_traits>

// Many pixels side by side: the one place that has to be fast.

template<class Op>
void FillRow(YColor* pixels, int count, YColor color, int weight)
{
    for (int i = 0; i < count; ++i)
        pixels[i] = Op::Combine(pixels[i], color, weight);
}

template<>
inline void FillRow<ColorOps::Copy>(YColor* pixels, int count, YColor color, int weight)
{
    std::fill_n(pixels, count, color.WithAlpha(static_cast<uint8_t>(weight)));
}

// One coverage for each pixel.
template<class Op>
void CoverRow(YColor* pixels, const uint8_t* coverage, int count, YColor color, bool skipUncovered)
{
    for (int i = 0; i < count; ++i) {
        if (coverage[i] != 0 || !skipUncovered)
            pixels[i] = Op::Combine(pixels[i], color, (coverage[i] * (color.alpha + 1)) >> 8);
    }
}

template<class Op>
void BlendRow(YColor* pixels, const YColor* source, int count, int opacity)
{
    for (int i = 0; i < count; ++i)
        pixels[i] = Op::Combine(pixels[i], source[i], (opacity * (source[i].alpha + 1)) >> 8);
}

// The common operations take several pixels at once.
void BlendColorRow(YColor* pixels, int count, YColor color, int weight);
void BlendPictureRow(YColor* pixels, const YColor* source, int count, int opacity);
void LayPictureRow(YColor* pixels, const YColor* source, int count, int opacity);

template<>
inline void FillRow<ColorOps::Alphablend>(YColor* pixels, int count, YColor color, int weight)
{
    BlendColorRow(pixels, count, color, weight);
}

template<>
inline void BlendRow<ColorOps::Alphablend>(YColor* pixels, const YColor* source, int count, int opacity)
{
    BlendPictureRow(pixels, source, count, opacity);
}

template<>
inline void BlendRow<ColorOps::SourceOver>(YColor* pixels, const YColor* source, int count, int opacity)
{
    LayPictureRow(pixels, source, count, opacity);
}
