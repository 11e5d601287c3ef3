#pragma once

#include "core/module.h"

// The product's module: names its folders. Another plug-in needs one of its own: in the same folder they would replace
// each other's default settings.
class Module final : public YWindowsModule {
public:
    void Initialize() override;
};
