#pragma once

#include "core/sync.h"
#include "platform/threads.h"

#include <atomic>

// A worker thread with a body that runs until it is asked to stop. Derived classes call Stop() first in their
// destructor: the body uses their members.
class YThread {
public:
    enum class Priority { Idle, Lowest, Low, Normal, High, Highest, Critical };

    YThread() = default;
    virtual ~YThread();
    YThread(const YThread&) = delete;
    YThread& operator=(const YThread&) = delete;

    // Start and SetPriority are not for the body. Start changes nothing on a running thread that nobody asked to stop.
    void Start();
    // Also before the start. Raising it above Normal often throws "Could not set thread priority.": go on without it.
    void SetPriority(Priority priority);
    void RequestStop();
    // Answers whether no thread is left; false on the thread itself.
    bool Wait();
    void Stop();
    // Whether the present thread is one of these and has to stop: for waits that know nothing of the body they serve.
    static bool MustStop();
    // Ends the body's sleep. Never waits: the audio thread may call it.
    void Wake();
    // What the body returned; -2 before that, and again once the thread was awaited.
    int GetResult() const { return result_; }

    // For the end of the process: no thread starts any more, and those that run have so many milliseconds to end.
    static void StopAll(int milliseconds);

protected:
    // The body: until IsStopRequested(), do one pass of work and Sleep.
    virtual int Thread() { return 0; }
    virtual void OnFinished() {}
    bool IsStopRequested() const;
    // -1: until Wake or a stop request.
    void Sleep(int milliseconds);

private:
    void Create();
    void Join();
    void Run();

    platform::Thread thread_;
    YSemaphore gate_; // the new thread waits here for Start
    YSemaphore wakeUp_;
    YMutex control_; // for starting, stopping and destroying; the body never takes it
    bool started_ = false;
    std::atomic<bool> ended_ = false;
    std::atomic<bool> stopRequested_ = false;
    std::atomic<int> result_ = -2;
};

void YSleep(int milliseconds);
