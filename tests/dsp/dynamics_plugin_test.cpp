/*
 * Plays constants, impulses and tones through a dynamics plugin and checks gain, fades, latency,
 * detector settings, saving and use from two threads. Most tests use Band, which prepares a module
 * at 48000 Hz and plays a mono signal in blocks of 256. Parameters go in through Set, the other
 * settings through ChangeSettings, and the following block shows the effect. Because a change
 * fades in, several tests play one block to get over the fade and measure the next.
 */
#include "dsp/dynamics_plugin.h"
#include "streams/xml_item.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <thread>
#include <vector>

namespace {

using Dynamics = YDynamicsAudioEffectPlugin;

struct Band {
    explicit Band(int channels = 1)
    {
        // The base is in decibels: 10^(-6.7 / 20) = 0.462381, the level to which a constant 1 is
        // turned down in these tests.
        module.thresholdBase = -6.7;
        module.ReserveBlock(256);
        module.SetFormatAndUpdate(channels, 48000);
    }
    // The parameter's new value reaches the processing through UpdateParameters, so a fade starts
    // with the next block played.
    void Set(Dynamics::Parameter parameter, double value)
    {
        module.parameters[parameter]->SetValue(value);
        module.UpdateParameters();
    }
    // In place, in blocks of 256.
    std::vector<float> Play(std::vector<float> samples)
    {
        for (size_t done = 0; done < samples.size(); done += 256) {
            // One buffer pointer, so this works for a band of one channel only; with more channels
            // Process has to be called directly.
            float* buffers[] = {samples.data() + done};
            module.Process(buffers, buffers, static_cast<int>(std::min<size_t>(256, samples.size() - done)));
        }
        return samples;
    }
    std::vector<float> PlayConstant(float value, size_t count = 256) { return Play(std::vector<float>(count, value)); }

    Dynamics module;
};

} // namespace

TEST(DynamicsPlugin, KeepsItsThreshold)
{
    Band band;
    EXPECT_NEAR(band.PlayConstant(1)[200], 0.462381, 1e-6);
    EXPECT_NEAR(band.module.GetGain(0), 0.462381, 1e-6);
    EXPECT_NEAR(band.module.GetLevel(0), 1, 1e-6);
    band.PlayConstant(0, 48000);
    EXPECT_EQ(band.PlayConstant(0.1f)[0], 0.1f);
    EXPECT_EQ(band.module.GetGain(0), 1);

    const YShared<double> factor = 0.5;
    band.module.thresholdFactor = &factor;
    // 6 dB of output gain multiply by 10^(6 / 20) = 10^0.3, about 1.995, and the factor halves the
    // threshold. The block played next takes up the fade, so that the one after it can be measured
    // from its first sample.
    band.Set(Dynamics::OutputGain, 6);
    band.PlayConstant(1);
    EXPECT_NEAR(band.PlayConstant(1)[0], 0.462381 * 0.5 * std::pow(10, 0.3), 1e-6);
}

TEST(DynamicsPlugin, FadesToANewThreshold)
{
    Band band;
    band.PlayConstant(1, 512);
    band.Set(Dynamics::Threshold, 1);
    // One decibel more gives 0.462381 * 1.122018 = 0.518800. The fade is linear over the block, so
    // sample 0 still has the old value and sample 128 of 256 the middle, 0.490591.
    const std::vector<float> fade = band.PlayConstant(1);
    EXPECT_NEAR(fade[0], 0.462381, 1e-6);
    EXPECT_NEAR(fade[128], 0.490591, 1e-6);
    EXPECT_NEAR(band.PlayConstant(1)[0], 0.518800, 1e-6);

    EXPECT_NEAR(band.module.GetCurve().GetGain(0), 0.518800, 1e-6);

    // There and back before a block is played: the fade must start from what was last heard, not
    // from the 0 set in between, so nothing moves.
    band.Set(Dynamics::Threshold, 0);
    band.Set(Dynamics::Threshold, 1);
    for (const float sample : band.PlayConstant(1))
        EXPECT_NEAR(sample, 0.518800, 1e-6);
}

TEST(DynamicsPlugin, FadesItsSaturation)
{
    Band band;
    band.PlayConstant(0.2f);
    band.Set(Dynamics::Saturation, 1);
    const std::vector<float> fade = band.PlayConstant(0.2f);
    // Saturation bends also what lies below the threshold: 0.2 becomes about 0.2905, and halfway
    // through the fade about 0.2453 is heard.
    const double saturated = 0.462381 * std::sin(0.2 / 0.462381 * M_PI / 2);
    EXPECT_EQ(fade[0], 0.2f);
    EXPECT_NEAR(fade[128], (0.2 + saturated) / 2, 1e-6);
    EXPECT_NEAR(band.PlayConstant(0.2f)[0], saturated, 1e-6);
}

TEST(DynamicsPlugin, GoesOnUntilItLooksAhead)
{
    Band band;
    band.PlayConstant(0.1f);
    band.Set(Dynamics::Attack, 0.01);
    // 0.01 s at 48000 Hz. Only 256 samples were played before, fewer than the new delay needs, yet
    // no gap of silence may open while it fills.
    EXPECT_EQ(band.module.GetLatency(), 480);
    for (const float sample : band.PlayConstant(0.1f, 1024))
        EXPECT_NEAR(sample, 0.1, 1e-6);
}

TEST(DynamicsPlugin, LooksAheadInPlaceAndBetweenBuffers)
{
    std::vector<float> impulse(768);
    impulse[0] = 1;
    Band inPlace;
    inPlace.Set(Dynamics::Attack, 0.01);
    const std::vector<float> expected = inPlace.Play(impulse);
    EXPECT_EQ(std::max_element(expected.begin(), expected.end()) - expected.begin(), 480);

    // Separate buffers leave the input intact while in place the output overwrites it, so equal
    // results show that no input is read after it was overwritten.
    Band between;
    between.Set(Dynamics::Attack, 0.01);
    std::vector<float> out(768);
    for (size_t done = 0; done < out.size(); done += 256) {
        const float* inputs[] = {impulse.data() + done};
        float* outputs[] = {out.data() + done};
        between.module.Process(inputs, outputs, 256);
    }
    EXPECT_EQ(out, expected);
}

TEST(DynamicsPlugin, FollowsEveryChannelByItself)
{
    Band band(3);
    std::vector<float> samples[3];
    float* buffers[3];
    for (int i = 0; i < 3; ++i) {
        samples[i].assign(700, i == 0 ? 0.1f : 1.0f);
        buffers[i] = samples[i].data();
    }
    // A single call with 700 samples, more than the 256 that Band reserved. The first channel
    // stays below the threshold and must not be turned down with its louder neighbours.
    band.module.Process(buffers, buffers, 700);
    EXPECT_EQ(samples[0][699], 0.1f);
    EXPECT_NEAR(samples[1][699], 0.462381, 1e-6);
    EXPECT_EQ(samples[1], samples[2]);
}

TEST(DynamicsPlugin, RecoversFromABadSample)
{
    Band band;
    std::vector<float> samples(256, 0.1f);
    samples[7] = NAN;
    band.Play(samples);
    // The block with the NAN may sound as it likes, but nothing of it may stay in the detector or
    // the gain: the next block must be exact from its first sample.
    EXPECT_EQ(band.PlayConstant(0.1f)[0], 0.1f);
}

TEST(DynamicsPlugin, LetsItsDetectorBeHeard)
{
    Band band;
    band.Set(Dynamics::Attack, 0.01);
    // The attack alone would delay the output by 480 samples, so sample 5000 coming out at its own
    // place shows that listening goes around the delay as well as the gain.
    band.module.ChangeSettings([](Dynamics::Settings& settings) { settings.sideChain = settings.listen = true; });
    std::vector<float> sine(9600);
    for (size_t i = 0; i < sine.size(); ++i)
        sine[i] = std::sin(static_cast<float>(i) * 0.1f);
    EXPECT_EQ(band.Play(sine)[5000], sine[5000]); // neither turned down nor delayed

    // Smoothed, a sine is nearly constant.
    band.module.ChangeSettings([](Dynamics::Settings& settings) { settings.smoothing = true; });
    const std::vector<float> smooth = band.Play(sine);
    const auto [lowest, highest] = std::minmax_element(smooth.begin() + 4800, smooth.end());
    EXPECT_GT(*lowest, 0.8);
    EXPECT_LT(*highest, 1);
}

// The tone's own largest step is 0.0065.
TEST(DynamicsPlugin, ListensAndHearsOtherwiseWithoutAClick)
{
    using Settings = Dynamics::Settings;
    // The changes add up, so their order matters: the equalizer's band is first set while the
    // equalizer is off, then switched on, and later changed while it is being listened to.
    void (*const changes[])(Settings&) = {
        [](Settings& settings) { settings.sideChain = true; },
        [](Settings& settings) { settings.hearing = true; },
        [](Settings& settings) { settings.hearing = false; },
        [](Settings& settings) { settings.smoothing = true; },
        [](Settings& settings) { settings.smoothing = false; },
        [](Settings& settings) { settings.equalizer.bands[0] = {.x = 2, .gain = -24}; },
        [](Settings& settings) { settings.equalizer.enabled = true; },
        [](Settings& settings) { settings.listen = true; },
        [](Settings& settings) { settings.equalizer.bands[0].enabled = false; },
        [](Settings& settings) { settings.equalizer.bands[0] = {.x = 2, .gain = 3}; },
        [](Settings& settings) { settings.equalizer.bands[0].gain = -6; },
        [](Settings& settings) { settings.equalizer.enabled = false; },
        [](Settings& settings) { settings.listen = false; },
    };
    Band band;
    band.Set(Dynamics::Threshold, -6);
    band.Set(Dynamics::Release, 0.1);
    std::vector<float> tone(4800);
    // 4800 samples are ten whole periods, so the tone joins itself without a step when played
    // again. The phase of 0.2 puts each change at about 0.476, near the peak, where a dropout
    // would show.
    for (size_t i = 0; i < tone.size(); ++i)
        tone[i] = static_cast<float>(0.5 * std::sin(2 * M_PI * (static_cast<double>(i) / 480 + 0.2)));
    float last = band.Play(tone).back();
    for (const auto& change : changes) {
        band.module.ChangeSettings(change);
        float largest = 0;
        // The last sample is carried over from one change to the next, so the step at the moment
        // of the change counts too.
        for (const float sample : band.Play(tone)) {
            largest = std::max(largest, std::abs(sample - last));
            last = sample;
        }
        EXPECT_LT(largest, 0.01) << &change - changes;
    }
}

TEST(DynamicsPlugin, HearsBassAsQuietlyAsPeopleDo)
{
    Band band;
    band.module.ChangeSettings([](Dynamics::Settings& settings) { settings.hearing = true; });
    std::vector<float> bass(48000);
    for (size_t i = 0; i < bass.size(); ++i)
        bass[i] = std::sin(static_cast<float>(i) * 0.004f); // 30 Hz
    band.Play(bass);
    // At full scale the tone is well above the threshold of 0.462381, so only the weighting by
    // hearing can keep the gain at exactly 1.
    EXPECT_EQ(band.module.GetGain(0), 1);
}

TEST(DynamicsPluginThreads, AreEditedAndSavedWhileTheyPlay)
{
    Band band;
    std::thread player([&] {
        std::vector<float> samples(256, 0.5f);
        float* buffers[] = {samples.data()};
        for (int i = 0; i < 2000; ++i) {
            band.module.UpdateIfChanged();
            band.module.Process(buffers, buffers, 256);
        }
    });
    for (int i = 0; i < 200; ++i) {
        band.module.parameters[i % 3]->SetValue(i % 2);
        band.module.parametersChanged = true;
        band.module.ChangeSettings([&](Dynamics::Settings& settings) {
            settings.attackShape = i % 8;
            // The curve grows by a point each round, so its storage changes while the other thread
            // plays.
            settings.attackCurve.points.Insert(1, settings.attackCurve.points[0]);
        });
        YXMLItem item("band");
        band.module.SaveToXML(item);
        band.module.LoadFromXML(item);
        EXPECT_GT(band.module.GetGain(0), 0);
    }
    // The player uses the band by reference and has to end before the band is destroyed.
    player.join();
}

TEST(DynamicsPlugin, KeepsItsSettings)
{
    Band band;
    band.module.ChangeSettings([](Dynamics::Settings& settings) {
        settings.attackShape = 7;
        settings.releaseShape = 0;
        settings.sideChain = true;
        settings.trueRMS = false;
        settings.attackCurve.points[0].y = 3;
        settings.hearing = true;
        settings.equalizer.bands[2].gain = 5;
    });
    band.Set(Dynamics::Attack, 0.02);
    YXMLItem item("band");
    band.module.SaveToXML(item);

    Dynamics other;
    other.LoadFromXML(item);
    const Dynamics::Settings settings = other.GetSettings();
    EXPECT_EQ(settings.attackShape, 7);
    EXPECT_EQ(settings.releaseShape, 0);
    EXPECT_TRUE(settings.sideChain);
    EXPECT_FALSE(settings.trueRMS);
    EXPECT_EQ(settings.attackCurve.points[0].y, 3);
    EXPECT_TRUE(settings.hearing);
    EXPECT_EQ(settings.equalizer.bands[2].gain, 5);
    EXPECT_EQ(other.GetLatency(), 0); // until it knows a sample rate
    // The attack is kept in seconds, and only the sample rate turns it into samples: 0.02 * 48000
    // = 960.
    other.SetFormatAndUpdate(1, 48000);
    EXPECT_EQ(other.GetLatency(), 960);

    // An item without attributes brings the defaults back, 3 and 1, instead of leaving the 7 and 0
    // loaded before.
    other.LoadFromXML(YXMLItem("band"));
    EXPECT_EQ(other.GetSettings().attackShape, 3);
    EXPECT_EQ(other.GetSettings().releaseShape, 1);
}
