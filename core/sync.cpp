#include "core/sync.h"

#include "core/exception.h"
#include "core/format.h"
#include "platform/threads.h"

#include <chrono>

namespace {

constexpr uint32_t ModeBits = 0x0FFFFFFF;

// What a thread holds of a readers-writer lock, as its slot keeps it.
struct Depths {
    uint32_t shared;
    uint32_t exclusive;
};

Depths DepthsIn(const platform::ThreadSlot& slot)
{
    const uint64_t value = slot.Get();
    return {static_cast<uint32_t>(value), static_cast<uint32_t>(value >> 32)};
}

void Store(platform::ThreadSlot& slot, Depths depths)
{
    slot.Set(static_cast<uint64_t>(depths.exclusive) << 32 | depths.shared);
}

} // namespace

int YLock::Enter(int wait)
{
    if (wait == 0)
        return lock_.TryEnter() ? 0 : 1;
    lock_.Enter();
    return 0;
}

void YLock::Leave()
{
    lock_.Leave();
}

int YMutex::Enter(int wait)
{
    return mutex_.Enter(wait) ? 0 : 1;
}

void YMutex::Leave()
{
    mutex_.Leave();
}

int YSemaphore::Enter(int wait)
{
    return semaphore_.Wait(wait) ? 0 : 1;
}

void YSemaphore::Leave()
{
    semaphore_.Post();
}

YLockGuard::YLockGuard(YSynchronizer* lock, int wait) : lock_(lock)
{
    if (lock && lock->Enter(wait) != 0)
        throw YException("Could not acquire mutex.");
    held_ = lock;
}

YLockGuard::~YLockGuard()
{
    Release();
}

void YLockGuard::Release()
{
    if (held_)
        lock_->Leave();
    held_ = false;
}

void YLockGuard::Take()
{
    if (lock_ && !held_)
        held_ = lock_->Enter(-1) == 0;
}

int YSynchronizationObject::Acquire(uint32_t modeValue, int timeout)
{
    using Clock = std::chrono::steady_clock;
    const uint32_t mode = modeValue & ModeBits;
    const auto end = Clock::now() + std::chrono::milliseconds(timeout);

    YLockGuard guard(inner_);
    Request(mode);
    for (int tries = 0; !CanAcquire(mode); ++tries) {
        if (timeout >= 0 && Clock::now() >= end) {
            EndRequest(false, mode);
            return 1;
        }
        guard.Release();
        platform::PauseBetweenTries(tries);
        guard.Take();
    }
    Take(mode);
    EndRequest(true, mode);
    return 0;
}

void YSynchronizationObject::Release(uint32_t modeValue)
{
    YLockGuard guard(inner_);
    const bool free = ReleaseMode(modeValue & ModeBits);
    guard.Release();
    if (free && !(modeValue & NoYield))
        platform::PauseBetweenTries(0);
}

void YERWLock::Request(uint32_t mode)
{
    if (mode != Exclusive)
        return;
    ++exclusiveRequests_;
    sharedHeldByRequesters_ += DepthsIn(depths_).shared;
}

bool YERWLock::CanAcquire(uint32_t mode)
{
    const Depths own = DepthsIn(depths_);
    if (own.exclusive > 0)
        return true;
    if (mode == Exclusive)
        return exclusiveHolds_ == 0 && sharedHolds_ == sharedHeldByRequesters_;
    return own.shared > 0 || (exclusiveHolds_ == 0 && exclusiveRequests_ == 0);
}

void YERWLock::Take(uint32_t mode)
{
    Depths own = DepthsIn(depths_);
    if (mode == Exclusive) {
        ++exclusiveHolds_;
        ++own.exclusive;
    } else {
        ++sharedHolds_;
        ++own.shared;
    }
    Store(depths_, own);
}

void YERWLock::EndRequest(bool, uint32_t mode)
{
    if (mode != Exclusive)
        return;
    --exclusiveRequests_;
    sharedHeldByRequesters_ -= DepthsIn(depths_).shared;
}

bool YERWLock::ReleaseMode(uint32_t mode)
{
    Depths own = DepthsIn(depths_);
    if (mode == Exclusive) {
        --exclusiveHolds_;
        --own.exclusive;
    } else {
        --sharedHolds_;
        --own.shared;
    }
    Store(depths_, own);
    return sharedHolds_ == 0 && exclusiveHolds_ == 0;
}

YSyncGuard::YSyncGuard(YSynchronizationObject* object, uint32_t mode, int timeout) : object_(object), mode_(mode)
{
    if (object && object->Acquire(mode, timeout) != 0)
        throw YException("Could not acquire emulated synchronization object.");
}

YSyncGuard::~YSyncGuard()
{
    if (object_)
        object_->Release(mode_);
}
