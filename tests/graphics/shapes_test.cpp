/*
 * Checks the kernels for circles, rectangles and polygons pixel by pixel. Smooth shapes are drawn
 * with Copy and compared with a text of alpha values, one line for a row, where a dot and a 0 are
 * different things. Where double drawing matters, the shapes are drawn with AddAndOverflow and a
 * red of 1 instead, so that a pixel's red counts how often it was touched.
 */
#include "graphics/kernels/circles.h"
#include "graphics/kernels/polygons.h"
#include "tests/graphics/coverage.h"

#include <gtest/gtest.h>

using ColorOps::Copy;

TEST(Circles, AreOutlinedSmoothly)
{
    // The numbers follow from the height of the circle at each step from its axis. Two steps aside
    // it is sqrt(9 - 4) = 2.236, so the outer pixel gets 0.236 * 255 = 60 and the one inside it
    // the remaining 195. One step aside, 2.828 gives 211 and 44.
    EXPECT_EQ(Drawn(7, 7,
                    [](YBitmap& b) {
                        DrawCircle<Copy>(b, {3, 3}, 3, Ink);
                    }),
              ". 60 211 255 211 60 .\n"
              "60 195 44 . 44 195 60\n"
              "211 44 . . . 44 211\n"
              "255 . . . . . 255\n"
              "211 44 . . . 44 211\n"
              "60 195 44 . 44 195 60\n"
              ". 60 211 255 211 60 .\n");
    // Here the last step meets its own mirror image.
    EXPECT_EQ(Drawn(3, 3,
                    [](YBitmap& b) {
                        DrawCircle<Copy>(b, {1, 1}, 1, Ink);
                    }),
              "0 255 0\n"
              "255 . 255\n"
              "0 255 0\n");
    // A radius of 0 is still one pixel, a negative one is nothing.
    EXPECT_EQ(Drawn(3, 1, [](YBitmap& b) { DrawCircle<Copy>(b, {1, 0}, 0, Ink); }), ". 255 .\n");
    EXPECT_EQ(Drawn(3, 1, [](YBitmap& b) { DrawCircle<Copy>(b, {1, 0}, -1, Ink); }), ". . .\n");
}

TEST(Circles, AreFilledSmoothly)
{
    // A filled circle fades with the distance from its centre. The pixel 2 across and 3 up is
    // 3.606 away, which leaves 1 - 0.606 of it, or 100. The one 1 across and 3 up is 3.162 away
    // and gets 213.
    EXPECT_EQ(Drawn(7, 7,
                    [](YBitmap& b) {
                        FillCircle<Copy>(b, {3, 3}, 3, Ink);
                    }),
              ". 100 213 255 213 100 .\n"
              "100 255 255 255 255 255 100\n"
              "213 255 255 255 255 255 213\n"
              "255 255 255 255 255 255 255\n"
              "213 255 255 255 255 255 213\n"
              "100 255 255 255 255 255 100\n"
              ". 100 213 255 213 100 .\n");
    // The same row, also when it is the first one to be seen.
    EXPECT_EQ(Drawn(17, 1,
                    [](YBitmap& b) {
                        FillCircle<Copy>(b, {8, 7}, 8, Ink);
                    }),
              ". . . 101 255 255 255 255 255 255 255 255 255 101 . . .\n");
}

TEST(Circles, RoundInSinglePrecision)
{
    YBitmap bitmap(200, 200);
    DrawCircle<Copy>(bitmap, {100, 100}, 85, Ink);
    // The exact height here is sqrt(85 * 85 - 2 * 2) = 84.976467, whose fraction times 255 is
    // 248.9992 and would be cut to 248. The nearest float is slightly larger and gives 249.0001. A
    // change to double precision would show here.
    EXPECT_EQ(bitmap.GetRow(100 + 85)[100 + 2].alpha, 249);
    // The same for the distance: sqrt(97 * 97 + 15 * 15) leaves 215.9998 exactly, but 216.0006
    // with the root rounded to a float.
    FillCircle<Copy>(bitmap, {100, 100}, 98, Ink);
    EXPECT_EQ(bitmap.GetRow(100 + 15)[100 + 97].alpha, 216);
}

TEST(RoundRectangles, HaveSmoothCorners)
{
    EXPECT_EQ(Drawn(9, 7,
                    [](YBitmap& b) {
                        RoundRectangle<Copy>(b, {0, 0, 8, 6}, 2, Ink);
                    }),
              ". 186 255 255 255 255 255 186 .\n"
              "186 69 . . . . . 69 186\n"
              "255 . . . . . . . 255\n"
              "255 . . . . . . . 255\n"
              "255 . . . . . . . 255\n"
              "186 69 . . . . . 69 186\n"
              ". 186 255 255 255 255 255 186 .\n");
    // A radius of 10 doesn't fit into 5 pixels and acts as 2, half the distance between the edges.
    // The corner is then 2.828 from the centre of its arc, which leaves 0.172 * 255 = 43.
    EXPECT_EQ(Drawn(5, 5,
                    [](YBitmap& b) {
                        FillRoundRectangle<Copy>(b, {0, 0, 4, 4}, 10, Ink);
                    }),
              "43 194 255 194 43\n"
              "194 255 255 255 194\n"
              "255 255 255 255 255\n"
              "194 255 255 255 194\n"
              "43 194 255 194 43\n");
    EXPECT_EQ(Drawn(13, 1,
                    [](YBitmap& b) {
                        FillRoundRectangle<Copy>(b, {0, 0, 12, 12}, 4, Ink);
                    }),
              ". . 134 223 255 255 255 255 255 223 134 . .\n");
}

TEST(RoundRectangles, DrawEachPixelOnce)
{
    // One that is drawn twice would have 2.
    for (int radius = -1; radius < 9; ++radius) {
        // The right edge is the size itself while the left one is 1, so size 0 is an empty
        // rectangle and size 1 a single column. The bottom runs from 1 to 7, and the larger radii
        // exceed what fits.
        for (int size = 0; size < 12; ++size) {
            for (const bool filled : {false, true}) {
                YBitmap bitmap(14, 14);
                const auto draw =
                    filled ? FillRoundRectangle<ColorOps::AddAndOverflow> : RoundRectangle<ColorOps::AddAndOverflow>;
                draw(bitmap, {1, 1, size, (size + 3) / 2}, radius, YColor(1, 0, 0));
                // Reads the whole bitmap through its first row, which needs the rows to follow
                // each other without gaps.
                for (int i = 0; i < 14 * 14; ++i)
                    ASSERT_LE(bitmap.GetRow(0)[i].red, 1) << "radius " << radius << ", size " << size;
            }
        }
    }
}

TEST(Rectangles, HaveFourEdges)
{
    EXPECT_EQ(Drawn(4, 4,
                    [](YBitmap& b) {
                        Rectangle<Copy>(b, {0, 0, 3, 2}, Ink);
                    }),
              "255 255 255 255\n"
              "255 . . 255\n"
              "255 255 255 255\n"
              ". . . .\n");
    // A right edge in front of the left one draws nothing.
    EXPECT_EQ(Drawn(2, 2, [](YBitmap& b) { Rectangle<Copy>(b, {1, 0, 0, 1}, Ink); }), ". .\n. .\n");
}

TEST(Polygons, CoverTheirEdges)
{
    struct Row {
        int y;
        std::vector<std::pair<int, int>> spans;
    };
    // Spans include both ends, and only the rows listed are compared. The second polygon is
    // concave: in row 2 its edges cross at 3 and 4 and its far corner is at 13, hence two spans.
    // Two corners make a line with one pixel in a row, unless it is level, which draws nothing,
    // just as no corners do.
    const struct {
        std::vector<YPoint> points;
        std::vector<Row> rows;
    } cases[] = {
        {{{0, 0}, {10, 5}, {0, 10}}, {{5, {{0, 10}}}, {0, {{0, 0}}}}},
        {{{13, 2}, {3, 7}, {3, 1}, {6, 4}},
         {{1, {{3, 3}}},
          {2, {{3, 4}, {13, 13}}},
          {3, {{3, 5}, {10, 11}}},
          {4, {{3, 9}}},
          {5, {{3, 7}}},
          {6, {{3, 5}}},
          {7, {{3, 3}}}}},
        {{{14, 18}, {18, 18}, {18, 14}},
         {{14, {{18, 18}}}, {15, {{17, 18}}}, {16, {{16, 18}}}, {17, {{15, 18}}}, {18, {{14, 18}}}}},
        {{{2, 2}, {5, 6}}, {{2, {{2, 2}}}, {3, {{2, 2}}}, {4, {{3, 3}}}, {5, {{4, 4}}}, {6, {{5, 5}}}}},
        {{{2, 2}, {9, 2}}, {{2, {}}}},
        {{}, {{0, {}}}},
    };
    for (const auto& [corners, rows] : cases) {
        YArray<YPoint> points;
        for (const YPoint corner : corners)
            points.Add(corner);
        YBitmap bitmap(20, 20);
        FillPolygon<ColorOps::AddAndOverflow>(bitmap, points, YColor(1, 0, 0));
        for (const Row& row : rows) {
            std::string expected(20, '.');
            for (const auto& [left, right] : row.spans)
                std::fill(expected.begin() + left, expected.begin() + right + 1, '1');
            // The red value becomes a digit, so a pixel that was covered twice shows as 2 and
            // fails the comparison.
            std::string drawn;
            for (int x = 0; x < 20; ++x)
                drawn += bitmap.GetRow(row.y)[x].red == 0 ? '.' : static_cast<char>('0' + bitmap.GetRow(row.y)[x].red);
            EXPECT_EQ(drawn, expected) << "row " << row.y << " of a polygon with " << corners.size() << " corners";
        }
    }
}
