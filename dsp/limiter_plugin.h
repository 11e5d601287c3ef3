#pragma once

#include "dsp/fading_value.h"
#include "dsp/plugin.h"
#include "dsp/saturation_curve.h"

// The master module "Saturation": shapes the sum of the bands, adds even harmonics, mixes in the dry signal and keeps
// the result below the ceiling.
class YLimiterAudioEffectPlugin final : public YAudioEffectPlugin {
public:
    // In the hosts' lists a new one stands last: see YParameterOrder.
    enum Parameter { Ceiling, DryWet, Threshold, EvenHarmonics, Mode, ParameterCount };

    YLimiterAudioEffectPlugin();

    void SetFormat(int channels, double sampleRate) override;
    void Reset() override;
    void UpdateParameters() override;
    void Process(const float* const* inputs, float* const* outputs, int count) override;
    double GetCeilingGain() const override { return ceiling_.Get(); }

private:
    YPluginParameterInfo infos_[ParameterCount];
    YFadingValue<YSaturationCurve> curve_;
    YGlide ceiling_;
    YGlide wet_;
    YGlide harmonics_;
};

extern "C" [[gnu::visibility("default")]] intptr_t YLimiterAudioEffectPluginInterface(void* module, int request,
                                                                                      const YCallbackArgs& arguments);
