#pragma once

#include <atomic>
#include <limits>
#include <optional>

// Something that one thread asks another one for, as a number. The newest wish counts.
class YRequest {
public:
    void Ask(int wish) { state_ = wish; }
    // Unless somebody has begun with it.
    void Withdraw() { Take(None); }
    // For who fulfils it. Empty when there is nothing new to do.
    std::optional<int> Begin() { return Take(Begun); }
    void Finish()
    {
        int begun = Begun; // something else when it was asked for again
        state_.compare_exchange_strong(begun, None);
    }

    bool IsNew() const { return state_ != None && state_ != Begun; }
    bool IsOpen() const { return state_ != None; }

private:
    static constexpr int None = std::numeric_limits<int>::min();
    static constexpr int Begun = None + 1;

    std::optional<int> Take(int next)
    {
        int wish = state_;
        while (wish != None && wish != Begun) {
            if (state_.compare_exchange_weak(wish, next))
                return wish;
        }
        return {};
    }

    std::atomic<int> state_ = None;
};
