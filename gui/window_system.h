#pragma once

#include "gui/control_watch.h"
#include "gui/system_event.h"
#include "platform/window.h"

#include <chrono>
#include <optional>
#include <vector>

class YWindowDescriptor;

// All windows of this library, and what concerns them together: which one has the keyboard, and the moment after one
// was hidden, in which clicks there are dropped, since they were meant for it.
class YWindowSystemX11 {
public:
    YWindowSystemX11() = default;
    YWindowSystemX11(const YWindowSystemX11&) = delete;
    YWindowSystemX11& operator=(const YWindowSystemX11&) = delete;

    void Add(YWindowDescriptor& window);
    void Remove(YWindowDescriptor& window);
    const std::vector<YWindowDescriptor*>& GetWindows() const { return windows_; }
    YWindowDescriptor* Find(const platform::Window* window) const;
    // The one with the keyboard; null when it is no window of ours.
    YWindowDescriptor* GetForegroundWindow() const;

    // The transient windows that a person leaves by going on in this one, or in none of ours; the topmost first.
    std::vector<YWatch<YWindowDescriptor>> FindLeftBehind(const YWindowDescriptor* next) const;
    void CloseLeftBehind(const YWindowDescriptor* next);

    void OnWindowHidden(const YRect& place);
    // False in that moment.
    bool IsMouseInputAllowed();
    // A person's input. Answers whether somebody used it.
    bool Deliver(YWindowDescriptor& window, const platform::InputEvent& input);
    // After a change of what decides over it: asks the control that is under it.
    void UpdatePointer();

    // Windows without an owner belong to it.
    YWatch<YWindowDescriptor> lastEditor;

private:
    using Clock = std::chrono::steady_clock;

    bool DeliverKey(YWindowDescriptor& window, YSystemEvent event);
    bool DeliverMouse(YWindowDescriptor& window, YSystemEvent event);
    // Made where a window was a moment ago.
    bool IsForHiddenWindow();
    // A press where something is in the way. A double click has opened that itself, with its first press.
    void ClearWay(YWindowDescriptor& window, bool isDoubleClick);
    bool Route(YWindowDescriptor& window, const YSystemEvent& event);

    std::vector<YWindowDescriptor*> windows_;
    std::optional<Clock::time_point> mouseDeadline_;
    YRect hiddenPlace_;
    bool hasClearedWay_ = false; // with the last press
};
