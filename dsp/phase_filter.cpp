#include "dsp/phase_filter.h"

#include "dsp/iir.h"
#include "dsp/vectorized.h"

#include <algorithm>

namespace {

// Adds what the taps make of the samples to every step-th output. It may read 31 samples beyond the last one.
[[gnu::always_inline]] inline void AddFiltered(const float* taps, int tapCount, const float* samples, float* out,
                                               int step, int count)
{
    constexpr int Together = 32; // sums that the registers hold side by side
    for (int done = 0; done < count; done += Together) {
        float sums[Together] = {};
        for (int tap = 0; tap < tapCount; ++tap) {
            for (int i = 0; i < Together; ++i)
                sums[i] += taps[tap] * samples[done + i - tap];
        }
        for (int i = 0; i < std::min(Together, count - done); ++i)
            out[(done + i) * step] += sums[i];
    }
}

} // namespace

void YPhaseFilter::Reserve(int longestBlock)
{
    host_.reserve(past_ + longestBlock);
    for (Line& line : effect_)
        line.reserve(past_ + longestBlock);
}

void YPhaseFilter::Design(std::vector<float> taps, int factor)
{
    // The lines delay by whole samples of the host, always enough for AddFiltered to read on beyond a block. What that
    // leaves of the whole delay are zeros before the first tap.
    const int order = static_cast<int>(taps.size()) - 1;
    const int delay = order / factor;
    taps.insert(taps.begin(), order % factor, 0.0f);
    factor_ = factor;
    tapCount_ = delay + 2;
    past_ = delay + tapCount_;
    phases_.assign(factor, std::vector<float>(tapCount_));
    for (size_t i = 0; i < taps.size(); ++i)
        phases_[i % factor][i / factor] = taps[i];
    effect_.resize(factor);
}

void YPhaseFilter::Reset()
{
    host_.assign(past_, 0);
    for (Line& line : effect_)
        line.assign(past_, 0);
}

void YPhaseFilter::Append(Line& line, const float* samples, int step, int count, float gain) const
{
    line.erase(line.begin(), line.end() - past_);
    line.resize(past_ + count);
    for (int i = 0; i < count; ++i)
        line[past_ + i] = gain * (samples[i * step] + YAudioFilters::Silence);
}

void YPhaseFilter::Upsample(const float* in, float* up, int count)
{
    // The zeros spread the level of a sample over `factor` of them.
    Append(host_, in, 1, count, static_cast<float>(factor_));
    for (int i = 0; i < factor_; ++i)
        RunVectorized<AddFiltered>(phases_[i].data(), tapCount_, host_.data() + tapCount_, up + i, factor_, count);
}

void YPhaseFilter::Downsample(const float* up, float* out, int count)
{
    std::fill_n(out, count, 0.0f);
    for (int i = 0; i < factor_; ++i) {
        Append(effect_[i], up + i, factor_, count, 1);
        const bool isNext = i > 0; // only the next host sample hears it
        const std::vector<float>& taps = phases_[isNext * factor_ - i];
        RunVectorized<AddFiltered>(taps.data(), tapCount_, effect_[i].data() + tapCount_ - isNext, out, 1, count);
    }
}
