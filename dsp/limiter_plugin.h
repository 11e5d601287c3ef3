#pragma once

#include "dsp/plugin.h"
#include "dsp/saturation_curve.h"

// The master module "Saturation": shapes the sum of the bands, adds even harmonics, mixes in the dry signal and keeps
// the result below the ceiling.
class YLimiterAudioEffectPlugin final : public YAudioEffectPlugin {
public:
    enum Parameter { Ceiling, DryWet, Threshold, EvenHarmonics, Mode, ParameterCount };

    YLimiterAudioEffectPlugin();

    void SetFormat(int channels, double sampleRate) override;
    void Reset() override { hasPlayed_ = false; }
    void UpdateParameters() override;
    void Process(const float* const* inputs, float* const* outputs, int count) override;
    // The highest level that the last block could reach.
    double GetCeilingGain() const { return ceilingGain_; }

private:
    struct Shape {
        int mode = -1;
        double knee = -1;
        bool operator==(const Shape&) const = default;
    };

    YPluginParameterInfo infos_[ParameterCount];
    Shape shape_; // of the last update
    // The curve last heard, and the one that the next block fades to.
    YSaturationCurve curves_[2];
    int heard_ = 0;
    bool hasNewCurve_ = false;
    bool hasPlayed_ = false;
    YShared<double> ceilingGain_ = 1;
};

extern "C" [[gnu::visibility("default")]] intptr_t YLimiterAudioEffectPluginInterface(void* module, int request,
                                                                                      const YCallbackArgs& arguments);
