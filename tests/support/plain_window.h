#pragma once

#include "gui/control.h"
#include "gui/panel.h"
#include "gui/window_descriptor.h"
#include "gui/windows.h"
#include "platform/event_loop.h"
#include "platform/simulated_input.h"
#include "tests/support/plain_style.h"

#include <chrono>
#include <functional>
#include <gtest/gtest.h>
#include <thread>

// Windows without a desktop, with the plain style. Tests that make controls begin with it.
class PlainGui : public testing::Environment {
public:
    void SetUp() override
    {
        platform::EventLoop::Get().OpenWithoutDisplay();
        platform::EventLoop::Get().itemDone = [] { YEventProcessor::Global().ProcessPendingEvents(); };
        YWindows::SetStyleMaker([] { return std::unique_ptr<YControlStyle>(new PlainStyle); });
    }
    void TearDown() override { YWindows::End(); }
};
inline testing::Environment* const plainGui = testing::AddGlobalTestEnvironment(new PlainGui);

// Measures and arranges a tree as the showing of its window does.
inline void LayOut(YControl& top)
{
    static_cast<YWindowRoot&>(top).PrepareForDisplay();
}

// For a moment after a window was hidden they don't.
inline void WaitUntilPressesCount()
{
    while (!YWindows::Require().windowSystem.IsMouseInputAllowed())
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
}

// A window that is shown in a corner of the screen and remembers nothing.
class PlainWindow : public YWindow {
public:
    explicit PlainWindow(YControl* owner = nullptr) : YWindow(owner, "", "")
    {
        SetCaptionType(YCaptionType::None);
        GetDescriptor()->savesState = false;
        GetDescriptor()->movesToScreenCenter = false;
    }

    // A turn of the event loop.
    static void Turn(std::function<void()> first = {}) { platform::EventLoop::Get().Serve(std::move(first)); }

    // Input as a person makes it; posted events are delivered behind it.
    bool Do(platform::InputEvent event)
    {
        bool isUsed = false;
        Turn([&] { isUsed = platform::SimulateInput(GetDescriptor()->GetNativeWindow(), event); });
        return isUsed;
    }
    bool Move(YPoint point) { return Do({.kind = platform::InputEvent::MouseMove, .point = point}); }
    bool Press(YPoint point, uint8_t modifiers = 0)
    {
        return Do({.kind = platform::InputEvent::LeftDown, .point = point, .modifiers = modifiers});
    }
    bool Release(YPoint point) { return Do({.kind = platform::InputEvent::LeftUp, .point = point}); }
    void Click(YPoint point)
    {
        Press(point);
        Release(point);
    }
    bool PressKey(int key, uint8_t modifiers = 0)
    {
        const bool isUsed = Do({.kind = platform::InputEvent::KeyDown, .modifiers = modifiers, .key = key});
        Do({.kind = platform::InputEvent::KeyUp, .modifiers = modifiers, .key = key});
        return isUsed;
    }
};

// The middle of a control, in its window.
inline YPoint MiddleOf(const YControl& control)
{
    const YPoint position = control.GetPositionInWindow();
    const YSize size = control.GetEffectiveSize();
    return {position.x + size.width / 2, position.y + size.height / 2};
}

// The first control of this name below the parent; null: none.
inline YControl* FindControl(const YControl& parent, const YString& name)
{
    for (YControl* const child : parent.GetChildren()) {
        if (child->GetID() == name)
            return child;
        if (YControl* const found = FindControl(*child, name))
            return found;
    }
    return nullptr;
}
