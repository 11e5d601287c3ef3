/*
 * Draws small shapes into bitmaps a few pixels in size and compares single pixels with values
 * worked out by hand. Most tests wrap a YBitmap in a YDrawerToYBitmap, draw through the drawer and
 * read the result back from the bitmap's rows, so both must stay in scope together. Where only the
 * geometry matters, a subclass overrides the virtual calls and nothing is painted. Rectangles
 * include their right and bottom edges: {0, 0, 0, 0} is one pixel.
 */
#include "graphics/align_rect.h"
#include "graphics/bitmap.h"
#include "graphics/bitmap_cache.h"
#include "graphics/bitmap_drawer.h"
#include "graphics/font.h"
#include "graphics/nine_patch.h"
#include "graphics/text_layout.h"

#include <gtest/gtest.h>

namespace {

const YColor Black(0, 0, 0);
const YColor White(255, 255, 255);

// Notes where pictures are drawn.
class Notes : public YDrawerToYBitmap {
public:
    // Only the target rectangle is noted, since the placement is worked out before this call.
    void BitBlt(const YRect& rect, const YBitmap&, YPoint, int, YColorOp) override { Note("BitBlt", rect); }
    void StretchBlt(const YRect& rect, const YBitmap&, const YRect&, int, YColorOp) override
    {
        Note("StretchBlt", rect);
    }

    std::string text;

private:
    void Note(const char* operation, const YRect& rect)
    {
        text += operation;
        for (const int edge : {rect.left, rect.top, rect.right, rect.bottom})
            text += " " + std::to_string(edge);
    }
};

} // namespace

// Alpha 255 must store the colour itself, while 254 gives 255 * 254 >> 8 = 253.
TEST(Drawer, FillsOpaquelyWithoutLoss)
{
    YBitmap bitmap(3, 1);
    YDrawerToYBitmap drawer(bitmap);
    // Leaves pixel 2 outside, so that the fill reaching to 9 and SetPixel must both stop at pixel
    // 1.
    drawer.SetClipRect({0, 0, 1, 0});
    drawer.FillRectangle({0, 0, 0, 0}, White, YColorOp::Alphablend);
    drawer.FillRectangle({1, 0, 9, 9}, White.WithAlpha(254), YColorOp::Alphablend);
    // Covers the whole clip and must change nothing, or the checks of pixels 0 and 1 would find
    // black.
    drawer.FillRectangle({0, 0, 9, 9}, Black, YColorOp::None);
    drawer.SetPixel({2, 0}, White);
    EXPECT_EQ(bitmap.GetRow(0)[0], White);
    EXPECT_EQ(bitmap.GetRow(0)[1], YColor(253, 253, 253, 0));
    EXPECT_EQ(bitmap.GetRow(0)[2], YColor());
    EXPECT_EQ(drawer.GetPixel({2, 0}), Black);
}

TEST(Drawer, ShowsAPartOfAnotherOne)
{
    YBitmap bitmap(100, 50);
    YDrawerToYBitmap target(bitmap);
    // The offset is added to each coordinate: (10, 20) here is (0, 0) of the bitmap, and the width
    // grows to 100 + 10.
    YDrawer drawer(target, {-10, -20});
    EXPECT_EQ(drawer.GetWidth(), 110);
    EXPECT_EQ(drawer.GetHeight(), 70);
    EXPECT_EQ(drawer.GetClipRect(), (YRect{10, 20, 109, 69}));
    drawer.FillRectangle({10, 20, 10, 20}, White, YColorOp::Copy);
    EXPECT_EQ(bitmap.GetRow(0)[0], White);
    EXPECT_EQ(drawer.GetPixel({10, 20}), White);
    {
        // Cuts the clip to {10, 20, 11, 69}, which is columns 0 and 1 of the bitmap, until the end
        // of the block.
        const YDrawerClip clip(drawer, {0, 0, 11, 99});
        // Adding the offset of -10 to the lowest int would overflow, so the rectangle must be
        // clipped without that sum.
        drawer.FillRectangle({-2147483647 - 1, -2147483647 - 1, 2147483647, 2147483647}, Black, YColorOp::Copy);
        EXPECT_EQ(bitmap.GetRow(49)[1], Black);
        EXPECT_EQ(bitmap.GetRow(49)[2], YColor());
    }
    EXPECT_EQ(target.GetClipRect(), bitmap.GetBounds());
}

TEST(Drawer, ChangesColorsStepByStep)
{
    YBitmap bitmap(256, 1);
    YDrawerToYBitmap drawer(bitmap);
    // The last of 256 steps gives 255 * 255 >> 8 = 254, so the end colour itself is never reached.
    drawer.FillRectangleGradient(bitmap.GetBounds(), Black, White, YDrawer::Horizontal, YColorOp::Copy);
    for (int x = 0; x < 256; ++x)
        ASSERT_EQ(bitmap.GetRow(0)[x].green, (255 * x) >> 8);
    EXPECT_EQ(bitmap.GetRow(0)[9].alpha, 254);

    // Ten pixels from -3 to 6 have their middle between 1 and 2, and both of these take the inner
    // colour. Steps count from the rectangle's own edge, though it lies outside the bitmap.
    drawer.FillRectangleMirroredGradient({-3, 0, 6, 0}, White, Black, YDrawer::Horizontal, YColorOp::Copy);
    EXPECT_EQ(bitmap.GetRow(0)[1].green, 0);
    EXPECT_EQ(bitmap.GetRow(0)[2].green, 0);
    EXPECT_EQ(bitmap.GetRow(0)[6].green, 254);
}

// A picture too large is shrunk, 200 by 100 to 100 by 50, and centred at (100 - 50) / 2 = 25. A
// smaller one keeps its size and goes through BitBlt, unless a flag asks to fill the width. A
// source one pixel wide and ten high draws nothing.
TEST(Drawer, KeepsProportions)
{
    const YBitmap picture(200, 100);
    const struct {
        YRect rect;
        YRect source;
        int placement;
        const char* drawn;
    } cases[] = {
        {{0, 0, 99, 99}, {0, 0, 199, 99}, 0, "StretchBlt 0 25 99 74"},
        {{0, 0, 99, 49}, {0, 0, 9, 9}, 0, "BitBlt 45 20 54 29"},
        {{0, 0, 99, 49}, {0, 0, 9, 9}, YDrawer::PlaceRight | YDrawer::PlaceTop, "BitBlt 90 0 99 9"},
        {{0, 0, 99, 49}, {0, 0, 9, 9}, YDrawer::FillWidth | YDrawer::PlaceBottom, "StretchBlt 0 40 99 49"},
        {{0, 0, 99, 49}, {3, 0, 3, 9}, 0, ""},
    };
    for (const auto& [rect, source, placement, drawn] : cases) {
        Notes notes;
        notes.StretchBltProportional(rect, picture, source, placement, 255, YColorOp::Alphablend);
        EXPECT_EQ(notes.text, drawn);
    }
}

// An opaque picture loses one step on an ordinary bitmap, 200 * 255 >> 8 = 199, but must arrive
// unchanged on a system bitmap.
TEST(Drawer, LaysPicturesOverSystemBitmaps)
{
    YBitmap picture(1, 1);
    picture.Fill(YColor(200, 100, 50));
    for (const bool isSystemBitmap : {false, true}) {
        YBitmap bitmap(1, 1, isSystemBitmap);
        bitmap.Fill(Black);
        YDrawerToYBitmap(bitmap).BitBlt({0, 0, 0, 0}, picture, {}, 255, YColorOp::Alphablend);
        EXPECT_EQ(bitmap.GetRow(0)[0], isSystemBitmap ? YColor(200, 100, 50) : YColor(199, 99, 49));
    }
}

// With corners of 2 the picture's middle is 2 by 2 and the target's 16 by 11, no whole multiple in
// height. A gap between the pieces would show as a pixel of another colour.
TEST(Drawer, CopiesPicturesInNinePiecesExactly)
{
    const YColor color(200, 100, 50);
    YBitmap picture(6, 6);
    picture.Fill(color);
    YBitmap bitmap(20, 15, true);
    YDrawerToYBitmap drawer(bitmap);
    DrawBitmapWithCorners(drawer, bitmap.GetBounds(), picture, picture.GetBounds(), {2, 2},
                          {.topAndBottom = YBitmapFill::VPattern, .leftAndRight = YBitmapFill::HPattern}, 255,
                          YColorOp::Copy);
    // Rows follow each other without padding, so one index from row 0 reaches all pixels.
    for (int i = 0; i < 20 * 15; ++i)
        ASSERT_EQ(bitmap.GetRow(0)[i], color) << i;
}

TEST(Drawer, GivesTextsThePicturesOfItsStyle)
{
    struct : YDrawerToYBitmap {
        // Returns references to members, so the test can compare addresses and see that Find makes
        // no copy.
        const YBitmap& GetIcon(YStdIcon icon) const override { return icon == YStdIcon::Up ? up : down; }
        YBitmap up, down;
    } drawer;
    const YBitmap own;
    YBitmapCache pictures;
    pictures.Insert(7, YStdIcon::Up);
    pictures.Insert(8, &own);
    // The first entry for a number wins: 7 stays the icon, which is looked up in the drawer given
    // to Find.
    pictures.Insert(7, &own);
    EXPECT_EQ(pictures.Find(7, drawer), &drawer.up);
    EXPECT_EQ(pictures.Find(8, drawer), &own);
    EXPECT_EQ(pictures.Find(9, drawer), nullptr);
}

TEST(Drawer, ShadowsLargeTextOnly)
{
    YFont font;
    font.OpenFile({"resources/fonts/DejaVuSans.ttf", "", false, false});
    // White text can't make the grey of 128 much darker, so a pixel below 100 must come from the
    // shadow.
    const auto hasShadow = [&](int size) {
        font.SetSize(-size, -size);
        YBitmap bitmap(40, 20);
        bitmap.Fill(YColor(128, 128, 128));
        YDrawerToYBitmap drawer(bitmap);
        drawer.SetTextShadow(128);
        drawer.AlignedTextOut(font, bitmap.GetBounds(), "HHH", 0, White, YColorOp::Alphablend);
        int darkest = 255;
        for (int i = 0; i < 800; ++i)
            darkest = std::min<int>(darkest, bitmap.GetRow(0)[i].red);
        return darkest < 100;
    };
    EXPECT_TRUE(hasShadow(12));
    EXPECT_FALSE(hasShadow(8));
}

// Each call must cope with having no bitmap: drawing does nothing, and the getters answer with
// empty or neutral values.
TEST(Drawer, WithoutABitmapOnlyMeasures)
{
    YDrawerToYBitmap drawer;
    drawer.FillRectangle({0, 0, 9, 9}, White, YColorOp::Copy);
    drawer.MoveTo({1, 1});
    drawer.LineTo({9, 9}, White, YColorOp::Copy);
    EXPECT_TRUE(drawer.GetClipRect().IsEmpty());
    EXPECT_EQ(drawer.GetWidth(), 0);
    EXPECT_TRUE(drawer.GetIcon(YStdIcon::Up).IsEmpty());
    EXPECT_FALSE(drawer.GetFont(YDrawer::ControlFont).IsOpen());
    EXPECT_EQ(drawer.ScaleX(7), 7);
    EXPECT_EQ(drawer.GetState(), 1);
}

// The area is 10 wide and 20 high. Centring 3 by 4 gives left (10 - 3) / 2 = 3 and top 10 + (20 -
// 4) / 2 = 18; the lower edge gives top 29 - 4 + 1 = 26.
TEST(AlignRect, PlacesARectangleInAnArea)
{
    const YRect area = {0, 10, 9, 29};
    EXPECT_EQ(AlignRect(YAlignment::Center, area, 3, 4), (YRect{3, 18, 5, 21}));
    EXPECT_EQ(AlignRect(YAlignment::RightTop, area, 3, 4), (YRect{7, 10, 9, 13}));
    EXPECT_EQ(AlignRect(YAlignment::LeftBottom, area, 3, 4), (YRect{0, 26, 2, 29}));
    EXPECT_EQ(AlignRectFill(YAlignment::LeftTop, area, 3, 4), area);
}
