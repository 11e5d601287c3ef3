/*
 * Connects to the X server through XCB and accepts it only when it can show pictures of four bytes
 * a pixel in this machine's byte order. Make connects, then Prepare picks the screen, the visual
 * and a colormap; when a step fails, the connection is destroyed again. One connection is shared
 * through a global pointer that Open fills and Close empties. Events pass through next_, a buffer
 * for one, so that looking for an event doesn't lose it.
 */
#include "platform/connection.h"

#include <atomic>
#include <bit>
#include <string_view>
#include <utility>

namespace platform {

namespace {

std::atomic<Connection*> current = nullptr;

bool HasFullColours(const xcb_visualtype_t& visual)
{
    return visual._class == XCB_VISUAL_CLASS_TRUE_COLOR && visual.red_mask == 0xFF0000 && visual.green_mask == 0xFF00 &&
           visual.blue_mask == 0xFF;
}

bool HasFourBytesPerPixel(const xcb_setup_t& setup, uint8_t depth)
{
    for (auto format = xcb_setup_pixmap_formats_iterator(&setup); format.rem; xcb_format_next(&format)) {
        if (format.data->depth == depth)
            return format.data->bits_per_pixel == 32;
    }
    return false;
}

} // namespace

Connection* Connection::Get()
{
    return current;
}

Connection* Connection::Open()
{
    // A failed Make leaves the pointer null, so the next call tries again.
    if (!current)
        current = Make().release();
    return current;
}

void Connection::Close()
{
    // The pointer is emptied before the deletion, so Get answers null while the destructor runs.
    delete current.exchange(nullptr);
}

std::unique_ptr<Connection> Connection::Make()
{
    int screenNumber = 0;
    // xcb_connect returns an object even when it fails, and that has to be disconnected too. So it
    // gets its owner first, and Prepare looks for the error.
    std::unique_ptr<Connection> connection(new Connection(xcb_connect(nullptr, &screenNumber)));
    return connection->Prepare(screenNumber) ? std::move(connection) : nullptr;
}

Connection::Connection(xcb_connection_t* server) : server_(server)
{
    static std::atomic<int> count = 0;
    number_ = ++count;
}

Connection::~Connection()
{
    // An event that HasEvent fetched and nobody took still belongs to us.
    std::free(next_);
    xcb_disconnect(server_);
}

bool Connection::Prepare(int screenNumber)
{
    if (IsLost())
        return false;
    auto screen = xcb_setup_roots_iterator(xcb_get_setup(server_));
    // Stops at the last screen when the number is too high: of two screens, number 5 gives the
    // second.
    while (screenNumber-- > 0 && screen.rem > 1)
        xcb_screen_next(&screen);
    screen_ = screen.data;
    if (!screen_ || !FindVisual())
        return false;
    colormap_ = xcb_generate_id(server_);
    xcb_create_colormap(server_, XCB_COLORMAP_ALLOC_NONE, colormap_, Root(), visual_);
    return true;
}

bool Connection::FindVisual()
{
    const bool isLittle = xcb_get_setup(server_)->image_byte_order == XCB_IMAGE_ORDER_LSB_FIRST;
    if (isLittle != (std::endian::native == std::endian::little))
        return false;
    // With a depth of 32 the desktop would mix our pictures with what lies behind them if they weren't opaque. Screens
    // with 30 or 16 bits of colour have no other for us.
    return FindVisual(24) || FindVisual(32);
}

bool Connection::FindVisual(uint8_t bits)
{
    if (!HasFourBytesPerPixel(*xcb_get_setup(server_), bits))
        return false;
    for (auto depth = xcb_screen_allowed_depths_iterator(screen_); depth.rem; xcb_depth_next(&depth)) {
        if (depth.data->depth != bits)
            continue;
        for (auto visual = xcb_depth_visuals_iterator(depth.data); visual.rem; xcb_visualtype_next(&visual)) {
            if (!HasFullColours(*visual.data))
                continue;
            depth_ = bits;
            visual_ = visual.data->visual_id;
            return true;
        }
    }
    return false;
}

std::shared_ptr<const xcb_generic_event_t> Connection::TakeEvent()
{
    for (;;) {
        xcb_generic_event_t* event = std::exchange(next_, nullptr);
        if (!event)
            event = xcb_poll_for_event(server_);
        // A response type of 0 marks an error; it's freed and the next one is tried.
        if (!event || event->response_type != 0)
            return {event, FreeReply()};
        std::free(event);
    }
}

bool Connection::HasEvent()
{
    // This looks only at what XCB has already read. An error counts as well, so TakeEvent may
    // still come back empty.
    if (!next_)
        next_ = xcb_poll_for_queued_event(server_);
    return next_ != nullptr;
}

xcb_atom_t Connection::Atom(const char* name)
{
    const std::string_view text = name;
    if (const auto known = atoms_.find(text); known != atoms_.end())
        return known->second;
    const auto request = xcb_intern_atom(server_, 0, static_cast<uint16_t>(text.size()), name);
    const Reply<xcb_intern_atom_reply_t> reply(xcb_intern_atom_reply(server_, request, nullptr));
    // A failure is remembered as well: the name then stays XCB_ATOM_NONE for this connection.
    const xcb_atom_t atom = reply ? reply->atom : static_cast<xcb_atom_t>(XCB_ATOM_NONE);
    atoms_.emplace(text, atom);
    return atom;
}

const xcb_query_extension_reply_t* Connection::FindExtension(xcb_extension_t& extension) const
{
    // The answer belongs to XCB's own cache, so nobody may free it.
    const xcb_query_extension_reply_t* const found = xcb_get_extension_data(server_, &extension);
    return found && found->present ? found : nullptr;
}

} // namespace platform
