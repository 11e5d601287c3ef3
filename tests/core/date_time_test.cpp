/*
 * Checks date arithmetic, parsing and duration texts against fixed values, and the random
 * generator for repeatable draws.
 */
#include "core/date_time.h"
#include "core/random.h"
#include "tests/support/failure.h"

#include <gtest/gtest.h>

TEST(DateTime, CountsFromTheFirstDay)
{
    // Seconds count from the first day of year 1. The two dates in March test the century rule:
    // 2000 has a February 29, so March 1 is 60 days after New Year, while in 1900 it is 59.
    const struct {
        const char* text;
        int64_t seconds;
    } cases[] = {
        {"0001-01-01 00:00:00", 0},           {"0001-01-02 00:00:00", 86400},
        {"2013-07-05 09:04:03", 63508611843}, {"2000-03-01 00:00:00", 63087465600},
        {"1900-03-01 00:00:00", 59931705600},
    };
    for (const auto& [text, seconds] : cases)
        EXPECT_EQ(ParseDateTime(text).ToSeconds(), seconds) << text;
}

TEST(DateTime, ReadsWhatItWrites)
{
    // Outer blanks are ignored, but a second blank in the middle loses the time, and words give
    // year 0 with month and day raised to 1. Only a missing separator is refused.
    const struct {
        const char* text;
        const char* expected;
    } cases[] = {
        {"  2013-07-05 09:04:03  ", "2013-07-05 09:04:03"},
        {"2013-07-05  09:04:03", "2013-07-05 00:00:00"},
        {"abc def", "0000-01-01 00:00:00"},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(ParseDateTime(text).ToString(), expected);
    EXPECT_EQ(FailureOf([] { ParseDateTime("2013-07-05"); }), "0 Invalid datetime format.");
    YDateTime time = ParseDateTime("2013-07-05 09:04:03");
    time.microseconds = 5000;
    EXPECT_EQ(time.TimeText(true), "09:04:03.5000");
}

TEST(DateTime, KnowsThePresent)
{
    const int64_t unixEpoch = ParseDateTime("1970-01-01 00:00:00").ToSeconds();
    // The clocks are read one after the other, hence the tolerance of 2 seconds.
    EXPECT_NEAR(static_cast<double>(YDateTime::NowUTC().ToSeconds() - unixEpoch),
                static_cast<double>(std::time(nullptr)), 2);
}

TEST(DateTime, TellsDurations)
{
    // Only two units are shown: 90061 is 1 day, 1 hour, 1 minute and 1 second, and the last two
    // are dropped. Below an hour the minutes stay even at 0.
    EXPECT_EQ(DurationText(90061), "1 days, 1 hours");
    EXPECT_EQ(DurationText(86399), "23 hours, 59 min");
    EXPECT_EQ(DurationText(3700), "1 hours, 1 min");
    EXPECT_EQ(DurationText(59), "0 min, 59 sec");
}

TEST(Random, DrawsTheSameAfterTheSameSeed)
{
    // The state is global, so it must be set here for the draws not to depend on earlier tests.
    RandomState = 0;
    for (const int expected : {38, 7719, 21238, 2437})
        EXPECT_EQ(DrawRandom(), expected);
    EXPECT_EQ(SeedFromTime(ParseDateTime("2013-07-05 09:04:03")), 0x87C7CB9AE722D980u);
}
