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
// without divisions of integers the compiler can take many pixels at once. Two channels share a number, which leaves
// each of them room for a product.
struct YChannels {
    static constexpr uint32_t Pair = 0x00FF00FF;

    uint32_t blueRed;
    uint32_t greenAlpha;

    YChannels(int red, int green, int blue, int alpha)
        : blueRed(static_cast<uint32_t>(blue | red << 16)), greenAlpha(static_cast<uint32_t>(green | alpha << 16))
    {
    }
    // 0xAARRGGBB
    explicit YChannels(uint32_t value) : blueRed(value & Pair), greenAlpha(value >> 8 & Pair) {}
    uint32_t Value() const { return blueRed | greenAlpha << 8; }

    int GetBlue() const { return static_cast<int>(blueRed & 255); }
    int GetGreen() const { return static_cast<int>(greenAlpha & 255); }
    int GetRed() const { return static_cast<int>(blueRed >> 16); }
    int GetAlpha() const { return static_cast<int>(greenAlpha >> 16); }
    int GetBrightest() const { return Larger(Larger(GetRed(), GetGreen()), GetBlue()); }
    int GetDarkest() const { return Smaller(Smaller(GetRed(), GetGreen()), GetBlue()); }

    YChannels WithAlpha(int alpha) const
    {
        YChannels result = *this;
        result.greenAlpha = (greenAlpha & 255) | static_cast<uint32_t>(alpha) << 16;
        return result;
    }
    // channel(this one, the other one) for each colour; the alpha stays.
    template<class Channel>
    YChannels ForColors(const YChannels& other, Channel channel) const
    {
        return {channel(GetRed(), other.GetRed()), channel(GetGreen(), other.GetGreen()),
                channel(GetBlue(), other.GetBlue()), GetAlpha()};
    }
    // pair(this one, the other one) for two colours at a time; the alpha stays.
    template<class Channels>
    YChannels ForPairs(const YChannels& other, Channels pair) const
    {
        YChannels result = *this;
        result.blueRed = pair(blueRed, other.blueRed) >> 8 & Pair;
        result.greenAlpha = (pair(greenAlpha, other.greenAlpha) >> 8 & 255) | (greenAlpha & 0xFF0000);
        return result;
    }
    // A weight of 255 gives the other one's colours, less a little.
    YChannels MixedWith(const YChannels& other, int weight) const
    {
        const auto added = static_cast<uint32_t>(weight);
        return ForPairs(other, [=](uint32_t a, uint32_t b) { return b * added + a * (255 - added); });
    }

    YColor::HSV GetHSV() const
    {
        const int red = GetRed();
        const int green = GetGreen();
        const int blue = GetBlue();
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
        const YChannels fall(LimitToByte(Smaller(position - 256, 1279 - position)),
                             LimitToByte(Larger(255 - position, position - 768)),
                             LimitToByte(Larger(767 - position, position - 1280)), alpha);
        const auto saturation = static_cast<uint32_t>(hsv.saturation + 1);
        const auto value = static_cast<uint32_t>(hsv.value + 1);
        return fall.ForPairs(fall,
                             [=](uint32_t pair, uint32_t) { return (Pair - (pair * saturation >> 8 & Pair)) * value; });
    }
};
