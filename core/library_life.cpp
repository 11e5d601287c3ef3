#include "core/library_life.h"

#include "core/exception.h"
#include "core/module_user.h"
#include "core/thread.h"
#include "platform/event_loop.h"
#include "platform/libraries.h"

#include <cstdio>

LibraryLife::LibraryLife(void (*connect)()) noexcept
{
    const bool attached = Guarded("LibraryLife", false, [&] {
        platform::GetOwnLibraryPath();
        connect();
        return true;
    });
    if (attached)
        return;
    std::fputs("Fatal exception occured. Please contact the developer.\n", stderr);
    SetModuleMaker(nullptr);
}

LibraryLife::~LibraryLife()
{
    platform::EventLoop::Get().OnProcessEnd();
    YThread::StopAll(1000);
}
