#include "dsp/upsampler.h"

#include "dsp/fft_convolver.h"
#include "dsp/vectorized.h"

#include <algorithm>
#include <cmath>
#include <iterator>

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

void YUpsampler::Reserve(int longestBlock)
{
    longestBlock_ = longestBlock;
    input_.resize(static_cast<size_t>(longestBlock) * factor_);
    output_.resize(input_.size());
    host_.reserve(past_ + longestBlock);
    for (Line& line : effect_)
        line.reserve(past_ + longestBlock);
}

// Above 200 kHz a filter needs more taps for the same steepness.
int YUpsampler::GetFilterOrder() const
{
    return baseRate_ * factor_ > 200000 ? 2048 : 512;
}

int YUpsampler::GetLatency() const
{
    // Up and down each wait for `order` samples, and then for the middle tap.
    return factor_ > 1 && highQuality_ ? 3 * GetFilterOrder() : 0;
}

void YUpsampler::Configure(double baseRate, int factor, bool highQuality)
{
    baseRate_ = baseRate;
    factor_ = std::clamp(factor, 1, MaximumFactor);
    highQuality_ = highQuality;
    if (factor_ < 2)
        return;
    const double rate = baseRate_ * factor_;
    if (highQuality_) {
        DesignPhases(rate);
    } else {
        // 20 kHz at 44.1 kHz.
        quick_.DesignButterworth(YAudioFilters::LowPass, 0.45351473922902497 * baseRate_, rate, 10);
    }
    Reserve(longestBlock_);
    Reset();
}

void YUpsampler::Reset()
{
    late_.Reset();
    std::fill_n(up_, std::size(up_), YAudioFilters::IIRState());
    std::fill_n(down_, std::size(down_), YAudioFilters::IIRState());
    host_.assign(past_, 0);
    for (Line& line : effect_)
        line.assign(past_, 0);
}

void YUpsampler::DesignPhases(double rate)
{
    const int order = GetFilterOrder();
    std::vector<float> taps = DesignLowPass(0.49 * baseRate_, rate, order + 1);
    // The lines delay by whole samples of the host, always enough for AddFiltered to read on beyond a block. What that
    // leaves of `order` are zeros before the first tap.
    const int delay = order / factor_;
    taps.insert(taps.begin(), order % factor_, 0.0f);
    tapCount_ = delay + 2;
    phases_.assign(factor_, std::vector<float>(tapCount_));
    for (size_t i = 0; i < taps.size(); ++i)
        phases_[i % factor_][i / factor_] = taps[i];
    past_ = delay + tapCount_;
    effect_.resize(factor_);
}

void YUpsampler::Append(Line& line, const float* samples, int step, int count, float gain) const
{
    line.erase(line.begin(), line.end() - past_);
    line.resize(past_ + count);
    for (int i = 0; i < count; ++i)
        line[past_ + i] = gain * (samples[i * step] + YAudioFilters::Silence);
}

void YUpsampler::FilterQuickly(States& states, float* samples, int count) const
{
    quick_.Process(states, samples, samples, count);
    // What isn't finite would stay in the filters.
    if (count > 0 && !std::isfinite(samples[count - 1]))
        std::fill_n(states, std::size(states), YAudioFilters::IIRState());
}

void YUpsampler::Upsample(const float* in, int count)
{
    if (count > longestBlock_)
        Reserve(count);
    // Zeros between the samples spread their level over `factor` samples.
    const float gain = static_cast<float>(factor_);
    float* up = input_.data();
    std::fill_n(up, count * factor_, YAudioFilters::Silence);
    if (highQuality_) {
        Append(host_, in, 1, count, gain);
        for (int i = 0; i < factor_; ++i)
            RunVectorized<AddFiltered>(phases_[i].data(), tapCount_, host_.data() + tapCount_, up + i, factor_, count);
    } else {
        for (int i = 0; i < count; ++i)
            up[i * factor_] = gain * (in[i] + YAudioFilters::Silence);
        FilterQuickly(up_, up, count * factor_);
    }
    std::fill_n(output_.data(), count * factor_, 0.0f);
}

void YUpsampler::Downsample(float* out, int count, int late)
{
    if (highQuality_) {
        for (int i = 0; i < factor_; ++i)
            Append(effect_[i], output_.data() + i, factor_, count, 1);
    } else {
        FilterQuickly(down_, output_.data(), count * factor_);
    }
    late_.Set(late);
    const YLine weight = late_.Take(count, baseRate_);
    TakeLate(late_.Get(), out, count);
    if (weight.IsFull())
        return;
    float* old = input_.data();
    TakeLate(late_.GetOld(), old, count);
    Fade(out, old, count, {1 - weight.start, -weight.step});
}

void YUpsampler::TakeLate(int late, float* out, int count) const
{
    if (!highQuality_) {
        for (int i = 0; i < count; ++i)
            out[i] = output_[i * factor_ + late];
        return;
    }
    std::fill_n(out, count, 0.0f);
    for (int i = 0; i < factor_; ++i) {
        const bool isNext = i > late; // only the next host sample hears it
        const std::vector<float>& taps = phases_[late - i + isNext * factor_];
        RunVectorized<AddFiltered>(taps.data(), tapCount_, effect_[i].data() + tapCount_ - isNext, out, 1, count);
    }
}
