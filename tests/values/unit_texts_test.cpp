/*
 * Tests the functions that turn audio values into short texts and those that read such texts back.
 * Most checks run through tables of function pointers, each row giving an input and the expected
 * result. Two loops cover whole ranges, where rounding could make a text drift from the value it
 * stands for.
 */
#include "values/unit_texts.h"

#include <gtest/gtest.h>
#include <string>

namespace {

using Text = YString (*)(double);

// A lambda without captures converts to a plain function pointer, which lets it share the table
// with functions of one argument.
constexpr Text Frequency = [](double hertz) { return FormatFrequency(hertz); };
// Takes the base ten logarithm of the frequency, so 2 stands for 100 Hz.
constexpr Text LogFrequency = [](double logarithm) { return FormatLogFrequency(logarithm, ""); };

} // namespace

TEST(UnitTexts, ReadAsPeopleExpect)
{
    // Units are chosen before rounding, so 999.5 reads 1000 Hz and not 1 kHz. For notes, 20 Hz
    // lies 53.51 semitones below A4, nearest to D#0, with 49 cents left over. Mixes outside the
    // list take its first or last name, and a blend too small to show, as in 3.004, is left out.
    const struct {
        Text format;
        double value;
        const char* text;
    } cases[] = {
        {FormatPercent, 0.005, "0.50%"},
        {FormatPercent, -0.5, "-50.0%"},
        {FormatGainDecibels, 0, "silence"},
        {FormatGainDecibels, 1, "0.00 dB"},
        {FormatGainDecibels, 10, "20.0 dB"},
        {FormatGainDecibelNumber, 10, "20.0"},
        {Frequency, 0.000001, "0 Hz"},
        {Frequency, 0.25, "0.2500 Hz"},
        {Frequency, 5, "5.00 Hz"},
        {Frequency, -50, "-50.0 Hz"},
        {Frequency, 999.5, "1000 Hz"},
        {Frequency, 12345, "12.3 kHz"},
        {LogFrequency, 2, "100Hz"},
        {FormatFrequencyAsNote, 440, "A4 (0 cents)"},
        {FormatFrequencyAsNote, 20, "D#0 (+49 cents)"},
        {FormatFrequencyAsNote, 523.2511306011972, "C5 (0 cents)"},
        {FormatFrequencyAsNote, 0, ""},
        {FormatPan, -0.299, "29% left"},
        {FormatPan, 0.29f, "29% right"},
        {FormatPan, 1e-60, "center"},
        {FormatDegrees, 0, "0\u00B0 (0%)"},
        {FormatDegrees, 0.25, "90\u00B0 (25.0%)"},
        {FormatSecondsAsMilliseconds, 0, "0 ms"},
        {FormatSecondsAsMilliseconds, 0.00005, "0.050 ms"},
        {FormatSecondsAsMilliseconds, 0.0005, "0.50 ms"},
        {FormatSecondsAsMilliseconds, 0.005, "5.0 ms"},
        {FormatSecondsAsMilliseconds, 0.0125, "13 ms"},
        {FormatEqualizerQ, 0.8746168546108518, "0.71"},
        {GetMixText, -1, "Exponencial"},
        {GetMixText, 2.5, "50% Sine power 8, 50% Sine power 4"},
        {GetMixText, 3.004, "Sine power 4"},
        {GetMixText, 99, "Mess"},
    };
    for (const auto& [format, value, text] : cases)
        EXPECT_EQ(format(value).ToStdString(), text) << value;

    // The slope appears for a high-pass filter but not for a peak, which is given the same second
    // argument.
    EXPECT_EQ(FormatFilterTypeText(4, 2, " ").ToStdString(), "High-pass (24 dB/oct)");
    EXPECT_EQ(FormatFilterTypeText(0, 2, " ").ToStdString(), "Peak");
    // Octaves here are the number divided by 12: 200 is 16 * 12 + 8, so G#16. That is one octave
    // above the names used for frequencies, where 440 Hz is A4.
    EXPECT_EQ(FormatNote(200).ToStdString(), "G#16");
    EXPECT_TRUE(FormatNote(-1).IsEmpty());
}

// Every whole percentage, as a host's single-precision number brings it.
TEST(UnitTexts, ShowWholePercentagesOfThePanorama)
{
    // In single precision 0.29 is stored slightly below 0.29, so cutting off the decimals of
    // 28.999999 would show 28%.
    for (int percent = 1; percent <= 100; ++percent)
        EXPECT_EQ(FormatPan(percent / 100.0f).ToStdString(), std::to_string(percent) + "% right");
}

TEST(UnitTexts, OfAnglesStayWhatTheyAre)
{
    for (int i = 4; i <= 5000; ++i) {
        const YString text = FormatDegrees(i / 5000.0);
        // Compares texts, not numbers, because the display drops digits. Reading a shown angle and
        // showing it again must give the same text.
        ASSERT_EQ(FormatDegrees(ParseDegrees(text)).ToStdString(), text.ToStdString());
    }
}

TEST(UnitTexts, AreReadBack)
{
    // An angle with a percentage uses the percentage if both agree: 27.4% is 98.64 degrees, shown
    // as 99. With 180 degrees they disagree, and the degrees win, giving 0.5. A minus sign
    // together with "left" doesn't turn the side around.
    const struct {
        double (*parse)(const YString&);
        const char* text;
        double value;
    } cases[] = {
        {ParseFrequency, "12.3 kHz", 12300},
        {ParseFrequency, "12k", 12000},
        {ParseFrequency, "440", 440},
        {ParseFrequency, "440 Hz", 440},
        {ParseGain, "Silence", 0},
        {ParseGain, "-20 dB", 0.1},
        {ParsePan, "30% left", -0.3},
        {ParsePan, "-30% Left", -0.3},
        {ParsePan, "30", 0.3},
        {ParsePan, "center", 0},
        {ParseDegrees, "99\u00B0 (27.4%)", 0.274},
        {ParseDegrees, "180\u00B0 (27.4%)", 0.5},
        {ParseDegrees, "90.5", 0.251389},
        {ParseMix, "Sine", 5},
        {ParseMix, "50% Sine, 50% Harmonics", 5.5},
        {ParseMix, "7.25", 7.25},
        {ParseEqualizerQ, "25", 0},
        {ParseEqualizerQ, "1", 0.8227025},
    };
    // The tolerance covers expected values written with few digits, such as 90.5 / 360 as
    // 0.251389.
    for (const auto& [parse, text, value] : cases)
        EXPECT_NEAR(parse(text), value, 1e-5) << text;
}
