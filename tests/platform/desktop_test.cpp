#include "platform/screen.h"
#include "platform/window.h"
#include "tests/support/desktop.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace platform;
using testing::ElementsAre;

namespace {

// Shows one colour and writes down its input.
class Picture final : public WindowClient {
public:
    Picture(const YRect& rect, uint32_t color) : window(*this, "picture", rect, false), color_(color) {}

    bool OnInput(const InputEvent& event) override
    {
        inputs.push_back(event);
        return uses && uses(event);
    }
    void OnPaint(const YRect& damage) override
    {
        isPainted = true;
        const YRect rect = window.GetScreenRect();
        const std::vector<uint32_t> pixels(static_cast<size_t>(rect.Width()) * static_cast<size_t>(rect.Height()),
                                           color_);
        window.Present(pixels.data(), rect.Width(), damage);
    }
    void OnResized(int width, int height) override { size = {width, height}; }
    void OnFocus(bool gained, Window*) override { hasFocus = gained; }
    void OnCaptureLost() override {}
    void OnPointerLeft() override { left = true; }
    void OnCloseAsked() override { asked = true; }
    void OnFilesDropped(const YPoint&, const YStringList& paths) override { files = paths; }
    void OnGone() override { gone = true; }

    std::function<bool(const InputEvent&)> uses;
    std::vector<InputEvent> inputs;
    YStringList files;
    YSize size;
    bool isPainted = false;
    bool hasFocus = false;
    bool left = false;
    bool asked = false;
    bool gone = false;
    Window window;

private:
    uint32_t color_;
};

constexpr uint32_t Red = 0xFFFF0000;
constexpr uint32_t Green = 0xFF00FF00;

std::vector<int> TakeKinds(Picture& picture)
{
    std::vector<int> kinds;
    for (const InputEvent& event : std::exchange(picture.inputs, {}))
        kinds.push_back(event.kind);
    return kinds;
}

} // namespace

class WindowOnDesktop : public testing::TestWithParam<bool> {
protected:
    void Show(Picture& picture, Window::Role role)
    {
        picture.isPainted = false;
        picture.window.Show(role);
        EXPECT_TRUE(desktop.Wait([&] { return picture.isPainted; }));
        desktop.Settle();
    }

    Desktop desktop{GetParam()};
};
INSTANTIATE_TEST_SUITE_P(All, WindowOnDesktop, testing::Bool(),
                         [](const auto& info) { return info.param ? "Managed" : "Bare"; });

TEST_P(WindowOnDesktop, ShowsItsPictureWhereItStands)
{
    const uint32_t host = desktop.MakeWindow({100, 100, 499, 399});
    Picture editor({0, 0, 299, 199}, Red);
    editor.window.EmbedIn(host);
    Show(editor, Window::Embedded);
    desktop.Settle();
    const YRect area = editor.window.GetScreenRect();
    EXPECT_EQ(desktop.GetPixel(area.left, area.top), Red & 0xFFFFFF);
    EXPECT_EQ(desktop.GetPixel(area.right, area.bottom), Red & 0xFFFFFF);
    EXPECT_EQ(desktop.GetPixel(area.right + 1, area.bottom), 0x404040u);

    Picture dialog({600, 300, 699, 399}, Green);
    dialog.window.SetOwner(&editor.window);
    Show(dialog, Window::Dialog);
    desktop.Settle();
    EXPECT_EQ(desktop.GetPixel(600, 300), Green & 0xFFFFFF);
    EXPECT_NE(desktop.GetPixel(599, 300), Green & 0xFFFFFF);
    dialog.window.SetRect({650, 310, 849, 409});
    desktop.Settle();
    EXPECT_EQ(desktop.GetPixel(849, 409), Green & 0xFFFFFF);
    EXPECT_EQ(dialog.window.GetScreenRect(), (YRect{650, 310, 849, 409}));
    EXPECT_EQ(dialog.size, YSize()); // it knows what it asked for
    dialog.window.Hide();
    desktop.Settle();
    EXPECT_NE(desktop.GetPixel(700, 350), Green & 0xFFFFFF);
}

TEST_P(WindowOnDesktop, HearsOfThePointer)
{
    Picture window({200, 200, 399, 399}, Red);
    Show(window, Window::Dialog);
    window.window.ReportLeaving();
    desktop.MovePointer(250, 260);
    desktop.Settle();
    TakeKinds(window);

    desktop.Click(1);
    desktop.Click(1);
    desktop.Click(1);
    desktop.Click(3);
    desktop.Click(2);
    desktop.Click(4);
    desktop.Click(5);
    desktop.Settle();
    EXPECT_EQ(window.inputs.at(0).point, (YPoint{50, 60}));
    EXPECT_EQ(window.inputs.at(0).modifiers, LeftButton);
    EXPECT_EQ(window.inputs.at(1).modifiers, 0);
    EXPECT_EQ(window.inputs.at(10).wheel, 120);
    EXPECT_EQ(window.inputs.at(11).wheel, -120);
    EXPECT_THAT(TakeKinds(window), ElementsAre(InputEvent::LeftDown, InputEvent::LeftUp, InputEvent::LeftDoubleClick,
                                               InputEvent::LeftUp, InputEvent::LeftDown, InputEvent::LeftUp,
                                               InputEvent::RightDown, InputEvent::RightUp, InputEvent::MiddleDown,
                                               InputEvent::MiddleUp, InputEvent::MouseWheel, InputEvent::MouseWheel));
    EXPECT_FALSE(window.left);
    desktop.MovePointer(100, 100);
    desktop.Settle();
    EXPECT_TRUE(window.left);
}

// Each step of such a drag puts the pointer back. Motions that were made before the server obeys must count once.
TEST_P(WindowOnDesktop, CountsEachWayOfARelativeDragOnce)
{
    Picture knob({200, 200, 399, 399}, Red);
    Show(knob, Window::Dialog);
    desktop.MovePointer(300, 300);
    desktop.Press(1);
    desktop.Settle();
    knob.window.Capture();
    for (const int motionsPerTurn : {1, 2, 4, 10}) {
        int way = 0;
        knob.uses = [&](const InputEvent& event) {
            if (event.point == YPoint{100, 100})
                return true;
            way += event.point.x - 100;
            return MovePointer(knob.window, {100, 100});
        };
        for (int i = 1; i <= 40; ++i) {
            desktop.MovePointerBy(9, 0);
            if (i % motionsPerTurn == 0)
                desktop.loop.Serve();
        }
        desktop.Settle();
        EXPECT_EQ(way, 360) << motionsPerTurn << " motions a turn";
    }
    desktop.Release(1);
}

TEST_P(WindowOnDesktop, TakesKeysAndHandsOnWhatNobodyUses)
{
    const uint32_t host =
        desktop.MakeWindow({100, 100, 499, 399}, XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_KEY_RELEASE);
    Picture editor({0, 0, 299, 199}, Red);
    editor.window.EmbedIn(host);
    Show(editor, Window::Embedded);
    editor.window.TakeKeyboard();
    desktop.Settle();
    TakeKinds(editor);
    while (desktop.TakeEvent()) {
    }

    constexpr int A = 38, Space = 65;
    editor.uses = [](const InputEvent& event) { return event.key == 'A' || event.character == 'a'; };
    desktop.TypeKey(A);
    desktop.TypeKey(Space);
    desktop.Settle();
    EXPECT_THAT(TakeKinds(editor), ElementsAre(InputEvent::KeyDown, InputEvent::Character, InputEvent::KeyUp,
                                               InputEvent::KeyDown, InputEvent::Character, InputEvent::KeyUp));
    std::vector<int> handedOn;
    while (const auto event = desktop.TakeEvent()) {
        const int type = event->response_type & 0x7F;
        if (type == XCB_KEY_PRESS || type == XCB_KEY_RELEASE)
            handedOn.push_back(reinterpret_cast<const xcb_key_press_event_t&>(*event).detail);
    }
    EXPECT_THAT(handedOn, ElementsAre(Space, Space));
}

TEST_P(WindowOnDesktop, LosesTheFocusToAPressElsewhere)
{
    desktop.MakeWindow({0, 0, 99, 99}, XCB_EVENT_MASK_BUTTON_PRESS);
    Picture dialog({200, 200, 399, 399}, Red);
    Show(dialog, Window::Dialog);
    dialog.window.TakeKeyboard();
    Picture menu({380, 380, 499, 499}, Green);
    menu.window.SetOwner(&dialog.window);
    Show(menu, Window::PopUp);
    menu.window.TakeKeyboard();
    desktop.MovePointer(300, 300);
    desktop.Settle();
    desktop.TypeKey(38);
    desktop.Click(1);
    desktop.Settle();
    EXPECT_EQ(menu.inputs.size(), 3u);
    EXPECT_EQ(Window::GetFocused(), &menu.window);
    desktop.MovePointer(50, 50);
    desktop.Press(1);
    desktop.Settle();
    EXPECT_FALSE(menu.hasFocus);
    EXPECT_EQ(Window::GetFocused(), nullptr);
    desktop.Release(1);
}

TEST_P(WindowOnDesktop, SurvivesAHostThatDestroysItsWindow)
{
    Picture editor({0, 0, 299, 199}, Red);
    for (int i = 0; i < 2; ++i) {
        const uint32_t host = desktop.MakeWindow({100, 100, 499, 399});
        editor.window.EmbedIn(host);
        Show(editor, Window::Embedded);
        desktop.Settle();
        EXPECT_EQ(desktop.GetPixel(editor.window.GetScreenRect().left, editor.window.GetScreenRect().top),
                  Red & 0xFFFFFF);
        xcb_destroy_window(desktop.server, host);
        desktop.Settle();
        EXPECT_TRUE(std::exchange(editor.gone, false));
        EXPECT_FALSE(editor.window.IsShown());
        editor.window.EmbedIn(0);
    }
}
