/*
 * Runs the preset exchange against a web server on this machine and checks the presets file
 * afterwards. An exchange asks for presets with "receive", offers the person's own with "send",
 * and merges what is new into the file. The documents travel as hex digits; Encode makes the
 * server's answers, GetOffer reads back what was sent, and Describe turns a document into one
 * short line to compare. The last tests check when an exchange is due and how one ends when its
 * thread is stopped.
 */
#include "core/thread.h"
#include "presets/preset_exchange.h"
#include "presets/preset_file.h"
#include "streams/memory_stream.h"
#include "streams/xml_item.h"
#include "tests/support/failure.h"
#include "tests/support/temporary_folder.h"
#include "tests/support/web_server.h"

#include <algorithm>
#include <ctime>
#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::Not;

namespace {

const std::string NoAccess = "Could not access the preset exchange server.";

std::string Answer(const std::string& body, const std::string& status = "200 OK")
{
    return "HTTP/1.0 " + status + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

// Lets the documents in the tests use single quotes. All of them are replaced, so no value may
// contain an apostrophe.
YXMLItem Parse(std::string text)
{
    std::replace(text.begin(), text.end(), '\'', '"');
    YXMLItem item;
    item.LoadFromString(YString::FromUTF8(text));
    return item;
}

std::string Encode(const std::string& document)
{
    YMemoryStream bytes;
    Parse(document).SaveCompressed(bytes);
    return bytes.ReadAllAsHex(true).ToStdString();
}

// Takes the text as it is, without parsing or compressing it, so it can encode a document that is
// cut off.
std::string EncodePlain(const std::string& document)
{
    YMemoryStream bytes(YSharedBufferPtr::Borrow(document.data(), static_cast<int64_t>(document.size())));
    return bytes.ReadAllAsHex(true).ToStdString();
}

// "B:0 C:10 [Live D:-]": the presets and what the exchange knows them by.
std::string Describe(const YXMLItem& item)
{
    std::string text;
    for (int i = 0; i < item.GetSubItemCount(); ++i) {
        const YXMLItem& child = item.GetSubItem(i);
        text += i > 0 ? " " : "";
        if (child.GetName() == "preset")
            text +=
                child.GetAttribute("name").ToStdString() + ":" + child.GetAttribute("ExchangeIndex", "-").ToStdString();
        else
            text += "[" + child.GetAttribute("Name").ToStdString() + " " + Describe(child) + "]";
    }
    return text;
}

// A server that answers "receive" and "send" by what the body asks for.
struct PresetExchange : testing::Test {
    void Write(const std::string& document) const { Parse(document).SaveToFile(path); }
    YXMLItem Read() const
    {
        YXMLItem root;
        root.LoadFromFile(path);
        return root;
    }
    std::optional<int> Run(const WebServer& server, const char* script = "/exchange")
    {
        return YPresetExchange{path, "X", YString::FromUTF8("http://127.0.0.1:" + std::to_string(server.port) + script)}
            .Run(step);
    }
    // What was sent to the server.
    static std::string GetOffer(const std::string& request)
    {
        YXMLItem holder;
        // Takes all that follows "&data=", so the data has to be the last field of the request.
        holder.SetText(YString::FromUTF8(request.substr(request.find("&data=") + 6)));
        YMemoryStream bytes;
        holder.ReadHexData(bytes, false);
        YXMLItem offer;
        offer.LoadMaybeCompressed(bytes);
        return Describe(offer);
    }

    // Has to come before path, which is made from it.
    TemporaryFolder folder;
    YString path = folder / "Xpresets.xml";
    YShared<int> step = 0;
};

} // namespace

TEST_F(PresetExchange, MergesWhatIsNewAndOffersWhatIsThePersonsOwn)
{
    // The file knows everything below index 5. "B" and "D" are new and the person's own; "Old" has
    // an index and thus was dealt with before.
    Write("<Xpresets ExchangeIndex='5'><preset name='B' v='1'/><preset name='My Preset 2'/>"
          "<preset name='Old' ExchangeIndex='0'/><Directory Name='Mixes for somebody'><preset name='Preset "
          "1'/></Directory>"
          "<Directory Name='Live'><preset name='D'/></Directory></Xpresets>");
    // Somebody stores a preset while the server is asked.
    const auto storeMeanwhile = [this](const std::string& request) {
        if (request.find("cmd=send") != std::string::npos)
            ChangePresetsFile(path, "Xpresets", [](YXMLItem& root) {
                root.AddSubItem("preset").SetAttribute("name", "Meanwhile");
                return true;
            });
    };
    // Only "C" is to be taken: "A" has an index below 5, the second has no name, and "b" is there
    // already as "B". The answer to "send" counts as "ok" in spite of the white space around it.
    WebServer server({{"/exchange", Answer(Encode("<r><preset name='A' ExchangeIndex='4'/><preset ExchangeIndex='6'/>"
                                                  "<preset name='b' ExchangeIndex='5'/>"
                                                  "<preset name='C' ExchangeIndex='9'/></r>"))}},
                     {{"cmd=send", Answer(" ok \r\n")}}, storeMeanwhile);

    EXPECT_EQ(Run(server), 1);
    server.Stop();

    const YXMLItem root = Read();
    // What comes gets the server's index plus one, 9 + 1 = 10, and the root notes the same number
    // as the first index not seen yet. The presets that were there before are marked with 0, even
    // those not offered. "Meanwhile" came too late for the offer, so it is kept but stays
    // unmarked.
    EXPECT_EQ(Describe(root), "B:0 My Preset 2:0 Old:0 [Mixes for somebody Preset 1:0] [Live D:0] Meanwhile:- C:10");
    EXPECT_EQ(root.GetAttribute("ExchangeIndex"), "10");
    EXPECT_FALSE(IsPresetExchangeDue(root, 7));
    ASSERT_EQ(server.requests.size(), 2U);
    EXPECT_THAT(server.requests[0], HasSubstr("id=X&cmd=receive"));
    // "My Preset 2" and the folder with "Preset 1" aren't offered, nor is "Old", which has its
    // mark.
    EXPECT_EQ(GetOffer(server.requests[1]), "B:- [Live D:-]");
}

TEST_F(PresetExchange, LosesNothingToAbsurdIndices)
{
    const WebServer server({
        {"/absurd", Answer(Encode("<r><preset name='A' ExchangeIndex='4'/>"
                                  "<preset name='X' ExchangeIndex='99999999999999999999999'/></r>"))},
        {"/next", Answer(Encode("<r><preset name='B' ExchangeIndex='5'/></r>"))},
    });
    // There is no file yet, so the first exchange creates it. The index of "X" doesn't fit into 64
    // bits; if it were taken, the root's index would be so high that "B" with its 5 would never
    // count as new.
    EXPECT_EQ(Run(server, "/absurd"), 1);
    EXPECT_EQ(Run(server, "/next"), 1);
    EXPECT_EQ(Describe(Read()), "A:5 B:6");

    // Such an index may be in a file already; it must not shut out new presets either.
    Write("<Xpresets ExchangeIndex='200376420520689664'/>");
    EXPECT_EQ(Run(server, "/next"), 1) << "a file that has one already";
}

TEST_F(PresetExchange, BringsOnlyFoldersWithSomethingNew)
{
    // 5 MiB in one attribute. "Large" is as new as "B" by its index, but is left out for its size.
    const std::string large(5 << 20, 'a');
    const WebServer server({{"/exchange", Answer(Encode("<r><Directory Name='Old'><preset name='A' ExchangeIndex='4'/>"
                                                        "<Directory Name='Older'/></Directory>"
                                                        "<Directory Name='New'><Directory Name='Newer'>"
                                                        "<preset name='B' ExchangeIndex='5'/></Directory>"
                                                        "<preset name='Large' ExchangeIndex='5' v='" +
                                                        large + "'/></Directory></r>"))}});
    Write("<Xpresets ExchangeIndex='5'/>");
    EXPECT_EQ(Run(server), 1);
    // "Old" holds only a preset with index 4, below the file's 5, so neither it nor the empty
    // folder in it is created. "New" is kept for what lies deeper in it.
    EXPECT_EQ(Describe(Read()), "[New [Newer B:6]]");
}

TEST_F(PresetExchange, ServersWithoutAnAnswerChangeNothingButTheTime)
{
    const std::string document =
        Encode("<r><preset name='A' ExchangeIndex='4'/><preset name='C' ExchangeIndex='9'/></r>");
    // Half a document is cut at an even length, as two digits make a byte: of 202 digits, 202 / 2
    // = 101 becomes 100. So the digits are valid and only the document is incomplete. The plain
    // one lacks its closing tag, and the broken one ends before the 5000 bytes it promises.
    WebServer server({
        {"/page", Answer("<html><body>Sign in to this network</body></html>")},
        {"/refusal", Answer(document, "403 Forbidden")},
        {"/half", Answer(document.substr(0, document.size() / 2 & ~1U))},
        {"/plain/half", Answer(EncodePlain("<r><preset name=\"C\" ExchangeIndex=\"9\"/>"))},
        {"/reset/broken", "HTTP/1.0 200 OK\r\nContent-Length: 5000\r\n\r\n" + document},
        {"/empty", Answer("")},
    });
    const auto expectNothingNew = [&](const char* script) {
        // Written anew for each answer, so the time noted by one failure can't make the next check
        // pass.
        Write("<Xpresets ExchangeIndex='5'><preset name='B'/></Xpresets>");
        EXPECT_THAT(FailureOf([&] { Run(server, script); }), HasSubstr(NoAccess)) << script;
        const YXMLItem root = Read();
        EXPECT_EQ(Describe(root), "B:-") << script;
        EXPECT_EQ(root.GetAttribute("ExchangeIndex"), "5") << script;
        // The failure is noted as an attempt, so the server isn't asked again before the days have
        // passed.
        EXPECT_FALSE(IsPresetExchangeDue(root, 7)) << script;
    };
    for (const char* const script : {"/page", "/refusal", "/half", "/plain/half", "/reset/broken", "/empty"})
        expectNothingNew(script);
    server.Stop();
    expectNothingNew("/nobody listens any more");
}

TEST_F(PresetExchange, WhatCameIsDroppedWhenSendingFails)
{
    Write("<Xpresets><preset name='B'/></Xpresets>");
    const std::string before = folder.Read("Xpresets.xml");
    const WebServer server({{"/exchange", Answer(Encode("<r><preset name='C' ExchangeIndex='9'/></r>"))}},
                           {{"cmd=send", Answer("<html>OK</html>")}});
    EXPECT_THAT(FailureOf([&] { Run(server); }), HasSubstr(NoAccess));
    // Here even the time isn't written. "B" stays unmarked, so it can be offered again, and "C"
    // can come again, as the root's index hasn't moved.
    EXPECT_EQ(folder.Read("Xpresets.xml"), before);
}

TEST_F(PresetExchange, NeverWritesOverADamagedFile)
{
    const std::string damaged = "<Xpresets><preset name=";
    folder.Write("Xpresets.xml", damaged);
    const WebServer server({{"/exchange", Answer(Encode("<r><preset name='C' ExchangeIndex='9'/></r>"))}});
    // The exchange has to fail here; if it took the damaged file for an empty one, it would
    // replace what may still be saved by hand.
    EXPECT_NE(FailureOf([&] { Run(server); }), "nothing");
    EXPECT_EQ(folder.Read("Xpresets.xml"), damaged);
}

TEST(PresetExchangeTime, IsDueWhenTheDaysHavePassed)
{
    // Writes the time as the file has it, in local time as year-month-day and
    // hours:minutes:seconds.
    const auto isDue = [](std::time_t secondsAgo) {
        const std::time_t last = std::time(nullptr) - secondsAgo;
        std::tm time = {};
        char text[32];
        std::strftime(text, sizeof text, "%F %T", localtime_r(&last, &time));
        YXMLItem root("r");
        root.SetAttribute("LastOnlineExchange", text);
        return IsPresetExchangeDue(root, 7);
    };
    constexpr std::time_t Day = 86400;
    // A minute to either side of the seven days leaves room for the time the test itself takes.
    EXPECT_TRUE(isDue(7 * Day + 60));
    EXPECT_FALSE(isDue(7 * Day - 60));
    // A time in the future counts as due; otherwise there would be no exchange until the clock has
    // caught up with it.
    EXPECT_TRUE(isDue(-Day)) << "the clock was far ahead";
    EXPECT_TRUE(IsPresetExchangeDue(Parse("<r/>"), 7));
    EXPECT_TRUE(IsPresetExchangeDue(Parse("<r LastOnlineExchange='soon'/>"), 7));
}

namespace {

struct ExchangeThread final : YThread {
    explicit ExchangeThread(const YPresetExchange& exchange) : exchange(exchange) {}
    // Stops the thread here, as it uses exchange and step, which are destroyed before the base
    // class is.
    ~ExchangeThread() override { Stop(); }
    int Thread() override
    {
        // An exception must not leave the thread's function, so a failure becomes the result 1.
        try {
            exchange.Run(step);
        } catch (const YException&) {
            return 1;
        }
        return 0;
    }

    const YPresetExchange exchange;
    YShared<int> step = 0;
};

} // namespace

TEST(PresetExchangeThreads, SilenceEndsWithTheEditorAndIsNoReasonToWaitAWeek)
{
    const TemporaryFolder folder;
    // Has no answer for any path, so the exchange keeps waiting until it is stopped.
    const WebServer server({});
    const YPresetExchange exchange{folder / "X.xml", "X",
                                   YString::FromUTF8("http://127.0.0.1:" + std::to_string(server.port) + "/none")};
    ExchangeThread thread(exchange);
    thread.Start();
    // Once step has moved, the exchange is running, and the second one below really meets it.
    while (thread.step == 0)
        YSleep(1);
    YShared<int> step = 0;
    // Returns at once with no value, which differs from 0 new presets and from a failure.
    EXPECT_EQ(exchange.Run(step), std::nullopt) << "one at a time";
    thread.RequestStop();
    // The result is -2 for as long as the thread runs.
    while (thread.GetResult() == -2)
        YSleep(1);
    EXPECT_EQ(thread.GetResult(), 1);
    // Unlike a failed answer, an exchange that was stopped leaves no file and so no time: the next
    // one is due at once.
    EXPECT_EQ(folder.Count(), 0);
}
