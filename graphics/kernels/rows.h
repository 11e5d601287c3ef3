#pragma once

#include "dsp/vectorized.h"
#include "graphics/kernels/color_ops.h"

#include <cstring>

// Many pixels side by side: the one place that has to be fast. It is one loop for all colour operations, without
// branches, which the compiler turns into one that takes 4 to 16 pixels at once.

template<class Op>
YColor CombinePixel(YColor pixel, YColor color, int weight)
{
    return YColor(Op::Combine(YChannels(pixel.Value()), YChannels(color.Value()), weight).Value());
}

// The compiler takes several pixels at once only when it sees them as whole numbers.
using YPixelWord [[gnu::may_alias]] = uint32_t;

inline YPixelWord* ToWords(YColor* pixels)
{
    return reinterpret_cast<YPixelWord*>(pixels);
}

inline const YPixelWord* ToWords(const YColor* pixels)
{
    return reinterpret_cast<const YPixelWord*>(pixels);
}

template<class Op>
void FillWords(YPixelWord* pixels, int count, YColor color, int weight)
{
    const YChannels drawn(color.Value());
    for (int i = 0; i < count; ++i)
        pixels[i] = Op::Combine(YChannels(pixels[i]), drawn, weight).Value();
}

// Pixels with less than the least coverage stay as they are.
template<class Op>
void CoverWords(YPixelWord* pixels, const uint8_t* coverage, int count, YColor color, int least)
{
    const YChannels drawn(color.Value());
    for (int i = 0; i < count; ++i) {
        const uint32_t combined =
            Op::Combine(YChannels(pixels[i]), drawn, (coverage[i] * (drawn.GetAlpha() + 1)) >> 8).Value();
        pixels[i] = coverage[i] >= least ? combined : pixels[i];
    }
}

template<class Op>
void BlendWords(YPixelWord* pixels, const YPixelWord* source, int count, int opacity)
{
    for (int i = 0; i < count; ++i) {
        const YChannels drawn(source[i]);
        pixels[i] = Op::Combine(YChannels(pixels[i]), drawn, (opacity * (drawn.GetAlpha() + 1)) >> 8).Value();
    }
}

template<class Op>
void FillRow(YColor* pixels, int count, YColor color, int weight)
{
    RunVectorized<FillWords<Op>>(ToWords(pixels), count, color, weight);
}

// One coverage for each pixel.
template<class Op>
void CoverRow(YColor* pixels, const uint8_t* coverage, int count, YColor color, bool skipUncovered)
{
    RunVectorized<CoverWords<Op>>(ToWords(pixels), coverage, count, color, skipUncovered ? 1 : 0);
}

template<class Op>
void BlendRow(YColor* pixels, const YColor* source, int count, int opacity)
{
    RunVectorized<BlendWords<Op>>(ToWords(pixels), ToWords(source), count, opacity);
}

// Most pictures are mostly clear or opaque.
inline void LayWords(YPixelWord* pixels, const YPixelWord* source, int count, int opacity)
{
    constexpr int PieceSize = 128;
    for (int first = 0; first < count; first += PieceSize) {
        const int end = std::min(first + PieceSize, count);
        uint32_t any = 0;
        uint32_t all = 0xFFFFFFFF;
        for (int i = first; i < end; ++i) {
            any |= source[i];
            all &= source[i];
        }
        if (any >> 24 == 0)
            continue;
        if (all >> 24 == 255 && opacity == 255) {
            std::memmove(pixels + first, source + first, static_cast<size_t>(end - first) * sizeof(YPixelWord));
            continue;
        }
        for (int i = first; i < end; ++i)
            pixels[i] = ColorOps::SourceOver::Combine(pixels[i], source[i], static_cast<uint32_t>(opacity));
    }
}

template<>
inline void BlendRow<ColorOps::SourceOver>(YColor* pixels, const YColor* source, int count, int opacity)
{
    RunVectorized<LayWords>(ToWords(pixels), ToWords(source), count, opacity);
}
