/*
 * Starts the browser or mail program as background work and waits for it on behalf of the owner's
 * control. Both public functions hand Open a job and a finished text naming the address, which is
 * shown if the job ends in a YException.
 */
#include "dialogs/other_programs.h"

#include "core/exception.h"
#include "core/file.h"
#include "core/format.h"
#include "core/maker.h"
#include "dialogs/message_dialog.h"
#include "gui/background_work.h"
#include "gui/control.h"

namespace {

// The desktop takes a moment to find out that it has no program.
void Open(YControl& owner, std::function<void()> open, const YString& failure)
{
    // The owner may be gone once the wait is over, so it is only used as a parent through this
    // watch.
    const YControlWatch window = &owner;
    YBackgroundWork opening(std::move(open));
    if (!opening.Wait(owner) || !window)
        return;
    try {
        opening.ThrowFailure();
    } catch (const YException&) {
        YMessageDialogWindow::Information(window, failure);
    }
}

} // namespace

void OpenPage(YControl& owner, const YString& address)
{
    // The exception's text can stay empty, as Open shows its own failure text instead.
    const auto open = [address] {
        if (!YFile::ExecuteWWW(address))
            throw YException("");
    };
    Open(owner, open,
         Format(Translate("Could not open your web browser. There is probably none configured in your system. The page "
                          "is {0}"),
                address));
}

void SendMailToMaker(YControl& owner)
{
    Open(
        owner, [] { YFile::ExecuteMail(MakerMailAddress, "YCrestura"); },
        Format(Translate("Could not open your mail client. There is probably none configured in your system. The "
                         "address is {0}"),
               MakerMailAddress));
}
