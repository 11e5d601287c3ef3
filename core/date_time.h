#pragma once

#include "core/string.h"

#include <cstdint>

struct YDate {
    // From 0.
    int DayOfYear() const;
    // 2013-07-05
    YString DateText() const;

    int16_t year = 1980;
    int8_t month = 1;
    int8_t day = 1;
};

// A moment of the calendar, without a time zone.
struct YDateTime : YDate {
    static YDateTime Now();
    static YDateTime NowUTC();

    // Since the first day of year 1.
    int64_t ToSeconds() const;
    int64_t ToMicroseconds() const { return ToSeconds() * 1000000 + microseconds; }
    // 09:04:03
    YString TimeText(bool withFraction) const;
    // 2013-07-05 09:04:03
    YString ToString() const;

    int8_t hour = 0;
    int8_t minute = 0;
    int8_t second = 0;
    int32_t microseconds = 0;
};

// Reads what ToString writes. Throws "Invalid datetime format." only for a text without a space; other faults leave
// fields as they are by default.
YDateTime ParseDateTime(const YString& text);
// "2 hours, 5 min": the two largest units.
YString DurationText(int64_t seconds);
