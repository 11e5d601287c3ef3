#include "core/module.h"

#include "core/data_folder.h"
#include "core/dynamic_library.h"
#include "core/editor_link.h"
#include "core/exception.h"
#include "core/file.h"
#include "core/path.h"
#include "platform/libraries.h"
#include "platform/programs.h"

#include <string_view>

namespace {

bool IsSameName(std::string_view a, std::string_view b)
{
    const auto lower = [](char ch) { return ch >= 'A' && ch <= 'Z' ? ch + 'a' - 'A' : ch; };
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [&](char left, char right) { return lower(left) == lower(right); });
}

YString FirstText(const YCallbackArgs& arguments)
{
    return YString::InitFromCString(arguments.Pointer<const char>(0));
}

int ServeConfiguration(YModule&, const YCallbackArgs& arguments)
{
    EditorLink.adoptWindowSystem(arguments.Pointer<void>(0));
    return 0;
}

int ServeCreateStyle(YModule& module, const YCallbackArgs& arguments)
{
    return static_cast<YWindowsModule&>(module).CreateStyle(FirstText(arguments));
}

int ServeRegisterStyle(YModule& module, const YCallbackArgs& arguments)
{
    static_cast<YWindowsModule&>(module).RegisterStyle(arguments.Pointer<void>(0) != nullptr);
    return 0;
}

std::span<const uint8_t> globalResourcePackage;

} // namespace

void RegisterGlobalResourcePackage(std::span<const uint8_t> package)
{
    globalResourcePackage = package;
}

YModule::YModule()
{
    GetDataFolderNames() = {};
}

YModule::~YModule()
{
    platform::CollectEndedPrograms();
}

void YModule::Initialize()
{
    Guarded("YModule::Initialize", [this] {
        filePath = platform::GetOwnLibraryPath();
        YString& dataName = GetDataFolderNames().data;
        if (dataName.IsEmpty())
            dataName = RemoveExtension(filePath);
        const YString packagePath = ChangeExtension(filePath, "yrf");
        if (!globalResourcePackage.empty())
            resources_.ReadFromMemory(globalResourcePackage);
        else if (PathExists(packagePath))
            resources_.ReadFromFile(packagePath);
    });
}

void YModule::DLLLoaded(YDynamicLibrary& library)
{
    Guarded("YModule::DLLLoaded", [&] { library.Connect(); });
}

void YModule::RegisterService(const char* name, YServiceFunction function)
{
    if (serviceCount_ == MaximumServices)
        throw YException("Too many services.");
    services_[serviceCount_++] = {name, function};
}

int YModule::CallService(const char* name, const YCallbackArgs& arguments)
{
    if (!name)
        return -1;
    if (IsSameName(name, "YRegisterAllPlugins")) {
        RegisterAllPlugins(FirstText(arguments));
        return 0;
    }
    for (int i = 0; i < serviceCount_; ++i) {
        if (IsSameName(name, services_[i].name))
            return services_[i].function(*this, arguments);
    }
    return -1;
}

void YModule::AtRelease(std::function<void()> end)
{
    const YLockGuard guard(endsLock_);
    ends_.Add(std::move(end));
}

std::function<void()> YModule::TakeEnd()
{
    const YLockGuard guard(endsLock_);
    if (ends_.IsEmpty())
        return {};
    std::function<void()> end = std::move(ends_[ends_.Count() - 1]);
    ends_.Truncate(ends_.Count() - 1);
    return end;
}

void YWindowsModule::DLLLoaded(YDynamicLibrary& library)
{
    YModule::DLLLoaded(library);
    Guarded("YWindowsModule::DLLLoaded", [&] {
        if (void* const windowSystem = EditorLink.windowSystem())
            library.CallService("YWindowsConfiguration", YCallbackArgs(windowSystem));
    });
}

void YWindowsModule::Initialize()
{
    YModule::Initialize();
    RegisterService("YWindowsConfiguration", ServeConfiguration);
    RegisterService("YWindowsCreateStyle", ServeCreateStyle);
    RegisterService("YWindowsRegisterStyle", ServeRegisterStyle);
}
