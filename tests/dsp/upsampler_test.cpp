#include "dsp/upsampler.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>

namespace {

// Up and down again.
std::vector<float> PassThrough(YUpsampler& upsampler, std::vector<float> signal, int block, int late = 0)
{
    const int count = static_cast<int>(signal.size());
    for (int done = 0; done < count; done += block) {
        const int piece = std::min(block, count - done);
        upsampler.Upsample(signal.data() + done, piece);
        std::copy_n(upsampler.GetInput(), piece * upsampler.GetFactor(), upsampler.GetOutput());
        upsampler.Downsample(signal.data() + done, piece, late);
    }
    return signal;
}

} // namespace

TEST(Upsampler, ReturnsAnImpulseAfterItsLatency)
{
    const struct {
        int factor, peak;
        double level;
    } cases[] = {{2, 768, 0.974096}, {3, 512, 0.971177}, {4, 384, 0.968257}, {8, 768, 0.974148}};
    for (const auto& [factor, peak, level] : cases) {
        YUpsampler upsampler;
        upsampler.Configure(44100, factor, true);
        EXPECT_EQ(upsampler.GetLatency() / factor, peak);
        std::vector<float> impulse(2000);
        impulse[0] = 1;
        const std::vector<float> out = PassThrough(upsampler, impulse, 300);
        EXPECT_EQ(std::max_element(out.begin(), out.end()) - out.begin(), peak) << factor;
        EXPECT_NEAR(out[peak], level, 2e-6) << factor;
    }
}

TEST(Upsampler, SoundsTheSameWhateverTheBlocks)
{
    std::vector<float> signal(2000);
    for (size_t i = 0; i < signal.size(); ++i)
        signal[i] = std::sin(0.5f * static_cast<float>(i));
    for (const int late : {0, 1, 3}) {
        YUpsampler upsampler;
        upsampler.Configure(44100, 4, true);
        const std::vector<float> out = PassThrough(upsampler, signal, 2000, late);
        for (const int block : {1, 33, 300}) {
            upsampler.Configure(44100, 4, true);
            EXPECT_EQ(PassThrough(upsampler, signal, block, late), out) << block << ", late by " << late;
        }
    }
}

TEST(Upsampler, GlidesToAnotherDelay)
{
    YUpsampler upsampler;
    upsampler.Configure(48000, 4, false);
    std::vector<float> line(2000);
    for (size_t i = 0; i < line.size(); ++i)
        line[i] = 0.001f * static_cast<float>(i);
    const std::vector<float> first(line.begin(), line.begin() + 1000);
    const std::vector<float> second(line.begin() + 1000, line.end());
    float last = PassThrough(upsampler, first, 16).back();
    for (const float sample : PassThrough(upsampler, second, 16, 3)) {
        ASSERT_NEAR(sample - last, 0.001, 1e-5);
        last = sample;
    }
}

TEST(Upsampler, KeepsTheLevelWithoutLatencyInStandardQuality)
{
    YUpsampler upsampler;
    upsampler.Configure(48000, 4, false);
    EXPECT_EQ(upsampler.GetLatency(), 0);
    EXPECT_NEAR(PassThrough(upsampler, std::vector<float>(3000, 1), 256).back(), 1, 1e-5);

    EXPECT_GT(PassThrough(upsampler, {0, 0, 0, 0}, 4).front(), 0.5);
    upsampler.Configure(48000, 4, false);
    EXPECT_LT(PassThrough(upsampler, {0, 0, 0, 0}, 4).front(), 1e-5);

    PassThrough(upsampler, {NAN, INFINITY}, 2);
    EXPECT_NEAR(PassThrough(upsampler, std::vector<float>(3000, 1), 256).back(), 1, 1e-5);

    upsampler.Configure(48000, 1000, false);
    EXPECT_EQ(upsampler.GetFactor(), 16);
}
