/*
 * Plays made-up input and output through the gain matcher, block by block, and checks the gain it
 * settles on or the peak that is left. An output of so many times the input's level should end at
 * the inverse gain. The tests cover how long a rise is held back, how quickly loud sound is turned
 * down, and what pauses, restarts, late output and broken samples do to the gain. The fixture has
 * already started the processor when a test begins.
 */
#include "dsp/vector_ops.h"
#include "plugin/agc_processor.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <vector>

namespace {

struct GainMatching : testing::Test {
    static constexpr int Block = 512;

    GainMatching() { Start(); }
    // Starting again keeps what was learned; tests that want a fresh processor assign an empty one
    // first.
    void Start(int longestBlock = Block, double holdTime = 2) { agc.Start(48000, longestBlock, 0.4, holdTime); }
    // A block of a sine whose output has so many times its level. Answers the gain.
    double Play(float level, float inputLevel = 1, float brokenSample = 0)
    {
        float input[Block];
        float output[Block];
        for (int i = 0; i < Block; ++i) {
            // 48 samples to a turn make 1000 Hz at 48000. The position runs on between blocks,
            // since 512 isn't a multiple of 48 and the sine would jump otherwise.
            input[i] = inputLevel * std::sin(static_cast<float>(position++ % 48) * 0.1308997f);
            output[i] = level * input[i];
        }
        input[0] += brokenSample; // the effect has limited it
        const float* inputs[] = {input};
        float* outputs[] = {output};
        agc.Process(inputs, outputs, Block, 1);
        return agc.GetGain();
    }

    // A block that comes out later and four times as loud. Answers how loud it is heard.
    float PlayLate(float (*getSample)(int), int count = Block)
    {
        constexpr int Late = 240;
        std::vector<float> input(static_cast<size_t>(count));
        std::vector<float> output = input;
        for (size_t i = 0; i < input.size(); ++i, ++position) {
            input[i] = getSample(position);
            // 240 samples are 5 ms. Input and output therefore begin and end at different times,
            // and for a moment one sounds without the other.
            output[i] = 4 * getSample(std::max(position - Late, 0));
        }
        const float* inputs[] = {input.data()};
        float* outputs[] = {output.data()};
        agc.Process(inputs, outputs, count, 1);
        // Process has changed the output in place, so this is the peak after the gain.
        return MaxAbsValue(output.data(), count);
    }

    YAGCProcessor agc;
    int position = 0;
};

} // namespace

TEST_F(GainMatching, HoldsBackForTwoSeconds)
{
    EXPECT_EQ(agc.GetGain(), 1);
    // 188 blocks of 512 samples are 96256, about two seconds. Until then the gain may not rise,
    // though half the level asks for 2.
    for (int i = 1; i <= 188; ++i)
        ASSERT_LE(Play(0.5f), 1) << i;
    for (int i = 0; i < 20; ++i)
        Play(0.5f);
    EXPECT_NEAR(agc.GetGain(), 2, 1e-3);
    for (int i = 0; i < 50; ++i)
        Play(4);
    EXPECT_NEAR(agc.GetGain(), 0.25, 1e-3);

    // Makes the whole output NaN. It must not stick in the measurement, so the gain has to find
    // 0.25 again.
    Play(NAN);
    for (int i = 0; i < 50; ++i)
        Play(4);
    EXPECT_NEAR(agc.GetGain(), 0.25, 1e-3);

    agc.Stop();
    EXPECT_TRUE(agc.IsActive()) << "a block glides back";
    // The gain glides back to 1 while these blocks play, and only then does the processor report
    // that it is idle.
    Play(4);
    Play(4);
    EXPECT_EQ(agc.GetGain(), 1);
    EXPECT_FALSE(agc.IsActive());
}

TEST_F(GainMatching, HoldsBackFromTheFirstSoundOn)
{
    const auto play = [this](double seconds, float inputLevel) {
        for (int i = 0; i < seconds * 48000 / Block; ++i)
            Play(0.5f, inputLevel);
    };
    for (const double holdTime : {0.1, 2.0}) {
        agc = {};
        Start(Block, holdTime);
        play(3, 0);
        // Rounded up to 8 blocks, 85 ms, which is shorter than even the hold of 0.1 seconds. The
        // three silent seconds before would have been enough for both holds.
        play(0.08, 1);
        EXPECT_EQ(agc.GetGain(), 1) << holdTime << ": silence in front of it doesn't count";
        play(holdTime, 0);
        play(0.08, 1);
        EXPECT_NEAR(agc.GetGain(), 2, 0.01) << holdTime << ": pauses do";
    }
}

// An effect turns the phase of what is low, so it comes out a few milliseconds late.
TEST_F(GainMatching, StaysWhileSoundsBeginAndEnd)
{
    const auto getWord = [](int i) { // a second of sound and one of silence
        return i % 96000 < 48000 ? std::sin(static_cast<float>(i % 480) * 0.01308997f) : 0.0f;
    };
    for (const int block : {Block, 8 * Block}) {
        agc = {};
        Start(block);
        // The first second may be as loud as 4, as nothing is known yet. After it each block must
        // stay near 1, also where a word starts or its late end runs into the silence.
        for (int start = position = 0; start < 480000; start += block)
            ASSERT_LT(PlayLate(getWord, block), start < 48000 ? 4.1f : 1.02f) << block << ", " << start;
    }
}

TEST_F(GainMatching, StaysWhenItMeasuresAnew)
{
    // Static, so that getNotes can call it without a capture; a lambda with captures doesn't
    // convert to the function pointer PlayLate takes.
    static const auto getTone = [](int i) { return std::sin(static_cast<float>(i % 1200) * 0.005235988f); }; // 40 Hz
    const auto getNotes = [](int i) { return i % 24000 < 19000 ? getTone(i) : 0; };
    const struct {
        float (*getSample)(int);
        double change;
    } cases[] = {{getTone, 0.25}, {getNotes, 0.35}};
    for (const auto& [getSample, change] : cases) {
        // 250 blocks are 2.7 seconds, past the hold, so the gain has settled.
        for (int i = 0; i < 250; ++i)
            PlayLate(getSample);
        const double usual = agc.GetGain();
        for (int i = 0; i < 1000; ++i) {
            // Starts anew about once a second, as when a host stops and plays again. The first two
            // blocks after it aren't checked.
            if (i % 100 == 0)
                Start();
            PlayLate(getSample);
            if (i % 100 > 1) {
                ASSERT_NEAR(agc.GetGain() / usual, 1, change) << i;
            }
        }
    }
}

TEST_F(GainMatching, StaysInPauses)
{
    static const auto getTone = [](int i) { return std::sin(static_cast<float>(i % 1000) * 0.0062831853f); }; // 48 Hz
    static const auto getSilence = [](int) { return 0.0f; };
    for (int i = 0; i < 251; ++i)
        PlayLate(getTone);
    const double usual = agc.GetGain();
    for (const bool hostStops : {false, true}) {
        if (hostStops)
            Start();
        for (int i = 0; i < 100; ++i)
            PlayLate(getSilence);
        // Sixteen times the level would ask for a gain of 1/16, far from the usual one near 1/4.
        // Noise this faint mustn't pull it there.
        for (int i = 0; i < 100; ++i)
            Play(16, 1e-4f); // faint noise, which the effect raises further than music
        EXPECT_NEAR(agc.GetGain() / usual, 1, 0.15) << hostStops;
    }
}

TEST_F(GainMatching, TurnsTheFirstBeatDownAtOnce)
{
    agc.BeginSound();
    // One block is enough to come below 0.5 on the way to 0.25: turning down doesn't wait for the
    // hold.
    EXPECT_LT(Play(4), 0.5);
}

TEST_F(GainMatching, HardlyHearsABrokenSample)
{
    for (int i = 0; i < 250; ++i)
        Play(1);
    // Just the input gets the huge sample, so the output seems far too quiet. A gain that believed
    // it would shoot up.
    Play(1, 1, 1e6f);
    for (int i = 0; i < 50; ++i)
        ASSERT_LT(Play(1), 1.05) << i;
}

TEST_F(GainMatching, LeavesSilenceAlone)
{
    // Silence gives no ratio to go by, so the gain stays at exactly 1.
    for (int i = 0; i < 250; ++i)
        EXPECT_EQ(Play(4, 0), 1);
    // Five blocks are 53 ms, all the time it has to come down from 1 to 0.25.
    for (int i = 0; i < 5; ++i)
        Play(4);
    EXPECT_NEAR(agc.GetGain(), 0.25, 0.01) << "the first sound isn't too loud for long";
    for (int i = 0; i < 50; ++i)
        Play(4, 0);
    EXPECT_NEAR(agc.GetGain(), 0.25, 0.01) << "somebody asks in a pause";
}
