/*
 * Checks the way of text between bytes and strings: the codecs chosen by name, the reader that
 * cuts a stream into lines and the writer that gathers text for a stream. Small helpers run a text
 * or a byte string through one of them and return the result for comparison. A stream that fails
 * on demand shows which errors reach the caller and how often the writer tries to write. Text
 * stays in the writer until it is closed or destroyed, so the order of Write, Close and the end of
 * a scope matters.
 */
#include "core/containers.h"
#include "streams/memory_stream.h"
#include "streams/text_reader.h"
#include "streams/text_writer.h"
#include "tests/support/failure.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace {

std::string Written(const YString& text, const char* encoding)
{
    YMemoryStream stream;
    YTextWriter writer(stream, encoding);
    writer.Write(text);
    // Close hands the gathered text to the stream, so it must come before the bytes are taken.
    writer.Close();
    stream.Compact();
    return std::string(stream.GetSharedBuffer().Bytes());
}

std::string Encoded(const YString& text, const char* encoding)
{
    return std::string(YEncoding::GetCodec(encoding).Encode(text, false).Bytes());
}

// The lines between bars.
std::string Lines(const std::string& bytes, const char* encoding, int bufferSize)
{
    YMemoryStream stream(YSharedBufferPtr::Borrow(bytes.data(), static_cast<int64_t>(bytes.size())));
    YTextReader reader(stream, encoding, bufferSize);
    std::string lines;
    // Each line gets a bar, so an empty line shows as two bars in a row. A last line without a
    // line break counts as well.
    for (YString line; reader.ReadLine(line);)
        lines += line.ToStdString() + "|";
    return lines;
}

// Fails, or ends, after so many bytes.
class FailingStream : public YStream {
public:
    explicit FailingStream(int limit) : left_(limit) {}
    int Read(void* buffer, int count) override
    {
        // Up to the limit reads succeed, the last one perhaps short; the next one throws.
        if (left_ <= 0)
            throw YException("The disk is gone.");
        count = std::min(count, left_);
        std::fill_n(static_cast<char*>(buffer), count, 'x');
        left_ -= count;
        return count;
    }
    void Write(const void*, int) override
    {
        // Counted before the throw, so failed attempts are included.
        ++writes;
        throw YException("The disk is full.");
    }
    int writes = 0;

private:
    int left_;
};

} // namespace

TEST(TextEncoding, DecodesAndEncodes)
{
    // Names are matched without regard to case, and "UTF8" works without its hyphen. In iso-8859-1
    // the byte 0x80 stands for the euro sign, as in Windows-1252. The third row needs a surrogate
    // pair whose second half, 0xDE22, ends in the code of a quotation mark, so a look at the low
    // byte alone would be misled.
    const struct {
        const char* encoding;
        std::string bytes;
        std::u16string text;
    } cases[] = {
        {"utf-8", "\xE2\x82\xAC", u"\u20AC"},
        {"UTF8", "\xF0\x9F\x98\x80", u"\xD83D\xDE00"},
        {"utf-8", "\xF4\x8F\xB8\xA2", u"\xDBFF\xDE22"},
        {"Utf16", "a\0\xAC\x20"s, u"a\u20AC"},
        {"", "abc", u"abc"},
        {"iso-8859-1", "\x80\xE9", u"\u20AC\u00E9"},
        {"ISO-8859-5", "\xE9", u"\u0449"},
        {"koi8-r", "\xE9", u"\u0418"},
        {"cp850", "\x82", u"\u00E9"},
        {"hebrew", "\xAF", u"\u203E"},
    };
    for (const auto& [encoding, bytes, text] : cases) {
        EXPECT_EQ(YEncoding::GetCodec(encoding).Decode(bytes).ToStdU16String(), text) << encoding;
        EXPECT_EQ(Encoded(YString::InitFromUTF16(text), encoding), bytes) << encoding;
    }
    EXPECT_EQ(FailureOf([] { YEncoding::GetCodec("ascii"); }), "0 No codec found for encoding ascii.");
}

TEST(TextEncoding, LosesNothingAroundDamage)
{
    EXPECT_EQ(YString::InitFromUTF16(u"A\xD83D\"").ToStdString(), "A\"");
    // Only halves that form a pair survive: the first D800 and the last DC00 are dropped, the pair
    // between them becomes four bytes.
    EXPECT_EQ(Written(YString::InitFromUTF16(u"\xD800\xD83D\xDE00\xDC00z"), "utf-8"), "\xF0\x9F\x98\x80z");
    // A sequence broken by another byte gives one \x01, and the byte that broke it is read afresh:
    // C3 41 becomes 01 41. A stray continuation byte, a byte order mark and a sequence cut off by
    // the end leave nothing, and a zero ends the text. The codec and FromUTF8 have to agree on all
    // this.
    const struct {
        std::string bytes;
        std::u16string text;
    } cases[] = {
        {"\xC3\x41", u"\x01\x41"}, {"\xE2\x82\xE2\x82\xAC", u"\x01\u20AC"},
        {"\x80\x41", u"A"},        {"\xEF\xBB\xBF\x41", u"A"},
        {"A\xE2\x82", u"A"},       {"a\0b"s, u"a"},
    };
    for (const auto& [bytes, text] : cases) {
        EXPECT_EQ(YEncoding::GetCodec("utf-8").Decode(bytes).ToStdU16String(), text);
        EXPECT_EQ(YString::FromUTF8(bytes).ToStdU16String(), text);
    }
}

TEST(TextEncoding, LeavesOutWhatATableLacks)
{
    const YString text = YString::InitFromUTF16(u"a\u00E9b");
    EXPECT_EQ(Encoded(text, "koi8-r"), "ab");
    EXPECT_EQ(Encoded(text, ""), "aeb");
    EXPECT_EQ(Written(text, ""), "a\xE9"s + "b");
}

TEST(TextReader, SplitsLines)
{
    const std::string longLine(70, 'n');
    // Blocks of 1 and 3 bytes split CR LF and the two bytes of a UTF-16 unit between two reads. A
    // carriage return alone is dropped and ends no line.
    for (const int bufferSize : {1, 3, 1024}) {
        EXPECT_EQ(Lines("x\ry\nz", "utf-8", bufferSize), "xy|z|");
        EXPECT_EQ(Lines("a\r\n\n" + longLine, "", bufferSize), "a||" + longLine + "|");
        EXPECT_EQ(Lines("\xFF\xFE"s + "a\0\n\0b\0c"s, "utf-16", bufferSize), "a|b|");
    }
    // The opposite byte order is refused, and so is a stream too short for the mark.
    EXPECT_EQ(FailureOf([] { Lines("\xFE\xFF", "utf-16", 10); }), "0 Invalid UTF8 header.");
    EXPECT_EQ(FailureOf([] { Lines("\xFF", "utf-16", 10); }), "256 Could not read required data from stream.");
}

TEST(TextReader, PassesFailuresOnButAsksNoStreamAfterItsEnd)
{
    YString line;
    // Two blocks of 50 use up the 100 bytes without a line end, so the third read throws.
    FailingStream failing(100);
    YTextReader blocks(failing, "utf-8", 50);
    EXPECT_EQ(FailureOf([&] { blocks.ReadLine(line); }), "0 The disk is gone.");

    // The second block brings only 20 bytes. The reader takes a short block for the end; another
    // read would throw and lose the line of 70.
    FailingStream ending(70);
    YTextReader reader(ending, "utf-8", 50);
    EXPECT_TRUE(reader.ReadLine(line));
    EXPECT_EQ(line.Length(), 70);
    EXPECT_FALSE(reader.ReadLine(line));
}

TEST(TextWriter, WritesItsRestOnceAndFailsOnlyWhereItIsSeen)
{
    YMemoryStream stream;
    {
        YTextWriter writer(stream, "utf-16");
        writer.WriteLine("ab");
    }
    // Close was not called here, so the destructor wrote the text.
    stream.Compact();
    EXPECT_EQ(stream.GetSharedBuffer().Bytes(), "\xFF\xFE"s + "a\0b\0\n\0"s);

    FailingStream full(0);
    EXPECT_EQ(FailureOf([&] {
                  YTextWriter writer(full, "utf-8");
                  writer.Write("text");
                  writer.Close();
              }),
              "0 The disk is full.");
    // Close made the one attempt. The destructor, which runs while the exception travels on, must
    // not try again.
    EXPECT_EQ(full.writes, 1);
    EXPECT_EQ(FailureOf([&] {
                  YTextWriter writer(full, "utf-8");
                  writer.Write("text");
                  throw YException("Something else.");
              }),
              "0 Something else.");
    // Here the writer is destroyed by a foreign exception, and the text is given up without an
    // attempt.
    EXPECT_EQ(full.writes, 1);
    {
        YTextWriter writer(full, "utf-8");
        writer.Write("text");
    }
    // At a normal end of the scope the destructor does try, but it keeps the failure to itself,
    // since an exception leaving a destructor would normally end the program.
    EXPECT_EQ(full.writes, 2);
}
