/*
 * Checks the string class from its shared storage up to its conversions. Editing and searching
 * come first, with positions outside the text and strings passed to themselves, then filters,
 * hashing and comparison, and at last bytes and numbers. Hashing, equality and ordering each treat
 * case and accents differently, so the expected values here fix which rule belongs to which
 * operation.
 */
#include "core/buffer.h"
#include "core/char_filter.h"
#include "core/containers.h"
#include "core/string.h"
#include "tests/support/failure.h"
#include "tests/support/foreign_locale.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>

namespace {

YString Owned(const char* text)
{
    return YString::InitFromCString(text);
}

std::string Pieces(const YStringList& list)
{
    return list.Join("|").ToStdString();
}

} // namespace

TEST(String, CopiesShareUntilOneWrites)
{
    YString text = Owned("abc");
    const YString copy = text;
    // Equal addresses show that copying the string did not copy its characters.
    EXPECT_EQ(copy.ToWide(false).Data(), text.ToWide(false).Data());
    // The argument is the string being changed, so its old characters must survive until they are
    // inserted: "a", "abc" and "bc" make "aabcbc".
    text.Insert(1, text);
    EXPECT_EQ(text, "aabcbc");
    EXPECT_EQ(copy, "abc");
    text.Append(text);
    EXPECT_EQ(text, "aabcbcaabcbc");

    text = "literal";
    // A C++ literal must not be modified, so the write has to go to storage that the string owns.
    text.Set(0, 'L');
    EXPECT_EQ(text, "Literal");
}

TEST(String, RefusesMoreThanItCanHold)
{
    YString text = Owned("abc");
    // 2^31 is one more than the largest 32-bit int. The request must fail before it touches the
    // text.
    EXPECT_EQ(FailureOf([&] { text.Reserve(int64_t{1} << 31); }), "0 Out of memory.");
    EXPECT_EQ(text, "abc");
}

TEST(String, CutsAndDeletesWithinItsLength)
{
    const YString text = "abcdef";
    EXPECT_EQ(text.Mid(2, 100), "cdef");
    // A count that is too large is cut to the text, but a negative start or count gives nothing at
    // all rather than a shortened piece.
    EXPECT_EQ(text.Mid(-1, 2), "");
    EXPECT_EQ(text.Mid(1, -1), "");
    YString cut = text;
    cut.Delete(4, 100);
    // Does nothing, for the same reason: "abcd" is left by the line before, and the next one makes
    // it "bcd".
    cut.Delete(-1, 2);
    cut.Delete(0, 1);
    EXPECT_EQ(cut, "bcd");
    // A start beyond the end means the search begins at the end.
    EXPECT_EQ(text.FindLast('c', 100), 2);
    EXPECT_EQ(text.Find('c', 3), -1);
}

TEST(String, FindsAndReplacesWithoutCase)
{
    YString text = "Banana";
    // The inserted "AA" also matches "a" without case, so the search must go on behind it or never
    // finish.
    EXPECT_EQ(text.ReplaceAll("a", "AA"), 3);
    EXPECT_EQ(text, "BAAnAAnAA");
    EXPECT_EQ(text.ReplaceCharacter('A', "-"), 6);
    EXPECT_EQ(text, "B--n--n--");
    // An empty pattern would match everywhere, so it counts as no match.
    EXPECT_EQ(text.ReplaceAll("", "x"), 0);
    EXPECT_EQ(YString("xabcx").FindNoCase("ABC"), 1);
    EXPECT_EQ(YString("ab").FindNoCase("abc"), -1);
}

TEST(String, Splits)
{
    // Split drops an empty first piece where SplitNoCase keeps it: ",a" gives "a" and "|a". Both
    // keep empty pieces in the middle and ignore one separator at the end, so "a,," gives "a" and
    // one empty piece.
    const struct {
        const char* text;
        const char* pieces;
        const char* piecesNoCase;
    } cases[] = {
        {"a,b", "a|b", "a|b"},  {",a", "a", "|a"},   {"a,,b", "a||b", "a||b"},
        {"a,b,", "a|b", "a|b"}, {"a,,", "a|", "a|"}, {",,", "", "|"},
    };
    for (const auto& [text, pieces, piecesNoCase] : cases) {
        YStringList list;
        YString(text).Split(',', list);
        EXPECT_EQ(Pieces(list), pieces) << text;
        list.Clear();
        YString(text).SplitNoCase(",", list);
        EXPECT_EQ(Pieces(list), piecesNoCase) << text;
    }

    YStringList list;
    list.Add(Owned("a,b,c"));
    // The string being split lives in the list that receives the pieces, and adding to the list
    // may move its elements during the split.
    list[0].Split(',', list);
    EXPECT_EQ(Pieces(list), "a,b,c|a|b|c");
}

TEST(String, Trims)
{
    YString text = Owned(" \t12ab3 ");
    // Takes white space as well as digits, so " \t12" goes in one call; the right-hand version
    // likewise removes "3 ".
    text.TrimLeftDigits();
    EXPECT_EQ(text, "ab3 ");
    text.TrimRightDigits();
    EXPECT_EQ(text, "ab");
    text = "\ta\r\nb\x01 ";
    // Tab and line feed stay, while the carriage return and \x01 go.
    text.RemoveControlCharacters();
    EXPECT_EQ(text, "\ta\nb ");
    text.Trim();
    EXPECT_EQ(text, "a\nb");
    text.ControlCharactersToSpaces();
    EXPECT_EQ(text, "a b");
    text = "-1 2a3";
    text.ApplyFilter(YCharFilter::IntegerFilter);
    EXPECT_EQ(text, "-123");
}

TEST(CharFilter, JudgesWholeCharacters)
{
    const std::u16string all = u"AGfgz059 -.,\u0141";
    const struct {
        const YCharFilter& filter;
        const char16_t* accepted;
    } cases[] = {
        {YCharFilter::AllFilter, all.c_str()},      {YCharFilter::LettersFilter, u"AGfgz"},
        {YCharFilter::AlphaFilter, u"AGfgz059 -."}, {YCharFilter::AlphaStrictFilter, u"AGfgz059"},
        {YCharFilter::IntegerFilter, u"059-"},      {YCharFilter::IntegerHexaFilter, u"Af059"},
        {YCharFilter::FloatFilter, u"059-."},
    };
    for (const auto& [filter, accepted] : cases) {
        YString text = YString::InitFromUTF16(all);
        text.ApplyFilter(filter);
        EXPECT_EQ(text, YString::InitFromUTF16(accepted));
    }
}

// Stored parameter identifiers and name tables rely on these numbers.
TEST(String, HashesWithoutCaseButWithAccents)
{
    EXPECT_EQ(YString("ABC").Hash(), 297u);
    EXPECT_EQ(YString("abc").Hash(), 297u);
    EXPECT_EQ(YString::FromUTF8("Ärger").Hash() % 32, 20u);
    EXPECT_EQ(YString("arger").Hash() % 32, 17u);
    // These agree only in length and at the indexes 0 and 4. Not every character of a long string
    // enters the hash, so different names can collide and a table must still compare them.
    EXPECT_EQ(YString("a234b678901234567890").Hash(), YString("axxxbxxxxxxxxxxxxxxx").Hash());
    EXPECT_EQ(YString("").Hash(), 0u);
}

TEST(String, ComparesWithoutAccents)
{
    // Accents are ignored in both orders. With case, "Ärger" comes before "arger" because capitals
    // sort first, and "abc" after "ABCD"; without case the shorter "abc" comes first.
    const struct {
        const char* a;
        const char* b;
        int order;
        int orderNoCase;
    } cases[] = {
        {"Ärger", "arger", -1, 0}, {"Bässe", "Basse", 0, 0}, {"abc", "ABCD", 1, -1}, {"b", "A", 1, 1}, {"", "", 0, 0},
    };
    // Only the sign of a comparison has a meaning, so results are reduced to -1, 0 or 1.
    const auto sign = [](int value) { return (value > 0) - (value < 0); };
    for (const auto& [a, b, order, orderNoCase] : cases) {
        EXPECT_EQ(sign(YString::Compare(YString::FromUTF8(a), YString::FromUTF8(b))), order) << a;
        EXPECT_EQ(sign(YString::CompareNoCase(YString::FromUTF8(a), YString::FromUTF8(b))), orderNoCase) << a;
    }
    // Compares two characters, from index 2 of the first and index 0 of the second: "ab" with
    // "ab".
    EXPECT_EQ(YString::CompareNoCase("xxabX", 2, "abY", 0, 2), 0);
    // Equality is stricter than the two comparisons, which would call these the same.
    EXPECT_FALSE(YString::FromUTF8("é") == "e");
}

TEST(String, ScoresCommonWords)
{
    // Identical strings get the largest int, above what counting words gives. A difference in case
    // alone already drops the score to 5.
    EXPECT_EQ(YString("Band 1 Gain").WordMatchScore("Band 1 Gain"), 2147483647);
    EXPECT_EQ(YString("Band 1 Gain").WordMatchScore("band 1 gain"), 5);
    EXPECT_EQ(YString("Band 2 Gain").WordMatchScore("Band 1 Gain"), 1);
}

TEST(String, ConvertsToBytes)
{
    const YString text = YString::InitFromUTF16(u"\u00E9\u00DF");
    EXPECT_EQ(text.ToNarrow(false).Bytes(), "e\xDF");
    // The flag adds a terminating zero: four bytes of text and one more. The expected view needs
    // its explicit length, as it would otherwise end at that zero.
    EXPECT_EQ(text.ToUTF8(true).Bytes(), std::string_view("\xC3\xA9\xC3\x9F\0", 5));
    EXPECT_EQ(YString("ab").ToWide(true).Bytes(), std::string_view("a\0b\0\0\0", 6));
    // The first character goes into the lowest byte: 0x41 for "A", 0x62 above it for "b".
    EXPECT_EQ(YString("Ab").ToFourCC(), 0x6241u);
}

TEST(NumberText, WritesIntegers)
{
    EXPECT_EQ(YString::FromInteger(0), "0");
    EXPECT_EQ(YString::FromInteger(std::numeric_limits<int64_t>::min()), "-9223372036854775808");
    // The width counts digits without the sign, so -5 gets four digits behind its minus.
    EXPECT_EQ(YString::FromInteger(-5, 10, 4, '0'), "-0005");
    EXPECT_EQ(YString::FromInteger(255, 16, 4, '0'), "00FF");
    // The value has 64 binary digits, and the much larger width adds nothing to them.
    EXPECT_EQ(YString::FromUnsignedInteger(~uint64_t{0}, 2, 1000).Length(), 64);
}

TEST(NumberText, ReadsIntegers)
{
    const struct {
        const char* text;
        int radix;
        int64_t value;
        int consumed;
    } cases[] = {{"42x", 10, 42, 2}, {"-7", 10, -7, 2}, {"-", 10, 0, 1}, {" 5", 10, 0, 0}, {"1aFg", 16, 431, 3}};
    for (const auto& [text, radix, value, expected] : cases) {
        // Starts at -1 so that a call that leaves it alone is noticed. "1aFg" in radix 16 reads
        // 256 + 160 + 15 = 431 from three characters, and a lone "-" counts as read although the
        // value is 0.
        int consumed = -1;
        EXPECT_EQ(YString(text).ToInteger(radix, &consumed), value) << text;
        EXPECT_EQ(consumed, expected) << text;
    }
}

TEST(NumberText, IgnoresTheLocaleOfTheHost)
{
    // Stays in force to the end of the test, so writing and reading must both keep to the decimal
    // point; "3,5" is read as 3.
    const ForeignLocale locale;
    EXPECT_EQ(YString::FromDouble(2.5, 2), "2.50");
    EXPECT_EQ(YString::FromDouble(1234.5678, 0), "1235");
    EXPECT_EQ(YString::FromDouble(0.5, 12), "0.5");
    EXPECT_EQ(YString::FromDouble(1e21, 12), "1e+21");
    // One sign, 309 digits, the point and 9 decimals make 320 characters.
    EXPECT_EQ(YString::FromDouble(-1e308, 9).Length(), 320);
    const struct {
        const char* text;
        double value;
    } cases[] = {
        {" 3.5e2xyz", 350}, {"3,5", 3}, {"-.5", -0.5}, {"+2", 2}, {"0x1F", 0},         {"nan", 0},
        {"inf", 0},         {"", 0},    {"--1", 0},    {"1e", 1}, {"1e999", INFINITY}, {"-1e-999", 0},
    };
    for (const auto& [text, value] : cases)
        EXPECT_EQ(YString(text).ToDouble(), value) << '"' << text << '"';
}
