/*
 * Carries out on the X server, through xcb, what a window's record says. Show is the way in: it
 * has Create make the window if there is none on the present connection, states the role for the
 * window manager, places the window and maps it. The methods for single changes read the record
 * afresh and do nothing while Reach finds no window, because Create calls the ones for title,
 * shape, pointer and dropping itself. The free functions at the top ask the server about
 * properties, parents and focus; such a question waits for its reply, while plain changes are just
 * queued.
 */
#include "platform/native_window.h"

#include "platform/connection.h"
#include "platform/pointer_input.h"
#include "platform/window_record.h"

#include <algorithm>
#include <array>
#include <span>
#include <xcb/shape.h>

namespace platform {
namespace {

// OWNER_GRAB_BUTTON matters while a button is held: the server's automatic grab then still reports
// to another window of this program when the pointer is over it, instead of giving everything to
// the pressed one.
constexpr uint32_t Events = XCB_EVENT_MASK_EXPOSURE | XCB_EVENT_MASK_STRUCTURE_NOTIFY | XCB_EVENT_MASK_PROPERTY_CHANGE |
                            XCB_EVENT_MASK_VISIBILITY_CHANGE | XCB_EVENT_MASK_FOCUS_CHANGE | XCB_EVENT_MASK_KEY_PRESS |
                            XCB_EVENT_MASK_KEY_RELEASE | XCB_EVENT_MASK_KEYMAP_STATE | XCB_EVENT_MASK_OWNER_GRAB_BUTTON;
// Kept apart from the others because a pointer grab takes a 16-bit mask of pointer events alone;
// Capture passes just these, Create both sets.
constexpr uint16_t PointerEvents = XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE |
                                   XCB_EVENT_MASK_POINTER_MOTION | XCB_EVENT_MASK_ENTER_WINDOW |
                                   XCB_EVENT_MASK_LEAVE_WINDOW;

// The server refuses larger and empty windows.
uint16_t ToLength(int length)
{
    // The clamp must come before the cast: -5 would wrap to 65531, but becomes 1, and 40000
    // becomes 32767.
    return static_cast<uint16_t>(std::clamp(length, 1, 32767));
}

// With format 32 the length counts values, not bytes. An empty span is allowed: the property then
// exists without content.
void SetProperty(Connection& desktop, xcb_window_t window, xcb_atom_t property, xcb_atom_t type,
                 std::span<const uint32_t> values)
{
    xcb_change_property(desktop, XCB_PROP_MODE_REPLACE, window, property, type, 32,
                        static_cast<uint32_t>(values.size()), values.data());
}

void SetTextProperty(Connection& desktop, xcb_window_t window, xcb_atom_t property, xcb_atom_t type,
                     const std::string& text)
{
    xcb_change_property(desktop, XCB_PROP_MODE_REPLACE, window, property, type, 8, static_cast<uint32_t>(text.size()),
                        text.data());
}

// 0, 1 and 3 are the values of the WM_STATE property; -1 is added for a window without it. The
// order counts, since FollowOwner compares with <=.
enum ManagedState { NoState = -1, Withdrawn = 0, Normal = 1, Iconic = 3 };

// What the window manager says of a window that it manages.
ManagedState GetManagedState(Connection& desktop, xcb_window_t window)
{
    const xcb_atom_t state = desktop.Atom("WM_STATE");
    const auto request = xcb_get_property(desktop, 0, window, state, state, 0, 1);
    const Reply<xcb_get_property_reply_t> reply(xcb_get_property_reply(desktop, request, nullptr));
    // A window without the property still gets a reply, with format 0, so this covers both a
    // failed request and a window that no manager has taken on.
    if (!reply || reply->format != 32 || reply->value_len == 0)
        return NoState;
    return static_cast<ManagedState>(*static_cast<const uint32_t*>(xcb_get_property_value(reply.get())));
}

// Lets IsStray tell a desktop where no window is active from one that never says which is.
bool TellsActiveWindow(Connection& desktop)
{
    // Counted in units of 32 bits. The server sends no more than there is, so a generous limit
    // costs nothing.
    constexpr uint32_t AllOfThem = 10000;
    const auto request =
        xcb_get_property(desktop, 0, desktop.Root(), desktop.Atom("_NET_SUPPORTED"), XCB_ATOM_ATOM, 0, AllOfThem);
    const Reply<xcb_get_property_reply_t> reply(xcb_get_property_reply(desktop, request, nullptr));
    if (!reply || reply->format != 32)
        return false;
    const std::span atoms(static_cast<const xcb_atom_t*>(xcb_get_property_value(reply.get())), reply->value_len);
    return std::ranges::find(atoms, desktop.Atom("_NET_ACTIVE_WINDOW")) != atoms.end();
}

// 0 when there is none, or the desktop doesn't tell.
xcb_window_t GetActiveWindow(Connection& desktop)
{
    const auto request =
        xcb_get_property(desktop, 0, desktop.Root(), desktop.Atom("_NET_ACTIVE_WINDOW"), XCB_ATOM_WINDOW, 0, 1);
    const Reply<xcb_get_property_reply_t> reply(xcb_get_property_reply(desktop, request, nullptr));
    return reply && reply->format == 32 && reply->value_len == 1
               ? *static_cast<const xcb_window_t*>(xcb_get_property_value(reply.get()))
               : 0;
}

// Of the active window, but only while a pop-up is open: the desktop changes its properties all the time.
void ListenToDesktop(Connection& desktop)
{
    // Worked out anew from all windows, so it fits after showing as well as after hiding. The mask
    // replaces what this connection had selected on the root before, but leaves the separate
    // selection of XInput events alone.
    const bool listens = std::ranges::any_of(InputState::Get().windows, &Window::Record::IsOpenPopUp);
    const uint32_t events = listens ? XCB_EVENT_MASK_PROPERTY_CHANGE : XCB_EVENT_MASK_NO_EVENT;
    xcb_change_window_attributes(desktop, desktop.Root(), XCB_CW_EVENT_MASK, &events);
}

// The host's whole window: the one that the window manager knows, or without one the highest.
xcb_window_t FindTopLevel(Connection& desktop, xcb_window_t window)
{
    // Climbs from parent to parent. Started at the root, at 0 or at a window that is gone, it ends
    // with a failed query and so with none.
    for (;;) {
        const Reply<xcb_query_tree_reply_t> tree(
            xcb_query_tree_reply(desktop, xcb_query_tree(desktop, window), nullptr));
        if (!tree)
            return XCB_WINDOW_NONE;
        // The second test stops below the manager's frame: with root > frame > host > editor and
        // WM_STATE on the host, the climb from the editor returns the host, not the frame.
        if (tree->parent == desktop.Root() || GetManagedState(desktop, window) != NoState)
            return window;
        window = tree->parent;
    }
}

// 0 when nobody has it, 1 when it is the window under the pointer.
xcb_window_t GetKeyboardOwner(Connection& desktop)
{
    const Reply<xcb_get_input_focus_reply_t> keyboard(
        xcb_get_input_focus_reply(desktop, xcb_get_input_focus(desktop), nullptr));
    return keyboard ? keyboard->focus : 0;
}

// From the window of an editor that closes. By itself the server gives it to the window around that, and to nobody when
// the host closes this one, too.
void GiveKeyboardToHost(Connection& desktop, xcb_window_t editor)
{
    const xcb_window_t host = FindTopLevel(desktop, editor);
    // Asked last: a person may just be going on to another program.
    if (!host || GetKeyboardOwner(desktop) != editor)
        return;
    // Not dated now: what the host's click opens gets it with the date of that click, and the server refuses older
    // dates than the last.
    xcb_set_input_focus(desktop, XCB_INPUT_FOCUS_PARENT, host, InputState::Get().keyboardTime);
}

} // namespace

// An id from an earlier connection means nothing on the present one, so it is merely forgotten.
// Calling this twice does no harm.
void NativeWindow::Destroy()
{
    if (Connection* const desktop = Reach())
        xcb_destroy_window(*desktop, id_);
    id_ = 0;
}

// Ids are valid for one connection only. After a new connection the numbers differ, so the old
// window counts as missing and the next Create makes another.
Connection* NativeWindow::Reach() const
{
    Connection* const desktop = Connection::Get();
    return desktop && id_ && connection_ == desktop->Number() ? desktop : nullptr;
}

bool NativeWindow::Create()
{
    if (Reach())
        return true;
    Connection* const desktop = Connection::Get();
    if (!desktop)
        return false;
    // Both must be set before the updates below, because these go through Reach and would
    // otherwise do nothing.
    id_ = xcb_generate_id(*desktop);
    connection_ = desktop->Number();
    const xcb_window_t parent = record_.IsEmbedded() ? static_cast<xcb_window_t>(record_.host) : desktop->Root();
    const YRect& rect = record_.rect;
    // The values must follow the order of the mask bits, not of the flags as written. Border and
    // colormap are given because the server refuses to inherit them from a parent of another depth
    // or visual. The gravity keeps the old picture at the top left when the size changes.
    const uint32_t values[] = {0, XCB_GRAVITY_NORTH_WEST, Events | PointerEvents, desktop->Colormap()};
    // Checked, so that a failure comes back here and not later as an event; the price is one wait
    // for the server.
    const auto request = xcb_create_window_checked(
        *desktop, desktop->Depth(), id_, parent, static_cast<int16_t>(rect.left), static_cast<int16_t>(rect.top),
        ToLength(rect.Width()), ToLength(rect.Height()), 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, desktop->Visual(),
        XCB_CW_BORDER_PIXEL | XCB_CW_BIT_GRAVITY | XCB_CW_EVENT_MASK | XCB_CW_COLORMAP, values);
    // The host's window may be gone.
    if (Reply<xcb_generic_error_t>(xcb_request_check(*desktop, request))) {
        id_ = 0;
        return false;
    }

    // With this a window manager sends a message when a person closes the window; without it, it
    // may cut the whole connection.
    const uint32_t protocols[] = {desktop->Atom("WM_DELETE_WINDOW")};
    SetProperty(*desktop, id_, desktop->Atom("WM_PROTOCOLS"), XCB_ATOM_ATOM, protocols);
    const uint32_t embedding[] = {0, 1}; // version, wants to be mapped
    SetProperty(*desktop, id_, desktop->Atom("_XEMBED_INFO"), desktop->Atom("_XEMBED_INFO"), embedding);
    // These bring over what the record was told before the window existed or while it was lost.
    UpdateTitle();
    UpdateShape();
    UpdatePointer();
    UpdateDropping();
    return true;
}

void NativeWindow::OnReparented(uint32_t parent)
{
    const Connection* const desktop = Reach();
    // An embedded window always has a parent other than the root, so it must not count as framed.
    // Back at the root, the frame is gone again.
    framed_ = desktop && !record_.IsEmbedded() && parent != desktop->Root();
}

void NativeWindow::Show()
{
    // Success also means that there is a connection, so the ones fetched here and in StateRole
    // need no check.
    if (!Create())
        return;
    Connection& desktop = *Connection::Get();
    if (!record_.IsEmbedded())
        StateRole();
    Place();
    // Must not stay true from an earlier FollowOwner: if the owner were then found hidden, that
    // would look like no news and this window would stay visible.
    isHiddenWithOwner_ = false;
    appears_ = true;
    xcb_map_window(desktop, id_);
    if (record_.role != Window::PopUp)
        return;
    // No window manager stacks a pop-up, so it has to put itself on top.
    Raise();
    ListenToDesktop(desktop);
}

// Tells the window manager what the window is, before it appears.
void NativeWindow::StateRole()
{
    Connection& desktop = *Connection::Get();
    // Written for both roles, as 1 or 0. With 1 the window manager leaves the window alone, and
    // the hints below would have no reader.
    const uint32_t unmanaged = record_.role == Window::PopUp;
    xcb_change_window_attributes(desktop, id_, XCB_CW_OVERRIDE_REDIRECT, &unmanaged);
    if (unmanaged)
        return;

    constexpr uint32_t StatesDecorations = 2, TakesInput = 1, StatesState = 2;
    // The words are flags, functions, decorations, input mode and status. The flag 2 makes only
    // the decorations count, and 0 there means no frame.
    const uint32_t noFrame[] = {StatesDecorations, 0, 0, 0, 0};
    SetProperty(desktop, id_, desktop.Atom("_MOTIF_WM_HINTS"), desktop.Atom("_MOTIF_WM_HINTS"), noFrame);
    // The flags add up to 3 and make just the next two words count: the window takes the keyboard
    // and starts out normal, not minimised.
    const uint32_t hints[] = {TakesInput | StatesState, 1, Normal, 0, 0, 0, 0, 0, 0};
    SetProperty(desktop, id_, XCB_ATOM_WM_HINTS, XCB_ATOM_WM_HINTS, hints);

    constexpr uint32_t PlaceByUser = 1, SizeByUser = 2, PlaceByProgram = 4, SizeByProgram = 8;
    const YRect& rect = record_.rect;
    // The flags add up to 15 and vouch for position and size, both as a person's and as the
    // program's choice. The other 13 words stay zero.
    const std::array<uint32_t, 18> place = {PlaceByUser | SizeByUser | PlaceByProgram | SizeByProgram,
                                            static_cast<uint32_t>(rect.left), static_cast<uint32_t>(rect.top),
                                            ToLength(rect.Width()), ToLength(rect.Height())};
    SetProperty(desktop, id_, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS, place);

    UpdateOwner();
    // A program may write this property itself only while the window is withdrawn; later it has to
    // ask the window manager. For a window in the taskbar the empty list also clears what an
    // earlier showing left.
    const uint32_t hidden[] = {desktop.Atom("_NET_WM_STATE_SKIP_TASKBAR"), desktop.Atom("_NET_WM_STATE_SKIP_PAGER")};
    SetProperty(desktop, id_, desktop.Atom("_NET_WM_STATE"), XCB_ATOM_ATOM,
                std::span(hidden).first(record_.taskbar ? 0 : 2));
}

void NativeWindow::UpdateOwner()
{
    Connection* const desktop = Reach();
    if (!desktop || record_.IsEmbedded())
        return;
    // Kept for FollowOwner, which hears of changes by window id and must know which ones concern
    // this window.
    const uint32_t owner = owner_ = FindOwner();
    const uint32_t type = desktop->Atom(owner ? "_NET_WM_WINDOW_TYPE_DIALOG" : "_NET_WM_WINDOW_TYPE_NORMAL");
    SetProperty(*desktop, id_, desktop->Atom("_NET_WM_WINDOW_TYPE"), XCB_ATOM_ATOM, {&type, 1});
    if (owner)
        SetProperty(*desktop, id_, XCB_ATOM_WM_TRANSIENT_FOR, XCB_ATOM_WINDOW, {&owner, 1});
    else
        xcb_delete_property(*desktop, id_, XCB_ATOM_WM_TRANSIENT_FOR);
    constexpr uint32_t StateChanges = XCB_EVENT_MASK_PROPERTY_CHANGE;
    // Only for windows of others, whose WM_STATE FollowOwner needs to hear of. On one of our own
    // this mask would replace all of Events, and that window would get no more keys, clicks or
    // exposures.
    if (owner && !InputState::Get().Find(owner))
        xcb_change_window_attributes(*desktop, owner, XCB_CW_EVENT_MASK, &StateChanges);
}

// Hosts may hide the editor's window without a word. The window manager hides what belongs to it only when it is
// minimised, or on another workspace.
void NativeWindow::FollowOwner(uint32_t owner)
{
    Connection* const desktop = Reach();
    if (!desktop || owner != owner_ || !record_.shown || record_.role == Window::PopUp)
        return;
    // Covers Withdrawn (0) and no state at all (-1). Iconic (3) is not hidden here: the window
    // manager then takes this window away itself.
    const bool isHidden = GetManagedState(*desktop, owner) <= Withdrawn;
    if (isHidden == isHiddenWithOwner_)
        return;
    isHidden ? Hide() : Show();
    // Set last because Show resets it. The record's `shown` isn't touched by Hide, so this window
    // can come back together with its owner.
    isHiddenWithOwner_ = isHidden;
}

// The nearest window up the owners that the window manager knows.
uint32_t NativeWindow::FindOwner() const
{
    // Skips free pop-ups, which bypass the window manager. A submenu of a menu of a dialog thus
    // belongs to the dialog; if an embedded editor comes first, to the host's whole window.
    // Callers must have made sure of a connection.
    const Window::Record* owner = record_.owner;
    while (owner && owner->role == Window::PopUp && !owner->IsEmbedded())
        owner = owner->owner;
    if (!owner)
        return XCB_WINDOW_NONE;
    return owner->IsEmbedded() ? FindTopLevel(*Connection::Get(), static_cast<xcb_window_t>(owner->host))
                               : owner->native.Id();
}

void NativeWindow::Hide()
{
    Connection* const desktop = Reach();
    if (!desktop)
        return;
    // Before unmapping: with that the server moves the focus itself, and the editor would no
    // longer be found to have it.
    if (record_.IsEmbedded())
        GiveKeyboardToHost(*desktop, id_);
    hiding_ = xcb_unmap_window(*desktop, id_).sequence;
    if (record_.role == Window::PopUp)
        ListenToDesktop(*desktop);
    if (record_.IsEmbedded() || record_.role == Window::PopUp)
        return;
    // Window managers want to hear it themselves: the window may have been minimised, and so unmapped before.
    xcb_unmap_notify_event_t event = {};
    event.response_type = XCB_UNMAP_NOTIFY;
    event.event = desktop->Root();
    event.window = id_;
    // Sent to the root with these two masks it reaches the window manager, which has selected them
    // there.
    xcb_send_event(*desktop, 0, desktop->Root(),
                   XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY,
                   reinterpret_cast<const char*>(&event));
}

void NativeWindow::Place()
{
    Connection* const desktop = Reach();
    if (!desktop)
        return;
    const YRect& rect = record_.rect;
    // In the order of the mask bits. Negative places survive the cast: -10 becomes 4294967286,
    // whose low 16 bits the server reads as -10 again.
    const uint32_t values[] = {static_cast<uint32_t>(rect.left), static_cast<uint32_t>(rect.top),
                               ToLength(rect.Width()), ToLength(rect.Height())};
    placing_ = xcb_configure_window(*desktop, id_,
                                    XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y | XCB_CONFIG_WINDOW_WIDTH |
                                        XCB_CONFIG_WINDOW_HEIGHT,
                                    values)
                   .sequence;
}

void NativeWindow::Raise()
{
    Connection* const desktop = Reach();
    if (!desktop || record_.IsEmbedded())
        return;
    const uint32_t above = XCB_STACK_MODE_ABOVE;
    xcb_configure_window(*desktop, id_, XCB_CONFIG_WINDOW_STACK_MODE, &above);
}

// Only a request to the window manager, which may take its time or ignore it. IsMinimized turns
// true when WM_STATE has changed.
void NativeWindow::Minimize()
{
    Connection* const desktop = Reach();
    if (!desktop)
        return;
    xcb_client_message_event_t event = {};
    event.response_type = XCB_CLIENT_MESSAGE;
    event.format = 32;
    event.window = id_;
    event.type = desktop->Atom("WM_CHANGE_STATE");
    event.data.data32[0] = Iconic;
    xcb_send_event(*desktop, 0, desktop->Root(),
                   XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY,
                   reinterpret_cast<const char*>(&event));
}

bool NativeWindow::IsMinimized() const
{
    Connection* const desktop = Reach();
    return desktop && GetManagedState(*desktop, id_) == Iconic;
}

void NativeWindow::UpdateTitle()
{
    Connection* const desktop = Reach();
    if (!desktop)
        return;
    const std::string title = record_.title.ToStdString();
    // Older window managers read WM_NAME, newer ones prefer _NET_WM_NAME.
    SetTextProperty(*desktop, id_, XCB_ATOM_WM_NAME, desktop->Atom("UTF8_STRING"), title);
    SetTextProperty(*desktop, id_, desktop->Atom("_NET_WM_NAME"), desktop->Atom("UTF8_STRING"), title);
}

void NativeWindow::UpdateShape()
{
    Connection* const desktop = Reach();
    if (!desktop || !desktop->FindExtension(xcb_shape_id))
        return;
    // An empty list means no shape, so the whole rectangle. Sending zero rectangles instead would
    // leave nothing of the window.
    if (record_.shape.empty()) {
        xcb_shape_mask(*desktop, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_BOUNDING, id_, 0, 0, XCB_PIXMAP_NONE);
        return;
    }
    std::vector<xcb_rectangle_t> rows;
    rows.reserve(record_.shape.size());
    for (const YRect& rect : record_.shape)
        rows.push_back({static_cast<int16_t>(rect.left), static_cast<int16_t>(rect.top), ToLength(rect.Width()),
                        ToLength(rect.Height())});
    // Unsorted promises nothing about the order of the rectangles; the server may refuse a list
    // that breaks a promised order.
    xcb_shape_rectangles(*desktop, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_BOUNDING, XCB_CLIP_ORDERING_UNSORTED, id_, 0, 0,
                         static_cast<uint32_t>(rows.size()), rows.data());
}

void NativeWindow::UpdatePointer()
{
    Connection* const desktop = Reach();
    if (!desktop)
        return;
    const uint32_t cursor = record_.pointer.GetNative();
    // The warp below names no window, which makes it relative: by 0, 0 the pointer stays where it
    // is.
    xcb_change_window_attributes(*desktop, id_, XCB_CW_CURSOR, &cursor);
    // A drag may have hidden it. Some desktops hold it then from the next request on, and let go of it there: ask
    // before the hand moves.
    if (PointerInput::Get().IsButtonHeld())
        xcb_warp_pointer(*desktop, XCB_WINDOW_NONE, XCB_WINDOW_NONE, 0, 0, 0, 0, 0, 0);
}

void NativeWindow::UpdateDropping()
{
    Connection* const desktop = Reach();
    if (!desktop)
        return;
    // Programs that drag files look for this property and read from it the version of the
    // protocol. Without it they pass the window over.
    const xcb_atom_t aware = desktop->Atom("XdndAware");
    const uint32_t version = 5;
    if (record_.acceptsFiles)
        SetProperty(*desktop, id_, aware, XCB_ATOM_ATOM, {&version, 1});
    else
        xcb_delete_property(*desktop, id_, aware);
}

void NativeWindow::TakeKeyboard()
{
    Connection* const desktop = Reach();
    if (!desktop)
        return;
    InputState& state = InputState::Get();
    state.keyboardRequest = xcb_set_input_focus(*desktop, XCB_INPUT_FOCUS_PARENT, id_, XCB_CURRENT_TIME).sequence;
    // This is 0, no real date, and GiveKeyboardToHost would pass it on as such. The property
    // written next has no content, but replacing nothing with nothing still brings an event with
    // the server's time, and Events selects it.
    state.keyboardTime = XCB_CURRENT_TIME;
    // The server tells the time with any change of a property.
    SetProperty(*desktop, id_, desktop->Atom("_KEYBOARD_TAKEN"), XCB_ATOM_INTEGER, {});
}

bool NativeWindow::HostHasKeyboard() const
{
    Connection* const desktop = Reach();
    if (!desktop)
        return false;
    const xcb_window_t keyboard = GetKeyboardOwner(*desktop);
    if (keyboard == id_)
        return false;
    const xcb_window_t host = FindTopLevel(*desktop, id_);
    // When nobody has the focus, or the window under the pointer, `keyboard` is 0 or 1. Neither
    // has a top level, so the answer is none, which can't equal a host that was found.
    return host && FindTopLevel(*desktop, keyboard) == host;
}

uint32_t NativeWindow::FindKeyListener() const
{
    Connection* const desktop = Reach();
    if (!desktop)
        return 0;
    xcb_window_t selecting = 0;
    xcb_window_t listener = 0;
    for (auto window = static_cast<xcb_window_t>(record_.host); window != 0 && window != desktop->Root();) {
        // Both questions go out before either reply is awaited, so each level costs one wait
        // instead of two.
        const auto attributes = xcb_get_window_attributes(*desktop, window);
        const auto tree = xcb_query_tree(*desktop, window);
        const Reply<xcb_get_window_attributes_reply_t> found(
            xcb_get_window_attributes_reply(*desktop, attributes, nullptr));
        const Reply<xcb_query_tree_reply_t> place(xcb_query_tree_reply(*desktop, tree, nullptr));
        constexpr uint32_t KeyEvents = XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_KEY_RELEASE;
        // Counts what any program has selected on the window. The innermost one is kept, as the
        // climb starts at the host's window.
        if (selecting == 0 && found && (found->all_event_masks & KeyEvents))
            selecting = window;
        const xcb_window_t parent = place ? place->parent : 0;
        // Above the host's whole window lies the frame, where the window manager may listen. The last window that it
        // knows counts: hosts put windows into others that it once knew, too.
        const bool isWhole = GetManagedState(*desktop, window) != NoState;
        // Say A selects keys, lies in B, which has WM_STATE, and B lies in frame F below the root.
        // At B the listener becomes A; at F it is set already and stays. If neither selected keys,
        // it would be B itself. Without a window manager the child of the root takes B's part.
        if (isWhole || (listener == 0 && parent == desktop->Root()))
            listener = selecting ? selecting : window;
        window = parent;
    }
    return listener;
}

bool NativeWindow::Capture()
{
    Connection* const desktop = Reach();
    if (!desktop)
        return false;
    // The 0 sends all pointer events to this window, even above others of this program.
    // Asynchronous modes keep events flowing during the grab.
    const auto request = xcb_grab_pointer(*desktop, 0, id_, PointerEvents, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC,
                                          XCB_WINDOW_NONE, XCB_CURSOR_NONE, XCB_CURRENT_TIME);
    const Reply<xcb_grab_pointer_reply_t> reply(xcb_grab_pointer_reply(*desktop, request, nullptr));
    return reply && reply->status == XCB_GRAB_STATUS_SUCCESS;
}

// The grab belongs to the connection, so this also ends one that another window of this program
// has taken.
void NativeWindow::ReleaseCapture()
{
    if (Connection* const desktop = Reach())
        xcb_ungrab_pointer(*desktop, XCB_CURRENT_TIME);
}

bool NativeWindow::HasViewableHost() const
{
    Connection* const desktop = Reach();
    // Without a display nothing counts as out of sight. With one, a window that isn't made yet
    // does.
    if (!desktop)
        return !Connection::Get();
    const Reply<xcb_get_window_attributes_reply_t> attributes(
        xcb_get_window_attributes_reply(*desktop, xcb_get_window_attributes(*desktop, id_), nullptr));
    // Viewable means that the window and all those around it are mapped, so a host that hides only
    // its own window shows here as well.
    return attributes && attributes->map_state == XCB_MAP_STATE_VIEWABLE;
}

bool NativeWindow::IsStray(bool isSettled) const
{
    const Window::Record* ground = &record_;
    // Goes from submenus down to the window that the first one was opened from. A pop-up without
    // an owner stands for itself.
    while (ground->role == Window::PopUp && ground->owner)
        ground = ground->owner;
    if (!ground->native.HasViewableHost())
        return true;
    Connection* const desktop = Connection::Get();
    if (!desktop)
        return false;
    const xcb_window_t active = GetActiveWindow(*desktop);
    // With an active window, the pop-up may stay if that is its owner or any window of this
    // program. With none, it is stray only when the desktop has settled and is known to tell: in
    // the moment between two active windows there may be none.
    return active ? active != FindOwner() && !InputState::Get().Find(active) : isSettled && TellsActiveWindow(*desktop);
}

YPoint NativeWindow::GetOrigin() const
{
    Connection* const desktop = Reach();
    if (!desktop)
        return {record_.rect.left, record_.rect.top};
    // The server adds up all parents and frames, which the record doesn't know. If it gives no
    // answer, the last known origin serves.
    const auto request = xcb_translate_coordinates(*desktop, id_, desktop->Root(), 0, 0);
    const Reply<xcb_translate_coordinates_reply_t> reply(xcb_translate_coordinates_reply(*desktop, request, nullptr));
    return reply ? YPoint{reply->dst_x, reply->dst_y} : record_.origin;
}

bool NativeWindow::ResizeHost(int width, int height)
{
    if (!record_.IsEmbedded())
        return false;
    if (Connection* const desktop = Connection::Get()) {
        const uint32_t size[] = {ToLength(width), ToLength(height)};
        // Goes by the connection alone, so it works before our own window is made. The result says
        // only that there is a host, not that it kept the size.
        xcb_configure_window(*desktop, static_cast<xcb_window_t>(record_.host),
                             XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT, size);
    }
    return true;
}

} // namespace platform
