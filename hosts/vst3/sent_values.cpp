#include "hosts/vst3/sent_values.h"

#include "platform/clock.h"

namespace {

constexpr uint32_t EchoTime = 200; // milliseconds

} // namespace

YSentValues::YSentValues(int count) : entries_(static_cast<size_t>(count))
{
}

bool YSentValues::IsRecent(const Entry& entry)
{
    const uint32_t sentAt = entry.sentAt; // before the clock: another thread may just send again
    return entry.wasSent && platform::GetMilliseconds() - sentAt < EchoTime;
}

void YSentValues::MarkSent(int index)
{
    Entry& entry = entries_[static_cast<size_t>(index)];
    entry.sentAt = platform::GetMilliseconds();
    entry.wasSent = true;
}

void YSentValues::MarkWaiting(int index)
{
    entries_[static_cast<size_t>(index)].isWaiting = true;
    hasWaiting_ = true;
}

bool YSentValues::Hold(int index, double value)
{
    Entry& entry = entries_[static_cast<size_t>(index)];
    if (!IsRecent(entry)) {
        if (entry.isHeld) {
            entry.isHeld = false;
            --heldCount_;
        }
        return false;
    }
    if (!entry.isHeld) {
        entry.isHeld = true;
        ++heldCount_;
    }
    entry.held = value;
    return true;
}
