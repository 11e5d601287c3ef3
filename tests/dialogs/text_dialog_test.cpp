#include "dialogs/text_dialog.h"
#include "gui/window_descriptor.h"
#include "tests/support/styled_window.h"

// With the keyboard on the screen.
TEST(TextDialog, TakesWhatWasTypedAtEnter)
{
    PlainWindow owner;
    owner.ShowModeless(nullptr);
    std::string entered;
    const auto dialog = YEditTextDialog::ExecuteModeless(owner, "Name", "old", {},
                                                         [&](const YString& text) { entered = text.ToStdString(); });
    PlainWindow::Turn();
    const auto press = [&](const YControl& key) {
        WaitUntilPressesCount();
        for (const auto kind : {platform::InputEvent::LeftDown, platform::InputEvent::LeftUp}) {
            PlainWindow::Turn([&] {
                platform::SimulateInput(dialog->GetDescriptor()->GetNativeWindow(),
                                        {.kind = kind, .point = MiddleOf(key)});
            });
        }
    };
    const YControl& row = *FindControl(*dialog, "Letters")->GetChildren()[0];
    press(*row.GetChildren()[0]);
    press(*row.GetChildren()[1]);
    EXPECT_EQ(dialog->GetText(), "Qw") << "in place of what was selected";
    press(*FindControl(*dialog, "Enter"));
    PlainWindow::Turn();
    EXPECT_EQ(entered, "Qw");
}
