/*
 * Builds one kind of modal window for messages and questions, and wraps commands that need consent
 * or may fail. Information and Error go through Tell, Question and Confirm through Ask; both
 * create the window on the stack and wait in ShowModal. The owner may vanish during that wait or
 * during a command, so Confirm and Try watch it and test the watch before they use it again.
 */
#include "dialogs/message_dialog.h"

#include "core/exception.h"
#include "core/format.h"
#include "gui/band_layouts.h"
#include "gui/forced_cursor.h"
#include "gui/panel.h"
#include "gui/static.h"
#include "gui/window_descriptor.h"
#include "plugin/configuration.h"
#include "widgets/button.h"
#include "widgets/check_box.h"

namespace {

// In characters, without the ellipsis that replaces the rest.
constexpr int LongestText = 1000;
constexpr int TextBorder = 10;

// A button's look, with the value that ShowModal returns for it.
struct Face {
    YSharedContentData content;
    YModalValue value;
};

// The picture at the left, the text beside it, the buttons at the bottom.
class MessageWindow final : public YWindow {
public:
    MessageWindow(YControl* owner, const YString& title, const YSharedContentData& message, YStdBitmap picture,
                  std::initializer_list<Face> buttons, size_t defaultButton)
        : YWindow(owner, "", title)
    {
        // A quarter of the work area: 1920 pixels make a window 480 wide.
        SetSize({GetWorkArea().Width() / 4, 1});
        YWindowDescriptor& window = *GetDescriptor();
        window.resizableAxes = YWindowDescriptor::NoAxis;
        window.savesState = false;
        // A click elsewhere must not count as an answer.
        window.closesOnFocusLoss = false;
        SetCaptionButtons(0);
        hasFixedAxes = true;

        YLayout& row = AddLayout<YLayoutBottom>();
        for (const Face& face : buttons) {
            YButton& button = Add<YButton>("", face.content);
            button.modalValue = static_cast<int>(face.value);
            row.AddControl(button);
            // Counts down to the default button. With 1, "Yes" sees 1 and "No" sees 0. After that
            // the unsigned number wraps to its largest value and matches no further button.
            if (defaultButton-- == 0) {
                button.MakeDefault();
                button.SetFocus();
            }
        }
        // Stays empty unless Ask puts its check box there.
        extraRow = &AddLayout<YLayoutBottom>();
        YStatic& image = Add<YStatic>("Image", YSharedContentData(picture));
        AddLayout<YLayoutLeft>().AddControl(image);

        // A copy, because the shared content is const and is cut and centred here.
        YContentData text = *message;
        // Exactly 1000 characters stay whole; 1001 become 1000 and an ellipsis.
        if (text.text.Length() > LongestText) // a server may have written it
            text.text = text.text.Mid(0, LongestText) + YString::FromCharacter(0x2026);
        text.alignment = YAlignment::Center;
        YStatic& info = Add<YStatic>("Info", std::move(text), true);
        info.adaptsPlasticSize = true;
        info.layoutBorder = {TextBorder, TextBorder};
        SetClientControl(&info);
    }

    YLayout* extraRow;
};

YString GetTitle(const YString& title, const char* missing)
{
    return title.IsEmpty() ? Translate(missing) : title;
}

void Tell(YControl* owner, const YString& title, const YSharedContentData& message, YStdBitmap picture,
          const YSharedContentData& face)
{
    // Declared before the window, so it lasts until the window has been destroyed.
    const YForcedCursor own({});
    MessageWindow window(owner, title, message, picture, {{face, YModalValue::OK}}, 0);
    window.ShowModal(owner);
}

// Without neverAgain there is no check box. With it, the box is read after any answer, so it can
// be true along with a No, and the caller has to decide what that means.
bool Ask(YControl* owner, const YString& title, const YSharedContentData& message, bool defaultYes, bool* neverAgain)
{
    const YForcedCursor own({});
    MessageWindow window(
        owner, title, message, YStdBitmap::Question,
        {{{Translate("Yes"), YStdIcon::OK}, YModalValue::Yes}, {{Translate("No"), YStdIcon::Close}, YModalValue::No}},
        defaultYes ? 0 : 1);
    // Escape alone doesn't close a question.
    window.GetDescriptor()->closesOnEscape = false;
    YCheckBox* box = nullptr;
    if (neverAgain) {
        box = &window.Add<YCheckBox>(
            "NeverAgain", YSharedContentData(Translate("Never show this window again."), YTextLayout::OneLine));
        window.extraRow->AddControl(*box);
    }
    const int answer = window.ShowModal(owner);
    if (neverAgain)
        *neverAgain = box->IsChecked();
    return answer == static_cast<int>(YModalValue::Yes);
}

} // namespace

void YMessageDialogWindow::Information(YControl* owner, const YSharedContentData& message, const YString& title)
{
    Tell(owner, GetTitle(title, "Information"), message, YStdBitmap::Notice, YStdIcon::OK);
}

void YMessageDialogWindow::Error(YControl* owner, const YSharedContentData& message, const YString& title)
{
    Tell(owner, GetTitle(title, "Error"), message, YStdBitmap::Exclamation, {Translate("Close"), YStdIcon::Close});
}

bool YMessageDialogWindow::Question(YControl* owner, const YSharedContentData& message, bool defaultYes,
                                    const YString& title)
{
    return Ask(owner, GetTitle(title, "Question"), message, defaultYes, nullptr);
}

// With confirmations switched off, the command runs at once. Otherwise it needs a Yes and an owner
// that still exists. Exceptions from the command pass to the caller, and the check box is then not
// stored.
void YMessageDialogWindow::Confirm(YControl& owner, const YString& question, const std::function<void()>& command)
{
    const YControlWatch watched = &owner;
    bool neverAgain = false;
    if (YPluginConfiguration::GetConfirmationEnabled() &&
        (!Ask(&owner, Translate("Question"), question, true, &neverAgain) || !watched))
        return;
    command();
    // Reached only after a Yes, so a tick beside No changes nothing. The command may have
    // destroyed the owner, hence the second test. The inner Try reports a failure to store the
    // choice apart from the command, which has already succeeded.
    if (neverAgain && watched)
        Try(owner, [] { YPluginConfiguration::SetConfirmationEnabled(false); });
}

// Catches YException only; anything else passes through. If the owner is gone by then, the message
// is dropped.
void YMessageDialogWindow::Try(YControl& owner, const std::function<void()>& command)
{
    const YControlWatch watched = &owner;
    try {
        command();
    } catch (const YException& failure) {
        if (watched)
            Error(watched, failure.message);
    }
}
