/*
 * Lays out STML documents, measures them and paints them on a PageDrawer, which counts letters and
 * pictures. Page joins a document with the content and drawer that its calls need; RandomDocument
 * writes nested texts and keeps count of what they must show. The main rule under test is that
 * painting takes the height that measuring announced and loses nothing on the way. Other tests
 * compare with plain labels, feed extreme texts, and use documents as the content of controls.
 */
#include "graphics/text_layout.h"
#include "gui/content.h"
#include "richtext/html.h"
#include "richtext/stml.h"
#include "tests/richtext/page_drawer.h"

#include <gtest/gtest.h>
#include <random>

namespace {

const char* const Sentence = "The ceiling keeps every peak of the mix below the chosen level.";

// A document that is measured and painted in the font of the product.
struct Page {
    explicit Page(const std::string& text) { document.SetText(YString::FromUTF8(text)); }

    YSize GetSize() { return document.Measure(content, drawer); }
    int GetMinimalWidth() { return document.MeasureMinimalWidth(content, drawer); }
    YSize MeasureAt(int width)
    {
        YSize used;
        // The call returns the height and fills in the width that the lines took, which can be
        // less than what was offered: 101 of 120 for Sentence.
        used.height = document.MeasureHeightForWidth(content, drawer, width, used.width);
        return used;
    }
    int MeasureWidthFor(int height) { return document.MeasureWidthForHeight(content, drawer, height); }
    // Answers the height that it took.
    int Paint(int width, int height)
    {
        // All pages share the drawer, so the counts of the previous painting have to go first.
        drawer.letters = drawer.pictures = 0;
        drawer.lowestPicture = -1;
        // The right and bottom edges belong to the rectangle, hence the - 1.
        document.Paint(content, drawer, {0, 0, width - 1, height - 1});
        return document.GetContent().GetHeight();
    }

    inline static PageDrawer drawer; // opening its fonts takes longer than all else
    YContentData content;
    YSTML document;
};

// Counts bytes above the space, which equals the letters drawn as long as the text is ASCII.
int CountLetters(const std::string& text)
{
    return static_cast<int>(std::count_if(text.begin(), text.end(), [](char c) { return c > 32; }));
}

// Nested tables, lists, pictures and fonts. It knows how many letters and pictures must show.
class RandomDocument {
public:
    // The same seed writes the same text. The blocks are added in the constructor's body because
    // random_ is declared last and is not ready before.
    explicit RandomDocument(unsigned seed) : random_(seed) { AddBlocks(0); }

    std::string text;
    int letters = 0;
    int pictures = 0;

private:
    // Answers 0 to count - 1; count must not be 0.
    int Pick(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }

    void AddBlocks(int depth)
    {
        for (int i = Pick(3) + 1; i > 0; --i) {
            // Kinds 6 to 8, which are items and rows, nest further blocks. At depth 3 the choice
            // is limited to 0 to 5, which ends the recursion. The lines and rectangles of kind 5
            // count neither as letters nor as pictures.
            const int kind = Pick(depth < 3 ? 9 : 6);
            if (kind < 5)
                AddParagraph();
            else if (kind == 5)
                text += Pick(2) ? "<hline size=3>" : "<rectangle height=" + std::to_string(Pick(40)) + ">";
            else if (kind == 6)
                AddItem(depth);
            else
                AddRow(depth);
        }
    }

    void AddParagraph()
    {
        constexpr const char* Starts[] = {"<p>", "<left>", "<center>", "<right>", "<justify>", "<p singleline=1>"};
        constexpr const char* Fonts[] = {"b", "i", "s", "l1", "l2", "l3", "l4", "normal", "cred", "ci"};
        text += Starts[Pick(std::size(Starts))];
        for (int i = Pick(12); i > 0; --i) {
            if (Pick(8) == 0) {
                text += Pick(2) ? "<img icon=ok>" : "<img bitmap=question>";
                ++pictures;
                continue;
            }
            const std::string word(static_cast<size_t>(1 + Pick(12)), static_cast<char>('a' + Pick(26)));
            const std::string font = Fonts[Pick(std::size(Fonts))];
            // About two words of three are plain, the others stand in a font tag that is closed at
            // once. Tags show nothing themselves, so the word alone is counted.
            text += Pick(3) ? word + ' ' : '<' + font + '>' + word + "</" + font + "> ";
            letters += CountLetters(word);
        }
        text += "</p>";
    }

    void AddItem(int depth)
    {
        text += "<li>";
        ++pictures; // the bullet
        AddBlocks(depth + 1);
        text += "</li>";
    }

    void AddRow(int depth)
    {
        text += "<tr padding=" + std::to_string(Pick(4)) + " border=" + std::to_string(Pick(2)) +
                " cellspaces=" + std::to_string(Pick(5)) +
                (Pick(3) ? ">" : " height=" + std::to_string(Pick(90)) + '>');
        // One to three cells without end tags: the next cell or the end of the row has to close
        // them.
        for (int i = Pick(3) + 1; i > 0; --i) {
            constexpr const char* Widths[] = {"", " autosize=1", " width=30", " width=20%"};
            text += "<td padding=" + std::to_string(Pick(4)) + Widths[Pick(std::size(Widths))] +
                    (Pick(2) ? " valign=center>" : ">");
            AddBlocks(depth + 1);
        }
        text += "</tr>";
    }

    std::minstd_rand random_;
};

} // namespace

TEST(STML, BreaksAndMeasuresLines)
{
    Page page(Sentence);
    // A line is 14 high. The sentence fills one line of 366, five lines (70) at 80, four (56) at
    // 120 and two (28) at 200.
    EXPECT_EQ(page.GetSize(), YSize(366, 14));
    EXPECT_EQ(page.GetMinimalWidth(), 40);
    EXPECT_EQ(page.MeasureAt(80), YSize(80, 70));
    EXPECT_EQ(page.MeasureAt(120), YSize(101, 56));
    EXPECT_EQ(page.MeasureAt(200), YSize(181, 28));
    EXPECT_EQ(page.MeasureWidthFor(28), 181);
    // Four lines fit into 98 as well, less than the 101 that they take when 120 is offered.
    EXPECT_EQ(page.MeasureWidthFor(56), 98);
    // A word wider than the page is broken, so these two words need three lines.
    EXPECT_EQ(Page("Donaudampfschifffahrt x").MeasureAt(60).height, 3 * 14);
}

TEST(STML, SharesTheWidthOfARow)
{
    // The third cell names no width and lives on what the others leave. A height of 38 is less
    // than three lines of 14, so its sentence must fit into two.
    Page page("<tr padding=3 cellspaces=4><td autosize=1>Level<td width=50>a<td>The ceiling keeps every peak of the "
              "mix.<td width=20%>b</tr>");
    EXPECT_EQ(page.MeasureAt(300).height, 38);
}

// Plain texts stand where a label would put them.
TEST(STML, BreaksPlainTextAsLabelsDo)
{
    PageDrawer drawer;
    YFont& font = drawer.GetFont(YStdFont::Normal);
    for (const char* const text : {Sentence, "a bb ccc d", "Donaudampfschifffahrtsgesellschaft x", "x"}) {
        Page page("<left>" + std::string(text));
        for (int width = 12; width < 400; ++width) {
            // The right edge counts, so the label is as wide as the page. Equal heights and equal
            // widest lines at each width show that both break alike.
            YTextLayout lines(font, text, {0, 0, width - 1, 999}, 0);
            EXPECT_EQ(page.MeasureAt(width), YSize(lines.GetWidestLine(), static_cast<int>(lines.GetHeight())))
                << text << " at " << width;
        }
    }
}

TEST(STML, PaintsWhatWasMeasured)
{
    // Ends at the first seed that fails, and the trace then shows its text.
    for (unsigned seed = 1; seed <= 3000 && !HasFailure(); ++seed) {
        const RandomDocument random(seed);
        SCOPED_TRACE(random.text);
        Page page(random.text);
        const YSize natural = page.GetSize();
        const int least = page.GetMinimalWidth();
        EXPECT_EQ(page.MeasureAt(natural.width).height, natural.height);
        // A document can be 0 wide while its minimal width is 1, hence the max.
        EXPECT_LE(least, std::max(natural.width, 1));
        for (const int width : {natural.width, least, least + 30, least + 200, 500}) {
            // Below the minimal width the contents need not fit, so nothing is expected there.
            if (width < least)
                continue;
            const int height = page.MeasureAt(width).height;
            EXPECT_EQ(page.Paint(width, height), height) << width;
            EXPECT_EQ(page.drawer.letters, random.letters) << width;
            EXPECT_EQ(page.drawer.pictures, random.pictures) << width;
            // Without letters, ink still holds the place of an earlier painting and says nothing
            // about this one.
            if (page.drawer.letters) {
                EXPECT_GE(page.drawer.ink.top, 0) << width;
                // The bottom is the last row that was used: with a height of 14 it may be 13 at
                // most.
                EXPECT_LT(page.drawer.ink.bottom, height) << width;
            }
            EXPECT_LT(page.drawer.lowestPicture, height) << width;
        }
    }
}

std::string Repeat(const std::string& text, int count)
{
    std::string repeated;
    for (int i = 0; i < count; ++i)
        repeated += text;
    return repeated;
}

// None may crash, and none take longer than its length explains: some would never end.
TEST(STML, SurvivesHostileTexts)
{
    // Each set stands for the previous one twice, so t19 amounts to 2 to the power of 19, or
    // 524288, bold tags. The text uses it 100 times, which would be more than 52 million tags if
    // they were all written out.
    std::string tagSets = "<tagset name=t0><b></tagset>";
    for (int i = 1; i < 20; ++i)
        tagSets += "<tagset name=t" + std::to_string(i) + "><t" + std::to_string(i - 1) + "><t" +
                   std::to_string(i - 1) + "></tagset>";
    // Close to the largest 32-bit int, 2147483647, so the sum of two such sizes no longer fits.
    const std::string huge = "2000000000";
    // Among them are deep nesting, masses of end tags without a start, sets that contain
    // themselves, a single word of 200000 letters, huge and negative sizes, ranges of nan and
    // 1e999, and texts cut off within a tag.
    const std::string texts[] = {
        Repeat("<tr><td>", 80'000) + "word" + Repeat("</tr>", 80'000),
        Repeat("<tr><td autosize=1>", 50) + "word",
        Repeat("<li>", 100'000) + "word" + Repeat("</li>", 200'000),
        Repeat("<tr>" + Repeat("<td>", 300) + "</tr>", 100),
        Repeat("</li></tr></td></b></cred></alpha></ci></p>", 10'000) + "word",
        tagSets + Repeat("<t19>word</t19>", 100),
        "<tagset name=a><b><a></tagset><tagset name=b><a></tagset><a>word</a>",
        std::string(200'000, 'm'),
        Repeat("<img icon=ok>", 20'000),
        Repeat("<b>a<i>", 50'000),
        "<tr border=" + huge + " padding=" + huge + " cellspaces=" + huge + " height=" + huge + "><td border=" + huge +
            " padding=" + huge + " width=" + huge + "%><td width=" + huge + "><td width=90%><td>word</tr>",
        "<hline size=" + huge + " hspace=" + huge + " vspace=" + huge + "><rectangle width=" + huge +
            " height=" + huge + "><rectangle width=-5 height=-5>",
        "<indicator width=100% height=20 min=1 max=1 value=7><indicator width=100% height=20 min=nan max=1e999 "
        "value=-1e999 middle=1e999><indicator width=100% height=20 min=5 max=1 value=3>",
        "<td>word</td><img number=99999999><img id=><tagset>",
        "<",
        "<b",
        "</",
        "<b x=\"",
        "<!--",
        "&",
        "\xF0\x9F\x8E\xB5",
    };
    for (const std::string& text : texts) {
        // The texts can be very long, so the trace shows just their beginning.
        SCOPED_TRACE(text.substr(0, 60));
        // The result is not looked at; the conversion just has to come to an end.
        ConvertSTMLToHTML(YString::FromUTF8(text));
        Page page(text);
        const YSize natural = page.GetSize();
        EXPECT_GE(natural.width, 0);
        EXPECT_GE(natural.height, 0);
        page.MeasureWidthFor(40);
        // Widths that leave no room must also give a height of 0 or more, and painting into such a
        // rectangle must work.
        for (const int width : {-5, 0, 1, 10, 300}) {
            const int height = page.MeasureAt(width).height;
            EXPECT_GE(height, 0);
            page.Paint(width, height);
        }
    }
}

TEST(STML, ShowsWhatIsNoMarkupAsItIsWritten)
{
    // Each character but the spaces has to be drawn, tags included: 12 for the last text, where
    // the bare < at the end makes all of it literal.
    for (const std::string text : {"2 < 3", "Mix <2", "<b>bold</b> <"}) {
        Page page(text);
        page.Paint(300, 14);
        EXPECT_EQ(page.drawer.letters, CountLetters(text)) << text;
    }
    // A stray end tag, by contrast, leaves the text markup and is not shown itself.
    Page page("a</li>b");
    page.Paint(300, 28);
    EXPECT_EQ(page.drawer.letters, 2);
}

TEST(STML, CopiesItsPictures)
{
    YBitmap picture(30, 20);
    Page page("");
    // The picture is handed over by its address and declared before the page, so it outlives the
    // page. The text set next refers to it by its number, 0.
    page.document.images.Insert(0, &picture);
    page.document.SetText("<img number=0>");
    const std::unique_ptr<YCustomContent> copy = page.document.Clone();
    // The size is that of the picture, so the copy has to find it as well.
    EXPECT_EQ(copy->Measure(page.content, page.drawer), YSize(30, 20));
}

// Buttons and entries of menus: contents have borders, and are as large as they say.
TEST(STML, FitsIntoItsContent)
{
    AddRichText();
    for (unsigned seed = 1; seed <= 1000 && !HasFailure(); ++seed) {
        const RandomDocument random(seed);
        SCOPED_TRACE(random.text);
        PageDrawer& drawer = Page::drawer;
        YContentData content;
        content.SetSTMLText(YString::FromUTF8(random.text));
        const YSize size = content.Measure(drawer);
        // Pictures are not compared here, so the letters alone start anew, and ink with them.
        drawer.letters = 0;
        content.Paint(drawer, {0, 0, size.width - 1, size.height - 1});
        EXPECT_EQ(drawer.letters, random.letters);
        if (drawer.letters) {
            EXPECT_GE(drawer.ink.top, 0);
            EXPECT_LT(drawer.ink.bottom, size.height);
        }
        // A width chosen for twice the height must not need more than that when it is measured
        // again: with a height of 28, at most 56.
        const int narrow = content.MeasureWidthForHeight(drawer, size.height * 2);
        EXPECT_LE(content.MeasureHeightForWidth(drawer, narrow), size.height * 2);
    }
}
