/*
 * Draws antialiased lines on tiny bitmaps and compares the coverage of each pixel with a picture
 * in text. Drawn runs a lambda on a fresh bitmap under a clip and turns the alphas into rows of
 * numbers, so Copy is used to store coverage directly. The remaining tests read the bitmap
 * themselves, to count visits, follow the pen or see colours.
 */
#include "graphics/kernels/lines.h"
#include "tests/graphics/coverage.h"

#include <gtest/gtest.h>

using ColorOps::Copy;

// Each step along the longer side splits 255 between two neighbours. One step of four down gives
// 64 below and 255 - 64 = 191 above. Swapping the ends must not change the split.
TEST(Lines, ShareTheirCoverageBetweenTwoPixels)
{
    const std::string flat = "255 191 128 64 .\n"
                             ". 64 127 191 255\n";
    EXPECT_EQ(Drawn(5, 2, [](YBitmap& b) { Line<Copy>(b, {0, 0}, {4, 1}, Ink); }), flat);
    EXPECT_EQ(Drawn(5, 2, [](YBitmap& b) { Line<Copy>(b, {4, 1}, {0, 0}, Ink); }), flat);
    EXPECT_EQ(Drawn(3, 5,
                    [](YBitmap& b) {
                        Line<Copy>(b, {2, 0}, {0, 4}, Ink);
                    }),
              ". . 255\n"
              ". 128 127\n"
              ". 255 .\n"
              "128 127 .\n"
              "255 . .\n");
}

TEST(Lines, LookTheSameInAPart)
{
    EXPECT_EQ(Drawn(22, 8, {20, 0, 20, 7},
                    [](YBitmap& b) {
                        // At x = 20 the line is at 20 * 7 / 30 = 4.67, so row 4 gets a third, 85,
                        // and row 5 gets 170. Starting afresh at the clip's edge would give other
                        // values.
                        Line<Copy>(b, {0, 0}, {30, 7}, Ink);
                    }),
              [] {
                  std::string rows;
                  for (int y = 0; y < 8; ++y) {
                      for (int x = 0; x < 20; ++x)
                          rows += ". ";
                      rows += y == 4 ? "85 .\n" : y == 5 ? "170 .\n" : ". .\n";
                  }
                  return rows;
              }());
    EXPECT_EQ(Drawn(7, 4, {5, 0, 5, 3},
                    [](YBitmap& b) {
                        // The line lies on the last row, so the neighbour below, with no coverage,
                        // is outside the bitmap.
                        LineF<Copy>(b, {0, 3}, {20, 3}, Ink);
                    }),
              ". . . . . . .\n"
              ". . . . . . .\n"
              ". . . . . . .\n"
              ". . . . . 255 .\n");
}

TEST(Lines, WrittenAsAlphaHaveNoHoles)
{
    EXPECT_EQ(Drawn(5, 3,
                    [](YBitmap& b) {
                        LineCopyAA(b, {0, 0}, {4, 2}, Ink, 255);
                    }),
              "255 127 . . .\n"
              ". 128 255 127 .\n"
              ". . . 128 255\n");
    EXPECT_EQ(Drawn(6, 2,
                    [](YBitmap& b) {
                        // One row down in five steps moves 255 / 5 = 51 from the upper pixel to
                        // the lower one each time.
                        LineCopyAA(b, {0, 0}, {5, 1}, Ink, 255);
                    }),
              "255 204 153 102 51 .\n"
              ". 51 102 153 204 255\n");
    // Pixels that it doesn't cover at all stay as they are.
    EXPECT_EQ(Drawn(2, 2, [](YBitmap& b) { LineCopyAA(b, {0, 0}, {300, 299}, Ink, 255); }), "255 .\n. 255\n");
}

TEST(Lines, BetweenPixelsAreSampledOncePerPixel)
{
    // AddAndOverflow counts how often a pixel is drawn.
    YBitmap bitmap(5, 3);
    // Three samples at x = 0.5, 1.5 and 2.5 each touch two columns: 0 and 1, 1 and 2, 2 and 3. The
    // inner columns are therefore counted twice.
    LineF<ColorOps::AddAndOverflow>(bitmap, {0.5, 0.5}, {2.5, 0.5}, YColor(1, 0, 0));
    const int expected[] = {1, 2, 2, 1, 0};
    for (int x = 0; x < 5; ++x)
        EXPECT_EQ(bitmap.GetRow(1)[x].red, expected[x]) << x;

    EXPECT_EQ(Drawn(4, 4,
                    [](YBitmap& b) {
                        LineF<Copy>(b, {3, 3}, {3, 0}, Ink);
                    }),
              ". . . 255\n"
              ". . . 255\n"
              ". . . 255\n"
              ". . . 255\n");
    EXPECT_EQ(Drawn(2, 2,
                    [](YBitmap& b) {
                        // Shorter than one step, so there is a single sample. It lies between four
                        // pixels and gives each about a quarter of 255.
                        LineF<Copy>(b, {0.5, 0.5}, {1, 0.5}, Ink);
                    }),
              "64 64\n"
              "63 63\n");
}

TEST(Lines, MoveThePen)
{
    YBitmap bitmap(4, 4);
    YArray<YPoint> points;
    // Without points there is no first one to start from, and the call must do nothing.
    PolyLine<Copy>(bitmap, points, Ink);
    // Repeated points make lines of length 0, which must not lead to a division by it.
    for (const YPoint point : {YPoint{1, 1}, YPoint{1, 1}, YPoint{3, 1}, YPoint{99, 99}, YPoint{99, 99}})
        points.Add(point);
    PolyLine<Copy>(bitmap, points, Ink);
    // The pen goes to the last point even outside the bitmap, so that a following line starts
    // there.
    EXPECT_EQ(bitmap.pen, (YPoint{99, 99}));
    LineToF<Copy>(bitmap, {-5, -5}, Ink);
    EXPECT_EQ(bitmap.precisePen, (YPointF{-5, -5}));
}

TEST(Lines, InTwoColorsChangeFromPixelToPixel)
{
    YBitmap bitmap(3, 2);
    // The first pixel takes the second colour, 255 * 255 >> 8 = 254, and the next takes the first,
    // 255 * 128 >> 8 = 127.
    Line<ColorOps::DotPair>(bitmap, {0, 1}, {2, 1}, {YColor(255, 0, 0, 128), YColor(0, 255, 0)});
    EXPECT_EQ(bitmap.GetRow(1)[0], YColor(0, 254, 0, 0));
    EXPECT_EQ(bitmap.GetRow(1)[1], YColor(127, 0, 0, 0));
}
