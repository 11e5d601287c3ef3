#pragma once

#include "graphs/areas_graph.h"
#include "graphs/equalizer_graphs.h"
#include "gui/control.h"
#include "widgets/value_rows.h"

class YEqualizerBandWindow;

// Edits an equalizer of its own: its bands as points over the response that they make, each with a window of settings.
// OnChange tells of a person's changes; the owner then takes the settings over into the sound.
class YEqualizerEditor final : public YControl {
public:
    explicit YEqualizerEditor(YControl* parent, const YString& name = {});
    ~YEqualizerEditor() override;

    // Also while a band is held, as when a host moves others. The response belongs to the rate at which it runs.
    void Show(const YEqualizerBase& settings, double sampleRate);
    const YEqualizerBase& GetSettings() const { return equalizer_; }
    // Of one band; another one takes its place.
    void OpenBandWindow(int band);
    YEqualizerBandWindow* GetBandWindow() const { return bandWindow_.get(); }

    YValueControlKind controlKind = YValueControlKind::Tracker; // in the window

    // Of a band or a setting that is held.
    YEvent<YOnNotifyParams> OnGestureBegin;
    YEvent<YOnNotifyParams> OnGestureEnd;

private:
    void Apply();
    void HearBand(const YOnItemParams<int>&);
    void HearRightClick(const YOnItemParams<int>& params) { OpenBandWindow(params.item); }
    void HearChange(const YOnNotifyParams&) { Apply(); }
    void HearGestureBegin(const YOnNotifyParams&) { OnGestureBegin.Send({this}); }
    void HearGestureEnd(const YOnNotifyParams&) { OnGestureEnd.Send({this}); }

    YEqualizerProcessor equalizer_;
    YPullPointGraph bands_;
    YAutoListenGraph listening_;
    YEqualizerResponseGraph response_;
    YAreasGraph areas_;
    YGraphEditor& editor_;
    std::unique_ptr<YEqualizerBandWindow> bandWindow_;
};
