/*
 * Measures filters by what they do to an impulse, apart from any response they might report
 * themselves. The impulse response is summed against a rotating phasor at one frequency, which
 * gives the gain there. Single filters are compared with a table, cascades with the Butterworth
 * formula. Further tests cover refused types, a new design in the middle of a signal and the decay
 * into silence.
 */
#include "core/exception.h"
#include "dsp/iir.h"

#include <cmath>
#include <complex>
#include <gtest/gtest.h>
#include <numbers>
#include <vector>

using namespace YAudioFilters;

namespace {

constexpr double sampleRate = 48000;

double Decibels(double gain)
{
    return 20 * std::log10(gain);
}

// The gain of what runs, measured on its response to an impulse.
template<class Process>
double MeasureGain(double frequency, Process&& process)
{
    // Long enough, at 1.37 seconds, for the response to die away. A tail cut off early would
    // falsify the sum.
    std::vector<double> signal(1 << 16);
    signal[0] = 1;
    process(signal.data(), static_cast<int>(signal.size()));
    std::complex<double> sum;
    for (size_t i = 0; i < signal.size(); ++i)
        sum += signal[i] * std::polar(1.0, -2 * std::numbers::pi * frequency / sampleRate * static_cast<double>(i));
    return Decibels(std::abs(sum));
}

} // namespace

TEST(Filter, HasTheResponseOfItsType)
{
    const double q = std::numbers::sqrt2 / 2;
    const struct {
        FilterType type;
        double at100, at1000, at10000; // dB, for a gain of 6 dB around 1000 Hz
    } cases[] = {
        {Peak, 0.1, 6, 0.1},       {LowShelf, 6, 3, 0},    {HighShelf, 0, 3, 6},    {LowPass, 0, -3.01, -43},
        {HighPass, -40, -3.01, 0}, {LowPass6, 0, -3, -19}, {HighPass6, -20, -3, 0}, {BandPass, -17, 0, -18.6},
        {Notch, -0.1, -200, -0.1}, {AllPass, 0, 0, 0},     {AllPass6, 0, 0, 0},
    };
    for (const auto& [type, at100, at1000, at10000] : cases) {
        Filter<double> filter;
        filter.DesignFilterCoefficients(type, 6, 1000, sampleRate, q);
        const auto measure = [&](double frequency) {
            return MeasureGain(frequency, [&](double* signal, int count) {
                // New for each measurement, so that no ringing from the frequency before gets in.
                IIRState state;
                RunFilters(&filter, &state, 1, signal, signal, count);
            });
        };
        EXPECT_NEAR(measure(100), at100, 0.25) << type;
        // The gain in the notch is close to zero and its logarithm depends on rounding, so the
        // -200 in the table is not compared.
        if (type == Notch)
            EXPECT_LT(measure(1000), -150);
        else
            EXPECT_NEAR(measure(1000), at1000, 0.1) << type;
        EXPECT_NEAR(measure(10000), at10000, 0.7) << type;
    }
}

TEST(Filter, RefusesTypesThatItCannotDesign)
{
    Filter<double> filter;
    filter.DesignFilterCoefficients(AllPass6, 0, 1000, sampleRate, 1);
    // The type was accepted a line earlier; it is designing it through Design that has to throw.
    EXPECT_THROW(filter.Design(1), YException);
    EXPECT_THROW(filter.DesignFilterCoefficients(static_cast<FilterType>(11), 0, 1000, sampleRate, 1), YException);
}

TEST(Cascade, IsAsSteepAsAsked)
{
    for (int slope = 0; slope <= 10; ++slope) {
        YBiquadCascade<10> highPass;
        highPass.SetHighPass(1000, sampleRate, slope);
        IIRState states[10];
        const auto measure = [&](double frequency) {
            return MeasureGain(frequency, [&](double* signal, int count) {
                // The states outlive one measurement, unlike those of the single filter, and have
                // to be cleared by hand.
                for (IIRState& state : states)
                    state.Reset();
                highPass.Process(states, signal, signal, count);
            });
        };
        // Slope 0 is a single pole, any other has two poles per step. Slope 3 makes 6 poles, so an
        // octave below the corner the gain is -10 * log10(1 + 4^6) = -36.1 dB.
        const int poles = std::max(1, 2 * slope);
        EXPECT_NEAR(measure(1000), -3.01, 0.3) << slope;
        EXPECT_NEAR(measure(500), -10 * std::log10(1 + std::pow(4, poles)), 0.5) << slope;
        EXPECT_NEAR(measure(8000), 0, 0.1) << slope;
    }
}

TEST(Cascade, KeepsItsMemoryWhenItIsDesignedAnew)
{
    YBiquadCascade<10> lowPass;
    lowPass.SetLowPass(100, sampleRate, 3);
    IIRState states[10];
    std::vector<float> signal(20000, 1);
    lowPass.Process(states, signal.data(), signal.data(), 20000);
    EXPECT_NEAR(signal.back(), 1, 1e-6);
    lowPass.SetLowPass(101, sampleRate, 3);
    signal.assign(100, 1);
    lowPass.Process(states, signal.data(), signal.data(), 100);
    // A filter with cleared memory would start near 0 instead of going on from 1.
    EXPECT_NEAR(signal[0], 1, 0.03);

    // After more than four seconds the filter's own decay would be far below the smallest float,
    // so what remains must be kept up on purpose.
    signal.assign(200000, 0);
    lowPass.Process(states, signal.data(), signal.data(), 200000);
    EXPECT_GT(std::abs(signal.back()), 1e-20) << "silence has to stay above the denormal numbers";
    EXPECT_LT(std::abs(signal.back()), 1e-13);
}
