#include "dsp/crossover.h"

#include "dsp/vectorized.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace YAudioFilters;

namespace {

constexpr int LongestPiece = 128; // of all bands, so that they stay in the fastest cache

// What the bands of a gentle split add up to when one of them is inverted. The usual all-pass of first order has
// another pole, which leaves holes between high splits.
Filter<double> DesignGentleAllPass(double frequency, double sampleRate)
{
    Filter<double> filter;
    filter.DesignFilterCoefficients(AllPass6, 0, frequency, sampleRate, 0);
    const double w = 2 * std::numbers::pi * frequency / sampleRate;
    filter.b0 = filter.feedback1 = std::cos(w) / (1 + std::sin(w));
    return filter;
}

} // namespace

YCrossover::Section::Section(const Filter<double>& a, const Filter<double>& b)
    : b0{a.b0, a.b0, b.b0, b.b0}, feedback1{a.feedback1, a.feedback1, b.feedback1, b.feedback1}, feedback2{a.feedback2,
                                                                                                           a.feedback2,
                                                                                                           b.feedback2,
                                                                                                           b.feedback2}
{
    toFirst = Lanes{a.b1, a.b1, b.b1, b.b1} + feedback1 * b0;
    toSecond = Lanes{a.b2, a.b2, b.b2, b.b2} + feedback2 * b0;
}

void YCrossover::Design(int bands, const double* frequencies, double sampleRate, int kind)
{
    bands_ = std::clamp(bands, 1, MaximumBands);
    kind = std::clamp(kind, 0, MaximumSections);
    invertsOddBands_ = kind == 0;
    const int splits = bands_ - 1;
    const int sections = std::max(kind, 1);
    const double gentleQ = 0.5;
    const double* qs = kind == 0 ? &gentleQ : GetButterworthQs(kind);

    // From the top split down, each low-pass feeds the next one; its high-pass makes a band.
    for (int i = 0; i < splits; ++i) {
        const int split = splits - 1 - i;
        const double frequency = std::min(frequencies[split], 0.49 * sampleRate);
        Pass& pass = passes_[i];
        pass.inputs[0] = pass.inputs[1] = 0;
        pass.outputs[0] = 0;
        pass.outputs[1] = split + 1;
        pass.count = kind == 0 ? 1 : 2 * sections;
        allPasses_[split].stages = sections;
        for (int k = 0; k < sections; ++k) {
            Filter<double> lowPass;
            Filter<double> highPass;
            lowPass.DesignFilterCoefficients(LowPass, 0, frequency, sampleRate, qs[k]);
            highPass.DesignFilterCoefficients(HighPass, 0, frequency, sampleRate, qs[k]);
            pass.sections[k] = Section(lowPass, highPass);
            if (kind > 0)
                pass.sections[sections + k] = pass.sections[k];
            if (kind > 0)
                allPasses_[split].filters[k].DesignFilterCoefficients(AllPass, 0, frequency, sampleRate, qs[k]);
            else
                allPasses_[split].filters[k] = DesignGentleAllPass(frequency, sampleRate);
        }
    }
    passCount_ = splits;
    AddPhasePasses();
}

// Brings the upper bands in phase with the lower ones: band b has to pass the all-passes of the splits 0 to b - 2. Two
// bands run side by side, first those that have the most to pass.
void YCrossover::AddPhasePasses()
{
    int passed[MaximumBands] = {};
    const auto findNext = [&](int other) {
        int next = 0;
        for (int band = 2, most = 0; band < bands_; ++band) {
            const int left = band - 1 - passed[band];
            if (left > most && band != other) {
                next = band;
                most = left;
            }
        }
        return next;
    };
    while (const int first = findNext(0)) {
        const int other = findNext(first);
        const int second = other > 0 ? other : first;
        const auto& a = allPasses_[passed[first]++];
        const auto& b = other > 0 ? allPasses_[passed[second]++] : a;
        Pass& pass = passes_[passCount_++];
        pass.inputs[0] = pass.outputs[0] = first;
        pass.inputs[1] = pass.outputs[1] = second;
        pass.count = a.stages;
        for (int k = 0; k < pass.count; ++k)
            pass.sections[k] = Section(a.filters[k], b.filters[k]);
    }
}

template<int Count>
[[gnu::always_inline]] inline void YCrossover::RunSections(const Section* sections, SectionState* states,
                                                           const Pair* const* inputs, Pair* const* outputs, int count)
{
    const Pair* inA = inputs[0];
    const Pair* inB = inputs[1];
    Pair* outA = outputs[0];
    Pair* outB = outputs[1];
    Section section[Count];
    SectionState state[Count];
    std::copy_n(sections, Count, section);
    std::copy_n(states, Count, state);
    for (int i = 0; i < count; ++i) {
        Lanes x = __builtin_shufflevector(inA[i], inB[i], 0, 1, 2, 3);
        for (int k = 0; k < Count; ++k) {
            const Lanes y = section[k].b0 * x + state[k].first;
            const Lanes first = state[k].first;
            state[k].first = (section[k].toFirst * x + state[k].second) + section[k].feedback1 * first;
            state[k].second = section[k].toSecond * x + section[k].feedback2 * first;
            x = y + Silence;
        }
        outA[i] = __builtin_shufflevector(x, x, 0, 1);
        outB[i] = __builtin_shufflevector(x, x, 2, 3);
    }
    std::copy_n(state, Count, states);
}

[[gnu::always_inline]] inline void YCrossover::RunPass(const Pass* pass, SectionState* states, Pair* const* bands,
                                                       int count)
{
    const Pair* inputs[2] = {bands[pass->inputs[0]], bands[pass->inputs[1]]};
    Pair* const outputs[2] = {bands[pass->outputs[0]], bands[pass->outputs[1]]};
    int i = 0;
    for (; i + 2 <= pass->count; i += 2) {
        RunSections<2>(pass->sections + i, states + i, inputs, outputs, count);
        std::copy_n(outputs, 2, inputs);
    }
    if (i < pass->count)
        RunSections<1>(pass->sections + i, states + i, inputs, outputs, count);
}

void YCrossover::Process(State& state, const float* const* inputs, float* const* const* outputs, int channels,
                         int count) const
{
    const int pairs = (channels + 1) / 2;
    if (static_cast<int>(state.pairs_.size()) < pairs)
        state.pairs_.resize(pairs);
    Pair buffers[MaximumBands][LongestPiece];
    Pair* bands[MaximumBands];
    std::copy(std::begin(buffers), std::end(buffers), bands);
    for (int pair = 0; pair < pairs; ++pair) {
        const int left = 2 * pair;
        const int right = std::min(left + 1, channels - 1);
        for (int done = 0; done < count; done += LongestPiece) {
            const int piece = std::min(LongestPiece, count - done);
            const float* inLeft = inputs[left] + done;
            const float* inRight = inputs[right] + done;
            for (int i = 0; i < piece; ++i)
                buffers[0][i] = Pair{inLeft[i], inRight[i]};
            for (int i = 0; i < passCount_; ++i)
                RunVectorized<RunPass>(&passes_[i], state.pairs_[pair].sections[i], bands, piece);
            for (int band = 0; band < bands_; ++band) {
                const double sign = invertsOddBands_ && band % 2 == 1 ? -1 : 1;
                float* outLeft = outputs[band][left] + done;
                float* outRight = outputs[band][right] + done;
                for (int i = 0; i < piece; ++i) {
                    outLeft[i] = static_cast<float>(buffers[band][i][0] * sign);
                    outRight[i] = static_cast<float>(buffers[band][i][1] * sign);
                }
            }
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
    if (bands_ == 1)
        std::copy_n(in, count, out);
    for (int split = 0; split < bands_ - 1; ++split, in = out)
        allPasses_[split].Process(state.sections[split], in, out, count);
    if (count > 0 && !std::isfinite(out[count - 1]))
        state.Reset();
    // First-order all-passes invert low frequencies, as many times as there are splits; the bands don't.
    if (invertsOddBands_ && bands_ % 2 == 0) {
        for (int i = 0; i < count; ++i)
            out[i] = -out[i];
    }
}
