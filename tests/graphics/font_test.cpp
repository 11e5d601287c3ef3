/*
 * Checks opening, measuring, substituting and laying out fonts against exact pixel numbers. The
 * fixture opens one font and sets its size before each test, and LayOut gathers what YTextLayout
 * yields line by line. The expected numbers hold for this font file at size -12, where "A"
 * advances by 8 and a line is 15 high. Font paths are relative, so the tests must run in the
 * folder that holds "resources". Other tests build font data in memory or in temporary folders, to
 * control exactly what can be found.
 */
#include "graphics/font.h"
#include "graphics/text_layout.h"
#include "tests/support/environment.h"
#include "tests/support/failure.h"
#include "tests/support/temporary_folder.h"

#include <cstring>
#include <filesystem>
#include <fontconfig/fontconfig.h>
#include <fstream>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <thread>
#include <vector>

namespace fs = std::filesystem;

namespace {

const YFontDescriptor Sans = {"resources/fonts/DejaVuSans.ttf", "", false, false};

// One file with all these fonts. Each begins with a list of its tables, whose places count from the file's start.
std::string MakeCollection(const std::vector<std::string>& paths)
{
    // The format stores its numbers with the highest byte first, so each is swapped on a
    // little-endian machine. Swapping twice gives the number back.
    const auto swap = [](size_t number) { return __builtin_bswap32(static_cast<uint32_t>(number)); };
    std::vector<uint32_t> header = {swap(0x74746366), swap(0x10000), swap(paths.size())};
    std::string fonts;
    for (const std::string& path : paths) {
        std::ifstream file(path, std::ios::binary);
        std::string font(std::istreambuf_iterator<char>(file), {});
        // The header has three numbers and one place for each font, so with two fonts the first
        // begins at byte 4 * (3 + 2) = 20. It uses the final count of places because the header is
        // still growing here.
        const size_t place = 4 * (3 + paths.size()) + fonts.size();
        header.push_back(swap(place));
        // Byte 5 is the low byte of the table count, which is enough for fewer than 128 tables.
        for (int table = 0; table < font[5]; ++table) {
            // The list starts after 12 bytes, has 16 bytes for each table and keeps the offset at
            // byte 8 of an entry.
            char* const entry = font.data() + 12 + 16 * table + 8;
            uint32_t offset = 0;
            std::memcpy(&offset, entry, 4);
            // Offsets counted from the start of the single font, and have to move by as much as
            // the font itself does.
            offset = swap(swap(offset) + place);
            std::memcpy(entry, &offset, 4);
        }
        fonts += font;
    }
    return std::string(reinterpret_cast<const char*>(header.data()), 4 * header.size()) + fonts;
}

// Opening comes before SetSize, which fails when no font is open.
class Font : public ::testing::Test {
protected:
    Font()
    {
        font_.OpenFile(Sans);
        font_.SetSize(-12, -12);
    }

    struct Line {
        std::string text;
        int x;
        int width;

        friend bool operator==(const Line&, const Line&) = default;
        friend void PrintTo(const Line& line, std::ostream* out)
        {
            *out << line.text << " at " << line.x << ", " << line.width << " wide";
        }
    };
    // Edges are inclusive, hence the - 1. The default height leaves room for all lines, so that
    // only the width decides where they break.
    std::vector<Line> LayOut(const YString& text, int width, int flags, int height = 999)
    {
        std::vector<Line> lines;
        YTextLayout layout(font_, text, {0, 0, width - 1, height - 1}, flags);
        YTextLayout::Line line;
        while (layout.Next(line))
            lines.push_back({text.Mid(line.first, line.count).ToStdString(), line.x, line.width});
        return lines;
    }

    YFont font_;
};

} // namespace

TEST_F(Font, MeasuresItsLetters)
{
    EXPECT_EQ(font_.GetAscent(), 12);
    EXPECT_EQ(font_.GetDescent(), 3);
    EXPECT_EQ(font_.GetLineHeight(), 15);
    EXPECT_EQ(font_.GetGlyph('A').advanceX, 8);
    EXPECT_EQ(font_.GetGlyph('A').mask.GetWidth(), 9);
    EXPECT_EQ(font_.GetGlyph('A').mask.GetHeight(), 9);
    // Blanks have an advance but no picture, so code that draws a glyph must accept an empty mask.
    for (const char16_t blank : {u' ', u'\t'}) {
        EXPECT_EQ(font_.GetGlyph(blank).advanceX, 4);
        EXPECT_TRUE(font_.GetGlyph(blank).mask.IsEmpty());
    }
    EXPECT_EQ(font_.GetTextWidth("Threshold -12.5 dB"), 115);
    EXPECT_EQ(font_.GetTextWidth("YCrestura"), 58);
    // Spacing is added after each letter, the last one included: 58 + 9 * 1 = 67.
    font_.SetSpacing(1);
    EXPECT_EQ(font_.GetTextWidth("YCrestura"), 67);
}

TEST_F(Font, ImitatesMissingStylesTogether)
{
    font_.SetStyle(true, false);
    EXPECT_EQ(font_.GetGlyph('A').advanceX, 10);
    // Turning on one style doesn't turn off the other: "A" keeps the 10 pixels of bold instead of
    // going back to 8. Only opening a file again resets both.
    font_.SetStyle(false, true);
    EXPECT_EQ(font_.GetGlyph('A').advanceX, 10);
    EXPECT_TRUE(font_.GetDescriptor().bold && font_.GetDescriptor().italic);
    font_.OpenFile(Sans);
    font_.SetSize(-12, -12);
    EXPECT_EQ(font_.GetGlyph('A').advanceX, 8);
}

TEST_F(Font, StaysOpenWhenAnotherFileFails)
{
    // The temporary string lives until the call returns, which is long enough for a load that
    // fails.
    EXPECT_THAT(FailureOf([&] { font_.OpenMemory(std::string(999, 'x').data(), 999); }),
                testing::MatchesRegex("256 Invalid file contents. (Unknown|Invalid) font file format."))
        << "what FreeType calls it depends on its version";
    EXPECT_EQ(FailureOf([&] {
                  font_.OpenFile({"/nowhere", "", false, false});
              }),
              "256 Invalid file contents. Invalid font file format.");
    // Measured without opening or sizing again: a failed load must leave the old font and its size
    // in place.
    EXPECT_EQ(font_.GetTextWidth("YCrestura"), 58);

    {
        std::ifstream file(Sans.path.ToStdString(), std::ios::binary);
        const std::vector<char> bytes(std::istreambuf_iterator<char>(file), {});
        // The bytes are gone after this block, yet the font is sized and measured then, so it
        // can't rely on the caller's memory.
        font_.OpenMemory(bytes.data(), static_cast<int>(bytes.size()));
    }
    font_.SetSize(-12, -12);
    EXPECT_EQ(font_.GetTextWidth("YCrestura"), 58);
    font_.Close();
    // A closed font measures 0 instead of failing, whereas SetSize reports an error.
    EXPECT_EQ(font_.GetTextWidth("YCrestura"), 0);
    EXPECT_EQ(FailureOf([&] { font_.SetSize(9, 0); }), "0 Unable to accept required font size.");
}

TEST_F(Font, ShowsFontsMadeOfDots)
{
    // A font with one letter of 9 by 2 dots. Each row takes two bytes, as 9 bits don't fit into
    // one: A080 sets dots 0, 2 and 8, and 0100 sets dot 7.
    const std::string letter = "STARTFONT 2.1\nFONT dots\nSIZE 3 72 72\nFONTBOUNDINGBOX 9 2 0 0\n"
                               "STARTPROPERTIES 2\nFONT_ASCENT 2\nFONT_DESCENT 0\nENDPROPERTIES\nCHARS 1\n"
                               "STARTCHAR A\nENCODING 65\nSWIDTH 500 0\nDWIDTH 10 0\nBBX 9 2 0 0\n"
                               "BITMAP\nA080\n0100\nENDCHAR\nENDFONT\n";
    font_.OpenMemory(letter.data(), static_cast<int>(letter.size()));
    font_.SetSize(-3, -3);
    const YGlyph& glyph = font_.GetGlyph('A');
    EXPECT_EQ(glyph.advanceX, 10);
    ASSERT_EQ(glyph.mask.GetWidth(), 9);
    // Takes both rows at once, as the 18 bytes lie next to each other. Dots become 0 or 255 with
    // nothing between.
    const std::vector<int> dots(glyph.mask.GetRow(0), glyph.mask.GetRow(0) + 18);
    EXPECT_EQ(dots, (std::vector{255, 0, 255, 0, 0, 0, 0, 0, 255, 0, 0, 0, 0, 0, 0, 0, 255, 0}));
}

TEST_F(Font, TakesMissingLettersFromInstalledFonts)
{
    const TemporaryFolder folder;
    // Bold comes first in the file, so a search that ignores the position of the found font within
    // its file would load bold again and miss the letter.
    folder.Write("both.ttc", MakeCollection({"resources/fonts/DejaVuSans-Bold.ttf", Sans.path.ToStdString()}));
    // Fonts and cache both point to the temporary folder, so the fonts of the machine can't change
    // the result.
    folder.Write("fonts.conf", "<fontconfig><dir>" + folder.path.string() + "</dir><cachedir>" + folder.path.string() +
                                   "</cachedir></fontconfig>");
    const ChangedVariable fonts("FONTCONFIG_FILE", (folder.path / "fonts.conf").string());

    YFont bold;
    bold.OpenFile({"resources/fonts/DejaVuSans-Bold.ttf", "", true, false});
    bold.SetSize(-12, -12);
    // Sans has this character and bold lacks it, so the glyph must have the same size and top as
    // in Sans.
    constexpr char16_t onlyInSans = 0xF000;
    // Neither font has this one. It still gets a visible picture, and one that differs from the
    // letter found in Sans.
    constexpr char16_t nowhere = 0x3042;
    EXPECT_EQ(bold.GetGlyph(onlyInSans).mask.GetWidth(), font_.GetGlyph(onlyInSans).mask.GetWidth());
    EXPECT_EQ(bold.GetGlyph(onlyInSans).top, font_.GetGlyph(onlyInSans).top);
    EXPECT_NE(bold.GetGlyph(nowhere).mask.GetWidth(), bold.GetGlyph(onlyInSans).mask.GetWidth());
    EXPECT_FALSE(bold.GetGlyph(nowhere).mask.IsEmpty());
    // A host that does so would end with an error if we still used it.
    FcInit();
    FcFini();
}

TEST_F(Font, BreaksLinesAtBlanks)
{
    const YString text = "The ceiling keeps every peak of the mix below the chosen level.";
    // The blank at a break belongs to neither line. Half pixels go to the right: (120 - 105) / 2 =
    // 7.5 becomes 8.
    EXPECT_EQ(LayOut(text, 120, YTextLayout::Center), (std::vector<Line>{{"The ceiling keeps", 8, 104},
                                                                         {"every peak of the", 8, 105},
                                                                         {"mix below the", 18, 85},
                                                                         {"chosen level.", 21, 78}}));
    // The second line starts at 15, inside the height of 16, so it is given although most of it is
    // cut off.
    EXPECT_EQ(LayOut(text, 120, 0, 16).size(), 2u);
    // A word without blanks breaks between letters: two of 8 fit into 17, and the right edge
    // leaves 17 - 16 = 1 before them.
    EXPECT_EQ(LayOut("AAAAA", 17, YTextLayout::Right), (std::vector<Line>{{"AA", 1, 16}, {"AA", 1, 16}, {"A", 9, 8}}));
    EXPECT_EQ(LayOut("A\n\nA A", 17, YTextLayout::SingleLine), (std::vector<Line>{{"A", 0, 8}}));
    // Text wider than its rectangle starts at 0 and not at a negative place, which would hide its
    // beginning.
    EXPECT_EQ(LayOut("AAA", 17, YTextLayout::SingleLine | YTextLayout::Center), (std::vector<Line>{{"AAA", 0, 24}}));
    // An empty line in between counts, but a line break at the very end adds none.
    EXPECT_EQ(LayOut("A\n\nA\n", 17, 0), (std::vector<Line>{{"A", 0, 8}, {"", 0, 0}, {"A", 0, 8}}));
    // When not even one letter fits, the layout ends at once; trying the same letter again would
    // never end.
    EXPECT_EQ(LayOut("AA", 7, 0), std::vector<Line>());
}

// A letter counts only if it fits completely: 15 holds one "A", 16 holds two. A line feed ends the
// search, while a carriage return is passed over and counted in the index. A negative width gives
// 0.
TEST_F(Font, FindsTheCharacterAtAWidth)
{
    const struct {
        const char* text;
        int width;
        int index;
    } cases[] = {{"AAA", 15, 1}, {"AAA", 16, 2}, {"AAA", 999, 3}, {"A\rA\nA", 999, 3}, {"A", -1, 0}, {"", 5, 0}};
    for (const auto& [text, width, index] : cases)
        EXPECT_EQ(font_.GetIndexAtWidth(text, width), index) << text << " in " << width;
}

TEST_F(Font, PlacesTheWholeText)
{
    // Gives the top of the first line, or -1 if there is none.
    const auto top = [&](const YString& text, int flags, int height) {
        YTextLayout layout(font_, text, {0, 100, 99, 99 + height}, flags);
        YTextLayout::Line line;
        return layout.Next(line) ? line.y : -1;
    };
    EXPECT_EQ(top("A\nA", 0, 50), 100);
    // Middle wins over Bottom: 100 + (50 - 30) / 2 = 110.
    EXPECT_EQ(top("A\nA", YTextLayout::Middle | YTextLayout::Bottom, 50), 110);
    EXPECT_EQ(top("A\nA", YTextLayout::Bottom, 50), 120);
    // Two lines need 30 but have 20, so the text keeps to the top and loses its end.
    EXPECT_EQ(top("A\nA", YTextLayout::Bottom, 20), 100);
    // The bottom edge is one below the largest int, so adding top and bottom would overflow.
    EXPECT_EQ(top("A\nA", YTextLayout::Middle, 2147483547), 1073741858);
}

TEST_F(Font, JustifiesAllLinesButTheLast)
{
    font_.SetSpacing(6); // a blank is 10 wide, an "l" 9
    YTextLayout layout(font_, "llll ll ll", {0, 0, 54, 99}, YTextLayout::Justify);
    YTextLayout::Line line;
    ASSERT_TRUE(layout.Next(line));
    // Only "llll" fits into 55, as " ll" would need 28 more. Its letters take 36, and four steps
    // with the remainder must make up the other 19 exactly.
    EXPECT_EQ(line.step * 4 + line.remainder, 55 - line.width);
    EXPECT_GT(line.step, 0);
    ASSERT_TRUE(layout.Next(line));
    EXPECT_EQ(line.step + line.remainder, 0);
    EXPECT_EQ(line.count, 5);
}

// FreeType 2.14 calls HarfBuzz, whose way to share data the thread sanitizer doesn't see: it wasn't built with it.
extern "C" [[gnu::visibility("default")]] const char* __tsan_default_suppressions();
// The sanitizer's runtime finds this function by its plain C name.
extern "C" const char* __tsan_default_suppressions()
{
    return "race:libharfbuzz";
}

TEST(FontThreads, OpenAndCloseTheirOwn)
{
    std::ifstream file(Sans.path.ToStdString(), std::ios::binary);
    // Shared by all threads: each font gets the bytes together with a pointer that keeps them
    // alive.
    const auto bytes =
        std::make_shared<const std::string>(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>());
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&] {
            for (int round = 0; round < 200; ++round) {
                YFont font;
                font.OpenFile(Sans);
                font.OpenMemory({reinterpret_cast<const uint8_t*>(bytes->data()), bytes->size()}, bytes);
                font.SetSize(-12, -12);
                EXPECT_EQ(font.GetTextWidth("A"), 8);
            }
        });
    // Joined before the count is read, and before the variables captured by reference go away.
    for (std::thread& thread : threads)
        thread.join();
    // Only this test's pointer is left, so each closed font has given up its share.
    EXPECT_EQ(bytes.use_count(), 1);
}

TEST(FontList, KnowsFamiliesByTheirName)
{
    const fs::path folder = fs::temp_directory_path() / ("fonts" + std::to_string(getpid()));
    fs::create_directories(folder / "below");
    for (const char* name : {"DejaVuSans.ttf", "DejaVuSans-Bold.ttf"})
        fs::copy_file(fs::path("resources/fonts") / name, folder / "below" / name);
    // The link leads back to the top: a search that follows it would find the same fonts again and
    // again.
    fs::create_directory_symlink(folder, folder / "below" / "again");
    std::ofstream(folder / "LICENSE") << "no font";

    const YFontList fonts(YString::FromUTF8(folder.string()));
    // The list must have read what it needs by now, since no file is left for the calls to Find.
    fs::remove_all(folder);
    ASSERT_EQ(fonts.GetFonts().size(), 2u);
    EXPECT_FALSE(fonts.Find("dejavu sans", false, false, false).bold);
    EXPECT_TRUE(fonts.Find("DejaVu Sans", true, false, false).bold);
    // There is no bold italic font. With the last argument true another style is accepted, with
    // false the search fails.
    EXPECT_FALSE(fonts.Find("DejaVu Sans", true, true, true).bold);
    EXPECT_EQ(FailureOf([&] { fonts.Find("DejaVu Sans", true, true, false); }),
              "0 Font DejaVu Sans was not found in the system with correct styles.");
    // Part of a name doesn't match, even when other styles are accepted; only upper and lower case
    // may differ.
    EXPECT_EQ(FailureOf([&] { fonts.Find("DejaVu", false, false, true); }),
              "0 Font DejaVu was not found in the system.");
}
