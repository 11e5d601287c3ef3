// Everything that markup can do, as people see it: text_sheet FILE [SCALE]. Tells how long 200 pages take.

#include "gui/static.h"
#include "gui/style_drawer.h"
#include "richtext/help_page.h"
#include "richtext/stml.h"
#include "tools/measure.h"
#include "tools/sheet.h"

#include <cstdlib>
#include <string>
#include <vector>

namespace {

// One text with its title. Each width gives one more column of the same text, side by side.
struct Sample {
    // Not owned, so it has to point to text that outlives the sample, such as a literal.
    const char* title;
    std::string text;
    std::vector<int> widths;
};

const std::string Sentence = "The ceiling keeps every peak of the mix below the chosen level.";

std::vector<Sample> MakeSamples()
{
    std::vector<Sample> samples = {
        {"fonts: normal b i s l1 l2 l3 l4",
         "Ag <b>Ag</b> <i>Ag</i> <s>Ag</s> <l1>Ag</l1> <l2>Ag</l2> <l3>Ag</l3> <l4>Ag</l4> <l4><normal>Ag",
         {330}},
        {"colours: cd clight cdark cred cgreen cblue, ci, alpha",
         "<cd>text</cd> <clight>light</clight> <cdark>dark</cdark> <cred>red</cred> <cgreen>green</cgreen> "
         "<cblue>blue</cblue> <ci>marked</ci> <cred><ci>marked</ci></cred> <alpha value=128>half</alpha> "
         "<alpha value=64>quarter</alpha>",
         {330}},
        {"icons and pictures in a line",
         "<img icon=ok> Enable <img icon=help> or ask, <img number=0> beside a large picture that is as high as three "
         "lines, and <l2>large</l2> <s>small</s> letters on one baseline.",
         {330}},
        {"pictures in cells: valign, bitmap",
         "<tr border=1><td border=1><img icon=ok><td border=1 valign=bottom><img icon=ok><td border=1 "
         "valign=center><img number=0>"
         "<td border=1><img bitmap=question></tr>",
         {330}},
        {"rows: padding, cellspaces, border, borderalpha, height; cells: autosize, width, valign, padding",
         "<tr padding=3 cellspaces=4 border=1><td border=1 autosize=1>Level<td border=1 width=50>a<td border=1>" +
             Sentence +
             "<td border=1 width=20%>b</tr><tr height=50 border=2 borderalpha=60><td valign=top>top<td "
             "valign=center>centre<td valign=bottom>bottom<td padding=12>padding</tr>",
         {300}},
        {"tables in tables",
         "<tr border=1><td border=1>Outside<tr border=1><td border=1>Left<td border=1>Right<tr border=1><td "
         "border=1>" +
             Sentence + "</tr></tr>behind the inner table<td border=1 valign=center>" + Sentence + "</tr>Behind all",
         {300}},
        {"lists: li size=1 2 3",
         "Before<li size=1>Small bullet</li><li>" + Sentence + " " + Sentence +
             "<li size=3>In a list</li></li><li size=3>Large bullet</li>After",
         {300}},
        {"invert, fill, fillalpha",
         "<center invert=1 singleline=1><l2>Inverted</l2></center><left>between</left><p fillalpha=50>A fourth of the "
         "text's colour</p><p fill=204060>A colour of its own</p><tr><td invert=1>In a <cred>cell</cred> <ci>marked"
         "</ci><td fill=602020ff>beside</tr>",
         {300}},
        {"hline: size, color, alpha, hspace, vspace",
         "Above<hline>one<hline size=3 color=red>three<hline size=5 color=green alpha=100 hspace=40 vspace=6>below",
         {300}},
        {"rectangle, indicator: width, height, color, bordercolor, value, min, max, middle",
         "<rectangle width=60 height=16 align=center color=406080 bordercolor=ffffff><indicator width=100% height=14 "
         "color=30a050 bordercolor=c0c0c0 min=0 max=10 value=7><indicator width=100% height=14 color=a03030 "
         "bordercolor=c0c0c0 min=-10 max=10 middle=0 value=-6><indicator width=50% height=14 bordercolor=c0c0c0 min=1 "
         "max=1>",
         {300}},
        {"damaged: 2 < 3", "<b>It is 2 < 3", {300}},
    };
    // The word is the title as well as the tag. Three narrow widths break the lines at different
    // places, which is where alignments differ.
    for (const char* const alignment : {"left", "center", "right", "justify"})
        samples.push_back(
            {alignment, "<" + std::string(alignment) + ">" + Sentence + " Nothing else does.", {80, 120, 200}});

    // Stands in for the description of a parameter, with the attributes and items from which
    // MakeHelpPage builds a page.
    YXMLItem record;
    record.SetAttribute("info", "<name>Ceiling</name> defines gain applied on the output after the saturation, hence "
                                "this is the maximal level the output can reach.<p><range>Range: -24.00 dB to 0.00 dB, "
                                "default 0.00 dB</range>");
    record.SetAttribute("control", "Knob is an alternative to trackers, which simulates physical knobs.");
    for (const char* const line : {"<control>Click/drag using left mouse button</control> to change the value.",
                                   "<control>Right mouse button</control> selects default value.",
                                   "<control>Home key</control> configures minimal possible value, conversely "
                                   "<control>end key</control> setups a maximal one."})
        record.AddSubItem("controlitem").SetText(line);
    // Two samples and not one with two widths: side by side they would need 400 + 14 + 700, more
    // than the 750 of a column on the paper.
    for (const int width : {400, 700})
        samples.push_back({"a help page", MakeHelpPage(record, "").ToStdString(), {width}});
    return samples;
}

// The white edge shows whether a side of the picture is cut off or covered.
YBitmap MakePicture()
{
    YBitmap picture(48, 42);
    picture.Fill({60, 110, 160, 255});
    YDrawerToYBitmap(picture).Rectangle(picture.GetBounds(), {255, 255, 255, 255}, YColorOp::Copy);
    return picture;
}

// Paints samples below each other, then in a second column.
class Paper {
public:
    // The paper has a fixed size, two columns of 750 by 1250 before scaling. It does not grow with
    // the samples.
    explicit Paper(const YControl& control)
        : picture_(MakePicture()), columnWidth_(control.GetStyle().ScaleX(750)),
          bitmap_(2 * columnWidth_, control.GetStyle().ScaleY(1250)), drawer_(control, control.GetStyle(), &bitmap_)
    {
        bitmap_.Fill(control.GetColor(YStdColor::Dark));
    }

    // Measures all columns first, as the tallest one decides whether the sample still fits. Then
    // it paints the title and the columns and moves the place down.
    void Add(const Sample& sample)
    {
        std::vector<YContentData> columns(sample.widths.size());
        int height = 0;
        for (size_t i = 0; i < columns.size(); ++i) {
            const YBitmap* const pictures[] = {&picture_};
            columns[i].borders = YPoint();
            // The array has one picture, which the samples ask for with number=0.
            columns[i].SetSTMLText(YString::FromUTF8(sample.text), pictures);
            height = std::max(height, columns[i].MeasureHeightForWidth(drawer_, drawer_.ScaleX(sample.widths[i])));
        }
        const int titleHeight = drawer_.GetFont(YStdFont::Small).GetLineHeight() + 4;
        // A sample is not split: when its title and text would pass the lower edge, it starts at
        // the top of the next column. There is room for two columns, so samples that need a third
        // would fall outside the bitmap.
        if (place_.y + titleHeight + height > bitmap_.GetHeight())
            place_ = {place_.x + columnWidth_, Gap};
        PaintTitle(sample.title);
        YPoint corner = {place_.x, place_.y + titleHeight};
        // PaintFramed returns the width it has used. At scale 1, widths of 80, 120 and 200 start
        // 0, 94 and 228 to the right of the place.
        for (size_t i = 0; i < columns.size(); ++i)
            corner.x += PaintFramed(columns[i], corner, drawer_.ScaleX(sample.widths[i])) + Gap;
        place_.y += titleHeight + height + Gap;
    }

    void Save(const char* path)
    {
        // Blending may leave other alphas, which would show as holes in the saved picture.
        bitmap_.SetAlpha(255);
        bitmap_.SavePNGFile(YString::FromUTF8(path));
    }

private:
    static constexpr int Gap = 14;

    void PaintTitle(const char* text)
    {
        YContentData title;
        title.borders = YPoint();
        title.font = YStdFont::Small;
        title.textColor = YStdColor::Blue;
        title.SetText(text);
        title.Paint(drawer_, {place_.x, place_.y, place_.x + columnWidth_, place_.y + 20});
    }

    // With a thin frame around the size that was measured.
    int PaintFramed(const YContentData& content, YPoint corner, int width)
    {
        // The same width as in Add has to be measured here, or the frame would not match the
        // height reserved for the sample.
        const int height = content.MeasureHeightForWidth(drawer_, width);
        const YRect rect = {corner.x, corner.y, corner.x + width - 1, corner.y + height - 1};
        // One pixel outside the measured rectangle, so that the frame does not cover the text, and
        // text that leaves its size crosses the frame.
        drawer_.Rectangle({rect.left - 1, rect.top - 1, rect.right + 1, rect.bottom + 1}, {128, 128, 128, 90},
                          YColorOp::Alphablend);
        content.Paint(drawer_, rect);
        return width;
    }

    // The order of the members matters, as they are initialized in it: the bitmap needs the column
    // width, and the drawer points to the bitmap.
    const YBitmap picture_;
    const int columnWidth_;
    YBitmap bitmap_;
    YDrawerUsingStyle drawer_;
    YPoint place_ = {Gap, Gap};
};

// Half of them in paragraphs as long as a page, half in short ones.
YString MakePages(int characters)
{
    std::string text;
    while (text.size() < static_cast<size_t>(characters)) {
        // The limit is looked up again for each sentence. A long paragraph has 45 of them, about
        // 4000 characters, but the one that passes the middle of the text stops early, as the
        // limit falls to 4.
        for (int i = 0; i < (text.size() < static_cast<size_t>(characters) / 2 ? 45 : 4); ++i)
            text += Sentence + " <b>Nothing</b> else does. ";
        text += "<p>";
    }
    return YString::FromUTF8(text);
}

// Times reading, opening and scrolling of a long text in a window of 600 by 500. The three share
// one content, and their order matters.
void MeasurePages(const YControl& control)
{
    constexpr YSize Window = {600, 500};
    const YString text = MakePages(600'000);
    const auto tell = [](const char* what, const auto& work) {
        std::printf("%-12s %6.2f ms\n", what, 1000 * MeasureSeconds(0.5, work));
    };
    YBitmap picture(Window.width, Window.height);
    YDrawerUsingStyle drawer(control, control.GetStyle(), &picture);
    YContentData content;
    int height = 0;
    tell("read", [&] { content.SetSTMLText(text); });
    // Reads the text again in each run, so that measuring starts from new content and not from
    // what was measured before. The height is kept for the scrolls below; without this step it
    // would be 0.
    tell("open", [&] {
        content.SetSTMLText(text);
        content.MeasureWidthForHeight(drawer, 20'000);
        height = content.MeasureHeightForWidth(drawer, Window.width);
    });
    tell("100 scrolls", [&] { // through all of it
        // Each step moves the whole text up by a hundredth: with a height of 100000, top runs from
        // 0 to 99000. The rectangle covers all of the text, while the bitmap shows 500 pixels of
        // it.
        for (int step = 0; step < 100; ++step) {
            const int top = height / 100 * step;
            content.Paint(drawer, {0, -top, Window.width - 1, height - 1 - top});
        }
    });
}

} // namespace

int main(int count, char** arguments)
{
    if (count < 2) {
        std::fputs("text_sheet FILE [SCALE]\n", stderr);
        return 2;
    }
    const Sheet sheet(count > 2 ? std::atof(arguments[2]) : 1);
    AddRichText();
    YWindow window(nullptr, "sheet", "Texts");
    // Shows the window once before Paper asks it for its style and colours.
    Sheet::Take(window);
    Paper paper(window);
    for (const Sample& sample : MakeSamples())
        paper.Add(sample);
    paper.Save(arguments[1]);
    MeasurePages(window);
}
