/*
 * Creates a value from its description by looking up the type name in a table of creator
 * functions. The creator gives a start, a range and steps, then LoadDefinition replaces what the
 * element states. Callers own the result.
 */
#include "values/value_creators.h"

#include "streams/xml_item.h"
#include "values/gui_names.h"
#include "values/locale_names.h"
#include "values/unit_values.h"
#include "values/value_list.h"

namespace {

using ValuePtr = std::unique_ptr<YValue>;

// The start and limits are template arguments, so that each instance is a plain function without
// parameters that fits the table. They are converted to the value's own number type.
template<class Value, auto Initial, auto Min, auto Max>
ValuePtr CreateNumber()
{
    return std::make_unique<Value>(Initial, Min, Max);
}

// The list is a reference to a lasting object, as the value keeps referring to it. The first name
// is the start.
template<const YNameList& Names>
ValuePtr CreateEnum()
{
    return std::make_unique<YValueEnum>(0, Names);
}

ValuePtr CreateTime()
{
    // Starts at one second, which is also the maximum. Steps are one millisecond and grow to ten
    // at most.
    auto value = std::make_unique<YValueTimeMS>(1, 0, 1);
    value->inc = 0.001;
    value->maxinc = 0.01;
    return value;
}

// The names are those of descriptions, so changing one makes existing descriptions fail to find
// their type. For "frequencylog" start and limits are logarithms: 2 is 100 Hz, and the range is 20
// to 20000 Hz as for the other frequencies.
constexpr struct {
    const char* type;
    ValuePtr (*create)();
} Creators[] = {
    {"int32", CreateNumber<YValueNumber<int>, 0, 0, 100>},
    {"int", CreateNumber<YValueNumber<int>, 0, 0, 100>},
    {"int64", CreateNumber<YValueNumber<int64_t>, 0, 0, 100>},
    {"int16", CreateNumber<YValueNumber<int16_t>, 0, 0, 100>},
    {"float", CreateNumber<YValueNumber<float>, 0, 0, 100>},
    {"double", CreateNumber<YValueNumber<double>, 0, 0, 100>},
    {"stepdouble", [] { return ValuePtr(new YValueStepDouble); }},
    {"percents", CreateNumber<YValuePercents, 0, 0, 1>},
    {"signalgeneratorshape", CreateNumber<YValueSignalGeneratorShape, 5, 0, 15>},
    {"frequency", CreateNumber<YValueFrequency, 1000, 20, 20000>},
    {"frequencylog", [] { return ValuePtr(new YValueFrequencyLog(2, 1.3010299956639813, 4.301029995663981)); }},
    {"frequencylinear", CreateNumber<YValueFrequencyLinear, 1000, 20, 20000>},
    {"volume", CreateNumber<YValueVolume, 1, 0, 1>},
    {"panorama", CreateNumber<YValuePan, 0, -1, 1>},
    {"pitch", [] { return ValuePtr(new YValuePitch(1, 0.25, 4)); }},
    {"timems", CreateTime},
    {"stdicon", CreateEnum<StdIconNames>},
    {"stdbitmap", CreateEnum<MessageTypeNames>},
    {"stdcursor", CreateEnum<StdCursorNames>},
    {"stdfont", CreateEnum<FontStyleNames>},
    {"stdcolor", CreateEnum<StdColorNames>},
    {"horizontalobjectlayout", CreateEnum<HorizontalAlignmentNames>},
    {"verticalobjectlayout", CreateEnum<VerticalAlignmentNames>},
    {"language", CreateEnum<LanguageNames>},
    {"country", CreateEnum<CountryNames>},
    {"threadpriority", CreateEnum<ThreadPriorityNames>},
    {"controltype", CreateEnum<ControlTypeNames>},
    {"captiontype", CreateEnum<CaptionTypeNames>},
    {"modalvalue", CreateEnum<ModalValueNames>},
    {"checkboxstate", CreateEnum<CheckBoxStateNames>},
};

} // namespace

std::unique_ptr<YValue> CreateValue(const YXMLItem& element)
{
    const YString& type = element.GetRequiredAttribute("type");
    for (const auto& creator : Creators) {
        // Upper and lower case don't matter, and the first match wins.
        if (YString::CompareNoCase(creator.type, type) == 0) {
            ValuePtr value = creator.create();
            // Has to follow the creation, since it overwrites: a "double" with just max="5" keeps
            // 0 as its minimum.
            value->LoadDefinition(element);
            return value;
        }
    }
    return nullptr;
}
