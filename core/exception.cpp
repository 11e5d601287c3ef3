#include "core/exception.h"

#include "core/format.h"

#include <cstdio>

void ThrowOutOfMemory()
{
    throw YException(Translate("Out of memory."));
}

void ThrowIndexOutOfRange()
{
    throw YException(Translate("Index out of range."));
}

void TraceMessage([[maybe_unused]] const YString& text)
{
#ifndef NDEBUG
    std::fprintf(stderr, "%s\n", text.ToStdString().c_str());
#endif
}

void ReportException(const char* operation, const YException& failure) noexcept
{
    try {
        TraceMessage(YString(operation) + ": " + failure.message);
    } catch (...) {
    }
}

void ReportSystemException(const char* operation) noexcept
{
    try {
        TraceMessage(YString("SYSTEM EXCEPTION! ") + operation);
    } catch (...) {
    }
}
