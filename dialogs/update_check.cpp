/*
 * Asks a server over HTTP which version it offers and compares the answer with the running
 * version. The request runs as stepwise work behind a waiting window and leaves its result in a
 * shared string. A YException from it leads to one general message, while a cancelled wait ends
 * silently.
 */
#include "dialogs/update_check.h"

#include "core/exception.h"
#include "core/format.h"
#include "dialogs/message_dialog.h"
#include "dialogs/other_programs.h"
#include "gui/control.h"
#include "plugin/crestura_plugin.h"
#include "streams/http_stream.h"
#include "streams/markup_parser.h"
#include "widgets/dialog_link.h"

#include <memory>

namespace {

// What the server offers; empty when it has nothing to say.
YString AskForVersion(const YString& address, YShared<int>& step)
{
    YHTTPStream::Fields fields;
    fields.Add(std::make_unique<YAttribute>("cmd", "check"));
    fields.Add(std::make_unique<YAttribute>("product", CresturaIdentity.name));
    const YHTTPStream::URL server = YHTTPStream::SplitURL(address);
    YHTTPStream stream;
    stream.Open(server.host, server.path, fields, server.port);
    step = 1;
    // The text can stay empty because CheckForUpdate shows a message of its own.
    if (!stream.SendRequest())
        throw YException("");
    const YString answer = stream.ReadLineString();
    // The version follows on the second line: "OK" and then "1.5" gives "1.5".
    if (YString::CompareNoCase(answer, "OK") == 0)
        return stream.ReadLineString();
    // A network that wants people to sign in first answers with a page of its own.
    if (answer.IsEmpty() || answer.Find('<') >= 0)
        throw YException("");
    return {};
}

} // namespace

void CheckForUpdate(YControl& owner, const YString& server)
{
    const YString address = server + "/updatecheck.php";
    // The dialogs below let other events run, in which the owner may vanish; so window is tested
    // again after them.
    const YControlWatch window = &owner;
    // The work holds a share of the string, which therefore exists for as long as the work can
    // write to it.
    const auto offered = std::make_shared<YString>();
    const YStepwiseWork request = {Translate("Connecting to Arbenlo server"), Translate("Checking for updates"), 2,
                                   [=](YShared<int>& step) { *offered = AskForVersion(address, step); }};
    try {
        if (!DialogLink.waitFor(owner, request) || !window)
            return;
    } catch (const YException&) {
        if (window)
            YMessageDialogWindow::Error(
                window, Translate("Couldn't connect to Arbenlo server. Please check your internet connection."));
        return;
    }
    // What is newer is up to the server: here an offer counts unless it is empty or equals the
    // running version.
    if (offered->IsEmpty() || YString::CompareNoCase(*offered, CresturaIdentity.version) == 0)
        return YMessageDialogWindow::Information(window, Translate("No new updates have been found."));
    const YString question = Format(
        Translate("There is a newer version {0} available. Would you like to proceed to the download page?"), *offered);
    if (YMessageDialogWindow::Question(window, question, true) && window)
        OpenPage(*window, address + "?cmd=redirect&product=" + URLEncode(CresturaIdentity.name));
}
