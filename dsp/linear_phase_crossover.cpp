#include "dsp/linear_phase_crossover.h"

#include <algorithm>
#include <functional>

namespace {

constexpr int block = 2048;
constexpr int lowPassLength = 1025;

// The middle one of the block + 1 taps that a band may have.
constexpr int middle = block / 2;
static_assert(YLinearPhaseCrossover::Latency == block + middle);

} // namespace

void YLinearPhaseCrossover::State::Reset(int channels)
{
    channels_.resize(channels);
    for (YFFTConvolver::State& channel : channels_)
        channel.Reset(block, MaxBands);
}

void YLinearPhaseCrossover::Design(int bands, const double* frequencies, double sampleRate, bool fixedQ)
{
    convolver_.Reset(block);
    // Each band is what the low-pass of its upper split lets through beyond that of its lower split. The last one takes
    // the rest, so that all together are the input, however near to each other the splits are.
    std::vector<float> below(block + 1);
    for (int band = 0; band < std::clamp(bands, 1, MaxBands); ++band) {
        std::vector<float> passed(block + 1);
        if (band < bands - 1) {
            const double frequency = std::min(frequencies[band], 0.49 * sampleRate);
            const auto lowPass = DesignLowPass(frequency, sampleRate, lowPassLength, fixedQ ? frequency : 0);
            std::copy(lowPass.begin(), lowPass.end(), passed.begin() + middle - lowPassLength / 2);
        } else {
            passed[middle] = 1;
        }
        std::vector<float> taps(block + 1);
        std::transform(passed.begin(), passed.end(), below.begin(), taps.begin(), std::minus());
        convolver_.AddFilter(std::move(taps));
        below = std::move(passed);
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
