#pragma once

#include <cstdint>

namespace platform {

// Never goes back; starts anew after 49 days.
uint32_t GetMilliseconds();

struct CalendarTime {
    int year;
    int month;
    int day;
    int hour;
    int minute;
    int second;
    int millisecond;
};
CalendarTime GetLocalTime();
CalendarTime GetUniversalTime();

} // namespace platform
