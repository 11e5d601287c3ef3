/*
 * Computes one cycle of a waveform and reads it at any phase. In Normal mode basic waveforms,
 * envelope, steps and a custom sample are mixed and then reshaped in a fixed order; in Harmonics
 * mode an inverse FFT makes the cycle from the levels and phases in the analysis. Compute does
 * either on a local array under the lock, and TakeCycle then publishes it to the array that
 * GetValue reads. Whoever changes settings through the pointers of GetAccess also raises flags
 * there, and Update later runs the analysis and computation they ask for.
 */
#include "dsp/signal_generator.h"

#include "core/exception.h"
#include "core/format.h"
#include "core/random.h"
#include "dsp/delay.h"
#include "dsp/envelope_computer.h"
#include "dsp/vector_ops.h"
#include "values/parameters/signal_generator_parameters.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>
#include <vector>

namespace {

constexpr int CycleLength = YSignalGenerator::CycleLength;
constexpr double pi = std::numbers::pi;

bool IsZero(double value)
{
    return std::abs(value) < 1e-50;
}

// -0.25 gives 0.75. A tiny negative value can round to 1 itself, so callers have to cope with
// that.
double GetFraction(double value)
{
    return value - std::floor(value);
}

// Depths from 0 to 1 count as nothing or everything a little before they are there.
double RoundDepth(double depth)
{
    return depth < 0.00001 ? 0 : depth >= 0.99999 ? 1 : depth;
}

void Mix(float* cycle, const float* other, double amount)
{
    LinearCombineVectors(cycle, cycle, static_cast<float>(1 - amount), other, static_cast<float>(amount), CycleLength);
}

std::vector<float> CopyCycle(const float* cycle)
{
    return {cycle, cycle + CycleLength};
}

// The cycle at any place, in samples.
float ReadCycle(const float* cycle, double place)
{
    const double whole = std::floor(place);
    // fmod keeps the sign, so a whole length is added before the remainder is taken. Place -0.25
    // thus reads three quarters of the way from the last sample to the first.
    const int index = static_cast<int>(std::fmod(whole, CycleLength) + CycleLength) % CycleLength;
    const auto fraction = static_cast<float>(place - whole);
    return cycle[index] * (1 - fraction) + cycle[(index + 1) % CycleLength] * fraction;
}

// Reads the cycle anew, sample i from the place that getPlace(i / last sample) names as a part of the whole.
template<class GetPlace>
void BendTime(float* cycle, GetPlace&& getPlace)
{
    const std::vector<float> source = CopyCycle(cycle);
    for (int i = 0; i < CycleLength; ++i)
        cycle[i] = ReadCycle(source.data(), getPlace(static_cast<double>(i) / (CycleLength - 1)) * (CycleLength - 1));
}

void Skew(float* cycle, double skew)
{
    // A cubic from 0 to 1 that starts and ends with this slope.
    const double slope = std::pow(3, skew);
    // The middle stays where it is. Skew 1 gives a slope of 3, and a quarter of the way then reads
    // place 0.4375; with a still steeper slope the cubic would run backwards around the middle.
    BendTime(cycle, [&](double x) { return x * (slope + x * (3 - 3 * slope + x * (2 * slope - 2))); });
}

void SkewFully(float* cycle, double skew)
{
    const double power = std::pow(10, std::abs(skew));
    if (skew > 0)
        BendTime(cycle, [&](double x) { return std::pow(x, power); });
    else
        BendTime(cycle, [&](double x) { return 1 - std::pow(1 - x, power); });
}

// Stretches one half of the cycle and compresses the other.
void MoveMiddle(float* cycle, double halve)
{
    constexpr int half = CycleLength / 2;
    // For halve from -1 to 1 the first part gets 2 to CycleLength - 2 samples, so neither part
    // becomes empty. The buffers have the full length because either part can grow to almost a
    // whole cycle.
    const int firstLength = half - static_cast<int>(-(half - 2) * halve);
    float first[CycleLength];
    float second[CycleLength];
    std::copy_n(cycle, half, first);
    std::copy_n(cycle + half, half, second);
    StretchLinear(first, half, firstLength);
    StretchLinear(second, half, CycleLength - firstLength);
    std::copy_n(first, firstLength, cycle);
    std::copy_n(second, CycleLength - firstLength, cycle + firstLength);
}

void AddHarmonics(float* cycle, const YSignalGenerator::Operations& operations)
{
    // The harmonics are read from a copy, so they don't build on each other. Entry 0 runs through
    // it at double speed and entry 1 at triple, with ReadCycle wrapping around at the end.
    const std::vector<float> source = CopyCycle(cycle);
    for (int i = 0; i < YSignalGenerator::ShapeHarmonicCount; ++i) {
        const auto amount = static_cast<float>(operations.harmonics[i]);
        const double start = GetFraction(operations.harmonicPhases[i]) * CycleLength;
        for (int j = 0; j < CycleLength && !IsZero(amount); ++j)
            cycle[j] += amount * ReadCycle(source.data(), start + (i + 2) * j);
    }
}

void TransformTime(float* cycle, const YEnvelope& transform)
{
    const std::vector<float> source = CopyCycle(cycle);
    YEnvelopeComputer computer;
    computer.Build(transform);
    std::vector<double> places(CycleLength);
    computer.Render(places.data(), 0, 1.0 / (CycleLength - 1), CycleLength);
    for (int i = 0; i < CycleLength; ++i)
        cycle[i] = ReadCycle(source.data(), places[i] * CycleLength);
}

void TransformAmplitude(float* cycle, const YEnvelope& transform)
{
    YEnvelopeComputer computer;
    computer.Build(transform);
    for (int i = 0; i < CycleLength; ++i) {
        // Samples jump about on the x axis instead of advancing like time, so the computer has to
        // seek anew for each one.
        computer.Seek(cycle[i]);
        cycle[i] = static_cast<float>(computer.GetValue(cycle[i]));
    }
}

} // namespace

YSignalGeneratorSettings::Operations::Operations()
{
    transform.AddEndPoints(0, 1);
    // Its x is a sample and not a time, so both axes reach down to -1.
    amplitudeTransform.minX = -1;
    amplitudeTransform.minY = -1;
    amplitudeTransform.AddEndPoints(-1, 1);
}

YSignalGeneratorSettings::YSignalGeneratorSettings()
{
    envelope.minY = -1;
    const double points[][2] = {{0, 0}, {0.25, 1}, {0.75, -1}, {1, 0}};
    for (const auto& [x, y] : points) {
        YEnvelopePoint point;
        point.x = x;
        point.y = y;
        if (y == 0)
            point.flags |= YEnvelopePoint::FixedX | YEnvelopePoint::FixedY;
        envelope.points.Add(point);
    }
    for (int i = 0; i < StepCount; ++i)
        stepValues[i] = i % 2 == 0 ? 1 : -1;
}

YSignalGenerator::YSignalGenerator()
{
    analysis.seed = static_cast<int64_t>(DrawRandom64());
    Compute();
}

YSignalGenerator::YSignalGenerator(const YSignalGenerator& other) : YSignalGeneratorSettings(other)
{
    TakeCycle(other.cycle_);
}

YSignalGenerator& YSignalGenerator::operator=(const YSignalGenerator& other)
{
    YSignalGeneratorSettings::operator=(other);
    TakeCycle(other.cycle_);
    return *this;
}

void YSignalGenerator::Reset()
{
    mode = Normal;
    envelopeDepth = stepDepth = customSampleDepth = smoothness = 0;
    stepBaseLowest = true;
    hasCustomSample = false;

    // Both curves survive the reset, as do the loaded sample, its path, period and message further
    // down, while the seed is new. They have to be moved out before the assignment overwrites
    // them.
    Operations newOperations;
    newOperations.transform = std::move(operations.transform);
    newOperations.amplitudeTransform = std::move(operations.amplitudeTransform);
    operations = std::move(newOperations);

    Analysis newAnalysis;
    newAnalysis.seed = static_cast<int64_t>(DrawRandom64());
    newAnalysis.sampleFilePath = analysis.sampleFilePath;
    newAnalysis.sample = std::move(analysis.sample);
    newAnalysis.period = std::move(analysis.period);
    newAnalysis.message = analysis.message;
    analysis = std::move(newAnalysis);
    Compute();
}

double YSignalGenerator::GetValue(double phase) const
{
    const double place = GetFraction(phase) * CycleLength;
    // When the fraction of the phase has rounded to 1, this gives the last index with a fraction
    // of 1, which reads the extra sample at the end, equal to the first.
    const int index = std::min(static_cast<int>(place), CycleLength - 1);
    const double fraction = place - index;
    return LoadShared(cycle_[index]) * (1 - fraction) + LoadShared(cycle_[index + 1]) * fraction;
}

// It is heard meanwhile.
void YSignalGenerator::TakeCycle(const float* cycle)
{
    for (int i = 0; i < CycleLength; ++i)
        StoreShared(cycle_[i], cycle[i]);
    StoreShared(cycle_[CycleLength], cycle[0]);
}

void YSignalGenerator::Compute()
{
    const YLockGuard guard(lock);
    needsCompute_ = false; // from here on a change needs another one
    // Built apart, so that no reader meets an unfinished stage. While TakeCycle runs, it may still
    // meet old samples next to new ones.
    float cycle[CycleLength];
    if (mode == Harmonics)
        ComputeHarmonics(cycle);
    else
        ComputeNormal(cycle);
    TakeCycle(cycle);
}

void YSignalGenerator::ComputeNormal(float* cycle)
{
    MixSources(cycle);
    // Phase 0.25 moves the last quarter to the front. Rounding can give a shift of CycleLength,
    // which rotates nothing, just like 0.
    const int shift = static_cast<int>(std::lround(GetFraction(operations.phase) * CycleLength));
    std::rotate(cycle, cycle + (CycleLength - shift), cycle + CycleLength);
    if (!IsZero(operations.skew))
        Skew(cycle, operations.skew);
    if (!IsZero(operations.fullSkew))
        SkewFully(cycle, operations.fullSkew);
    MoveMiddle(cycle, operations.halve);
    AddHarmonics(cycle, operations);
    if (operations.transforms)
        TransformTime(cycle, operations.transform);
    if (!IsZero(smoothness))
        Smooth(cycle, 256 * smoothness);
    // Has to come before the amplitude transform, whose curve spans -1 to 1. The floor of 0.1
    // limits the boost to tenfold, so an almost silent cycle stays quiet.
    ScaleVectorInPlace(cycle, CycleLength, 1 / std::max(MaxAbsValue(cycle, CycleLength), 0.1f));
    if (operations.transformsAmplitude)
        TransformAmplitude(cycle, operations.amplitudeTransform);
}

void YSignalGenerator::MixSources(float* cycle) const
{
    const double envelopeAmount = RoundDepth(envelopeDepth);
    const double stepAmount = RoundDepth(stepDepth);
    const double sampleAmount = hasCustomSample ? RoundDepth(customSampleDepth) : 0;

    // Shape 1.25 gives 0.75 of waveform 1 and 0.25 of waveform 2. The highest shape uses the last
    // pair with a fraction of 1, so index + 1 exists.
    const double position = std::clamp(shape, 0.0, Waveforms::Count - 1.0);
    const int index = std::min(static_cast<int>(position), Waveforms::Count - 2);
    const double fraction = position - index;
    // The cycle arrives uninitialized, so it is written even when the envelope or the steps cover
    // the waveforms completely, and then with zeros.
    const float gain = envelopeAmount == 1 || stepAmount == 1 ? 0 : 1;
    LinearCombineVectors(cycle, Waveforms::GetWaveform(index), static_cast<float>(1 - fraction) * gain,
                         Waveforms::GetWaveform(index + 1), static_cast<float>(fraction) * gain, CycleLength);

    std::vector<float> source(CycleLength);
    if (envelopeAmount > 0 && stepAmount < 1) {
        YEnvelopeComputer computer;
        computer.Build(envelope);
        computer.RenderFloat(source.data(), 0, 1.0 / CycleLength, CycleLength);
        Mix(cycle, source.data(), envelopeAmount);
    }
    if (stepAmount > 0) {
        // The depth scales the levels here, and the amount weighs them again below: at depth 0.5 a
        // flat step of 1 adds 0.25, or 0.5 over the envelope alone.
        RenderSteps(source.data(), stepDepth);
        // Over nothing but the envelope the steps keep their level, which has the depth already.
        const bool overEnvelope = envelopeAmount == 1 && sampleAmount == 0;
        LinearCombineVectors(cycle, cycle, static_cast<float>(1 - stepAmount), source.data(),
                             overEnvelope ? 1 : static_cast<float>(stepAmount), CycleLength);
    }
    if (sampleAmount > 0)
        Mix(cycle, customSample, sampleAmount);
}

void YSignalGenerator::RenderSteps(float* out, double depth) const
{
    const int count = std::clamp(stepCount, 1, StepCount);
    for (int step = 0; step < count; ++step) {
        // Each step ends where the next begins, so rounding leaves no gap: 10 samples in 3 steps
        // would give 3, 3 and 4.
        const int start = CycleLength * step / count;
        const int stepLength = CycleLength * (step + 1) / count - start;
        const auto level = static_cast<float>(stepValues[step] * depth);
        const float* shapeTable = Waveforms::GetStepShape(stepTypes[step]);
        // The default shape is flat wherever it starts.
        const float base = stepBaseLowest && stepTypes[step] != 0 ? -1 : 0;
        // A table value of 0 gives the base and 1 gives the level, so a base of -1 makes the shape
        // span from the bottom up to the level.
        for (int j = 0; j < stepLength; ++j)
            out[start + j] = (level - base) * shapeTable[Waveforms::StepShapeLength * j / stepLength] + base;
    }
}

// With a Gaussian over 2 · smoothLength samples and one more.
void YSignalGenerator::Smooth(float* cycle, double smoothLength)
{
    // The taps lie around index 0, with the negative side wrapped to the end. Multiplying the
    // spectra is then a circular convolution, which neither shifts the cycle nor breaks it at its
    // seam. With a smoothLength of 128, tap 64 is about 0.37 and the outermost 0.018. A
    // smoothLength of 0 would divide by 0, so the caller skips that case.
    const int reach = static_cast<int>(std::ceil(smoothLength));
    std::vector<float> kernel(CycleLength);
    kernel[0] = 1;
    double sum = 1;
    for (int k = 1; k <= reach; ++k) {
        const double tap = std::exp(-std::pow(2 * k / smoothLength, 2));
        kernel[k] = kernel[CycleLength - k] = static_cast<float>(tap);
        sum += 2 * tap;
    }
    ScaleVectorInPlace(kernel.data(), CycleLength, static_cast<float>(1 / sum));
    fft_.Forward(kernel.data());
    fft_.Forward(cycle);
    MultiplySpectra(cycle, cycle, kernel.data(), CycleLength);
    fft_.Inverse(cycle);
}

void YSignalGenerator::ComputeHarmonics(float* cycle)
{
    std::fill_n(cycle, CycleLength, 0.0f);
    for (int k = 0; k < std::clamp(analysis.count, 1, HarmonicCount); ++k) {
        // Entry k is harmonic k + 1 and goes to the pair at 2k + 2. The first pair stays 0, so the
        // cycle has no constant part. A level of 0.5 enters as 0.25.
        const double power = analysis.magnitudes[k] * analysis.magnitudes[k];
        cycle[2 * k + 2] = static_cast<float>(power * std::sin(2 * pi * analysis.phases[k]));
        cycle[2 * k + 3] = static_cast<float>(-power * std::cos(2 * pi * analysis.phases[k]));
    }
    fft_.Inverse(cycle);
    const float peak = MaxAbsValue(cycle, CycleLength);
    if (peak > 1e-10f)
        ScaleVectorInPlace(cycle, CycleLength, 1 / peak);
}

void YSignalGenerator::SetCustomSample(const YAudioSampleData& sample)
{
    const int64_t sampleLength = sample.GetLength();
    if (sampleLength < 1)
        throw YException(Translate("Specified sample is empty"));
    // Squeezes or stretches the whole sample into one cycle by picking samples, without
    // interpolation. The 64-bit length keeps the product from overflowing. It becomes audible with
    // the next Compute, which isn't requested here.
    for (int i = 0; i < CycleLength; ++i)
        customSample[i] = sample.GetChannel(0)[i * sampleLength / CycleLength];
    const float peak = MaxAbsValue(customSample, CycleLength);
    if (peak > 1e-8f)
        ScaleVectorInPlace(customSample, CycleLength, 1 / peak);
    hasCustomSample = true;
}

void YSignalGenerator::SetHarmonicsFromWaveform(const float* waveform)
{
    const YLockGuard guard(lock);
    std::vector<float> spectrum = CopyCycle(waveform);
    fft_.Forward(spectrum.data());
    float* magnitudes = analysis.magnitudes;
    for (int k = 0; k < HarmonicCount; ++k) {
        const double real = spectrum[2 * k + 2];
        const double imaginary = spectrum[2 * k + 3];
        // The cycle is made from the squares.
        magnitudes[k] = static_cast<float>(std::sqrt(std::hypot(real, imaginary)));
        // Undoes ComputeHarmonics, whose pair of sine and negative cosine has an angle a quarter
        // turn behind the phase. 1.25 is that quarter and one whole turn.
        const double phase = GetFraction(std::atan2(imaginary, real) / (2 * pi) + 1.25);
        analysis.phases[k] = phase >= 0.99999 ? 0 : static_cast<float>(phase);
    }
    const auto [lowest, highest] = std::minmax_element(magnitudes, magnitudes + HarmonicCount);
    const float start = *lowest;
    const float range = *highest - start;
    for (int k = 0; k < HarmonicCount; ++k) {
        // Takes off a floor besides scaling: the lowest level becomes 0 and the highest 1. A flat
        // spectrum has no range to divide by and stays as it is.
        if (range >= 1e-20f)
            magnitudes[k] = (magnitudes[k] - start) / range;
        if (magnitudes[k] <= 0.001f)
            analysis.phases[k] = 0;
    }
    mode = Harmonics;
    Compute();
}

void YSignalGenerator::Randomize(double amount)
{
    // The order matters: a full draw sets the first four by name and the rest from index 4 on. The
    // upper limit is 1 for all.
    struct {
        double& value;
        double lowest;
    } settings[] = {
        {analysis.harmonicity, -1},
        {analysis.slope, -1},
        {analysis.fullness, 0},
        {analysis.fundamentalMinimum, 0},
        {analysis.postProcess[Sharpen], -1},
        {analysis.postProcess[Noise], 0},
        {analysis.postProcess[Clean], 0},
        {analysis.postProcess[Compress], 0},
        {analysis.postProcess[Harmonize], 0},
        {analysis.sampleRatio, 0},
    };
    // A partial draw leaves the seed alone, so the same random harmonics follow the settings
    // gradually instead of being replaced.
    if (amount < 1) {
        for (const auto& [value, lowest] : settings)
            value = std::clamp(value + (DrawRandom() - 16383) / 16384.0 * amount, lowest, 1.0);
        return;
    }
    // The root favours high values and the square low ones: draws of 0.25 give a harmonicity of 0
    // and a slope of -0.875.
    analysis.harmonicity = std::sqrt(DrawRandomFraction()) * 2 - 1;
    analysis.slope = std::pow(DrawRandomFraction(), 2) * 2 - 1;
    analysis.fullness = DrawRandomFraction();
    analysis.fundamentalMinimum = std::sqrt(DrawRandomFraction());
    analysis.seed = static_cast<int64_t>(DrawRandom64());
    // Half of the others stay off.
    for (const auto& [value, lowest] : std::span(settings).subspan(4))
        value = DrawRandomFraction() <= 0.5 ? lowest + DrawRandomFraction() * (1 - lowest) : lowest;
}

YSignalGeneratorAccess YSignalGenerator::GetAccess()
{
    // The pointers and functions handed out refer to this object, so it has to outlive the access,
    // and a copy of the generator needs an access of its own.
    YSignalGeneratorAccess access;
    access.shape = &shape;
    access.customMorph = &envelopeDepth;
    access.stepAmount = &stepDepth;
    access.smoothness = &smoothness;
    access.stepValues = stepValues;
    access.stepShapes = stepTypes;
    double* const transformations[] = {&operations.phase, &operations.skew, &operations.fullSkew, &operations.halve};
    std::copy(std::begin(transformations), std::end(transformations), access.transformations);
    access.shapeLevels = operations.harmonics;
    access.shapePhases = operations.harmonicPhases;
    double* const settings[] = {&analysis.harmonicity, &analysis.slope, &analysis.fullness,
                                &analysis.fundamentalMinimum, &analysis.sampleRatio};
    double** const postProcess = std::copy(std::begin(settings), std::end(settings), access.settings);
    for (int i = 0; i < PostProcessCount; ++i)
        postProcess[i] = &analysis.postProcess[i];
    access.harmonicLevels = analysis.magnitudes;
    access.harmonicPhases = analysis.phases;
    access.invalidate = [this](bool harmonics) {
        needsCompute_ = true;
        if (harmonics)
            needsHarmonics_ = true;
    };
    // Drops an analysis that is still due and would overwrite levels set by hand. The computation
    // stays due.
    access.keepHarmonics = [this] { needsHarmonics_ = false; };
    access.randomize = [this](double amount) { Randomize(amount); };
    return access;
}

void YSignalGenerator::Update()
{
    if (needsHarmonics_) {
        needsHarmonics_ = false; // from here on a change needs another analysis
        AnalyzeSample();
        // Needed although the analysis may have run Compute already: that happened before
        // synthesis and refinement changed the levels.
        needsCompute_ = true;
    }
    if (needsCompute_)
        Compute();
}
