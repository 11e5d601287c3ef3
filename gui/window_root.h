#pragma once

#include "core/containers.h"
#include "core/rect.h"
#include "core/string.h"
#include "gui/system_event.h"

class YXMLItem;

// What a window asks of the control that fills it.
class YWindowRoot {
public:
    // True: somebody used it.
    virtual bool RouteEvent(const YSystemEvent& event) = 0;
    // Measured and arranged when it returns.
    virtual void PrepareForDisplay() = 0;
    virtual void OnResize(int width, int height) = 0;
    // Into the descriptor's picture: what was invalidated, or everything.
    virtual void PaintInvalidated(bool all) = 0;
    virtual bool HasChildAt(YPoint point) = 0;
    // Whether a press there moves the window.
    virtual bool IsInDragArea(YPoint point) = 0;
    virtual void OnCaptureLost() = 0;
    virtual void OnMouseLeave() = 0;
    virtual bool DeliverDroppedFiles(YPoint point, const YStringList& paths) = 0;
    virtual bool CanClose() = 0;
    virtual void OnHiding() = 0;
    virtual void OnClosed() = 0;
    // Answers whether there was anything worth keeping.
    virtual bool SaveState(YXMLItem& element) = 0;
    virtual void LoadState(const YXMLItem& element) = 0;

    // Names its state file.
    virtual const YString& GetID() const = 0;
    virtual YSize GetSize() const = 0;
    // The window follows.
    virtual void SetSize(YSize size) = 0;
    // After a change that wasn't the window's or the desktop's.
    virtual void OnWindowSizeChanged() = 0;
    virtual YSize GetMinimalSize() const = 0;
    virtual YSize GetMaximalSize() const = 0;
    // Then it keeps the size that it has without being so.
    virtual bool IsCollapsed() const = 0;
    // To the next control that takes it.
    virtual void FocusNext() = 0;
    virtual void UpdateMouseCursor() = 0;
    // Before the window gets another style, and after it.
    virtual void ReleaseStyle() = 0;
    virtual void ResetSizeCache() = 0;

protected:
    ~YWindowRoot() = default;
};
