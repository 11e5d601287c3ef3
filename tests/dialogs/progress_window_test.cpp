/*
 * Checks how a progress window adds up nested bars, how its steps let the event loop go on, and
 * how total and remaining time are worded.
 */
#include "dialogs/progress_window.h"
#include "tests/support/styled_window.h"

#include <gmock/gmock.h>

TEST(ProgressWindow, AddsWhatLaterBarsHaveDone)
{
    YProgressWindow window(nullptr, "Working", 0, 10, true, 2);
    window.SetProgress(5);
    window.SetProgress(5, 1);
    // The first bar stands at 5 of 10, and half of its next tenth is done: 0.5 + 0.05.
    EXPECT_NEAR(window.GetFraction(0), 0.55, 1e-9);
    window.SetProgress(1000);
    EXPECT_NEAR(window.GetFraction(0), 1, 1e-9);
}

TEST(ProgressWindow, LetsTheHostGoOnDuringAStep)
{
    using Clock = std::chrono::steady_clock;
    const Clock::time_point start = Clock::now();
    int steps = 0;
    EXPECT_FALSE(platform::EventLoop::Get().Enter([&] {
        YProgressWindow window(nullptr, "Listening", 0, 1);
        while (steps < 2 && window.Step(steps, 2))
            ++steps;
    }));
    EXPECT_EQ(steps, 0);
    while (steps < 2)
        PlainWindow::Turn();
    EXPECT_GE(Clock::now() - start, 2 * std::chrono::milliseconds(YActionProgress::StepTime));
}

TEST(ProgressWindow, TellsHowLongItWillTake)
{
    // 60 / 0.55 is 109 seconds in all, of which 49 remain.
    const std::string text = FormatProgressTimes(60, 0.55).ToStdString();
    EXPECT_THAT(text, testing::HasSubstr("1 min, 49 sec"));
    EXPECT_THAT(text, testing::HasSubstr("0 min, 49 sec"));
}
