/*
 * Drives a YLatencyReport by hand and records which latencies it tells the host. Set announces a
 * value, which is told after a rebuild or, if it keeps changing, once it has rested for some of
 * the worker's rounds. The fixture moves its own clock, so the tests need no sleeping.
 */
#include "plugin/latency_report.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace {

struct LatencyReport : testing::Test {
    // One of the worker's rounds, so long after the last one.
    bool Wait(std::chrono::milliseconds time) { return report.UpdateAtRest(now += time); }

    YLatencyReport::Clock::time_point now{1h};
    std::function<void()> onTell = [] {};
    std::vector<int> told;
    // Declared last, since its callback uses told and onTell: they are built before it and outlive
    // it.
    YLatencyReport report{[this] {
        told.push_back(report.Get());
        onTell();
    }};
};

using Told = std::vector<int>;

} // namespace

TEST_F(LatencyReport, ComesOnceForEachRebuild)
{
    EXPECT_TRUE(report.UpdateAfterRebuild(true));
    report.Set(10);
    EXPECT_TRUE(report.UpdateAfterRebuild(true));
    EXPECT_TRUE(report.UpdateAfterRebuild(true));
    EXPECT_FALSE(Wait(1s));
    EXPECT_EQ(told, Told{10});
    report.UpdateLatency(true);
    EXPECT_EQ(told, (Told{10, 10}));
}

TEST_F(LatencyReport, ComesWhenAMovingLatencyRests)
{
    for (int i = 1; i <= 5; ++i) {
        report.Set(i);
        EXPECT_TRUE(report.IsDue());
        EXPECT_TRUE(Wait(100ms));
        EXPECT_FALSE(report.UpdateAfterRebuild(true)) << "it goes on moving";
    }
    // The rounds 100 and 200 ms after the last Set stay silent, and the one at 300 ms tells 5.
    EXPECT_TRUE(Wait(100ms));
    EXPECT_EQ(told, Told{});
    // The host rebuilds for it, and somebody turns the knob again meanwhile.
    onTell = [this] {
        report.Set(6);
        EXPECT_FALSE(report.UpdateAfterRebuild(true));
    };
    EXPECT_TRUE(Wait(100ms));
    EXPECT_EQ(told, Told{5});
    onTell = [] {};
    EXPECT_TRUE(Wait(100ms));
    EXPECT_FALSE(Wait(200ms));
    EXPECT_EQ(told, (Told{5, 6}));
}

TEST_F(LatencyReport, ComesWhenTheHostMayHaveReadAnother)
{
    report.Set(10);
    EXPECT_FALSE(report.UpdateAfterRebuild(false)) << "a lock is held";
    // Being equal to the last told value isn't enough to drop the report, as the host may have
    // read 10 in between.
    report.Set(0); // what it was told last
    EXPECT_TRUE(report.IsDue());
    Wait(100ms);
    Wait(200ms);
    EXPECT_EQ(told, Told{0});
}
