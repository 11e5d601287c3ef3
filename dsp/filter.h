#pragma once

namespace YAudioFilters {

// Added to signals and coefficients, so that filters never fall into denormal numbers when the sound ends.
inline constexpr float Silence = 1e-15f;

enum FilterType {
    Peak,
    LowShelf,
    HighShelf,
    LowPass,
    HighPass,
    LowPass6,
    HighPass6,
    BandPass,
    Notch,
    AllPass,
    AllPass6,
};

// One designed filter of first or second order: what it was asked to be, and its coefficients
//   y[n] = b0·x[n] + b1·x[n-1] + b2·x[n-2] + feedback1·y[n-1] + feedback2·y[n-2].
// A new one passes the signal unchanged.
template<class Real>
struct Filter {
    void DesignFilterCoefficients(FilterType type, Real gain, Real frequency, Real sampleRate, Real q);
    // For those who choose the bandwidth themselves: designs a second-order type from cosine and alpha.
    // amplitude is 10^(gain / 40).
    void Design(Real amplitude);

    Real cosine = 1; // of the normalised angular frequency
    Real alpha = 0;  // its sine / (2 Q)
    FilterType type = Peak;
    Real gain = 0; // dB
    Real frequency = 0;
    Real sampleRate = 0;
    Real q = 0;
    Real b0 = 1;
    Real b1 = 0;
    Real b2 = 0;
    Real feedback1 = 0;
    Real feedback2 = 0;
};

extern template struct Filter<double>;

} // namespace YAudioFilters
