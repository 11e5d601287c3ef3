#pragma once

#include "gui/windows.h"
#include "platform/event_loop.h"
#include "tests/support/desktop.h"

#include <chrono>
#include <functional>
#include <thread>

// Our windows on a server with a person in front of it, for as long as it lives; the other tests of a program have
// none.
class WindowsOnDesktop {
public:
    explicit WindowsOnDesktop(Desktop::Manager manager = Desktop::Manager::None) : desktop(manager)
    {
        YWindows::End();
        loop.Close();
        loop.Open();
    }
    ~WindowsOnDesktop()
    {
        YWindows::End();
        loop.Close();
        loop.OpenWithoutDisplay();
    }
    WindowsOnDesktop(const WindowsOnDesktop&) = delete;
    WindowsOnDesktop& operator=(const WindowsOnDesktop&) = delete;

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
    platform::EventLoop& loop = platform::EventLoop::Get();
};
