#pragma once

#include "core/sync.h"

#include <atomic>
#include <chrono>
#include <functional>

// The plug-in's latency, and when the host hears of another one. Some hosts stop the sound and rebuild to make up for
// it: while it moves, as when a knob is turned, they needn't hear of each.
class YLatencyReport {
public:
    using Clock = std::chrono::steady_clock;
    // All latencies are multiples of it: at others Ardour up to 8.4 writes behind its own delay lines, on processors
    // with AVX-512.
    static constexpr int Step = 16;

    // The host is told without any lock. Meanwhile it may rebuild everything, and the latency may change again.
    explicit YLatencyReport(std::function<void()> tellHost) : tellHost_(std::move(tellHost)) {}

    // In samples of the host. Any thread may ask.
    int Get() const { return latency_.load(std::memory_order_relaxed); }
    void Set(int latency) { latency_ = latency; }
    // Whether the host has to hear of it.
    bool IsDue() const { return isUncertain_ || latency_ != told_; }

    // Tells the host what it doesn't know; again: also what it may have missed.
    void UpdateLatency(bool again = false);
    // At the end of a rebuild. False: it can't be told now, or moves; then the worker has to look after it.
    bool UpdateAfterRebuild(bool canTell);
    // For the worker, every 100 ms as long as this answers true: tells the latency when it rests.
    bool UpdateAtRest(Clock::time_point now = Clock::now());

private:
    const std::function<void()> tellHost_;
    std::atomic<int> latency_ = 0;
    YLock lock_; // for changing the next two
    std::atomic<int> told_ = 0;
    std::atomic<bool> isUncertain_ = false; // whether the host still goes by that
    std::atomic<bool> isMoving_ = false;
    int seen_ = 0; // by the worker, since then
    Clock::time_point seenSince_;
};
