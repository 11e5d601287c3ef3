#include "core/buffer.h"

#include "core/exception.h"

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <cstring>
#include <new>
#include <utility>

struct YSharedBufferPtr::Record {
    std::atomic<int32_t> references = 1;
    uint8_t* data = nullptr;
    int size = 0;
    bool borrowed = false;
};

namespace {

uint8_t* Allocate(int64_t size)
{
    if (size > 2147483647)
        ThrowOutOfMemory();
    void* data = std::calloc(static_cast<size_t>(std::max<int64_t>(size, 1)), 1);
    if (!data)
        ThrowOutOfMemory();
    return static_cast<uint8_t*>(data);
}

} // namespace

YSharedBufferPtr::YSharedBufferPtr() = default;

YSharedBufferPtr::YSharedBufferPtr(int64_t size)
{
    uint8_t* data = Allocate(size);
    record_ = new (std::nothrow) Record;
    if (!record_) {
        std::free(data);
        ThrowOutOfMemory();
    }
    record_->data = data;
    record_->size = static_cast<int>(std::max<int64_t>(size, 0));
}

YSharedBufferPtr::YSharedBufferPtr(const void* data, int64_t size) : YSharedBufferPtr(size)
{
    if (size > 0)
        std::memcpy(record_->data, data, static_cast<size_t>(size));
}

YSharedBufferPtr YSharedBufferPtr::Borrow(const void* data, int64_t size)
{
    if (size > 2147483647)
        ThrowOutOfMemory();
    YSharedBufferPtr result;
    result.record_ = new (std::nothrow) Record;
    if (!result.record_)
        ThrowOutOfMemory();
    result.record_->data = static_cast<uint8_t*>(const_cast<void*>(data));
    result.record_->size = static_cast<int>(std::max<int64_t>(size, 0));
    result.record_->borrowed = true;
    return result;
}

YSharedBufferPtr::YSharedBufferPtr(const YSharedBufferPtr& other) noexcept : record_(other.record_)
{
    if (record_)
        record_->references.fetch_add(1, std::memory_order_relaxed);
}

YSharedBufferPtr::YSharedBufferPtr(YSharedBufferPtr&& other) noexcept : record_(std::exchange(other.record_, nullptr))
{
}

YSharedBufferPtr& YSharedBufferPtr::operator=(const YSharedBufferPtr& other) noexcept
{
    YSharedBufferPtr copy(other);
    std::swap(record_, copy.record_);
    return *this;
}

YSharedBufferPtr& YSharedBufferPtr::operator=(YSharedBufferPtr&& other) noexcept
{
    YSharedBufferPtr taken(std::move(other));
    std::swap(record_, taken.record_);
    return *this;
}

YSharedBufferPtr::~YSharedBufferPtr()
{
    if (!record_ || record_->references.fetch_sub(1, std::memory_order_acq_rel) != 1)
        return;
    if (!record_->borrowed)
        std::free(record_->data);
    delete record_;
}

const uint8_t* YSharedBufferPtr::Data() const
{
    return record_ ? record_->data : nullptr;
}

int YSharedBufferPtr::Size() const
{
    return record_ ? record_->size : 0;
}

bool YSharedBufferPtr::IsOwn() const
{
    return record_ && !record_->borrowed && record_->references.load(std::memory_order_acquire) == 1;
}

uint8_t* YSharedBufferPtr::MakeUnique()
{
    // The copy comes first: the other holder may free the bytes as soon as this share is given up.
    if (!IsOwn())
        *this = YSharedBufferPtr(Data(), Size());
    return record_->data;
}

void YSharedBufferPtr::Resize(int64_t size)
{
    size = std::max<int64_t>(size, 0);
    if (size == Size())
        return;
    if (!IsOwn()) {
        YSharedBufferPtr resized(size);
        if (const int64_t kept = std::min<int64_t>(size, Size()))
            std::memcpy(resized.record_->data, Data(), static_cast<size_t>(kept));
        *this = std::move(resized);
        return;
    }
    if (size > 2147483647)
        ThrowOutOfMemory();
    void* data = std::realloc(record_->data, static_cast<size_t>(std::max<int64_t>(size, 1)));
    if (!data)
        ThrowOutOfMemory();
    record_->data = static_cast<uint8_t*>(data);
    if (size > record_->size)
        std::memset(record_->data + record_->size, 0, static_cast<size_t>(size - record_->size));
    record_->size = static_cast<int>(size);
}
