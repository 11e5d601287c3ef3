/*
 * Builds one window from an XML description and checks that the widgets in it carry the values,
 * help texts, appearance and Tab order expected of them. The fixture loads and shows the window,
 * and the tests then reach the controls by walking the tree down from it, either to look one up by
 * ID or to treat them alike. The expected values mirror the XML, so the two have to be changed
 * together.
 */
#include "gui/xml_loader.h"
#include "tests/support/styled_window.h"
#include "widgets/button.h"
#include "widgets/check_box.h"
#include "widgets/combo_edit.h"
#include "widgets/list_box.h"
#include "widgets/scroll_bar.h"
#include "widgets/splitter.h"
#include "widgets/switcher.h"
#include "widgets/tab_set.h"
#include "widgets/tracker.h"
#include "widgets/tree_control.h"
#include "widgets/zoomer.h"

#include <cstring>
#include <set>

namespace {

struct Description : testing::Test {
    Description()
    {
        YXmlLoader::AddGuiElements();
        YXMLItem element;
        element.LoadFromFile("tests/gui/every_key.xml");
        window.LoadFromXml(element);
        window.ShowModeless(nullptr);
        PlainWindow::Turn();
    }
    // Lists parents before their children, so the window itself comes first.
    static void Collect(YControl& control, std::vector<YControl*>& found)
    {
        found.push_back(&control);
        for (YControl* const child : control.GetChildren())
            Collect(*child, found);
    }
    template<class Widget>
    Widget& Find(const char* name)
    {
        std::vector<YControl*> all;
        Collect(window, all);
        // The first match in tree order wins. Because the cast is to a reference, a control of
        // another type throws std::bad_cast instead of giving null.
        const auto found = std::ranges::find_if(all, [name](const YControl* each) { return each->GetID() == name; });
        return dynamic_cast<Widget&>(**found);
    }

    PlainWindow window;
};

TEST_F(Description, GivesWidgetsWhatItSays)
{
    EXPECT_EQ(Find<YTabSet>("tabset").GetTabCount(), 2);
    EXPECT_TRUE(Find<YButton>("bypass").IsSwitched());
    EXPECT_EQ(Find<YButton>("ok").modalValue, 1);
    EXPECT_EQ(Find<YListBox>("listbox").GetSelectedText(), "Voice");
    EXPECT_EQ(Find<YTreeControl>("treecontrol").GetSelectedItem()->GetText(), "Voice");
    EXPECT_EQ(Find<YTreeControl>("treecontrol").GetRowCount(), 3);
    EXPECT_EQ(Find<YScrollBar>("scrollbar").GetPosition(), 3);
    EXPECT_EQ(Find<YZoomer>("zoomer").GetPagePosition(), 1000);
    EXPECT_EQ(Find<YEdit>("edit").GetSelection().end, 2);
    EXPECT_EQ(Find<YEdit>("password").maskCharacter, u'*');
    // Compared exactly, so 0.4 has to come through without rounding.
    EXPECT_EQ(Find<YTracker>("tracker").GetValue()->GetNormalized(), 0.4);
    EXPECT_NE(Find<YTracker>("range").GetMaxValue(), nullptr);
    EXPECT_EQ(Find<YCheckBox>("checkbox").GetState(), YCheckBoxState::Grayed);
    EXPECT_EQ(Find<YSwitcher>("switcher").GetContent()->GetText(), "link");
}

TEST_F(Description, ExplainsEachControlByItsOwnHelp)
{
    std::vector<YControl*> all;
    Collect(window, all);
    for (YControl* const control : all) {
        control->SetHelpText("<name>It</name> is this one.");
        YXMLItem record;
        control->WriteHelpInfo(record);
        EXPECT_EQ(record.GetAttribute("info"), control->GetHelpText()) << control->GetIDPath().ToStdString();
    }
}

// Whatever is repainted alone looks as it does in the whole window.
TEST_F(Description, RepaintsEachControlAsItWas)
{
    const YBitmap whole = window.GetDescriptor()->picture;
    std::vector<YControl*> all;
    Collect(window, all);
    for (YControl* const control : all) {
        control->Invalidate();
        PlainWindow::Turn();
        const YBitmap& picture = window.GetDescriptor()->picture;
        // Takes the rows as one block starting at row 0, so a single comparison covers the
        // picture.
        const size_t size = sizeof(YColor) * static_cast<size_t>(whole.GetWidth() * whole.GetHeight());
        // Stops at the first difference, since the controls after it would be compared with a
        // picture that is already wrong.
        ASSERT_EQ(std::memcmp(whole.GetRow(0), picture.GetRow(0), size), 0) << control->GetIDPath().ToStdString();
    }
}

TEST_F(Description, IsWalkedThroughWithTab)
{
    std::set<const YControl*> visited;
    std::string order;
    // Ends when a control gets the focus a second time. The limit of 40 keeps the loop finite if
    // that does not happen.
    for (int i = 0; i < 40; ++i) {
        const YControl* const focused = window.GetDescriptor()->focusedControl;
        ASSERT_NE(focused, nullptr);
        if (!visited.insert(focused).second)
            break;
        order += focused->GetID().ToStdString() + " ";
        window.PressKey(platform::KeyTab);
    }
    // An ID is followed by a blank, the last one too, hence the blank at the end.
    EXPECT_EQ(order, "menubar tabset ok bypass link repeaterbutton listbox treecontrol directorytree edit comboedit "
                     "password multilineedit tracker range knob rotator switcher checkbox ");
}

} // namespace
