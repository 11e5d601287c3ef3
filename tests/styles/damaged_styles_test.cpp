/*
 * Damages the built-in style at random and checks that it is either refused with a YException or
 * can paint controls of all types. Each round loads the package afresh, overwrites up to three
 * attributes in its index, initializes the style, and then paints and measures one widget per
 * control type. The widgets and the bitmap are shared by all rounds, while the style is not.
 */
#include "core/exception.h"
#include "gui/style_drawer.h"
#include "resources/built_in_style.h"
#include "styles/style_files.h"
#include "styles/styled_widget.h"
#include "styles/textured_style.h"
#include "tests/support/plain_window.h"

#include <gtest/gtest.h>
#include <random>

namespace {

void ListElements(YXMLItem& item, std::vector<YXMLItem*>& elements)
{
    // Everything below an item of this name is left out, so its attributes are never damaged.
    if (item.GetName() == "resources")
        return;
    // Only items with attributes are collected. The test takes a random number modulo the
    // attribute count, which must not be zero.
    if (!item.GetAttributes().IsEmpty())
        elements.push_back(&item);
    for (int i = 0; i < item.GetSubItemCount(); ++i)
        ListElements(item.GetSubItem(i), elements);
}

// Answers whatever a style asks of widgets.
class AnyWidget : public YControl, public YStyledSlider, public YStyledScrollBar, public YStyledCheckBox {
public:
    AnyWidget(YControl* parent, YControlType type) : YControl(parent, "")
    {
        SetControlType(type);
        SetSize({160, 40});
    }
    // The answers are fixed and plausible, so that whatever goes wrong while painting comes from
    // the damaged style.
    Range GetShownRange() const override { return {0.2, 0.7}; }
    bool HasValueBox() const override { return true; }
    Thumb GetThumb(int arrow, int least) const override { return {arrow, arrow + least}; }
    YCheckBoxState GetState() const override { return YCheckBoxState::On; }
    bool IsRadioButton() const override { return false; }
    Picture GetStatePicture(YCheckBoxState) const override { return {}; }
};

} // namespace

// Style files come from anywhere. Whatever numbers one holds, it is refused, or controls of all kinds can be painted.
TEST(DamagedStyles, AreRefusedOrPaint)
{
    // Texts that are no numbers, small values, the limits of a 32-bit int, a double far beyond
    // them, and one that compares unequal to itself.
    static constexpr const char* Values[] = {"",      "0",   "-1",      "1", "2147483647", "-2147483648",
                                             "1e300", "nan", "FFFFFFFF"};
    SetBuiltInStyle(GetBuiltInStyle());
    PlainWindow window;
    std::vector<AnyWidget*> widgets;
    for (int type = 0; type < ControlTypeNames.Count(); ++type)
        widgets.push_back(new AnyWidget(&window, static_cast<YControlType>(type)));
    YBitmap bitmap(160, 40, true);
    // The fixed seed gives the same damage in each run, so a round that fails can be repeated.
    // Another call of random() in between would change all rounds after it.
    std::mt19937 random(1);
    int painted = 0;
    for (int round = 0; round < 400; ++round) {
        YTexturedStyle style;
        style.SetPackage(LoadBuiltInStyle());
        std::vector<YXMLItem*> elements;
        ListElements(style.GetResources().GetIndex(), elements);
        for (int change = 0; change < 3; ++change) {
            YXMLItem& element = *elements[random() % elements.size()];
            const auto& attributes = element.GetAttributes();
            // The name is copied, since SetAttribute changes the very list it comes from.
            const YString name = attributes[static_cast<int>(random() % static_cast<size_t>(attributes.Count()))]->name;
            element.SetAttribute(name, Values[random() % std::size(Values)]);
        }
        try {
            style.Initialize();
        } catch (const YException&) {
            // Being refused is a good outcome. Exceptions of other types are not caught here and
            // fail the test.
            continue;
        }
        ++painted;
        for (AnyWidget* widget : widgets) {
            YDrawerUsingStyle drawer(*widget, style, &bitmap);
            style.PaintBackground(*widget, drawer);
            YRect content, client;
            style.ComputeClientRects(*widget, content, client);
        }
    }
    // If nearly all rounds were refused, the test would pass without painting much. More than 100
    // of the 400 have to get this far.
    EXPECT_GT(painted, 100);
}
