/*
 * Splits an impulse into bands with linear-phase filters and checks that the bands add up to the
 * same impulse, only later. The helper gives each run a state of its own, so runs with different
 * block sizes can be compared exactly. A second test looks at how long the low-pass filters are.
 */
#include "dsp/linear_phase_crossover.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace {

constexpr double splits[] = {79.6214, 316.979, 1261.91, 5023.77};
constexpr int count = 8192;

std::vector<std::vector<float>> SplitImpulse(YLinearPhaseCrossover& crossover, int bands, int block)
{
    YLinearPhaseCrossover::State state;
    state.Reset(1);
    std::vector<float> in(count);
    in[0] = 1;
    std::vector<std::vector<float>> outputs(bands, std::vector<float>(count));
    for (int done = 0; done < count; done += block) {
        std::vector<float*> channels;
        std::vector<float* const*> pointers;
        for (auto& output : outputs)
            channels.push_back(output.data() + done);
        // Begins once channels is complete, because growing it would move the elements these
        // pointers refer to.
        for (float*& channel : channels)
            pointers.push_back(&channel);
        const float* input = in.data() + done;
        crossover.Process(state, &input, pointers.data(), 1, std::min(block, count - done));
    }
    return outputs;
}

} // namespace

TEST(LinearPhaseCrossover, BandsAddUpToADelayedInput)
{
    YLinearPhaseCrossover crossover;
    crossover.Design(5, splits, 48000, false);
    const auto parts = SplitImpulse(crossover, 5, count);
    // A low-pass has 2 * split / rate as its middle tap: 2 * 79.6214 / 48000 = 0.003318. Each band
    // holds the difference between neighbours, and the last holds the rest up to 1.
    const double expected[] = {0.003318, 0.00989, 0.039372, 0.156743, 0.790678};
    for (int band = 0; band < 5; ++band)
        EXPECT_NEAR(parts[band][YLinearPhaseCrossover::Latency], expected[band], 2e-6) << band;
    for (int i = 0; i < count; ++i) {
        float sum = 0;
        for (const auto& part : parts)
            sum += part[i];
        ASSERT_NEAR(sum, i == YLinearPhaseCrossover::Latency, 1e-5) << i;
    }
    EXPECT_EQ(SplitImpulse(crossover, 5, 100), parts);

    YLinearPhaseCrossover copy = crossover;
    // The copy must keep its five bands when the original is designed anew.
    crossover.Design(2, splits, 48000, false);
    EXPECT_EQ(SplitImpulse(copy, 5, 3000), parts);
}

TEST(LinearPhaseCrossover, FixedQMakesHighSplitsShort)
{
    // High splits span about 12.5 periods: 477 / 48000 * 1261.91 = 12.5. The low ones would need
    // more than the 1025 taps there are.
    const int expected[] = {1025, 1025, 477, 119};
    for (int split = 0; split < 4; ++split) {
        const std::vector<float> taps = DesignLowPass(splits[split], 48000, 1024, splits[split]);
        EXPECT_EQ(taps.size(), 1025);
        const auto isTap = [](float tap) { return tap != 0; };
        const auto first = std::find_if(taps.begin(), taps.end(), isTap);
        const auto last = std::find_if(taps.rbegin(), taps.rend(), isTap);
        // The base of a reverse iterator is one past its element, so the difference counts both
        // ends.
        EXPECT_EQ(last.base() - first, expected[split]) << split;
    }
}
