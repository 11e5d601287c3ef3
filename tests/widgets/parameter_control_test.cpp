/*
 * Builds controls for the plugin's parameters through CreateParameterControl and checks how each
 * control and its parameter work together. The fixture gets the parameters from the running plugin
 * and a plain window to hold the controls. One test reads the range from the help text, one
 * watches the value during construction, and one types texts and reads back what the parameter
 * then shows.
 */
#include "plugin/multiband_adapter.h"
#include "tests/support/product.h"
#include "tests/support/styled_window.h"
#include "widgets/parameter_control.h"
#include "widgets/value_control.h"

#include <gmock/gmock.h>

namespace {

// Controls of the saturator's real parameters.
struct ParameterControl : Product {
    // Throws with the name when no parameter matches, so a renamed parameter fails its test at
    // once and says which one was wanted.
    YPluginParameterInfo& Find(const char* name) const
    {
        for (YPluginParameterInfo* const info : Get().GetMasterHost().GetPlugin()->parameters) {
            if (info->name == name)
                return *info;
        }
        throw std::runtime_error(name);
    }

    PlainWindow window;
};

const std::pair<const char*, const char*> Ranges[] = {
    {"Ceiling", "Range: -24.00 dB to 0.00 dB, default 0.00 dB"},
    {"Dry/wet", "Range: 0.00% to 100.0%, default 20.0%"},
    {"Threshold", "Range: silence to 0.00 dB, default silence"},
};

} // namespace

TEST_F(ParameterControl, TellsTheRange)
{
    for (const auto& [name, range] : Ranges) {
        const auto made = CreateParameterControl(Find(name), window, YValueControlKind::Tracker);
        EXPECT_THAT(made.control->GetHelpText().ToStdString(), testing::HasSubstr(range));
    }
}

// The sound reads the value while the editor opens: a moment at another one would click.
TEST_F(ParameterControl, LeavesTheValueAloneWhenItIsMade)
{
    // These are static because the lambda below captures nothing and still has to reach them.
    static YPluginParameterInfo* made;
    static YParameterText text;
    static std::vector<double> seen;
    made = &Find("Threshold");
    text = made->text;
    ASSERT_TRUE(text);
    // Records the value at the moment of each call, then hands the call on to the original
    // function, so the control is built as usual.
    made->text = [](YPluginParameterInfo& info, const YString& typed) {
        seen.push_back(made->number.value);
        return text(info, typed);
    };
    CreateParameterControl(*made, window, YValueControlKind::Knob);
    // Without this minimum the next check would also pass on an empty list.
    EXPECT_GE(seen.size(), 3u);
    EXPECT_THAT(seen, testing::Each(double(made->number.value)));
}

TEST_F(ParameterControl, TakesTypedTextsWithinTheLimits)
{
    // The order matters, as values stay from row to row: "abc" must leave the -9.00 dB of the row
    // before it, and "?" the 35.0%. 1e999 is beyond the range of a double and still has to end at
    // the upper limit.
    const struct {
        const char* name;
        const char* typed;
        const char* shown;
    } cases[] = {
        {"Dry/wet", "5000", "100.0%"},   {"Dry/wet", "35 %", "35.0%"},      {"Ceiling", "-100", "-24.00 dB"},
        {"Ceiling", "3 dB", "0.00 dB"},  {"Threshold", "-6", "-6.00 dB"},   {"Ceiling", "\u22129 dB", "-9.00 dB"},
        {"Ceiling", "abc", "-9.00 dB"},  {"Dry/wet", "?", "35.0%"},         {"Dry/wet", "1e999", "100.0%"},
        {"Ceiling", "1e999", "0.00 dB"}, {"Threshold", "99999", "0.00 dB"},
    };
    for (const auto& [name, typed, shown] : cases) {
        YPluginParameterInfo& info = Find(name);
        const auto made = CreateParameterControl(info, window, YValueControlKind::Tracker);
        static_cast<YControlValue*>(made.control)->GetValue()->SetFromDisplayString(YString::FromUTF8(typed));
        EXPECT_EQ(info.GetText(info.GetValue()), shown) << name << ' ' << typed;
        delete made.control;
    }
}
