/*
 * Blends a single colour or a row of source pixels into a row of pixels, eight at a time, and
 * finishes the remaining pixels one by one. Each pixel is split into two sets of 16-bit channels,
 * multiplied by weights and put together again. The two blending loops keep the old alpha in their
 * groups of eight and divide by 256, while laying a picture also raises the alpha and divides by
 * 255 with rounding.
 */
#include "graphics/kernels/rows.h"

#include "dsp/vectorized.h"

#include <cstring>

namespace {

// Eight pixels, and their channels with room for a product: once blue and red, once green and alpha.
constexpr int Step = 8;
using Pixels [[gnu::vector_size(32)]] = uint32_t;
using Channels [[gnu::vector_size(32)]] = uint16_t;

constexpr uint32_t EvenBytes = 0x00FF00FF;
constexpr uint32_t AlphaByte = 0xFF000000;

// old * (255 - weight) + drawn * weight, with one multiplication less; what leaves the 16 bits comes back.
#define MIXED(old, drawn, weight) ((old)*255 + ((drawn) - (old)) * (weight))

// The weight must lie between 0 and 255, as 255 - factor would wrap around beyond that. The
// colour's share of the sum is the same for all pixels and is worked out before the loop.
[[gnu::always_inline]] inline void BlendColor(YColor* pixels, int count, YColor color, int weight)
{
    const Pixels drawn = Pixels{} + color.Value();
    const Channels factor = Channels{} + static_cast<uint16_t>(weight);
    const auto blueRed = (Channels)(drawn & EvenBytes) * factor;
    const auto green = (Channels)((drawn >> 8) & 0xFF) * factor;
    const Channels rest = 255 - factor;
    for (; count >= Step; count -= Step, pixels += Step) {
        Pixels old;
        // A row may begin at any pixel, while a Pixels object has to be aligned to 32 bytes;
        // memcpy has no such need.
        std::memcpy(&old, pixels, sizeof old);
        // With weight 128, an old 100 and a drawn 200 give 100 * 127 + 200 * 128 = 38300, and >> 8
        // makes that 149.
        const auto newBlueRed = (Pixels)(((Channels)(old & EvenBytes) * rest + blueRed) >> 8);
        // The upper byte of the 16-bit sum already sits where green belongs in the pixel, so
        // masking replaces a shift down and up again.
        const auto newGreen = (Pixels)((Channels)((old >> 8) & 0xFF) * rest + green) & 0xFF00;
        old = newBlueRed | newGreen | (old & AlphaByte);
        std::memcpy(static_cast<void*>(pixels), &old, sizeof old);
    }
    for (int i = 0; i < count; ++i)
        pixels[i] = ColorOps::Alphablend::Combine(pixels[i], color, weight);
}

[[gnu::always_inline]] inline void BlendPicture(YColor* pixels, const YColor* source, int count, int opacity)
{
    const auto factor = static_cast<uint32_t>(opacity);
    for (; count >= Step; count -= Step, pixels += Step, source += Step) {
        Pixels old, drawn;
        std::memcpy(&old, pixels, sizeof old);
        std::memcpy(&drawn, source, sizeof drawn);
        // Both halves of a pixel get its weight.
        const Pixels alpha = ((drawn >> 24) + 1) | ((drawn >> 24) + 1) << 16;
        // Alpha + 1 is at most 256 and the opacity at most 255, so the product, 65280, still fits
        // 16 bits. The factor 0x10001 puts the opacity into both halves.
        const Channels weight = ((Channels)alpha * (Channels)(Pixels{} + factor * 0x10001)) >> 8;
        const auto oldBlueRed = (Channels)(old & EvenBytes);
        const auto oldGreen = (Channels)((old >> 8) & 0xFF);
        const auto newBlueRed = (Pixels)(MIXED(oldBlueRed, (Channels)(drawn & EvenBytes), weight) >> 8);
        const auto newGreen = (Pixels)MIXED(oldGreen, (Channels)((drawn >> 8) & 0xFF), weight) & 0xFF00;
        old = newBlueRed | newGreen | (old & AlphaByte);
        std::memcpy(static_cast<void*>(pixels), &old, sizeof old);
    }
    for (int i = 0; i < count; ++i)
        pixels[i] = ColorOps::Alphablend::Combine(pixels[i], source[i], (opacity * (source[i].alpha + 1)) >> 8);
}

// One pixel of LayPicture, with the same rounding as its vector loop. The alpha is mixed towards
// 255, so a clear ground becomes as opaque as the weight says; the old alpha has no influence on
// how colours are mixed.
YColor LayPixel(YColor old, YColor drawn, int opacity)
{
    // Divides by 255 to the nearest whole number, for values up to 255 * 255. 38300 gives 38428,
    // then 38428 + 150 = 38578, and >> 8 makes 150.
    const auto divided = [](int value) { return (value + 128 + ((value + 128) >> 8)) >> 8; };
    const int weight = divided(drawn.alpha * opacity);
    const auto mixed = [&](int a, int b) { return static_cast<uint8_t>(divided(a * (255 - weight) + b * weight)); };
    return YColor(mixed(old.red, drawn.red), mixed(old.green, drawn.green), mixed(old.blue, drawn.blue),
                  mixed(old.alpha, 255));
}

[[gnu::always_inline]] inline void LayPicture(YColor* pixels, const YColor* source, int count, int opacity)
{
    const auto factor = static_cast<uint32_t>(opacity);
    for (; count >= Step; count -= Step, pixels += Step, source += Step) {
        // Most pictures are mostly clear or opaque.
        uint64_t pairs[Step / 2];
        std::memcpy(pairs, source, sizeof pairs);
        constexpr uint64_t alphas = 0xFF000000FF000000;
        // Without alpha the weight is 0 and mixing would return the old pixels, so all eight can
        // be skipped.
        if (((pairs[0] | pairs[1] | pairs[2] | pairs[3]) & alphas) == 0)
            continue;
        // At full opacity the weight of opaque pixels is 255, and mixing would give just the
        // source.
        if (opacity == 255 && (pairs[0] & pairs[1] & pairs[2] & pairs[3] & alphas) == alphas) {
            std::memcpy(static_cast<void*>(pixels), source, sizeof pairs);
            continue;
        }
        Pixels old, drawn;
        std::memcpy(&old, pixels, sizeof old);
        std::memcpy(&drawn, source, sizeof drawn);
        const auto alpha = (Channels)((drawn >> 24) | (drawn >> 24) << 16);
        // At most 255 * 255 + 128 = 65153, and the next line adds no more than 254, so nothing
        // overflows.
        Channels weight = alpha * (Channels)(Pixels{} + factor * 0x10001) + 128;
        weight = (weight + (weight >> 8)) >> 8;
        const auto oldBlueRed = (Channels)(old & EvenBytes);
        const auto oldGreenAlpha = (Channels)((old >> 8) & EvenBytes);
        Channels blueRed = MIXED(oldBlueRed, (Channels)(drawn & EvenBytes), weight) + 128;
        // Green is in the lower half and alpha in the upper one. The 0xFF in the upper half is the
        // value that alpha is mixed towards.
        Channels greenAlpha = MIXED(oldGreenAlpha, (Channels)(((drawn >> 8) & 0xFF) | 0xFF0000), weight) + 128;
        blueRed = (blueRed + (blueRed >> 8)) >> 8;
        greenAlpha = (greenAlpha + (greenAlpha >> 8)) >> 8;
        old = (Pixels)blueRed | (Pixels)greenAlpha << 8;
        std::memcpy(static_cast<void*>(pixels), &old, sizeof old);
    }
    for (int i = 0; i < count; ++i) {
        if (source[i].alpha != 0)
            pixels[i] = LayPixel(pixels[i], source[i], opacity);
    }
}

#undef MIXED

} // namespace

void BlendColorRow(YColor* pixels, int count, YColor color, int weight)
{
    RunVectorized<BlendColor>(pixels, count, color, weight);
}

void BlendPictureRow(YColor* pixels, const YColor* source, int count, int opacity)
{
    RunVectorized<BlendPicture>(pixels, source, count, opacity);
}

// The two rows must not overlap, since opaque groups are copied with memcpy.
void LayPictureRow(YColor* pixels, const YColor* source, int count, int opacity)
{
    RunVectorized<LayPicture>(pixels, source, count, opacity);
}
