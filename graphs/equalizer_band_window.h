#pragma once

#include "core/containers.h"
#include "dsp/equalizer.h"
#include "graphics/bitmap.h"
#include "gui/caption_button.h"
#include "gui/panel.h"
#include "values/unit_values.h"
#include "values/value_list.h"
#include "widgets/value_rows.h"

#include <array>
#include <deque>
#include <vector>

class YButton;

// All settings of one band of an equalizer. Changes are in the band at once.
class YEqualizerBandWindow final : public YWindow {
public:
    using BandPoint = YEqualizerBase::BandPoint;

    // The band stays the caller's. OnChange tells of each change.
    YEqualizerBandWindow(YControl* owner, BandPoint& band, int index, YValueControlKind kind);

    // The band was changed elsewhere.
    void Refresh() override;

    // Of a knob that is held.
    YEvent<YOnNotifyParams> OnGestureBegin;
    YEvent<YOnNotifyParams> OnGestureEnd;

private:
    static constexpr int TypeCount = 9;

    void AddTypes(YControl& page);
    YControl& AddPanel(YControl& settings, const char* name, const char* help);
    void AddGeneral(YControl& settings);
    void AddHarmonics(YControl& settings);
    YControlValue& AddValue(YControl& panel, const char* name, const char* label, const char* help, YValue& value);
    void AddControl(YControlValue& control, const char* help);
    void NameTypes();
    void Tell();

    void HearValue(const YOnNotifyParams&) { Tell(); }
    void HearTypeDoubleClick(const YOnClickParams&) { EndModal(1); }
    void HearInvert(const YOnItemParams<YCaptionButton*>&);
    void HearLinear(const YOnItemParams<YCaptionButton*>&) { Tell(); }
    void HearCopy(const YOnItemParams<YCaptionButton*>&);
    void HearPaste(const YOnItemParams<YCaptionButton*>&);
    void HearGestureBegin(const YOnNotifyParams&) { OnGestureBegin.Send({this}); }
    void HearGestureEnd(const YOnNotifyParams&) { OnGestureEnd.Send({this}); }

    BandPoint& band_;
    const YValueControlKind kind_;
    std::array<YBitmap, TypeCount> typePictures_;
    std::array<YButton*, TypeCount> typeButtons_ = {};
    std::deque<YCaptionButtons> captionButtons_; // of the window and its panels

    YValueFrequencyLog frequency_;
    YValueQ q_;
    YValueNumber<double> gain_;
    YStringList orderTexts_; // slopes, which depend on the type
    int namedOrder_ = -1;    // in the names of the types
    YValueList order_;
    YValuePercents depth_;
    YValueNumber<double> semitones_;
    YValueNumber<int> maximalCount_;
    YControl* gainControl_ = nullptr;
    YControl* qControl_ = nullptr;
    YControl* orderControl_ = nullptr;
    std::vector<YControl*> controls_;
};
