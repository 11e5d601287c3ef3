/*
 * Drags, clicks and draws with a desktop pointer in the editor of a signal generator, then reads
 * the results from the generator itself. The fixture shows the editor in a window and serves
 * events before a test begins. From there on the tests alternate between pointer actions and
 * serving, because the input has to reach the editor before a value is compared.
 */
#include "graphs/graph_editor.h"
#include "graphs/signal_generator_editor.h"
#include "graphs/step_sequencer_editor.h"
#include "tests/support/styled_window.h"
#include "tests/support/windows_on_desktop.h"

#include <cmath>

namespace {

struct GeneratorOnDesktop : testing::Test {
    GeneratorOnDesktop()
    {
        window.SetClientControl(&editor);
        window.SetSize({600, 400});
        window.ShowModeless(nullptr);
        screen.Serve(50);
        WaitUntilPressesCount();
    }
    // In the shape.
    YPoint At(int x, int y) const
    {
        const YPoint corner = editor.GetScreenPosition();
        return {corner.x + x, corner.y + y};
    }

    WindowsOnDesktop screen;
    YSignalGenerator generator;
    PlainWindow window;
    // Initialised from window and generator, so both must stay declared above it.
    YSignalGeneratorEditor& editor = window.Add<YSignalGeneratorEditor>("editor", &generator);
};

} // namespace

TEST_F(GeneratorOnDesktop, ThePhaseHasNoEndAtTheEdgeOfTheScreen)
{
    const YPoint grip = At(60, 300);
    screen.desktop.MoveTo(grip.x, grip.y);
    screen.Serve(5);
    screen.desktop.Press();
    // Forty moves of -6 pixels make 240, although the grip lies just 60 pixels from the editor's
    // left edge. The phase has to follow all the way to -240 / 530, about -0.45.
    for (int i = 0; i < 40; ++i) {
        screen.desktop.MoveBy(-6, 0);
        screen.Serve(2);
    }
    EXPECT_NEAR(generator.operations.phase, -240.0 / 530, 0.05);
    screen.desktop.Release();
    screen.Serve(2);
    EXPECT_EQ(screen.desktop.GetPointer(), grip);
    // With the button up, 100 pixels more must leave the phase exactly as it was, or the drag
    // would still be running.
    screen.desktop.MoveBy(100, 0);
    const double phase = generator.operations.phase;
    screen.Serve(20);
    EXPECT_EQ(generator.operations.phase, phase);

    screen.desktop.Click(grip.x, grip.y, 3);
    ASSERT_TRUE(screen.Await([&] { return window.GetDescriptor()->GetFirstVisibleOwnedWindow(); }));
    const YRect menu = window.GetDescriptor()->GetFirstVisibleOwnedWindow()->GetRect();
    screen.desktop.MoveTo(menu.left + 40, menu.bottom - 12);
    screen.Serve(20);
    std::this_thread::sleep_for(std::chrono::milliseconds(500)); // a second click could belong to the first
    screen.desktop.Click(menu.left + 40, menu.bottom - 12);
    EXPECT_TRUE(screen.Await([&] { return generator.shape == 14; }));
}

TEST_F(GeneratorOnDesktop, StepsFollowTheMouse)
{
    YStepSequencerEditor steps(&window, "steps", generator);
    steps.ShowModeless(&window);
    screen.Serve(50);
    const auto& graph = static_cast<const YGraphEditor&>(*steps.GetClientControl());
    const YGraphMapping mapping = graph.MakeMapping({0, 1, -1, 1});
    const YPoint corner = graph.GetScreenPosition();
    const auto at = [&](double x, double y) -> YPoint {
        return {corner.x + int(mapping.GetPixelX(x)), corner.y + int(mapping.GetPixelY(y))};
    };
    screen.Drag(at(0.07, 0.8), at(0.93, -0.8));
    // The drawn line falls from 0.8 to -0.8, so step 1 is expected near 0.57 and step 6 near
    // -0.57. The steps at both ends are left out.
    for (int i = 1; i < 7; ++i)
        EXPECT_NEAR(generator.stepValues[i], 0.8 - 1.6 * i / 7, 0.25) << i;
    EXPECT_TRUE(steps.GetDescriptor()->IsOpen());
}
