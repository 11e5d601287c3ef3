#pragma once

#include "core/callback_args.h"
#include "core/containers.h"
#include "core/string.h"
#include "core/sync.h"
#include "streams/resource_container.h"

#include <functional>
#include <span>

class YDynamicLibrary;
class YModule;

using YServiceFunction = int (*)(YModule& module, const YCallbackArgs& arguments);

// The one object of the library in a process: what it knows of itself, and what it offers other libraries of the
// framework by name. These read the list of services directly, so its place and size stay as they are.
class YModule {
public:
    YModule();
    virtual ~YModule();
    YModule(const YModule&) = delete;
    YModule& operator=(const YModule&) = delete;

    // For a library that this one has just loaded: makes it share our event lock.
    virtual void DLLLoaded(YDynamicLibrary& library);
    virtual void Initialize();
    virtual void RegisterAllPlugins(const YString& /*path*/) {}

    // The name stays the caller's; names are compared without case.
    void RegisterService(const char* name, YServiceFunction function);
    // -1 when there is no such service.
    int CallService(const char* name, const YCallbackArgs& arguments);

    // Whoever starts something for the whole process registers its end here, from any thread. The last ends first.
    // Ends may use the library, and so may threads that they wait for.
    void AtRelease(std::function<void()> end);
    // Takes the end that is next away; empty when none is left.
    std::function<void()> TakeEnd();

    // The package that is built in, else the one beside the library.
    const YResourceContainer& GetResources() const { return resources_; }

    YString filePath; // of the library

private:
    static constexpr int MaximumServices = 64;
    struct Service {
        const char* name;
        YServiceFunction function;
    };

    Service services_[MaximumServices] = {};
    int32_t serviceCount_ = 0;
    YLock endsLock_;
    YArray<std::function<void()>> ends_;
    YResourceContainer resources_;
};

// For the modules made from now on. The bytes must outlive them.
void RegisterGlobalResourcePackage(std::span<const uint8_t> package);

// The module of a library with windows. It reaches them through the editor link.
class YWindowsModule : public YModule {
public:
    void DLLLoaded(YDynamicLibrary& library) override;
    void Initialize() override;

    virtual int CreateStyle(const YString& /*name*/) { return 0; }
    virtual void RegisterStyle(bool /*flag*/) {}
};
