/*
 * Wraps the mutexes and semaphores of POSIX threads. Both mutex classes are recursive, so a thread
 * may enter again and must leave as often as it entered. Lock raises the priority of its holder to
 * that of the threads waiting, where the system allows that; Mutex can wait for a limited time and
 * stays usable after a holder that ended without leaving. Under the thread sanitizer, Lock counts
 * repeated entries itself.
 */
#include "platform/locks.h"

#include <cerrno>
#include <ctime>

#ifdef __SANITIZE_THREAD__
extern "C" void __tsan_acquire(void* address);
#endif

namespace platform {

namespace {

timespec Later(clockid_t clock, int milliseconds)
{
    timespec time;
    clock_gettime(clock, &time);
    time.tv_sec += milliseconds / 1000;
    time.tv_nsec += milliseconds % 1000 * 1000000L;
    // With 0.7 s past the full second, 1500 ms adds one second and makes 1.2 billion ns; the carry
    // leaves 0.2 s, since the waits refuse a billion or more.
    if (time.tv_nsec >= 1000000000L) {
        time.tv_nsec -= 1000000000L;
        ++time.tv_sec;
    }
    return time;
}

int InitMutex(pthread_mutex_t& mutex, int protocol, int robust)
{
    pthread_mutexattr_t attributes;
    pthread_mutexattr_init(&attributes);
    pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
    pthread_mutexattr_setprotocol(&attributes, protocol);
    pthread_mutexattr_setrobust(&attributes, robust);
    const int error = pthread_mutex_init(&mutex, &attributes);
    pthread_mutexattr_destroy(&attributes);
    return error;
}

} // namespace

Lock::Lock()
{
    // Some containers refuse the inheritance of priorities.
    if (InitMutex(mutex_, PTHREAD_PRIO_INHERIT, PTHREAD_MUTEX_STALLED) != 0)
        InitMutex(mutex_, PTHREAD_PRIO_NONE, PTHREAD_MUTEX_STALLED);
}

Lock::~Lock()
{
    pthread_mutex_destroy(&mutex_);
}

#ifdef __SANITIZE_THREAD__
bool Lock::EnterAgain()
{
    // Relaxed is enough: only this thread stores its own id, so it finds that id only while it
    // holds the mutex.
    if (holder_.load(std::memory_order_relaxed) != std::this_thread::get_id())
        return false;
    ++depth_;
    return true;
}

void Lock::Enter()
{
    if (EnterAgain())
        return;
    pthread_mutex_lock(&mutex_);
    holder_.store(std::this_thread::get_id(), std::memory_order_relaxed);
}

bool Lock::TryEnter()
{
    if (EnterAgain())
        return true;
    if (pthread_mutex_trylock(&mutex_) != 0)
        return false;
    holder_.store(std::this_thread::get_id(), std::memory_order_relaxed);
    return true;
}

void Lock::Leave()
{
    if (depth_ > 0) {
        --depth_;
        return;
    }
    // Before the unlock, or it could wipe out the id of the next holder.
    holder_.store({}, std::memory_order_relaxed);
    pthread_mutex_unlock(&mutex_);
}
#else
void Lock::Enter()
{
    pthread_mutex_lock(&mutex_);
}

bool Lock::TryEnter()
{
    return pthread_mutex_trylock(&mutex_) == 0;
}

void Lock::Leave()
{
    pthread_mutex_unlock(&mutex_);
}
#endif

Mutex::Mutex()
{
    InitMutex(mutex_, PTHREAD_PRIO_NONE, PTHREAD_MUTEX_ROBUST);
}

Mutex::~Mutex()
{
    pthread_mutex_destroy(&mutex_);
}

bool Mutex::Enter(int milliseconds)
{
    int error;
    if (milliseconds < 0) {
        error = pthread_mutex_lock(&mutex_);
    } else {
        const timespec end = Later(CLOCK_REALTIME, milliseconds);
        error = pthread_mutex_timedlock(&mutex_, &end);
    }
    // The last holder ended while inside. The mutex is ours now, but would be unusable after the
    // unlock if not marked consistent.
    if (error == EOWNERDEAD)
        error = pthread_mutex_consistent(&mutex_);
    return error == 0;
}

void Mutex::Leave()
{
    pthread_mutex_unlock(&mutex_);
}

Semaphore::Semaphore()
{
    sem_init(&semaphore_, 0, 0);
}

Semaphore::~Semaphore()
{
    sem_destroy(&semaphore_);
}

bool Semaphore::Wait(int milliseconds)
{
    // A fixed moment, so a wait that a signal interrupts goes on without growing longer.
    const timespec end = Later(CLOCK_MONOTONIC, milliseconds < 0 ? 0 : milliseconds);
    int result;
    do {
        result = milliseconds < 0 ? sem_wait(&semaphore_) : sem_clockwait(&semaphore_, CLOCK_MONOTONIC, &end);
    } while (result != 0 && errno == EINTR);
#ifdef __SANITIZE_THREAD__
    // The thread sanitizer doesn't know sem_clockwait.
    if (result == 0)
        __tsan_acquire(&semaphore_);
#endif
    return result == 0;
}

void Semaphore::Post()
{
    sem_post(&semaphore_);
}

} // namespace platform
