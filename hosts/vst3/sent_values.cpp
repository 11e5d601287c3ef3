#include "hosts/vst3/sent_values.h"

#include "platform/clock.h"

namespace {

// The time is read before the clock: another thread may just set it anew.
bool WasJustNow(uint32_t time)
{
    constexpr uint32_t EchoTime = 200; // milliseconds
    return platform::GetMilliseconds() - time < EchoTime;
}

} // namespace

YSentValues::YSentValues(int count) : entries_(static_cast<size_t>(count))
{
}

bool YSentValues::IsRecent(const Entry& entry)
{
    return entry.wasSent && WasJustNow(entry.sentAt);
}

void YSentValues::MarkSent(int index)
{
    Entry& entry = entries_[static_cast<size_t>(index)];
    entry.isOutdated = true;
    entry.sentAt = platform::GetMilliseconds();
    entry.wasSent = true;
}

void YSentValues::MarkWaiting(int index)
{
    Entry& entry = entries_[static_cast<size_t>(index)];
    entry.isOutdated = true;
    entry.waitsSince = platform::GetMilliseconds();
    entry.isWaiting = true;
    hasWaiting_ = true;
}

void YSentValues::Forget()
{
    for (Entry& entry : entries_) {
        entry.isOutdated = true;
        entry.isWaiting = false;
    }
}

bool YSentValues::Hold(int index, double value)
{
    Entry& entry = entries_[static_cast<size_t>(index)];
    // Some hosts say all values in every block, also those whose change they haven't heard of yet.
    const bool isRepeated = value == entry.said && entry.saidIn + 1 == block_;
    entry.saidIn = block_;
    const bool isUnheard = changes_ > 0 || (entry.isWaiting && WasJustNow(entry.waitsSince)); // some never hear
    if (isRepeated && isUnheard && !isExporting_)
        return true;
    entry.isOutdated = false; // first: another thread may just send a newer one
    const bool mayBeEcho = MayBeEcho(entry);
    if (entry.isHeld != mayBeEcho)
        heldCount_ += mayBeEcho ? 1 : -1;
    entry.isHeld = mayBeEcho;
    entry.said = value;
    return mayBeEcho;
}
