#pragma once

#include "values/gui_names.h"

#include <optional>

// As long as it lives, all windows show this pointer; with none, every control shows its own again, whatever an older
// one forces. The newest living one counts.
class YForcedCursor {
public:
    explicit YForcedCursor(std::optional<YStdCursor> cursor);
    ~YForcedCursor();
    YForcedCursor(const YForcedCursor&) = delete;
    YForcedCursor& operator=(const YForcedCursor&) = delete;

    static std::optional<YStdCursor> GetCurrent();

private:
    const std::optional<YStdCursor> cursor_;
};
