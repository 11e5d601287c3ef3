#pragma once

#include <pthread.h>

namespace platform {

// A system thread with the normal policy, also when a real-time thread creates it (that of an idle one stays idle), and
// without the host's signal handlers, but for those of crashes.
class Thread {
public:
    // False when the system refuses.
    bool Create(void (*body)(void*), void* argument);
    bool Exists() const { return number_ != 0; }
    void Join();
    // From 19, the last in the queue, to -20. Below 0 the system often refuses.
    bool SetNiceness(int niceness);

private:
    pthread_t thread_ = {};
    int number_ = 0; // as the system's scheduler counts threads
};

void Sleep(int milliseconds);
// Lets others run before a waiting thread tries again. After many tries it sleeps a little: who holds the lock may have
// a lower priority and would never run.
void PauseBetweenTries(int tries);

} // namespace platform
