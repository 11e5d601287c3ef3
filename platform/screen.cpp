/*
 * Answers questions about the screen: the free area of a monitor, the scale of texts, the pointer
 * and the modifier keys. Most answers are asked from the X server at each call, with a fallback
 * when there is no connection or no reply. Pointer and modifiers come from the moment of the input
 * being handled, if there is one. MovePointer therefore changes that moment and InputState along
 * with telling the PointerMover, so that later questions agree with the move.
 */
#include "platform/screen.h"

#include "platform/connection.h"
#include "platform/pointer_input.h"
#include "platform/window_layer.h"

#include <array>
#include <cstdint>
#include <cstdlib>
#include <string>
#include <vector>
#include <xcb/randr.h>

namespace platform {
namespace {

// The primary one first.
std::vector<YRect> GetMonitors(Connection& desktop)
{
    std::vector<YRect> monitors;
    Reply<xcb_randr_get_monitors_reply_t> reply;
    // The 1 asks for active monitors only.
    if (desktop.FindExtension(xcb_randr_id))
        reply.reset(xcb_randr_get_monitors_reply(desktop, xcb_randr_get_monitors(desktop, desktop.Root(), 1), nullptr));
    if (reply) {
        for (auto monitor = xcb_randr_get_monitors_monitors_iterator(reply.get()); monitor.rem;
             xcb_randr_monitor_info_next(&monitor)) {
            const xcb_randr_monitor_info_t& info = *monitor.data;
            // Right and bottom belong to the area: a monitor at x 1920 with a width of 1280
            // reaches from 1920 to 3199.
            const YRect area = {info.x, info.y, info.x + info.width - 1, info.y + info.height - 1};
            monitors.insert(info.primary ? monitors.begin() : monitors.end(), area);
        }
    }
    // The list is never empty, which GetWorkArea relies on when it takes the first or the nearest
    // monitor.
    if (monitors.empty())
        monitors.push_back({0, 0, desktop.Screen().width_in_pixels - 1, desktop.Screen().height_in_pixels - 1});
    return monitors;
}

// 0 inside the area. For an area that ends at x 1919, a point at 1930 has a dx of 11. The 64 bits
// are for the squares: 50000 times 50000 no longer fits into 32.
int64_t GetSquaredDistance(const YRect& area, YPoint point)
{
    const int64_t dx = std::max({area.left - point.x, point.x - area.right, 0});
    const int64_t dy = std::max({area.top - point.y, point.y - area.bottom, 0});
    return dx * dx + dy * dy;
}

// What panels leave of the whole desktop; empty when nobody says.
YRect GetDesktopArea(Connection& desktop)
{
    const auto request =
        xcb_get_property(desktop, 0, desktop.Root(), desktop.Atom("_NET_WORKAREA"), XCB_ATOM_CARDINAL, 0, 4);
    const Reply<xcb_get_property_reply_t> reply(xcb_get_property_reply(desktop, request, nullptr));
    if (!reply || reply->format != 32 || reply->value_len < 4)
        return {};
    // Left, top, width and height. The property has four such numbers for each virtual desktop;
    // those of the first are read.
    const auto* const values = static_cast<const int32_t*>(xcb_get_property_value(reply.get()));
    return {values[0], values[1], values[0] + values[2] - 1, values[1] + values[3] - 1};
}

// While input is handled: as it was when the person made it. Otherwise as it is now.
WindowLayer::Moment GetMoment()
{
    if (const auto& moment = WindowLayer::CurrentMoment())
        return *moment;
    const InputState& state = InputState::Get();
    Connection* const desktop = Connection::Get();
    const Reply<xcb_query_pointer_reply_t> reply(
        desktop ? xcb_query_pointer_reply(*desktop, xcb_query_pointer(*desktop, desktop->Root()), nullptr) : nullptr);
    if (!reply)
        return {state.pointer, state.modifiers};
    // The server knows where the pointer really is. During a drag that may differ from where a
    // control has put it, so the mover corrects the place.
    return {PointerInput::Get().mover.Correct({reply->root_x, reply->root_y}), ToModifiers(reply->mask)};
}

} // namespace

YRect GetWorkArea(const YPoint* near)
{
    Connection* const desktop = Connection::Get();
    if (!desktop)
        return {0, 0, screenWithoutDisplay.width - 1, screenWithoutDisplay.height - 1};
    const std::vector<YRect> monitors = GetMonitors(*desktop);
    const auto distance = [near](const YRect& monitor) { return GetSquaredDistance(monitor, *near); };
    // The lambda follows near without a check, and runs only when near isn't null.
    const YRect& monitor = near ? *std::ranges::min_element(monitors, {}, distance) : monitors.front();
    const YRect desktopArea = GetDesktopArea(*desktop);
    const YRect free = YRect::Intersect(monitor, desktopArea);
    // That is one rectangle for all: where monitors aren't level, the panel of one takes a whole strip of the others.
    const int panels = monitors.front().Height() - YRect::Intersect(monitors.front(), desktopArea).Height();
    // If the primary monitor loses 30 rows to its panel, another may lose up to 30 as well. One
    // that would lose 200 is returned whole, since that strip more likely comes from uneven
    // monitors than from a panel. An empty intersection, also when no area is known, gives the
    // whole monitor too.
    return free.IsEmpty() || monitor.Height() - free.Height() > panels ? monitor : free;
}

double GetTextScale()
{
    Connection* const desktop = Connection::Get();
    if (!desktop)
        return 1;
    // The length counts units of 4 bytes, so this reads up to 4 MB.
    const auto request =
        xcb_get_property(*desktop, 0, desktop->Root(), XCB_ATOM_RESOURCE_MANAGER, XCB_ATOM_STRING, 0, 1 << 20);
    const Reply<xcb_get_property_reply_t> reply(xcb_get_property_reply(*desktop, request, nullptr));
    if (!reply || reply->format != 8)
        return 1;
    // The property has no final zero; the copy gets one, which atoi needs.
    const std::string resources(static_cast<const char*>(xcb_get_property_value(reply.get())), reply->value_len);
    constexpr std::string_view Name = "Xft.dpi:";
    const size_t place = resources.find(Name);
    // atoi skips the blanks after the colon and stops at the line's end: "Xft.dpi: 144" gives 144
    // and a scale of 1.5. Text that is no number gives 0 and so a scale of 1.
    const int dotsPerInch = place == std::string::npos ? 0 : std::atoi(resources.c_str() + place + Name.size());
    return dotsPerInch > 0 ? dotsPerInch / 96.0 : 1;
}

YPoint GetPointer()
{
    return GetMoment().pointer;
}

uint8_t GetModifiers()
{
    return GetMoment().modifiers;
}

bool MovePointer(Window& window, YPoint point)
{
    const Window::Record* const record = InputState::Get().Find(window);
    const YPoint origin = record->GetKnownOrigin();
    const YPoint target = {origin.x + point.x, origin.y + point.y};
    // Before the next line, because the mover needs the old place as the start of the move.
    PointerInput::Get().mover.Move(InputState::Get().pointer, target);
    InputState::Get().pointer = target;
    // Without this, GetPointer would answer the old place until the current input has been
    // handled.
    if (auto& moment = WindowLayer::CurrentMoment())
        moment->pointer = target;
    return true;
}

} // namespace platform
