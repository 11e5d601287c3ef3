/*
 * Checks the tables that translate between names and numbers. The first test takes the lists
 * through a round trip, the second pins single places and values, and the third fixes what unknown
 * names lead to. Together they catch an entry that was inserted, moved or renamed.
 */
#include "tests/support/failure.h"
#include "values/audio_names.h"
#include "values/gui_names.h"
#include "values/locale_names.h"

#include <gtest/gtest.h>

TEST(Names, StandForTheirPlaces)
{
    const YNameList* lists[] = {
        &StdIconNames,        &MessageTypeNames,         &StdCursorNames,      &FontStyleNames,
        &StdColorNames,       &HorizontalAlignmentNames, &ControlTypeNames,    &CaptionTypeNames,
        &ModalValueNames,     &CheckBoxStateNames,       &ColorOpNames,        &BitmapFillNames,
        &AlignmentNames,      &StyleMetricNames,         &RangeModeNames,      &NoteControllerModeNames,
        &CrossoverSlopeNames, &AttackReleaseModeNames,   &ChannelModeNames,    &EnvelopePointTypeNames,
        &LowPassTypeNames,    &HighPassTypeNames,        &ThreadPriorityNames, &LanguageNames,
        &CountryNames,        &SignalShapeNames,         &StepShapeNames,
    };
    for (const YNameList* list : lists) {
        // Parsing the upper-case form shows that case is ignored. Two entries that differ only in
        // case would fail here, since one text can't give two places.
        for (int i = 0; i < list->Count(); ++i)
            EXPECT_EQ(list->Parse(list->GetName(i).ToUpper()), i) << list->GetName(i).ToStdString();
        // Places just outside either end give an empty name rather than an error.
        EXPECT_TRUE(list->GetName(-1).IsEmpty());
        EXPECT_TRUE(list->GetName(list->Count()).IsEmpty());
    }
}

// The round trip above would still pass if a whole list were reordered; these fixed numbers would
// not.
TEST(Names, HaveKnownPlacesInStoredDocuments)
{
    EXPECT_EQ(ParseLanguageName("nynorsk"), 141);
    EXPECT_EQ(ParseCountryName("Zimbabwe"), 240);
    EXPECT_EQ(ParseChannelModeName("left + right (neg)"), 6);
    EXPECT_EQ(ParseCrossoverSlopeName("120dB/oct"), 5);
    EXPECT_EQ(ParseStdIconName("phone"), YStdIcon::Phone);
    EXPECT_EQ(ParseStyleMetricName("windowbordersizey"), YStyleMetric::WindowBorderSizeY);
    EXPECT_EQ(ParseColorOpName("addandoverflow"), YColorOp::AddAndOverflow);
    EXPECT_EQ(ParseAlignmentName("right,top"), YAlignment::RightTop);
    EXPECT_EQ(ParseThreadPriorityName("normal"), YThread::Priority::Normal);
    // Filter types don't make the round trip: place 9 is called "AllPass", but that name parses to
    // 0.
    EXPECT_EQ(GetFilterTypeName(9).ToStdString(), "AllPass");
    EXPECT_EQ(ParseFilterTypeName("AllPass"), 0);
}

TEST(Names, ThatAreUnknownHaveADefaultOrAreRefused)
{
    EXPECT_EQ(ParseAttackReleaseModeName("Faster"), 3);
    EXPECT_EQ(ParseAttackReleaseModeName(""), 3);
    EXPECT_EQ(ParseChannelModeName("Mono "), 0);
    // An empty blend name gives the default, whereas an unknown one that isn't empty throws, as
    // the last check shows.
    EXPECT_EQ(ParseColorOpName(""), YColorOp::Alphablend);
    // The order of the two words counts: "right,top" is accepted above.
    EXPECT_EQ(FailureOf([] { ParseAlignmentName("top,right"); }),
              "0 Invalid YAlignment identifier to parse (top,right).");
    EXPECT_EQ(FailureOf([] { ParseColorOpName("Blend"); }), "0 Invalid YColorOp identifier to parse (Blend).");
}
