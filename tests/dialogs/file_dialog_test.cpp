/*
 * Checks a file dialog against real files in a temporary folder: which path it yields, how it
 * follows folders, and when it renames, deletes, complains or ends. Tests put it into a folder
 * through its stored state, and show it where buttons or the mouse are needed. Results are judged
 * by the chosen path relative to that folder, by whether another window opened above the dialog,
 * and by whether the dialog is still visible. Folders are often made or removed behind its back,
 * so the order of these steps matters.
 */
#include "core/path.h"
#include "dialogs/dialogs.h"
#include "dialogs/file_dialog.h"
#include "gui/window_descriptor.h"
#include "streams/xml_item.h"
#include "tests/support/environment.h"
#include "tests/support/styled_window.h"
#include "tests/support/temporary_folder.h"
#include "widgets/edit.h"

#include <filesystem>
#include <fstream>

namespace {

// A dialog that stands in a folder with two files.
struct FileDialog : testing::Test {
    FileDialog()
    {
        // Two names match xml, one of them in capitals, and the third is left out by that filter.
        // A list for xml thus has a.xml at index 0 and b.XML at index 1.
        for (const char* const name : {"a.xml", "b.XML", "c.txt"})
            std::ofstream(folder.path / name) << "x";
    }
    // The folder is given through the state, as if remembered from an earlier use. The dialog
    // isn't shown yet; tests that press something do that themselves.
    std::unique_ptr<YFileDialog> Open(YFileDialog::Mode mode, std::initializer_list<const char*> extensions) const
    {
        YFileType type = {"Documents", {}};
        for (const char* const extension : extensions)
            type.extensions.Add(extension);
        auto dialog = std::make_unique<YFileDialog>(nullptr, mode, "TestFiles", "Choose", std::vector{type});
        YXMLItem state("state");
        state.SetAttribute("Path", YString::FromUTF8(folder.path.c_str()));
        dialog->LoadState(state);
        return dialog;
    }
    // Gives the path relative to the folder, such as mixes/a.xml, or an empty string if the
    // selected path isn't inside it.
    std::string GetName(const YFileDialog& dialog) const
    {
        const std::string path = dialog.GetSelectedPath().ToStdString();
        return path.starts_with(folder.path.string() + "/") ? path.substr(folder.path.string().size() + 1) : "";
    }

    static void Send(YFileDialog& dialog, platform::InputEvent::Kind kind, YPoint point)
    {
        // Presses that come too early are dropped, so each input waits first.
        WaitUntilPressesCount();
        PlainWindow::Turn([&] {
            platform::SimulateInput(dialog.GetDescriptor()->GetNativeWindow(), {.kind = kind, .point = point});
        });
    }
    // Answers the window that opened above the dialog; null: none.
    static YWindowDescriptor* Press(YFileDialog& dialog, const YControl& button)
    {
        // Press and release are sent separately, as by a hand. The dialog must be shown already,
        // because the input goes to its native window.
        for (const auto kind : {platform::InputEvent::LeftDown, platform::InputEvent::LeftUp})
            Send(dialog, kind, MiddleOf(button));
        return dialog.GetDescriptor()->GetFirstVisibleOwnedWindow();
    }
    // Answers whether another window opened above the dialog; it is closed again.
    static bool Click(YFileDialog& dialog, const char* button)
    {
        YWindowDescriptor* const above = Press(dialog, *FindControl(dialog, button));
        if (above)
            above->Close();
        PlainWindow::Turn();
        return above != nullptr;
    }

    // Declared before the two variables, which take its path while they are constructed and are
    // destroyed before it.
    TemporaryFolder folder;
    // Together with HOME this keeps the dialog away from the real user's folders, and makes the
    // temporary folder the home that some tests go to.
    ChangedVariable data{"XDG_DATA_HOME", folder.path.string()};
    ChangedVariable home{"HOME", folder.path.string()};
};

} // namespace

TEST_F(FileDialog, AddsTheOnlyExtensionOnce)
{
    // The extension is added if there is exactly one to choose from and the name lacks it. Case
    // doesn't matter for that, so b.XML stays as typed. A name of blanks yields no path, and with
    // two extensions or none the name is left as it is.
    const struct {
        std::initializer_list<const char*> extensions;
        const char* typed;
        const char* saved;
    } cases[] = {
        {{"xml"}, "b", "b.xml"}, {{"xml"}, "b.xml", "b.xml"},         {{"xml"}, "b.XML", "b.XML"}, // another file
        {{"xml"}, "  ", ""},     {{"flac", "wav"}, "sound", "sound"}, {{}, "any", "any"},
    };
    for (const auto& [extensions, typed, saved] : cases) {
        const auto dialog = Open(YFileDialog::Mode::Save, extensions);
        dialog->SetFileName(typed);
        EXPECT_EQ(GetName(*dialog), saved) << typed;
    }
}

TEST_F(FileDialog, OpensWhatIsSelected)
{
    const auto dialog = Open(YFileDialog::Mode::Open, {"xml"});
    // Found regardless of case, but the answer is spelled as on the disk, which matters where file
    // names are case-sensitive.
    dialog->SetFileName("B.xml");
    EXPECT_EQ(GetName(*dialog), "b.XML");
    // A name that the filter hides can't be selected, so the earlier selection stays.
    dialog->SetFileName("c.txt"); // isn't listed
    EXPECT_EQ(GetName(*dialog), "b.XML");
}

TEST_F(FileDialog, ListsFilesOfSeveralTypes)
{
    const auto dialog = Open(YFileDialog::Mode::Open, {"xml", "wav", "txt"});
    // One xml, one XML and one txt file; that no wav file exists does no harm.
    EXPECT_EQ(dynamic_cast<YListBox&>(*FindControl(*dialog, "FileList")).GetItemCount(), 3);
}

TEST_F(FileDialog, RenamesWithTheOnlyExtensionOnce)
{
    const auto dialog = Open(YFileDialog::Mode::Open, {"xml"});
    dialog->ShowModeless(nullptr);
    PlainWindow::Turn();
    dialog->SetFileName("a.xml");
    // The first is trimmed and keeps its one extension, giving new.xml. The second lacks it and
    // becomes newer.xml.
    for (const char* const typed : {" new.xml ", "newer"}) {
        // Searched inside the file list, because the directory tree has a button of the same name.
        YWindowDescriptor* const entry = Press(*dialog, *FindControl(*FindControl(*dialog, "FileList"), "rename"));
        ASSERT_TRUE(entry);
        auto& window = dynamic_cast<YControl&>(entry->GetRoot());
        dynamic_cast<YEdit&>(*FindControl(window, "Editor")).SetText(typed);
        entry->EndModal(1);
        PlainWindow::Turn();
        // Works out the expected name from the typed one: blanks off, extension off, then .xml put
        // on once.
        YString name = typed;
        name.Trim();
        EXPECT_EQ(GetName(*dialog), RemoveExtension(name).ToStdString() + ".xml");
        EXPECT_TRUE(std::filesystem::exists(dialog->GetSelectedPath().ToStdString())) << typed;
    }
}

TEST_F(FileDialog, OpensOnlyFromADoubleClickOnAFile)
{
    const auto dialog = Open(YFileDialog::Mode::Open, {"xml"});
    dialog->ShowModeless(nullptr);
    PlainWindow::Turn();
    const auto& list = dynamic_cast<YListBox&>(*FindControl(*dialog, "FileList"));
    const YPoint corner = list.GetPositionInWindow();
    // The second of two entries, so what lies below it is empty. The rectangle is relative to the
    // list, hence the corner added below.
    const YRect last = list.GetItemRect(1);
    const auto doubleClick = [&](int y) {
        Send(*dialog, platform::InputEvent::LeftDoubleClick, {corner.x + last.left + 2, corner.y + y});
        return !dialog->GetDescriptor()->IsVisible();
    };
    // The miss has to come first, as a hit ends the dialog and leaves nothing to click on.
    EXPECT_FALSE(doubleClick(last.bottom + 20));
    EXPECT_TRUE(doubleClick(last.top + 2));
}

TEST_F(FileDialog, FollowsATypedPathAsTheSystemDoes)
{
    const std::filesystem::path mixes = folder.path / "mixes";
    std::filesystem::create_directories(mixes / "deep");
    std::filesystem::create_directory_symlink(mixes / "deep", folder.path / "link");
    const auto dialog = Open(YFileDialog::Mode::Save, {"xml"});
    auto& path = dynamic_cast<YEdit&>(*FindControl(*dialog, "path"));
    dialog->SetFileName("a");
    // The link leads to mixes/deep, so the folder above it is mixes. Merely striking out the last
    // two parts of the text would give the temporary folder and a.xml instead.
    const std::pair<const char*, std::string> cases[] = {
        {"/mixes/..", "a.xml"}, {"/mixes/deep/../../mixes", "mixes/a.xml"}, {"/link/..", "mixes/a.xml"}};
    for (const auto& [typed, saved] : cases) {
        path.SetText(YString::FromUTF8(folder.path.string() + typed));
        // Stands for the Enter key; the test sends it because setting the text is not the same as
        // confirming it.
        path.OnEnter.Send({&path});
        EXPECT_EQ(GetName(*dialog), saved) << typed;
    }
}

TEST_F(FileDialog, GoesToTheTypedFolderBeforeItEnds)
{
    // Here complains means that another window opened above the dialog, and ends that the dialog
    // was closed by the button.
    const struct {
        YFileDialog::Mode mode;
        const char* typed;
        bool complains, ends;
        const char* chosen;
    } cases[] = {
        {YFileDialog::Mode::Save, "mixes", false, true, "mixes/a.xml"},
        {YFileDialog::Mode::Save, "nowhere", true, false, "a.xml"},
        {YFileDialog::Mode::Open, "mixes", false, false, "mixes"},
        {YFileDialog::Mode::Open, "nowhere", true, false, "a.xml"},
        {YFileDialog::Mode::Open, ".", false, true, "a.xml"},
    };
    // Saving goes to the typed folder and ends there. Opening goes to mixes too but stays open,
    // since no a.xml is there to choose. An unknown folder brings a message and leaves the
    // selection alone, and a dot means the current folder, so opening ends with a.xml.
    for (const auto& [mode, typed, complains, ends, chosen] : cases) {
        // Takes away the folder of the previous round, so that each dialog is opened before mixes
        // exists.
        std::filesystem::remove(folder.path / "mixes");
        const auto dialog = Open(mode, {"xml"});
        dialog->ShowModeless(nullptr);
        PlainWindow::Turn();
        dialog->SetFileName("a.xml");
        std::filesystem::create_directory(folder.path / "mixes"); // the tree doesn't know it yet
        // Typed without Enter, so the button itself has to go to the folder first.
        dynamic_cast<YEdit&>(*FindControl(*dialog, "path")).SetText(typed);
        EXPECT_EQ(Click(*dialog, "okbutton"), complains) << typed;
        EXPECT_EQ(!dialog->GetDescriptor()->IsVisible(), ends) << typed;
        EXPECT_EQ(GetName(*dialog), chosen) << typed;
    }
}

TEST_F(FileDialog, RenamesNothingAway)
{
    std::filesystem::create_directories(folder.path / "mixes/deep");
    folder.Write("mixes/deep/kick.xml", "");
    const auto dialog = Open(YFileDialog::Mode::Save, {"xml"});
    dialog->ShowModeless(nullptr);
    PlainWindow::Turn();
    auto& path = dynamic_cast<YEdit&>(*FindControl(*dialog, "path"));
    // Names that would move the entry elsewhere or stand for a folder itself, and ones with a
    // backslash, are refused by the tree and the file list alike.
    const std::pair<const char*, const char*> cases[] = {
        {"DirectoryTree", "../up"},  {"DirectoryTree", "a/b"}, {"DirectoryTree", ".."}, {"DirectoryTree", "."},
        {"DirectoryTree", "AC\\DC"}, {"FileList", "../up"},    {"FileList", "AC\\DC"}};
    for (const auto& [list, typed] : cases) {
        // Each round starts again from the same folder and file, whatever the one before did to
        // the selection.
        path.SetText(YString::FromUTF8((folder.path / "mixes/deep").string()));
        path.OnEnter.Send({&path});
        dialog->SetFileName("kick.xml");
        YWindowDescriptor* const entry = Press(*dialog, *FindControl(*FindControl(*dialog, list), "rename"));
        ASSERT_TRUE(entry);
        auto& window = dynamic_cast<YControl&>(entry->GetRoot());
        dynamic_cast<YEdit&>(*FindControl(window, "Editor")).SetText(typed);
        entry->EndModal(1);
        PlainWindow::Turn();
        // The name was accepted by the entry window, so the refusal shows as a second window above
        // the dialog.
        YWindowDescriptor* const message = dialog->GetDescriptor()->GetFirstVisibleOwnedWindow();
        ASSERT_TRUE(message) << typed;
        message->EndModal(0);
        PlainWindow::Turn();
        // One check serves both lists: renaming the file or the folder around it would make this
        // path vanish.
        EXPECT_TRUE(std::filesystem::exists(folder.path / "mixes/deep/kick.xml")) << typed;
    }
}

TEST_F(FileDialog, PrefersWhatItsCallerWants)
{
    for (const char* const name : {"mixes/songs", "stored"})
        std::filesystem::create_directories(folder.path / name);
    std::filesystem::create_directory_symlink(folder.path / "mixes", folder.path / "link");
    const auto getPath = [this](const char* name) { return YString::FromUTF8((folder.path / name).string()); };
    YXMLItem state("state");
    state.SetAttribute("Path", getPath("stored"));
    state.SetAttribute("FileName", "old");
    // An empty string means that the caller didn't ask for it. The root is given on construction,
    // directory and name by calls before the state is loaded.
    const struct {
        const char *root, *directory, *name, *saved;
    } cases[] = {
        {"", "", "", "stored/old"},
        {"", "mixes", "", "mixes/old"},
        {"", "", "new", "stored/new"},
        {"", "mixes", "new", "mixes/new"},
        {"link", "", "", "mixes/old"},
        {"link", "mixes/songs", "new", "mixes/songs/new"},
        {"made", "stored", "", "made/old"},
    };
    for (const auto& [root, directory, name, saved] : cases) {
        YFileDialog dialog(nullptr, YFileDialog::Mode::Save, "TestFiles", "Choose", {}, *root ? getPath(root) : "");
        if (*directory)
            dialog.SetDirectory(getPath(directory));
        if (*name)
            dialog.SetFileName(name);
        // Loaded last, yet it may fill in just what the caller left open. With directory mixes and
        // no name, the folder stays mixes and the name old comes from the state. In the last case
        // stored lies outside the root made, so the dialog remains in made.
        dialog.LoadState(state);
        EXPECT_EQ(GetName(dialog), saved);
        // The visible path must agree with the one that is answered, even where a link was given
        // as root.
        EXPECT_EQ(dynamic_cast<YEdit&>(*FindControl(dialog, "path")).GetText(),
                  ExtractFileDirectory(dialog.GetSelectedPath()));
    }
}

TEST_F(FileDialog, ItsSelectorTellsOfFoldersAndFiles)
{
    struct Listener : YEventTarget {
        void Hear(const YOnNotifyParams&) { ++heard; }
        int heard = 0;
    } listener;
    PlainWindow window;
    auto& selector = window.Add<YFileSelector>("files");
    // Added after the selector was made, so whatever happens during its construction isn't
    // counted.
    selector.OnChange.AddHandler(listener, &Listener::Hear);
    selector.SetDirectory(YString::FromUTF8(folder.path.string()));
    // The count runs on: one notice for the new folder, though its list is filled as well, and a
    // second for the selected file.
    EXPECT_EQ(listener.heard, 1);
    selector.GetList().SetSelectedIndex(1, true);
    EXPECT_EQ(listener.heard, 2);
}

TEST_F(FileDialog, GoesToTheNearestFolderThatIsStillThere)
{
    const auto dialog = Open(YFileDialog::Mode::Save, {"xml"});
    YXMLItem state("state");
    // Neither of the two folders exists, so the dialog goes up until it finds one that does, which
    // is the temporary folder.
    state.SetAttribute("Path", YString::FromUTF8((folder.path / "stick" / "presets").c_str()));
    dialog->LoadState(state);
    dialog->SetFileName("new");
    EXPECT_EQ(GetName(*dialog), "new.xml");

    dialog->ShowModeless(nullptr);
    std::filesystem::create_directory(folder.path / "stick");
    dialog->SetDirectory(folder / "stick");
    // The dialog already stands in this folder when it disappears. Confirming must bring a message
    // and leave the dialog open.
    std::filesystem::remove(folder.path / "stick");
    EXPECT_TRUE(Click(*dialog, "okbutton")) << "one that goes meanwhile";
    EXPECT_TRUE(dialog->GetDescriptor()->IsVisible()) << "the name isn't lost";
}

TEST_F(FileDialog, LeavesTheHomeAloneAndWantsAName)
{
    std::filesystem::create_directory(folder.path / "mixes");
    const auto dialog = Open(YFileDialog::Mode::Save, {"xml"});
    dialog->ShowModeless(nullptr);
    PlainWindow::Turn();
    // No name was entered yet, so confirming opens a message.
    EXPECT_TRUE(Click(*dialog, "okbutton")) << "it tells what is missing";
    dialog->SetFileName("AC\\DC");
    EXPECT_TRUE(Click(*dialog, "okbutton")) << "no list would show it";
    // 252 letters and .xml make 256, one more than the 255 bytes that common Linux file systems
    // allow for a name.
    dialog->SetFileName(YString::FromUTF8(std::string(252, 'x')));
    EXPECT_TRUE(Click(*dialog, "okbutton")) << "too long with its extension";
    Click(*dialog, "2"); // "Home", now the root of the tree
    // With the home selected as the root, deleting and renaming must not even ask, while a new
    // folder inside it may be created.
    EXPECT_FALSE(Click(*dialog, "delete"));
    EXPECT_FALSE(Click(*dialog, "rename"));
    EXPECT_TRUE(Click(*dialog, "create"));
}

TEST_F(FileDialog, GoesToTheFolderAboveADeletedOne)
{
    for (const char* const name : {"songs/drums", "songs/mixes"})
        std::filesystem::create_directories(folder.path / name);
    const auto dialog = Open(YFileDialog::Mode::Save, {"xml"});
    dialog->ShowModeless(nullptr);
    YXMLItem state("state");
    state.SetAttribute("Path", YString::FromUTF8((folder.path / "songs/mixes").c_str()));
    dialog->LoadState(state);
    // After songs/mixes is deleted the dialog moves to its neighbour songs/drums. Once that is
    // gone too, no neighbour is left and it goes up to songs.
    for (const auto& [deleted, saved] :
         {std::pair("songs/mixes", "songs/drums/a.xml"), std::pair("songs/drums", "songs/a.xml")}) {
        // Press leaves the question open, unlike Click, so that it can be answered with Yes.
        YWindowDescriptor* const question = Press(*dialog, *FindControl(*dialog, "delete"));
        ASSERT_TRUE(question);
        question->EndModal(static_cast<int>(YModalValue::Yes));
        PlainWindow::Turn();
        EXPECT_FALSE(std::filesystem::exists(folder.path / deleted));
        dialog->SetFileName("a");
        EXPECT_EQ(GetName(*dialog), saved);
    }
    // The dialog stands in a folder that still exists and has a name, so confirming brings no
    // message.
    EXPECT_FALSE(Click(*dialog, "okbutton"));
}

TEST_F(FileDialog, LendsItsPartsToDescriptions)
{
    // Needed before the description is loaded, as it makes the elements for the selector and the
    // list known.
    AddDialogs();
    YXMLItem description;
    description.LoadFromString(R"(<control><fileselector id="files"/><filelistbox id="list"/></control>)");
    PlainWindow window;
    window.LoadFromXml(description);
    // The cast gives null both for a missing control and for one of another type, so either case
    // fails here.
    EXPECT_TRUE(dynamic_cast<YFileSelector*>(FindControl(window, "files")));
    EXPECT_TRUE(dynamic_cast<YFileListBox*>(FindControl(window, "list")));
}
