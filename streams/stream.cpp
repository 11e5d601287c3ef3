/*
 * Gives a stream its default behaviour. The basic operations throw NotImplemented until a derived
 * stream overrides them, while lines, padding, copying and forward seeking are built from Read and
 * Write. These helpers take a Read that returns fewer bytes than asked as the end of the data, so
 * an override has to go on reading until the count is reached or nothing is left.
 */
#include "streams/stream.h"

#include "core/buffer.h"
#include "core/characters.h"
#include "core/format.h"

#include <algorithm>
#include <string>

namespace {

[[noreturn]] void ThrowNotImplemented(const char* operation)
{
    throw YException(Format(Translate("Service \"{0}\" is not implemented."), operation), YException::NotImplemented);
}

} // namespace

void ThrowInvalidFileContents(const YString& message)
{
    throw YException(Translate("Invalid file contents. ") + Translate(message), YException::InvalidData);
}

YStream& YStream::GetSubstream()
{
    ThrowNotImplemented("return substream");
}

void YStream::Write(const void*, int)
{
    ThrowNotImplemented("write to stream");
}

// Writes blocks of at most 1024 zeros: 2500 bytes go out as 1024, 1024 and 452. A count of zero or
// less writes nothing.
void YStream::WritePadding(int count)
{
    static constexpr char zeros[1024] = {};
    while (count > 0) {
        const int piece = std::min<int>(count, sizeof zeros);
        Write(zeros, piece);
        count -= piece;
    }
}

int YStream::Read(void*, int)
{
    ThrowNotImplemented("read from stream");
}

int YStream::ReadLine(char* buffer, int size)
{
    if (size <= 1) {
        if (size == 1)
            buffer[0] = 0;
        return 1;
    }
    // Stays 2 until a character is stored, so data that end without a line feed still count as a
    // last line.
    int result = 2;
    int length = 0;
    while (length < size - 1) {
        char byte;
        if (Read(&byte, 1) < 1) {
            buffer[length] = 0;
            return result;
        }
        // A zero byte ends a line just as a line feed does. An empty line answers 0 too, which
        // sets it apart from the end of the data.
        if (byte == 0 || byte == '\n') {
            buffer[length] = 0;
            return 0;
        }
        // Carriage returns are dropped wherever they stand, not only in front of a line feed.
        if (byte == '\r')
            continue;
        buffer[length++] = byte;
        result = 0;
    }
    buffer[length] = 0;
    return 1;
}

void YStream::WriteString(const YString& text)
{
    const YSharedBufferPtr bytes = text.ToUTF8(false);
    Write(bytes.Data(), bytes.Size());
}

void YStream::WriteLine(const YString& text)
{
    WriteString(text);
    Write("\n", 1);
}

// For streams that can only be read on.
void YStream::Seek(int64_t offset, int origin)
{
    // Turned into a distance from the current position, which is then read and thrown away. From
    // position 100, an offset of 250 from the beginning leaves 150 bytes to skip. Any origin but
    // FromCurrent needs GetPosition, and FromEnd needs GetSize as well.
    int64_t distance = offset;
    switch (origin) {
    case FromBeginning:
        distance -= GetPosition();
        break;
    case FromCurrent:
        break;
    case FromEnd:
        distance += GetSize() - GetPosition();
        break;
    default:
        throw YException("Invalid seek origin.", YException::BadArgument);
    }
    if (distance < 0)
        ThrowNotImplemented("backward seek in a stream");
    char skipped[1024];
    while (distance > 0) {
        const int piece = static_cast<int>(std::min<int64_t>(distance, sizeof skipped));
        // Seeking past the end stops there without an error.
        if (Read(skipped, piece) < piece)
            return;
        distance -= piece;
    }
}

int64_t YStream::GetPosition()
{
    ThrowNotImplemented("get stream position");
}

void YStream::Flush()
{
    ThrowNotImplemented("flush stream");
}

bool YStream::IsEndOfStream()
{
    ThrowNotImplemented("end of stream test");
}

void YStream::Truncate()
{
    ThrowNotImplemented("truncate stream");
}

int64_t YStream::GetSize()
{
    ThrowNotImplemented("stream size detection");
}

// Copies from the current position on. A block that isn't full ends the loop; 8192 bytes take a
// third read, which finds nothing.
void YStream::CopyTo(YStream& target)
{
    char block[4096];
    int count;
    do {
        count = Read(block, sizeof block);
        if (count > 0)
            target.Write(block, count);
    } while (count == sizeof block);
}

void YStream::ReadExact(void* buffer, int count)
{
    if (Read(buffer, count) != count)
        throw YException(Translate("Could not read required data from stream."), YException::InvalidData);
}

bool YStream::TryReadLineString(YString& line)
{
    line.Clear();
    char piece[256];
    int result;
    do {
        result = ReadLine(piece, sizeof piece);
        line.AppendCString(piece);
    } while (result == 1);
    // A last line of exactly 255 characters fills the piece and answers 1; the next call then
    // finds the end and answers 2. The text gathered so far makes it a line all the same.
    return result != 2 || !line.IsEmpty();
}

YString YStream::ReadLineString()
{
    YString line;
    if (!TryReadLineString(line))
        throw YException(Translate("Could not load a line from stream."), YException::InvalidData);
    return line;
}

YString YStream::ReadAllAsString(bool rewind)
{
    if (rewind)
        Seek(0, FromBeginning);
    // Collected as bytes and converted once at the end, so that no character is split between two
    // blocks.
    std::string bytes;
    char block[256];
    for (int count; (count = Read(block, sizeof block)) > 0;)
        bytes.append(block, static_cast<size_t>(count));
    std::replace(bytes.begin(), bytes.end(), '\0', '\n');
    YString text = YString::InitFromBytes(bytes);
    text.RemoveControlCharacters();
    return text;
}

YString YStream::ReadAllAsHex(bool rewind)
{
    if (rewind)
        Seek(0, FromBeginning);
    std::string digits;
    unsigned char block[128];
    for (int count; (count = Read(block, sizeof block)) > 0;) {
        // The upper half of a byte comes first: 0x2A gives the digit for 2, then the one for 10.
        for (int i = 0; i < count; ++i) {
            digits += HexDigit(block[i] >> 4);
            digits += HexDigit(block[i] & 15);
        }
    }
    return YString::InitFromBytes(digits);
}
