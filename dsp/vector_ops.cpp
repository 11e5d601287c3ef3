#include "dsp/vector_ops.h"

#include <algorithm>
#include <cmath>
#include <cstring>

float MaxAbsValue(const float* values, int count)
{
    // The compiler may not change the order of comparisons: these many run side by side.
    constexpr int lanes = 16;
    float peaks[lanes] = {};
    int i = 0;
    for (; i + lanes <= count; i += lanes)
        for (int lane = 0; lane < lanes; ++lane) {
            const float magnitude = std::abs(values[i + lane]);
            peaks[lane] = magnitude > peaks[lane] ? magnitude : peaks[lane];
        }
    float peak = *std::max_element(peaks, peaks + lanes);
    for (; i < count; ++i)
        peak = std::max(peak, std::abs(values[i]));
    return peak;
}

void CopyVector(float* out, const float* in, int count)
{
    if (out != in && count > 0)
        std::memmove(out, in, sizeof(float) * count);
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
        const float raised = values[i] < lowest ? lowest : values[i];
        values[i] = raised > highest ? highest : raised;
    }
}

void MultiplyVectors(float* out, const float* a, const float* b, int count)
{
    for (int i = 0; i < count; ++i)
        out[i] = a[i] * b[i];
}

void LinearCombineVectors(float* out, const float* x, float a, const float* y, float b, int count)
{
    for (int i = 0; i < count; ++i)
        out[i] = x[i] * a + y[i] * b;
}

void MultiplyAddVector(float* out, const float* in, int count, float gain)
{
    for (int i = 0; i < count; ++i)
        out[i] += in[i] * gain;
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
    for (int i = 0; i < count; ++i)
        out[i] = in[i] * (gain + static_cast<float>(i) * step);
}
