// Paints everything that can be drawn onto one sheet, to be looked at: draw_sheet FILE.png
// Beside each group stands the same drawn in four pieces. They must look alike.
#include "core/format.h"
#include "graphics/text_layout.h"
#include "tools/draw_samples.h"

#include <cstdio>
#include <cstring>
#include <functional>

namespace {

const YColor Paper(236, 236, 230);
const YColor Ink(20, 30, 60);
// Partly transparent, so a pixel painted twice by mistake comes out darker and is noticed.
const YColor Accent(220, 80, 30, 200);

// The sheet is filled from top to bottom. Each Group takes the rows it needs and leaves y at the
// next free one.
struct Sheet {
    YBitmap bitmap{1500, 1450, true};
    YFont font;
    // The first free row. The five groups in main take 1258 rows and 26 more each for title and
    // gap, which leaves y at 1398, with room for the last box down to 1438.
    int y = 10;

    Sheet()
    {
        bitmap.Fill(Paper);
        OpenSampleFont(font, 12);
    }

    // Calls draw five times: once for the whole, then once for each piece with the clip set to it.
    // Draw must therefore paint the same each time and not depend on what an earlier call left in
    // the drawer, such as the current position.
    void Group(const char* title, int height, const std::function<void(YDrawer&)>& draw)
    {
        constexpr int Width = 730;
        YDrawerToYBitmap drawer(bitmap);
        drawer.AlignedTextOut(font, {10, y, 700, y + 14}, YString::InitFromCString(title), 0, Ink,
                              YColorOp::Alphablend);
        y += 18;

        // Both bitmaps start from the same paper, so any difference found later comes from the
        // drawing.
        YBitmap whole(Width, height, true);
        YBitmap pieces(Width, height, true);
        whole.Fill(Paper);
        pieces.Fill(Paper);
        YDrawerToYBitmap part(whole);
        // Painted before any clip is set; the same drawer then turns to the other bitmap.
        draw(part);
        part.SetBitmap(&pieces);
        // A third, not a half, so that the cuts run through the shapes at uneven places. The
        // columns are 0 to 243 and 244 to 729; for a height of 125 the rows are 0 to 41 and 42 to
        // 124. The four pieces cover everything and share no pixel.
        const int x = Width / 3;
        const int middle = height / 3;
        for (const YRect& piece :
             {YRect{0, 0, x, middle}, YRect{x + 1, 0, Width - 1, middle}, YRect{0, middle + 1, x, height - 1},
              YRect{x + 1, middle + 1, Width - 1, height - 1}}) {
            // Painting in full under each clip shows whether clipping shifts rounding, patterns or
            // gradients. The result should be what the unclipped call gave.
            part.SetClipRect(piece);
            draw(part);
        }
        // Compares all pixels as one block of four bytes each, which relies on rows without gaps.
        // A difference is reported, but the sheet is still finished and the exit status does not
        // change.
        if (std::memcmp(whole.GetRow(0), pieces.GetRow(0), static_cast<size_t>(Width * height) * 4) != 0)
            std::printf("%s: the pieces differ\n", title);
        // The whole goes to columns 10 to 739 and the pieces to 760 to 1489, inside the sheet's
        // width of 1500.
        drawer.BitBlt({10, y, 9 + Width, y + height - 1}, whole, {0, 0}, 255, YColorOp::Copy);
        drawer.BitBlt({760, y, 759 + Width, y + height - 1}, pieces, {0, 0}, 255, YColorOp::Copy);
        y += height + 8;
    }
};

// Two fans of 24 lines, 15 degrees apart: the left one ends on whole pixels, the right one between
// them.
void DrawLines(YDrawer& drawer)
{
    for (int i = 0; i < 24; ++i) {
        const double angle = i * 3.14159265358979 / 12;
        // At 15 degrees the end is 53.1 across and 14.2 down, rounded to {113, 74}. The right fan
        // keeps the fractions.
        const YPoint end = {60 + static_cast<int>(std::lround(55 * std::cos(angle))),
                            60 + static_cast<int>(std::lround(55 * std::sin(angle)))};
        drawer.MoveTo({60, 60});
        drawer.LineTo(end, Ink, YColorOp::Alphablend);
        drawer.MoveToF({190, 60});
        drawer.LineToF({190 + 55 * std::cos(angle), 60 + 55 * std::sin(angle)}, Ink, YColorOp::Alphablend);
    }
    DrawCurve(drawer, {260, 70}, 440, 60, 300, Accent);
    // The same wave in 25 pieces, 17.6 pixels across each, where the joints between lines can be
    // seen.
    DrawCurve(drawer, {260, 80}, 440, 60, 25, Ink);
    YArray<YPoint> zigzag;
    // Odd points stay at 90 while even ones climb from 115 to 105, so each joint has a slightly
    // different angle.
    for (int i = 0; i < 22; ++i)
        zigzag.Add({260 + 20 * i, i % 2 ? 90 : 115 - i / 2});
    drawer.PolyLine(zigzag, Ink, YColorOp::Alphablend);
}

void DrawShapes(YDrawer& drawer)
{
    int x = 2;
    // Each shape is drawn in 20 sizes along a row. The small sizes are the delicate ones: at size
    // 1 the radii become 0 and the three points of the triangle fall together.
    for (int size = 1; size <= 20; ++size) {
        // Takes x by reference, so it follows along the row. Size 1 gives a rectangle whose left
        // and right are the same pixel.
        const auto at = [&](int y) { return YRect{x, y, x + size - 1, y + size - 1}; };
        const YPoint center = {x + size / 2, 0};
        const auto centerAt = [&](int y) { return YPoint{center.x, y + size / 2}; };
        drawer.Rectangle(at(2), Ink, YColorOp::Alphablend);
        drawer.FillRectangle(at(26), Accent, YColorOp::Alphablend);
        drawer.RoundRectangle(at(50), size / 3, Ink, YColorOp::Alphablend);
        drawer.FillRoundRectangle(at(74), size / 3, Accent, YColorOp::Alphablend);
        drawer.Circle(centerAt(98), size / 2, Ink, YColorOp::Alphablend);
        drawer.FillCircle(centerAt(122), size / 2, Accent, YColorOp::Alphablend);
        YArray<YPoint> triangle;
        for (const YPoint point : {YPoint{x, 146}, YPoint{x + size - 1, 146 + size / 2}, YPoint{x, 146 + size - 1}})
            triangle.Add(point);
        drawer.FillPolygon(triangle, Ink, YColorOp::Alphablend);
        // Odd sizes pass 2 and even sizes pass 1, so both directions appear in turn.
        drawer.FillRectangleGradient(at(170), Ink, Accent, size % 2 + 1, YColorOp::Alphablend);
        // The row ends at 2 + 210 + 80 = 292, left of the larger shapes, which begin at 320.
        x += size + 4;
    }
    for (int radius = 40; radius > 0; radius -= 6)
        drawer.Circle({360, 50}, radius, Ink, YColorOp::Alphablend);
    drawer.FillCircle({450, 50}, 40, Accent, YColorOp::Alphablend);
    drawer.FillRoundRectangle({500, 10, 600, 90}, 20, Accent, YColorOp::Alphablend);
    drawer.RoundRectangle({500, 10, 600, 90}, 20, Ink, YColorOp::Alphablend);
    YArray<YPoint> star;
    // Ten points, 36 degrees apart, alternate between radius 42 and 16. The first lies straight
    // above the centre, at {660, 8}.
    for (int i = 0; i < 10; ++i) {
        const double angle = i * 3.14159265358979 / 5;
        const int radius = i % 2 ? 16 : 42;
        star.Add({660 + static_cast<int>(radius * std::sin(angle)), 50 - static_cast<int>(radius * std::cos(angle))});
    }
    drawer.FillPolygon(star, Ink, YColorOp::Alphablend);
    drawer.FillRectangleGradient({320, 110, 500, 150}, Ink, Accent, YDrawer::Horizontal, YColorOp::Copy);
    drawer.FillRectangleMirroredGradient({510, 110, 700, 150}, Ink, Accent, YDrawer::Horizontal, YColorOp::Copy);
    drawer.FillRectangleMirroredGradient({320, 155, 700, 190}, Ink, Accent, YDrawer::Vertical, YColorOp::Copy);
}

// A bar from black over a colour to white, and an operation drawn across: with a colour, then with a soft picture.
void DrawOperation(YDrawer& drawer, int y, YColorOp op, const YBitmap& picture)
{
    // The ramp of 300 columns is painted twice side by side: the first takes the colours, the
    // second the pictures.
    for (int x = 0; x < 600; ++x) {
        const int step = x % 300;
        // Climbs from 0 to middle in 150 steps and from there towards 255. For middle 40, step 75
        // gives 20, step 150 gives 40 and step 299 gives 253.
        const auto channel = [&](int middle) {
            return static_cast<uint8_t>(step < 150 ? middle * step / 150
                                                   : middle + (255 - middle) * (step - 150) / 150);
        };
        drawer.FillRectangle({130 + x, y, 130 + x, y + 25}, YColor(channel(40), channel(120), channel(200)),
                             YColorOp::Copy);
    }
    // The upper stripe is partly transparent, the lower one is not. The rows left free around them
    // show the bar untouched for comparison.
    drawer.FillRectangle({130, y + 4, 429, y + 12}, YColor(220, 90, 40, 160), op);
    drawer.FillRectangle({130, y + 14, 429, y + 21}, YColor(220, 90, 40), op);
    // Ten copies, the last from 710 to 729, which is the right edge of the group.
    for (int x = 440; x < 720; x += 30)
        drawer.BitBlt({x, y + 3, x + 19, y + 22}, picture, {0, 0}, 255, op);
}

void DrawPictures(YDrawer& drawer, const YBitmap& button, const YBitmap& texture)
{
    // Darkens the left part only, so that the same pictures can be judged on a dark ground and on
    // paper.
    drawer.FillRectangle({0, 0, 349, 229}, YColor(30, 32, 36), YColorOp::Copy);
    for (const int x : {10, 370}) {
        drawer.BitBlt({x, 10, x + 19, 29}, button, {0, 0}, 255, YColorOp::Alphablend);
        drawer.BitBlt({x + 30, 10, x + 49, 29}, button, {0, 0}, 128, YColorOp::Alphablend);
        drawer.StretchBlt({x + 60, 10, x + 119, 69}, button, button.GetBounds(), 255, YColorOp::Alphablend);
        drawer.StretchBlt({x + 130, 10, x + 139, 19}, button, button.GetBounds(), 255, YColorOp::Alphablend);
        // 70 x 60 pixels hold three and a half tiles across and three down, so a cut tile is shown
        // too.
        drawer.PatBlt({x + 150, 10, x + 219, 69}, button, button.GetBounds(), 255, YColorOp::Alphablend);
        DrawNinePieces(drawer, {x + 230, 10, x + 329, 69}, button, 6, YColorOp::Alphablend);
        drawer.StretchBltH({x, 80, x + 99, 139}, button, button.GetBounds(), 255, YColorOp::Alphablend);
        drawer.StretchBltV({x + 110, 80, x + 209, 139}, button, button.GetBounds(), 255, YColorOp::Alphablend);
        drawer.StretchBltProportional({x + 220, 80, x + 329, 139}, texture, texture.GetBounds(), 0, 255,
                                      YColorOp::Alphablend);
        drawer.PatBlt({x, 150, x + 159, 219}, texture, texture.GetBounds(), 255, YColorOp::Alphablend);
        // Laid over the metal just painted, to show the soft corners on an uneven ground.
        DrawNinePieces(drawer, {x + 20, 165, x + 139, 204}, button, 6, YColorOp::Alphablend);
        DrawNinePieces(drawer, {x + 170, 150, x + 329, 219}, button, 6, YColorOp::Overlay);
    }
}

void DrawTexts(YDrawer& drawer)
{
    int y = 0;
    YFont font;
    for (int size = 9; size <= 20; ++size) {
        OpenSampleFont(font, size);
        // The text holds letters outside ASCII, so it is read as UTF-8. The digits and the minus
        // sign show how numbers look in each size.
        drawer.AlignedTextOut(font, {0, y, 400, y + 30},
                              Format(YString::FromUTF8("{0} px: Threshold -12.5 dB, ÄÖÜ ß"), size), 0, Ink,
                              YColorOp::Alphablend);
        y += font.GetLineHeight() + 1;
    }
    OpenSampleFont(font, 12);
    const YString text = "The ceiling keeps every peak of the mix below the chosen level.";
    // Two columns and two rows; box 3 spans {570, 110, 690, 210}.
    for (int i = 0; i < 4; ++i) {
        const YRect box = {420 + i % 2 * 150, i / 2 * 110, 540 + i % 2 * 150, 100 + i / 2 * 110};
        drawer.Rectangle(box, YColor(180, 180, 180), YColorOp::Copy);
        constexpr int blocks[] = {0, YTextLayout::Middle, YTextLayout::Bottom, YTextLayout::Middle};
        // The number of the box itself goes into the layout flags, so the values 0 to 3 are tried
        // together with the vertical placement from the table.
        drawer.AlignedTextOut(font, box, text, i | blocks[i], Ink, YColorOp::Alphablend);
    }
}

} // namespace

int main(int argc, char** argv)
{
    if (argc != 2) {
        std::puts("draw_sheet FILE.png");
        return 1;
    }
    try {
        Sheet sheet;
        const YBitmap button = MakeButton(20);
        const YBitmap texture = MakeTexture(64);
        sheet.Group("Lines, between pixels and points", 125, DrawLines);
        sheet.Group("Shapes from 1 to 20 pixels", 195, DrawShapes);
        // Sixteen rows of 28 pixels, for the operations 1 to 16; number 0 is left out.
        sheet.Group("Colour operations: half, in full, and with a picture", 16 * 28, [&](YDrawer& drawer) {
            for (int i = 0; i < 16; ++i) {
                drawer.AlignedTextOut(sheet.font, {0, i * 28, 199, i * 28 + 25}, ColorOpNames.GetName(i + 1),
                                      YTextLayout::Middle, Ink, YColorOp::Alphablend);
                DrawOperation(drawer, i * 28, static_cast<YColorOp>(i + 1), button);
            }
        });
        sheet.Group("Pictures: plain, half, enlarged, reduced, tiled, in nine pieces", 230,
                    [&](YDrawer& drawer) { DrawPictures(drawer, button, texture); });
        sheet.Group("Texts", 260, DrawTexts);

        // Draws straight onto the finished sheet, below the last group, since a shadow set inside
        // a group would need its own drawer.
        YDrawerToYBitmap shadowed(sheet.bitmap);
        shadowed.SetTextShadow(160);
        // Group writes its titles with this same font, so the size may change only after the last
        // group.
        OpenSampleFont(sheet.font, 18);
        shadowed.FillRectangle({10, sheet.y, 739, sheet.y + 40}, YColor(90, 100, 120), YColorOp::Copy);
        shadowed.AlignedTextOut(sheet.font, {10, sheet.y, 739, sheet.y + 40}, "Text with a shadow", 9,
                                YColor(255, 255, 255), YColorOp::Alphablend);
        sheet.bitmap.SavePNGFile(YString::FromUTF8(argv[1]));
    } catch (const YException& exception) {
        // A font that can't be opened or a file that can't be written, when reported as a
        // YException, ends the program with its message and status 1.
        std::puts(exception.message.ToStdString().c_str());
        return 1;
    }
}
