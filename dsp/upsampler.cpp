/*
 * Raises a block of sound to a multiple of the host's rate, and filters and thins the effect's
 * result on the way back. Configure designs either a long filter with a known latency or a quick
 * recursive one. Then, for each block, Upsample fills the input buffer and clears the output
 * buffer, the effect works between them, and Downsample reads the output.
 */
#include "dsp/upsampler.h"

#include "dsp/fft_convolver.h"

#include <algorithm>
#include <cmath>
#include <iterator>

void YUpsampler::Reserve(int longestBlock)
{
    longestBlock_ = longestBlock;
    input_.resize(static_cast<size_t>(longestBlock) * factor_);
    output_.resize(input_.size());
    exact_.Reserve(longestBlock);
}

// Above 200 kHz a filter needs more taps for the same steepness.
int YUpsampler::GetFilterOrder() const
{
    // 4 times 48 kHz is 192 kHz and gets 512; 8 times gets 2048.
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
        // One tap more than the order makes their number odd, so that there is a middle tap.
        exact_.Design(DesignLowPass(0.49 * baseRate_, rate, GetFilterOrder() + 1), factor_);
    } else {
        // 20 kHz at 44.1 kHz.
        quick_.DesignButterworth(YAudioFilters::LowPass, 0.45351473922902497 * baseRate_, rate, 10);
    }
    Reserve(longestBlock_);
    Reset();
}

void YUpsampler::Reset()
{
    std::fill_n(up_, std::size(up_), YAudioFilters::IIRState());
    std::fill_n(down_, std::size(down_), YAudioFilters::IIRState());
    exact_.Reset();
}

void YUpsampler::FilterQuickly(States& states, float* samples, int count) const
{
    // A recursive filter carries such a value on to the block's end, so the last sample shows it.
    // This block stays as it is; the next one starts afresh.
    quick_.Process(states, samples, samples, count);
    // What isn't finite would stay in the filters.
    if (count > 0 && !std::isfinite(samples[count - 1]))
        std::fill_n(states, std::size(states), YAudioFilters::IIRState());
}

void YUpsampler::Upsample(const float* in, int count)
{
    if (count > longestBlock_)
        Reserve(count);
    float* up = input_.data();
    std::fill_n(up, count * factor_, YAudioFilters::Silence);
    if (highQuality_) {
        exact_.Upsample(in, up, count);
    } else {
        // Zeros between the samples spread their level over `factor` samples.
        for (int i = 0; i < count; ++i)
            up[i * factor_] = static_cast<float>(factor_) * (in[i] + YAudioFilters::Silence);
        // At factor 4 a sample of 0.5 has become 2 with three near-silent ones after it, 0.5 on
        // average.
        FilterQuickly(up_, up, count * factor_);
    }
    std::fill_n(output_.data(), count * factor_, 0.0f);
}

void YUpsampler::Downsample(float* out, int count)
{
    if (highQuality_)
        return exact_.Downsample(output_.data(), out, count);
    // Filtered before samples are dropped, or else what lies above the host's range would fold
    // back into it.
    FilterQuickly(down_, output_.data(), count * factor_);
    for (int i = 0; i < count; ++i)
        out[i] = output_[i * factor_];
}
