/*
 * Plain loops over blocks of floats, for gain, mixing, peaks and sums. Those that go through
 * RunVectorized pick the register width at run time. Peaks and the sum split the block into 32
 * lanes, each with its own running result, and join them at the end. Nothing is kept between
 * calls, so a ramp goes on in the next block only if the caller passes its new start.
 */
#include "dsp/vector_ops.h"

#include "dsp/filter.h"
#include "dsp/vectorized.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numeric>

namespace {

// The compiler may not change the order of sums and comparisons: these many run side by side. With fewer it doesn't use
// the vector registers.
constexpr int Lanes = 32;

// With 70 values, two rounds fill the lanes and the last 6 go to lane 0. Values that are not
// numbers fail the comparison and are passed over.
template<bool isMagnitude>
[[gnu::always_inline]] inline float FindHighest(const float* values, int count, float lowest)
{
    const auto measure = [](float value) { return isMagnitude ? std::abs(value) : value; };
    float highest[Lanes];
    std::fill_n(highest, Lanes, lowest);
    int i = 0;
    for (; i + Lanes <= count; i += Lanes) {
        for (int lane = 0; lane < Lanes; ++lane)
            highest[lane] = highest[lane] < measure(values[i + lane]) ? measure(values[i + lane]) : highest[lane];
    }
    for (; i < count; ++i)
        highest[0] = std::max(highest[0], measure(values[i]));
    return *std::max_element(highest, highest + Lanes);
}

[[gnu::always_inline]] inline void Guard(float* out, const float* in, int count)
{
    for (int i = 0; i < count; ++i) {
        // Infinity becomes 0 here, before the clamp could turn it into a loud 1e6.
        const float sample = std::isfinite(in[i]) ? in[i] : 0.0f;
        out[i] = std::clamp(sample, -1e6f, 1e6f) + YAudioFilters::Silence;
    }
}

[[gnu::always_inline]] inline void MultiplyAdd(float* out, const float* in, int count, float gain)
{
    for (int i = 0; i < count; ++i)
        out[i] += in[i] * gain;
}

} // namespace

float MaxAbsValue(const float* values, int count)
{
    return RunVectorized<FindHighest<true>>(values, count, 0.0f);
}

float MaxValue(const float* values, int count)
{
    // Starts below every finite number, as a block may be all negative: -3 and -1 give -1, not 0.
    return RunVectorized<FindHighest<false>>(values, count, -INFINITY);
}

double SumVector(const float* values, int count)
{
    double sums[Lanes] = {};
    int i = 0;
    for (; i + Lanes <= count; i += Lanes) {
        for (int lane = 0; lane < Lanes; ++lane)
            sums[lane] += static_cast<double>(values[i + lane]);
    }
    // For a negative count std::max keeps the range of the rest empty.
    return std::accumulate(values + i, values + std::max(i, count), std::accumulate(sums, sums + Lanes, 0.0));
}

void CopyVector(float* out, const float* in, int count)
{
    // A negative count would turn into a huge size in the multiplication.
    if (out != in && count > 0)
        std::memmove(out, in, sizeof(float) * count);
}

void CopyGuardedVector(float* out, const float* in, int count)
{
    RunVectorized<Guard>(out, in, count);
}

void ScaleVector(float* out, const float* in, int count, float gain)
{
    for (int i = 0; i < count; ++i)
        out[i] = in[i] * gain;
}

void ScaleVectorInPlace(float* values, int count, float gain)
{
    ScaleVector(values, values, count, gain);
}

void ClampVector(float* values, int count, float lowest, float highest)
{
    for (int i = 0; i < count; ++i) {
        // What is not a number passes both comparisons unchanged. If the limits cross, highest
        // wins.
        const float raised = values[i] < lowest ? lowest : values[i];
        values[i] = raised > highest ? highest : raised;
    }
}

void MultiplyVectors(float* out, const float* a, const float* b, int count)
{
    for (int i = 0; i < count; ++i)
        out[i] = a[i] * b[i];
}

void MultiplyVectorsScaled(float* out, const float* a, const float* b, int count, float gain)
{
    for (int i = 0; i < count; ++i)
        out[i] = a[i] * b[i] * gain;
}

void LinearCombineVectors(float* out, const float* x, float a, const float* y, float b, int count)
{
    for (int i = 0; i < count; ++i)
        out[i] = x[i] * a + y[i] * b;
}

void MultiplyAddVector(float* out, const float* in, int count, float gain)
{
    RunVectorized<MultiplyAdd>(out, in, count, gain);
}

void MultiplyAddVectorsScaled(float* out, const float* a, const float* b, int count, float gain)
{
    for (int i = 0; i < count; ++i)
        out[i] += a[i] * b[i] * gain;
}

void ApplyGainRamp(float* out, const float* in, int count, float gain, float step)
{
    if (std::abs(step) < 1e-20f) {
        if (std::abs(gain - 1) < 1e-20f)
            CopyVector(out, in, count);
        else
            ScaleVector(out, in, count, gain);
        return;
    }
    // The gain is worked out from i and not added up, so rounding errors don't gather: 0.5 with a
    // step of 0.1 gives 0.5, 0.6, 0.7.
    for (int i = 0; i < count; ++i)
        out[i] = in[i] * (gain + static_cast<float>(i) * step);
}

void MixBalance(float* outLeft, float* outRight, const float* inLeft, const float* inRight, int count, float gain,
                float balance, float step)
{
    for (int i = 0; i < count; ++i) {
        const float place = balance + static_cast<float>(i) * step;
        // With a place of 0.25, 0.8 on the left and 0.2 on the right, 0.2 moves over and leaves
        // 0.6 and 0.4. A negative place takes from the right, and moved is then a negative share
        // of it.
        const float moved = place * (place > 0 ? inLeft[i] : inRight[i]);
        // Worked out before anything is written, and stored last, so that the outputs may be the
        // inputs, even swapped.
        const float left = (inLeft[i] - moved) * gain;
        outRight[i] = (inRight[i] + moved) * gain;
        outLeft[i] = left;
    }
}
