/*
 * Drives two windows on a desktop, once bare and once under Openbox: a blue editor inside a
 * foreign host window, and a red dialog that the editor opens modally. Input enters through the
 * desktop, the loop serves it, and pixel colours tell which window is where.
 */
#include "gui/windows.h"
#include "tests/support/desktop.h"
#include "tests/support/plain_root.h"

#include <chrono>
#include <functional>
#include <gtest/gtest.h>
#include <memory>
#include <optional>
#include <thread>

using platform::EventLoop;

namespace {

constexpr uint32_t Red = 0xFF0000;
constexpr uint32_t Blue = 0x0000FF;

} // namespace

class WindowsOnDesktop : public testing::TestWithParam<Desktop::Manager> {
protected:
    WindowsOnDesktop()
    {
        // The loop is shared by the whole process, so its earlier state is closed first; the
        // destructor leaves it open without a display again.
        loop.Close();
        loop.Open();
        editor.color = YColor(0xFF000000 | Blue);
        dialog.color = YColor(0xFF000000 | Red);
        editor.window.SetNativeParent(host.GetNumber());
        editor.window.Open();
        Serve([&] { return desktop.GetPixel(host.GetScreenRect().left, host.GetScreenRect().top) == Blue; });
    }
    ~WindowsOnDesktop() override
    {
        loop.BreakOff(nullptr);
        dialog.window.CloseWindow();
        editor.window.CloseWindow();
        editor.window.SetNativeParent(0);
        loop.Close();
        loop.OpenWithoutDisplay();
    }

    // Until it is so, and then for the 100 ms in which clicks may be meant for something that has just gone.
    void Serve(const std::function<bool()>& isSo)
    {
        for (int i = 0, rest = 60; i < 2000 && rest > 0; ++i) {
            loop.Serve();
            // Once isSo() has held, rest is below 60 and falls each round without asking again: 60
            // rounds of 2 ms make at least 120 ms. The final check asks once more, so a state that
            // came and went fails.
            rest -= rest < 60 || isSo();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        EXPECT_TRUE(isSo());
    }

    EventLoop& loop = EventLoop::Get();
    Desktop desktop{GetParam()};
    ForeignWindow host{{50, 50, 549, 449}};
    PlainRoot editor{"editor", nullptr, {0, 0, 299, 199}};
    PlainRoot dialog{"dialog", nullptr, {600, 300, 799, 399}};
};
INSTANTIATE_TEST_SUITE_P(All, WindowsOnDesktop, testing::Values(Desktop::Manager::None, Desktop::Manager::Openbox),
                         [](const auto& info) { return info.param == Desktop::Manager::None ? "Bare" : "Managed"; });

TEST_P(WindowsOnDesktop, ADialogWorksWhileItsCallerWaits)
{
    std::optional<int> answer;
    editor.onEvent = [&](const YSystemEvent& event) {
        // ShowModal returns after EndModal, so answer stays empty as long as the dialog is up, and
        // then holds the key that ended it.
        if (event.IsPress())
            answer = dialog.window.ShowModal(&editor.window);
        return true;
    };
    dialog.onEvent = [&](const YSystemEvent& event) {
        if (event.kind == YSystemEvent::KeyDown)
            dialog.window.EndModal(event.key);
        return event.IsPress()                          ? dialog.window.StartDragging(event.point)
               : event.kind == YSystemEvent::MouseMove  ? dialog.window.ContinueMovingOrResizing(event.point)
               : event.IsRelease() && event.IsPointer() ? dialog.window.StopMovingOrResizing(event.point)
                                                        : true;
    };
    const YRect place = host.GetScreenRect();
    desktop.Click(place.left + 20, place.top + 20);
    Serve([&] { return desktop.GetPixel(600, 300) == Red; });

    // By its caption, and then by its right border.
    desktop.MoveTo(650, 310);
    desktop.Press();
    // Twenty steps of (5, 3) add up to (100, 60), which takes the corner from (600, 300) to (700,
    // 360).
    for (int i = 1; i <= 20; ++i) {
        desktop.MoveBy(5, 3);
        loop.Serve();
    }
    desktop.Release();
    Serve([&] { return desktop.GetPixel(700, 360) == Red && desktop.GetPixel(699, 360) != Red; });
    // The right edge is now at 899, so x = 898 grabs the border, and 40 more pixels bring the edge
    // to 939.
    desktop.MoveTo(898, 410);
    desktop.Press();
    desktop.MoveBy(40, 0);
    desktop.Release();
    Serve([&] { return desktop.GetPixel(935, 410) == Red; });
    EXPECT_EQ(dialog.window.GetRect(), (YRect{700, 360, 939, 459}));

    // A click in the editor below brings it back to the front; its keys are its own.
    desktop.Click(place.left + 350, place.top + 20);
    desktop.Click(place.left + 20, place.top + 20);
    Serve([&] { return dialog.window.IsActive(); });
    EXPECT_FALSE(answer);
    desktop.Type("Return");
    Serve([&] { return answer.has_value(); });
    EXPECT_EQ(answer, platform::KeyReturn);
    // This point lies within the dialog's last rectangle, so another colour means that it is gone.
    EXPECT_NE(desktop.GetPixel(720, 380), Red);
    EXPECT_TRUE(editor.window.IsActive());
}
