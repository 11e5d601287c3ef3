#include "plugin/agc_processor.h"

#include <cmath>
#include <gtest/gtest.h>

namespace {

struct GainMatching : testing::Test {
    static constexpr int Block = 512;

    GainMatching()
    {
        agc.Start(48000, Block, 0.4);
    }
    // A block of a sine whose output has so many times its level. Answers the gain.
    double Play(float level)
    {
        float input[Block];
        float output[Block];
        for (int i = 0; i < Block; ++i) {
            input[i] = std::sin(static_cast<float>(position++ % 48) * 0.1308997f);
            output[i] = level * input[i];
        }
        const float* inputs[] = {input};
        float* outputs[] = {output};
        agc.MeasureInput(inputs, Block, 1);
        agc.ProcessOutput(outputs, Block, 1);
        return agc.GetGain();
    }

    YAGCProcessor agc;
    int position = 0;
};

} // namespace

TEST_F(GainMatching, HoldsBackForTwoSeconds)
{
    EXPECT_EQ(agc.GetGain(), 1);
    for (int i = 1; i <= 188; ++i)
        ASSERT_LE(Play(0.5f), 1) << i;
    EXPECT_NEAR(Play(0.5f), 2, 1e-3);
    for (int i = 0; i < 50; ++i)
        Play(4);
    EXPECT_NEAR(agc.GetGain(), 0.25, 1e-3);

    Play(NAN);
    for (int i = 0; i < 50; ++i)
        Play(4);
    EXPECT_NEAR(agc.GetGain(), 0.25, 1e-3);

    agc.Stop();
    EXPECT_TRUE(agc.IsActive()) << "a block glides back";
    Play(4);
    EXPECT_EQ(agc.GetGain(), 1);
    EXPECT_FALSE(agc.IsActive());
}

TEST_F(GainMatching, LeavesSilenceAlone)
{
    EXPECT_EQ(Play(0), 1);
}
