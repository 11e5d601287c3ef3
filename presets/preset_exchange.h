#pragma once

#include "core/string.h"
#include "values/value_ref.h"

#include <optional>

class YXMLItem;

// Shares presets with other people through the maker's server. It runs on a thread of its own and knows nothing of the
// editor.
struct YPresetExchange {
    static constexpr int StepCount = 5;

    YString filePath;
    YString ownerName;
    YString address;

    // Fetches what others offer, then sends what the person has made since the last time. Answers how many presets have
    // come; nothing when another exchange of this process is under way. No lock is held while the server is asked.
    std::optional<int> Run(YShared<int>& step) const;
};

// Whether more days have passed since the last exchange that a presets file tells of.
bool IsPresetExchangeDue(const YXMLItem& root, int days);
