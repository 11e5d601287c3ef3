/*
 * Builds small images, alters them and compares single pixels with fixed numbers, which pins down
 * size limits, cached objects, palettes and colour arithmetic. Palette images carry indices beside
 * their colours: GetIndexRow reads the indices, while GetRow reads colours that PreparePixels
 * first makes from the palette. Refused sizes are compared as text, an error number followed by
 * its message.
 */
#include "graphics/alpha_mask.h"
#include "graphics/bitmap.h"
#include "graphics/cursor.h"
#include "tests/support/failure.h"

#include <gtest/gtest.h>

namespace {

YBitmap PaletteImage()
{
    YPalette palette{};
    palette[0] = YColor(10, 20, 30, 40);
    palette[1] = YColor(200, 100, 50, 128);
    YBitmap bitmap;
    bitmap.SetSizePalette(2, 3, palette);
    // Running past row 0 fills the whole image, which relies on rows of two indices lying back to
    // back. Only the second pixel of the first row gets entry 1.
    for (int i = 0; i < 6; ++i)
        bitmap.GetIndexRow(0)[i] = static_cast<uint8_t>(i == 1);
    return bitmap;
}

} // namespace

TEST(Bitmap, KeepsItsPixelsWhileTheSizeStays)
{
    YBitmap bitmap(4, 3, true);
    bitmap.Fill(YColor(1, 2, 3));
    // Right and bottom are inclusive, so a 4 by 3 image cuts the rectangle to 3 and 2, and an
    // empty one ends at -1.
    bitmap.SetClipRect({-5, 1, 1000, 1000});
    EXPECT_EQ(bitmap.GetClipRect(), (YRect{0, 1, 3, 2}));
    bitmap.SetSize(4, 3);
    EXPECT_TRUE(bitmap.IsSystemBitmap());
    EXPECT_EQ(bitmap.GetRow(2)[3], YColor(1, 2, 3));
    bitmap.SetSize(0, 5);
    EXPECT_TRUE(bitmap.IsEmpty());
    EXPECT_EQ(bitmap.GetClipRect(), (YRect{0, 0, -1, -1}));
}

TEST(Bitmap, RefusesSizesThatOverflow)
{
    YBitmap bitmap;
    EXPECT_EQ(FailureOf([&] { bitmap.SetSize(65536, 65536); }), "0 Out of memory.");
    EXPECT_TRUE(bitmap.IsEmpty());
    // 65536 * 16384 is 2^30 pixels, which an int still holds, but at four bytes each they make
    // 2^32.
    EXPECT_EQ(FailureOf([&] { bitmap.SetSizePalette(65536, 16384, {}); }), "0 Out of memory.");
    YAlphaMask mask;
    EXPECT_EQ(FailureOf([&] { mask.SetSize(1 << 20, 1 << 20); }), "0 Out of memory.");
    mask.SetSize(-1, -1);
    EXPECT_TRUE(mask.IsEmpty());
}

TEST(CachedObjects, StayWithTheirImageUntilItIsDeleted)
{
    // Ten cached holders and the local pointer make a use count of 11. It must survive the resize,
    // must not grow with a copy of the image, and must fall to 1 once the owner is gone.
    const auto check = [](auto image, auto change) {
        const auto object = std::make_shared<int>(5);
        {
            auto owner = image;
            for (int key = 0; key < 10; ++key)
                owner.cachedObjects.Insert(key, std::make_unique<std::shared_ptr<int>>(object));
            change(owner);
            EXPECT_EQ(object.use_count(), 11);
            const auto copy = owner;
            EXPECT_EQ(copy.cachedObjects.template Find<std::shared_ptr<int>>(9), nullptr);
            EXPECT_NE(owner.cachedObjects.template Find<std::shared_ptr<int>>(9), nullptr);
        }
        EXPECT_EQ(object.use_count(), 1);
    };
    check(YBitmap(2, 2), [](YBitmap& bitmap) { bitmap.SetSize(3, 3); });
    check(YAlphaMask(2, 2), [](YAlphaMask& mask) { mask.SetSize(3, 3); });

    YCursor cursor;
    cursor.cachedObjects.Insert(1, std::make_unique<int>(5));
    cursor.Clear();
    EXPECT_EQ(cursor.cachedObjects.Find<int>(1), nullptr) << "made of the old pointer";
}

TEST(Bitmap, ChangesThePaletteInPlaceOfPixels)
{
    YBitmap bitmap = PaletteImage();
    ASSERT_TRUE(bitmap.PreparePixels());
    EXPECT_EQ(bitmap.GetRow(0)[1], YColor(200, 100, 50, 128));
    // Inverting works on the entry, 200 to 55, 100 to 155 and 50 to 205, and keeps alpha and
    // indices. The colours must therefore be prepared anew, in the copy as well.
    bitmap.InvertColors();
    YBitmap copy = bitmap;
    for (YBitmap* image : {&bitmap, &copy}) {
        ASSERT_TRUE(image->PreparePixels());
        EXPECT_EQ(image->GetRow(0)[1], YColor(55, 155, 205, 128));
        EXPECT_EQ(image->GetIndexRow(0)[1], 1);
    }
    bitmap.FlipVertical();
    EXPECT_EQ(bitmap.GetIndexRow(2)[1], 1);
    EXPECT_EQ(bitmap.GetRow(2)[1], YColor(55, 155, 205, 128));

    YAlphaMask mask;
    bitmap.ToAlphaMask(mask);
    EXPECT_EQ(mask.GetRow(2)[1], 128);
    EXPECT_EQ(mask.GetRow(0)[0], 40);
    // The mask's 128 scales the colour's alpha: 127 * 128 / 255 is 63.7, hence 64.
    mask.PaintToBitmap(bitmap, YColor(1, 2, 3, 127));
    EXPECT_EQ(bitmap.GetRow(2)[1], YColor(1, 2, 3, 64));
}

TEST(Bitmap, BlursInPlace)
{
    YBitmap bitmap(4, 3);
    bitmap.Fill(YColor(100, 100, 100));
    bitmap.GetRow(1)[1] = YColor(200, 200, 200);
    bitmap.GetRow(1)[2] = YColor(0, 0, 0);
    bitmap.Blur(0.5);
    // Half the pixel plus an eighth of each of four neighbours: 100 + 300 / 8 = 137. The next
    // pixel already sees that result: (137 + 300) / 8 = 54. The top row stays as it was.
    EXPECT_EQ(bitmap.GetRow(1)[1].green, 137);
    EXPECT_EQ(bitmap.GetRow(1)[2].green, 54);
    EXPECT_EQ(bitmap.GetRow(0)[1].green, 100);
    bitmap.Blur(1e300);
    bitmap.Blur(-1e300);
}

TEST(Bitmap, AdjustsColors)
{
    const auto changed = [](auto change) {
        YBitmap bitmap(1, 1);
        bitmap.Fill(YColor(200, 100, 50, 77));
        change(bitmap);
        return bitmap.GetRow(0)[0];
    };
    const YColor blue(0, 0, 255);
    EXPECT_EQ(changed([&](YBitmap& b) { b.ReplaceHue(blue); }), YColor(49, 50, 199, 77));
    // A clear colour leaves the hue alone, yet the way through hue and back costs each channel one
    // step.
    EXPECT_EQ(changed([&](YBitmap& b) { b.ReplaceHue(blue.WithAlpha(0)); }), YColor(199, 99, 49, 77));
    EXPECT_EQ(changed([&](YBitmap& b) { b.Colorize(blue); }), YColor(0, 1, 199, 77));
    EXPECT_EQ(changed([&](YBitmap& b) { b.AdjustSaturation(0, 0); }), YColor(200, 200, 200, 77));
    EXPECT_EQ(changed([&](YBitmap& b) { b.AdjustSaturation(-2147483647, 1e300); }).alpha, 77);
    // The numbers fit a factor of 510 / 255 = 2 around 127: (100 - 127) * 2 + 127 - 10 = 63, with
    // the other channels cut to 0 and 255.
    EXPECT_EQ(changed([&](YBitmap& b) { b.AdjustContrastBrightness(510, -10); }), YColor(255, 63, 0, 77));

    YBitmap colored;
    colored.SetColoredCopy(PaletteImage(), YColor(1, 2, 3, 127));
    EXPECT_EQ(colored.GetRow(0)[1], YColor(1, 2, 3, 64));
}
