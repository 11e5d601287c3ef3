/*
 * Checks the filters that split sound into bands, mostly by sending an impulse through them and
 * reckoning the response at chosen frequencies. The bands must add up to the input, apart from the
 * phase shift that the separate all-pass filter reproduces for the dry signal. Design sets up the
 * crossover, while the running values live in state objects that the caller passes along from
 * block to block. The last tests look at that state: it must stay finite, recover from NaN and
 * come to rest in silence.
 */
#include "dsp/crossover.h"

#include <cfenv>
#include <cmath>
#include <complex>
#include <gtest/gtest.h>
#include <numbers>
#include <vector>

namespace {

constexpr double sampleRate = 48000;
constexpr double splits[] = {79.6, 317, 1262, 5024, 12000};
// Splitting into a number of bands takes one split fewer, so the table must be long enough for the
// largest number.
static_assert(std::size(splits) >= YCrossover::MaximumBands - 1);
constexpr int count = 1 << 15;

using Signal = std::vector<float>;

// One term of a Fourier transform, at a frequency that needn't fit the length. It is exact as far
// as the response has died away within count samples.
std::complex<double> GetResponse(const Signal& impulseResponse, double frequency)
{
    std::complex<double> sum;
    for (int i = 0; i < count; ++i)
        sum += static_cast<double>(impulseResponse[i]) *
               std::polar(1.0, -2 * std::numbers::pi * frequency / sampleRate * i);
    return sum;
}

double Decibels(std::complex<double> response)
{
    return 20 * std::log10(std::abs(response));
}

Signal Impulse()
{
    Signal signal(count);
    signal[0] = 1;
    return signal;
}

// The responses of the bands of one channel to an impulse, in blocks of odd lengths.
std::vector<Signal> SplitImpulse(const YCrossover& crossover, int bands, int channels)
{
    const std::vector<Signal> inputs(channels, Impulse());
    std::vector<std::vector<Signal>> outputs(bands, std::vector<Signal>(channels, Signal(count)));
    YCrossover::State state;
    // Makes room for several channels before the first block; the tests below with a single
    // channel go without it.
    state.Reserve(channels);
    for (int done = 0; done < count;) {
        // The lengths run 1, 2, 4, 8 and so on up to 256, then 212, and stay within 300. The
        // minimum keeps the last block inside the signal. The result must not depend on where
        // blocks end.
        const int block = std::min(1 + done % 300, count - done);
        std::vector<const float*> in;
        for (const Signal& channel : inputs)
            in.push_back(channel.data() + done);
        std::vector<std::vector<float*>> out(bands);
        std::vector<float* const*> bandPointers;
        for (int band = 0; band < bands; ++band) {
            for (Signal& channel : outputs[band])
                out[band].push_back(channel.data() + done);
            // Taken after the last push_back for this band, since adding a pointer may move the
            // array.
            bandPointers.push_back(out[band].data());
        }
        crossover.Process(state, in.data(), bandPointers.data(), channels, block);
        done += block;
    }
    std::vector<Signal> last;
    for (auto& band : outputs) {
        // All channels got the same impulse, so the first and the last must agree exactly; a
        // difference would mean that channels share state.
        EXPECT_EQ(band.front(), band.back());
        last.push_back(band.back());
    }
    return last;
}

} // namespace

TEST(Crossover, BandsAddUpToTheInputWithThePhaseOfTheAllPass)
{
    for (int kind = 0; kind <= 5; ++kind) {
        for (int bands = 2; bands <= YCrossover::MaximumBands; ++bands) {
            YCrossover crossover;
            crossover.Design(bands, splits, sampleRate, kind);
            // The number of channels varies with the bands: 2 bands get 3 channels, 3 get 1 and 4
            // get 2.
            const std::vector<Signal> parts = SplitImpulse(crossover, bands, 1 + bands % 3);
            Signal dry = Impulse();
            YCrossover::AllPassState state;
            // Input and output are the same buffer, which the all-pass filter has to allow.
            crossover.ProcessAllPass(state, dry.data(), dry.data(), count);
            for (const double frequency : {30.0, 79.6, 317.0, 700.0, 1262.0, 5024.0, 18000.0}) {
                std::complex<double> sum;
                for (const Signal& part : parts)
                    sum += GetResponse(part, frequency);
                EXPECT_NEAR(Decibels(sum), 0, 0.001) << kind << ' ' << bands << ' ' << frequency;
                // Dividing by the all-pass response leaves the difference of the phases, here in
                // degrees; 0 means that both are shifted alike.
                const double phase = std::arg(sum / GetResponse(dry, frequency)) * 180 / std::numbers::pi;
                EXPECT_NEAR(phase, 0, 0.01) << kind << ' ' << bands << ' ' << frequency;
            }
        }
    }
}

TEST(Crossover, EachBandKeepsToItsRange)
{
    // The inner values are the geometric means of neighbouring splits, such as the root of 79.6 *
    // 317 = 159. The outer ones lie well inside the lowest and highest band.
    constexpr double centres[] = {30, 159, 632, 2518, 12000};
    YCrossover crossover;
    crossover.Design(5, splits, sampleRate, 2);
    const std::vector<Signal> parts = SplitImpulse(crossover, 5, 1);
    for (int band = 0; band < 5; ++band) {
        for (int other = 0; other < 5; ++other) {
            const double level = Decibels(GetResponse(parts[band], centres[other]));
            if (band == other)
                EXPECT_NEAR(level, 0, 0.2) << band;
            else
                EXPECT_LT(level, -42) << band << ' ' << other;
        }
    }
}

TEST(Crossover, StaysStableWhenSplitsLieAboveHalfTheRate)
{
    YCrossover crossover;
    // At this rate the highest frequency is 4000, and the split at 5024 lies above it.
    crossover.Design(5, splits, 8000, 5);
    const std::vector<Signal> parts = SplitImpulse(crossover, 5, 2);
    for (const Signal& part : parts) {
        for (const float sample : part)
            ASSERT_LT(std::abs(sample), 2);
    }
}

TEST(Crossover, ForgetsWhatIsNoNumber)
{
    YCrossover crossover;
    crossover.Design(5, splits, sampleRate, 2);
    YCrossover::State state;
    YCrossover::AllPassState dryState;
    float samples[5][64];
    float* channels[] = {samples[0], samples[1], samples[2], samples[3], samples[4]};
    // Each band wants an array of channel pointers. With one channel, the address of a single
    // entry in channels will do.
    float* const* bands[] = {channels, channels + 1, channels + 2, channels + 3, channels + 4};
    // The first block begins with NaN, which still fills its last sample. The second block uses
    // the same states and must come out finite, so the NaN may not be carried over.
    for (const float start : {NAN, 0.5f}) {
        Signal signal(64, 0.5f);
        signal[0] = start;
        const float* inputs[] = {signal.data()};
        crossover.Process(state, inputs, bands, 1, 64);
        // Comes after Process because it overwrites the signal that Process reads.
        crossover.ProcessAllPass(dryState, signal.data(), signal.data(), 64);
        for (const float sample : {samples[0][63], samples[4][63], signal[63]})
            EXPECT_EQ(std::isfinite(sample), start == 0.5f);
    }
}

// Reckoning with denormal numbers takes many processors a hundred times as long. The silence of an inverted channel is
// -Silence.
TEST(Crossover, SilenceNeverEndsInDenormalNumbers)
{
    for (const float silence : {0.0f, YAudioFilters::Silence, -YAudioFilters::Silence}) {
        for (const int kind : {0, 1, 5}) {
            YCrossover crossover;
            crossover.Design(5, splits, 8000, kind);
            YCrossover::State state;
            YCrossover::AllPassState dryState;
            std::vector<Signal> samples(6, Signal(count, silence));
            samples[0][0] = samples[5][0] = 1;
            // The first buffer is both the input and the output of the lowest band; the sixth is
            // for the all-pass filter alone.
            const auto process = [&](int start, int length) {
                float* channels[5];
                float* const* bands[5];
                for (int band = 0; band < 5; ++band) {
                    channels[band] = samples[band].data() + start;
                    bands[band] = &channels[band];
                }
                crossover.Process(state, channels, bands, 1, length);
                crossover.ProcessAllPass(dryState, &samples[5][start], &samples[5][start], length);
            };
            // Lets the impulse die away for 32512 samples, about four seconds at this rate.
            process(0, count - 256);
            // Forgets underflows from the decay, so that the check covers the last 256 samples
            // alone, when the filters should have come to rest.
            std::feclearexcept(FE_UNDERFLOW);
            process(count - 256, 256);
            EXPECT_EQ(std::fetestexcept(FE_UNDERFLOW), 0) << silence << ' ' << kind;
        }
    }
}
