#pragma once

#include <atomic>
#include <cmath>
#include <limits>
#include <vector>

// Values that the host has set outside of blocks. They count until the next block, which brings the host's word itself,
// until the plug-in changes the parameter, or until settings are loaded.
class YHostValues {
public:
    explicit YHostValues(int count) : entries_(static_cast<size_t>(count)) {}

    // In place of the plug-in's own value.
    void Set(int index, double value, double own)
    {
        Entry& entry = entries_[static_cast<size_t>(index)];
        entry.own = own;
        entry.value = value;
        hasValues_ = true;
    }
    // What counts, the plug-in's own value being this one now.
    double Get(int index, double own) const
    {
        const Entry& entry = entries_[static_cast<size_t>(index)];
        const double value = entry.value;
        return std::isnan(value) || entry.own != own ? own : value;
    }
    void Forget(int index) { entries_[static_cast<size_t>(index)].value = None; }
    void ForgetAll()
    {
        if (!hasValues_.exchange(false))
            return;
        for (Entry& entry : entries_)
            entry.value = None;
    }

private:
    static constexpr double None = std::numeric_limits<double>::quiet_NaN();
    struct Entry {
        std::atomic<double> value = None;
        std::atomic<double> own = 0;
    };
    std::vector<Entry> entries_;
    std::atomic<bool> hasValues_ = false;
};
