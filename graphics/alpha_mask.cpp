/*
 * Allocates coverage masks, paints them into bitmaps and reads them from a tiled binary stream.
 * Sizing and loading both build a separate mask and move it into place as the last step, so an
 * exception on the way leaves the current one untouched. The stream holds a header, then tiles row
 * by row from the top left, then a terminator.
 */
#include "graphics/alpha_mask.h"

#include "core/byte_order.h"
#include "core/exception.h"
#include "graphics/bitmap.h"
#include "streams/memory_stream.h"

#include <algorithm>
#include <cstring>
#include <new>

namespace {

constexpr int TileSize = 16;
constexpr int64_t MaximumPixels = 0x40000000;
constexpr int64_t MaximumFilePixels = 1 << 26;

uint32_t ReadNumber(YStream& stream)
{
    uint8_t bytes[4];
    stream.ReadExact(bytes, sizeof bytes);
    return LittleEndian32(bytes);
}

void ReadTile(YStream& stream, uint8_t (&tile)[TileSize * TileSize])
{
    // State 0 is followed by one number whose low byte fills the whole tile, state 1 by all 256
    // bytes.
    switch (ReadNumber(stream)) {
    case 0:
        std::memset(tile, static_cast<uint8_t>(ReadNumber(stream)), sizeof tile);
        break;
    case 1:
        stream.ReadExact(tile, sizeof tile);
        break;
    default:
        ThrowInvalidFileContents("Invalid sector state.");
    }
}

} // namespace

void YAlphaMask::SetSize(int width, int height)
{
    // A fresh mask gives the zeros, and its move also resets skipsUncovered_. A width or height of
    // 0 or less leaves the mask empty.
    YAlphaMask sized;
    if (width > 0 && height > 0) {
        const int64_t pixels = int64_t{width} * height;
        if (pixels >= MaximumPixels)
            ThrowOutOfMemory();
        try {
            sized.coverage_.resize(static_cast<size_t>(pixels));
        } catch (const std::bad_alloc&) {
            ThrowOutOfMemory();
        }
        sized.width_ = width;
        sized.height_ = height;
    }
    *this = std::move(sized);
}

void YAlphaMask::PaintToBitmap(YBitmap& bitmap, YColor color) const
{
    // The bitmap gets the mask's size first, so the single transform can run through all rows from
    // row 0.
    bitmap.SetSize(width_, height_, true);
    if (!IsEmpty())
        std::ranges::transform(coverage_, bitmap.GetRow(0),
                               [color](uint8_t coverage) { return color.Faded(coverage); });
}

void YAlphaMask::Load(YStream& stream)
{
    const auto width = static_cast<int32_t>(ReadNumber(stream));
    const auto height = static_cast<int32_t>(ReadNumber(stream));
    uint8_t unused[12];
    // These bytes must be consumed to reach the first tile.
    stream.ReadExact(unused, sizeof unused);
    // Checked before allocating, and in 64 bits because the product of two large sizes overflows
    // an int.
    if (width < 0 || height < 0 || int64_t{width} * height > MaximumFilePixels)
        ThrowInvalidFileContents();

    YAlphaMask loaded(width, height);
    for (int top = 0; top < loaded.height_; top += TileSize) {
        for (int left = 0; left < loaded.width_; left += TileSize) {
            uint8_t tile[TileSize * TileSize];
            ReadTile(stream, tile);
            // Tiles at the edges are stored in full too, and only the part inside is copied: a
            // mask 20 wide takes 4 columns of its second tile.
            const int columns = std::min(TileSize, loaded.width_ - left);
            const int rows = std::min(TileSize, loaded.height_ - top);
            for (int y = 0; y < rows; ++y)
                std::memcpy(loaded.GetRow(top + y) + left, tile + y * TileSize, static_cast<size_t>(columns));
        }
    }
    if (ReadNumber(stream) != 0x4B53414D)
        ThrowInvalidFileContents("No alpha mask terminator found.");
    *this = std::move(loaded);
}

void YAlphaMask::LoadFromMemory(const void* data, int size)
{
    // The stream borrows the caller's memory, which has to stay valid until Load returns.
    YMemoryStream stream(YSharedBufferPtr::Borrow(data, size));
    Load(stream);
}
