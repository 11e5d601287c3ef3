#include "graphics/color.h"

#include <algorithm>

YColor::HSV YColor::GetHSV() const
{
    const int value = std::max({red, green, blue});
    const int range = value - std::min({red, green, blue});
    if (range == 0)
        return {0, 0, static_cast<uint8_t>(value)};
    int hue;
    if (value == red)
        hue = (green - blue) * 255 / (6 * range);
    else if (value == green)
        hue = 85 + (blue - red) * 255 / (6 * range);
    else
        hue = 170 + (red - green) * 255 / (6 * range);
    return {static_cast<uint8_t>(hue), static_cast<uint8_t>(range * 255 / value), static_cast<uint8_t>(value)};
}

void YColor::SetHSV(const HSV& hsv)
{
    const int s = hsv.saturation;
    const int v = hsv.value;
    if (s == 0) {
        red = green = blue = hsv.value;
        return;
    }
    const int position = hsv.hue * 6;
    const int fraction = position & 255;
    const auto p = static_cast<uint8_t>(((255 - s) * (v + 1)) >> 8);
    const auto q = static_cast<uint8_t>(((v + 1) * (255 - (((s + 1) * fraction) >> 8))) >> 8);
    const auto t = static_cast<uint8_t>(((v + 1) * (255 - (((s + 1) * (255 - fraction)) >> 8))) >> 8);
    const uint8_t sectors[6][3] = {
        {hsv.value, t, p}, {q, hsv.value, p}, {p, hsv.value, t},
        {p, q, hsv.value}, {t, p, hsv.value}, {hsv.value, p, q},
    };
    const auto& sector = sectors[position >> 8];
    red = sector[0];
    green = sector[1];
    blue = sector[2];
}

YString YColor::ToHexString() const
{
    const uint32_t value = uint32_t{red} << 24 | uint32_t{green} << 16 | uint32_t{blue} << 8 | alpha;
    return YString::FromUnsignedInteger(value, 16, 8, '0');
}
