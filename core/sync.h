#pragma once

#include "platform/locks.h"

#include <thread>
#include <vector>

// What a guard can hold. Enter waits so many milliseconds (-1: without limit) and answers 0 when it got the lock.
class YSynchronizer {
public:
    virtual int Enter(int wait) = 0;
    virtual void Leave() = 0;

protected:
    ~YSynchronizer() = default;
};

// Re-entrant. Any wait but 0 is without limit.
class YLock final : public YSynchronizer {
public:
    int Enter(int wait) override;
    void Leave() override;

private:
    platform::Lock lock_;
};

// Re-entrant, with limited waits; a mutex whose owner thread is gone can be taken.
class YMutex final : public YSynchronizer {
public:
    int Enter(int wait) override;
    void Leave() override;

private:
    platform::Mutex mutex_;
};

// Leave adds a count and never waits, so the audio thread may wake others with it.
class YSemaphore final : public YSynchronizer {
public:
    int Enter(int wait) override;
    void Leave() override;

private:
    platform::Semaphore semaphore_;
};

// Throws "Could not acquire mutex." when the wait is over. A null lock locks nothing.
class YLockGuard {
public:
    explicit YLockGuard(YSynchronizer& lock, int wait = -1) : YLockGuard(&lock, wait) {}
    explicit YLockGuard(YSynchronizer* lock, int wait = -1);
    ~YLockGuard();
    YLockGuard(const YLockGuard&) = delete;
    YLockGuard& operator=(const YLockGuard&) = delete;
    // Open the lock for a while and take it again.
    void Release();
    void Take();

private:
    YSynchronizer* lock_;
    bool held_ = false;
};

// A lock with modes whose waiting threads try again and again.
class YSynchronizationObject {
public:
    static constexpr uint32_t Shared = 0;
    static constexpr uint32_t Exclusive = 1;
    static constexpr uint32_t NoYield = 1u << 30;

    virtual ~YSynchronizationObject() = default;
    int Acquire(uint32_t mode, int timeout);
    // Lets a waiting thread run first, unless the mode says NoYield.
    void Release(uint32_t mode);

protected:
    virtual void Request(uint32_t) {}
    virtual bool CanAcquire(uint32_t mode) = 0;
    virtual void Take(uint32_t) {}
    virtual void EndRequest(bool /*acquired*/, uint32_t) {}
    // Answers whether nobody holds the object any more.
    virtual bool ReleaseMode(uint32_t) { return false; }

private:
    bool WaitFor(uint32_t mode, int timeout, YLockGuard& guard);

    YLock inner_;
    int waiting_ = 0; // threads
};

// Readers and writers, re-entrant; a thread may go from shared to exclusive; writers go first.
class YERWLock final : public YSynchronizationObject {
private:
    void Request(uint32_t mode) override;
    bool CanAcquire(uint32_t mode) override;
    void Take(uint32_t mode) override;
    void EndRequest(bool acquired, uint32_t mode) override;
    bool ReleaseMode(uint32_t mode) override;

    // What a thread holds. Few do at a time, so they stand in the lock: the process has few places for values of
    // threads.
    struct Holder {
        std::thread::id thread;
        int shared = 0;
        int exclusive = 0;
    };
    Holder GetOwn() const;
    void SetOwn(const Holder& own);

    std::vector<Holder> holders_;
    int sharedHolds_ = 0;
    int exclusiveHolds_ = 0;
    int exclusiveRequests_ = 0;
    int sharedHeldByRequesters_ = 0;
};

// Throws "Could not acquire emulated synchronization object." on a time-out. A null object locks nothing.
class YSyncGuard {
public:
    YSyncGuard(YSynchronizationObject* object, uint32_t mode, int timeout = -1);
    ~YSyncGuard();
    YSyncGuard(const YSyncGuard&) = delete;
    YSyncGuard& operator=(const YSyncGuard&) = delete;

private:
    YSynchronizationObject* object_;
    uint32_t mode_;
};
