#include "platform/keyboard.h"

#include "platform/connection.h"
#include "platform/pointer_input.h"
#include "platform/window_layer.h"

#include <utility>

// The header names a member like a word of the language.
#define explicit explicit_
#include <xcb/xkb.h>
#undef explicit

#include <xkbcommon/xkbcommon-x11.h>

namespace platform {
namespace {

void SetUpExtension(Connection& desktop)
{
    // A held key repeats its press, and is released once.
    const auto request =
        xcb_xkb_per_client_flags(desktop, XCB_XKB_ID_USE_CORE_KBD, XCB_XKB_PER_CLIENT_FLAG_DETECTABLE_AUTO_REPEAT,
                                 XCB_XKB_PER_CLIENT_FLAG_DETECTABLE_AUTO_REPEAT, 0, 0, 0);
    xcb_discard_reply(desktop, request.sequence);
    constexpr uint16_t Changes = XCB_XKB_EVENT_TYPE_NEW_KEYBOARD_NOTIFY | XCB_XKB_EVENT_TYPE_MAP_NOTIFY;
    constexpr uint16_t AllParts = 0xFF;
    xcb_xkb_select_events(desktop, XCB_XKB_ID_USE_CORE_KBD, Changes, 0, Changes, AllParts, AllParts, nullptr);
}

} // namespace

Keyboard& Keyboard::Get()
{
    static Keyboard* const keyboard = new Keyboard;
    return *keyboard;
}

void Keyboard::OnConnected(Connection& desktop)
{
    extensionEvent_ = 0;
    xkb_x11_setup_xkb_extension(desktop, XKB_X11_MIN_MAJOR_XKB_VERSION, XKB_X11_MIN_MINOR_XKB_VERSION,
                                XKB_X11_SETUP_XKB_EXTENSION_NO_FLAGS, nullptr, nullptr, &extensionEvent_, nullptr);
    if (extensionEvent_)
        SetUpExtension(desktop);
    layout_.Load(desktop, extensionEvent_ != 0);
}

void Keyboard::OnOther(const xcb_generic_event_t& event)
{
    Connection* const desktop = Connection::Get();
    const int layoutEvent = extensionEvent_ ? extensionEvent_ : XCB_MAPPING_NOTIFY;
    if (desktop && (event.response_type & 0x7F) == layoutEvent)
        layout_.Load(*desktop, extensionEvent_ != 0);
}

void Keyboard::OnFocus(const xcb_focus_in_event_t& event, bool gained)
{
    InputState& state = InputState::Get();
    Window::Record* const window = state.Find(event.event);
    const bool passing = event.mode == XCB_NOTIFY_MODE_GRAB || event.mode == XCB_NOTIFY_MODE_UNGRAB;
    if (!window || passing || event.detail >= XCB_NOTIFY_DETAIL_POINTER ||
        IsBefore(reinterpret_cast<const xcb_generic_event_t&>(event), state.keyboardRequest))
        return;
    if (gained)
        state.MoveKeyboard(state.focused && &InputState::GetKeyWindow(*state.focused) == window ? state.focused
                                                                                                : window);
    else if (state.keyboard && &InputState::GetKeyWindow(*state.keyboard) == window) {
        state.MoveKeyboard(nullptr);
        state.CloseStrayPopUps();
    }
}

void Keyboard::OnKeymap(const xcb_keymap_notify_event_t& event)
{
    constexpr size_t FirstKey = 8; // lower ones don't exist, nor has the event a place for them
    for (size_t key = FirstKey; key < presses_.size(); ++key) {
        if (!(event.keys[(key - FirstKey) / 8] >> key % 8 & 1))
            presses_[key].isHeld = false;
    }
}

// A menu gets the keys of the window below it. And the server learns later than we do who has the keyboard: what people
// type meanwhile is meant for that one.
Window::Record& Keyboard::FindTarget(Window::Record& keyWindow, bool sent) const
{
    const InputState& state = InputState::Get();
    if (state.keyboard && !sent)
        return *state.keyboard;
    for (Window::Record* window : {state.keyboard, state.focused}) {
        if (window && &InputState::GetKeyWindow(*window) == &keyWindow)
            return *window;
    }
    return keyWindow;
}

std::vector<InputEvent> Keyboard::Read(const xcb_key_press_event_t& event, bool pressed)
{
    std::vector<InputEvent> inputs;
    if (const int key = layout_.FindKey(event.detail, event.state))
        inputs.push_back({.kind = pressed ? InputEvent::KeyDown : InputEvent::KeyUp, .key = key});
    if (!pressed)
        return inputs;
    for (const char16_t character : layout_.TakeText(event.detail, event.state))
        inputs.push_back({.kind = InputEvent::Character, .character = character});
    return inputs;
}

std::optional<bool> Keyboard::Tell(const WindowWatch& watch, const xcb_key_press_event_t& event, bool pressed)
{
    const uint8_t modifiers = ToModifiers(event.state);
    const std::vector<InputEvent> inputs = Read(event, pressed);
    // Only the editor leaves Shift and its likes to the host: nobody can ask a dialog about them.
    bool used = inputs.empty() && !watch.expired() && !watch.lock()->IsEmbedded();
    const unsigned int turn = turn_;
    for (InputEvent input : inputs) {
        if (watch.expired() || turn != turn_)
            return std::nullopt;
        Window::Record& target = *watch.lock();
        const YPoint origin = target.GetKnownOrigin();
        input.point = {event.root_x - origin.x, event.root_y - origin.y};
        input.modifiers = modifiers;
        used |= target.client.OnInput(input);
    }
    return watch.expired() || turn != turn_ ? std::nullopt : std::optional(used);
}

void Keyboard::OnKey(const xcb_key_press_event_t& event, bool pressed)
{
    Press& press = presses_[event.detail];
    const bool wasHeld = std::exchange(press.isHeld, pressed); // also when the press has closed the window
    if (pressed && !wasHeld)
        press.handedOn = false; // the release of the last one may have gone elsewhere
    const InputState& state = InputState::Get();
    Window::Record* const keyWindow = state.Find(event.event);
    if (!keyWindow)
        return;
    keyWindow->origin = {event.root_x - event.event_x, event.root_y - event.event_y};
    const bool sent = event.response_type & 0x80;
    // While the host has the keyboard, the server gives its keys to the window under the pointer. Only F1 is meant for
    // that.
    const bool ours =
        sent || !keyWindow->IsEmbedded() || state.keyboard || layout_.FindKey(event.detail, event.state) == KeyF1;
    // A held key stays with whoever had its press, also where the pointer comes to a knob meanwhile, or leaves it.
    const bool repeats = pressed && wasHeld && !sent;
    if (repeats ? press.handedOn : !ours && (pressed || press.handedOn)) {
        press = {keyWindow->weak_from_this(), pressed, pressed};
        return HandOn(event, *keyWindow);
    }

    if (pressed) {
        const WindowWatch target = FindTarget(*keyWindow, sent).weak_from_this();
        // A window that the key has opened, or come back to, doesn't get its repetitions.
        if (repeats && press.window.lock() != target.lock())
            return;
        press.window = target;
        if (std::exchange(writesTo_, target).lock() != target.lock())
            layout_.EndSequence();
        // It takes back the dead key, and no letter. The host has had the dead keys of the editor, and gets this, too.
        if (layout_.IsWaiting() && layout_.FindKey(event.detail, event.state) == KeyBackspace &&
            !target.lock()->IsEmbedded())
            return layout_.EndSequence();
    }
    const auto& generic = reinterpret_cast<const xcb_generic_event_t&>(event);
    const YPoint pointer = PointerInput::Get().mover.Correct(generic, {event.root_x, event.root_y});
    WindowLayer::CurrentMoment() = {pointer, ToModifiers(event.state), &keyWindow->window};
    const WindowWatch watch = press.window;
    const std::optional<bool> used = Tell(watch, event, pressed);
    if (!used)
        return;
    const bool handsOn = pressed ? !*used && !sent && !repeats : press.handedOn;
    press.handedOn = pressed && handsOn;
    if (handsOn) // a release may come to a dialog that opened meanwhile
        HandOn(event, *watch.lock());
}

// To the host of the editor that the window belongs to.
void Keyboard::HandOn(const xcb_key_press_event_t& event, Window::Record& from)
{
    Window::Record* editor = &from;
    while (editor && !editor->IsEmbedded())
        editor = editor->owner;
    Connection* const desktop = Connection::Get();
    if (!desktop || !editor)
        return;
    if (!editor->keyListener)
        editor->keyListener = editor->native.FindKeyListener();
    if (*editor->keyListener == 0)
        return;
    xcb_key_press_event_t copy = event;
    copy.event = *editor->keyListener; // programs ignore keys of windows that they don't know
    copy.child = XCB_WINDOW_NONE;
    copy.event_x = static_cast<int16_t>(event.root_x - editor->origin.x + editor->rect.left);
    copy.event_y = static_cast<int16_t>(event.root_y - editor->origin.y + editor->rect.top);
    // To the program that made the window: window managers may listen to the host's keys, too.
    xcb_send_event(*desktop, 0, copy.event, XCB_EVENT_MASK_NO_EVENT, reinterpret_cast<const char*>(&copy));
}

} // namespace platform
