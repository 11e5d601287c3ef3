#pragma once

// Operations on whole blocks of samples. Outputs may be the same array as an input, but may not partly overlap one.

// The largest absolute value, 0 for an empty block.
float MaxAbsValue(const float* values, int count);
// The largest value, minus infinity for an empty block.
float MaxValue(const float* values, int count);
double SumVector(const float* values, int count);

void CopyVector(float* out, const float* in, int count);
// For sound from outside: numbers get neither so small that the processor slows down, nor so large that the sound is
// lost for good.
void CopyGuardedVector(float* out, const float* in, int count);
void ScaleVector(float* out, const float* in, int count, float gain);
void ScaleVectorInPlace(float* values, int count, float gain);
void ClampVector(float* values, int count, float lowest, float highest);
void MultiplyVectors(float* out, const float* a, const float* b, int count);
void MultiplyVectorsScaled(float* out, const float* a, const float* b, int count, float gain);
void LinearCombineVectors(float* out, const float* x, float a, const float* y, float b, int count);

// These add to what stands in the output.
void MultiplyAddVector(float* out, const float* in, int count, float gain);
void MultiplyAddVectorsScaled(float* out, const float* a, const float* b, int count, float gain);

// The gain grows by step after every sample.
void ApplyGainRamp(float* out, const float* in, int count, float gain, float step);

// Moves content from one side to the other, where nothing is lost: a balance of 1 brings all of the left to the right,
// -1 the other way round. It grows by step after every sample.
void MixBalance(float* outLeft, float* outRight, const float* inLeft, const float* inRight, int count, float gain,
                float balance, float step);
