/*
 * Feeds synthetic tones to a pitch detector and checks the frequency it reports. The tones have
 * harmonics of chosen strength, some louder than the fundamental, which must still win. Settings
 * are made before SetSampleRate, then samples are written and GetPitch answers the latest result,
 * with 0 before any pitch is found.
 */
#include "dsp/pitch_detector.h"

#include <cmath>
#include <gtest/gtest.h>
#include <numbers>

namespace {

// Harmonics with these levels.
std::vector<float> MakeTone(double frequency, int count, const std::vector<double>& levels)
{
    std::vector<float> tone(count);
    for (int i = 0; i < count; ++i) {
        for (size_t k = 0; k < levels.size(); ++k) {
            const double harmonic = static_cast<double>(k + 1);
            const double cycles = frequency * harmonic * i / 44100;
            // The harmonic's number added as a phase keeps the partials from all starting at zero
            // together.
            tone[i] += static_cast<float>(levels[k] * std::sin(2 * std::numbers::pi * cycles + harmonic));
        }
    }
    return tone;
}

} // namespace

TEST(PitchDetector, FindsTheFundamental)
{
    const struct {
        const char* name;
        double frequency;
        std::vector<double> levels;
    } cases[] = {
        {"sine", 440, {0.5}},
        {"low", 65.4, {0.5, 0.3, 0.2, 0.1}},
        {"loud octave", 220, {0.2, 0.5, 0.1, 0.1}},
        {"loud third harmonic", 330, {0.2, 0.2, 0.5, 0.2}},
        {"high", 1760, {0.5, 0.1}},
    };
    for (const auto& [name, frequency, levels] : cases) {
        YPitchDetectorFFT detector;
        detector.SetSampleRate(44100);
        const std::vector<float> tone = MakeTone(frequency, 20000, levels);
        for (int done = 0; done < 20000; done += 500)
            detector.Write(tone.data() + done, 500);
        // 0.2 percent is 0.88 Hz at 440 Hz.
        EXPECT_NEAR(detector.GetPitch(), frequency, frequency * 0.002) << name;
    }
}

TEST(PitchDetector, HearsNoPitchInRumble)
{
    YPitchDetectorFFT detector;
    detector.lowestPitch = 20;
    detector.SetSampleRate(44100);
    detector.Write(MakeTone(30, 20000, {0.3, 0, 0.5}).data(), 20000);
    // The tone has 30 Hz and, louder, 90 Hz. The lower one is above lowestPitch, yet it must not
    // be reported.
    EXPECT_NEAR(detector.GetPitch(), 90, 0.2);
}

TEST(PitchDetector, WaitsUntilAPitchStays)
{
    YPitchDetectorFFT detector;
    detector.confirmationTime = 0.1;
    detector.SetSampleRate(44100);
    const std::vector<float> tone = MakeTone(440, 20000, {0.5});
    // The first frame has no phases before it to measure the frequency with, but it is near enough.
    detector.Write(tone.data(), 4096 + 2048);
    // These 6144 samples last 0.139 seconds, longer than the confirmation time, yet no pitch is
    // out: the wait does not start at the first sample.
    EXPECT_EQ(detector.GetPitch(), 0);
    detector.Write(tone.data() + 4096 + 2048, 2048);
    EXPECT_NEAR(detector.GetPitch(), 440, 1);

    // The temporary vector lives until Write returns, so its data can be passed on directly.
    detector.Write(std::vector<float>(20000).data(), 20000);
    EXPECT_NEAR(detector.GetPitch(), 440, 20) << "silence has no pitch of its own";
}
