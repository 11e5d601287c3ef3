/*
 * Pins down what the stream base class does by default and how the memory stream treats its block
 * and its position. The first tests use a small class that overrides only Read and GetPosition, so
 * reading lines, seeking and exact reads come from the base. The tests of the memory stream look
 * at the shared buffer itself, to see when it grows, when it is copied and when a write stays out
 * of bytes that somebody else holds.
 */
#include "streams/memory_stream.h"
#include "tests/support/failure.h"

#include <algorithm>
#include <cstring>
#include <gtest/gtest.h>

namespace {

// Has nothing but reading and a position, so everything else is the default.
class ForwardStream : public YStream {
public:
    explicit ForwardStream(std::string bytes) : bytes_(std::move(bytes)) {}
    int Read(void* buffer, int count) override
    {
        // Clipping to what is left makes a read at the end return 0 and not fail; the callers in
        // the base class have to notice the end by that.
        count = std::min(count, static_cast<int>(bytes_.size() - position_));
        std::memcpy(buffer, bytes_.data() + position_, static_cast<size_t>(count));
        position_ += static_cast<size_t>(count);
        return count;
    }
    int64_t GetPosition() override { return static_cast<int64_t>(position_); }

private:
    std::string bytes_;
    size_t position_ = 0;
};

} // namespace

TEST(Stream, ReadsLinesInPieces)
{
    ForwardStream stream("ab\r\ncdef\ng\r");
    char buffer[4];
    // The buffer holds three characters and the closing zero. The result is 0 when the line is
    // complete, 1 when the buffer was full before its end was seen, and 2 when nothing is left:
    // "cdef" comes as "cde" with 1 and then "f" with 0. The last line needs no line feed, and its
    // carriage return is dropped.
    const struct {
        int result;
        const char* text;
    } pieces[] = {{0, "ab"}, {1, "cde"}, {0, "f"}, {0, "g"}, {2, ""}};
    for (const auto& [result, text] : pieces) {
        EXPECT_EQ(stream.ReadLine(buffer, sizeof buffer), result) << text;
        EXPECT_STREQ(buffer, text);
    }
    // ReadLineString has no result for the end, so it throws there.
    EXPECT_EQ(FailureOf([&] { stream.ReadLineString(); }), "256 Could not load a line from stream.");

    const std::string longLine(600, 'x');
    ForwardStream other(longLine + "\n");
    EXPECT_EQ(other.ReadLineString().ToStdString(), longLine);
}

TEST(Stream, SeeksForwardByReading)
{
    ForwardStream stream(std::string(3000, 'a') + "b");
    // Skipping 3000 bytes leads to the "b" and reading it to position 3001. Seeking 100 further
    // finds no more bytes and stays at 3001 without failing, so only the next exact read reports
    // the end.
    stream.Seek(3000, YStream::FromBeginning);
    char byte;
    stream.ReadExact(&byte, 1);
    EXPECT_EQ(byte, 'b');
    stream.Seek(100, YStream::FromCurrent);
    EXPECT_EQ(stream.GetPosition(), 3001);
    EXPECT_EQ(FailureOf([&] { stream.Seek(-1, YStream::FromCurrent); }),
              "1 Service \"backward seek in a stream\" is not implemented.");
    EXPECT_EQ(FailureOf([&] { stream.Seek(0, YStream::FromEnd); }),
              "1 Service \"stream size detection\" is not implemented.");
    EXPECT_EQ(FailureOf([&] { stream.Seek(0, 3); }), "2 Invalid seek origin.");
    EXPECT_EQ(FailureOf([&] { stream.ReadExact(&byte, 1); }), "256 Could not read required data from stream.");
}

TEST(Stream, ReadsAndWritesText)
{
    // As text, a zero byte turns into a line feed and CR LF into a single one; as digits, bytes
    // stay as they are.
    EXPECT_EQ(ForwardStream(std::string("a\0b\r\n", 5)).ReadAllAsString(false), "a\nb\n");
    EXPECT_EQ(ForwardStream(std::string("\0\xAB", 2)).ReadAllAsHex(false), "00AB");

    YMemoryStream stream;
    stream.WriteLine(YString::FromUTF8("é"));
    stream.WritePadding(2500);
    // The letter takes two bytes in UTF-8 and the line feed one, and 3 + 2500 = 2503.
    EXPECT_EQ(stream.GetSize(), 2503);
    EXPECT_EQ(stream.ReadAllAsHex(true).Mid(0, 8), "C3A90A00");
}

TEST(MemoryStream, GrowsByDoubling)
{
    YMemoryStream stream;
    stream.Write("0123456789", 10);
    EXPECT_EQ(stream.GetSharedBuffer().Size(), 10);
    // The eleventh byte does not fit into the block of 10, which doubles to 20. Size() tells the
    // size of the block and not the bytes written, until Compact cuts it to 11.
    stream.Write("a", 1);
    EXPECT_EQ(stream.GetSharedBuffer().Size(), 20);
    stream.Compact();
    EXPECT_EQ(stream.GetSharedBuffer().Bytes(), "0123456789a");

    stream.Seek(2, YStream::FromBeginning);
    stream.Write("xy", 2);
    stream.Write("z", 0);
    EXPECT_EQ(stream.GetSharedBuffer().Bytes(), "01xy456789a");
}

TEST(MemoryStream, ClampsSeeks)
{
    YMemoryStream stream;
    stream.WritePadding(30);
    // Each case starts where the one before ended, so the order matters: -10 from position 4 is
    // clamped to 0. An offset of 1 << 32 would become 0 if it were narrowed to 32 bits; 30 shows
    // that it is clamped first.
    const struct {
        int64_t offset;
        int origin;
        int64_t position;
    } cases[] = {{4, 0, 4}, {-10, 1, 0}, {100, 0, 30}, {5, 2, 30}, {int64_t{1} << 32, 0, 30}, {-5, 2, 25}};
    for (const auto& [offset, origin, position] : cases) {
        stream.Seek(offset, origin);
        EXPECT_EQ(stream.GetPosition(), position) << offset << " from " << origin;
    }
}

TEST(MemoryStream, SharesItsBytesUntilSomebodyWrites)
{
    YMemoryStream first;
    first.Write("abcd", 4);
    YMemoryStream second(first.GetSharedBuffer());
    first.Seek(0, YStream::FromBeginning);
    // The block has a second holder, so this write must go to a copy. Afterwards first stands at
    // 2, and the argument true makes ReadAllAsString start from the beginning.
    first.Write("XY", 2);
    EXPECT_EQ(second.ReadAllAsString(true), "abcd");
    EXPECT_EQ(first.ReadAllAsString(true), "XYcd");

    // The source lies in the block that grows, and the block is shared.
    second.Seek(0, YStream::FromBeginning);
    const YSharedBufferPtr shared = second.GetSharedBuffer();
    // Points at "abcd" in the old block. The write needs room for 8 bytes, so it must copy from
    // the old block into a new one and leave the shared one unchanged.
    const uint8_t* source = second.GetCurrentData();
    second.Seek(0, YStream::FromEnd);
    second.Write(source, 4);
    EXPECT_EQ(second.ReadAllAsString(true), "abcdabcd");
    EXPECT_EQ(shared.Bytes(), "abcd");
}

TEST(MemoryStream, WritesIntoMemoryOfOthersOnlyWhileItFits)
{
    char memory[9] = "........";
    YMemoryStream stream;
    // Only 8 of the 9 bytes are lent, so the closing zero stays and the array can be compared as a
    // string.
    stream.SetExternalBuffer(memory, 8);
    stream.Write("abcd", 4);
    EXPECT_STREQ(memory, "abcd....");
    // 4 + 5 = 9 bytes no longer fit into 8. The stream moves to a block of its own and takes
    // "abcd" along, and nothing of this write reaches the array.
    stream.Write("efghi", 5);
    EXPECT_STREQ(memory, "abcd....");
    EXPECT_EQ(stream.ReadAllAsString(true), "abcdefghi");
}

TEST(MemoryStream, RefusesMoreThanItCanCount)
{
    YMemoryStream stream;
    stream.Write("abc", 3);
    // 3 + 2147483647 exceeds an int. The refusal has to come before any copying, since the source
    // is only two bytes long.
    EXPECT_EQ(FailureOf([&] { stream.Write("x", 2147483647); }), "0 Out of memory.");
    EXPECT_EQ(stream.ReadAllAsString(true), "abc");
}

TEST(MemoryStream, ReadsLines)
{
    YMemoryStream stream;
    stream.Write("a\0b\r\ncd", 7);
    stream.Seek(0, YStream::FromBeginning);
    char line[8];
    // A zero byte inside the line is kept, so the comparison takes four bytes with an explicit
    // length.
    EXPECT_EQ(stream.ReadLine(line, sizeof line), 0);
    EXPECT_EQ(std::string(line, 4), std::string("a\0b\0", 4));
    // With room for the closing zero alone nothing is consumed, and "cd" is still there for the
    // next call. That call gives 1 because the buffer is full before the end is noticed; the one
    // after it gives 2.
    EXPECT_EQ(stream.ReadLine(line, 1), 1);
    EXPECT_EQ(stream.ReadLine(line, 3), 1);
    EXPECT_STREQ(line, "cd");
    EXPECT_EQ(stream.ReadLine(line, 3), 2);
}
