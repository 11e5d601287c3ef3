#include "core/module_user.h"

#include "core/exception.h"
#include "core/module.h"
#include "core/sync.h"

#include <atomic>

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
    const YLockGuard guard(ModuleCreationLock());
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
