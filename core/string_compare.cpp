/*
 * Compares texts in three ways: by order with accents folded, for exact equality, and by how many
 * words they have in common. Both ordered comparisons run through one loop that differs in the
 * folding of case. The word score first cuts both texts into cleaned words, then looks for an
 * outright match and otherwise rewards words that follow each other in both.
 */
#include "core/char_filter.h"
#include "core/characters.h"
#include "core/containers.h"
#include "core/string.h"

#include <algorithm>
#include <iterator>

namespace {

struct BaseLetterEntry {
    char16_t letter;
    char16_t base;
};

constexpr BaseLetterEntry BaseLetterTable[] = {
#include "core/base_letters.inc"
};

enum class Case { Matters, Ignored };

int CompareFolded(const YString& a, int startA, const YString& b, int startB, int count, Case letterCase)
{
    // The index has 64 bits because a start plus a count of 2147483647 would overflow an int.
    // Behind the end it reads 0, so a text sorts before its own continuation.
    const auto folded = [&](const YString& text, int64_t index) -> int {
        if (index >= text.Length())
            return 0;
        const char16_t ch = BaseLetter(text[static_cast<int>(index)]);
        return letterCase == Case::Ignored ? LowerCase(ch) : ch;
    };
    for (int64_t i = 0; i < count; ++i) {
        const int x = folded(a, startA + i);
        const int y = folded(b, startB + i);
        if (x != y || x == 0)
            return x - y;
    }
    return 0;
}

// Words of letters and digits only. A number belongs to the word before it: "Band 1".
YStringList NormalisedWords(const YString& text)
{
    YStringList pieces;
    text.Split(' ', pieces);
    YStringList words;
    for (YString& word : pieces) {
        word.ApplyFilter(YCharFilter::AlphaStrictFilter);
        if (word.IsEmpty())
            continue;
        // "Band 1 Live" gives "Band 1" and "Live". A number at the very start has no word before
        // it and stands alone.
        if (words.Count() > 0 && word.IsAllDigits())
            words[words.Count() - 1] += " " + word;
        else
            words.Add(word);
    }
    return words;
}

int CommonRun(const YStringList& a, int i, const YStringList& b, int j)
{
    int run = 0;
    while (i + run < a.Count() && j + run < b.Count() && YString::CompareNoCase(a[i + run], b[j + run]) == 0)
        ++run;
    return run;
}

} // namespace

char16_t BaseLetter(char16_t ch)
{
    if (ch < 0xC0)
        return ch;
    // The binary search needs the table in ascending order of letter.
    const auto* found = std::lower_bound(std::begin(BaseLetterTable), std::end(BaseLetterTable), ch,
                                         [](const BaseLetterEntry& entry, char16_t key) { return entry.letter < key; });
    return found != std::end(BaseLetterTable) && found->letter == ch ? found->base : ch;
}

int YString::Compare(const YString& a, int startA, const YString& b, int startB, int count)
{
    return CompareFolded(a, startA, b, startB, count, Case::Matters);
}

int YString::CompareNoCase(const YString& a, int startA, const YString& b, int startB, int count)
{
    return CompareFolded(a, startA, b, startB, count, Case::Ignored);
}

bool YString::operator==(const YString& other) const
{
    if (length_ != other.length_)
        return false;
    for (int i = 0; i < length_; ++i) {
        if ((*this)[i] != other[i])
            return false;
    }
    return true;
}

// True for an empty text too.
bool YString::IsAllDigits() const
{
    for (int i = 0; i < length_; ++i) {
        if (!IsDigit((*this)[i]))
            return false;
    }
    return true;
}

int YString::WordMatchScore(const YString& other) const
{
    constexpr int FullMatch = 2147483647;
    const YStringList a = NormalisedWords(*this);
    const YStringList b = NormalisedWords(other);
    // Case matters in this count, but not in CommonRun.
    const auto common = std::count_if(a.begin(), a.end(), [&](const YString& word) {
        return std::any_of(b.begin(), b.end(), [&](const YString& candidate) { return Compare(word, candidate) == 0; });
    });
    // It is enough that the common words reach the count of either side, so a title within a
    // longer one matches fully.
    if (a.IsEmpty() || common >= a.Count() || common >= b.Count())
        return FullMatch;

    int score = 0;
    for (int i = 0; i < a.Count(); ++i) {
        for (int j = 0; j < b.Count();) {
            const int run = CommonRun(a, i, b, j);
            // Squares favour connected words. Three in a row score 9, then 4 and 1 from the later
            // starts, 14 in all; three scattered ones score 3.
            score += run * run;
            j += std::max(run, 1);
        }
    }
    return score;
}
