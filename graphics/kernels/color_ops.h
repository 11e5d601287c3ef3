/*
 * Holds the arithmetic that joins a drawn colour with the pixel below it. Each operation is a type
 * with a static Combine, so that a drawing template can take it as an argument and have it
 * compiled into its loop. WithColorOp turns the value chosen at run time into such a type, once
 * per drawing and not per pixel. Most operations work on YChannels, either mixing their full
 * result in by the weight or scaling the amount by it; SourceOver works on packed 32-bit pixels
 * instead.
 */
#pragma once

#include "graphics/channels.h"
#include "graphics/color_op.h"

// What each colour operation makes of one pixel. Drawing functions take one of these types as their argument, as in
// FillCircle<ColorOps::Overlay>(...). A weight of 255 is the operation in full.
namespace ColorOps {

// Brings the brightest colour to a new value and keeps hue and saturation.
inline YChannels Scale(const YChannels& pixel, int brightness)
{
    // Black has no ratio to keep and would divide by zero, so it becomes a grey of the new
    // brightness. Otherwise all channels scale alike: 200, 100, 50 brought to 100 gives 100, 50,
    // 25.
    const int old = pixel.GetBrightest();
    return pixel.ForColors(
        pixel, [=](int value, int) { return old == 0 ? brightness : MultiplyDivide(value, brightness, old); });
}

struct Alphablend {
    static YChannels Combine(const YChannels& pixel, const YChannels& color, int weight)
    {
        return pixel.MixedWith(color, weight);
    }
};

struct Modulate {
    static YChannels Combine(const YChannels& pixel, const YChannels& color, int weight)
    {
        // The + 1 lets the shift stand in for a division by 255: a drawn 255 leaves each value as
        // it is, and 0 gives 0.
        const auto darkened = [](int old, int drawn) { return (drawn * (old + 1)) >> 8; };
        return pixel.MixedWith(pixel.ForColors(color, darkened), weight);
    }
};

struct Copy {
    // The old pixel doesn't count at all. The weight isn't a mix here but becomes the alpha of the
    // result.
    static YChannels Combine(const YChannels&, const YChannels& color, int weight) { return color.WithAlpha(weight); }
};

struct Overlay {
    static YChannels Combine(const YChannels& pixel, const YChannels& color, int weight)
    {
        // What a clear pixel hides counts for nothing.
        const bool isClear = pixel.GetAlpha() == 0;
        // A clear pixel takes the drawn colour in full, whatever the weight, so that no hidden
        // colour bleeds into soft edges. The pair with green also brings the colour's alpha along,
        // which WithAlpha then replaces by the sum of old alpha and weight, at most 255.
        YChannels shown = pixel.MixedWith(color, weight);
        shown.blueRed = isClear ? color.blueRed : shown.blueRed;
        shown.greenAlpha = isClear ? color.greenAlpha : shown.greenAlpha;
        return shown.WithAlpha(Smaller(pixel.GetAlpha() + weight, 255));
    }
};

struct Color {
    static YChannels Combine(const YChannels& pixel, const YChannels& color, int weight)
    {
        // Only the hue is drawn. A grey pixel stays grey, as its saturation of 0 is kept.
        const YColor::HSV hsv = pixel.GetHSV();
        return pixel.MixedWith(YChannels::FromHSV({color.GetHSV().hue, hsv.saturation, hsv.value}, 0), weight);
    }
};

struct Invert {
    static YChannels Combine(const YChannels& pixel, const YChannels&, int weight)
    {
        // The drawn colour is ignored; only the weight matters.
        return pixel.MixedWith(pixel.ForColors(pixel, [](int old, int) { return 255 - old; }), weight);
    }
};

struct Add {
    static YChannels Combine(const YChannels& pixel, const YChannels& color, int weight)
    {
        // The weight scales the amount, not the result. With drawn at 255 a weight of 255 adds 255
        // and one of 128 adds 128; a drawn 0 adds nothing.
        return pixel.ForColors(color,
                               [=](int old, int drawn) { return LimitToByte(old + ((weight * (drawn + 1)) >> 8)); });
    }
};

struct Subtract {
    static YChannels Combine(const YChannels& pixel, const YChannels& color, int weight)
    {
        return pixel.ForColors(color,
                               [=](int old, int drawn) { return LimitToByte(old - ((weight * (drawn + 1)) >> 8)); });
    }
};

struct Lighten {
    static YChannels Combine(const YChannels& pixel, const YChannels& color, int weight)
    {
        // Only the brightest channel of the drawn colour counts, so its hue has no effect on the
        // pixel.
        return Scale(pixel, LimitToByte(pixel.GetBrightest() + ((weight * (color.GetBrightest() + 1)) >> 8)));
    }
};

struct Darken {
    static YChannels Combine(const YChannels& pixel, const YChannels& color, int weight)
    {
        // Works by the colour's distance from white: white takes nothing away, and black at full
        // weight takes 255, which leaves black.
        return Scale(pixel, LimitToByte(pixel.GetBrightest() - ((weight * (256 - color.GetBrightest())) >> 8)));
    }
};

struct Difference {
    static YChannels Combine(const YChannels& pixel, const YChannels& color, int weight)
    {
        // Where the pixel is at least as bright as the drawn colour, the result is 0: 50 under 80
        // gives 30, 80 under 50 gives 0.
        const auto difference = [](int old, int drawn) { return Larger(drawn - old, 0); };
        return pixel.MixedWith(pixel.ForColors(color, difference), weight);
    }
};

struct IncContrast {
    static YChannels Combine(const YChannels& pixel, const YChannels& color, int weight)
    {
        const auto spread = [](int old, int drawn) {
            // Moves values away from the middle, 127. The factor falls from 17 for a drawn 0 to 1
            // for 255, so white changes nothing.
            return LimitToByte(MultiplyDivide(old - 127, 4335 - 16 * drawn, 255) + 127);
        };
        return pixel.MixedWith(pixel.ForColors(color, spread), weight);
    }
};

struct DecContrast {
    static YChannels Combine(const YChannels& pixel, const YChannels& color, int weight)
    {
        // Pulls values towards 127: a drawn 255 keeps them, and 0 turns all of them into 127.
        const auto flattened = [](int old, int drawn) { return MultiplyDivide(old - 127, drawn, 255) + 127; };
        return pixel.MixedWith(pixel.ForColors(color, flattened), weight);
    }
};

struct LightenByContrast {
    static YChannels Combine(const YChannels& pixel, const YChannels& color, int weight)
    {
        return pixel.ForColors(color, [=](int old, int drawn) {
            const int amount = (weight * (drawn + 1)) >> 8;
            // Stretches the range below 255 - amount to the full one: with an amount of 155, 60
            // becomes 153. An amount of 255 would divide by zero and so gives white.
            return amount == 255 ? 255 : Smaller(MultiplyDivide(old, 255, 255 - amount), 255);
        });
    }
};

struct DarkenByContrast {
    static YChannels Combine(const YChannels& pixel, const YChannels& color, int weight)
    {
        return pixel.ForColors(color, [=](int old, int drawn) {
            // White has no effect and black the strongest. What lies above the amount is stretched
            // to the full range: with 155, a value of 195 leaves 40, which becomes 102. As above,
            // 255 has to be caught before the division.
            const int amount = (weight * (256 - drawn)) >> 8;
            return amount == 255 ? 0 : Larger(MultiplyDivide(old - amount, 255, 255 - amount), 0);
        });
    }
};

struct AddAndOverflow {
    static YChannels Combine(const YChannels& pixel, const YChannels& color, int)
    {
        // Wraps round instead of stopping at 255: 200 + 100 gives 44. The weight is ignored.
        return pixel.ForColors(color, [](int old, int drawn) { return (old + drawn) & 255; });
    }
};

// For pictures on system bitmaps only: opaque pixels arrive unchanged, clear ones change nothing. Two channels at a
// time share a number.
struct SourceOver {
    static uint32_t Combine(uint32_t pixel, uint32_t source, uint32_t opacity)
    {
        // The source's alpha reduced by the opacity. The product is at most 65025 and so stays in
        // the lower half of the number.
        const uint32_t weight = DivideBy255((source >> 24) * opacity);
        const auto mix = [=](uint32_t old, uint32_t drawn) {
            // The two weights add up to 255, so each half reaches at most 65025 and never carries
            // into its neighbour.
            return DivideBy255((old & Pair) * (255 - weight) + (drawn & Pair) * weight);
        };
        // First the channels in bytes 0 and 2, then those in bytes 1 and 3. The source's alpha is
        // replaced by 255, because weight already contains it; an opaque target therefore stays
        // opaque.
        return mix(pixel, source) | mix(pixel >> 8, source >> 8 | 0xFF0000) << 8;
    }

private:
    static constexpr uint32_t Pair = 0x00FF00FF;

    // Both, to the nearest.
    static uint32_t DivideBy255(uint32_t values)
    {
        // Adds half the divisor to each half for rounding. The shifted sum then makes the division
        // by 256 one by 255: 65025 gives 255, and 32640 gives 128.
        values += 0x00800080;
        return (values + (values >> 8 & Pair)) >> 8 & Pair;
    }
};

// Two colours by turns, for dotted lines. Coverage doesn't count.
struct DotPair {
    // Has no Combine, and WithColorOp never chooses it: code that draws with it must treat it
    // apart.
    YColor even;
    YColor odd;
};

} // namespace ColorOps

// Calls draw.template operator()<ColorOps::...>(). Nothing is drawn by None and by values that no operation has.
template<class Draw>
void WithColorOp(YColorOp op, Draw&& draw)
{
    // Draw is compiled for each operation listed, so its body must suit them all. A new operation
    // needs a case here, or it draws nothing.
    switch (op) {
    case YColorOp::None:
        return;
    case YColorOp::Alphablend:
        return draw.template operator()<ColorOps::Alphablend>();
    case YColorOp::Modulate:
        return draw.template operator()<ColorOps::Modulate>();
    case YColorOp::Copy:
        return draw.template operator()<ColorOps::Copy>();
    case YColorOp::Overlay:
        return draw.template operator()<ColorOps::Overlay>();
    case YColorOp::Color:
        return draw.template operator()<ColorOps::Color>();
    case YColorOp::Invert:
        return draw.template operator()<ColorOps::Invert>();
    case YColorOp::Add:
        return draw.template operator()<ColorOps::Add>();
    case YColorOp::Subtract:
        return draw.template operator()<ColorOps::Subtract>();
    case YColorOp::Lighten:
        return draw.template operator()<ColorOps::Lighten>();
    case YColorOp::Darken:
        return draw.template operator()<ColorOps::Darken>();
    case YColorOp::Difference:
        return draw.template operator()<ColorOps::Difference>();
    case YColorOp::IncContrast:
        return draw.template operator()<ColorOps::IncContrast>();
    case YColorOp::DecContrast:
        return draw.template operator()<ColorOps::DecContrast>();
    case YColorOp::LightenByContrast:
        return draw.template operator()<ColorOps::LightenByContrast>();
    case YColorOp::DarkenByContrast:
        return draw.template operator()<ColorOps::DarkenByContrast>();
    case YColorOp::AddAndOverflow:
        return draw.template operator()<ColorOps::AddAndOverflow>();
    }
}
