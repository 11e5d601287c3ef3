#include "core/module_user.h"

#include "core/exception.h"
#include "core/module.h"
#include "core/sync.h"

#include <atomic>
#include <utility>

namespace {

std::atomic<YModule*> moduleInstance = nullptr;
YModuleMaker makeModule = [] { return std::unique_ptr<YModule>(new YWindowsModule); };
int users = 0;

YLock& ModuleCreationLock()
{
    static YLock& lock = *new YLock;
    return lock;
}

void CreateModule()
{
    Guarded("YCreateModuleInstance", [] { moduleInstance = makeModule ? makeModule().release() : nullptr; });
    if (YModule* const module = moduleInstance)
        Guarded("YModule::Initialize", [module] { module->Initialize(); });
}

void DestroyModule()
{
    Guarded("YDestroyModuleInstance", [] { delete moduleInstance; });
    moduleInstance = nullptr;
}

std::function<void()> TakeEndOfLastUser()
{
    YModule* const module = moduleInstance;
    return module && users == 1 ? module->TakeEnd() : nullptr;
}

} // namespace

ModuleUser::ModuleUser()
{
    const YLockGuard guard(ModuleCreationLock());
    ++users;
    if (!moduleInstance)
        CreateModule();
}

ModuleUser::~ModuleUser()
{
    // Ends run without the lock, and this user still counts: they may make others, also on threads that they wait for.
    YLockGuard guard(ModuleCreationLock());
    while (std::function<void()> end = TakeEndOfLastUser()) {
        guard.Release();
        Guarded("YModule::AtRelease", std::exchange(end, nullptr));
        guard.Take();
    }
    if (--users == 0)
        DestroyModule();
}

ModuleUser::operator bool() const
{
    return ModuleInstance() != nullptr;
}

YModule* ModuleInstance()
{
    return moduleInstance;
}

void SetModuleMaker(YModuleMaker make)
{
    const YLockGuard guard(ModuleCreationLock());
    makeModule = make;
}
