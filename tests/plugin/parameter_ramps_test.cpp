#include "dsp/envelope.h"
#include "plugin/parameter_ramps.h"
#include "values/parameters/envelope_parameters.h"

#include <gtest/gtest.h>

// The points of an envelope have no second value that keeps the target while they move.
TEST(ParameterRamps, EndAtTheTarget)
{
    YParameterModule module;
    YEnvelope envelope;
    envelope.points.Add({.x = 0.2, .y = 0});
    YArray<YAutomationAdapterPtr> adapters;
    adapters.Add(YAutomationAdapterPtr(new ParameterEnvelopeT<YEnvelope>(envelope, nullptr, module, "Shape")));
    YParameterRamps ramps;
    ramps.Rebuild(adapters);
    ramps.Prepare(256, 32);
    adapters[0]->SetParameter(1, 1, false);

    EXPECT_TRUE(ramps.Prepare(256, 32));
    EXPECT_EQ(envelope.points[0].y, 0);
    for (int done = 32; done < 256; done += 32)
        ramps.Advance(32);
    EXPECT_EQ(envelope.points[0].y, 0.875);
    ramps.Finish();
    EXPECT_EQ(envelope.points[0].y, 1);
    EXPECT_FALSE(ramps.Prepare(256, 32));
}
