/*
 * Reads the system's clocks: a steady count of milliseconds for measuring spans, and the wall time
 * split into calendar fields.
 */
#include "platform/clock.h"

#include <ctime>

namespace platform {

uint32_t GetMilliseconds()
{
    timespec now{};
    clock_gettime(CLOCK_MONOTONIC, &now);
    // Only the low 32 bits stay, so spans need unsigned subtraction: 5 - 4294967290 gives 11.
    return static_cast<uint32_t>(now.tv_sec * 1000 + now.tv_nsec / 1000000);
}

namespace {

CalendarTime GetTime(tm* (*toCalendar)(const time_t*, tm*))
{
    timespec now{};
    clock_gettime(CLOCK_REALTIME, &now);
    tm parts{};
    toCalendar(&now.tv_sec, &parts);
    return {parts.tm_year + 1900,
            parts.tm_mon + 1,
            parts.tm_mday,
            parts.tm_hour,
            parts.tm_min,
            parts.tm_sec,
            static_cast<int>(now.tv_nsec / 1000000)};
}

} // namespace

CalendarTime GetLocalTime()
{
    return GetTime(localtime_r);
}

CalendarTime GetUniversalTime()
{
    return GetTime(gmtime_r);
}

} // namespace platform
