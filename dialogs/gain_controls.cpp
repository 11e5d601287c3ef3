/*
 * Builds the controls for four plug-in parameters and passes changes between them and the plug-in.
 * Add ties a control to its parameter in gains_, and Find uses that table to turn the sender of an
 * event back into the pair. A change in a control goes to the plug-in and then out as automation;
 * a change reported by the parameter only refreshes the control. Without a customParameter, just
 * the call to the plug-in remains.
 */
#include "dialogs/gain_controls.h"

#include "core/format.h"
#include "gui/grid_layout.h"
#include "gui/static.h"
#include "plugin/crestura_plugin.h"
#include "widgets/knob.h"
#include "widgets/parameter_control.h"

struct YGainControls::Look {
    const char* name;
    const char* text;
    int knobSpan;    // of the grid's four columns
    int labeledSpan; // beside the label's column
    bool isBold;
    const char* help;
};

YGainControls::YGainControls(YArbenloAudioEffectPlugin& plugin, YControl& parent, YValueControlKind kind)
    : plugin_(plugin), parent_(parent), kind_(kind)
{
}

void YGainControls::Add(YLayoutGrid& grid, const Look& look, YPluginParameterInfo& info)
{
    const YSharedContentData text = {Translate(look.text), YTextLayout::OneLine};
    // The key goes into the plug-in's own record, before the control is made from that record.
    info.key = look.name;
    YControl& control = *CreateParameterControl(info, parent_, kind_).control;
    const int span = kind_ == YValueControlKind::Knob ? look.knobSpan : look.labeledSpan;
    // The cast holds as long as CreateParameterControl makes a YKnob for this kind. A knob carries
    // its caption itself, so isBold has no effect on it.
    if (kind_ == YValueControlKind::Knob) {
        static_cast<YKnob&>(control).SetKnobContent(text);
        grid.AddControl(control);
    } else {
        YStatic& label = AddLabeledControl(parent_, text, control);
        if (look.isBold)
            label.SetFont(YStdFont::Bold);
    }
    grid.SetControlSpan(control, span, true);
    control.SetHelpText(look.help);
    control.OnChange.AddHandler(*this, &YGainControls::HearControl);
    if (auto* const value = dynamic_cast<YControlValue*>(&control)) {
        value->OnGestureBegin.AddHandler(*this, &YGainControls::HearGestureBegin);
        value->OnGestureEnd.AddHandler(*this, &YGainControls::HearGestureEnd);
    }
    gains_.push_back({&info, &control});
    if (info.customParameter)
        info.customParameter->changeEvent.AddHandler(*this, &YGainControls::HearHost);
}

// As knobs the two take 2 + 1 of the four columns. Labelled, each needs one more for its label: 1
// + 3 fills the first row and 1 + 2 leaves a column free in the second.
void YGainControls::AddInputAndOutput(YLayoutGrid& grid)
{
    Add(grid,
        {"InputGain.Editor", "Input gain", 2, 3, true,
         "<name>Input gain</name> defines power modification applied on the incoming signal, before it is split into "
         "bands."},
        plugin_.GetInputGain());
    Add(grid,
        {"OutputGain.Editor", "Output gain", 1, 2, true,
         "<name>Output gain</name> defines gain applied on the output signal, right after it is summed from the "
         "bands, before the signal is passed into the saturator. By increasing this value you can get more "
         "saturation, hence the sound will be louder and still won't get above the 0dB limit."},
        plugin_.GetOutputGain());
}

// Both forms fill the grid: 2 + 2 as knobs, and 1 + 3 in each row with labels.
void YGainControls::AddTemporaryAndSlope(YLayoutGrid& grid)
{
    Add(grid,
        {"TempGain.Editor", "Temp gain", 2, 3, false,
         "<name>Temp gain</name> defines temporary power modification applied on the input signal and then reversed "
         "on the output. You can do the same effect by setting <reference>Input gain</reference> to a value "
         "<value>g</value> and <reference>Output gain</reference> to value <value>-g</value>."},
        plugin_.GetTemporaryGain());
    Add(grid,
        {"LimiterSlope.Editor", "Slope", 2, 3, false,
         "<name>Slope</name> defines balance between band thresholds therefore it basically defines resulting sound "
         "character. Negative value provides more energy for bass frequencies, which is often desirable."},
        plugin_.GetSlope());
}

void YGainControls::Refresh() const
{
    for (const Gain& gain : gains_)
        gain.control->Refresh();
}

// --- Changes

const YGainControls::Gain* YGainControls::Find(const void* sender) const
{
    for (const Gain& gain : gains_) {
        // Plain addresses are compared, so a sender has to be given as the YControl or the custom
        // parameter itself; a pointer to another base class could differ.
        if (gain.control == sender || static_cast<void*>(gain.info->customParameter) == sender)
            return &gain;
    }
    return nullptr;
}

void YGainControls::HearControl(const YOnNotifyParams& params)
{
    const Gain* const gain = Find(params.sender);
    if (!gain)
        return;
    // The plug-in learns of the change before any automation is sent.
    plugin_.OnBandParametersChanged();
    if (gain->info->customParameter)
        gain->info->customParameter->SendAllAutomation();
}

void YGainControls::HearGestureBegin(const YOnNotifyParams& params)
{
    if (const Gain* const gain = Find(params.sender); gain && gain->info->customParameter)
        gain->info->customParameter->BeginGesture(0);
}

void YGainControls::HearGestureEnd(const YOnNotifyParams& params)
{
    if (const Gain* const gain = Find(params.sender); gain && gain->info->customParameter)
        gain->info->customParameter->EndGesture(0);
}

// Calls neither OnBandParametersChanged nor SendAllAutomation: the parameter has changed already,
// and the control only has to show it.
void YGainControls::HearHost(const YOnNotifyParams& params)
{
    if (const Gain* const gain = Find(params.sender))
        gain->control->Refresh();
}
