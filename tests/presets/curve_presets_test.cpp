/*
 * Stores curves as presets, changes or clears them, and checks that loading brings them back into
 * the same objects. A preset manager works on an editor, and the editor on the generator or
 * envelope, so the tests set values in the generator and read them there or in the envelope's
 * editor.
 */
#include "graphs/envelope_editor.h"
#include "graphs/signal_generator_editor.h"
#include "graphs/step_sequencer_editor.h"
#include "presets/preset_manager.h"
#include "tests/support/environment.h"
#include "tests/support/styled_window.h"
#include "tests/support/temporary_folder.h"

namespace {

// The order of the members matters: data needs the path of folder, and as members are destroyed in
// reverse, it goes before the folder does. It keeps the presets out of the person's own data
// folder.
struct CurvePresets : testing::Test {
    TemporaryFolder folder;
    ChangedVariable data{"XDG_DATA_HOME", folder.path.string()};
    YSignalGenerator generator;
};

} // namespace

TEST_F(CurvePresets, BringGeneratorsBack)
{
    YSignalGeneratorEditor editor(nullptr, "", &generator);
    YPresetManagerBase manager(editor, "YSignalGenerator");
    generator.shape = 11.5;
    generator.operations.skew = -0.25;
    manager.AddPreset("Skewed");
    // Takes the harmonics from the current cycle, which changes the mode too. The second preset
    // therefore has to bring back another mode than the first, besides the magnitudes.
    generator.SetHarmonicsFromWaveform(generator.GetCycle());
    const float level = generator.analysis.magnitudes[2];
    manager.AddPreset("Harmonics");
    generator.Reset();
    ASSERT_TRUE(manager.LoadPresetByIndex(0));
    EXPECT_EQ(generator.mode, int(YSignalGenerator::Normal));
    EXPECT_EQ(generator.shape, 11.5);
    EXPECT_EQ(generator.operations.skew, -0.25);
    ASSERT_TRUE(manager.LoadPresetByIndex(1));
    EXPECT_EQ(generator.mode, int(YSignalGenerator::Harmonics));
    EXPECT_NEAR(generator.analysis.magnitudes[2], level, 1e-5);

    for (int i = 0; i < 20; ++i) {
        ASSERT_GT(manager.GenerateRandomPreset(), 0);
        // Samples one cycle at 100 phases; random curves have to stay within -1 and 1 but for
        // rounding.
        for (int phase = 0; phase < 100; ++phase)
            ASSERT_LE(std::abs(generator.GetValue(phase / 100.0)), 1.001);
    }
}

TEST_F(CurvePresets, BringStepsAndEnvelopesBack)
{
    YStepSequencerEditor steps(nullptr, "", generator);
    YPresetManagerBase stepPresets(steps, "YStepSequence");
    generator.stepCount = 5;
    generator.stepTypes[4] = 36;
    generator.stepValues[4] = 0.25F;
    stepPresets.AddPreset("Five");
    // Other values than the stored ones, so that only the preset can bring them back.
    generator.stepCount = 9;
    generator.stepTypes[4] = 0;
    generator.stepValues[4] = 0;
    ASSERT_TRUE(stepPresets.LoadPresetByIndex(0));
    EXPECT_EQ(generator.stepCount, 5);
    EXPECT_EQ(generator.stepTypes[4], 36);
    EXPECT_EQ(generator.stepValues[4], 0.25F);

    YEnvelopeEditor envelope(nullptr, "", "", generator.envelope);
    YPresetManagerBase envelopePresets(envelope.GetGraph(), "yenvelope");
    envelopePresets.AddPreset("");
    // Replaces the curve in the graph by an empty one. The generator's envelope serves as the
    // expected result below.
    envelope.GetGraph().Show({});
    ASSERT_TRUE(envelopePresets.LoadPresetByIndex(0));
    ASSERT_EQ(envelope.GetEnvelope().points.Count(), generator.envelope.points.Count());
    EXPECT_EQ(envelope.GetEnvelope().points[1], generator.envelope.points[1]);
}
