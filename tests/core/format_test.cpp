/*
 * Checks how numbered placeholders are filled, with their signs, widths, hexadecimal digits and
 * decimals, and that malformed templates give bounded output. Of the templates here, only one that
 * ends inside a placeholder is refused.
 */
#include "core/format.h"
#include "tests/support/failure.h"

#include <gtest/gtest.h>

TEST(Format, FillsPlaceholders)
{
    // Arguments go by number, not by order. With x and 02, 255 becomes FF and 16 becomes 10. A
    // plus shows the sign of positive numbers, but what rounds to zero gets no sign, so 5e-16 and
    // -5e-16 both give 0.00. A missing argument leaves nothing.
    const struct {
        YString text;
        const char* expected;
    } cases[] = {
        {Format("{0}{2}({1} dB/oct)", "Low-pass", "24", " 2"), "Low-pass 2(24 dB/oct)"},
        {Format("{2}{0}{1}", "a", "b", "c"), "cab"},
        {Format("{{0}}"), "{0}"},
        {Format("{0:04}-{1:02}-{2:02}", 2013, 7, 5), "2013-07-05"},
        {Format("{0x;02}{1x;02}{2x;02}{3x;02}", 255, 0, 16, 128), "FF001080"},
        {Format("{0:03}", -5), "-005"},
        {Format("{0}{1} ({2+} cents)", "C", 4, 12), "C4 (+12 cents)"},
        {Format("{+0.2} dB", 3.14159), "+3.14 dB"},
        {Format("{+0.2} dB", 0.0), "0.00 dB"},
        {Format("{+0.2} dB", 5e-16), "0.00 dB"},
        {Format("{+0.2} dB", -5e-16), "0.00 dB"},
        {Format("{0}", 2.5), "2.5000"},
        {Format("{0} of {1}", "x"), "x of "},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(text, expected);
    EXPECT_EQ(FailureOf([] { Format("Value: {0"); }), "0 Formatting string ends in an argument specification.");
}

// Templates also come from the files of users.
TEST(Format, SurvivesForeignTemplates)
{
    // Numbers without an argument vanish, below zero as well as far above.
    EXPECT_EQ(Format("{-1}a{40}b{0}", "x"), "abx");
    EXPECT_EQ(Format("100}", 5), "100}");
    // A width of 99 is cut so that the result has 62 characters.
    EXPECT_EQ(Format("{0:099}", 5).Length(), 62);
    EXPECT_EQ(Format("{0:0-9}", 5), "5");
    EXPECT_EQ(Format("{0.99}", 0.5), "0.5");
    YTextFormatPtr format("{0}");
    // Far more arguments than the template uses must neither do harm nor replace the first.
    for (int i = 0; i < 40; ++i)
        format.ArgInt64(i);
    EXPECT_EQ(format.GetText(), "0");
}
