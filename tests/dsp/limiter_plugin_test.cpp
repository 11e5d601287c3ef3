/*
 * Plays constant inputs through the limiter plugin, so that each change in the output comes from
 * the plugin itself. Parameters are set first and take effect through UpdateParameters or
 * SetFormatAndUpdate. After that the next block that holds samples carries the whole transition,
 * as a ramp for plain values and a fade for a new curve.
 */
#include "dsp/limiter_plugin.h"

#include <cmath>
#include <gtest/gtest.h>
#include <vector>

namespace {

using Limiter = YLimiterAudioEffectPlugin;

// Plays a constant input and answers the last channel.
std::vector<float> Play(Limiter& limiter, float input, int count = 256, int channels = 1)
{
    std::vector<float> samples(static_cast<size_t>(count), input);
    std::vector<float> first = samples;
    float* buffers[] = {first.data(), samples.data()};
    // Works in place. With one channel the first buffer is skipped, so the result is in samples
    // either way.
    limiter.Process(channels == 1 ? buffers + 1 : buffers, channels == 1 ? buffers + 1 : buffers, count);
    return samples;
}

void Set(Limiter& limiter, Limiter::Parameter parameter, double value)
{
    limiter.parameters[parameter]->SetValue(value);
    limiter.UpdateParameters();
}

} // namespace

TEST(LimiterPlugin, SaturatesWithItsDefaults)
{
    Limiter limiter;
    limiter.SetFormatAndUpdate(1, 48000);
    // Equal inputs of opposite sign come out at different sizes, which is what even harmonics
    // mean.
    for (const auto& [in, out] : {std::pair{0.5f, 0.545711}, {-0.5f, -0.537132}, {2.0f, 1.0}, {0.0f, 0.0}})
        EXPECT_NEAR(Play(limiter, in)[100], out, 1e-6) << in;
}

TEST(LimiterPlugin, KeepsLoudPeaksUpright)
{
    Limiter limiter;
    limiter.parameters[Limiter::DryWet]->SetValue(1);
    limiter.SetFormatAndUpdate(1, 48000);
    // The wet curve maps 0.5 to sin(pi / 4), that is sin(x * pi / 2). Without a clamp before it,
    // -4 would fold back to sin(-2 * pi) = 0.
    EXPECT_EQ(Play(limiter, -4)[0], -1);
}

TEST(LimiterPlugin, RampsOverOneBlockInEveryChannel)
{
    Limiter limiter;
    limiter.SetFormatAndUpdate(2, 48000);
    const double dry = Play(limiter, 0.5f, 256, 2)[255];
    Set(limiter, Limiter::EvenHarmonics, 0);
    Set(limiter, Limiter::DryWet, 1);
    Set(limiter, Limiter::Ceiling, -6);
    Play(limiter, 0.5f, 0, 2); // uses nothing up
    // The ramp spans the length of whichever block comes, here 300 samples. The second channel is
    // the one looked at, so the first must not use the ramp up.
    const std::vector<float> ramp = Play(limiter, 0.5f, 300, 2);
    // The ceiling of -6 dB is a factor of 10^(-6 / 20) = 0.501, which makes the end 0.354.
    const double end = std::sin(M_PI / 4) * std::pow(10, -0.3);
    EXPECT_NEAR(ramp[0], dry, 1e-6);
    EXPECT_NEAR(ramp[299], end, 0.002);
    for (size_t i = 1; i < ramp.size(); ++i)
        EXPECT_NEAR(ramp[i], ramp[i - 1], 0.002) << i;
    EXPECT_NEAR(Play(limiter, 0.5f, 256, 2)[0], end, 1e-6);
    EXPECT_NEAR(limiter.GetCeilingGain(), std::pow(10, -0.3), 1e-9);
}

TEST(LimiterPlugin, RampsToRandomValues)
{
    Limiter limiter;
    limiter.SetFormatAndUpdate(1, 48000);
    const double before = Play(limiter, 0.5f)[0];
    limiter.Randomize(1);
    // New values are only the end of the ramp, so its first sample is still the old one.
    EXPECT_NEAR(Play(limiter, 0.5f)[0], before, 1e-6);
}

TEST(LimiterPlugin, NeverPassesFullScaleWhileDryWetMoves)
{
    Limiter limiter;
    limiter.parameters[Limiter::DryWet]->SetValue(1);
    limiter.parameters[Limiter::EvenHarmonics]->SetValue(0);
    limiter.SetFormatAndUpdate(1, 48000);
    Play(limiter, 2);
    // Mixing in an unlimited dry signal would give 0.2 * 1 + 0.8 * 2 = 1.8.
    Set(limiter, Limiter::DryWet, 0.2);
    for (const float sample : Play(limiter, 2))
        EXPECT_LE(sample, 1);
}

TEST(LimiterPlugin, FadesToANewCurve)
{
    Limiter limiter;
    limiter.SetFormatAndUpdate(1, 48000);
    const double before = Play(limiter, 0.5f)[0];
    Set(limiter, Limiter::Threshold, 1);
    Set(limiter, Limiter::Mode, 4);
    Set(limiter, Limiter::Mode, 2); // the latest counts
    const std::vector<float> fade = Play(limiter, 0.5f);
    const double after = Play(limiter, 0.5f)[0];
    EXPECT_NEAR(after, 0.5, 1e-6);
    EXPECT_NEAR(fade[0], before, 1e-6);
    // Sample 128 of 256 is half way, so both curves count equally.
    EXPECT_NEAR(fade[128], (before + after) / 2, 2e-3);
    // Nothing new, nothing to fade; and after a new format there is nothing to fade from.
    limiter.UpdateParameters();
    EXPECT_EQ(Play(limiter, 0.5f)[3], static_cast<float>(after));
    Set(limiter, Limiter::Threshold, 0.1);
    limiter.SetFormatAndUpdate(1, 48000);
    const std::vector<float> fresh = Play(limiter, 0.5f);
    EXPECT_EQ(fresh[0], fresh[255]);
}
