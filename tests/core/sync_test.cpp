/*
 * Checks the lock, the mutex, the semaphore and the shared or exclusive lock with real threads.
 * Enter and Acquire answer 0 when they succeed, and Enter answers 1 when its time runs out; the
 * guards throw instead. Ownership belongs to a thread, so whatever must be refused is tried on
 * another one. Several tests use short sleeps to let a thread reach its wait before the next step.
 */
#include "core/sync.h"
#include "core/thread.h"
#include "tests/support/failure.h"

#include <atomic>
#include <chrono>
#include <gtest/gtest.h>
#include <sched.h>
#include <sys/resource.h>
#include <thread>
#include <vector>

namespace {

constexpr auto Shared = YSynchronizationObject::Shared;
constexpr auto Exclusive = YSynchronizationObject::Exclusive;

// Runs on a thread of its own and answers what it answers.
template<class Body>
auto Elsewhere(Body body)
{
    // The thread writes here through a reference, and the join makes that write visible before the
    // result is returned.
    decltype(body()) result = {};
    std::thread([&] { result = body(); }).join();
    return result;
}

TEST(SyncThreads, LocksAreReentrantAndRefuseOthers)
{
    YLock lock;
    const YLockGuard outer(lock);
    {
        const YLockGuard inner(lock);
    }
    EXPECT_EQ(Elsewhere([&] { return FailureOf([&] { YLockGuard guard(lock, 0); }); }), "0 Could not acquire mutex.");
    // A guard without an object is allowed and does nothing.
    const YLockGuard nothing(static_cast<YSynchronizer*>(nullptr));
}

TEST(SyncThreads, MutexOutlivesItsHolder)
{
    YMutex mutex;
    // This thread ends while it holds the mutex. The next Enter must get it, not wait forever for
    // an owner that is gone.
    std::thread([&] { mutex.Enter(-1); }).join();
    EXPECT_EQ(mutex.Enter(-1), 0);
    EXPECT_EQ(Elsewhere([&] { return mutex.Enter(5); }), 1);
    mutex.Leave();
    EXPECT_EQ(Elsewhere([&] {
                  const int result = mutex.Enter(5);
                  mutex.Leave();
                  return result;
              }),
              0);
}

TEST(SyncThreads, SemaphoreCounts)
{
    // Starts at zero, so the first Enter fails. Each Leave adds one: two of them allow two entries
    // and not a third.
    YSemaphore semaphore;
    EXPECT_EQ(semaphore.Enter(0), 1);
    semaphore.Leave();
    semaphore.Leave();
    EXPECT_EQ(semaphore.Enter(-1), 0);
    EXPECT_EQ(semaphore.Enter(5), 0);
    EXPECT_EQ(semaphore.Enter(5), 1);
}

TEST(SyncThreads, WritersGoFirstAndReadersMayBecomeWriters)
{
    YERWLock lock;
    std::atomic<int> writer = 0, reader = 0;
    lock.Acquire(Shared, -1);
    lock.Acquire(Shared, -1);
    // The two shared holds belong to this thread, so they do not stand in the way of its own
    // exclusive one.
    EXPECT_EQ(lock.Acquire(Exclusive, 0), 0);

    std::thread b([&] {
        const YSyncGuard guard(&lock, Exclusive);
        writer = 1;
        YSleep(20);
        EXPECT_EQ(reader, 0);
        writer = 2;
    });
    // Gives b time to queue up first, since c must be held back by a writer that only waits.
    YSleep(20);
    std::thread c([&] {
        const YSyncGuard guard(&lock, Shared);
        EXPECT_EQ(writer, 2);
        reader = 1;
    });
    YSleep(20);
    // The shared holds of this thread remain and still keep b out, while c waits behind b; so
    // neither may have moved after the sleep.
    lock.Release(Exclusive);
    YSleep(20);
    EXPECT_EQ(writer + reader, 0);
    lock.Release(Shared);
    lock.Release(Shared);
    b.join();
    c.join();
    EXPECT_EQ(reader, 1);
    EXPECT_EQ(lock.Acquire(Exclusive, 0), 0);
    lock.Release(Exclusive);
}

TEST(SyncThreads, TwoReadersBecomeWritersOneAfterTheOther)
{
    YERWLock lock;
    std::atomic<int> readers = 0, writers = 0;
    const auto upgrade = [&] {
        const YSyncGuard shared(&lock, Shared);
        ++readers;
        // Both threads must hold the lock as readers before either asks to write. If each then
        // waited for the other's shared hold to go, neither would ever continue.
        while (readers < 2)
            std::this_thread::yield();
        const YSyncGuard exclusive(&lock, Exclusive);
        // A second writer inside at the same time would make this 2.
        EXPECT_EQ(++writers, 1);
        YSleep(5);
        --writers;
    };
    std::thread other(upgrade);
    upgrade();
    other.join();
}

TEST(SyncThreads, ATimeOutLeavesNoTrace)
{
    YERWLock lock;
    const YSyncGuard shared(&lock, Shared);
    const auto start = std::chrono::steady_clock::now();
    // Must fail because the calling thread holds the lock as a reader throughout.
    const auto failure = Elsewhere([&] { return FailureOf([&] { YSyncGuard guard(&lock, Exclusive, 10); }); });
    EXPECT_EQ(failure, "0 Could not acquire emulated synchronization object.");
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(10));
    // A request that were still pending would keep new readers out.
    EXPECT_EQ(Elsewhere([&] {
                  const int result = lock.Acquire(Shared, 0);
                  lock.Release(Shared);
                  return result;
              }),
              0);
}

// On a core with a busy thread, who gives the processor away waits for the other's whole turn.
TEST(SyncThreads, WhatNobodyWaitsForCostsNoTurn)
{
    std::atomic<bool> done = false;
    cpu_set_t one;
    CPU_ZERO(&one);
    // Both threads are bound to this one core, so that they compete for it.
    CPU_SET(sched_getcpu(), &one);
    std::thread busy([&] {
        sched_setaffinity(0, sizeof one, &one);
        while (!done) {
        }
    });
    const long turns = Elsewhere([&] {
        sched_setaffinity(0, sizeof one, &one);
        rusage before, after;
        getrusage(RUSAGE_THREAD, &before);
        YERWLock lock;
        for (int i = 0; i < 500; ++i)
            const YSyncGuard guard(&lock, Shared);
        getrusage(RUSAGE_THREAD, &after);
        // Counts the switches made while the thread could have gone on, which on Linux include
        // giving the processor away. One for each of the 500 rounds would far exceed the limit of
        // 50.
        return after.ru_nivcsw - before.ru_nivcsw;
    });
    done = true;
    busy.join();
    EXPECT_LT(turns, 50);
}

TEST(SyncThreads, ThereAreAsManyLocksAsWindowsNeed)
{
    // All of these exist at once, so a lock must not depend on a scarce system resource.
    const std::vector<YERWLock> locks(3000);
    YERWLock another;
    EXPECT_EQ(another.Acquire(Shared, 0), 0);
    another.Release(Shared);
}

} // namespace
