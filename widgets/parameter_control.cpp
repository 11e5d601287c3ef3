/*
 * Creates the control that fits a plug-in parameter's kind and ties it to the parameter's own
 * storage. CreateParameterControl picks the path: numbers and most integers get a value object and
 * a knob, button or tracker; lists, switches and texts get their own controls. The values hold
 * pointers into the parameter info and some callbacks refer to it, so the info must outlive the
 * controls.
 */
#include "widgets/parameter_control.h"

#include "core/format.h"
#include "streams/markup_parser.h"
#include "values/parameters/parameter_info.h"
#include "values/value_list.h"
#include "values/value_scale.h"
#include "widgets/button.h"
#include "widgets/check_box.h"
#include "widgets/edit.h"
#include "widgets/knob.h"
#include "widgets/selector.h"
#include "widgets/switcher.h"
#include "widgets/tracker.h"
#include "widgets/value_button.h"

#include <cmath>

namespace {

constexpr int SelectorHeight = 24;

YSharedContentData MakeCaption(const YPluginParameterInfo& info)
{
    return {info.name, YTextLayout::OneLine};
}

// A person reads and types what the module makes of its values, within the limits.
void UseTextsOf(YPluginParameterInfo& info, YValue& value)
{
    // Works both ways: an empty text asks for the present value as text, any other text is parsed
    // and set. If parsing gives NaN the value stays unchanged. The lambda keeps a reference to
    // info.
    value.textCallback = [&info](YValue&, const YString& text) {
        if (text.IsEmpty())
            return info.GetText(info.GetValue());
        if (const double typed = info.ParseText(text); !std::isnan(typed))
            info.SetLimitedValue(typed);
        return YString();
    };
}

std::unique_ptr<YValue> MakeNumber(YPluginParameterInfo& info)
{
    auto& number = info.number;
    // The value object works directly on number.value, so there is no copy to bring back.
    auto value = std::make_unique<YValueNumber<double>>(&number.value, number.minimum, number.maximum);
    const double range = number.maximum - number.minimum;
    // Steps follow the range: from 0 to 200, inc is 0.1 and maxinc is 1.
    value->inc = range * 0.0005;
    value->maxinc = range * 0.005;
    value->defaultValue = number.defaultValue;
    if (!info.format.IsEmpty())
        value->format = info.format;
    // The callback goes onto the inner value before a curve may wrap it and take it over.
    if (info.text)
        UseTextsOf(info, *value);
    if (number.curve == YPluginParameterInfo::Square)
        return std::make_unique<YValueScaleSqr>(std::move(value));
    if (number.curve == YPluginParameterInfo::FourthPower)
        return std::make_unique<YValueScalePower<4>>(std::move(value));
    return value;
}

std::unique_ptr<YValue> MakeInteger(YPluginParameterInfo& info)
{
    auto& integer = info.integer;
    auto value = std::make_unique<YValueNumber<int>>(&integer.value, integer.minimum, integer.maximum);
    value->defaultValue = integer.defaultValue;
    if (!info.format.IsEmpty())
        value->format = info.format;
    if (info.text)
        UseTextsOf(info, *value);
    return value;
}

YParameterControl MakeValueControl(YPluginParameterInfo& info, YControl& parent, YValueControlKind kind,
                                   std::unique_ptr<YValue> value)
{
    // The second field is false for controls that receive MakeCaption themselves: the knob here,
    // and the switches in CreateParameterControl.
    YParameterControl made = {nullptr, kind != YValueControlKind::Knob};
    YControlValue* control = nullptr;
    if (kind == YValueControlKind::Knob) {
        YKnob& knob = parent.Add<YKnob>(info.key);
        knob.SetKnobContent(MakeCaption(info));
        control = &knob;
    } else if (kind == YValueControlKind::Button) {
        control = &parent.Add<YValueButton>(info.key);
    } else {
        control = &parent.Add<YTracker>(info.key);
    }
    control->TakeValue(std::move(value));
    made.control = control;
    if (!info.help.IsEmpty()) {
        // Callers pass just numbers and integers, so anything else here is an integer. Its limits
        // become doubles to give both branches one type.
        const auto [minimum, maximum] = info.kind == YPluginParameterInfo::Number
                                            ? std::pair(info.number.minimum, info.number.maximum)
                                            : std::pair<double, double>(info.integer.minimum, info.integer.maximum);
        // The help is markup, so the parameter's texts are encoded before they go into it.
        const auto getText = [&info](double value) { return EncodeEntities(info.GetText(value)); };
        control->SetHelpText(info.help + Format("<p><range>Range: {0} to {1}, default {2}</range>", getText(minimum),
                                                getText(maximum), getText(info.GetDefault())));
    }
    return made;
}

YControl& MakeList(YPluginParameterInfo& info, YControl& parent)
{
    auto value = std::make_unique<YValueList>(&info.list.index, info.list.names);
    value->defaultIndex = info.list.defaultIndex;
    // Without the selector flag the names become a switcher; both controls work on the same
    // list.index.
    if (!info.list.selector) {
        YSwitcher& switcher = parent.Add<YSwitcher>(info.key);
        switcher.TakeValue(std::move(value));
        return switcher;
    }
    YSelector& selector = parent.Add<YSelector>(info.key);
    selector.TakeValue(std::move(value));
    selector.hasGradient = true;
    selector.minimalClientSize.height = SelectorHeight;
    return selector;
}

YControl& MakeSwitch(YPluginParameterInfo& info, YControl& parent)
{
    if (!info.toggle.asButton)
        return parent.Add<YCheckBox>(info.key, MakeCaption(info), &info.toggle.value);
    YButton& button = parent.Add<YButton>(info.key, MakeCaption(info));
    button.isSwitchable = true;
    // The button's switched state is bound to toggle.value, as the check box above gets it in its
    // constructor.
    button.BindSwitched(&info.toggle.value);
    return button;
}

} // namespace

YParameterControl CreateParameterControl(YPluginParameterInfo& info, YControl& parent, YValueControlKind kind)
{
    YParameterControl made = {nullptr, true};
    switch (info.kind) {
    case YPluginParameterInfo::Number:
        // Returns at once, because MakeValueControl sets a help text with the range, which the
        // plain one at the end would replace.
        return MakeValueControl(info, parent, kind, MakeNumber(info));
    case YPluginParameterInfo::Integer:
        if (!info.integer.switcher)
            return MakeValueControl(info, parent, kind, MakeInteger(info));
        {
            YSwitcher& switcher = parent.Add<YSwitcher>(info.key);
            // A switcher uses the same integer value object but ignores the requested kind.
            switcher.TakeValue(MakeInteger(info));
            made.control = &switcher;
        }
        break;
    case YPluginParameterInfo::List:
        made.control = &MakeList(info, parent);
        break;
    case YPluginParameterInfo::Switch:
        made = {&MakeSwitch(info, parent), false};
        break;
    case YPluginParameterInfo::Text:
        made.control = &parent.Add<YEdit>(info.key, info.textValue);
        break;
    default:
        // An unknown kind yields no control and must leave here, as the code below uses the
        // pointer.
        return {};
    }
    made.control->SetHelpText(info.help);
    return made;
}
