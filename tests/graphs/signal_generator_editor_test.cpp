/*
 * The tests change a YSignalGenerator through its editor and the windows this opens, and then ask
 * the generator itself, by GetValue() or its fields, what it would play. Input and clicks run
 * inside PlainWindow::Turn(), and Settle() follows where a result is needed, because changes are
 * computed a little later. When a test writes to the generator directly, it has to call
 * TellChange(), Refresh() or Actualise() for the editor to take notice. The last test sends random
 * input to whatever windows are open.
 */
#include "core/random.h"
#include "graphs/envelope_editor.h"
#include "graphs/harmonics_generator.h"
#include "graphs/signal_generator_editor.h"
#include "graphs/signal_generator_viewer.h"
#include "gui/style_drawer.h"
#include "streams/xml_item.h"
#include "tests/support/styled_window.h"
#include "widgets/button.h"
#include "widgets/edit.h"

#include <cmath>

namespace {

struct SignalGeneratorEditor : YEventTarget, testing::Test {
    SignalGeneratorEditor()
    {
        window.SetClientControl(&editor);
        window.ShowModeless(nullptr);
        PlainWindow::Turn();
        editor.OnChange.AddHandler(*this, &SignalGeneratorEditor::Hear);
    }
    void Hear(const YOnNotifyParams&) { ++changes; }
    // Until what was changed has been computed.
    void Settle()
    {
        // Sleeping and turning alternate, so that what gets ready during a sleep is taken up by
        // the turn after it.
        for (int i = 0; i < 5; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(3));
            PlainWindow::Turn();
        }
    }
    // A failed ASSERT leaves just this function, not the test that called it.
    static void Click(YControl& parent, const char* name)
    {
        auto* const button = static_cast<YButton*>(FindControl(parent, name));
        ASSERT_TRUE(button) << name;
        PlainWindow::Turn([=] { button->Click({}); });
    }
    // A window must be open already, as the first one found is used without a check.
    YControl& GetOpenWindow()
    {
        return static_cast<YControl&>(window.GetDescriptor()->GetFirstVisibleOwnedWindow()->GetRoot());
    }

    // The editor gets the address of the generator, so the generator is declared first and
    // destroyed last.
    YSignalGenerator generator;
    PlainWindow window;
    YSignalGeneratorEditor& editor = window.Add<YSignalGeneratorEditor>("editor", &generator);
    int changes = 0;
};

} // namespace

TEST_F(SignalGeneratorEditor, ShowsWhatSounds)
{
    generator.shape = 12.4;
    generator.operations.skew = 0.3;
    editor.TellChange();
    Settle();
    EXPECT_EQ(changes, 1);

    YControl& viewer = *FindControl(editor, "Viewer");
    const YSize size = viewer.GetSize();
    YBitmap picture(size.width, size.height);
    picture.Fill(YColor(0, 0, 0));
    YDrawerUsingStyle drawer(viewer, viewer.GetStyle(), &picture);
    viewer.Paint(drawer);
    // The curve is drawn inside a border of 5 pixels. With a height of 110, half is 50 and middle
    // is 54, so that a value of -1 lies in row 104, the last one inside the border.
    const int width = size.width - 10;
    const int half = (size.height - 10) / 2;
    const int middle = size.height - 6 - half;
    for (int column = 2; column < width - 2; ++column) {
        const double value = generator.GetValue(double(column) / width);
        const double next = generator.GetValue((column + 1.0) / width);
        // Near 0 it is not settled from which side to search, and where the curve is steep one
        // column covers several rows. Neither would give a row to compare.
        if (std::abs(value) < 0.1 || std::abs(next - value) > 0.02)
            continue;
        // The search goes inwards from the edge on the value's side, from the top for positive
        // values and from the bottom for negative ones, and so meets the outer edge of the curve.
        int row = value > 0 ? 0 : size.height - 1;
        while (picture.GetRow(row)[column + 5].red < 60)
            row += value > 0 ? 1 : -1;
        EXPECT_NEAR(row, middle - value * half, 1.6) << column;
    }
}

TEST_F(SignalGeneratorEditor, KeepsUpWithAFastMouse)
{
    // The changes come 0.2 ms apart and there is no Settle() afterwards, so the notices that are
    // counted must have come while the changes were still arriving.
    for (int i = 0; i < 200; ++i) {
        PlainWindow::Turn([&] { editor.TellChange(); });
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    EXPECT_GT(changes, 5);
}

TEST_F(SignalGeneratorEditor, RefusedShapesDontGoOnSounding)
{
    generator.envelopeDepth = 1;
    generator.Compute();
    const double before = generator.GetValue(0.25);
    // The first round refuses by the button and the second by Escape. The value to come back to is
    // taken once, before both, so the second round would also notice something left over from the
    // first.
    for (const bool byEscape : {false, true}) {
        Click(editor, "edit");
        auto& shapes = dynamic_cast<YEnvelopeEditor&>(GetOpenWindow());
        PlainWindow::Turn([&] { shapes.GetGraph().Change([](YEnvelope& envelope) { envelope.points[1].y = -0.5; }); });
        Settle();
        EXPECT_LT(generator.GetValue(0.25), 0) << "heard while it is drawn";
        if (byEscape) {
            PlainWindow::Turn([&] {
                // The key goes to the window with the shapes and not to the main one.
                platform::SimulateInput(shapes.GetDescriptor()->GetNativeWindow(),
                                        {.kind = platform::InputEvent::KeyDown, .key = platform::KeyEscape});
            });
        } else {
            Click(shapes, "cancelbutton");
        }
        Settle();
        EXPECT_EQ(generator.GetValue(0.25), before);
        EXPECT_FALSE(window.GetDescriptor()->GetFirstVisibleOwnedWindow());
    }
}

TEST_F(SignalGeneratorEditor, ShowsTheTransformationThatAHostLoads)
{
    YXMLItem project("generator");
    // The project is stored before the curve is bent, so it still holds a c of 0.
    generator.Store(project);
    Click(editor, "Advanced");
    auto& curve = static_cast<YEnvelopeEditorControl&>(*FindControl(GetOpenWindow(), "Transform"));
    PlainWindow::Turn([&] { curve.GetGraph().Change([](YEnvelope& envelope) { envelope.points[0].c = 0.5; }); });
    Settle();
    EXPECT_EQ(generator.operations.transform.points[0].c, 0.5);
    // Loading changes the generator while the window with the curve stays open. Actualise() is
    // called on the main editor and has to reach that window, too.
    generator.Load(project);
    PlainWindow::Turn([&] { editor.Actualise(); });
    Settle();
    EXPECT_EQ(curve.GetEnvelope().points[0].c, 0) << "or the next edit would bring the old one back";
}

TEST_F(SignalGeneratorEditor, OpensWithoutThePresetsSample)
{
    generator.analysis.sampleFilePath = "C:\\samples\\gone.wav";
    generator.SetHarmonicsFromWaveform(generator.GetCycle());
    // std::to_array copies the magnitudes. A reference would change along with the generator, and
    // the comparisons would mean nothing.
    const auto getLevels = [&] { return std::to_array(generator.analysis.magnitudes); };
    const auto levels = getLevels();
    editor.Refresh();
    Click(editor, "Generator");
    YControl& harmonics = GetOpenWindow();
    const auto* const log = static_cast<YEdit*>(FindControl(harmonics, "Log"));
    // The log is filled some time after the window opens, so this waits for its first text, for
    // 200 rounds at most.
    for (int i = 0; i < 200 && log->GetText().IsEmpty(); ++i)
        Settle();
    EXPECT_FALSE(log->GetText().IsEmpty());
    // The sample can't be loaded, and neither the magnitudes nor its path may be lost for that.
    EXPECT_EQ(getLevels(), levels);
    EXPECT_EQ(generator.analysis.sampleFilePath, "C:\\samples\\gone.wav");

    Click(harmonics, "NewSeed");
    Settle();
    EXPECT_NE(getLevels(), levels);
}

TEST_F(SignalGeneratorEditor, SurvivesRandomHands)
{
    using Input = platform::InputEvent;
    // Moves and releases of the left button are listed twice, so each of them is drawn in 2 of 11
    // cases.
    static constexpr Input::Kind Kinds[] = {Input::LeftDown, Input::MouseMove, Input::MouseMove,      Input::LeftUp,
                                            Input::LeftUp,   Input::RightDown, Input::RightUp,        Input::MouseWheel,
                                            Input::KeyDown,  Input::KeyUp,     Input::LeftDoubleClick};
    static constexpr int Keys[] = {platform::KeyTab, platform::KeyEscape, platform::KeyReturn, platform::KeyLeft};
    // Escape is among the keys below and would otherwise keep closing the main window.
    window.GetDescriptor()->closesOnEscape = false;
    int openWindows = 0;
    for (int i = 0; i < 3000; ++i) {
        if (i % 100 == 0)
            editor.Actualise();
        if (!window.GetDescriptor()->IsOpen())
            window.ShowModeless(nullptr); // they found its close button
        if (i % 20 == 0)
            WaitUntilPressesCount();
        // Counts the rounds in which a second window was open; without one the test would have
        // tried the main window alone.
        openWindows += window.GetDescriptor()->GetFirstVisibleOwnedWindow() != nullptr;
        YWindowDescriptor* target = window.GetDescriptor();
        // From the main window this goes on to an owned one with a chance of 3 in 4, and so on
        // from there, so open windows get most of the input while their owners still get some.
        while (DrawRandomIndex(4) && target->GetFirstVisibleOwnedWindow())
            target = target->GetFirstVisibleOwnedWindow();
        const YRect rect = target->GetRect();
        PlainWindow::Turn([&] {
            platform::SimulateInput(target->GetNativeWindow(),
                                    {.kind = Kinds[DrawRandomIndex(11)],
                                     .point = {DrawRandomIndex(rect.Width()), DrawRandomIndex(rect.Height())},
                                     .key = Keys[DrawRandomIndex(4)],
                                     .wheel = DrawRandomIndex(3) * 120 - 120});
        });
    }
    EXPECT_GT(openWindows, 0); // how many, chance decides
    // Whatever the random input has set, the wave must stay between -1 and 1, with a little room
    // for rounding.
    for (int i = 0; i < 100; ++i)
        ASSERT_LE(std::abs(generator.GetValue(i / 100.0)), 1.001);
}
