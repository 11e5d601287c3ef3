#pragma once

#include <array>
#include <cstdint>

// Numbers as files hold them.
inline uint16_t LittleEndian16(const uint8_t* bytes)
{
    return static_cast<uint16_t>(bytes[0] | bytes[1] << 8);
}

inline uint32_t LittleEndian32(const uint8_t* bytes)
{
    return uint32_t{LittleEndian16(bytes)} | uint32_t{LittleEndian16(bytes + 2)} << 16;
}

inline uint16_t BigEndian16(const uint8_t* bytes)
{
    return static_cast<uint16_t>(bytes[0] << 8 | bytes[1]);
}

inline uint32_t BigEndian32(const uint8_t* bytes)
{
    return uint32_t{BigEndian16(bytes)} << 16 | uint32_t{BigEndian16(bytes + 2)};
}

inline std::array<uint8_t, 4> ToLittleEndian(uint32_t value)
{
    return {static_cast<uint8_t>(value), static_cast<uint8_t>(value >> 8), static_cast<uint8_t>(value >> 16),
            static_cast<uint8_t>(value >> 24)};
}
