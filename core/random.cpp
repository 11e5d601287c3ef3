/*
 * Steps two linear congruential generators, one of 32 and one of 64 bits, that all threads share.
 * The 32-bit draws take the upper half of the new state.
 */
#include "core/random.h"

#include "core/date_time.h"
#include "platform/clock.h"

namespace {

template<class State>
State Advance(std::atomic<State>& generator)
{
    const State state = generator.load(std::memory_order_relaxed) * 214013 + 2531011;
    generator.store(state, std::memory_order_relaxed);
    return state;
}

} // namespace

std::atomic<uint32_t> RandomState = platform::GetMilliseconds();
std::atomic<uint64_t> RandomState64 = SeedFromTime(YDateTime::Now());

uint64_t SeedFromTime(const YDateTime& time)
{
    const auto microseconds = static_cast<uint64_t>(time.ToMicroseconds());
    return (microseconds + 1) * microseconds * 2882400018u;
}

int DrawRandom()
{
    // The shift binds before the mask, so bits 16 to 30 are kept.
    return static_cast<int>(Advance(RandomState) >> 16 & 32767);
}

int DrawRandomIndex(int count)
{
    // Sixteen bits remain, 0 to 65535, so the remainder isn't negative; count must not be 0.
    return static_cast<int>(Advance(RandomState) >> 16) % count;
}

double DrawRandomFraction()
{
    return DrawRandom() / 32767.0;
}

uint64_t DrawRandom64()
{
    return Advance(RandomState64);
}
