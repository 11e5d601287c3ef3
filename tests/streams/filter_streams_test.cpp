/*
 * Checks streams that wrap another stream and change the bytes on their way: compression,
 * hexadecimal digits, block buffering, and the MD5 digest, which only takes bytes in. Most tests
 * write through the filter into a memory stream, rewind it and read back through a second filter.
 * Positions and sizes are counted in plain bytes, not in those of the stream below. What is
 * buffered goes out only on an explicit ending call, Terminate for ZLIB and FlushBlock for blocks.
 */
#include "streams/buffering_stream.h"
#include "streams/hash_stream.h"
#include "streams/hex_stream.h"
#include "streams/memory_stream.h"
#include "streams/zlib_stream.h"
#include "tests/support/failure.h"

#include <cstring>
#include <gtest/gtest.h>

using Direction = YZLibStream::Direction;

namespace {

// Repeatable bytes that are not all alike. The size must not exceed 46341, or i * i would overflow
// an int.
std::string Pattern(int size)
{
    std::string bytes;
    for (int i = 0; i < size; ++i)
        bytes += static_cast<char>(i * i >> 3);
    return bytes;
}

// Leaves target rewound and ready for reading. Terminate must come before Close, which fails
// without it.
void Compress(const std::string& bytes, YMemoryStream& target, int quality = 100)
{
    YZLibStream deflated(target, Direction::Compress, quality);
    deflated.Write(bytes.data(), static_cast<int>(bytes.size()));
    EXPECT_EQ(deflated.GetPosition(), static_cast<int64_t>(bytes.size()));
    deflated.Terminate();
    deflated.Close();
    target.Compact();
    target.Seek(0, YStream::FromBeginning);
}

} // namespace

TEST(ZLibStream, ReturnsWhatWasCompressed)
{
    for (const int size : {0, 1, 4096, 8192, 10000, 12288}) {
        const std::string bytes = Pattern(size);
        // Qualities outside 0 to 100 are accepted too and must not harm the data.
        for (const int quality : {-5, 0, 50, 100, 150}) {
            YMemoryStream compressed;
            Compress(bytes, compressed, quality);
            YZLibStream inflated(compressed, Direction::Decompress);
            YMemoryStream result;
            inflated.CopyTo(result);
            EXPECT_EQ(inflated.GetPosition(), size);
            // Reading on at the end gives 0 and no failure.
            char more;
            EXPECT_EQ(inflated.Read(&more, 1), 0);
            result.Compact();
            EXPECT_EQ(result.GetSharedBuffer().Bytes(), bytes) << size << " bytes, quality " << quality;
        }
    }
}

TEST(ZLibStream, ReportsDamagedData)
{
    YMemoryStream compressed;
    Compress(Pattern(12288), compressed);
    const std::string whole(compressed.GetSharedBuffer().Bytes());
    const auto inflate = [](const std::string& bytes) {
        YMemoryStream source(YSharedBufferPtr(bytes.data(), static_cast<int64_t>(bytes.size())));
        YZLibStream inflated(source, Direction::Decompress);
        YMemoryStream result;
        return FailureOf([&] { inflated.CopyTo(result); });
    };
    EXPECT_EQ(inflate(whole), "nothing");
    // The checksum takes the last four bytes, so cutting five also loses the end of the compressed
    // data. Missing data are told from wrong data by the number, 0 instead of 256.
    EXPECT_EQ(inflate(whole.substr(0, whole.size() - 5)), "0 Source compressed stream has invalid content.");
    std::string wrongChecksum = whole;
    // The data are intact here and only the checksum differs, so it has to be compared.
    wrongChecksum.back() ^= 1;
    EXPECT_EQ(inflate(wrongChecksum), "256 Source compressed stream has invalid content.");
    EXPECT_EQ(inflate("<?xml version=\"1.0\"?>"), "256 Source compressed stream has invalid content.");
}

TEST(ZLibStream, ClosesOnlyWithAnEnd)
{
    YMemoryStream target;
    YZLibStream deflated(target, Direction::Compress);
    deflated.Write("a", 1);
    EXPECT_EQ(FailureOf([&] { deflated.Close(); }), "256 ZLIB stream has not been terminated.");
    // The refused Close leaves the stream usable, so it can still be ended properly.
    deflated.Terminate();
    deflated.Close();

    // A failure on the way out releases the compressor without a second one.
    EXPECT_EQ(FailureOf([&] {
                  // Destroyed while the exception is on its way; a second exception leaving the
                  // destructor would end the program.
                  YZLibStream other(target, Direction::Compress);
                  throw YException("disk full");
              }),
              "0 disk full");
}

TEST(HexStream, WritesAndReadsDigits)
{
    YMemoryStream digits;
    YHexaStream stream(digits);
    const std::string bytes = Pattern(300);
    stream.Write(bytes.data(), 300);
    EXPECT_EQ(digits.GetSize(), 600);
    EXPECT_EQ(stream.GetSize(), 300);
    // Each byte takes two digits, so position 5 is digit 10, and 295 of the 300 bytes remain to be
    // read.
    stream.Seek(5, YStream::FromBeginning);
    EXPECT_EQ(digits.GetPosition(), 10);
    std::string read(400, ' ');
    EXPECT_EQ(stream.Read(read.data(), 400), 295);
    EXPECT_EQ(read.substr(0, 295), bytes.substr(5));

    const auto readFrom = [](const char* text) {
        YMemoryStream source(YSharedBufferPtr(text, static_cast<int64_t>(std::strlen(text))));
        return YHexaStream(source).ReadAllAsHex(false);
    };
    // Small letters are accepted, capitals come back, and the odd last digit is dropped.
    EXPECT_EQ(readFrom("aB10C"), "AB10");
    EXPECT_EQ(FailureOf([&] { readFrom("0G"); }), "0 Invalid character to be converted to a number.");
    // Where char is signed, 0xE9 is negative, which must not upset the lookup of a digit.
    EXPECT_EQ(FailureOf([&] { readFrom("0\xE9"); }), "0 Invalid character to be converted to a number.");
}

TEST(MD5Stream, GivesThePublishedDigests)
{
    const struct {
        const char* text;
        const char* digest;
    } cases[] = {
        {"", "D41D8CD98F00B204E9800998ECF8427E"},
        {"abc", "900150983CD24FB0D6963F7D28E17F72"},
        {"abcdefghijklmnopqrstuvwxyz", "C3FCD3D76192E4007DFB496CCA67E13B"},
        {"12345678901234567890123456789012345678901234567890123456789012345678901234567890",
         "57EDF4A22BE3C955AC49DA2E2107B67A"},
        // 56 bytes: the length needs a block of its own.
        {"aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa", "3B0C8AC703F828B04C6C197006D17218"},
    };
    // One object serves the whole table, so Reset must clear what the previous text left.
    YMD5Stream whole;
    for (const auto& [text, digest] : cases) {
        const int length = static_cast<int>(std::strlen(text));
        whole.Reset();
        whole.Write(text, length);
        whole.Finish();
        EXPECT_EQ(whole.GetDigestHex(), digest) << text;

        YMD5Stream pieces;
        // Single bytes must give the same digest as one write, also where the 80-byte text crosses
        // the 64-byte block.
        for (int i = 0; i < length; ++i)
            pieces.Write(text + i, 1);
        pieces.Finish();
        EXPECT_EQ(pieces.GetDigestHex(), digest) << text;
    }
}

namespace {

// Doubles every byte.
class DoublingStream : public YBufferingStream {
public:
    // Eight plain bytes become 16. The two methods below are fixed to eight, so the only other
    // size used is 0, which never reaches them.
    explicit DoublingStream(YStream& wrapped, int plainSize = 8)
        : YBufferingStream(wrapped, plainSize, 2 * plainSize, std::make_unique<BlockModificationProcessor>())
    {
    }

protected:
    // Writes each byte to two neighbouring places, so "ab" becomes "aabb"; decoding takes the
    // first of each pair.
    void EncodeBlock(const uint8_t* plain, uint8_t* processed) override
    {
        for (int i = 0; i < 8; ++i)
            processed[2 * i] = processed[2 * i + 1] = plain[i];
    }
    void DecodeBlock(const uint8_t* processed, uint8_t* plain) override
    {
        for (int i = 0; i < 8; ++i)
            plain[i] = processed[2 * i];
    }
};

} // namespace

TEST(BufferingStream, TransformsWholeBlocks)
{
    YMemoryStream target;
    DoublingStream writer(target);
    // Five bytes do not fill a block, so nothing goes out. Ten fill one, giving 16 bytes, and the
    // last two wait until FlushBlock pads them with six zeros.
    writer.Write("abcde", 5);
    EXPECT_EQ(target.GetSize(), 0);
    writer.Write("fghij", 5);
    EXPECT_EQ(target.GetSize(), 16);
    writer.FlushBlock();
    EXPECT_EQ(target.GetSize(), 32);

    target.Seek(0, YStream::FromBeginning);
    DoublingStream reader(target);
    char bytes[20];
    EXPECT_EQ(reader.Read(bytes, 3), 3);
    // Sixteen plain bytes were stored, padding included, so 13 are left after the first three.
    EXPECT_EQ(reader.Read(bytes + 3, 17), 13);
    EXPECT_EQ(std::string(bytes, 16), std::string("abcdefghij\0\0\0\0\0\0", 16));

    // A block size of zero is noticed by the first write, not by the constructor.
    DoublingStream unusable(target, 0);
    EXPECT_EQ(FailureOf([&] { unusable.Write("a", 1); }), "258 Buffering stream has not been initialized.");
}
