#include "dsp/linear_phase_crossover.h"

#include <algorithm>
#include <functional>

namespace {

constexpr int Block = 2048;
constexpr int LowPassLength = 1025;

// The Middle one of the Block + 1 taps that a band may have.
constexpr int Middle = Block / 2;
static_assert(YLinearPhaseCrossover::Latency == Block + Middle);

} // namespace

void YLinearPhaseCrossover::State::Reset(int channels)
{
    channels_.resize(channels);
    for (int i = 0; i < channels; ++i) {
        channels_[i].Reset(Block, MaximumBands);
        // One after another, or a short block would have to transform all channels at once.
        channels_[i].position = i * Block / channels;
    }
}

void YLinearPhaseCrossover::Design(int bands, const double* frequencies, double sampleRate, bool fixedQ)
{
    convolver_.Reset(Block);
    // Each band is what the low-pass of its upper split lets through beyond that of its lower split. The last one takes
    // the rest, so that all together are the input, however near to each other the splits are.
    std::vector<float> below(Block + 1);
    for (int band = 0; band < std::clamp(bands, 1, MaximumBands); ++band) {
        std::vector<float> passed(Block + 1);
        if (band < bands - 1) {
            const double frequency = std::min(frequencies[band], 0.49 * sampleRate);
            const auto lowPass = DesignLowPass(frequency, sampleRate, LowPassLength, fixedQ ? frequency : 0);
            std::copy(lowPass.begin(), lowPass.end(), passed.begin() + Middle - LowPassLength / 2);
        } else {
            passed[Middle] = 1;
        }
        std::vector<float> taps(Block + 1);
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
        float* channelOutputs[MaximumBands];
        for (int band = 0; band < bands; ++band)
            channelOutputs[band] = outputs[band][channel];
        convolver_.Process(state.channels_[channel], inputs[channel], channelOutputs, count);
    }
}
