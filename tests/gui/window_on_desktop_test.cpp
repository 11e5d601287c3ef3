/*
 * Checks how windows behave on a desktop, mostly both without a window manager and under Openbox,
 * when the pointer, the keyboard, the host's window or another program acts on them. Input is
 * given to the desktop and reaches the windows only when the loop gets time. Tests therefore use
 * Await for what should happen and serve for a fixed time where nothing should. Shows comes before
 * most input, because a click sent before the window is on the screen would miss it. A
 * ForeignWindow plays the host.
 */
#include "tests/support/environment.h"
#include "tests/support/file_manager.h"
#include "tests/support/plain_root.h"
#include "tests/support/plain_window.h"
#include "tests/support/temporary_folder.h"
#include "tests/support/windows_on_desktop.h"

#include <memory>
#include <optional>

namespace {

class WindowOnDesktop : public testing::TestWithParam<Desktop::Manager>, protected WindowsOnDesktop {
protected:
    WindowOnDesktop() : WindowsOnDesktop(GetParam()) {}

    bool Shows(PlainRoot& root)
    {
        return Await([&] {
            // Read anew in each attempt, since the window can still be moved meanwhile. The pixel
            // compared is its lower right corner, without the alpha that the window's colour
            // carries.
            const YRect rect = root.window.GetRect();
            return desktop.GetPixel(rect.right, rect.bottom) == (root.color.Value() & 0xFFFFFF);
        });
    }
};
INSTANTIATE_TEST_SUITE_P(All, WindowOnDesktop, testing::Values(Desktop::Manager::None, Desktop::Manager::Openbox),
                         [](const auto& info) { return info.param == Desktop::Manager::None ? "Bare" : "Managed"; });

// An editor in its host's window.
struct HostedEditor {
    explicit HostedEditor(const YRect& place = {100, 100, 499, 399}) : host(place)
    {
        // The host is declared first because its number is needed here, and it thereby outlives
        // the editor. The editor takes the upper left 200x200 of it, so with the default place a
        // click at 450, 350 meets the host alone.
        editor.window.SetNativeParent(host.GetNumber());
        editor.window.Open();
    }

    ForeignWindow host;
    PlainRoot editor{"editor", nullptr, {0, 0, 199, 199}};
};

// What a window's controls do with the input of a drag.
void LetBeDragged(PlainRoot& root)
{
    root.onEvent = [&root](const YSystemEvent& event) {
        if (event.kind == YSystemEvent::LeftDown)
            return root.window.StartDragging(event.point);
        if (event.kind == YSystemEvent::MouseMove)
            return root.window.ContinueMovingOrResizing(event.point);
        return event.kind == YSystemEvent::LeftUp && root.window.StopMovingOrResizing(event.point);
    };
}

} // namespace

TEST_P(WindowOnDesktop, FollowsTheHand)
{
    PlainRoot root("window", nullptr, {300, 200, 599, 399});
    LetBeDragged(root);
    root.window.ShowModeless(nullptr);
    ASSERT_TRUE(Shows(root));
    // This starts in the caption, so the whole window moves by 80 and 80. The next drag takes the
    // left border by -40 and ignores the 5 downwards; the last takes the lower right corner by 50
    // and -30.
    Drag({400, 210}, {480, 290});
    EXPECT_EQ(root.window.GetRect(), (YRect{380, 280, 679, 479}));
    Drag({381, 380}, {341, 385});
    EXPECT_EQ(root.window.GetRect(), (YRect{340, 280, 679, 479}));
    Drag({678, 478}, {728, 448});
    EXPECT_EQ(root.window.GetRect(), (YRect{340, 280, 729, 449}));
    EXPECT_TRUE(Shows(root));
}

TEST_P(WindowOnDesktop, DialogsEndWithTheHostsWindow)
{
    PlainRoot editor("editor", nullptr, {0, 0, 299, 199});
    PlainRoot dialog("dialog", nullptr, {600, 300, 799, 399});
    dialog.color = YColor(0xFF00AA00);
    // The second round uses the same editor and dialog with a new host, so the end of the first
    // host must leave both usable.
    for (int round = 0; round < 2; ++round) {
        ForeignWindow host({100, 100, 499, 399});
        editor.window.SetNativeParent(host.GetNumber());
        editor.window.Open();
        ASSERT_TRUE(Shows(editor));
        const auto result = std::make_shared<std::optional<int>>();
        loop.Enter([&, result] { *result = dialog.window.ShowModal(&editor.window); });
        ASSERT_TRUE(Shows(dialog));
        EXPECT_FALSE(result->has_value());
        host.Destroy();
        EXPECT_TRUE(Await([&] { return result->has_value(); }));
        EXPECT_EQ(*result, 2);
        EXPECT_FALSE(dialog.window.IsVisible());
        editor.window.SetNativeParent(0);
    }
}

TEST_P(WindowOnDesktop, AClickElsewhereReachesTheHostAndClosesWhatWantsIt)
{
    HostedEditor hosted;
    auto& [host, editor] = hosted;
    PlainRoot menu("menu", nullptr, {600, 300, 699, 399});
    menu.window.isPopUp = true;
    // The menu doesn't set closesOnFocusLoss; it ends itself when it hears that the focus is gone.
    menu.onEvent = [&](const YSystemEvent& event) {
        if (event.kind == YSystemEvent::WindowFocus && !event.gained)
            menu.window.EndModal(2);
        return true;
    };
    menu.window.ShowModeless(&editor.window);
    ASSERT_TRUE(Shows(menu));
    host.TakeEvents();
    desktop.Click(450, 350);
    EXPECT_TRUE(Await([&] { return !menu.window.IsVisible(); }));
    // TakeEvents empties the host's record, so what it returns is joined until the press is among
    // it.
    std::string heard; // a window manager hands the press on when it is ready
    EXPECT_TRUE(Await([&] { return (heard += host.TakeEvents()).find("press 1") != std::string::npos; }));
}

TEST_P(WindowOnDesktop, ADialogTakesWhatIsMeantForTheWindowBelow)
{
    HostedEditor hosted;
    auto& [host, editor] = hosted;
    ASSERT_TRUE(Shows(editor));
    PlainRoot dialog("dialog", nullptr, {600, 300, 699, 399});
    dialog.color = YColor(0xFF00AA00);
    std::optional<int> answer;
    // ShowModal returns only when the dialog ends, so this handler is still running during the
    // later clicks and answer stays empty. A second press that got through to the editor would ask
    // again.
    editor.onEvent = [&](const YSystemEvent& event) {
        if (event.IsPress())
            answer = dialog.window.ShowModal(&editor.window);
        return true;
    };
    dialog.onEvent = [&](const YSystemEvent& event) {
        if (event.kind == YSystemEvent::KeyDown)
            dialog.window.EndModal(event.key);
        return true;
    };
    const YRect area = editor.window.GetRect();
    desktop.Click(area.left + 20, area.top + 20);
    ASSERT_TRUE(Shows(dialog));
    // The host beside the editor takes the focus from the dialog first, so that the next click can
    // show that the blocked editor gives it back.
    desktop.Click(450, 350);
    EXPECT_TRUE(Await([&] { return !dialog.window.IsActive(); }));
    desktop.Click(area.left + 20, area.top + 20);
    EXPECT_TRUE(Await([&] { return dialog.window.IsActive(); }));
    desktop.Type("Return");
    EXPECT_TRUE(Await([&] { return answer.has_value(); }));
    EXPECT_EQ(answer, platform::KeyReturn);
    EXPECT_TRUE(editor.window.IsActive());
}

TEST_P(WindowOnDesktop, AToolWindowLeavesTheSpaceBarToTheHostAndADialogKeepsIt)
{
    HostedEditor hosted;
    auto& [host, editor] = hosted;
    ASSERT_TRUE(Shows(editor));
    PlainRoot above("above", nullptr, {600, 300, 699, 399});
    above.color = YColor(0xFF00AA00);
    // The window leaves the keys unused, so its kind decides what becomes of them: a tool window
    // hands the space bar on to the host, a dialog keeps it. Shift reaches the host in neither
    // round.
    above.onEvent = [](const YSystemEvent&) { return false; };
    for (const bool isDialog : {false, true}) {
        above.window.isModal = isDialog;
        above.window.ShowModeless(&editor.window);
        ASSERT_TRUE(Shows(above));
        EXPECT_TRUE(Await([&] { return above.window.IsActive(); }));
        host.TakeEvents();
        desktop.Type("Shift_L");
        desktop.Type("space");
        // That nothing arrives can't be waited for, so both rounds get a fixed time.
        Serve(100);
        EXPECT_EQ(host.TakeEvents(), isDialog ? "" : "key 65, up 65, ");
        above.window.Close();
    }
}

TEST_P(WindowOnDesktop, NoDoubleClickAnswersWhatItOpens)
{
    PlainRoot editor("editor", nullptr, {300, 200, 599, 399});
    editor.window.ShowModeless(nullptr);
    ASSERT_TRUE(Shows(editor));
    // Covers 400, 300, where the editor is clicked, so the second half of a double click lands in
    // the dialog.
    PlainRoot dialog("dialog", nullptr, {350, 250, 549, 349});
    dialog.color = YColor(0xFF00AA00);
    editor.onEvent = [&](const YSystemEvent& event) {
        if (event.IsPress())
            dialog.window.ShowModeless(&editor.window);
        return true;
    };
    int presses = 0;
    dialog.onEvent = [&](const YSystemEvent& event) {
        presses += event.IsPress() || event.IsDoubleClick();
        return true;
    };
    using Clock = std::chrono::steady_clock;
    const Clock::time_point begin = Clock::now();
    desktop.Click(400, 300);
    ASSERT_TRUE(Shows(dialog));
    desktop.Click(400, 300);
    // Past the time for a double click, the second click may count as a press of its own, and the
    // check would prove nothing.
    if (Clock::now() - begin > std::chrono::milliseconds(450))
        GTEST_SKIP() << "this machine is too slow for a double click";
    Serve(20);
    EXPECT_EQ(presses, 0);
    desktop.Click(420, 300);
    EXPECT_TRUE(Await([&] { return presses == 1; }));
}

TEST_P(WindowOnDesktop, ADoubleClickNeitherClosesWhatItOpensNorGoesOnBelowWhatItCloses)
{
    PlainRoot editor("editor", nullptr, {300, 200, 599, 399});
    editor.window.ShowModeless(nullptr);
    PlainRoot list("list", nullptr, {620, 200, 719, 399});
    list.window.closesOnFocusLoss = true;
    PlainRoot dialog("dialog", nullptr, {350, 250, 549, 349});
    dialog.color = YColor(0xFF00AA00);
    int presses = 0;
    editor.onEvent = [&](const YSystemEvent& event) {
        if (event.IsPress() || event.IsDoubleClick())
            ++presses;
        // Opens the list on the first press only. The second click lands in the editor again and
        // must not take the focus from the list, which would close it.
        if (event.IsPress())
            list.window.ShowModeless(&editor.window);
        return true;
    };
    // Closes on the release, so the second click falls on the editor beneath, which must not count
    // it.
    dialog.onEvent = [&](const YSystemEvent& event) {
        if (event.IsRelease())
            dialog.window.Close();
        return true;
    };
    // Serves between the clicks so that the first has had its effect before the second, and tells
    // whether both were quick enough for a double click. If they weren't, the checks that depend
    // on it let either outcome pass.
    const auto clickTwice = [&](int x, int y) {
        const auto begin = std::chrono::steady_clock::now();
        desktop.Click(x, y);
        Serve(60);
        desktop.Click(x, y);
        const bool isDoubleClick = std::chrono::steady_clock::now() - begin < std::chrono::milliseconds(450);
        Serve(20);
        return isDoubleClick;
    };
    ASSERT_TRUE(Shows(editor));
    const bool wasOpened = clickTwice(320, 220);
    EXPECT_TRUE((list.window.IsVisible() && list.window.IsActive()) || !wasOpened);
    list.window.Close();
    dialog.window.ShowModeless(&editor.window);
    ASSERT_TRUE(Shows(dialog));
    presses = 0;
    const bool wasClosed = clickTwice(400, 300);
    EXPECT_FALSE(dialog.window.IsVisible());
    EXPECT_TRUE(presses == 0 || !wasClosed);
}

TEST_P(WindowOnDesktop, AWindowIsAnsweredOnceAlsoWhenTheHostIsBusy)
{
    // Surrounds the menu on all sides, so a click that outlives the menu would fall on the list.
    PlainRoot list("list", nullptr, {250, 150, 649, 449});
    list.window.closesOnFocusLoss = true;
    list.window.ShowModeless(nullptr);
    PlainRoot menu("menu", nullptr, {300, 200, 599, 399});
    menu.color = YColor(0xFF00AA00);
    int answers = 0;
    menu.onEvent = [&](const YSystemEvent& event) {
        if (event.IsRelease()) {
            ++answers;
            menu.window.Close();
        }
        return true;
    };
    menu.window.ShowModeless(&list.window);
    ASSERT_TRUE(Shows(menu));
    // Both clicks are waiting before the loop is served. The first release closes the menu; the
    // second click was aimed at the same menu and must neither be answered again nor close the
    // list.
    desktop.Click(400, 300);
    desktop.Click(400, 300); // and only then the host gives it time
    Serve(20);
    EXPECT_EQ(answers, 1);
    EXPECT_TRUE(list.window.IsActive());
}

TEST_P(WindowOnDesktop, ADragEndsWithTheButtonAlsoBehindAHiddenHost)
{
    HostedEditor hosted;
    auto& [host, editor] = hosted;
    ASSERT_TRUE(Shows(editor));
    editor.onEvent = [&](const YSystemEvent& event) {
        if (event.IsPress())
            editor.window.Capture();
        return true;
    };
    const YRect area = editor.window.GetRect();
    desktop.MoveTo(area.left + 20, area.top + 20);
    desktop.Press();
    ASSERT_TRUE(Await([&] { return editor.window.HasCapture(); }));
    // Hiding the host while the button is down must not end the capture, or the release would find
    // nobody to tell.
    host.SetVisible(false);
    Serve(20);
    EXPECT_TRUE(editor.window.HasCapture()) << "the hand still holds it";
    desktop.Release();
    EXPECT_TRUE(Await([&] { return !editor.window.HasCapture(); }));
}

TEST_P(WindowOnDesktop, APressInAnotherEditorOnlyClosesTheMenuAlsoWhenItActivatesTheOtherHost)
{
    if (GetParam() != Desktop::Manager::None)
        return; // a real one does it in this order only now and then
    HostedEditor first({0, 0, 199, 199});
    HostedEditor second({300, 0, 499, 199});
    PlainRoot menu("menu", nullptr, {0, 300, 99, 399});
    menu.window.isPopUp = menu.window.closesOnFocusLoss = true;
    menu.window.ShowModeless(&first.editor.window);
    ASSERT_TRUE(Shows(second.editor) && Shows(menu));
    int presses = 0;
    second.editor.onEvent = [&](const YSystemEvent& event) {
        presses += event.IsPress() || event.IsDoubleClick();
        return true;
    };
    // The host keeps the press until it has been activated, so the menu can lose the focus and
    // close before the press gets to the second editor. It must still count as the press that
    // closed the menu and not reach the editor's controls.
    second.host.HoldBackPress();
    desktop.MoveTo(400, 100);
    desktop.Press();
    second.host.ActivateAndHandOnPress();
    desktop.Release();
    EXPECT_TRUE(Await([&] { return !menu.window.IsVisible(); }));
    EXPECT_EQ(presses, 0);
    desktop.Click(420, 100);
    EXPECT_TRUE(Await([&] { return presses == 1; }));
}

TEST_P(WindowOnDesktop, AMenuGoesWithItsHostAndADialogStays)
{
    // Declared outside the action so that the other program's window is still there while the menu
    // is checked.
    std::unique_ptr<ForeignWindow> other;
    const struct {
        const char* when;
        std::function<void(ForeignWindow& host)> action;
    } cases[] = {
        {"the host hides", [](ForeignWindow& host) { host.SetVisible(false); }},
        {"another program is activated",
         [&](ForeignWindow&) {
             other = std::make_unique<ForeignWindow>(YRect{800, 100, 999, 299});
         }},
        {"so is one that the server doesn't know", [&](ForeignWindow&) { desktop.NameNoActiveWindow(); }},
    };
    for (const auto& [when, action] : cases) {
        // Comparing pointers is enough, as the name is bound to the array's own element. Without a
        // window manager only the first case runs.
        if (when != cases[0].when && GetParam() == Desktop::Manager::None)
            return; // nobody tells which program is the active one
        HostedEditor hosted;
        auto& [host, editor] = hosted;
        ASSERT_TRUE(Shows(editor));
        // A busy window manager activates both windows later. It would close the menu, or undo the action.
        bool isClicked = false;
        editor.onEvent = [&](const YSystemEvent& event) {
            // The release is the last part of the click, so nothing of it is left to disturb the
            // menu later.
            isClicked |= event.kind == YSystemEvent::LeftUp;
            return true;
        };
        const YRect area = editor.window.GetRect();
        desktop.Click(area.left + 20, area.top + 20);
        ASSERT_TRUE(Await([&] { return isClicked; }));
        PlainRoot dialog("dialog", nullptr, {600, 300, 699, 399});
        dialog.window.ShowModeless(&editor.window);
        ASSERT_TRUE(Shows(dialog));
        // Under a window manager the dialog must be the active window before the menu opens. If it
        // became active afterwards, the menu would lose the focus and close before the action.
        ASSERT_TRUE(GetParam() == Desktop::Manager::None ||
                    Await([&] { return desktop.GetActiveWindow() == dialog.window.GetRect(); }));
        PlainRoot menu("menu", nullptr, {620, 420, 699, 499});
        menu.color = YColor(0xFF00AA00);
        menu.window.isPopUp = menu.window.closesOnFocusLoss = true;
        menu.window.ShowModeless(&editor.window);
        ASSERT_TRUE(Shows(menu));
        action(host);
        EXPECT_TRUE(Await([&] { return !menu.window.IsVisible(); })) << when;
        EXPECT_TRUE(dialog.window.IsVisible());
        editor.window.CloseWindow();
        editor.window.SetNativeParent(0);
    }
}

TEST(DroppedFilesInAWindow, ReachTheControlThatIsMarkedForThem)
{
    struct FileList final : YPanel {
        using YPanel::YPanel;
        bool RequestFromChild(const YStringList& droppedFiles) override
        {
            files = droppedFiles.Join("|");
            return true;
        }
        YString files;
    };
    WindowsOnDesktop screen;
    PlainWindow window;
    auto& panel = window.Add<YPanel>("panel");
    auto& list = panel.Add<FileList>("list");
    list.minimalClientSize = {100, 50};
    window.SetClientControl(&panel);
    panel.SetClientControl(&list);
    window.ShowModeless(nullptr);
    FileManager source;
    // Unmarked comes first, while files is still empty, so any entry would show a drop that got
    // through. After the mark has changed, the list and then the panel around it are laid out
    // again.
    for (const bool isMarked : {false, true}) {
        list.acceptsFiles = isMarked;
        list.Relayout();
        panel.Relayout();
        EXPECT_EQ(source.Drop(window.GetDescriptor()->GetNativeWindow(), MiddleOf(list), "file:/a"), isMarked);
        EXPECT_EQ(list.files, isMarked ? "/a" : "");
    }
}

// A dialog on a monitor that is off would leave the editor dead: it waits for the answer.
TEST(WindowsOnMonitors, ADialogOpensWhereItsOwnerIsOrWhereItWasPutThen)
{
    const TemporaryFolder folder;
    const ChangedVariable data("XDG_DATA_HOME", folder.path.string());
    WindowsOnDesktop screen;
    screen.desktop.SplitIntoMonitors();
    PlainRoot editor("editor", nullptr, {0, 0, 199, 199});
    editor.window.Open();
    // Makes a new dialog of the same name in each call, so its former place can come only from the
    // saved state. It returns where the dialog opened, before the move.
    const auto open = [&](std::optional<YPoint> moveTo = {}) {
        PlainRoot dialog("dialog");
        dialog.window.savesState = dialog.window.movesToScreenCenter = true;
        dialog.window.ShowModeless(&editor.window);
        const YRect rect = dialog.window.GetRect();
        if (moveTo)
            dialog.window.MoveWindowTo(*moveTo);
        dialog.window.CloseWindow();
        return YPoint{rect.left, rect.top};
    };
    // On a monitor 640 wide a dialog of 300 is centred at (639 - 300) / 2 = 169; on the right one
    // that is 640 further.
    constexpr YPoint leftCenter = {169, 299};
    constexpr YPoint rightCenter = {809, 299};
    EXPECT_EQ(open({{700, 50}}), leftCenter);
    EXPECT_EQ(open(), (YPoint{700, 50})) << "the editor is where it was";
    // A saved place counts only while the editor is where it was when the dialog was closed. Now
    // 700, 50 is passed over and the dialog is centred on the editor's monitor; once the editor is
    // back at the left, 20, 30 is passed over in the same way.
    editor.window.MoveWindowTo({800, 100});
    EXPECT_EQ(open({{20, 30}}), rightCenter);
    EXPECT_EQ(open(), (YPoint{20, 30}));
    editor.window.MoveWindowTo({0, 0});
    EXPECT_EQ(open(), leftCenter);
    // It is measured before it has a place.
    editor.window.MoveWindowTo({800, 100});
    EXPECT_EQ(PlainRoot("new", &editor.window).window.GetWorkArea().left, 640);
}
