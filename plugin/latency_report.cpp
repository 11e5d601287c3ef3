#include "plugin/latency_report.h"

#include <utility>

void YLatencyReport::UpdateLatency(bool again)
{
    {
        // Several threads may come here at once; the host hears what the last of them reads.
        const YLockGuard guard(lock_);
        if (!again && !IsDue())
            return;
        isUncertain_ = false;
        told_ = latency_.load();
    }
    tellHost_();
}

bool YLatencyReport::UpdateAfterRebuild(bool canTell)
{
    if (canTell && !isMoving_) {
        UpdateLatency();
        return true;
    }
    // Hosts that start the sound now read the latency before they are told, so they have to hear of the next one even
    // when it is what they were told last.
    if (IsDue())
        isUncertain_ = true;
    return false;
}

bool YLatencyReport::UpdateAtRest(Clock::time_point now)
{
    const int latency = latency_;
    if (std::exchange(seen_, latency) != latency)
        seenSince_ = now;
    isMoving_ = IsDue(); // also while the host is told
    if (isMoving_ && now - seenSince_ >= std::chrono::milliseconds(200)) {
        UpdateLatency();
        isMoving_ = IsDue();
    }
    return isMoving_;
}
