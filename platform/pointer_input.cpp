#include "platform/pointer_input.h"

#include "platform/connection.h"
#include "platform/keyboard.h"
#include "platform/window_layer.h"

#include <cstdlib>
#include <utility>
#include <xcb/xinput.h>

namespace platform {
namespace {

constexpr int WheelUp = 4, WheelDown = 5;
constexpr int Notch = 120;
constexpr uint32_t DoubleClickTime = 500;
constexpr int DoubleClickDistance = 4;
constexpr const char* ReleasedMessage = "_YWINDOW_BUTTON_RELEASED";

struct Button {
    Modifier modifier;
    InputEvent::Kind down;
    InputEvent::Kind up;
    InputEvent::Kind doubleClick;
};
constexpr Button Buttons[] = {
    {LeftButton, InputEvent::LeftDown, InputEvent::LeftUp, InputEvent::LeftDoubleClick},
    {MiddleButton, InputEvent::MiddleDown, InputEvent::MiddleUp, InputEvent::MiddleDoubleClick},
    {RightButton, InputEvent::RightDown, InputEvent::RightUp, InputEvent::RightDoubleClick},
};

// The server counts from 1; null for wheels and other buttons.
const Button* FindButton(uint32_t number)
{
    return number >= 1 && number <= std::size(Buttons) ? &Buttons[number - 1] : nullptr;
}

// A hand trembles.
bool IsOneClick(YPoint a, YPoint b)
{
    return std::abs(a.x - b.x) <= DoubleClickDistance && std::abs(a.y - b.y) <= DoubleClickDistance;
}

// The window's own release follows that of the whole desktop at once, or never: this message comes back behind it.
void AskForRelease(const Window::Record& window)
{
    Connection& desktop = *Connection::Get();
    xcb_client_message_event_t event = {};
    event.response_type = XCB_CLIENT_MESSAGE;
    event.format = 32;
    event.window = window.native.Id();
    event.type = desktop.Atom(ReleasedMessage);
    xcb_send_event(desktop, 0, event.window, XCB_EVENT_MASK_NO_EVENT, reinterpret_cast<const char*>(&event));
}

// The desktop may have moved it away since the last press. Some do so at each press, and we hear of that only later.
void KeepKeyboard(Window::Record& window, xcb_timestamp_t press)
{
    const NativeWindow& keys = InputState::GetKeyWindow(window).native;
    // Without a time: some window managers date their own move later than the press.
    if (keys.HostHasKeyboard())
        return InputState::Get().MoveFocus(&window);
    // With the time of the press the server leaves it to a program that a person has gone on to since. Then we hear of
    // the loss, so this isn't a `keyboardRequest`.
    if (Connection* const desktop = Connection::Get())
        xcb_set_input_focus(*desktop, XCB_INPUT_FOCUS_PARENT, keys.Id(), press);
}

} // namespace

uint8_t ToModifiers(uint16_t state)
{
    constexpr struct {
        uint16_t mask;
        Modifier modifier;
    } Bits[] = {{XCB_BUTTON_MASK_1, LeftButton},    {XCB_BUTTON_MASK_2, MiddleButton}, {XCB_BUTTON_MASK_3, RightButton},
                {XCB_MOD_MASK_CONTROL, ControlKey}, {XCB_MOD_MASK_1, AltKey},          {XCB_MOD_MASK_SHIFT, ShiftKey}};
    uint8_t modifiers = 0;
    for (const auto& bit : Bits) {
        if (state & bit.mask)
            modifiers |= bit.modifier;
    }
    return modifiers;
}

void PointerMover::Move(YPoint from, YPoint to)
{
    target_ = to;
    way_ = {way_.x + from.x - to.x, way_.y + from.y - to.y};
    shift_ = {shift_.x + to.x - from.x, shift_.y + to.y - from.y};
    // Where it is already, a request would bring a motion that asks for the next.
    moved_ = shift_ != YPoint() || !requests_.empty();
}

void PointerMover::GiveUp()
{
    shift_ = stray_;
    way_ = {};
    moved_ = shift_ != YPoint() && requests_.empty();
    room_.reset();
}

void PointerMover::BringBack(Connection& desktop)
{
    if (stray_ == YPoint() || !requests_.empty())
        return;
    moved_ = shift_ != stray_;
    const auto request = xcb_warp_pointer(desktop, XCB_WINDOW_NONE, XCB_WINDOW_NONE, 0, 0, 0, 0,
                                          static_cast<int16_t>(stray_.x), static_cast<int16_t>(stray_.y));
    requests_.push_back(request.sequence);
}

// As long as the control takes each step back.
bool PointerMover::MayStray()
{
    constexpr YRect Leash = {-16, -16, 16, 16};
    constexpr int Side = 8, End = 32; // at the edges a quick hand is cut short, and it mostly goes up and down
    if (!room_) {
        const YRect screen = GetWorkArea(&target_);
        room_ = {screen.left + Side, screen.top + End, screen.right - Side, screen.bottom - End};
    }
    if (!requests_.empty() || InputState::Get().pointer != target_ || !Leash.Contains(shift_.x, shift_.y) ||
        !room_->Contains(target_.x - shift_.x, target_.y - shift_.y))
        return false;
    stray_ = shift_;
    return true;
}

void PointerMover::Send(Connection& desktop, bool isDragging)
{
    if (!moved_ || (isDragging && MayStray()))
        return;
    moved_ = false;
    stray_ = shift_;
    const YPoint place = InputState::Get().pointer;
    const auto request = xcb_warp_pointer(desktop, XCB_WINDOW_NONE, desktop.Root(), 0, 0, 0, 0,
                                          static_cast<int16_t>(place.x), static_cast<int16_t>(place.y));
    requests_.push_back(request.sequence);
}

YPoint PointerMover::Correct(const xcb_generic_event_t& event, YPoint place)
{
    while (!requests_.empty() && !IsBefore(event, requests_.front())) {
        requests_.pop_front();
        shift_ = stray_ = {};
    }
    return {place.x + shift_.x, place.y + shift_.y};
}

YPoint PointerMover::Correct(YPoint place) const
{
    return requests_.empty() ? YPoint{place.x + shift_.x, place.y + shift_.y} : place;
}

PointerInput& PointerInput::Get()
{
    static PointerInput* const input = new PointerInput;
    return *input;
}

// Presses of the whole desktop tell when somebody clicks elsewhere. They come without a grab, so the host gets them
// too.
void PointerInput::OnConnected(Connection& desktop)
{
    *this = {};
    const xcb_query_extension_reply_t* const extension = desktop.FindExtension(xcb_input_id);
    if (!extension)
        return;
    extension_ = extension->major_opcode;
    const Reply<xcb_input_xi_query_version_reply_t> version(
        xcb_input_xi_query_version_reply(desktop, xcb_input_xi_query_version(desktop, 2, 2), nullptr));
    const struct {
        xcb_input_event_mask_t head;
        uint32_t mask;
    } events = {{XCB_INPUT_DEVICE_ALL_MASTER, 1},
                XCB_INPUT_XI_EVENT_MASK_RAW_BUTTON_PRESS | XCB_INPUT_XI_EVENT_MASK_RAW_BUTTON_RELEASE |
                    XCB_INPUT_XI_EVENT_MASK_RAW_TOUCH_END};
    xcb_input_xi_select_events(desktop, desktop.Root(), 1, &events.head);
}

// The host moves its window without telling ours; events know. Of a free window the record knows more: the server may
// not have followed yet.
YPoint PointerInput::Locate(const xcb_button_press_event_t& event, Window::Record& window, uint8_t modifiers)
{
    window.origin = {event.root_x - event.event_x, event.root_y - event.event_y};
    if (!(ToModifiers(event.state) & AnyButton))
        mover.GiveUp();
    const auto& generic = reinterpret_cast<const xcb_generic_event_t&>(event);
    const YPoint place = mover.Correct(generic, {event.root_x, event.root_y});
    WindowLayer::CurrentMoment() = {place, modifiers, &window.window};
    InputState::Get().pointer = place;
    return place;
}

void PointerInput::Send(Window::Record& window, InputEvent event, YPoint place)
{
    const InputState& state = InputState::Get();
    Window::Record& target = state.capturing ? *state.capturing : window;
    const YPoint origin = target.GetKnownOrigin();
    event.point = {place.x - origin.x, place.y - origin.y};
    event.modifiers = WindowLayer::CurrentMoment()->modifiers;
    if (target.shown) // the server may not have known yet
        target.client.OnInput(event);
}

void PointerInput::OnButton(const xcb_button_press_event_t& event, bool pressed)
{
    Window::Record* const window = InputState::Get().Find(event.event);
    if (!window)
        return;
    // The server's state is the one before the event.
    uint8_t modifiers = ToModifiers(event.state);
    const Button* const button = FindButton(event.detail);
    if (button)
        modifiers = static_cast<uint8_t>(pressed ? modifiers | button->modifier : modifiers & ~button->modifier);
    for (uint8_t* const buttons : {&held_, &awaited_})
        *buttons = static_cast<uint8_t>(button && pressed ? *buttons | button->modifier : *buttons & modifiers);
    const YPoint place = Locate(event, *window, modifiers);
    if (Connection* const desktop = Connection::Get(); desktop && button && !pressed)
        mover.BringBack(*desktop);
    if (pressed) {
        window->keyListener.reset();
        isPressComing_ = false;
    }

    if (button && pressed)
        OnPress(event, *window, place);
    else if (button)
        Send(*window, {.kind = button->up}, place);
    else if (pressed && (event.detail == WheelUp || event.detail == WheelDown))
        Send(*window, {.kind = InputEvent::MouseWheel, .wheel = event.detail == WheelUp ? Notch : -Notch}, place);
}

bool PointerInput::Press::IsNear(const Press& first) const
{
    return button == first.button && time - first.time <= DoubleClickTime && IsOneClick(place, first.place);
}

// A double click comes instead of the second press; a third one is a press again. When the second one falls into
// another window, the first has opened that, or closed the one above it: it is dropped.
void PointerInput::OnPress(const xcb_button_press_event_t& event, Window::Record& window, YPoint place)
{
    if (InputState::Get().focused == &window)
        KeepKeyboard(window, event.time);
    Keyboard::Get().OnClick();
    const Press press = {event.event, event.detail, event.time, place};
    const bool isSecond = press.IsNear(last_);
    if (isSecond && press.window != last_.window)
        return;
    last_ = isSecond ? Press() : press;
    const Button& button = *FindButton(event.detail);
    Send(window, {.kind = isSecond ? button.doubleClick : button.down}, place);
}

void PointerInput::OnMotion(const xcb_motion_notify_event_t& event)
{
    const auto& common = reinterpret_cast<const xcb_button_press_event_t&>(event);
    const uint8_t modifiers = ToModifiers(event.state);
    if (awaited_ && !(awaited_ & modifiers))
        LosePresses();
    Window::Record* const window = InputState::Get().Find(event.event);
    if (!window)
        return;
    const YPoint place = Locate(common, *window, modifiers);
    if ((modifiers & AnyButton) && !IsOneClick(mover.GetHand(place), last_.place))
        last_ = {}; // a drag is no half of a double click
    Send(*window, {.kind = InputEvent::MouseMove}, place);
}

void PointerInput::OnCrossing(const xcb_enter_notify_event_t& event, bool entered)
{
    InputState& state = InputState::Get();
    Window::Record* const window = state.Find(event.event);
    if (!window || event.detail == XCB_NOTIFY_DETAIL_INFERIOR)
        return;
    if (!entered) {
        if (state.entered == window)
            state.MovePointerInto(nullptr);
        return;
    }
    const WindowWatch watch = window->weak_from_this();
    state.MovePointerInto(window);
    // A window that appears under the pointer gets no motion.
    if (!watch.expired() && event.mode != XCB_NOTIFY_MODE_GRAB) {
        const auto& common = reinterpret_cast<const xcb_button_press_event_t&>(event);
        Send(*window, {.kind = InputEvent::MouseMove}, Locate(common, *window, ToModifiers(event.state)));
    }
}

void PointerInput::OnRawButton(const xcb_ge_generic_event_t& event)
{
    if (event.extension != extension_)
        return;
    InputState& state = InputState::Get();
    const bool isOurs = held_ || state.entered || (state.capturing && state.captures) ||
                        IsBefore(reinterpret_cast<const xcb_generic_event_t&>(event), state.leavingRequest);
    if (event.event_type == XCB_INPUT_RAW_TOUCH_END) { // a finger has no buttons
        if (!isOurs)
            state.MoveFocus(nullptr);
        return;
    }
    const auto& raw = reinterpret_cast<const xcb_input_raw_button_press_event_t&>(event);
    const Button* const button = FindButton(raw.detail);
    if (!button)
        return;
    if (event.event_type == XCB_INPUT_RAW_BUTTON_RELEASE) {
        held_ = static_cast<uint8_t>(held_ & ~button->modifier); // also when the window that had the press is gone
        if ((awaited_ & button->modifier) && state.capturing)
            AskForRelease(*state.capturing);
        if (std::exchange(isPressComing_, false))
            state.CloseStrayPopUps(); // the desktop has kept it
        return;
    }
    isPressComing_ = isOurs;
    if (isOurs)
        return;
    last_ = {};
    state.MoveFocus(nullptr);
}

bool PointerInput::OnMessage(const xcb_client_message_event_t& event, Connection& desktop)
{
    if (event.type != desktop.Atom(ReleasedMessage))
        return false;
    if (awaited_ & ~held_)
        LosePresses();
    return true;
}

// The window was hidden under the hand, and the release went elsewhere.
void PointerInput::LosePresses()
{
    awaited_ = held_ = 0;
    InputState::Get().MoveCapture(nullptr);
}

} // namespace platform
