/*
 * Exposes the numbers of a signal generator to hosts as several sets of parameters. Each set
 * registers pointers to the generator's numbers in its constructor, and the order of those calls
 * fixes the indices that its event handlers calculate later. A write from the host stores the
 * number under the module's lock, then invalidates the generator and notifies the module. In the
 * other direction, events from the editor are turned into automation for the host. The editor is
 * reached through a slot that may be empty, so the sets look it up each time.
 */
#include "values/parameters/signal_generator_parameters.h"

#include "core/random.h"
#include "values/parameters/parameter_module.h"
#include "values/parameters/special_parameters.h"

#include <algorithm>
#include <cmath>

namespace {

using Access = YSignalGeneratorAccess;
using Controls = YSignalGeneratorControls;
using Scale = YSpecialParameter::Scale;

// Names count from 1 while indices count from 0: index 0 of the step values becomes Value 1.
YString Numbered(const char* name, int index)
{
    return name + YString::FromInteger(index + 1);
}

// What a set is made from.
struct Source {
    // This is only a reference, and a Source lives just as long as the constructor call it is
    // passed to, so a set has to copy what it keeps.
    const Access& generator;
    Controls* const* slot;
    YParameterModule& module;
    YString name;
};

// Common part of the sets: it finds the editor, connects its events and passes on changes. A
// derived set adds its parameters in its constructor and names its events in Connect.
class GeneratorSet : public ParameterSpecialBase {
public:
    GeneratorSet(const Source& source, Controls::Display display)
        : ParameterSpecialBase(source.module, source.name), generator_(source.generator), slot_(source.slot),
          display_(display)
    {
    }

    // Sets that don't override this are left as they are when the parameters are randomized.
    void Randomize(double) override {}
    void ConnectEditor() override
    {
        // With no editor in the slot there is nothing to connect, so this has to be called again
        // once there is one.
        if (Controls* const controls = GetControls()) {
            Connect(*controls);
            Reconnect(controls->loaded, &GeneratorSet::SendEdited);
            TakeShownPositions();
        }
    }
    void UpdateControls() override
    {
        if (Controls* const controls = GetControls()) {
            TakeShownPositions();
            controls->Actualise();
            controls->RelayoutDisplay(display_);
        }
    }

protected:
    // The editor's events that send the set's parameters to the host.
    virtual void Connect(Controls& controls) = 0;
    // Removing the set's handlers first keeps a repeated ConnectEditor from sending every edit
    // twice. It also means that a set can have only one handler per event, since a second call for
    // the same event would drop the first. Set must be the real class of this object or a base of
    // it, because the cast isn't checked.
    template<class Params, class Set>
    void Reconnect(YEvent<Params>& event, void (Set::*handler)(const Params&))
    {
        event.RemoveHandlersOf(*this);
        event.AddHandler(static_cast<Set&>(*this), handler);
    }
    void OnWritten(int) override { Invalidate(false); }
    // Needs the module's lock, which StorePosition holds around OnWritten and the Randomize
    // overrides take themselves. Pass true only when the harmonics have to be computed anew from
    // their settings.
    void Invalidate(bool harmonics)
    {
        generator_.invalidate(harmonics);
        NotifyModule();
    }
    void SendEdited(const YOnNotifyParams&) { SendEditedAutomation(count); }

    // A copy of the pointers and functions, not of the numbers: the generator itself must outlive
    // the set.
    Access generator_;

private:
    Controls* GetControls() const { return slot_ ? *slot_ : nullptr; }

    Controls* const* slot_;
    Controls::Display display_;
};

class ParameterSignalGenerator final : public GeneratorSet {
public:
    explicit ParameterSignalGenerator(const Source& source) : GeneratorSet(source, Controls::Waveform)
    {
        Add("Shape", Scale::GeneratorShape, generator_.shape);
        Add("Custom morph", Scale::Fraction, generator_.customMorph);
        Add("Step sequencer", Scale::Fraction, generator_.stepAmount);
        Add("Smoothness", Scale::Fraction, generator_.smoothness);
    }

    // Writes the numbers directly instead of through StorePosition, so it takes the lock and
    // invalidates once for all of them. Smoothness keeps its value.
    void Randomize(double amount) override
    {
        const YLockGuard guard(module_.lock);
        // Moves a fraction by at most amount times part in either direction and keeps it within 0
        // to 1.
        const auto move = [amount](double value, double part) {
            return std::clamp(value + (DrawRandomFraction() - 0.5) * 2 * amount * part, 0.0, 1.0);
        };
        // The shape is moved as a fraction of its range: from 7.5, which is 0.5, an amount of 0.2
        // and a draw of 0.75 lead to 0.6, which is stored as 9.
        StoreShared(*generator_.shape, 15 * move(LoadShared(*generator_.shape) / 15, 1));
        // The morph is drawn anew whatever the amount. The sequencer's share moves by a quarter of
        // the amount at most, but at full amount it is a draw to the power of 20, so that even 0.9
        // gives only about 0.12.
        StoreShared(*generator_.customMorph, DrawRandomFraction());
        // Seldom more than a little of the sequencer.
        StoreShared(*generator_.stepAmount,
                    amount < 1 ? move(LoadShared(*generator_.stepAmount), 0.25) : std::pow(DrawRandomFraction(), 20));
        Invalidate(false);
    }

private:
    // SendEdited is a protected member of the base, so its address can only be taken through the
    // derived class.
    void Connect(Controls& controls) override { Reconnect(controls.changed, &ParameterSignalGenerator::SendEdited); }
};

class ParameterSignalGeneratorStepSequencer final : public GeneratorSet {
public:
    explicit ParameterSignalGeneratorStepSequencer(const Source& source) : GeneratorSet(source, Controls::Steps)
    {
        for (int i = 0; i < Access::StepCount; ++i)
            Add(Numbered("Value ", i), Scale::Bipolar, generator_.stepValues + i);
    }

private:
    void Connect(Controls& controls) override
    {
        Reconnect(controls.stepValueChanged, &ParameterSignalGeneratorStepSequencer::OnStep);
    }
    // There is one parameter per step, added in order, so the step's place is also the parameter's
    // index.
    void OnStep(const YOnItemParams<int>& params) { SendAutomation(params.item); }
};

// The shapes of the steps are a set apart from their values, but both get the same group name and
// so appear together.
class ParameterSignalGeneratorStepSequencerTypes final : public GeneratorSet {
public:
    explicit ParameterSignalGeneratorStepSequencerTypes(const Source& source) : GeneratorSet(source, Controls::Steps)
    {
        for (int i = 0; i < Access::StepCount; ++i)
            Add(Numbered("Shape ", i), Scale::StepShape, generator_.stepShapes + i);
    }

private:
    void Connect(Controls& controls) override
    {
        Reconnect(controls.stepShapeChanged, &ParameterSignalGeneratorStepSequencerTypes::OnStep);
    }
    void OnStep(const YOnItemParams<int>& params)
    {
        SendAutomationValueWithChange(params.item, GetParameter(params.item));
    }
};

class ParameterSignalGeneratorTransformations final : public GeneratorSet {
public:
    explicit ParameterSignalGeneratorTransformations(const Source& source) : GeneratorSet(source, Controls::Waveform)
    {
        // The order must match that of the generator's transformations, because names and pointers
        // are paired by index.
        constexpr const char* names[] = {"Phase", "Skew", "Full skew", "Halve"};
        for (int i = 0; i < Access::TransformationCount; ++i)
            Add(names[i], Scale::Bipolar, generator_.transformations[i]);
    }

private:
    void Connect(Controls& controls) override
    {
        Reconnect(controls.transformationsChanged, &ParameterSignalGeneratorTransformations::SendEdited);
        Reconnect(controls.phaseChanged, &ParameterSignalGeneratorTransformations::SendEdited);
    }
};

// Level and phase alternate: harmonic i has its level at 2 * i and its phase at 2 * i + 1. The
// handlers rely on this, so the third harmonic, item 2, sends parameters 4 and 5.
class ParameterSignalGeneratorShapeHarmonics final : public GeneratorSet {
public:
    explicit ParameterSignalGeneratorShapeHarmonics(const Source& source) : GeneratorSet(source, Controls::Waveform)
    {
        for (int i = 0; i < Access::ShapeHarmonicCount; ++i) {
            Add(Numbered("Level ", i), Scale::Bipolar, generator_.shapeLevels + i);
            Add(Numbered("Phase ", i), Scale::Fraction, generator_.shapePhases + i);
        }
    }

private:
    void Connect(Controls& controls) override
    {
        Reconnect(controls.shapeLevelChanged, &ParameterSignalGeneratorShapeHarmonics::OnLevel);
        Reconnect(controls.shapePhaseChanged, &ParameterSignalGeneratorShapeHarmonics::OnPhase);
    }
    void OnLevel(const YOnItemParams<int>& params) { SendAutomation(2 * params.item); }
    void OnPhase(const YOnItemParams<int>& params) { SendAutomation(2 * params.item + 1); }
};

// The settings take indices 0 to 9, followed by a level and a phase for each of the 64 harmonics,
// 138 parameters in all. The harmonic with item 5 therefore has its level at 20 and its phase at
// 21.
class ParameterSignalGeneratorHarmonics final : public GeneratorSet {
public:
    explicit ParameterSignalGeneratorHarmonics(const Source& source) : GeneratorSet(source, Controls::Harmonics)
    {
        // This table runs parallel to the generator's settings and needs SettingCount rows in the
        // same order.
        constexpr struct {
            const char* name;
            Scale scale;
        } settings[] = {
            {"Generator - Harmonicity", Scale::Bipolar},    {"Generator - Slope", Scale::Bipolar},
            {"Generator - Fullness", Scale::Fraction},      {"Generator - Fundamental minimum", Scale::Fraction},
            {"Generator - Sample ratio", Scale::Fraction},  {"Post-processor - Sharpen", Scale::Bipolar},
            {"Post-processor - Noise", Scale::Fraction},    {"Post-processor - Clean", Scale::Fraction},
            {"Post-processor - Compress", Scale::Fraction}, {"Post-processor - Harmonize", Scale::Fraction},
        };
        for (int i = 0; i < Access::SettingCount; ++i)
            Add(settings[i].name, settings[i].scale, generator_.settings[i]);
        for (int i = 0; i < Access::HarmonicCount; ++i) {
            Add(Numbered("Harmonics - Level ", i), Scale::Fraction, generator_.harmonicLevels + i);
            Add(Numbered("Harmonics - Phase ", i), Scale::Fraction, generator_.harmonicPhases + i);
        }
    }

    // The generator draws its own values here; the set only supplies the lock and marks the
    // harmonics and the waveform as out of date.
    void Randomize(double amount) override
    {
        const YLockGuard guard(module_.lock);
        generator_.randomize(amount);
        Invalidate(true);
    }

private:
    // Index 9 is still a setting and makes the harmonics out of date; index 10 is the first level
    // and only affects the waveform. For a harmonic, keepHarmonics comes before the invalidation,
    // so that the settings no longer replace what was just written.
    void OnWritten(int index) override
    {
        const bool isSetting = index < Access::SettingCount;
        if (!isSetting)
            generator_.keepHarmonics();
        Invalidate(isSetting);
    }
    void Connect(Controls& controls) override
    {
        Reconnect(controls.harmonicSettingsChanged, &ParameterSignalGeneratorHarmonics::OnSettings);
        Reconnect(controls.harmonicLevelChanged, &ParameterSignalGeneratorHarmonics::OnLevel);
        Reconnect(controls.harmonicPhaseChanged, &ParameterSignalGeneratorHarmonics::OnPhase);
    }
    // The settings were added first, so their count alone is enough to leave out the harmonics.
    void OnSettings(const YOnNotifyParams&) { SendEditedAutomation(Access::SettingCount); }
    void OnLevel(const YOnItemParams<int>& params) { SendAutomation(Access::SettingCount + 2 * params.item); }
    void OnPhase(const YOnItemParams<int>& params) { SendAutomation(Access::SettingCount + 2 * params.item + 1); }
};

} // namespace

void AddSignalGeneratorParameters(const YSignalGeneratorAccess& generator, YSignalGeneratorControls* const* slot,
                                  bool withHarmonics, const YString& name, YParameterModule& module,
                                  YArray<YAutomationAdapterPtr>& adapters)
{
    // The type_identity argument only carries the class, so that the lambda can deduce which set
    // to create.
    const auto add = [&]<class Set>(std::type_identity<Set>, const YString& part, int order) {
        auto* const set = new Set({generator, slot, module, JoinWithDash(name, part)});
        set->order = order;
        adapters.Add(YAutomationAdapterPtr(set));
    };
    add(std::type_identity<ParameterSignalGenerator>(), {}, FirstParameters);
    add(std::type_identity<ParameterSignalGeneratorStepSequencer>(), "Step sequencer", GeneratorParameters);
    add(std::type_identity<ParameterSignalGeneratorStepSequencerTypes>(), "Step sequencer", GeneratorParameters);
    add(std::type_identity<ParameterSignalGeneratorTransformations>(), "Transformations", GeneratorParameters);
    add(std::type_identity<ParameterSignalGeneratorShapeHarmonics>(), "Shape harmonics", GeneratorParameters);
    // Added last, so the places of the other five sets in the list don't depend on whether there
    // are harmonics.
    if (withHarmonics)
        add(std::type_identity<ParameterSignalGeneratorHarmonics>(), {}, GeneratorParameters);
}
