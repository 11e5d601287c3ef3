/*
 * Hands out a view of a constant array without copying it.
 */
#include "resources/built_in_package.h"

namespace {

constexpr uint8_t Package[] = {
#include "built_in_package.inc"
};

} // namespace

std::span<const uint8_t> GetBuiltInPackage()
{
    return Package;
}
