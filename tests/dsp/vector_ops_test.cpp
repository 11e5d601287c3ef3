/*
 * Tests the vector functions on small arrays with exactly known results. The inputs are chosen so
 * that the float arithmetic is exact, which allows comparison without a tolerance.
 */
#include "dsp/vector_ops.h"

#include <gtest/gtest.h>
#include <vector>

TEST(VectorOps, PeakCountsEverySample)
{
    EXPECT_EQ(MaxAbsValue(nullptr, 0), 0);
    // Lengths below, at and just above 16, and 47 = 2 * 16 + 15, with the odd value at every
    // place. A loop that takes several samples at once cannot miss one at its start, its end or in
    // the remainder.
    for (const int count : {1, 3, 16, 17, 47}) {
        for (int place = 0; place < count; ++place) {
            std::vector<float> values(count, 0.5f);
            values[place] = -7;
            EXPECT_EQ(MaxAbsValue(values.data(), count), 7);
            values[place] = 8;
            EXPECT_EQ(MaxValue(values.data(), count), 8);
            EXPECT_EQ(SumVector(values.data(), count), 0.5 * (count - 1) + 8);
        }
    }
}

TEST(VectorOps, GainRampStartsAtItsGain)
{
    const float in[] = {1, 1, 2};
    float out[3];
    // The step is added after each sample: gains 0.5, 0.75 and 1 turn 1, 1, 2 into 0.5, 0.75, 2.
    ApplyGainRamp(out, in, 3, 0.5f, 0.25f);
    EXPECT_EQ(out[0], 0.5f);
    EXPECT_EQ(out[1], 0.75f);
    EXPECT_EQ(out[2], 2);
    ApplyGainRamp(out, in, 3, 2, 0);
    EXPECT_EQ(out[2], 4);
}

TEST(VectorOps, BalanceMovesContentAcross)
{
    // The gain is 2 and the inputs are 1 and 3. At balance 0.5 the left keeps half, 0.5 * 2 = 1,
    // and the right gains the other half, (3 + 0.5) * 2 = 7. The sum stays 8 for every balance.
    const struct {
        float balance, left, right;
    } cases[] = {{0, 2, 6}, {1, 0, 8}, {-1, 8, 0}, {0.5f, 1, 7}, {-0.5f, 5, 3}};
    for (const auto& [balance, left, right] : cases) {
        float samples[] = {1, 3};
        // Inputs and outputs are the same samples, so both must be read before either is written.
        MixBalance(samples, samples + 1, samples, samples + 1, 1, 2, balance, 0);
        EXPECT_EQ(samples[0], left) << balance;
        EXPECT_EQ(samples[1], right) << balance;
    }
}
