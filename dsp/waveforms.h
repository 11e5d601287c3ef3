#pragma once

// The shapes that signal generators start from. They are computed once, when the first one is asked for.

namespace Waveforms {

constexpr int Length = 8192; // one cycle
constexpr int Count = 16;
constexpr int StepShapeLength = 1024;
constexpr int StepShapeCount = 37;

const float* GetWaveform(int index);
// What a step of a sequence does in its time; from 0 to 1.
const float* GetStepShape(int index);

} // namespace Waveforms
