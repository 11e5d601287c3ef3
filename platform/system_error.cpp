/*
 * Keeps each thread's last failure code and makes readable text of it on request.
 */
#include "platform/system_error.h"

#include "core/exception.h"
#include "core/format.h"

#include <cerrno>
#include <cstring>

namespace {

thread_local int lastFailure = 0;

} // namespace

bool platform::RememberFailure()
{
    return RememberFailure(errno);
}

bool platform::RememberFailure(int code)
{
    lastFailure = code;
    return false;
}

YString GetLastErrorText()
{
    if (lastFailure == 0)
        return Translate("No error description available.");
    char buffer[256];
    // The GNU strerror_r may return a text of its own and leave buffer untouched, so only its
    // result is used.
    return YString::FromUTF8(strerror_r(lastFailure, buffer, sizeof buffer));
}

void ThrowSystemFailure(const YString& message)
{
    throw YException(message + " " + GetLastErrorText());
}
