#pragma once

#include "core/string.h"

// Why the system refused this thread's last request. It is kept when the request fails: putting the message together
// may already change the system's own record.
namespace platform {

// Always false, so that a failed request can end with it.
bool RememberFailure();
bool RememberFailure(int code);

} // namespace platform

YString GetLastErrorText();
// Code 0; the system's reason stands behind the message.
[[noreturn]] void ThrowSystemFailure(const YString& message);
