/*
 * Tests the waveform tables, the single cycle that YSignalGenerator builds from its settings, and
 * the harmonics it takes from a sample. The usual path is to change public fields, call Compute,
 * and read the result with GetCycle or GetValue; Load leaves a finished cycle without a further
 * call. AnalyzeSample fills the harmonics that the Harmonics mode plays, and changes made through
 * GetAccess wait for Update. MakeTone supplies input with known harmonics. One test runs Compute,
 * Load and GetValue on three threads at once.
 */
#include "core/exception.h"
#include "dsp/signal_generator.h"
#include "streams/xml_item.h"
#include "values/parameters/signal_generator_parameters.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <gtest/gtest.h>
#include <numbers>
#include <thread>

namespace {

constexpr int length = YSignalGenerator::CycleLength;

double Sine(double cycles)
{
    return std::sin(2 * std::numbers::pi * cycles);
}

// A fundamental of 0.5 plus a second harmonic of 0.125, shifted by a quarter of its own cycle so
// that the two do not start together.
YAudioSampleData MakeTone(double frequency, double sampleRate, int sampleLength)
{
    YAudioSampleData sample;
    sample.SetFormat(1, sampleRate, sampleLength, true);
    for (int i = 0; i < sampleLength; ++i) {
        const double cycles = frequency * i / sampleRate;
        sample.GetChannel(0)[i] = static_cast<float>(0.5 * Sine(cycles) + 0.125 * Sine(2 * cycles + 0.25));
    }
    return sample;
}

} // namespace

TEST(Waveforms, HaveTheirShapes)
{
    // Picks samples where shapes are easily wrong: peaks, edges and ends. Waveform 5 peaks at
    // samples 2048 and 6144, a quarter and three quarters of the cycle. Waveform 11 is 0 at sample
    // 0, 1/15 at sample 1, still 1 at 4080 and 0 at 4096, so its edges are short ramps and not
    // jumps.
    const struct {
        int waveform, sample;
        double value;
    } cases[] = {
        {5, 2048, 1},       {5, 6144, -1},     {0, 1024, 0.0625}, {11, 0, 0},           {11, 1, 1 / 15.0},
        {11, 4080, 1},      {11, 4096, 0},     {12, 4096, 0.5},   {13, 8191, -0.99976}, {14, 0, -0.997681},
        {15, 0, -0.920188}, {15, 1, 0.121648}, {8, 8191, 0},
    };
    for (const auto& [waveform, sample, value] : cases)
        EXPECT_NEAR(Waveforms::GetWaveform(waveform)[sample], value, 1e-5) << waveform << ' ' << sample;
    // Step shapes are shorter, with 1023 as the highest index read. The pair 511 and 512 fixes on
    // which sample shape 15 jumps from 0 to 1.
    const struct {
        int shape, sample;
        double value;
    } steps[] = {{0, 500, 1},        {2, 0, 1},     {15, 511, 0}, {15, 512, 1},  {16, 511, 1},
                 {14, 0, 1 / 256.0}, {22, 1023, 0}, {29, 0, 1},   {33, 1023, 0}, {17, 512, 0.999022}};
    for (const auto& [shape, sample, value] : steps)
        EXPECT_NEAR(Waveforms::GetStepShape(shape)[sample], value, 1e-5) << shape << ' ' << sample;
}

TEST(SignalGenerator, BuildsItsCycleFromItsSettings)
{
    YSignalGenerator generator;
    // A new generator already holds a cycle, without Compute: waveform 5 unchanged.
    EXPECT_TRUE(std::equal(generator.GetCycle(), generator.GetCycle() + length, Waveforms::GetWaveform(5)));
    // Phases outside 0 to 1 wrap: -0.75 is the same place as 0.25, the peak of the sine.
    EXPECT_NEAR(generator.GetValue(-0.75), 1, 1e-6);

    // Each case alters the default sine and reads one telling phase. For "second harmonic",
    // sin(45°) + sin(90°) = 1.7071 at phase 0.125; the sum peaks at 1.7602, and scaling that peak
    // to 1 gives 0.9698. For "time", halving the end point makes phase 0.5 read the cycle at 0.25,
    // its peak. Note the signs: operations.phase = 0.25 gives -1 at phase 0, while 0.25 in
    // analysis.phases gives 1.
    const struct {
        const char* name;
        void (*change)(YSignalGenerator&);
        double phase, value;
    } cases[] = {
        {"phase", [](YSignalGenerator& g) { g.operations.phase = 0.25; }, 0, -1},
        {"negative phase", [](YSignalGenerator& g) { g.operations.phase = -0.25; }, 0, 1},
        {"halve", [](YSignalGenerator& g) { g.operations.halve = 0.5; }, 0.375, 1},
        {"second harmonic", [](YSignalGenerator& g) { g.operations.harmonics[0] = 1; }, 0.125, 0.9698},
        {"smoothing", [](YSignalGenerator& g) { g.shape = 11, g.smoothness = 1; }, 0, 0},
        {"envelope", [](YSignalGenerator& g) { g.envelopeDepth = 1; }, 0.25, 1},
        {"steps", [](YSignalGenerator& g) { g.stepDepth = 1; }, 0.2, -1},
        {"step shapes", [](YSignalGenerator& g) { g.stepDepth = 1, g.stepTypes[0] = 1; }, 0.0625, 0},
        {"time", [](YSignalGenerator& g) { g.operations.transforms = true, g.operations.transform.points[1].y = 0.5; },
         0.5, 1},
        {"amplitude",
         [](YSignalGenerator& g) {
             g.operations.transformsAmplitude = true;
             g.operations.amplitudeTransform.points[1].y = 0;
         },
         0.25, 0},
        {"harmonics", [](YSignalGenerator& g) { g.mode = YSignalGenerator::Harmonics, g.analysis.phases[0] = 0.25f; },
         0, 1},
    };
    for (const auto& [name, change, phase, value] : cases) {
        // A fresh generator for each case keeps one change from leaking into the next.
        YSignalGenerator changed;
        change(changed);
        changed.Compute();
        EXPECT_NEAR(changed.GetValue(phase), value, 0.005) << name;
        changed.Reset();
        EXPECT_EQ(changed.operations.phase, 0);
    }
}

TEST(SignalGenerator, StepsDivideTheCycle)
{
    // Three steps do not divide 8192 samples evenly. The borders k * 8192 / 3 are rounded down to
    // 2730 and 5461; adding up a rounded step length of 2730 would put the second border at 5460,
    // which is why both neighbours of each border are checked.
    YSignalGenerator generator;
    generator.stepCount = 3;
    std::vector<float> steps(length);
    generator.RenderSteps(steps.data(), 0.5);
    EXPECT_EQ(steps[2729], 0.5f);
    EXPECT_EQ(steps[2730], -0.5f);
    EXPECT_EQ(steps[5460], -0.5f);
    EXPECT_EQ(steps[5461], 0.5f);
}

TEST(SignalGenerator, ReturnsFromItsDocument)
{
    // Both modes store settings that the other one plays, so each is filled with values that
    // differ from a new generator's.
    for (const int mode : {YSignalGenerator::Normal, YSignalGenerator::Harmonics}) {
        YSignalGenerator generator;
        generator.mode = mode;
        generator.shape = 3.5;
        generator.stepDepth = 0.4;
        generator.stepTypes[2] = 17;
        // 10000 samples is deliberately not the cycle length, so the sample has to be fitted to it
        // before it is stored.
        generator.SetCustomSample(MakeTone(5, 44100, 10000));
        generator.customSampleDepth = 0.3;
        generator.operations.skew = -0.5;
        generator.analysis.magnitudes[7] = 0.5;
        generator.analysis.phases[7] = 0.125;
        generator.analysis.postProcess[YSignalGenerator::Clean] = 0.25;
        generator.analysis.sampleFilePath = "C:\\Sounds\\bell.wav";
        generator.Compute();
        YXMLItem item("Generator");
        generator.Store(item);

        YSignalGenerator loaded;
        loaded.Load(item);
        // ASSERT stops at the first wrong sample instead of reporting thousands.
        for (int i = 0; i < length; ++i)
            ASSERT_NEAR(loaded.GetCycle()[i], generator.GetCycle()[i], 1e-5) << mode << ' ' << i;
        // Storing the loaded generator again also finds lost fields that the cycle does not
        // reveal, such as the sample's file path.
        YXMLItem again("Generator");
        loaded.Store(again);
        EXPECT_EQ(again.SaveToString(), item.SaveToString());
    }
}

TEST(SignalGenerator, LimitsWhatADocumentSays)
{
    // Feeds numbers far outside their ranges, and a sample both too long and too loud. Each must
    // be limited on loading, since the values go on to choose table entries and scale the output.
    YXMLItem item;
    for (const char* key : {"value", "Smoothness", "EnvelopeDepth"})
        item.SetAttribute(key, "1e9");
    YXMLItem& step = item.AddSubItem("Step");
    for (const char* key : {"StepItemCount", "StepDepth", "Item3", "Types3", "Types4"})
        step.SetAttribute(key, "1000000");
    YXMLItem& operations = item.AddSubItem("Operations");
    for (const char* key : {"Phase", "Skew", "FullSkew", "Halve", "Harmonic5", "HarmonicPhase5"})
        operations.SetAttribute(key, "-1e9");
    const std::vector<float> tooMany(3 * length, 2);
    // The size is in bytes: three cycles of floats at 4 bytes each.
    item.AddSubItem("CustomSample").SetHexData(tooMany.data(), 4 * 3 * length, true);
    YSignalGenerator generator;
    generator.Load(item);
    EXPECT_EQ(generator.stepTypes[3], 36);
    EXPECT_EQ(generator.operations.halve, -1);
    // The sample's value 2 is limited to 1, and only one cycle's worth of it is kept.
    EXPECT_EQ(generator.customSample[length - 1], 1);
    EXPECT_LE(std::abs(generator.GetValue(0.3)), 1);

    YXMLItem harmonics;
    harmonics.SetAttribute("Mode", "Harmonics");
    harmonics.AddSubItem("Harmonics").SetAttribute("Count", "5000");
    // Two magnitudes, 8 bytes, although the document claims 5000; the count is limited to 256.
    // Only the second harmonic sounds, so phase 0.125 gives sin(2 * 2π * 0.125) = 1.
    const float few[] = {0, 1};
    harmonics.GetSubItem(0).AddSubItem("Magnitudes").SetHexData(few, 8, true);
    generator.Load(harmonics);
    EXPECT_EQ(generator.analysis.count, 256);
    EXPECT_EQ(generator.analysis.magnitudes[0], 0);
    EXPECT_NEAR(generator.GetValue(0.125), 1, 1e-5);
}

TEST(SignalGenerator, KeepsItsSettingsWhenADocumentIsDamaged)
{
    YXMLItem item;
    // This value could be read, but the sample after it cannot. The shape must still be 5
    // afterwards: a load that throws applies nothing, not even what it had read before the
    // failure.
    item.SetAttribute("value", "3");
    item.AddSubItem("CustomSample").SetText("789c0102");
    YSignalGenerator generator;
    EXPECT_THROW(generator.Load(item), YException);
    EXPECT_EQ(generator.shape, 5);
}

// One thread computes, one loads and this one listens, all on the same generator. The bound on the
// highest value would show a cycle that was heard half written or before it was scaled.
TEST(SignalGeneratorThreads, IsHeardWhileItIsComputedAndLoaded)
{
    YSignalGenerator generator;
    generator.envelopeDepth = 0.5;
    generator.smoothness = 0.3;
    generator.Compute();
    YXMLItem state;
    generator.Store(state);
    // Declared before the threads, as are the generator and its state: jthreads join when they are
    // destroyed, which happens in reverse order, so what they use outlives them. The loading
    // thread sets the flag, which ends the other two loops.
    std::atomic<bool> isDone = false;
    std::jthread worker([&] {
        while (!isDone)
            generator.Compute();
    });
    std::jthread host([&] {
        for (int i = 0; i < 100; ++i)
            generator.Load(state);
        isDone = true;
    });
    double highest = 0;
    for (double phase = 0; !isDone; phase += 0.0001)
        highest = std::max(highest, std::abs(generator.GetValue(phase)));
    EXPECT_LE(highest, 1.0001);
}

TEST(SampleAnalysis, TakesTheHarmonicsOfOnePeriod)
{
    // Low to high pitches; at 1500 Hz a period is only about 29 samples long.
    for (const double frequency : {60.0, 110.0, 440.0, 1500.0}) {
        YSignalGenerator generator;
        generator.analysis.sample = MakeTone(frequency, 44100, 60000);
        generator.AnalyzeSample();
        generator.Compute();
        // Just the first 28 characters, the length of this sentence, are compared, so text after
        // it does not matter.
        EXPECT_EQ(generator.analysis.message.Mid(0, 28), "Sample analyzed successfuly.")
            << generator.analysis.message.ToStdString();
        EXPECT_EQ(generator.analysis.magnitudes[0], 1) << frequency;
        // The second harmonic has a quarter of the fundamental's amplitude, 0.125 / 0.5, but 0.5
        // is expected: magnitudes are relative to the strongest harmonic and on a square-root
        // scale.
        EXPECT_NEAR(generator.analysis.magnitudes[1], 0.5, 0.05) << frequency;
        EXPECT_NEAR(generator.analysis.magnitudes[4], 0, 0.15) << frequency;
    }
}

TEST(SampleAnalysis, IsHeardWithAllItsSettings)
{
    YSignalGenerator generator;
    generator.analysis.sample = MakeTone(110, 44100, 60000);
    // Settings are written through the pointers in the access object, then invalidate reports the
    // change and Update acts on it.
    const YSignalGeneratorAccess access = generator.GetAccess();
    *access.settings[8] = 0.9; // compress
    access.invalidate(true);
    generator.Update();
    // The copy has the same settings and harmonics and is computed afresh. If Update had left the
    // cycle behind the new setting, the two would differ.
    YSignalGenerator expected = generator;
    expected.Compute();
    for (int i = 0; i < length; i += 100)
        ASSERT_NEAR(generator.GetCycle()[i], expected.GetCycle()[i], 1e-6) << i;
}

TEST(SampleAnalysis, LeavesThoseOfAPresetAlone)
{
    YSignalGenerator generator;
    // Gives a late analysis something to do harm with: it would set the first magnitude of this
    // tone to 1, in place of the preset's 0.25.
    generator.analysis.sample = MakeTone(110, 44100, 60000);
    generator.mode = YSignalGenerator::Harmonics;
    generator.analysis.magnitudes[0] = 0.25f;
    YXMLItem preset;
    generator.Store(preset);
    generator.GetAccess().invalidate(true); // a host has moved a setting just before
    // Loading has to drop the pending request, or the Update below would analyze the sample and
    // overwrite the harmonics just loaded.
    generator.Load(preset);
    generator.Update();
    EXPECT_EQ(generator.analysis.magnitudes[0], 0.25f);
}

TEST(SampleAnalysis, SaysWhenThereIsNoPitch)
{
    // The first row fails by its length alone, one sample short of a cycle. The others hold a wave
    // of 100 samples per period, so its pitch is the rate divided by 100: 0.9 Hz at 90 and 10000
    // Hz at 1e6, neither of which is accepted. A rate of 0 allows no pitch.
    const struct {
        double sampleRate;
        int sampleLength;
        const char* message;
    } cases[] = {
        {44100, 8191, "Sample not loaded or too short."}, {0, 20000, "Unable to detect sample pitch."},
        {0.5, 20000, "Unable to detect sample pitch."},   {90, 20000, "Unable to detect sample pitch."},
        {1e6, 20000, "Unable to detect sample pitch."},
    };
    for (const auto& [sampleRate, sampleLength, message] : cases) {
        YSignalGenerator generator;
        generator.analysis.sample.SetFormat(1, sampleRate, sampleLength, true);
        // The offset keeps the wave between 0.9 and 1.1, so it never crosses zero.
        for (int i = 0; i < sampleLength; ++i)
            generator.analysis.sample.GetChannel(0)[i] = 1 + 0.1f * static_cast<float>(Sine(0.01 * i));
        generator.AnalyzeSample();
        EXPECT_EQ(generator.analysis.message, message) << sampleRate;
    }
}

TEST(SampleAnalysis, DrawsTheSameHarmonicsFromTheSameSeed)
{
    YSignalGenerator first;
    YSignalGenerator second;
    first.Randomize(1);
    first.AnalyzeSample();
    // Copies the seed along with the other analysis settings. One magnitude is then altered to
    // show that the drawing replaces the old harmonics and does not build on them.
    second.analysis = first.analysis;
    second.analysis.magnitudes[9] = 0.77f;
    second.AnalyzeSample();
    for (int i = 0; i < YSignalGenerator::HarmonicCount; ++i) {
        EXPECT_GE(first.analysis.magnitudes[i], 0);
        EXPECT_LE(first.analysis.magnitudes[i], 1);
        EXPECT_EQ(first.analysis.magnitudes[i], second.analysis.magnitudes[i]) << i;
        EXPECT_EQ(first.analysis.phases[i], second.analysis.phases[i]) << i;
    }
}
