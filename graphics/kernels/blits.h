/*
 * Draws bitmaps, masks and repeated tiles into a bitmap, row by row. The plain blits let
 * ClipBlitRect find the area that both sides have and then walk its rows; PatBlt clips by itself,
 * since its tile has no end. The operation is a template argument that only the row functions use,
 * so clipping is the same for all. A source bitmap's rows are read only after PreparePixels has
 * succeeded.
 */
#pragma once

#include "graphics/alpha_mask.h"
#include "graphics/kernels/pen.h"

#include <cstring>
#include <optional>

// The part of a blit that is visible in the target and exists in the source.
struct YBlitArea {
    // Right and bottom belong to the area.
    YRect rect;
    YPoint source; // lies at the rectangle's top left
};

template<class Source>
std::optional<YBlitArea> ClipBlitRect(const YBitmap& target, const YRect& rect, const Source& source, YPoint origin)
{
    const YRect clip = GetDrawableRect(target);
    // In 64 bits, as a far origin could overflow an int. A negative origin moves the start: with
    // left 10 and origin -3 it is 13, where the source's column 0 lies. A source 5 wide then ends
    // at 17.
    const int64_t left = std::max({int64_t{rect.left}, int64_t{clip.left}, int64_t{rect.left} - origin.x});
    const int64_t top = std::max({int64_t{rect.top}, int64_t{clip.top}, int64_t{rect.top} - origin.y});
    const int64_t right =
        std::min({int64_t{rect.right}, int64_t{clip.right}, int64_t{rect.left} - origin.x + source.GetWidth() - 1});
    const int64_t bottom =
        std::min({int64_t{rect.bottom}, int64_t{clip.bottom}, int64_t{rect.top} - origin.y + source.GetHeight() - 1});
    if (right < left || bottom < top)
        return std::nullopt;
    // Fits again, because the area lies within the target's clip and the source.
    const auto narrow = [](int64_t value) { return static_cast<int>(value); };
    return YBlitArea{{narrow(left), narrow(top), narrow(right), narrow(bottom)},
                     {narrow(left - rect.left + origin.x), narrow(top - rect.top + origin.y)}};
}

// All four bytes, whatever the source's alpha.
inline void BitBltCopy(YBitmap& bitmap, const YRect& rect, const YBitmap& source, YPoint origin)
{
    const auto area = ClipBlitRect(bitmap, rect, source, origin);
    if (!area || !source.PreparePixels())
        return;
    const YRect& visible = area->rect;
    for (int y = visible.top; y <= visible.bottom; ++y)
        std::memmove(bitmap.GetRow(y) + visible.left, source.GetRow(area->source.y + y - visible.top) + area->source.x,
                     static_cast<size_t>(visible.Width()) * sizeof(YColor));
}

template<class Op>
void BitBlt(YBitmap& bitmap, const YRect& rect, const YBitmap& source, YPoint origin, int opacity)
{
    const auto area = ClipBlitRect(bitmap, rect, source, origin);
    if (!area || !source.PreparePixels())
        return;
    const YRect& visible = area->rect;
    for (int y = visible.top; y <= visible.bottom; ++y)
        BlendRow<Op>(bitmap.GetRow(y) + visible.left, source.GetRow(area->source.y + y - visible.top) + area->source.x,
                     visible.Width(), opacity);
}

template<class Op>
void AlphaMaskBlt(YBitmap& bitmap, const YRect& rect, const YAlphaMask& mask, YPoint origin, YColor color)
{
    // A mask needs no PreparePixels, unlike the bitmaps above.
    const auto area = ClipBlitRect(bitmap, rect, mask, origin);
    if (!area)
        return;
    const YRect& visible = area->rect;
    for (int y = visible.top; y <= visible.bottom; ++y)
        CoverRow<Op>(bitmap.GetRow(y) + visible.left, mask.GetRow(area->source.y + y - visible.top) + area->source.x,
                     visible.Width(), color, mask.SkipsUncovered());
}

// The row from a column on, as often as needed. The buffer is used when the row has to be repeated.
inline const YColor* RepeatRow(const YColor* row, int width, int column, int count, YColor* buffer)
{
    // Needs a column from 0 to width - 1 and room for count pixels in the buffer. When the run
    // fits into the row, the result points into the row itself and nothing is copied.
    if (column + count <= width)
        return row + column;
    // Only the first piece starts at the column. With a width of 5, column 3 and count 9, the
    // pieces are 2, 5 and 2 long.
    for (int done = 0; done < count; column = 0) {
        const int length = std::min(width - column, count - done);
        std::copy_n(row + column, length, buffer + done);
        done += length;
    }
    return buffer;
}

// Repeats the tile from the rectangle's top left corner on.
template<class Op>
void PatBlt(YBitmap& bitmap, const YRect& rect, const YBitmap& source, const YRect& sourceRect, int opacity)
{
    const YRect tile = YRect::Intersect(sourceRect, source.GetBounds());
    const YRect visible = YRect::Intersect(rect, GetDrawableRect(bitmap));
    if (tile.IsEmpty() || visible.IsEmpty() || !source.PreparePixels())
        return;
    // Working in strips of this width keeps the buffer on the stack small, however wide the
    // rectangle is.
    constexpr int PieceWidth = 256;
    YColor buffer[PieceWidth];
    for (int left = visible.left; left <= visible.right; left += PieceWidth) {
        const int count = std::min(PieceWidth, visible.right - left + 1);
        // Counted from the rectangle's left, not from the visible part, so that clipping doesn't
        // shift the pattern. With rect.left at -100 and a tile 30 wide, the strip at 0 starts in
        // column 10 and the one at 256 in column 26.
        const auto column = static_cast<int>((int64_t{left} - rect.left) % tile.Width());
        for (int y = visible.top; y <= visible.bottom; ++y) {
            const auto tileRow = static_cast<int>((int64_t{y} - rect.top) % tile.Height());
            const YColor* row = source.GetRow(tile.top + tileRow) + tile.left;
            BlendRow<Op>(bitmap.GetRow(y) + left, RepeatRow(row, tile.Width(), column, count, buffer), count, opacity);
        }
    }
}
