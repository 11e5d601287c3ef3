#pragma once

#include "core/event.h"
#include "values/parameters/parameter_factory.h"

#include <cstdint>
#include <functional>

// Where a signal generator keeps what hosts may move, and what it does about it.
struct YSignalGeneratorAccess {
    static constexpr int StepCount = 32;
    static constexpr int TransformationCount = 4;
    static constexpr int ShapeHarmonicCount = 7;
    static constexpr int SettingCount = 10;
    static constexpr int HarmonicCount = 64;

    double* shape; // from 0 to 15
    double* customMorph;
    double* stepAmount;
    double* smoothness;
    float* stepValues;
    int8_t* stepShapes;
    double* transformations[TransformationCount]; // phase, skew, full skew, halve
    double* shapeLevels;
    double* shapePhases;
    // Harmonicity, slope, fullness, fundamental minimum, sample ratio; sharpen, noise, clean, compress, harmonize.
    double* settings[SettingCount];
    float* harmonicLevels;
    float* harmonicPhases;

    // Marks the waveform as out of date, and also the harmonics when the settings behind them changed. Called under the
    // module's lock, perhaps by the audio thread.
    std::function<void(bool harmonics)> invalidate;
    // Called when a harmonic is set itself: the settings, which hosts set before it, must not replace it.
    std::function<void()> keepHarmonics;
    std::function<void(double amount)> randomize;
};

// The generator's editor as the parameters see it. Items are the places of what the user moved.
class YSignalGeneratorControls : public YParameterControls {
public:
    enum Display { Waveform, Steps, Harmonics };
    virtual void RelayoutDisplay(Display display) = 0;

    YEvent<YOnNotifyParams> loaded; // a preset of the generator's own: anything may have moved
    YEvent<YOnNotifyParams> changed;
    YEvent<YOnItemParams<int>> stepValueChanged;
    YEvent<YOnItemParams<int>> stepShapeChanged;
    YEvent<YOnNotifyParams> transformationsChanged;
    YEvent<YOnNotifyParams> phaseChanged;
    YEvent<YOnItemParams<int>> shapeLevelChanged;
    YEvent<YOnItemParams<int>> shapePhaseChanged;
    YEvent<YOnNotifyParams> harmonicSettingsChanged;
    YEvent<YOnItemParams<int>> harmonicLevelChanged;
    YEvent<YOnItemParams<int>> harmonicPhaseChanged;

protected:
    ~YSignalGeneratorControls() = default;
};

// For the description of a generator: its 86 parameters, with those of the harmonics 224; Ardour automates the first
// 512 of a plug-in. Generator and slot outlive them; the slot holds the editor while there is one.
void AddSignalGeneratorParameters(const YSignalGeneratorAccess& generator, YSignalGeneratorControls* const* slot,
                                  bool withHarmonics, const YString& name, YParameterModule& module,
                                  YArray<YAutomationAdapterPtr>& adapters);
