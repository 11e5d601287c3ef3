#include "gui/band_layouts.h"
#include "gui/static.h"
#include "tests/support/plain_window.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

std::vector<std::string> told;

std::vector<std::string> TakeTold()
{
    return std::exchange(told, {});
}

// Writes down what it hears.
class Ear : public YControl {
public:
    Ear(YControl* parent, const YString& name) : YControl(parent, name)
    {
        isInteractive = true;
        OnLeftClick.AddHandler(*this, &Ear::HearClick);
    }
    bool OnEvent(const YSystemEvent& event) override
    {
        if (event.kind != YSystemEvent::MouseMove)
            Tell(std::to_string(event.kind) + " at " + std::to_string(event.point.x) + "," +
                 std::to_string(event.point.y));
        return YControl::OnEvent(event);
    }

private:
    void HearClick(const YOnClickParams&) { Tell("click"); }
    void Tell(const std::string& what) { told.push_back(GetID().ToStdString() + " " + what); }
};

struct TwoEars : testing::Test {
    TwoEars()
    {
        YLayout& row = window.AddLayout<YLayoutLeft>();
        for (Ear* ear : {&a, &b}) {
            ear->layoutRatio.y = 0;
            row.AddControl(*ear);
        }
        window.ShowModeless(nullptr);
        PlainWindow::Turn();
        WaitUntilPressesCount();
        told.clear();
    }

    PlainWindow window;
    Ear& a = window.Add<Ear>("a");
    Ear& b = window.Add<Ear>("b");
};

TEST_F(TwoEars, HearAPressAndItsClick)
{
    window.Move(MiddleOf(b));
    EXPECT_THAT(TakeTold(), ElementsAre("b 11 at 30,10"));
    window.Press(MiddleOf(b));
    EXPECT_TRUE(b.HasFocus());
    window.Release(MiddleOf(b));
    EXPECT_THAT(TakeTold(), ElementsAre("a 17 at 0,0", "b 16 at 0,0", "b 0 at 30,10", "b 3 at 30,10", "b click"));
}

TEST_F(TwoEars, HearARightClickThroughWhichPressesPass)
{
    struct Listener : YEventTarget {
        void Hear(const YOnClickParams&) { ++count; }
        int count = 0;
    } listener;
    b.OnRightClick.AddHandler(listener, &Listener::Hear);
    b.isPassThrough = true;
    window.Do({.kind = platform::InputEvent::RightDown, .point = MiddleOf(b)});
    window.Do({.kind = platform::InputEvent::RightUp, .point = MiddleOf(b)});
    EXPECT_EQ(listener.count, 1);
}

TEST_F(TwoEars, KnowWhoIsUnderThePointerAfterADrag)
{
    window.Click(MiddleOf(b));
    EXPECT_TRUE(b.IsMouseInside());
    window.Press(MiddleOf(b));
    window.Move(MiddleOf(a));
    EXPECT_TRUE(b.IsMouseInside());
    window.Release(MiddleOf(a));
    EXPECT_FALSE(b.IsMouseInside());
    EXPECT_TRUE(a.IsMouseInside());
}

} // namespace
