/*
 * Checks two ways to change a value without a jump: a line that glides to a new number over one or
 * more blocks, and a fade between an old and a new value.
 */
#include "dsp/fading_value.h"

#include <gtest/gtest.h>

TEST(Glide, TakesOneBlockOrSeveralShortOnes)
{
    for (const int block : {1, 64, 100, 240, 512}) {
        YGlide glide;
        // The first target is taken at once, as there is nothing to glide from.
        EXPECT_EQ(glide.MoveTo(3, block, 48000).start, 3);
        const int length = GetFadeLength(block, 48000);
        EXPECT_GE(length, 240);
        for (int done = 0; done < length; done += block) {
            const YLine line = glide.MoveTo(1, block, 48000);
            EXPECT_NEAR(line.start, 3 - 2.0 * done / length, 1e-9) << block;
            EXPECT_NEAR(line.step, -2.0 / length, 1e-9) << block;
        }
        const YLine end = glide.MoveTo(1, block, 48000);
        EXPECT_EQ(end.start, 1);
        EXPECT_EQ(end.step, 0);
    }
}

TEST(FadingValue, LetsAChangeWaitForTheEndOfAFade)
{
    YFadingValue<int> value;
    value.Set(1);
    EXPECT_TRUE(value.Take(120, 48000).IsFull());
    value.Set(2);
    EXPECT_EQ(value.Take(120, 48000).start, 0);
    // Both arrive during a fade of 240 samples, which is at 120 / 240 = 0.5 in the next block.
    // Only the latest waits for its end, so 3 is never used.
    value.Set(3);
    value.Set(4);
    EXPECT_EQ(value.Take(120, 48000).start, 0.5);
    EXPECT_EQ(value.GetOld(), 1);
    EXPECT_EQ(value.Get(), 2);
    EXPECT_EQ(value.Take(120, 48000).start, 0);
    EXPECT_EQ(value.GetOld(), 2);
    EXPECT_EQ(value.Get(), 4);
}
