/*
 * Turns quantities into the texts a user reads, and such texts back into quantities. The functions
 * share constant tables but keep no state, so the two directions of a unit must agree on scale and
 * notation. Parsing rests on ParseNumber, which answers NaN where no number begins the text; NaN
 * survives the arithmetic of the parsers, so a caller can refuse the text. ToPlainNumbers has to
 * run before parsing when the text was typed, because it settles commas and minus signs.
 */
#include "values/unit_texts.h"

#include "core/characters.h"
#include "core/format.h"
#include "values/audio_names.h"
#include "values/rounding.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

// Magnitudes below this are shown as plain zero. For gains it also keeps zero away from the
// logarithm, which would give minus infinity.
constexpr double NearlyZero = 1e-50;
constexpr double NoteReference = 523.2511306011972; // of note 60

// Indexed by the note modulo 12, so C has to stay first.
constexpr const char* NoteNames[] = {"C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"};

// The position in the table is the type's number, so the order must not change. A slope of 0
// leaves the slope out of the text.
constexpr struct {
    const char* name;
    int slope; // dB per octave and order
} FilterTypes[] = {
    {"Peak", 0},      {"Low-shelf", 0}, {"High-shelf", 0}, {"Low-pass", 12}, {"High-pass", 12}, {"Low-pass", 6},
    {"High-pass", 6}, {"Band-pass", 0}, {"Notch", 0},      {"All-pass", 12}, {"All-pass", 6},
};

// Within a number, or at its start: people type ",5" as well.
bool IsDecimalComma(const YString& text, int index)
{
    // A comma at the very start is treated as if a minus stood before it, which makes ",5" pass.
    const char16_t before = index > 0 ? text[index - 1] : u'-';
    return text[index] == ',' && (IsDigit(before) || before == '-' || before == '+') && index + 1 < text.Length() &&
           IsDigit(text[index + 1]);
}

// Halves go up before the conversion, so -2.5 becomes -2. NaN ends as 0 and numbers that are too
// large end at the limits of 64 bits.
int64_t RoundToInteger(double value)
{
    return ToInteger<int64_t>(RoundHalfUp(value));
}

// Chooses the format by the size of the decibels, not of the gain: 0.5 is about -6.02 dB and gets
// the precise one, 0.1 is -20 dB and gets the coarse one.
YString FormatDecibels(double gain, const char* precise, const char* coarse)
{
    if (std::abs(gain) < NearlyZero)
        return "silence";
    const double decibels = 20 * std::log10(gain);
    return Format(std::abs(decibels) < 10 ? precise : coarse, decibels);
}

} // namespace

YString FormatPercent(double fraction)
{
    // Below one percent a second decimal place keeps small fractions apart: 0.0025 is 0.25%.
    return Format(std::abs(fraction) < 0.01 ? "{0.2}%" : "{0.1}%", fraction * 100);
}

YString FormatGainDecibels(double gain)
{
    return FormatDecibels(gain, "{0;.2} dB", "{0;.1} dB");
}

YString FormatGainDecibelNumber(double gain)
{
    return FormatDecibels(gain, "{0;.2}", "{0;.1}");
}

YString FormatFrequency(double hertz)
{
    return FormatFrequency(hertz, " ");
}

YString FormatLogFrequency(double logarithm)
{
    return FormatLogFrequency(logarithm, " ");
}

YString FormatFrequency(double hertz, const YString& separator)
{
    // The ranges go by magnitude, so negative frequencies get the same precision and keep their
    // sign.
    const double magnitude = std::abs(hertz);
    if (magnitude < 0.00001)
        return Format("0{0}Hz", separator);
    if (magnitude < 1)
        return Format("{0;.4}{1}Hz", hertz, separator);
    if (magnitude < 10)
        return Format("{0;.2}{1}Hz", hertz, separator);
    if (magnitude < 100)
        return Format("{0;.1}{1}Hz", hertz, separator);
    // Whole hertz up to here, then kilohertz: 9500 reads "9500 Hz", while 12500 becomes 12.5 kHz.
    if (magnitude < 10000)
        return Format("{0}{1}Hz", RoundToInteger(hertz), separator);
    return Format("{0;.1}{1}kHz", hertz * 0.001, separator);
}

YString FormatLogFrequency(double logarithm, const YString& separator)
{
    return FormatFrequency(std::pow(10, logarithm), separator);
}

YString FormatFrequencyAsNote(double hertz)
{
    // A hundred octaves up, so that division and remainder work on positive numbers.
    constexpr int octavesUp = 100;
    // Counts semitones from the reference. 440 Hz lies three below it, so the place is 60 - 3 +
    // 1200 = 1257, which is name 9, "A", in octave 104 - 100 = 4.
    const double place = std::log(hertz * (1 / NoteReference)) * 1.4426950408889634 * 12 + 60 + 12 * octavesUp;
    const double nearest = RoundHalfUp(place);
    // Written so that NaN fails as well. 0 Hz gives minus infinity and a negative frequency NaN,
    // and both end here; the upper bound keeps the conversion to int in range.
    if (!(nearest >= 0 && nearest < 1e9))
        return {};
    const int note = static_cast<int>(nearest);
    return Format("{0}{1} ({2+} cents)", YString(NoteNames[note % 12]), note / 12 - octavesUp,
                  RoundToInteger((place - nearest) * 100));
}

YString FormatNote(int note)
{
    // A negative remainder would index before the table, hence the test.
    return note < 0 ? YString() : NoteNames[note % 12] + YString::FromInteger(note / 12);
}

YString FormatPan(double position)
{
    if (std::abs(position) < NearlyZero)
        return "center";
    // Whole percentages that were rounded to single precision lie a hair too low.
    const int64_t percent = ToInteger<int64_t>(std::abs(position) * 100 + 1e-5);
    // The percentage is cut, not rounded. A single precision 0.29 gives 28.999999, and the small
    // addition lifts it to 29.
    return Format(position < 0 ? "{0}% left" : "{0}% right", percent);
}

YString FormatDegrees(double turn)
{
    const YString sign = YString::FromCharacter(u'\u00B0');
    if (std::abs(turn) < NearlyZero)
        return Format("0{0} (0%)", sign);
    // Both numbers matter, as ParseDegrees uses the percentage to regain what rounding to whole
    // degrees loses.
    return Format("{0}{1} ({2.1}%)", RoundToInteger(turn * 360), sign, turn * 100);
}

YString FormatSecondsAsMilliseconds(double seconds)
{
    const double magnitude = std::abs(seconds);
    if (magnitude < NearlyZero)
        return "0 ms";
    const double milliseconds = seconds * 1000;
    if (magnitude >= 0.01)
        return YString::FromInteger(RoundToInteger(milliseconds)) + " ms";
    // The shorter the time, the more decimal places: one from 1 ms, two from 0.1 ms, three below
    // that.
    return YString::FromDouble(milliseconds, magnitude < 0.0001 ? 3 : magnitude < 0.001 ? 2 : 1) + " ms";
}

YString FormatEqualizerQ(double position)
{
    // Position 0 gives 20 and position 1 gives 0.05. ParseEqualizerQ inverts this curve, so change
    // both together.
    return Format("{0;.2}", 20 - 19.95 * std::pow(position, 0.25));
}

YString FormatFilterTypeText(int type, int order, const YString& separator)
{
    if (type < 0 || type >= static_cast<int>(std::size(FilterTypes)))
        return {};
    const auto& [name, slope] = FilterTypes[type];
    // The table holds the slope for order 1: type 3 with order 2 gives 24 dB/oct.
    return slope == 0 ? YString(name) : Format("{0}{2}({1} dB/oct)", YString(name), slope * order, separator);
}

YString GetMixText(double position)
{
    const double last = SignalShapeNames.Count() - 1;
    // NaN fails the comparison and becomes 0.
    position = position > 0 ? std::min(position, last) : 0;
    // Stops one before the last shape, so that shape + 1 exists. The last position then becomes
    // 100 percent of the upper neighbour.
    const int shape = std::min(static_cast<int>(position), SignalShapeNames.Count() - 2);
    const int percent = static_cast<int>(RoundHalfUp((position - shape) * 100));
    // Pure shapes show their name alone, also after rounding: 3.997 gives shape 3 with 100
    // percent, hence the name of shape 4.
    if (percent == 0 || percent == 100)
        return SignalShapeNames.GetName(shape + percent / 100);
    return Format("{0}% {1}, {2}% {3}", 100 - percent, SignalShapeNames.GetName(shape), percent,
                  SignalShapeNames.GetName(shape + 1));
}

YString ToPlainNumbers(const YString& typed)
{
    YString text = typed;
    // Goes from left to right, so a typographic minus is already plain when the comma behind it is
    // tested. In a mixture such as "75% A, 25% B" the comma is followed by a blank and stays, as
    // ParseMix needs it.
    for (int i = 0; i < text.Length(); ++i) {
        if (text[i] == TypographicMinus)
            text.Set(i, '-');
        else if (IsDecimalComma(text, i))
            text.Set(i, '.');
    }
    return text;
}

double ParseNumber(const YString& text)
{
    int length = 0;
    const double number = text.ToDouble(&length);
    // The length tells a real 0 from a text without a number.
    return length > 0 ? number : std::numeric_limits<double>::quiet_NaN();
}

double ParseSwitch(const YString& text)
{
    if (YString::CompareNoCase(text, "On") == 0)
        return 1;
    return YString::CompareNoCase(text, "Off") == 0 ? 0 : ParseNumber(text);
}

double ParsePercent(const YString& text)
{
    return ParseNumber(text) * 0.01;
}

double ParseFrequency(const YString& text)
{
    // Digits, points, signs and blanks all stand before the letters.
    int unit = 0;
    while (unit < text.Length() && text[unit] < u'A')
        ++unit;
    // Just the first letter decides: "1.2 kHz" and "1.2k" both give 1200.
    const bool thousands = text[unit] == u'k' || text[unit] == u'K';
    return ParseNumber(text) * (thousands ? 1000 : 1);
}

double ParseLogFrequency(const YString& text)
{
    const double frequency = ParseFrequency(text);
    // NaN fails the comparison too, so unreadable texts stay unreadable.
    return frequency > 0 ? std::log10(frequency) : std::numeric_limits<double>::quiet_NaN();
}

double ParseGain(const YString& text)
{
    // Decibels divided by 20 are the exponent: -20 gives 0.1.
    return text.FindNoCase("silence") >= 0 ? 0 : std::pow(10, ParseNumber(text) * 0.05);
}

double ParsePan(const YString& text)
{
    if (text.FindNoCase("center") >= 0)
        return 0;
    const double position = ParsePercent(text);
    // A number that is already negative isn't turned round again: "25% left" and "-25% left" both
    // give -0.25.
    return position > 0 && text.FindNoCase("left") >= 0 ? -position : position;
}

double ParseDegrees(const YString& text)
{
    const double degrees = ParseNumber(text);
    const int bracket = text.Find('(');
    if (bracket < 0)
        return degrees / 360;
    // The percentage is more precise than the whole degrees, unless only these were changed.
    const double precise = ParsePercent(text.Mid(bracket + 1)) * 360;
    // Rounding shifts the degrees by up to 0.5 and the percentage by 0.05, which is 0.18 degrees.
    // Together that is 0.68, so a larger difference means an edit: "90° (12.3%)" gives 90 degrees.
    const bool isSameAngle = std::abs(precise - degrees) < 0.7;
    // The clamp keeps the result within the whole degrees that were shown.
    return (isSameAngle ? std::clamp(precise, degrees - 0.499, degrees + 0.499) : degrees) / 360;
}

double ParseMilliseconds(const YString& text)
{
    return ParseNumber(text) * 0.001;
}

double ParseEqualizerQ(const YString& text)
{
    const double q = std::clamp(ParseNumber(text), 0.05, 20.0);
    // The base is negative or zero, but the even power removes the sign. NaN passes through the
    // clamp and is still NaN here.
    return std::pow((q - 20) * 0.050125313283208024, 4);
}

double ParseMix(const YString& text)
{
    const int comma = text.Find(u',');
    YString name = comma < 0 ? text : text.Mid(0, comma);
    // Drops the share before the name; without a percent sign the whole text stays.
    name = name.Mid(name.Find(u'%') + 1);
    name.Trim();
    const int shape = SignalShapeNames.Parse(name);
    if (shape < 0)
        return ParseNumber(text);
    // The second name isn't read, as it is taken to be the next shape. If A is shape 3, "75% A,
    // 25% B" gives 3.25.
    return comma < 0 ? shape : shape + text.Mid(comma + 1).ToDouble() * 0.01;
}
