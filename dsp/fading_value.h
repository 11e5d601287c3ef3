#pragma once

// Moves samples towards others, from the weight on by the step for each sample.
[[gnu::always_inline]] inline void Fade(float* samples, const float* others, int count, float weight, float step)
{
    for (int i = 0; i < count; ++i)
        samples[i] += (others[i] - samples[i]) * (weight + static_cast<float>(i) * step);
}

// What blocks of sound are made with: after a change one block fades from the value last heard to the new one.
template<class Value>
class YFadingValue {
public:
    // Of several between two blocks the last one counts.
    void Set(const Value& value)
    {
        values_[1 - heard_] = value;
        isNew_ = !(value == values_[heard_]);
    }
    // At the start of each block. Answers whether it fades from the old value.
    bool Take()
    {
        const bool fades = isNew_ && hasPlayed_;
        if (isNew_)
            heard_ = 1 - heard_;
        isNew_ = false;
        hasPlayed_ = true;
        return fades;
    }
    const Value& Get() const { return values_[heard_]; }
    const Value& GetOld() const { return values_[1 - heard_]; }
    // Nothing was heard yet: the next block doesn't fade.
    void Reset() { hasPlayed_ = false; }

private:
    Value values_[2] = {};
    int heard_ = 0;
    bool isNew_ = false;
    bool hasPlayed_ = false;
};

// The weight of something that can be switched on and off, over one block.
struct YFadingWeight {
    float start = 0;
    float step = 0; // for each sample

    bool IsOff() const { return start == 0 && step == 0; }
    bool IsFull() const { return start == 1 && step == 0; }
    YFadingWeight After(int samples) const { return {start + static_cast<float>(samples) * step, step}; }
};

class YFadingSwitch {
public:
    void Set(bool isOn) { isOn_.Set(isOn); }
    YFadingWeight Take(int count)
    {
        const bool fades = isOn_.Take();
        if (!fades)
            return {isOn_.Get() ? 1.0f : 0.0f};
        const float step = 1 / static_cast<float>(count);
        return isOn_.Get() ? YFadingWeight{0, step} : YFadingWeight{1, -step};
    }
    void Reset() { isOn_.Reset(); }

private:
    YFadingValue<bool> isOn_;
};
