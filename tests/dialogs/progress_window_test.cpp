#include "dialogs/progress_window.h"
#include "tests/support/styled_window.h"

#include <gmock/gmock.h>

TEST(ProgressWindow, AddsWhatLaterBarsHaveDone)
{
    YProgressWindow window(nullptr, "Working", 0, 10, true, 2);
    window.SetProgress(5);
    window.SetProgress(5, 1);
    EXPECT_NEAR(window.GetFraction(0), 0.55, 1e-9);
    window.SetProgress(1000);
    EXPECT_NEAR(window.GetFraction(0), 1, 1e-9);
}

TEST(ProgressWindow, TellsHowLongItWillTake)
{
    const std::string text = FormatProgressTimes(60, 0.55).ToStdString();
    EXPECT_THAT(text, testing::HasSubstr("1 min, 49 sec"));
    EXPECT_THAT(text, testing::HasSubstr("0 min, 49 sec"));
}
