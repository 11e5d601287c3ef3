/*
 * Checks the scanner that cuts a text into pieces along a pattern, and the chained reads that turn
 * those pieces into integers.
 */
#include "core/scan.h"
#include "tests/support/failure.h"

#include <gtest/gtest.h>

TEST(TextScan, CutsOutThePieces)
{
    const struct {
        const char* pattern;
        const char* text;
        std::vector<const char*> pieces;
    } cases[] = {
        {"{0;.2} dB", "12.50 dB", {"12.50"}},
        {"{0},{1}", "3,4", {"3", "4"}},
        {"{0:02}:{1:02}:{2:02}.{3}", "12:30:45", {"12", "30", "45"}},
        {"1 : {0.2}", "1:2", {}},
        {"1 : {0.2}", "1  :  2", {"2"}},
        {"{0}", "", {}},
        {"{{{0}}}", "{a}", {"a"}},
        {"{40}, {0}", "a, 5", {"5"}},
    };
    for (const auto& [pattern, text, pieces] : cases) {
        const YTextScanPtr scan(pattern, text);
        // A count below the number of placeholders is no error: "12:30:45" lacks the last ".{3}"
        // and still yields three pieces. An assertion, because the loop below indexes the expected
        // pieces by this count.
        ASSERT_EQ(scan.Count(), static_cast<int>(pieces.size())) << pattern << " in " << text;
        for (int i = 0; i < scan.Count(); ++i)
            EXPECT_EQ(scan.GetPiece(i), pieces[static_cast<size_t>(i)]);
    }
    EXPECT_EQ(FailureOf([] { YTextScanPtr("{0", "5"); }), "0 Formatting string ends in an argument specification.");
}

TEST(TextScan, StopsReadingAtAPieceWithoutANumber)
{
    int first = 7;
    int second = 7;
    // The piece "x" sets the first number to 0 and ends the chain, so the second keeps its 7
    // although "5" would be readable.
    YTextScanPtr("{0} {1}", "x 5").ReadInteger(first).ReadInteger(second);
    EXPECT_EQ(first, 0);
    EXPECT_EQ(second, 7);
    YTextScanPtr("{0x}", "ff").ReadInteger(first).ReadInteger(second);
    EXPECT_EQ(first, 255);
    EXPECT_EQ(second, 7);
}
