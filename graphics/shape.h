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

// Over what the picture shows already.
void Paint(YBitmap& picture, const YShape& shape, YColor color);
