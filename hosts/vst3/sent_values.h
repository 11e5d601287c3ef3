#pragma once

#include <atomic>
#include <cstdint>
#include <limits>
#include <vector>

// What was told to the host comes back from it a little later, maybe after the next change already. For a while after
// sending, only the host's latest value is kept; it counts when the time is over, unless the plug-in has changed the
// parameter since. Values that other threads changed wait here until a block takes them to the host.
class YSentValues {
public:
    explicit YSentValues(int count);

    // The main thread sends the value itself; others leave it to the next block.
    void MarkSent(int index);
    void MarkWaiting(int index);
    // Around changes of many values and the telling of them: meanwhile the host doesn't know all of them.
    void BeginChanges() { ++changes_; }
    void EndChanges() { --changes_; }
    // Settings are loaded: what is kept or waits is older than they.
    void Forget();
    // Whether what the host says now may be an echo.
    bool IsRecent(int index) const { return IsRecent(entries_[static_cast<size_t>(index)]); }

    // On the audio thread. In an export nothing is an echo: its blocks don't follow the clock.
    void SetExporting(bool on) { isExporting_ = on; }
    // Answers whether the value may be an echo, and keeps it then; but not what the host only repeats while it hasn't
    // heard of a change.
    bool Hold(int index, double value);
    // After all that the host says in a block: apply(index, value) for values that were held long enough.
    template<class Apply>
    void ReleaseHeld(Apply apply)
    {
        ++block_;
        if (heldCount_ == 0)
            return;
        for (size_t i = 0; i < entries_.size(); ++i) {
            Entry& entry = entries_[i];
            const bool isOutdated = entry.isOutdated;
            if (!entry.isHeld || (!isOutdated && MayBeEcho(entry)))
                continue;
            entry.isHeld = false;
            --heldCount_;
            if (!isOutdated)
                apply(static_cast<int>(i), entry.said);
        }
    }
    // send(index) answers whether it could be sent.
    template<class Send>
    void SendWaiting(Send send)
    {
        if (!hasWaiting_.exchange(false))
            return;
        for (size_t i = 0; i < entries_.size(); ++i) {
            Entry& entry = entries_[i];
            if (!entry.isWaiting.exchange(false))
                continue;
            if (send(static_cast<int>(i))) {
                MarkSent(static_cast<int>(i));
                continue;
            }
            entry.isWaiting = true;
            hasWaiting_ = true;
        }
    }

private:
    struct Entry {
        std::atomic<bool> wasSent = false;
        std::atomic<uint32_t> sentAt = 0; // milliseconds
        std::atomic<bool> isWaiting = false;
        std::atomic<uint32_t> waitsSince = 0;
        std::atomic<bool> isOutdated = false; // what is held: the plug-in has changed the parameter since
        bool isHeld = false;
        double said = std::numeric_limits<double>::quiet_NaN(); // by the host, last
        uint32_t saidIn = 0;                                    // which block
    };
    static bool IsRecent(const Entry& entry);
    bool MayBeEcho(const Entry& entry) const { return !isExporting_ && IsRecent(entry); }

    std::vector<Entry> entries_;
    uint32_t block_ = 0;
    int heldCount_ = 0;
    bool isExporting_ = false;
    std::atomic<bool> hasWaiting_ = false;
    std::atomic<int> changes_ = 0; // under way
};
