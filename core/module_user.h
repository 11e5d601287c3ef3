#pragma once

#include <memory>

class YModule;

// Keeps the library's module alive. The first user makes it, the last one releases it; a later one makes it again.
// Every instance that a host holds owns one.
class ModuleUser {
public:
    ModuleUser();
    ~ModuleUser();
    ModuleUser(const ModuleUser&) = delete;
    ModuleUser& operator=(const ModuleUser&) = delete;

    // False when the module can't be made.
    explicit operator bool() const;
};

// Null while nobody uses the library.
YModule* ModuleInstance();

// What makes the module: a YWindowsModule, until the product sets its own. Null: the library can't be used.
using YModuleMaker = std::unique_ptr<YModule> (*)();
void SetModuleMaker(YModuleMaker make);
