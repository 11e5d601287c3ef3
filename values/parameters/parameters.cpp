/*
 * Connects a parameter description to the automation interface by translating between positions
 * and the description's values. Writes go through StorePosition, which converts the position,
 * stores it and ends in OnStored, where the two derived classes differ: one reports to its module,
 * the other to its callback and event. UpdateControls is the separate step that brings the editor
 * up to date.
 */
#include "values/parameters/parameters.h"

#include "values/parameters/parameter_module.h"

#include <cmath>

ParameterMainBase::ParameterMainBase(YAutomationOwner* owner, YPluginParameterInfo& info, const YString& groupName)
    : info_(info), groupName_(groupName)
{
    this->owner = owner;
    order = info.order;
}

YString ParameterMainBase::GetParameterGroup(int) const
{
    return JoinWithDash(JoinWithDash(group, info_.GetSection()), groupName_);
}

YString ParameterMainBase::GetParameterValueName(int) const
{
    return info_.GetText(info_.GetValue());
}

YAutomationAdapter::Type ParameterMainBase::GetParameterType(int) const
{
    switch (info_.kind) {
    case YPluginParameterInfo::Integer:
        return Integer;
    case YPluginParameterInfo::List:
        return Enumeration;
    case YPluginParameterInfo::Switch:
    case YPluginParameterInfo::Group:
        return staysBehind ? Integer : Switch;
    default:
        return Continuous;
    }
}

bool ParameterMainBase::IsParameterInterpolated(int) const
{
    return info_.CanInterpolate();
}

bool ParameterMainBase::SetParameterInterpolation(int, bool on)
{
    info_.SetInterpolating(on);
    return true;
}

void ParameterMainBase::StorePosition(int, double position, bool silent)
{
    const double value = info_.FromPosition(position);
    // Only the ramp itself is silent while it runs. Everybody else sets the target.
    if (silent && info_.interpolating)
        info_.SetInterpolatedValue(value);
    else
        info_.SetValue(value);
    OnStored(silent);
}

double ParameterMainBase::ReadPosition(int) const
{
    return info_.ToPosition(info_.GetValue());
}

double ParameterMainBase::ReadDefaultPosition(int) const
{
    return info_.ToPosition(info_.GetDefault());
}

YString ParameterMainBase::GetPositionText(int, double position) const
{
    return info_.GetText(info_.FromPosition(position));
}

double ParameterMainBase::ParsePosition(int, const YString& text) const
{
    const double value = info_.ParseText(text);
    // NaN marks text that couldn't be read, so it is handed on as it is and not turned into a
    // position.
    return std::isnan(value) ? value : info_.ToPosition(value);
}

ParameterBase::ParameterBase(YAutomationOwner& owner, YParameterModule& module, YParameterControls* const* slot,
                             YPluginParameterInfo& info, int index, const YString& groupName)
    : ParameterMainBase(&owner, info, groupName), module_(module), slot_(slot), index_(index)
{
}

// Silent stores, such as the steps of a ramp, stop here and reach neither the module nor the
// editor. The value is already stored when the module hears of it, and the release order lets a
// thread that sees the flag with an acquire load see that value too.
void ParameterBase::OnStored(bool silent)
{
    if (silent)
        return;
    module_.OnParameterChange(index_);
    if (info_.needsModuleUpdate)
        module_.parametersChanged.store(true, std::memory_order_release);
    if (slot_)
        NeedUpdateEditor();
}

void ParameterBase::UpdateControls()
{
    // Without a slot there is never a panel to refresh; with one, the pointer in it may still be
    // null, so it is read anew on each call.
    YParameterControls* const controls = slot_ ? *slot_ : nullptr;
    if (!controls)
        return;
    // The switch of a group shows or hides its parameters.
    if (info_.kind == YPluginParameterInfo::Group)
        controls->Relayout();
    else
        controls->RefreshBoundParameter(index_);
}

// The callback runs for silent stores as well, on the storing thread, so its handlers have to suit
// the audio thread. The editor is asked for an update only if changeEvent has handlers.
void ParameterBaseCustom::OnStored(bool silent)
{
    if (!silent && changeEvent.HasHandlers())
        NeedUpdateEditor();
    changeCallback.Call({.sender = static_cast<YAutomationAdapter*>(this)});
}

void ParameterBaseCustom::UpdateControls()
{
    changeEvent.Post(YEventProcessor::Global(), {.sender = static_cast<YAutomationAdapter*>(this)});
}
