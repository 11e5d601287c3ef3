#pragma once

#include <cstdint>
#include <span>

// The pictures that lie inside the library, as a resource package.
std::span<const uint8_t> GetBuiltInPackage();
