#pragma once

#include "core/buffer.h"
#include "core/string.h"

#include <cstdint>

// What people copy and paste, also from and to other programs when there is a desktop.
namespace platform {

// The same number for the same name, in any case.
uint32_t RegisterClipboardFormat(const YString& name);
// Replaces everything that was there.
void SetClipboard(uint32_t format, const YSharedBufferPtr& bytes);
// False when there is nothing of this format. Never asks another program: that may be the host, which waits for us.
bool GetClipboard(uint32_t format, YSharedBufferPtr& bytes);

// A window of ours got the keyboard: time to fetch what other programs have copied.
void FetchClipboard();
// Hands what was copied to the desktop's clipboard manager. The module's end calls it.
void EndClipboard();

} // namespace platform
