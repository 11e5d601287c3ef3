/*
 * Runs each block through the crossover, then through the module of every band, and adds the
 * results up. Prepare sizes all buffers and delays and has to come first; no later block may be
 * longer than its longestBlock. Each band waits as long as its module is faster than the slowest
 * one, so that all meet in time. Gain, panorama, muting and bypass move by glides kept in the
 * band's track.
 */
#include "plugin/band_processing.h"

#include "dsp/vector_ops.h"

#include <algorithm>

void YBandProcessing::Prepare(const Crossover& crossover, int channels, int longestBlock)
{
    channels_ = std::min(channels, MaximumChannels);
    if (!crossover.isLinearPhase)
        split_.Design(crossover.bands, crossover.frequencies, crossover.sampleRate, crossover.slope);
    else if (crossover != crossover_)
        linearSplit_.Design(crossover.bands, crossover.frequencies, crossover.sampleRate, crossover.hasFixedQ);
    crossover_ = crossover;
    split_.Reserve(channels_);
    for (int channel = 0; channel < channels_; ++channel)
        unprocessed_[channel].resize(static_cast<size_t>(longestBlock));

    // The longest latency a module can have, not its present one, so the delays can follow a
    // change during playback.
    int longestLatency = 0;
    for (int i = 0; i < crossover_.bands; ++i)
        longestLatency = std::max(longestLatency, bands[i].module->GetLongestLatency());
    // 10 ms, or 480 samples at 48 kHz.
    const int fade = static_cast<int>(0.01 * crossover_.sampleRate);
    for (int i = 0; i < crossover_.bands; ++i) {
        Track& track = tracks_[i];
        for (int channel = 0; channel < channels_; ++channel) {
            track.buffers[channel].resize(static_cast<size_t>(longestBlock));
            // Set after the resize, which may move the memory.
            track.channels[channel] = track.buffers[channel].data();
            track.delays[channel].Reserve(longestLatency, fade);
            track.bypassDelays[channel].Reserve(longestLatency, fade);
        }
    }
    Reset();
}

void YBandProcessing::Reset()
{
    split_.Reset();
    if (crossover_.isLinearPhase)
        linearState_.Reset(channels_);
    for (Track& track : tracks_) {
        for (YGlide* glide : {&track.gain, &track.panorama, &track.weight, &track.bypass})
            glide->Reset();
        track.samplesPast = 0;
        for (int channel = 0; channel < channels_; ++channel) {
            track.delays[channel].Reset();
            track.bypassDelays[channel].Reset();
        }
    }
}

void YBandProcessing::MoveBorders(const Crossover& crossover)
{
    if (crossover_.isLinearPhase || crossover.bands != crossover_.bands)
        return;
    // Keeps GetCrossover and the comparison in Prepare up to date. Slope and sample rate stay as
    // prepared.
    std::copy(std::begin(crossover.frequencies), std::end(crossover.frequencies), crossover_.frequencies);
    split_.MoveTo(crossover.frequencies);
}

int YBandProcessing::GetModuleLatency() const
{
    int latency = 0;
    // Muted and bypassed bands count too, so neither switch changes the latency.
    for (int i = 0; i < crossover_.bands; ++i)
        latency = std::max(latency, bands[i].module->GetLatency());
    return latency;
}

int YBandProcessing::GetLatency() const
{
    // A single band is copied past the crossover and doesn't get its delay.
    const bool isLate = crossover_.isLinearPhase && crossover_.bands > 1;
    return GetModuleLatency() + (isLate ? YLinearPhaseCrossover::Latency : 0);
}

void YBandProcessing::Process(const float* const* inputs, float* const* outputs, int count, YLine gain,
                              const float* gains)
{
    Split(inputs, count);
    const int slowest = GetModuleLatency();
    for (int channel = 0; channel < channels_; ++channel)
        std::fill_n(outputs[channel], count, 0.0f);
    for (int i = 0; i < crossover_.bands; ++i) {
        Band& band = bands[i];
        Track& track = tracks_[i];
        const YLine ownGain = track.gain.MoveTo(band.gain, count, crossover_.sampleRate);
        const double start = ownGain.start * gain.start;
        // The product of two ramps is replaced by a straight line between its ends. From 1 to 0.5
        // times from 0.5 to 1 becomes a constant 0.5, though the exact middle would be 0.5625.
        const double end = ownGain.At(count) * gain.At(count);
        if (start != 1 || end != 1) {
            for (int channel = 0; channel < channels_; ++channel)
                ApplyGainRamp(track.channels[channel], track.channels[channel], count, static_cast<float>(start),
                              static_cast<float>((end - start) / count));
        }
        for (int channel = 0; gains && channel < channels_; ++channel)
            MultiplyVectors(track.channels[channel], track.channels[channel], gains, count);
        MovePanorama(track, band.panorama, count);
        // Runs for muted bands as well, so module and delays are current when the band returns.
        // Gain and panorama come before it, so the module reacts to them.
        RunBand(band, track, slowest, count);
        // Muting fades after the module. Without a step the weight is taken as full or off: a full
        // band is added as it is, and one that is off is left out.
        const YLine weight = track.weight.MoveTo(IsHeard(band), count, crossover_.sampleRate);
        for (int channel = 0; channel < channels_ && weight.step != 0; ++channel)
            ApplyGainRamp(track.channels[channel], track.channels[channel], count, static_cast<float>(weight.start),
                          static_cast<float>(weight.step));
        for (int channel = 0; channel < channels_ && !weight.IsOff(); ++channel)
            MultiplyAddVector(outputs[channel], track.channels[channel], count, 1);
    }
}

void YBandProcessing::Split(const float* const* inputs, int count)
{
    float* const* outputs[MaximumBands];
    for (int i = 0; i < MaximumBands; ++i)
        outputs[i] = tracks_[i].channels;
    if (crossover_.bands < 2) {
        for (int channel = 0; channel < channels_; ++channel)
            std::copy_n(inputs[channel], count, outputs[0][channel]);
    } else if (crossover_.isLinearPhase) {
        linearSplit_.Process(linearState_, inputs, outputs, channels_, count);
    } else {
        split_.Process(inputs, outputs, channels_, count);
    }
}

void YBandProcessing::MovePanorama(Track& track, double target, int count) const
{
    // Moved before the channel check, so the glide follows its target in any layout.
    const YLine panorama = track.panorama.MoveTo(target, count, crossover_.sampleRate);
    if (channels_ != 2 || panorama.IsOff())
        return;
    float* left = track.channels[0];
    float* right = track.channels[1];
    MixBalance(left, right, left, right, count, 1, static_cast<float>(panorama.start),
               static_cast<float>(panorama.step));
}

void YBandProcessing::RunBand(const Band& band, Track& track, int slowest, int count)
{
    const int latency = band.module->GetLatency();
    // With latencies of 64 and 16, the second band waits 48 samples. Done ahead of the module,
    // this delays the bypassed sound equally.
    for (int channel = 0; channel < channels_; ++channel)
        track.delays[channel].Process(track.channels[channel], track.channels[channel], count, slowest - latency);

    // What passes the module is as late as what goes through it, and isn't heard before its delays are full.
    const bool canBypass = band.isBypassed && track.samplesPast >= latency;
    const YLine bypass = track.bypass.MoveTo(canBypass, count, crossover_.sampleRate);
    // Goes on after the bypass is switched off until the fade is over, as the fade still needs the
    // delayed sound. Only then does samplesPast return to 0, and the next bypass begins with
    // cleared delays.
    if (band.isBypassed || !bypass.IsOff()) {
        for (int channel = 0; channel < channels_; ++channel) {
            if (track.samplesPast == 0)
                track.bypassDelays[channel].Reset();
            track.bypassDelays[channel].Process(track.channels[channel], unprocessed_[channel].data(), count, latency);
        }
        track.samplesPast += count;
    } else {
        track.samplesPast = 0;
    }
    // Works in place, so the unprocessed copy has to be taken before. It runs during bypass too,
    // which keeps its state current for the way back.
    band.module->Process(track.channels, track.channels, count);
    for (int channel = 0; channel < channels_ && !bypass.IsOff(); ++channel)
        Fade(track.channels[channel], unprocessed_[channel].data(), count, bypass);
}

double YBandProcessing::GetStrongestReduction(int channel) const
{
    // Starting at 1 means that bands which raise the level don't count, and 1 comes back when no
    // band qualifies.
    double gain = 1;
    for (int i = 0; i < crossover_.bands; ++i) {
        if (IsHeard(bands[i]) && !bands[i].isBypassed)
            gain = std::min(gain, bands[i].module->GetGain(channel));
    }
    return gain;
}

void YBandProcessing::ApplyPhase(float* samples, int count, int channel)
{
    // A single band skips the crossover, and a linear-phase one only delays, so neither has a
    // phase to match.
    if (crossover_.bands > 1 && !crossover_.isLinearPhase)
        split_.ProcessAllPass(samples, count, channel);
}
