/*
 * Checks how a text trades width for height, first with the measuring functions and then with a
 * control that is free to choose its proportions. The expected pixels belong to the fonts of the
 * default style and change with them.
 */
#include "gui/static.h"
#include "gui/text_measure.h"
#include "tests/support/plain_window.h"

namespace {

const YString Text = "The ceiling keeps every peak of the mix below the chosen level.";

TEST(TextMeasure, TradesWidthForHeight)
{
    YFont& font = YWindows::Require().GetDefaultStyle().GetFont(YStdFont::Normal, nullptr, 0);
    EXPECT_EQ(MeasureText(font, Text), (YSize{384, 15}));
    EXPECT_EQ(GetMinimalTextWidth(font, Text, 0), 43);
    const struct {
        int width, height, used;
    } wrapped[] = {{80, 90, 72}, {120, 60, 105}, {200, 30, 191}};
    for (const auto& [width, height, expected] : wrapped) {
        int used = 0;
        EXPECT_EQ(MeasureTextHeight(font, Text, width, used, 0), height) << width;
        EXPECT_EQ(used, expected) << width;
    }
    // The opposite question. For 60 pixels, four lines of 15, the answer is 104, one less than the
    // 105 used above: the text can be wrapped more narrowly without growing higher.
    const struct {
        int height, width;
    } narrowest[] = {{30, 191}, {60, 104}, {90, 72}};
    for (const auto& [height, width] : narrowest)
        EXPECT_EQ(GetWidthForHeight(font, Text, height, 0), width) << height;
}

TEST(PlasticSize, FollowsTheProportionsOfTheScreen)
{
    YStaticMultiLine text(nullptr, "", Text);
    text.SetControlType(YControlType::Empty);
    text.ChangeContent().borders = YPoint{4, 2};
    text.isPlastic = text.adaptsPlasticSize = text.hasExactSize = true;
    LayOut(text);
    EXPECT_EQ(text.GetMinimalSize(), (YSize{112, 64}));
    EXPECT_TRUE(text.isPlastic);
}

} // namespace
