#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>
#include <xcb/xcb.h>
#include <xkbcommon/xkbcommon-compose.h>
#include <xkbcommon/xkbcommon.h>

namespace platform {

class Connection;

template<auto Free>
struct FreeWith {
    template<class T>
    void operator()(T* object) const
    {
        Free(object);
    }
};

// The layout of the person's keyboard, with its dead keys and Compose.
class KeyboardLayout {
public:
    // As the server has it now. Without the extension for keyboards, from the list that every server has.
    void Load(Connection& desktop, bool hasExtension);

    // platform::Key or a letter or digit; 0 for others.
    int FindKey(xcb_keycode_t code, uint16_t state);
    // What the press writes; also goes on with a sequence of dead keys.
    std::u16string TakeText(xcb_keycode_t code, uint16_t state);
    // A dead key waits for the next text.
    bool IsWaiting() const { return !waiting_.empty(); }
    void EndSequence();

private:
    void SetState(uint16_t state);
    int FindLetterOrDigit(xcb_keycode_t code, uint32_t layout, uint32_t level) const;
    int FindLetterByPlace(xcb_keycode_t code) const;
    std::string ReadLetter(xcb_keycode_t code, xkb_keysym_t symbol) const;
    std::string TakeComposed();
    std::string TakeAccentAlone();

    std::unique_ptr<xkb_context, FreeWith<xkb_context_unref>> context_;
    std::unique_ptr<xkb_keymap, FreeWith<xkb_keymap_unref>> keymap_;
    std::unique_ptr<xkb_state, FreeWith<xkb_state_unref>> state_;
    std::unique_ptr<xkb_compose_table, FreeWith<xkb_compose_table_unref>> sequences_;
    std::unique_ptr<xkb_compose_state, FreeWith<xkb_compose_state_unref>> sequence_;
    std::vector<xkb_keysym_t> waiting_; // of a sequence that isn't complete
};

} // namespace platform
