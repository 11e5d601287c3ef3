/*
 * Turns pixel pictures into X cursors, and supplies the desktop's arrow for a shape without a
 * picture. The constructor brings the pixels into their final form once and keeps them in a shared
 * Shape. GetNative makes the server's cursor when it is first asked for and stores it beside the
 * pixels, so copies of a PointerShape use the same one. A cursor dies with its connection, so each
 * is kept with the connection's number and made anew when that has changed.
 */
#include "platform/connection.h"
#include "platform/screen.h"

#include <algorithm>
#include <span>
#include <vector>
#include <xcb/render.h>

namespace platform {
namespace {

constexpr uint32_t Opaque = 0xFF000000;

// The server's number of the format with 8 bits each of alpha, red, green and blue. 0: it can't show such pointers.
xcb_render_pictformat_t FindFormat(Connection& desktop)
{
    if (!desktop.FindExtension(xcb_render_id))
        return 0;
    const Reply<xcb_render_query_pict_formats_reply_t> formats(
        xcb_render_query_pict_formats_reply(desktop, xcb_render_query_pict_formats(desktop), nullptr));
    if (!formats)
        return 0;
    const std::span all(xcb_render_query_pict_formats_formats(formats.get()),
                        static_cast<size_t>(xcb_render_query_pict_formats_formats_length(formats.get())));
    // These shifts describe a pixel as 0xAARRGGBB, the layout in which Shape keeps its pixels, so
    // MakeCursor can send them unchanged.
    const auto found = std::ranges::find_if(all, [](const xcb_render_pictforminfo_t& format) {
        const xcb_render_directformat_t& bits = format.direct;
        return format.type == XCB_RENDER_PICT_TYPE_DIRECT && format.depth == 32 && bits.alpha_shift == 24 &&
               bits.alpha_mask == 0xFF && bits.red_shift == 16 && bits.green_shift == 8 && bits.blue_shift == 0;
    });
    return found == all.end() ? 0 : found->id;
}

// The desktop's own arrow. Without a shape a window would show that of the host's window around it.
xcb_cursor_t MakeArrow(Connection& desktop)
{
    constexpr uint16_t Arrow = 68, ArrowMask = 69;
    constexpr char Font[] = "cursor";
    const xcb_font_t font = xcb_generate_id(desktop);
    // The request takes a length instead of a final zero, so the zero is left out: 6 characters
    // here.
    xcb_open_font(desktop, font, sizeof Font - 1, Font);
    const xcb_cursor_t made = xcb_generate_id(desktop);
    // In the cursor font each glyph is followed by its mask, hence 69 for 68. The three zeros make
    // the arrow black, the three 0xFFFF its edge white.
    xcb_create_glyph_cursor(desktop, made, font, font, Arrow, ArrowMask, 0, 0, 0, 0xFFFF, 0xFFFF, 0xFFFF);
    xcb_close_font(desktop, font);
    return made;
}

// A pointer that the server made. It is worth nothing to the next connection.
struct MadeCursor {
    bool IsValid() const { return id && Connection::Get() && Connection::Get()->Number() == connection; }

    xcb_cursor_t id = XCB_CURSOR_NONE;
    int connection = 0;
};

} // namespace

struct PointerShape::Shape {
    ~Shape()
    {
        // The cursors of an earlier connection went with it. Freeing the old number on a new
        // connection could hit something else that has the same number there.
        if (made.IsValid())
            xcb_free_cursor(*Connection::Get(), made.id);
    }
    xcb_cursor_t MakeCursor(Connection& desktop) const;

    std::vector<uint32_t> pixels;
    uint16_t width;
    uint16_t height;
    YPoint hotSpot;
    // Mutable because PointerShape holds its shape as const, yet GetNative fills this in on first
    // use.
    mutable MadeCursor made;
};

PointerShape::PointerShape(const uint32_t* pixels, int width, int height, YPoint hotSpot, uint8_t minimalAlpha)
{
    const auto shape = std::make_shared<Shape>();
    shape->width = static_cast<uint16_t>(width);
    shape->height = static_cast<uint16_t>(height);
    // The server refuses a hot spot outside the picture. With a width of 32, an x of 40 becomes
    // 31; with a width of 0 the inner max keeps the upper bound at 0, since clamp needs ordered
    // bounds.
    shape->hotSpot = {std::clamp(hotSpot.x, 0, std::max(width - 1, 0)),
                      std::clamp(hotSpot.y, 0, std::max(height - 1, 0))};
    shape->pixels.assign(pixels, pixels + static_cast<ptrdiff_t>(width) * height);
    // With a minimal alpha of 128, 0x7F123456 becomes 0 and 0x80123456 becomes 0xFF123456. A clear
    // pixel loses its colour too, because Render expects colours already multiplied by alpha.
    for (uint32_t& pixel : shape->pixels)
        pixel = pixel >> 24 < minimalAlpha ? 0 : pixel | Opaque;
    shape_ = shape;
}

uint32_t PointerShape::GetNative() const
{
    static MadeCursor arrow;
    Connection* const desktop = Connection::Get();
    MadeCursor& made = shape_ ? shape_->made : arrow;
    // A cursor that couldn't be made has the number 0 and so isn't valid: the next call tries
    // again.
    if (desktop && !made.IsValid())
        made = {shape_ ? shape_->MakeCursor(*desktop) : MakeArrow(*desktop), desktop->Number()};
    return made.id;
}

xcb_cursor_t PointerShape::Shape::MakeCursor(Connection& desktop) const
{
    // An empty picture never reaches the server, which allows no pixmap without width or height.
    const xcb_render_pictformat_t format = width && height ? FindFormat(desktop) : 0;
    if (!format)
        return XCB_CURSOR_NONE;
    const xcb_pixmap_t pixmap = xcb_generate_id(desktop);
    xcb_create_pixmap(desktop, 32, pixmap, desktop.Root(), width, height);
    const xcb_gcontext_t context = xcb_generate_id(desktop);
    xcb_create_gc(desktop, context, pixmap, 0, nullptr);
    xcb_put_image(desktop, XCB_IMAGE_FORMAT_Z_PIXMAP, pixmap, context, width, height, 0, 0, 0, 32,
                  static_cast<uint32_t>(pixels.size() * sizeof(uint32_t)),
                  reinterpret_cast<const uint8_t*>(pixels.data()));
    const xcb_render_picture_t picture = xcb_generate_id(desktop);
    xcb_render_create_picture(desktop, picture, pixmap, format, 0, nullptr);
    const xcb_cursor_t made = xcb_generate_id(desktop);
    xcb_render_create_cursor(desktop, made, picture, static_cast<uint16_t>(hotSpot.x),
                             static_cast<uint16_t>(hotSpot.y));
    // The cursor doesn't depend on the picture and pixmap it was made from, so all helpers can go
    // at once.
    xcb_render_free_picture(desktop, picture);
    xcb_free_gc(desktop, context);
    xcb_free_pixmap(desktop, pixmap);
    return made;
}

} // namespace platform
