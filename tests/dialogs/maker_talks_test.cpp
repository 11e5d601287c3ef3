/*
 * Plays through the dialogs that talk to a server: notes, submitted presets, the update check and
 * the preset exchange. A local WebServer gives canned answers by path, and by the text of the
 * request for a note that has to fail. The tests open a dialog from the event loop, wait for
 * controls of the topmost window by name, fill them in and end the window with an answer. Messages
 * are read and closed in the order they come, so each step depends on the one before having left
 * the right window on top.
 */
#include "dialogs/custom_editor.h"
#include "dialogs/dialogs.h"
#include "dialogs/note_window.h"
#include "dialogs/other_programs.h"
#include "dialogs/settings_window.h"
#include "dialogs/update_check.h"
#include "gui/static.h"
#include "presets/preset_manager.h"
#include "presets/preset_submission.h"
#include "streams/memory_stream.h"
#include "tests/support/product.h"
#include "tests/support/styled_window.h"
#include "tests/support/web_server.h"
#include "widgets/button.h"
#include "widgets/edit.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

// The windows that open one after another while the maker's server is asked. It takes all notes but bad ones.
struct MakerTalks : Product {
    MakerTalks()
    {
        AddDialogs();
        owner.ShowModeless(nullptr);
    }
    ~MakerTalks() override
    {
        // Each window is closed and the loop turned before the next look, until the owner has no
        // visible window left. A test that stops halfway thus leaves no dialog behind.
        while (YWindowDescriptor* const window = owner.GetDescriptor()->GetFirstVisibleOwnedWindow()) {
            window->Close();
            PlainWindow::Turn();
        }
    }

    YString GetAddress(const char* path = "/form") const
    {
        return YString::FromUTF8("http://127.0.0.1:" + std::to_string(server.port) + path);
    }
    YWindowDescriptor& GetTop() const
    {
        // Follows the chain from owner to owned window down to its end. With no dialog open the
        // result is the owner's own window.
        YWindowDescriptor* window = owner.GetDescriptor();
        while (YWindowDescriptor* const owned = window->GetFirstVisibleOwnedWindow())
            window = owned;
        return *window;
    }
    // Of the window on top; null when it has none of that name.
    YControl* Find(const char* name) const { return FindControl(static_cast<YControl&>(GetTop().GetRoot()), name); }
    YControl& WaitFor(const char* name) const
    {
        // Looks again every 10 ms, for about five seconds at least. Find goes by the topmost
        // window each time, so this also waits for a window that has yet to open.
        for (int i = 0; i < 500 && !Find(name); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            PlainWindow::Turn();
        }
        YControl* const found = Find(name);
        // The name of the control becomes the text of the failure.
        if (!found)
            throw std::runtime_error(name);
        return *found;
    }
    // The cast is unchecked, so the name has to be that of an edit.
    YEdit& GetEdit(const char* name) const { return static_cast<YEdit&>(WaitFor(name)); }
    // Of the message that comes next, which is closed.
    std::string ReadMessage() const
    {
        WaitFor("Image");
        // Copied before the window is closed, since the control belongs to it.
        const std::string text = static_cast<YStatic&>(WaitFor("Info")).GetContent()->text.ToStdString();
        Close(YModalValue::OK);
        return text;
    }
    void Close(YModalValue answer) const
    {
        // Ends whatever window is on top, so a test has to be sure by then that its dialog is
        // open.
        GetTop().EndModal(static_cast<int>(answer));
        PlainWindow::Turn();
    }

    static std::string GetSharedPresets()
    {
        // One preset with the index 3, compressed and written as hex digits, makes up the answer
        // of the exchange. Static, because the initialiser of the server calls it.
        YXMLItem shared("shared");
        YXMLItem& preset = shared.AddSubItem("preset");
        preset.SetAttribute("name", "theirs");
        preset.SetAttribute("ExchangeIndex", "3");
        YMemoryStream bytes;
        shared.SaveCompressed(bytes);
        return bytes.ReadAllAsHex(true).ToStdString();
    }

    PlainWindow owner;
    // The update answers differ in one respect each: "/newer" has small letters and CRLF line
    // ends, "/gone" has a good body under a 404, and "/half" lacks the line with the version. The
    // second list goes by the text of the request: a note "bad" gets a 500, although its path is a
    // good one.
    WebServer server{{{"/form", "HTTP/1.0 200 OK\r\n\r\n"},
                      {"/newer/updatecheck.php", "HTTP/1.0 200 OK\r\n\r\nok\r\n8.00\r\n"},
                      {"/same/updatecheck.php", "HTTP/1.0 200 OK\r\n\r\nOK\n7.10\n"},
                      {"/none/updatecheck.php", "HTTP/1.0 200 OK\r\n\r\nERROR\n"},
                      {"/page/updatecheck.php", "HTTP/1.0 200 OK\r\n\r\n<html>"},
                      {"/gone/updatecheck.php", "HTTP/1.0 404 Not Found\r\n\r\nOK\n8.00\n"},
                      {"/half/updatecheck.php", "HTTP/1.0 200 OK\r\n\r\nOK\n"},
                      {"/exchange", "HTTP/1.0 200 OK\r\n\r\n" + GetSharedPresets()}},
                     {{"text=bad", "HTTP/1.0 500 Full\r\n\r\n"}}};
};

} // namespace

TEST_F(MakerTalks, KeepsWhatWasTypedUntilItHasArrived)
{
    PlainWindow::Turn([this] { ShowNoteForm(owner, GetAddress()); });
    GetEdit("email").SetText("a@b.example");
    // There is no text yet, so the form has to refuse without sending anything.
    Close(YModalValue::OK);
    EXPECT_EQ(ReadMessage(), "You did not specify any note.");
    GetEdit("text").SetText("bad");
    Close(YModalValue::OK);
    // The server's own status line has to reach the person. The form then comes back with both
    // fields as they were.
    EXPECT_THAT(ReadMessage(), HasSubstr("500 Full"));
    EXPECT_EQ(GetEdit("email").GetText(), "a@b.example");
    EXPECT_EQ(GetEdit("text").GetText(), "bad");
    GetEdit("text").SetText("good");
    Close(YModalValue::OK);
    EXPECT_EQ(ReadMessage(), "Your note has successfully been posted.");
    EXPECT_EQ(owner.GetDescriptor()->GetFirstVisibleOwnedWindow(), nullptr);

    PlainWindow::Turn([this] { ShowNoteForm(owner, GetAddress()); });
    // Once a note has arrived, its text is not offered again.
    EXPECT_EQ(GetEdit("text").GetText(), "");
    Close(YModalValue::Cancel);
    EXPECT_EQ(owner.GetDescriptor()->GetFirstVisibleOwnedWindow(), nullptr);
    server.Stop();
    // Just "bad" and "good" were sent. Neither the refused empty note nor the cancelled form made
    // a request.
    EXPECT_EQ(server.requests.size(), 2U);
}

TEST_F(MakerTalks, SendsTheSettingsWithTheirAuthor)
{
    plugin->SetParameter(0, 0.75);
    PlainWindow::Turn([this] { SendPreset(Get(), owner, GetAddress()); });
    GetEdit("name").SetText("Ann <A>");
    GetEdit("note").SetText("loud");
    Close(YModalValue::OK);
    EXPECT_EQ(ReadMessage(), "Your preset has successfully been submitted.");
    server.Stop();

    const std::string& request = server.requests.at(0);
    // The start of the request is enough, as the settings follow later as hex. The brackets in the
    // name must arrive as they were typed.
    EXPECT_THAT(request.substr(0, 300), HasSubstr("&text=TESTING PRESET\nName: Ann <A>\nNotes: loud\n&subject="));
    YXMLItem holder;
    // 16 is the length of "&attachementhex=". What follows, up to the end of the request, is taken
    // as hex digits.
    holder.SetText(YString::FromUTF8(request.substr(request.find("&attachementhex=") + 16)));
    YMemoryStream bytes;
    // Undoes the packing step by step: hex digits to bytes, then bytes, compressed or not, to XML.
    holder.ReadHexData(bytes, false);
    YXMLItem root;
    root.LoadMaybeCompressed(bytes);
    EXPECT_EQ(root.GetName(), "TESTINGPRESET");
    EXPECT_EQ(root.GetSubItem(1).GetAttribute("Name"), "Ann <A>");
    EXPECT_EQ(root.GetSubItem(1).GetText(), "loud");
    const YXMLItem& preset = root.GetSubItem(0);
    EXPECT_EQ(preset.GetAttribute("name"), "TEST Ann <A>");
    // Moved away from the 0.75 that was sent, so that only loading the preset can bring it back.
    plugin->SetParameter(0, 0.25);
    EXPECT_TRUE(Get().LoadPresetData(preset));
    EXPECT_NEAR(plugin->GetParameter(0), 0.75, 1e-6);
}

TEST_F(MakerTalks, FindUpdates)
{
    // The first is the start of a path, to which the check itself adds "/updatecheck.php"; the
    // second is a part of the message that has to come.
    const struct {
        const char* server;
        const char* told;
    } cases[] = {
        {"/newer", "There is a newer version 8.00 available."},
        {"/same", "No new updates"},
        {"/none", "No new updates"},
        {"/page", "Couldn't connect"},
        {"/gone", "Couldn't connect"},
        {"/half", "Couldn't connect"},
    };
    for (const auto& [path, told] : cases) {
        PlainWindow::Turn([&] { CheckForUpdate(owner, GetAddress(path)); });
        EXPECT_THAT(ReadMessage(), HasSubstr(told)) << path;
    }
}

TEST_F(MakerTalks, EndWhenThePersonOrTheEditorDoesntWait)
{
    const auto isAlone = [this] { return &GetTop() == owner.GetDescriptor(); };
    // This path has no entry in the server's list. The test needs the window with the cancel
    // button to stay until it is pressed.
    PlainWindow::Turn([this] { ShowNoteForm(owner, GetAddress("/silence")); });
    GetEdit("text").SetText("patience");
    Close(YModalValue::OK);
    auto& cancel = static_cast<YButton&>(WaitFor("cancel"));
    PlainWindow::Turn([&] { cancel.OnClick.Send({.sender = &cancel, .point = {}}); });
    // Answers the question that follows the cancel button. The form has to come back with its
    // text.
    Close(YModalValue::Yes);
    EXPECT_EQ(GetEdit("text").GetText(), "patience");
    Close(YModalValue::OK);
    WaitFor("cancel");
    platform::EventLoop::Get().BreakOff(owner.GetDescriptor()); // as when the host closes it
    PlainWindow::Turn();
    EXPECT_TRUE(isAlone());
}

TEST_F(MakerTalks, FetchPresetsWhenAsked)
{
    // Set before Renew and before the editor takes the plug-in, whose preset manager is needed
    // below.
    SetPluginPresetsMaker(MakePluginPresets);
    Renew();
    YCustomEditor editor(Get());
    editor.CreateContents();
    dynamic_cast<YPresetManagerBase&>(*Get().GetPresets()).exchangeAddress = GetAddress("/exchange");
    YSettingsWindow window(editor);
    window.ShowModeless(&owner);
    const auto exchange = [&] {
        WaitUntilPressesCount();
        PlainWindow::Turn([&] {
            auto& button = static_cast<YButton&>(*FindControl(window, "onlinepresetexchangenow"));
            button.OnClick.Send({.sender = &button, .point = {}});
        });
        return ReadMessage();
    };
    EXPECT_EQ(exchange(), "1 presets have been added.");
    // The server sends the same preset with the same index again, so there is nothing to add the
    // second time.
    EXPECT_THAT(exchange(), HasSubstr("There are no new presets available."));
    server.Stop();
    EXPECT_EQ(exchange(), "Could not access the preset exchange server.");
    // The maker is global and must not reach into later tests.
    SetPluginPresetsMaker(nullptr);
}

TEST_F(MakerTalks, TellWhereToGoWithoutABrowser)
{
    // With this search path no browser or mail program is found, so the address itself has to
    // appear in a message, where the person can copy it down.
    const ChangedVariable nothing("PATH", "/nowhere");
    PlainWindow::Turn([this] { OpenPage(owner, "https://arbenlo.example/a?b=1"); });
    EXPECT_THAT(ReadMessage(), HasSubstr("https://arbenlo.example/a?b=1"));
    PlainWindow::Turn([this] { SendMailToMaker(owner); });
    EXPECT_THAT(ReadMessage(), HasSubstr(MakerMailAddress));
}
