/*
 * Implements the drawer interface on top of a bitmap in memory. Each drawing method wraps a
 * templated kernel in a lambda and passes it to one of three helpers, which turn the colour
 * operation given at run time into a template argument. Plain shapes use DrawWith, pictures
 * DrawPictureWith and stretched pictures StretchWith, each later one building on the one before.
 * Without a bitmap, drawing does nothing and queries return neutral values. There is no style
 * behind this drawer, so icons, fonts, colours and metrics are empty or zero.
 */
#include "graphics/bitmap_drawer.h"

#include "core/exception.h"
#include "graphics/kernels/circles.h"
#include "graphics/kernels/polygons.h"
#include "graphics/kernels/stretches.h"
#include "graphics/kernels/text.h"

// WithColorOp calls the inner lambda with the type that stands for op, and that type selects the
// kernel's instantiation. The operation's name goes to Guarded, which runs the whole call.
template<class Draw>
void YDrawerToYBitmap::DrawWith(YColorOp op, const char* operation, Draw&& draw)
{
    if (!bitmap_)
        return;
    Guarded(operation, [&] { WithColorOp(op, [&]<class Op>() { draw.template operator()<Op>(*bitmap_); }); });
}

template<class Draw>
void YDrawerToYBitmap::DrawPictureWith(YColorOp op, const char* operation, Draw&& draw)
{
    // Only Alphablend is replaced on a system bitmap; other operations take the normal way. The
    // null test is needed here because DrawWith makes its own only later.
    if (bitmap_ && bitmap_->IsSystemBitmap() && op == YColorOp::Alphablend)
        Guarded(operation, [&] { draw.template operator()<ColorOps::SourceOver>(*bitmap_); });
    else
        DrawWith(op, operation, draw);
}

// What is copied to a bitmap that people see must stay opaque, like a plain copy.
template<class Draw>
void YDrawerToYBitmap::StretchWith(YColorOp op, int opacity, const char* operation, Draw&& draw)
{
    DrawPictureWith(op, operation, [&]<class Op>(YBitmap& bitmap) {
        // For a copy to a system bitmap the caller's opacity is ignored in favour of 255, and the
        // exact sampler is used. This is no if constexpr, so draw must compile with both samplers
        // for every operation.
        if (std::is_same_v<Op, ColorOps::Copy> && bitmap.IsSystemBitmap())
            draw.template operator()<Op, YExactSampler>(bitmap, 255);
        else
            draw.template operator()<Op, YSamplerOf<Op>>(bitmap, LimitToByte(opacity));
    });
}

int YDrawerToYBitmap::GetWidth() const
{
    return bitmap_ ? bitmap_->GetWidth() : 0;
}

int YDrawerToYBitmap::GetHeight() const
{
    return bitmap_ ? bitmap_->GetHeight() : 0;
}

const YBitmap& YDrawerToYBitmap::GetIcon(YStdIcon) const
{
    // Allocated once and never deleted, so the reference stays valid even while other static
    // objects are destroyed at exit. All drawers of this class share it.
    static const YBitmap& none = *new YBitmap;
    return none;
}

const YBitmap& YDrawerToYBitmap::GetBitmap(YStdBitmap) const
{
    // The argument is ignored, so any icon gives the same empty bitmap.
    return GetIcon({});
}

YFont& YDrawerToYBitmap::GetFont(YStdFont) const
{
    // One font for all callers, also kept until the process ends.
    static YFont& closed = *new YFont;
    return closed;
}

YColor YDrawerToYBitmap::GetStyleColor(YStdColor) const
{
    return {};
}

int YDrawerToYBitmap::GetMetric(YStyleMetric) const
{
    return 0;
}

int YDrawerToYBitmap::GetStateMetric() const
{
    return 0;
}

int YDrawerToYBitmap::ScaleX(int value) const
{
    // Coordinates are pixels of the bitmap, without scaling.
    return value;
}

int YDrawerToYBitmap::ScaleY(int value) const
{
    return value;
}

int YDrawerToYBitmap::GetState() const
{
    // SetState ignores its argument, so this is the state at all times.
    return Enabled;
}

void YDrawerToYBitmap::SetState(int)
{
}

YRect YDrawerToYBitmap::GetClipRect() const
{
    return bitmap_ ? bitmap_->GetClipRect() : YRect();
}

void YDrawerToYBitmap::SetClipRect(const YRect& rect)
{
    // The rectangle is kept in the bitmap, not in the drawer. It outlasts this object and applies
    // to everything else that draws on the same bitmap.
    if (bitmap_)
        bitmap_->SetClipRect(rect);
}

void YDrawerToYBitmap::PatBlt(const YRect& rect, const YBitmap& source, const YRect& sourceRect, int opacity,
                              YColorOp op)
{
    // The :: is needed in these methods: inside the class the plain name finds the method, which
    // hides the kernel of the same name.
    DrawPictureWith(op, "YDrawerToYBitmap::PatBlt", [&]<class Op>(YBitmap& bitmap) {
        ::PatBlt<Op>(bitmap, rect, source, sourceRect, LimitToByte(opacity));
    });
}

void YDrawerToYBitmap::BitBlt(const YRect& rect, const YBitmap& source, YPoint sourceOrigin, int opacity, YColorOp op)
{
    DrawPictureWith(op, "YDrawerToYBitmap::BitBlt", [&]<class Op>(YBitmap& bitmap) {
        // BitBltCopy takes no opacity, so a plain copy ignores that parameter.
        if constexpr (std::is_same_v<Op, ColorOps::Copy>)
            BitBltCopy(bitmap, rect, source, sourceOrigin);
        else
            ::BitBlt<Op>(bitmap, rect, source, sourceOrigin, LimitToByte(opacity));
    });
}

void YDrawerToYBitmap::AlphaMaskBlt(const YRect& rect, const YAlphaMask& mask, YPoint maskOrigin, YColor color,
                                    YColorOp op)
{
    // Masks go through DrawWith, so Alphablend stays Alphablend on a system bitmap, unlike with
    // pictures.
    DrawWith(op, "YDrawerToYBitmap::AlphaMaskBlt",
             [&]<class Op>(YBitmap& bitmap) { ::AlphaMaskBlt<Op>(bitmap, rect, mask, maskOrigin, color); });
}

void YDrawerToYBitmap::StretchBlt(const YRect& rect, const YBitmap& source, const YRect& sourceRect, int opacity,
                                  YColorOp op)
{
    // The kernel must get alpha and Sampler as StretchWith chose them. Passing opacity directly
    // would lose the rule for copies to system bitmaps.
    StretchWith(op, opacity, "YDrawerToYBitmap::StretchBlt", [&]<class Op, class Sampler>(YBitmap& bitmap, int alpha) {
        ::StretchBlt<Op, Sampler>(bitmap, rect, source, sourceRect, alpha);
    });
}

void YDrawerToYBitmap::StretchBltH(const YRect& rect, const YBitmap& source, const YRect& sourceRect, int opacity,
                                   YColorOp op)
{
    StretchWith(op, opacity, "YDrawerToYBitmap::StretchBltH", [&]<class Op, class Sampler>(YBitmap& bitmap, int alpha) {
        ::StretchBltH<Op, Sampler>(bitmap, rect, source, sourceRect, alpha);
    });
}

void YDrawerToYBitmap::StretchBltV(const YRect& rect, const YBitmap& source, const YRect& sourceRect, int opacity,
                                   YColorOp op)
{
    StretchWith(op, opacity, "YDrawerToYBitmap::StretchBltV", [&]<class Op, class Sampler>(YBitmap& bitmap, int alpha) {
        ::StretchBltV<Op, Sampler>(bitmap, rect, source, sourceRect, alpha);
    });
}

void YDrawerToYBitmap::AlignedTextOut(YFont& font, const YRect& rect, const YString& text, int flags, YColor color,
                                      YColorOp op)
{
    constexpr int LargestPlainFont = 10;
    DrawWith(op, "YDrawerToYBitmap::AlignedTextOut", [&]<class Op>(YBitmap& bitmap) {
        // The shadow is the inverted colour, faded by textShadow_. It lies one pixel to the right
        // and below, and is drawn first so that the text covers it.
        const YColor shadow = color.Inverted().Faded(textShadow_);
        // A line height of 10 gets no shadow, 11 does.
        if (font.GetLineHeight() > LargestPlainFont && shadow.alpha > 0)
            ::AlignedTextOut<Op>(bitmap, rect.Moved(1, 1), text, font, flags, shadow);
        if (color.alpha > 0)
            ::AlignedTextOut<Op>(bitmap, rect, text, font, flags, color);
    });
}

void YDrawerToYBitmap::MoveTo(YPoint point)
{
    // The pen belongs to the bitmap, so a line can continue what another drawer on the same bitmap
    // began.
    if (bitmap_)
        bitmap_->pen = point;
}

void YDrawerToYBitmap::LineTo(YPoint point, YColor color, YColorOp op)
{
    // Only the end point is passed; the start is the bitmap's pen.
    DrawWith(op, "YDrawerToYBitmap::LineTo", [&]<class Op>(YBitmap& bitmap) { ::LineTo<Op>(bitmap, point, color); });
}

void YDrawerToYBitmap::MoveToF(YPointF point)
{
    // Separate from the pen of MoveTo: neither call changes where the other kind of line starts.
    if (bitmap_)
        bitmap_->precisePen = point;
}

void YDrawerToYBitmap::LineToF(YPointF point, YColor color, YColorOp op)
{
    DrawWith(op, "YDrawerToYBitmap::LineToF", [&]<class Op>(YBitmap& bitmap) { ::LineToF<Op>(bitmap, point, color); });
}

void YDrawerToYBitmap::Rectangle(const YRect& rect, YColor color, YColorOp op)
{
    DrawWith(op, "YDrawerToYBitmap::Rectangle",
             [&]<class Op>(YBitmap& bitmap) { ::Rectangle<Op>(bitmap, rect, color); });
}

void YDrawerToYBitmap::FillRectangle(const YRect& rect, YColor color, YColorOp op)
{
    // Blending would make a little less than the colour itself.
    if (op == YColorOp::Alphablend && color.alpha == 255)
        op = YColorOp::Copy;
    // The operation becomes a type inside DrawWith, so the switch to Copy has to come before it. A
    // colour with alpha 254 is still blended.
    DrawWith(op, "YDrawerToYBitmap::FillRectangle",
             [&]<class Op>(YBitmap& bitmap) { ::FillRectangle<Op>(bitmap, rect, color); });
}

void YDrawerToYBitmap::FillRectangleGradient(const YRect& rect, YColor from, YColor to, int direction, YColorOp op)
{
    // The kernel takes a flag: any direction other than Horizontal counts as vertical.
    DrawWith(op, "YDrawerToYBitmap::FillRectangleGradient", [&]<class Op>(YBitmap& bitmap) {
        ::FillRectangleGradient<Op>(bitmap, rect, from, to, direction == Horizontal);
    });
}

void YDrawerToYBitmap::RoundRectangle(const YRect& rect, int radius, YColor color, YColorOp op)
{
    DrawWith(op, "YDrawerToYBitmap::RoundRectangle",
             [&]<class Op>(YBitmap& bitmap) { ::RoundRectangle<Op>(bitmap, rect, radius, color); });
}

void YDrawerToYBitmap::FillRoundRectangle(const YRect& rect, int radius, YColor color, YColorOp op)
{
    DrawWith(op, "YDrawerToYBitmap::FillRoundRectangle",
             [&]<class Op>(YBitmap& bitmap) { ::FillRoundRectangle<Op>(bitmap, rect, radius, color); });
}

void YDrawerToYBitmap::Circle(YPoint center, int radius, YColor color, YColorOp op)
{
    // The kernel's name differs from the method's, so it needs no :: here.
    DrawWith(op, "YDrawerToYBitmap::Circle",
             [&]<class Op>(YBitmap& bitmap) { DrawCircle<Op>(bitmap, center, radius, color); });
}

void YDrawerToYBitmap::FillCircle(YPoint center, int radius, YColor color, YColorOp op)
{
    DrawWith(op, "YDrawerToYBitmap::FillCircle",
             [&]<class Op>(YBitmap& bitmap) { ::FillCircle<Op>(bitmap, center, radius, color); });
}

void YDrawerToYBitmap::PolyLine(const YArray<YPoint>& points, YColor color, YColorOp op)
{
    DrawWith(op, "YDrawerToYBitmap::PolyLine",
             [&]<class Op>(YBitmap& bitmap) { ::PolyLine<Op>(bitmap, points, color); });
}

void YDrawerToYBitmap::FillPolygon(const YArray<YPoint>& points, YColor color, YColorOp op)
{
    DrawWith(op, "YDrawerToYBitmap::FillPolygon",
             [&]<class Op>(YBitmap& bitmap) { ::FillPolygon<Op>(bitmap, points, color); });
}

YColor YDrawerToYBitmap::GetPixel(YPoint point) const
{
    // GetRow checks no range, so the point is tested before the row is computed. Points outside,
    // or a missing bitmap, read as YColor(0, 0, 0).
    if (!bitmap_ || !GetDrawableRect(*bitmap_).Contains(point.x, point.y))
        return YColor(0, 0, 0);
    return bitmap_->GetRow(point.y)[point.x];
}

void YDrawerToYBitmap::SetPixel(YPoint point, YColor color)
{
    // No colour operation applies: the pixel is replaced, alpha included. Points outside the
    // drawable rectangle are ignored.
    if (bitmap_ && GetDrawableRect(*bitmap_).Contains(point.x, point.y))
        bitmap_->GetRow(point.y)[point.x] = color;
}
