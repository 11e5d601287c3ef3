#include "core/thread.h"

#include "core/containers.h"
#include "core/exception.h"
#include "core/format.h"

#include <chrono>

namespace {

// The process ends: every thread stops and none starts.
std::atomic<bool> detaching = false;

// Threads enter before they run and leave as the last thing they do, so every object in the list is alive.
struct RunningThreads {
    YLock lock;
    YArray<YThread*> threads;
};

RunningThreads& Running()
{
    static RunningThreads& running = *new RunningThreads;
    return running;
}

bool EnterRunning(YThread* thread)
{
    RunningThreads& running = Running();
    const YLockGuard guard(running.lock);
    if (detaching)
        return false;
    running.threads.Add(thread);
    return true;
}

void LeaveRunning(const YThread* thread)
{
    RunningThreads& running = Running();
    const YLockGuard guard(running.lock);
    for (int i = 0; i < running.threads.Count(); ++i) {
        if (running.threads[i] == thread) {
            running.threads.RemoveAt(i);
            return;
        }
    }
}

thread_local const YThread* currentThread = nullptr;

} // namespace

YThread::~YThread()
{
    Stop();
}

void YThread::Start()
{
    if (currentThread == this)
        return;
    const YLockGuard guard(control_);
    Create();
    if (started_ || !thread_.Exists())
        return;
    stopRequested_ = false;
    started_ = true;
    gate_.Leave();
}

void YThread::SetPriority(Priority priority)
{
    constexpr int niceness[] = {19, 10, 5, 0, -5, -10, -15};
    if (currentThread == this)
        return;
    const YLockGuard guard(control_);
    Create();
    if (thread_.Exists() && !thread_.SetNiceness(niceness[static_cast<int>(priority)]))
        throw YException(Translate("Could not set thread priority."));
}

void YThread::RequestStop()
{
    stopRequested_ = true;
    Wake();
}

bool YThread::Wait()
{
    if (currentThread == this)
        return false;
    const YLockGuard guard(control_);
    Join();
    return true;
}

void YThread::Stop()
{
    // Who waits for the body holds the mutex, so the body has to be asked first. Who starts it again meanwhile clears
    // that wish.
    RequestStop();
    if (currentThread == this)
        return;
    const YLockGuard guard(control_);
    RequestStop();
    Join();
}

bool YThread::MustStop()
{
    return currentThread && currentThread->IsStopRequested();
}

void YThread::Wake()
{
    wakeUp_.Leave();
}

void YThread::StopAll(int milliseconds)
{
    RunningThreads& running = Running();
    {
        const YLockGuard guard(running.lock);
        detaching = true;
        for (YThread* thread : running.threads) {
            thread->RequestStop();
            thread->gate_.Leave();
        }
    }
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
    while (std::chrono::steady_clock::now() < end) {
        {
            const YLockGuard guard(running.lock);
            if (running.threads.IsEmpty())
                return;
        }
        YSleep(1);
    }
}

bool YThread::IsStopRequested() const
{
    return stopRequested_ || detaching;
}

void YThread::Sleep(int milliseconds)
{
    if (wakeUp_.Enter(milliseconds) != 0)
        return;
    // Many wake-ups during one pass are worth one pass.
    while (wakeUp_.Enter(0) == 0) {
    }
}

// A thread that has ended or goes to its end makes place for a new one, which waits at the gate.
void YThread::Create()
{
    if (thread_.Exists() && started_ && (ended_ || stopRequested_))
        Join();
    if (thread_.Exists() || !EnterRunning(this))
        return;
    const auto run = [](void* thread) { static_cast<YThread*>(thread)->Run(); };
    if (!thread_.Create(run, this)) {
        LeaveRunning(this);
        throw YException(Translate("Could not create system thread."));
    }
}

void YThread::Join()
{
    if (!thread_.Exists())
        return;
    if (!started_) {
        stopRequested_ = true;
        gate_.Leave();
    }
    thread_.Join();
    started_ = false;
    ended_ = false;
    stopRequested_ = false;
    result_ = -2;
}

void YThread::Run()
{
    currentThread = this;
    gate_.Enter(-1);
    if (!IsStopRequested()) {
        Guarded("YThreadProc", [this] { result_ = Thread(); });
        ended_ = true;
        Guarded("YThreadProc", [this] { OnFinished(); });
    }
    ended_ = true;
    LeaveRunning(this);
}

void YSleep(int milliseconds)
{
    platform::Sleep(milliseconds);
}
