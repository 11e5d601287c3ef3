// How fast the editor is drawn: pixels a second of each operation, next to a plain copy, and the time of a full
// repaint. The argument is the seconds for each line.
#include "graphics/alpha_mask.h"
#include "graphics/text_layout.h"
#include "tools/draw_samples.h"
#include "tools/measure.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace {

constexpr int Width = 820;
constexpr int Height = 560;
// Used until main replaces it with the first argument, before anything is measured.
double secondsPerLine = 0.3;

// Seconds for one plain copy of the whole bitmap. Main sets it once, before the first Report,
// because each line of Report divides by it.
double copySeconds;

template<class Body>
void Report(const char* name, Body&& body)
{
    const double seconds = MeasureSeconds(secondsPerLine, body);
    std::printf("%-38s %8.0f Mpixel/s  1/%.1f of a copy\n", name, Width * Height / seconds / 1e6,
                seconds / copySeconds);
}

// The argument picks the transparency: negative lets alpha run through all 256 values, 0 leaves
// the picture as filled, and 60 clears 60 of every 100 groups of 64 pixels.
YBitmap MakePicture(int clearPart)
{
    YBitmap picture(Width, Height);
    picture.Fill(YColor(200, 100, 50));
    // Walks the picture as one long array that begins at row 0, which relies on the rows lying one
    // after another without gaps.
    for (int i = 0; i < Width * Height; ++i) {
        // The cast keeps the low eight bits, so alpha climbs 0 to 255 and starts again. With 60,
        // pixels 0 to 3839 are cleared, 3840 to 6399 stay, and then the pattern repeats.
        if (clearPart < 0)
            picture.GetRow(0)[i].alpha = static_cast<uint8_t>(i);
        else if (i / 64 % 100 < clearPart)
            picture.GetRow(0)[i].alpha = 0;
    }
    return picture;
}

// Paints from back to front: background, frames, buttons, texts, curves. Each layer blends with
// what lies below it, so another order gives another picture.
void PaintEditor(YDrawer& drawer, const YBitmap& texture, const YBitmap& button, YFont& font)
{
    drawer.PatBlt({0, 0, Width - 1, Height - 1}, texture, texture.GetBounds(), 255, YColorOp::Alphablend);
    // Five columns and four rows. Frame 7 is in column 2, row 1, so x = 328 and y = 140.
    for (int i = 0; i < 20; ++i) {
        const int x = i % 5 * 164;
        const int y = i / 5 * 140;
        drawer.FillRoundRectangle({x + 2, y + 2, x + 160, y + 136}, 6, YColor(20, 24, 30, 120), YColorOp::Alphablend);
        drawer.RoundRectangle({x + 2, y + 2, x + 160, y + 136}, 6, YColor(90, 100, 120), YColorOp::Alphablend);
    }
    // Ten columns and six rows of buttons, each 74 x 27 pixels because right and bottom belong to
    // the rectangle.
    for (int i = 0; i < 60; ++i) {
        const int x = i % 10 * 82 + 4;
        const int y = i / 10 * 92 + 6;
        DrawNinePieces(drawer, {x, y, x + 73, y + 26}, button, 6, YColorOp::Alphablend);
    }
    // Ten columns and fifteen rows; the last row starts at 14 * 37 + 4 = 522 and ends at 548,
    // still inside the height of 560.
    for (int i = 0; i < 150; ++i) {
        const int x = i % 10 * 82 + 4;
        const int y = i / 10 * 37 + 4;
        drawer.AlignedTextOut(font, {x, y, x + 73, y + 26}, "Threshold", YTextLayout::Center | YTextLayout::Middle,
                              YColor(230, 230, 230), YColorOp::Alphablend);
    }
    for (int i = 0; i < 5; ++i)
        DrawCurve(drawer, {10, 100.0 + 90 * i}, 800, 70, 300, YColor(255, 180, 60, 220));
}

} // namespace

int main(int argc, char** argv)
{
    // Text that is no number becomes 0 here.
    if (argc > 1)
        secondsPerLine = std::atof(argv[1]);
    YBitmap window(Width, Height, true);
    YBitmap plain(Width, Height);
    window.Fill(YColor(10, 20, 30));
    plain.Fill(YColor(10, 20, 30));
    YDrawerToYBitmap system(window);
    YDrawerToYBitmap drawer(plain);
    const YRect all = window.GetBounds();
    const YBitmap opaque = MakePicture(0);
    const YBitmap soft = MakePicture(-1);
    const YBitmap mixed = MakePicture(60);
    const YBitmap texture = MakeTexture(64);
    const YBitmap button = MakeButton(20);
    YAlphaMask mask;
    soft.ToAlphaMask(mask);
    YFont font;
    OpenSampleFont(font, 12);

    // The yardstick moves 459200 * 4 = 1836800 bytes and has to come before every Report.
    copySeconds =
        MeasureSeconds(secondsPerLine, [&] { std::memcpy(window.GetRow(0), opaque.GetRow(0), Width * Height * 4); });
    std::printf("%-38s %8.0f Mpixel/s, %.3f ms\n", "memcpy", Width * Height / copySeconds / 1e6, copySeconds * 1e3);

    const YColor color(200, 100, 50, 128);
    // Starts at 1 and so leaves out the entry at 0. The same number picks both the name and the
    // operation.
    for (int i = 1; i < ColorOpNames.Count(); ++i) {
        const auto op = static_cast<YColorOp>(i);
        Report(ColorOpNames.GetNames()[static_cast<size_t>(i)], [&] { drawer.FillRectangle(all, color, op); });
        // Nothing is refilled between runs: each one blends onto the result of the last. The time
        // matters here, not the picture.
        Report("  a picture", [&] { drawer.BitBlt(all, soft, {}, 255, op); });
    }
    Report("gradient, across", [&] { system.FillRectangleGradient(all, color, {}, 1, YColorOp::Alphablend); });
    Report("gradient, down", [&] { system.FillRectangleGradient(all, color, {}, 2, YColorOp::Alphablend); });
    Report("picture, opaque", [&] { system.BitBlt(all, opaque, {}, 255, YColorOp::Alphablend); });
    Report("picture, mostly clear or opaque", [&] { system.BitBlt(all, mixed, {}, 255, YColorOp::Alphablend); });
    Report("picture, soft", [&] { system.BitBlt(all, soft, {}, 255, YColorOp::Alphablend); });
    Report("pattern", [&] { system.PatBlt(all, texture, texture.GetBounds(), 255, YColorOp::Alphablend); });
    Report("stretched picture",
           [&] { system.StretchBlt(all, texture, texture.GetBounds(), 255, YColorOp::Alphablend); });
    // Takes a 100 x 100 corner of the soft picture, enlarged 8.2 times across and 5.6 times down.
    Report("stretched picture, soft", [&] { system.StretchBlt(all, soft, {0, 0, 99, 99}, 255, YColorOp::Alphablend); });
    Report("stretched, repeated down",
           [&] { system.StretchBltH(all, texture, texture.GetBounds(), 255, YColorOp::Alphablend); });
    Report("stretched, repeated across",
           [&] { system.StretchBltV(all, texture, texture.GetBounds(), 255, YColorOp::Alphablend); });
    Report("mask", [&] { system.AlphaMaskBlt(all, mask, {}, color, YColorOp::Alphablend); });
    // The corners lie about 496 pixels from the centre, so a radius of 480 nearly fills the window
    // and still leaves curved ends to clip.
    Report("disc", [&] { system.FillCircle({410, 280}, 480, color, YColorOp::Alphablend); });

    // Paints into plain first and then copies the finished picture to the window. The drawer must
    // be turned to the window before the copy, and it stays there for the parts measured
    // afterwards.
    const auto repaint = [&] {
        system.SetBitmap(&plain);
        PaintEditor(system, texture, button, font);
        system.SetBitmap(&window);
        system.BitBlt(all, plain, {}, 255, YColorOp::Copy);
    };
    // Replaces the contents of the same object, so the address that repaint hands to the drawer
    // stays right.
    plain = YBitmap(Width, Height, true);
    std::printf("full repaint: %.2f ms\n", MeasureSeconds(secondsPerLine, repaint) * 1e3);
    // Times a single layer of PaintEditor in the same sizes and numbers. The pieces are shifted by
    // one pixel each instead of standing in a grid, so they overlap.
    const auto part = [&](const char* name, auto draw) {
        std::printf("  %-20s %.3f ms\n", name, MeasureSeconds(secondsPerLine, draw) * 1e3);
    };
    part("60 buttons", [&] {
        for (int i = 0; i < 60; ++i)
            DrawNinePieces(system, {i, i, i + 73, i + 26}, button, 6, YColorOp::Alphablend);
    });
    part("150 texts", [&] {
        for (int i = 0; i < 150; ++i)
            system.AlignedTextOut(font, {i, i, i + 73, i + 26}, "Threshold", 9, YColor(230, 230, 230),
                                  YColorOp::Alphablend);
    });
    part("20 frames", [&] {
        for (int i = 0; i < 20; ++i) {
            system.FillRoundRectangle({i, i, i + 158, i + 134}, 6, YColor(20, 24, 30, 120), YColorOp::Alphablend);
            system.RoundRectangle({i, i, i + 158, i + 134}, 6, YColor(90, 100, 120), YColorOp::Alphablend);
        }
    });
    // One call for each of 800 columns, one pixel wide and 350 high, so the cost of starting a
    // call weighs more than in the full gradients.
    part("1 filled graph", [&] {
        for (int x = 0; x < 800; ++x)
            system.FillRectangleGradient({x, 0, x, 349}, color, {}, 2, YColorOp::Alphablend);
    });
    part("5 curves", [&] {
        for (int i = 0; i < 5; ++i)
            DrawCurve(system, {10, 100.0 + 90 * i}, 800, 70, 300, YColor(255, 180, 60, 220));
    });
}
