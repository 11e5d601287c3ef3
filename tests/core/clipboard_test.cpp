/*
 * Checks that the clipboard keeps one thing at a time and that text comes back right whatever its
 * terminator. The tests work through static functions on one shared clipboard, so each stores its
 * own content before it reads.
 */
#include "core/clipboard.h"
#include "streams/memory_stream.h"
#include "tests/support/failure.h"

#include <gtest/gtest.h>

TEST(Clipboard, HoldsOneThingAtATime)
{
    const uint32_t format = YClipboard::RegisterFormat("EqBand");
    EXPECT_EQ(YClipboard::RegisterFormat("eqband"), format);
    EXPECT_NE(YClipboard::RegisterFormat("ArbenloColor"), format);

    YMemoryStream stream;
    stream.Write("<band/>", 7);
    YClipboard::SetStream(format, stream);
    // Empty data does not displace what is there: the read below still gets all 7 bytes.
    YClipboard::SetData(format, {});
    YMemoryStream pasted;
    YClipboard::GetStream(format, pasted);
    EXPECT_EQ(pasted.ReadAllAsString(false), "<band/>");

    YClipboard::SetText("text");
    EXPECT_EQ(FailureOf([&] { YClipboard::GetStream(format, pasted); }), "0 No data present in clipboard.");
}

TEST(Clipboard, ReadsTextWithOrWithoutItsTerminator)
{
    YClipboard::SetText(YString::InitFromUTF16(u"\u20AC"));
    EXPECT_EQ(YClipboard::GetText(), YString::InitFromUTF16(u"\u20AC"));
    YClipboard::SetText("");
    EXPECT_EQ(YClipboard::GetText(), "");
    // The zero after the first letter ends the text, so b is dropped; the narrow text below has no
    // zero in its 3 bytes, and the size alone must end it.
    YClipboard::SetData(YClipboard::Text, YSharedBufferPtr("a\0b", 3));
    EXPECT_EQ(YClipboard::GetText(), "a");
    YClipboard::SetData(YClipboard::NarrowText, YSharedBufferPtr("abc", 3));
    EXPECT_EQ(YClipboard::GetText(), "abc");
}
