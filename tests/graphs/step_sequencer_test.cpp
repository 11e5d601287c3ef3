/*
 * Bars are drawn with the mouse, steps are edited in a window of their own, and an envelope takes
 * its points from such steps. The bar graph and the step window work directly on data the fixtures
 * own, so the tests read the results there. For the step window this means that edits reach the
 * generator at once, and cancelling has to put the old steps back. The envelope test goes the
 * whole way through the menu, the step window and its OK button.
 */
#include "graphs/bar_graph.h"
#include "graphs/envelope_graph.h"
#include "graphs/envelope_graph_menu.h"
#include "graphs/step_sequencer_editor.h"
#include "streams/xml_item.h"
#include "tests/graphs/graph_window.h"
#include "widgets/button.h"

#include <vector>

namespace {

struct BarGraph : YEventTarget, testing::Test {
    BarGraph()
    {
        window.AddGraph(graph);
        graph.OnBarChanged.AddHandler(*this, &BarGraph::Hear);
    }
    void Hear(const YOnItemParams<int>& params) { changed.push_back(params.item); }

    // The graph is given the addresses of values and count, so both are declared before it.
    float values[10] = {};
    int count = 10;
    YBarGraph graph{values, &count};
    GraphWindow window;
    std::vector<int> changed;
};

struct StepSequencer : testing::Test {
    void Press(const char* button)
    {
        // This looks through the window's direct children, and an ID that none of them has clicks
        // nothing and reports nothing.
        for (YControl* const child : window.GetChildren()) {
            if (child->GetID() == button)
                static_cast<YButton&>(*child).Click({});
        }
        PlainWindow::Turn();
    }

    // The window refers to the generator and so comes after it.
    YSignalGenerator generator;
    YStepSequencerEditor window{nullptr, "steps", generator};
};

} // namespace

TEST_F(BarGraph, QuickStrokesFillTheBarsBetween)
{
    // The stroke goes from the center of bar 0 to that of bar 9 and rises from 0 to 0.9. Bar 3 has
    // its center at 0.35, where the line is at 0.3, hence i * 0.1.
    window.Drag({0.05, 0}, {0.95, 0.9});
    for (int i = 1; i < 9; ++i)
        EXPECT_NEAR(values[i], i * 0.1, 0.01) << i;
    EXPECT_EQ(changed.size(), 9u) << "the first one had its value already";
    EXPECT_EQ(window.begins, 1);
    EXPECT_EQ(window.ends, 1);

    window.Do({.kind = platform::InputEvent::RightDown, .point = window.At({0.25, 0.5})});
    window.Do({.kind = platform::InputEvent::RightUp, .point = window.At({0.25, 0.5})});
    // A click with the right button sets the bar under it, number 2 at 0.25, back to 0.
    EXPECT_EQ(values[2], 0);

    const float first = values[0];
    window.Drag({-0.05, 0.7}, {-0.04, 0.8});
    EXPECT_EQ(values[0], first) << "beside the bars is none of them";
    window.ExpectPartsLikeWhole();
}

TEST_F(StepSequencer, CancelAndEscapeBringTheStepsBack)
{
    // This is a copy, as the window writes into the generator itself.
    const YSignalGenerator before = generator;
    const auto expectSame = [&](const char* way) {
        for (int i = 0; i < YSignalGenerator::StepCount; ++i) {
            EXPECT_EQ(generator.stepValues[i], before.stepValues[i]) << way;
            EXPECT_EQ(generator.stepTypes[i], before.stepTypes[i]) << way;
        }
    };
    window.ShowModeless(nullptr);
    Press("RandomValues");
    Press("RandomShapes");
    Press("cancelbutton");
    expectSame("cancel");

    PlainWindow::Turn([&] { window.ShowModeless(nullptr); });
    Press("RandomValues");
    PlainWindow::Turn([&] {
        platform::SimulateInput(window.GetDescriptor()->GetNativeWindow(),
                                {.kind = platform::InputEvent::KeyDown, .key = platform::KeyEscape});
    });
    EXPECT_FALSE(window.GetDescriptor()->IsOpen());
    expectSame("Escape");

    PlainWindow::Turn([&] { window.ShowModeless(nullptr); });
    Press("RandomValues");
    // Closing the window keeps the new steps, unlike the cancel button and Escape.
    window.Close();
    EXPECT_NE(generator.stepValues[1], before.stepValues[1]);
}

TEST_F(StepSequencer, PresetsStayWithinTheSteps)
{
    generator.stepTypes[2] = 7;
    YXMLItem preset("preset");
    ASSERT_TRUE(window.StorePresetData(preset));
    // The steps are changed after storing, so the values checked next can come from nowhere but
    // the preset.
    generator.stepTypes[2] = 0;
    generator.stepValues[3] = 0;
    ASSERT_TRUE(window.LoadPresetData(preset));
    EXPECT_EQ(generator.stepTypes[2], 7);
    EXPECT_EQ(generator.stepValues[3], -1);
    preset.SetAttributeInt("Count", 1000);
    ASSERT_TRUE(window.LoadPresetData(preset));
    // A count of 1000 is cut down to 32.
    EXPECT_EQ(generator.stepCount, 32);

    window.SetRange(0, 4, 0); // as attack and release curves have it
    preset.SetAttribute("Item3", "3");
    ASSERT_TRUE(window.LoadPresetData(preset));
    // With the range set to end at 4, a value of 3 from the preset comes through unchanged.
    EXPECT_EQ(generator.stepValues[3], 3);
}

TEST(EnvelopeSteps, ReplaceThePoints)
{
    YEnvelopeGraph graph;
    YEnvelope envelope;
    envelope.AddEndPoints(0, 1);
    GraphWindow window;
    graph.Show(envelope);
    window.AddGraph(graph);
    const auto click = [](YControl& menu, const char* name) {
        PlainWindow::Turn([&] { static_cast<YButton&>(*FindControl(menu, name)).Click({}); });
    };
    // The menu is opened first because the step window is reached by one of its buttons.
    graph.ShowMenu(window.At({0.5, 0.5}), graph.GetTargets(), true);
    click(*graph.GetMenu(), "StepSequencer");
    YWindowDescriptor* const steps = window.GetDescriptor()->GetFirstVisibleOwnedWindow();
    ASSERT_TRUE(steps);
    click(static_cast<YControl&>(steps->GetRoot()), "RandomValues");
    click(static_cast<YControl&>(steps->GetRoot()), "okbutton");
    // The two end points have given way to eight steps. They start at eighths, so point 2 is at 2
    // / 8 = 0.25, and their type is Stairs.
    ASSERT_EQ(graph.GetEnvelope().points.Count(), 8);
    EXPECT_EQ(graph.GetEnvelope().points[2].x, 0.25);
    EXPECT_EQ(graph.GetEnvelope().points[2].type, int(YEnvelopePoint::Stairs));
    EXPECT_TRUE(graph.GetMenu()->GetDescriptor()->IsOpen()) << "for the new points";
}
