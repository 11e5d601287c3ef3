// Draws the pictures that are built into the library, and packs them: make_package FILE writes the package as numbers
// for a C++ array.

#include "graphics/shape.h"
#include "resources/package_writer.h"

#include <cmath>
#include <cstdio>
#include <numbers>
#include <string>

namespace {

constexpr YColor White = {255, 255, 255};
constexpr YColor Dark = {24, 28, 34};

YBitmap MakePicture(int width, int height)
{
    YBitmap picture(width, height);
    picture.Fill({});
    return picture;
}

// Both ends are included when their distance is a multiple of the step: 5 to 27 gives 45 points.
// Halves add up exactly in binary, so the last point isn't lost to rounding.
YPath MakeCurve(double from, double to, const std::function<double(double)>& height)
{
    YPath path;
    for (double x = from; x <= to; x += 0.5)
        path.push_back({x, height(x)});
    return path;
}

// A wave whose crests stay below a ceiling.
YBitmap DrawLogo()
{
    YBitmap picture = MakePicture(32, 32);
    Paint(picture, MakeRoundedBox(0, 0, 32, 32, 6), Dark);
    Paint(picture, MakeStroke({{5, 8}, {27, 8}}, 1.5), {120, 130, 145});
    const auto wave = [](double x) {
        // One and a half periods lie between 5 and 27. The sine alone would go from 7 to 29; cut
        // to 11 and 25, the crests become flat. With a stroke of 3 they reach up to 9.5, just
        // below the line, which ends at 8.75.
        return std::clamp(18 - 11 * std::sin((x - 5) / 22 * 3 * std::numbers::pi), 11.0, 25.0);
    };
    Paint(picture, MakeStroke(MakeCurve(5, 27, wave), 3), {255, 160, 40});
    return picture;
}

// Letters on a grey ground, or on a bright one while they are on.
struct BandButton {
    const char* name;
    // One stroke without lifting the pen, in pixels of a button of 11 x 11.
    YPath sign;
};
const BandButton BandButtons[] = {
    {"Mute", {{3, 8.5}, {3, 3}, {5.5, 6}, {8, 3}, {8, 8.5}}},
    {"Solo", {{7.7, 3}, {4, 2.8}, {3.3, 4.2}, {7.7, 6.6}, {7, 8.2}, {3.3, 8}}},
    {"Bypass",
     {{3.5, 5.5}, {6.5, 5.5}, {7.3, 4.2}, {6.5, 2.8}, {3.5, 2.8}, {3.5, 8.2}, {7, 8.2}, {7.8, 6.8}, {7, 5.5}}},
};

YBitmap DrawBandButton(const BandButton& button, bool isOn)
{
    YBitmap picture = MakePicture(11, 11);
    Paint(picture, MakeRoundedBox(0, 0, 11, 11, 2), YColor(isOn ? 0xFFF4D81D : 0xFF5A5A57));
    Paint(picture, MakeStroke(button.sign, 1.3), YColor(isOn ? 0xFF141412 : 0xFFECEAE0));
    return picture;
}

// The response of each filter, in points of a picture of 26 x 16.
struct FilterSign {
    const char* name;
    // Rows count downwards, so a smaller y is a higher response: the lowpass stays at 4 and falls
    // to 13.
    YPath response;
};
const FilterSign FilterSigns[] = {
    {"bandpass", {{3, 13}, {9, 4}, {17, 4}, {23, 13}}},
    {"highpass", {{3, 13}, {10, 5}, {13, 4}, {23, 4}}},
    {"highshelf", {{3, 11}, {10, 11}, {16, 5}, {23, 5}}},
    {"lowpass", {{3, 4}, {13, 4}, {16, 5}, {23, 13}}},
    {"lowshelf", {{3, 5}, {10, 5}, {16, 11}, {23, 11}}},
    {"highslope", {{3, 8}, {13, 8}, {23, 3}}},
    {"lowslope", {{3, 3}, {13, 8}, {23, 8}}},
    {"notch", {{3, 4}, {11, 4}, {13, 13}, {15, 4}, {23, 4}}},
    {"allpass", {{3, 8}, {23, 8}}},
    {"peak", {{3, 11}, {9, 11}, {13, 3}, {17, 11}, {23, 11}}},
};

YBitmap DrawFilterSign(const FilterSign& sign)
{
    YBitmap picture = MakePicture(26, 16);
    Paint(picture, MakeStroke(sign.response, 2), White);
    return picture;
}

// The strokes of a digit inside 3 x 6 points, as on a pocket calculator.
YPath GetDigit(int digit)
{
    // The digit is the index and must be from 0 to 9. Each digit is a single path, so some go back
    // over a line: the 3 runs to the left along its middle bar and returns.
    static const YPath digits[] = {
        {{0, 0}, {3, 0}, {3, 6}, {0, 6}, {0, 0}},
        {{1, 1}, {2, 0}, {2, 6}},
        {{0, 0}, {3, 0}, {3, 3}, {0, 3}, {0, 6}, {3, 6}},
        {{0, 0}, {3, 0}, {3, 3}, {0, 3}, {3, 3}, {3, 6}, {0, 6}},
        {{0, 0}, {0, 3}, {3, 3}, {3, 0}, {3, 6}},
        {{3, 0}, {0, 0}, {0, 3}, {3, 3}, {3, 6}, {0, 6}},
        {{3, 0}, {0, 0}, {0, 6}, {3, 6}, {3, 3}, {0, 3}},
        {{0, 0}, {3, 0}, {3, 6}},
        {{0, 3}, {0, 0}, {3, 0}, {3, 6}, {0, 6}, {0, 3}, {3, 3}},
        {{3, 3}, {0, 3}, {0, 0}, {3, 0}, {3, 6}, {0, 6}},
    };
    return digits[digit];
}

// A point of the equalizer's curve, with its number; 0 has none.
YBitmap DrawPoint(int number)
{
    YBitmap picture = MakePicture(19, 19);
    YColor color = {90, 150, 220};
    if (number)
        color.SetHSV({static_cast<uint8_t>(number * 25), 150, 220});
    Paint(picture, MakeDisc({9.5, 9.5}, 9), White);
    Paint(picture, MakeDisc({9.5, 9.5}, 7.7), color);
    const std::string text = number ? std::to_string(number) : "";
    // A digit is 3 wide and the next one starts 5 further on, so n digits take 5n - 2. A single
    // digit starts at 9.5 - 1.5 = 8, and "10" at 9.5 - 4 = 5.5.
    double left = 9.5 - (static_cast<double>(text.size()) * 5 - 2) / 2;
    for (const char digit : text) {
        // A copy of the digit's path, so moving its points leaves the table as it is.
        YPath path = GetDigit(digit - '0');
        for (YPointF& place : path)
            place = {place.x + left, place.y + 6.5};
        Paint(picture, MakeStroke(path, 1.2), Dark);
        left += 5;
    }
    return picture;
}

std::string MakePackage()
{
    PackageWriter package("solution", PackageWriter::Form::Plain);
    // The style lies in a file of its own beside the library.
    YXMLItem& style = package.GetIndex().GetOrCreateSubItem("resources").AddSubItem("xresource");
    style.SetAttribute("id", "ystyle");
    style.SetAttribute("filename", "ystyle.yrf");
    package.Add("resource", "logo", DrawLogo(), PackageWriter::Rows::FromBottom);
    for (const BandButton& button : BandButtons) {
        // The state is the last character of the name: MultiBandMute0 is off, MultiBandMute1 is
        // on. These pictures are stored from the bottom row, those of the equalizer from the top.
        for (const bool isOn : {false, true})
            package.Add("resourceMultiBand", YString("MultiBand") + button.name + (isOn ? "1" : "0"),
                        DrawBandButton(button, isOn), PackageWriter::Rows::FromBottom);
    }
    for (const FilterSign& sign : FilterSigns)
        package.Add("resourceEq", YString("Eq") + sign.name, DrawFilterSign(sign), PackageWriter::Rows::FromTop);
    // Number 0 adds nothing to the name, so the names run from Eqeqpoint and Eqeqpoint1 to
    // Eqeqpoint10.
    for (int number = 0; number <= 10; ++number)
        package.Add("resourceEq", "Eqeqpoint" + (number ? YString::FromInteger(number) : YString()), DrawPoint(number),
                    PackageWriter::Rows::FromTop);
    return package.GetBytes();
}

} // namespace

int main(int argumentCount, char** arguments)
{
    // A wrong count of arguments and a file that can't be opened end the same way, before anything
    // is drawn.
    std::FILE* const file = argumentCount == 2 ? std::fopen(arguments[1], "w") : nullptr;
    if (!file)
        return 1;
    int column = 0;
    for (const char byte : MakePackage())
        std::fprintf(file, "%d,%s", static_cast<uint8_t>(byte), ++column % 32 ? "" : "\n");
    // Buffered output may fail as late as the closing, so its result decides what the program
    // returns.
    return std::fclose(file) == 0 ? 0 : 1;
}
