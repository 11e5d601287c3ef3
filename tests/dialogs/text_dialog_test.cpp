/*
 * Types with mouse clicks on the keyboard shown on the screen, once in a text dialog and once in
 * the keyboard opened for an edit field. Both tests find a key, click its middle in the native
 * window and let the event loop turn; the text is handed over when Enter is pressed.
 */
#include "dialogs/keyboard.h"
#include "dialogs/text_dialog.h"
#include "gui/window_descriptor.h"
#include "tests/support/styled_window.h"
#include "widgets/edit.h"

namespace {

void Press(YWindowDescriptor& window, const YControl& key)
{
    WaitUntilPressesCount();
    for (const auto kind : {platform::InputEvent::LeftDown, platform::InputEvent::LeftUp}) {
        // A turn after each half of the click lets the key handle the press before the release
        // arrives.
        PlainWindow::Turn(
            [&] { platform::SimulateInput(window.GetNativeWindow(), {.kind = kind, .point = MiddleOf(key)}); });
    }
}

// Of the upper row: QWERTY.
const YControl& GetLetter(const YControl& keyboard, int index)
{
    // Counts from 0, so 0 is Q and 1 is W.
    return *FindControl(keyboard, "Letters")->GetChildren()[0]->GetChildren()[index];
}

} // namespace

// With the keyboard on the screen.
TEST(TextDialog, TakesWhatWasTypedAtEnter)
{
    PlainWindow owner;
    owner.ShowModeless(nullptr);
    std::string entered;
    const auto dialog = YEditTextDialog::ExecuteModeless(owner, "Name", "old", {},
                                                         [&](const YString& text) { entered = text.ToStdString(); });
    PlainWindow::Turn();
    Press(*dialog->GetDescriptor(), GetLetter(*dialog, 0));
    Press(*dialog->GetDescriptor(), GetLetter(*dialog, 1));
    // The first letter replaces the selected "old" and comes out as a capital, the second is
    // small.
    EXPECT_EQ(dialog->GetText(), "Qw") << "in place of what was selected";
    Press(*dialog->GetDescriptor(), *FindControl(*dialog, "Enter"));
    PlainWindow::Turn();
    EXPECT_EQ(entered, "Qw");
}

TEST(PopUpKeyboard, GivesTheTextBackAtEnter)
{
    PlainWindow owner;
    auto& edit = owner.Add<YEdit>("edit", "ab");
    owner.ShowModeless(nullptr);
    YKeyboardControl::OpenFor(edit);
    PlainWindow::Turn();
    YWindowDescriptor& window = *owner.GetDescriptor()->GetFirstVisibleOwnedWindow();
    const auto& keyboard = dynamic_cast<YControl&>(window.GetRoot());
    Press(window, GetLetter(keyboard, 0));
    Press(window, *FindControl(keyboard, "Enter"));
    PlainWindow::Turn();
    EXPECT_FALSE(window.IsVisible());
    // Here the letter is added behind the existing text, and is small.
    EXPECT_EQ(edit.GetText(), "abq");
}
