/*
 * Moves envelope stages and points through numbered parameters, as a host would, with positions
 * from 0 to 1. Each position has to arrive in the envelope's own variable, and the stage
 * parameters must also survive the way to text and back. The last test checks the order of telling
 * an editor: a parameter is set, the need for an update is taken, and only UpdateControls raises
 * the event.
 */
#include "dsp/adsr.h"
#include "dsp/envelope.h"
#include "values/parameters/envelope_parameters.h"

#include <gtest/gtest.h>

namespace {

class Editor final : public YEnvelopeControls {
public:
    void RefreshBoundParameter(int) override {}
    void Relayout() override {}
    void Actualise() override {}
};

struct Listener : YEventTarget {
    void OnChanged(const YOnNotifyParams&) { ++changes; }
    int changes = 0;
};

} // namespace

TEST(EnvelopeParameters, MoveTheStagesOfAnEnvelope)
{
    YParameterModule module;
    YADSR adsr;
    adsr.lock = module.lock;
    ParameterADSRT<YADSR> parameters(adsr, nullptr, module, "Envelope");
    // The variable is a reference into adsr, so it is read after the parameter was set. A
    // curvature runs from -1 to 1: position 0.25 gives 2 * 0.25 - 1 = -0.5.
    const struct {
        int index;
        double position, value;
        const char* text;
        const double& variable;
    } cases[] = {
        {1, 0.5, 0.625, "625 ms", adsr.attack},
        {5, 0.3, 0.3, "30.0%", adsr.sustain},
        {7, 0.25, -0.5, "-50.0%", adsr.attackCurvature},
    };
    for (const auto& [index, position, value, text, variable] : cases) {
        parameters.SetParameter(index, position, false);
        EXPECT_DOUBLE_EQ(variable, value);
        EXPECT_DOUBLE_EQ(parameters.GetParameter(index), position);
        EXPECT_EQ(parameters.GetParameterValueName(index).ToStdString(), text);
        EXPECT_DOUBLE_EQ(parameters.ParseParameterValueName(index, text), position);
    }
    // Follows from the attack of 0.625, so setting a parameter has rebuilt the stages too.
    EXPECT_GT(adsr.attackEnd, 0.6);
    EXPECT_EQ(parameters.ParseParameterValueName(1, "-5"), 0);
    EXPECT_EQ(parameters.GetParameterID(10).ToStdString(), "Envelope - Reserved");
    parameters.Randomize(1);
    EXPECT_LE(adsr.attack, 0.1);
}

TEST(EnvelopeParameters, MovePointsBetweenTheirNeighbours)
{
    YParameterModule module;
    YEnvelope envelope;
    envelope.points.Add({.x = 0.2, .y = 0.5});
    envelope.points.Add({.x = 0.3, .y = 0.5});
    ParameterEnvelopeT<YEnvelope> parameters(envelope, nullptr, module, "Shape");
    // Four indices belong to a point, starting with x, y and curvature: 5 = 1 * 4 + 1 is the y of
    // the second point.
    EXPECT_EQ(parameters.GetParameterName(5).ToStdString(), "Point 2 Y");
    parameters.SetParameter(4, 0.1, false);
    // The point asked for 0.1 but stops 1e-10 behind its neighbour, so the order of the points
    // holds. Below, the first point stops the same distance before the second.
    EXPECT_DOUBLE_EQ(envelope.points[1].x, 0.2 + 1e-10);
    envelope.points[1].x = 0.3;
    parameters.SetParameter(0, 0.5, false);
    EXPECT_DOUBLE_EQ(envelope.points[0].x, 0.3 - 1e-10);
    parameters.SetParameter(2, 0.25, false);
    EXPECT_EQ(envelope.points[0].c, -0.5);
    EXPECT_EQ(parameters.GetParameterValueName(2).ToStdString(), "-50.0%");

    envelope.points[0].flags |= YEnvelopePoint::FixedY;
    parameters.SetParameter(1, 0.9, false);
    EXPECT_EQ(envelope.points[0].y, 0.5);
    // Points that the envelope doesn't have.
    parameters.SetParameter(9, 0.9, false);
    EXPECT_EQ(parameters.GetParameter(9), 0);
    EXPECT_TRUE(parameters.GetParameterValueName(9).IsEmpty());
}

// Its handlers may wait for the window, so they must not run where a host moves a point.
TEST(EnvelopeParameters, TellTheEditorLater)
{
    YParameterModule module;
    YEnvelope envelope;
    envelope.points.Add({});
    Editor editor;
    Listener listener;
    editor.changed.AddHandler(listener, &Listener::OnChanged);
    YEnvelopeControls* slot = &editor;
    ParameterEnvelopeT<YEnvelope> parameters(envelope, &slot, module, "Shape");
    // Setting the point only notes that an update is needed.
    parameters.SetParameter(1, 0.9, false);
    EXPECT_EQ(listener.changes, 0);
    EXPECT_TRUE(parameters.TakeNeedUpdate());
    parameters.UpdateControls();
    EXPECT_EQ(listener.changes, 1);
}
