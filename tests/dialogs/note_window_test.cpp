/*
 * Tests the forms for a note and for submitting a preset against a local server. A form is opened
 * from the event loop, its fields are found by name among the children of the owner's first
 * visible window, and it is ended with an answer. Each message that follows has to be read, which
 * closes it, before the form can be used again. What the server received is looked at after it has
 * been stopped.
 */
#include "dialogs/dialogs.h"
#include "dialogs/note_window.h"
#include "gui/static.h"
#include "presets/preset_submission.h"
#include "streams/memory_stream.h"
#include "tests/support/product.h"
#include "tests/support/styled_window.h"
#include "tests/support/web_server.h"
#include "widgets/edit.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

// The windows that the forms open, one after another, and a server that takes all but what is called "bad".
struct NoteWindow : Product {
    NoteWindow()
    {
        AddDialogs();
        owner.ShowModeless(nullptr);
    }
    ~NoteWindow() override
    {
        // Turns the loop after each close, so that the next look finds another window or none.
        while (YWindowDescriptor* const window = owner.GetDescriptor()->GetFirstVisibleOwnedWindow()) {
            window->Close();
            PlainWindow::Turn();
        }
    }

    YString GetAddress() const
    {
        return YString::FromUTF8("http://127.0.0.1:" + std::to_string(server.port) + "/form");
    }
    // Of the window on top; null when it has none of that name.
    YControl* Find(const char* name) const
    {
        // Looks at the first window of the owner and not at windows which that one owns in turn.
        YWindowDescriptor* const window = owner.GetDescriptor()->GetFirstVisibleOwnedWindow();
        if (!window)
            return nullptr;
        // Goes through the direct children only; a control inside a panel would not be found.
        for (YControl* const child : static_cast<YControl&>(window->GetRoot()).GetChildren()) {
            if (child->GetID() == name)
                return child;
        }
        return nullptr;
    }
    YControl& WaitFor(const char* name) const
    {
        // Tries for about five seconds at least, since the answer of the server comes in while the
        // loop turns.
        for (int i = 0; i < 500 && !Find(name); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            PlainWindow::Turn();
        }
        YControl* const found = Find(name);
        if (!found)
            throw std::runtime_error(name);
        return *found;
    }
    YEdit& GetEdit(const char* name) const { return static_cast<YEdit&>(WaitFor(name)); }
    // Of the message that comes next, which is closed.
    std::string ReadMessage() const
    {
        // Throws when no message comes, so a test cannot go on with the wrong window.
        WaitFor("Image");
        const std::string text = static_cast<YStatic&>(WaitFor("Info")).GetContent()->text.ToStdString();
        Close(YModalValue::OK);
        return text;
    }
    void Close(YModalValue answer) const
    {
        // Needs an open dialog; the calls before it in the tests wait for one of its controls.
        owner.GetDescriptor()->GetFirstVisibleOwnedWindow()->EndModal(static_cast<int>(answer));
        PlainWindow::Turn();
    }

    PlainWindow owner;
    // The text of the request decides: "text=bad" is turned down with a 500, while other notes to
    // the same path are taken.
    WebServer server{{{"/form", "HTTP/1.0 200 OK\r\n\r\n"}}, {{"text=bad", "HTTP/1.0 500 Full\r\n\r\n"}}};
};

} // namespace

TEST_F(NoteWindow, KeepsWhatWasTypedUntilItHasArrived)
{
    PlainWindow::Turn([this] { ShowNoteForm(owner, GetAddress()); });
    GetEdit("email").SetText("a@b.example");
    Close(YModalValue::OK);
    // Refused on the spot, which the count of requests at the end confirms.
    EXPECT_EQ(ReadMessage(), "You did not specify any note.");
    GetEdit("text").SetText("bad");
    Close(YModalValue::OK);
    EXPECT_THAT(ReadMessage(), HasSubstr("500 Full"));
    // A failed send must lose nothing of what was typed, or the person would have to write it
    // again.
    EXPECT_EQ(GetEdit("email").GetText(), "a@b.example");
    EXPECT_EQ(GetEdit("text").GetText(), "bad");
    GetEdit("text").SetText("good");
    Close(YModalValue::OK);
    EXPECT_EQ(ReadMessage(), "Your note has successfully been posted.");
    EXPECT_EQ(owner.GetDescriptor()->GetFirstVisibleOwnedWindow(), nullptr);

    PlainWindow::Turn([this] { ShowNoteForm(owner, GetAddress()); });
    EXPECT_EQ(GetEdit("text").GetText(), "");
    Close(YModalValue::Cancel);
    EXPECT_EQ(owner.GetDescriptor()->GetFirstVisibleOwnedWindow(), nullptr);
    server.Stop();
    // One request for "bad" and one for "good".
    EXPECT_EQ(server.requests.size(), 2U);
}

TEST_F(NoteWindow, SendsTheSettingsWithTheirAuthor)
{
    // The value that has to travel to the server and back.
    plugin->SetParameter(0, 0.75);
    PlainWindow::Turn([this] { SendPreset(Get(), owner, GetAddress()); });
    GetEdit("name").SetText("Ann <A>");
    GetEdit("note").SetText("loud");
    Close(YModalValue::OK);
    EXPECT_EQ(ReadMessage(), "Your preset has successfully been submitted.");
    server.Stop();

    const std::string& request = server.requests.at(0);
    EXPECT_THAT(request.substr(0, 300), HasSubstr("&text=TESTING PRESET\nName: Ann <A>\nNotes: loud\n&subject="));
    YXMLItem holder;
    // Skips the 16 characters of the field's name and takes the rest as hex.
    holder.SetText(YString::FromUTF8(request.substr(request.find("&attachementhex=") + 16)));
    YMemoryStream bytes;
    holder.ReadHexData(bytes, false);
    YXMLItem root;
    root.LoadMaybeCompressed(bytes);
    EXPECT_EQ(root.GetName(), "TESTINGPRESET");
    EXPECT_EQ(root.GetSubItem(1).GetAttribute("Name"), "Ann <A>");
    EXPECT_EQ(root.GetSubItem(1).GetText(), "loud");
    // The first item holds the settings, the second the author's name with the notes as its text.
    const YXMLItem& preset = root.GetSubItem(0);
    EXPECT_EQ(preset.GetAttribute("name"), "TEST Ann <A>");
    // A different value, so that the 0.75 below can only come from the loaded preset.
    plugin->SetParameter(0, 0.25);
    EXPECT_TRUE(Get().LoadPresetData(preset));
    EXPECT_NEAR(plugin->GetParameter(0), 0.75, 1e-6);
}
