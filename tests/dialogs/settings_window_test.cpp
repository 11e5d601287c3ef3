/*
 * Runs the plugin's editor with its settings, controller and style windows where nothing can be
 * stored, and checks what the user then sees. The fixture shows the editor once; a test opens a
 * further window above it, acts on its controls and gives the event loop a turn before it looks at
 * the result. Message boxes and questions are found as the first visible window owned by the one
 * that raised them, and are ended by hand so that waiting code goes on. Other tests cover fitting
 * on a small screen, keyboard focus and changes of scale.
 */
#include "dialogs/controller_editor.h"
#include "dialogs/custom_editor.h"
#include "dialogs/dialogs.h"
#include "dialogs/main_menu.h"
#include "dialogs/master_panel.h"
#include "dialogs/settings_window.h"
#include "gui/window_descriptor.h"
#include "plugin/configuration.h"
#include "richtext/help_page.h"
#include "tests/support/product.h"
#include "tests/support/real_clicks.h"
#include "widgets/tracker.h"

#include <gmock/gmock.h>

namespace {

constexpr int EditStyle = 1; // in the main menu

// The editor of a user whose files can't be written.
struct SettingsWindow : Product {
    SettingsWindow()
    {
        AddDialogs();
        editor = std::make_unique<YCustomEditor>(Get());
        editor->CreateContents();
        editor->GetWindow().ShowModeless(nullptr);
        PlainWindow::Turn();
    }
    ~SettingsWindow() override
    {
        // Members are destroyed only after this body has run, so without this line the editor
        // would outlive the plugin.
        editor.reset();
        plugin.reset();
    }
    static YControl* GetWindowAbove(YControl& window)
    {
        YWindowDescriptor* const above = window.GetDescriptor()->GetFirstVisibleOwnedWindow();
        // Null means that no window is open above, or that its root is no YControl; the tests
        // assert on it before they use the message.
        return above ? dynamic_cast<YControl*>(&above->GetRoot()) : nullptr;
    }

    // Set before the constructor's body runs, so the editor already starts with a data folder that
    // can't be created.
    ChangedVariable nowhere{"XDG_DATA_HOME", "/proc/nowhere"};
    std::unique_ptr<YCustomEditor> editor;
};

} // namespace

TEST_F(SettingsWindow, SaysWhatCantBeStoredAndShowsWhatIs)
{
    // The editor takes over the window, which is why the test reaches it through GetWindowAbove
    // from here on.
    editor->ShowWindow(std::make_unique<YSettingsWindow>(*editor));
    PlainWindow::Turn();
    YControl& window = *GetWindowAbove(editor->GetWindow());
    for (const char* const name : {"showconfirmations", "TabletMode", "SurroundActivated"}) {
        auto& box = FindControl<YCheckBox>(window, name);
        const bool before = box.IsChecked();
        ClickOn(box);
        // The message belongs to the settings window and not to the editor, so the search starts
        // there.
        YControl* const message = GetWindowAbove(window);
        ASSERT_TRUE(message) << name;
        EXPECT_EQ(message->GetCaption(), "Error") << name;
        message->GetDescriptor()->EndModal(0);
        PlainWindow::Turn();
        // A box whose setting couldn't be stored has to show the old state again, not the one that
        // was clicked.
        EXPECT_EQ(box.IsChecked(), before) << name;
    }
}

TEST_F(SettingsWindow, GoesBackToTheStoredStyle)
{
    YControl& window = editor->GetWindow();
    const YSize before = window.GetSize();
    // The command's dialog is still open when Enter returns; that lets the test work on it from
    // outside.
    platform::EventLoop::Get().Enter([&] { RunMainMenuCommand(*editor, EditStyle); });
    PlainWindow::Turn();
    YControl* const dialog = GetWindowAbove(window);
    ASSERT_TRUE(dialog);
    auto& slider = FindControl<YTracker>(*dialog, "resizey");
    slider.GetValue()->SetFromDisplayString("150 %");
    // The change is posted and not sent, so it takes the following turn to reach the editor.
    slider.PostChanged();
    PlainWindow::Turn();
    // The new scale already shows while the dialog is open. OK then tries to store it, fails, and
    // the size must go back to what it was.
    EXPECT_GT(window.GetSize().height, before.height);
    dialog->GetDescriptor()->EndModal(static_cast<int>(YModalValue::OK));
    PlainWindow::Turn();
    YControl* const message = GetWindowAbove(window);
    ASSERT_TRUE(message);
    EXPECT_EQ(message->GetCaption(), "Error");
    EXPECT_EQ(window.GetSize(), before);
    message->GetDescriptor()->EndModal(0);
    PlainWindow::Turn();
}

TEST_F(SettingsWindow, ScrollsOnlyDownOnASmallScreen)
{
    const SmallScreen screen;
    for (const double scale : {1.0, 1.5, 2.0}) {
        ScaleStyle({scale, scale});
        YSettingsWindow settings(*editor);
        YControllerEditor controllers(&editor->GetWindow(), Get());
        for (YControl* const window : {static_cast<YControl*>(&settings), static_cast<YControl*>(&controllers)}) {
            window->ShowModeless(&editor->GetWindow());
            PlainWindow::Turn();
            const YWindowDescriptor& descriptor = *window->GetDescriptor();
            EXPECT_TRUE(descriptor.GetWorkArea().Contains(descriptor.GetRect())) << scale;
            // Contents that are too high may scroll, but a horizontal bar would mean that the
            // width wasn't fitted to the screen.
            EXPECT_FALSE(SearchControl<YControl>(*window, "hscrollbar")) << scale;
            window->Close();
        }
    }
}

TEST_F(SettingsWindow, ShowsTheControlThatHasTheKeyboard)
{
    const SmallScreen screen;
    ScaleStyle({2, 2});
    YSettingsWindow settings(*editor);
    settings.ShowModeless(&editor->GetWindow());
    PlainWindow::Turn();
    for (int i = 0; i < 30; ++i) {
        YControl* focused = settings.GetDescriptor()->focusedControl;
        // Twenty steps forward and then ten back, so that scrolling is tried in both directions.
        PlainWindow::Turn([&] { i < 20 ? focused->FocusNext() : focused->FocusPrevious(); });
        focused = settings.GetDescriptor()->focusedControl;
        ASSERT_TRUE(focused);
        // The two sizes differ as soon as a part of the focused control is scrolled out of view or
        // cut off.
        EXPECT_EQ(focused->GetVisibleRect().GetSize(), focused->GetEffectiveSize()) << focused->GetID().ToStdString();
    }
}

TEST_F(SettingsWindow, ShowsWhereEachStepOfTheKeyboardLeads)
{
    plugin->SetAGC(true); // a button that is on
    editor->RefreshSettings();
    YSettingsWindow settings(*editor);
    settings.ShowModeless(&editor->GetWindow());
    PlainWindow::Turn();
    for (const YWindowDescriptor* const window : {editor->GetWindow().GetDescriptor(), settings.GetDescriptor()}) {
        for (int i = 0; i < 20; ++i) {
            // Fetched before the focus moves, so that the same control is pictured first without
            // the keyboard and then with it.
            YControl& next = *window->focusedControl->GetNextFocusable();
            const YBitmap before = next.SaveScreenshot();
            PlainWindow::Turn([&] { window->focusedControl->FocusNext(); });
            const YBitmap after = next.SaveScreenshot();
            // Compares all rows in one go, from the first pixel to the end of the last row. One
            // differing pixel is enough to pass.
            EXPECT_FALSE(std::equal(before.GetRow(0), before.GetRow(before.GetHeight()), after.GetRow(0)))
                << next.GetID().ToStdString();
        }
    }
}

TEST_F(SettingsWindow, ControllersFitTheScreenAlsoWhenTheScaleChangesMeanwhile)
{
    const SmallScreen screen;
    const YControlStyle& style = editor->GetWindow().GetStyle();
    YControllerEditor open(&editor->GetWindow(), Get());
    open.ShowModeless(&editor->GetWindow());
    PlainWindow::Turn();
    double before = 1;
    for (const double scale : {2.0, 1.0}) {
        ScaleStyle({scale, scale});
        // The factor against the scale before: 2 / 1 = 2 in the first round, then 1 / 2 = 0.5. The
        // exchange also keeps the scale for the next round.
        const double growth = scale / std::exchange(before, scale);
        YWindows::Require().RelayoutStyleUsers(style, {growth, growth});
        YControllerEditor later(&editor->GetWindow(), Get());
        later.ShowModeless(&editor->GetWindow());
        PlainWindow::Turn();
        // A window that was open during the change must end up as large as one that was opened
        // after it.
        EXPECT_EQ(open.GetSize(), later.GetSize()) << scale;
        later.Close();
    }
}

TEST_F(SettingsWindow, GathersTheHelpOfItsPanels)
{
    YSettingsWindow window(*editor);
    EXPECT_THAT(CollectHelp(window).ToStdString(),
                testing::AllOf(testing::HasSubstr("Exchange now!"), testing::HasSubstr("Slope"),
                               testing::HasSubstr("Tablet mode")));
}

TEST_F(SettingsWindow, ResetsAlsoWhenItsQuestionCantBeForbidden)
{
    auto& panel = FindControl<YMasterPanel>(editor->GetWindow(), "MasterPluginParameters");
    const int ceiling = Find("Ceiling");
    // Differs from 1, the value after a reset, so that the reset can be told from doing nothing.
    plugin->SetParameter(ceiling, 0.2);
    const auto& hints = panel.GetHintSources();
    const auto reset = std::find_if(hints.begin(), hints.end(), [](YHintSource* source) {
        // The cast gives null for hint sources that aren't caption buttons, and these are passed
        // over.
        const auto* const button = dynamic_cast<YCaptionButton*>(source);
        return button && button->name == "reset";
    });
    ASSERT_NE(reset, hints.end());
    auto& button = dynamic_cast<YCaptionButton&>(**reset);
    // The click leads to a question that waits for its answer. Inside Enter, the test can go on
    // and give that answer.
    platform::EventLoop::Get().Enter([&] { button.OnClick.Send({&panel, &button}); });
    PlainWindow::Turn();
    YControl* const question = GetWindowAbove(editor->GetWindow());
    ASSERT_TRUE(question);
    FindControl<YCheckBox>(*question, "NeverAgain").SetChecked(true);
    question->GetDescriptor()->EndModal(static_cast<int>(YModalValue::Yes));
    PlainWindow::Turn();
    // The wish not to be asked again can't be stored, which brings up the error below, but the
    // reset itself must have been carried out.
    EXPECT_EQ(plugin->GetParameter(ceiling), 1);
    YControl* const message = GetWindowAbove(editor->GetWindow());
    ASSERT_TRUE(message);
    EXPECT_EQ(message->GetCaption(), "Error");
    message->GetDescriptor()->EndModal(0);
    PlainWindow::Turn();
}
