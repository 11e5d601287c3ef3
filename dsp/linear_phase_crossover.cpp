#include "dsp/linear_phase_crossover.h"

#include "dsp/vector_ops.h"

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
        Channel& channel = channels_[i];
        channel.bands.Reset(Block, MaximumBands - 1);
        // One after another, or a short block would have to transform all channels at once.
        channel.bands.position = i * Block / channels;
        channel.input.Reserve(Latency);
        channel.input.Reset();
    }
}

void YLinearPhaseCrossover::Design(int bands, const double* frequencies, double sampleRate, bool fixedQ)
{
    convolver_.Reset(Block);
    // Each band is what the low-pass of its upper split lets through beyond that of its lower split.
    std::vector<float> below(Block + 1);
    for (int band = 0; band < std::min(bands, MaximumBands) - 1; ++band) {
        const double frequency = std::min(frequencies[band], 0.49 * sampleRate);
        const auto lowPass = DesignLowPass(frequency, sampleRate, LowPassLength, fixedQ ? frequency : 0);
        std::vector<float> passed(Block + 1);
        std::copy(lowPass.begin(), lowPass.end(), passed.begin() + Middle - LowPassLength / 2);
        std::vector<float> taps(Block + 1);
        std::transform(passed.begin(), passed.end(), below.begin(), taps.begin(), std::minus());
        convolver_.AddFilter(std::move(taps));
        below = std::move(passed);
    }
}

void YLinearPhaseCrossover::Process(State& state, const float* const* inputs, float* const* const* outputs,
                                    int channels, int count)
{
    const int last = convolver_.GetFilterCount();
    for (int i = 0; i < std::min<int>(channels, state.channels_.size()); ++i) {
        State::Channel& channel = state.channels_[i];
        // The last band takes the rest, so that all together are the input, however near to each other the splits are.
        float* rest = outputs[last][i];
        channel.input.Process(inputs[i], rest, count, Latency);
        float* bands[MaximumBands];
        for (int band = 0; band < last; ++band)
            bands[band] = outputs[band][i];
        convolver_.Process(channel.bands, inputs[i], bands, count);
        for (int band = 0; band < last; ++band)
            MultiplyAddVector(rest, bands[band], count, -1);
    }
}
