/*
 * Tests copying, tiling, masking and stretching of bitmaps, mostly through one row of red values.
 * Numbered makes a source whose colors tell the column and row they came from; RowAfter draws on a
 * clear bitmap under a clip rectangle, and Reds turns its top row into numbers. Rectangles include
 * their right and bottom edges, so {0, 0, 1, 1} covers two by two pixels. Results shown as -1 were
 * never drawn on.
 */
#include "graphics/kernels/blits.h"
#include "graphics/kernels/stretches.h"
#include "graphics/region.h"
#include "graphics/resize.h"

#include <gtest/gtest.h>
#include <vector>

using ColorOps::Copy;
using ColorOps::SourceOver;

namespace {

// Red is 10 times the column, green 10 times the row.
YBitmap Numbered(int width, int height)
{
    YBitmap bitmap(width, height);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x)
            bitmap.GetRow(y)[x] = YColor(static_cast<uint8_t>(10 * x), static_cast<uint8_t>(10 * y), 1);
    }
    return bitmap;
}

std::vector<int> Reds(const YBitmap& bitmap, int y)
{
    std::vector<int> reds;
    // A clear pixel becomes -1, which tells it from one drawn with red 0, the color of source
    // column 0.
    for (int x = 0; x < bitmap.GetWidth(); ++x)
        reds.push_back(bitmap.GetRow(y)[x].alpha == 0 ? -1 : bitmap.GetRow(y)[x].red);
    return reds;
}

template<class Draw>
std::vector<int> RowAfter(int width, const YRect& clip, Draw draw)
{
    // A new bitmap is clear. Only row 0 is returned, so the rectangles used with this must reach
    // it.
    YBitmap bitmap(width, 4);
    bitmap.SetClipRect(clip);
    draw(bitmap);
    return Reds(bitmap, 0);
}

} // namespace

TEST(Blits, AreClippedToBothPictures)
{
    const YBitmap source = Numbered(4, 4);
    const YRect all = {0, 0, 9, 9};
    const auto blit = [&](const YRect& clip, const YRect& rect, YPoint origin) {
        return RowAfter(6, clip, [&](YBitmap& b) { BitBlt<Copy>(b, rect, source, origin, 255); });
    };
    // Column 0 is the second column of the rectangle and so reads source column 1; the source ends
    // after three pixels.
    EXPECT_EQ(blit(all, {-1, 0, 9, 0}, {0, 0}), (std::vector{10, 20, 30, -1, -1, -1}));
    // The origin lies left of the source, so its column 0 lands on column 3.
    EXPECT_EQ(blit(all, {0, 0, 9, 0}, {-3, 0}), (std::vector{-1, -1, -1, 0, 10, 20}));
    EXPECT_EQ(blit({2, 0, 3, 0}, {0, 0, 9, 0}, {0, 0}), (std::vector{-1, -1, 20, 30, -1, -1}));
    EXPECT_EQ(blit(all, {0, 0, 9, 0}, {4, 0}), (std::vector{-1, -1, -1, -1, -1, -1}));
    // The rectangle's width does not fit in an int, nor does the origin plus an offset. Clipping
    // has to come out empty and not wrap round to a place that looks valid.
    EXPECT_EQ(blit(all, {-2147483647, 0, 2147483647, 0}, {2147483647, 0}), (std::vector{-1, -1, -1, -1, -1, -1}));
}

TEST(Blits, ReadPicturesWithAPalette)
{
    YPalette palette{};
    palette[3] = YColor(77, 0, 0);
    YBitmap source;
    source.SetSizePalette(2, 1, palette);
    // Pixel 0 keeps index 0, whose palette entry is clear, hence the -1 in the result.
    source.GetIndexRow(0)[1] = 3;
    EXPECT_EQ(RowAfter(2, {0, 0, 9, 9},
                       [&](YBitmap& b) {
                           BitBltCopy(b, {0, 0, 1, 0}, source, {});
                       }),
              (std::vector{-1, 77}));
    // But they are not drawn on.
    BitBltCopy(source, {0, 0, 1, 0}, Numbered(2, 1), {});
    // The color read through the palette is still 77; a copy from Numbered would have put 10
    // there.
    EXPECT_EQ(source.GetRow(0)[1], palette[3]);
}

TEST(Blits, RepeatPatternsFromTheRectanglesCorner)
{
    const YBitmap source = Numbered(4, 4);
    const auto tile = [&](const YRect& clip, const YRect& sourceRect) {
        return RowAfter(7, clip, [&](YBitmap& b) { PatBlt<Copy>(b, {1, 0, 9, 9}, source, sourceRect, 255); });
    };
    // The pattern is source columns 1 and 2, and it starts at the rectangle's column 1.
    EXPECT_EQ(tile({0, 0, 9, 9}, {1, 0, 2, 1}), (std::vector{-1, 10, 20, 10, 20, 10, 20}));
    // Clipping must not shift the pattern: column 4 is 3 from the corner, and 3 % 2 = 1 selects
    // the second pattern column, 20.
    EXPECT_EQ(tile({4, 0, 5, 9}, {1, 0, 2, 1}), (std::vector{-1, -1, -1, -1, 20, 10, -1}));
    // The pattern is first cut to the source's columns 2 and 3, so it repeats every two pixels and
    // leaves no gaps.
    EXPECT_EQ(tile({0, 0, 9, 9}, {2, 0, 99, 1}), (std::vector{-1, 20, 30, 20, 30, 20, 30}));
    // An empty pattern, its right edge left of its left edge, draws nothing; there is no width to
    // divide by.
    EXPECT_EQ(tile({0, 0, 9, 9}, {2, 0, 1, 1}), (std::vector{-1, -1, -1, -1, -1, -1, -1}));
}

TEST(Masks, OfGlyphsLeaveTheirGroundAlone)
{
    YAlphaMask mask(3, 1);
    mask.GetRow(0)[1] = 128;
    const auto draw = [&] {
        YBitmap bitmap(3, 1);
        bitmap.Fill(YColor(100, 100, 100));
        AlphaMaskBlt<ColorOps::Alphablend>(bitmap, {0, 0, 2, 0}, mask, {}, YColor(255, 0, 0));
        return Reds(bitmap, 0);
    };
    // The values fit (color * weight + pixel * (255 - weight)) / 256. Coverage 128 gives (255 *
    // 128 + 100 * 127) / 256 = 177, and coverage 0 still darkens 100 to 100 * 255 / 256 = 99.
    EXPECT_EQ(draw(), (std::vector{99, 177, 99}));
    // From here uncovered pixels are passed over altogether, so the ground keeps its 100.
    mask.SkipUncovered();
    EXPECT_EQ(draw(), (std::vector{100, 177, 100}));
}

TEST(Stretches, PutCornersOnCorners)
{
    YBitmap source(2, 2);
    source.Fill(YColor(0, 0, 0));
    source.GetRow(0)[1] = source.GetRow(1)[1] = YColor(255, 0, 0);
    const YRect all = {0, 0, 1, 1};
    const auto stretch = [&](const YRect& clip) {
        return RowAfter(4, clip, [&](YBitmap& b) { StretchBlt<Copy>(b, {0, 0, 3, 3}, source, all, 255); });
    };
    // Four pixels span the distance between two source centers in steps of a third, close to 0,
    // 85, 170, 255; the interpolation rounds slightly down.
    EXPECT_EQ(stretch({0, 0, 9, 9}), (std::vector{0, 83, 168, 253}));
    // The position is counted from the rectangle and not from the clip, so column 2 has the same
    // 168 as in the full drawing.
    EXPECT_EQ(stretch({2, 0, 2, 0}), (std::vector{-1, -1, 168, -1}));

    const YBitmap numbers = Numbered(4, 4);
    const auto trimmed = [&](const YRect& rect, const YRect& sourceRect) {
        return RowAfter(9, {0, 0, 9, 9},
                        [&](YBitmap& b) { StretchBlt<Copy, YExactSampler>(b, rect, numbers, sourceRect, 255); });
    };
    // The source rectangle reaches two columns past either side. The target is trimmed in
    // proportion, so the picture keeps its place at columns 2 to 5 and is not stretched over the
    // gap.
    EXPECT_EQ(trimmed({0, 0, 7, 0}, {-2, 0, 5, 0}), (std::vector{-1, -1, 0, 10, 20, 30, -1, -1, -1}));
    EXPECT_EQ(trimmed({0, 0, 1, 0}, {0, 0, 3, 0}), (std::vector{0, 30, -1, -1, -1, -1, -1, -1, -1}));
    EXPECT_EQ(trimmed({0, 0, 3, 0}, {4, 0, 9, 0}), (std::vector{-1, -1, -1, -1, -1, -1, -1, -1, -1}));
}

TEST(Stretches, RepeatTheOtherAxis)
{
    const YBitmap numbers = Numbered(3, 3);
    YBitmap bitmap(7, 5);
    // Stretches across and repeats downwards. Three columns over five pixels give steps of 2 / 4 =
    // 0.5, so reds rise by 5. The source rows 1 to 10 are cut to 1 and 2, which the greens then
    // show in turn.
    StretchBltH<Copy, YExactSampler>(bitmap, {0, 0, 4, 4}, numbers, {0, 1, 2, 10}, 255);
    EXPECT_EQ(Reds(bitmap, 4), (std::vector{0, 5, 10, 15, 20, -1, -1}));
    const int greens[] = {10, 20, 10, 20, 10};
    for (int y = 0; y < 5; ++y)
        EXPECT_EQ(bitmap.GetRow(y)[1].green, greens[y]);

    bitmap.SetClipRect({2, 0, 6, 4});
    StretchBltV<Copy, YExactSampler>(bitmap, {0, 0, 6, 4}, numbers, {0, 0, 2, 2}, 255);
    // Now the columns repeat and the rows are stretched. Columns 0 and 1 lie outside the clip and
    // keep the 0 and 5 of the drawing before; column 2 still starts at source column 2, as counted
    // from the rectangle.
    EXPECT_EQ(Reds(bitmap, 0), (std::vector{0, 5, 20, 0, 10, 20, 0}));
    EXPECT_EQ(bitmap.GetRow(1)[2].green, 5);
}

TEST(Stretches, KeepFlatPicturesFlat)
{
    YBitmap source(5, 4);
    source.Fill(YColor(200, 100, 50));
    YBitmap bitmap(31, 31);
    bitmap.Fill(YColor(0, 0, 0));
    // Rows 0 to 9, 10 to 19 and 20 to 30 are drawn by the three functions, so together they cover
    // the bitmap. An opaque flat color must come through without the loss of 1 that rounding could
    // bring.
    StretchBlt<SourceOver>(bitmap, {0, 0, 30, 9}, source, {1, 1, 3, 2}, 255);
    StretchBltH<SourceOver>(bitmap, {0, 10, 30, 19}, source, {1, 1, 3, 2}, 255);
    StretchBltV<SourceOver>(bitmap, {0, 20, 30, 30}, source, {1, 1, 3, 2}, 255);
    // Runs through the whole bitmap from row 0, which relies on the rows following each other
    // without gaps.
    for (int i = 0; i < 31 * 31; ++i)
        ASSERT_EQ(bitmap.GetRow(0)[i], YColor(200, 100, 50)) << i;

    ResizeFrom(bitmap, source, 8, 6);
    for (int i = 0; i < 8 * 6; ++i)
        ASSERT_EQ(bitmap.GetRow(0)[i], YColor(200, 100, 50)) << i;
}

TEST(Stretches, GiveIconsNoRim)
{
    YBitmap icon(2, 1);
    // The other pixel stays clear and holds no white. Mixing colors without regard to alpha would
    // pull the middle pixel towards it and draw a dark rim on the white ground.
    icon.GetRow(0)[0] = YColor(255, 255, 255);
    YBitmap bitmap(3, 1);
    bitmap.Fill(YColor(255, 255, 255));
    StretchBlt<SourceOver>(bitmap, {0, 0, 2, 0}, icon, {0, 0, 1, 0}, 255);
    EXPECT_EQ(Reds(bitmap, 0), (std::vector{255, 255, 255}));

    ResizeFrom(bitmap, icon, 3, 1);
    // Halfway between opaque and clear, the color stays white and only the alpha is halved.
    EXPECT_EQ(bitmap.GetRow(0)[1], YColor(255, 255, 255, 128));
}

TEST(Regions, HoldWhatReachesTheThreshold)
{
    YAlphaMask mask(5, 2);
    for (int x = 0; x < 5; ++x)
        mask.GetRow(1)[x] = static_cast<uint8_t>(x == 2 ? 99 : 100);
    // Spans hold the row and the first and last column, both included. Coverage 100 equals the
    // threshold and belongs to the region, 99 splits the row in two, and the empty row 0 has no
    // span.
    EXPECT_EQ(ToRegion(mask, 100).spans, (std::vector<YRegion::Span>{{1, 0, 1}, {1, 3, 4}}));
}
