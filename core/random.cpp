#include "core/random.h"

#include <chrono>

std::atomic<uint32_t> RandomState = static_cast<uint32_t>(
    std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now().time_since_epoch()).count());

int DrawRandom()
{
    const uint32_t state = RandomState.load(std::memory_order_relaxed) * 214013 + 2531011;
    RandomState.store(state, std::memory_order_relaxed);
    return static_cast<int>(state >> 16 & 32767);
}

double DrawRandomFraction()
{
    return DrawRandom() / 32767.0;
}
