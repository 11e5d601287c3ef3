#pragma once

#include "core/string.h"
#include "core/sync.h"
#include "dsp/envelope.h"
#include "dsp/fft.h"
#include "dsp/waveforms.h"
#include "streams/audio_sample.h"
#include "values/value_ref.h"

#include <cstdint>

class YXMLItem;
struct YSignalGeneratorAccess;

// What the user sets in a signal generator.
struct YSignalGeneratorSettings {
    static constexpr int CycleLength = Waveforms::Length;
    static constexpr int StepCount = 32;
    static constexpr int HarmonicCount = 256;
    static constexpr int ShapeHarmonicCount = 7; // the 2nd to the 8th
    enum Mode { Normal, Harmonics };
    enum PostProcess { Sharpen, Noise, Clean, Compress, Harmonize, PostProcessCount };

    // Done to the cycle of the normal mode, in this order.
    struct Operations {
        Operations();

        double phase = 0; // cycles
        double skew = 0;
        double fullSkew = 0;
        double halve = 0;
        double harmonics[ShapeHarmonicCount] = {};
        double harmonicPhases[ShapeHarmonicCount] = {};
        bool transforms = false;
        bool transformsAmplitude = false;
        YEnvelope transform; // of the time
        YEnvelope amplitudeTransform;
    };

    // The harmonics of the other mode, and what AnalyzeSample makes them from.
    struct Analysis {
        int count = 32;
        float magnitudes[HarmonicCount] = {1};
        float phases[HarmonicCount] = {}; // cycles
        double harmonicity = 0.5;
        double slope = -0.5;
        double fullness = 0.5;
        double fundamentalMinimum = 0.75;
        int64_t seed = 0;
        double sampleRatio = 1;
        double samplePosition = 0.2;
        double postProcess[PostProcessCount] = {};
        YString sampleFilePath; // perhaps of another system; who shows the sample loads it
        YAudioSampleData sample;
        YAudioSampleData period;
        YString message; // what came of the last analysis
    };

    YSignalGeneratorSettings();

    int mode = Normal;
    double shape = 5; // between two neighbours of the built-in waveforms
    YEnvelope envelope;
    double envelopeDepth = 0;
    bool hasCustomSample = false;
    float customSample[CycleLength] = {};
    double customSampleDepth = 0;
    double smoothness = 0;
    float stepValues[StepCount];
    int stepCount = 8;
    int8_t stepTypes[StepCount] = {};
    bool stepBaseLowest = true;
    double stepDepth = 0;
    Operations operations;
    Analysis analysis;
};

// One cycle of a waveform that the user designs, to be read at any phase.
class YSignalGenerator : public YSignalGeneratorSettings {
public:
    YSignalGenerator();
    // Without lock and preset.
    YSignalGenerator(const YSignalGenerator& other);
    YSignalGenerator& operator=(const YSignalGenerator& other);

    // The shape, the envelopes, the steps and the preset stay.
    void Reset();
    // Builds the cycle from the settings.
    void Compute();
    double GetValue(double phase) const;
    const float* GetCycle() const { return cycle_; }

    void RenderSteps(float* out, double depth) const;
    // Throws "Specified sample is empty".
    void SetCustomSample(const YAudioSampleData& sample);
    // Takes the harmonics of one cycle and goes to their mode.
    void SetHarmonicsFromWaveform(const float* waveform);
    // Makes the harmonics from the loaded sample and the settings around it.
    void AnalyzeSample();
    // 1 draws new harmonics settings, less moves them by up to that much.
    void Randomize(double amount);

    void Store(YXMLItem& item) const;
    // Settings from outside are brought into their ranges.
    void Load(const YXMLItem& item);

    // What hosts may move. A change only marks the generator: its owner calls Update, not on the audio thread. The
    // plug-in's DoWork is the place for that. Its thread sleeps while no editor is open, so each OnParameterChange(-1)
    // of the module has to lead to a WakeWorker: the module may set parametersChanged there, and the plug-in's
    // DoMarkedWork wake the worker when it finds that set, before it calls the base class.
    YSignalGeneratorAccess GetAccess();
    void Update();

    YLock* lock = &ownLock_;
    int currentPresetIndex = -1;

private:
    void ComputeNormal(float* cycle);
    void ComputeHarmonics(float* cycle);
    void TakeCycle(const float* cycle);
    void MixSources(float* cycle) const;
    void Smooth(float* cycle, double length);
    // Answers how much of the harmonics has to be made up.
    double ReadHarmonicsFromSample();

    YLock ownLock_;
    YFFT fft_{CycleLength};
    float cycle_[CycleLength + 1] = {}; // ends with its first sample again
    YShared<bool> needsCompute_ = false;
    YShared<bool> needsHarmonics_ = false;
};
