/*
 * Gives the platform's locks one common Enter and Leave, and adds a lock with modes that waits by
 * trying again. The base class fixes the order of the hooks: Request, then CanAcquire until it
 * agrees or the time is over, Take on success, and EndRequest in either case. The hooks run while
 * inner_ is held, so their counters need no lock of their own. Between tries inner_ is open, or no
 * holder could release.
 */
#include "core/sync.h"

#include "core/exception.h"
#include "core/format.h"
#include "platform/threads.h"

#include <algorithm>
#include <chrono>

namespace {

// Cuts off flags such as NoYield, which is bit 30, so the hooks can compare the mode directly:
// 0x40000001 becomes 1, Exclusive.
constexpr uint32_t ModeBits = 0x0FFFFFFF;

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
    const uint32_t mode = modeValue & ModeBits;
    YLockGuard guard(inner_);
    Request(mode);
    const bool acquired = CanAcquire(mode) || WaitFor(mode, timeout, guard);
    if (acquired)
        Take(mode);
    EndRequest(acquired, mode);
    return acquired ? 0 : 1;
}

bool YSynchronizationObject::WaitFor(uint32_t mode, int timeout, YLockGuard& guard)
{
    using Clock = std::chrono::steady_clock;
    // A negative timeout never looks at this end. With 0 the loop is not entered, so the test in
    // Acquire was the only one.
    const auto end = Clock::now() + std::chrono::milliseconds(timeout);
    bool acquired = false;
    ++waiting_;
    for (int tries = 0; !acquired && (timeout < 0 || Clock::now() < end); ++tries) {
        guard.Release();
        platform::PauseBetweenTries(tries);
        guard.Take();
        acquired = CanAcquire(mode);
    }
    --waiting_;
    return acquired;
}

void YSynchronizationObject::Release(uint32_t modeValue)
{
    YLockGuard guard(inner_);
    const bool free = ReleaseMode(modeValue & ModeBits);
    // Read while inner_ is still held. The pause comes after inner_ is opened, or the waiting
    // thread could not make its test.
    const bool isAwaited = waiting_ > 0;
    guard.Release();
    if (free && isAwaited && !(modeValue & NoYield))
        platform::PauseBetweenTries(0);
}

YERWLock::Holder YERWLock::GetOwn() const
{
    const auto thread = std::this_thread::get_id();
    for (const Holder& holder : holders_) {
        if (holder.thread == thread)
            return holder;
    }
    return {thread};
}

void YERWLock::SetOwn(const Holder& own)
{
    const auto place = std::find_if(holders_.begin(), holders_.end(),
                                    [&](const Holder& holder) { return holder.thread == own.thread; });
    if (place == holders_.end()) {
        holders_.push_back(own);
    } else if (own.shared == 0 && own.exclusive == 0) {
        *place = holders_.back();
        holders_.pop_back();
    } else {
        *place = own;
    }
}

void YERWLock::Request(uint32_t mode)
{
    if (mode != Exclusive)
        return;
    ++exclusiveRequests_;
    sharedHeldByRequesters_ += GetOwn().shared;
}

bool YERWLock::CanAcquire(uint32_t mode)
{
    const Holder own = GetOwn();
    if (own.exclusive > 0)
        return true;
    // Shared holds of threads that ask for exclusive themselves don't block. If A and B hold one
    // each and both ask, 2 == 2 lets one in; otherwise each would wait for the other. What a
    // thread read under shared may thus have changed once it gets exclusive.
    if (mode == Exclusive)
        return exclusiveHolds_ == 0 && sharedHolds_ == sharedHeldByRequesters_;
    // A reader may enter again although a writer waits, since that writer may be waiting for this
    // very reader. New readers stay out.
    return own.shared > 0 || (exclusiveHolds_ == 0 && exclusiveRequests_ == 0);
}

void YERWLock::Take(uint32_t mode)
{
    Holder own = GetOwn();
    ++(mode == Exclusive ? own.exclusive : own.shared);
    SetOwn(own);
    ++(mode == Exclusive ? exclusiveHolds_ : sharedHolds_);
}

void YERWLock::EndRequest(bool, uint32_t mode)
{
    if (mode != Exclusive)
        return;
    --exclusiveRequests_;
    // Take left the shared count alone and the thread was busy in Acquire, so this subtracts
    // exactly what Request added.
    sharedHeldByRequesters_ -= GetOwn().shared;
}

bool YERWLock::ReleaseMode(uint32_t mode)
{
    Holder own = GetOwn();
    --(mode == Exclusive ? own.exclusive : own.shared);
    SetOwn(own);
    --(mode == Exclusive ? exclusiveHolds_ : sharedHolds_);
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
