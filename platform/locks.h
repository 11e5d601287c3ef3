#pragma once

#include <cstdint>
#include <pthread.h>
#include <semaphore.h>

#ifdef __SANITIZE_THREAD__
#include <atomic>
#include <thread>
#endif

namespace platform {

// Re-entrant; who waits lends its priority to the holder where the system allows that.
class Lock {
public:
    Lock();
    ~Lock();
    Lock(const Lock&) = delete;
    Lock& operator=(const Lock&) = delete;
    void Enter();
    bool TryEnter();
    void Leave();

private:
#ifdef __SANITIZE_THREAD__
    // The sanitizer takes each call stack of the event loop for a thread of its own, so it must not see that a thread
    // enters again on another stack.
    bool EnterAgain();
    std::atomic<std::thread::id> holder_;
    int depth_ = 0;
#endif
    pthread_mutex_t mutex_;
};

// Re-entrant; survives the end of a thread that held it.
class Mutex {
public:
    Mutex();
    ~Mutex();
    Mutex(const Mutex&) = delete;
    Mutex& operator=(const Mutex&) = delete;
    bool Enter(int milliseconds);
    void Leave();

private:
    pthread_mutex_t mutex_;
};

class Semaphore {
public:
    Semaphore();
    ~Semaphore();
    Semaphore(const Semaphore&) = delete;
    Semaphore& operator=(const Semaphore&) = delete;
    bool Wait(int milliseconds);
    void Post();

private:
    sem_t semaphore_;
};

} // namespace platform
