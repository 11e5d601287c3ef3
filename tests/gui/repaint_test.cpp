// What is painted after a change must look like everything painted afresh, and be no more than the change needs.

#include "gui/band_layouts.h"
#include "gui/panel.h"
#include "platform/window_record.h"
#include "tests/support/dice.h"
#include "tests/support/plain_window.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Names and sizes of what was painted.
std::vector<std::string> painted;

// Shows its value; without a background what lies below shines through.
class Picture final : public YControl {
public:
    Picture(YControl* parent, const YString& name, bool hasBackground = true) : YControl(parent, name)
    {
        SetControlType(hasBackground ? YControlType::Control : YControlType::Static);
        isInteractive = true;
        layoutRatio = {0, 0};
        ApplyDefaultSize();
    }
    void SetValue(int value)
    {
        value_ = value;
        Invalidate();
    }
    void Paint(YDrawer& drawer) override
    {
        // The clip, not the control's own size, goes into the record: it tells how much was really
        // repainted, such as 10x15 of a 60x20 picture.
        const YRect clip = drawer.GetClipRect();
        painted.push_back(GetID().ToStdString() + " " + std::to_string(clip.Width()) + "x" +
                          std::to_string(clip.Height()));
        // The gradient spans the whole painted rectangle even when the clip is smaller, so a
        // partial repaint gives a pixel the same colour as a full one. Being blended, it also
        // shows when it is laid twice over the same pixels without painting afresh what is below.
        const YRect rect = GetPaintedRect();
        const auto shade = static_cast<uint8_t>(value_);
        drawer.FillRectangleGradient(rect, YColor(shade, 200, 80, 150), YColor(80, shade, 200, 150), YDrawer::Vertical,
                                     YColorOp::Alphablend);
        drawer.MoveTo({0, 0});
        drawer.LineTo({rect.right, rect.bottom}, YColor(255, 255, shade), YColorOp::Copy);
    }

private:
    int value_ = 0;
};

// Panels in a row, each with some controls in a column, others in places of their own, and all of that again inside.
void Fill(YControl& panel, Dice& dice, int depth)
{
    // The recursion ends at depth 0, where the layout gets pictures only. Starting from 2, inner
    // panels are nested at most two deep.
    YLayout& layout = panel.AddLayout<YLayoutSide>(dice.OneIn(2) ? YLayoutSide::Top : YLayoutSide::Left);
    for (int i = dice(1, 4); i > 0; --i) {
        if (depth > 0 && dice.OneIn(2)) {
            YPanel& inner = panel.Add<YPanel>("", !dice.OneIn(3));
            inner.layoutRatio = {0, 0};
            if (dice.OneIn(3))
                inner.SetCaption("Inner", YCaptionType::Normal);
            Fill(inner, dice, depth - 1);
            layout.AddControl(inner);
        } else {
            layout.AddControl(panel.Add<Picture>("", !dice.OneIn(3)));
        }
    }
    // These stay out of the layout. Positions from -10 and sizes up to 80 let them stick out of
    // the panel and lie over its other controls.
    for (int i = dice(0, 2); i > 0; --i) {
        Picture& free = panel.Add<Picture>("free", !dice.OneIn(3));
        free.isOverlay = dice.OneIn(2);
        free.SetPosition({dice(-10, 100), dice(-10, 100)});
        free.SetSize({dice(5, 80), dice(5, 80)});
    }
}

// Lists parents before their children and leaves out the control it starts with, so the window
// itself is not among those picked.
void Collect(YControl& control, std::vector<YControl*>& all)
{
    for (YControl* child : control.GetChildren()) {
        all.push_back(child);
        Collect(*child, all);
    }
}

void Send(YControl& window, platform::InputEvent::Kind kind, Dice& dice)
{
    platform::SimulateInput(window.GetDescriptor()->GetNativeWindow(),
                            {.kind = kind, .point = {dice(0, 299), dice(0, 199)}});
}

void ChangeSomething(PlainWindow& window, Dice& dice)
{
    std::vector<YControl*> all;
    Collect(window, all);
    YControl& control = *all[static_cast<size_t>(dice(0, static_cast<int>(all.size()) - 1))];
    // Rolls 14 to 17 fall to the default, so a new value comes up more often than another change.
    // A roll may also do nothing, such as a new value for a panel; that step still has to pass the
    // checks.
    switch (dice(0, 17)) {
    case 0:
        return control.SetVisible(!control.IsVisible());
    case 1:
        return control.SetEnabled(!control.IsEnabled());
    case 2:
        return control.SetSize({dice(1, 120), dice(1, 90)});
    case 3:
        return control.SetPosition({dice(-20, 150), dice(-20, 100)});
    case 4:
        return control.SetCollapsed(!control.IsCollapsed());
    case 5:
        return control.SetFocus();
    case 6:
        return Send(window, platform::InputEvent::MouseMove, dice);
    case 7:
        return Send(window, platform::InputEvent::LeftDown, dice);
    case 8:
        return Send(window, platform::InputEvent::LeftUp, dice);
    case 9:
        return control.InvalidateRect({dice(0, 30), dice(0, 30), dice(30, 60), dice(30, 60)});
    case 10:
        control.scrollOffset = {dice(-10, 10), dice(-10, 10)};
        return control.GetParent()->Relayout();
    case 11:
        // The list still holds the deleted control and its children, so nothing may use it after
        // this.
        if (control.GetChildren().Count() < 3 && all.size() > 10)
            delete &control;
        return;
    case 12:
        if (auto* const panel = dynamic_cast<YPanel*>(&control)) {
            panel->Add<Picture>("new").SetPosition({dice(0, 50), dice(0, 50)});
            panel->Relayout();
        }
        return;
    case 13:
        return window.SetSize({dice(200, 400), dice(100, 300)});
    default:
        if (auto* const picture = dynamic_cast<Picture*>(&control))
            picture->SetValue(dice(0, 255));
    }
}

// Empty when they are equal.
YRect GetDifference(const YBitmap& a, const YBitmap& b)
{
    // Pictures of different size can't be compared pixel by pixel. All of the second one counts as
    // changed, so after a resize the damage must cover the whole window.
    if (a.GetBounds() != b.GetBounds())
        return b.GetBounds();
    YRect difference;
    for (int y = 0; y < a.GetHeight(); ++y) {
        for (int x = 0; x < a.GetWidth(); ++x) {
            if (a.GetRow(y)[x] == b.GetRow(y)[x])
                continue;
            // Edges are inclusive, so one pixel is {x, y, x, y}. The first one replaces the empty
            // rectangle instead of being united with it. The result is a bounding box and may hold
            // equal pixels too.
            const YRect pixel = {x, y, x, y};
            difference = difference.IsEmpty() ? pixel : YRect::Unite(difference, pixel);
        }
    }
    return difference;
}

TEST(Repainting, ShowsWhatPaintingAllOfItShows)
{
    for (unsigned seed = 0; seed < 150; ++seed) {
        // The seed alone decides the tree and the changes, so the seed and step in a failure
        // message are enough to repeat it.
        Dice dice(seed);
        PlainWindow window;
        window.SetSize({300, 200});
        Fill(window, dice, 2);
        window.ShowModeless(nullptr);
        PlainWindow::Turn();
        const YBitmap& picture = window.GetDescriptor()->picture;
        const auto* const record = platform::InputState::Get().Find(window.GetDescriptor()->GetNativeWindow());
        for (int step = 0; step < 20; ++step) {
            const YBitmap before = picture;
            ChangeSomething(window, dice);
            // Has to be read before the turn, which paints what is damaged.
            const YRect damage = record->damage;
            PlainWindow::Turn();
            const YBitmap ordinary = picture;
            // Paints into the same picture that the turn painted into, which is why the ordinary
            // result is copied first. The box of changed pixels must lie in the damage, and
            // painting everything must change nothing more.
            static_cast<YWindowRoot&>(window).PaintInvalidated(true);
            const YRect changed = GetDifference(before, ordinary);
            ASSERT_TRUE(changed.IsEmpty() || damage.Contains(changed)) << "seed " << seed << ", step " << step;
            ASSERT_TRUE(GetDifference(ordinary, picture).IsEmpty()) << "seed " << seed << ", step " << step;
        }
    }
}

// Two meters at the ends of a row, and something over the second one.
struct Meters : testing::Test {
    Meters()
    {
        YLayout& row = window.AddLayout<YLayoutTop>();
        for (Picture* picture : {&first, &between, &last})
            row.AddControl(*picture);
        overlay.isOverlay = true;
        overlay.SetSize({100, 10});
        window.ShowModeless(nullptr);
        PlainWindow::Turn();
        // Last has its place only after the row was laid out, so the overlay follows in a second
        // turn. At 40 to the right it covers the last 20 columns of a 60 wide picture.
        overlay.SetPosition({last.GetPosition().x + 40, last.GetPosition().y});
        PlainWindow::Turn();
        // The record is shared by the whole file, so what earlier tests and the opening left in it
        // must go.
        painted.clear();
    }
    std::vector<std::string> TakePainted()
    {
        PlainWindow::Turn();
        return std::exchange(painted, {});
    }

    PlainWindow window;
    Picture& first = window.Add<Picture>("first");
    Picture& between = window.Add<Picture>("between");
    Picture& last = window.Add<Picture>("last");
    Picture& overlay = window.Add<Picture>("overlay");
};

TEST_F(Meters, RepaintNoMoreThanThemselves)
{
    EXPECT_THAT(TakePainted(), IsEmpty());
    first.SetValue(1);
    EXPECT_THAT(TakePainted(), ElementsAre("first 60x20"));
    // Columns 10 to 19 are 10 wide; rows 5 to 100 are cut off at the picture's last row, 19, which
    // leaves 15.
    first.InvalidateRect({10, 5, 19, 100});
    EXPECT_THAT(TakePainted(), ElementsAre("first 10x15"));
    first.SetValue(2);
    last.SetValue(2);
    // The picture between the two isn't painted, so their areas are not merged into one. The
    // overlay has to follow last, but only with the part that lies in last's 60x20.
    EXPECT_THAT(TakePainted(), ElementsAre("first 60x20", "last 60x20", "overlay 20x10"));
}

} // namespace
