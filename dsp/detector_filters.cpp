/*
 * Prepares what a level detector hears, in three stages that work in place one after another:
 * hearing, equalizer, smoothing. Switch notes what is wanted, TakeWeights turns that once per
 * block into lines of weights, and Process, which is const, blends each stage in by its line. The
 * channels share the filters, while what these remember lies in each channel's State.
 * SetSampleRate has to come before the first block, since it designs the fixed filters and gives
 * TakeWeights its rate.
 */
#include "dsp/detector_filters.h"

#include "dsp/vectorized.h"

#include <algorithm>

namespace {

using YAudioFilters::Filter;

// The tables give q before gain, while DesignFilterCoefficients takes the gain first and q last.
struct Design {
    YAudioFilters::FilterType type;
    double frequency;
    double q;
    double gain;
};

constexpr Design HearingDesigns[] = {
    {YAudioFilters::HighPass, 93.998949478, 0.273167, 0},
    {YAudioFilters::LowShelf, 22.271988824, 0.457839, -17.494531},
    {YAudioFilters::Peak, 1371.285866918, 2.248291, -3},
    {YAudioFilters::HighShelf, 6396.523503426, 0.41, 13.152},
};

// Two chains, whose outputs have other phases everywhere.
constexpr Design SmoothingDesigns[2][4] = {
    {{YAudioFilters::AllPass, 11629.519168, 0.089854, 0},
     {YAudioFilters::AllPass, 13678.52373, 0.282245, 0},
     {YAudioFilters::AllPass, 10391.091572, 0.365443, 0},
     {YAudioFilters::AllPass, 72.411621, 0.289566, 0}},
    {{YAudioFilters::AllPass, 14284.124297, 0.186869, 0},
     {YAudioFilters::AllPass, 16529.744963, 0.106929, 0},
     {YAudioFilters::AllPass, 15265.468762, 0.432385, 0},
     {YAudioFilters::AllPass, 222.787805, 0.342432, 0}},
};

// At 22050 Hz the limit is 11025, so in the first smoothing chain the filters at 11629.5 and
// 13678.5 stay as {} made them, and those at 10391.1 and 72.4 are designed.
void DesignFilters(const Design (&designs)[4], Filter<double> (&filters)[4], double sampleRate)
{
    for (int i = 0; i < 4; ++i) {
        const Design& design = designs[i];
        // Clears the design for an earlier rate, which would stay where the test below fails.
        filters[i] = {};
        // From half the sample rate on filters would explode; the new one lets everything through.
        if (design.frequency < sampleRate / 2)
            filters[i].DesignFilterCoefficients(design.type, design.gain, design.frequency, sampleRate, design.q);
    }
}

// Approximates the length of the pair (a, b) from its magnitudes along four axes 45 degrees apart.
// For a pair of length 1 it gives between 0.854, as for (1, 0), and 0.924, as for (0.924, 0.383),
// so it ripples little as the phase turns. The result is never negative and replaces first.
[[gnu::always_inline]] inline void AddMagnitudes(float* first, const float* second, int count)
{
    constexpr float root = 0.70710678f;
    const auto magnitude = [](float x) { return x < 0 ? -x : x; };
    for (int i = 0; i < count; ++i) {
        const float a = first[i];
        const float b = second[i];
        first[i] = (magnitude(root * (a + b)) + magnitude(root * (a - b)) + magnitude(a) + magnitude(b)) * 0.35355338f;
    }
}

} // namespace

YDetectorFilters::YDetectorFilters()
{
    newestEqualizer_.enabled = false;
    equalizer_.Set(newestEqualizer_);
}

void YDetectorFilters::SetSampleRate(double sampleRate)
{
    DesignFilters(HearingDesigns, hearingFilters_, sampleRate);
    for (int chain = 0; chain < 2; ++chain)
        DesignFilters(SmoothingDesigns[chain], smoothingFilters_[chain], sampleRate);
    newestEqualizer_.SetSampleRate(sampleRate);
    equalizer_.Set(newestEqualizer_);
}

// Both flags are noted before the early return, since they may change while the equalizer doesn't.
// An equalizer that sounds the same starts no new fade.
void YDetectorFilters::Switch(bool hearing, const YEqualizerBase& equalizer, bool smoothing)
{
    hearing_ = hearing;
    smoothing_ = smoothing;
    if (newestEqualizer_.SoundsLike(equalizer))
        return;
    // Assigns the base part only; UpdateFilters then has to bring the processor's filters in line
    // with it.
    static_cast<YEqualizerBase&>(newestEqualizer_) = equalizer;
    newestEqualizer_.UpdateFilters();
    equalizer_.Set(newestEqualizer_);
}

void YDetectorFilters::Reset()
{
    hearingWeight_.Reset();
    equalizer_.Reset();
    smoothingWeight_.Reset();
}

YDetectorFilters::Weights YDetectorFilters::TakeWeights(int count)
{
    const double sampleRate = newestEqualizer_.GetSampleRate();
    const YLine equalizer = equalizer_.Take(count, sampleRate);
    // Only when the fade to a disabled equalizer is over; until then its line is needed to fade
    // the old one out.
    const bool isOff = equalizer.IsFull() && !equalizer_.Get().enabled;
    return {hearingWeight_.MoveTo(hearing_, count, sampleRate), isOff ? YLine() : equalizer,
            smoothingWeight_.MoveTo(smoothing_, count, sampleRate)};
}

// The weight is that of the new settings.
void YDetectorFilters::Equalize(State& state, float* samples, int count, YLine weight) const
{
    if (weight.IsOff())
        return;
    if (weight.IsFull())
        return equalizer_.Get().Process(state.equalizer, samples, samples, count);
    // A fade begins here: the old one goes on with a copy of the memory, so that each has its own
    // from now on.
    if (weight.start == 0) {
        state.oldEqualizer = state.equalizer;
        if (!equalizer_.GetOld().enabled)
            state.equalizer.Reset(); // from when it last ran
    }
    float filtered[LongestPiece];
    // The new one runs first, as the old one overwrites samples.
    equalizer_.Get().Process(state.equalizer, samples, filtered, count);
    equalizer_.GetOld().Process(state.oldEqualizer, samples, samples, count);
    Fade(samples, filtered, count, weight);
}

void YDetectorFilters::Process(State& state, float* samples, int count, const Weights& weights) const
{
    const auto run = [=](YLine weight, auto&& filter) {
        if (weight.IsOff())
            return;
        if (weight.IsFull())
            return filter(samples);
        float filtered[LongestPiece];
        std::copy_n(samples, count, filtered);
        filter(filtered);
        Fade(samples, filtered, count, weight);
    };
    run(weights.hearing,
        [&](float* heard) { YAudioFilters::RunFilters(hearingFilters_, state.hearing, 4, heard, heard, count); });
    Equalize(state, samples, count, weights.equalizer);
    run(weights.smoothing, [&](float* heard) {
        // Chain 1 runs first, into a buffer of its own, because chain 0 overwrites the input of
        // both.
        float second[LongestPiece];
        YAudioFilters::RunFilters(smoothingFilters_[1], state.smoothing[1], 4, heard, second, count);
        YAudioFilters::RunFilters(smoothingFilters_[0], state.smoothing[0], 4, heard, heard, count);
        RunVectorized<AddMagnitudes>(heard, second, count);
    });
}
