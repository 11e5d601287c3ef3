/*
 * Delays sound in a ring whose length may change while it plays, stretches sample buffers, and
 * keeps the sum of the latest values. In the ring, position_ marks the oldest sample, which is
 * also the next place to write. A new length either stretches the content at once or starts a fade
 * between the old and the new reading place. Process then fills, fades and runs, in this order,
 * within one block.
 */
#include "dsp/delay.h"

#include "dsp/vector_ops.h"

#include <algorithm>
#include <cmath>

// Works in place, so values needs room for the larger of both counts. The ends keep their values:
// {0, 2, 4} stretched to 5 gives {0, 1, 2, 3, 4}.
void StretchLinear(float* values, int count, int newCount)
{
    // A new count of 1 just keeps the first value; the step would divide by zero.
    if (newCount < 2 || count < 1 || count == newCount)
        return;
    const float last = values[count - 1];
    const double step = (count - 1.0) / (newCount - 1.0);
    const auto interpolate = [&](int i) {
        const double place = step * i;
        // Stays one below the last index, so that index + 1 can be read.
        const int index = std::min(static_cast<int>(place), std::max(count - 2, 0));
        const double next = count > 1 ? values[index + 1] : last;
        values[i] = static_cast<float>(values[index] + (next - values[index]) * (place - index));
    };
    // In the direction in which nothing is written over before it was read.
    if (newCount < count) {
        for (int i = 1; i < newCount - 1; ++i)
            interpolate(i);
        values[newCount - 1] = last;
    } else {
        values[newCount - 1] = last;
        for (int i = newCount - 2; i > 0; --i)
            interpolate(i);
    }
}

namespace YAudioFilters {
namespace {

// A few samples that had to make up for one more would be heard as a tick.
constexpr int ShortestToStretch = 64;

} // namespace

template<class Sample>
void Delay<Sample>::Reserve(int longest, int fade)
{
    // At least 1, because Fade divides by it.
    fadeLength_ = std::max(fade, 1);
    if (longest <= capacity_)
        return;
    // Without touching the new memory: most of it is never used.
    std::unique_ptr<Sample[]> ring(new Sample[longest]);
    std::copy_n(ring_.get(), length_, ring.get());
    ring_ = std::move(ring);
    capacity_ = longest;
}

// The ring keeps its old samples; Start writes silence over them at the next Process.
template<class Sample>
void Delay<Sample>::Reset()
{
    length_ = 0;
    position_ = 0;
    fillLeft_ = 0;
    fadeLeft_ = 0;
    hasPlayed_ = false;
}

// A length that arrives during a fade is not taken up until a later call finds the fade over. in
// and out may be the same buffer.
template<class Sample>
void Delay<Sample>::Process(const Sample* in, Sample* out, int count, int length)
{
    if (count <= 0)
        return;
    if (!hasPlayed_) {
        Start(length);
        hasPlayed_ = true;
    } else if (fadeLeft_ == 0 && length != length_) {
        ChangeLength(length);
    }
    // With 100 places to fill and a fade of 300, a block of 512 is split into 100, 300 and 112
    // samples.
    const int filling = std::min(count, fillLeft_);
    if (filling > 0)
        Fill(in, out, filling);
    const int fading = std::min(count - filling, fadeLeft_);
    if (fading > 0)
        Fade(in + filling, out + filling, fading);
    const int done = filling + fading;
    Run(in + done, out + done, count - done);
}

template<class Sample>
void Delay<Sample>::ChangeLength(int length)
{
    // From 100 to 150 is stretched; from 100 to 200, from 50 to 60 and all shortening are faded.
    if (length > length_ && length < 2 * length_ && length_ >= ShortestToStretch)
        return Stretch(length);
    // Has to come before Grow, which overwrites length_.
    shorterLength_ = std::min(length, length_);
    nextLength_ = length;
    fadeLeft_ = fadeLength_;
    if (length > length_)
        Grow(length);
}

template<class Sample>
void Delay<Sample>::Start(int length)
{
    Reserve(length, fadeLength_);
    std::fill_n(ring_.get(), length, Sample(0));
    length_ = length;
    position_ = 0;
}

// The new places aren't touched before sound gets there: in one block that would take too long.
template<class Sample>
void Delay<Sample>::Grow(int length)
{
    Reserve(length, fadeLength_);
    // Puts the oldest sample first, so that the new places follow the newest one.
    std::rotate(ring_.get(), ring_.get() + position_, ring_.get() + length_);
    position_ = length_;
    fillLeft_ = length - length_;
    length_ = length;
}

template<class Sample>
void Delay<Sample>::Stretch(int length)
{
    Reserve(length, fadeLength_);
    std::rotate(ring_.get(), ring_.get() + position_, ring_.get() + length_);
    position_ = 0;
    StretchLinear(ring_.get(), length_, length);
    length_ = length;
}

template<class Sample>
void Delay<Sample>::Run(const Sample* in, Sample* out, int count)
{
    // Without this, the loop below would never advance and would divide by zero.
    if (length_ == 0) {
        if (in != out)
            std::copy_n(in, count, out);
        return;
    }
    while (count > 0) {
        const int piece = std::min(count, length_ - position_);
        Sample* ring = ring_.get() + position_;
        for (int i = 0; i < piece; ++i) {
            const Sample delayed = ring[i];
            ring[i] = in[i];
            out[i] = delayed;
        }
        position_ = (position_ + piece) % length_;
        in += piece;
        out += piece;
        count -= piece;
    }
}

// The new places, while the old length is heard.
template<class Sample>
void Delay<Sample>::Fill(const Sample* in, Sample* out, int count)
{
    Sample* ring = ring_.get() + position_;
    // Written before it is read: when count exceeds the shorter length, the output includes
    // samples of this very block. No wrap is needed, since the places to fill end where the ring
    // ends.
    std::copy_n(in, count, ring);
    std::copy_n(ring - shorterLength_, count, out);
    position_ = (position_ + count) % length_;
    fillLeft_ -= count;
}

template<class Sample>
Sample Delay<Sample>::Exchange(Sample sample)
{
    std::swap(sample, ring_[position_]);
    position_ = position_ + 1 < length_ ? position_ + 1 : 0;
    return sample;
}

// Between both reading places.
template<class Sample>
void Delay<Sample>::Fade(const Sample* in, Sample* out, int count)
{
    // Wraps at the start of the ring: with lengths 100 and 30, place 10 leads to 80.
    const auto getPlaceBefore = [this](int place) {
        return place - shorterLength_ + (place < shorterLength_) * length_;
    };
    const bool getsShorter = nextLength_ < length_;
    for (int i = 0; i < count; ++i, --fadeLeft_) {
        const Sample left = static_cast<Sample>(fadeLeft_) / static_cast<Sample>(fadeLength_);
        const int written = position_;
        // Must precede the other read: with a shorter length of 0, that one fetches the sample
        // just written.
        const Sample late = Exchange(in[i]);
        const Sample sooner = ring_[getPlaceBefore(written)];
        // The weight of the sooner sample rises when the delay gets shorter and falls when it gets
        // longer.
        out[i] = late + (sooner - late) * (getsShorter ? 1 - left : left);
    }
    if (fadeLeft_ > 0 || !getsShorter)
        return;
    // The newest samples are those that the shorter length holds.
    std::rotate(ring_.get(), ring_.get() + getPlaceBefore(position_), ring_.get() + length_);
    length_ = nextLength_;
    position_ = 0;
}

template class Delay<float>;

} // namespace YAudioFilters

// The whole sum sits in the last place, which is overwritten last, so it counts until a full
// length of new values has come. Fractions of the length are dropped.
void YSampleAverager::SetLength(double length, double sum)
{
    values_.assign(static_cast<size_t>(std::clamp(length, 1.0, 1e8)), 0);
    values_.back() = static_cast<float>(sum);
    position_ = 0;
    // Read back as float, so that exactly this amount is subtracted later.
    sum_ = values_.back();
}

void YSampleAverager::Add(const float* values, int count)
{
    const int length = static_cast<int>(values_.size());
    // Of a longer block, only the last values can remain in the ring.
    for (int i = std::max(0, count - length); i < count; ++i) {
        // An infinite value would turn the running sum into NaN when it is subtracted again.
        const float value = std::isfinite(values[i]) ? values[i] : 0;
        sum_ += static_cast<double>(value) - values_[position_];
        values_[position_] = value;
        if (++position_ < length)
            continue;
        position_ = 0;
        // Anew, or the rounding errors of a huge value would stay.
        sum_ = SumVector(values_.data(), length);
    }
}
