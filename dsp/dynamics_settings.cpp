// The parameters of the band module and how its settings are stored.

#include "dsp/dynamics_plugin.h"
#include "dsp/xml_storer.h"
#include "values/audio_names.h"
#include "values/parameters/parameter_texts.h"

#include <cmath>

namespace {

// MakeCurve hands the index to YGainCurve::Setup as it is, so the order has to match what Setup
// expects.
constexpr const char* ModeNames[] = {"Linear", "Squared", "Logarithmic"};
// Index 0 makes the curve symmetric in MakeCurve.
constexpr const char* CharacterNames[] = {"Crisp", "Clean"};

// In the order of the parameters.
constexpr const char* HelpTexts[] = {
    "<name>Threshold</name> determines relative threshold of the band. Increase the value to limit the band "
    "less and vice versa. Note that the processor performs additional processing and the real threshold value "
    "may be different.",
    "<name>Output gain</name> defines gain applied on the output signal. If you set ratio to 1:1 and custom "
    "shape is disabled, then the plug-in works simply as a fast gain processor.",
    "<name>Knee size</name> defines size of the knee. At 100% the band gives way softly, from far below the threshold "
    "on; "
    "at 0% only above it, and at once.",
    "<name>Advanced panel</name> contains more advanced parameters defining how the plug-in determines level "
    "of the source signal, dynamic shape transformation etc.",
    "<name>Attack</name> defines how quickly can the processor increase the measured input level. <p>When "
    "using as a compressor, attack controls how quickly can the plugin start compressing. As a result, too "
    "small attack time will compress even beginning transient thus removing punch from a snare drum for "
    "example. Too high attack on the other hand will avoid even reaching the threshold, so the compressor may "
    "not do anything.<p>When used as a limiter, attack becomes a very sensitive control defining how much is "
    "the signal limited and how much saturated/clipped. If the attack is very low, the limiter catches most "
    "peaks itself and reduces them. That provides lower distortion, but can cause pumping. On the other hand "
    "higher attack (even above 1ms) may let most peaks through the limiter to the clipper or saturator, which "
    "causes more distortion but less pumping.",
    "<name>Release</name> defines how quickly can the processor decrease the measured input level. <p>When "
    "used as compressor, release time defines how quickly can the compressor stop working. If the release is "
    "high, then after every peak, which drives the compressor above the threshold, it stays above it and "
    "compresses the audio a lot. As a result this attenuates sustain. Very low values usually cause "
    "distortions as the measured level is jumping quickly giving very nonuniform changes in level.<p>When used "
    "as limiter, the release time should be low enough, say about 10ms. With higher values the limiter may "
    "start pumping, because every peak makes it start compressing the audio, but the release time leaves the "
    "measured level above the threshold for too long. In an extreme case with very low attack and very high "
    "threshold the measured level may stay virtually constant causing the limiter to perform just a simple "
    "gain.",
    "<name>Look-ahead</name> defines how far the limiter looks ahead of the incoming signal. In practice this "
    "means delaying the actual signal. In compressors this parameter is usually defined in milliseconds, here "
    "however we specify it as a multiply of attack time, hence 100% means the same value as attack time.",
    "<name>Mode</name> affects the processing shape. The plug-in features special non-linear transfer shapes "
    "which affect the way the signal is processed. <value>Logarithmic</value> produces classic dynamic "
    "processing where a signal exceeding the threshold by 10dB at a compression ratio of 2 : 1 produces 5dB "
    "attenuation in output level. In this same scenario, <value>Squared</value> mode produces a slightly "
    "greater output attenuation of 6.4dB and <value>Linear</value> mode produces a still greater value of "
    "7.5dB. Thus, Squared and Linear modes produce progressively more compression / expansion. There is no "
    "compromise in sound quality between the different modes. Comparing the three modes, Linear mode requires "
    "the least amount of CPU power, and Logarithmic the most.",
    "<name>Character</name> defines sound character. <value>Crisp</value> provides more sharp results with "
    "some amount of saturation. <value>Clean</value> usually provides more transparent results.",
    "<name>Saturation</name> defines amount of band saturation. Note that there is still a global saturator "
    "performed on the master channel.",
};
// The constructor finds each text by the parameter's number. This catches a missing text but not
// two in the wrong order, so a new one belongs in the same place as in the enum.
static_assert(std::size(HelpTexts) == YDynamicsAudioEffectPlugin::ParameterCount);

} // namespace

// With these values none of the detector's filters is on, so it hears the band as it is.
YDynamicsAudioEffectPlugin::Settings::Settings()
{
    equalizer.enabled = false;
    // Goes through pointers, because a list of the envelopes themselves would hold constant
    // copies.
    for (YEnvelope* curve : {&attackCurve, &releaseCurve}) {
        curve->maxY = 4;
        curve->AddEndPoints(1, 1);
    }
}

// Fills infos_ by the enum's numbers, adds them to parameters in that order, and then prepares
// what depends on the settings, so that filters and curves are set up even when nothing is loaded.
// Times are given in seconds; ComputeSound turns them into samples once there is a rate.
YDynamicsAudioEffectPlugin::YDynamicsAudioEffectPlugin()
{
    const auto setFloat = [this](Parameter index, const char* name, const char* key, double minimum, double maximum,
                                 double defaultValue, const YString& format, YParameterText text = nullptr) {
        infos_[index].SetFloat(name, key, HelpTexts[index], minimum, maximum, defaultValue, format, text);
    };
    setFloat(Threshold, "Threshold", "threshold", -12, 12, 0, "{+0.2} dB");
    setFloat(OutputGain, "Output gain", "outputgain", -24, 24, 0, "{+0.2} dB");
    setFloat(KneeSize, "Knee size", "kneesize1", 0, 1, 1, {}, FormatPercentCallback);
    // At 48 kHz the longest attack is 4800 samples. The default 0 makes GetCoefficient return 0,
    // and it makes the look-ahead 0 too, whatever its factor.
    setFloat(Attack, "Attack", "attack", 0, 0.1, 0, {}, FormatMillisecondsCallback);
    // The shortest release is 48 samples at 48 kHz, with a coefficient of 0.979; unlike the
    // attack's it doesn't get to 0.
    setFloat(Release, "Release", "release", 0.001, 0.5, 0.001, {}, FormatMillisecondsCallback);
    // A factor of the attack time: 20 ms of attack at 4 look 80 ms ahead, 3840 samples at 48 kHz.
    // GetLongestLatency multiplies the two maxima, so raising either one lengthens the delays that
    // SetFormat reserves.
    setFloat(LookAhead, "Look-ahead", "LookAheadRatio", 0, 4, 1, {}, FormatPercentCallback);
    setFloat(Saturation, "Saturation", "saturation", 0, 1, 0, {}, FormatPercentCallback);
    // ReadValues takes nothing from this one, but it still has its number in the enum and its help
    // text.
    infos_[Advanced].SetGroupHeader("Advanced", HelpTexts[Advanced], false);
    infos_[Mode].SetList("Mode", "shapemode", HelpTexts[Mode], ModeNames, 1);
    infos_[Character].SetList("Character", "character", HelpTexts[Character], CharacterNames, 0);

    infos_[Threshold].boldLabel = true;
    infos_[OutputGain].boldLabel = true;
    infos_[OutputGain].outputGain = true;
    infos_[OutputGain].randomizable = false;
    infos_[Attack].number.curve = YPluginParameterInfo::FourthPower;
    infos_[Release].number.curve = YPluginParameterInfo::FourthPower;

    for (YPluginParameterInfo& info : infos_)
        parameters.Add(&info);

    // The curve itself stays the same; the Saturation parameter sets how much of it Saturate mixes
    // in.
    saturationCurve_.Setup(YSaturationCurve::Soft1, 0);
    ApplySettings();
}

// The keys have to match those in LoadSettings, also where they differ from the names of the
// fields, as they do for hearing and smoothing.
void YDynamicsAudioEffectPlugin::SaveSettings(YXMLItem& item)
{
    // Windows edit these lists while hosts save on threads of their own.
    Settings settings = GetSettings();
    // LoadSettings links the followers when it finds 1, so a document saved here doesn't ask for
    // it.
    item.SetAttributeDouble("LinkChannels", 0);
    item.SetAttributeInt("SideChainPlay", settings.listen);
    item.SetAttributeInt("SideChainSecondaryChannel", settings.secondaryChannel);
    // In samples at the present rate. LoadSettings doesn't read it, as the look-ahead follows from
    // the parameters.
    item.SetAttributeInt("LookAheadDelay", lookAhead_);
    item.SetAttributeInt("TrueRMS", settings.trueRMS);
    item.SetAttributeInt("EnabledSideChain", settings.sideChain);
    item.SetAttributeInt("DynamicsPsychoAcousticPrefiltering", settings.hearing);
    item.SetAttributeInt("ThreePhaseFiltering", settings.smoothing);
    item.SetAttributeInt("SideChainEqEnabled", settings.equalizer.enabled);
    item.SetAttributeInt("EnabledCustomShape", settings.customShape);
    item.SetAttributeInt("Expander1", settings.expander1);
    item.SetAttributeInt("Expander2", settings.expander2);
    // Stored by name, so that documents don't depend on the numbers of the shapes.
    item.SetAttribute("AttackMode", GetAttackReleaseModeName(settings.attackShape));
    item.SetAttribute("ReleaseMode", GetAttackReleaseModeName(settings.releaseShape));
    YXMLItem& equalizerItem = item.GetOrCreateSubItem("SideChainEq");
    // The item may still hold an earlier save, whose contents would mix with the new ones.
    equalizerItem.Clear();
    settings.equalizer.Store({true, equalizerItem});
    YXMLItem& shapes = item.GetOrCreateSubItem("CustomShapes");
    // AddSubItem adds one each time; without this a second save into the same item would pile up
    // shapes.
    shapes.Clear();
    settings.attackCurve.Store({true, shapes.AddSubItem("CustomAttackShape")});
    settings.releaseCurve.Store({true, shapes.AddSubItem("CustomReleaseShape")});
}

// Where attributes are missing, flags keep their values, but the numbers become 0 and the release
// shape Slow. Missing sub items leave the equalizer and the curves alone. Filters and curves are
// brought up to date at the end, while the numbers of the shapes and the linking wait for the next
// UpdateParameters.
void YDynamicsAudioEffectPlugin::LoadSettings(const YXMLItem& item)
{
    const auto load = [&](const YString& key, auto& value) {
        // GetCachedAttribute returns what HasAttribute has just found, so no other look-up may
        // come between them. Any number but 0 counts as true.
        if (item.HasAttribute(key))
            value = static_cast<int>(item.GetCachedAttribute().ToInteger()) != 0;
    };
    const auto loadNumber = [&](const YString& key) {
        return static_cast<int>(item.GetAttribute(key, "0").ToInteger());
    };
    // The tolerance is far below the distance between neighbouring doubles near 1, so just 1
    // itself matches, also when written as 1.0. UpdateParameters copies the followers and clears
    // the flag.
    linksChannels_ = std::abs(item.GetAttribute("LinkChannels", "0").ToDouble() - 1) < 1e-50;
    load("SideChainPlay", settings_.listen);
    load("SideChainSecondaryChannel", settings_.secondaryChannel);
    load("TrueRMS", settings_.trueRMS);
    load("EnabledSideChain", settings_.sideChain);
    load("DynamicsPsychoAcousticPrefiltering", settings_.hearing);
    load("ThreePhaseFiltering", settings_.smoothing);
    load("SideChainEqEnabled", settings_.equalizer.enabled);
    settings_.customShape = loadNumber("EnabledCustomShape");
    settings_.expander1 = loadNumber("Expander1");
    settings_.expander2 = loadNumber("Expander2");
    settings_.attackShape = ParseAttackReleaseModeName(item.GetAttribute("AttackMode"));
    settings_.releaseShape = ParseAttackReleaseModeName(item.GetAttribute("ReleaseMode", "Slow"));
    if (YXMLItem* equalizer = item.FindSubItem("SideChainEq"))
        settings_.equalizer.Store({false, *equalizer});
    // The cached item is again the one just found, so it has to be fetched before the next
    // look-up.
    if (item.HasSubItem("CustomShapes")) {
        const YXMLItem& shapes = item.GetCachedSubitem();
        if (YXMLItem* shape = shapes.FindSubItem("CustomAttackShape"))
            settings_.attackCurve.Store({false, *shape});
        if (YXMLItem* shape = shapes.FindSubItem("CustomReleaseShape"))
            settings_.releaseCurve.Store({false, *shape});
    }
    // Has to come last, as it builds from what was loaded. If the equalizer sounds as before,
    // Switch starts no fade for it.
    ApplySettings();
}
