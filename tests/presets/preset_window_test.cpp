/*
 * Drives the preset window and the preset bar with simulated mouse and keyboard input while a
 * preset file lies in a temporary folder. Dialogs are rerouted to a scripted person, who gives
 * prepared answers and remembers what was said. Most tests write a file, open a window, press its
 * buttons and then compare the file, the lists, the owner's settings and the messages. As the file
 * is shared, some of them use several windows or processes at once, or change the file while a
 * question is open.
 */
#include "core/thread.h"
#include "plugin/configuration.h"
#include "presets/preset_bar.h"
#include "presets/preset_file.h"
#include "presets/preset_items.h"
#include "presets/preset_window.h"
#include "streams/memory_stream.h"
#include "tests/support/environment.h"
#include "tests/support/styled_window.h"
#include "tests/support/temporary_folder.h"
#include "tests/support/web_server.h"
#include "widgets/button.h"
#include "widgets/dialog_link.h"
#include "widgets/list_box.h"
#include "widgets/menu.h"
#include "widgets/tree_control.h"

#include <algorithm>
#include <csignal>
#include <gmock/gmock.h>
#include <random>
#include <set>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Settings of one attribute.
struct Owner final : YPresetTarget {
    bool StorePresetData(YXMLItem& item) override
    {
        // Empty settings stand for an owner with nothing to store, which lets the tests make
        // storing fail.
        if (settings.IsEmpty())
            return false;
        item.SetAttribute("own", settings);
        return true;
    }
    bool LoadPresetData(const YXMLItem& item) override
    {
        settings = item.GetAttribute("own");
        return true;
    }
    // The attribute alone decides: a preset with band='1' and no "own" belongs to another part of
    // the plugin.
    bool IsOwnPreset(const YXMLItem& preset) const override { return preset.HasAttribute("own"); }

    YString settings = "new";
};

// What the person answers, and is told.
struct Person {
    // Runs once, during the next question or message, to let something happen while the dialog is
    // open.
    static inline std::function<void()> whileAsked;
    static inline bool agrees;
    static inline std::vector<std::optional<YString>> texts; // the next one last
    // Questions, messages and the proposals of text and file dialogs, in the order they came.
    // Tests count them to tell a refusal from a question.
    static inline std::vector<std::string> heard;

    static void Hear(const YString& text)
    {
        heard.push_back(text.ToStdString());
        // Emptied before the call, so that a dialog opened by the callback doesn't start it again.
        // The local copy keeps the function alive while it runs.
        if (const auto meanwhile = std::exchange(whileAsked, nullptr))
            meanwhile();
    }
    static std::optional<YString> Answer(const YString& proposal)
    {
        Hear(proposal);
        // Without a prepared text the person accepts what is proposed.
        if (texts.empty())
            return proposal;
        const std::optional<YString> text = texts.back();
        texts.pop_back();
        return text;
    }
};

struct PresetWindow : testing::Test {
    PresetWindow()
    {
        std::filesystem::create_directories(folder.path / "Arbenlo");
        // The person's state is static and outlasts a test, so it is reset here. Otherwise one
        // test would begin with another's answers and messages.
        Person::whileAsked = nullptr;
        Person::agrees = true;
        Person::texts.clear();
        Person::heard.clear();
        DialogLink.showError = [](YControl&, const YString& text) { Person::Hear(text); };
        DialogLink.showInformation = [](YControl&, const YString& text) { Person::Hear(text); };
        DialogLink.askQuestion = [](YControl&, const YString& text, bool) {
            Person::Hear(text);
            return Person::agrees;
        };
        DialogLink.enterText = [](YControl&, const YString&, const YString& text) { return Person::Answer(text); };
        DialogLink.chooseFile = [](YControl&, bool, const YString&, const std::vector<YFileType>&, const YString&) {
            return Person::Answer("");
        };
    }
    // The dialog functions are global, too, and must not reach into later tests.
    ~PresetWindow() override { DialogLink = {}; }

    void Write(std::string presets) const
    {
        // Lets the tests write attributes in single quotes, without escapes or raw strings.
        std::replace(presets.begin(), presets.end(), '\'', '"');
        folder.Write("Arbenlo/Xpresets.xml", "<Xpresets>" + presets + "</Xpresets>");
    }
    // "a b [Live c [Loud]]", read from the file.
    std::string Read() const
    {
        YXMLItem root;
        root.LoadFromFile(folder / "Arbenlo/Xpresets.xml");
        return Describe(root);
    }
    static std::string Describe(const YXMLItem& item)
    {
        // Presets appear by name and folders as [name:contents], in document order. A folder
        // without name and contents gives "[:]", and a preset without a name leaves only the space
        // before it.
        std::string text;
        for (int i = 0; i < item.GetSubItemCount(); ++i) {
            const YXMLItem& child = item.GetSubItem(i);
            text += text.empty() ? "" : " ";
            if (child.GetName() == "preset")
                text += child.GetAttribute("name").ToStdString();
            else
                text += "[" + child.GetAttribute("Name").ToStdString() + ":" + Describe(child) + "]";
        }
        return text;
    }

    std::unique_ptr<YPresetWindow> Open()
    {
        auto window = std::make_unique<YPresetWindow>(manager, anchor);
        window->GetDescriptor()->savesState = false;
        window->ShowModeless(&anchor);
        PlainWindow::Turn();
        return window;
    }
    static YControl& Get(YControl& parent, const std::string& name)
    {
        // Looks at direct children only, which is why the tree and the list are reached through
        // the splitter.
        for (YControl* child : parent.GetChildren()) {
            if (child->GetID().ToStdString() == name)
                return *child;
        }
        throw std::runtime_error("no " + name);
    }
    static YTreeControl& GetTree(YControl& window)
    {
        return static_cast<YTreeControl&>(Get(Get(window, "splitter"), "tree"));
    }
    static YListBox& GetList(YControl& window)
    {
        return static_cast<YListBox&>(Get(Get(window, "splitter"), "listbox"));
    }
    static std::vector<std::string> GetListed(YControl& window)
    {
        std::vector<std::string> names;
        for (int i = 0; i < GetList(window).GetItemCount(); ++i)
            names.push_back(GetList(window).GetItem(i).GetText().ToStdString());
        return names;
    }
    static void Input(YControl& window, platform::InputEvent event)
    {
        WaitUntilPressesCount();
        PlainWindow::Turn([&] { platform::SimulateInput(window.GetDescriptor()->GetNativeWindow(), event); });
    }
    static void Click(YControl& window, YControl& control)
    {
        // The press alone may close and destroy the window, and then there is nothing left to send
        // the release to.
        const YWatch<YControl> self(&window);
        const YPoint point = MiddleOf(control);
        Input(window, {.kind = platform::InputEvent::LeftDown, .point = point});
        if (self)
            Input(window, {.kind = platform::InputEvent::LeftUp, .point = point});
    }
    static void ClickFolder(YControl& window, const char* button) { Click(window, Get(GetTree(window), button)); }
    static void ClickPreset(YControl& window, const char* button) { Click(window, Get(GetList(window), button)); }
    // Until the person was asked, or told why not.
    static void Import(YControl& window, const YString& path)
    {
        Person::heard.clear();
        Person::texts = {path};
        ClickFolder(window, "import");
        // The file dialog is heard first, then either the question or the refusal. The result may
        // come after the click, so this waits up to 500 * 10 ms = 5 s and leaves a missing answer
        // to the caller's checks.
        for (int i = 0; i < 500 && Person::heard.size() < 2; ++i) {
            YSleep(10);
            PlainWindow::Turn();
        }
    }
    static void SelectFolder(YControl& window, int row)
    {
        GetTree(window).SetSelectedItem(GetTree(window).GetItemAt(row), true);
    }

    // Declared in the order of dependence: the variable needs the folder's path, and the manager
    // the owner.
    TemporaryFolder folder;
    ChangedVariable data{"XDG_DATA_HOME", folder.path.string()};
    Owner owner;
    YPresetManagerBase manager{owner, "X"};
    PlainWindow anchor;
};

} // namespace

TEST_F(PresetWindow, KeepsAndLoadsSettings)
{
    auto window = Open();
    EXPECT_FALSE(Get(GetList(*window), "load").IsEnabled());
    // Answers are taken from the back: two empty ones, then "first". The dialog comes up again
    // after each empty one, with the text just entered as its proposal.
    Person::texts = {"first", "", ""}; // a name must be entered
    ClickPreset(*window, "add");
    EXPECT_THAT(Person::heard, ElementsAre("Preset 1", "", ""));
    // A successful addition closes the window, so it has to be opened again before each further
    // step that needs it.
    EXPECT_FALSE(window->GetDescriptor()->IsOpen());
    EXPECT_EQ(Read(), "first");

    owner.settings = "other";
    window = Open();
    ClickPreset(*window, "add");
    window = Open();
    EXPECT_THAT(GetListed(*window), ElementsAre("first", "Preset 2"));
    // The preset just added is the current one and is selected when the window opens.
    EXPECT_EQ(GetList(*window).GetSelectedIndex(), 1);
    GetList(*window).SetSelectedIndex(0);
    ClickPreset(*window, "load");
    EXPECT_EQ(owner.settings, "new");
    EXPECT_EQ(manager.GetCurrentIndex(), 0);

    owner.settings = "replaced";
    ClickPreset(*window, "replace");
    // Emptied, so that only a load by the Return key can bring "replaced" back.
    owner.settings = "";
    window = Open();
    Input(*window, {.kind = platform::InputEvent::KeyDown, .key = platform::KeyReturn});
    EXPECT_EQ(owner.settings, "replaced");

    owner.settings = ""; // nothing to store
    // The owner refuses to store, so neither button may change the file: no emptied preset and no
    // third entry.
    ClickPreset(*window, "replace");
    ClickPreset(*window, "add");
    EXPECT_EQ(Read(), "first Preset 2");
    Person::agrees = false;
    ClickPreset(*window, "delete");
    EXPECT_EQ(Read(), "first Preset 2");
    Person::agrees = true;
    ClickPreset(*window, "delete");
    EXPECT_EQ(Read(), "Preset 2");
    EXPECT_THAT(GetListed(*window), ElementsAre("Preset 2"));
}

TEST_F(PresetWindow, SaysWhenAPresetIsOfAnotherKind)
{
    Write("<preset name='a' own='a'/><preset name='b' band='1'/>");
    manager.SetCurrentIndex(0);
    const auto window = Open();
    GetList(*window).SetSelectedIndex(1);
    const std::string before = folder.Read("Arbenlo/Xpresets.xml");
    ClickPreset(*window, "load");
    ClickPreset(*window, "replace");
    const char* const refusal = "This preset belongs to another part of the plugin.";
    // The kind is checked before the person is asked, so there is one message for each button and
    // no question whether to replace.
    EXPECT_THAT(Person::heard, ElementsAre(refusal, refusal)) << "and no question";
    EXPECT_EQ(manager.GetCurrentIndex(), 0);
    EXPECT_EQ(folder.Read("Arbenlo/Xpresets.xml"), before);
}

TEST_F(PresetWindow, OpensWithThePresetThatWasLoaded)
{
    Write("<preset name='a' own='a'/><preset name='b' own='b'/><preset name='c' own='c'/>");
    auto window = Open();
    GetList(*window).SetSelectedIndex(1);
    ClickPreset(*window, "load");
    // Deleting "a" moves "b" from index 1 to 0. The new window must select "b" all the same, or
    // "replace" would overwrite "c".
    GetList(*window).SetSelectedIndex(0);
    ClickPreset(*window, "delete");
    owner.settings = "better";
    window = Open();
    ClickPreset(*window, "replace");
    manager.Step(1);
    EXPECT_EQ(owner.settings, "c");
    // "b" and "c" are left, so the second step wraps round to "b" and finds the replaced settings.
    manager.Step(1);
    EXPECT_EQ(owner.settings, "better");
}

TEST_F(PresetWindow, ArrangesFolders)
{
    Write("<preset name='a'/><Directory Name='Live'><preset name='b'/><Directory/></Directory>");
    const auto window = Open();
    // The root is selected at first, and it can't be deleted.
    EXPECT_FALSE(Get(GetTree(*window), "delete").IsEnabled());
    SelectFolder(*window, 1);
    EXPECT_THAT(GetListed(*window), ElementsAre("b"));
    ClickFolder(*window, "add");
    EXPECT_EQ(Read(), "a [Live:b [:] [New folder :]]");
    // The new folder is selected at once, so the list shows its contents: nothing.
    EXPECT_THAT(GetListed(*window), IsEmpty());
    Person::texts = {"Loud"};
    ClickFolder(*window, "rename");
    EXPECT_EQ(Read(), "a [Live:b [:] [Loud:]]");
    EXPECT_EQ(GetTree(*window).GetSelectedItem()->GetText(), "Loud");
    ClickFolder(*window, "delete");
    EXPECT_EQ(Read(), "a [Live:b [:]]");
    // The selection moves to the parent when the selected folder goes.
    EXPECT_EQ(GetTree(*window).GetSelectedItem()->GetText(), "Live");
    // Closes "Live". Adding a folder rebuilds the rows, and that must not open it again.
    GetTree(*window).ToggleOpen(*GetTree(*window).GetItemAt(1));
    SelectFolder(*window, 0);
    ClickFolder(*window, "add");
    EXPECT_FALSE(GetTree(*window).GetItemAt(1)->isOpen) << "as the person left it";
}

TEST_F(PresetWindow, StaysInTheRow)
{
    Write("<preset name='a'/><preset name='b'/><preset name='c'/><Directory Name='Live'><preset name='d'/><preset "
          "name='e'/></Directory>");
    const auto window = Open();
    const auto getSelected = [&] { return GetList(*window).GetSelectedItem()->GetText(); };
    // Row 1 is "b" in the root and "e" in "Live". The row number is kept when the folder changes,
    // and after a deletion, when "c" moves up into the place of "b".
    GetList(*window).SetSelectedIndex(1);
    SelectFolder(*window, 1);
    EXPECT_EQ(getSelected(), "e");
    SelectFolder(*window, 0);
    GetList(*window).SetSelectedIndex(1);
    ClickPreset(*window, "delete");
    EXPECT_EQ(getSelected(), "c");
}

// The file belongs to everybody.
TEST_F(PresetWindow, KeepsWhatOthersHaveStoredMeanwhile)
{
    Write("<preset name='a'/><preset name='b'/><Directory Name='Live'><preset name='c'/></Directory>");
    const char* const refusal = "The presets have been changed meanwhile. Please check your selection.";
    const auto window = Open();
    const auto other = Open();
    GetList(*window).SetSelectedIndex(1);
    GetList(*other).SetSelectedIndex(0);
    // Stores "d" while the question about "b" is open. The deletion must work on the file as it is
    // after the answer; writing back what was read before would lose "d".
    Person::whileAsked = [&] { manager.AddPreset("d"); };
    ClickPreset(*window, "delete");
    // This window still shows "b", which is gone, but its own selection "a" is unchanged and may
    // be deleted.
    ClickPreset(*other, "delete");
    EXPECT_EQ(Read(), "[Live:c] d");
    EXPECT_THAT(GetListed(*other), ElementsAre("d"));

    Person::heard.clear();
    const auto late = Open();
    SelectFolder(*late, 1);
    SelectFolder(*other, 1);
    // Puts "Preset 2" into "Live" while the other window still lists only "c" there.
    ClickPreset(*other, "add");
    ClickFolder(*late, "delete");
    EXPECT_EQ(Read(), "[Live:c Preset 2] d") << "nobody has seen the new one";
    EXPECT_EQ(Person::heard.back(), refusal);
    EXPECT_THAT(GetListed(*late), ElementsAre("c", "Preset 2"));
    // The refusal has brought the list up to date, so the person now sees both presets and the
    // same click is accepted.
    ClickFolder(*late, "delete");
    EXPECT_EQ(Read(), "d");
}

// Two programs with two windows each, and hands that do anything.
TEST_F(PresetWindow, LosesNothingThatNobodyHasChosen)
{
    using Names = std::set<std::string>;
    const auto getNames = [](const YXMLItem& item) {
        Names names;
        YPresetItems presets;
        CollectPresetItems(item, presets);
        for (const YXMLItem* preset : presets)
            names.insert(preset->GetAttribute("name").ToStdString());
        return names;
    };
    // Presses random buttons and logs which presets this process stored and which it chose to
    // delete. Whatever the order in which the processes meet, the file must end up with the stored
    // names less the deleted ones.
    const auto work = [&](int process) {
        std::ofstream stored(folder.path / ("stored" + std::to_string(process)));
        std::ofstream deleted(folder.path / ("deleted" + std::to_string(process)));
        // A fixed seed for each process makes its draws repeatable, though not the way the two
        // interleave.
        std::minstd_rand random(static_cast<unsigned>(process) + 1);
        const auto draw = [&random](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
        std::unique_ptr<YPresetWindow> windows[2];
        for (int i = 0; i < 80; ++i) {
            std::unique_ptr<YPresetWindow>& window = windows[draw(2)];
            if (!window || !window->GetDescriptor()->IsOpen())
                window = Open();
            YTreeControl& tree = GetTree(*window);
            YListBox& list = GetList(*window);
            SelectFolder(*window, draw(tree.GetRowCount()));
            // One more than the count, since an empty list would otherwise mean a remainder by
            // zero. The extra value lies just past the last entry.
            list.SetSelectedIndex(draw(list.GetItemCount() + 1));
            // Unique across both processes, as in "1.42", so that a name in the log stands for one
            // preset.
            const std::string name = std::to_string(process) + "." + std::to_string(i);
            Person::heard.clear();
            Person::texts = {YString::FromUTF8(name)};
            const auto press = [](YControl& parent, const char* button) {
                auto& pressed = static_cast<YButton&>(Get(parent, button));
                if (pressed.IsEnabled())
                    pressed.OnClick.Send({.sender = &pressed, .point = {}});
                // One message is the question itself. None means that the button was disabled, and
                // two that the action was refused or failed, which must not be logged.
                return Person::heard.size() == 1; // without a message behind the question
            };
            Names chosen;
            switch (draw(8)) {
            case 0:
                press(tree, "add");
                break;
            case 1:
                // Collected before the press, because the folder is gone afterwards. These are the
                // presets this window knows of; one that was deleted without being among them
                // shows up as a difference at the end.
                chosen = getNames(static_cast<YPresetFolder&>(*tree.GetSelectedItem()).element);
                if (!press(tree, "delete"))
                    chosen.clear();
                break;
            case 2:
                if (const YListBoxItem* const item = list.GetSelectedItem())
                    chosen = {item->GetText().ToStdString()};
                if (!press(list, "delete"))
                    chosen.clear();
                break;
            case 3:
                press(list, "replace");
                break;
            // Four of the eight draws add a preset, so the file keeps filling up despite the
            // deletions.
            default:
                if (press(list, "add"))
                    stored << name << std::endl;
            }
            for (const std::string& each : chosen)
                deleted << each << std::endl;
        }
    };
    pid_t processes[2];
    for (int i = 0; i < 2; ++i) {
        processes[i] = fork();
        if (processes[i] != 0)
            continue;
        // The logs are closed when this returns. That has to happen before _exit, which doesn't
        // run the destructors of the fixture.
        work(i);
        _exit(0);
    }
    Names expected;
    Names deleted;
    for (int i = 0; i < 2; ++i) {
        int status = -1;
        waitpid(processes[i], &status, 0);
        EXPECT_EQ(status, 0);
        const auto read = [&](const char* kind, Names& names) {
            std::istringstream lines(folder.Read(kind + std::to_string(i)));
            for (std::string name; lines >> name;)
                names.insert(name);
        };
        read("stored", expected);
        read("deleted", deleted);
    }
    // Two processes with 80 rounds each, half of them additions, store about 80. The bound makes
    // sure that enough was stored for the comparison to mean something.
    EXPECT_GT(expected.size(), 50u);
    // Only after both logs have been read, since a process may delete what the other one stored.
    for (const std::string& name : deleted)
        expected.erase(name);
    EXPECT_EQ(getNames(*manager.ReadFile()), expected);
}

TEST_F(PresetWindow, LeavesAFileAloneThatItCantRead)
{
    folder.Write("Arbenlo/Xpresets.xml", "<Xpresets><preset name=");
    const auto window = Open();
    ASSERT_EQ(Person::heard.size(), 1u);
    ClickPreset(*window, "add");
    ClickFolder(*window, "add");
    EXPECT_EQ(folder.Read("Arbenlo/Xpresets.xml"), "<Xpresets><preset name=");
    // One message on opening, then for each button a question and the same error again: 1 + 2 + 2.
    ASSERT_EQ(Person::heard.size(), 5u);
    EXPECT_EQ(Person::heard[2], Person::heard[0]);
    EXPECT_EQ(Person::heard[4], Person::heard[0]);
}

TEST_F(PresetWindow, StaysAsItWasWhenTheDiskIsFull)
{
    Write("<preset name='a'/><Directory Name='Live'/>");
    const auto window = Open();
    const std::string before = folder.Read("Arbenlo/Xpresets.xml");
    rlimit limit;
    getrlimit(RLIMIT_FSIZE, &limit);
    // Twenty bytes are less than the file needs, so writing fails partway. The hard limit stays as
    // it is, because a process without privileges couldn't raise it again.
    const rlimit full = {20, limit.rlim_max};
    // Passing the limit raises SIGXFSZ, which would end the process. When it is ignored, the write
    // fails with an error instead.
    const auto ignored = signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    ClickPreset(*window, "delete");
    ClickPreset(*window, "add");
    // Restored before the checks, so that output of the test itself isn't cut off.
    setrlimit(RLIMIT_FSIZE, &limit);
    signal(SIGXFSZ, ignored);
    EXPECT_EQ(Person::heard.size(), 4u) << "a question and a message each";
    EXPECT_TRUE(window->GetDescriptor()->IsOpen());
    EXPECT_THAT(GetListed(*window), ElementsAre("a"));
    EXPECT_EQ(folder.Read("Arbenlo/Xpresets.xml"), before);
    // Only the preset file is left, and no partly written one beside it.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path / "Arbenlo"), {}), 1);
}

TEST_F(PresetWindow, MayCloseWhileItAsks)
{
    Write("<preset name='a' own='1'/>");
    for (const char* button : {"add", "replace", "delete"}) {
        auto window = Open();
        // Destroys the window while its button handler is still waiting for the answer. After the
        // dialog the handler may not touch the window, and the file stays as it was.
        Person::whileAsked = [&] { window.reset(); };
        ClickPreset(*window, button);
        EXPECT_FALSE(window);
    }
    EXPECT_EQ(Read(), "a");
}

TEST_F(PresetWindow, PassesFoldersOn)
{
    Write("<preset name='a'/><Directory Name='Live'><preset name='b' own='1'/><Directory Name='Loud'/></Directory>");
    const auto window = Open();
    SelectFolder(*window, 1);
    Person::texts = {folder / "Live.ypresets"};
    ClickFolder(*window, "export");
    SelectFolder(*window, 2);
    // Row 2 is "Loud", which lies inside the exported folder. It receives the contents of "Live"
    // as they were exported, including an empty "Loud".
    Import(*window, folder / "Live.ypresets");
    EXPECT_EQ(Read(), "a [Live:b [Loud:b [Loud:]]]");
    EXPECT_NE(GetTree(*window).GetSelectedItem(), GetTree(*window).GetRoot()) << "a second file goes there, too";

    // An import into the root replaces everything there, so after each accepted document the file
    // holds just what that one brought.
    SelectFolder(*window, 0);
    const struct {
        const char* document;
        // Elements that are neither presets nor folders are dropped from an accepted document. A
        // single preset that can't be unpacked is enough to refuse the whole, as are other root
        // elements and documents that break off.
        const char* after; // null: refused without a question
    } cases[] = {
        {"<Directory Name='empty'/>", ""},
        {"<Ypresets><other/><preset name='x'/><preset own='1'/></Ypresets>", "x "},
        {"<Ypresets><Directory><other/><preset name='y' own='1'/></Directory></Ypresets>", "[:y]"},
        {"<Ypresets><preset name='x'/><preset name='y' compressed='1'>78</preset></Ypresets>", nullptr},
        {"<ycolorpresets><preset value='1'/></ycolorpresets>", nullptr},
        {"<Style><Font/></Style>", nullptr},
        {"<Style/>", nullptr},
        {"<Directory><preset name='x'", nullptr},
        {"<Directory><preset own='1'/>", nullptr},
        {"", nullptr},
    };
    for (const auto& [document, after] : cases) {
        const std::string before = Read();
        std::string text = document;
        std::replace(text.begin(), text.end(), '\'', '"');
        folder.Write("some.ypresets", text);
        Import(*window, folder / "some.ypresets");
        EXPECT_EQ(Read(), after ? after : before) << document;
        // The file dialog and one more: the question if the document is accepted, the reason if it
        // is refused.
        EXPECT_EQ(Person::heard.size(), 2u) << document;
    }
}

TEST_F(PresetWindow, LoadsOnlyFromADoubleClickOnAnEntry)
{
    Write("<preset name='a' own='a'/>");
    const auto window = Open();
    YListBox& list = GetList(*window);
    const YPoint corner = list.GetPositionInWindow();
    const YRect entry = list.GetItemRect(0);
    // Still in the list's column but 30 below its only entry, where a double click must not load
    // the selected preset.
    const YPoint beside = {corner.x + entry.left + 2, corner.y + entry.bottom + 30};
    const YPoint inside = {corner.x + entry.left + 2, corner.y + entry.top + 2};
    Input(*window, {.kind = platform::InputEvent::LeftDoubleClick, .point = beside});
    EXPECT_EQ(owner.settings, "new");
    Input(*window, {.kind = platform::InputEvent::LeftDoubleClick, .point = inside});
    EXPECT_EQ(owner.settings, "a");
}

TEST_F(PresetWindow, OpensFromItsButton)
{
    Write("<preset name='a'/>");
    PlainWindow editor;
    YPresetBar bar(editor, manager, YPresetBar::PreviousAndNext);
    bar.GetPresetButton().OnClick.Send({});
    PlainWindow::Turn();
    ASSERT_EQ(editor.GetDescriptor()->GetOwnedWindows().size(), 1u);
    bar.OpenWindow();
    // The second call finds the window that is already open.
    EXPECT_EQ(editor.GetDescriptor()->GetOwnedWindows().size(), 1u) << "one at a time";

    // However it is closed, it goes.
    const std::function<void(YControl&)> ways[] = {
        [](YControl& window) { Input(window, {.kind = platform::InputEvent::KeyDown, .key = platform::KeyEscape}); },
        [](YControl& window) { Click(window, Get(window, "closebutton")); },
        [](YControl& window) { ClickPreset(window, "add"); },
        [](YControl& window) {
            window.GetDescriptor()->closesOnFocusLoss = true;
            PlainWindow::Turn([] { platform::SimulatePressElsewhere(); });
        },
    };
    for (const auto& way : ways) {
        bar.OpenWindow();
        PlainWindow::Turn();
        // The window is reached through its focused control. It may be destroyed within the call,
        // so afterwards only the editor's list of owned windows is looked at.
        way(editor.GetDescriptor()->GetOwnedWindows().front()->focusedControl->GetWindow());
        EXPECT_TRUE(editor.GetDescriptor()->GetOwnedWindows().empty());
    }
}

TEST_F(PresetWindow, TellsWhyAStepLeadsNowhere)
{
    PlainWindow editor;
    YPresetBar bar(editor, manager, YPresetBar::PreviousAndNext | YPresetBar::Random);
    // Finds the bar's buttons by name among the editor's hint sources and sends the click
    // directly, so the editor needn't be shown.
    const auto step = [&](const char* name) {
        for (YHintSource* const source : editor.GetHintSources()) {
            if (auto* const button = dynamic_cast<YCaptionButton*>(source); button && button->name == name)
                button->OnClick.Send({button});
        }
    };
    const char* const nothing = "There are no presets for this part of the plugin yet.";
    Write("<preset name='a' band='1'/>");
    step("presetprevious");
    step("presetnext");
    EXPECT_THAT(Person::heard, ElementsAre(nothing, nothing));
    folder.Write("Arbenlo/Xpresets.xml", "<Xpresets><preset name=");
    step("presetnext");
    // An unreadable file must give its own message. Saying that there are no presets would be a
    // guess.
    EXPECT_NE(Person::heard.back(), nothing) << "nobody knows what the file holds";
    Write("<preset name='a' own='1'/>");
    step("presetprevious");
    EXPECT_EQ(owner.settings, "1");
    // The successful step adds no message to the three before it.
    EXPECT_EQ(Person::heard.size(), 3u);
    step("random");
    EXPECT_EQ(Person::heard.size(), 4u) << "a mix needs two";
}

TEST_F(PresetWindow, HasAMenuForWhatIsInNoFolder)
{
    PlainWindow editor;
    editor.ShowModeless(nullptr);
    YPresetBar bar(editor, manager, YPresetBar::Menu);
    const auto getOpen = [&] { return editor.GetDescriptor()->GetFirstVisibleOwnedWindow(); };
    const auto open = [&]() -> YControl& {
        PlainWindow::Turn([&] { bar.GetPresetButton().OnClick.Send({}); });
        return static_cast<YControl&>(getOpen()->GetRoot());
    };
    const auto choose = [&](int index) {
        auto& menu = dynamic_cast<YMenu&>(open());
        const YRect rect = menu.GetItemRect(index);
        const YPoint point = {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
        Input(menu, {.kind = platform::InputEvent::LeftDown, .point = point});
        Input(menu, {.kind = platform::InputEvent::LeftUp, .point = point});
    };
    // With no presets to list, the button opens the window itself instead of a menu.
    EXPECT_NE(dynamic_cast<YPresetWindow*>(&open()), nullptr) << "without a file";
    getOpen()->Close();

    Write(
        "<preset name='a &lt;b&gt;' own='1'/><Directory Name='Live'><preset name='c'/></Directory><preset name='d'/>");
    choose(0);
    EXPECT_EQ(owner.settings, "1");
    // Entry 1 is "d", as "c" lies in a folder and isn't in the menu. It has no "own" and is
    // refused.
    choose(1);
    EXPECT_THAT(Person::heard, ElementsAre("This preset belongs to another part of the plugin."));
    // Behind the two presets comes the entry that adds one. The proposed number counts the root's
    // presets only: two there, so "Preset 3".
    choose(2);
    EXPECT_EQ(Read(), "a <b> [Live:c] d Preset 3");
    // The added preset has moved the later entries down by one, and the one that opens the window
    // is now at 4.
    choose(4);
    EXPECT_NE(dynamic_cast<YPresetWindow*>(&static_cast<YControl&>(getOpen()->GetRoot())), nullptr);
    getOpen()->Close();
    choose(5);
    EXPECT_EQ(getOpen(), nullptr);
}

// Of people who have allowed it.
TEST_F(PresetWindow, ShowsWhatOthersShareWithoutWaiting)
{
    Write("<preset name='mine' own='1'/>");
    YXMLItem shared("shared");
    YXMLItem& preset = shared.AddSubItem("preset");
    preset.SetAttribute("name", "theirs");
    preset.SetAttribute("own", "2");
    preset.SetAttribute("ExchangeIndex", "1");
    YMemoryStream bytes;
    // The reply's body is this document, compressed and written as hex text.
    shared.SaveCompressed(bytes);
    const WebServer server({{"/exchange", "HTTP/1.0 200 OK\r\n\r\n" + bytes.ReadAllAsHex(true).ToStdString()}},
                           {{"cmd=send", "HTTP/1.0 200 OK\r\n\r\nOK\r\n"}});
    manager.exchangeAddress = YString::FromUTF8("http://127.0.0.1:" + std::to_string(server.port) + "/exchange");

    EXPECT_THAT(GetListed(*Open()), ElementsAre("mine"));
    // Until the exchange is allowed, opening a window must not send even a single request.
    EXPECT_THAT(server.requests, IsEmpty());
    YPluginConfiguration::SetOnlinePresetExchange(true);
    const auto window = Open();
    // The window opens with the local presets, and the shared ones are added when the reply
    // arrives. This waits for them for up to 5 s while events are handled.
    for (int i = 0; i < 500 && GetListed(*window).size() < 2; ++i) {
        YSleep(10);
        PlainWindow::Turn();
    }
    EXPECT_THAT(GetListed(*window), ElementsAre("mine", "theirs"));
    // The late arrivals must not move the selection away from "mine".
    EXPECT_EQ(GetList(*window).GetSelectedIndex(), 0) << "as it was";
}
