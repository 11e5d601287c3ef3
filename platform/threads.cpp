#include "platform/threads.h"

#include "platform/locks.h"

#include <cerrno>
#include <csignal>
#include <ctime>
#include <initializer_list>
#include <sched.h>
#include <sys/resource.h>
#include <unistd.h>

namespace platform {

namespace {

struct Start {
    void (*body)(void*);
    void* argument;
    int number = 0;
    Semaphore begun = {};
};

void* Run(void* argument)
{
    // The creator's record is gone once the thread has told its number.
    Start& start = *static_cast<Start*>(argument);
    const auto body = start.body;
    void* const bodyArgument = start.argument;
    start.number = gettid();
    start.begun.Post();
    body(bodyArgument);
    return nullptr;
}

void SleepNanoseconds(long long nanoseconds)
{
    timespec rest = {static_cast<time_t>(nanoseconds / 1000000000), static_cast<long>(nanoseconds % 1000000000)};
    while (clock_nanosleep(CLOCK_MONOTONIC, 0, &rest, &rest) == EINTR) {
    }
}

} // namespace

bool Thread::Create(void (*body)(void*), void* argument)
{
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    pthread_attr_setinheritsched(&attributes, PTHREAD_EXPLICIT_SCHED);
    pthread_attr_setschedpolicy(&attributes, SCHED_OTHER);
    // Else that of the host's thread, which only goes with a real-time policy.
    constexpr sched_param NoPriority = {};
    pthread_attr_setschedparam(&attributes, &NoPriority);
#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)
    // Hosts that lock their memory lock the whole stack. Less would not do for calls of the host and deep documents.
    pthread_attr_setstacksize(&attributes, 1 << 20);
#endif

    sigset_t blocked;
    sigset_t previous;
    sigfillset(&blocked);
    for (const int crash : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGTRAP})
        sigdelset(&blocked, crash);
    pthread_sigmask(SIG_SETMASK, &blocked, &previous);

    Start start = {body, argument};
    int failure = pthread_create(&thread_, &attributes, Run, &start);
    if (failure == EPERM) { // an idle thread may not ask for the normal policy
        pthread_attr_setinheritsched(&attributes, PTHREAD_INHERIT_SCHED);
        failure = pthread_create(&thread_, &attributes, Run, &start);
    }
    pthread_sigmask(SIG_SETMASK, &previous, nullptr);
    pthread_attr_destroy(&attributes);
    if (failure)
        return false;
    start.begun.Wait(-1);
    number_ = start.number;
    return true;
}

void Thread::Join()
{
    pthread_join(thread_, nullptr);
    number_ = 0;
}

bool Thread::SetNiceness(int niceness)
{
    return setpriority(PRIO_PROCESS, static_cast<id_t>(number_), niceness) == 0;
}

void Sleep(int milliseconds)
{
    SleepNanoseconds(milliseconds * 1000000LL);
}

void PauseBetweenTries(int tries)
{
    if (tries < 100)
        sched_yield();
    else
        SleepNanoseconds(100000);
}

} // namespace platform
