#pragma once

#include "core/buffer.h"
#include "streams/stream.h"

// Bytes in memory that grow as they are written. Its block can be handed to others without a copy; whoever writes then
// gets one of his own.
class YMemoryStream : public YStream {
public:
    YMemoryStream() = default;
    explicit YMemoryStream(const YSharedBufferPtr& buffer) { AttachSharedBuffer(buffer); }

    void Write(const void* data, int count) override;
    int Read(void* buffer, int count) override;
    int ReadLine(char* buffer, int size) override;
    void Seek(int64_t offset, int origin) override;
    int64_t GetPosition() override { return position_; }
    void Flush() override {}
    bool IsEndOfStream() override { return position_ >= size_; }
    int64_t GetSize() override { return size_; }

    // Valid until the next change.
    const uint8_t* GetCurrentData() const { return Data() + position_; }
    void Clear();
    void Reserve(int64_t capacity);
    void Compact();

    // Writes within the size land in this memory, which must outlive the stream's use of it. To read constant bytes,
    // attach YSharedBufferPtr::Borrow.
    void SetExternalBuffer(void* data, int size);
    void AttachSharedBuffer(const YSharedBufferPtr& buffer);
    // Its size is the capacity: Compact first when it goes on to others.
    YSharedBufferPtr GetSharedBuffer();

private:
    const uint8_t* Data() const { return external_ ? external_ : block_.Data(); }
    int Capacity() const { return external_ ? externalSize_ : block_.Size(); }
    void OwnBytes();

    YSharedBufferPtr block_;
    uint8_t* external_ = nullptr;
    int externalSize_ = 0;
    int size_ = 0;
    int position_ = 0;
};
