#pragma once

#include "dsp/vector_ops.h"

#include <atomic>
#include <chrono>
#include <thread>

// Lets the sound fade out before its processing is rebuilt, and in again afterwards.
class YSoundPause {
public:
    // A gain that stays for the first samples of a piece, and then goes straight up or down for some.
    struct Fade {
        void Apply(float* samples) const
        {
            ApplyGainRamp(samples, samples, first, gain, 0);
            ApplyGainRamp(samples + first, samples + first, count, gain, step);
        }
        int first;
        int count;
        float gain;
        float step;
    };

    // Waits until the sound has faded out: not when no block comes, nor on the thread that plays. Then the processing
    // lock can be taken.
    void Begin();
    // The processing is new; the lock is still held.
    void End(double sampleRate);

    // --- For the thread that plays

    // Before it takes any lock.
    void HearBlock(int count);
    // How often the block may sleep for a millisecond without being missed; each time may last two.
    int GetSpareSleeps() const;
    bool HasBegun() const { return state_ != Playing; }
    // Whether what was played has faded out and somebody is about to take the lock.
    bool IsSilent() const { return state_ == Silent; }
    // For the next samples of every input and output.
    Fade FadeIn(int count);
    void SkipFadeIn() { inLeft_ = 0; }
    Fade FadeOut(int count);

private:
    enum State { Playing, FadingOut, Silent };
    using Clock = std::chrono::steady_clock;

    std::atomic<State> state_ = Playing;
    std::atomic<Clock::time_point> nextBlock_ = Clock::time_point(); // the latest time at which it comes
    std::atomic<std::thread::id> player_;
    // Some hosts play many blocks at once, and then rest until those were heard.
    Clock::time_point heardUntil_;  // what was played so far
    Clock::duration ahead_{};       // of the present block's time
    std::atomic<int> length_ = 480; // of a fade, in samples; what is left of each:
    int inLeft_ = 0;
    int outLeft_ = 480;
    int blockLeft_ = 0; // samples that the block still has to play
};
