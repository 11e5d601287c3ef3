#pragma once

// Brings one channel to a multiple of the host's rate, and what the effect makes of it back.
class YUpsampler {
public:
    // Room for blocks of up to this many host samples, so that nothing allocates while sound runs.
    void Reserve(int longestBlock);
    // Designs the filter and forgets the past. With a factor below 2 there is nothing to do, and nothing is done.
    void Configure(double baseRate, int factor, bool highQuality);
    // The same, but only when one of them differs.
    void Update(double baseRate, int factor, bool highQuality);

    int GetFactor() const { return factor_; }
    // Of the way up and down together, in samples of the higher rate.
    int GetLatency() const;

    // Fills the input buffer with count · factor samples and clears the output buffer for the effect.
    void Upsample(const float* in, int count);
    float* GetInput();
    float* GetOutput();
    void Downsample(float* out, int count, bool accumulate);

private:
    double baseRate_ = 44100;
    int factor_ = 1;
    bool highQuality_ = true;
};
