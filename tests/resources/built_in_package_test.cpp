/*
 * Opens the built-in package of pictures, compares some entries with known sizes and offsets, and
 * checks that a module takes its resources from the package that is registered.
 */
#include "core/byte_order.h"
#include "core/module.h"
#include "core/module_user.h"
#include "graphics/bitmap.h"
#include "resources/built_in_package.h"
#include "streams/resource_container.h"

#include <gtest/gtest.h>

TEST(BuiltInPackage, HoldsThePicturesOfBandsAndFilters)
{
    const std::span<const uint8_t> package = GetBuiltInPackage();
    ASSERT_EQ(package.size(), 41958u);
    EXPECT_EQ(LittleEndian32(&package[4]), 1736u);
    YResourceContainer container;
    container.ReadFromMemory(package);

    const struct {
        YString id;
        int width, height, bytes;
        const uint8_t* place;
    } cases[] = {
        {"LOGO", 32, 32, 4140, &package[1748]},
        {"MultiBandBypass1", 11, 11, 528, &package[1748 + 6780]},
        {"Eqpeak", 26, 16, 1682, &package[1748 + 22446]},
        {"Eqeqpoint10", 19, 19, 1462, &package[1748 + 38748]},
    };
    for (const auto& [id, width, height, bytes, place] : cases) {
        YMemoryStream stream = container.GetResource(id).AttachStream();
        EXPECT_EQ(stream.GetSize(), bytes);
        // The stream starts at the very address within the package, so the container hands out the
        // data in place instead of copying it.
        EXPECT_EQ(stream.GetCurrentData(), place) << id.ToStdString();
        YBitmap bitmap;
        LoadBitmapResource(bitmap, container.GetResource(id), false);
        EXPECT_EQ(bitmap.GetWidth(), width);
        EXPECT_EQ(bitmap.GetHeight(), height);
    }
}

TEST(BuiltInPackage, BelongsToTheModule)
{
    // Registered before the first user of the module appears. The inner block ends that user
    // before the empty package is registered, so the second user finds a module without resources.
    // The lower-case name has to find the entry LOGO.
    RegisterGlobalResourcePackage(GetBuiltInPackage());
    {
        const ModuleUser user;
        EXPECT_TRUE(ModuleInstance()->GetResources().HasResource("logo"));
    }
    RegisterGlobalResourcePackage({});
    const ModuleUser user;
    EXPECT_TRUE(ModuleInstance()->GetResources().IsEmpty());
}
