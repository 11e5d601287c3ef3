#pragma once

#include "core/sync.h"

#include <memory>

// A worker thread with a body that runs until it is asked to stop. Derived classes call Stop() first in their
// destructor: the body uses their members.
class YThread {
public:
    enum class Priority { Idle, Lowest, Low, Normal, High, Highest, Critical };

    YThread();
    virtual ~YThread();
    YThread(const YThread&) = delete;
    YThread& operator=(const YThread&) = delete;

    void Start();
    void SetPriority(Priority priority);
    void RequestStop();
    bool Wait();
    void Stop();
    void Terminate();
    int GetResult() const;

protected:
    virtual int Thread() { return 0; }
    virtual void OnFinished() {}
    bool IsStopRequested() const;
    // Sleeps for the period (-1: without limit), or until Wake or a stop request.
    void Sleep(int milliseconds);

public:
    // Never waits: the audio thread may call it.
    void Wake();

private:
    struct State;
    std::unique_ptr<State> state_;
};

void YSleep(int milliseconds);
