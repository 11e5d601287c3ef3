#pragma once

#include "core/string.h"

#include <concepts>
#include <memory>

// The text to show for a text of the program; every message passes through here.
YString Translate(const YString& text, const YString& context = {});

// Fills the numbered places of a template, such as "{+0.2} dB" or "{0:04}-{1:02}", one argument after the other.
class YTextFormatPtr {
public:
    explicit YTextFormatPtr(const YString& text);
    ~YTextFormatPtr();
    YTextFormatPtr(const YTextFormatPtr&) = delete;
    YTextFormatPtr& operator=(const YTextFormatPtr&) = delete;

    YTextFormatPtr& ArgString(const YString& value);
    YTextFormatPtr& ArgCString(const char* value);
    YTextFormatPtr& ArgInt64(int64_t value);
    YTextFormatPtr& ArgUInt64(uint64_t value);
    YTextFormatPtr& ArgDouble(double value);
    YString GetText() const;

private:
    struct Formatter;
    std::unique_ptr<Formatter> formatter_;
};

// Format("{0} of {1}", 3, "five").
template<class... Values>
YString Format(const YString& text, const Values&... values)
{
    YTextFormatPtr format(text);
    [[maybe_unused]] const auto add = [&format]<class T>(const T& value) {
        if constexpr (std::floating_point<T>)
            format.ArgDouble(value);
        else if constexpr (std::unsigned_integral<T>)
            format.ArgUInt64(value);
        else if constexpr (std::integral<T>)
            format.ArgInt64(value);
        else
            format.ArgString(value);
    };
    (add(values), ...);
    return format.GetText();
}
