#pragma once

#include "core/string.h"

#include <bit>
#include <cstdint>

// One pixel, as it lies in memory: alpha 255 is opaque, and the colours are not multiplied by it.
struct alignas(uint32_t) YColor {
    uint8_t blue = 0;
    uint8_t green = 0;
    uint8_t red = 0;
    uint8_t alpha = 0;

    constexpr YColor() = default;
    // 0xAARRGGBB
    constexpr explicit YColor(uint32_t value) { *this = std::bit_cast<YColor>(value); }
    constexpr YColor(uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha = 255)
        : blue(blue), green(green), red(red), alpha(alpha)
    {
    }
    constexpr uint32_t Value() const { return std::bit_cast<uint32_t>(*this); }
    constexpr YColor WithAlpha(uint8_t newAlpha) const { return {red, green, blue, newAlpha}; }
    // 255 leaves it as it is.
    constexpr YColor Faded(int opacity) const { return WithAlpha(static_cast<uint8_t>((alpha + 1) * opacity >> 8)); }
    // Alpha stays.
    constexpr YColor Inverted() const { return YColor(Value() ^ 0xFFFFFF); }

    // 0 to 255 each.
    struct HSV {
        int hue = 0;
        int saturation = 0;
        int value = 0;

        friend constexpr bool operator==(const HSV&, const HSV&) = default;
    };
    HSV GetHSV() const;
    // Alpha stays.
    void SetHSV(const HSV& hsv);

    // RRGGBBAA, as the XML files hold it.
    YString ToHexString() const;

    friend constexpr bool operator==(const YColor&, const YColor&) = default;
};
// RRGGBBAA when the text has eight characters, else RRGGBB. What is no digit ends the number.
YColor ParseHexColor(const YString& text);

static_assert(sizeof(YColor) == 4 && std::endian::native == std::endian::little);
