#include "plugin/sound_pause.h"

#include "core/thread.h"

#include <algorithm>

namespace {

constexpr std::chrono::milliseconds LongestLead(300);
// Hosts that cut such a block into short ones aren't ahead, though these come at once.
constexpr std::chrono::milliseconds LongestBlock(50);

} // namespace

void YSoundPause::Begin()
{
    state_ = FadingOut;
    while (state_ == FadingOut && Clock::now() < nextBlock_.load() && player_.load() != std::this_thread::get_id())
        YSleep(1);
}

void YSoundPause::End(double sampleRate)
{
    // What wasn't interrupted begins at once: the first beat of an export must be there.
    const bool wasInterrupted = outLeft_ < length_ || inLeft_ > 0;
    const int length = std::max(static_cast<int>(0.01 * sampleRate), 1);
    inLeft_ = wasInterrupted ? length : 0;
    outLeft_ = length;
    length_ = length;
    state_ = Playing;
}

void YSoundPause::HearBlock(int count)
{
    const Clock::time_point now = Clock::now();
    ahead_ = std::clamp<Clock::duration>(heardUntil_ - now, {}, LongestLead);
    // A little less than the block lasts: the clocks differ, and that must not add up.
    heardUntil_ = now + ahead_ + std::chrono::microseconds(9900) * count / length_.load();
    // Twice the length of a long block, also at low rates.
    nextBlock_ = now + ahead_ + std::chrono::milliseconds(std::max(50, count / 20));
    player_ = std::this_thread::get_id();
    blockLeft_ = count;
}

int YSoundPause::GetSpareSleeps() const
{
    return std::max(0, static_cast<int>((ahead_ - LongestBlock) / std::chrono::milliseconds(2)));
}

YSoundPause::Fade YSoundPause::FadeIn(int count)
{
    const float step = 1 / static_cast<float>(length_);
    const Fade fade = {0, std::min(count, inLeft_), static_cast<float>(length_ - inLeft_) * step, step};
    inLeft_ -= fade.count;
    return fade;
}

YSoundPause::Fade YSoundPause::FadeOut(int count)
{
    // A long block is heard to its end, a short one leaves the rest to the next.
    const int first = std::clamp(blockLeft_ - outLeft_, 0, count);
    blockLeft_ -= count;
    if (state_ == Playing)
        return {};
    const float step = 1 / static_cast<float>(length_);
    const Fade fade = {first, count - first, static_cast<float>(outLeft_) * step, -step};
    outLeft_ -= fade.count;
    if (outLeft_ == 0)
        state_ = Silent;
    return fade;
}
