/*
 * Paints framed controls into bitmaps of their own and copies the result to the window.
 * ComputeVisibleRect gathers what is dirty in the control's render state and, for a frameless
 * control, also in its nearest framed ancestor. RenderControl starts from the pixels of that
 * ancestor's bitmap, so the ancestor has to be rendered first for the background to be current.
 */
#include "graphics/renderer.h"

#include "graphics/kernels/blits.h"
#include "graphics/kernels/rectangles.h"

namespace {

const YColor Black(0, 0, 0);

struct Ancestor {
    YRenderedControl* control; // none for a top-level control
    YPoint offset;             // of the control in it
};

// Offsets add up on the way: a control at (5, 5) in a frameless parent at (10, 20) is at (15, 25)
// in the next one up. Without a framed ancestor the result has a null control.
Ancestor FindFramedAncestor(const YRenderedControl& control)
{
    Ancestor found = {control.GetParent(), control.GetPositionInParent()};
    while (found.control && found.control->GetFrameKind() == YRenderedControl::NoFrame) {
        const YPoint position = found.control->GetPositionInParent();
        found.offset = {found.offset.x + position.x, found.offset.y + position.y};
        found.control = found.control->GetParent();
    }
    return found;
}

bool AddDirtyRect(YRenderState& state, const YRect& rect)
{
    // False tells that the area was already covered and nothing changed.
    if (state.dirty.Contains(rect))
        return false;
    if (state.dirty.IsEmpty())
        state.dirty = rect;
    else if (!rect.IsEmpty())
        state.dirty = YRect::Unite(state.dirty, rect);
    return true;
}

YBitmap& PrepareControlBitmap(YRenderedControl& control)
{
    std::unique_ptr<YBitmap>& bitmap = control.GetRenderState().bitmap;
    if (!bitmap)
        bitmap = std::make_unique<YBitmap>();
    const YRect painted = control.GetPaintedRect();
    // A bitmap of the right size keeps its old pixels; a new size starts from black.
    if (painted != bitmap->GetBounds()) {
        bitmap->SetSize(painted.Width(), painted.Height(), true);
        bitmap->Fill(Black);
    }
    return *bitmap;
}

void CopyBackground(const YRenderedControl& control, YBitmap& bitmap, const YRect& rect)
{
    const Ancestor ancestor = FindFramedAncestor(control);
    const YBitmap* below = ancestor.control ? ancestor.control->GetRenderState().bitmap.get() : nullptr;
    // A top-level control with a window frame takes neither branch: what its bitmap held stays
    // below the new painting.
    if (below)
        BitBltCopy(bitmap, rect, *below, {rect.left + ancestor.offset.x, rect.top + ancestor.offset.y});
    else if (control.GetParent() || control.GetFrameKind() != YRenderedControl::WindowFrame)
        FillRectangle<ColorOps::Copy>(bitmap, rect, Black);
}

} // namespace

bool YRenderer::ComputeVisibleRect(YRenderedControl& control, const YRect& rect) const
{
    if (!AddDirtyRect(control.GetRenderState(), rect))
        return false;
    if (control.GetFrameKind() != YRenderedControl::NoFrame)
        return true;
    // A frameless control gets no bitmap in RenderControl, so its framed ancestor has to repaint
    // the area, cut to what is visible there.
    const Ancestor ancestor = FindFramedAncestor(control);
    if (ancestor.control)
        AddDirtyRect(
            ancestor.control->GetRenderState(),
            YRect::Intersect(rect.Moved(ancestor.offset.x, ancestor.offset.y), ancestor.control->GetVisibleRect()));
    return true;
}

void YRenderer::RenderControl(YRenderedControl& control, const YRect& rect) const
{
    if (control.GetFrameKind() == YRenderedControl::NoFrame)
        return;
    YBitmap& bitmap = PrepareControlBitmap(control);
    bitmap.SetClipRect(rect);
    CopyBackground(control, bitmap, rect);

    const std::unique_ptr<YDrawer> drawer = control.CreateStyleDrawer(&bitmap);
    control.PaintBackground(*drawer);
    if (control.IsContentPainted())
        control.Paint(*drawer);
    bitmap.ResetClip();

    const YPoint position = control.GetPositionInWindow();
    control.GetWindowDrawer().BitBlt(rect.Moved(position.x, position.y), bitmap, {rect.left, rect.top}, 255,
                                     YColorOp::Copy);
}
