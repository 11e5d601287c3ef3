/*
 * Checks menus and the menu bar: what they report when they end, when sub-menus open and close,
 * where they are placed and how tall ones scroll. Events go to the native window of the menu
 * concerned, since every open menu has its own, and a turn of the event loop passes before the
 * result is read. The fixtures write choices and endings into one string, so a test sees their
 * order and number as well as their content.
 */
#include "platform/screen.h"
#include "tests/support/styled_window.h"
#include "widgets/menu_bar.h"
#include "widgets/scroll_bar.h"

using platform::InputEvent;

namespace {

// Sends an event within a turn and tells whether the window made use of it. The wait stands here
// so that callers can send events one after another.
bool Do(YControl& window, InputEvent event)
{
    WaitUntilPressesCount();
    bool isUsed = false;
    PlainWindow::Turn([&] { isUsed = platform::SimulateInput(window.GetDescriptor()->GetNativeWindow(), event); });
    return isUsed;
}

void PressKey(YControl& window, int key)
{
    Do(window, {.kind = InputEvent::KeyDown, .key = key});
}

// Ten pixels into the entry and halfway down, in the coordinates of the menu.
YPoint GetPlace(const YMenu& menu, int index)
{
    const YRect rect = menu.GetItemRect(index);
    return {rect.left + 10, (rect.top + rect.bottom) / 2};
}

// Moves the pointer to the entry before pressing, as a hand would. The place is worked out anew
// for every event.
void ClickItem(YMenu& menu, int index)
{
    for (const auto kind : {InputEvent::MouseMove, InputEvent::LeftDown, InputEvent::LeftUp})
        Do(menu, {.kind = kind, .point = GetPlace(menu, index)});
}

bool IsOpen(const YMenu& menu)
{
    return menu.GetDescriptor()->IsVisible();
}

// "Load" 7, a disabled one, "More" with 10 and 11.
struct Menu : YEventTarget, testing::Test {
    Menu()
    {
        menu.Append<YMenuItem>("Load", YStdIcon::Load, 7).OnChoose.AddHandler(*this, &Menu::HearChoice);
        YMenuItem& disabled = menu.Append<YMenuItem>("Save", YStdIcon::Save, 8);
        disabled.isEnabled = false;
        // Has a sub-menu although it is disabled, so a click shows that neither a choice nor an
        // opening comes of it.
        disabled.subMenu = std::make_unique<YMenu>(nullptr);
        YMenuItem& more = menu.Append<YMenuItem>("More", std::nullopt, 9);
        more.subMenu = std::make_unique<YMenu>(nullptr);
        // Only borrowed: the entry owns the sub-menu, so the pointer is good as long as the menu
        // keeps that entry.
        inside = more.subMenu.get();
        for (const int id : {10, 11})
            inside->Append<YMenuItem>("Inside", std::nullopt, id).OnChoose.AddHandler(*this, &Menu::HearChoice);
        menu.OnNotified.AddHandler(*this, &Menu::HearEnd);
        window.ShowModeless(nullptr);
        window.Move({100, 100});
        menu.ShowModeless(&window);
        PlainWindow::Turn();
    }
    void HearChoice(const YOnItemParams<YMenuItem*>& params)
    {
        // Comes before the text for the end, which gives "chosen 7, closed with 7" for the first
        // entry.
        told += "chosen " + std::to_string(params.item->id) + ", ";
        // Shows another window in the midst of the choice, so that the menu loses the keyboard
        // while it is still ending.
        if (dialog)
            dialog->ShowModeless(&window);
    }
    void HearEnd(const YOnNotifyParams&) { told += "closed with " + std::to_string(menu.chosenId); }

    // Declared before the menu, which is constructed with its address.
    PlainWindow window;
    std::unique_ptr<PlainWindow> dialog;
    YMenu menu{&window};
    YMenu* inside;
    std::string told;
};

TEST_F(Menu, TellsOnceHowItEnded)
{
    using Act = void (*)(Menu&);
    const struct {
        Act act;
        const char* told;
    } cases[] = {
        {[](Menu& test) { ClickItem(test.menu, 0); }, "chosen 7, closed with 7"},
        {[](Menu& test) { PressKey(test.menu, platform::KeyEscape); }, "closed with -1"},
        {[](Menu&) { platform::SimulatePressElsewhere(); }, "closed with -1"},
        {[](Menu& test) { ClickItem(test.menu, 1); }, ""},
        {[](Menu& test) {
             ClickItem(test.menu, 2);
             ClickItem(*test.inside, 1);
         },
         "chosen 11, closed with 11"},
        // Its window takes the keyboard.
        {[](Menu& test) {
             test.dialog = std::make_unique<PlainWindow>();
             ClickItem(test.menu, 0);
         },
         "chosen 7, closed with 7"},
    };
    for (const auto& [act, expected] : cases) {
        // The disabled entry leaves the menu open for the case after it, so it is shown again only
        // where it has closed.
        if (!IsOpen(menu))
            menu.ShowModeless(&window);
        told.clear();
        act(*this);
        PlainWindow::Turn();
        EXPECT_EQ(told, expected) << &act - &cases[0].act;
        // Silence and an open menu belong together: a menu that told of its end must be gone, and
        // one that told nothing must still be there.
        EXPECT_EQ(IsOpen(menu), told.empty());
        EXPECT_FALSE(IsOpen(*inside));
    }
}

TEST_F(Menu, OpensAndClosesSubMenusByHoverAndKeys)
{
    Do(menu, {.kind = InputEvent::MouseMove, .point = GetPlace(menu, 2)});
    ASSERT_TRUE(IsOpen(*inside));
    // The sub-menu begins one pixel to the right of its parent.
    EXPECT_EQ(inside->GetDescriptor()->GetRect().left, menu.GetDescriptor()->GetRect().right + 1);
    Do(menu, {.kind = InputEvent::MouseMove, .point = GetPlace(menu, 0)});
    EXPECT_FALSE(IsOpen(*inside));
    PressKey(menu, platform::KeyEnd);
    // Opened by key, the sub-menu also takes the keyboard, so Left has to be sent to it and gives
    // the keyboard back to the parent.
    PressKey(menu, platform::KeyRight);
    EXPECT_TRUE(inside->GetDescriptor()->IsActive());
    PressKey(*inside, platform::KeyLeft);
    EXPECT_FALSE(IsOpen(*inside));
    EXPECT_TRUE(menu.GetDescriptor()->IsActive());
    EXPECT_TRUE(IsOpen(menu));
}

TEST_F(Menu, OpensSubMenusWhereThereIsRoom)
{
    // Closed first, because the place is chosen when a menu is shown.
    menu.Cancel();
    // Far to the right, so that the screen ends beside the menu and the sub-menu has to open on
    // its left.
    window.Move({5000, 100});
    menu.ShowModeless(&window);
    Do(menu, {.kind = InputEvent::MouseMove, .point = GetPlace(menu, 2)});
    ASSERT_TRUE(IsOpen(*inside));
    EXPECT_EQ(inside->GetDescriptor()->GetRect().right, menu.GetDescriptor()->GetRect().left - 1);
}

TEST(TallMenu, FillsColumnsAndThenScrolls)
{
    const YRect screen = platform::GetWorkArea(nullptr);
    YString longText;
    // One wide letter for every 12 pixels of the screen, 160 of them at a width of 1920. Entries
    // this wide leave no room for further columns, so the menu has to scroll.
    longText.AppendRepeated('W', screen.Width() / 12);
    PlainWindow window;
    window.ShowModeless(nullptr);
    for (const bool scrolls : {false, true}) {
        YMenu menu(&window);
        for (int i = 0; i < 150; ++i)
            menu.Append<YMenuItem>(scrolls ? longText : YString("Preset"), YStdIcon::Bullet1, i);
        menu.ShowModeless(&window);
        PlainWindow::Turn();
        const YRect rect = menu.GetDescriptor()->GetRect();
        EXPECT_EQ(YRect::Intersect(rect, screen), rect);
        EXPECT_EQ(menu.GetScrollBar().IsVisible(), scrolls);
        // An entry out of sight has an empty rectangle. The last of 150 is visible at once only if
        // columns hold them all.
        EXPECT_EQ(menu.GetItemRect(149).IsEmpty(), scrolls);
        // One turn of the wheel per entry is enough to reach the end. Without a scroll bar the top
        // stays at 0.
        for (int i = 0; i < 150; ++i)
            Do(menu, {.kind = InputEvent::MouseWheel, .point = {50, 50}, .wheel = -120});
        EXPECT_FALSE(menu.GetItemRect(149).IsEmpty());
        EXPECT_EQ(menu.GetTopIndex() > 0, scrolls);
        EXPECT_FALSE(menu.GetItemRect(menu.GetSelectedIndex()).IsEmpty());
        menu.Cancel();
    }
}

// "File" and "Edit" with two entries each, a button and a disabled one.
struct MenuBar : YEventTarget, testing::Test {
    MenuBar()
    {
        for (const char* const name : {"File", "Edit"}) {
            auto menu = std::make_unique<YMenu>(nullptr);
            menu->Append<YMenuItem>("First", std::nullopt, 1);
            menu->Append<YMenuItem>("Second", std::nullopt, 2);
            bar.AddItem(name, std::move(menu));
        }
        bar.AddItem("Help");
        bar.AddItem("Never", nullptr, false);
        bar.OnMenuChoose.AddHandler(*this, &MenuBar::HearChoice);
        // The entries were added after the window was made, so they get their places here, before
        // a test asks for them.
        window.widget.Relayout();
    }
    void HearChoice(const YOnItemParams<YMenuBar::Choice>& params)
    {
        told += params.item.item->content->GetText().ToStdString();
        // A plain button has no entry and tells its name alone, as "Help". The second entry of
        // "Edit" gives "Edit2".
        told += params.item.entry ? std::to_string(params.item.entry->id) : "";
    }
    YPoint At(int index) const
    {
        const YRect rect = bar.GetItemRect(index);
        return {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
    }
    // "File" is open, "Edit" is closed: "F".
    std::string GetOpen()
    {
        return std::string(IsOpen(*bar.GetItem(0)->menu) ? "F" : "") + (IsOpen(*bar.GetItem(1)->menu) ? "E" : "");
    }

    WidgetWindow<YMenuBar> window{YSize{300, 24}};
    YMenuBar& bar = window.widget;
    std::string told;
};

TEST_F(MenuBar, OpensTheMenuUnderThePointer)
{
    // Hovering opens nothing while the menus are closed. Once one is open, moving to its neighbour
    // is enough to switch.
    window.Send(InputEvent::MouseMove, At(0));
    EXPECT_EQ(GetOpen(), "");
    window.ClickAt(At(0));
    EXPECT_EQ(GetOpen(), "F");
    window.Send(InputEvent::MouseMove, At(1));
    EXPECT_EQ(GetOpen(), "E");
    // A click on the item whose menu is open closes it and chooses nothing.
    window.ClickAt(At(1));
    EXPECT_EQ(GetOpen(), "");
    EXPECT_EQ(told, "");
    window.ClickAt(At(1));
    ClickItem(*bar.GetItem(1)->menu, 1);
    EXPECT_EQ(GetOpen(), "");
    EXPECT_EQ(std::exchange(told, {}), "Edit2");
    // After a choice no item of the bar stays current.
    EXPECT_EQ(bar.GetCurrentItem(), -1);
    window.ClickAt(At(2));
    EXPECT_EQ(std::exchange(told, {}), "Help");
    // The disabled item, which tells nothing.
    window.ClickAt(At(3));
    EXPECT_EQ(told, "");
}

TEST_F(MenuBar, WalksByKeysAlsoThroughOpenMenus)
{
    bar.SetFocus();
    EXPECT_EQ(bar.GetCurrentItem(), 0);
    // The bar does not wrap round: Left on the first item stays there.
    window.PressKey(platform::KeyLeft);
    EXPECT_EQ(bar.GetCurrentItem(), 0);
    window.PressKey(platform::KeyReturn);
    EXPECT_EQ(GetOpen(), "F");
    // The entry has no sub-menu to open, so Right goes on to the next menu of the bar.
    PressKey(*bar.GetItem(0)->menu, platform::KeyRight);
    EXPECT_EQ(GetOpen(), "E");
    PressKey(*bar.GetItem(1)->menu, platform::KeyEscape);
    EXPECT_EQ(GetOpen(), "");
    // Escape closes the menu but keeps the place in the bar, which had moved along with the open
    // menu.
    EXPECT_EQ(bar.GetCurrentItem(), 1);
    EXPECT_EQ(told, "");
}

} // namespace
