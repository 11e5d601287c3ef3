#pragma once

#include <vector>

// A long filter between the host's rate and a multiple of it. As it stands it would meet zeros between the host's
// samples on the way up, and make samples that nobody takes on the way down. So each of its phases, every factor-th
// tap, runs by itself over what counts.
class YPhaseFilter {
public:
    // Room for blocks of up to this many host samples, so that nothing allocates while sound runs.
    void Reserve(int longestBlock);
    // Reserve and Reset have to follow. The way up and the way down each delay by as many samples as there are taps
    // but one.
    void Design(std::vector<float> taps, int factor);
    void Reset();

    // Adds count · factor samples to those of the higher rate.
    void Upsample(const float* in, float* up, int count);
    void Downsample(const float* up, float* out, int count);

private:
    // One sample for each of the host's: the past that the filter still needs, then the present block.
    using Line = std::vector<float>;
    void Append(Line& line, const float* samples, int step, int count, float gain) const;

    int factor_ = 1;
    int tapCount_ = 0; // of each phase
    int past_ = 0;     // samples in a line
    std::vector<std::vector<float>> phases_;
    Line host_;
    std::vector<Line> effect_; // every factor-th sample each
};
