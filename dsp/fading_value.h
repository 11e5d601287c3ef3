#pragma once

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
    Value values_[2];
    int heard_ = 0;
    bool isNew_ = false;
    bool hasPlayed_ = false;
};
