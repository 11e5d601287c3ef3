#pragma once

#include "core/string.h"

namespace platform {

// The file that holds this code, as the system loaded it. Ask once while it is loaded: the host may change its folder
// later.
const YString& GetOwnLibraryPath();

// Null when it can't be loaded.
void* LoadLibrary(const YString& path);
void* FindFunction(void* library, const YString& name);
void FreeLibrary(void* library);

} // namespace platform
