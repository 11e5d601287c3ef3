/*
 * Takes windows through modal waiting, ownership, input, painting, dragging and saved state, and
 * checks answers, rectangles and the log that a PlainRoot keeps of what reached it. Modal calls
 * are started with EventLoop::Enter, which comes back while they wait; their results land in
 * shared optionals that stay empty until then. A test then answers, closes or breaks off something
 * and mostly calls Serve, so that waiting calls can go on. TakeLog also empties the log, so
 * calling it early leaves out what the set-up caused.
 */
#include "gui/windows.h"
#include "tests/support/environment.h"
#include "tests/support/plain_root.h"
#include "tests/support/plain_window.h"
#include "tests/support/temporary_folder.h"

#include <gtest/gtest.h>
#include <memory>
#include <optional>

using platform::EventLoop;
using platform::InputEvent;
using platform::SimulateInput;

namespace {

// As a host's call does it: comes back while the dialog waits.
std::shared_ptr<std::optional<int>> ShowModal(YWindowDescriptor& dialog, YWindowDescriptor* owner)
{
    // Shared with the waiting call, which can end long after this function has returned.
    auto result = std::make_shared<std::optional<int>>();
    EventLoop::Get().Enter([=, &dialog] { *result = dialog.ShowModal(owner); });
    return result;
}

void Serve()
{
    EventLoop::Get().Serve();
}

struct Windows {
    Windows() { main.window.Open(); }
    PlainRoot main{"main"};
    std::unique_ptr<PlainRoot> first = std::make_unique<PlainRoot>("first");
    std::unique_ptr<PlainRoot> second = std::make_unique<PlainRoot>("second");
};

} // namespace

TEST(WindowDescriptor, DialogsEndInReverseOrderWithTheirFirstAnswers)
{
    Windows windows;
    const auto first = ShowModal(windows.first->window, &windows.main.window);
    const auto second = ShowModal(windows.second->window, &windows.first->window);
    // The question follows the chain: main is blocked by first, which is itself blocked by second,
    // so the answer is the topmost dialog.
    EXPECT_EQ(windows.main.window.GetBlockingWindow(), &windows.second->window);
    // First's call can't return while second, which was entered later, still waits. Its answer 0
    // is kept until then, and the later 7 doesn't replace it.
    windows.first->window.EndModal(0);
    windows.first->window.EndModal(7);
    Serve();
    EXPECT_FALSE(first->has_value());
    windows.second->window.EndModal(1);
    Serve();
    EXPECT_EQ(*second, 1);
    EXPECT_EQ(*first, 0);
    EXPECT_FALSE(windows.first->window.IsVisible());
    EXPECT_TRUE(windows.main.window.IsInputAllowed());
}

TEST(WindowDescriptor, WhatIsClosedOrDeletedWhileItWaitsAnswersTwo)
{
    using Action = void (*)(Windows&);
    // Second is owned by first and first by main, so an end anywhere down the chain has to reach
    // both. One case deletes first while second still exists and waits.
    const std::pair<const char*, Action> cases[] = {
        {"owner closed", [](Windows& windows) { windows.main.window.CloseWindow(); }},
        {"closed", [](Windows& windows) { windows.first->window.Close(); }},
        {"deleted", [](Windows& windows) { windows.second.reset(), windows.first.reset(); }},
        {"owner deleted first", [](Windows& windows) { windows.first.reset(); }},
        {"editor broken off", [](Windows& windows) { EventLoop::Get().BreakOff(&windows.main.window); }},
    };
    for (const auto& [name, act] : cases) {
        Windows windows;
        const auto first = ShowModal(windows.first->window, &windows.main.window);
        const auto second = ShowModal(windows.second->window, &windows.first->window);
        act(windows);
        Serve();
        EXPECT_EQ(*first, 2) << name;
        EXPECT_EQ(*second, 2) << name;
    }
}

TEST(WindowDescriptor, AskingAgainEndsWithTheEditor)
{
    Windows windows;
    const auto asked = std::make_shared<int>(0);
    EventLoop::Get().Enter([&windows, asked] {
        // Keeps asking until it gets 2. The answer 1 makes it ask a second time; breaking off the
        // editor makes that call return 2, so asked stays at 1.
        while (windows.first->window.ShowModal(&windows.main.window) != 2)
            ++*asked;
        windows.first->TakeLog();
        // Once the editor is broken off, even a dialog without an owner gets 2 at once, and the
        // empty log shows that nothing was told to the window.
        EXPECT_EQ(windows.first->window.ShowModal(nullptr), 2);
        EXPECT_EQ(windows.first->TakeLog(), "");
    });
    windows.first->window.EndModal(1);
    Serve();
    EventLoop::Get().BreakOff(windows.main.window.GetEditor());
    EXPECT_EQ(*asked, 1);
    // A closed owner can't be asked above.
    windows.main.window.CloseWindow();
    EXPECT_EQ(*ShowModal(windows.first->window, &windows.main.window), 2);
}

TEST(WindowDescriptor, LongOperationsGoOnUntilTheEditorCloses)
{
    Windows windows;
    const auto steps = std::make_shared<int>(0);
    EventLoop::Get().Enter([&windows, steps] {
        // A call waits until the loop is served and then returns true, so two turns make two
        // steps. After the break-off it returns false, and the third turn adds nothing.
        while (windows.main.window.ProcessMessages())
            ++*steps;
    });
    Serve();
    Serve();
    EXPECT_EQ(*steps, 2);
    EventLoop::Get().BreakOff(windows.main.window.GetEditor());
    Serve();
    EXPECT_EQ(*steps, 2);
}

TEST(WindowDescriptor, NoWindowOwnsItself)
{
    Windows windows;
    windows.first->window.SetOwner(&windows.main.window);
    // Main already owns first, so this would close a ring, as would the next line with main alone.
    // Both are refused and main stays without an owner.
    windows.main.window.SetOwner(&windows.first->window);
    windows.main.window.SetOwner(&windows.main.window);
    EXPECT_EQ(windows.main.window.GetOwner(), nullptr);
    const auto result = ShowModal(windows.first->window, &windows.main.window);
    // First is already waiting. A second call for the same dialog returns 2 at once and leaves the
    // earlier one waiting for its own answer, 5.
    EXPECT_EQ(*ShowModal(windows.first->window, &windows.main.window), 2);
    EXPECT_FALSE(result->has_value());
    windows.first->window.EndModal(5);
    Serve();
    EXPECT_EQ(*result, 5);
}

TEST(WindowDescriptor, OwnedWindowsHideAndComeBackWithTheirOwner)
{
    Windows windows;
    windows.first->window.ShowModeless(&windows.main.window);
    windows.second->window.closesOnFocusLoss = true;
    windows.second->window.ShowModeless(&windows.main.window);
    // Hiding the owner is temporary for the tool window, which Open brings back, but final for the
    // one that closes on focus loss. Closing the owner is final for the tool window too.
    windows.main.window.Hide();
    EXPECT_FALSE(windows.first->window.IsVisible());
    windows.main.window.Open();
    EXPECT_TRUE(windows.first->window.IsVisible());
    EXPECT_EQ(windows.first->window.GetKind(), YWindowDescriptor::Kind::Tool);
    EXPECT_FALSE(windows.second->window.IsVisible()) << "nobody goes on in a menu";
    windows.first->TakeLog();
    windows.main.window.Close();
    EXPECT_EQ(windows.first->TakeLog(), "hiding closed ");
    windows.main.window.Open();
    EXPECT_FALSE(windows.first->window.IsVisible());
}

TEST(WindowDescriptor, InputGoesToTheWindowThatTakesIt)
{
    // Presses soon after a window has gone are dropped, and an earlier test may have closed one
    // just now.
    WaitUntilPressesCount();
    Windows windows;
    SimulateInput(windows.main.window.GetNativeWindow(), {.kind = InputEvent::MouseMove, .point = {5, 6}});
    EXPECT_EQ(windows.main.TakeLog(), "prepared 9@5,6 ") << "moves in a window without the keyboard";
    SimulateInput(windows.main.window.GetNativeWindow(), {.kind = InputEvent::LeftDown, .point = {5, 6}});
    SimulateInput(windows.main.window.GetNativeWindow(), {.kind = InputEvent::LeftUp, .point = {5, 6}});
    EXPECT_EQ(windows.main.TakeLog(), "18+ 0@5,6 3@5,6 ");

    const auto result = ShowModal(windows.first->window, &windows.main.window);
    windows.first->TakeLog();
    EXPECT_EQ(windows.main.TakeLog(), "18- ");
    // Takes the keyboard from the dialog, so that the log can show it coming back. The press on
    // blocked main doesn't reach main but does that instead.
    platform::SimulatePressElsewhere();
    SimulateInput(windows.main.window.GetNativeWindow(), {.kind = InputEvent::LeftDown, .point = {5, 6}});
    EXPECT_EQ(windows.main.TakeLog(), "");
    EXPECT_EQ(windows.first->TakeLog().substr(0, 8), "18- 18+ ") << "comes to the front";

    // Clicks that were meant for what has just gone are dropped; a button that is let go is always heard of.
    windows.first->window.EndModal(0);
    Serve();
    windows.main.TakeLog();
    SimulateInput(windows.main.window.GetNativeWindow(), {.kind = InputEvent::LeftDown, .point = {5, 6}});
    SimulateInput(windows.main.window.GetNativeWindow(), {.kind = InputEvent::LeftUp, .point = {5, 6}});
    EXPECT_EQ(windows.main.TakeLog(), "3@5,6 ");
}

// Beside the editor is a tool window; above it is what the case opens, the last window on top.
TEST(WindowDescriptor, APressBelowMeetsWhatIsInTheWayFirst)
{
    using Kind = YWindowDescriptor::Kind;
    // The string open lists the indices of the windows still visible afterwards. With Transient,
    // Modal, Transient the press closes window 2, stops at the modal window 1 and leaves 0 beneath
    // it alone: that gives "01", and the press doesn't arrive.
    const struct {
        std::vector<Kind> shown; // each for the one before
        bool isInTool;           // the press, otherwise in the editor
        std::string open;
        bool works;
    } cases[] = {
        {{}, false, "", true},
        {{Kind::Tool}, false, "0", true},
        {{Kind::Transient}, false, "", false},
        {{Kind::Transient}, true, "", false},
        {{Kind::Modal}, false, "0", false},
        {{Kind::Modal}, true, "0", false},
        {{Kind::Transient, Kind::Transient}, false, "", false},
        {{Kind::Transient, Kind::Modal, Kind::Transient}, false, "01", false},
        {{Kind::Tool, Kind::Transient}, false, "0", false},
    };
    for (const auto& each : cases) {
        const auto& [shown, isInTool, open, works] = each;
        WaitUntilPressesCount();
        Windows windows;
        windows.first->window.ShowModeless(&windows.main.window);
        std::vector<std::unique_ptr<PlainRoot>> above;
        for (const Kind kind : shown) {
            YWindowDescriptor& below = above.empty() ? windows.main.window : above.back()->window;
            PlainRoot& root = *above.emplace_back(std::make_unique<PlainRoot>("above"));
            root.window.closesOnFocusLoss = kind == Kind::Transient;
            root.window.isModal = kind == Kind::Modal;
            root.window.ShowModeless(&below);
            EXPECT_EQ(root.window.GetKind(), kind);
        }
        PlainRoot& pressed = isInTool ? *windows.first : windows.main;
        // The press comes last because it can close what is in the way, and the other two must be
        // tried while it is still there.
        for (const auto kind : {InputEvent::MouseMove, InputEvent::MouseWheel, InputEvent::LeftDown}) {
            pressed.TakeLog();
            SimulateInput(pressed.window.GetNativeWindow(), {.kind = kind, .point = {5, 6}});
            EXPECT_EQ(pressed.TakeLog().find("@5,6") != std::string::npos, works)
                << "case " << &each - cases << ", event " << kind;
        }
        std::string left;
        for (size_t i = 0; i < above.size(); ++i)
            left += above[i]->window.IsVisible() ? std::to_string(i) : "";
        EXPECT_EQ(left, open) << "case " << &each - cases;
        EXPECT_TRUE(windows.first->window.IsVisible());
    }
}

TEST(WindowDescriptor, ADoubleClickThatNobodyUsesIsAPress)
{
    WaitUntilPressesCount();
    Windows windows;
    SimulateInput(windows.main.window.GetNativeWindow(), {.kind = InputEvent::RightDown, .point = {5, 6}});
    windows.main.TakeLog();
    // The refused double click is sent again as an ordinary press. That one is taken, so the input
    // as a whole counts as used.
    windows.main.onEvent = [](const YSystemEvent& event) { return !event.IsDoubleClick(); };
    EXPECT_TRUE(
        SimulateInput(windows.main.window.GetNativeWindow(), {.kind = InputEvent::RightDoubleClick, .point = {5, 6}}));
    EXPECT_EQ(windows.main.TakeLog(), "7@5,6 1@5,6 ");
}

TEST(WindowDescriptor, PaintsAllOfANewPictureAndThenOnlyWhatChanged)
{
    Windows windows;
    windows.main.TakeLog();
    Serve();
    EXPECT_EQ(windows.main.window.picture.GetRow(299 - 100)[0], windows.main.color);
    windows.main.window.Invalidate({1, 1, 2, 2});
    Serve();
    // A new size needs a picture painted from scratch. The second Serve finds nothing left to
    // paint and adds nothing to the log.
    windows.main.window.SetSize({310, 200});
    Serve();
    Serve();
    EXPECT_EQ(windows.main.TakeLog(), "paint-all paint paint-all ");
}

TEST(WindowDescriptor, FindsTheBorderUnderThePointer)
{
    PlainRoot plain("window");
    // The results add up from 1 for left, 2 for right, 4 for top and 8 for bottom. Corners reach
    // further than sides: 20 from the left is no border at a height of 150, but at 10 it is the
    // corner 5. An embedded window offers only its right and bottom borders.
    const struct {
        YPoint point;
        int free;
        int embedded;
    } cases[] = {
        {{20, 150}, 0, 0},    {{20, 10}, 5, 0},   {{297, 100}, 2, 2}, {{3, 100}, 1, 0},
        {{290, 190}, 10, 10}, {{150, 198}, 8, 8}, {{150, 2}, 4, 0},
    };
    for (const auto& [point, free, embedded] : cases) {
        plain.window.SetNativeParent(0);
        EXPECT_EQ(plain.window.HitTestBorder(point), free) << point.x << ", " << point.y;
        plain.window.SetNativeParent(1);
        EXPECT_EQ(plain.window.HitTestBorder(point), embedded) << point.x << ", " << point.y;
    }
}

TEST(WindowDescriptor, ADraggedBorderLeavesTheOppositeOneWhereItIs)
{
    // The window starts as {100, 100, 399, 299}. Pulling the left border out by 200 would make it
    // 500 wide; the limit of 400 gives left = 399 - 400 + 1 = 0 while right stays. In the last
    // case the width isn't resizable and ends as the least one, 100 to 199, whatever the drag.
    const struct {
        int borders;
        YPoint way;
        int axes;
        YRect rect;
    } cases[] = {
        {YWindowDescriptor::LeftBorder, {-200, 0}, 3, {0, 100, 399, 299}}, // at most 400 wide
        {YWindowDescriptor::LeftBorder, {-50, 0}, 3, {50, 100, 399, 299}},
        {YWindowDescriptor::LeftBorder, {290, 0}, 3, {300, 100, 399, 299}}, // at least 100
        {YWindowDescriptor::TopBorder | YWindowDescriptor::RightBorder, {50, -20}, 3, {100, 80, 449, 299}},
        {YWindowDescriptor::RightBorder, {50, 0}, 2, {100, 100, 199, 299}}, // doesn't grow sideways
    };
    for (const auto& [borders, way, axes, rect] : cases) {
        PlainRoot plain("window");
        plain.maximalSize.width = 400;
        plain.window.resizableAxes = axes;
        plain.window.Open();
        plain.window.StartResizing({3, 4}, borders);
        EXPECT_TRUE(plain.window.ContinueMovingOrResizing({3 + way.x, 4 + way.y}));
        EXPECT_EQ(plain.window.GetRect(), rect) << borders << " by " << way.x;
        EXPECT_TRUE(plain.window.HasCapture());
        platform::Window::ReleaseCapture();
        EXPECT_FALSE(plain.window.ContinueMovingOrResizing({})) << "without the mouse";
    }
}

TEST(WindowDescriptor, MovesByItsCaption)
{
    PlainRoot plain("window");
    plain.window.Open();
    EXPECT_FALSE(plain.window.StartDragging({100, 100}));
    EXPECT_TRUE(plain.window.StartDragging({100, 27}));
    // Points are relative to the window, which moves by 10 and -7 here. A hand that then stays
    // still is back at {100, 27}, so stopping there moves nothing further.
    plain.window.ContinueMovingOrResizing({110, 20});
    EXPECT_TRUE(plain.window.StopMovingOrResizing({100, 27}));
    EXPECT_EQ(plain.window.GetRect(), (YRect{110, 93, 409, 292}));
    EXPECT_FALSE(plain.window.HasCapture());
}

TEST(WindowDescriptor, LargeWindowsKeepTheirCaptionOnTheScreen)
{
    PlainRoot plain("window", nullptr, {0, 0, 1999, 99});
    // Centring 2000 on a screen 1920 wide would give a negative left, which becomes 0. Below, a
    // top of 1050 is moved up to 980, where a height of 100 ends at the last row, 1079.
    plain.window.MoveToScreenCenter();
    EXPECT_EQ(plain.window.GetRect(), (YRect{0, 489, 1999, 588}));
    plain.window.MoveWindowInsideScreen({50, 1050});
    EXPECT_EQ(plain.window.GetRect(), (YRect{0, 980, 1999, 1079}));
}

TEST(WindowDescriptor, AMinimisedWindowIsStillMaximised)
{
    PlainRoot plain("window");
    plain.window.Open();
    plain.window.Maximize();
    // The second call must not take the maximised rectangle for the one to come back to; the last
    // Restore checks that.
    plain.window.Maximize();
    plain.window.Minimize();
    plain.window.Restore();
    EXPECT_TRUE(plain.window.IsMaximized());
    plain.window.Maximize();
    plain.window.Restore();
    EXPECT_EQ(plain.window.GetRect(), (YRect{100, 100, 399, 299}));
}

TEST(WindowDescriptor, ComesBackAsItWasLeft)
{
    const TemporaryFolder folder;
    const ChangedVariable data("XDG_DATA_HOME", folder.path.string());
    // Opens a new window of the same name and returns where it appeared, before the change.
    // Closing saves the state for the next call, so the calls below depend on their order.
    const auto open = [](bool position, bool size, auto change) {
        PlainRoot plain("remembering");
        plain.window.savesState = plain.window.movesToScreenCenter = true;
        plain.window.savesPosition = position;
        plain.window.savesSize = size;
        plain.window.Open();
        const YRect rect = plain.window.GetRect();
        change(plain);
        plain.window.CloseWindow();
        return rect;
    };
    const auto nothing = [](PlainRoot&) {};
    const YRect centred = {809, 439, 1108, 638};
    EXPECT_EQ(open(true, true, [](PlainRoot& plain) { plain.window.SetWindowRect({20, 30, 519, 429}); }), centred);
    EXPECT_EQ(open(true, true, nothing), (YRect{20, 30, 519, 429}));
    EXPECT_EQ(open(true, false, nothing), (YRect{20, 30, 319, 229}));
    // Only the size: it is centred again.
    EXPECT_EQ(open(false, true, [](PlainRoot& plain) { plain.window.SetSize({400, 300}); }), centred);
    EXPECT_EQ(open(false, true, nothing), (YRect{759, 389, 1158, 688}));
    open(true, true, [](PlainRoot& plain) { plain.window.Maximize(); });
    open(true, true, [&](PlainRoot& plain) {
        // Only being maximised was kept: the window comes back to its usual 300x200 in the centre,
        // not to the 400x300 of the calls before.
        plain.window.Restore();
        EXPECT_EQ(plain.window.GetRect(), centred);
    });

    // Stored numbers are fitted to the screen. At 1800 a width of 300 reaches too far and is moved
    // to 1920 - 300 = 1620, while a place wholly outside is given up for the centre. Adding a size
    // to 2147483647 would overflow an int. A width of -7 becomes the least, 100, and a height of
    // 1500 the screen's 1080.
    const struct {
        const char* stored;
        YRect rect;
    } cases[] = {
        {R"(windowposx="1800" windowposy="-50" windowsizex="300" windowsizey="200")", {1620, 0, 1919, 199}},
        {R"(windowposx="4000" windowposy="0" windowsizex="300" windowsizey="200")", centred},
        {R"(windowposx="2147483647" windowposy="0" windowsizex="2147483647" windowsizey="5")", centred},
        {R"(windowposx="0" windowposy="0" windowsizex="-7" windowsizey="1500")", {0, 0, 99, 1079}},
        {R"(maximized="1" windowposx="40" windowposy="40")", {0, 0, 1919, 1079}},
        {R"(><broken)", centred},
    };
    for (const auto& [stored, rect] : cases) {
        std::filesystem::path file;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.path)) {
            if (entry.path().extension() == ".winstate")
                file = entry.path();
        }
        // The temporary stream is closed at the end of the statement, so the file is complete
        // before the window reads it. Closing that window saves again, so the file is written anew
        // in each round.
        std::ofstream(file) << "<ControlState " << stored << "/>";
        EXPECT_EQ(open(true, true, nothing), rect) << stored;
    }
}
