#pragma once

#include <memory>
#include <vector>

// Resamples the first count values to newCount by straight lines between them; both ends stay.
void StretchLinear(float* values, int count, int newCount);

namespace YAudioFilters {

// Gives every sample back after `length` others. Its length may follow a setting while sound runs. For one that is
// little longer the held samples are stretched, unless they are few. Others are faded to, and further changes wait
// meanwhile; for longer ones sound goes on as before until enough is held to fade to.
template<class Sample>
class Delay {
public:
    // Room for lengths up to this one, so that Process needn't allocate. Fades take `fade` samples.
    void Reserve(int longest, int fade = 480);
    // Forgets the past; the next block takes its length without a fade.
    void Reset();
    int GetLength() const { return length_; }

    // in and out may be the same.
    void Process(const Sample* in, Sample* out, int count, int length);

private:
    void ChangeLength(int length);
    void Start(int length);
    void Grow(int length);
    void Stretch(int length);
    void Run(const Sample* in, Sample* out, int count);
    void Fill(const Sample* in, Sample* out, int count);
    void Fade(const Sample* in, Sample* out, int count);
    Sample Exchange(Sample sample);

    std::unique_ptr<Sample[]> ring_;
    int capacity_ = 0;
    int length_ = 0;
    int position_ = 0;      // of the oldest sample
    int shorterLength_ = 0; // the other one while it fades
    int nextLength_ = 0;    // the one that stays
    int fadeLength_ = 480;
    int fillLeft_ = 0; // samples to hold before it begins
    int fadeLeft_ = 0;
    bool hasPlayed_ = false;
};

extern template class Delay<float>;

} // namespace YAudioFilters

// The mean of the last `length` values. What isn't finite counts as 0.
class YSampleAverager {
public:
    // Begins anew. A sum may stand for values before.
    void SetLength(double length, double sum = 0);
    void Add(const float* values, int count);
    double GetMean() const { return sum_ > 0 ? sum_ / static_cast<double>(values_.size()) : 0; }

private:
    std::vector<float> values_ = {0};
    int position_ = 0;
    double sum_ = 0;
};
