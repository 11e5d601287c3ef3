#pragma once

#include "core/string.h"

#include <optional>

namespace platform {

struct FontFace {
    YString path;
    int index = 0; // in a file with several
};

// The installed font from which the desktop would take this character; nothing when none has it.
std::optional<FontFace> FindFontWith(char16_t character, bool bold);

} // namespace platform
