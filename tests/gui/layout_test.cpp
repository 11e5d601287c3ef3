// Random controls in random layouts, in exactly the room that was measured for them: nothing stands outside, nothing is
// smaller than it must be, nothing overlaps; and arranged again, nothing moves.

#include "gui/corner_layout.h"
#include "gui/grid_layout.h"
#include "gui/panel.h"
#include "gui/switch_layout.h"
#include "tests/support/dice.h"
#include "tests/support/plain_window.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

// Its content has a fixed size, so the room that it needs doesn't depend on a text or a font.
class Box final : public YControl {
public:
    Box(YControl* parent, YSize content) : YControl(parent), content_(content) { SetControlType(YControlType::Empty); }
    YSize GetContentSize() override { return content_; }

private:
    YSize content_;
};

Box& AddBox(YControl& parent, Dice& dice)
{
    Box& box = *new Box(&parent, {dice(1, 80), dice(1, 40)});
    // About half of the ratios are 0 and the others vary widely, separately for each direction.
    box.layoutRatio = {dice.OneIn(2) ? 0 : dice(1, 200), dice.OneIn(2) ? 0 : dice(1, 200)};
    if (dice.OneIn(4))
        box.layoutBorder = {dice(0, 10), dice(0, 10)};
    if (dice.OneIn(8))
        box.SetVisible(false);
    // May be less than the content, such as 1 by 1 for a content of 80 by 40. The layouts must
    // keep to the minimal size nevertheless.
    if (dice.OneIn(4))
        box.SetSize({dice(1, 120), dice(1, 60)});
    return box;
}

// The assertions leave only this function, so callers wrap it in ASSERT_NO_FATAL_FAILURE to stop
// as well. Hidden children are skipped, as they claim no room.
void ExpectOrder(const YControl& panel)
{
    // Right and bottom belong to the rectangle: a width of 100 reaches from 0 to 99.
    const YRect room = {0, 0, panel.GetSize().width - 1, panel.GetSize().height - 1};
    std::vector<const YControl*> seen;
    for (const YControl* child : panel.GetChildren()) {
        if (!child->IsVisible())
            continue;
        const YRect rect = child->GetRectInParent();
        ASSERT_TRUE(room.Contains(rect)) << child->GetID().ToStdString() << " stands outside";
        ASSERT_GE(rect.Width(), child->GetMinimalSize().width);
        ASSERT_GE(rect.Height(), child->GetMinimalSize().height);
        // Compared only with those before it, which checks each pair once.
        for (const YControl* other : seen)
            ASSERT_TRUE(YRect::Intersect(rect, other->GetRectInParent()).IsEmpty());
        seen.push_back(child);
    }
}

// Hidden children are listed too, so the lists of two runs match entry by entry.
std::vector<YRect> GetPlaces(const YControl& panel)
{
    std::vector<YRect> places;
    for (const YControl* child : panel.GetChildren())
        places.push_back(child->GetRectInParent());
    return places;
}

void AddBands(YControl& panel, Dice& dice)
{
    // These loops count down so that the number is rolled once, at the start. In the condition it
    // would be rolled again in every round.
    for (int layout = dice(1, 4); layout > 0; --layout) {
        YLayout& band = panel.AddLayout<YLayoutSide>(static_cast<YLayoutSide::Side>(dice(0, 3)));
        band.layoutSpace = dice(0, 3);
        for (int i = dice(0, 4); i > 0; --i)
            band.AddControl(AddBox(panel, dice));
    }
    // Added after the bands and takes the room that they leave. Like them, it may stay empty.
    YLayout& rest = panel.AddLayout<YLayoutClient>(dice.OneIn(2) ? YLayoutClient::Row : YLayoutClient::Column);
    for (int i = dice(0, 4); i > 0; --i)
        rest.AddControl(AddBox(panel, dice));
}

void AddGrid(YControl& panel, Dice& dice)
{
    YLayoutGrid& grid = panel.AddLayout<YLayoutGrid>(dice(1, 5), 0);
    grid.fillsHeight = dice.OneIn(2);
    grid.columnGroup = dice(0, 3);
    for (int i = dice(1, 12); i > 0; --i) {
        Box& box = AddBox(panel, dice);
        grid.AddControl(box);
        // The span may be wider than the grid, such as 3 in a grid of one column.
        if (dice.OneIn(4))
            grid.SetControlSpan(box, dice(1, 3), true);
    }
}

void AddCorners(YControl& panel, Dice& dice)
{
    YLayoutCorner& corners = panel.AddLayout<YLayoutCorner>();
    for (int corner = 0; corner < 4; ++corner) {
        if (dice.OneIn(2))
            corners.SetCorner(static_cast<YLayoutCorner::Corner>(corner), AddBox(panel, dice));
    }
    for (int side = 0; side < 4; ++side) {
        for (int i = dice(0, 3); i > 0; --i)
            corners.GetEdge(static_cast<YLayoutSide::Side>(side)).AddControl(AddBox(panel, dice));
    }
    panel.SetClientControl(&AddBox(panel, dice));
}

// The parameter is the function that fills the panel, so one test body serves all the
// arrangements.
class RandomLayouts : public testing::TestWithParam<void (*)(YControl&, Dice&)> {};

TEST_P(RandomLayouts, FitIntoWhatWasMeasured)
{
    for (unsigned seed = 0; seed < 4000; ++seed) {
        Dice dice(seed);
        YPanel panel(nullptr, "panel", false);
        GetParam()(panel, dice);
        LayOut(panel);
        // Panel and dice are new for each seed, so the printed seed is enough to build the same
        // panel again.
        ASSERT_NO_FATAL_FAILURE(ExpectOrder(panel)) << "seed " << seed;
        const std::vector<YRect> places = GetPlaces(panel);
        // Arranged a second time with nothing changed. A layout that took its own results for
        // wishes would drift here.
        LayOut(panel);
        ASSERT_EQ(GetPlaces(panel), places) << "seed " << seed;
        // A fatal failure inside a called function ends only that function, so one raised while
        // filling or laying out the panel has to be noticed here.
        if (HasFatalFailure()) {
            ADD_FAILURE() << "seed " << seed;
            return;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(, RandomLayouts, testing::Values(AddBands, AddGrid, AddCorners));

TEST(GridLayout, GoesOnWhereItWasWhenControlsLeave)
{
    YPanel panel(nullptr);
    YLayoutGrid& grid = panel.AddLayout<YLayoutGrid>(2, 4);
    const auto add = [&] {
        YControl& control = panel.Add<YControl>("");
        grid.AddControl(control);
        return &control;
    };
    YControl& below = panel.Add<YControl>("");
    grid.SetCell(0, 3, below);
    const YControl* const first = add();
    // Leaves between the first and the second addition. With two columns, the third control is two
    // cells after the first, so it stands in the same column one row lower. If the grid had gone
    // back by a cell, it would be in the other column.
    delete &below;
    add();
    const YControl* const third = add();
    LayOut(panel);
    EXPECT_EQ(grid.GetControls().Count(), 3); // nobody was thrown out
    EXPECT_EQ(third->GetRectInParent().left, first->GetRectInParent().left);
    EXPECT_GT(third->GetRectInParent().top, first->GetRectInParent().bottom);
}

TEST(GridLayout, MovesAControlToAnotherCell)
{
    YPanel panel(nullptr);
    YLayoutGrid& grid = panel.AddLayout<YLayoutGrid>(2, 2);
    YControl& moved = panel.Add<YControl>("");
    YControl& replaced = panel.Add<YControl>("");
    grid.SetCell(0, 0, replaced);
    grid.SetCell(0, 1, moved);
    grid.SetCell(1, 1, panel.Add<YControl>(""));
    LayOut(panel);
    const YPoint first = replaced.GetPosition();
    // The cell is taken already. The moved control gives up its old cell and pushes out the one
    // that was here, so 2 of the 3 remain in the grid. The replaced one is still a child of the
    // panel.
    grid.SetCell(0, 0, moved);
    LayOut(panel);
    EXPECT_EQ(moved.GetPosition(), first);
    EXPECT_EQ(grid.GetControls().Count(), 2);
}

TEST(GridLayout, TakesNonsenseForTheNearestSense)
{
    // Too few and too many columns, with a negative space. Every fifth control, from the first on,
    // asks for a span of 1000 and the others for 0. Whatever the grid makes of it, the usual order
    // must hold.
    for (const int columns : {-1, 0, 1000}) {
        YPanel panel(nullptr);
        YLayoutGrid& grid = panel.AddLayout<YLayoutGrid>(columns, -1);
        for (int i = 0; i < 70; ++i) {
            YControl& control = panel.Add<YControl>("");
            grid.AddControl(control);
            grid.SetControlSpan(control, i % 5 ? 0 : 1000, true);
        }
        LayOut(panel);
        ASSERT_NO_FATAL_FAILURE(ExpectOrder(panel)) << columns;
    }
}

} // namespace
