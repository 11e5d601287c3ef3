/*
 * Turns the request for a filter into the coefficients of its difference equation.
 * DesignFilterCoefficients finishes the first-order types itself from a single pole; for the
 * others it sets cosine and alpha and leaves the rest to Design. Design reads type, cosine and
 * alpha from the members, so these must be set before it runs.
 */
#include "dsp/filter.h"

#include "core/exception.h"

#include <cmath>
#include <numbers>

namespace YAudioFilters {

template<class Real>
void Filter<Real>::DesignFilterCoefficients(FilterType newType, Real newGain, Real newFrequency, Real newSampleRate,
                                            Real newQ)
{
    type = newType;
    frequency = newFrequency;
    sampleRate = newSampleRate;
    q = newQ;
    const Real w = 2 * std::numbers::pi_v<Real> * frequency / sampleRate;
    // 1000 Hz at 48000 gives w = 0.1309 and a pole of 0.877. The low-pass then has a gain of (1 -
    // pole) / (1 - pole) = 1 at 0 Hz, and the high-pass none, as its b0 and b1 cancel.
    const Real pole = std::exp(-w);
    switch (type) {
    case LowPass6:
        b0 = 1 - pole + Silence;
        b1 = 0;
        break;
    case HighPass6:
        b0 = (1 + pole) / 2 + Silence;
        b1 = Silence - (1 + pole) / 2;
        break;
    case AllPass6:
        // The numerator mirrors the denominator, so all frequencies keep their strength and only
        // the phase turns.
        b0 = pole + Silence;
        b1 = Silence - 1;
        break;
    default:
        cosine = std::cos(w);
        alpha = std::sin(w) / (2 * q);
        gain = newGain;
        // Half the decibels: for 12 dB the amplitude is 1.995, and a peak reaches its square,
        // 3.98, at the centre.
        Design(std::pow(Real(10), gain / 40));
        return;
    }
    b2 = 0;
    feedback1 = pole + Silence;
    feedback2 = 0;
}

template<class Real>
void Filter<Real>::Design(Real amplitude)
{
    const Real a = amplitude;
    const Real c = cosine;
    struct {
        Real b0, b1, b2, a0, a1, a2;
    } raw = {0, 0, 0, 1 + alpha, -2 * c, 1 - alpha};
    const Real up = a + 1;
    const Real down = a - 1;
    const Real slope = 2 * std::sqrt(a) * alpha;
    switch (type) {
    case Peak:
        raw = {1 + alpha * a, -2 * c, 1 - alpha * a, 1 + alpha / a, -2 * c, 1 - alpha / a};
        break;
    case LowShelf:
        raw = {a * (up - down * c + slope), 2 * a * (down - up * c), a * (up - down * c - slope),
               up + down * c + slope,       -2 * (down + up * c),    up + down * c - slope};
        break;
    case HighShelf:
        raw = {a * (up + down * c + slope), -2 * a * (down + up * c), a * (up + down * c - slope),
               up - down * c + slope,       2 * (down - up * c),      up - down * c - slope};
        break;
    case LowPass:
        raw.b1 = 1 - c;
        raw.b0 = raw.b2 = raw.b1 / 2;
        break;
    case HighPass:
        raw.b1 = -(1 + c);
        raw.b0 = raw.b2 = (1 + c) / 2;
        break;
    case BandPass:
        raw.b0 = alpha;
        raw.b2 = -alpha;
        break;
    case Notch:
        raw.b0 = raw.b2 = 1;
        raw.b1 = raw.a1;
        break;
    case AllPass:
        raw.b0 = raw.a2;
        raw.b1 = raw.a1;
        raw.b2 = raw.a0;
        break;
    default:
        // The first-order types have no case here and throw before a coefficient is changed.
        throw YException("Invalid filter type.", YException::BadArgument);
    }
    const Real scale = 1 / raw.a0;
    b0 = raw.b0 * scale + Silence;
    b1 = raw.b1 * scale + Silence;
    b2 = raw.b2 * scale + Silence;
    // The equation adds its feedback, so a1 and a2 change their sign here.
    feedback1 = Silence - raw.a1 * scale;
    feedback2 = Silence - raw.a2 * scale;
}

template struct Filter<double>;

} // namespace YAudioFilters
