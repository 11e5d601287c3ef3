#pragma once

#include <bit>
#include <cmath>
#include <cstdint>

// Logarithm and exponential in single precision, exact to the last digit or two, for loops over blocks: the compiler
// keeps them in vector registers, which it can't do with the C library's.

// x is above 0; what is not finite comes back as it is.
[[gnu::always_inline]] inline float FastLog(float x)
{
    const int32_t bits = std::bit_cast<int32_t>(x);
    // x = 2^exponent · (1 + f) with 1 + f between √½ and √2.
    const int32_t exponent = (bits - 0x3F3504F3) >> 23;
    const float f = std::bit_cast<float>(bits - exponent * (1 << 23)) - 1;
    const float series =
        0.333341514f +
        f * (-0.250016914f +
             f * (0.199553058f + f * (-0.165647863f + f * (0.149745824f + f * (-0.143755872f + f * 0.0867658238f)))));
    const float log = static_cast<float>(exponent) * 0.693147181f + (f + f * f * (f * series - 0.5f));
    return x < INFINITY ? log : x;
}

// x from -87 to 88; outside it stays at the ends.
[[gnu::always_inline]] inline float FastExp(float x)
{
    constexpr float roundToInteger = 12582912; // 1.5 · 2^23: adding it leaves no room for digits behind the point
    x = x > -87 ? x : -87;
    x = x < 88 ? x : 88;
    const float n = (x * 1.44269504f + roundToInteger) - roundToInteger;
    const float r = (x - n * 0.693359375f) + n * 2.12194440e-4f; // ln 2 in two parts
    const float series =
        0.500000009f + r * (0.166665196f + r * (0.0416662091f + r * (0.00836881482f + r * 0.0013950324f)));
    const float power = std::bit_cast<float>((static_cast<int32_t>(n) + 127) * (1 << 23));
    return (1 + (r + r * r * series)) * power;
}
