/*
 * Passes drawing calls on to a target after moving their coordinates by an offset, so that a
 * painter can work from an origin of its own. Questions about style, scale and state go through
 * unchanged. Targets can be shifted drawers themselves, in which case the offsets add up call by
 * call until a drawer without a target does the work. The width and height are only reported:
 * nothing here clips to them, which is left to the clip rectangle. A few helpers at this level
 * build on the virtual operations and so work for every kind of drawer.
 */
#include "graphics/drawer.h"

#include "graphics/bitmap.h"

int YDrawer::GetWidth() const
{
    // A target 200 wide and an offset of 30 leave 170. The offset is widened before the minus
    // sign, since the negative of the lowest int does not fit an int.
    return width_ != 0 ? width_ : YRect::MoveCoordinate(target_->GetWidth(), -int64_t{offset_.x});
}

int YDrawer::GetHeight() const
{
    return height_ != 0 ? height_ : YRect::MoveCoordinate(target_->GetHeight(), -int64_t{offset_.y});
}

const YBitmap& YDrawer::GetIcon(YStdIcon icon) const
{
    return target_->GetIcon(icon);
}

const YBitmap& YDrawer::GetBitmap(YStdBitmap bitmap) const
{
    return target_->GetBitmap(bitmap);
}

YFont& YDrawer::GetFont(YStdFont font) const
{
    return target_->GetFont(font);
}

YColor YDrawer::GetStyleColor(YStdColor color) const
{
    return target_->GetStyleColor(color);
}

int YDrawer::GetMetric(YStyleMetric metric) const
{
    return target_->GetMetric(metric);
}

int YDrawer::GetStateMetric() const
{
    return target_->GetStateMetric();
}

bool YDrawer::HasRoomForIcons() const
{
    return target_->HasRoomForIcons();
}

int YDrawer::ScaleX(int value) const
{
    return target_->ScaleX(value);
}

int YDrawer::ScaleY(int value) const
{
    return target_->ScaleY(value);
}

int YDrawer::GetState() const
{
    return target_->GetState();
}

void YDrawer::SetState(int state)
{
    // The state lives in the target, so the change is seen by every drawer that shares it.
    target_->SetState(state);
}

YRect YDrawer::GetClipRect() const
{
    // The way back from the target's coordinates, hence the negative offset; SetClipRect adds it
    // again. YDrawerClip relies on this pair to restore what it has read.
    return target_->GetClipRect().Moved(-int64_t{offset_.x}, -int64_t{offset_.y});
}

void YDrawer::SetClipRect(const YRect& rect)
{
    // Replaces the target's clip rectangle and does not narrow it. Callers that must stay within
    // the present one intersect first, as YDrawerClip does.
    target_->SetClipRect(ToTarget(rect));
}

YPoint YDrawer::ToTarget(YPoint point) const
{
    return {YRect::MoveCoordinate(point.x, offset_.x), YRect::MoveCoordinate(point.y, offset_.y)};
}

YArray<YPoint> YDrawer::ToTarget(const YArray<YPoint>& points) const
{
    // The caller's points stay untouched; the shift is made in a copy.
    YArray<YPoint> moved = points;
    for (YPoint& point : moved)
        point = ToTarget(point);
    return moved;
}

void YDrawer::PatBlt(const YRect& rect, const YBitmap& source, const YRect& sourceRect, int opacity, YColorOp op)
{
    // Only the destination moves. The source rectangle counts in pixels of the source picture,
    // which has nothing to do with the offset.
    target_->PatBlt(ToTarget(rect), source, sourceRect, opacity, op);
}

void YDrawer::BitBlt(const YRect& rect, const YBitmap& source, YPoint sourceOrigin, int opacity, YColorOp op)
{
    target_->BitBlt(ToTarget(rect), source, sourceOrigin, opacity, op);
}

void YDrawer::AlphaMaskBlt(const YRect& rect, const YAlphaMask& mask, YPoint maskOrigin, YColor color, YColorOp op)
{
    target_->AlphaMaskBlt(ToTarget(rect), mask, maskOrigin, color, op);
}

void YDrawer::StretchBlt(const YRect& rect, const YBitmap& source, const YRect& sourceRect, int opacity, YColorOp op)
{
    target_->StretchBlt(ToTarget(rect), source, sourceRect, opacity, op);
}

void YDrawer::StretchBltH(const YRect& rect, const YBitmap& source, const YRect& sourceRect, int opacity, YColorOp op)
{
    target_->StretchBltH(ToTarget(rect), source, sourceRect, opacity, op);
}

void YDrawer::StretchBltV(const YRect& rect, const YBitmap& source, const YRect& sourceRect, int opacity, YColorOp op)
{
    target_->StretchBltV(ToTarget(rect), source, sourceRect, opacity, op);
}

void YDrawer::StretchBltProportional(const YRect& rect, const YBitmap& source, const YRect& sourceRect, int placement,
                                     int opacity, YColorOp op)
{
    // Widened first, because the difference of two ints may not fit an int. A rectangle without
    // extent ends the call, which also keeps zero out of the divisions below.
    const int64_t width = int64_t{rect.right} - rect.left;
    const int64_t height = int64_t{rect.bottom} - rect.top;
    const int64_t sourceWidth = int64_t{sourceRect.right} - sourceRect.left;
    const int64_t sourceHeight = int64_t{sourceRect.bottom} - sourceRect.top;
    if (width <= 0 || height <= 0 || sourceWidth <= 0 || sourceHeight <= 0)
        return;

    int64_t fittedWidth = sourceWidth;
    int64_t fittedHeight = sourceHeight;
    // Shrinks only when one side is too small. Comparing cross products avoids fractions: a source
    // of 200 x 100 in a room of 300 x 50 gives 10000 < 30000, so the height decides and the result
    // is 100 x 50. In a room of 100 x 100 the width decides and the result is 100 x 50 as well.
    if (width < sourceWidth || height < sourceHeight) {
        const bool isWide = height * sourceWidth < sourceHeight * width;
        fittedWidth = isWide ? height * sourceWidth / sourceHeight : width;
        fittedHeight = isWide ? height : sourceHeight * width / sourceWidth;
    }
    // Returns where the picture starts on one axis, and sets its size to the room if it is to fill
    // it. With a room of 100 and a size of 50 it starts at 0, 50 or, without a flag, 25. If both
    // side flags are set, left or top wins.
    const auto place = [](int start, int64_t room, int64_t& size, bool fills, bool first, bool last) {
        if (fills)
            size = room;
        return start + (first ? 0 : last ? room - size : (room - size) / 2);
    };
    const int64_t left =
        place(rect.left, width, fittedWidth, placement & FillWidth, placement & PlaceLeft, placement & PlaceRight);
    const int64_t top =
        place(rect.top, height, fittedHeight, placement & FillHeight, placement & PlaceTop, placement & PlaceBottom);
    // Must follow both calls of place, which may have changed the fitted sizes.
    const YRect fitted = {static_cast<int>(left), static_cast<int>(top), static_cast<int>(left + fittedWidth),
                          static_cast<int>(top + fittedHeight)};
    // An unchanged size needs no stretching. This is compared after filling, so a filled side that
    // differs from the source leads to StretchBlt.
    if (fittedWidth == sourceWidth && fittedHeight == sourceHeight)
        BitBlt(fitted, source, {sourceRect.left, sourceRect.top}, opacity, op);
    else
        StretchBlt(fitted, source, sourceRect, opacity, op);
}

void YDrawer::AlignedTextOut(YFont& font, const YRect& rect, const YString& text, int flags, YColor color, YColorOp)
{
    // Letters have soft edges, which only blending keeps.
    target_->AlignedTextOut(font, ToTarget(rect), text, flags, color, YColorOp::Alphablend);
}

void YDrawer::MoveTo(YPoint point)
{
    target_->MoveTo(ToTarget(point));
}

void YDrawer::LineTo(YPoint point, YColor color, YColorOp op)
{
    target_->LineTo(ToTarget(point), color, op);
}

void YDrawer::MoveToF(YPointF point)
{
    target_->MoveToF({point.x + offset_.x, point.y + offset_.y});
}

void YDrawer::LineToF(YPointF point, YColor color, YColorOp op)
{
    target_->LineToF({point.x + offset_.x, point.y + offset_.y}, color, op);
}

void YDrawer::Rectangle(const YRect& rect, YColor color, YColorOp op)
{
    target_->Rectangle(ToTarget(rect), color, op);
}

void YDrawer::FillRectangle(const YRect& rect, YColor color, YColorOp op)
{
    target_->FillRectangle(ToTarget(rect), color, op);
}

void YDrawer::FillRectangleGradient(const YRect& rect, YColor from, YColor to, int direction, YColorOp op)
{
    target_->FillRectangleGradient(ToTarget(rect), from, to, direction, op);
}

void YDrawer::RoundRectangle(const YRect& rect, int radius, YColor color, YColorOp op)
{
    target_->RoundRectangle(ToTarget(rect), radius, color, op);
}

void YDrawer::FillRoundRectangle(const YRect& rect, int radius, YColor color, YColorOp op)
{
    target_->FillRoundRectangle(ToTarget(rect), radius, color, op);
}

void YDrawer::Circle(YPoint center, int radius, YColor color, YColorOp op)
{
    target_->Circle(ToTarget(center), radius, color, op);
}

void YDrawer::FillCircle(YPoint center, int radius, YColor color, YColorOp op)
{
    target_->FillCircle(ToTarget(center), radius, color, op);
}

void YDrawer::PolyLine(const YArray<YPoint>& points, YColor color, YColorOp op)
{
    target_->PolyLine(ToTarget(points), color, op);
}

void YDrawer::FillPolygon(const YArray<YPoint>& points, YColor color, YColorOp op)
{
    target_->FillPolygon(ToTarget(points), color, op);
}

YColor YDrawer::GetPixel(YPoint point) const
{
    return target_->GetPixel(ToTarget(point));
}

void YDrawer::SetPixel(YPoint point, YColor color)
{
    target_->SetPixel(ToTarget(point), color);
}

void YDrawer::FillRectangleMirroredGradient(const YRect& rect, YColor edge, YColor middle, int direction, YColorOp op)
{
    // The halves must not overlap, or operations that depend on the pixel below would change the
    // shared line twice. As edges are included, rows 0 to 9 split into 0 to 4 and 5 to 9. A single
    // row goes to the first half and leaves the second with its end before its start. Any
    // direction but Vertical counts as horizontal.
    YRect first = rect;
    YRect second = rect;
    const auto halve = [](int start, int end) { return static_cast<int>(start + (int64_t{end} - start) / 2); };
    if (direction == Vertical) {
        first.bottom = halve(rect.top, rect.bottom);
        second.top = YRect::MoveCoordinate(first.bottom, 1);
    } else {
        first.right = halve(rect.left, rect.right);
        second.left = YRect::MoveCoordinate(first.right, 1);
    }
    // A virtual call in this drawer's own coordinates; the offset is added there, so it must not
    // be added here.
    FillRectangleGradient(first, edge, middle, direction, op);
    FillRectangleGradient(second, middle, edge, direction, op);
}

void YDrawer::HorizontalLine(int x1, int y, int x2, YColor color, YColorOp op)
{
    // The ends may come in either order. Since edges are included, equal top and bottom make a
    // line one pixel thick that contains both end points.
    FillRectangle({std::min(x1, x2), y, std::max(x1, x2), y}, color, op);
}

void YDrawer::VerticalLine(int x, int y1, int y2, YColor color, YColorOp op)
{
    FillRectangle({x, std::min(y1, y2), x, std::max(y1, y2)}, color, op);
}
