/*
 * Checks the life of a worker thread: starting, sleeping, waking, stopping, and starting again. A
 * worker counts its runs and its passes through the loop, and the tests poll these atomic
 * counters, so they rarely depend on timing. Stop both asks the thread to end and waits for it,
 * whereas RequestStop only asks.
 */
#include "core/thread.h"

#include <atomic>
#include <chrono>
#include <gtest/gtest.h>
#include <sched.h>
#include <sys/resource.h>
#include <thread>

namespace {

class Worker : public YThread {
public:
    explicit Worker(int period = 10000) : period_(period) {}
    // The running thread uses the members of this class, so it must have ended before they are
    // destroyed; the base class destructor would come too late for that.
    ~Worker() override { Stop(); }

    std::atomic<int> passes = 0;
    std::atomic<int> bodies = 0;
    // 100 lies outside the range of niceness, so a value that was never set is recognised.
    std::atomic<int> niceness = 100;
    std::atomic<bool> ended = false;

private:
    int Thread() override
    {
        ++bodies;
        ended = false;
        // On Linux this asks for the calling thread alone, not for the whole process.
        niceness = getpriority(PRIO_PROCESS, 0);
        while (!IsStopRequested()) {
            ++passes;
            // A negative period makes the body end by itself after one pass.
            if (period_ < 0)
                break;
            Sleep(period_);
        }
        ended = true;
        return 7;
    }

    int period_;
};

template<class Condition>
void WaitUntil(Condition condition)
{
    while (!condition())
        std::this_thread::yield();
}

TEST(WorkerThreads, SleepUntilWokenOrStopped)
{
    const auto start = std::chrono::steady_clock::now();
    Worker worker;
    worker.Start();
    WaitUntil([&] { return worker.passes == 1; });
    // Already running, so this must not begin a second body; the count of bodies below stays 1.
    worker.Start();
    worker.Wake();
    WaitUntil([&] { return worker.passes == 2; });
    worker.Stop();
    EXPECT_EQ(worker.bodies, 1);
    // One undisturbed sleep lasts ten seconds, so less than nine proves that both Wake and Stop
    // cut it short.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(9));
}

TEST(WorkerThreads, StartAgainAfterTheirEndAndAfterAStopRequest)
{
    Worker once(-1);
    once.Start();
    WaitUntil([&] { return once.GetResult() == 7; });
    // Start is repeated until a second body runs, as the first thread may still be on its way out
    // when its result can already be read.
    WaitUntil([&] {
        once.Start();
        return once.bodies > 1;
    });

    Worker asked;
    asked.Start();
    WaitUntil([&] { return asked.passes == 1; });
    asked.RequestStop();
    // Comes while the first body may not yet have seen the request. The start must not get lost,
    // so a second body has to follow.
    asked.Start();
    WaitUntil([&] { return asked.passes == 2; });
    EXPECT_EQ(asked.bodies, 2);
    // Each body resets this at its beginning, so false means that the second one is still running.
    EXPECT_FALSE(asked.ended);
}

TEST(WorkerThreads, StopAlsoWhileOthersStartThem)
{
    for (int round = 0; round < 50; ++round) {
        Worker worker;
        std::atomic<int> starts = 0;
        std::atomic<bool> stopped = false;
        std::thread other([&] {
            for (; !stopped; ++starts)
                worker.Start();
        });
        // Makes sure that the other thread is already calling Start, so that Stop meets those
        // calls and must return in spite of them.
        WaitUntil([&] { return starts > 10; });
        worker.Stop();
        stopped = true;
        // The other thread uses the worker, so it has to end before the worker is destroyed.
        other.join();
    }
}

TEST(WorkerThreads, TellWhoeverTheyCallThatTheyMustStop)
{
    struct Caller : YThread {
        ~Caller() override { Stop(); }
        int Thread() override
        {
            before = MustStop();
            // MustStop is static and answers for the thread that calls it. The sleep has no time
            // limit, so only the stop can end it.
            while (!MustStop())
                Sleep(-1);
            return 1;
        }
        std::atomic<int> before = -1;
    } caller;
    caller.Start();
    WaitUntil([&] { return caller.before >= 0; });
    caller.Stop();
    EXPECT_EQ(caller.before, 0);
    // The test's own thread is no worker, so nobody can have asked it to stop.
    EXPECT_FALSE(YThread::MustStop());
}

TEST(WorkerThreads, TakeAPriorityBeforeTheyStart)
{
    {
        // A priority set on a worker that never starts must not hinder its destruction.
        Worker never;
        never.SetPriority(YThread::Priority::Lowest);
    }
    Worker worker;
    worker.SetPriority(YThread::Priority::Lowest);
    EXPECT_EQ(worker.bodies, 0);
    worker.Start();
    WaitUntil([&] { return worker.passes == 1; });
    EXPECT_EQ(worker.niceness, 10);
}

TEST(WorkerThreads, StartInHostsWithRealTimePriority)
{
    // The scheduling changes for this thread alone and ends with it. Without the right to change
    // it, the test is skipped.
    std::thread host([] {
        constexpr sched_param Lowest = {.sched_priority = 1};
        if (sched_setscheduler(0, SCHED_RR, &Lowest) != 0)
            GTEST_SKIP() << "this person may not use it";
        Worker worker;
        EXPECT_NO_THROW(worker.Start());
    });
    host.join();
}

#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)
TEST(WorkerThreads, HaveSmallStacksForHostsThatLockTheirMemory)
{
    struct Measuring : YThread {
        ~Measuring() override { Stop(); }
        int Thread() override
        {
            pthread_attr_t attributes;
            size_t size = 0;
            pthread_getattr_np(pthread_self(), &attributes);
            pthread_attr_getstacksize(&attributes, &size);
            pthread_attr_destroy(&attributes);
            // In KiB, so that the size fits the int result; the limit below is 1 MiB.
            return static_cast<int>(size >> 10);
        }
    } measuring;
    measuring.Start();
    // -2 is the result for as long as the body has not returned.
    WaitUntil([&] { return measuring.GetResult() != -2; });
    EXPECT_LE(measuring.GetResult(), 1024);
}
#endif

TEST(WorkerThreads, AreAwaitedByManyButNotByThemselves)
{
    struct Selfish : YThread {
        ~Selfish() override { Stop(); }
        // Waiting for itself would never end, so Wait must refuse with false, which gives 2.
        int Thread() override { return Wait() ? 1 : 2; }
    } selfish;
    selfish.Start();
    WaitUntil([&] { return selfish.GetResult() != -2; });
    EXPECT_EQ(selfish.GetResult(), 2);

    Worker worker;
    worker.Start();
    std::thread other([&] { EXPECT_TRUE(worker.Wait()); });
    std::thread third([&] { EXPECT_TRUE(worker.Wait()); });
    // Both waiters and Stop wait for the same end, and all three must return, whoever notices it
    // first.
    worker.Stop();
    other.join();
    third.join();
}

} // namespace
