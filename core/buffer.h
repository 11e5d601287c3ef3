#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

// Bytes with a count of their holders: encoded text, memory streams, host state. Copies share the bytes.
class YSharedBufferPtr {
public:
    YSharedBufferPtr();
    // A new block of its own, filled with zeros.
    explicit YSharedBufferPtr(int64_t size);
    YSharedBufferPtr(const void* data, int64_t size);
    // Points at bytes that somebody else keeps; they are copied before a write.
    static YSharedBufferPtr Borrow(const void* data, int64_t size);
    YSharedBufferPtr(const YSharedBufferPtr& other) noexcept;
    YSharedBufferPtr(YSharedBufferPtr&& other) noexcept;
    YSharedBufferPtr& operator=(const YSharedBufferPtr& other) noexcept;
    YSharedBufferPtr& operator=(YSharedBufferPtr&& other) noexcept;
    ~YSharedBufferPtr();

    const uint8_t* Data() const;
    int Size() const;
    std::string_view Bytes() const { return {reinterpret_cast<const char*>(Data()), static_cast<size_t>(Size())}; }
    // The bytes for writing, after this holder has a block of its own.
    uint8_t* MakeUnique();
    // Keeps what fits; new bytes are zeros.
    void Resize(int64_t size);

private:
    struct Record;
    // Whether nobody else reads or keeps the bytes.
    bool IsOwn() const;

    Record* record_ = nullptr;
};
