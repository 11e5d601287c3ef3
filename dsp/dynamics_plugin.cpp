/*
 * Turns the level of each channel into gains and applies these to the sound. UpdateParameters
 * compares the parameters with the last ones and, if they differ, hands a new Sound to sound_,
 * which fades over from the old one. Process takes the weights of the fades once per block and
 * sends the channels through ProcessPair: delay, detector filters, follower, TurnDown, Saturate.
 * FinishBlock then publishes gain and level. Process, UpdateParameters and SetFormat hold the same
 * lock while they use the shared state, and updates do nothing until there is a sample rate.
 */
#include "dsp/dynamics_plugin.h"

#include "core/sync.h"
#include "dsp/decibels.h"
#include "dsp/vector_ops.h"
#include "dsp/vectorized.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

// The buffers on the stack have this size. Pieces also go to filters_, so it must not exceed
// YDetectorFilters::LongestPiece.
constexpr int LongestPiece = YLevelFollower::LongestPiece;

// How much of the past a follower keeps with each sample when it moves within so many.
double GetCoefficient(double samples)
{
    // 10 ms at 48 kHz are 480 samples: exp(-1 / 480) = 0.9979, so that after 480 samples 37% of
    // the past is left. 0 samples keep nothing, and the division by 0 is avoided.
    return std::abs(samples) < 1e-50 ? 0 : std::exp(-1 / samples);
}

[[gnu::always_inline]] inline void MixSaturated(const float* in, const double* shaped, float* out, int count,
                                                double amount, double scale)
{
    for (int i = 0; i < count; ++i)
        out[i] = static_cast<float>(in[i] + amount * (shaped[i] * scale - in[i]));
}

} // namespace

// Made anew by each Process under its lock. The lines cover the whole block; a piece takes its
// part with After(done).
struct YDynamicsAudioEffectPlugin::Block {
    const float* const* inputs;
    float* const* outputs;
    int count;
    const Sound& sound;
    const Sound& oldSound;
    YLine soundWeight; // the rest is the old one's
    YDetectorFilters::Weights filters;
    YLine detector; // its weight in what comes out
};

void YDynamicsAudioEffectPlugin::Channel::Reset()
{
    follower.SetLevel(0);
    filters.Reset();
    delay.Reset();
    gain = 1;
    level = 0;
}

// A NaN or infinity from the input could stay in the memory of follower and filters for good, so
// both begin anew before the level is published. The gain is that of the new curve, even during a
// fade, and at most 1.
void YDynamicsAudioEffectPlugin::Channel::FinishBlock(const YGainCurve& curve, float highest)
{
    if (!follower.IsFinite()) {
        follower.SetLevel(0);
        filters.Reset();
    }
    level = follower.GetLevel();
    gain = curve.IsBelowKnee(highest) ? 1 : std::min(1.0, curve.GetGain(highest));
}

void YDynamicsAudioEffectPlugin::ReserveBlock(int longest)
{
    // Takes all channels, not just the first channels_, so the order with SetFormat doesn't
    // matter. A negative length would become a huge size_t.
    for (Channel& channel : channelStates_)
        channel.source.resize(static_cast<size_t>(std::max(longest, 0)));
}

void YDynamicsAudioEffectPlugin::SetFormat(int channels, double sampleRate)
{
    const YLockGuard guard(lock);
    // The base class goes first, as the lines below need the new channels_ and sampleRate_. The
    // delays fade within 10 ms, 480 samples at 48 kHz.
    YAudioEffectPlugin::SetFormat(channels, sampleRate);
    filters_.SetSampleRate(sampleRate);
    for (int i = 0; i < channels_; ++i)
        channelStates_[i].delay.Reserve(GetLongestLatency(), static_cast<int>(0.01 * sampleRate));
    Reset();
    tellsHost_ = true;
}

int YDynamicsAudioEffectPlugin::GetLongestLatency() const
{
    // An attack of at most 0.1 s and a look-ahead of at most 4 times that give 0.1 * 4 * 48000 =
    // 19200 samples at 48 kHz.
    return static_cast<int>(std::ceil(infos_[Attack].number.maximum * infos_[LookAhead].number.maximum * sampleRate_));
}

void YDynamicsAudioEffectPlugin::Reset()
{
    for (int i = 0; i < channels_; ++i)
        channelStates_[i].Reset();
    sound_.Reset();
    filters_.Reset();
    detectorWeight_.Reset();
}

YDynamicsAudioEffectPlugin::Values YDynamicsAudioEffectPlugin::ReadValues() const
{
    const auto number = [this](Parameter parameter) { return infos_[parameter].GetEffectiveValue(); };
    // thresholdBase is added in dB, while this factor multiplies the gain that comes of it.
    const double factor = thresholdFactor ? static_cast<double>(*thresholdFactor) : 1;
    return {.sampleRate = sampleRate_,
            .threshold = DecibelsToGain(thresholdBase + number(Threshold)) * factor,
            .outputGain = DecibelsToGain(number(OutputGain)),
            .kneeSize = number(KneeSize),
            .attack = number(Attack),
            .release = number(Release),
            .lookAhead = number(Attack) * number(LookAhead),
            .saturation = number(Saturation),
            .mode = static_cast<int>(number(Mode)),
            .character = static_cast<int>(number(Character)),
            .attackShape = settings_.attackShape,
            .releaseShape = settings_.releaseShape};
}

void YDynamicsAudioEffectPlugin::UpdateParameters()
{
    bool tellsHost;
    {
        // ChangeSettings calls this while it holds the lock, so the lock must admit its own thread
        // again.
        const YLockGuard guard(lock);
        if (sampleRate_ <= 0)
            return;
        // Copies the first channel's follower to the others just once; from then on each follows
        // its own channel.
        if (std::exchange(linksChannels_, false)) {
            for (Channel& channel : channelStates_)
                channel.follower = channelStates_[0].follower;
        }
        // The sample rate is one of the values, so a new rate leads to a new sound as well, while
        // an unchanged set starts no fade.
        const Values values = ReadValues();
        if (!(values == values_))
            ComputeSound(values);
        tellsHost = std::exchange(tellsHost_, false);
    }
    if (tellsHost)
        CallHost(HostParametersLoaded);
}

void YDynamicsAudioEffectPlugin::ComputeSound(const Values& values)
{
    values_ = values;
    // Holds pointers to the curves, so ApplySettings can rebuild them without coming through here.
    shapes_ = {values.attackShape,
               values.releaseShape,
               GetCoefficient(values.attack * sampleRate_),
               GetCoefficient(values.release * sampleRate_),
               &attackCurve_,
               &releaseCurve_};
    // Rounds to the nearest sample: 1.7 ms at 44.1 kHz are 74.97, thus 75.
    lookAhead_ = static_cast<int>(std::floor(values.lookAhead * sampleRate_ + 0.5));
    sound_.Set({MakeCurve(values), values.saturation});
}

YGainCurve YDynamicsAudioEffectPlugin::MakeCurve(const Values& values)
{
    YGainCurve curve;
    const bool isSymmetric = values.character == 0;
    curve.Setup(values.mode, values.threshold, values.kneeSize, isSymmetric, values.outputGain);
    return curve;
}

YGainCurve YDynamicsAudioEffectPlugin::GetCurve() const
{
    const YLockGuard guard(lock);
    return MakeCurve(ReadValues());
}

void YDynamicsAudioEffectPlugin::ApplySettings()
{
    filters_.Switch(settings_.hearing, settings_.equalizer, settings_.smoothing);
    attackCurve_.Build(settings_.attackCurve);
    releaseCurve_.Build(settings_.releaseCurve);
}

YDynamicsAudioEffectPlugin::Settings YDynamicsAudioEffectPlugin::GetSettings() const
{
    const YLockGuard guard(lock);
    return settings_;
}

void YDynamicsAudioEffectPlugin::Process(const float* const* inputs, float* const* outputs, int count)
{
    if (count <= 0)
        return;
    const YLockGuard guard(lock);
    // Taken once per block and not per pair, so that all channels fade along the same lines.
    const YLine soundWeight = sound_.Take(count, sampleRate_);
    const Block block{inputs,
                      outputs,
                      count,
                      sound_.Get(),
                      sound_.GetOld(),
                      soundWeight,
                      filters_.TakeWeights(count),
                      detectorWeight_.MoveTo(settings_.listen && settings_.sideChain, count, sampleRate_)};
    for (int first = 0; first < channels_; first += 2)
        ProcessPair(block, first, std::min(2, channels_ - first));
}

// Two channels side by side: the follower has to wait for itself, and so works for both in nearly the same time.
void YDynamicsAudioEffectPlugin::ProcessPair(const Block& block, int first, int channels)
{
    // A detector that is heard needs the filtered copy too, even with all filters off.
    const bool isFiltered = !block.filters.AreOff() || !block.detector.IsOff();
    YLevelFollower* followers[2];
    const float* sources[2]; // for the detector
    float filtered[2][LongestPiece];
    float levels[2][LongestPiece];
    float* logs[] = {levels[0], levels[1]};
    float highest[] = {-INFINITY, -INFINITY};
    const int lookAhead = lookAhead_;

    for (int c = 0; c < channels; ++c) {
        Channel& channel = channelStates_[first + c];
        const float* in = block.inputs[first + c];
        float* out = block.outputs[first + c];
        followers[c] = &channel.follower;
        sources[c] = in;
        // When the look-ahead drops to 0, a delay that still has a length needs the block to fade
        // out.
        const bool isDelayed = lookAhead > 0 || channel.delay.GetLength() > 0;
        // The delay would overwrite the input that the detector reads further down. Without a
        // delay no copy is needed, as each piece is followed before it is changed.
        if (isDelayed && in == out) {
            channel.source.resize(std::max(channel.source.size(), static_cast<size_t>(block.count)));
            std::copy_n(in, block.count, channel.source.data());
            sources[c] = channel.source.data();
        }
        channel.delay.Process(in, out, block.count, lookAhead);
    }

    for (int done = 0; done < block.count; done += LongestPiece) {
        const int count = std::min(block.count - done, LongestPiece);
        const float* samples[2];
        for (int c = 0; c < channels; ++c) {
            samples[c] = sources[c] + done;
            if (isFiltered) {
                // Filters a copy, since they work in place and samples[c] may be the caller's
                // input.
                std::transform(samples[c], samples[c] + count, filtered[c],
                               [](float sample) { return sample + YAudioFilters::Silence; });
                filters_.Process(channelStates_[first + c].filters, filtered[c], count, block.filters.After(done));
                samples[c] = filtered[c];
            }
        }
        YLevelFollower::Follow(shapes_, channels, followers, samples, logs, count);

        for (int c = 0; c < channels; ++c) {
            float* out = block.outputs[first + c] + done;
            const float highestHere = MaxValue(levels[c], count);
            highest[c] = std::max(highest[c], highestHere);
            const YLine detector = block.detector.After(done);
            if (detector.IsFull())
                std::copy_n(filtered[c], count, out);
            else
                TurnDown(block, levels[c], highestHere, out, done, count);
            if (detector.step != 0)
                Fade(out, filtered[c], count, detector);
            // Comes last and so works on the detector's sound too when that is heard.
            Saturate(block, out, done, count);
        }
    }
    for (int c = 0; c < channels; ++c)
        channelStates_[first + c].FinishBlock(block.sound.curve, highest[c]);
}

// levels are logarithms and used up.
void YDynamicsAudioEffectPlugin::TurnDown(const Block& block, float* levels, float highest, float* samples, int done,
                                          int count) const
{
    const YGainCurve& curve = block.sound.curve;
    const bool isFading = !block.soundWeight.IsFull();
    // During a fade the old curve might still turn the piece down, so this shortcut has to wait.
    if (!isFading && curve.IsBelowKnee(highest)) {
        if (curve.GetOutputGain() != 1)
            ScaleVectorInPlace(samples, count, static_cast<float>(curve.GetOutputGain()));
        return;
    }
    float gains[LongestPiece];
    if (isFading) {
        // The old curve reads first, because the new one writes its gains over levels.
        block.oldSound.curve.GetGains(levels, gains, count);
        curve.GetGains(levels, levels, count);
        RunVectorized<Fade<float>>(gains, levels, count, block.soundWeight.After(done));
    } else {
        curve.GetGains(levels, gains, count);
    }
    MultiplyVectors(samples, samples, gains, count);
}

void YDynamicsAudioEffectPlugin::Saturate(const Block& block, float* samples, int done, int count) const
{
    const auto saturate = [&](const Sound& sound, const float* in, float* out) {
        const double threshold = sound.curve.GetThreshold();
        double shaped[LongestPiece];
        // The curve sees the threshold as 1: with a threshold of 0.5, a sample of 0.6 becomes 1.2.
        std::transform(in, in + count, shaped, [scale = 1 / threshold](float sample) { return sample * scale; });
        saturationCurve_.Process(shaped, count);
        RunVectorized<MixSaturated>(in, shaped, out, count, sound.saturation, threshold);
    };
    if (block.soundWeight.IsFull()) {
        if (block.sound.saturation > 0)
            saturate(block.sound, samples, samples);
        return;
    }
    if (block.sound.saturation == 0 && block.oldSound.saturation == 0)
        return;
    float newSamples[LongestPiece];
    // The new sound goes first, into its own buffer, as the old one overwrites the samples that
    // both read.
    saturate(block.sound, samples, newSamples);
    saturate(block.oldSound, samples, samples);
    RunVectorized<Fade<float>>(samples, newSamples, count, block.soundWeight.After(done));
}

intptr_t YDynamicsAudioEffectPluginInterface(void* module, int request, const YCallbackArgs& arguments)
{
    return YPlugin::Call<YDynamicsAudioEffectPlugin>(module, request, arguments);
}
