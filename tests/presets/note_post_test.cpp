/*
 * Posts notes to a web server on this machine and checks both what arrives there and what the
 * caller is told. Post puts the server's address into the note and returns the text of the
 * failure, or "nothing" if there was none. The requests are read only after the server has
 * stopped.
 */
#include "presets/note_post.h"
#include "tests/support/failure.h"
#include "tests/support/web_server.h"

#include <gmock/gmock.h>

using testing::AllOf;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;

namespace {

std::string Answer(const std::string& status, const std::string& body)
{
    return "HTTP/1.0 " + status + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

// Takes the note by value, as it replaces the address; the caller's note stays as it was and can
// be posted again.
std::string Post(const WebServer& server, const std::string& path, YNote note)
{
    note.address = YString::FromUTF8("http://127.0.0.1:" + std::to_string(server.port) + path);
    YShared<int> step = 0;
    return FailureOf([&] { PostNoteForm(note, step); });
}

} // namespace

// The server computes the same digests.
TEST(NotePost, SignsWhatItSends)
{
    WebServer server({{"/form", Answer("200 OK", "")}});
    const YNote note = {
        .address = "", .check = "202606078", .subject = "YCRESTURA (PROG)", .text = "a & b", .email = ""};
    EXPECT_EQ(Post(server, "/form", note), "nothing");
    // Differs from the first note only in the email, and the hash expected below is another one:
    // the email is signed too.
    YNote signedNote = note;
    signedNote.email = "a@b.example";
    EXPECT_EQ(Post(server, "/form", signedNote), "nothing");
    YNote preset = note;
    preset.subject = "YCRESTURA (PRESET)";
    preset.attachmentName = "a.xml";
    preset.attachment = "3C";
    preset.isAttachmentHex = true;
    EXPECT_EQ(Post(server, "/form", preset), "nothing");

    server.Stop();
    ASSERT_EQ(server.requests.size(), 3U);
    // An ampersand in the text has to be escaped as %26, or it would end the field. Spaces stay as
    // they are.
    EXPECT_THAT(server.requests[0], AllOf(HasSubstr("\r\n\r\nemail=&text=a %26 b&subject="),
                                          EndsWith("&hash=D191253F9AA1B3AE2CF9A2D1A47C7654")));
    EXPECT_THAT(server.requests[1], EndsWith("&hash=44CA8B618EF8B3016DE4F1B53EBFA611"));
    // The fields of the attachment follow after the hash.
    EXPECT_THAT(server.requests[2],
                EndsWith("&hash=E1941DDDE9C3A69E31B9F7EE3329DE85&attachementname=a.xml&attachementhex=3C"));
}

TEST(NotePost, SaysWhyItWasNotAccepted)
{
    // The half answer promises 9 bytes and sends 3; the last one sends nothing at all. Neither may
    // pass for success.
    WebServer server({{"/refused", Answer("403 Forbidden", "<html>a page</html>")},
                      {"/page", Answer("200 OK", "<html>a page</html>")},
                      {"/full", Answer("200 OK", "The mailbox is full.")},
                      {"/reset/half", "HTTP/1.0 200 OK\r\nContent-Length: 9\r\n\r\nThe"},
                      {"/reset/none", ""}});
    // The status is told, but the page that came with it is kept out of the message.
    EXPECT_THAT(Post(server, "/refused", {}), AllOf(HasSubstr("403 Forbidden"), Not(HasSubstr("page"))));
    // A web page with status 200 isn't an answer to the form, so the message speaks of the
    // connection; plain text, as in the next case, is passed on.
    EXPECT_THAT(Post(server, "/page", {}), AllOf(HasSubstr("internet connection"), Not(HasSubstr("<"))));
    EXPECT_THAT(Post(server, "/full", {}), HasSubstr("The mailbox is full."));
    EXPECT_NE(Post(server, "/reset/half", {}), "nothing");
    EXPECT_NE(Post(server, "/reset/none", {}), "nothing");
    server.Stop();
    // The server has stopped, so even the connection fails.
    EXPECT_NE(Post(server, "/refused", {}), "nothing");
}
