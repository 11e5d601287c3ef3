#include "resources/built_in_package.h"

constexpr uint8_t Package[] = {
#include "built_in_package.inc"
};

std::span<const uint8_t> GetBuiltInPackage()
{
    return Package;
}
