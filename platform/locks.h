#pragma once

#include <cstdint>
#include <pthread.h>
#include <semaphore.h>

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

// One pointer-sized value for each thread.
class ThreadSlot {
public:
    ThreadSlot();
    ~ThreadSlot();
    ThreadSlot(const ThreadSlot&) = delete;
    ThreadSlot& operator=(const ThreadSlot&) = delete;
    uintptr_t Get() const;
    void Set(uintptr_t value);

private:
    pthread_key_t key_;
};

} // namespace platform
