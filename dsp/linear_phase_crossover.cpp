#include "dsp/linear_phase_crossover.h"

#include <algorithm>

namespace {

constexpr int block = 2048;
constexpr int lowPassLength = 1025;

// Two low-pass lengths fit into the taps of one band.
static_assert(YLinearPhaseCrossover::Latency == block + lowPassLength - 1);

} // namespace

void YLinearPhaseCrossover::State::Reset(int channels)
{
    channels_.resize(channels);
    for (YFFTConvolver::State& channel : channels_)
        channel.Reset(block, MaxBands);
}

void YLinearPhaseCrossover::Design(int bands, const double* frequencies, double sampleRate, bool fixedQ)
{
    using Spectrum = std::vector<float>;
    convolver_.Reset(block);
    std::vector<float> impulse(lowPassLength);
    impulse[lowPassLength / 2] = 1;
    const Spectrum all = convolver_.Transform(impulse);

    // Each band is what the low-pass of its upper split lets through and that of its lower split doesn't. The two at
    // the ends have only one split and pass everything instead of the other, which keeps all bands in time.
    Spectrum above = all;
    for (int band = 0; band < std::clamp(bands, 1, MaxBands); ++band) {
        Spectrum below = all;
        if (band < bands - 1) {
            const double frequency = std::min(frequencies[band], 0.49 * sampleRate);
            below = convolver_.Transform(DesignLowPass(frequency, sampleRate, lowPassLength, fixedQ ? frequency : 0));
        }
        Spectrum spectrum(below.size());
        MultiplySpectra(spectrum.data(), below.data(), above.data(), 2 * block);
        convolver_.AddSpectrum(std::move(spectrum));
        std::transform(all.begin(), all.end(), below.begin(), above.begin(), std::minus());
    }
}

void YLinearPhaseCrossover::Process(State& state, const float* const* inputs, float* const* const* outputs,
                                    int channels, int count)
{
    const int bands = convolver_.GetFilterCount();
    for (int channel = 0; channel < std::min<int>(channels, state.channels_.size()); ++channel) {
        float* channelOutputs[MaxBands];
        for (int band = 0; band < bands; ++band)
            channelOutputs[band] = outputs[band][channel];
        convolver_.Process(state.channels_[channel], inputs[channel], channelOutputs, count);
    }
}
