/*
 * Turns the key codes and modifier bits of X key events into key numbers and text, by way of
 * xkbcommon. Load has to come first: it makes the keymap and the state that both lookups share,
 * and without a state FindKey answers 0 and TakeText nothing. Each lookup puts the event's
 * modifiers into that state before asking it. Dead keys and Compose have a state of their own that
 * lasts from press to press; TakeText moves it on, so it is called once for a press, while FindKey
 * leaves it alone.
 */
#include "platform/keyboard_layout.h"

#include "core/string.h"
#include "platform/connection.h"
#include "platform/input.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <span>
#include <string_view>
#include <xkbcommon/xkbcommon-x11.h>

namespace platform {
namespace {

// FindKey searches this before its ranges, so symbols of the keypad such as KP_Home count as the
// key they stand for and not as a keypad sign.
constexpr struct {
    xkb_keysym_t symbol;
    int key;
} Keys[] = {
    {XKB_KEY_BackSpace, KeyBackspace},
    {XKB_KEY_Tab, KeyTab},
    {XKB_KEY_ISO_Left_Tab, KeyTab},
    {XKB_KEY_Return, KeyReturn},
    {XKB_KEY_KP_Enter, KeyReturn},
    {XKB_KEY_Escape, KeyEscape},
    {XKB_KEY_space, KeySpace},
    {XKB_KEY_Prior, KeyPageUp},
    {XKB_KEY_KP_Prior, KeyPageUp},
    {XKB_KEY_Next, KeyPageDown},
    {XKB_KEY_KP_Next, KeyPageDown},
    {XKB_KEY_End, KeyEnd},
    {XKB_KEY_KP_End, KeyEnd},
    {XKB_KEY_Home, KeyHome},
    {XKB_KEY_KP_Home, KeyHome},
    {XKB_KEY_Left, KeyLeft},
    {XKB_KEY_KP_Left, KeyLeft},
    {XKB_KEY_Up, KeyUp},
    {XKB_KEY_KP_Up, KeyUp},
    {XKB_KEY_Right, KeyRight},
    {XKB_KEY_KP_Right, KeyRight},
    {XKB_KEY_Down, KeyDown},
    {XKB_KEY_KP_Down, KeyDown},
    {XKB_KEY_Insert, KeyInsert},
    {XKB_KEY_KP_Insert, KeyInsert},
    {XKB_KEY_Delete, KeyDelete},
    {XKB_KEY_KP_Delete, KeyDelete},
};

const char* GetLocale()
{
    for (const char* name : {"LC_ALL", "LC_CTYPE", "LANG"}) {
        const char* const value = std::getenv(name);
        if (value && *value)
            return value;
    }
    return "C";
}

// Two for the key, and two that it has in another layout. What the server leaves out follows from the others.
std::string DescribeSymbols(std::span<const xkb_keysym_t> listed)
{
    std::array<xkb_keysym_t, 4> symbols = {};
    std::copy_n(listed.begin(), std::min(listed.size(), symbols.size()), symbols.begin());
    // Zero is no symbol. A key listed as just a, without A, comes out as "a, A, a, A", so it
    // writes the same letters in the other layout.
    if (!symbols[2] && !symbols[3])
        std::copy_n(symbols.begin(), 2, symbols.begin() + 2);
    std::string text;
    for (const size_t plain : {0, 2}) {
        const xkb_keysym_t shifted = symbols[plain + 1];
        for (const xkb_keysym_t symbol : {symbols[plain], shifted ? shifted : xkb_keysym_to_upper(symbols[plain])}) {
            char name[64];
            xkb_keysym_get_name(symbol, name, sizeof name);
            text += (text.empty() ? "" : ", ") + std::string(name);
        }
    }
    return text;
}

// The core protocol's lists of keys and modifiers, as a layout for xkbcommon. While another layout is on, old servers
// state the modifier of Mode_switch, newer ones that of ISO_Level3_Shift.
std::string DescribePlainLayout(Connection& desktop)
{
    const uint8_t first = xcb_get_setup(desktop)->min_keycode;
    const auto count = static_cast<uint8_t>(xcb_get_setup(desktop)->max_keycode - first + 1);
    const auto keysRequest = xcb_get_keyboard_mapping(desktop, first, count);
    const auto modifiersRequest = xcb_get_modifier_mapping(desktop);
    const Reply<xcb_get_keyboard_mapping_reply_t> keys(xcb_get_keyboard_mapping_reply(desktop, keysRequest, nullptr));
    const Reply<xcb_get_modifier_mapping_reply_t> modifiers(
        xcb_get_modifier_mapping_reply(desktop, modifiersRequest, nullptr));
    if (!keys || !modifiers)
        return {};

    std::string names;
    std::string symbols;
    for (size_t i = 0; i < count; ++i) {
        // Each key is named by its number, such as <38>; FindLetterByPlace therefore finds no row
        // in such a layout.
        const std::string code = std::to_string(first + i);
        names += "<" + code + "> = " + code + ";";
        const size_t width = keys->keysyms_per_keycode;
        const std::span listed(xcb_get_keyboard_mapping_keysyms(keys.get()) + i * width, width);
        symbols += "key <" + code + "> { [" + DescribeSymbols(listed) + "] };";
    }
    constexpr const char* Modifiers[] = {"Shift", "Lock", "Control", "Mod1", "Mod2", "Mod3", "Mod4", "Mod5"};
    // The reply has eight rows of equal length in the order of these names, and the pointer runs
    // on through them. Zero marks an empty place.
    const xcb_keycode_t* code = xcb_get_modifier_mapping_keycodes(modifiers.get());
    for (const std::string modifier : Modifiers) {
        for (int i = 0; i < modifiers->keycodes_per_modifier; ++i, ++code) {
            if (*code)
                symbols += "modifier_map " + modifier + " { <" + std::to_string(*code) + "> };";
        }
    }
    // Both switching keys stand for LevelThree, by which the included types choose the second pair
    // of symbols. So it doesn't matter which of them has the modifier that the server states.
    return "xkb_keymap { xkb_keycodes {" + names + R"(};
        xkb_types { include "complete" };
        xkb_compatibility {
            virtual_modifiers NumLock, LevelThree;
            interpret Num_Lock { virtualModifier = NumLock; };
            interpret Mode_switch { virtualModifier = LevelThree; };
            interpret ISO_Level3_Shift { virtualModifier = LevelThree; };
        };
        xkb_symbols {)" +
           symbols + "}; };";
}

} // namespace

void KeyboardLayout::Load(Connection& desktop, bool hasExtension)
{
    if (!context_)
        context_.reset(xkb_context_new(XKB_CONTEXT_NO_FLAGS));
    if (hasExtension) {
        const int32_t keyboard = xkb_x11_get_core_keyboard_device_id(desktop);
        keymap_.reset(xkb_x11_keymap_new_from_device(context_.get(), desktop, keyboard, XKB_KEYMAP_COMPILE_NO_FLAGS));
    } else {
        keymap_.reset(xkb_keymap_new_from_string(context_.get(), DescribePlainLayout(desktop).c_str(),
                                                 XKB_KEYMAP_FORMAT_TEXT_V1, XKB_KEYMAP_COMPILE_NO_FLAGS));
    }
    state_.reset(keymap_ ? xkb_state_new(keymap_.get()) : nullptr);
    // The table depends on the locale and not on the keyboard, so a change of layout keeps it, and
    // a sequence under way.
    if (sequences_)
        return;
    for (const char* locale : {GetLocale(), "C"}) {
        sequences_.reset(xkb_compose_table_new_from_locale(context_.get(), locale, XKB_COMPOSE_COMPILE_NO_FLAGS));
        if (sequences_)
            break;
    }
    if (sequences_)
        sequence_.reset(xkb_compose_state_new(sequences_.get(), XKB_COMPOSE_STATE_NO_FLAGS));
}

// The event's own state: when the keyboard's is asked, keys may have been released since.
void KeyboardLayout::SetState(uint16_t state)
{
    constexpr uint16_t Modifiers = 0xFF;
    // Bits 8 to 12 are mouse buttons, 13 and 14 the layout: 0x2001 is Shift in layout 1, counted
    // from 0.
    xkb_state_update_mask(state_.get(), state & Modifiers, 0, 0, 0, 0, (state >> 13) & 3);
}

int KeyboardLayout::FindKey(xcb_keycode_t code, uint16_t state)
{
    if (!state_)
        return 0;
    SetState(state);
    const xkb_keysym_t symbol = xkb_state_key_get_one_sym(state_.get(), code);
    for (const auto& known : Keys) {
        if (known.symbol == symbol)
            return known.key;
    }
    if (symbol >= XKB_KEY_F1 && symbol <= XKB_KEY_F24)
        return KeyF1 + static_cast<int>(symbol - XKB_KEY_F1);
    // The keypad's arrows and its Enter lie in this range too, so the table has to be searched
    // before.
    if (symbol >= XKB_KEY_KP_Space && symbol <= XKB_KEY_KP_Equal)
        return 0;

    // The letter on the key, whatever it writes now. Layouts without Latin letters usually have one with them beside.
    const uint32_t layout = xkb_state_key_get_layout(state_.get(), code);
    // Unshifted first, so Shift+1 is still '1' on a US keyboard; the shifted level finds the
    // digits of a French one, where the same key alone writes &.
    for (uint32_t level : {0u, 1u}) {
        if (const int key = FindLetterOrDigit(code, layout, level))
            return key;
    }
    // On a Russian layout with a US one beside it, the key of the Cyrillic es gives 'C' here.
    for (uint32_t other = 0; other < xkb_keymap_num_layouts_for_key(keymap_.get(), code); ++other) {
        if (const int key = FindLetterOrDigit(code, other, 0))
            return key;
    }
    return FindLetterByPlace(code);
}

// The letter that a US keyboard has there.
int KeyboardLayout::FindLetterByPlace(xcb_keycode_t code) const
{
    constexpr struct {
        std::string_view row;
        std::string_view letters;
    } Rows[] = {{"AD", "QWERTYUIOP"}, {"AC", "ASDFGHJKL"}, {"AB", "ZXCVBNM"}};
    const char* const found = xkb_keymap_key_get_name(keymap_.get(), code); // such as "AD01"
    const std::string_view name = found ? found : "";
    for (const auto& [row, letters] : Rows) {
        // AB03 is column 3 of the last row, 'C'. Base 10 is needed, since AD08 has a leading zero.
        // Another row gives column 0, and AD11 lies past the ten letters: neither is a letter.
        const size_t column = name.starts_with(row) ? std::strtoul(name.data() + row.size(), nullptr, 10) : 0;
        if (column >= 1 && column <= letters.size())
            return letters[column - 1];
    }
    return 0;
}

int KeyboardLayout::FindLetterOrDigit(xcb_keycode_t code, uint32_t layout, uint32_t level) const
{
    const xkb_keysym_t* symbols = nullptr;
    // Asks the keymap and not the state, so held modifiers don't matter. A level with no symbol,
    // or several, has no letter to give.
    if (xkb_keymap_key_get_syms_by_level(keymap_.get(), code, layout, level, &symbols) != 1)
        return 0;
    const xkb_keysym_t symbol = symbols[0];
    if (symbol >= XKB_KEY_a && symbol <= XKB_KEY_z)
        return 'A' + static_cast<int>(symbol - XKB_KEY_a);
    const bool known = (symbol >= XKB_KEY_A && symbol <= XKB_KEY_Z) || (symbol >= XKB_KEY_0 && symbol <= XKB_KEY_9);
    return known ? static_cast<int>(symbol) : 0;
}

std::u16string KeyboardLayout::TakeText(xcb_keycode_t code, uint16_t state)
{
    constexpr uint16_t AltGr = XCB_MOD_MASK_5;
    const bool isShortcut = (state & (XCB_MOD_MASK_CONTROL | XCB_MOD_MASK_1)) && !(state & AltGr);
    // Before the return below: after a dead acute and Ctrl+C, the next e has no accent.
    if (isShortcut)
        EndSequence();
    if (isShortcut || !state_)
        return {};
    SetState(state);
    const xkb_keysym_t symbol = xkb_state_key_get_one_sym(state_.get(), code);
    // The sequence ignores Shift and other modifiers. Going on would put them into waiting_,
    // though an accented capital needs Shift between the dead key and the letter.
    if (sequence_ && xkb_compose_state_feed(sequence_.get(), symbol) == XKB_COMPOSE_FEED_IGNORED)
        return {};

    std::string text;
    switch (sequence_ ? xkb_compose_state_get_status(sequence_.get()) : XKB_COMPOSE_NOTHING) {
    case XKB_COMPOSE_COMPOSING:
        waiting_.push_back(symbol);
        break;
    case XKB_COMPOSE_COMPOSED:
        text = TakeComposed();
        break;
    case XKB_COMPOSE_CANCELLED: {
        // Only a sequence under way can be cancelled, so waiting_ has at least its first symbol;
        // that holds because EndSequence clears both together.
        if (waiting_.front() == XKB_KEY_Multi_key) { // unlike a dead key, it writes nothing alone
            EndSequence();
            break;
        }
        const std::string accent = TakeAccentAlone();
        text = ReadLetter(code, symbol);
        // A dead key and x write the accent and x. Return writes 13, below 32, and loses the
        // accent, as does a key with no text, whose first char reads as 0. The cast keeps UTF-8
        // bytes above 127 from being negative.
        if (static_cast<unsigned char>(text[0]) >= ' ') // Return and its likes only end the sequence
            text = accent + text;
        break;
    }
    case XKB_COMPOSE_NOTHING:
        text = ReadLetter(code, symbol);
        break;
    }
    // A character beyond 16 bits becomes two units, which Keyboard::Read tells as two events.
    return YString::FromUTF8(text).ToStdU16String();
}

std::string KeyboardLayout::ReadLetter(xcb_keycode_t code, xkb_keysym_t symbol) const
{
    char text[64] = {};
    // The caller has set the state for this event. Delete would otherwise write the control
    // character 127, which passes the comparison with a blank in TakeText.
    if (symbol != XKB_KEY_Delete && symbol != XKB_KEY_KP_Delete)
        xkb_state_key_get_utf8(state_.get(), code, text, sizeof text);
    return text;
}

// Empty when the sequence isn't complete.
std::string KeyboardLayout::TakeComposed()
{
    char text[64] = {};
    xkb_compose_state_get_utf8(sequence_.get(), text, sizeof text);
    EndSequence();
    return text;
}

// What the dead key writes in front of a blank: the letter takes no such accent.
std::string KeyboardLayout::TakeAccentAlone()
{
    // The cancelled state has forgotten its symbols, so they are fed again from waiting_, with a
    // blank last. Where the table has no such sequence the result is empty, and the letter comes
    // alone.
    xkb_compose_state_reset(sequence_.get());
    for (const xkb_keysym_t symbol : waiting_)
        xkb_compose_state_feed(sequence_.get(), symbol);
    xkb_compose_state_feed(sequence_.get(), XKB_KEY_space);
    return TakeComposed();
}

void KeyboardLayout::EndSequence()
{
    waiting_.clear();
    if (sequence_)
        xkb_compose_state_reset(sequence_.get());
}

} // namespace platform
