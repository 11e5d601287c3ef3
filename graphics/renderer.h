#pragma once

#include "core/rect.h"
#include "graphics/bitmap.h"
#include "graphics/drawer.h"

#include <memory>

// What the renderer keeps with a control.
struct YRenderState {
    YRect dirty; // in the control's coordinates
    std::unique_ptr<YBitmap> bitmap;
};

// A control, as the renderer sees it.
class YRenderedControl {
public:
    // A control without a frame has no bitmap of its own: it is painted as a part of the nearest one that has.
    enum FrameKind { NoFrame = 0, WindowFrame = 2 };

    virtual ~YRenderedControl() = default;

    virtual int GetFrameKind() const = 0;
    virtual YRenderedControl* GetParent() const = 0;
    virtual YPoint GetPositionInParent() const = 0;
    virtual YPoint GetPositionInWindow() const = 0;
    // Right and bottom edge included, from (0, 0) on.
    virtual YRect GetPaintedRect() const = 0;
    virtual YRect GetVisibleRect() const = 0;
    virtual YRenderState& GetRenderState() = 0;

    virtual void PaintBackground(YDrawer& drawer) = 0;
    virtual bool IsContentPainted() const = 0;
    virtual void Paint(YDrawer& drawer) = 0;
    // With the style of the control's window; no bitmap: for measuring.
    virtual std::unique_ptr<YDrawer> CreateStyleDrawer(YBitmap* bitmap) = 0;
    virtual YDrawer& GetWindowDrawer() = 0;
};

// Paints controls into bitmaps of their own and copies these into the window's bitmap.
class YRenderer {
public:
    // Adds the rectangle to what must be painted again. False when it was there already.
    bool ComputeVisibleRect(YRenderedControl& control, const YRect& rect) const;
    void RenderControl(YRenderedControl& control, const YRect& rect) const;
    void ReleaseControlBitmap(YRenderedControl& control) const { control.GetRenderState().bitmap.reset(); }
};
