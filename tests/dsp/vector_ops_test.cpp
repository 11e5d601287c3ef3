#include "dsp/vector_ops.h"

#include <gtest/gtest.h>
#include <vector>

TEST(VectorOps, SumAndPeakCountEverySample)
{
    EXPECT_EQ(SumVector(nullptr, 0), 0);
    EXPECT_EQ(MaxAbsValue(nullptr, 0), 0);
    for (const int count : {1, 3, 16, 17, 47})
        for (int place = 0; place < count; ++place) {
            std::vector<float> values(count, 0.5f);
            values[place] = -7;
            EXPECT_EQ(MaxAbsValue(values.data(), count), 7);
            EXPECT_EQ(SumVector(values.data(), count), 0.5f * static_cast<float>(count - 1) - 7);
        }
}

TEST(VectorOps, MixBalanceMovesOneSideIntoTheOther)
{
    const struct {
        float balance, left, right;
    } cases[] = {{0, 2, 6}, {1, 0, 8}, {-1, 8, 0}, {0.5f, 1, 7}, {-0.5f, 5, 3}};
    for (const auto& [balance, expectedLeft, expectedRight] : cases) {
        float left = 1;
        float right = 3;
        MixBalance(&left, &right, &left, &right, 1, 2, balance);
        EXPECT_EQ(left, expectedLeft) << balance;
        EXPECT_EQ(right, expectedRight) << balance;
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
