/*
 * Loads a layout with a Latin and a Russian group from a desktop's server and looks up key codes
 * under several modifier states. Each case checks two answers: the key, which stays the same in
 * the other group, and the text, which follows group, Shift and locks.
 */
#include "platform/connection.h"
#include "platform/input.h"
#include "platform/keyboard_layout.h"
#include "tests/support/desktop.h"

#include <gtest/gtest.h>
#include <string>

using namespace platform;

TEST(KeyboardLayout, IsReadFromEveryServer)
{
    Desktop desktop;
    desktop.SetKeyboard("us,ru");
    const auto connection = Connection::Make();
    // Load takes the connection by reference, so the test can't go on without one.
    ASSERT_TRUE(connection);
    KeyboardLayout layout;
    layout.Load(*connection, false);

    constexpr xcb_keycode_t Escape = 9, One = 10, Q = 24, Return = 36, Home = 79; // on the number pad, with the 7
    constexpr uint16_t NumLock = XCB_MOD_MASK_2, OtherLayout = XCB_MOD_MASK_5;
    const struct {
        xcb_keycode_t code;
        uint16_t state;
        int key;
        std::u16string text;
    } cases[] = {
        {Q, 0, 'Q', u"q"},
        {Q, XCB_MOD_MASK_SHIFT, 'Q', u"Q"},
        {Q, XCB_MOD_MASK_LOCK, 'Q', u"Q"},
        {Q, OtherLayout, 'Q', u"\u0439"},
        {One, 0, '1', u"1"},
        {One, XCB_MOD_MASK_SHIFT, '1', u"!"},
        {One, XCB_MOD_MASK_LOCK, '1', u"1"},
        {Home, 0, KeyHome, u""},
        {Home, NumLock, 0, u"7"},
        {Escape, XCB_MOD_MASK_SHIFT, KeyEscape, u"\x1B"},
        {Return, OtherLayout, KeyReturn, u"\r"},
    };
    for (const auto& [code, state, key, text] : cases) {
        EXPECT_EQ(layout.FindKey(code, state), key) << "key " << int{code} << " with " << state;
        EXPECT_EQ(layout.TakeText(code, state), text) << "key " << int{code} << " with " << state;
    }
}
