#pragma once

#include "core/sync.h"

// A lock that knows how often the thread that holds it has entered.
class YEditorLock final : public YSynchronizer {
public:
    int Enter(int wait) override
    {
        const int result = lock_.Enter(wait);
        depth_ += result == 0;
        return result;
    }
    void Leave() override
    {
        --depth_;
        lock_.Leave();
    }
    // Only for the thread that holds it.
    int GetDepth() const { return depth_; }

private:
    YLock lock_;
    int depth_ = 0;
};
