// What went through the low-pass of a split twice, and what went through its high-pass twice, add up to the all-pass
// with the same poles. So no high-pass is needed: upTo[band] holds all that lies below the upper border of that band,
// in the phase of the sum of all bands, and a band is what it has more than the one below.

#include "dsp/crossover.h"

#include "dsp/vectorized.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace YAudioFilters;

namespace {

// The usual all-pass of first order has another pole, which leaves holes between high splits.
Filter<double> DesignGentleAllPass(double frequency, double sampleRate)
{
    const double w = 2 * std::numbers::pi * frequency / sampleRate;
    Filter<double> filter;
    filter.feedback1 = std::cos(w) / (1 + std::sin(w));
    filter.b0 = -filter.feedback1;
    filter.b1 = 1;
    return filter;
}

} // namespace

void YCrossover::Design(int bands, const double* frequencies, double sampleRate, int kind)
{
    bands_ = std::clamp(bands, 1, MaximumBands);
    order_ = kind > 0 ? 2 : 1;
    for (int split = 0; split < bands_ - 1; ++split) {
        const double frequency = std::min(frequencies[split], 0.49 * sampleRate);
        auto& allPass = allPasses_[split];
        if (order_ == 2) {
            allPass.DesignButterworth(AllPass, frequency, sampleRate, std::min(kind, MaximumSections));
        } else {
            allPass.filters[0] = DesignGentleAllPass(frequency, sampleRate);
            allPass.stages = 1;
        }
    }
}

// One section of both filters of a split: what they let through follows from what their common poles gave for three
// samples. In sections of first order the sample before takes the place of the older one.
template<int Order>
struct YCrossover::Section {
    struct Poles {
        Pair now;
        Pair newer;
        Pair older;
    };

    explicit Section(const Filter<double>& allPass)
        : feedback1(Order == 2 ? allPass.feedback1 : 0), feedback2(Order == 2 ? allPass.feedback2 : allPass.feedback1),
          gain((1 - feedback1 - feedback2) / (2 * Order))
    {
    }
    Poles Run(Memory& memory, Pair x) const
    {
        const Pair newer = memory.newer;
        const Pair older = memory.older;
        Pair now = x + feedback2 * older;
        if (Order == 2)
            now += feedback1 * newer;
        memory.newer = now;
        memory.older = Order == 2 ? newer : now;
        return {now, newer, older};
    }
    Pair LowPass(const Poles& poles) const
    {
        const Pair y = gain * (poles.now + poles.older);
        return Order == 2 ? y + 2 * gain * poles.newer : y;
    }
    Pair AllPass(const Poles& poles) const
    {
        const Pair y = poles.older - feedback2 * poles.now;
        return Order == 2 ? y - feedback1 * poles.newer : y;
    }

    double feedback1;
    double feedback2;
    double gain; // lets 0 Hz through the low-pass as it is
};

template<int Order, int BandsAbove, bool IsFirst>
[[gnu::always_inline]] inline void YCrossover::RunSection(const Filter<double>* allPass, Memory* memories, Piece* upTo,
                                                          int count)
{
    const Section<Order> section(*allPass);
    Memory memory[2 + BandsAbove];
    std::copy_n(memories, 2 + BandsAbove, memory);
    for (int i = 0; i < count; ++i) {
        // At first the low-pass hears the same as the all-pass of the band above it: once through the poles is enough.
        const auto first = section.Run(memory[0], upTo[IsFirst ? 1 : 0][i]);
        upTo[0][i] = section.LowPass(section.Run(memory[1], section.LowPass(first)));
        upTo[1][i] = section.AllPass(IsFirst ? first : section.Run(memory[2], upTo[1][i]));
        for (int band = 2; band <= BandsAbove; ++band)
            upTo[band][i] = section.AllPass(section.Run(memory[1 + band], upTo[band][i]));
    }
    std::copy_n(memory, 2 + BandsAbove, memories);
}

// All splits from the highest one down. The number of bands above is known to the compiler, which then keeps the memory
// of their filters in registers.
template<int Order, int BandsAbove>
void YCrossover::Split(State::ChannelPair& state, Piece* upTo, int count) const
{
    const int split = bands_ - 1 - BandsAbove;
    if (split < 0)
        return;
    const auto& allPass = allPasses_[split];
    auto* const memories = state.sections[split];
    RunVectorized<RunSection<Order, BandsAbove, true>>(&allPass.filters[0], memories[0], upTo + split, count);
    for (int i = 1; i < allPass.stages; ++i)
        RunVectorized<RunSection<Order, BandsAbove, false>>(&allPass.filters[i], memories[i], upTo + split, count);
    if constexpr (BandsAbove < MaximumSplits)
        Split<Order, BandsAbove + 1>(state, upTo, count);
}

[[gnu::always_inline]] inline void YCrossover::WriteBand(const Pair* upTo, const Pair* below, float* left, float* right,
                                                         int count)
{
    for (int i = 0; i < count; ++i) {
        left[i] = static_cast<float>(upTo[i][0] - below[i][0]);
        right[i] = static_cast<float>(upTo[i][1] - below[i][1]);
    }
}

void YCrossover::Process(State& state, const float* const* inputs, float* const* const* outputs, int channels,
                         int count) const
{
    static constexpr Piece nothing = {};
    constexpr int LongestPiece = std::size(nothing);
    const int pairs = (channels + 1) / 2;
    if (static_cast<int>(state.pairs_.size()) < pairs)
        state.pairs_.resize(pairs);
    Piece upTo[MaximumBands];
    for (int pair = 0; pair < pairs; ++pair) {
        const int left = 2 * pair;
        const int right = std::min(left + 1, channels - 1);
        for (int done = 0; done < count; done += LongestPiece) {
            const int piece = std::min(LongestPiece, count - done);
            const float* inLeft = inputs[left] + done;
            const float* inRight = inputs[right] + done;
            // Twice, because the silence of an inverted channel is -Silence.
            for (int i = 0; i < piece; ++i)
                upTo[bands_ - 1][i] = Pair{inLeft[i], inRight[i]} + 2 * Silence;
            if (order_ == 2)
                Split<2>(state.pairs_[pair], upTo, piece);
            else
                Split<1>(state.pairs_[pair], upTo, piece);
            for (int band = 0; band < bands_; ++band)
                RunVectorized<WriteBand>(upTo[band], band > 0 ? upTo[band - 1] : nothing, outputs[band][left] + done,
                                         outputs[band][right] + done, piece);
        }
        // What isn't finite would stay in the filters.
        float last = 0;
        for (int band = 0; band < bands_ && count > 0; ++band)
            last += outputs[band][left][count - 1] + outputs[band][right][count - 1];
        if (!std::isfinite(last))
            state.pairs_[pair] = {};
    }
}

void YCrossover::ProcessAllPass(AllPassState& state, const float* in, float* out, int count) const
{
    for (int i = 0; i < count; ++i)
        out[i] = in[i] + 2 * Silence;
    for (int split = 0; split < bands_ - 1; ++split)
        allPasses_[split].Process(state.sections[split], out, out, count);
    if (count > 0 && !std::isfinite(out[count - 1]))
        state.Reset();
}
