/*
 * Tests YUpsampler by sending signals up and straight down again, so that what remains is the
 * effect of its filters. PassThrough does this in blocks of a chosen size, working on its own copy
 * of the signal. Configure must come first, and calling it again also clears what the filters
 * remember, which the tests use to start afresh.
 */
#include "dsp/upsampler.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>

namespace {

// Up and down again.
std::vector<float> PassThrough(YUpsampler& upsampler, std::vector<float> signal, int block)
{
    const int count = static_cast<int>(signal.size());
    for (int done = 0; done < count; done += block) {
        // The last piece may be shorter: 2000 samples in blocks of 300 end with one of 200.
        const int piece = std::min(block, count - done);
        upsampler.Upsample(signal.data() + done, piece);
        // Stands in for the processing between the two steps. The buffers hold factor times as
        // many samples as the piece.
        std::copy_n(upsampler.GetInput(), piece * upsampler.GetFactor(), upsampler.GetOutput());
        upsampler.Downsample(signal.data() + done, piece);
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
        // Latency counts samples at the raised rate: 768 * 2, 512 * 3 and 384 * 4 are all 1536.
        // Divided by the factor, it is the place of the peak at the original rate.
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
    YUpsampler upsampler;
    upsampler.Configure(44100, 4, true);
    const std::vector<float> out = PassThrough(upsampler, signal, 2000);
    for (const int block : {1, 33, 300}) {
        // Without this the filters would still hold the end of the previous run. The comparison is
        // exact, so splitting the signal may not change even the rounding.
        upsampler.Configure(44100, 4, true);
        EXPECT_EQ(PassThrough(upsampler, signal, block), out) << block;
    }
}

TEST(Upsampler, KeepsTheLevelWithoutLatencyInStandardQuality)
{
    YUpsampler upsampler;
    upsampler.Configure(48000, 4, false);
    EXPECT_EQ(upsampler.GetLatency(), 0);
    // The last sample is read, long after the filters have settled on the constant input.
    EXPECT_NEAR(PassThrough(upsampler, std::vector<float>(3000, 1), 256).back(), 1, 1e-5);

    // Silence straight after the constant signal still gives more than 0.5, because the filters
    // remember it. After Configure the same silence gives nearly 0.
    EXPECT_GT(PassThrough(upsampler, {0, 0, 0, 0}, 4).front(), 0.5);
    upsampler.Configure(48000, 4, false);
    EXPECT_LT(PassThrough(upsampler, {0, 0, 0, 0}, 4).front(), 1e-5);

    // NaN or infinity kept in a filter's memory would spoil every later sample. No Configure
    // follows, so the upsampler has to recover by itself.
    PassThrough(upsampler, {NAN, INFINITY}, 2);
    EXPECT_NEAR(PassThrough(upsampler, std::vector<float>(3000, 1), 256).back(), 1, 1e-5);

    upsampler.Configure(48000, 1000, false);
    EXPECT_EQ(upsampler.GetFactor(), 16);
}
