/*
 * Measures five-second sines of known level and compares the loudness, then measures again with
 * silence added.
 */
#include "hosts/player/loudness.h"

#include <cmath>
#include <gtest/gtest.h>
#include <vector>

TEST(Loudness, MeasuresSines)
{
    // A full-scale sine has a mean square of 0.5, or -3.01 dB; a second equal channel adds those
    // 3.01 dB again.
    const struct {
        double level; // in dB
        int channels;
        double sampleRate;
        double loudness;
    } cases[] = {
        {0, 1, 48000, -3.01}, {-23, 2, 48000, -23},       {-23, 2, 44100, -23},
        {-23, 2, 96000, -23}, {-80, 2, 48000, -INFINITY},
    };
    for (const auto& [level, channels, sampleRate, loudness] : cases) {
        std::vector<float> samples(static_cast<size_t>(5 * sampleRate));
        for (size_t i = 0; i < samples.size(); ++i)
            samples[i] = static_cast<float>(std::pow(10, level / 20) *
                                            std::sin(2 * M_PI * 997 * static_cast<double>(i) / sampleRate));
        const auto measure = [&] {
            // Built on each call, since the resize below may move the samples.
            const float* const both[] = {samples.data(), samples.data()};
            return MeasureLoudness(both, channels, static_cast<int>(samples.size()), sampleRate);
        };
        // The difference of two infinities is not a number, so EXPECT_NEAR can't compare them.
        if (std::isinf(loudness)) {
            EXPECT_EQ(measure(), loudness);
            continue;
        }
        EXPECT_NEAR(measure(), loudness, 0.02) << level << " dB at " << sampleRate;
        // Ten seconds of zeros follow the five of sine. A plain average would fall by 4.8 dB.
        samples.resize(3 * samples.size());
        EXPECT_NEAR(measure(), loudness, 0.2) << "silence doesn't count, only the blocks at its edge";
    }
}
