/*
 * Turns a module's descriptions into automation adapters and hands them to the plug-in's owner.
 * One Factory goes through all lists of a module, so the running index and the current group name
 * carry over from the fixed list to the extended one. Ordinary parameters are also entered in the
 * map under their index; special ones make their own adapters and have no entry. A custom
 * parameter bypasses all this and belongs to no module.
 */
#include "values/parameters/parameter_factory.h"

#include "core/exception.h"
#include "values/parameters/parameter_module.h"

#include <algorithm>

namespace {

constexpr const char* InvalidType = "Invalid plugin parameter type.";

// What all lists of one module share.
class Factory {
public:
    Factory(YAutomationOwner& owner, YParameterModule& module, YParameterMap& map, YParameterControls* const* slot,
            const YString& prefix, int lowestOrder)
        : owner_(owner), module_(module), map_(map), slot_(slot), prefix_(prefix), lowestOrder_(lowestOrder)
    {
    }

    // The extended list goes on counting where the fixed one stopped: after three descriptions,
    // its first has index 3, even if one of the three got no parameter.
    void Add(const YArray<YPluginParameterInfo*>& infos)
    {
        // Descriptions without parameter count too: module and panel know parameters by these indices.
        for (YPluginParameterInfo* info : infos)
            Add(*info, index_++);
    }

    void Add(const YArray<YPluginSpecialParameterInfo*>& infos)
    {
        for (const YPluginSpecialParameterInfo* info : infos) {
            YArray<YAutomationAdapterPtr> adapters;
            if (info->create)
                info->create(module_, adapters);
            for (YAutomationAdapterPtr& adapter : adapters) {
                adapter->group = info->GetGroupText();
                // The highest order wins: an adapter with 0 in a description with 30 gets 30, and
                // Register raises it further if the lowest order is above that.
                adapter->order = std::max(adapter->order, info->order);
                Register(std::move(adapter));
            }
        }
    }

private:
    void Add(YPluginParameterInfo& info, int index)
    {
        // Comes before the test for `exposed`, so a description that hosts don't see can still end
        // a group.
        if (info.endsGroup)
            groupName_.Clear();
        if (!info.exposed)
            return;
        switch (info.kind) {
        case YPluginParameterInfo::None:
        case YPluginParameterInfo::Text:
            return;
        case YPluginParameterInfo::Group:
            // Set before the parameter is made, so the group's own switch is listed under the
            // group's name. Without a switch the header only names what follows.
            groupName_ = info.name;
            if (!info.group.enabled)
                return;
            break;
        case YPluginParameterInfo::Number:
        case YPluginParameterInfo::Integer:
        case YPluginParameterInfo::List:
        case YPluginParameterInfo::Switch:
            break;
        // An exposed Action ends up here as well.
        default:
            throw YException(InvalidType);
        }
        YAutomationAdapterPtr parameter(new ParameterBase(owner_, module_, slot_, info, index, groupName_));
        // Must precede Register, which moves the pointer away. The map owns nothing; the entry is
        // valid as long as the adapter lives.
        map_.Insert(index, parameter.get());
        Register(std::move(parameter));
    }

    void Register(YAutomationAdapterPtr adapter)
    {
        adapter->owner = &owner_;
        adapter->idPrefix = prefix_;
        adapter->order = std::max(adapter->order, lowestOrder_);
        adapter->temporary = module_.changesParameters;
        owner_.AddAutomationAdapter(std::move(adapter));
    }

    YAutomationOwner& owner_;
    YParameterModule& module_;
    YParameterMap& map_;
    YParameterControls* const* slot_;
    // A reference, so the factory must not outlive the caller's string. It lives only within
    // CreateParameters.
    const YString& prefix_;
    const int lowestOrder_;
    YString groupName_;
    int index_ = 0;
};

} // namespace

void YParameterMap::Insert(int index, YAutomationAdapter* parameter)
{
    // Indices without parameter leave gaps, for which Find has to answer null. The index must not
    // be negative.
    if (index >= parameters_.Count())
        parameters_.Resize(index + 1);
    parameters_[index] = parameter;
}

YAutomationAdapter* YParameterMap::Find(int index) const
{
    return index >= 0 && index < parameters_.Count() ? parameters_[index] : nullptr;
}

void CreateParameters(YAutomationOwner& owner, YLock& parameterLock, YParameterModule& module, YParameterMap& map,
                      YParameterControls* const* slot, const YString& prefix, int lowestOrder)
{
    // Comes first, because the adapters made below reach the lock through the module.
    module.lock = &parameterLock;
    map.Clear();
    Factory factory(owner, module, map, slot, prefix, lowestOrder);
    // Parameters of equal order are listed as they are made, so swapping these calls would move
    // them in hosts' lists.
    factory.Add(module.parameters);
    if (module.changesParameters)
        factory.Add(module.extendedParameters);
    factory.Add(module.specialParameters);
    if (module.changesParameters)
        factory.Add(module.extendedSpecialParameters);
}

ParameterBaseCustom& CreateCustomParameter(YAutomationOwner& owner, YPluginParameterInfo& info)
{
    // Relies on Number, Integer, List and Switch standing next to each other in the enumeration.
    if (info.kind < YPluginParameterInfo::Number || info.kind > YPluginParameterInfo::Switch)
        throw YException(InvalidType);
    auto* const parameter = new ParameterBaseCustom(&owner, info);
    owner.AddAutomationAdapter(YAutomationAdapterPtr(parameter));
    // The owner holds the parameter by now; the reference is good only while it keeps it.
    return *parameter;
}
