#include "gui/windows.h"
#include "tests/support/desktop.h"
#include "tests/support/plain_root.h"
#include "tests/support/plain_window.h"

#include <chrono>
#include <memory>
#include <optional>
#include <thread>

using platform::EventLoop;

namespace {

// Windows on a server with a person in front of it. The other tests of this program have none.
class WindowOnDesktop : public testing::TestWithParam<Desktop::Manager> {
protected:
    WindowOnDesktop() : desktop(GetParam())
    {
        YWindows::End();
        loop.Close();
        loop.Open();
    }
    ~WindowOnDesktop() override
    {
        YWindows::End();
        loop.Close();
        loop.OpenWithoutDisplay();
    }

    bool Await(const std::function<bool()>& isSo)
    {
        for (int i = 0; i < 1000 && !isSo(); ++i)
            Serve(1);
        Serve(20);
        return isSo();
    }
    void Serve(int turns)
    {
        for (int i = 0; i < turns; ++i) {
            loop.Serve();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
    }
    bool Shows(PlainRoot& root)
    {
        return Await([&] {
            const YRect rect = root.window.GetRect();
            return desktop.GetPixel(rect.right, rect.bottom) == (root.color.Value() & 0xFFFFFF);
        });
    }
    // In small steps, as hands move.
    void Drag(YPoint from, YPoint to)
    {
        desktop.MoveTo(from.x, from.y);
        Serve(5);
        desktop.Press();
        for (int i = 1; i <= 20; ++i) {
            desktop.MoveTo(from.x + (to.x - from.x) * i / 20, from.y + (to.y - from.y) * i / 20);
            if (i % 4 == 0)
                loop.Serve();
        }
        desktop.Release();
        Serve(20);
    }

    Desktop desktop;
    EventLoop& loop = EventLoop::Get();
};
INSTANTIATE_TEST_SUITE_P(All, WindowOnDesktop, testing::Values(Desktop::Manager::None, Desktop::Manager::Openbox),
                         [](const auto& info) { return info.param == Desktop::Manager::None ? "Bare" : "Managed"; });

// What a window's controls do with the input of a drag.
void LetBeDragged(PlainRoot& root)
{
    root.onEvent = [&root](const YSystemEvent& event) {
        if (event.kind == YSystemEvent::LeftDown)
            return root.window.StartDragging(event.point);
        if (event.kind == YSystemEvent::MouseMove)
            return root.window.ContinueMovingOrResizing(event.point);
        return event.kind == YSystemEvent::LeftUp && root.window.StopMovingOrResizing(event.point);
    };
}

} // namespace

TEST_P(WindowOnDesktop, FollowsTheHand)
{
    PlainRoot root("window", nullptr, {300, 200, 599, 399});
    LetBeDragged(root);
    root.window.ShowModeless(nullptr);
    ASSERT_TRUE(Shows(root));
    Drag({400, 210}, {480, 290});
    EXPECT_EQ(root.window.GetRect(), (YRect{380, 280, 679, 479}));
    Drag({381, 380}, {341, 385});
    EXPECT_EQ(root.window.GetRect(), (YRect{340, 280, 679, 479}));
    Drag({678, 478}, {728, 448});
    EXPECT_EQ(root.window.GetRect(), (YRect{340, 280, 729, 449}));
    EXPECT_TRUE(Shows(root));
}

TEST_P(WindowOnDesktop, DialogsEndWithTheHostsWindow)
{
    PlainRoot editor("editor", nullptr, {0, 0, 299, 199});
    PlainRoot dialog("dialog", nullptr, {600, 300, 799, 399});
    dialog.color = YColor(0xFF00AA00);
    for (int round = 0; round < 2; ++round) {
        ForeignWindow host({100, 100, 499, 399});
        editor.window.SetNativeParent(host.GetNumber());
        editor.window.Open();
        ASSERT_TRUE(Shows(editor));
        const auto result = std::make_shared<std::optional<int>>();
        loop.Enter([&, result] { *result = dialog.window.ShowModal(&editor.window); });
        ASSERT_TRUE(Shows(dialog));
        EXPECT_FALSE(result->has_value());
        host.Destroy();
        EXPECT_TRUE(Await([&] { return result->has_value(); }));
        EXPECT_EQ(*result, 2);
        EXPECT_FALSE(dialog.window.IsVisible());
        editor.window.SetNativeParent(0);
    }
}

TEST_P(WindowOnDesktop, AClickElsewhereReachesTheHostAndClosesWhatWantsIt)
{
    ForeignWindow host({100, 100, 499, 399});
    PlainRoot editor("editor", nullptr, {0, 0, 199, 199});
    editor.window.SetNativeParent(host.GetNumber());
    editor.window.Open();
    PlainRoot menu("menu", nullptr, {600, 300, 699, 399});
    menu.window.isPopUp = true;
    menu.onEvent = [&](const YSystemEvent& event) {
        if (event.kind == YSystemEvent::WindowFocus && !event.gained)
            menu.window.EndModal(2);
        return true;
    };
    menu.window.ShowModeless(&editor.window);
    ASSERT_TRUE(Shows(menu));
    host.TakeEvents();
    desktop.Click(450, 350);
    EXPECT_TRUE(Await([&] { return !menu.window.IsVisible(); }));
    EXPECT_NE(host.TakeEvents().find("press 1"), std::string::npos);
}

TEST_P(WindowOnDesktop, ADialogTakesWhatIsMeantForTheWindowBelow)
{
    ForeignWindow host({100, 100, 499, 399});
    PlainRoot editor("editor", nullptr, {0, 0, 199, 199});
    editor.window.SetNativeParent(host.GetNumber());
    editor.window.Open();
    ASSERT_TRUE(Shows(editor));
    PlainRoot dialog("dialog", nullptr, {600, 300, 699, 399});
    dialog.color = YColor(0xFF00AA00);
    std::optional<int> answer;
    editor.onEvent = [&](const YSystemEvent& event) {
        if (event.IsPress())
            answer = dialog.window.ShowModal(&editor.window);
        return true;
    };
    dialog.onEvent = [&](const YSystemEvent& event) {
        if (event.kind == YSystemEvent::KeyDown)
            dialog.window.EndModal(event.key);
        return true;
    };
    const YRect area = editor.window.GetRect();
    desktop.Click(area.left + 20, area.top + 20);
    ASSERT_TRUE(Shows(dialog));
    desktop.Click(450, 350);
    EXPECT_TRUE(Await([&] { return !dialog.window.IsActive(); }));
    desktop.Click(area.left + 20, area.top + 20);
    EXPECT_TRUE(Await([&] { return dialog.window.IsActive(); }));
    desktop.Type("Return");
    EXPECT_TRUE(Await([&] { return answer.has_value(); }));
    EXPECT_EQ(answer, platform::KeyReturn);
    EXPECT_TRUE(editor.window.IsActive());
}
