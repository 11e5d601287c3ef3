/*
 * Passes what the native window reports on to the controls' root or the window system, and gives
 * the native window its pixels, pointer and outline. Painting goes through the picture, which
 * follows the window's size; a focus change becomes an event and may then close windows that were
 * left behind. Closing and the loss of the native window both lead back into the window's own
 * closing methods.
 */
#include "core/exception.h"
#include "graphics/alpha_mask.h"
#include "graphics/cursor.h"
#include "graphics/region.h"
#include "gui/window_descriptor.h"
#include "gui/windows.h"
#include "platform/event_loop.h"
#include "platform/screen.h"

// What the desktop tells of a window, and what it is told for the mouse and the picture.

namespace {

constexpr uint8_t ShapeThreshold = 100;
constexpr int32_t NativeCursorTag = 0x57334344;

} // namespace

bool YWindowDescriptor::OnInput(const platform::InputEvent& event)
{
    return YWindows::Require().windowSystem.Deliver(*this, event);
}

void YWindowDescriptor::OnPaint(const YRect& damage)
{
    const YSize size = window_.GetSize();
    const bool isNew = picture.GetBounds().GetSize() != size;
    Guarded("YWindowSystemX11::PaintWindow", [&] {
        if (isNew)
            picture.SetSize(size.width, size.height, true);
        root_.PaintInvalidated(isNew);
    });
    // Present gets the window's width as the row length, so a picture of another size, as after a
    // failed resize, is not handed over.
    if (!picture.IsEmpty() && picture.GetBounds().GetSize() == size)
        window_.Present(reinterpret_cast<const uint32_t*>(picture.GetRow(0)), size.width, damage);
}

void YWindowDescriptor::OnResized(int width, int height)
{
    root_.OnResize(width, height);
}

void YWindowDescriptor::OnFocus(bool gained, platform::Window* other)
{
    isActive_ = gained;
    // The focus is noted in isActive_, but the controls don't hear of it while a modal window
    // blocks this one.
    if (gained && GetBlockingWindow())
        return;
    YWindowSystemX11& system = YWindows::Require().windowSystem;
    // The event's handlers may delete either window. The next one is therefore watched, isLeft is
    // worked out beforehand, and after the event only locals are used.
    const YWatch<YWindowDescriptor> next(system.Find(other));
    const bool isLeft = !gained && isVisible_; // otherwise it has just closed, and nobody went anywhere
    YSystemEvent event;
    event.kind = YSystemEvent::WindowFocus;
    event.gained = gained;
    event.other = next;
    Guarded("YWindowProc (messages)", [&] { root_.RouteEvent(event); });
    if (isLeft)
        system.CloseLeftBehind(next);
}

void YWindowDescriptor::OnCaptureLost()
{
    // A drag lasts no longer than the capture that BeginDrag took.
    StopDragging();
    root_.OnCaptureLost();
}

void YWindowDescriptor::OnPointerLeft()
{
    root_.OnMouseLeave();
}

void YWindowDescriptor::OnCloseAsked()
{
    const YWatch<YWindowDescriptor> self(this);
    // CanClose runs foreign code and may delete the window, so the watch is tested after it.
    if (root_.CanClose() && self)
        Close();
}

void YWindowDescriptor::OnFilesDropped(const YPoint& point, const YStringList& paths)
{
    if (IsInputAllowed())
        root_.DeliverDroppedFiles(point, paths);
}

// Whoever asks on behalf of a window that is gone gets no answer any more.
void YWindowDescriptor::OnGone()
{
    const YWatch<YWindowDescriptor> self(this);
    // Waits are started in the name of GetEditor, so only a window that can be an editor breaks
    // them off.
    if (!owner_ && !isShownForOwner_)
        platform::EventLoop::Get().BreakOff(this);
    if (self)
        CloseWindow();
}

void YWindowDescriptor::ReleaseCapture()
{
    if (HasCapture())
        platform::Window::ReleaseCapture();
}

YPoint YWindowDescriptor::GetPointer() const
{
    const YPoint pointer = platform::GetPointer();
    const YRect rect = GetRect();
    return {pointer.x - rect.left, pointer.y - rect.top};
}

bool YWindowDescriptor::MovePointer(YPoint point)
{
    return platform::MovePointer(window_, point);
}

void YWindowDescriptor::SetPointer(const YCursor& cursor)
{
    using platform::PointerShape;
    // The native shape is kept with the cursor, not the window, so later calls with the same
    // cursor find it, whichever window they come from.
    PointerShape* shape = cursor.cachedObjects.Find<PointerShape>(NativeCursorTag);
    if (!shape) {
        const YBitmap& bitmap = cursor.bitmap;
        // An empty bitmap, or one whose pixels can't be prepared, gives a default PointerShape,
        // which is cached as well.
        auto made =
            !bitmap.IsEmpty() && bitmap.PreparePixels()
                ? std::make_unique<PointerShape>(reinterpret_cast<const uint32_t*>(bitmap.GetRow(0)), bitmap.GetWidth(),
                                                 bitmap.GetHeight(), cursor.hotSpot, cursor.minimalAlpha)
                : std::make_unique<PointerShape>();
        // Fetched before the move, which leaves `made` null.
        shape = made.get();
        cursor.cachedObjects.Insert(NativeCursorTag, std::move(made));
    }
    window_.SetPointer(*shape);
}

void YWindowDescriptor::SetShape(const YAlphaMask& mask)
{
    std::vector<YRect> rows;
    // Each span becomes a rectangle one pixel high with both ends included: 3 to 7 in row 2 gives
    // {3, 2, 7, 2}, five pixels wide.
    for (const YRegion::Span& span : ToRegion(mask, ShapeThreshold).spans)
        rows.push_back({span.first, span.row, span.last, span.row});
    window_.SetShape(rows);
}

YDrawer& YWindowDescriptor::GetDrawer()
{
    // Undoes any narrower clip that an earlier user of the drawer has left.
    drawer_.SetClipRect(picture.GetBounds());
    return drawer_;
}
