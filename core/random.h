#pragma once

#include <atomic>
#include <cstdint>

struct YDateTime;

// The generators behind everything random, seeded at load. A step lost between threads does no harm.
extern std::atomic<uint32_t> RandomState;
extern std::atomic<uint64_t> RandomState64;

// From 0 to 32767.
int DrawRandom();
// From 0 to count - 1; from more bits than DrawRandom gives.
int DrawRandomIndex(int count);
// From 0 to 1, both included.
double DrawRandomFraction();
// For the seeds of the signal generators.
uint64_t DrawRandom64();
uint64_t SeedFromTime(const YDateTime& time);
