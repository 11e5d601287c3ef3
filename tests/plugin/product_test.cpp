/*
 * Checks what hosts and saved projects rely on: the places, names and defaults of the parameters,
 * and the state that the plug-in writes and reads. States are compared as whole byte strings, so
 * saving the same settings again has to give the same bytes. The last test plays a mix with
 * default settings and checks its loudness and peak.
 */
#include "hosts/player/mix.h"
#include "streams/memory_stream.h"
#include "tests/support/product.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::StartsWith;

TEST_F(Product, ShowsHostsItsParameters)
{
    // Samples from each group, enough to pin down the layout. Bands take 9 places each from 8 on,
    // so band 5 begins at 8 + 4 * 9 = 44. The 32 controllers take 5 each from 54 to 213, the 32
    // note controllers 3 each from 214 to 309. Adding a parameter inside a group moves all that
    // follow.
    const struct {
        int index;
        const char* identifier;
        double defaultPosition;
    } parameters[] = {
        {0, "Input gain", 0.5},
        {1, "Output gain", 0.5},
        {2, "Temporary gain", 0.5},
        {3, "Ceiling", 1},
        {4, "Dry/wet", 0.2},
        {5, "Threshold", 0},
        {6, "Even harmonics", 0.1},
        {7, "Mode", 0},
        {8, "Band 1 - Threshold", 0.5},
        {9, "Band 1 - Output gain", 0.5},
        {10, "Band 1 - Knee size", 1},
        {11, "Band 1 - Advanced - Attack", 0},
        {12, "Band 1 - Advanced - Release", 0},
        {13, "Band 1 - Advanced - Look-ahead", 0.25},
        {14, "Band 1 - Advanced - Mode", 0.5},
        {15, "Band 1 - Advanced - Character", 0},
        {16, "Band 1 - Advanced - Saturation", 0},
        {44, "Band 5 - Threshold", 0.5},
        {53, "Slope", 0.375},
        {54, "MIDI controllers - Controller 1 Enabled", 0},
        {56, "MIDI controllers - Controller 1 MaxValue", 1},
        {213, "MIDI controllers - Controller 32 Invert", 0},
        {214, "MIDI note controllers - Note controller 1 Enabled", 0},
        {309, "MIDI note controllers - Note controller 32 MaxValue", 1},
        {310, "Preset trigger - previous", 0},
        {311, "Preset trigger - next", 0},
    };
    const std::string recorded = ": recorded automation knows its values by this position: see SetList";
    for (const auto& [index, identifier, position] : parameters) {
        EXPECT_EQ(plugin->GetParameterID(index), identifier) << "projects know it by this place: see YParameterOrder";
        EXPECT_NEAR(plugin->GetParameterDefaultValue(index), position, 1e-9) << identifier << recorded;
        // A new plug-in has to stand at its defaults.
        EXPECT_NEAR(plugin->GetParameter(index), position, 1e-9) << identifier;
    }
    // The first name of a list is at 0 whatever is added.
    EXPECT_NEAR(plugin->ParseParameterValueName(7, "Soft 4"), 0.5, 1e-9) << "Mode" << recorded;
    EXPECT_NEAR(plugin->ParseParameterValueName(15, "Clean"), 1, 1e-9) << "Character" << recorded;
    EXPECT_EQ(plugin->GetParameterCount(), 312);
    // Names are found without the dash, too.
    EXPECT_EQ(Get().FindParameter("Band 3 Threshold"), Get().FindParameter("Band 3 - Threshold"));
    // The full name wins, although the bands' names end with the same word.
    EXPECT_EQ(Get().FindParameter("Threshold"), 5);
    EXPECT_EQ(Get().FindParameter("Knee size"), 10) << "a name from the time of the single band";
    EXPECT_EQ(Get().FindParameter("Nothing"), -1);
}

TEST_F(Product, StoresItsState)
{
    YSharedBufferPtr bytes;
    ASSERT_TRUE(plugin->SaveState(bytes));
    // The two bytes that begin a zlib stream of the highest compression level.
    EXPECT_THAT(std::string(bytes.Bytes()), StartsWith("\x78\xDA"));
    YMemoryStream stream(bytes);
    YXMLItem root;
    root.LoadMaybeCompressed(stream);
    EXPECT_EQ(root.GetName(), "settings");

    std::vector<std::string> attributes;
    for (int i = 0; i < root.GetAttributes().Count(); ++i) {
        const YAttribute& attribute = *root.GetAttributes()[i];
        attributes.push_back((attribute.name + "=" + attribute.value).ToStdString());
    }
    // Compares the whole list with its order, so an added, renamed or missing attribute fails, as
    // does another default.
    EXPECT_THAT(attributes,
                ElementsAre("AGC=0", "ChannelMode=Left + Right", "CrossoverMode=24dB/oct", "CurrentPresetIndex=0",
                            "DryWetAffectsInputGain=1", "hqupsampling=1", "LimiterMode=Manual", "LimiterSlope=-3",
                            "LinearPhaseCrossover=0", "LinearPhaseCrossoverFixedQ=0", "MaxLFOBlockSize=32",
                            "PresetIndex=0", "upsampling=1", "Version=461312"));
    std::vector<std::string> children;
    for (int i = 0; i < root.GetSubItemCount(); ++i)
        children.push_back(root.GetSubItem(i).GetName().ToStdString());
    // Here bands are counted from 0, while the parameters' names count them from 1.
    EXPECT_THAT(children, ElementsAre("Preset1", "Preset2", "Preset3", "Preset4", "Preset5", "Preset6", "Preset7",
                                      "PreviousNextPresetController", "master", "band0", "band1", "band2", "band3",
                                      "band4", "Controllers", "NoteControllers"));
}

TEST_F(Product, RestoresItsState)
{
    // Every seventh parameter gets a value of its own, from 0.25 to 0.558. The loop ends before
    // the preset triggers at 310 and 311.
    for (int i = 0; i < 309; i += 7)
        plugin->SetParameter(i, 0.25 + i / 1000.0);
    plugin->SetUpsamplingFactor(2);
    Get().SetCrossoverSlope(3);
    Get().OnChangePreset(2);
    // After the switch to slot 2, so that the value belongs to the slot that is current when
    // saving.
    plugin->SetParameter(0, 0.75);
    Get().SetCrossoverKind(YArbenloAudioEffectPlugin::CrossoverKind::LinearPhase);
    Get().SetGainCompensation(1);
    plugin->SetChannelMode(YAudioPlugin::MidSide);
    plugin->SetHighQualityUpsampling(false);
    plugin->SetAGC(true);
    plugin->bypass = true;
    plugin->rampStep = 64;
    Get().masterEnabled = false;
    Get().dryWetAffectsInputGain = false;
    Get().dryWetAffectsInputPanorama = false;
    YSharedBufferPtr saved;
    ASSERT_TRUE(plugin->SaveState(saved));

    // Loads into a renewed plug-in, so that nothing set above can be there without having been
    // read.
    Renew();
    ASSERT_TRUE(plugin->LoadState(saved.Data(), saved.Size()));
    EXPECT_EQ(Get().GetCurrentSlot(), 2);
    EXPECT_DOUBLE_EQ(plugin->GetParameter(0), 0.75);
    YSharedBufferPtr again;
    ASSERT_TRUE(plugin->SaveState(again));
    // Covers each value that the state contains without naming them one by one.
    EXPECT_EQ(saved.Bytes(), again.Bytes());

    // Nothing, plain text, another root, settings that aren't this plug-in's, and a compressed
    // stream cut off after its header. Each has to be refused without changing what was loaded
    // before.
    for (const std::string foreign : {"", "text", "<a/>", "<settings parameterdepth=\"1\"/>", "\x78\xDA\x01"}) {
        EXPECT_FALSE(Load(foreign)) << foreign;
        ASSERT_TRUE(plugin->SaveState(again));
        EXPECT_EQ(saved.Bytes(), again.Bytes()) << foreign;
    }
}

// Goes from five bands to one and back, as when a host opens projects one after the other.
TEST_F(Product, TakesUpProjectsOfOneBand)
{
    YSharedBufferPtr five;
    ASSERT_TRUE(plugin->SaveState(five));
    ASSERT_TRUE(plugin->LoadState(five.Data(), five.Size())); // limits a default that lies below its range
    ASSERT_TRUE(plugin->SaveState(five));
    // Has the attributes of a single band and no items for bands.
    ASSERT_TRUE(Load("<settings Version=\"328448\" parameterkneesize1=\"0.5\" parameterthreshold=\"-6\"/>"));
    EXPECT_EQ(Get().GetBandCount(), 1);
    EXPECT_DOUBLE_EQ(plugin->GetParameter(Find("Band 1 - Knee size")), 0.5);
    // The places of the other bands remain, as hosts know them by index, but they are inactive.
    EXPECT_TRUE(plugin->IsParameterActive(Find("Band 1 - Threshold")));
    EXPECT_FALSE(plugin->IsParameterActive(Find("Band 2 - Threshold")));
    ASSERT_TRUE(plugin->LoadState(five.Data(), five.Size()));
    EXPECT_EQ(Get().GetBandCount(), 5);
    YSharedBufferPtr again;
    ASSERT_TRUE(plugin->SaveState(again));
    // Nothing of the project with one band may be left over.
    EXPECT_EQ(five.Bytes(), again.Bytes());
}

// With default settings the left side has to gain energy, while neither side passes full scale.
TEST_F(Product, MakesAMixLouderBelowItsCeiling)
{
    StereoSound mix(96000);
    YTestMix(48000).Fill(mix.left.data(), mix.right.data(), mix.Length());
    const StereoSound out = Play(mix);
    double before = 0;
    double after = 0;
    float peak = 0;
    for (size_t i = 0; i < out.left.size(); ++i) {
        // Sums over the whole length need no alignment in time.
        before += static_cast<double>(mix.left[i] * mix.left[i]);
        after += static_cast<double>(out.left[i] * out.left[i]);
        peak = std::max({peak, std::abs(out.left[i]), std::abs(out.right[i])});
    }
    EXPECT_GT(after, before);
    // The ceiling's default position 1 is 0 dB, a peak of 1.
    EXPECT_LE(peak, 1.0f);
}
