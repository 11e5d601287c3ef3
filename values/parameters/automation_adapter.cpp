/*
 * Stands between a run of parameters and the host. Incoming positions are limited to 0 to 1 before
 * StorePosition gets them, and what ReadPosition answers is limited as well. On the way out
 * `baseIndex` turns an index of the run into one of the host, and without an owner nothing is
 * sent. The positions last shown are kept, so that SendEditedAutomation can send just what
 * changed.
 */
#include "values/parameters/automation_adapter.h"

#include "core/exception.h"
#include "core/random.h"
#include "values/unit_texts.h"

#include <algorithm>
#include <cmath>

namespace {

double LimitPosition(double position)
{
    // Clamping alone would let a NaN through, as it compares false with both bounds.
    return std::isnan(position) ? 0 : std::clamp(position, 0.0, 1.0);
}

} // namespace

void YAutomationAdapterRelease::operator()(YAutomationAdapter* adapter) const
{
    // The flag is read at release, so a borrowed adapter must outlive its entry in the list.
    if (adapter->owned)
        delete adapter;
}

void YAutomationAdapter::SetParameter(int index, double position, bool silent)
{
    // Checked before limiting, which would turn a NaN into 0 and move the parameter there.
    if (!std::isnan(position))
        StorePosition(index, LimitPosition(position), silent);
}

void YAutomationAdapter::SetParameterIfChanged(int index, double position, bool silent)
{
    if (!(std::abs(position - GetParameter(index)) < 1e-50))
        SetParameter(index, position, silent);
}

double YAutomationAdapter::GetParameter(int index) const
{
    return LimitPosition(ReadPosition(index));
}

double YAutomationAdapter::GetParameterDefaultValue(int index) const
{
    return LimitPosition(ReadDefaultPosition(index));
}

YString YAutomationAdapter::GetParameterID(int index) const
{
    return JoinWithDash(JoinWithDash(idPrefix, GetParameterGroup(index)), GetParameterName(index));
}

YString YAutomationAdapter::GetShortParameterID(int index) const
{
    return JoinWithDash(idPrefix, GetParameterName(index));
}

YString YAutomationAdapter::GetParameterValueNameFrom01(int index, double position) const
{
    return GetPositionText(index, LimitPosition(position));
}

double YAutomationAdapter::ParseParameterValueName(int index, const YString& text) const
{
    const double position = ParsePosition(index, ToPlainNumbers(text));
    return std::isnan(position) ? position : LimitPosition(position);
}

void YAutomationAdapter::Randomize(double amount)
{
    if (!CanRandomize())
        return;
    for (int i = 0; i < count; ++i) {
        const double random = DrawRandomFraction();
        // With amount 0.2 a draw of 0.75 moves the parameter by (0.75 - 0.5) * 2 * 0.2 = 0.1;
        // SetParameter cuts off what leaves the range.
        SetParameter(i, amount >= 1 ? random : GetParameter(i) + (random - 0.5) * 2 * amount, true);
    }
}

void YAutomationAdapter::SendAutomation(int index)
{
    Guarded("YAudioPlugin::AutomationAdapter::SendAutomation", [&] {
        if (owner)
            owner->SendAutomation(baseIndex + index, owner->GetParameter(baseIndex + index));
    });
}

void YAutomationAdapter::SendAutomationValue(int index, double position)
{
    Guarded("YAudioPlugin::AutomationAdapter::SendAutomationValue", [&] {
        if (owner)
            owner->SendAutomation(baseIndex + index, position);
    });
}

void YAutomationAdapter::SendAutomationValueWithChange(int index, double position)
{
    // A slightly different value goes first, so that the second one is a change. Near 0 it lies
    // above to stay in range: 0 is sent as 1e-10, then 0.
    SendAutomationValue(index, position > 1e-10 ? position - 1e-10 : position + 1e-10);
    SendAutomationValue(index, position);
}

void YAutomationAdapter::SendAllAutomation()
{
    Guarded("YAudioPlugin::AutomationAdapter::SendAllAutomation", [&] {
        for (int i = 0; owner && i < count; ++i)
            owner->SendAutomation(baseIndex + i, owner->GetParameter(baseIndex + i));
    });
}

void YAutomationAdapter::TakeShownPositions()
{
    shownPositions_.clear();
    for (int i = 0; i < count; ++i)
        shownPositions_.push_back(GetParameter(i));
}

void YAutomationAdapter::SendEditedAutomation(int end)
{
    // Copied because TakeShownPositions replaces them. If 0.2, 0.5, 0.7 were shown and 0.2, 0.6,
    // 0.9 are present, an `end` of 2 sends only 0.6 for index 1. Before anything was shown,
    // nothing is sent.
    const std::vector<double> before = shownPositions_;
    TakeShownPositions();
    for (size_t i = 0; i < std::min(before.size(), static_cast<size_t>(end)); ++i) {
        if (shownPositions_[i] != before[i])
            SendAutomationValue(static_cast<int>(i), shownPositions_[i]);
    }
}

void YAutomationAdapter::BeginGesture(int index)
{
    Guarded("YAudioPlugin::AutomationAdapter::BeginGesture", [&] {
        if (owner)
            owner->BeginGesture(baseIndex + index);
    });
}

void YAutomationAdapter::EndGesture(int index)
{
    Guarded("YAudioPlugin::AutomationAdapter::EndGesture", [&] {
        if (owner)
            owner->EndGesture(baseIndex + index);
    });
}

double YAutomationAdapter::ParsePosition(int, const YString& text) const
{
    // Takes the number in the text as the position itself; a class whose texts use another scale
    // has to override this.
    return ParseNumber(text);
}
