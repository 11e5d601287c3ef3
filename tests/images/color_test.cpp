/*
 * Pins down how colours turn into hue, saturation and value and into hexadecimal text, and what is
 * lost on the way back. Values are compared whole, so alpha has to survive too.
 */
#include "graphics/color.h"

#include <gtest/gtest.h>

TEST(Color, HueSaturationAndValueComeBackNearlyExact)
{
    // The hue circle has 256 steps, so 50 of blue turn red back by 8, to 248. On return 248 * 6 is
    // 5 * 256 + 208, which leaves 255 - 208 = 47 of blue.
    const struct {
        YColor color;
        YColor::HSV hsv;
        YColor back;
    } cases[] = {
        {YColor(255, 0, 0), {0, 255, 255}, YColor(255, 0, 0)},
        {YColor(255, 0, 50), {248, 255, 255}, YColor(255, 0, 47)},
        {YColor(255, 0, 1), {0, 255, 255}, YColor(255, 0, 0)},
        {YColor(200, 100, 50), {14, 191, 200}, YColor(200, 99, 50)},
        {YColor(0, 0, 255), {170, 255, 255}, YColor(0, 3, 255)},
        {YColor(77, 77, 77, 9), {0, 0, 77}, YColor(77, 77, 77, 9)},
    };
    for (const auto& [color, hsv, back] : cases) {
        EXPECT_EQ(color.GetHSV(), hsv) << std::hex << color.Value();
        YColor result = color;
        result.SetHSV(hsv);
        EXPECT_EQ(result.Value(), back.Value()) << std::hex << color.Value();
    }
}

TEST(Color, IsWrittenAsEightDigits)
{
    EXPECT_EQ(YColor(0x12, 0xAB, 0, 0xFF).ToHexString(), "12AB00FF");
    EXPECT_EQ(YColor().ToHexString(), "00000000");
}

TEST(Color, IsReadFromText)
{
    // Only eight characters carry alpha. Seven digits keep their low 24 bits, so the leading 1
    // drops out. Reading stops at a wrong digit: FF0000zz is the number 0x00FF0000, whose bytes
    // give green 255 and alpha 0.
    const struct {
        const char* text;
        YColor color;
    } cases[] = {
        {"FF000080", {255, 0, 0, 128}}, {"00ff00", {0, 255, 0}},         {"1234567", {0x23, 0x45, 0x67}},
        {"FF0000zz", {0, 255, 0, 0}},   {"12345678", {18, 52, 86, 120}}, {"", {0, 0, 0}},
    };
    for (const auto& [text, color] : cases)
        EXPECT_EQ(ParseHexColor(text).Value(), color.Value()) << text;
}
