/*
 * Tests the values behind controls: numbers, lists and units that live in their own storage or in
 * a bound variable. Each can be set from a position between 0 and 1, a step, a typed text or an
 * XML attribute, and shows itself as text. The checks settle which of these ways keep the range,
 * what unreadable input leaves untouched, and when a setter reports a change. Many checks build on
 * the value left by the one before, so their order matters.
 */
#include "streams/xml_item.h"
#include "values/audio_names.h"
#include "values/unit_values.h"
#include "values/value_creators.h"
#include "values/value_list.h"
#include "values/value_scale.h"

#include <atomic>
#include <cmath>
#include <cstdint>
#include <gtest/gtest.h>
#include <limits>
#include <type_traits>

namespace {

// Builds a value from an XML element as a description would. The result is null for a type that
// isn't known, such as colour below.
std::unique_ptr<YValue> Create(const char* element)
{
    YXMLItem item;
    item.LoadFromString(element);
    return CreateValue(item);
}

} // namespace

TEST(ValueRef, CopiesWorkOnTheirOwnNumber)
{
    YValueRef<double> original(0.5);
    auto copy = std::make_unique<YValueRef<double>>(original);
    // The copy must point to its own number; a copied pointer would change the original as well.
    copy->Set(0.7);
    EXPECT_EQ(original.Get(), 0.5);
    original = *copy;
    // The copy is destroyed before the last check, so the original must have taken the number and
    // not the address of it.
    copy.reset();
    EXPECT_EQ(original.Get(), 0.7);
}

TEST(ValueRef, IsBoundToAnotherVariableOrTakesAValue)
{
    double first = 1, second = 2;
    YValueNumber<double> value(&first, 0, 10);
    EXPECT_TRUE(value.reference.Bind(&second));
    value.SetFromDisplayString("5");
    EXPECT_EQ(first, 1);
    EXPECT_EQ(second, 5);
    // Binding to a plain number keeps the bound variable and writes the number into it. Setting 3
    // again then reports no change.
    EXPECT_TRUE(value.reference.Bind(3.0));
    EXPECT_FALSE(value.reference.Set(3));
    EXPECT_EQ(second, 3);
}

TEST(ValueRef, EqualsWhatWorksOnTheSame)
{
    int first = 1, second = 1;
    EXPECT_EQ(YValueRef<int>(&first), YValueRef<int>(&first));
    EXPECT_NE(YValueRef<int>(&first), YValueRef<int>(&second));
    // A bound reference differs from one that holds its own number, even while both read 1.
    EXPECT_NE(YValueRef<int>(&first), YValueRef<int>(1));
    EXPECT_EQ(YValueRef<int>(1), YValueRef<int>(1));
    EXPECT_NE(YValueRef<int>(1), YValueRef<int>(2));
}

// They would all mean "true" and be bound to nothing.
static_assert(!std::is_constructible_v<YValueRef<bool>, uint8_t*>);
static_assert(!std::is_constructible_v<YValueRef<bool>, std::atomic<bool>*>);
// The guard against other pointers must still let a pointer to bool through, which is the way to
// bind a variable.
static_assert(std::is_constructible_v<YValueRef<bool>, bool*>);

TEST(Number, KeepsItsRange)
{
    YValueNumber<double> value(150, 0, 100);
    EXPECT_EQ(value.Get(), 100);
    // The fine step is a thousandth of the range and the largest step a hundredth: 0.1 and 1 for 0
    // to 100.
    EXPECT_EQ(value.inc, 0.1);
    EXPECT_EQ(value.maxinc, 1);
    // NaN compares false with both limits, so a plain range check would let it through.
    EXPECT_FALSE(value.SetNormalized(std::nan("")));
    EXPECT_EQ(value.Get(), 100);

    // The constructor repairs the bound variable itself: NaN becomes the minimum, 3.
    double shared = std::nan("");
    YValueNumber<double> damaged(&shared, 3, 10);
    EXPECT_EQ(shared, 3);
    // With the limits reversed the first one wins, so 7 becomes 10.
    YValueNumber<int> reversed(7, 10, 0);
    EXPECT_EQ(reversed.Get(), 10);
}

TEST(Number, StepsByWheelAndButtons)
{
    YValueNumber<int> whole(50, 0, 100);
    // Steps of a whole number aren't one unit each: three of them lead from 50 to 51, and minus
    // nine from 51 to 49.
    EXPECT_TRUE(whole.StepBy(3));
    EXPECT_EQ(whole.Get(), 51);
    whole.StepBy(-9);
    EXPECT_EQ(whole.Get(), 49);
    EXPECT_FALSE(whole.StepBy(0));

    YValueNumber<double> fine(50, 0, 100);
    // The second argument doubles the step of 0.1 each time, up to the largest step of 1. So 0.1 *
    // 8 adds 0.8, while 0.1 * 32 is cut to 1 and two such steps add 2.
    fine.StepByScaled(1, 3);
    EXPECT_DOUBLE_EQ(fine.Get(), 50.8);
    fine.StepByScaled(2, 5);
    EXPECT_DOUBLE_EQ(fine.Get(), 52.8);
}

TEST(Number, DoesNotWrapAround)
{
    YValueNumber<int> upsampling(1, 1, 16);
    // This is 2^32 + 1, which would wrap to a valid looking 1 in 32 bits. It has to end at the
    // maximum instead.
    upsampling.SetFromDisplayString("4294967297");
    EXPECT_EQ(upsampling.Get(), 16);
    // Setting a string doesn't apply the range of 1 to 16, just the limits of the type.
    upsampling.SetString("99999999999999999999");
    EXPECT_EQ(upsampling.Get(), std::numeric_limits<int>::max());

    YValueNumber<int16_t> small(32767, -32768, 32767);
    // One more than 32767 doesn't fit into the type, so the sum must not be stored before it is
    // limited.
    EXPECT_FALSE(small.StepByScaled(1, 0));
    EXPECT_EQ(small.Get(), 32767);

    constexpr int64_t highest = std::numeric_limits<int64_t>::max();
    // A double has 53 bits of precision and would round this number, so whole numbers must not
    // pass through one on their way to text, through steps or back.
    YValueNumber<int64_t> large(highest - 1, 0, highest);
    EXPECT_EQ(large.GetString().ToStdString(), "9223372036854775806");
    large.StepBy(1);
    EXPECT_EQ(large.Get(), highest);
    large.SetString("1234567890123456789");
    EXPECT_EQ(large.Get(), 1234567890123456789);
}

TEST(Number, ReadsWhatItShows)
{
    YValueNumber<double> gain(3, -24, 24);
    gain.format = "{+0.2} dB";
    EXPECT_EQ(gain.GetDisplayString().ToStdString(), "+3.00 dB");
    // Reading the shown text gives the same 3 dB, which counts as no change.
    EXPECT_FALSE(gain.SetFromDisplayString("+3.00 dB"));
    EXPECT_TRUE(gain.SetFromDisplayString("-30"));
    EXPECT_EQ(gain.Get(), -24);

    YValueNumber<int> whole(5, 0, 10);
    // Texts without a digit are refused and leave the value alone, instead of being read as zero.
    EXPECT_FALSE(whole.SetFromDisplayString("abc"));
    EXPECT_FALSE(whole.SetFromDisplayString("-"));
    EXPECT_EQ(whole.Get(), 5);
    EXPECT_EQ(whole.GetStepContent(7).ToStdString(), "7");
}

// An entry dialog keeps only the characters that the filter lets in.
TEST(Number, TakesWhatPeopleTypeIntoADialog)
{
    // Does what the dialog does: first drops the characters that the filter refuses, then reads
    // the rest.
    const auto type = [](auto& value, const char* typed) {
        YString text = YString::FromUTF8(typed);
        text.ApplyFilter(value.GetCharFilter());
        value.SetFromDisplayString(text);
        return value.Get();
    };
    YValueNumber<double> gain(0, -24, 24), plain(0, -24, 24), called(0, 0, 10);
    gain.format = "{+0.2} dB";
    // Cuts off six characters, so it works only if the filter lets the letters through when a
    // callback does the reading.
    called.textCallback = [](YValue& self, const YString& text) {
        self.SetString(text.Mid(YString("about ").Length()));
        return YString();
    };
    EXPECT_EQ(type(gain, "1,5 dB"), 1.5);
    EXPECT_EQ(type(plain, "-1,5"), -1.5);
    EXPECT_EQ(type(plain, ",5"), 0.5);
    EXPECT_EQ(type(plain, "\u22122.5"), -2.5);
    // A lone comma holds no number, so the -2.5 of the line before stays.
    EXPECT_EQ(type(plain, ","), -2.5);
    EXPECT_EQ(type(called, "about 1,5"), 1.5);

    // Units widen the filter by the letters of their texts; without the k, "5k" would be read as
    // 5.
    YValueFrequency frequency(1000, 20, 20000);
    YValuePan panorama(0, -1, 1);
    YValueVolume volume(1, 0, 1);
    YValueMIDINote note(61, 0, 127);
    EXPECT_EQ(type(frequency, "5k"), 5000);
    EXPECT_EQ(type(panorama, "30% left"), -0.3);
    EXPECT_EQ(type(volume, "silence"), 0);
    EXPECT_EQ(type(note, "C#5"), 61);
}

TEST(Number, IsStoredAsAnAttribute)
{
    YXMLItem item("settings");
    YValueNumber<double> value(0.1234567890123, 0, 1);
    value.attributeName = "gain";
    value.Store(item);
    // The text keeps twelve decimals, so the last digit of the number is gone.
    EXPECT_EQ(item.GetAttribute("gain").ToStdString(), "0.123456789012");

    YValueNumber<int> whole(5, 0, 10);
    const auto load = [&](const char* text) {
        item.SetAttribute("value", text);
        whole.Load(item);
        return whole.Get();
    };
    // Loading cuts off the decimals but doesn't apply the range, so 12 stays above the maximum of
    // 10. Unreadable texts then keep that 12.
    EXPECT_EQ(load("12.5"), 12);
    EXPECT_EQ(load("x"), 12);
    EXPECT_EQ(load("-"), 12);
    item.RemoveAttribute("value");
    // A missing attribute, unlike an unreadable one, brings back the number given at construction.
    whole.Load(item);
    EXPECT_EQ(whole.Get(), 5);
}

TEST(Values, AreCreatedFromDescriptions)
{
    // Positions follow each type's own scale: 632.46 Hz is the geometric mean of 20 and 20000, so
    // 0.5, and a logarithm of 2 is (2 - 1.30103) / 3 = 0.23299. Type and font names ignore case,
    // and an unknown country becomes the default.
    const struct {
        const char* element;
        const char* text;
        double position;
    } cases[] = {
        {"<value type=\"int\" max=\"200\" value=\"50\"/>", "50", 0.25},
        {"<value type=\"Double\" min=\"-1\" max=\"1\" default=\"0.5\" format=\"{0.1}x\"/>", "0.5x", 0.75},
        {"<value type=\"frequency\" value=\"632.455532\"/>", "632 Hz", 0.5},
        {"<value type=\"frequencylog\"/>", "100 Hz", 0.232990},
        {"<value type=\"panorama\" value=\"-0.5\"/>", "50% left", 0.25},
        {"<value type=\"timems\" value=\"0.25\"/>", "250 ms", 0.25},
        {"<value type=\"signalgeneratorshape\"/>", "Sine", 1 / 3.0},
        {"<value type=\"stdfont\" default=\"BOLD\" value=\"italic\"/>", "italic", 2 / 7.0},
        {"<value type=\"country\" value=\"Atlantis\"/>", "Default", 0},
    };
    for (const auto& [element, text, position] : cases) {
        const std::unique_ptr<YValue> value = Create(element);
        ASSERT_TRUE(value) << element;
        EXPECT_EQ(value->GetDisplayString().ToStdString(), text);
        EXPECT_NEAR(value->GetNormalized(), position, 1e-6) << element;
        EXPECT_EQ(value->GetNormalizedContent(value->GetNormalized()).ToStdString(), text);
        // Confirming what is shown changes nothing that one could see.
        value->SetFromDisplayString(text);
        EXPECT_EQ(value->GetDisplayString().ToStdString(), text);
    }
    EXPECT_FALSE(Create("<value type=\"colour\"/>"));
}

TEST(UnitValues, KeepStepsAndLimits)
{
    YValueStepDouble steps(3.13, 0.25, 0.1, 10);
    // Multiples count from zero and not from the minimum: 3.13 / 0.25 is 12.52, rounded to 13,
    // which gives 3.25.
    steps.Clamp();
    EXPECT_EQ(steps.Get(), 3.25);
    // The limit outweighs the grid, so the result is 0.1 although that is no multiple of 0.25.
    steps.SetFromDisplayString("0");
    EXPECT_EQ(steps.Get(), 0.1);
    // A step of zero switches the grid off, and must neither divide by zero nor stop the wheel.
    steps.step = 0;
    steps.SetFromDisplayString("3.13");
    EXPECT_EQ(steps.Get(), 3.13);
    YValueStepDouble free(1.0, 0, 0, 10);
    EXPECT_TRUE(free.StepBy(1));

    // Steps longer than a hundredth of the range.
    YValueStepPercents scale(1, 0.1, 0.8, 2);
    // A hundredth of the range is 0.012 here. Such a move would snap back to the old multiple of
    // 0.1, so stepping has to go by the grid.
    EXPECT_TRUE(scale.StepBy(1));
    EXPECT_TRUE(scale.StepBy(4));
    EXPECT_TRUE(scale.StepByScaled(-1, 0));
    EXPECT_NEAR(scale.Get(), 1.1, 1e-9);
    const std::unique_ptr<YValue> described = Create("<value type=\"stepdouble\" step=\"5\" value=\"50\"/>");
    EXPECT_TRUE(described->StepBy(-1));
    EXPECT_EQ(described->GetNormalized(), 0.45);

    double hertz = 1000;
    YValueFrequency frequency(&hertz, 20, 20000);
    frequency.StepBy(1);
    // Steps are equal in pitch: a thousandth of the three decades from 20 to 20000 Hz multiplies
    // by 10^0.003.
    EXPECT_NEAR(hertz, 1000 * std::pow(10, 0.003), 1e-9);
    frequency.SetFromDisplayString("12.3 kHz");
    EXPECT_EQ(hertz, 12300);
    // The owner of the variable may set it outside the range. Zero has no logarithm, so the
    // position must be cut to 0.
    hertz = 0;
    EXPECT_EQ(frequency.GetNormalized(), 0);

    // The limits are the logarithms of 20 and 20000.
    YValueFrequencyLog logarithm(2, 1.3010299956639813, 4.301029995663981);
    EXPECT_FALSE(logarithm.SetFromDisplayString("none"));
    EXPECT_EQ(logarithm.Get(), 2);
    EXPECT_EQ(YValuePitch(1, 0.25, 4).inc, 0.0375);
    YValueMIDINote note(61, 0, 127);
    EXPECT_EQ(note.GetDisplayString().ToStdString(), "C#5");
    // 200 could be named as a note, but lies above this value's maximum of 127.
    EXPECT_TRUE(note.GetStepContent(200).IsEmpty());
}

TEST(List, ChoosesAmongNames)
{
    YStringList names;
    for (const char* name : {"Linear", "Squared", "Logarithmic", "Cubic"})
        names.Add(name);
    YValueList value(7, names);
    EXPECT_EQ(value.Get(), 3);
    // A typed name must match in full, though not in case.
    EXPECT_FALSE(value.SetFromDisplayString("Line"));
    EXPECT_TRUE(value.SetFromDisplayString("linear"));
    EXPECT_EQ(value.Get(), 0);
    // Half of the way along indices 0 to 3 is 1.5, which rounds to 2.
    value.SetNormalized(0.5);
    EXPECT_EQ(value.Get(), 2);
    EXPECT_EQ(value.GetStepIndex(), 2);

    // Stored by name, so another order finds it again; a shortened list shows nothing instead of what isn't there.
    YXMLItem item("settings");
    value.Store(item);
    // The value works on this same list, so moving "Logarithmic" to the front changes what its
    // indices mean.
    names.Move(2, 0);
    value.Load(item);
    EXPECT_EQ(value.Get(), 0);
    value.SetIndex(3);
    names.Truncate(1);
    EXPECT_TRUE(value.GetDisplayString().IsEmpty());
    names.Clear();
    // An empty list has no last index; the value must become 0, not -1, and its position must not
    // divide by zero.
    value.Clamp();
    EXPECT_EQ(value.Get(), 0);
    EXPECT_EQ(value.GetNormalized(), 0);
}

TEST(List, OfAnEnumerationHasADefaultForUnknownNamesOfDescriptions)
{
    int mode = 300;
    YValueEnum value(&mode, AttackReleaseModeNames);
    // The index is cut to the last name, which also becomes the number that Reset returns to. That
    // is why stepping up after Reset changes nothing.
    EXPECT_EQ(mode, 7);
    EXPECT_FALSE(value.SetFromDisplayString("Quick")) << "typed";
    EXPECT_EQ(mode, 7);
    value.SetIndex(2);
    EXPECT_TRUE(value.Reset());
    EXPECT_FALSE(value.Reset());
    EXPECT_FALSE(value.StepBy(1));
    YXMLItem description;
    description.SetAttribute("value", "Quick");
    // A description with an unknown name falls back to the enumeration's own default, 3, whereas
    // the same name typed above was ignored.
    value.LoadDefinition(description);
    EXPECT_EQ(mode, 3);
}

TEST(Scale, GivesSmallValuesMoreRoom)
{
    double number = 25;
    YValueScaleSqr square(std::make_unique<YValueNumber<double>>(&number, 0, 100));
    EXPECT_EQ(square.GetNormalized(), 0.5);
    // Steps move the position, not the number: ten thousandths lead from 0.5 to 0.51, and 0.51
    // squared is 26.01 percent.
    square.StepBy(10);
    EXPECT_NEAR(number, 26.01, 1e-9);
    // The position must stop at 0 before it is squared, since -1.49 squared would come out above
    // the range.
    square.StepBy(-2000);
    EXPECT_EQ(number, 0);
    YValueScalePower<4> fourth(std::make_unique<YValueNumber<double>>(&number, 0, 100));
    // 0.5 to the fourth power is 0.0625 of the range.
    fourth.SetNormalized(0.5);
    EXPECT_EQ(number, 6.25);
}

TEST(Values, ShowAndReadThroughACallbackOfTheirOwner)
{
    YValueNumber<double> value(5, 0, 10);
    // One callback serves both directions: an empty text asks for what to show, any other text is
    // to be read into the value.
    value.textCallback = [](YValue& self, const YString& text) -> YString {
        if (text.IsEmpty())
            return "five";
        self.SetString("50");
        return {};
    };
    EXPECT_EQ(value.GetDisplayString().ToStdString(), "five");
    EXPECT_TRUE(value.SetFromDisplayString("anything"));
    // The callback stored 50 without a range check, and the reading from the display cut it to 10
    // afterwards.
    EXPECT_EQ(value.Get(), 10);
}
