/*
 * Builds a window in which one text is typed, with a keyboard control for the editor and buttons
 * at the bottom. Execute blocks until the window closes and writes the text back; ExecuteModeless
 * returns at once and leaves the answer to a handler, which OnNotify calls. Both paths recognise a
 * confirmation by the modal value of the OK button.
 */
#include "dialogs/text_dialog.h"

#include "dialogs/keyboard.h"
#include "gui/band_layouts.h"
#include "gui/forced_cursor.h"
#include "gui/static.h"
#include "gui/window_descriptor.h"
#include "widgets/button.h"
#include "widgets/edit.h"

namespace {

constexpr char16_t BlackCircle = 0x25CF;

} // namespace

YEditTextDialog::YEditTextDialog(YControl* owner, const YString& prompt, const YString& text, const Options& options)
    : YWindow(owner, options.isMultiLine ? "EditDialogMultiLine" : "EditDialog", options.title)
{
    SetSize({GetWorkArea().Width() / 4, 1});
    savesChildrenState = false;
    YWindowDescriptor& window = *GetDescriptor();
    window.closesOnFocusLoss = false;
    window.isModal = true;
    if (options.title.IsEmpty()) {
        SetCaptionType(YCaptionType::None);
        // Without a caption there is nothing to drag the window by, so the rest of it has to serve
        // for that.
        window.movesByCaptionOnly = false;
    }
    YLayout& buttons = AddLayout<YLayoutBottom>();

    if (options.isMultiLine) {
        editor_ = &Add<YMultiLineEdit>("Editor", text);
        editor_->minimalClientSize = {200, 200};
    } else {
        editor_ = &Add<YEdit>("Editor", text);
        // Selected, so that the first typed character replaces the old text.
        editor_->SelectAll();
    }
    // Dereferenced here, so options.filter must not be null.
    editor_->SetCharFilter(*options.filter);
    editor_->layoutBorder = {5, 5};
    if (options.isPassword)
        editor_->maskCharacter = BlackCircle;
    YKeyboardControl& keyboard = Add<YKeyboardControl>("Keyboard", *editor_);
    YStatic* const info =
        prompt.IsEmpty() ? nullptr : &Add<YStatic>("Info", YSharedContentData(prompt, YTextLayout::Middle), true);
    if (info)
        info->layoutBorder = {5, 10};
    if (options.isMultiLine) {
        YLayout& column = AddLayout<YLayoutVertical>();
        if (info) {
            info->layoutRatio.y = 0;
            column.AddControl(*info);
        }
        column.AddControl(*editor_);
        column.AddControl(keyboard);
    } else {
        AddLayout<YLayoutBottom>().AddControl(keyboard);
        AddLayout<YLayoutBottom>().AddControl(*editor_);
        // Null when there is no prompt.
        SetClientControl(info);
    }

    YButton& ok = Add<YButton>("Ok", YSharedContentData(YStdIcon::OK));
    // Execute and OnNotify compare the modal result with this value.
    ok.modalValue = static_cast<int>(YModalValue::OK);
    ok.MakeDefault();
    buttons.AddControl(ok);
    if (options.canCancel) {
        YButton& cancel = Add<YButton>("Cancel", YSharedContentData(YStdIcon::Cancel));
        cancel.modalValue = static_cast<int>(YModalValue::Cancel);
        buttons.AddControl(cancel);
    }
    editor_->SetFocus();
}

YString YEditTextDialog::GetText() const
{
    return editor_->GetText();
}

bool YEditTextDialog::Execute(YControl* owner, const YString& prompt, YString& text, const Options& options)
{
    // Has a name so that it lives until the function returns, which covers the whole modal loop.
    const YForcedCursor own({});
    YEditTextDialog dialog(owner, prompt, text, options);
    if (dialog.ShowModal(owner) != static_cast<int>(YModalValue::OK))
        return false;
    text = dialog.GetText();
    return true;
}

std::unique_ptr<YEditTextDialog> YEditTextDialog::ExecuteModeless(YControl& owner, const YString& prompt,
                                                                  const YString& text, const Options& options,
                                                                  TextHandler handler)
{
    auto dialog = std::make_unique<YEditTextDialog>(&owner, prompt, text, options);
    // Set before the window shows, so that a confirmation can't come before its handler.
    dialog->handler_ = std::move(handler);
    dialog->ShowModeless(&owner);
    return dialog;
}

void YEditTextDialog::OnNotify()
{
    // The dialog may be gone when the base class returns, so self has to be tested before handler_
    // is read. A dialog from Execute has no handler and gets no further than that test.
    const YControlWatch self = this;
    YWindow::OnNotify();
    if (self && handler_ && GetDescriptor()->GetModalResult() == static_cast<int>(YModalValue::OK))
        handler_(GetText());
}
