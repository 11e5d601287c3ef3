#pragma once

#include "graphics/color.h"

// By value: the references of std::max become branches, in which the compiler repeats what follows.
inline int Larger(int a, int b)
{
    return a > b ? a : b;
}

inline int Smaller(int a, int b)
{
    return a < b ? a : b;
}

inline int LimitToByte(int value)
{
    return Larger(Smaller(value, 255), 0);
}

// value * factor / divisor for products below 2^20. The constant lifts a whole quotient that was rounded down back to
// itself, and no other to the next.
inline int MultiplyDivide(int value, int factor, int divisor)
{
    return static_cast<int>(static_cast<float>(value) *
                            (static_cast<float>(factor) * (1.0000004f / static_cast<float>(divisor))));
}

// The channels of a pixel as numbers to calculate with. Whole rows go through these functions: without branches and
// without divisions of integers the compiler can take many pixels at once.
struct YChannels {
    int blue;
    int green;
    int red;
    int alpha;

    YChannels(int red, int green, int blue, int alpha) : blue(blue), green(green), red(red), alpha(alpha) {}
    // 0xAARRGGBB
    explicit YChannels(uint32_t value)
        : blue(value & 255), green(value >> 8 & 255), red(value >> 16 & 255), alpha(static_cast<int>(value >> 24))
    {
    }
    uint32_t Value() const
    {
        return static_cast<uint32_t>(blue | green << 8 | red << 16) | static_cast<uint32_t>(alpha) << 24;
    }

    int GetBrightest() const { return Larger(Larger(red, green), blue); }
    int GetDarkest() const { return Smaller(Smaller(red, green), blue); }

    // channel(this one, the other one) for each colour; the alpha stays.
    template<class Channel>
    YChannels ForColors(const YChannels& other, Channel channel) const
    {
        return {channel(red, other.red), channel(green, other.green), channel(blue, other.blue), alpha};
    }
    YChannels MixedWith(const YChannels& other, int weight) const
    {
        return ForColors(other, [=](int old, int added) { return Mix(old, added, weight); });
    }
    // A weight of 255 gives the added value, less a little.
    static int Mix(int old, int added, int weight) { return (added * weight + old * (255 - weight)) >> 8; }

    YColor::HSV GetHSV() const
    {
        const int value = GetBrightest();
        const int range = value - GetDarkest();
        const int isRed = value == red;
        const int isGreen = (value == green) & ~isRed;
        const int isBlue = 1 - isRed - isGreen;
        const int lean = isRed * (green - blue) + isGreen * (blue - red) + isBlue * (red - green);
        const int hue = 85 * isGreen + 170 * isBlue + MultiplyDivide(lean, 255, Larger(6 * range, 1));
        return {hue & 255, MultiplyDivide(range, 255, Larger(value, 1)), value};
    }
    // On the circle of hues, 1536 long, each colour is at its full value for a third, falls over a sixth on either side
    // and is at its lowest for the rest.
    static YChannels FromHSV(const YColor::HSV& hsv, int alpha)
    {
        const int position = hsv.hue * 6;
        const auto channel = [&](int fall) {
            return ((hsv.value + 1) * (255 - (((hsv.saturation + 1) * LimitToByte(fall)) >> 8))) >> 8;
        };
        return {channel(Smaller(position - 256, 1279 - position)), channel(Larger(255 - position, position - 768)),
                channel(Larger(767 - position, position - 1280)), alpha};
    }
};
