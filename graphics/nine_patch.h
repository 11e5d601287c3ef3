#pragma once

#include "graphics/drawer.h"

// Fills the rectangle with the picture, stretched or repeated along each axis.
void DrawBitmapLayout(YDrawer& drawer, const YRect& rect, const YBitmap& bitmap, const YRect& source, YBitmapFill fill,
                      int opacity, YColorOp op);

struct YNinePatchFill {
    YBitmapFill center = YBitmapFill::Stretch;
    YBitmapFill topAndBottom = YBitmapFill::Stretch;
    YBitmapFill leftAndRight = YBitmapFill::Stretch;
};
// The corners keep their size, the edges fill their length, the middle fills the rest. Nothing is drawn outside.
void DrawBitmapWithCorners(YDrawer& drawer, const YRect& rect, const YBitmap& bitmap, const YRect& source, YSize corner,
                           const YNinePatchFill& fill, int opacity, YColorOp op);
