#pragma once

#include "graphics/color.h"
#include "graphics/color_op.h"

#include <algorithm>

// What each colour operation makes of one pixel. Drawing functions take one of these types as their argument, as in
// FillCircle<ColorOps::Overlay>(...). A weight of 255 is the operation in full.
namespace ColorOps {

inline uint8_t Mix(int old, int added, int weight)
{
    return static_cast<uint8_t>((added * weight + old * (255 - weight)) >> 8);
}

inline uint8_t Limit(int value)
{
    return static_cast<uint8_t>(std::clamp(value, 0, 255));
}

// channel(old, drawn) for each colour; the pixel's alpha stays.
template<class Channel>
inline YColor ForChannels(YColor pixel, YColor color, Channel channel)
{
    return YColor(channel(pixel.red, color.red), channel(pixel.green, color.green), channel(pixel.blue, color.blue),
                  pixel.alpha);
}

inline int Brightest(YColor color)
{
    return std::max({color.red, color.green, color.blue});
}

// Brings the brightest colour to a new value and keeps hue and saturation.
inline YColor Scale(YColor pixel, int brightness)
{
    const int old = Brightest(pixel);
    return ForChannels(pixel, pixel, [=](int value, int) {
        return static_cast<uint8_t>(old == 0 ? brightness : value * brightness / old);
    });
}

struct Alphablend {
    static YColor Combine(YColor pixel, YColor color, int weight)
    {
        return ForChannels(pixel, color, [=](int old, int drawn) { return Mix(old, drawn, weight); });
    }
};

struct Modulate {
    static YColor Combine(YColor pixel, YColor color, int weight)
    {
        return ForChannels(pixel, color,
                           [=](int old, int drawn) { return Mix(old, (drawn * (old + 1)) >> 8, weight); });
    }
};

struct Copy {
    static YColor Combine(YColor, YColor color, int weight) { return color.WithAlpha(static_cast<uint8_t>(weight)); }
};

struct Overlay {
    static YColor Combine(YColor pixel, YColor color, int weight)
    {
        if (pixel.alpha == 0)
            return Copy::Combine(pixel, color, weight);
        return Alphablend::Combine(pixel, color, weight).WithAlpha(Limit(pixel.alpha + weight));
    }
};

struct Color {
    static YColor Combine(YColor pixel, YColor color, int weight)
    {
        YColor::HSV hsv = pixel.GetHSV();
        hsv.hue = color.GetHSV().hue;
        YColor tinted;
        tinted.SetHSV(hsv);
        return Alphablend::Combine(pixel, tinted, weight);
    }
};

struct Invert {
    static YColor Combine(YColor pixel, YColor, int weight)
    {
        return ForChannels(pixel, pixel, [=](int old, int) { return Mix(old, 255 - old, weight); });
    }
};

struct Add {
    static YColor Combine(YColor pixel, YColor color, int weight)
    {
        return ForChannels(pixel, color,
                           [=](int old, int drawn) { return Limit(old + ((weight * (drawn + 1)) >> 8)); });
    }
};

struct Subtract {
    static YColor Combine(YColor pixel, YColor color, int weight)
    {
        return ForChannels(pixel, color,
                           [=](int old, int drawn) { return Limit(old - ((weight * (drawn + 1)) >> 8)); });
    }
};

struct Lighten {
    static YColor Combine(YColor pixel, YColor color, int weight)
    {
        return Scale(pixel, Limit(Brightest(pixel) + ((weight * (Brightest(color) + 1)) >> 8)));
    }
};

struct Darken {
    static YColor Combine(YColor pixel, YColor color, int weight)
    {
        return Scale(pixel, Limit(Brightest(pixel) - ((weight * (256 - Brightest(color))) >> 8)));
    }
};

struct Difference {
    static YColor Combine(YColor pixel, YColor color, int weight)
    {
        return ForChannels(pixel, color,
                           [=](int old, int drawn) { return Mix(old, std::max(drawn - old, 0), weight); });
    }
};

struct IncContrast {
    static YColor Combine(YColor pixel, YColor color, int weight)
    {
        return ForChannels(pixel, color, [=](int old, int drawn) {
            return Mix(old, Limit((4335 - 16 * drawn) * (old - 127) / 255 + 127), weight);
        });
    }
};

struct DecContrast {
    static YColor Combine(YColor pixel, YColor color, int weight)
    {
        return ForChannels(
            pixel, color, [=](int old, int drawn) { return Mix(old, Limit(drawn * (old - 127) / 255 + 127), weight); });
    }
};

struct LightenByContrast {
    static YColor Combine(YColor pixel, YColor color, int weight)
    {
        return ForChannels(pixel, color, [=](int old, int drawn) {
            const int amount = (weight * (drawn + 1)) >> 8;
            return amount == 255 ? uint8_t{255} : Limit(old * 255 / (255 - amount));
        });
    }
};

struct DarkenByContrast {
    static YColor Combine(YColor pixel, YColor color, int weight)
    {
        return ForChannels(pixel, color, [=](int old, int drawn) {
            const int amount = (weight * (256 - drawn)) >> 8;
            return amount == 255 ? uint8_t{0} : Limit((old - amount) * 255 / (255 - amount));
        });
    }
};

struct AddAndOverflow {
    static YColor Combine(YColor pixel, YColor color, int)
    {
        return ForChannels(pixel, color, [](int old, int drawn) { return static_cast<uint8_t>(old + drawn); });
    }
};

// For spans of pictures that are drawn on clear ground.
struct ModulateAndSetAlpha {
    static YColor Combine(YColor pixel, YColor color, int weight)
    {
        return Modulate::Combine(pixel, color, weight).WithAlpha(static_cast<uint8_t>(weight));
    }
};

// For pictures on system bitmaps only: opaque pixels arrive unchanged, clear ones change nothing.
struct SourceOver {};

// Two colours by turns, for dotted lines. Coverage doesn't count.
struct DotPair {
    YColor even;
    YColor odd;
};

} // namespace ColorOps

// Calls draw.template operator()<ColorOps::...>(). Nothing is drawn by None and by values that no operation has.
template<class Draw>
void WithColorOp(YColorOp op, Draw&& draw)
{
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
