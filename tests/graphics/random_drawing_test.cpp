/*
 * Makes random drawing calls twice, once under a whole clip and once under four clips that divide
 * it, and demands equal pixels. The fixture supplies a picture, a mask and a font, and AnyCall
 * packs one call with fixed arguments so that it can be repeated. Arguments include extreme
 * numbers, so the test also finds overflows and endless loops. The fixed seed makes a failing
 * round come back with the same standard library.
 */
#include "graphics/alpha_mask.h"
#include "graphics/bitmap.h"
#include "graphics/bitmap_drawer.h"
#include "graphics/font.h"

#include <ctime>
#include <functional>
#include <gtest/gtest.h>
#include <random>

namespace {

constexpr int Width = 61;
constexpr int Height = 47;

class RandomDrawing : public ::testing::Test {
protected:
    // The generator is declared before the other members, so it is ready when the body fills them.
    RandomDrawing() : source_(23, 17, true), mask_(30, 30)
    {
        font_.OpenFile({"resources/fonts/DejaVuSans.ttf", "", false, false});
        font_.SetSize(-12, -12);
        FillAtRandom(source_);
        for (int i = 0; i < 900; ++i)
            mask_.GetRow(0)[i] = static_cast<uint8_t>(Random(0, 255));
    }

    int Random(int low, int high) { return std::uniform_int_distribution(low, high)(random_); }
    // Mostly around the picture, now and then anywhere.
    int Coordinate()
    {
        // Of 20 numbers one picks an extreme int and three go as far as 100000. The other sixteen
        // stay between -20 and 80, near the 61 by 47 pixels, where most edges can be tested.
        const int kind = Random(0, 19);
        if (kind == 0)
            return std::array{
                INT32_MIN, INT32_MIN + 1, -1 << 30, 1 << 30, INT32_MAX - 1, INT32_MAX}[static_cast<size_t>(
                Random(0, 5))];
        return kind < 4 ? Random(-100000, 100000) : Random(-20, 80);
    }
    double Fraction()
    {
        const int kind = Random(0, 19);
        // Infinities and NaN can't be converted to int, so the drawing code has to sort them out
        // first.
        if (kind == 0)
            return std::array<double, 6>{
                1e300, -1e300, 1e-300, INFINITY, -INFINITY, NAN}[static_cast<size_t>(Random(0, 5))];
        // Steps of 1/256 are exact in a double, even beside the largest int.
        return Coordinate() + Random(0, 255) / 256.0;
    }
    // Braces evaluate from left to right, so x is drawn before y with each compiler.
    YPoint Point() { return {Coordinate(), Coordinate()}; }
    YRect Rect()
    {
        const YPoint a = Point();
        const YPoint b = Point();
        // One rectangle in ten keeps its corners unsorted, so its right edge may lie left of its
        // left one.
        if (Random(0, 9) == 0)
            return {a.x, a.y, b.x, b.y};
        return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
    }
    YColor Color() { return YColor(static_cast<uint32_t>(random_())); }
    void FillAtRandom(YBitmap& bitmap)
    {
        // Alpha 0, 255 and 100 stand for the cases that blending may treat apart: nothing, all and
        // something between.
        for (int i = 0; i < bitmap.GetWidth() * bitmap.GetHeight(); ++i)
            bitmap.GetRow(0)[i] = Color().WithAlpha(std::array<uint8_t, 3>{0, 255, 100}[Random(0, 2)]);
    }

    // A call that draws the same however often it is made.
    std::function<void(YDrawer&)> AnyCall(int& kind)
    {
        const YRect rect = Rect();
        // Half the time the whole source of 23 by 17 pixels, otherwise any part, even one outside
        // it.
        const YRect part = Random(0, 1) ? Rect() : YRect{0, 0, 22, 16};
        const YPoint a = Point();
        const YPoint b = Point();
        const YPoint origin = Random(0, 9) ? YPoint{Random(-9, 25), Random(-9, 25)} : Point();
        const YPointF from = {Fraction(), Fraction()};
        const YPointF to = {Fraction(), Fraction()};
        const YColor color = Color();
        const YColor other = Color();
        const auto op = static_cast<YColorOp>(Random(1, 16));
        // Serves as opacity or as radius, depending on the call, so it also goes below 0 and
        // beyond usual values.
        const int size = Random(0, 9) ? Random(-2, 60) : Coordinate();
        const int flags = Random(0, 63);
        YArray<YPoint> points;
        // May add no point at all, which the calls with point lists must accept.
        for (int i = Random(0, 7); i > 0; --i)
            points.Add(Point());

        // The line calls move the pen first: it stays where the last call left it, and a second
        // run would otherwise start elsewhere.
        const std::function<void(YDrawer&)> calls[] = {
            [=, this](YDrawer& d) { d.PatBlt(rect, source_, part, size, op); },
            [=, this](YDrawer& d) { d.BitBlt(rect, source_, origin, size, op); },
            [=, this](YDrawer& d) { d.AlphaMaskBlt(rect, mask_, origin, color, op); },
            [=, this](YDrawer& d) { d.StretchBlt(rect, source_, part, size, op); },
            [=, this](YDrawer& d) { d.StretchBltH(rect, source_, part, size, op); },
            [=, this](YDrawer& d) { d.StretchBltV(rect, source_, part, size, op); },
            [=, this](YDrawer& d) { d.StretchBltProportional(rect, source_, part, flags, size, op); },
            [=, this](YDrawer& d) {
                d.AlignedTextOut(font_, rect, "The ceiling keeps\nevery peak.", flags, color, op);
            },
            [=](YDrawer& d) { d.MoveTo(a), d.LineTo(b, color, op); },
            [=](YDrawer& d) { d.MoveToF(from), d.LineToF(to, color, op); },
            [=](YDrawer& d) { d.Rectangle(rect, color, op); },
            [=](YDrawer& d) { d.FillRectangle(rect, color, op); },
            [=](YDrawer& d) { d.FillRectangleGradient(rect, color, other, flags & 3, op); },
            [=](YDrawer& d) { d.FillRectangleMirroredGradient(rect, color, other, flags & 3, op); },
            [=](YDrawer& d) { d.RoundRectangle(rect, size, color, op); },
            [=](YDrawer& d) { d.FillRoundRectangle(rect, size, color, op); },
            [=](YDrawer& d) { d.Circle(a, size, color, op); },
            [=](YDrawer& d) { d.FillCircle(a, size, color, op); },
            [=](YDrawer& d) { d.PolyLine(points, color, op); },
            [=](YDrawer& d) { d.FillPolygon(points, color, op); },
        };
        // The number goes back to the caller for its messages, as a function object can't tell
        // which call it holds. The range follows the length of the list.
        kind = Random(0, static_cast<int>(std::size(calls)) - 1);
        return calls[kind];
    }

    std::mt19937 random_{20};
    YBitmap source_;
    YAlphaMask mask_;
    YFont font_;
};

} // namespace

// The editor repaints only what changed: a part must look as it does in the whole, or each repaint leaves a seam.
TEST_F(RandomDrawing, IsTheSameInPieces)
{
    for (int i = 0; i < 20000; ++i) {
        YBitmap ground(Width, Height, Random(0, 1) == 1);
        FillAtRandom(ground);
        const bool isSystemBitmap = ground.IsSystemBitmap();
        YBitmap whole(Width, Height, isSystemBitmap);
        YBitmap pieces(Width, Height, isSystemBitmap);
        // Both start from the same pixels, since blending depends on what lies below.
        std::copy_n(ground.GetRow(0), Width * Height, whole.GetRow(0));
        std::copy_n(ground.GetRow(0), Width * Height, pieces.GetRow(0));

        int kind = 0;
        const auto draw = AnyCall(kind);
        const YRect clip = {Random(0, 5), Random(0, 5), Random(30, Width - 1), Random(30, Height - 1)};
        // The cut may fall on the right or lower edge. Then x + 1 is beyond clip.right and that
        // piece is empty, which must draw nothing.
        const int x = Random(clip.left, clip.right);
        const int y = Random(clip.top, clip.bottom);
        YDrawerToYBitmap drawer(whole);
        drawer.SetClipRect(clip);
        const std::clock_t start = std::clock();
        draw(drawer);
        // Processor time, so a busy machine doesn't matter. A loop over all of an extreme
        // rectangle instead of its visible part would take far longer.
        EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC / 2) << "call " << kind;

        drawer.SetBitmap(&pieces);
        // The pieces cover the clip without overlapping, as a pixel blended twice would differ. A
        // clip {2, 3, 40, 35} cut at 10, 20 gives {2, 3, 10, 20}, {11, 3, 40, 20}, {2, 21, 10, 35}
        // and {11, 21, 40, 35}.
        for (const YRect& piece :
             {YRect{clip.left, clip.top, x, y}, YRect{x + 1, clip.top, clip.right, y},
              YRect{clip.left, y + 1, x, clip.bottom}, YRect{x + 1, y + 1, clip.right, clip.bottom}}) {
            drawer.SetClipRect(piece);
            draw(drawer);
        }
        for (int py = 0; py < Height; ++py) {
            for (int px = 0; px < Width; ++px) {
                ASSERT_EQ(whole.GetRow(py)[px], pieces.GetRow(py)[px])
                    << "call " << kind << " of round " << i << ", pixel " << px << ", " << py;
                // Equal pictures could both have painted beyond the clip, so the pixels there are
                // compared with the ground too.
                if (!clip.Contains(px, py)) {
                    ASSERT_EQ(whole.GetRow(py)[px], ground.GetRow(py)[px]) << "outside, call " << kind;
                }
            }
        }
    }
}
