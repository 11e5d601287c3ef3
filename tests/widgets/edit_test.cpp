/*
 * Drives edit fields with simulated keys, mouse and clipboard and checks the text, cursor,
 * selection and change notices that result. A test makes its own window around one widget, so
 * nothing carries over between fields, but the clipboard is shared and is therefore filled by a
 * test before it is read. Positions and lengths count UTF-16 units, so a character outside the
 * basic plane takes two. Where a result depends on the font, the tests compare positions or pixels
 * with bounds instead of fixed values.
 */
#include "core/clipboard.h"
#include "tests/support/styled_window.h"
#include "widgets/combo_edit.h"

using platform::ControlKey;
using platform::InputEvent;
using platform::ShiftKey;

namespace {

std::string GetText(const YEdit& edit)
{
    return edit.GetText().ToStdString();
}

TEST(Edit, KeepsPairsWhole)
{
    WidgetWindow<YEdit> window({200, 22});
    YEdit& edit = window.widget;
    edit.SetFocus();
    edit.SetMaxLength(5);
    // The pair counts as two, which makes the text 4 of 5 units long. The two control characters
    // leave no trace in it.
    window.TypeText(u"a\U0001F3B8b\x7F\x01");
    EXPECT_EQ(GetText(edit), "a🎸b");
    // One unit is left and the pair needs two, so nothing is entered, not even half of it.
    window.TypeText(u"\U0001F3B8"); // has no room as a whole
    EXPECT_EQ(GetText(edit), "a🎸b");
    // The pair fills units 1 and 2. A cursor set between them goes back to 1, and one step to the
    // right then skips to 3.
    edit.SetCursorPosition(2); // inside the pair
    EXPECT_EQ(edit.GetCursorPosition(), 1);
    window.PressKey(platform::KeyRight);
    EXPECT_EQ(edit.GetCursorPosition(), 3);
    window.PressKey(platform::KeyBackspace);
    EXPECT_EQ(GetText(edit), "ab");
    // Three characters entered and one Backspace make four. What was refused does not count.
    EXPECT_EQ(window.TakeChanges(), 4);
}

TEST(Edit, ShowsCursorAndSelection)
{
    WidgetWindow<YEdit> window({200, 22}, "Drums");
    // Counts the pixels whose red changes by more than 100 between a picture before the change and
    // one after it, so slight differences in shade do not count.
    const auto countInverted = [&](auto change) {
        const YBitmap before = window.widget.SaveScreenshot();
        change();
        PlainWindow::Turn();
        const YBitmap after = window.widget.SaveScreenshot();
        int count = 0;
        for (int y = 0; y < after.GetHeight(); ++y) {
            for (int x = 0; x < after.GetWidth(); ++x)
                count += std::abs(before.GetRow(y)[x].red - after.GetRow(y)[x].red) > 100 ? 1 : 0;
        }
        return count;
    };
    EXPECT_GT(countInverted([&] { window.widget.SelectAll(); }), 200);
    // Comes before the first picture is taken, so that what the focus itself repaints is not
    // counted as blinking.
    window.widget.SetFocus();
    PlainWindow::Turn();
    EXPECT_GT(countInverted([&] { window.widget.OnTimer(); }), 8) << "it blinks";
}

TEST(Edit, ShowsAShortTextBehindALongOne)
{
    WidgetWindow<YEdit> window({160, 22}, "a name that is far too long for a field of this width");
    YEdit& edit = window.widget;
    edit.SetFocus();
    // Gives the leftmost column with a bright pixel, leaving out 3 pixels at the edges so the
    // frame is not taken for text, or -1 if there is none.
    const auto findText = [&] {
        PlainWindow::Turn();
        const YBitmap picture = edit.SaveScreenshot();
        for (int x = 3; x < picture.GetWidth() - 3; ++x) {
            for (int y = 3; y < picture.GetHeight() - 3; ++y) {
                if (picture.GetRow(y)[x].red > 150)
                    return x;
            }
        }
        return -1;
    };
    window.PressKey(platform::KeyEnd);
    // Leaves 17 of 53 characters, "a name that is fa". The field had scrolled to show the end of
    // the long text and has to scroll back once the rest fits.
    for (int i = 0; i < 36; ++i)
        window.PressKey(platform::KeyBackspace);
    EXPECT_LT(findText(), 10) << "what is left fits";
    // No turn runs between the two texts, so a scroll offset kept from the long one would show up
    // in the short one.
    edit.SetText("a name that is far too long for a field of this width");
    edit.SetText("Kick");
    const int left = findText();
    // Rules out -1, which means that no text was seen at all.
    EXPECT_GT(left, 0);
    EXPECT_LT(left, 10);
}

// The double-clicked word stays selected while the other end follows the pointer. "loud" covers 6
// to 10: dragging to 13 keeps the start at 6, and dragging to 2 keeps the end at 10.
TEST(Edit, DragsADoubleClickedSelectionByWholeWord)
{
    WidgetWindow<YEdit> window({200, 22}, "Drums loud voice");
    YEdit& edit = window.widget;
    const auto select = [&](int from, int to) {
        // Turns a text position into a point: the width of the text before it plus 6 pixels, at
        // half the height of 22.
        const auto at = [&](int place) {
            return YPoint{
                edit.GetStyle().GetFont(YStdFont::Normal, &edit, 0).GetTextWidth(edit.GetText().Mid(0, place)) + 6, 11};
        };
        // The double-click follows a complete click, and the button counts as held from then on
        // until the last release, which makes the move a drag.
        window.Send(InputEvent::LeftDown, at(from));
        window.Send(InputEvent::LeftUp, at(from));
        window.Send(InputEvent::LeftDoubleClick, at(from));
        window.Send(InputEvent::MouseMove, at(to));
        window.Send(InputEvent::LeftUp, at(to));
        return std::pair(edit.GetSelection().first, edit.GetSelection().end);
    };
    EXPECT_EQ(select(8, 7), std::pair(6, 10));
    EXPECT_EQ(select(8, 13), std::pair(6, 13));
    EXPECT_EQ(select(8, 2), std::pair(2, 10));
    edit.SetCursorPosition(8);
    edit.SetSelection(6, 10);
    // The end moves from 10 to 11 although the cursor had been set to 8 before the selection was
    // made.
    window.PressKey(platform::KeyRight, ShiftKey);
    EXPECT_EQ(edit.GetSelection().end, 11) << "the selection grows by keys as well";
}

TEST(Edit, MovesTextThroughTheClipboard)
{
    WidgetWindow<YEdit> window({200, 22}, "Drums loud");
    YEdit& edit = window.widget;
    edit.SetFocus();
    edit.SetSelection(0, 6);
    // Takes "Drums " with its blank, which is why the pasted text ends with one.
    window.PressKey('X', ControlKey);
    EXPECT_EQ(GetText(edit), "loud");
    window.PressKey(platform::KeyEnd);
    window.PressKey('V', ControlKey);
    EXPECT_EQ(GetText(edit), "loudDrums ");
    // Holds two kinds of line break. CR LF counts as one, so a single-line field shows one blank
    // for it and not two.
    YClipboard::SetText("a\r\nb\rc");
    window.PressKey('A', ControlKey);
    window.PressKey('V', ControlKey);
    EXPECT_EQ(GetText(edit), "a b c");
    edit.SetMultiLine(true);
    edit.SelectAll();
    // Pastes the same clipboard text again. With several lines allowed, both kinds of break become
    // a plain line feed.
    edit.Paste();
    EXPECT_EQ(GetText(edit), "a\nb\nc");
}

TEST(Edit, KeepsSecretsToItself)
{
    WidgetWindow<YEdit> window({200, 22}, "secret");
    // With a mask, cutting changes neither the text nor the clipboard, and the saved state has no
    // text attribute.
    window.widget.maskCharacter = u'*';
    YClipboard::SetText("before");
    window.widget.SelectAll();
    window.widget.Cut();
    EXPECT_EQ(GetText(window.widget), "secret");
    EXPECT_EQ(YClipboard::GetText(), "before");
    YXMLItem state("state");
    window.widget.SaveState(state);
    EXPECT_FALSE(state.HasAttribute("text"));
}

// Walks down all lines and back: in a wrapped text without blanks, and in a box narrower than a letter.
TEST(Edit, ReachesEachLine)
{
    for (const int width : {60, 3}) {
        WidgetWindow<YMultiLineEdit> window({width, 80}, "Donaudampfschifffahrt x\n");
        YEdit& edit = window.widget;
        edit.SetFocus();
        edit.SetCursorPosition(0);
        // The text has 24 characters, so 40 steps reach its end even with a single letter in a
        // line.
        for (int i = 0; i < 40; ++i)
            window.PressKey(platform::KeyDown, ShiftKey);
        EXPECT_EQ(edit.GetCursorPosition(), edit.GetText().Length()) << width;
        EXPECT_EQ(edit.GetSelection().first, 0);
        window.PressKey(platform::KeyPageUp);
    }
}

TEST(Edit, WalksWithinTheLinesOfABrokenWord)
{
    WidgetWindow<YMultiLineEdit> window({60, 80}, "Donaudampfschifffahrt");
    YEdit& edit = window.widget;
    edit.SetFocus();
    edit.SetCursorPosition(0);
    const auto press = [&](int key) {
        window.PressKey(key);
        return edit.GetCursorPosition();
    };
    // Where the word breaks depends on the font, so the start of the second line is taken from the
    // cursor and not written as a number.
    const int second = press(platform::KeyDown);
    EXPECT_GT(second, 0);
    // This position is both the end of the first line and the start of the second. Home must count
    // it to the second and stay.
    EXPECT_EQ(press(platform::KeyHome), second);
    EXPECT_GT(press(platform::KeyEnd), second);
    // If the word breaks again, the end of this line is also the start of the next one. Home has
    // to return to the line in which End was pressed.
    EXPECT_EQ(press(platform::KeyHome), second);
    EXPECT_EQ(press(platform::KeyUp), 0);
}

TEST(Edit, ReachesALastBlankWithoutRoom)
{
    WidgetWindow<YMultiLineEdit> window({100, 80});
    YEdit& edit = window.widget;
    edit.SetFocus();
    // Grows the text by one narrow letter a round, from 2 to 39 units, so that in some round the
    // last blank falls just at the edge where the line is full.
    for (YString text = "i "; text.Length() < 40; text = "i" + text) {
        edit.SetText(text);
        edit.SetCursorPosition(text.Length() - 1);
        window.PressKey(platform::KeyEnd);
        EXPECT_EQ(edit.GetCursorPosition(), text.Length());
        edit.SetCursorPosition(0);
        // To the right of the text area and below the text, which has to give the position after
        // the last character.
        window.ClickAt({edit.GetClientRect().right + 1, 70});
        EXPECT_EQ(edit.GetCursorPosition(), text.Length());
    }
}

TEST(Edit, StaysWhereItIsUnderTheMouse)
{
    WidgetWindow<YMultiLineEdit> window({200, 70}, "a\nb\nc\nd\ne\nf\ng\nh");
    YEdit& edit = window.widget;
    edit.SetCursorPosition(0);
    const int bottom = edit.GetClientRect().bottom; // in a row that is cut
    for (const YPoint to : {YPoint{10, bottom - 1}, YPoint{-10, bottom}}) {
        // If the press scrolled the cut row into view, the resting pointer would be over another
        // line. A line is a letter and its break, so that would select 2 units or more.
        window.Drag({10, bottom}, to);
        EXPECT_GT(edit.GetCursorPosition(), 0);
        EXPECT_LT(edit.GetSelection().Length(), 2);
    }
}

TEST(Edit, TakesAStoredTextWithinItsLength)
{
    WidgetWindow<YEdit> window({200, 22}, "a long text");
    window.widget.SelectAll();
    window.widget.SetMaxLength(4);
    YXMLItem state("state");
    // Longer than the limit of 4, so it is cut to "Kick". The selection over the old 11 characters
    // must not outlive them.
    state.SetAttribute("text", "Kicks and more");
    window.widget.LoadState(state);
    EXPECT_EQ(GetText(window.widget), "Kick");
    EXPECT_TRUE(window.widget.GetSelection().IsEmpty());
    // Differs from the present text only in case, and still has to replace it.
    window.widget.SetText("kick");
    EXPECT_EQ(GetText(window.widget), "kick");
}

TEST(ComboEdit, TellsOfAChosenTextThatIsAnotherOne)
{
    WidgetWindow<YComboEdit> window({200, 22});
    YStringList texts;
    texts.Add("Drums");
    texts.Add("Voice");
    window.widget.SetItems(texts);
    window.widget.SetFocus();
    // The first round chooses "Voice" in an empty field, which is one change. The second chooses
    // it again, which is none.
    for (const bool isOther : {true, false}) {
        window.PressKey(platform::KeyDown);
        YMenu* const menu = FindOpenMenu();
        ASSERT_NE(menu, nullptr);
        menu->SetSelectedIndex(1);
        PlainWindow::Turn([menu] { menu->RouteEvent({.kind = YSystemEvent::KeyDown, .key = platform::KeyReturn}); });
        EXPECT_EQ(GetText(window.widget), "Voice");
        EXPECT_EQ(window.TakeChanges(), isOther);
    }
}

} // namespace
