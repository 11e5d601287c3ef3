#pragma once

#include "values/callback.h"
#include "values/parameters/automation_adapter.h"
#include "values/parameters/parameter_info.h"

class YParameterModule;

// The editor's controls, as parameters see them.
class YParameterControls {
public:
    virtual void RefreshBoundParameter(int index) = 0;
    virtual void Relayout() = 0;
    virtual void Actualise() = 0;

protected:
    ~YParameterControls() = default;
};

// One parameter over a description of any kind.
class ParameterMainBase : public YAutomationAdapter {
public:
    ParameterMainBase(YAutomationOwner* owner, YPluginParameterInfo& info, const YString& groupName);

    YString GetParameterName(int) const override { return info_.name; }
    YString GetParameterGroup(int) const override;
    YString GetParameterValueName(int) const override;
    Type GetParameterType(int) const override;
    bool IsParameterInterpolated(int) const override;
    bool SetParameterInterpolation(int, bool on) override;
    bool CanRandomize() const override { return info_.randomizable; }

protected:
    virtual void OnStored(bool silent) = 0;

    void StorePosition(int, double position, bool silent) override;
    double ReadPosition(int) const override;
    double ReadDefaultPosition(int) const override;
    YString GetPositionText(int, double position) const override;
    double ParsePosition(int, const YString& text) const override;

    YPluginParameterInfo& info_;

private:
    YString groupName_;
};

// A parameter of an effect module. The slot points at the plug-in's variable that holds the parameter panel while there
// is one.
class ParameterBase : public ParameterMainBase {
public:
    ParameterBase(YAutomationOwner& owner, YParameterModule& module, YParameterControls* const* slot,
                  YPluginParameterInfo& info, int index, const YString& groupName);

    void Randomize(double amount) override { info_.Randomize(amount); }
    void UpdateControls() override;

private:
    void OnStored(bool silent) override;

    YParameterModule& module_;
    YParameterControls* const* slot_;
    int index_; // in the module's lists
};

// A parameter over a description that the plug-in itself owns. Senders are the parameter, as a YAutomationAdapter*.
class ParameterBaseCustom : public ParameterMainBase {
public:
    ParameterBaseCustom(YAutomationOwner* owner, YPluginParameterInfo& info) : ParameterMainBase(owner, info, {})
    {
        info.customParameter = this;
    }

    void UpdateControls() override;

    // At once and after every change, on whatever thread: the audio thread too.
    YCallback<YOnNotifyParams> changeCallback;
    // Later, on the editor's thread, when a change wasn't silent.
    YEvent<YOnNotifyParams> changeEvent;

private:
    void OnStored(bool silent) override;
};
