/*
 * Lets a drawing window undo its changes on Cancel or Escape, through the Restore of the derived
 * class.
 */
#include "graphs/drawing_window.h"

#include "gui/window_descriptor.h"
#include "platform/input.h"
#include "widgets/button.h"
#include "widgets/dialog_buttons.h"

YDrawingWindow::YDrawingWindow(YControl* owner, const YString& name, const YString& caption)
    : YWindow(owner, name, caption)
{
    savesChildrenState = false; // that would bring drawings into other projects
    GetDescriptor()->closesOnFocusLoss = false;
}

void YDrawingWindow::AddButtons()
{
    YDialogButtons::CreateOkCancel(*this).second->OnClick.AddHandler(*this, &YDrawingWindow::HearCancel);
}

bool YDrawingWindow::PreviewEvent(YControl* addressee, const YSystemEvent& event)
{
    // Each previewed event sets this anew, so an earlier Escape does not linger until a later
    // close.
    isEscaping_ = event.kind == YSystemEvent::KeyDown && event.key == platform::KeyEscape;
    return YWindow::PreviewEvent(addressee, event);
}

bool YDrawingWindow::CanClose()
{
    // Restore notifies others, who might destroy this window; the watch then prevents the base
    // call.
    const YControlWatch self = this;
    if (isEscaping_)
        Restore();
    return self && YWindow::CanClose();
}
