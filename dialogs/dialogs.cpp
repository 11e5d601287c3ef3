/*
 * Fills in the hooks through which other folders ask for dialogs, such as HelpLink, PresetButtons
 * and DialogLink, and teaches the XML loader two file controls. A caller elsewhere goes through a
 * hook, and the function set here opens the window and hands back its answer, so the caller needs
 * none of the dialog headers. AddDialogs has to run before the first hook is used and before a
 * layout with these controls is loaded.
 */
#include "dialogs/dialogs.h"

#include "core/exception.h"
#include "core/format.h"
#include "dialogs/file_dialog.h"
#include "dialogs/file_selector.h"
#include "dialogs/keyboard.h"
#include "dialogs/message_dialog.h"
#include "dialogs/other_programs.h"
#include "dialogs/style_window.h"
#include "dialogs/text_dialog.h"
#include "dialogs/waiting_window.h"
#include "gui/closing_link.h"
#include "gui/help_link.h"
#include "gui/preset_link.h"
#include "gui/xml_loader.h"
#include "presets/preset_bar.h"
#include "richtext/documentation.h"
#include "widgets/dialog_link.h"
#include "widgets/edit.h"

namespace {

// Gives the loader a plain function for a control type T. T must be able to start with only a
// name, which is empty here.
template<class T>
YControl& Make(YControl& parent)
{
    return parent.Add<T>("");
}

// The work is done before this returns, so the lambdas may capture locals by reference. A
// YException ends as a message on the window, while other exceptions pass through.
void ShowFailure(YControl& window, const std::function<void()>& work)
{
    try {
        work();
    } catch (const YException& exception) {
        YMessageDialogWindow::Error(&window, exception.message);
    }
}

void SaveDocumentation(YControl& window)
{
    std::vector<YFileType> types(1);
    types[0].description = Translate("HTM files");
    types[0].extensions.Add("htm");
    // The file dialog is modal, and the window can be destroyed while it is open. The watch then
    // turns false, and the reference must not be used any more.
    const YControlWatch watch = &window;
    const std::optional<YString> path = YFileDialog::Execute(window, YFileDialog::Mode::Save, "generatedocumentation",
                                                             Translate("Generate documentation"), types);
    if (path && watch)
        ShowFailure(window, [&] { GenerateDocumentation(window, *path); });
}

void SaveScreenshot(YControl& window)
{
    ShowFailure(window, [&] { SaveEditorScreenshot(window); });
}

} // namespace

void AddDialogs()
{
    YXmlLoader::AddControl("filelistbox", Make<YFileListBox>);
    YXmlLoader::AddControl("fileselector", Make<YFileSelector>);
    AddStyleWindow();
    AskBeforeClosing = [](YControl& window) {
        return YMessageDialogWindow::Question(&window, Translate("Are you sure you want to close the application?"),
                                              true);
    };
    HelpLink.saveDocumentation = SaveDocumentation;
    HelpLink.saveScreenshot = SaveScreenshot;
    // The bar takes ownership of the new preset manager. Without withRandom, the 0 adds no flag to
    // PreviousAndNext.
    PresetButtons.addPresetButtons = [](YControl& control, YPresetTarget& target, const YString& ownerName,
                                        bool withRandom) -> std::unique_ptr<YPresetLink> {
        return std::make_unique<YPresetBar>(control, std::make_unique<YPresetManagerBase>(target, ownerName),
                                            YPresetBar::PreviousAndNext | (withRandom ? YPresetBar::Random : 0));
    };
    // Returns while the window is still open. The caller owns that window and must keep it for as
    // long as the entry should last.
    DialogLink.openTextEntry = [](YControl& owner, const YString& prompt, const YString& text,
                                  const YCharFilter& filter,
                                  YDialogLink::TextHandler handler) -> std::unique_ptr<YControl> {
        return YEditTextDialog::ExecuteModeless(owner, prompt, text, {.title = "", .filter = &filter},
                                                std::move(handler));
    };
    // The dialog edits a copy in place. Cancelling gives nullopt, which tells it apart from a text
    // that the user emptied and confirmed.
    DialogLink.enterText = [](YControl& owner, const YString& prompt, const YString& text) -> std::optional<YString> {
        YString entered = text;
        if (!YEditTextDialog::Execute(&owner, prompt, entered, {}))
            return std::nullopt;
        return entered;
    };
    DialogLink.showError = [](YControl& owner, const YString& text) { YMessageDialogWindow::Error(&owner, text); };
    DialogLink.showInformation = [](YControl& owner, const YString& text) {
        YMessageDialogWindow::Information(&owner, text);
    };
    DialogLink.askQuestion = [](YControl& owner, const YString& text, bool defaultYes) {
        return YMessageDialogWindow::Question(&owner, text, defaultYes);
    };
    DialogLink.chooseFile = [](YControl& owner, bool saving, const YString& caption,
                               const std::vector<YFileType>& types, const YString& stateName) {
        return YFileDialog::Execute(owner, saving ? YFileDialog::Mode::Save : YFileDialog::Mode::Open, stateName,
                                    caption, types);
    };
    DialogLink.waitFor = WaitFor;
    DialogLink.openPage = OpenPage;
    DialogLink.openKeyboard = [](YEdit& edit) { YKeyboardControl::OpenFor(edit); };
}
