/*
 * Splits the sound into up to five bands, runs a dynamics module on each, adds them up and sends
 * the sum through a master module. Settings and parameters are written under locks: OnGlobalChange
 * copies the bands' own values to processing_, while the limits reach it through GetCrossover.
 * InitEffect must have sized the buffers before Process runs. The thresholds of the bands in use
 * also feed one shared factor, which UpdateGainCompensation works out and which acts either on the
 * output or on the thresholds.
 */
#include "plugin/multiband_adapter.h"

#include "core/random.h"
#include "dsp/decibels.h"
#include "dsp/vector_ops.h"
#include "dsp/xml_storer.h"
#include "values/audio_names.h"
#include "values/parameters/parameter_texts.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int MaximumBands = YBandProcessing::MaximumBands;
// Projects don't hold the limits. Those with fewer bands go by the first ones, so these stay.
constexpr double InitialLimits[] = {1.9010299956639813, 2.5010299956639814, 3.1010299956639815, 3.7010299956639816};
// Five bands have four borders. The limits are decimal logarithms of frequencies: these stand for
// about 80, 317, 1262 and 5024 Hz.
static_assert(std::size(InitialLimits) == MaximumBands - 1);
// A band that is new goes to the end of the hosts' list, with all its parameters.
constexpr YParameterOrder BandOrders[] = {FirstParameters, FirstParameters, FirstParameters, FirstParameters,
                                          FirstParameters};
// Initialize reads an entry for each band, so raising the maximum without adding one here has to
// fail at compile time.
static_assert(std::size(BandOrders) == MaximumBands);

// Counts from 0, unlike the parameters, whose names begin with "Band 1".
YString GetBandItemName(int band)
{
    return "band" + YString::FromInteger(band);
}

// The number behind "Band " at the start of an identifier; 0 when it has none.
int GetBandNumber(const YString& identifier)
{
    // An identifier without the prefix gives 0, which IsParameterActive takes for active and
    // FindLinkedParameters for having no partners.
    return identifier.FindNoCase("Band ") == 0 ? static_cast<int>(identifier.Mid(5).ToInteger()) : 0;
}

void DescribeGain(YPluginParameterInfo& info, const YString& name)
{
    info.SetFloat(name, {}, {}, -24, 24, 0, "{+0.2} dB");
}

} // namespace

YAudioEffectPluginToAudioPluginMultiBandAdapter::YAudioEffectPluginToAudioPluginMultiBandAdapter()
{
    DescribeGain(inputGain_, "Input gain");
    DescribeGain(outputGain_, "Output gain");
    DescribeGain(temporaryGain_, "Temporary gain");
    for (int i = 0; i < MaximumBands; ++i) {
        const YString number = YString::FromInteger(i + 1);
        DescribeGain(bandValues[i].gain, "Band gain " + number);
        bandValues[i].panorama.SetFloat("Band panorama " + number, {}, {}, -1, 1, 0, {}, FormatPanoramaCallback);
    }
    for (int i = 0; i < MaximumBands - 1; ++i) {
        bandLimits[i].SetFloat("Band limit " + YString::FromInteger(i + 1), {}, {}, LowestBandLimit, HighestBandLimit,
                               LowestBandLimit, {}, FormatLogFrequencyCallback);
        // The description gives all limits the same default, the lowest, so the spread positions
        // are set as values afterwards.
        bandLimits[i].SetValue(InitialLimits[i]);
    }
}

void YAudioEffectPluginToAudioPluginMultiBandAdapter::Initialize(const YString& name, YPlugin::Interface* bandFunction,
                                                                 const YString& masterName,
                                                                 YPlugin::Interface* masterFunction)
{
    for (YPluginParameterInfo* info : {&inputGain_, &outputGain_, &temporaryGain_})
        CreateCustomFloatParameter(*info);
    LoadModule(masterName, masterFunction);
    // All five bands are loaded and get their parameters, however many are in use, so the hosts'
    // list stays the same when the number of bands changes.
    for (int i = 0; i < MaximumBands; ++i) {
        bandHosts_[i] = YPluginSystem::LoadPlugin(bandFunction, name);
        // The cast isn't checked: bandFunction has to make a YDynamicsAudioEffectPlugin.
        auto& band = static_cast<YDynamicsAudioEffectPlugin&>(bandHosts_[i]->GetEffect());
        // All bands point to the one factor here, so UpdateGainCompensation reaches them by
        // writing it once.
        band.thresholdFactor = &thresholdCompensation_;
        processing_.bands[i].module = &band;
        CreateModuleParameters(*bandHosts_[i], "Band " + YString::FromInteger(i + 1), BandOrders[i]);
    }
    // The bands come from the same function, so the first one's settings serve as the defaults for
    // all.
    GetBand(0).SaveToXML(defaultBandSettings_);
    GetModule().SaveToXML(defaultMasterSettings_);
    Complete(name, GetBand(0).GetInputGroupCount());
}

// --- Parameters

void YAudioEffectPluginToAudioPluginMultiBandAdapter::SetParameter(int index, double value, bool silent)
{
    YAudioPlugin::SetParameter(index, value, silent);
    OnBandParametersChanged();
}

// Partners are set here and then sent by the base class's method. Calling this override for them
// would find their partners in turn, and so on without end.
void YAudioEffectPluginToAudioPluginMultiBandAdapter::SendAutomation(int index, double value)
{
    YAudioPlugin::SendAutomation(index, value);
    for (const int linked : FindLinkedParameters(index)) {
        SetParameter(linked, value);
        YAudioPlugin::SendAutomation(linked, value);
    }
}

void YAudioEffectPluginToAudioPluginMultiBandAdapter::BeginGesture(int index)
{
    // Notes which touched parameter opened a gesture. One that is already held isn't begun again,
    // so each begin that goes to the base class gets one end.
    const auto hold = [&](int held) {
        for (const HeldParameter& other : heldParameters_) {
            if (other.index == held)
                return;
        }
        heldParameters_.Add({held, index});
        YAudioPlugin::BeginGesture(held);
    };
    hold(index);
    for (const int linked : FindLinkedParameters(index))
        hold(linked);
}

void YAudioEffectPluginToAudioPluginMultiBandAdapter::EndGesture(int index)
{
    // Goes by the list instead of asking FindLinkedParameters again: Alt may have been let go
    // since, and the partners' gestures would stay open. Touching a parameter of band 1 with three
    // bands in use holds three entries, and this ends all three. It runs backwards because
    // RemoveAt moves the later entries down.
    for (int i = heldParameters_.Count() - 1; i >= 0; --i) {
        const HeldParameter held = heldParameters_[i];
        if (held.touched != index)
            continue;
        heldParameters_.RemoveAt(i);
        YAudioPlugin::EndGesture(held.index);
    }
}

YArray<int> YAudioEffectPluginToAudioPluginMultiBandAdapter::FindLinkedParameters(int index) const
{
    YArray<int> found;
    if (index < 0 || index >= GetParameterCount())
        return found;
    YPluginEditor* const editor = GetEditor();
    // Bands are linked by the setting, or for as long as Alt is down in an open editor.
    if (!linksBands && !(editor && (editor->GetModifierKeys() & YPluginEditor::Alt) != 0))
        return found;
    const YString identifier = GetParameterID(index);
    const int changed = GetBandNumber(identifier);
    // Parameters outside the bands, and those of bands not in use, move alone.
    if (changed < 1 || changed > bandCount_)
        return found;
    for (int band = 1; band <= bandCount_; ++band) {
        YString name = identifier;
        // Replaces the one digit behind "Band ", which is enough while there are fewer than ten
        // bands. From "Band 2 X" with three bands come "Band 1 X" and "Band 3 X".
        name.Set(5, static_cast<char16_t>(u'0' + band));
        const int linked = band == changed ? -1 : FindParameter(name);
        if (linked >= 0)
            found.Add(linked);
    }
    return found;
}

bool YAudioEffectPluginToAudioPluginMultiBandAdapter::IsParameterActive(int index) const
{
    return GetBandNumber(GetParameterID(index)) <= bandCount_;
}

// --- The bands' own values

void YAudioEffectPluginToAudioPluginMultiBandAdapter::OnGlobalChange()
{
    const YLockGuard guard(editorLock);
    YLockGuard soundGuard(parameterLock); // the next block has all of them
    // Only bands in use count: a solo left on band 5 must not silence the first three.
    const bool hasSolo = std::any_of(bandValues, bandValues + bandCount_,
                                     [](const BandValues& values) { return static_cast<bool>(values.isSolo); });
    for (int i = 0; i < bandCount_; ++i) {
        const BandValues& values = bandValues[i];
        YBandProcessing::Band& band = processing_.bands[i];
        band.gain = DecibelsToGain(values.gain.GetValue());
        band.panorama = values.panorama.GetValue();
        // Mute wins over solo. With band 2 on solo, bands 1 and 3 fall silent, and so does band 2
        // if it is muted itself.
        band.isMuted = values.isMuted || (hasSolo && !values.isSolo);
        band.isBypassed = values.isBypassed;
    }
    processing_.MoveBorders(GetCrossover());
    OnBandParametersChanged();
    // The sound has all it needs by now, so its lock isn't kept while the event is queued.
    soundGuard.Release();
    OnBandsChanged.CancelQueued(); // one is enough
    OnBandsChanged.Post(YEventProcessor::Global(), {this});
}

void YAudioEffectPluginToAudioPluginMultiBandAdapter::FinishBandLimits()
{
    {
        // The lock covers the question only and is free again before InitProcessing.
        const YLockGuard guard(editorLock);
        if (!NeedsRebuild())
            return;
    }
    InitProcessing();
}

YBandLimits YAudioEffectPluginToAudioPluginMultiBandAdapter::GetOrderedLimits() const
{
    YBandLimits limits;
    std::transform(std::begin(bandLimits), std::end(bandLimits), limits.begin(),
                   [](const YPluginParameterInfo& limit) { return limit.GetValue(); });
    // Sorts the borders in use and leaves the rest in place, so that an unused limit can't slip in
    // among them. With three bands, 3.1, 2.5, 1.9, 3.7 becomes 2.5, 3.1, 1.9, 3.7. With one band
    // the range is empty.
    const auto end = limits.begin() + (bandCount_ - 1);
    std::partial_sort(limits.begin(), end, end);
    return limits;
}

// --- Settings

void YAudioEffectPluginToAudioPluginMultiBandAdapter::SetCrossoverKind(CrossoverKind kind)
{
    {
        // Asked before the StateChange is made, so choosing the present kind changes nothing.
        const YLockGuard guard(editorLock);
        if (kind == GetCrossoverKind())
            return;
    }
    const StateChange change(*this);
    // Two flags hold the three kinds: Analog clears both, LinearPhase sets the first, Hybrid sets
    // both.
    linearPhase_ = kind != CrossoverKind::Analog;
    fixedQ_ = kind == CrossoverKind::Hybrid;
}

YAudioEffectPluginToAudioPluginMultiBandAdapter::CrossoverKind
YAudioEffectPluginToAudioPluginMultiBandAdapter::GetCrossoverKind() const
{
    if (!linearPhase_)
        return CrossoverKind::Analog;
    return fixedQ_ ? CrossoverKind::Hybrid : CrossoverKind::LinearPhase;
}

void YAudioEffectPluginToAudioPluginMultiBandAdapter::SetCrossoverSlope(int slope)
{
    ChangeFormat(crossoverSlope_, std::clamp(slope, 0, CrossoverSlopeNames.Count() - 1));
}

bool YAudioEffectPluginToAudioPluginMultiBandAdapter::LoadModuleSettings(YPlugin& module, YSettingsKind kind,
                                                                         const YXMLItem& item)
{
    // Settings of another kind are refused before anything is touched.
    if (GetSettingsKind(item) != kind)
        return false;
    ChangeParameters([&] {
        module.LoadFromXML(item);
        OnBandParametersChanged();
    });
    return true;
}

bool YAudioEffectPluginToAudioPluginMultiBandAdapter::CanLoad(const YXMLItem& item) const
{
    // A single band is what the whole state once was.
    const YSettingsKind kind = GetSettingsKind(item);
    return kind == YSettingsKind::Plugin || kind == YSettingsKind::Part || kind == YSettingsKind::Band;
}

void YAudioEffectPluginToAudioPluginMultiBandAdapter::StoreSettings(bool saving, YXMLItem& item)
{
    StoreLayer("YAudioEffectPluginToAudioPluginMultiBandAdapter::StoreSettings", saving, [&] {
        const YXMLStorer storer{saving, item};
        // The last argument is what a missing attribute means. The two crossover flags pass their
        // own value and so stay as they are, while dryWetAffectsInputGain goes back to false.
        const auto storeAlways = [&](const char* name, YShared<bool>& flag, bool missing) {
            if (saving)
                item.SetAttributeInt(name, flag);
            else
                flag = item.HasAttribute(name) ? item.GetCachedAttribute().ToInteger() != 0 : missing;
        };
        // The slope is stored by name instead of by index; without the attribute it becomes 1.
        if (saving)
            item.SetAttribute("CrossoverMode", GetCrossoverSlopeName(crossoverSlope_));
        else
            crossoverSlope_ =
                item.HasAttribute("CrossoverMode") ? ParseCrossoverSlopeName(item.GetCachedAttribute()) : 1;
        storeAlways("LinearPhaseCrossover", linearPhase_, linearPhase_);
        storeAlways("LinearPhaseCrossoverFixedQ", fixedQ_, fixedQ_);
        storeAlways("DryWetAffectsInputGain", dryWetAffectsInputGain, false);
        storer.Store("DryWetAffectsInputPan", dryWetAffectsInputPanorama, true);
        storer.Store("InputGain", inputGain_, 0);
        storer.Store("OutputGain", outputGain_, 0);
        storer.Store("TempGain", temporaryGain_, 0);
        storer.Store("MasterEnabled", masterEnabled, true);
    });
    if (saving)
        SaveModules(item);
    else
        LoadModules(item);
    StoreStandardSettings(saving, item);
    // Has to come last: it works with the number of bands that LoadModules finds and with the
    // values loaded above.
    if (!saving)
        OnGlobalChange();
}

void YAudioEffectPluginToAudioPluginMultiBandAdapter::SaveModules(YXMLItem& item)
{
    const auto save = [&](const YString& name, YPlugin& module) {
        YXMLItem& child = item.GetOrCreateSubItem(name);
        // The item may exist from an earlier save, and its old content must not mix with the new.
        child.Clear();
        module.SaveToXML(child);
    };
    save("master", GetModule());
    // Bands not in use are left out, because loading takes the number of items for the number of
    // bands.
    for (int i = 0; i < bandCount_; ++i)
        save(GetBandItemName(i), GetBand(i));
}

void YAudioEffectPluginToAudioPluginMultiBandAdapter::LoadModules(const YXMLItem& item)
{
    // A module whose settings are damaged leaves the others alone.
    const auto load = [](YPlugin& module, const YXMLItem& settings) {
        Guarded("YAudioEffectPluginToAudioPluginMultiBandAdapter::StoreSettings plugins",
                [&] { module.LoadFromXML(settings); });
    };
    if (const YXMLItem* master = item.FindSubItem("master"))
        load(GetModule(), *master);
    int bands = 0;
    // Stops at the first gap: with band0, band1 and band3 there are two bands.
    while (bands < MaximumBands && item.FindSubItem(GetBandItemName(bands)))
        ++bands;
    for (int i = 0; i < bands; ++i)
        load(GetBand(i), *item.FindSubItem(GetBandItemName(i)));
    // A state from a single band keeps its attributes in the item itself, without sub-items. This
    // attribute tells it apart, and it becomes the first band.
    if (bands == 0 && item.HasAttribute("parameterkneesize1")) {
        load(GetBand(0), item);
        bands = 1;
    }
    // Settings without any band leave the number as it was.
    if (bands > 0)
        bandCount_ = bands;
}

void YAudioEffectPluginToAudioPluginMultiBandAdapter::GenerateRandomSettings(double amount)
{
    YAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettings(amount);
    // The order is taken as a copy before anything is written back, so the loop can't overwrite a
    // limit that it still needs.
    const auto limits = GetOrderedLimits();
    for (int i = 0; i < MaximumBands - 1; ++i)
        bandLimits[i].SetValue(limits[i]);
    // All five bands become neutral, also those not in use, which may be switched on later.
    for (BandValues& values : bandValues) {
        values.gain.SetValue(0);
        values.panorama.SetValue(0);
    }
    OnGlobalChange();
}

int YAudioEffectPluginToAudioPluginMultiBandAdapter::GenerateRandomSettingsSmart()
{
    return Guarded("YAudioEffectPluginToAudioPluginMultiBandAdapter::GenerateRandomSettingsSmart", 0, [&] {
        // Presets come from files: they are read before anything is locked.
        YXMLItem mixed[MaximumBands];
        int choices[MaximumBands] = {};
        for (int i = 0; i < bandCount_ && GetPresets(); ++i)
            choices[i] = GetPresets()->MixRandom(YSettingsKind::Band, mixed[i]);
        ChangeParameters([&] {
            for (int i = 0; i < bandCount_; ++i) {
                if (choices[i] > 0)
                    GetBand(i).LoadFromXML(mixed[i]);
                // Without a choice of at least two, the band is always randomized. Otherwise this
                // happens once in as many times as there are choices: with 4, in a quarter of the
                // cases, and in the rest the mixed preset stays as loaded.
                if (choices[i] < 2 || DrawRandomIndex(choices[i]) == 0)
                    GetBand(i).Randomize(1);
            }
        });
        OnGlobalChange();
        return 65536;
    });
}

// --- Sound

void YAudioEffectPluginToAudioPluginMultiBandAdapter::InitEffect(int longestBlock)
{
    YAudioEffectPluginToAudioPluginAdapter::InitEffect(longestBlock);
    // Prepares the unused bands too, as ResetEffect goes through all five.
    for (int i = 0; i < MaximumBands; ++i)
        PrepareModule(GetBand(i), longestBlock);
    // Cleared before the update, not after it: a change that arrives meanwhile raises the flag
    // again and is picked up by DoMarkedWork.
    compensationChanged_ = false;
    UpdateGainCompensation();

    processing_.Prepare(GetCrossover(), processedChannels_, longestBlock);
    // Process writes up to this many samples into the sums and never resizes them.
    for (int i = 0; i < processedChannels_; ++i)
        sum_[i].resize(static_cast<size_t>(longestBlock));
    temporary_.Prepare(longestBlock, GetLongestLatency());
    ResetEffect();
}

YBandProcessing::Crossover YAudioEffectPluginToAudioPluginMultiBandAdapter::GetCrossover() const
{
    YBandProcessing::Crossover crossover = {.bands = bandCount_,
                                            .sampleRate = sampleRate,
                                            .slope = crossoverSlope_,
                                            .isLinearPhase = linearPhase_,
                                            .hasFixedQ = fixedQ_};
    const YBandLimits limits = GetOrderedLimits();
    // Only the borders in use are filled in, turned from logarithms into frequencies: a limit of 3
    // gives 1000 Hz.
    for (int i = 0; i + 1 < crossover.bands; ++i)
        crossover.frequencies[i] = std::pow(10, limits[i]);
    return crossover;
}

void YAudioEffectPluginToAudioPluginMultiBandAdapter::ResetEffect()
{
    YAudioEffectPluginToAudioPluginAdapter::ResetEffect();
    for (int i = 0; i < MaximumBands; ++i)
        GetBand(i).Reset();
    processing_.Reset();
    for (YGlide* glide : {&inputGlide_, &outputGlide_, &temporaryGlide_, &masterWeight_})
        glide->Reset();
}

void YAudioEffectPluginToAudioPluginMultiBandAdapter::DoMarkedWork()
{
    processing_.BeginBlock();
    // Reads and clears the flag in one step, so no change gets lost between the two.
    if (compensationChanged_.exchange(false))
        UpdateGainCompensation();
    YAudioEffectPluginToAudioPluginAdapter::DoMarkedWork();
    for (int i = 0; i < bandCount_; ++i)
        GetBand(i).UpdateIfChanged();
}

void YAudioEffectPluginToAudioPluginMultiBandAdapter::ActualiseParameters()
{
    YAudioEffectPluginToAudioPluginAdapter::ActualiseParameters();
    for (int i = 0; i < bandCount_; ++i)
        GetBand(i).UpdateParameters();
}

void YAudioEffectPluginToAudioPluginMultiBandAdapter::UpdateGainCompensation()
{
    const int bands = bandCount_;
    const auto offsets = GetThresholdOffsets(bands, GetOrderedLimits(), GetThresholdTilt());
    double sum = 0;
    for (int i = 0; i < bands; ++i) {
        const auto& threshold = *GetBand(i).parameters[YDynamicsAudioEffectPlugin::Threshold];
        GetBand(i).thresholdBase = offsets[i];
        // Adds the thresholds as linear gains, each with its band's offset. Five bands at -20 dB
        // without offsets give 5 * 0.1 = 0.5, and the factor becomes 2, about 6 dB.
        sum += DecibelsToGain(offsets[i] + threshold.GetEffectiveValue());
    }
    const int mode = GetGainCompensation();
    // At most one of the two factors differs from 1, so the compensation is never applied twice.
    // Process multiplies the first into the output gain; the bands read the second through
    // thresholdFactor.
    outputCompensation_ = mode == AutomaticOutputGain ? 1 / sum : 1;
    thresholdCompensation_ = mode == AutomaticThreshold ? 1 / sum : 1;
    // Lets the bands work out their values again from the new base and factor.
    ActualiseParameters();
}

void YAudioEffectPluginToAudioPluginMultiBandAdapter::Process(float* const* inputs, float* const* outputs, int count)
{
    // Channels that aren't processed keep null pointers. The bands write to these buffers, and the
    // outputs are first written in ProcessMaster.
    float* sum[GroupStride] = {};
    for (int i = 0; i < processedChannels_; ++i)
        sum[i] = sum_[i].data();
    if (meters_)
        meters_->MeasureInput(inputs, processedChannels_, count);
    const YLine inputGain = inputGlide_.MoveTo(DecibelsToGain(inputGain_.GetEffectiveValue()), count, sampleRate);
    const YLine temporaryGain = temporaryGlide_.MoveTo(temporaryGain_.GetEffectiveValue(), count, sampleRate);
    processing_.Process(inputs, sum, count, inputGain, temporary_.Move(count, temporaryGain));
    // The sum lags behind the input by the modules' latency, so the temporary gain has to be taken
    // back with the same delay.
    temporary_.TakeBack(sum, processedChannels_, count, processing_.GetModuleLatency());
    // The compensation shares the output gain's glide, so that a jump in it is spread over samples
    // too.
    const double newGain = DecibelsToGain(outputGain_.GetEffectiveValue()) * outputCompensation_;
    const YLine outputGain = outputGlide_.MoveTo(newGain, count, sampleRate);
    for (int i = 0; i < processedChannels_; ++i)
        ApplyGainRamp(sum[i], sum[i], count, static_cast<float>(outputGain.start), static_cast<float>(outputGain.step));
    ProcessMaster(sum, outputs, count);
    if (meters_)
        meters_->MeasureOutput(outputs, processedChannels_, count);
}

void YAudioEffectPluginToAudioPluginMultiBandAdapter::ProcessMaster(const float* const* sum, float* const* outputs,
                                                                    int count)
{
    const YLine weight = masterWeight_.MoveTo(masterEnabled, count, sampleRate);
    // While the master is off it isn't run at all, and the sum goes out as it is.
    if (weight.IsOff()) {
        for (int i = 0; i < processedChannels_; ++i)
            CopyVector(outputs[i], sum[i], count);
        return;
    }
    GetModule().Process(sum, outputs, count);
    // In between, the master's result is faded against the sum, whose weight runs the other way:
    // if the master starts at 0.25 and gains 0.001 a sample, the sum starts at 0.75 and loses as
    // much.
    if (weight.IsFull())
        return;
    // The sum may be far louder than what the master makes of it, so one fades to the other.
    for (int i = 0; i < processedChannels_; ++i)
        Fade(outputs[i], sum[i], count, {1 - weight.start, -weight.step});
}

int YAudioEffectPluginToAudioPluginMultiBandAdapter::GetTailSize() const
{
    // The bands run side by side, so one stands for all, and the master follows them, so its tail
    // is added.
    const int band = GetBand(0).GetTailSize();
    const int master = GetModule().GetTailSize();
    // A negative tail is no length and must not enter the sum; it is passed on as -1.
    if (band < 0 || master < 0)
        return -1;
    // A single band needs no crossover and adds nothing. With three analog bands, tails of 100 and
    // 50 give 4246.
    return band + master + (bandCount_ < 2 ? 0 : linearPhase_ ? 4098 : 4096);
}
