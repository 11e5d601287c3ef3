/*
 * Builds tables of waveform cycles and step shapes by formula on the first request, then hands out
 * pointers into them. The generator's shape and step types are numbers that refer to these tables
 * and are stored with its settings, so another order would change stored sounds. Some step shapes
 * are mirrored from others, so the order of filling counts too.
 */
#include "dsp/waveforms.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>

namespace Waveforms {
namespace {

constexpr double pi = std::numbers::pi;

struct Tables {
    float waveforms[Count][Length];
    float stepShapes[StepShapeCount][StepShapeLength];
};

// The profile of the first quarter: the second one mirrors it, and the second half is the first upside down.
template<class Profile>
void FillFromQuarter(float* waveform, Profile&& profile)
{
    // Length has to be a multiple of 4, and the profile has to be 0 at 0, as index 0 and the
    // middle get the same sign.
    constexpr int quarter = Length / 4;
    for (int j = 0; j <= quarter; ++j) {
        const auto value = static_cast<float>(profile(static_cast<double>(j) / quarter));
        waveform[j] = waveform[2 * quarter - j] = value;
        // For j = 0 the last index would be Length, one past the end.
        if (j > 0)
            waveform[2 * quarter + j] = waveform[Length - j] = -value;
    }
}

template<class Function>
void FillCycle(float* waveform, Function&& function)
{
    // x stops short of 1, since that is the first sample of the next cycle.
    for (int i = 0; i < Length; ++i)
        waveform[i] = static_cast<float>(function(static_cast<double>(i) / Length));
}

double Sine(double cycles)
{
    return std::sin(2 * pi * cycles);
}

double Harmonics(double x)
{
    return 0.5 * Sine(x) + 0.3 * Sine(2 * x) + 0.1 * Sine(4 * x);
}

double Disharmonics(double x)
{
    return 0.3 * Sine(x) + 0.2 * Sine(1.1 * x) + 0.2 * Sine(1.2 * x) + 0.2 * Sine(1.3 * x) + 0.1 * Sine(1.4 * x);
}

void FillWaveforms(float (*waveforms)[Length])
{
    const auto quarterSine = [](double x) { return std::sin(x * pi / 2); };
    FillFromQuarter(waveforms[0], [](double x) { return std::pow(x, 4); });
    FillFromQuarter(waveforms[1], [](double x) { return x; });
    FillFromQuarter(waveforms[2], [&](double x) { return std::pow(quarterSine(x), 8); });
    FillFromQuarter(waveforms[3], [&](double x) { return std::pow(quarterSine(x), 4); });
    FillFromQuarter(waveforms[4], [&](double x) { return std::pow(quarterSine(x), 2); });
    FillFromQuarter(waveforms[5], quarterSine);
    FillCycle(waveforms[6], Harmonics);
    FillCycle(waveforms[7], [](double x) { return Harmonics(x) + 0.05 * Sine(8 * x) + 0.02 * Sine(16 * x); });
    FillCycle(waveforms[8], Disharmonics);
    // Ratios such as 1.1 don't close after one cycle. The fade takes both ends to 0, so that the
    // repeat has no jump.
    for (int i = 0; i < 1024; ++i) {
        const float fade = static_cast<float>(i) / 1023;
        waveforms[8][i] *= fade;
        waveforms[8][Length - 1 - i] *= fade;
    }
    FillFromQuarter(waveforms[9], [&](double x) { return std::sqrt(quarterSine(x)); });
    FillFromQuarter(waveforms[10], [&](double x) { return std::pow(quarterSine(x), 0.2); });
    // A square with edges of 15 samples: 0 at i = 0, 0.2 at 3 and 1 from 15 on, then down to 0
    // again before the middle.
    for (int i = 0; i < Length / 2; ++i) {
        waveforms[11][i] = std::min({1.0f, static_cast<float>(i) / 15, static_cast<float>(Length / 2 - 1 - i) / 15});
        waveforms[11][Length / 2 + i] = -waveforms[11][i];
    }
    FillCycle(waveforms[12], [](double x) { return 1 - x; });
    FillCycle(waveforms[13], [](double x) { return 1 - 2 * x; });
    // The fixed start makes the same noise each time. The first state is 2531011, whose upper bits
    // give 38, and so about -0.998.
    uint32_t state = 0;
    for (uint32_t i = 0; i < Length; ++i) {
        state = state * 214013 + 2531011;
        waveforms[14][i] = static_cast<float>((state >> 16 & 0x7FFF) * 2.0 / 32767 - 1);
        // Depends on i alone, and the unsigned product wraps around by rule. The remainder, 0 to
        // 999999, becomes -1 to just below 1.
        waveforms[15][i] = static_cast<float>((i * 1111917978 ^ 0xCCDD1122) % 1000000 * 0.000002 - 1);
    }
}

void FillStepShapes(float (*shapes)[StepShapeLength])
{
    // Divides by one less than the length, so that x reaches 1 at the last entry.
    const auto fill = [&](int shape, auto&& function) {
        for (int j = 0; j < StepShapeLength; ++j)
            shapes[shape][j] = static_cast<float>(function(static_cast<double>(j) / (StepShapeLength - 1)));
    };
    const auto mirror = [&](int shape, int source) {
        std::reverse_copy(shapes[source], shapes[source] + StepShapeLength, shapes[shape]);
    };
    fill(0, [](double) { return 1; });
    fill(1, [](double x) { return x; });
    fill(3, [](double x) { return x * x; });
    fill(5, [](double x) { return std::pow(x, 4); });
    fill(7, [](double x) { return std::sqrt(x); });
    fill(9, [](double x) { return std::pow(x, 0.25); });
    fill(11, [](double x) { return 0.5 - 0.5 * std::cos(pi * x); });
    fill(15, [](double x) { return x > 0.5; });
    // Needs its sources filled first. Shape 14 gets the still empty 13 here, and the next loop
    // replaces both, so that one has to come after.
    for (int shape = 2; shape <= 16; shape += 2)
        mirror(shape, shape - 1);
    for (const int bump : {13, 14})
        fill(bump, [](double x) { return std::pow(0.5 + 0.5 * std::sin(pi * x), 8); });
    fill(17, [](double x) { return 1 - std::abs(2 * x - 1); });
    fill(18, [](double x) { return std::abs(2 * x - 1); });
    fill(19, [](double x) { return 0.5 - 0.5 * std::cos(2 * pi * x); });
    fill(20, [](double x) { return 0.5 + 0.5 * std::cos(2 * pi * x); });
    // One to four bounces, of two kinds.
    for (int kind = 0; kind < 2; ++kind) {
        const double power = kind == 0 ? 1.6 : 0.625;
        const int first = 21 + 4 * kind;
        fill(first, [&](double x) { return std::pow(x, power); });
        // Each bounce restarts from 0 and rises higher than the one before. For n = 2, x = 0.75
        // and a power of 1.6 it is 0.5^1.6 · 0.95, about 0.31.
        for (int n = 2; n <= 4; ++n)
            fill(first + n - 1, [&](double x) { return std::pow(n * x - std::floor(n * x), power) * (0.8 + 0.2 * x); });
    }
    // 29 mirrors 21, 30 mirrors 22 and so on, so the bounces have to be there already.
    for (int shape = 29; shape < StepShapeCount; ++shape)
        mirror(shape, shape - 8);
}

const Tables& GetTables()
{
    static Tables tables;
    // A local static is initialised once, and other threads that come meanwhile wait. The first
    // caller pays for all tables.
    static const bool filled = (FillWaveforms(tables.waveforms), FillStepShapes(tables.stepShapes), true);
    static_cast<void>(filled);
    return tables;
}

} // namespace

// An index out of range gets the nearest table. The pointer stays valid while the program runs.
const float* GetWaveform(int index)
{
    return GetTables().waveforms[std::clamp(index, 0, Count - 1)];
}

const float* GetStepShape(int index)
{
    return GetTables().stepShapes[std::clamp(index, 0, StepShapeCount - 1)];
}

} // namespace Waveforms
