#pragma once

#include <algorithm>
#include <cmath>
#include <utility>

// A value over one block: it moves by the same step for every sample.
struct YLine {
    double start = 0;
    double step = 0;

    double At(int sample) const { return start + sample * step; }
    YLine After(int samples) const { return {At(samples), step}; }
    // For weights.
    bool IsOff() const { return start == 0 && step == 0; }
    bool IsFull() const { return start == 1 && step == 0; }
};

// Moves samples towards others, by the weight that these have.
template<class Sample>
[[gnu::always_inline]] inline void Fade(Sample* samples, const Sample* others, int count, YLine weight)
{
    const auto start = static_cast<Sample>(weight.start);
    const auto step = static_cast<Sample>(weight.step);
    for (int i = 0; i < count; ++i)
        samples[i] += (others[i] - samples[i]) * (start + static_cast<Sample>(i) * step);
}

// What a fade lasts that begins with a block: all of it, or several short ones. In less than 5 ms it would tick.
inline int GetFadeLength(int count, double sampleRate)
{
    return count * std::max(1, static_cast<int>(std::ceil(0.005 * sampleRate / count)));
}

// A value that is heard, such as a gain: it fades to each new one. What can be switched has a weight of 0 or 1.
class YGlide {
public:
    // Answers its way through the next block.
    YLine MoveTo(double target, int count, double sampleRate)
    {
        if (!std::exchange(hasPlayed_, true))
            JumpTo(target);
        if (target != target_) {
            target_ = target;
            left_ = GetFadeLength(count, sampleRate);
        }
        if (left_ == 0)
            return {value_};
        left_ = std::max(left_, count);
        const YLine line = {value_, (target_ - value_) / left_};
        left_ -= count;
        value_ = left_ == 0 ? target_ : line.At(count);
        return line;
    }
    void JumpTo(double value)
    {
        value_ = target_ = value;
        left_ = 0;
    }
    // At the end of the last block.
    double Get() const { return value_; }
    bool IsMoving() const { return left_ > 0; }
    // Nothing was heard yet: the next block begins where it is moved to.
    void Reset()
    {
        hasPlayed_ = false;
        left_ = 0;
    }

private:
    double value_ = 0;
    double target_ = 0;
    int left_ = 0; // samples on the way there
    bool hasPlayed_ = false;
};

// What blocks of sound are made with: after a change they fade from the value last heard to the new one.
template<class Value>
class YFadingValue {
public:
    // Waits for the end of a fade. Of several the last one counts.
    void Set(const Value& value)
    {
        values_[next_] = value;
        isNew_ = !(value == values_[heard_]);
    }
    // At the start of each block. Answers the value's weight in it; the rest is the old one's.
    YLine Take(int count, double sampleRate)
    {
        if (isNew_ && !weight_.IsMoving()) {
            next_ = std::exchange(old_, std::exchange(heard_, next_));
            isNew_ = false;
            weight_.JumpTo(0);
        }
        return weight_.MoveTo(1, count, sampleRate);
    }
    const Value& Get() const { return values_[heard_]; }
    const Value& GetOld() const { return values_[old_]; }
    // Nothing was heard yet: the next block doesn't fade.
    void Reset() { weight_.Reset(); }

private:
    Value values_[3] = {};
    int heard_ = 0;
    int old_ = 1;
    int next_ = 2;
    bool isNew_ = false;
    YGlide weight_;
};
