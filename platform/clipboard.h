#pragma once

#include "core/buffer.h"
#include "core/string.h"

#include <cstdint>

// What is copied stays within this process for now.
namespace platform {

// The same number for the same name, in any case.
uint32_t RegisterClipboardFormat(const YString& name);
// Replaces everything that was there.
void SetClipboard(uint32_t format, const YSharedBufferPtr& bytes);
// False when there is nothing of this format.
bool GetClipboard(uint32_t format, YSharedBufferPtr& bytes);

} // namespace platform
