/*
 * Matches the key events that a control passes on against its shortcuts and hands the hits to the
 * global event processor.
 */
#include "gui/keyboard_shortcuts.h"

bool YKeyboardShortcut::Matches(const YSystemEvent& event, Kind asked) const
{
    const int held = event.modifiers & (platform::ControlKey | platform::AltKey | platform::ShiftKey);
    // Where others are allowed, they are masked out first: Control+Shift held against Control
    // leaves Control and matches. Otherwise the sets must be equal.
    return kind == asked && key == event.key && (allowsOthers ? held & modifiers : held) == modifiers;
}

YEvent<YOnKeyboardShortcutParams>& YKeyboardShortcuts::Add(const YKeyboardShortcut& shortcut)
{
    entries_.push_back(std::make_unique<Entry>());
    entries_.back()->shortcut = shortcut;
    return entries_.back()->event;
}

bool YKeyboardShortcuts::Handle(YControl& sender, const YSystemEvent& event, YKeyboardShortcut::Kind kind)
{
    if (event.kind != YSystemEvent::KeyDown && event.kind != YSystemEvent::KeyUp)
        return false;
    bool isMatched = false;
    for (const std::unique_ptr<Entry>& entry : entries_) {
        // Without handlers a shortcut doesn't count as a match, so Handle answers false for it.
        if (!entry->shortcut.Matches(event, kind) || !entry->event.HasHandlers())
            continue;
        isMatched = true;
        if (event.kind == YSystemEvent::KeyDown)
            entry->event.Post(YEventProcessor::Global(), {&sender, event});
    }
    return isMatched;
}
