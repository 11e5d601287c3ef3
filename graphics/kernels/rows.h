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

template<>
inline void BlendRow<ColorOps::SourceOver>(YColor* pixels, const YColor* source, int count, int opacity)
{
    const auto divided = [](int value) { return (value + 128 + ((value + 128) >> 8)) >> 8; };
    for (int i = 0; i < count; ++i) {
        const YColor drawn = source[i];
        const int weight = divided(drawn.alpha * opacity);
        const auto mixed = [&](int old, int added) {
            return static_cast<uint8_t>(divided(added * weight + old * (255 - weight)));
        };
        const YColor old = pixels[i];
        pixels[i] = YColor(mixed(old.red, drawn.red), mixed(old.green, drawn.green), mixed(old.blue, drawn.blue),
                           mixed(old.alpha, 255));
    }
}
