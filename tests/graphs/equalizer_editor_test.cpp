/*
 * Edits equalizer bands through the graph and the band window, and checks the settings, the events
 * sent and the sound. The fixture joins the editor to a dynamics plug-in: a change is written to
 * the log and handed to the module, so a test can ask either side. The log's letters are b for the
 * beginning of a gesture, c for a change and e for the end. Other tests measure the drawn response
 * against a processed tone, listen for clicks during a drag, and edit at random beside a sound
 * thread.
 */
#include "dsp/dynamics_plugin.h"
#include "graphs/equalizer_band_window.h"
#include "graphs/equalizer_editor.h"
#include "tests/graphs/graph_window.h"
#include "widgets/button.h"
#include "widgets/value_control.h"

#include <atomic>
#include <thread>

namespace {

constexpr double Rate = 48000;
using BandPoint = YEqualizerBase::BandPoint;

// A band of the plug-in whose sound hears with the equalizer that is edited.
class EqualizerEditor : public YEventTarget, public testing::Test {
protected:
    // Only bands 1 and 3 are on, which the tests rely on. The settings are shown before the
    // handlers are added, so the log starts empty.
    EqualizerEditor() : editor(window.Add<YEqualizerEditor>("Equalizer"))
    {
        module.thresholdBase = 0;
        module.ReserveBlock(256);
        module.SetFormatAndUpdate(1, Rate);
        window.SetClientControl(&editor);
        window.SetSize({600, 400});
        window.ShowModeless(nullptr);
        PlainWindow::Turn();
        WaitUntilPressesCount();
        for (int i = 0; i < YEqualizerBase::BandCount; ++i)
            settings.bands[i].enabled = i == 1 || i == 3;
        editor.Show(settings, Rate);
        editor.OnChange.AddHandler(*this, &EqualizerEditor::HearChange);
        editor.OnGestureBegin.AddHandler(*this, &EqualizerEditor::HearBegin);
        editor.OnGestureEnd.AddHandler(*this, &EqualizerEditor::HearEnd);
    }
    void HearChange(const YOnNotifyParams&)
    {
        log += 'c';
        module.ChangeSettings([this](auto& changed) { changed.equalizer = editor.GetSettings(); });
    }
    void HearBegin(const YOnNotifyParams&) { log += 'b'; }
    void HearEnd(const YOnNotifyParams&) { log += 'e'; }

    const BandPoint& Band(int index) const { return editor.GetSettings().bands[index]; }
    // Turns a place in the graph into a window pixel. x is the decimal logarithm of the frequency,
    // so 3 means 1000 Hz, and the gain is in decibels. With a single argument, the overload below
    // takes the number of a band instead and uses its place at the time of the call.
    YPoint At(double x, double gain) const
    {
        const auto& graph = static_cast<const YGraphEditor&>(*editor.GetClientControl());
        const YPointF pixel = graph.MakeMapping(graph.range).GetPixel({x, gain});
        const YPoint position = graph.GetPositionInWindow();
        return {position.x + int(std::lround(pixel.x)), position.y + int(std::lround(pixel.y))};
    }
    YPoint At(int band) const { return At(Band(band).x, Band(band).gain); }
    void DoAt(platform::InputEvent::Kind kind, YPoint point, uint8_t modifiers = 0)
    {
        window.Do({.kind = kind, .point = point, .modifiers = modifiers});
    }
    void ClickRight(YPoint point)
    {
        DoAt(platform::InputEvent::RightDown, point);
        DoAt(platform::InputEvent::RightUp, point);
    }
    // In blocks, as hosts do.
    float PlayTone(int blocks, float last, float& largestStep)
    {
        float block[256];
        float* buffers[] = {block};
        // The time is a member and goes on between calls, so the tone has no break of its own. The
        // last sample is handed in and returned for the same reason: steps across the borders of
        // blocks are measured too.
        for (int i = 0; i < blocks; ++i) {
            for (float& sample : block)
                sample = static_cast<float>(0.9 * std::sin(2 * M_PI * 100 * time++ / Rate));
            module.Process(buffers, buffers, 256);
            for (const float sample : block) {
                largestStep = std::max(largestStep, std::abs(sample - last));
                last = sample;
            }
        }
        return last;
    }

    YDynamicsAudioEffectPlugin module;
    YEqualizerBase settings;
    PlainWindow window;
    YEqualizerEditor& editor;
    std::string log;
    int time = 0;
};

// Gives the test with a sound thread a suite name of its own.
class EqualizerEditorThreads : public EqualizerEditor {};

} // namespace

TEST(EqualizerResponse, IsDrawnWhereItsSoundIs)
{
    YEqualizerProcessor equalizer;
    for (BandPoint& band : equalizer.bands)
        band.enabled = false;
    // A single band at 10^3 = 1000 Hz with a gain of 6 dB; the others are off.
    equalizer.bands[0] = {.x = 3, .gain = 6};
    equalizer.SetSampleRate(Rate);
    YEqualizerResponseGraph graph(equalizer);
    // Filling and frame lines are switched off because other green pixels in a column would shift
    // the middle that is measured below.
    graph.isFilled = false;
    GraphWindow window;
    window.AddGraph(graph);
    window.editor.hasFrameLines = false;
    const YGraphMapping mapping = window.editor.MakeMapping(graph.GetDefaultRange());
    YBitmap picture(600, 400);
    picture.Fill(YColor(0, 0, 0));
    YDrawerUsingStyle drawer(window.editor, window.editor.GetStyle(), &picture);
    graph.Paint(window.editor, drawer);

    for (const double frequency : {60.0, 500.0, 1000.0, 2000.0, 4000.0}) {
        std::vector<float> tone(48000);
        for (size_t i = 0; i < tone.size(); ++i)
            tone[i] = static_cast<float>(0.1 * std::sin(2 * M_PI * frequency * double(i) / Rate));
        YEqualizerProcessor::State state;
        equalizer.Process(state, tone.data(), tone.data(), int(tone.size()));
        double energy = 0;
        // The first half second is left out while the filter settles. The squares of a sine with
        // amplitude a add up to 24000 * a * a / 2 over the rest, so dividing by 12000 and taking
        // the root gives a. Divided by the 0.1 that went in, it is the gain.
        for (size_t i = 24000; i < tone.size(); ++i)
            energy += tone[i] * tone[i];
        const double expected = mapping.GetPixelY(20 * std::log10(std::sqrt(energy / 12000) / 0.1));
        // The middle of what the smooth line covers.
        double sum = 0;
        double weight = 0;
        const int x = int(std::lround(mapping.GetPixelX(std::log10(frequency))));
        // Averages the rows weighted by their brightness. Equal values in rows 50 and 51, for
        // example, give 50.5, which finds the line more finely than whole pixels do.
        for (int y = 0; y < picture.GetHeight(); ++y) {
            sum += y * picture.GetRow(y)[x].green;
            weight += picture.GetRow(y)[x].green;
        }
        EXPECT_NEAR(sum / weight, expected, 0.6) << frequency;
    }
    window.ExpectPartsLikeWhole();
}

TEST_F(EqualizerEditor, BandsFollowTheHandAndTouchesTellNobody)
{
    const YPoint edge = {At(1).x + 4, At(1).y - 4};
    window.Click(edge);
    EXPECT_EQ(log, "");
    const BandPoint before = Band(1);
    window.Press(edge);
    // The band was taken 4 pixels off its middle and must move by the one pixel that the pointer
    // does, not jump to it.
    window.Move({edge.x + 1, edge.y});
    EXPECT_NEAR(Band(1).x, before.x, 0.008);
    EXPECT_EQ(Band(1).gain, before.gain);
    // With Shift it stays at its frequency, with Ctrl it moves finely.
    const double x = Band(1).x;
    DoAt(platform::InputEvent::MouseMove, {edge.x + 50, edge.y - 40}, platform::ShiftKey);
    EXPECT_EQ(Band(1).x, x);
    const double gain = Band(1).gain;
    EXPECT_GT(gain, 3);
    window.Release({edge.x + 50, edge.y - 40});
    // One beginning, one change for each of the two moves, and one end. The click before left no
    // trace.
    EXPECT_EQ(log, "bcce");
    const YPoint point = At(1);
    DoAt(platform::InputEvent::LeftDown, point, platform::ControlKey);
    DoAt(platform::InputEvent::MouseMove, {point.x, point.y - 10}, platform::ControlKey);
    window.Release({point.x, point.y - 10});
    // With Ctrl a pixel is 0.0005 of the 48 dB between -24 and 24, so 10 pixels make 0.24 dB.
    EXPECT_NEAR(Band(1).gain, gain + 10 * 0.0005 * 48, 1e-9);
}

TEST_F(EqualizerEditor, HandlesAndWheelChangeTheWidth)
{
    const YPoint point = At(1);
    const double width = Band(1).width;
    // The handle is grabbed 30 pixels left of the band and pushed 10 pixels inwards, which takes
    // 10 * 0.005 = 0.05 off the width. A notch of the wheel then gives back 0.025.
    window.Press({point.x - 30, point.y});
    window.Move({point.x - 20, point.y});
    window.Release({point.x - 20, point.y});
    EXPECT_NEAR(Band(1).width, width - 10 * 0.005, 1e-9);
    window.Do({.kind = platform::InputEvent::MouseWheel, .point = point, .wheel = 120});
    EXPECT_NEAR(Band(1).width, width - 0.025, 1e-9);
    // A right click on a handle restores the width of a new band and doesn't open the band's
    // window.
    ClickRight({point.x + 30, point.y});
    EXPECT_EQ(Band(1).width, width);
    EXPECT_FALSE(editor.GetBandWindow());

    // They end where they are drawn to.
    settings.bands[1].width = 0.1;
    editor.Show(settings, Rate);
    // With a width of 0.1 the handle is shorter: 25 pixels from the middle misses it and leaves
    // the width alone, 19 pixels still hits it.
    ClickRight({point.x + 25, point.y});
    EXPECT_EQ(Band(1).width, 0.1);
    ClickRight({point.x + 19, point.y});
    EXPECT_EQ(Band(1).width, width);
}

TEST_F(EqualizerEditor, DoubleClicksSwitchBandsAndAddThem)
{
    // A double click on a band that is on switches it off.
    DoAt(platform::InputEvent::LeftDoubleClick, At(1));
    EXPECT_FALSE(Band(1).enabled);
    window.Release(At(1));
    // The nearest one that is off, with the settings of a new one. It follows the pointer.
    const YPoint place = At(Band(2).x, 10);
    DoAt(platform::InputEvent::LeftDoubleClick, place);
    EXPECT_TRUE(Band(2).enabled);
    EXPECT_NEAR(Band(2).gain, 10, 0.1);
    // The button is still down after the double click, so the new band goes along with the
    // pointer. Downwards means less gain.
    window.Move({place.x, place.y + 30});
    window.Release({place.x, place.y + 30});
    EXPECT_LT(Band(2).gain, 7);
}

TEST_F(EqualizerEditor, ListensWhileSomethingIsHeld)
{
    for (const auto press : {platform::InputEvent::LeftDown, platform::InputEvent::LeftDoubleClick}) {
        // Two arguments make this a place, 1000 Hz at 0 dB, and not band 3. A press with Shift has
        // to work as well when it arrives as a double click.
        DoAt(press, At(3, 0), platform::ShiftKey);
        EXPECT_TRUE(editor.GetSettings().listenToFrequency);
        EXPECT_NEAR(editor.GetSettings().listenedFrequency, 1000, 10);
        EXPECT_TRUE(module.GetSettings().equalizer.listenToFrequency);
        // Losing the capture must end the listening, in the plug-in too, or it would go on
        // sounding without a button held.
        editor.GetClientControl()->OnCaptureLost();
        PlainWindow::Turn();
        EXPECT_FALSE(module.GetSettings().equalizer.listenToFrequency);
    }

    // With the switch, a band is listened to itself.
    settings.autoListen = true;
    editor.Show(settings, Rate);
    window.Press(At(1));
    EXPECT_FALSE(editor.GetSettings().listenToFrequency);
    // The band's index goes to the module while it is held, and -1 stands for none.
    EXPECT_EQ(module.GetSettings().equalizer.autoListenBand, 1);
    window.Release(At(1));
    EXPECT_EQ(module.GetSettings().equalizer.autoListenBand, -1);
}

TEST_F(EqualizerEditor, TheWindowOfABandEditsItToo)
{
    settings.bands[3].order = 3;
    editor.Show(settings, Rate);
    ClickRight(At(3));
    ASSERT_TRUE(editor.GetBandWindow());
    YEqualizerBandWindow& band = *editor.GetBandWindow();
    // The caption counts bands from one, the index from zero.
    EXPECT_EQ(band.GetCaption(), "Band 4 settings");
    EXPECT_TRUE(FindControl(band, "Gain")->IsEnabled());
    EXPECT_FALSE(FindControl(band, "Order")->IsEnabled());
    static_cast<YButton*>(FindControl(band, "type5"))->Click({});
    PlainWindow::Turn();
    // This type has a slope but neither gain nor Q, so those two are disabled, and the order can
    // be stepped.
    EXPECT_EQ(module.GetSettings().equalizer.bands[3].type, YAudioFilters::LowPass6);
    EXPECT_FALSE(FindControl(band, "Gain")->IsEnabled());
    EXPECT_FALSE(FindControl(band, "Q")->IsEnabled());
    auto& order = static_cast<YControlValue&>(*FindControl(band, "Order"));
    order.StepBy(1);
    PlainWindow::Turn();
    // The step goes from order 3 to 4. The text agrees with 6 dB for each order counted from zero:
    // (4 + 1) * 6 = 30.
    EXPECT_EQ(order.GetValue()->GetDisplayString(), "30 dB/oct");
    EXPECT_EQ(module.GetSettings().equalizer.bands[3].order, 4);
}

TEST_F(EqualizerEditor, BandsAreCopied)
{
    // Looks the window up anew at each call, as it is opened for another band in between. The cast
    // is unchecked and needs the window's hint sources to be caption buttons. The click is sent
    // straight to the button's event, without the mouse.
    const auto click = [this](const char* name) {
        for (YHintSource* const source : editor.GetBandWindow()->GetHintSources()) {
            auto* const button = static_cast<YCaptionButton*>(source);
            if (button->name == name)
                button->OnClick.Send({button, button});
        }
    };
    settings.bands[3].type = YAudioFilters::Notch;
    settings.bands[3].harmonics[5] = false;
    editor.Show(settings, Rate);
    editor.OpenBandWindow(3);
    click("copy");
    editor.OpenBandWindow(1);
    click("paste");
    EXPECT_EQ(Band(1).type, YAudioFilters::Notch);
    EXPECT_FALSE(Band(1).harmonics[5]);
    EXPECT_NEAR(Band(1).x, Band(3).x, 1e-9);
    // Pasting is a single change without a gesture around it.
    EXPECT_EQ(log, "c");
    click("paste");
    EXPECT_EQ(log, "c") << "nothing has changed";
}

// The tone's own steps are the largest that may be heard.
TEST_F(EqualizerEditor, DragsDontClick)
{
    // The band sits at 10^2 = 100 Hz, the frequency of the tone, where a change of its gain
    // matters to the level that is heard.
    settings.enabled = true;
    settings.bands[1].x = 2;
    settings.bands[1].gain = -24;
    editor.Show(settings, Rate);
    module.ChangeSettings([&](auto& changed) { changed.equalizer = settings; });
    module.parameters[YDynamicsAudioEffectPlugin::Threshold]->SetValue(-12);
    module.UpdateParameters();
    float largest = 0;
    // Lets the sound settle for 200 blocks. The largest step is then forgotten, so that only the
    // drag is measured.
    float last = PlayTone(200, 0, largest);
    largest = 0;
    const YPoint from = At(1);
    const YPoint to = At(2, 24);
    window.Press(from);
    // A hundred moves take the gain from -24 to 24, with one block played after each. The division
    // comes last, so the final move lands exactly on the target.
    for (int i = 1; i <= 100; ++i) {
        window.Move({from.x, from.y + (to.y - from.y) * i / 100});
        last = PlayTone(1, last, largest);
    }
    EXPECT_EQ(Band(1).gain, 24);
    // A sine of 0.9 at 100 Hz moves by at most 0.9 * 2 * pi * 100 / 48000 = 0.01178 from one
    // sample to the next. Anything clearly above that would be a jump in the gain.
    EXPECT_LT(largest, 0.0119);
}

// While a host moves the same bands and the sound runs.
TEST_F(EqualizerEditorThreads, SurviveRandomHands)
{
    std::atomic<bool> ends = false;
    // The sound thread also sets the threshold between blocks, while changes from the editor reach
    // the module on the main thread.
    std::thread sound([&] {
        float block[256] = {};
        float* buffers[] = {block};
        while (!ends) {
            module.Process(buffers, buffers, 256);
            module.parameters[YDynamicsAudioEffectPlugin::Threshold]->SetValue(-DrawRandomIndex(20));
            module.UpdateParameters();
            std::this_thread::sleep_for(std::chrono::microseconds(100));
        }
    });
    using Kind = platform::InputEvent;
    static constexpr Kind::Kind kinds[] = {Kind::LeftDown,        Kind::LeftUp,    Kind::RightDown, Kind::RightUp,
                                           Kind::LeftDoubleClick, Kind::MouseMove, Kind::MouseMove, Kind::MouseWheel};
    static constexpr uint8_t keys[] = {0, 0, platform::ControlKey, platform::ShiftKey, platform::AltKey};
    for (int i = 0; i < 2000; ++i) {
        // Aims around a band, up to 60 pixels aside and 20 up or down, because input spread over
        // the whole window would seldom hit one.
        const YPoint near = At(DrawRandomIndex(YEqualizerBase::BandCount));
        window.Do({.kind = kinds[DrawRandomIndex(8)],
                   .point = {std::clamp(near.x + DrawRandomIndex(120) - 60, 20, 580), // not the window's borders
                             std::clamp(near.y + DrawRandomIndex(40) - 20, 20, 380)},
                   .modifiers = keys[DrawRandomIndex(5)],
                   .wheel = 120 * (DrawRandomIndex(3) - 1)});
        if (i % 50 == 0) {
            // Starts from the editor's present settings and moves one band to 100, 1000 or 10000
            // Hz. This can happen during a drag, which has to cope with a band that is suddenly
            // elsewhere.
            settings = editor.GetSettings();
            settings.autoListen = DrawRandomIndex(2);
            settings.bands[DrawRandomIndex(6)].x = 2 + DrawRandomIndex(3);
            editor.Show(settings, Rate);
        }
        // Whatever was dragged, turned or shown, the bands must stay within their limits after
        // each step.
        for (const BandPoint& band : editor.GetSettings().bands) {
            ASSERT_TRUE(band.x >= YEqualizerBase::LowestX && band.x <= YEqualizerBase::HighestX);
            ASSERT_LE(std::abs(band.gain), 24);
            ASSERT_TRUE(band.width >= 0 && band.width <= 1);
        }
    }
    ends = true;
    sound.join();
}
