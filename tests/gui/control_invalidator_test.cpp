/*
 * Checks that a control can be invalidated from another thread without being painted too often,
 * and that the newest forced cursor counts while it lives. The feeder thread only asks for
 * repaints; they are carried out while the main thread turns the message loop, and a control that
 * counts its paints shows how many there were.
 */
#include "gui/control_invalidator.h"
#include "gui/forced_cursor.h"
#include "tests/support/plain_window.h"

#include <atomic>
#include <memory>
#include <thread>

namespace {

class Meter : public YControl {
public:
    using YControl::YControl;
    void Paint(YDrawer&) override { ++paints; }
    int paints = 0;
};

} // namespace

TEST(ControlInvalidatorThreads, RepaintsAtMostEveryFiftyMilliseconds)
{
    using Clock = std::chrono::steady_clock;
    PlainWindow window;
    Meter& meter = window.Add<Meter>("meter");
    meter.SetSize({20, 20});
    window.GetDescriptor()->Open();
    PlainWindow::Turn();
    YControlInvalidator invalidator(&meter);
    meter.paints = 0;

    std::atomic<bool> ends = false;
    std::thread feeder([&] {
        while (!ends) {
            if (invalidator.IsActive())
                invalidator.InvalidateWhole();
        }
    });
    const auto end = Clock::now() + std::chrono::milliseconds(500);
    while (Clock::now() < end) {
        PlainWindow::Turn();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    ends = true;
    feeder.join();
    // Half a second holds 500 / 50 = 10 repaints, and one more may come at the very start, hence
    // 11. At least 2 shows that they go on after the first.
    EXPECT_GE(meter.paints, 2);
    EXPECT_LE(meter.paints, 11);

    // The invalidator outlives its control here and has to notice that.
    window.DeleteChildren();
    YControlInvalidator::ProcessAll();
    EXPECT_FALSE(invalidator.IsActive());
}

TEST(ForcedCursor, TheNewestLivingOneCounts)
{
    EXPECT_EQ(YForcedCursor::GetCurrent(), std::nullopt);
    auto wait = std::make_unique<YForcedCursor>(YStdCursor::Wait);
    // A forced cursor without a value counts like any other: while it is the newest, it covers the
    // wait cursor.
    auto dialog = std::make_unique<YForcedCursor>(std::nullopt);
    EXPECT_EQ(YForcedCursor::GetCurrent(), std::nullopt);
    auto inner = std::make_unique<YForcedCursor>(YStdCursor::Cross);
    // Leaves from the middle, which must not disturb the newer one.
    dialog.reset();
    EXPECT_EQ(YForcedCursor::GetCurrent(), YStdCursor::Cross);
    inner.reset();
    EXPECT_EQ(YForcedCursor::GetCurrent(), YStdCursor::Wait);
    wait.reset();
    EXPECT_EQ(YForcedCursor::GetCurrent(), std::nullopt);
}
