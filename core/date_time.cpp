#include "core/date_time.h"

#include "core/exception.h"
#include "core/format.h"
#include "core/scan.h"
#include "platform/clock.h"

#include <algorithm>

namespace {

constexpr YString TimeTemplate = "{0:02}:{1:02}:{2:02}";
constexpr YString TimeWithFractionTemplate = "{0:02}:{1:02}:{2:02}.{3}";
constexpr YString DateTemplate = "{0:04}-{1:02}-{2:02}";

bool IsLeapYear(int year)
{
    return year > 0 && year % 4 == 0 && (year % 100 != 0 || year % 400 == 0);
}

YDateTime FromCalendar(const platform::CalendarTime& time)
{
    YDateTime result;
    result.year = static_cast<int16_t>(time.year);
    result.month = static_cast<int8_t>(time.month);
    result.day = static_cast<int8_t>(time.day);
    result.hour = static_cast<int8_t>(time.hour);
    result.minute = static_cast<int8_t>(time.minute);
    result.second = static_cast<int8_t>(time.second);
    result.microseconds = time.millisecond * 1000;
    return result;
}

} // namespace

int YDate::DayOfYear() const
{
    static constexpr int DaysBefore[] = {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334};
    const int index = std::clamp<int>(month, 1, 12) - 1;
    return DaysBefore[index] + (index >= 2 && IsLeapYear(year)) + day - 1;
}

YString YDate::DateText() const
{
    return Format(DateTemplate, year, month, day);
}

YDateTime YDateTime::Now()
{
    return FromCalendar(platform::GetLocalTime());
}

YDateTime YDateTime::NowUTC()
{
    return FromCalendar(platform::GetUniversalTime());
}

int64_t YDateTime::ToSeconds() const
{
    const int64_t years = year - 1;
    const int64_t days = 365 * years + years / 4 - years / 100 + years / 400 + DayOfYear();
    return days * 86400 + hour * 3600 + minute * 60 + second;
}

YString YDateTime::TimeText(bool withFraction) const
{
    return Format(withFraction ? TimeWithFractionTemplate : TimeTemplate, hour, minute, second, microseconds);
}

YString YDateTime::ToString() const
{
    return DateText() + " " + TimeText(false);
}

YDateTime ParseDateTime(const YString& text)
{
    YString trimmed = text;
    trimmed.Trim();
    const int space = trimmed.Find(' ');
    if (space < 0)
        throw YException("Invalid datetime format.");
    YDateTime result;
    YTextScanPtr(DateTemplate, trimmed.Mid(0, space))
        .ReadInteger(result.year)
        .ReadInteger(result.month)
        .ReadInteger(result.day);
    YTextScanPtr(TimeWithFractionTemplate, trimmed.Mid(space + 1))
        .ReadInteger(result.hour)
        .ReadInteger(result.minute)
        .ReadInteger(result.second)
        .ReadInteger(result.microseconds);
    return result;
}

YString DurationText(int64_t seconds)
{
    const int64_t days = seconds / 86400;
    const int64_t hours = seconds / 3600 % 24;
    const int64_t minutes = seconds / 60 % 60;
    if (days > 0)
        return Format(Translate("{0} days, {1} hours"), days, hours);
    if (hours > 0)
        return Format(Translate("{0} hours, {1} min"), hours, minutes);
    return Format(Translate("{0} min, {1} sec"), minutes, seconds % 60);
}
