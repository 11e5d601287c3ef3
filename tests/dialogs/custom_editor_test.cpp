/*
 * Drives the plug-in's editor with simulated mouse input and direct calls, then checks what
 * reached the parameters, the slots and a host that records. The fixture attaches that host,
 * builds the editor's contents and shows them in a window before a test body runs. Effects are
 * checked after a turn of the event loop, because input and commands take effect there. A modal
 * dialog is found as the first visible window owned by the editor's and is ended from outside, so
 * the call that opens it goes through the loop's Enter and the test can continue meanwhile.
 */
#include "dialogs/custom_editor.h"
#include "dialogs/dialogs.h"
#include "dialogs/main_menu.h"
#include "hosts/player/mix.h"
#include "plugin/configuration.h"
#include "styles/style.h"
#include "tests/support/product.h"
#include "tests/support/styled_window.h"
#include "widgets/button.h"
#include "widgets/selector.h"
#include "widgets/tracker.h"

#include <chrono>
#include <filesystem>
#include <set>
#include <thread>
#include <utility>

namespace {

// Keeps what the editor tells the host, so that a test can compare values with the gestures around
// them.
class RecordingHost final : public YAudioPluginAdapter {
public:
    void SendAutomation(int index, double value) override
    {
        sent.emplace_back(index, value);
        // Once set, this stays set: one value sent without a held gesture is still seen after
        // later correct ones, and clearing sent doesn't reset it.
        sentOutsideGesture |= !held.contains(index);
    }
    void GenerateMIDIEvent(int, const uint8_t*) override {}
    void ReportLatency() override { ++latencyReports; }
    bool ChangeEditorSize(int width, int height) override
    {
        // Agrees to whatever size is asked for and keeps the last one, to be compared with the
        // editor's own size.
        room = {width, height};
        return true;
    }
    void BeginGesture(int index) override { held.insert(index); }
    void EndGesture(int index) override { held.erase(index); }

    std::vector<std::pair<int, double>> sent;
    // A set, so it holds parameter indices without counting: two begins and one end of the same
    // index leave nothing held.
    std::set<int> held;
    bool sentOutsideGesture = false;
    int latencyReports = 0;
    YEditorSize room;
};

// The product with its editor open, in a window without a desktop.
struct CustomEditor : Product {
    CustomEditor()
    {
        AddDialogs();
        plugin->SetHostAdapter(&host, "Test");
        editor = std::make_unique<YCustomEditor>(Get());
        editor->CreateContents();
        GetWindow().ShowModeless(nullptr);
        PlainWindow::Turn();
        // Clicks are dropped right after a window was hidden, such as that of another test.
        std::this_thread::sleep_for(std::chrono::milliseconds(110));
    }
    ~CustomEditor() override
    {
        // The editor goes before the plug-in it was made from. The plug-in belongs to the base
        // class and would otherwise outlive host, a member of this class whose address it was
        // given.
        editor.reset();
        plugin.reset();
    }

    YControl& GetWindow() const { return editor->GetWindow(); }
    // Throws the missing name, so a renamed control fails its test with a readable message instead
    // of a null access. This overload would hide the one from Product, hence the using declaration
    // below.
    YControl& Get(const char* name) const
    {
        YControl* const found = FindControl(GetWindow(), name);
        if (!found)
            throw std::runtime_error(name);
        return *found;
    }
    using Product::Get;
    void Do(platform::InputEvent::Kind kind, YPoint point) const
    {
        PlainWindow::Turn([&] {
            platform::SimulateInput(GetWindow().GetDescriptor()->GetNativeWindow(), {.kind = kind, .point = point});
        });
    }
    void Drag(const char* name, YPoint distance) const
    {
        const YPoint middle = {Get(name).GetPositionInWindow().x + 20, MiddleOf(Get(name)).y}; // of a knob's dial
        Do(platform::InputEvent::LeftDown, middle);
        // Four equal steps, as a hand would move. Multiplying before dividing makes the last step
        // land exactly on the distance: -40 gives -10, -20, -30 and -40.
        for (int i = 1; i <= 4; ++i)
            Do(platform::InputEvent::MouseMove, {middle.x + distance.x * i / 4, middle.y + distance.y * i / 4});
        Do(platform::InputEvent::LeftUp, {middle.x + distance.x, middle.y + distance.y});
    }

    YWindowDescriptor& GetDialog() const
    {
        YWindowDescriptor* const dialog = GetWindow().GetDescriptor()->GetFirstVisibleOwnedWindow();
        if (!dialog)
            throw std::runtime_error("no dialog");
        return *dialog;
    }
    // Ends the dialog with the given result. The turn lets the code that waited for this answer
    // finish before the test looks at its effects.
    void Answer(YModalValue answer) const
    {
        GetDialog().EndModal(static_cast<int>(answer));
        PlainWindow::Turn();
    }
    void OpenMorphing() const
    {
        // The dialog must still be open when this returns, since the tests press in it and answer
        // it afterwards.
        platform::EventLoop::Get().Enter([&] { static_cast<YButton&>(Get("Morph")).Click({}); });
        PlainWindow::Turn();
        WaitUntilPressesCount();
    }
    // Across the window, from 0 to 1.
    void Morph(platform::InputEvent::Kind kind, double x) const
    {
        // Measured anew for each input, so 0.5 is the middle of the dialog whatever its size.
        const int width = static_cast<YControl&>(GetDialog().GetRoot()).GetSize().width;
        PlainWindow::Turn([&] {
            platform::SimulateInput(GetDialog().GetNativeWindow(),
                                    {.kind = kind, .point = {static_cast<int>(width * x), 60}});
        });
    }

    RecordingHost host;
    std::unique_ptr<YCustomEditor> editor;
};

} // namespace

TEST_F(CustomEditor, HasItsNaturalSize)
{
    const YSize size = GetWindow().GetSize();
    EXPECT_NEAR(size.width, 576, 4);
    EXPECT_NEAR(size.height, 390, 4);
}

TEST_F(CustomEditor, TellsTheHostOfDrags)
{
    for (const char* const name : {"InputGain.Editor", "depth"}) {
        host.sent.clear();
        Drag(name, {0, -40});
        PlainWindow::Turn();
        // Also guards the call of back() below, which needs at least one entry.
        ASSERT_FALSE(host.sent.empty()) << name;
        EXPECT_FALSE(host.sentOutsideGesture) << name;
        EXPECT_TRUE(host.held.empty()) << name;
        // The last value the host heard must be the one the plug-in ended up with, otherwise
        // recorded automation would differ from what was heard.
        EXPECT_NEAR(plugin->GetParameter(host.sent.back().first), host.sent.back().second, 1e-6) << name;
    }
}

TEST_F(CustomEditor, TellsTheHostOfTheGainThatAutoFinds)
{
    StereoSound mix(4800);
    YTestMix(48000).Fill(mix.left.data(), mix.right.data(), mix.Length());
    plugin->SetParameter(1, 0.75);
    plugin->SetAGC(true); // it listens all the same
    // Drops whatever the two settings above may have sent, so that the single entry expected at
    // the end comes from the measurement.
    host.sent.clear();
    static_cast<YButton&>(Get("Auto")).Click({});
    PlainWindow::Turn();
    ASSERT_TRUE(plugin->IsMeasuringGain());
    // Plays the same sound over and over until the plug-in stops measuring, with a turn in each
    // round so that the editor can keep up.
    while (plugin->IsMeasuringGain()) {
        Play(mix);
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        PlainWindow::Turn();
    }
    // The search may try what it likes, but the host hears one value, inside a gesture that is
    // closed again.
    ASSERT_EQ(host.sent.size(), 1u);
    EXPECT_FALSE(host.sentOutsideGesture);
    EXPECT_TRUE(host.held.empty());
}

TEST_F(CustomEditor, TellsTheHostNothingWhenTheSearchIsBrokenOff)
{
    static_cast<YButton&>(Get("Auto")).Click({});
    PlainWindow::Turn();
    ASSERT_TRUE(plugin->IsMeasuringGain());
    // No sound was played, so the measurement is still running here. Breaking it off must end it
    // without a gain being sent.
    platform::EventLoop::Get().BreakOff(GetWindow().GetDescriptor());
    PlainWindow::Turn();
    EXPECT_FALSE(plugin->IsMeasuringGain());
    EXPECT_TRUE(host.sent.empty());
}

TEST_F(CustomEditor, WritesOnlyStylesThatWereChanged)
{
    // The unchanged pass has to come first: the file that the second pass writes would still be
    // there and spoil the check.
    for (const bool changes : {false, true}) {
        platform::EventLoop::Get().Enter([&] { editor->EditStyle(); });
        PlainWindow::Turn();
        YWindowDescriptor* const dialog = GetWindow().GetDescriptor()->GetFirstVisibleOwnedWindow();
        ASSERT_TRUE(dialog);
        if (changes) {
            auto& slider = static_cast<YTracker&>(*FindControl(static_cast<YControl&>(dialog->GetRoot()), "resizey"));
            // Sets the value without a hand on the slider, so the change is announced separately
            // by PostChanged.
            slider.GetValue()->SetFromDisplayString("110 %");
            slider.PostChanged();
            PlainWindow::Turn();
        }
        dialog->EndModal(static_cast<int>(YModalValue::OK));
        PlainWindow::Turn();
        EXPECT_EQ(std::filesystem::exists(folder.path / "Arbenlo/Style.cfg"), changes);
    }
    // An empty configuration takes the 110 % out of the style again, so it doesn't linger after
    // this test.
    YStyle::Of(GetWindow()).LoadConfiguration(YXMLItem());
}

TEST_F(CustomEditor, PanicTellsTheHostTheLatencyAgain)
{
    // The button is searched among the hint sources and told apart by type and name, then its
    // event is sent directly without a mouse.
    for (YHintSource* const source : GetWindow().GetHintSources()) {
        if (auto* const button = dynamic_cast<YCaptionButton*>(source); button && button->name == "Panic")
            button->OnClick.Send({button});
    }
    // The counter is never cleared, so a report during construction of the editor would fail this
    // as well.
    EXPECT_EQ(host.latencyReports, 1);
}

TEST_F(CustomEditor, ShowsAndIsBuiltAnewInEachMode)
{
    for (const int mode : {0, 2, 1}) {
        YPluginConfiguration::SetEditorMode(mode);
        // Contents are built for the mode that is set at that time, so they are torn down and made
        // again. Controls found earlier are gone by then, which is why each round looks them up
        // anew.
        editor->DestroyContents();
        editor->CreateContents();
        editor->Relayout();
        PlainWindow::Turn();
        const YControl& gain = Get("OutputGain.Editor");
        const YControl& automatic = Get("Auto");
        EXPECT_NEAR(gain.GetPositionInWindow().y, automatic.GetPositionInWindow().y, 2) << mode;
        EXPECT_GE(gain.GetSize().width, 100) << mode;
        // Nothing is expected of the result; the drag shows that the rebuilt control can be found
        // and takes input.
        Drag("InputGain.Editor", {20, -20});
    }
}

TEST_F(CustomEditor, AsksTheHostForTheRoomThatAnotherModeNeeds)
{
    // The maker is set for the whole process, so it is put back to null at the end.
    SetPluginEditorMaker(MakePluginEditor);
    YPluginConfiguration::SetEditorMode(0);
    ASSERT_TRUE(plugin->DoCreateEditor());
    plugin->GetEditorSize();
    plugin->SetEditorOpen(true);
    plugin->GetEditor()->CreateNativeWindows();
    // The size in mode 0, which is the yardstick for the loop: mode 1 must ask for a different
    // room, and the return to mode 0 for this one again.
    const YEditorSize sliders = plugin->GetEditor()->GetSize();
    for (const int mode : {1, 0}) {
        YPluginConfiguration::SetEditorMode(mode);
        ASSERT_TRUE(plugin->CreateEditor());
        EXPECT_EQ(plugin->GetEditor()->GetSize(), host.room) << mode;
        EXPECT_EQ(host.room == sliders, mode == 0);
    }
    SetPluginEditorMaker(nullptr);
}

TEST_F(CustomEditor, KeepsSettingsInSlots)
{
    auto& slots = static_cast<YSelector&>(Get("presets"));
    const int gain = 0;
    plugin->SetParameter(gain, 0.25);
    const auto choose = [&](int slot) {
        const YPoint corner = slots.GetPositionInWindow();
        // Eight slots share the width evenly. With a width of 160 each takes 20, so slot 1 is
        // pressed at 20 + 10 = 30 from the left.
        const int width = slots.GetSize().width / 8;
        const YPoint place = {corner.x + width * slot + width / 2, corner.y + 5};
        Do(platform::InputEvent::LeftDown, place);
        Do(platform::InputEvent::LeftUp, place);
        PlainWindow::Turn();
    };
    choose(1);
    EXPECT_EQ(Get().GetCurrentSlot(), 1);
    plugin->SetParameter(gain, 0.75);
    // Slot 0 was left with 0.25 and slot 1 now has 0.75. Going back and forth shows that leaving a
    // slot stores its settings and entering it brings them back.
    choose(0);
    EXPECT_NEAR(plugin->GetParameter(gain), 0.25, 1e-6);
    choose(1);
    EXPECT_NEAR(plugin->GetParameter(gain), 0.75, 1e-6);
}

TEST_F(CustomEditor, ShowsTheSlotThatMidiChooses)
{
    // Slot 1 is visited first to switch its master off, so that the two slots differ in something
    // the editor displays.
    Get().OnChangePreset(1);
    Get().masterEnabled = false;
    Get().OnChangePreset(0);
    for (const int slot : {1, 0}) {
        Get().OnChangePreset(slot);
        // The slot is changed behind the selector's back, so the editor gets a little time to
        // notice before it is checked.
        std::this_thread::sleep_for(std::chrono::milliseconds(60));
        PlainWindow::Turn();
        EXPECT_EQ(static_cast<YSelector&>(Get("presets")).GetSelection(), slot);
        EXPECT_EQ(Get("MasterPluginParameters").enablesChildren, slot == 0);
    }
}

TEST_F(CustomEditor, MorphsIntoALetterThatNobodyNeeds)
{
    Get().OnChangePreset(1);
    plugin->SetParameter(0, 0.9);
    Get().masterEnabled = false;
    Get().OnChangePreset(5);
    plugin->SetParameter(0, 0.1); // F is in use, too
    Get().OnChangePreset(0);
    Get().midiControllers.controllers[0]->parameterName = "Output gain";
    Get().OnChangePreset(4); // which only looks at E
    Get().OnChangePreset(0);
    YSharedBufferPtr project;
    ASSERT_TRUE(plugin->SaveState(project));
    ASSERT_TRUE(plugin->LoadState(project.Data(), project.Size()));
    // Slot 0 has the master on and slot 1 has it off, and the nearer one decides: 0.4 gives on,
    // 0.6 and 0.9 give off. The results land in E, G and H, passing over F because it holds
    // settings of its own, and the fourth finds E again.
    const struct {
        double x;
        bool isSaturated;
        int slot;
    } steps[] = {{0.4, true, 4}, {0.6, false, 6}, {0.9, false, 7}, {0.4, true, 4}};
    for (const auto& [x, isSaturated, slot] : steps) {
        OpenMorphing();
        Morph(platform::InputEvent::LeftDown, x);
        Answer(YModalValue::OK);
        // A second question follows once the morphing is accepted, and it needs its own answer.
        Answer(YModalValue::Yes);
        EXPECT_EQ(Get().masterEnabled, isSaturated) << x;
        EXPECT_EQ(Get().GetCurrentSlot(), slot) << x;
        Get().OnChangePreset(0);
    }
    // Slot 0 never had its gain set, so the initial 0.5 must have survived four morphings that
    // started from it.
    EXPECT_EQ(plugin->GetParameter(0), 0.5);
}

TEST_F(CustomEditor, TouchesWhatItMorphsUntilTheHandLetsGo)
{
    Get().OnChangePreset(1);
    plugin->SetParameter(0, 0.9);
    Get().OnChangePreset(0);
    for (const bool isReleased : {true, false}) {
        OpenMorphing();
        Morph(platform::InputEvent::LeftDown, 0.3);
        // Gain is the one parameter in which the two slots differ, so it alone is touched, and one
        // move sends one value.
        EXPECT_EQ(host.held, std::set{0});
        host.sent.clear();
        Morph(platform::InputEvent::MouseMove, 0.4);
        EXPECT_EQ(host.sent.size(), 1u);
        EXPECT_EQ(host.held, std::set{0});
        // The gesture must end either way: when the button goes up, or when the dialog is
        // cancelled while it is still down. After a release the dialog is still open and has to be
        // cancelled too.
        if (isReleased)
            Morph(platform::InputEvent::LeftUp, 0.4);
        else
            Answer(YModalValue::Cancel);
        EXPECT_TRUE(host.held.empty()) << isReleased;
        if (isReleased)
            Answer(YModalValue::Cancel);
    }
    EXPECT_EQ(plugin->GetParameter(0), 0.5);
}

TEST_F(CustomEditor, AsksBeforeNewInstancesBeginWithOtherSettings)
{
    constexpr int SetDefaultSettings = 22;
    plugin->SetParameter(0, 0.9);
    // No has to come first, because Yes changes what later instances begin with.
    for (const auto& [answer, first] : {std::pair(YModalValue::No, 0.5), std::pair(YModalValue::Yes, 0.9)}) {
        platform::EventLoop::Get().Enter([&] { RunMainMenuCommand(*editor, SetDefaultSettings); });
        PlainWindow::Turn();
        Answer(answer);
        // Looks at a fresh instance, since the one being edited holds 0.9 whatever the answer is.
        EXPECT_NEAR(CreateCresturaPlugin()->GetParameter(0), first, 1e-6);
    }
}

TEST_F(CustomEditor, CancelledMorphingLeavesEachSlotWhatItHeld)
{
    const int gain = 0;
    plugin->SetParameter(gain, 0.2);
    Get().OnChangePreset(1);
    plugin->SetParameter(gain, 0.4);
    Get().OnChangePreset(0);
    // Runs the given step between the press and the cancelling, when the morphed values are in
    // place.
    const auto morph = [&](auto meanwhile) {
        OpenMorphing();
        Morph(platform::InputEvent::LeftDown, 0.5);
        // Makes sure that there is something to undo: halfway between 0.2 and 0.4 would be 0.3,
        // well over 0.05 away.
        EXPECT_GT(std::abs(plugin->GetParameter(gain) - 0.2), 0.05);
        meanwhile();
        Answer(YModalValue::Cancel);
    };
    morph([] {});
    EXPECT_NEAR(plugin->GetParameter(gain), 0.2, 1e-6);
    // The slot changes while the dialog is open. Cancelling must neither write the 0.2 of slot 0
    // into slot 1 nor leave the morphed value in slot 0.
    morph([&] { Get().OnChangePreset(1); });
    EXPECT_NEAR(plugin->GetParameter(gain), 0.4, 1e-6);
    Get().OnChangePreset(0);
    EXPECT_NEAR(plugin->GetParameter(gain), 0.2, 1e-6);
    YSharedBufferPtr project;
    ASSERT_TRUE(plugin->SaveState(project));
    plugin->SetParameter(gain, 0.9);
    // The loaded project holds 0.2, while the gain was 0.9 when the dialog opened. Cancelling must
    // not bring that older value back over the loaded one.
    morph([&] { plugin->LoadState(project.Data(), project.Size()); });
    EXPECT_NEAR(plugin->GetParameter(gain), 0.2, 1e-6);
}

TEST_F(CustomEditor, ALookAtTheMorphingLeavesTheHostInPeace)
{
    OpenMorphing();
    // Nothing was pressed in the dialog, so there is nothing to undo, and cancelling must keep
    // this value.
    plugin->SetParameter(0, 0.7); // the host's automation goes on
    Answer(YModalValue::Cancel);
    EXPECT_TRUE(host.sent.empty());
    EXPECT_NEAR(plugin->GetParameter(0), 0.7, 1e-6);
}

TEST_F(CustomEditor, TellsOnceWhyItLooksDifferent)
{
    auto& style = static_cast<YTexturedStyle&>(GetWindow().GetStyle());
    YXMLItem configuration;
    configuration.SetAttribute("Style", "Lost");
    style.LoadConfiguration(configuration);
    // Answers whether a message appeared, and closes it so that the next call can't count the same
    // one twice.
    const auto takeMessage = [&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(60));
        PlainWindow::Turn();
        YWindowDescriptor* const message = GetWindow().GetDescriptor()->GetFirstVisibleOwnedWindow();
        if (message)
            message->Close();
        PlainWindow::Turn();
        return message != nullptr;
    };
    EXPECT_TRUE(takeMessage());
    EXPECT_FALSE(takeMessage());
}

TEST_F(CustomEditor, ChangesNothingByBeingLookedAt)
{
    const auto save = [&] {
        YSharedBufferPtr bytes;
        EXPECT_TRUE(plugin->SaveState(bytes));
        return std::string(bytes.Bytes());
    };
    const std::string before = save();
    // Moves over a grid of 15 by 10 points, 40 pixels apart, so that many controls are hovered
    // without a press.
    for (int x = 5; x < 570; x += 40) {
        for (int y = 5; y < 385; y += 40)
            Do(platform::InputEvent::MouseMove, {x, y});
    }
    // The state is compared after closing, so neither hovering nor closing may alter a project.
    GetWindow().Close();
    EXPECT_EQ(save(), before);
}
