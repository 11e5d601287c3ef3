/*
 * Drives the controller editor and the parameter selector with real clicks, and compares the
 * result with the controller records of the plug-in. MIDI input is imitated by sending the learn
 * event directly, and a small host adapter records automation. The windows run on the event loop,
 * so a test turns it after a click before it reads the outcome. The records are shared: the
 * editor, the host parameters and the presets all change the same ones.
 */
#include "dialogs/controller_editor.h"
#include "dialogs/custom_editor.h"
#include "dialogs/dialogs.h"
#include "dialogs/parameter_selector.h"
#include "tests/support/product.h"
#include "tests/support/real_clicks.h"
#include "widgets/button.h"
#include "widgets/list_box.h"
#include "widgets/tracker.h"
#include "widgets/tree_control.h"

#include <map>
#include <optional>

namespace {

// Windows that belong to an editor's.
struct MIDIWindows : Product {
    MIDIWindows() { owner.ShowModeless(nullptr); }

    // Null when no owned window is visible; a root that is no control makes the cast throw.
    YControl* GetOwnedWindow() const
    {
        YWindowDescriptor* const window = owner.GetDescriptor()->GetFirstVisibleOwnedWindow();
        return window ? &dynamic_cast<YControl&>(window->GetRoot()) : nullptr;
    }
    // Nothing while the window waits.
    std::optional<int> Select(int present, const char* group, const char* name, const char* button)
    {
        std::optional<int> answer;
        // The selector only returns once its window is closed, and the answer is written through a
        // reference. The button clicked below must therefore close the window before this method
        // ends.
        platform::EventLoop::Get().Enter([&] { answer = ShowParameterSelector(*plugin, owner, present); });
        PlainWindow::Turn();
        YControl& window = *GetOwnedWindow();
        if (group) {
            auto& tree = FindControl<YTreeControl>(window, "tree");
            // The group must be a text directly below the root, as the lookup is used without a
            // check. It is "Band 3" here, not the full name "Band 3 - Knee size".
            ClickOn(tree, tree.GetItemRect(*tree.GetRoot()->FindChildByText(group)));
        }
        if (name) {
            auto& list = FindControl<YListBox>(window, "list");
            ClickOn(list, list.GetItemRect(list.IndexOfText(name)));
        }
        ClickOn(FindControl<YControl>(window, button));
        // Lets the waiting call come back and fill in the answer.
        PlainWindow::Turn();
        return answer;
    }

    PlainWindow owner;
};

} // namespace

TEST_F(MIDIWindows, SelectorChangesOnlyWhatWasChosen)
{
    const int gain = Find("Input gain");
    const int knee = Find("Band 3 - Knee size");
    // Okay without a choice and without a present parameter answers -1, the same as cancel.
    EXPECT_EQ(Select(-1, nullptr, nullptr, "okbutton"), -1);
    EXPECT_EQ(Select(-1, "Band 3", "Knee size", "okbutton"), knee);
    EXPECT_EQ(Select(gain, nullptr, nullptr, "okbutton"), gain); // whatever was chosen last
    EXPECT_EQ(Select(knee, nullptr, nullptr, "okbutton"), knee);
    // Cancel answers neither the present parameter nor the one just clicked.
    EXPECT_EQ(Select(gain, "Band 3", "Knee size", "cancelbutton"), -1);
}

TEST_F(MIDIWindows, OneThingLearnsAtATime)
{
    // Opens on row 3 and is already learning, so the first event below counts without a click on a
    // learn button.
    YControllerEditor editor(&owner, Get(), 3, true);
    editor.ShowModeless(&owner);
    PlainWindow::Turn();
    auto& list = FindControl<YListBox>(editor, "Controllers");
    EXPECT_EQ(list.GetSelectedIndex(), 3);
    const auto& records = Get().midiControllers.controllers;
    Get().midiControllers.controllersEnabled = true;
    editor.Refresh();
    // A click on row 3, already selected, lets learning go on, so it takes 70 - 3 = 67. The click
    // on row 0 ends it, so the code 70 reaches neither record: row 3 keeps 67 and row 0 its 1.
    for (const int row : {3, 0}) {
        ClickOn(list, list.GetItemRect(row)); // another row ends it
        // Taken after the click, so that only an action caused by the learned event is later than
        // this.
        const auto before = std::chrono::steady_clock::now();
        Get().OnMIDILearn.Send({.channel = 5, .code = 70 - row});
        EXPECT_EQ(platform::EventLoop::Get().GetLastAction() > before, row == 3) << "the host hears of what it learned";
        EXPECT_EQ(records[3]->controller, 67);
        EXPECT_EQ(records[3]->channel, 5);
        EXPECT_EQ(records[0]->controller, 1);
    }
    // Learning a controller must leave the note of a record alone.
    EXPECT_EQ(Get().midiControllers.notes[0]->note, 48);

    // A click on the check box both ticks the row and selects it.
    ClickOn(list, list.GetItemCheckRect(1));
    PlainWindow::Turn();
    EXPECT_TRUE(records[1]->enabled.toggle.value);
    EXPECT_EQ(list.GetSelectedIndex(), 1);
    ClickOn(list, list.GetItemRect(0));

    auto& learn = FindControl<YButton>(FindControl<YControl>(editor, "MIDI"), "Button0");
    EXPECT_FALSE(learn.IsSwitched());
    ClickOn(learn);
    EXPECT_TRUE(learn.IsSwitched());
    Get().OnMIDILearn.Send({.channel = 5, .code = 90});
    // The learn button serves the selected row, which is row 0 since the last click in the list.
    EXPECT_EQ(records[0]->controller, 90);
    EXPECT_EQ(records[3]->controller, 67);

    // Starting to learn for the preset switch ends learning for the row. The next code goes to the
    // preset controller alone, and row 0 keeps its 90.
    ClickOn(FindControl<YButton>(FindControl<YControl>(editor, "PresetSwitchTrigger"), "Button1"));
    EXPECT_FALSE(learn.IsSwitched());
    Get().OnMIDILearn.Send({.channel = 5, .code = 64});
    EXPECT_EQ(Get().presetController.controller, 64);
    EXPECT_EQ(records[0]->controller, 90);
}

TEST_F(MIDIWindows, TickedRowsStayBelowTheMouse)
{
    Get().midiControllers.controllersEnabled = true;
    YControllerEditor editor(&owner, Get());
    editor.ShowModeless(&owner);
    PlainWindow::Turn();
    auto& list = FindControl<YListBox>(editor, "Controllers");
    // The row at the bottom edge, of which only a part is visible.
    const int last = list.GetItemIndexAt({0, list.GetClientRect().bottom});
    ASSERT_GT(list.GetItemRect(last).bottom, list.GetClientRect().bottom) << "it is cut";
    const YRect check = list.GetItemCheckRect(last);
    for (const bool isOn : {true, false}) {
        // The rectangle is the one from before the first click. If the list scrolled to show the
        // whole row, the second click would hit another one and the tick would stay.
        ClickOn(list, check);
        PlainWindow::Turn();
        EXPECT_EQ(Get().midiControllers.controllers[last]->enabled.toggle.value, isOn);
    }
    EXPECT_EQ(list.GetSelectedIndex(), last);
}

TEST_F(MIDIWindows, PositionsSpeakLikeTheParameterThatIsMoved)
{
    YControllerRecord& record = *Get().midiControllers.controllers[0];
    YControllerEditor editor(&owner, Get());
    editor.ShowModeless(&owner);
    YValue& value = *FindControl<YTracker>(editor, "Value").GetValue();
    // Without a parameter the value is written in percent, so "50%" is stored as 0.5.
    value.SetFromDisplayString("50%");
    EXPECT_EQ(record.value.number.value, 0.5);
    record.parameterName = "Input gain";
    // Finds the parameter for the name just set. From here on the same 0.5 must read as that
    // parameter writes it.
    Get().ResolveMIDIParameters();
    EXPECT_EQ(value.GetDisplayString(), plugin->GetParameterValueNameFrom01(record.parameter, 0.5));
    value.SetFromDisplayString("1000 dB");
    // More than the parameter allows ends at the top of the range, which is 1.
    EXPECT_EQ(record.value.number.value, 1);
}

TEST_F(MIDIWindows, HostsMovePositionsAndHearOfThem)
{
    struct Host final : YAudioPluginAdapter {
        // Keeps the last value sent for each parameter, to compare it with the plug-in's own.
        void SendAutomation(int index, double value) override { sent[index] = value; }
        void GenerateMIDIEvent(int, const uint8_t*) override {}
        std::map<int, double> sent;
    } host;
    plugin->SetHostAdapter(&host, "Test");
    Get().midiControllers.controllersEnabled = true;
    YControllerEditor editor(&owner, Get());
    editor.ShowModeless(&owner);
    PlainWindow::Turn();
    auto& depth = FindControl<YTracker>(editor, "Depth");
    const int index = Find("MIDI controllers - Controller 1 Range");
    plugin->SetParameter(index, 0.25);
    // The request runs inside the loop, and the timer then brings the new value to the control,
    // which shows 0.25 as "25.0%".
    PlainWindow::Turn([&] { plugin->OnAutomationUpdateRequest(); });
    editor.OnTimer();
    EXPECT_EQ(depth.GetContent()->GetText(), "25.0%");
    // Where exactly the click lands does not matter: the value must change, and the host must hear
    // the same one.
    ClickOn(depth, {0, 0, depth.GetSize().width / 2, depth.GetSize().height - 1});
    EXPECT_NE(plugin->GetParameter(index), 0.25);
    EXPECT_EQ(host.sent[index], plugin->GetParameter(index));
    // The host adapter lives on the stack of this test and the plug-in in the fixture, so it must
    // be detached before it goes away.
    plugin->SetHostAdapter(nullptr, "");
}

TEST_F(MIDIWindows, PresetsHoldAllAssignments)
{
    YControllerRecord& record = *Get().midiControllers.controllers[31];
    record.enabled.toggle.value = true;
    record.parameterName = "Input gain";
    YControllerEditor editor(&owner, Get());
    YPresetTarget& target = editor;
    YXMLItem preset("preset");
    ASSERT_TRUE(target.StorePresetData(preset));
    record.enabled.toggle.value = false;
    record.parameterName = "";
    // An item without stored assignments is refused with false.
    EXPECT_FALSE(target.LoadPresetData(YXMLItem("preset")));
    EXPECT_TRUE(target.LoadPresetData(preset));
    EXPECT_TRUE(record.enabled.toggle.value);
    // The test does not resolve the name itself, so loading the preset must have done it.
    EXPECT_EQ(record.parameter, Find("Input gain"));
}

TEST_F(MIDIWindows, NothingLearnsOrChangesOnceTheWindowIsClosed)
{
    const auto save = [&] {
        YSharedBufferPtr bytes;
        EXPECT_TRUE(plugin->SaveState(bytes));
        return std::string(bytes.Bytes());
    };
    const std::string before = save();
    AddDialogs();
    YCustomEditor editor(Get());
    editor.CreateContents();
    editor.GetWindow().ShowModeless(nullptr);
    // The second call must not leave another editor listening: after the one visible window is
    // closed, no handler may remain.
    for (int i = 0; i < 2; ++i) {
        editor.EditControllers();
        PlainWindow::Turn();
    }
    EXPECT_TRUE(Get().OnMIDILearn.HasHandlers());
    YWindowDescriptor* const window = editor.GetWindow().GetDescriptor()->GetFirstVisibleOwnedWindow();
    ASSERT_TRUE(window);
    window->Close();
    PlainWindow::Turn();
    EXPECT_FALSE(Get().OnMIDILearn.HasHandlers());
    // Opening and closing the editor without a change must leave the saved state the same, byte
    // for byte.
    EXPECT_EQ(save(), before);
}

using MIDIWindowsThreads = MIDIWindows;

TEST_F(MIDIWindowsThreads, ShowWhatTheHostLoadsMeanwhile)
{
    const auto& record = Get().midiControllers.controllers[0];
    record->enabled.toggle.value = true;
    record->parameterName = "Input gain";
    YControllerEditor editor(&owner, Get());
    editor.ShowModeless(&owner);
    // The editor refreshes on the event loop while the plug-in is being loaded, so it reads the
    // records as they change.
    LoadWhile([&] { PlainWindow::Turn([&] { editor.Refresh(); }); });
    // The first row is named after its parameter, and the assignment made above must still be
    // there after the loads.
    EXPECT_EQ(FindControl<YListBox>(editor, "Controllers").GetSelectedText(), "Input gain");
}
