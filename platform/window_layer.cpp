/*
 * Hands each X event to whoever has to act on it. Handle notes the server's time of real input
 * first, then goes by the type: keys, pointer and dropped files go to their own objects, and what
 * concerns a window itself goes to the functions here. Those look the window up in InputState,
 * bring its record up to date and only then tell its client, whose handler may delete windows. A
 * lost server takes the same path as a destroyed window, once for each window that still has a
 * number there.
 */
#include "platform/window_layer.h"

#include "platform/connection.h"
#include "platform/dropped_files.h"
#include "platform/keyboard.h"
#include "platform/pointer_input.h"

#include <utility>

namespace platform {
namespace {

// Only valid after response_type has named the event: nothing here checks that the bytes belong to
// that struct.
template<class Event>
const Event& As(const xcb_generic_event_t& event)
{
    return reinterpret_cast<const Event&>(event);
}

// For whoever gives the keyboard on. Later input counts, too: some hosts give it to the editor once more after a click.
void NoteTime(const xcb_generic_event_t& event, xcb_timestamp_t time)
{
    // Events from before the last request that moved the keyboard are left out, since their time
    // would be older than that request.
    InputState& state = InputState::Get();
    if (!IsBefore(event, state.keyboardRequest))
        state.keyboardTime = time;
}

void OnExposed(const xcb_expose_event_t& event)
{
    // Rectangles include their last pixel: x 10 and width 5 cover 10 to 14.
    if (const Window::Record* const window = InputState::Get().Find(event.window))
        window->window.Invalidate({event.x, event.y, event.x + event.width - 1, event.y + event.height - 1});
}

// Place and size as a host or the window manager changed them.
void OnConfigured(const xcb_configure_notify_event_t& event, bool stated)
{
    // A notice from before our own last placing tells a place that is already out of date, and
    // would move the record back there.
    Window::Record* const window = InputState::Get().Find(event.window);
    if (!window || IsBefore(reinterpret_cast<const xcb_generic_event_t&>(event), window->native.Placing()))
        return;
    // The server tells the place in the frame around it; a window manager states the one on the screen.
    const bool placed = stated || !window->native.HasFrame();
    // Inside a frame, an event from the server itself has the position relative to that frame, so
    // only its size is taken and the old place stays.
    const YPoint place = placed ? YPoint{event.x, event.y} : YPoint{window->rect.left, window->rect.top};
    const YSize size = {event.width, event.height};
    const bool resized = size != window->rect.GetSize();
    window->rect = {place.x, place.y, place.x + size.width - 1, place.y + size.height - 1};
    if (!resized)
        return;
    // The record has its new size by now, so GetArea covers all of it. The client comes last, as
    // its handler may delete the window.
    window->window.Invalidate(window->GetArea());
    window->client.OnResized(size.width, size.height);
}

// The server refuses keyboard and pointer to a window that nobody can see yet.
void OnAppeared(const xcb_visibility_notify_event_t& event)
{
    InputState& state = InputState::Get();
    Window::Record* const window = state.Find(event.window);
    if (!window)
        return;
    window->hiddenByHost = false;
    if (!window->native.TakeAppearance())
        return;
    // The window that has the keyboard may get its keys through another one. What counts is
    // whether that other one has appeared.
    if (state.keyboard && &InputState::GetKeyWindow(*state.keyboard) == window)
        window->native.TakeKeyboard();
    if (state.capturing == window)
        state.captures = window->native.Capture();
}

void OnDestroyed(Window::Record& window)
{
    // The server's window is gone already, so the native side lets go of it before anything else.
    // Withdraw reports losses to handlers that may delete this window, hence the watch before
    // OnGone.
    window.native.Forget();
    window.shown = false;
    const WindowWatch watch = window.weak_from_this();
    InputState::Get().Withdraw(window);
    if (!watch.expired())
        window.client.OnGone();
}

void OnStateChanged(const xcb_property_notify_event_t& event)
{
    // May be null and still matter: the root window and windows of others report their properties
    // here, too.
    Window::Record* const window = InputState::Get().Find(event.window);
    Connection* const desktop = Connection::Get();
    if (!desktop)
        return;
    if (window)
        NoteTime(reinterpret_cast<const xcb_generic_event_t&>(event), event.time);
    if (event.atom == desktop->Atom("WM_STATE")) {
        if (window)
            window->minimized = window->native.IsMinimized();
        // The changed window may be the owner of some of ours without being ours itself, so each
        // of them gets its number and decides.
        for (Window::Record* const each : InputState::Get().windows)
            each->native.FollowOwner(event.window);
    } else if (event.window == desktop->Root() && event.atom == desktop->Atom("_NET_ACTIVE_WINDOW")) {
        InputState::Get().CloseStrayPopUps();
    }
}

void OnMessage(const xcb_client_message_event_t& event)
{
    Window::Record* const window = InputState::Get().Find(event.window);
    Connection* const desktop = Connection::Get();
    // The first that recognises the message ends the search; what is left can only be a request
    // from the window manager.
    if (!window || !desktop || DroppedFiles::Get().OnMessage(event, *window) ||
        PointerInput::Get().OnMessage(event, *desktop))
        return;
    // Nothing is closed here. The client is asked and decides.
    if (event.type == desktop->Atom("WM_PROTOCOLS") && event.data.data32[0] == desktop->Atom("WM_DELETE_WINDOW"))
        window->client.OnCloseAsked();
}

} // namespace

std::optional<WindowLayer::Moment>& WindowLayer::CurrentMoment()
{
    static std::optional<Moment> moment;
    return moment;
}

void WindowLayer::OnConnected(Connection& connection)
{
    // Request numbers count anew on each connection. One left from the old connection, say 5000,
    // would make the first events of the new one look outdated.
    InputState::Get().keyboardRequest = InputState::Get().leavingRequest = 0;
    PointerInput::Get().OnConnected(connection);
    Keyboard::Get().OnConnected(connection);
}

void WindowLayer::OnServerLost()
{
    // Handlers called by OnDestroyed may delete windows and so change the list; weak references in
    // a copy survive that.
    std::vector<WindowWatch> lost;
    for (Window::Record* window : InputState::Get().windows)
        lost.push_back(window->weak_from_this());
    for (const WindowWatch& watch : lost) {
        Window::Record* const window = watch.expired() ? nullptr : watch.lock().get();
        if (window && window->native.Id())
            OnDestroyed(*window);
    }
}

void WindowLayer::Handle(const xcb_generic_event_t& event)
{
    // The high bit marks what another client sent instead of the server: 0x96 is a sent
    // XCB_CONFIGURE_NOTIFY, 0x16 the server's own.
    const bool sent = event.response_type & 0x80;
    const int type = event.response_type & 0x7F;
    // These types are consecutive and all have their time at the same place, so one struct reads
    // it for each. Sent events don't count, as their sender can write any time into them.
    if (!sent && type >= XCB_KEY_PRESS && type <= XCB_LEAVE_NOTIFY)
        NoteTime(event, As<xcb_key_press_event_t>(event).time);
    switch (type) {
    case XCB_KEY_PRESS:
        return Keyboard::Get().OnKey(As<xcb_key_press_event_t>(event), true);
    case XCB_KEY_RELEASE:
        return Keyboard::Get().OnKey(As<xcb_key_press_event_t>(event), false);
    case XCB_BUTTON_PRESS:
        return PointerInput::Get().OnButton(As<xcb_button_press_event_t>(event), true);
    case XCB_BUTTON_RELEASE:
        return PointerInput::Get().OnButton(As<xcb_button_press_event_t>(event), false);
    case XCB_MOTION_NOTIFY:
        return PointerInput::Get().OnMotion(As<xcb_motion_notify_event_t>(event));
    case XCB_ENTER_NOTIFY:
        return PointerInput::Get().OnCrossing(As<xcb_enter_notify_event_t>(event), true);
    case XCB_LEAVE_NOTIFY:
        return PointerInput::Get().OnCrossing(As<xcb_enter_notify_event_t>(event), false);
    case XCB_GE_GENERIC:
        return PointerInput::Get().OnRawButton(As<xcb_ge_generic_event_t>(event));
    case XCB_FOCUS_IN:
        return Keyboard::Get().OnFocus(As<xcb_focus_in_event_t>(event), true);
    case XCB_FOCUS_OUT:
        return Keyboard::Get().OnFocus(As<xcb_focus_in_event_t>(event), false);
    case XCB_KEYMAP_NOTIFY:
        return Keyboard::Get().OnKeymap(As<xcb_keymap_notify_event_t>(event));
    case XCB_EXPOSE:
        return OnExposed(As<xcb_expose_event_t>(event));
    case XCB_VISIBILITY_NOTIFY:
        return OnAppeared(As<xcb_visibility_notify_event_t>(event));
    case XCB_CONFIGURE_NOTIFY:
        // A sent notice holds a place on the screen, so the flag decides how OnConfigured reads
        // the coordinates.
        return OnConfigured(As<xcb_configure_notify_event_t>(event), sent);
    case XCB_REPARENT_NOTIFY:
        if (Window::Record* const window = InputState::Get().Find(As<xcb_reparent_notify_event_t>(event).window))
            window->native.OnReparented(As<xcb_reparent_notify_event_t>(event).parent);
        return;
    case XCB_DESTROY_NOTIFY:
        if (Window::Record* const window = InputState::Get().Find(As<xcb_destroy_notify_event_t>(event).window))
            OnDestroyed(*window);
        return;
    case XCB_PROPERTY_NOTIFY:
        return OnStateChanged(As<xcb_property_notify_event_t>(event));
    case XCB_CLIENT_MESSAGE:
        return OnMessage(As<xcb_client_message_event_t>(event));
    case XCB_SELECTION_NOTIFY:
        return DroppedFiles::Get().OnData(As<xcb_selection_notify_event_t>(event));
    // Extensions get their event numbers from the server at run time, so these can't be cases of
    // the switch.
    default:
        Keyboard::Get().OnOther(event);
    }
}

void WindowLayer::OnTurnEnd()
{
    // Runs also without a connection; only the mover needs one to send its requests.
    Keyboard::Get().OnTurnEnd();
    if (Connection* const desktop = Connection::Get())
        PointerInput::Get().mover.Send(*desktop, IsButtonHeld());
}

bool WindowLayer::IsButtonHeld()
{
    return PointerInput::Get().IsButtonHeld();
}

} // namespace platform
