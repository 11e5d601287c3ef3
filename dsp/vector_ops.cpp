#include "dsp/vector_ops.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

// The compiler may not change the order of additions and comparisons: these many run side by side.
constexpr int lanes = 16;

} // namespace

float SumVector(const float* values, int count)
{
    float sums[lanes] = {};
    int i = 0;
    for (; i + lanes <= count; i += lanes)
        for (int lane = 0; lane < lanes; ++lane)
            sums[lane] += values[i + lane];
    float sum = 0;
    for (const float partialSum : sums)
        sum += partialSum;
    for (; i < count; ++i)
        sum += values[i];
    return sum;
}

float MaxAbsValue(const float* values, int count)
{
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
    for (int i = 0; i < count; ++i)
        out[i] += in[i] * gain;
}

void MultiplyAddVectorsScaled(float* out, const float* a, const float* b, int count, float gain)
{
    for (int i = 0; i < count; ++i)
        out[i] += a[i] * b[i] * gain;
}

void MixBalance(float* outLeft, float* outRight, const float* left, const float* right, int count, float gain,
                float balance)
{
    const float toRight = std::max(balance, 0.0f);
    const float toLeft = std::max(-balance, 0.0f);
    const float keptLeft = (1 - toRight) * gain;
    const float keptRight = (1 - toLeft) * gain;
    const float movedLeft = toLeft * gain;
    const float movedRight = toRight * gain;
    for (int i = 0; i < count; ++i) {
        const float x = left[i];
        const float y = right[i];
        outLeft[i] = x * keptLeft + y * movedLeft;
        outRight[i] = x * movedRight + y * keptRight;
    }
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

void ConvertInt16ToFloat(float* out, const int16_t* in, int count, float scale)
{
    for (int i = 0; i < count; ++i)
        out[i] = static_cast<float>(in[i]) * scale;
}

void ConvertInt32ToFloat(float* out, const int32_t* in, int count, float scale)
{
    for (int i = 0; i < count; ++i)
        out[i] = static_cast<float>(in[i]) * scale;
}
