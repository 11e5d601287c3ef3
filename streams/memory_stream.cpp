/*
 * Keeps a stream's bytes either in a block that can be shared or in external memory lent by the
 * caller. Data and Capacity hide which of the two is in use, and the position stays within the
 * size and the size within the capacity. Growing, compacting or sharing moves the stream from
 * external memory to a block of its own.
 */
#include "streams/memory_stream.h"

#include <algorithm>
#include <cstring>

namespace {

// Sizes and positions are kept as int, and this is the largest one.
constexpr int64_t MaximumSize = 2147483647;

} // namespace

void YMemoryStream::Write(const void* data, int count)
{
    if (count <= 0)
        return;
    const int64_t end = int64_t{position_} + count;
    if (end > MaximumSize)
        ThrowOutOfMemory();

    // The source may lie in this very block, which the next steps can move.
    const auto* source = static_cast<const uint8_t*>(data);
    const uint8_t* bytes = Data();
    const bool isOwn = bytes && source >= bytes && source < bytes + Capacity();
    const std::ptrdiff_t offset = isOwn ? source - bytes : 0;

    if (end > Capacity())
        Reserve(end);
    // The address is taken only now, since Reserve may have replaced the external memory by a
    // block. MakeUnique keeps the write out of the hands of others who share the block.
    uint8_t* target = external_ ? external_ : block_.MakeUnique();
    std::memmove(target + position_, isOwn ? target + offset : source, static_cast<size_t>(count));
    position_ = static_cast<int>(end);
    size_ = std::max(size_, position_);
}

int YMemoryStream::Read(void* buffer, int count)
{
    count = std::min(count, size_ - position_);
    if (count <= 0)
        return 0;
    std::memcpy(buffer, GetCurrentData(), static_cast<size_t>(count));
    position_ += count;
    return count;
}

// Answers 0 for a line, 1 when the buffer is full and 2 at the end. Each "\r" is dropped.
int YMemoryStream::ReadLine(char* buffer, int size)
{
    if (size <= 1)
        return YStream::ReadLine(buffer, size);
    if (position_ >= size_) {
        buffer[0] = 0;
        return 2;
    }
    int length = 0;
    int result = 0;
    while (position_ < size_) {
        const char byte = static_cast<char>(Data()[position_++]);
        if (byte == '\n')
            break;
        if (byte == '\r')
            continue;
        buffer[length++] = byte;
        // One byte is kept for the final zero. With a size of 4, "abc\n" gives "abc" and 1, and
        // the next call gives an empty line and 0.
        if (length == size - 1) {
            result = 1;
            break;
        }
    }
    buffer[length] = 0;
    return result;
}

void YMemoryStream::Seek(int64_t offset, int origin)
{
    int64_t start = 0;
    switch (origin) {
    case FromBeginning:
        break;
    case FromCurrent:
        start = position_;
        break;
    case FromEnd:
        start = size_;
        break;
    default:
        throw YException("Invalid seek origin.", YException::BadArgument);
    }
    // The offset is limited before it is added, so the sum can't overflow. At position 4 of 10, an
    // offset of 20 from there becomes 6 and leads to the end.
    position_ = static_cast<int>(start + std::clamp<int64_t>(offset, -start, size_ - start));
}

void YMemoryStream::Clear()
{
    AttachSharedBuffer(YSharedBufferPtr());
}

void YMemoryStream::Reserve(int64_t capacity)
{
    if (capacity == Capacity())
        return;
    if (capacity > MaximumSize)
        ThrowOutOfMemory();
    // Doubling keeps many small writes from resizing each time: from 100, a request for 250 gives
    // 400. An empty stream gets just what is asked for.
    int64_t grown = Capacity() ? Capacity() : capacity;
    while (grown < capacity)
        grown = std::min(grown * 2, MaximumSize);
    OwnBytes();
    block_.Resize(grown);
    // A request below the size cuts off the bytes behind it, though the block keeps its capacity.
    size_ = static_cast<int>(std::clamp<int64_t>(capacity, 0, size_));
    position_ = std::min(position_, size_);
}

void YMemoryStream::Compact()
{
    if (size_ == 0) {
        Clear();
    } else if (size_ != Capacity()) {
        OwnBytes();
        block_.Resize(size_);
    }
}

void YMemoryStream::SetExternalBuffer(void* data, int size)
{
    block_ = YSharedBufferPtr();
    external_ = static_cast<uint8_t*>(data);
    externalSize_ = size_ = size;
    position_ = 0;
}

void YMemoryStream::AttachSharedBuffer(const YSharedBufferPtr& buffer)
{
    block_ = buffer;
    external_ = nullptr;
    externalSize_ = 0;
    size_ = block_.Size();
    position_ = 0;
}

// After this call, writes no longer reach external memory that was set before.
YSharedBufferPtr YMemoryStream::GetSharedBuffer()
{
    OwnBytes();
    return block_;
}

void YMemoryStream::OwnBytes()
{
    if (!external_)
        return;
    block_ = YSharedBufferPtr(external_, externalSize_);
    external_ = nullptr;
    externalSize_ = 0;
}
