/*
 * Works the preset window as a person would, with real mouse and key events on a desktop of its
 * own. The fixture moves the event loop from running without a display to that desktop and back
 * again at the end. Its helpers find controls in the topmost window, turn their places into screen
 * coordinates and serve the loop after each action so that the effect can arrive. Results are
 * mostly read from the preset file and the plug-in's parameter, which shows what was really saved
 * and loaded.
 */
#include "dialogs/custom_editor.h"
#include "dialogs/dialogs.h"
#include "gui/content_control.h"
#include "presets/preset_manager.h"
#include "tests/support/desktop.h"
#include "tests/support/product.h"
#include "tests/support/styled_window.h"
#include "widgets/list_box.h"
#include "widgets/tree_control.h"

#include <cctype>
#include <optional>
#include <stdexcept>

namespace {

// The editor on a server with a person in front of it, who keeps presets.
struct PresetsOnDesktop : Product {
    PresetsOnDesktop()
    {
        SetPluginPresetsMaker(MakePluginPresets);
        Renew();
        // The windows and the loop are shut down first, because the loop has to be opened anew to
        // use the desktop, which exists by now as a member.
        YWindows::End();
        loop.Close();
        loop.Open();
        AddDialogs();
        editor.emplace(Get());
        editor->CreateContents();
        editor->GetWindow().ShowModeless(nullptr);
        Serve(50);
    }
    ~PresetsOnDesktop() override
    {
        // The editor refers to the plug-in and has to go before it. The loop leaves the desktop
        // here too, before the members are destroyed.
        editor.reset();
        plugin.reset();
        SetPluginPresetsMaker(nullptr);
        YWindows::End();
        loop.Close();
        loop.OpenWithoutDisplay();
    }

    void Serve(int turns)
    {
        // Each turn takes at least 2 ms, so 50 turns give the windows a tenth of a second or more.
        for (int i = 0; i < turns; ++i) {
            loop.Serve();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
    }
    void Await(const char* what, const std::function<bool()>& isSo)
    {
        // Stops after 2000 turns, some four seconds at least, and then names what it was waiting
        // for.
        for (int i = 0; i < 2000 && !isSo(); ++i)
            Serve(1);
        if (!isSo())
            throw std::runtime_error(what);
    }

    // The window on top of all others.
    YControl& GetTop()
    {
        YWindowDescriptor* window = editor->GetWindow().GetDescriptor();
        while (YWindowDescriptor* const owned = window->GetFirstVisibleOwnedWindow())
            window = owned;
        return static_cast<YControl&>(window->GetRoot());
    }
    bool IsEditorOnTop() { return &GetTop() == &editor->GetWindow(); }
    // The one nearest to the top.
    static YControl* Find(YControl& top, const YString& name)
    {
        // The list is also the queue of the search: children are added at its end while it is gone
        // through, so a control nearer to the top is met before a deeper one of the same name. The
        // loop goes by index because adding may move the elements.
        std::vector<YControl*> controls = {&top};
        for (size_t i = 0; i < controls.size(); ++i) {
            if (controls[i]->GetID() == name && controls[i]->IsVisibleInWindow())
                return controls[i];
            for (YControl* const child : controls[i]->GetChildren())
                controls.push_back(child);
        }
        return nullptr;
    }
    template<class Control = YControl>
    Control& Get(const char* name)
    {
        // Waits for the control and then looks it up afresh. The reference lasts no longer than
        // its window, so the tests ask again after each dialog. The type is taken on trust from
        // the caller.
        Await(name, [&] { return Find(GetTop(), name) != nullptr; });
        return static_cast<Control&>(*Find(GetTop(), name));
    }
    YTreeControl& GetTree() { return Get<YTreeControl>("tree"); }
    YListBox& GetList() { return Get<YListBox>("listbox"); }

    // --- Hands
    static YPoint OnScreen(const YControl& control, YPoint point)
    {
        // A window at 100 with a control at 30 inside it and a point at 5 inside that gives 135 on
        // the screen.
        const YRect window = control.GetWindow().GetDescriptor()->GetRect();
        const YPoint corner = control.GetPositionInWindow();
        return {window.left + corner.x + point.x, window.top + corner.y + point.y};
    }
    void Click(const YControl& control, YPoint point)
    {
        WaitUntilPressesCount();
        const YPoint place = OnScreen(control, point);
        desktop.Click(place.x, place.y);
        Serve(60);
    }
    void Click(const YControl& control)
    {
        Click(control, {control.GetEffectiveSize().width / 2, control.GetEffectiveSize().height / 2});
    }
    void Press(YControl& list, const char* button)
    {
        // Searches inside the given list and not the whole window, since the tree and the list
        // both have buttons such as "add" and "delete".
        YControl* const found = Find(list, button);
        if (!found)
            throw std::runtime_error(button);
        Click(*found);
    }
    void Answer(const char* text)
    {
        // Goes by the exact text on the button, among the direct children of the topmost window.
        for (YControl* const child : GetTop().GetChildren()) {
            const auto* const button = dynamic_cast<YControlContent*>(child);
            if (button && button->GetContent()->text == text)
                return Click(*child);
        }
        throw std::runtime_error(text);
    }
    void Type(const char* text)
    {
        for (const char* key = text; *key; ++key) {
            const char name[] = {*key, 0};
            // A letter is its own key name, but the space has to be called by a word.
            desktop.Type(*key == ' ' ? "space" : name);
        }
        Serve(30);
    }
    void TypeKey(const char* key)
    {
        desktop.Type(key);
        Serve(60);
    }
    void Drag(YPoint from, YPoint way)
    {
        WaitUntilPressesCount();
        desktop.MoveTo(from.x, from.y);
        Serve(10);
        desktop.Press();
        // Moves in ten steps, as a hand does, and ends exactly at the full way: for -80 the third
        // step is at -24 and the tenth at -80.
        for (int i = 1; i <= 10; ++i) {
            desktop.MoveTo(from.x + way.x * i / 10, from.y + way.y * i / 10);
            Serve(2);
        }
        desktop.Release();
        Serve(30);
    }

    void OpenPresets()
    {
        // Some actions close the preset window, and pressing the caption's button makes sense only
        // once it is gone. The last line waits until the new window is there.
        Await("the editor", [this] { return IsEditorOnTop(); });
        Click(Get("Button0")); // the first one of the caption
        Get("listbox");
    }
    void ClickEntry(int index)
    {
        const YRect rect = GetList().GetItemRect(index);
        Click(GetList(), {rect.left + 10, (rect.top + rect.bottom) / 2});
    }
    void ClickFolder(const char* name)
    {
        // The folder has to exist, or there is no item to click on.
        const YTreeControlItem* const item = GetTree().GetRoot()->FindChildByText(name);
        const YRect rect = GetTree().GetItemRect(*item);
        Click(GetTree(), {rect.right - 20, (rect.top + rect.bottom) / 2});
    }

    // "a [Live b]".
    std::string Read() const
    {
        // Reads the file and not the lists on screen, so the tests see what was saved.
        return Describe(*dynamic_cast<YPresetManagerBase&>(*Product::Get().GetPresets()).ReadFile());
    }
    static std::string Describe(const YXMLItem& item)
    {
        std::string text;
        // A folder is written as its name and, by recursion, its contents: an empty one gives
        // "[live: ]", and one with a preset beside it "[live: loud] soft".
        for (int i = 0; i < item.GetSubItemCount(); ++i) {
            const YXMLItem& child = item.GetSubItem(i);
            text += i > 0 ? " " : "";
            if (child.GetName() == "preset")
                text += child.GetAttribute("name").ToStdString();
            else
                text += "[" + child.GetAttribute("Name").ToStdString() + ": " + Describe(child) + "]";
        }
        return text;
    }

    // Set before the desktop and the editor are made. The export test finds its file in this
    // folder after typing a bare name.
    ChangedVariable home{"HOME", folder.path.string()};
    Desktop desktop;
    platform::EventLoop& loop = platform::EventLoop::Get();
    std::optional<YCustomEditor> editor;
    using Product::Get;
};

constexpr int Gain = 0;

} // namespace

TEST_F(PresetsOnDesktop, AreKeptLoadedAndArranged)
{
    plugin->SetParameter(Gain, 0.75);
    OpenPresets();
    // Adds a folder, which is then the selected one, so the preset added next lands inside it.
    Press(GetTree(), "add");
    Type("live");
    TypeKey("Return");
    EXPECT_EQ(Read(), "[live: ]");
    Press(GetList(), "add");
    Type("loud");
    TypeKey("Return");
    EXPECT_EQ(Read(), "[live: loud]");

    // Another one, beside the folder; then back by a double click.
    plugin->SetParameter(Gain, 0.25);
    OpenPresets();
    // A click on the root's row takes the selection out of the folder, so that "soft" is saved
    // beside it.
    Click(GetTree(), {60, GetTree().GetItemRect(*GetTree().GetRoot()).top + 8});
    Press(GetList(), "add");
    Type("soft");
    TypeKey("Return");
    EXPECT_EQ(Read(), "[live: loud] soft");
    OpenPresets();
    ClickFolder("live");
    ClickEntry(0);
    ClickEntry(0);
    Press(GetList(), "load");
    EXPECT_NEAR(plugin->GetParameter(Gain), 0.75, 1e-3);

    // Loading has left the window open, so the list is still there to press in. The answer No has
    // to leave the file as it was.
    Press(GetList(), "delete");
    Answer("No");
    EXPECT_EQ(Read(), "[live: loud] soft");
    Press(GetTree(), "rename");
    Type("studio");
    // Escape drops the new name, while Return further down keeps it.
    TypeKey("Escape");
    EXPECT_EQ(Read(), "[live: loud] soft");
    Press(GetTree(), "rename");
    Type("studio");
    TypeKey("Return");
    EXPECT_EQ(Read(), "[studio: loud] soft");

    plugin->SetParameter(Gain, 0.5);
    // Overwrites "loud", saved at 0.75, with 0.5. The parameter then goes to 0, so that the 0.5
    // found later has to come from the replaced preset.
    Press(GetList(), "replace");
    Answer("Yes");
    plugin->SetParameter(Gain, 0);
    OpenPresets();
    // The window opens again on the folder that was selected when it closed.
    EXPECT_EQ(GetTree().GetSelectedItem()->GetText(), "studio");
    Type("l"); // finds the entry
    TypeKey("Return");
    EXPECT_NEAR(plugin->GetParameter(Gain), 0.5, 1e-3);
    // Return agrees to the question. The folder goes together with the preset in it.
    Press(GetTree(), "delete");
    TypeKey("Return");
    EXPECT_EQ(Read(), "soft");
    ClickEntry(0);
    Press(GetList(), "delete");
    TypeKey("Return");
    EXPECT_EQ(Read(), "");
    TypeKey("Escape");
    EXPECT_TRUE(IsEditorOnTop());
}

TEST_F(PresetsOnDesktop, AreSteppedThrough)
{
    auto& presets = dynamic_cast<YPresetManagerBase&>(*Product::Get().GetPresets());
    // Three presets of one name, told apart only by their gain; the equal names must not make one
    // replace another.
    for (const double gain : {0.25, 0.5, 0.75}) {
        plugin->SetParameter(Gain, gain);
        presets.AddPreset("a");
    }
    const auto expect = [&](const char* button, double gain) {
        Click(Get(button));
        EXPECT_NEAR(plugin->GetParameter(Gain), gain, 1e-3);
    };
    expect("Button2", 0.25);
    expect("Button2", 0.5);
    expect("Button2", 0.75);
    // A step forward from the last preset comes round to the first, and a step back from there to
    // the last.
    expect("Button2", 0.25);
    expect("Button1", 0.75);

    // A random one.
    plugin->SetParameter(Gain, 0);
    // With the key held, the button that otherwise opens the window loads a preset at once.
    desktop.HoldKey("Control_L");
    Click(Get("Button0"));
    desktop.ReleaseKey("Control_L");
    // The lowest stored gain is 0.25, so any of the three passes, while the 0 set above shows that
    // nothing was loaded.
    EXPECT_GT(plugin->GetParameter(Gain), 0.2);
    EXPECT_TRUE(IsEditorOnTop());
}

TEST_F(PresetsOnDesktop, GoIntoFilesAndComeBack)
{
    OpenPresets();
    Press(GetList(), "add");
    Type("loud");
    TypeKey("Return");
    OpenPresets();
    Press(GetTree(), "export");
    // The name is typed without an ending; the file has to get ".ypresets" by itself.
    Type("mine");
    TypeKey("Return");
    EXPECT_TRUE(std::filesystem::exists(folder.path / "mine.ypresets"));
    // Made after the export, so the file does not contain it. It is selected when the import
    // starts.
    Press(GetTree(), "add");
    Type("live");
    TypeKey("Return");
    ASSERT_EQ(Read(), "loud [live: ]");
    Press(GetTree(), "import");
    Type("mine.ypresets");
    TypeKey("Return");
    Answer("Yes");
    // The imported preset lands in the selected folder and leaves the one outside it alone.
    EXPECT_EQ(Read(), "loud [live: loud]");
}

TEST_F(PresetsOnDesktop, WindowFollowsTheHand)
{
    OpenPresets();
    YWindowDescriptor& window = *GetTop().GetDescriptor();
    const YRect before = window.GetRect();
    // Taken 10 below the upper edge, the window moves as a whole, so all four sides shift by the
    // same amounts.
    Drag({before.left + 200, before.top + 10}, {-80, -30});
    EXPECT_EQ(window.GetRect(), (YRect{before.left - 80, before.top - 30, before.right - 80, before.bottom - 30}));
    // After the move the right edge is at before.right - 80, so this takes hold one pixel inside
    // the lower right corner. Pulling by 120 and 20 puts the edges at +40 and -10 from where they
    // began.
    Drag({before.right - 81, before.bottom - 31}, {120, 20});
    EXPECT_EQ(window.GetRect(), (YRect{before.left - 80, before.top - 30, before.right + 40, before.bottom - 10}));

    const int width = GetList().GetEffectiveSize().width;
    // Takes hold 2 pixels left of the list, at the border to its neighbour. Going 40 to the right
    // makes the list that much narrower, give or take 2.
    Drag(OnScreen(GetList(), {-2, 100}), {40, 0});
    EXPECT_NEAR(GetList().GetEffectiveSize().width, width - 40, 2);
}

// The host closes the editor whenever it likes.
TEST_F(PresetsOnDesktop, EditorClosesWithAQuestionOpen)
{
    OpenPresets();
    Press(GetTree(), "add");
    // The name for the new folder has not been entered yet. Closing has to end that question too,
    // and serving the loop lets it wind up before the editor itself is destroyed.
    editor->DestroyContents();
    Serve(50);
    editor.reset();
    Serve(50);
    // An unanswered question must not leave a folder in the file.
    EXPECT_EQ(Read(), "");
}
