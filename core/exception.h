#pragma once

#include "core/string.h"

// The one exception type: every failure of the framework is thrown as this, by value.
class YException {
public:
    enum Code {
        General = 0,
        NotImplemented = 1,
        BadArgument = 2,
        InvalidData = 256,
        CannotOpen = 257,
        NotInitialized = 258,
        Network = 512,
        HTTP = 513,
        Drawing = 768,
    };

    YException(const YString& context, const YString& message, int code)
        : context(context), message(message), code(code)
    {
    }
    explicit YException(const YString& message, int code = General) : message(message), code(code) {}
    virtual ~YException() = default;

    YString context;
    YString message;
    int code;
};

[[noreturn]] void ThrowOutOfMemory();
[[noreturn]] void ThrowIndexOutOfRange();

// For developers: builds without NDEBUG print it to stderr.
void TraceMessage(const YString& text);
// Trace what failed, and why if that is known. Never throw.
void ReportException(const char* operation, const YException& failure) noexcept;
void ReportSystemException(const char* operation) noexcept;

// Runs what a host, a thread or a callback enters: nothing that is thrown inside leaves it.
template<class Result, class Body>
Result Guarded(const char* operation, Result failure, Body&& body) noexcept
{
    try {
        return body();
    } catch (const YException& failure) {
        ReportException(operation, failure);
    } catch (...) {
        ReportSystemException(operation);
    }
    return failure;
}

template<class Body>
void Guarded(const char* operation, Body&& body) noexcept
{
    Guarded(operation, false, [&] {
        body();
        return true;
    });
}
