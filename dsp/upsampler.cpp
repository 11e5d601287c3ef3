#include "dsp/upsampler.h"

#include <algorithm>
#include <cmath>
#include <iterator>

void YUpsampler::Reserve(int longestBlock)
{
    longestBlock_ = longestBlock;
    const size_t length = static_cast<size_t>(longestBlock) * factor_;
    if (length > input_.size()) {
        input_.resize(length);
        output_.resize(length);
    }
}

// Above 200 kHz a filter needs more taps for the same steepness.
int YUpsampler::GetTransformBlock() const
{
    return baseRate_ * factor_ > 200000 ? 2048 : 512;
}

int YUpsampler::GetLatency() const
{
    // Up and down each wait for a block and for half the taps.
    return factor_ > 1 && highQuality_ ? 3 * GetTransformBlock() : 0;
}

void YUpsampler::Configure(double baseRate, int factor, bool highQuality)
{
    baseRate_ = baseRate;
    factor_ = std::clamp(factor, 1, MaximumFactor);
    late_.Reset();
    highQuality_ = highQuality;
    if (factor_ < 2)
        return;
    Reserve(longestBlock_);
    const double rate = baseRate_ * factor_;
    if (highQuality_) {
        const int block = GetTransformBlock();
        exact_.Reset(block);
        exact_.AddFilter(DesignLowPass(0.49 * baseRate_, rate, block + 1));
        up_.block.Reset(block, 1);
        down_.block.Reset(block, 1);
        down_.block.position = block / 2; // so that a short block needn't transform both ways
    } else {
        // 20 kHz at 44.1 kHz.
        quick_.DesignButterworth(YAudioFilters::LowPass, 0.45351473922902497 * baseRate_, rate, 10);
        std::fill_n(up_.sections, 10, YAudioFilters::IIRState());
        std::fill_n(down_.sections, 10, YAudioFilters::IIRState());
    }
}

void YUpsampler::Filter(Way& way, float* samples, int count)
{
    if (highQuality_) {
        exact_.Process(way.block, samples, &samples, count);
        return;
    }
    quick_.Process(way.sections, samples, samples, count);
    // What isn't finite would stay in the filters.
    if (count > 0 && !std::isfinite(samples[count - 1]))
        std::fill_n(way.sections, std::size(way.sections), YAudioFilters::IIRState());
}

void YUpsampler::Upsample(const float* in, int count)
{
    if (count > longestBlock_)
        Reserve(count);
    // Zeros between the samples spread their level over `factor` samples.
    const float gain = static_cast<float>(factor_);
    float* up = input_.data();
    std::fill_n(up, count * factor_, YAudioFilters::Silence);
    for (int i = 0; i < count; ++i)
        up[i * factor_] = gain * (in[i] + YAudioFilters::Silence);
    Filter(up_, up, count * factor_);
    std::fill_n(output_.data(), count * factor_, 0.0f);
}

void YUpsampler::Downsample(float* out, int count, int late)
{
    Filter(down_, output_.data(), count * factor_);
    late_.Set(late);
    const YLine weight = late_.Take(count, baseRate_);
    const float* down = output_.data() + late_.Get();
    for (int i = 0; i < count; ++i)
        out[i] = down[i * factor_];
    if (weight.IsFull())
        return;
    const float* old = output_.data() + late_.GetOld();
    for (int i = 0; i < count; ++i)
        out[i] = old[i * factor_] + (out[i] - old[i * factor_]) * static_cast<float>(weight.At(i));
}
