#pragma once

#include "core/callback_args.h"
#include "core/string.h"

class YModule;
class YSynchronizer;

// What a library of the framework hands to another that it has loaded, in a call of its export YLibraryDLLInitialize.
// The answer is the other's module, or null.
struct YLibraryArguments {
    const void* allocator = nullptr; // unused: here all libraries of a process share one heap
    YSynchronizer* eventLock = nullptr;
    YString path;
};
// What that export does: the caller becomes a user of our module that stays.
YModule* InitializeForLibrary(const YLibraryArguments* arguments);

// A library of the framework that this one uses.
class YDynamicLibrary {
public:
    YDynamicLibrary() = default;
    ~YDynamicLibrary();
    YDynamicLibrary(const YDynamicLibrary&) = delete;
    YDynamicLibrary& operator=(const YDynamicLibrary&) = delete;

    // Loads it and introduces it to our module.
    void Load(const YString& path);
    // Asks for its module; it may have none.
    void Connect();

    // Null when it exports no such function.
    void* GetFunction(const YString& name) const;
    int CallService(const char* name, const YCallbackArgs& arguments) const;

private:
    void CheckLoaded() const;

    YString path_;
    void* handle_ = nullptr;
    YModule* module_ = nullptr;
};
