#include "dsp/vector_ops.h"

#include <gtest/gtest.h>
#include <vector>

TEST(VectorOps, PeakCountsEverySample)
{
    EXPECT_EQ(MaxAbsValue(nullptr, 0), 0);
    for (const int count : {1, 3, 16, 17, 47})
        for (int place = 0; place < count; ++place) {
            std::vector<float> values(count, 0.5f);
            values[place] = -7;
            EXPECT_EQ(MaxAbsValue(values.data(), count), 7);
        }
}

TEST(VectorOps, GainRampStartsAtItsGain)
{
    const float in[] = {1, 1, 2};
    float out[3];
    ApplyGainRamp(out, in, 3, 0.5f, 0.25f);
    EXPECT_EQ(out[0], 0.5f);
    EXPECT_EQ(out[1], 0.75f);
    EXPECT_EQ(out[2], 2);
    ApplyGainRamp(out, in, 3, 2, 0);
    EXPECT_EQ(out[2], 4);
}
