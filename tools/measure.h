#pragma once

#include <algorithm>
#include <chrono>

// The fastest of many runs within the duration: other work on the machine only adds.
template<class Body>
double MeasureSeconds(double duration, Body&& body)
{
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::duration<double>(duration);
    double best = 1e9;
    do {
        const auto start = Clock::now();
        body();
        best = std::min(best, std::chrono::duration<double>(Clock::now() - start).count());
    } while (Clock::now() < end);
    return best;
}
