/*
 * Loads libraries, finds functions in them and finds the file of this code itself, by the system's
 * dl functions.
 */
#include "platform/libraries.h"

#include "core/buffer.h"
#include "platform/files.h"

#include <cstdlib>
#include <dlfcn.h>

namespace platform {

namespace {

YString FindOwnLibrary()
{
    Dl_info info;
    if (dladdr(reinterpret_cast<const void*>(&GetOwnLibraryPath), &info) == 0 || !info.dli_fname)
        return {};
    char* const path = realpath(info.dli_fname, nullptr);
    // Without a resolved path the loader's own name for the file has to do.
    const YString found = FromFileName(path ? path : info.dli_fname);
    std::free(path);
    return found;
}

} // namespace

const YString& GetOwnLibraryPath()
{
    static const YString& path = *new YString(FindOwnLibrary());
    return path;
}

void* LoadLibrary(const YString& path)
{
    // RTLD_NOW makes a missing function fail here, not at a later call.
    return dlopen(ToFileName(path).c_str(), RTLD_NOW | RTLD_LOCAL);
}

void* FindFunction(void* library, const YString& name)
{
    return dlsym(library, reinterpret_cast<const char*>(name.ToNarrow(true).Data()));
}

void FreeLibrary(void* library)
{
    dlclose(library);
}

} // namespace platform
