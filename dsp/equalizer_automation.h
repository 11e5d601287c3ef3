#pragma once

#include "dsp/equalizer.h"
#include "values/parameters/automation_adapter.h"
#include "values/parameters/parameter_module.h"

// Seven host parameters for each band of an equalizer.
class YEqualizerBase::AutomationAdapterType final : public YAutomationAdapter {
public:
    enum Parameter { Enable, Frequency, Gain, Q, Type, Harmonics, Semitones, ParameterCount };

    // Both stay as long as the adapter; the module's lock guards the equalizer.
    AutomationAdapterType(YEqualizerProcessor& equalizer, YParameterModule& module);

    YString GetParameterName(int index) const override;
    YString GetParameterGroup(int index) const override;
    YString GetParameterValueName(int index) const override { return GetPositionText(index, GetParameter(index)); }
    YAutomationAdapter::Type GetParameterType(int index) const override;
    void ConnectEditor() override { TakeShownPositions(); }
    void UpdateControls() override
    {
        TakeShownPositions();
        OnChange.Send({this});
    }

    // Others than the editor may have changed the bands; sent on the editor's thread. Its owner then reads the
    // equalizer under the module's lock and shows it: the editor has a copy, and the next edit would bring the old
    // values back. After an edit the owner takes the copy over and calls SendEditedAutomation.
    YEvent<YOnNotifyParams> OnChange;

private:
    void StorePosition(int index, double position, bool silent) override;
    double ReadPosition(int index) const override;
    double ReadDefaultPosition(int index) const override;
    YString GetPositionText(int index, double position) const override;
    double ParsePosition(int index, const YString& text) const override;

    YEqualizerProcessor& equalizer_;
    YParameterModule& module_;
};
