#pragma once

#include "core/containers.h"
#include "values/parameters/parameters.h"

#include <functional>

class YLock;

// Something that a module lets hosts move as a whole set of parameters: a generator, an envelope.
struct YPluginSpecialParameterInfo {
    YString name;
    YString innerGroup;
    YString outerGroup;
    int order = FirstParameters;
    // Adds the adapters of the set to the list. It may lend one that the module keeps.
    std::function<void(YParameterModule& module, YArray<YAutomationAdapterPtr>& adapters)> create;

    YString GetGroupText() const { return JoinWithDash(outerGroup, innerGroup); }
};

// A module's ordinary parameters, by the places of their descriptions in its lists.
class YParameterMap {
public:
    void Clear() { parameters_.Clear(); }
    void Insert(int index, YAutomationAdapter* parameter);
    // Null for a description without parameter.
    YAutomationAdapter* Find(int index) const;

private:
    YArray<YAutomationAdapter*> parameters_;
};

// Makes parameters of a module's descriptions and adds them to the plug-in, which sorts and counts them afterwards.
// From then on the module uses the plug-in's parameter lock. The slot holds the parameter panel while there is one. No
// parameter gets an order below the lowest.
void CreateParameters(YAutomationOwner& owner, YLock& parameterLock, YParameterModule& module, YParameterMap& map,
                      YParameterControls* const* slot, const YString& prefix, int lowestOrder = FirstParameters);

// Makes a parameter of a description that the plug-in owns: a number, an integer, a list or a switch.
ParameterBaseCustom& CreateCustomParameter(YAutomationOwner& owner, YPluginParameterInfo& info);
