/*
 * Collects what has to be redrawn and sends finished pixels to the server. Invalidate adds to a
 * window's damage, GetDamaged lists the viewable windows that have some, and Paint hands it to the
 * client's OnPaint through PaintNow. Present puts pixels into the window's queue of requests,
 * which PaintNow flushes at the end.
 */
#include "platform/connection.h"
#include "platform/window_layer.h"
#include "platform/window_record.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace platform {
namespace {

// What the server wants to know of everything that is drawn. One serves all windows of a connection.
xcb_gcontext_t GetContext(Connection& desktop, xcb_window_t window)
{
    static xcb_gcontext_t context;
    static int connection = 0;
    // The exchange returns the old number, so a context is made once for each new connection; ids
    // of the last one are void.
    if (std::exchange(connection, desktop.Number()) != desktop.Number()) {
        context = xcb_generate_id(desktop);
        xcb_create_gc(desktop, context, window, 0, nullptr);
    }
    return context;
}

} // namespace

void Window::Invalidate(const YRect& rect)
{
    const YRect inside = YRect::Intersect(rect, record_->GetArea());
    // One box holds all damage: 0 to 9 and 90 to 99 become 0 to 99.
    if (!inside.IsEmpty())
        record_->damage = record_->damage.IsEmpty() ? inside : YRect::Unite(record_->damage, inside);
}

void Window::PaintNow()
{
    // Taken before painting, so that what OnPaint invalidates is kept for the next round.
    const YRect damage = std::exchange(record_->damage, YRect());
    if (damage.IsEmpty())
        return;
    record_->client.OnPaint(damage);
    if (const Connection* const desktop = Connection::Get())
        desktop->Flush();
}

// The server takes no request above its limit, so a large picture goes in bands.
void Window::Present(const uint32_t* pixels, int width, const YRect& rect)
{
    Connection* const desktop = Connection::Get();
    const YRect part = YRect::Intersect(rect, record_->GetArea());
    // Edges are inclusive: a right edge equal to the width would read into the next row.
    if (!desktop || !record_->native.Id() || part.IsEmpty() || part.right >= width)
        return;
    // The limit counts units of 4 bytes; 64 bytes are left for the header. With 65535 units and
    // rows of 1000 pixels, 262076 / 4000 gives bands of 65 rows.
    const int64_t limit = int64_t{4} * xcb_get_maximum_request_length(*desktop) - 64;
    const int64_t rowSize = int64_t{4} * part.Width();
    const int bandHeight = static_cast<int>(std::clamp<int64_t>(limit / rowSize, 1, part.Height()));

    std::vector<uint32_t> copied;
    for (int top = part.top; top <= part.bottom; top += bandHeight) {
        const int height = std::min(bandHeight, part.bottom - top + 1);
        const uint32_t* band = pixels + static_cast<int64_t>(top) * width + part.left;
        // The server expects rows without gaps, so a part narrower than the picture is copied
        // together first.
        if (part.Width() != width) {
            copied.resize(static_cast<size_t>(part.Width()) * static_cast<size_t>(height));
            for (int y = 0; y < height; ++y)
                std::copy_n(band + static_cast<int64_t>(y) * width, part.Width(),
                            copied.data() + static_cast<int64_t>(y) * part.Width());
            band = copied.data();
        }
        xcb_put_image(*desktop, XCB_IMAGE_FORMAT_Z_PIXMAP, record_->native.Id(),
                      GetContext(*desktop, record_->native.Id()), static_cast<uint16_t>(part.Width()),
                      static_cast<uint16_t>(height), static_cast<int16_t>(part.left), static_cast<int16_t>(top), 0,
                      desktop->Depth(), static_cast<uint32_t>(rowSize * height),
                      reinterpret_cast<const uint8_t*>(band));
    }
}

std::vector<Window*> WindowLayer::GetDamaged()
{
    std::vector<Window*> damaged;
    for (const Window::Record* record : InputState::Get().windows) {
        if (!record->damage.IsEmpty() && record->window.IsViewable())
            damaged.push_back(&record->window);
    }
    return damaged;
}

void WindowLayer::Paint(Window* window)
{
    // Painting one window may have removed another from the list.
    if (InputState::Get().Find(*window))
        window->PaintNow();
}

} // namespace platform
