#pragma once

constexpr double ShortestLoudness = 0.4; // seconds that a sound must have for it
// Integrated loudness after ITU-R BS.1770, in LUFS; minus infinity for silence.
double MeasureLoudness(const float* const* channels, int channelCount, int length, double sampleRate);
// The highest level, in dB below full scale.
double MeasurePeak(const float* const* channels, int channelCount, int length);
