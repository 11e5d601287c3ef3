// The core as a library of its own, with functions that do what an instance of the plug-in does.

#include "core/dynamic_library.h"
#include "core/exception.h"
#include "core/library_life.h"
#include "core/module.h"
#include "core/module_user.h"
#include "core/thread.h"

#include <atomic>

namespace {

std::atomic<int> made = 0;
std::atomic<int> released = 0;

struct ProbeModule : YWindowsModule {
    ProbeModule()
    {
        ++made;
        AtRelease([] { ++released; });
    }
};

struct Worker : YThread {
    ~Worker() override { Stop(); }
    int Thread() override
    {
        while (!IsStopRequested()) {
            running.Leave();
            if (lock)
                const YLockGuard guard(*lock);
            Sleep(5);
        }
        return 0;
    }

    YLock* lock = nullptr;
    YSemaphore running;
};

const LibraryLife life([] { SetModuleMaker([] { return std::unique_ptr<YModule>(new ProbeModule); }); });

} // namespace

#pragma GCC visibility push(default)
extern "C" {

void* ProbeCreateUser()
{
    return new ModuleUser;
}

void ProbeDeleteUser(void* user)
{
    delete static_cast<ModuleUser*>(user);
}

int ProbeModulesMade()
{
    return made;
}

int ProbeModulesReleased()
{
    return released;
}

// With the lock taken, the thread waits for it as soon as it runs.
void* ProbeStartThread(bool waitsForLock)
{
    static YLock& lock = *new YLock;
    auto* worker = new Worker;
    if (waitsForLock) {
        lock.Enter(-1);
        worker->lock = &lock;
    }
    worker->Start();
    worker->running.Enter(-1);
    return worker;
}

void ProbeDeleteThread(void* thread)
{
    delete static_cast<Worker*>(thread);
}

// What a service of another library of the framework answers; -2 when there was a failure.
int ProbeCallService(const char* path, const char* service)
{
    return Guarded("ProbeCallService", -2, [&] {
        const ModuleUser user;
        YDynamicLibrary library;
        library.Load(YString::FromUTF8(path));
        return library.CallService(service, YCallbackArgs("name"));
    });
}

} // extern "C"
#pragma GCC visibility pop
