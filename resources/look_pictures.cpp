/*
 * Draws the pictures of controls, icons and messages by painting shapes over each other into clear
 * bitmaps. Plain controls are put together from boxes, discs and arcs. Signs arrive as text:
 * DrawSign passes them to DrawParts, which splits and scales the commands and has MakePart turn
 * them into shapes. DrawControlPictures collects its results in a map by name, while
 * DrawMessageBitmap returns one picture per call. No picture is kept between calls; colours, scale
 * and signs come in as arguments.
 */
#include "resources/look_pictures.h"

#include "graphics/shape.h"

#include <cmath>
#include <sstream>
#include <stdexcept>

namespace {

// Tinted towards the accent when a style shows it.
constexpr YColor Lit(0xF4, 0xF4, 0xF4);
constexpr YColor Dark(0x18, 0x18, 0x18);
constexpr YColor Edge(0x8A, 0x8A, 0x8A);

YBitmap MakePicture(int width, int height)
{
    YBitmap picture(width, height);
    // Pixels that no shape reaches must stay clear, so the picture is cleared before anything is
    // painted.
    picture.Fill({});
    return picture;
}

// The grey depends on the row alone and moves evenly from top to bottom. With 0x5C, 0x4A, 2 and
// 22, row 12 is halfway and gets 92 - 9 = 83. first and last must differ, as their distance is the
// divisor.
std::function<YColor(int)> MakeGradient(uint8_t top, uint8_t bottom, int first, int last)
{
    return [=](int row) {
        // Rows outside first to last take the grey of the nearer end.
        const double t = std::clamp(double(row - first) / (last - first), 0.0, 1.0);
        const auto grey = static_cast<uint8_t>(std::lround(top + (bottom - top) * t));
        return YColor(grey, grey, grey);
    };
}

// Numbers divided by blanks and commas.
std::vector<double> ReadNumbers(std::string text)
{
    std::replace(text.begin(), text.end(), ',', ' ');
    std::istringstream stream(text);
    std::vector<double> numbers;
    // Reading stops at the first thing that isn't a number; what was read before it is kept.
    for (double number; stream >> number;)
        numbers.push_back(number);
    return numbers;
}

YPath ToPath(const std::vector<double>& numbers)
{
    YPath path;
    // Takes the numbers in pairs of x and y. A last number without a partner is dropped: five
    // numbers give two points.
    for (size_t i = 1; i < numbers.size(); i += 2)
        path.push_back({numbers[i - 1], numbers[i]});
    return path;
}

YBitmap DrawFace()
{
    YBitmap picture = MakePicture(24, 24);
    Paint(picture, MakeRoundedBox(0, 0, 24, 24, 3), {0x16, 0x16, 0x16});
    Paint(picture, MakeRoundedBox(1, 1, 23, 23, 2), {0x78, 0x78, 0x78});
    const YShape inside = MakeRoundedBox(1, 1, 23, 23, 2);
    // The gradient begins at row 2, so row 1 keeps the lighter grey from before as a thin
    // highlight along the upper edge.
    PaintRows(
        picture, [=](double x, double y) { return y >= 2 && inside(x, y); }, MakeGradient(0x5C, 0x4A, 2, 22));
    return picture;
}

YBitmap DrawOn()
{
    YBitmap picture = MakePicture(24, 24);
    Paint(picture, MakeRoundedBox(0, 0, 24, 24, 3), Lit);
    // The inner box ends at 22 instead of 23, which leaves the lit rim two pixels thick at the
    // bottom and one pixel elsewhere.
    Paint(picture, MakeRoundedBox(1, 1, 23, 22, 2), {0x20, 0x20, 0x20});
    return picture;
}

YBitmap DrawDial(YColor marks, int scale)
{
    YBitmap picture = MakePicture(40 * scale, 40 * scale);
    const double middle = 20 * scale;
    const YPointF center = {middle, middle};
    Paint(picture, MakeArc(center, 18 * scale, 135, 405, 1.5 * scale), {0x6E, 0x6E, 0x6E});
    // Rows count downwards, so 135 degrees is at the lower left, 270 at the top and 405 at the
    // lower right: the two ends and the middle of the arc.
    for (const double angle : {135.0, 270.0, 405.0}) {
        // x and y already contain the scale. At scale 2 the middle is 40, and the mark at 270
        // degrees runs from row 40 - 33.6 = 6.4 to row 40 - 37.6 = 2.4.
        const double x = std::cos(angle * 3.14159265 / 180) * scale;
        const double y = std::sin(angle * 3.14159265 / 180) * scale;
        Paint(picture,
              MakeStroke({{middle + 16.8 * x, middle + 16.8 * y}, {middle + 18.8 * x, middle + 18.8 * y}}, 2 * scale),
              marks);
    }
    Paint(picture, MakeDisc(center, 15 * scale), {0x14, 0x14, 0x14});
    PaintRows(picture, MakeDisc(center, 14 * scale), MakeGradient(0x66, 0x44, 6 * scale, 33 * scale));
    return picture;
}

struct Layer {
    YShape shape;
    YColor color;
};

// A square of layers in points, at this scale.
YBitmap DrawLayers(int size, int scale, const std::vector<Layer>& layers)
{
    YBitmap picture = MakePicture(size * scale, size * scale);
    // Shapes are given in points and asked in pixels, so the position is divided by the scale: at
    // scale 2, pixel 9 asks the shape at 4.5. The order of the layers counts, since later ones
    // cover earlier ones.
    for (const auto& [shape, color] : layers)
        Paint(
            picture, [&, scale](double x, double y) { return shape(x / scale, y / scale); }, color);
    return picture;
}

YBitmap DrawDot(int scale)
{
    return DrawLayers(10, scale, {{MakeDisc({5, 5}, 5), {0x1A, 0x1A, 0x1A}}, {MakeDisc({5, 5}, 4), Lit}});
}

// The track of a slider, or the part of it that is filled, with clear room above and below it.
YBitmap DrawTrack(int height, int room, bool isFilled, YColor edge)
{
    YBitmap picture = MakePicture(12, height);
    // The bar takes what the room leaves: a height of 22 with a room of 7 gives rows 7 to 15,
    // which is 8 pixels. A filled track stays in one colour; the other keeps this box as its rim.
    Paint(picture, MakeRoundedBox(0, room, 12, height - room, 3), isFilled ? YColor(0xD8, 0xD8, 0xD8) : edge);
    if (!isFilled)
        Paint(picture, MakeRoundedBox(1, room + 1, 11, height - room - 1, 2), {0x12, 0x12, 0x12});
    return picture;
}

// The mark is 0 for off, 1 for a tick and 2 for the grey state, in the order of the names in
// DrawControlPictures.
YBitmap DrawCheckBox(YColor lit, int mark, int scale)
{
    const YShape box = MakeRoundedBox(1, 1, 15, 15, 3);
    if (mark == 1)
        return DrawLayers(16, scale, {{box, lit}, {MakeStroke({{4.5, 8.2}, {7, 10.8}, {11.5, 5.2}}, 2), Dark}});
    // When the box is off, its inner square is dark on dark and so can't be seen. The grey state
    // shows the same square lit.
    return DrawLayers(16, scale,
                      {{box, mark == 0 ? Edge : lit},
                       {MakeRoundedBox(2, 2, 14, 14, 2), Dark},
                       {MakeRoundedBox(5, 5, 11, 11, 0), mark == 0 ? Dark : lit}});
}

YBitmap DrawRadioButton(bool isOn, int scale)
{
    return DrawLayers(16, scale,
                      {{MakeDisc({8, 8}, 7), isOn ? Lit : Edge},
                       {MakeDisc({8, 8}, 6), Dark},
                       {MakeDisc({8, 8}, 3.6), isOn ? Lit : Dark}});
}

// The bar with a sign of 12 x 12 in the middle of each end, which is 14 long.
YBitmap DrawArrows(int width, int height, const std::string& first, const std::string& second, YColor color)
{
    YBitmap picture = MakePicture(width, height);
    picture.Fill({0x1E, 0x1E, 0x1E});
    const auto draw = [&](const std::string& sign, int left, int top) {
        YBitmap icon = MakePicture(14, 14);
        DrawSign(icon, sign, {.scale = 0.75, .width = 1.8, .color = color, .edge = {}});
        // The sign is mixed into the bar by hand, one pixel further right and down, so it covers
        // pixels 1 to 13 of its square of 14.
        for (int y = 0; y < 13; ++y) {
            for (int x = 0; x < 13; ++x) {
                const YColor pixel = icon.GetRow(y)[x];
                YColor& below = picture.GetRow(std::min(height - 1, top + y + 1))[std::min(width - 1, left + x + 1)];
                const auto mix = [&](int a, int b) {
                    // Weighs sign and ground by the sign's alpha: 200 over 30 with alpha 128 gives
                    // (25600 + 3810) / 255 = 115.
                    return static_cast<uint8_t>((a * pixel.alpha + b * (255 - pixel.alpha)) / 255);
                };
                below = {mix(pixel.red, below.red), mix(pixel.green, below.green), mix(pixel.blue, below.blue)};
            }
        }
    };
    // Signs lie at the two ends of the longer side and are centred across the shorter one. A bar
    // of 43 x 22 has its squares at (0, 4) and (29, 4).
    const YPoint place = width > height ? YPoint{0, (height - 14) / 2} : YPoint{(width - 14) / 2, 0};
    draw(first, place.x, place.y);
    draw(second, width - 14 - place.x, height - 14 - place.y);
    return picture;
}

YPath MakeClosed(YPath path)
{
    // Needs at least one point; MakePart has checked for three before it calls this.
    path.push_back(path[0]);
    return path;
}

// The shape of a command with its numbers in pixels; strokes have this width, and everything grows by the edge.
YShape MakePart(const std::string& command, const std::vector<double>& n, double width, double edge)
{
    // The least count of numbers for each letter, in the order of the letters searched below. Both
    // lists must change together.
    static constexpr size_t Needed[] = {4, 6, 8, 3, 3, 5, 5};
    const size_t kind = std::string_view("LPBCDRA").find(command[0]);
    // The letter is tested first, as an unknown one would index beyond the table.
    if (kind == std::string_view::npos || n.size() < Needed[kind])
        throw std::runtime_error("can't draw \"" + command + '"');
    // The edge is added on both sides: a stroke of 2 with an edge of 1 becomes 4 wide.
    const double stroke = width + 2 * edge;
    switch (command[0]) {
    case 'L':
        return MakeStroke(ToPath(n), stroke);
    case 'P':
        // A polygon can't be made larger by a stroke width, so its edge is a stroke along the
        // closed outline, half of which lies outside. The shapes are held by value because the
        // result outlives this call.
        return [edge, inside = MakePolygon(ToPath(n)), rim = MakeStroke(MakeClosed(ToPath(n)), 2 * edge)](
                   double x, double y) { return inside(x, y) || (edge > 0 && rim(x, y)); };
    case 'B':
        return MakeStroke(MakeCubicCurve({n[0], n[1]}, {n[2], n[3]}, {n[4], n[5]}, {n[6], n[7]}), stroke);
    case 'C':
        return MakeArc({n[0], n[1]}, n[2], 0, 360, stroke);
    case 'D':
        return MakeDisc({n[0], n[1]}, n[2] + edge);
    case 'R':
        // The third and fourth numbers are width and height, while the frame wants its right and
        // bottom sides.
        return MakeRoundedFrame(n[0], n[1], n[0] + n[2], n[1] + n[3], n[4], stroke);
    default:
        return MakeArc({n[0], n[1]}, n[2], n[3], n[4], stroke);
    }
}

void DrawParts(YBitmap& picture, const std::string& sign, const SignStyle& style, double edge, YColor color)
{
    // Each pass starts again from the width of the style, so the edge and the sign itself see the
    // same changes by W.
    double width = style.width;
    std::istringstream commands(sign);
    for (std::string command; std::getline(commands, command, ';');) {
        // A command of blanks alone is erased completely here, and then skipped as empty.
        command.erase(0, command.find_first_not_of(' '));
        if (command.empty())
            continue;
        std::vector<double> numbers = ReadNumbers(command.substr(1));
        if (command[0] == 'W') {
            // W draws nothing; it sets the width of the strokes behind it, in points. Without a
            // number, at() throws.
            width = numbers.at(0);
            continue;
        }
        // Angles have no scale.
        const size_t lengths = command[0] == 'A' ? 3 : numbers.size();
        // An arc with fewer than three numbers must not be read beyond its end; MakePart then
        // rejects it.
        for (size_t i = 0; i < std::min(lengths, numbers.size()); ++i)
            numbers[i] *= style.scale;
        // Widths are scaled here, but the edge is in pixels: a width of 1.8 at scale 0.75 gives
        // strokes of 1.35, plus the edge on either side.
        Paint(picture, MakePart(command, numbers, width * style.scale, edge), color);
    }
}

} // namespace

void DrawSign(YBitmap& picture, const std::string& sign, const SignStyle& style)
{
    // Edges first: the parts of a sign must not cut each other.
    if (style.edge.alpha)
        DrawParts(picture, sign, style, 1, style.edge);
    DrawParts(picture, sign, style, 0, style.color);
}

// The icons must contain left, right, up and down; at() throws when one is missing.
std::map<std::string, YBitmap> DrawControlPictures(const LookColors& colors,
                                                   const std::map<std::string, std::string>& icons)
{
    YBitmap card = MakePicture(164, 40);
    Paint(card, MakeRoundedBox(0, 0, 164, 40, 4), YColor(255, 255, 255, 15));
    std::map<std::string, YBitmap> pictures = {
        {"face", DrawFace()},
        {"on", DrawOn()},
        {"card", card},
        {"clear", MakePicture(1, 1)},
    };
    for (const int scale : {1, 2}) {
        const std::string suffix = scale == 1 ? "" : "@2";
        pictures["dial" + suffix] = DrawDial(colors.shape, scale);
        pictures["dot" + suffix] = DrawDot(scale);
        const char* const marks[] = {"checkoff", "checkon", "checkgrayed"};
        for (int mark = 0; mark < 3; ++mark) {
            // The same box is drawn twice: in the neutral grey, and under a name with "item"
            // before it in the accent itself.
            pictures[marks[mark] + suffix] = DrawCheckBox(Lit, mark, scale);
            pictures["item" + (marks[mark] + suffix)] = DrawCheckBox(colors.accent, mark, scale);
        }
        pictures["radiooff" + suffix] = DrawRadioButton(false, scale);
        pictures["radioon" + suffix] = DrawRadioButton(true, scale);
    }
    // Thicker bars have pictures of their own: stretched, the signs would lose their shape.
    for (const int thickness : {14, 18, 22, 26}) {
        // The thickness of 14 has the bare name, the others carry their number: arrowsh,
        // arrowsh18, arrowsh22, arrowsh26.
        const std::string suffix = thickness == 14 ? "" : std::to_string(thickness);
        pictures["arrowsh" + suffix] = DrawArrows(43, thickness, icons.at("left"), icons.at("right"), colors.text);
        pictures["arrowsv" + suffix] = DrawArrows(thickness, 43, icons.at("up"), icons.at("down"), colors.text);
    }
    // The track of a higher slider is thicker, and has more room.
    const struct {
        const char* name;
        int height;
        int room;
    } tracks[] = {{"low", 13, 2}, {"", 22, 7}, {"31", 31, 10}, {"39", 39, 13}};
    for (const auto& [name, height, room] : tracks) {
        pictures[std::string("track") + name] = DrawTrack(height, room, false, colors.trackEdge);
        pictures[std::string("filledtrack") + name] = DrawTrack(height, room, true, colors.trackEdge);
    }
    return pictures;
}

// The index must be from 0 to 4, as it goes into the table of signs without a check.
YBitmap DrawMessageBitmap(int index, const LookColors& colors, int scale)
{
    // Tick, cross, i, question mark, exclamation mark, in points of 48 x 48.
    static const char* const Signs[] = {
        "L 14,25 21,32 34,17",
        "L 16,16 32,32; L 32,16 16,32",
        "D 24,14.5,2.9; L 24,22 24,34",
        "B 17.5,19 17.5,9.5 30.5,9.5 30.5,18.5; B 30.5,18.5 30.5,24 24,23 24,28.5; D 24,35.2,2.7",
        "L 24,12.5 24,27; D 24,34.5,2.9",
    };
    // The exclamation mark is the last sign, and has its own disc colour and the ink of the theme.
    const bool isAlarm = index == 4;
    YBitmap picture = MakePicture(48 * scale, 48 * scale);
    Paint(picture, MakeDisc({24.0 * scale, 24.0 * scale}, 21 * scale),
          isAlarm ? YColor(0xF0, 0x60, 0x3C) : colors.disc);
    DrawSign(
        picture, Signs[index],
        {.scale = double(scale), .width = 4.6, .color = isAlarm ? colors.ink : YColor(0xF6, 0xF4, 0xEC), .edge = {}});
    return picture;
}
