/*
 * Shapes a signal with a saturation curve, adds even harmonics, mixes in the dry signal and
 * applies the ceiling last. UpdateParameters builds the curve from mode and threshold and hands it
 * over; Process fades from the old curve to the new one. The other three parameters are read at
 * each call of Process and glide to their new values. All channels share the same fade and glides,
 * which are therefore taken once per call, before the loop over the channels.
 */
#include "dsp/limiter_plugin.h"

#include "core/sync.h"
#include "dsp/decibels.h"
#include "dsp/vectorized.h"
#include "values/parameters/parameter_texts.h"

#include <algorithm>
#include <cmath>

namespace {

// The position in this list is the mode given to the curve, so the order must follow the modes of
// YSaturationCurve. The assertion only checks the number.
constexpr const char* ModeNames[] = {"Soft 1", "Soft 2", "Soft 3", "Soft 4", "Clip 1", "Clip 2", "Clip 3"};
static_assert(std::size(ModeNames) == YSaturationCurve::Straight);

// The settings for one run of samples. At(i) counts from the first sample of that run.
struct Mix {
    YLine wet;
    YLine harmonics;
    YLine ceiling;
    double limit; // infinite where nothing can pass full scale
};

[[gnu::always_inline]] inline void MixOutput(const float* in, const double* shaped, float* out, int count, Mix mix)
{
    for (int i = 0; i < count; ++i) {
        const double x = in[i];
        const double y = shaped[i];
        const double wet = mix.wet.At(i);
        // The harmonics point upwards. From what is far over full scale they would turn negative peaks over.
        const double bend = y - std::clamp(x, -1.0, 1.0);
        // The square of bend has the same sign for both halves of a wave, which makes them
        // unequal. With harmonics at 1, 0.5 shaped to 0.8 becomes 0.89, but -0.5 shaped to -0.8
        // becomes -0.71.
        double mixed = (y + bend * bend * mix.harmonics.At(i)) * wet + x * (1 - wet);
        // Limited before the ceiling is applied, so that with a limit of 1 no peak exceeds the
        // ceiling, even if the dry share is far over full scale.
        mixed = mixed < mix.limit ? mixed : mix.limit;
        mixed = mixed > -mix.limit ? mixed : -mix.limit;
        out[i] = static_cast<float>(mixed * mix.ceiling.At(i));
    }
}

} // namespace

YLimiterAudioEffectPlugin::YLimiterAudioEffectPlugin()
{
    infos_[Ceiling].SetFloat("Ceiling", "OutputGain",
                             "<name>Ceiling</name> defines gain applied on the output after the saturation, hence this "
                             "is the maximal level the output can reach.",
                             -24, 0, 0, "{+0.2} dB");
    // Process reads this value itself, as it does those of the dry/wet and the harmonics.
    // Threshold and mode don't get this line, since their curve is built in UpdateParameters.
    infos_[Ceiling].needsModuleUpdate = false;
    infos_[Ceiling].randomizable = false;
    infos_[Ceiling].outputGain = true;

    infos_[DryWet].SetFloat("Dry/wet", "depth",
                            "<name>Dry/wet</name> defines ratio between dry and wet signals. 100% means fully "
                            "processed, 0% means no processing at all.",
                            0, 1, 0.2, {}, FormatPercentCallback);
    infos_[DryWet].needsModuleUpdate = false;
    infos_[DryWet].boldLabel = true;

    infos_[Threshold].SetFloat("Threshold", "threshold",
                               "<name>Threshold</name> determines minimal signal level, when the effect starts to "
                               "apply. By lowering the threshold you increase loudness and also distortion.",
                               1e-40, 1, 1e-40, {}, FormatGainRootCallback);
    infos_[Threshold].boldLabel = true;

    infos_[EvenHarmonics].SetFloat(
        "Even harmonics", "evenharmonics",
        "<name>Even harmonics</name> determines amount of even harmonics added to the signal in addition to the main "
        "saturation. Amount of the harmonics is dependent on the saturation signal.",
        0, 5, 0.5, {}, FormatPercentCallback);
    infos_[EvenHarmonics].needsModuleUpdate = false;

    infos_[Mode].SetList(
        "Mode", "mode",
        "<name>Mode</name> defines limiting shape. From <value>Soft 1</value> to <value>Clip 3</value> the sound "
        "gets louder and rougher: quiet sounds are raised more, and overtones grow.",
        ModeNames, 0);

    for (YPluginParameterInfo& info : infos_)
        parameters.Add(&info);
}

void YLimiterAudioEffectPlugin::SetFormat(int channels, double sampleRate)
{
    YAudioEffectPlugin::SetFormat(channels, sampleRate);
    Reset();
}

void YLimiterAudioEffectPlugin::Reset()
{
    curve_.Reset();
    for (YGlide* glide : {&ceiling_, &wet_, &harmonics_})
        glide->Reset();
}

void YLimiterAudioEffectPlugin::UpdateParameters()
{
    const YLockGuard guard(lock);
    // Without a format there is no curve to prepare yet.
    if (sampleRate_ <= 0)
        return;
    const double threshold = infos_[Threshold].GetEffectiveValue();
    YSaturationCurve curve;
    // The parameter holds the root of the threshold: 0.5 stands for a level of 0.25, about -12 dB.
    curve.Setup(static_cast<int>(infos_[Mode].GetValue()), threshold * threshold);
    curve_.Set(curve);
}

void YLimiterAudioEffectPlugin::Process(const float* const* inputs, float* const* outputs, int count)
{
    if (count <= 0)
        return;
    const YLine weight = curve_.Take(count, sampleRate_);
    const bool isFading = !weight.IsFull();

    Mix mix;
    mix.wet = wet_.MoveTo(infos_[DryWet].number.value, count, sampleRate_);
    mix.harmonics = harmonics_.MoveTo(infos_[EvenHarmonics].number.value, count, sampleRate_);
    // A resting remainder this small counts as none, so that it doesn't keep the limit below at 1.
    if (mix.harmonics.step == 0 && mix.harmonics.start <= 1e-5)
        mix.harmonics.start = 0;
    // Fully wet and without harmonics the output is the curve alone. A dry share or added
    // harmonics can go beyond full scale and need the limit.
    mix.limit = mix.wet.IsFull() && mix.harmonics.IsOff() ? INFINITY : 1;
    mix.ceiling = ceiling_.MoveTo(DecibelsToGain(infos_[Ceiling].number.value), count, sampleRate_);

    // The buffers on the stack have a fixed size, so a call of any length is worked through in
    // pieces of at most this many samples.
    constexpr int LongestPiece = 256;
    double shaped[LongestPiece];
    double oldShaped[LongestPiece];
    for (int channel = 0; channel < channels_; ++channel) {
        for (int done = 0; done < count; done += LongestPiece) {
            const int piece = std::min(count - done, LongestPiece);
            const float* in = inputs[channel] + done;
            // The curve works in place, while the untouched input is still needed for the old
            // curve and the dry share.
            std::copy_n(in, piece, shaped);
            curve_.Get().Process(shaped, piece);
            if (isFading) {
                std::copy_n(in, piece, oldShaped);
                curve_.GetOld().Process(oldShaped, piece);
                // The faded signal is taken from oldShaped below, so the order of the two buffers
                // matters.
                RunVectorized<Fade<double>>(oldShaped, shaped, piece, weight.After(done));
            }
            // The lines begin at the first sample of the call, so each piece gets a copy moved on
            // by done, 256 for the second one. mix itself must stay as it is for the next channel.
            Mix pieceMix = mix;
            for (YLine* line : {&pieceMix.wet, &pieceMix.harmonics, &pieceMix.ceiling})
                *line = line->After(done);
            RunVectorized<MixOutput>(in, isFading ? oldShaped : shaped, outputs[channel] + done, piece, pieceMix);
        }
    }
}

intptr_t YLimiterAudioEffectPluginInterface(void* module, int request, const YCallbackArgs& arguments)
{
    return YPlugin::Call<YLimiterAudioEffectPlugin>(module, request, arguments);
}
