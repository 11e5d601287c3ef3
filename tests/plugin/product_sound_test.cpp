/*
 * Plays generated sound through the plug-in that the Product fixture holds and measures what comes
 * out: its delay, its level, its peaks and how far neighbouring samples lie apart. The tests for
 * clicks play a sine in pieces, change something between two pieces and compare the largest step
 * around the change with the steps of undisturbed sound. A flag and a counter, shared with the
 * replaced operator new, show whether memory is taken while the flag is set. Where a test needs
 * the starting state again, it calls Renew first, then sets the plug-in up and plays.
 */
#include "dsp/adsr.h"
#include "dsp/vector_ops.h"
#include "hosts/player/mix.h"
#include "plugin/configuration.h"
#include "plugin/meters.h"
#include "tests/support/product.h"
#include "values/parameters/envelope_parameters.h"

#include <cstdlib>
#include <functional>
#include <limits>
#include <new>

namespace {

// Per thread, so that what other threads allocate meanwhile doesn't count. Clear it before
// anything that may allocate itself, such as a failing EXPECT with its message.
thread_local bool countsAllocations = false;
// A running total that nothing sets back to 0. Compare it with its earlier value, or expect 0 for
// all that the thread has counted so far.
thread_local int allocations = 0;

} // namespace

#ifndef __SANITIZE_ADDRESS__ // it has its own
// Every allocation of this program comes through here. Inlined, the compiler would take malloc and delete for a
// mismatch.
[[gnu::noinline]] void* operator new(size_t size)
{
    allocations += countsAllocations;
    if (void* block = std::malloc(size))
        return block;
    // operator new must not return null, so a failure has to leave as an exception.
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* block) noexcept
{
    std::free(block);
}
// The compiler may choose this form where it knows the size, so it is replaced together with the
// one above: both have to match the malloc in operator new.
[[gnu::noinline]] void operator delete(void* block, size_t) noexcept
{
    std::free(block);
}
#endif

namespace {

StereoSound MakeMix(int length)
{
    StereoSound mix(length);
    YTestMix(48000).Fill(mix.left.data(), mix.right.data(), length);
    return mix;
}

// The same sine on both sides at 48000 samples per second, starting at phase 0. 1000 Hz gives a
// period of 48 samples.
StereoSound MakeSine(int length, double frequency, double level)
{
    StereoSound sine(length);
    for (int i = 0; i < length; ++i)
        sine.left[static_cast<size_t>(i)] =
            static_cast<float>(level * std::sin(2 * 3.141592653589793 * frequency * i / 48000));
    sine.right = sine.left;
    return sine;
}

double GetLevel(const StereoSound& sound, int start)
{
    double power = 0;
    for (int i = start; i < sound.Length(); ++i)
        power += std::pow(static_cast<double>(sound.left[static_cast<size_t>(i)]), 2);
    return std::sqrt(power / (sound.Length() - start));
}

// The index of the sample farthest from 0, whatever its sign; of equal ones the first.
int FindPeak(const std::vector<float>& samples)
{
    const auto louder = [](float a, float b) { return std::abs(a) < std::abs(b); };
    return static_cast<int>(std::max_element(samples.begin(), samples.end(), louder) - samples.begin());
}

// Finds clicks: a jump in the sound is a far larger step than its own slope. A sine of 100 Hz and
// level 0.5 moves by at most 0.5 * 2 * pi * 100 / 48000 = 0.0065 per sample. The first step
// measured is that from start to start + 1, so a caller who wants the step into a sample has to
// pass the index before it. Only the left side is looked at.
float GetLargestStep(const StereoSound& sound, int start, int end)
{
    float step = 0;
    for (int i = start + 1; i < end; ++i)
        step = std::max(step, std::abs(sound.left[static_cast<size_t>(i)] - sound.left[static_cast<size_t>(i - 1)]));
    return step;
}

} // namespace

// Divides the level with compensation by that without it, so that other gains on the way cancel
// out. 0.362 is about -8.8 dB and 0.433 about -7.3 dB.
TEST_F(Product, CompensatesTheGain)
{
    const StereoSound quiet = MakeSine(24000, 1000, 1e-4);
    const auto measure = [&](double slope, int mode) {
        // The slope runs from -12 to 12: -3 is at 0.375 and 0 at 0.5.
        plugin->SetParameter(Find("Slope"), (slope + 12) / 24);
        Get().SetGainCompensation(mode);
        plugin->InitProcessing();
        // The first quarter of a second is left out, so that only the settled level counts.
        return GetLevel(Play(quiet), 12000);
    };
    EXPECT_NEAR(measure(-3, 1) / measure(-3, 0), 0.362209, 1e-4);
    EXPECT_NEAR(measure(0, 1) / measure(0, 0), 0.432544, 1e-4);
    EXPECT_NEAR(measure(0, 2) / measure(0, 0), 1, 1e-3) << "moves only the thresholds";
}

// The impulse is at sample 0, so the index of the peak in the output is the real delay. It has to
// agree with the latency that the host is told, on both sides and after each change of the setup.
TEST_F(Product, KeepsAllPathsInLine)
{
    const int attack = Find("Band 2 - Advanced - Attack");
    StereoSound impulse(8192);
    impulse.left[0] = impulse.right[0] = 0.01f;
    const auto check = [&](int latency) {
        EXPECT_EQ(plugin->GetLatency(), latency);
        const StereoSound out = Play(impulse);
        // The crossover turns the phase, which can move the peak by a sample.
        EXPECT_NEAR(FindPeak(out.left), latency, 1);
        EXPECT_NEAR(FindPeak(out.right), latency, 1);
    };
    check(0);
    plugin->SetParameter(attack, std::pow(0.099, 0.25)); // 9.9 ms
    // Silence first, so that the changed delay has settled before the impulse arrives. 9.9 ms are
    // 475.2 samples, and 480 is the next multiple of 32.
    Play(StereoSound(4096));
    check(480);
    // A detour through mono must not lose the delay.
    plugin->SetChannelCounts(1, 1);
    plugin->SetChannelCounts(2, 2);
    check(480);
    // Only the left side is processed now, but the right one has to come just as late.
    plugin->SetChannelMode(YAudioPlugin::Left);
    check(480);
    // The host goes on shifting the track by the latency, so the bypassed sound needs the same
    // delay.
    plugin->bypass = true;
    Play(StereoSound(4096));
    check(480);
    plugin->bypass = false;
    plugin->SetChannelMode(YAudioPlugin::LeftRight);
    // Without the attack's 480 samples the latency is that of the crossover alone.
    plugin->SetParameter(attack, 0);
    Get().SetCrossoverKind(YArbenloAudioEffectPlugin::CrossoverKind::LinearPhase);
    check(3072);
    plugin->SetSampleRate(44100);
    plugin->SetUpsamplingFactor(4);
    // 768 is the 3072 from above divided by the factor, as latency counts samples at the host's
    // rate.
    EXPECT_EQ(plugin->GetLatency(), 768 + 384);
    // 1856 is again the next multiple of 32.
    plugin->SetUpsamplingFactor(5); // 1843.2 samples
    check(1856);
    plugin->bypass = true;
    // Starting while bypassed has to set up the delay as well, not only switching to bypass during
    // play.
    plugin->InitProcessing();
    check(1856);
}

// One side is processed and the other passes beside it. As both get the same impulse, equal
// outputs mean that the side passing by gets the same delay and the same turn of phase. Otherwise
// the stereo image would shift.
TEST_F(Product, KeepsBothSidesInPhase)
{
    StereoSound impulse(8192);
    impulse.left[0] = impulse.right[0] = 0.001f;
    plugin->SetParameter(Find("Dry/wet"), 0);
    for (const int mode : {YAudioPlugin::Left, YAudioPlugin::Right}) {
        plugin->SetChannelMode(mode);
        const StereoSound out = Play(impulse);
        // ASSERT stops at the first difference instead of reporting up to 8192 of them.
        for (size_t i = 0; i < out.left.size(); ++i)
            ASSERT_NEAR(out.left[i], out.right[i], 1e-6) << mode << ": " << i;
    }
}

// Saves after each piece and expects exactly the samples of a run without saving, so saving must
// not touch filters, delays or ramps.
TEST_F(Product, SavesUnheard)
{
    const StereoSound mix = MakeMix(24000);
    const StereoSound undisturbed = Play(mix);
    // Both runs have to begin in the same state, or the comparison of exact values would fail for
    // that alone.
    Renew();
    StereoSound out(mix.Length());
    for (int start = 0; start < mix.Length(); start += 256) {
        // The last piece is shorter: 93 * 256 = 23808 leaves 192 samples.
        Play(mix, out, start, std::min(256, mix.Length() - start));
        YSharedBufferPtr state;
        ASSERT_TRUE(plugin->SaveState(state));
    }
    EXPECT_EQ(out.left, undisturbed.left);
    EXPECT_EQ(out.right, undisturbed.right);
}

TEST_F(Product, PlaysAMixInEveryWay)
{
    // Quiet: what the effect changes of it is little.
    StereoSound mix = MakeMix(24000);
    for (auto* samples : {&mix.left, &mix.right})
        std::transform(samples->begin(), samples->end(), samples->begin(), [](float x) { return x * 0.001f; });
    using Kind = YArbenloAudioEffectPlugin::CrossoverKind;
    // Surround is left out: it has its own test with eight channels.
    for (int mode = 0; mode < YAudioPlugin::Surround; ++mode) {
        for (const Kind kind : {Kind::Analog, Kind::LinearPhase, Kind::Hybrid}) {
            for (const int factor : {1, 2}) {
                plugin->SetChannelMode(mode);
                Get().SetCrossoverKind(kind);
                plugin->SetUpsamplingFactor(factor);
                const StereoSound out = Play(mix, 480);
                // This mode turns the right side over, which is undone for the comparison.
                const float side = mode == YAudioPlugin::LeftRightNegative ? -1 : 1;
                double power = 0;
                double outPower = 0;
                double difference = 0;
                // late runs ahead of i by the latency, so that each output sample meets the input
                // sample it came from.
                for (size_t i = 0, late = plugin->GetLatency(); late < out.left.size(); ++i, ++late) {
                    power += std::pow(mix.left[i], 2) + std::pow(mix.right[i], 2);
                    outPower += std::pow(out.left[late], 2) + std::pow(out.right[late], 2);
                    difference +=
                        std::pow(out.left[late] - mix.left[i], 2) + std::pow(side * out.right[late] - mix.right[i], 2);
                }
                const std::string name =
                    std::to_string(mode) + " " + std::to_string(static_cast<int>(kind)) + " x" + std::to_string(factor);
                // The ratio of the levels, allowed between 0.98 and 1.18.
                EXPECT_NEAR(std::sqrt(outPower / power), 1.08, 0.1) << name;
                const bool turnsPhase = kind == Kind::Analog;
                // Sound with its phase turned can differ a lot at the same level: turned over
                // completely, it differs by twice itself. That is why the analog crossover gets
                // the limit 2, while the others have to stay close to the input.
                EXPECT_LT(std::sqrt(difference / power), turnsPhase ? 2 : 0.15) << name;
            }
        }
    }
}

// The sine reaches 0.5 and the ceiling at 0 is -24 dB, or 0.063. Only sound that goes round the
// clipping can come out at 0.5.
TEST_F(Product, ClipsNothingThatPassesBesideIt)
{
    plugin->SetUpsamplingFactor(2);
    plugin->SetParameter(Find("Ceiling"), 0);
    // left and right scale the sine so that it has nothing in the part that the mode processes: 1
    // and -1 leave nothing in the middle, 1 and 1 nothing at the sides.
    const struct {
        int mode;
        float left, right; // of the sound that the mode leaves alone
    } cases[] = {
        {YAudioPlugin::Left, 0, 1},
        {YAudioPlugin::Right, 1, 0},
        {YAudioPlugin::Mid, 1, -1},
        {YAudioPlugin::Side, 1, 1},
    };
    for (const auto& [mode, left, right] : cases) {
        plugin->SetChannelMode(mode);
        StereoSound sine = MakeSine(24000, 1000, 0.5);
        ScaleVectorInPlace(sine.left.data(), sine.Length(), left);
        ScaleVectorInPlace(sine.right.data(), sine.Length(), right);
        const StereoSound out = Play(sine);
        // Looks at a side that carries sound, as the other one can be silent.
        const std::vector<float>& passed = left != 0 ? out.left : out.right;
        EXPECT_NEAR(MaxAbsValue(passed.data() + 12000, 12000), 0.5, 0.01) << mode;
    }
}

// Plays blocks of changing size while parameters, MIDI, bypass and exporting change, and expects
// no allocation at all. The buffers are made before counting starts.
TEST_F(Product, AllocatesNothingWhileItPlays)
{
    const StereoSound mix = MakeMix(48000);
    StereoSound out(mix.Length());
    const auto play = [&](int blocks) {
        // Before counting: preparing may take memory, playing may not.
        plugin->InitProcessing();
        countsAllocations = true;
        uint32_t random = 1;
        for (int block = 0; block < blocks; ++block) {
            // A simple generator with a fixed start, so that a failure can be repeated; the
            // product wraps at 32 bits. The first value is 2745024, whose upper half gives a block
            // of 41 samples. Sizes lie between 0 and 4999.
            random = random * 214013 + 2531011;
            const int count = static_cast<int>(random >> 16) % 5000;
            // All 312 parameters, as counted in product_test.cpp. From block to block each goes up
            // by 0.1 from 0 to 1 and then falls back to 0, so both small moves and a full jump
            // occur.
            for (int i = 0; i < 312; ++i)
                plugin->SetParameter(i, ((block + i) % 11) / 10.0);
            // Note on, controller 1, pitch bend, note off and program change.
            const uint8_t events[][3] = {{0x90, 60, 100}, {0xB0, 1, 64}, {0xE0, 0, 80}, {0x80, 60, 0}, {0xC0, 0, 0}};
            for (const auto& event : events)
                plugin->ProcessMIDIEvent(0, event);
            // The periods 7 and 5 share no factor, so bypass and exporting also meet, for the
            // first time in block 17.
            plugin->bypass = block % 7 == 3;
            plugin->SetExporting(block % 5 == 2);
            Play(mix, out, 0, count);
        }
        countsAllocations = false;
        // The total and not only this run's share, so an allocation in the first run makes the
        // second check fail too.
        return allocations;
    };
    // Ties MIDI controllers and note controllers to the two gains, so that the events above have
    // parameters to move.
    ASSERT_TRUE(Load(R"(<settings ControllersEnabled="1" NoteControllersEnabled="1">
        <Controllers><Controller0 Enabled="1" ParameterName="Input gain"/></Controllers>
        <NoteControllers><NoteController0 Enabled="1" ParameterName="Output gain"/></NoteControllers></settings>)"));
    EXPECT_EQ(play(1000), 0);
    // Changed between the runs, while nothing is counted.
    Get().SetCrossoverKind(YArbenloAudioEffectPlugin::CrossoverKind::LinearPhase);
    plugin->SetUpsamplingFactor(2);
    plugin->SetAGC(true);
    EXPECT_EQ(play(100), 0);
}

// Moves each parameter of an envelope with built-in and with custom shapes. Shapes and envelope
// are built beforehand, so that only moving them is measured.
TEST(EnvelopeParameters, MoveStagesWithoutAllocating)
{
    YParameterModule module;
    YADSR stages;
    stages.attackShape.AddEndPoints(0, 1);
    stages.releaseShape.AddEndPoints(1, 0);
    ParameterADSRT<YADSR> parameters(stages, nullptr, module, "Envelope");
    for (const bool customShapes : {false, true}) {
        stages.customShapes = customShapes;
        stages.BuildEnvelope();
        // The counter may already hold something from other tests in this thread.
        const int before = allocations;
        countsAllocations = true;
        for (int i = 0; i < parameters.count; ++i)
            parameters.SetParameter(i, 0.5, false);
        countsAllocations = false;
        EXPECT_EQ(allocations, before) << customShapes;
    }
}

// Throws each parameter from one end of its range to the other in the middle of a sine, in both
// directions. The largest step from there on may be little more than the sound's own.
TEST_F(Product, MovesParametersWithoutClicks)
{
    const StereoSound sine = MakeSine(48000, 100, 0.5);
    const int change = 4096; // a multiple of the block, before the longest delays are full
    const auto check = [&](int index, int factor, int block) {
        // Only continuous parameters are expected to glide.
        if (plugin->GetParameterType(index) != YAutomationAdapter::Continuous)
            return;
        const std::string name =
            plugin->GetParameterID(index).ToStdString() + " x" + std::to_string(factor) + ' ' + std::to_string(block);
        for (const double end : {0.0, 1.0}) {
            Renew();
            plugin->SetUpsamplingFactor(factor);
            plugin->SetParameter(index, end);
            StereoSound out(sine.Length());
            for (int start = 0; start < sine.Length(); start += block) {
                // Between two pieces, as a host would do it.
                if (start == change)
                    plugin->SetParameter(index, 1 - end);
                Play(sine, out, start, std::min(block, sine.Length() - start));
            }
            // The parameter may change how loud the sound is and so how steep. The limit therefore
            // follows the steeper of two settled stretches, one before the change and one at the
            // end.
            const float allowed =
                1.5f * std::max(GetLargestStep(out, change / 2, change), GetLargestStep(out, 38400, 48000));
            // Begins one sample early, so that the step into the first changed sample counts.
            EXPECT_LE(GetLargestStep(out, change - 1, 38400), allowed) << name << " from " << end;
        }
    };
    for (const int block : {16, 256}) {
        // The parameters before the MIDI controllers, which begin at 54.
        for (int index = 0; index < 54; ++index)
            check(index, 1, block);
        // Upsampled, only those that come before the bands'.
        for (int index = 0; index < 8; ++index)
            check(index, 2, block);
    }
}

// As typed or automated, with the latency that comes with it.
TEST_F(Product, StartsToLookAheadWithoutAClickOrAHole)
{
    const StereoSound sine = MakeSine(72000, 440, 0.112);
    for (const double lookAhead : {0.25, 1.0}) {
        for (const int block : {1, 16, 512}) {
            Renew();
            plugin->SetParameter(Find("Band 3 - Advanced - Look-ahead"), lookAhead);
            StereoSound out(sine.Length());
            for (int start = 0; start < sine.Length(); start += block) {
                // 8192 and 32768 are multiples of all three block sizes, so start meets them
                // exactly.
                if (start == 8192)
                    plugin->SetParameter(Find("Band 3 - Advanced - Attack"), std::pow(0.2, 0.25)); // 20 ms
                if (start == 32768)
                    plugin->SetParameter(Find("Band 3 - Advanced - Attack"), 1); // 100 ms
                Play(sine, out, start, std::min(block, sine.Length() - start));
            }
            const auto message = [=] { return testing::Message() << lookAhead << ' ' << block; };
            // The stretch before the first change is the measure.
            EXPECT_LE(GetLargestStep(out, 4096, out.Length()), 1.5f * GetLargestStep(out, 4096, 8192)) << message();
            // 480 samples are 4.4 periods of 440 Hz, so the tone reaches its peak in each window.
            // A low peak means a hole, which the steps alone wouldn't show.
            for (int start = 4096; start + 480 < out.Length(); start += 480)
                EXPECT_GT(MaxAbsValue(out.left.data() + start, 480), 0.03f) << message() << ' ' << start;
        }
    }
}

// The bands' delay grows with it, and a tone isn't heard beside its own later copy.
TEST_F(Product, TonesGoOnWhileAnAttackGrows)
{
    const int attack = Find("Band 4 - Advanced - Attack");
    // From 5.05 to 5.3 ms are 12 samples. At 1500 Hz 16 samples are half a period, at which two
    // equal copies would cancel.
    plugin->SetParameter(attack, std::pow(0.0505, 0.25)); // 5.05 ms
    StereoSound tone = MakeSine(48000, 1500, 0.05);
    for (int start = 0; start < tone.Length(); start += 240) {
        if (start == 9600)
            plugin->SetParameter(attack, std::pow(0.053, 0.25));
        // Input and output are the same buffer here.
        Play(tone, tone, start, 240);
    }
    // A period has 32 samples, so 8 are a quarter of it. A sine and its copy a quarter period
    // earlier are like sine and cosine: the root of their squares' sum is the amplitude at any
    // moment, even where the tone crosses 0.
    const auto getLevel = [&](int i) { return std::hypot(tone.left[i], tone.left[i - 8]); };
    for (int i = 9600; i < tone.Length(); ++i)
        ASSERT_GT(getLevel(i), 0.9f * getLevel(9500)) << i;
}

TEST_F(Product, SwitchesBypassWithoutClicks)
{
    const StereoSound sine = MakeSine(288000, 100, 0.5);
    // Setups with different delays and gains between the processed and the bypassed sound. Each is
    // prepared on a renewed plug-in.
    const struct {
        const char* name;
        std::function<void()> prepare;
    } cases[] = {
        {"analog", [] {}},
        {"linear phase", [&] { Get().SetCrossoverKind(YArbenloAudioEffectPlugin::CrossoverKind::LinearPhase); }},
        {"upsampled in standard quality",
         [&] {
             plugin->SetHighQualityUpsampling(false);
             plugin->SetUpsamplingFactor(4);
         }},
        {"gain matching with a long look-ahead",
         [&] {
             plugin->SetParameter(Find("Band 3 - Advanced - Attack"), 1);
             plugin->SetParameter(Find("Band 3 - Advanced - Look-ahead"), 1);
             plugin->SetAGC(true);
         }},
    };
    for (const auto& [name, prepare] : cases) {
        Renew();
        prepare();
        StereoSound out(sine.Length());
        for (int start = 0; start < sine.Length(); start += 64) {
            plugin->bypass = start / 64 % 750 >= 375; // half a second each
            Play(sine, out, start, std::min(64, sine.Length() - start));
        }
        // Measured on the input, so the output may not be much steeper than the sine itself: about
        // 1.5 * 0.0065.
        const float allowed = 1.5f * GetLargestStep(sine, 0, 4800);
        // The first switch is at 24000, so the range begins shortly before it and leaves out the
        // start.
        EXPECT_LE(GetLargestStep(out, 22000, sine.Length()), allowed) << name;
    }
}

TEST_F(Product, SwitchesItsMasterWithoutClicks)
{
    const StereoSound sine = MakeSine(48000, 100, 0.5);
    plugin->SetParameter(0, 1); // far above the ceiling without the master
    plugin->SetParameter(1, 0.75);
    const struct {
        int factor;
        bool highQuality;
        int block;
        int nextBlock; // they take turns
    } cases[] = {{1, true, 256, 256}, {2, true, 256, 256}, {2, false, 16, 16}, {2, true, 16, 1000}};
    // No Renew between the cases: each one also takes over what the one before left.
    for (const auto& [factor, highQuality, block, nextBlock] : cases) {
        plugin->SetHighQualityUpsampling(highQuality);
        plugin->SetUpsamplingFactor(factor);
        StereoSound out(sine.Length());
        // Alternates between the two sizes: with 16 and 1000, 1016 - 16 gives 1000 and 1016 - 1000
        // gives 16 again.
        for (int start = 0, count = block; start < sine.Length(); start += count, count = block + nextBlock - count) {
            // Changes about every 25 * 256 = 6400 samples, beginning with the master off.
            Get().masterEnabled = start / 256 % 50 >= 25;
            Play(sine, out, start, std::min(count, sine.Length() - start));
        }
        EXPECT_LE(GetLargestStep(out, 6000, 48000), 1.5f * GetLargestStep(out, 45000, 48000)) << factor << block;
        // The master is still off in these first 6000 samples. If the sound weren't loud here, the
        // check for steps would prove little.
        EXPECT_GT(MaxAbsValue(out.left.data(), 6000), 2) << "nothing else holds the sound down: " << factor << block;
    }
}

TEST_F(Product, StaysBelowACeilingLoweredInABreak)
{
    const StereoSound mix = MakeMix(24000);
    plugin->SetParameter(1, 1); // up to the ceiling
    plugin->SetHighQualityUpsampling(false);
    plugin->SetUpsamplingFactor(2);
    // Plays the whole mix and returns the left side's peak from start on.
    const auto measure = [&](int start) {
        const StereoSound out = Play(mix, 4096);
        return MaxAbsValue(out.left.data() + start, out.Length() - start);
    };
    // Fills the plug-in with sound at the old, higher ceiling, which must not come out after the
    // new one is set.
    measure(0);
    plugin->SetParameter(Find("Ceiling"), 0.5);
    plugin->InitProcessing();
    // The ceiling at 0.5 is -12 dB, or 0.2512, and holds from the very first sample.
    EXPECT_LE(measure(0), 0.2512f) << "rebuild";

    plugin->bypass = true;
    measure(0);
    plugin->SetParameter(Find("Ceiling"), 0);
    plugin->bypass = false;
    // The ceiling is now -24 dB, or 0.0631. The first 1500 samples are left out, because bypassed
    // sound may still be fading there.
    EXPECT_LE(measure(1500), 0.0631f) << "bypass";
}

TEST_F(Product, StaysBelowACeilingThatGoesDown)
{
    const StereoSound mix = MakeMix(24000);
    StereoSound out(mix.Length());
    plugin->SetParameter(1, 1); // up to the ceiling
    plugin->SetHighQualityUpsampling(false);
    plugin->SetUpsamplingFactor(2);
    for (int start = 0; start < mix.Length(); start += 240) {
        // In dB, from 0 down to nearly -24 in half a second, by 0.24 for each piece.
        const double ceiling = -24.0 * start / mix.Length();
        plugin->SetParameter(Find("Ceiling"), 1 + ceiling / 24);
        Play(mix, out, start, 240);
        // The output may lag by 1 dB, the ceiling of about four pieces earlier.
        const double shortlyBefore = std::pow(10, (ceiling + 1) / 20);
        ASSERT_LE(MaxAbsValue(out.left.data() + start, 240), shortlyBefore) << ceiling;
    }
}

// Saves the master's settings with the ceiling at either end, then loads them in turn during play.
TEST_F(Product, LoadsMasterSettingsWithoutClicks)
{
    const StereoSound sine = MakeSine(48000, 100, 0.5);
    YXMLItem settings[2];
    for (const int ceiling : {0, 1}) {
        plugin->SetParameter(Find("Ceiling"), ceiling);
        Get().GetMasterHost().GetEffect().SaveToXML(settings[ceiling]);
    }
    StereoSound out(sine.Length());
    for (int start = 0; start < sine.Length(); start += 256) {
        // Every 6400 samples, beginning with the low ceiling.
        if (start / 256 % 25 == 0) {
            EXPECT_TRUE(Get().LoadMasterSettings(settings[start / 256 / 25 % 2]));
        }
        Play(sine, out, start, std::min(256, sine.Length() - start));
    }
    EXPECT_LE(GetLargestStep(out, 6000, 48000), 1.5f * GetLargestStep(sine, 0, 4800));
}

// Changes bands directly in the middle of a tone, then checks both that the level went where it
// should and that the way there had no click.
TEST_F(Product, MovesItsBandsWithoutClicks)
{
    using Plugin = YArbenloAudioEffectPlugin;
    const StereoSound sine = MakeSine(48000, 630, 0.1); // in the middle of the third band
    const struct {
        const char* name;
        void (*change)(Plugin&);
        double left; // the level afterwards, as a part of that before
        double right;
    } cases[] = {
        {"limit", [](Plugin& plugin) { plugin.bandLimits[1].SetValue(3.05); }, 0.5, 0.5},
        {"limit into another one", [](Plugin& plugin) { plugin.bandLimits[0].SetValue(3); }, 0.5, 0.5},
        {"gain", [](Plugin& plugin) { plugin.bandValues[2].gain.SetValue(-6); }, 0.5, 0.5},
        {"panorama", [](Plugin& plugin) { plugin.bandValues[2].panorama.SetValue(0.5); }, 0.5, 1.5},
        {"mute", [](Plugin& plugin) { plugin.bandValues[2].isMuted = true; }, 0, 0},
        {"solo", [](Plugin& plugin) { plugin.bandValues[2].isSolo = true; }, 1, 1},
        {"solo of another one", [](Plugin& plugin) { plugin.bandValues[4].isSolo = true; }, 0, 0},
        {"bypass", [](Plugin& plugin) { plugin.bandValues[2].isBypassed = true; }, 0.5, 0.5},
    };
    for (const int factor : {1, 4}) {
        for (const int block : {16, 512}) {
            for (const auto& [name, change, left, right] : cases) {
                Renew();
                plugin->SetUpsamplingFactor(factor);
                plugin->SetParameter(Find("Band 3 - Output gain"), 0.625); // 6 dB, the others have none
                plugin->SetParameter(Find("Band 3 - Advanced - Attack"), std::pow(0.1, 0.25));
                StereoSound out(sine.Length());
                for (int start = 0; start < sine.Length(); start += block) {
                    // The block that contains sample 24000. With 512 it starts at 23552, as 24000
                    // is no multiple of it.
                    if (start / block == 24000 / block) {
                        change(Get());
                        // The fields were written directly, so the plug-in has to be told before
                        // the next piece.
                        Get().OnGlobalChange();
                    }
                    Play(sine, out, start, std::min(block, sine.Length() - start));
                }
                const auto getPeak = [](const std::vector<float>& samples, int start) {
                    return MaxAbsValue(samples.data() + start, 4800);
                };
                const std::string where =
                    name + std::string(" x") + std::to_string(factor) + ' ' + std::to_string(block);
                EXPECT_NEAR(getPeak(out.left, 43000) / getPeak(out.left, 19000), left, 0.12) << where;
                EXPECT_NEAR(getPeak(out.right, 43000) / getPeak(out.right, 19000), right, 0.12) << where;
                // Own steps from before and after, as a change of level changes the slope as well.
                const float own = std::max(GetLargestStep(out, 19000, 23000), GetLargestStep(out, 43000, 48000));
                EXPECT_LE(GetLargestStep(out, 23000, 43000), 1.5f * own) << where;
            }
        }
    }
}

// Starts with a low limit moved up and a band with gain and panorama, and expects ordered limits
// and neutral bands afterwards.
TEST_F(Product, RandomSettingsKeepTheBandsInOrder)
{
    Get().bandLimits[0].SetValue(3.5);
    Get().bandValues[1].gain.SetValue(12);
    Get().bandValues[1].panorama.SetValue(-1);
    Get().GenerateRandomSettings(1);
    for (int i = 1; i < 4; ++i)
        EXPECT_LE(Get().bandLimits[i - 1].GetValue(), Get().bandLimits[i].GetValue());
    EXPECT_EQ(Get().bandValues[1].gain.GetValue(), 0);
    EXPECT_EQ(Get().bandValues[1].panorama.GetValue(), 0);
}

namespace {

// Keeps the peaks of the last piece but the lowest gains since they were last set to 1. A test
// that wants a fresh lowest gain has to set it back itself. Measuring reads two channels, so sound
// must have at least two.
struct Meters final : YPluginMeters {
    using Levels = std::array<float, 2>;

    void SetChannels(unsigned numbers) override { channels = numbers; }
    void MeasureInput(const float* const* sound, int, int count) override
    {
        input = {MaxAbsValue(sound[0], count), MaxAbsValue(sound[1], count)};
        samples += count;
    }
    void MeasureOutput(const float* const* sound, int, int count) override
    {
        output = {MaxAbsValue(sound[0], count), MaxAbsValue(sound[1], count)};
    }
    void ShowReduction(int, double gain) override { reduction = std::min(reduction, gain); }
    void ShowSaturation(int, double gain) override { saturation = std::min(saturation, gain); }

    // One bit for each channel, the lowest for the first.
    unsigned channels = 0;
    int samples = 0;
    Levels input = {}; // of the last piece
    Levels output = {};
    double reduction = 1;
    double saturation = 1;
};

} // namespace

TEST_F(Product, FeedsMeters)
{
    Meters meters;
    plugin->SetMeters(&meters);
    plugin->SetUpsamplingFactor(2);
    EXPECT_EQ(meters.channels, 0b11U);
    plugin->SetParameter(0, 1);
    Play(MakeMix(4800));
    // 4800 samples at twice the rate.
    EXPECT_EQ(meters.samples, 9600);
    EXPECT_LT(meters.reduction, 0.7);
    EXPECT_LT(meters.saturation, 1);
    for (auto& band : Get().bandValues)
        band.isBypassed = true;
    Get().OnGlobalChange();
    // Otherwise the minimum from the first round would remain.
    meters.reduction = 1;
    Play(MakeMix(4800));
    EXPECT_EQ(meters.reduction, 1) << "of bypassed bands";
    // The plug-in has a pointer to a local object, so it must be taken back before that goes. The
    // count below shows that no calls follow.
    plugin->SetMeters(nullptr);
    Play(MakeMix(4800));
    EXPECT_EQ(meters.samples, 19200);
}

TEST_F(Product, MetersShowTheInputInBypass)
{
    StereoSound sound(4800);
    std::fill(sound.left.begin(), sound.left.end(), 0.75f);
    std::fill(sound.right.begin(), sound.right.end(), 0.25f);
    // In the second mode the meters show middle and side: (0.75 + 0.25) / 2 = 0.5 and (0.75 -
    // 0.25) / 2 = 0.25. Floats hold these values exactly, so they can be compared with EXPECT_EQ.
    const std::pair<int, Meters::Levels> cases[] = {{YAudioPlugin::LeftRight, {0.75f, 0.25f}},
                                                    {YAudioPlugin::MidSide, {0.5f, 0.25f}}};
    Meters meters;
    plugin->SetMeters(&meters);
    plugin->bypass = true;
    for (const auto& [mode, levels] : cases) {
        plugin->SetChannelMode(mode);
        const StereoSound out = Play(sound);
        EXPECT_EQ(meters.input, levels);
        EXPECT_EQ(meters.output, levels);
        EXPECT_NEAR(out.left.back(), 0.75, 1e-6) << "measuring leaves the sound alone";
    }
    plugin->SetMeters(nullptr);
}

TEST_F(Product, PlaysSurround)
{
    // Set before Renew, so that the new plug-in starts with it.
    YPluginConfiguration::SetSurround(true);
    Renew();
    plugin->SetChannelMode(YAudioPlugin::Surround);
    Get().SetCrossoverKind(YArbenloAudioEffectPlugin::CrossoverKind::LinearPhase);
    plugin->surroundEnables[3] = false;
    plugin->InitProcessing();
    Meters meters;
    plugin->SetMeters(&meters);
    // Bit 3 is missing: the disabled channel isn't shown.
    EXPECT_EQ(meters.channels, 0b11110111U);
    plugin->SetMeters(nullptr);
    const int latency = plugin->GetLatency();
    float samples[8][4096] = {};
    const float* inputs[8];
    float* outputs[8];
    for (int i = 0; i < 8; ++i) {
        // Each channel has its own height, from 0.001 to 0.008.
        samples[i][10] = 0.001f * static_cast<float>(i + 1);
        inputs[i] = outputs[i] = samples[i];
    }
    plugin->ProcessBuffers(inputs, outputs, 4096, true);
    for (int i = 0; i < 8; ++i) {
        const float expected = 0.001f * static_cast<float>(i + 1);
        // The disabled channel must arrive unchanged but just as late as the others.
        EXPECT_NEAR(samples[i][10 + latency], expected, i == 3 ? 1e-9f : 0.2f * expected) << i;
    }
}

// Makes one unprocessed channel 16 times as loud. If gain matching listened to it, the processed
// channels would end at a wrong level.
TEST_F(Product, MatchesTheGainOfWhatItProcesses)
{
    YPluginConfiguration::SetSurround(true);
    const struct {
        int mode;
        int unprocessed;
    } cases[] = {{YAudioPlugin::Surround, 2}, {YAudioPlugin::Left, 1}, {YAudioPlugin::Right, 0}};
    for (const auto& [mode, unprocessed] : cases) {
        Renew();
        plugin->surroundEnables[2] = false;
        plugin->SetChannelMode(mode);
        plugin->SetAGC(true);
        plugin->SetParameter(0, 0.75);
        const StereoSound sine = MakeSine(96000, 1000, 0.01);
        StereoSound loud = sine;
        ScaleVectorInPlace(loud.left.data(), loud.Length(), 16);
        StereoSound outs[8] = {sine, sine, sine, sine, sine, sine, sine, sine};
        outs[unprocessed] = loud;
        for (int start = 0; start < sine.Length(); start += 480) {
            float* places[8];
            // Only the left vectors are used, each as one of the eight channels, and processed in
            // place.
            std::transform(outs, outs + 8, places, [&](StereoSound& out) { return out.left.data() + start; });
            plugin->ProcessBuffers(places, places, 480, true);
        }
        EXPECT_NEAR(GetLevel(outs[unprocessed], 48000) / GetLevel(loud, 48000), 1, 0.05) << mode;
        // unprocessed == 0 is 1 or 0 as an index, which picks a processed channel in each case:
        // the second one only when the first is left alone.
        EXPECT_NEAR(GetLevel(outs[unprocessed == 0], 48000) / GetLevel(sine, 48000), 1, 0.05) << mode;
    }
}

TEST_F(Product, FindsTheOutputGainThroughTheSaturation)
{
    // Stands in for the playing host: the search calls Step, which plays the next tenth of a
    // second and returns false to cancel once done reaches last.
    struct Progress final : YActionProgress {
        Progress(Product& test, int last, const StereoSound& mix) : test(test), last(last), mix(mix) {}
        bool Step(int done, int) override
        {
            // Starts again at the end of the sound. Its length must be a multiple of 4800, or the
            // last piece would run over the end.
            test.Play(mix, out, done * 4800 % mix.Length(), 4800);
            return done < last;
        }
        Product& test;
        const int last;
        const StereoSound& mix;
        // Has to stand below mix, as members are initialised in this order and this one copies it.
        StereoSound out = mix;
    };
    const StereoSound mix = MakeMix(96000);
    plugin->SetParameter(1, 0.75);
    Progress broken(*this, 30, mix);
    Get().FindOutputGain(broken);
    // A cancelled search has to put the gain back.
    EXPECT_NEAR(plugin->GetParameter(1), 0.75, 1e-9) << "cancelled in the second half";
    Progress progress(*this, 100, mix);
    Get().FindOutputGain(progress);
    EXPECT_NEAR(GetLevel(Play(mix), 0) / GetLevel(mix, 0), 1, 0.1);

    StereoSound drum(192000); // once in the whole search
    // A fifth of a second of sound in four seconds of silence, played when done is 10 and 11. The
    // search has to find the gain from that alone.
    std::copy_n(mix.left.begin(), 9600, drum.left.begin() + 48000);
    drum.right = drum.left;
    plugin->SetParameter(1, 0.3);
    Progress once(*this, 100, drum);
    Get().FindOutputGain(once);
    EXPECT_NEAR(GetLevel(Play(drum), 0) / GetLevel(drum, 0), 1, 0.1);
}

// A file has no time for a slow approach, so when exporting the level has to match after half a
// second.
TEST_F(Product, MatchesTheGainOfFilesSoon)
{
    const StereoSound mix = MakeMix(48000);
    plugin->SetParameter(1, 0.3);
    plugin->SetAGC(true);
    plugin->SetExporting(true);
    EXPECT_NEAR(GetLevel(Play(mix), 24000) / GetLevel(mix, 24000), 1, 0.05);
}

TEST_F(Product, RecoversFromBadSamples)
{
    const StereoSound clean = MakeMix(96000);
    StereoSound spoilt = clean;
    // Not a number, infinity and a huge value in turn. Left in a filter or a level follower, one
    // of them could spoil all that comes later.
    for (int i = 0; i < 256; ++i)
        spoilt.left[static_cast<size_t>(i)] = i % 3 == 0   ? std::nanf("")
                                              : i % 3 == 1 ? std::numeric_limits<float>::infinity()
                                                           : 1e30f;
    const StereoSound expected = Play(clean);
    Renew();
    const StereoSound out = Play(spoilt);
    for (size_t i = 0; i < out.left.size(); ++i) {
        // Written as <= within ASSERT_TRUE because comparing with NaN gives false, so NaN fails
        // here as well.
        ASSERT_TRUE(std::abs(out.left[i]) <= 1.0001f) << i << ": " << out.left[i];
        // One second after the last bad sample the output has to be that of the clean mix again.
        if (i >= 48256) {
            ASSERT_NEAR(out.left[i], expected.left[i], 1e-3) << i;
        }
    }
}
