#pragma once

#include "dsp/filter.h"

namespace YAudioFilters {

// The memory of one running filter: one for each channel and each filter that it passes. It stays when the filter is
// designed anew.
struct IIRState {
    void Reset() { *this = {}; }

    double first = 0;
    double second = 0;
};

// Runs filters one after another; in and out may be the same. With a count of 0 nothing is written.
void RunFilters(const Filter<double>* filters, IIRState* states, int filterCount, const float* in, float* out,
                int count);
void RunFilters(const Filter<double>* filters, IIRState* states, int filterCount, const double* in, double* out,
                int count);

// The quality factors of the sections that make a Butterworth filter of order 2 · sections (1 to 10), highest first.
const double* GetButterworthQs(int sections);

} // namespace YAudioFilters

template<int Capacity>
struct YBiquadCascade {
    template<class Sample>
    void Process(YAudioFilters::IIRState* states, const Sample* in, Sample* out, int count) const
    {
        YAudioFilters::RunFilters(filters, states, stages, in, out, count);
    }

    // As steep as 2 · sections poles.
    void DesignButterworth(YAudioFilters::FilterType type, double frequency, double sampleRate, int sections)
    {
        for (int i = 0; i < sections; ++i)
            filters[i].DesignFilterCoefficients(type, 0, frequency, sampleRate,
                                                YAudioFilters::GetButterworthQs(sections)[i]);
        stages = sections;
    }
    // Slope 0 has 6 dB per octave, slope d 12 · d.
    void SetHighPass(double frequency, double sampleRate, int slope)
    {
        SetPass(YAudioFilters::HighPass, YAudioFilters::HighPass6, frequency, sampleRate, slope);
    }
    void SetLowPass(double frequency, double sampleRate, int slope)
    {
        SetPass(YAudioFilters::LowPass, YAudioFilters::LowPass6, frequency, sampleRate, slope);
    }

    YAudioFilters::Filter<double> filters[Capacity];
    int stages = 0;

private:
    void SetPass(YAudioFilters::FilterType steep, YAudioFilters::FilterType gentle, double frequency, double sampleRate,
                 int slope)
    {
        if (slope > 0)
            return DesignButterworth(steep, frequency, sampleRate, slope);
        filters[0].DesignFilterCoefficients(gentle, 0, frequency, sampleRate, 0.7071067811865476);
        stages = 1;
    }
};
