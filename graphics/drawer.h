#pragma once

#include "core/containers.h"
#include "core/rect.h"
#include "core/string.h"
#include "graphics/color.h"
#include "graphics/color_op.h"
#include "values/gui_names.h"

class YAlphaMask;
class YBitmap;
class YFont;

// What every painter draws with: controls, styles, graphs and texts. A plain drawer shows a part of another one with an
// origin of its own. Rectangles include their right and bottom edges; an opacity of 255 draws a picture as it is.
class YDrawer {
public:
    enum Direction { Horizontal = 1, Vertical = 2 };
    // Where a picture stands that keeps its proportions; without any, in the middle.
    enum Placement { PlaceLeft = 1, PlaceRight = 2, FillWidth = 4, PlaceTop = 8, PlaceBottom = 16, FillHeight = 32 };
    enum VisualState { Enabled = 1, Focused = 2, Highlighted = 4, Pressed = 8 };
    // Instead of a font of the style, the one of the control that is painted.
    static constexpr auto ControlFont = static_cast<YStdFont>(-1);

    // With a width or height of 0 it reaches to the target's end.
    YDrawer(YDrawer& target, YPoint offset, int width = 0, int height = 0)
        : target_(&target), offset_(offset), width_(width), height_(height)
    {
    }
    YDrawer(const YDrawer&) = delete;
    YDrawer& operator=(const YDrawer&) = delete;
    virtual ~YDrawer() = default;

    virtual int GetWidth() const;
    virtual int GetHeight() const;

    // What the style has for the control that is painted.
    virtual const YBitmap& GetIcon(YStdIcon icon) const;
    virtual const YBitmap& GetBitmap(YStdBitmap bitmap) const;
    virtual YFont& GetFont(YStdFont font) const;
    virtual YColor GetStyleColor(YStdColor color) const;
    virtual int GetMetric(YStyleMetric metric) const;
    // The opacity of a control that is enabled, or of one that isn't.
    virtual int GetStateMetric() const;
    // Icons beside a text fall away where everything stands too close.
    virtual bool HasRoomForIcons() const;
    virtual int ScaleX(int value) const;
    virtual int ScaleY(int value) const;
    virtual int GetState() const;
    virtual void SetState(int state);

    virtual YRect GetClipRect() const;
    virtual void SetClipRect(const YRect& rect);

    // The source rectangle is repeated from the top left corner on.
    virtual void PatBlt(const YRect& rect, const YBitmap& source, const YRect& sourceRect, int opacity, YColorOp op);
    virtual void BitBlt(const YRect& rect, const YBitmap& source, YPoint sourceOrigin, int opacity, YColorOp op);
    virtual void AlphaMaskBlt(const YRect& rect, const YAlphaMask& mask, YPoint maskOrigin, YColor color, YColorOp op);
    virtual void StretchBlt(const YRect& rect, const YBitmap& source, const YRect& sourceRect, int opacity,
                            YColorOp op);
    // Stretched along one axis (H: to the width) and repeated along the other.
    virtual void StretchBltH(const YRect& rect, const YBitmap& source, const YRect& sourceRect, int opacity,
                             YColorOp op);
    virtual void StretchBltV(const YRect& rect, const YBitmap& source, const YRect& sourceRect, int opacity,
                             YColorOp op);
    // Keeps the proportions and never enlarges, unless the flags ask for the full width or height.
    virtual void StretchBltProportional(const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                                        int placement, int opacity, YColorOp op);
    // The flags are those of YTextLayout.
    virtual void AlignedTextOut(YFont& font, const YRect& rect, const YString& text, int flags, YColor color,
                                YColorOp op);

    virtual void MoveTo(YPoint point);
    virtual void LineTo(YPoint point, YColor color, YColorOp op);
    virtual void MoveToF(YPointF point);
    virtual void LineToF(YPointF point, YColor color, YColorOp op);
    virtual void Rectangle(const YRect& rect, YColor color, YColorOp op);
    virtual void FillRectangle(const YRect& rect, YColor color, YColorOp op);
    virtual void FillRectangleGradient(const YRect& rect, YColor from, YColor to, int direction, YColorOp op);
    virtual void RoundRectangle(const YRect& rect, int radius, YColor color, YColorOp op);
    virtual void FillRoundRectangle(const YRect& rect, int radius, YColor color, YColorOp op);
    virtual void Circle(YPoint center, int radius, YColor color, YColorOp op);
    virtual void FillCircle(YPoint center, int radius, YColor color, YColorOp op);
    // Open: the last point is not joined to the first.
    virtual void PolyLine(const YArray<YPoint>& points, YColor color, YColorOp op);
    virtual void FillPolygon(const YArray<YPoint>& points, YColor color, YColorOp op);
    // Opaque black outside the clip rectangle.
    virtual YColor GetPixel(YPoint point) const;
    virtual void SetPixel(YPoint point, YColor color);

    // Two gradients that meet in the middle.
    void FillRectangleMirroredGradient(const YRect& rect, YColor edge, YColor middle, int direction, YColorOp op);
    void HorizontalLine(int x1, int y, int x2, YColor color, YColorOp op);
    void VerticalLine(int x, int y1, int y2, YColor color, YColorOp op);

protected:
    // For drawers that have no target: they implement every operation.
    YDrawer() = default;

private:
    YRect ToTarget(const YRect& rect) const { return rect.Moved(offset_.x, offset_.y); }
    YPoint ToTarget(YPoint point) const;
    YArray<YPoint> ToTarget(const YArray<YPoint>& points) const;

    YDrawer* target_ = nullptr;
    YPoint offset_;
    int width_ = 0;
    int height_ = 0;
};

// Narrows the clip rectangle until the end of the scope.
class YDrawerClip {
public:
    YDrawerClip(YDrawer& drawer, const YRect& rect) : drawer_(drawer), saved_(drawer.GetClipRect())
    {
        drawer.SetClipRect(YRect::Intersect(saved_, rect));
    }
    ~YDrawerClip() { drawer_.SetClipRect(saved_); }
    YDrawerClip(const YDrawerClip&) = delete;
    YDrawerClip& operator=(const YDrawerClip&) = delete;

private:
    YDrawer& drawer_;
    YRect saved_;
};
