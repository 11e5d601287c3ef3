#include "core/dynamic_library.h"

#include "core/event.h"
#include "core/exception.h"
#include "core/format.h"
#include "core/module.h"
#include "core/module_user.h"
#include "platform/libraries.h"

YModule* InitializeForLibrary(const YLibraryArguments* arguments)
{
    return Guarded("YLibraryDLLInitialize", static_cast<YModule*>(nullptr), [&]() -> YModule* {
        if (!arguments)
            return nullptr;
        if (arguments->eventLock)
            ShareEventLock(*arguments->eventLock);
        const ModuleUser user; // makes the module, also when that failed before
        // Nobody tells us when the other library goes.
        static const ModuleUser& stays = *new ModuleUser;
        return stays ? ModuleInstance() : nullptr;
    });
}

YDynamicLibrary::~YDynamicLibrary()
{
    if (handle_)
        platform::FreeLibrary(handle_);
}

void YDynamicLibrary::Load(const YString& path)
{
    void* const handle = platform::LoadLibrary(path);
    if (!handle)
        throw YException(Format(Translate("Could not load library \"{0}\"."), path), YException::CannotOpen);
    if (handle_)
        platform::FreeLibrary(handle_);
    path_ = path;
    handle_ = handle;
    module_ = nullptr;
    if (YModule* const own = ModuleInstance())
        own->DLLLoaded(*this);
}

void YDynamicLibrary::Connect()
{
    using Initialize = YModule* (*)(const YLibraryArguments*);
    const auto initialize = reinterpret_cast<Initialize>(GetFunction("YLibraryDLLInitialize"));
    const YLibraryArguments arguments = {nullptr, &EventLock(), path_};
    module_ = initialize ? initialize(&arguments) : nullptr;
}

void* YDynamicLibrary::GetFunction(const YString& name) const
{
    CheckLoaded();
    return platform::FindFunction(handle_, name);
}

int YDynamicLibrary::CallService(const char* name, const YCallbackArgs& arguments) const
{
    CheckLoaded();
    if (!module_)
        throw YException(Translate("The library does not support Arbenlo service access."));
    return module_->CallService(name, arguments);
}

void YDynamicLibrary::CheckLoaded() const
{
    if (!handle_)
        throw YException(Translate("Dynamic link library has not been loaded."));
}
