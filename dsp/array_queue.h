#pragma once

#include "core/exception.h"
#include "core/format.h"
#include "dsp/delay.h"

#include <algorithm>
#include <vector>

// Samples that wait for their turn, the oldest first.
template<class Sample>
class YArrayQueue {
public:
    int GetCount() const { return static_cast<int>(samples_.size()); }
    const Sample* GetSamples() const { return samples_.data(); }
    void Clear() { samples_.clear(); }
    void Reserve(int count) { samples_.reserve(static_cast<size_t>(count)); }

    void Write(const Sample* samples, int count) { samples_.insert(samples_.end(), samples, samples + count); }
    void WriteRepeated(Sample value, int count) { samples_.insert(samples_.end(), static_cast<size_t>(count), value); }
    // Throws, and stays as it is, when it holds fewer.
    void Read(Sample* out, int count)
    {
        if (count > GetCount())
            throw YException(Translate("Not enough data in the queue."));
        std::copy_n(samples_.data(), count, out);
        Skip(count);
    }
    void Skip(int count) { samples_.erase(samples_.begin(), samples_.begin() + std::min(count, GetCount())); }
    // Stretches what it holds to another length, at least 1. Answers whether that is a new one.
    bool Resize(int length)
    {
        length = std::max(length, 1);
        const int held = GetCount();
        samples_.resize(static_cast<size_t>(std::max(held, length)));
        StretchLinear(samples_.data(), held, length);
        samples_.resize(static_cast<size_t>(length));
        return length != held;
    }

private:
    std::vector<Sample> samples_;
};
