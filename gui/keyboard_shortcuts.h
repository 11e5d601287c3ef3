#pragma once

#include "core/event.h"
#include "gui/system_event.h"

#include <cstdint>
#include <memory>
#include <vector>

class YControl;

struct YKeyboardShortcut {
    // When a control is asked: on the way down to the control with the focus, or on the way up when nobody took the
    // key.
    enum Kind { Routed, Preview };

    int key = 0;
    uint8_t modifiers = 0;     // Control, Alt, Shift
    bool allowsOthers = false; // further modifiers may be held
    Kind kind = Routed;

    bool Matches(const YSystemEvent& event, Kind asked) const;
};

struct YOnKeyboardShortcutParams {
    YControl* sender = nullptr;
    YSystemEvent event;
    YEventProcessor* processor = nullptr;
};

// The shortcuts of one control, each with an event of its own.
class YKeyboardShortcuts {
public:
    YEvent<YOnKeyboardShortcutParams>& Add(const YKeyboardShortcut& shortcut);
    // Posts to every match; answers whether there was one. Only a key that goes down posts.
    bool Handle(YControl& sender, const YSystemEvent& event, YKeyboardShortcut::Kind kind);

private:
    struct Entry {
        YKeyboardShortcut shortcut;
        YEvent<YOnKeyboardShortcutParams> event;
    };
    std::vector<std::unique_ptr<Entry>> entries_;
};
