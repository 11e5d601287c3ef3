/*
 * Drives a tree control by calls and key presses and checks which rows show, which item is
 * selected and what listeners hear. The first tests share a fixture that builds the same tree of
 * 23 rows afresh for each of them, so none depends on another. The directory tree tests, except
 * the last, make real folders in a temporary place and compare the control with them. Several
 * tests change the tree or the disk between two steps, so the order of those steps is the very
 * thing they check.
 */
#include "core/file.h"
#include "tests/support/styled_window.h"
#include "tests/support/temporary_folder.h"
#include "widgets/directory_tree.h"
#include "widgets/tree_control.h"

namespace {

using Item = YTreeControlItem;

// Root, then "a" and "b" with ten items each.
struct Tree : testing::Test {
    Tree()
    {
        auto root = std::make_unique<Item>(YSharedContentData("root"));
        for (const char* const name : {"a", "b"}) {
            Item& branch = root->Append(YSharedContentData(name));
            for (int i = 0; i < 10; ++i)
                branch.Append(YSharedContentData(name + YString::FromInteger(i)));
        }
        tree.SetRoot(std::move(root));
        // Key presses sent to the window go to the widget with the focus.
        tree.SetFocus();
    }
    Item& GetBranch(size_t index) const { return *tree.GetRoot()->GetChildren()[index]; }
    // Both indexes count from zero and are not checked: GetLeaf(1, 3) is "b3".
    Item& GetLeaf(size_t branch, size_t index) const { return *GetBranch(branch).GetChildren()[index]; }

    WidgetWindow<YTreeControl> window{YSize{150, 104}};
    YTreeControl& tree = window.widget;
};

TEST_F(Tree, ShowsAClosedItemThatWasScrolledAway)
{
    tree.SetSelectedItem(&GetBranch(0));
    // The selected "a" is now above the view, so Return closes an item that cannot be seen.
    tree.SetTopItem(GetLeaf(0, 5));
    window.PressKey(platform::KeyReturn);
    EXPECT_EQ(tree.GetTopItem(), &GetBranch(0));
    // The root, "a", "b" and the ten items of "b"; those of "a" no longer count.
    EXPECT_EQ(tree.GetRowCount(), 13);
    // What is closed in can be found again.
    tree.EnsureItemVisible(GetLeaf(0, 9));
    EXPECT_TRUE(GetBranch(0).isOpen);
    EXPECT_FALSE(tree.GetItemRect(GetLeaf(0, 9)).IsEmpty());
    window.PressKey(platform::KeyHome);
    // This only scrolls. The root stays selected from the last Home, so the next Home has no
    // selection to change but must still scroll up.
    tree.SetTopItem(GetLeaf(0, 5));
    window.PressKey(platform::KeyHome);
    EXPECT_EQ(tree.GetTopItem(), tree.GetRoot()) << "also when it is selected already";
}

TEST_F(Tree, NeverSelectsAHiddenRoot)
{
    tree.showsRoot = false;
    // showsRoot is a plain field, so the tree has to be told to take it in.
    tree.Refresh();
    tree.SetSelectedItem(&GetLeaf(0, 0));
    // The first Up goes from "a0" to "a". Only the hidden root is above that, so the other keys
    // must leave the selection alone.
    for (const int key : {platform::KeyUp, platform::KeyUp, platform::KeyPageUp, platform::KeyHome}) {
        window.PressKey(key);
        EXPECT_EQ(tree.GetSelectedItem(), &GetBranch(0));
    }
    // A state that holds nothing must not move the selection to the root either.
    tree.LoadState(YXMLItem("state"));
    EXPECT_EQ(tree.GetSelectedItem(), &GetBranch(0));
}

TEST_F(Tree, SelectsTheRowAboveARemovedItem)
{
    tree.SetSelectedItem(&GetLeaf(1, 3));
    // The selected "b3" goes with its branch. As "a" is open, the row above "b" is "a9".
    tree.RemoveItem(GetBranch(1));
    EXPECT_EQ(tree.GetSelectedItem(), &GetLeaf(0, 9));
    YXMLItem state("state");
    tree.SaveState(state);
    tree.SetSelectedItem(&GetBranch(0));
    tree.LoadState(state);
    EXPECT_EQ(tree.GetSelectedItem(), &GetLeaf(0, 9));
}

TEST_F(Tree, TellsWhenClosingAFolderMovesTheSelection)
{
    struct Listener : YEventTarget {
        void Hear(const YOnNotifyParams&) { ++changes; }
        int changes = 0;
    } listener;
    tree.OnSelectionChanged.AddHandler(listener, &Listener::Hear);
    tree.SetSelectedItem(&GetLeaf(0, 3));
    tree.ToggleOpen(GetBranch(1));
    // Neither selecting by code nor closing a branch without the selection counts as news.
    EXPECT_EQ(listener.changes, 0);
    tree.ToggleOpen(GetBranch(0));
    EXPECT_EQ(tree.GetSelectedItem(), &GetBranch(0));
    EXPECT_EQ(listener.changes, 1);
}

TEST_F(Tree, ForgetsWhatIsQueuedForRemovedItems)
{
    struct Listener : YEventTarget {
        void Hear(const YOnItemParams<Item*>& params) { told += params.item->GetText().ToStdString(); }
        std::string told;
    } listener;
    tree.OnItemChecked.AddHandler(listener, &Listener::Hear);
    // Both checks and the removal happen within one turn, before the listener hears of the checks.
    // The one for "a3" must be dropped, since its params would point to an item that has left the
    // tree.
    window.Turn([this] {
        for (const size_t branch : {0, 1})
            tree.ToggleCheck(GetLeaf(branch, 3));
        tree.RemoveItem(GetBranch(0));
    });
    EXPECT_EQ(listener.told, "b3");
}

TEST(DirectoryTree, TellsNamesApartThatDifferInCase)
{
    const TemporaryFolder folder;
    for (const char* const name : {"Drums", "drums", "drums/Kick"})
        std::filesystem::create_directories(folder.path / name);
    // With this link the folders never end for code that follows links all the way down.
    std::filesystem::create_directory_symlink(folder.path, folder.path / "drums/back");
    WidgetWindow<YDirectoryTreeControl> window({200, 200}, folder / "");
    for (const char* const name : {"Drums", "drums", "drums/Kick"}) {
        window.widget.SelectDirectory(folder / name);
        EXPECT_EQ(window.widget.GetSelectedPath(), folder / name);
    }
    window.widget.ToggleOpen(*window.widget.GetSelectedItem()->GetParent());
    YXMLItem state("state");
    // Nothing is compared after this: it is enough that saving comes to an end despite the link.
    window.widget.SaveState(state);
}

// A slow disk takes long for thousands of them.
TEST(DirectoryTree, LooksIntoAFolderOnlyWhenItShows)
{
    const TemporaryFolder folder;
    // Names of two digits sort alike as text and as numbers, so the last child is "49".
    for (int i = 10; i < 50; ++i)
        std::filesystem::create_directory(folder.path / std::to_string(i));
    WidgetWindow<YDirectoryTreeControl> window({200, 200}, folder / "");
    const YTreeControlItem& last = *window.widget.GetRoot()->GetChildren().back();
    window.Turn();
    // The settings come after the window was built and had its turn, so Bold is found only if the
    // folder is first looked into by GetContent below.
    folder.Write("49/.dirsettings", "<settings font=\"Bold\"/>");
    EXPECT_EQ(last.GetContent(window.widget)->font, YStdFont::Bold);
}

// Such as one on a network drive: the whole window would stay half painted.
TEST(DirectoryTree, ShowsAFolderThatCannotBeReachedAsEmpty)
{
    const TemporaryFolder folder;
    std::filesystem::create_directories(folder.path / "far/away");
    WidgetWindow<YDirectoryTreeControl> window({200, 200}, folder / "");
    YTreeControlItem& far = *window.widget.GetRoot()->GetChildren().front();
    // The tree has listed "far" by now, but its children are asked for only once it is gone.
    std::filesystem::remove_all(folder.path / "far");
    EXPECT_TRUE(far.GetChildren().empty());
    static_cast<YDirectoryTreeItem&>(far).Forget();
    EXPECT_TRUE(far.IsLeaf());
}

TEST(DirectoryTree, ShowsTheDiskWhateverItsDescriptionHolds)
{
    YXMLItem element;
    // The attribute is taken over, while the item "Drums" must not take the place of the disk.
    element.LoadFromString(R"(<directorytree showroot="0"><item text="Drums"/></directorytree>)");
    WidgetWindow<YDirectoryTreeControl> window({200, 200});
    window.widget.LoadFromXml(element);
    EXPECT_FALSE(window.widget.showsRoot);
    EXPECT_EQ(window.widget.GetRootPath(), YString("/"));
}

} // namespace
