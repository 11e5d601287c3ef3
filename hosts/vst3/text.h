#pragma once

#include "core/string.h"
#include "platform/vst3/interfaces.h"

#include <algorithm>

namespace vst3 {

// Into one of the interface's texts, cut to what fits.
inline void CopyText(const YString& text, char16_t* target)
{
    const int length = std::min(text.Length(), static_cast<int>(std::size(String128{})) - 1);
    for (int i = 0; i < length; ++i)
        target[i] = text[i];
    target[length] = 0;
}

} // namespace vst3
