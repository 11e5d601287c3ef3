#pragma once

#include "core/module.h"

// The product's module: names its folders.
class Module final : public YWindowsModule {
public:
    void Initialize() override;
};
