/*
 * Tests that a whole signal generator can be offered to a host as automatable parameters. A
 * fixture turns a fake generator into six adapters, which a fake owner numbers one after another.
 * The tests then go both ways: positions set through an adapter must reach the generator's
 * variables and mark it for recalculation, and edits signalled by the fake controls must reach the
 * owner as parameter indices. The signals travel through a slot holding a pointer to the controls,
 * and need the adapters to be connected first.
 */
#include "values/parameters/parameter_module.h"
#include "values/parameters/signal_generator_parameters.h"

#include <gtest/gtest.h>
#include <utility>

namespace {

// What hosts may move of a generator.
struct Generator {
    YSignalGeneratorAccess GetAccess()
    {
        // The entries are matched by position, so a new member in the access structure shifts
        // everything behind it. The two empty pointer arrays for transformations and settings are
        // filled by the loops below.
        YSignalGeneratorAccess access{&shape, &customMorph, &stepAmount, &smoothness, stepValues,     stepShapes,
                                      {},     shapeLevels,  shapePhases, {},          harmonicLevels, harmonicPhases,
                                      {},     {},           {}};
        // The arrays here must hold at least as many entries as the counts of the access
        // structure, or the loops would hand out addresses past their ends.
        for (int i = 0; i < YSignalGeneratorAccess::TransformationCount; ++i)
            access.transformations[i] = &transformations[i];
        for (int i = 0; i < YSignalGeneratorAccess::SettingCount; ++i)
            access.settings[i] = &settings[i];
        // Counts the two kinds of recalculation separately, so a test can tell which one a
        // parameter asked for.
        access.invalidate = [this](bool harmonics) { (harmonics ? newHarmonics : newWaveforms)++; };
        access.keepHarmonics = [] {};
        access.randomize = [](double) {};
        return access;
    }

    // Adapters write straight into these variables, so the tests read results here instead of
    // asking the adapters.
    double shape = 5, customMorph = 0, stepAmount = 0, smoothness = 0;
    float stepValues[32] = {};
    int8_t stepShapes[32] = {};
    double transformations[4] = {};
    double shapeLevels[7] = {}, shapePhases[7] = {};
    double settings[10] = {};
    float harmonicLevels[64] = {}, harmonicPhases[64] = {};
    int newWaveforms = 0, newHarmonics = 0;
};

class Controls final : public YSignalGeneratorControls {
public:
    void RefreshBoundParameter(int) override {}
    void Relayout() override {}
    void Actualise() override {}
    void RelayoutDisplay(Display display) override { shown = display; }

    // Minus one means that no display has been asked for yet.
    int shown = -1;
};

// Keeps adapters in the order of a host's list.
class Owner final : public YAutomationOwner {
public:
    void AddAutomationAdapter(YAutomationAdapterPtr adapter) override
    {
        // The base index is the number of parameters before this adapter, so it must be taken
        // before the count grows. With 4, 32, 32, 4, 14 and 138 parameters, the bases are 0, 4,
        // 36, 68, 72 and 86.
        adapter->baseIndex = count;
        count += adapter->count;
        adapters.Add(std::move(adapter));
    }
    double GetParameter(int) override { return 0; }
    // Records the index alone, because the tests check which parameter was sent and not its value.
    void SendAutomation(int index, double) override { sent.Add(index); }

    int count = 0;
    YArray<YAutomationAdapterPtr> adapters;
    YArray<int> sent;
};

class SpecialParameters : public testing::Test {
protected:
    SpecialParameters()
    {
        info.name = "Oscillator";
        info.outerGroup = "Sound";
        info.order = 10;
        info.create = [this](YParameterModule& module, YArray<YAutomationAdapterPtr>& adapters) {
            AddSignalGeneratorParameters(generator.GetAccess(), &slot, true, info.name, module, adapters);
        };
        // The description must be in the module before the parameters are created, since the
        // creation finds its callback there.
        module.specialParameters.Add(&info);
        CreateParameters(owner, lock, module, map, nullptr, "Band 1");
    }

    // The adapters work on addresses of the generator and of the slot. Both are declared before
    // the owner, so they are destroyed after the adapters it keeps.
    Generator generator;
    Controls controls;
    YSignalGeneratorControls* slot = &controls;
    YPluginSpecialParameterInfo info;
    YParameterModule module;
    Owner owner;
    YLock lock;
    YParameterMap map;
};

} // namespace

TEST_F(SpecialParameters, CoverAWholeGenerator)
{
    // The sum of 4 general values, 32 step values, 32 step shapes, 4 transformations, 7 levels and
    // 7 phases of the shape, 10 settings, and 64 levels and 64 phases of harmonics.
    EXPECT_EQ(owner.count, 224);
    // Set is the adapter and index the parameter within it. Levels and phases alternate, so phase
    // 2 of the shape is 2 * 1 + 1 = 3, and phase 64 of the harmonics, behind ten settings, is 10 +
    // 2 * 63 + 1 = 137.
    const struct {
        int set, index;
        const char* id;
        double position;
        const char* text;
    } cases[] = {
        {0, 0, "Band 1 - Sound - Oscillator - Shape", 0.5, "50% More harmonics, 50% Disharmonics"},
        {0, 3, "Band 1 - Sound - Oscillator - Smoothness", 0.25, "25.0%"},
        {1, 0, "Band 1 - Sound - Oscillator - Step sequencer - Value 1", 0.75, "50.0%"},
        {2, 31, "Band 1 - Sound - Oscillator - Step sequencer - Shape 32", 18 / 37.0, "Saw down"},
        {3, 2, "Band 1 - Sound - Oscillator - Transformations - Full skew", 0.25, "-50.0%"},
        {4, 3, "Band 1 - Sound - Oscillator - Shape harmonics - Phase 2", 0.25, "25.0%"},
        {5, 5, "Band 1 - Sound - Oscillator - Post-processor - Sharpen", 0, "-100.0%"},
        {5, 137, "Band 1 - Sound - Oscillator - Harmonics - Phase 64", 0.5, "50.0%"},
    };
    for (const auto& [set, index, id, position, text] : cases) {
        YAutomationAdapter& adapter = *owner.adapters[set];
        EXPECT_EQ(adapter.order, set == 0 ? 10 : 78);
        EXPECT_EQ(adapter.GetParameterID(index).ToStdString(), id);
        EXPECT_EQ(adapter.GetParameterValueNameFrom01(index, position).ToStdString(), text);
        // Each position makes the full round: written, read back, shown as text, and parsed from
        // that text to the same position.
        adapter.SetParameter(index, position, true);
        EXPECT_NEAR(adapter.GetParameter(index), position, 1e-6) << id;
        EXPECT_EQ(adapter.GetParameterValueName(index).ToStdString(), text);
        EXPECT_NEAR(adapter.ParseParameterValueName(index, text), position, 1e-6) << id;
        EXPECT_TRUE(adapter.TakeNeedUpdate());
    }
    // The shape runs from 0 to 15, so position 0.5 gives 7.5, an even blend of two neighbouring
    // shapes.
    EXPECT_EQ(generator.shape, 7.5);
    EXPECT_EQ(generator.stepShapes[31], 18);
    // Of the eight cases, the phase of a harmonic is the one that asks for new harmonics; the
    // other seven ask for new waveforms.
    EXPECT_EQ(generator.newHarmonics, 1);
    EXPECT_EQ(generator.newWaveforms, 7);
    // The last adapter ends at index 137, and an index past the end has an empty name.
    EXPECT_TRUE(owner.adapters[5]->GetParameterName(138).IsEmpty());
}

TEST_F(SpecialParameters, StayInRangeWhenRandomized)
{
    // Nothing resets the generator between rounds, so values may drift towards their limits, where
    // an overshoot would show.
    for (int i = 0; i < 1000; ++i) {
        owner.adapters[0]->Randomize(0.9);
        ASSERT_TRUE(generator.stepAmount >= 0 && generator.stepAmount <= 1) << generator.stepAmount;
        ASSERT_TRUE(generator.shape >= 0 && generator.shape <= 15) << generator.shape;
    }
}

TEST_F(SpecialParameters, SendWhatTheUserEdits)
{
    // Connecting twice must not register the handlers twice, or each edit below would be sent two
    // times.
    for (int i = 0; i < 2; ++i) {
        for (YAutomationAdapterPtr& adapter : owner.adapters)
            adapter->ConnectEditor();
    }
    controls.stepValueChanged.Send({.item = 3});
    controls.shapePhaseChanged.Send({.item = 1});
    controls.harmonicLevelChanged.Send({.item = 2});
    ASSERT_EQ(owner.sent.Count(), 3);
    // Items are turned into parameter indices: a step value maps directly, phase 1 of the shape to
    // 2 * 1 + 1 = 3, and harmonic level 2 to 10 + 2 * 2 = 14.
    EXPECT_EQ(owner.sent[0], owner.adapters[1]->baseIndex + 3);
    EXPECT_EQ(owner.sent[1], owner.adapters[4]->baseIndex + 3);
    EXPECT_EQ(owner.sent[2], owner.adapters[5]->baseIndex + 14);
    owner.adapters[2]->UpdateControls();
    EXPECT_EQ(controls.shown, YSignalGeneratorControls::Steps);

    // The shape comes from the host here and the smoothness from the user. The general signal
    // doesn't say what changed, so the adapter must find the smoothness and not echo the shape.
    owner.adapters[0]->SetParameter(0, 1, false);
    owner.adapters[0]->UpdateControls();
    generator.smoothness = 0.5;
    controls.changed.Send({});
    ASSERT_EQ(owner.sent.Count(), 4) << "what a host moves stays its own";
    EXPECT_EQ(owner.sent[3], owner.adapters[0]->baseIndex + 3);

    // Loading names no item either; the one level that differs is found and sent, at 2 * 1 = 2.
    generator.shapeLevels[1] = 0.5;
    controls.loaded.Send({});
    ASSERT_EQ(owner.sent.Count(), 5);
    EXPECT_EQ(owner.sent[4], owner.adapters[4]->baseIndex + 2);
}
