/*
 * Runs two complete filter sets and crossfades from the heard one to the next when the split
 * frequencies change. MoveTo only notes the wanted frequencies; BeginBlock designs the idle set
 * for them or, once a fade is over, swaps the roles. During a move Process and ProcessAllPass run
 * both sets, and FadeToNext blends them by sample position. For each block, BeginBlock, Process
 * and ProcessAllPass have to follow in this order.
 */
#include "dsp/movable_crossover.h"

#include <algorithm>

namespace {

// Used twice per move: the new filters settle unheard for this long, then the fade takes as long
// again. At 48000 Hz that is 960 + 960 samples.
constexpr double FadeTime = 0.02;
constexpr int LongestPiece = 128;

} // namespace

void YMovableCrossover::Filters::Reset()
{
    state.Reset();
    for (auto& phase : phases)
        phase.Reset();
}

void YMovableCrossover::Design(int bands, const double* frequencies, double sampleRate, int kind)
{
    bands_ = std::clamp(bands, 1, YCrossover::MaximumBands);
    sampleRate_ = sampleRate;
    kind_ = kind;
    fadeLength_ = std::max(1, static_cast<int>(FadeTime * sampleRate));
    MoveTo(frequencies);
    // Fills the set that is not heard and marks a move; the Reset after it ends that move at once,
    // so the new design is heard without a fade.
    DesignNext();
    Reset();
}

void YMovableCrossover::Reserve(int channels)
{
    for (Filters& filters : filters_)
        filters.state.Reserve(channels);
}

void YMovableCrossover::Reset()
{
    // A move in progress is cut short in favour of the newest filters, the ones that frequencies_
    // describes.
    if (isMoving_)
        heard_ = 1 - heard_;
    isMoving_ = false;
    filters_[heard_].Reset();
}

void YMovableCrossover::MoveTo(const double* frequencies)
{
    std::copy_n(frequencies, bands_ - 1, wanted_.begin());
}

void YMovableCrossover::DesignNext()
{
    frequencies_ = wanted_;
    Filters& next = filters_[1 - heard_];
    next.design.Design(bands_, frequencies_.data(), sampleRate_, kind_);
    next.Reset();
    isMoving_ = true;
    position_ = 0;
}

void YMovableCrossover::BeginBlock()
{
    // During processing the roles change only here, so Process and ProcessAllPass see the same
    // heard set throughout a block. Places wanted during a move wait until it ends.
    if (isMoving_ && position_ >= 2 * fadeLength_) {
        heard_ = 1 - heard_;
        isMoving_ = false;
    }
    if (!isMoving_ && wanted_ != frequencies_)
        DesignNext();
    blockStart_ = position_;
}

void YMovableCrossover::Process(const float* const* inputs, float* const* const* outputs, int channels, int count)
{
    Filters& heard = filters_[heard_];
    if (!isMoving_) {
        heard.design.Process(heard.state, inputs, outputs, channels, count);
        return;
    }
    Filters& next = filters_[1 - heard_];
    float nextSamples[YCrossover::MaximumBands][MaximumChannels][LongestPiece];
    const float* pieceInputs[MaximumChannels];
    float* pieces[YCrossover::MaximumBands][MaximumChannels];
    float* nextPieces[YCrossover::MaximumBands][MaximumChannels];
    float* const* bands[YCrossover::MaximumBands];
    float* const* nextBands[YCrossover::MaximumBands];
    for (int done = 0; done < count; done += LongestPiece) {
        const int piece = std::min(LongestPiece, count - done);
        for (int channel = 0; channel < channels; ++channel)
            pieceInputs[channel] = inputs[channel] + done;
        for (int band = 0; band < bands_; ++band) {
            for (int channel = 0; channel < channels; ++channel) {
                pieces[band][channel] = outputs[band][channel] + done;
                nextPieces[band][channel] = nextSamples[band][channel];
            }
            bands[band] = pieces[band];
            nextBands[band] = nextPieces[band];
        }
        // The next filters go first: if an output is the input buffer itself, the heard ones
        // overwrite the samples that both need.
        next.design.Process(next.state, pieceInputs, nextBands, channels, piece);
        heard.design.Process(heard.state, pieceInputs, bands, channels, piece);
        for (int band = 0; band < bands_; ++band) {
            for (int channel = 0; channel < channels; ++channel)
                FadeToNext(pieces[band][channel], nextSamples[band][channel], piece, position_);
        }
        position_ += piece;
    }
}

void YMovableCrossover::ProcessAllPass(float* samples, int count, int channel)
{
    Filters& heard = filters_[heard_];
    if (!isMoving_) {
        heard.design.ProcessAllPass(heard.phases[channel], samples, samples, count);
        return;
    }
    Filters& next = filters_[1 - heard_];
    for (int done = 0; done < count; done += LongestPiece) {
        const int piece = std::min(LongestPiece, count - done);
        float nextSamples[LongestPiece];
        next.design.ProcessAllPass(next.phases[channel], samples + done, nextSamples, piece);
        heard.design.ProcessAllPass(heard.phases[channel], samples + done, samples + done, piece);
        // Process has already moved position_ past the block, so the fade is retraced from
        // blockStart_.
        FadeToNext(samples + done, nextSamples, piece, blockStart_ + done);
    }
}

void YMovableCrossover::FadeToNext(float* samples, const float* next, int count, int position) const
{
    for (int i = 0; i < count; ++i) {
        // With a fadeLength_ of 960, position 480 gives -0.5, clamped to 0; position 1440 gives
        // 0.5, and from 1920 on it is 1.
        const float way = static_cast<float>(position + i - fadeLength_) / static_cast<float>(fadeLength_);
        samples[i] += (next[i] - samples[i]) * std::clamp(way, 0.0f, 1.0f);
    }
}
