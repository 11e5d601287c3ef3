/*
 * Writes a signal generator's settings into an XML item and reads them back. Store puts down the
 * mode and the settings of that mode alone. Load works on a copy of the settings, replaces the
 * generator's own in one step and then computes the cycle anew, since the cycle itself is not
 * stored. Several helpers run both ways, by the flag that their storer starts with: true writes,
 * false reads. Store and Load hold the generator's lock throughout.
 */
#include "dsp/signal_generator.h"
#include "dsp/xml_storer.h"
#include "streams/hex_stream.h"
#include "streams/memory_stream.h"
#include "streams/zlib_stream.h"
#include "values/audio_names.h"

#include <algorithm>

namespace {

using Settings = YSignalGeneratorSettings;

YString Numbered(const char* name, int index)
{
    return name + YString::FromInteger(index);
}

// The envelope comes by value, so that a const owner can hand it to a call that also serves for
// loading.
void StoreEnvelope(YXMLItem& item, const YString& name, YEnvelope envelope)
{
    envelope.Store({true, item.AddSubItem(name)});
}

// Without the sub-item the envelope keeps what it had.
void LoadEnvelope(const YXMLItem& item, const YString& name, YEnvelope& envelope)
{
    if (YXMLItem* stored = item.FindSubItem(name))
        envelope.Store({false, *stored});
}

// LoadFloats reads this back as hexadecimal digits around a zlib stream of raw floats, so the two
// have to change together.
void StoreFloats(YXMLItem& item, const float* values, int count)
{
    item.SetHexData(values, count * static_cast<int>(sizeof(float)), true);
}

// As many as the document has, then zeros.
void LoadFloats(const YXMLItem& item, float* values, int count, float lowest)
{
    std::fill_n(values, count, 0.0f);
    YMemoryStream digits(item.GetText().ToUTF8(false));
    YHexaStream bytes(digits);
    YZLibStream inflated(bytes, YZLibStream::Direction::Decompress);
    inflated.Read(values, count * static_cast<int>(sizeof(float)));
    // What is not a number fails both comparisons and becomes 0. With a lowest of -1, 3 becomes 1
    // and -2 becomes -1.
    for (int i = 0; i < count; ++i)
        values[i] = values[i] >= lowest ? std::min(values[i], 1.0f) : values[i] < lowest ? lowest : 0;
}

// A missing attribute leaves the value alone. GetCachedAttribute gives what HasAttribute has just
// found, so no other lookup may come between them.
void LoadNumber(const YXMLItem& item, const YString& name, double& value, double lowest, double highest)
{
    if (item.HasAttribute(name))
        value = std::clamp(item.GetCachedAttribute().ToDouble(), lowest, highest);
}

void LoadNumber(const YXMLItem& item, const YString& name, int& value, int lowest, int highest)
{
    // The limits apply while the number still has 64 bits: 4294967301 would be cut to 5 as an int,
    // but gives 32 where 32 is the highest.
    if (item.HasAttribute(name))
        value = static_cast<int>(std::clamp<int64_t>(item.GetCachedAttribute().ToInteger(), lowest, highest));
}

// What is written only when it isn't off, and read as off when it is missing.
void StoreOperations(const YXMLStorer& storer, Settings::Operations& operations)
{
    // The clamp matters after reading. In writing it comes when the value has already gone out,
    // and changes only the caller's object, which is why StoreNormal passes a copy.
    const auto store = [&](const YString& name, double& value, double lowest) {
        storer.Store(name, value, 0);
        value = std::clamp(value, lowest, 1.0);
    };
    store("Phase", operations.phase, -1);
    store("Skew", operations.skew, -1);
    store("FullSkew", operations.fullSkew, -1);
    store("Halve", operations.halve, -1);
    // Index 0 is Harmonic2 and index 6 is Harmonic8, as the fundamental would be number 1.
    for (int i = 0; i < Settings::ShapeHarmonicCount; ++i) {
        store(Numbered("Harmonic", i + 2), operations.harmonics[i], -1);
        store(Numbered("HarmonicPhase", i + 2), operations.harmonicPhases[i], 0);
    }
    storer.Store("TransformEnable", operations.transforms, false);
    storer.Store("AmplitudeTransformEnable", operations.transformsAmplitude, false);
}

void StorePostProcess(const YXMLStorer& storer, double* postProcess)
{
    // In the order of the PostProcess enumeration, whose values index both arrays.
    constexpr const char* names[] = {"Sharpen", "Noise", "Clean", "Compress", "Harmonize"};
    for (int i = 0; i < Settings::PostProcessCount; ++i) {
        storer.Store(YString("PostProcess.") + names[i], postProcess[i], 0);
        postProcess[i] = std::clamp(postProcess[i], i == Settings::Sharpen ? -1.0 : 0.0, 1.0);
    }
}

void StoreNormal(YXMLItem& item, const Settings& settings)
{
    item.SetAttributeDouble("value", settings.shape);
    item.SetAttributeDouble("Smoothness", settings.smoothness);
    item.SetAttributeDouble("EnvelopeDepth", settings.envelopeDepth);
    StoreEnvelope(item, "Envelope", settings.envelope);

    YXMLItem& step = item.AddSubItem("Step");
    step.SetAttributeInt("StepItemCount", settings.stepCount);
    step.SetAttributeDouble("StepDepth", settings.stepDepth);
    // Written only when it is false, because LoadNormal takes a missing attribute as 1.
    if (!settings.stepBaseLowest)
        step.SetAttributeInt("StepBaseLowest", 0);
    // The indexed helpers also load, and so get arrays that they may write to; the settings stay
    // const.
    float values[Settings::StepCount];
    int8_t types[Settings::StepCount];
    std::copy_n(settings.stepValues, Settings::StepCount, values);
    std::copy_n(settings.stepTypes, Settings::StepCount, types);
    StoreIndexedFloats({true, step}, "Item", values, settings.stepCount, -1, 1);
    StoreIndexedValues({true, step}, "Types", types, settings.stepCount, Waveforms::StepShapeCount - 1);

    // The sub-item is the flag itself: LoadNormal sets hasCustomSample by finding it.
    if (settings.hasCustomSample) {
        YXMLItem& sample = item.AddSubItem("CustomSample");
        sample.SetAttributeDouble("Depth", settings.customSampleDepth);
        StoreFloats(sample, settings.customSample, Settings::CycleLength);
    }

    YXMLItem& operationsItem = item.AddSubItem("Operations");
    Settings::Operations operations = settings.operations;
    StoreOperations({true, operationsItem}, operations);
    StoreEnvelope(operationsItem, "Transform", operations.transform);
    StoreEnvelope(operationsItem, "AmplitudeTransform", operations.amplitudeTransform);
}

// What a missing entry means differs. Shape, smoothness and, without a Step item, all step
// settings stay as they were, while the envelope depth, the custom sample and the numbers of the
// operations go to 0.
void LoadNormal(const YXMLItem& item, Settings& settings)
{
    LoadNumber(item, "value", settings.shape, 0, Waveforms::Count - 1);
    LoadNumber(item, "Smoothness", settings.smoothness, 0, 1);
    settings.envelopeDepth = 0;
    LoadNumber(item, "EnvelopeDepth", settings.envelopeDepth, 0, 1);
    LoadEnvelope(item, "Envelope", settings.envelope);

    if (YXMLItem* step = item.FindSubItem("Step")) {
        // The count has to come first: it says how many entries the two arrays get, and its limit
        // of 32 keeps them inside their bounds.
        LoadNumber(*step, "StepItemCount", settings.stepCount, 1, Settings::StepCount);
        LoadNumber(*step, "StepDepth", settings.stepDepth, 0, 1);
        settings.stepBaseLowest = step->GetAttribute("StepBaseLowest", "1").ToInteger() != 0;
        StoreIndexedFloats({false, *step}, "Item", settings.stepValues, settings.stepCount, -1, 1);
        StoreIndexedValues({false, *step}, "Types", settings.stepTypes, settings.stepCount,
                           Waveforms::StepShapeCount - 1);
    }

    settings.customSampleDepth = 0;
    std::fill_n(settings.customSample, Settings::CycleLength, 0.0f);
    const YXMLItem* sample = item.FindSubItem("CustomSample");
    settings.hasCustomSample = sample != nullptr;
    if (sample) {
        LoadNumber(*sample, "Depth", settings.customSampleDepth, 0, 1);
        LoadFloats(*sample, settings.customSample, Settings::CycleLength, -1);
    }

    // An empty item stands for missing operations, so that StoreOperations finds no attributes and
    // switches everything off. The two envelopes stay, as LoadEnvelope finds nothing either.
    YXMLItem missing;
    YXMLItem* stored = item.FindSubItem("Operations");
    YXMLItem& operations = stored ? *stored : missing;
    StoreOperations({false, operations}, settings.operations);
    LoadEnvelope(operations, "Transform", settings.operations.transform);
    LoadEnvelope(operations, "AmplitudeTransform", settings.operations.amplitudeTransform);
}

void StoreHarmonics(YXMLItem& item, const Settings::Analysis& analysis)
{
    item.SetAttributeInt("Count", analysis.count);
    StoreFloats(item.AddSubItem("Magnitudes"), analysis.magnitudes, analysis.count);
    StoreFloats(item.AddSubItem("Phases"), analysis.phases, analysis.count);
    item.SetAttributeDouble("Harmonicity", analysis.harmonicity);
    item.SetAttributeDouble("Slope", analysis.slope);
    item.SetAttributeDouble("Fullness", analysis.fullness);
    item.SetAttributeDouble("FundamentalMinimum", analysis.fundamentalMinimum);
    item.SetAttributeInt("Seed", analysis.seed);
    item.SetAttributeDouble("SampleRatio", analysis.sampleRatio);
    item.SetAttributeDouble("SamplePosition", analysis.samplePosition);
    item.SetAttribute("SampleFilePath", analysis.sampleFilePath);
    double postProcess[Settings::PostProcessCount];
    std::copy_n(analysis.postProcess, Settings::PostProcessCount, postProcess);
    StorePostProcess({true, item}, postProcess);
}

void LoadHarmonics(YXMLItem& item, Settings::Analysis& analysis)
{
    LoadNumber(item, "Count", analysis.count, 1, Settings::HarmonicCount);
    const YXMLItem* magnitudes = item.FindSubItem("Magnitudes");
    const YXMLItem* phases = item.FindSubItem("Phases");
    // Cleared to the full 256, so that nothing of a former, longer set remains behind the new
    // count.
    std::fill_n(analysis.magnitudes, Settings::HarmonicCount, 0.0f);
    std::fill_n(analysis.phases, Settings::HarmonicCount, 0.0f);
    // Harmonics come in two forms: packed in sub-items, as StoreHarmonics writes them, or as
    // indexed values under X and Y. Packed magnitudes without phases leave the phases at 0.
    if (magnitudes) {
        LoadFloats(*magnitudes, analysis.magnitudes, analysis.count, 0);
        if (phases)
            LoadFloats(*phases, analysis.phases, analysis.count, 0);
    } else {
        StoreIndexedFloats({false, item}, "X", analysis.magnitudes, analysis.count, 0, 1);
        StoreIndexedFloats({false, item}, "Y", analysis.phases, analysis.count, 0, 1);
    }
    LoadNumber(item, "Harmonicity", analysis.harmonicity, -1, 1);
    LoadNumber(item, "Slope", analysis.slope, -1, 1);
    LoadNumber(item, "Fullness", analysis.fullness, 0, 1);
    LoadNumber(item, "FundamentalMinimum", analysis.fundamentalMinimum, 0, 1);
    if (item.HasAttribute("Seed"))
        analysis.seed = item.GetCachedAttribute().ToInteger();
    LoadNumber(item, "SampleRatio", analysis.sampleRatio, 0, 1);
    LoadNumber(item, "SamplePosition", analysis.samplePosition, 0, 1);
    analysis.sampleFilePath = item.GetAttribute("SampleFilePath", analysis.sampleFilePath);
    StorePostProcess({false, item}, analysis.postProcess);
}

} // namespace

void YSignalGenerator::Store(YXMLItem& item) const
{
    const YLockGuard guard(lock);
    item.SetAttribute("Mode", GetSignalGeneratorModeName(mode));
    if (mode == Normal)
        StoreNormal(item, *this);
    else
        StoreHarmonics(item.AddSubItem("Harmonics"), analysis);
    item.SetAttributeInt("CurrentPresetIndex", currentPresetIndex);
}

void YSignalGenerator::Load(const YXMLItem& item)
{
    const YLockGuard guard(lock);
    // A damaged document throws and leaves everything as it was.
    YSignalGeneratorSettings settings = *this;
    settings.mode = ParseSignalGeneratorModeName(item.GetAttribute("Mode", "Normal"));
    // Another mode without a Harmonics item still becomes the mode, with the harmonics that were
    // there before.
    if (settings.mode == Normal)
        LoadNormal(item, settings);
    else if (YXMLItem* harmonics = item.FindSubItem("Harmonics"))
        LoadHarmonics(*harmonics, settings.analysis);
    // Assigns the settings part only: lock, cycle and marks belong to the derived class and stay.
    YSignalGeneratorSettings::operator=(std::move(settings));
    if (item.HasAttribute("CurrentPresetIndex"))
        currentPresetIndex = static_cast<int>(item.GetCachedAttribute().ToInteger());
    if (mode != Normal)
        needsHarmonics_ = false; // it has brought its own
    Compute();
}
