/*
 * Feeds sound to peak meters and checks the ranges and pixels that their bars show. The fixture
 * keeps its own clock, so that no test has to sleep: Play measures a block and then updates in
 * each tick, while Wait only updates. One test paints a bar meter by itself to find where its
 * color changes. The last one compares partial painting with a full repaint.
 */
#include "tests/support/styled_window.h"
#include "widgets/menu.h"
#include "widgets/peak_meter.h"

#include <cstring>
#include <limits>

namespace {

using namespace std::chrono_literals;

constexpr auto Tick = 50ms;

struct PeakMeter : testing::Test {
    PeakMeter()
    {
        window.ShowModeless(nullptr);
        PlainWindow::Turn();
    }
    // Sends one sample to both channels in each tick. A rest shorter than a tick counts as a whole
    // one.
    void Play(float level, std::chrono::milliseconds time)
    {
        const float* const channels[] = {&level, &level};
        for (; time > 0ms; time -= Tick) {
            meters.MeasureOutput(channels, 2, 1);
            meters.UpdateAll(now += Tick);
        }
    }
    // While the host sends no sound.
    void Wait(std::chrono::milliseconds time)
    {
        for (; time > 0ms; time -= Tick)
            meters.UpdateAll(now += Tick);
    }
    // Range 0 of a bar is the falling level, and range 1 is the held peak.
    double GetLevel() const { return item.GetBar(0).GetRange(0).to; }
    double GetHold() const { return item.GetBar(0).GetRange(1).to; }

    YPeakMeter meters;
    YPeakMeter::Clock::time_point now = YPeakMeter::Clock::now();
    PlainWindow window;
    YPeakMeter::Item& item = meters.AddPeakMeter(window, YPeakMeter::Output, "Out");
};

TEST_F(PeakMeter, FallsSlowlyAndHoldsThePeak)
{
    Play(1, Tick);
    EXPECT_NEAR(GetLevel(), 1, 0.001);
    Play(0, 300ms);
    EXPECT_NEAR(GetLevel(), 0.78, 0.005);
    EXPECT_EQ(GetHold(), 1);
    // Together with the 300 ms before, this makes 1950 ms since the peak. One more tick reaches
    // 2000 ms, where the hold has to end.
    Play(0, 1650ms);
    EXPECT_EQ(GetHold(), 1);
    Play(0, Tick);
    EXPECT_LT(GetHold(), 0.001);
}

TEST_F(PeakMeter, FallsWhenTheHostStopsButNotBetweenLongBlocks)
{
    Play(1, Tick);
    // Without new blocks the level stays for 200 ms, as the next block may just be a long one.
    // After 600 ms it must have fallen.
    Wait(200ms);
    EXPECT_NEAR(GetLevel(), 1, 0.001);
    Wait(400ms);
    EXPECT_LT(GetLevel(), 0.7);
    Wait(10s);
    EXPECT_EQ(GetLevel(), 0) << "not even the lowest lamp";
    EXPECT_EQ(GetHold(), 0);
    Play(0.25F, Tick);
    EXPECT_NEAR(GetLevel(), 0.5, 0.001);
}

TEST_F(PeakMeter, KeepsAPeakAboveFullScaleOnTheTopLamp)
{
    for (const float peak : {1.0F, 1.01F, 2.0F}) {
        Play(peak, Tick);
        Play(0, 500ms);
        EXPECT_EQ(GetHold(), 1) << peak;
        // Outlasts the hold of two seconds, so that no peak is judged by the one before it.
        Wait(5s);
    }
}

TEST(BarMeter, ChangesItsColorBehindTheSplit)
{
    WidgetWindow<YBarMeter> window({20, 200});
    window.widget.AddRange(YBarMeter::Range::With2Colors(0.5));
    // Counts the rows whose pixel in column 10, the middle of the 20, has more than twice as much
    // red as blue. The turn lets the window paint before its picture is read.
    const auto countRed = [&](double from, double to) {
        window.widget.SetRange(0, from, to);
        PlainWindow::Turn();
        const YBitmap& picture = window.GetDescriptor()->picture;
        int count = 0;
        for (int y = 0; y < picture.GetHeight(); ++y)
            count += picture.GetRow(y)[10].red > 2 * picture.GetRow(y)[10].blue ? 1 : 0;
        return count;
    };
    EXPECT_EQ(countRed(0, 0.5), 0);
    EXPECT_EQ(countRed(0.5, 0.5), 0);
    EXPECT_EQ(countRed(0.5, 0.501), 1) << "the same lamp";
    EXPECT_GT(countRed(0, 0.6), 5);
}

TEST_F(PeakMeter, GoesOnAfterDamagedSound)
{
    for (const float damaged : {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity(), 1e30F})
        Play(damaged, Tick);
    // One bad sample must not stay in the meter's state: silence has to bring it down, and 0.25
    // has to read 0.5 again, as it does in an undamaged meter.
    Play(0, 8s);
    EXPECT_LT(GetLevel(), 0.2);
    EXPECT_LT(GetHold(), 0.001);
    Play(0.25F, Tick);
    EXPECT_NEAR(GetLevel(), 0.5, 0.001);
}

TEST_F(PeakMeter, ChoosesChannelsFromAMenu)
{
    EXPECT_TRUE(item.GetBar(1).IsVisible());
    meters.SetChannels(0b1);
    meters.UpdateAll();
    EXPECT_FALSE(item.GetBar(1).IsVisible());
    meters.SetChannels(0b111111);
    meters.SetFirstChannel(4);
    EXPECT_EQ(meters.GetFirstChannel(), 4);
    // Bits 1, 4 and 5 are set. The first channel goes to 1, the lowest of them, although the 4
    // chosen before is still there.
    meters.SetChannels(0b110010);
    EXPECT_EQ(meters.GetFirstChannel(), 1);
    EXPECT_EQ(meters.GetChannelNumber(1), 5);
    const float loud[] = {1};
    const float quiet[] = {0};
    const float* const channels[] = {quiet, loud, quiet};
    meters.MeasureOutput(channels, 3, 1);
    meters.UpdateAll();
    EXPECT_NEAR(GetLevel(), 1, 0.001);
    EXPECT_LT(item.GetBar(1).GetRange(0).to, 0.001);
}

// Only lamps that change are painted again.
TEST_F(PeakMeter, LeavesNoLampBehind)
{
    static_cast<YControl&>(item).SetSize({40, 200});
    unsigned dice = 1;
    for (int i = 0; i < 100; ++i) {
        // The product wraps around as unsigned. Its upper 16 bits give 0 to 65'535, so levels run
        // from 0 to about 1.09 and some lie above full scale. The fixed start repeats the same
        // sequence in each run.
        dice = dice * 1'103'515'245 + 12'345;
        Play(static_cast<float>(dice >> 16) / 60'000, 200ms);
        PlainWindow::Turn();
        const YBitmap shown = window.GetDescriptor()->picture;
        window.Invalidate();
        PlainWindow::Turn();
        const YBitmap& whole = window.GetDescriptor()->picture;
        // Compares the pixels in one go from row 0, which relies on rows that follow each other
        // without gaps.
        const size_t size = sizeof(YColor) * static_cast<size_t>(whole.GetWidth() * whole.GetHeight());
        ASSERT_EQ(std::memcmp(shown.GetRow(0), whole.GetRow(0), size), 0) << i;
    }
}

} // namespace
