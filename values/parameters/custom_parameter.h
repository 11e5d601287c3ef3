#pragma once

#include "values/callback.h"
#include "values/parameters/parameters.h"

// A parameter that belongs to no module. Whoever made the description hears of its changes, on the thread that changes
// it; handlers stay as long as the parameter.
class ParameterBaseCustom : public ParameterMainBase {
public:
    ParameterBaseCustom(YAutomationOwner* owner, YPluginParameterInfo& info, const YString& groupName = {})
        : ParameterMainBase(owner, info, groupName)
    {
        info.customParameter = this;
    }

    YCallback<YPluginParameterInfo&> changed;

private:
    void OnStored(bool silent) override
    {
        if (silent)
            return;
        changed.Call(info_);
        NeedUpdateEditor();
    }
};
