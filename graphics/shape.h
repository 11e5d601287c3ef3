#pragma once

#include "core/rect.h"
#include "graphics/bitmap.h"

#include <functional>
#include <vector>

// Draws small pictures with smooth edges, from shapes that say of each place whether it belongs to them.

using YPath = std::vector<YPointF>;
using YShape = std::function<bool(double x, double y)>;

YShape MakeStroke(const YPath& path, double width);
YShape MakeDisc(YPointF center, double radius);
YShape MakeRoundedBox(double left, double top, double right, double bottom, double radius);
// The frame of such a box, as wide on both sides of its edge.
YShape MakeRoundedFrame(double left, double top, double right, double bottom, double radius, double width);
YShape MakePolygon(const YPath& corners);
// A part of a circle with round ends; degrees, clockwise from three o'clock.
YShape MakeArc(YPointF center, double radius, double from, double to, double width);
// The points of a cubic curve, for strokes.
YPath MakeCubicCurve(YPointF start, YPointF control1, YPointF control2, YPointF end);

// Over what the picture shows already.
void Paint(YBitmap& picture, const YShape& shape, YColor color);
// With another colour in each row.
void PaintRows(YBitmap& picture, const YShape& shape, const std::function<YColor(int row)>& color);
