/*
 * Checks selecting, scrolling, ticking and reordering in a list box through keys, mouse and direct
 * calls. The fixture fills a list with the items 0 to 9 and counts or records the notices it
 * sends. Because these texts are single digits, joining them gives the order or the selection as
 * one short string. Notices and layout come with the turns of the event loop, so filling the list
 * ends with one.
 */
#include "tests/support/styled_window.h"
#include "widgets/list_box.h"
#include "widgets/scroll_bar.h"

using platform::ControlKey;
using platform::InputEvent;
using platform::ShiftKey;

namespace {

struct List : YEventTarget, testing::Test {
    List()
    {
        Fill(10);
        list.OnSelectionChange.AddHandler(*this, &List::HearSelection);
        list.OnItemCheckChange.AddHandler(*this, &List::HearCheck);
        list.OnItemsMoved.AddHandler(*this, &List::HearMoved);
        list.SetFocus();
    }
    // Starts again at 0 on every call, so it suits an empty list.
    void Fill(int count)
    {
        for (int i = 0; i < count; ++i)
            list.Append<YListBoxItem>(YSharedContentData(YString::FromInteger(i)));
        PlainWindow::Turn();
    }
    void HearSelection(const YOnNotifyParams&) { ++selections; }
    void HearCheck(const YOnItemParams<YListBoxItem*>& params) { checked += params.item->GetText().ToStdString(); }
    void HearMoved(const YOnNotifyParams&) { ++moves; }

    std::string GetTexts() const
    {
        std::string texts;
        for (int i = 0; i < list.GetItemCount(); ++i)
            texts += list.GetItem(i).GetText().ToStdString();
        return texts;
    }
    // Joins the selected items in list order, not in the order in which they were selected.
    std::string GetMarked() const
    {
        std::string marked;
        for (int i = 0; i < list.GetItemCount(); ++i)
            marked += list.GetItem(i).IsSelected() ? list.GetItem(i).GetText().ToStdString() : "";
        return marked;
    }
    YPoint GetMiddle(int index) const
    {
        const YRect rect = list.GetItemRect(index);
        return {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
    }

    WidgetWindow<YListBox> window{YSize{160, 103}}; // five rows of 20 inside the frame
    // Refers into the window, which therefore has to be declared first.
    YListBox& list = window.widget;
    int selections = 0;
    int moves = 0;
    std::string checked;
};

TEST_F(List, MovesByKeysWithinItsItems)
{
    using namespace platform;
    // With three columns Down adds 3, so 0 goes to 3, while 8 stays because 11 would lie behind
    // the last item. Page keys stop at the first and the last item.
    const struct {
        int columns;
        int from;
        int key;
        int to;
    } cases[] = {
        {1, 0, KeyDown, 1},  {1, 9, KeyDown, 9},     {1, 0, KeyUp, 0},       {1, 3, KeyHome, 0},
        {1, 3, KeyEnd, 9},   {1, 0, KeyPageDown, 6}, {1, 3, KeyLeft, 3},     {3, 0, KeyDown, 3},
        {3, 0, KeyRight, 1}, {3, 8, KeyDown, 8},     {1, 6, KeyPageDown, 9}, {1, 2, KeyPageUp, 0},
    };
    for (const auto& [columns, from, key, to] : cases) {
        list.columnCount = columns;
        list.Refresh();
        list.SetSelectedIndex(from);
        // Cleared after the start is set, so only the key's own notice is counted: one if the
        // selection moved, none if it stayed.
        selections = 0;
        window.PressKey(key);
        EXPECT_EQ(list.GetSelectedIndex(), to) << columns << " columns, key " << key;
        EXPECT_EQ(selections, from != to);
        EXPECT_FALSE(list.GetItemRect(to).IsEmpty());
    }
}

TEST_F(List, ScrollsByWholeRowsOfColumns)
{
    list.columnCount = 3;
    list.itemHeight = 50; // two rows
    list.Refresh();
    // Item 5 is in the row of 3 to 5, so that row comes to the top.
    list.ScrollTo(5);
    EXPECT_EQ(list.GetTopIndex(), 3);
    // Item 9 stands alone in the fourth row. With two rows in sight the top stops at the third,
    // which begins with 6.
    list.ScrollTo(9);
    EXPECT_EQ(list.GetTopIndex(), 6);
    EXPECT_FALSE(list.GetItemRect(9).IsEmpty());
    window.TurnWheel({50, 50}, 1);
    EXPECT_EQ(list.GetTopIndex(), 3);
}

TEST_F(List, ExtendsARangeBehindRemovedItems)
{
    list.isMultiSelection = true;
    window.ClickAt(GetMiddle(2));
    window.ClickAt(GetMiddle(4), ShiftKey);
    EXPECT_EQ(GetMarked(), "234");
    window.ClickAt(GetMiddle(3), ControlKey);
    EXPECT_EQ(GetMarked(), "24");
    // Makes 9 the latest selected item, which the loop then removes together with the others from
    // 3 on.
    list.SelectItem(9);
    while (list.GetItemCount() > 3)
        list.RemoveItem(3);
    // The start of the range is gone, so it runs from the last item left, 2, to the clicked one.
    window.ClickAt(GetMiddle(1), ShiftKey);
    EXPECT_EQ(GetMarked(), "12");
}

TEST_F(List, ForgetsWhatIsQueuedForARemovedItem)
{
    list.showsChecks = true;
    list.SetSelectedIndex(1);
    window.PressKey(platform::KeySpace);
    // Empties the record as well, so that the next check sees only what follows.
    EXPECT_EQ(std::exchange(checked, {}), "1");
    // Both ticks and the removal happen within one turn, before the notices are delivered. Only
    // the one for the item that still exists may arrive.
    window.Turn([this] {
        list.ToggleItemCheck(2, true);
        list.ToggleItemCheck(3, true);
        list.RemoveItem(2);
    });
    EXPECT_EQ(checked, "3");
}

TEST_F(List, StaysWhereItIsUnderTheMouse)
{
    // The frame takes 3 of 103 pixels, so 87 remain here: four rows of 20 and 7 pixels of the
    // fifth. The click 2 pixels below its top still hits it.
    static_cast<YControl&>(list).SetSize({160, 90}); // the fifth row is cut
    const YRect cut = list.GetItemRect(4);
    window.ClickAt({cut.left + 5, cut.top + 2});
    EXPECT_EQ(list.GetSelectedIndex(), 4);
    EXPECT_EQ(list.GetItemRect(4).top, cut.top);
    window.PressKey(platform::KeyDown);
    EXPECT_EQ(list.GetSelectedIndex(), 5);
    EXPECT_LT(list.GetItemRect(5).top, cut.top) << "keys bring it into sight";
}

TEST_F(List, CarriesMarkedItemsUntilTheHandLetsGo)
{
    list.isMultiSelection = true;
    list.isReorderable = true;
    list.SelectItem(3);
    list.SetItemSelected(1, true);
    window.Send(InputEvent::LeftDown, GetMiddle(3));
    window.Send(InputEvent::MouseMove, GetMiddle(1));
    // Both selected items move together and keep their order. The held item 3 comes to lie at
    // index 1, under the pointer, with 1 before it.
    EXPECT_EQ(GetTexts(), "1302456789");
    // Losing the capture ends the carrying, so the later move and release change nothing and one
    // notice is all that is sent.
    platform::Window::ReleaseCapture();
    window.Send(InputEvent::MouseMove, GetMiddle(4));
    window.Send(InputEvent::LeftUp, GetMiddle(4));
    EXPECT_EQ(GetTexts(), "1302456789");
    EXPECT_EQ(moves, 1);
    list.showsChecks = true;
    // Index 4 holds the item "4" in the new order too: 1, 3, 0, 2, 4.
    const YRect check = list.GetItemCheckRect(4);
    window.Drag({check.left, check.top}, {check.left + 1, check.top});
    EXPECT_EQ(checked, "4");
    EXPECT_EQ(GetTexts(), "1302456789") << "a tick carries nothing";
}

TEST_F(List, KeepsItsPlaceWhenItIsFilledAgain)
{
    list.SetSelectedIndex(8);
    // The index outlives the items, so a list that is filled again selects the same place and
    // shows it.
    list.RemoveAllItems();
    Fill(20);
    EXPECT_EQ(list.GetSelectedIndex(), 8);
    EXPECT_FALSE(list.GetItemRect(8).IsEmpty());
}

TEST(ListBox, ShowsItsSelectionAndWhatIsBeforeIt)
{
    for (const int selected : {2, 30}) {
        PlainWindow window;
        auto& list = window.Add<YListBox>("");
        for (int i = 0; i < 40; ++i)
            list.Append<YListBoxItem>();
        // The selection is set before the list has a size or is shown, so bringing it into sight
        // has to wait for the layout.
        list.SetSelectedIndex(selected);
        list.YControl::SetSize({160, 103});
        window.ShowModeless(nullptr);
        PlainWindow::Turn();
        // Five rows fit, so 30 is shown with 26 to 29 before it. Item 2 is in sight without
        // scrolling.
        EXPECT_EQ(list.GetTopIndex(), selected == 2 ? 0 : 26);
    }
}

// Descriptions and narrow windows ask for anything.
TEST_F(List, LivesWithoutRoom)
{
    // Rows as high as their content, one pixel high, and far higher than the list itself.
    for (const int height : {YListBox::HeightOfContent, 1, 500}) {
        for (const bool computesCount : {false, true}) {
            list.itemHeight = height;
            list.computesColumnCount = computesCount;
            list.columnCount = list.columnWidth = 0;
            list.YControl::SetSize({12, 8});
            list.Refresh();
            // Home comes last, which brings the selection back to the first item whatever the
            // other keys did.
            for (const int key : {platform::KeyEnd, platform::KeyPageUp, platform::KeyRight, platform::KeyHome})
                window.PressKey(key);
            window.ClickAt({5, 5});
            EXPECT_EQ(list.GetSelectedIndex(), 0) << height;
        }
    }
}

} // namespace
