/*
 * Checks how YParameterRamps spreads a host's parameter change over an audio block without undoing
 * values that came from elsewhere. Prepare begins a block and tells whether something has to move,
 * Advance goes on by a number of samples, and Finish sets the target. The ramps work through the
 * adapters passed to Rebuild, while the tests also write to the envelope or load the generator
 * directly, as an editor or a preset would.
 */
#include "dsp/envelope.h"
#include "dsp/signal_generator.h"
#include "plugin/parameter_ramps.h"
#include "streams/xml_item.h"
#include "values/parameters/envelope_parameters.h"
#include "values/parameters/signal_generator_parameters.h"

#include <gtest/gtest.h>

namespace {

// An envelope whose points a host may move while it sounds.
struct ParameterRamps : testing::Test {
    ParameterRamps()
    {
        envelope.points.Add({.x = 0.2, .y = 0, .smoothX1 = 0.1, .smoothX2 = 0.9, .flags = 0});
        adapters.Add(YAutomationAdapterPtr(new ParameterEnvelopeT<YEnvelope>(envelope, nullptr, module, "Shape")));
        ramps.Rebuild(adapters);
        ramps.Prepare(256, 32);
    }

    YParameterModule module;
    YEnvelope envelope;
    YArray<YAutomationAdapterPtr> adapters;
    YParameterRamps ramps;
};

} // namespace

// The points have no second value that keeps the target while they move.
TEST_F(ParameterRamps, EndAtTheTarget)
{
    adapters[0]->SetParameter(1, 1, false);
    EXPECT_TRUE(ramps.Prepare(256, 32));
    EXPECT_EQ(envelope.points[0].y, 0);
    // Eight steps of 32 make 256 and this loop does seven, hence 7 / 8 = 0.875. Finish does the
    // rest.
    for (int done = 32; done < 256; done += 32)
        ramps.Advance(32);
    EXPECT_EQ(envelope.points[0].y, 0.875);
    ramps.Finish();
    EXPECT_EQ(envelope.points[0].y, 1);
    EXPECT_FALSE(ramps.Prepare(256, 32));
}

TEST_F(ParameterRamps, LeaveWhatWasEditedOrLoaded)
{
    const auto expectStays = [this](const char* when) {
        // Halving and adding 0.1 changes any y but 0.2, so a ramp that writes an older value back
        // shows up.
        envelope.points[0] = {
            .x = 0.5, .y = envelope.points[0].y / 2 + 0.1, .smoothX1 = 0.3, .smoothX2 = 0.6, .flags = 0};
        envelope.points.Add({.x = 0.9, .y = 0.7});
        const YEnvelopePoint edited = envelope.points[0];
        EXPECT_FALSE(ramps.Prepare(256, 32)) << when;
        EXPECT_EQ(envelope.points[0], edited) << when;
    };
    expectStays("after an edit alone");
    adapters[0]->SetParameter(1, 1, false);
    // The block of 16 samples ends before a whole step of 32 is done.
    ramps.Prepare(16, 32);
    expectStays("after a host's move in a short block");
    adapters[0]->SetParameter(1, 0, false);
    adapters[0]->SetParameter(3, 0, false);
    expectStays("in the same block as a host's move");
}

// What is set around harmonics makes them anew, also when a ramp writes it.
TEST(GeneratorRamps, LeaveHarmonicsThatWereLoadedOrSet)
{
    YSignalGenerator generator;
    YParameterModule module;
    YArray<YAutomationAdapterPtr> adapters;
    AddSignalGeneratorParameters(generator.GetAccess(), nullptr, true, {}, module, adapters);
    YParameterRamps ramps;
    ramps.Rebuild(adapters);
    ramps.Prepare(256, 32);

    YSignalGenerator drawn;
    drawn.mode = YSignalGenerator::Harmonics;
    drawn.analysis.magnitudes[5] = 0.5;
    // Comes in together with the harmonics: a ramp that writes it would make them anew and lose
    // the 0.5.
    drawn.analysis.fullness = 0.1;
    YXMLItem preset;
    drawn.Store(preset);
    generator.Load(preset);
    ramps.Prepare(256, 32);
    ramps.Finish();
    generator.Update();
    EXPECT_EQ(generator.analysis.magnitudes[5], 0.5);

    // The harmonics are set in the same pass as the values around them, and Update has to keep the
    // 0.75 they were given.
    for (const YAutomationAdapterPtr& adapter : adapters) {
        for (int i = 0; i < adapter->count; ++i)
            adapter->SetParameter(i, 0.75, false);
    }
    generator.Update();
    EXPECT_EQ(generator.analysis.magnitudes[5], 0.75);
}
