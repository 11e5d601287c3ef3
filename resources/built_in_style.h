#pragma once

#include <cstdint>
#include <span>

// The style that lies inside the library, complete with its fonts.
std::span<const uint8_t> GetBuiltInStyle();
