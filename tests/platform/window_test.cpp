/*
 * Checks what windows tell their clients, and in which order, without opening an event loop.
 * Listeners write each call into one shared list, and a test acts on the windows or simulates
 * input, then takes the list and compares it whole. What is told during the setup must be taken
 * beforehand where it isn't expected.
 */
#include "platform/screen.h"
#include "platform/simulated_input.h"
#include "platform/window.h"
#include "platform/window_layer.h"

#include <functional>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <string>
#include <utility>
#include <vector>

using namespace platform;
using testing::ElementsAre;

namespace {

// Shared by all listeners, so that the order of calls between different windows shows too.
std::vector<std::string> told;

std::vector<std::string> TakeTold()
{
    // Leaves the list empty, so the next check sees just what came after this one.
    return std::exchange(told, {});
}

// Writes down what it is told.
class Listener final : public WindowClient {
public:
    Listener(const char* name, const YRect& rect) : window(*this, name, rect, false), name_(name) {}

    bool OnInput(const InputEvent& event) override
    {
        Tell("input " + std::to_string(event.kind) + " at " + std::to_string(event.point.x) + "," +
             std::to_string(event.point.y) + " with " + std::to_string(event.modifiers));
        return true;
    }
    void OnPaint(const YRect& damage) override
    {
        Tell("paint " + std::to_string(damage.Width()) + "x" + std::to_string(damage.Height()));
    }
    void OnResized(int, int) override { Tell("resized"); }
    void OnFocus(bool gained, Window* other) override
    {
        Tell(std::string(gained ? "focus from " : "focus to ") + (other ? "other" : "none"));
        // Calls a copy, since the handler may delete this listener and the member with it. Nothing
        // of the listener may be touched after the call.
        if (const auto call = onFocus)
            call();
    }
    void OnCaptureLost() override { Tell("capture lost"); }
    void OnPointerLeft() override { Tell("left"); }
    void OnCloseAsked() override { Tell("close"); }
    void OnFilesDropped(const YPoint&, const YStringList&) override { Tell("files"); }
    void OnGone() override { Tell("gone"); }

    std::function<void()> onFocus;
    Window window;

private:
    void Tell(const std::string& what) { told.push_back(name_ + ": " + what); }

    std::string name_;
};

} // namespace

TEST(Window, TellsOfFocusBeforeTheCallReturns)
{
    Listener editor("editor", {0, 0, 99, 99});
    Listener dialog("dialog", {10, 10, 49, 49});
    editor.window.TakeKeyboard(); // hidden: has no use for it
    EXPECT_EQ(Window::GetFocused(), nullptr);

    editor.window.Show(Window::Embedded);
    editor.window.TakeKeyboard();
    // Hiding the dialog gives the keyboard back to its owner, which is why the editor is focused
    // again below.
    dialog.window.SetOwner(&editor.window);
    dialog.window.Show(Window::Dialog);
    dialog.window.TakeKeyboard();
    dialog.window.Hide();
    EXPECT_EQ(Window::GetFocused(), &editor.window);
    SimulatePressElsewhere();
    EXPECT_EQ(Window::GetFocused(), nullptr);
    // The window that loses the keyboard is told before the one that gets it.
    EXPECT_THAT(TakeTold(), ElementsAre("editor: focus from none", "editor: focus to other", "dialog: focus from other",
                                        "dialog: focus to other", "editor: focus from other", "editor: focus to none"));
}

TEST(Window, MayDieInItsHandler)
{
    Listener editor("editor", {0, 0, 99, 99});
    editor.window.Show(Window::Embedded);
    auto menu = std::make_unique<Listener>("menu", YRect{0, 0, 9, 9});
    menu->window.Show(Window::PopUp);
    menu->window.TakeKeyboard();
    // Set after the menu has taken the keyboard, because gaining it would call this as well and
    // delete the menu too early.
    menu->onFocus = [&] { menu.reset(); };
    TakeTold();
    editor.window.TakeKeyboard();
    // The editor hears "from none": the menu had it, but died while it was told of the loss, so
    // there is no window left to name.
    EXPECT_THAT(TakeTold(), ElementsAre("menu: focus to other", "editor: focus from none"));
}

TEST(Window, GetsAllInputWhileItCapturesThePointer)
{
    Listener editor("editor", {100, 100, 199, 199});
    Listener menu("menu", {150, 150, 159, 159});
    editor.window.Show(Window::Embedded);
    menu.window.Show(Window::PopUp);
    TakeTold();

    // Asks for word when the pointer leaves. It comes last of all, after the capture has ended,
    // though the pointer was over the menu before.
    editor.window.ReportLeaving();
    EXPECT_TRUE(SimulateInput(editor.window, {.kind = InputEvent::LeftDown, .point = {5, 5}}));
    editor.window.Capture();
    // The point is the menu's own: 150 + 1 and 150 + 2 on the screen, which is 51,52 in the editor
    // that captures.
    SimulateInput(menu.window, {.kind = InputEvent::MouseMove, .point = {1, 2}, .modifiers = ShiftKey});
    EXPECT_EQ(GetPointer(), (YPoint{151, 152}));
    EXPECT_EQ(GetModifiers(), LeftButton | ShiftKey);
    SimulateInput(menu.window, {.kind = InputEvent::LeftUp, .point = {1, 2}});
    Window::ReleaseCapture();
    // 65 is the left button, 1, and Shift, 64. The button is remembered from the press; Shift
    // comes with the event and is gone in the next one.
    EXPECT_THAT(TakeTold(), ElementsAre("editor: input 0 at 5,5 with 1", "editor: input 9 at 51,52 with 65",
                                        "editor: input 3 at 51,52 with 0", "editor: capture lost", "editor: left"));
}

TEST(Window, IsPaintedOnceForAllItsDamage)
{
    Listener editor("editor", {0, 0, 99, 49});
    editor.window.Invalidate({0, 0, 5, 5});
    EXPECT_THAT(WindowLayer::GetDamaged(), ElementsAre()); // nobody sees it

    editor.window.Show(Window::Embedded);
    // Gets the damage from Show out of the way, which would otherwise swallow the two small pieces
    // below.
    editor.window.PaintNow();
    editor.window.Invalidate({10, 10, 19, 19});
    // Cut off at the left edge, this is 0 to 11. Together with the first piece it spans 0 to 19
    // and 10 to 30, edges included: 20x21.
    editor.window.Invalidate({-5, 30, 11, 30});
    EXPECT_THAT(WindowLayer::GetDamaged(), ElementsAre(&editor.window));
    WindowLayer::Paint(&editor.window);
    EXPECT_THAT(WindowLayer::GetDamaged(), ElementsAre());
    // A new size damages the whole window, hence 30x30 without any call of Invalidate.
    editor.window.SetRect({0, 0, 29, 29});
    editor.window.PaintNow();
    EXPECT_THAT(TakeTold(), ElementsAre("editor: paint 100x50", "editor: paint 20x21", "editor: paint 30x30"));
}
