#pragma once

#include <atomic>
#include <cstdint>

// The one generator behind everything random, seeded at load. A step lost between threads does no harm.
extern std::atomic<uint32_t> RandomState;

// From 0 to 32767.
int DrawRandom();
// From 0 to 1, both included.
double DrawRandomFraction();
