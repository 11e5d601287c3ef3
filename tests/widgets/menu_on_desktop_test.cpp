/*
 * Opens menus on a desktop with a pointer and keyboard of its own and checks where they appear and
 * how they react to both. The tests move the pointer or type and then let the screen serve events
 * for a while, since the windows learn of it only in that time. Most of this happens near the
 * lower right corner, where a menu has no room beside the pointer and opens beneath it.
 */
#include "tests/support/styled_window.h"
#include "tests/support/windows_on_desktop.h"

namespace {

// The last entry of each but the deepest one opens the next.
void Fill(YMenu& menu, int depth)
{
    for (int i = 0; i < 8; ++i)
        menu.Append<YMenuItem>("Entry", std::nullopt, i);
    if (depth == 1)
        return;
    auto& last = static_cast<YMenuItem&>(menu.GetItem(7));
    last.subMenu = std::make_unique<YMenu>(nullptr);
    Fill(*last.subMenu, depth - 1);
}

auto CountOpenPopUps()
{
    return std::ranges::count_if(YWindows::Require().windowSystem.GetWindows(),
                                 [](const auto* each) { return each->isPopUp && each->IsVisible(); });
}

// There menus lie under the pointer, and sub-menus over their parents.
struct CornerOfTheScreen {
    CornerOfTheScreen()
    {
        window.ShowModeless(nullptr);
        screen.desktop.MoveTo(1270, 790);
        screen.Serve(20);
    }
    // Declared before the window and so destroyed after it, which lets the window close while its
    // desktop still exists.
    WindowsOnDesktop screen;
    PlainWindow window;
};

} // namespace

TEST(MenuOnDesktop, EscapeClosesAllSubMenus)
{
    CornerOfTheScreen corner;
    // Binds by the order of the members, so the two must keep it.
    auto& [screen, window] = corner;
    YMenu menu(&window);
    Fill(menu, 3);
    menu.ShowModeless(&window);
    screen.Serve(20);
    // End goes to the last entry and Right opens its sub-menu. Doing so twice leaves three menus
    // open with the first.
    for (const char* const key : {"End", "Right", "End", "Right"}) {
        screen.desktop.Type(key);
        screen.Serve(20);
    }
    EXPECT_EQ(CountOpenPopUps(), 3);
    screen.desktop.Type("Escape");
    screen.Serve(50);
    EXPECT_EQ(CountOpenPopUps(), 0);
}

TEST(MenuOnDesktop, KeepsItsEntryUnderARestingPointer)
{
    CornerOfTheScreen corner;
    auto& [screen, window] = corner;
    YMenu menu(&window);
    Fill(menu, 1);
    menu.SetSelectedIndex(2);
    menu.ShowModeless(&window);
    // The menu appears under the pointer, which has not moved, so the entry chosen beforehand must
    // stay.
    screen.Serve(50);
    EXPECT_EQ(menu.GetSelectedIndex(), 2);
    // A single pixel is a real movement, and the last entry, the one under the pointer, takes
    // over.
    screen.desktop.MoveTo(1269, 790);
    EXPECT_TRUE(screen.Await([&] { return menu.GetSelectedIndex() == 7; }));
}

TEST(MenuOnDesktop, MenusOfControlsOpenAtThePointer)
{
    WindowsOnDesktop screen;
    PlainWindow window;
    window.ShowModeless(nullptr);
    YWindowMenu menu(&window);
    menu.SetSize({100, 80});
    for (const YPoint pointer : {YPoint{300, 200}, {1270, 790}}) {
        screen.desktop.MoveTo(pointer.x, pointer.y);
        screen.Serve(20);
        menu.ShowModeless(&window);
        const YRect rect = menu.GetDescriptor()->GetRect();
        // With enough room the menu starts at the pointer. Otherwise it is pushed back until it
        // touches the edge of the screen.
        EXPECT_EQ(rect.left, std::min(pointer.x, Desktop::Width - rect.Width()));
        EXPECT_EQ(rect.top, std::min(pointer.y, Desktop::Height - rect.Height()));
        menu.Close();
    }
}
