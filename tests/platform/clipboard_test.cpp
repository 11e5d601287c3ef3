/*
 * Checks that text and data pass through the clipboard of a desktop in both directions. Paste and
 * Copy start xclip as the partner, while YClipboard is our side. Neither direction is immediate,
 * so ReadUntil and PasteUntil repeat a read until the expected content is there, and the tests
 * compare what the last read gave.
 */
#include "core/clipboard.h"
#include "core/exception.h"
#include "platform/clipboard.h"
#include "platform/event_loop.h"
#include "tests/support/desktop.h"

#include <chrono>
#include <cstdio>
#include <gtest/gtest.h>
#include <thread>

namespace {

// With xclip as the other program.
class ClipboardOnADesktop : public testing::Test {
protected:
    ClipboardOnADesktop() { platform::EventLoop::Get().Open(); }
    ~ClipboardOnADesktop() override
    {
        // The clipboard ends while the event loop is still open, and both end before the desktop,
        // a member, is destroyed.
        platform::EndClipboard();
        platform::EventLoop::Get().Close();
    }

    static std::string Paste(const std::string& target)
    {
        std::string text;
        // Error messages are read along with the output, so a refused target shows up in the text
        // that is returned.
        FILE* const program = popen(("xclip -selection clipboard -o -t " + target + " 2>&1").c_str(), "r");
        char buffer[4096];
        while (const size_t count = std::fread(buffer, 1, sizeof buffer, program))
            text.append(buffer, count);
        pclose(program);
        return text;
    }
    static void Copy(const std::string& text, const std::string& target)
    {
        FILE* const program = popen(("xclip -selection clipboard -i -t " + target + " >/dev/null 2>&1").c_str(), "w");
        std::fwrite(text.data(), 1, text.size(), program);
        pclose(program); // it takes the clipboard in the background
    }
    // What was copied is offered by another thread, and what another program copies comes here by itself.
    template<class Read>
    static std::string ReadUntil(const std::string& expected, Read read)
    {
        // Tries up to 1000 times with 5 ms between, so at least five seconds. Then it returns the
        // last text, and the caller's check shows what was there instead.
        std::string text;
        for (int i = 0; i < 1000 && text != expected; ++i) {
            text = Guarded("", std::string("nothing"), read);
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        return text;
    }

    static std::string PasteUntil(const std::string& expected, const std::string& target)
    {
        return ReadUntil(expected, [&] { return Paste(target); });
    }

    Desktop desktop;
};

TEST_F(ClipboardOnADesktop, OtherProgramsPasteWhatWasCopiedHere)
{
    YClipboard::SetText(YString::InitFromUTF16(u"5 \u20AC"));
    EXPECT_EQ(PasteUntil("5 \u20AC", "UTF8_STRING"), "5 \u20AC");
    std::string large(3000000, 'x'); // in pieces
    // A letter at every seventh byte, such as 'h' at 7 and 'o' at 14, makes lost or shifted pieces
    // show.
    for (size_t i = 0; i < large.size(); i += 7)
        large[i] = static_cast<char>('a' + i % 26);
    YClipboard::SetData(YClipboard::RegisterFormat("YTestData"), YSharedBufferPtr(large.data(), large.size()));
    // Compared inside EXPECT_TRUE, since a failing EXPECT_EQ would print millions of characters.
    EXPECT_TRUE(PasteUntil(large, "YTestData") == large);
    // The data has replaced the text, so xclip finds no text to paste.
    EXPECT_EQ(Paste("UTF8_STRING").find("Error"), 0u) << "it holds one thing at a time";
}

TEST_F(ClipboardOnADesktop, PastesWhatOtherProgramsCopied)
{
    const auto readText = [] { return YClipboard::GetText().ToStdString(); };
    YClipboard::SetText("own");
    // Our own offer has to be out before xclip copies. If it came later, it could take the
    // clipboard back from xclip.
    ASSERT_EQ(PasteUntil("own", "UTF8_STRING"), "own");
    Copy("5 \u20AC", "UTF8_STRING");
    EXPECT_EQ(ReadUntil("5 \u20AC", readText), "5 \u20AC");

    // Large enough to try long transfers in this direction, too.
    Copy(std::string(2000000, 'y'), "UTF8_STRING");
    EXPECT_TRUE(ReadUntil(std::string(2000000, 'y'), readText) == std::string(2000000, 'y'));

    Copy("<band/>", "YForeignBand");
    const uint32_t format = YClipboard::RegisterFormat("YForeignBand"); // fetches it
    const auto readBand = [=] {
        YSharedBufferPtr data;
        YClipboard::GetData(format, data);
        return std::string(data.Bytes());
    };
    EXPECT_EQ(ReadUntil("<band/>", readBand), "<band/>");
}

} // namespace
