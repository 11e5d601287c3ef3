/*
 * Exercises a whole product from outside: which settings it accepts and where, how it limits them,
 * its slots, linked bands, random settings and the search for an output gain. RecordingHost plays
 * the host and notes the automation and open gestures that reach it; ProductControl attaches it to
 * the plug-in. Tests read parameters back by index as values from 0 to 1. With linksBands on, an
 * edit followed by SendAutomation spreads to the other bands, while SetParameter by itself
 * doesn't.
 */
#include "core/clipboard.h"
#include "hosts/player/mix.h"
#include "plugin/settings_kind.h"
#include "tests/support/product.h"

#include <gmock/gmock.h>
#include <set>

using testing::Each;
using testing::ElementsAre;

namespace {

class RecordingHost final : public YAudioPluginAdapter {
public:
    void SendAutomation(int index, double value) override { sent.emplace_back(index, value); }
    void GenerateMIDIEvent(int, const uint8_t*) override {}
    void BeginGesture(int index) override { held.insert(index); }
    void EndGesture(int index) override { held.erase(index); }

    std::vector<std::pair<int, double>> sent;
    std::set<int> held;
};

struct ProductControl : Product {
    ProductControl() { plugin->SetHostAdapter(&host, "Test"); }
    // The plug-in belongs to the base class, which is destroyed after the member host. It has to
    // go here, while the host it points to still exists.
    ~ProductControl() override { plugin.reset(); }

    std::vector<double> Thresholds() const
    {
        std::vector<double> positions;
        // The thresholds sit nine parameters apart: 8, 17, 26, 35 and 44.
        for (int band = 0; band < 5; ++band)
            positions.push_back(plugin->GetParameter(8 + 9 * band));
        return positions;
    }

    RecordingHost host;
};

} // namespace

TEST(SettingsKind, TellsSettingsApart)
{
    // A mark of whole settings wins: Version, LimiterSlope or a band0 item makes them Plugin even
    // beside attributes of a band or Controllers. Without such a mark, an attribute of a band or
    // of the master tells which of the two it is, and Controllers alone make a Part.
    const struct {
        const char* document;
        YSettingsKind kind;
    } cases[] = {
        {"<a Version=\"1\"/>", YSettingsKind::Plugin},
        {"<a LimiterSlope=\"1\" parameterkneesize1=\"1\"/>", YSettingsKind::Plugin},
        {"<a><band0 parameterkneesize1=\"1\"/></a>", YSettingsKind::Plugin},
        {"<a Version=\"1\"><Controllers/></a>", YSettingsKind::Plugin},
        {"<a><Controllers/></a>", YSettingsKind::Part},
        {"<a parameterkneesize1=\"1\"/>", YSettingsKind::Band},
        {"<a parameterdepth=\"1\"/>", YSettingsKind::Master},
        {"<a/>", YSettingsKind::Unknown},
        {"<a name=\"x\"><b/></a>", YSettingsKind::Unknown},
    };
    for (const auto& [document, kind] : cases) {
        YXMLItem item;
        item.LoadFromString(document);
        EXPECT_EQ(GetSettingsKind(item), kind) << document;
    }
}

TEST_F(ProductControl, TakesSettingsWhereTheyBelong)
{
    const double wet = plugin->GetParameter(Find("Dry/wet"));
    YXMLItem band;
    band.LoadFromString("<a parameterkneesize1=\"0.25\" parameterthreshold=\"6\"/>");
    YXMLItem master;
    master.LoadFromString("<a parameterdepth=\"0.75\"/>");
    EXPECT_FALSE(Get().LoadBandSettings(2, master));
    EXPECT_FALSE(Get().LoadMasterSettings(band));
    EXPECT_FALSE(Get().LoadPresetData(band));
    EXPECT_THAT(Thresholds(), Each(0.5));

    Get().linksBands = true; // only what hands do moves the others
    host.sent.clear();
    // Bands count from 0 here, so 2 is the third threshold. A threshold of 6 reads back as 0.75.
    EXPECT_TRUE(Get().LoadBandSettings(2, band));
    EXPECT_TRUE(Get().LoadMasterSettings(master));
    EXPECT_FALSE(host.sent.empty());
    for (const auto& [index, value] : host.sent)
        EXPECT_EQ(value, plugin->GetParameter(index)) << index;
    EXPECT_THAT(Thresholds(), ElementsAre(0.5, 0.5, 0.75, 0.5, 0.5));
    EXPECT_EQ(plugin->GetParameter(Find("Dry/wet")), 0.75);
    Get().CopySettings();
    Get().ResetBand(2);
    Get().ResetMaster();
    EXPECT_THAT(Thresholds(), Each(0.5));
    EXPECT_EQ(plugin->GetParameter(Find("Dry/wet")), wet);
    EXPECT_TRUE(Get().PasteSettings());
    EXPECT_THAT(Thresholds(), ElementsAre(0.5, 0.5, 0.75, 0.5, 0.5));
    // The clipboard format is the right one but the content is the master's alone, so pasting has
    // to judge by the content.
    master.SaveToClipboard(YClipboard::RegisterFormat("YAudioPluginSettings"));
    EXPECT_FALSE(Get().PasteSettings());
}

TEST_F(ProductControl, LimitsWhatItLoads)
{
    // PresetIndex 12 ends at slot 7, upsampling 99 at 16 and MaxLFOBlockSize -5 at a rampStep of
    // 1. CurrentPresetIndex doesn't even fit into 32 bits.
    ASSERT_TRUE(Load(R"(<settings Version="1" InputGain="1e9" OutputGain="-1e9" LimiterSlope="99" upsampling="99"
        PresetIndex="12" MaxLFOBlockSize="-5" ChannelMode="Surround" SurroundChannelsEnable="10101010101010"
        CurrentPresetIndex="99999999999"><Preset3/><Preset4 parameterdepth="1"/></settings>)"));
    EXPECT_EQ(plugin->GetParameter(0), 1);
    EXPECT_EQ(plugin->GetParameter(1), 0);
    EXPECT_EQ(plugin->GetParameter(Find("Slope")), 1);
    EXPECT_EQ(plugin->GetUpsamplingFactor(), 16);
    EXPECT_EQ(Get().GetCurrentSlot(), 7);
    EXPECT_EQ(plugin->rampStep, 1);
    EXPECT_EQ(plugin->GetChannelMode(), YAudioPlugin::LeftRight) << "no surround with two channels";
    // This goes to the current slot 7. Slot 3, whose item is empty, shows its own 0.5 afterwards
    // and not this 0.25.
    plugin->SetParameter(0, 0.25);
    Get().OnChangePreset(3);
    EXPECT_EQ(plugin->GetParameter(0), 0.5) << "a slot without settings keeps what it had";
}

TEST_F(ProductControl, KeepsSurroundForInstancesThatHaveIt)
{
    ASSERT_TRUE(Load(R"(<settings Version="1" ChannelMode="Surround" SurroundChannelsEnable="11101111"/>)"));
    EXPECT_EQ(plugin->GetChannelMode(), YAudioPlugin::LeftRight);
    // The mode in use falls back with two channels, but the loaded mode and channel mask are kept
    // for saving.
    EXPECT_EQ(plugin->GetState().GetAttribute("ChannelMode"), "Surround");
    EXPECT_EQ(plugin->GetState().GetAttribute("SurroundChannelsEnable"), "11101111");
    // Choosing the mode that is already in use still replaces the remembered one.
    plugin->SetChannelMode(YAudioPlugin::LeftRight);
    EXPECT_EQ(plugin->GetState().GetAttribute("ChannelMode"), "Left + Right") << "somebody chose it";
}

TEST_F(ProductControl, ComparesSlots)
{
    EXPECT_EQ(Get().GetSlotToCompare(), 1);
    plugin->SetParameter(0, 0.25);
    Get().OnChangePreset(1);
    EXPECT_EQ(plugin->GetParameter(0), 0.5);
    EXPECT_EQ(Get().GetSlotToCompare(), 0);
    host.sent.clear();
    Get().OnChangePreset(0);
    EXPECT_EQ(plugin->GetParameter(0), 0.25);
    EXPECT_THAT(host.sent, ElementsAre(std::pair(0, 0.25))) << "the host undoes each value by itself";

    plugin->SetParameter(0, 0.75);
    Get().StoreCurrentSlot();
    // The gain starts at -24 dB and spans 48 dB, so 0.75 is stored as 12.
    EXPECT_EQ(Get().GetSlotSettings(0).GetAttribute("InputGain"), "12");
    // Selects a slot but keeps the present values, unlike OnChangePreset.
    Get().SetCurrentSlot(4);
    EXPECT_EQ(plugin->GetParameter(0), 0.75);
    EXPECT_EQ(Get().GetSlotToCompare(), 0);
    Get().SetCurrentSlot(5);
    // The loaded index equals the current slot, so the slot to compare stays 4. The index 1 in the
    // next load differs, which brings it back to 0.
    ASSERT_TRUE(Load("<settings Version=\"1\" PresetIndex=\"5\"/>")); // some hosts undo so
    EXPECT_EQ(Get().GetSlotToCompare(), 4);
    ASSERT_TRUE(Load("<settings Version=\"1\" PresetIndex=\"1\"/>")); // another project
    EXPECT_EQ(Get().GetSlotToCompare(), 0);

    YSharedBufferPtr project;
    ASSERT_TRUE(plugin->SaveState(project));
    Get().OnChangePreset(3);
    plugin->SetParameter(0, 0.9);
    // These defaults are made while slot 3 is current, after the project was saved. They must
    // neither move a new instance off the first slot nor make slot 5 count as used once the
    // project is loaded.
    plugin->SetDefaultSettingsToCurrent();
    Renew();
    EXPECT_EQ(Get().GetCurrentSlot(), 0) << "new instances begin with the first slot";
    ASSERT_TRUE(plugin->LoadState(project.Data(), project.Size()));
    EXPECT_TRUE(Get().IsSlotUnused(5)) << "also when it holds older default settings";
}

TEST_F(ProductControl, LinksBandsInSingleEdits)
{
    // Names count bands from 1: this is index 17, the second threshold.
    const int threshold = Find("Band 2 - Threshold");
    const auto edit = [&](double value) {
        plugin->SetParameter(threshold, value);
        plugin->SendAutomation(threshold, value);
    };
    edit(0.25);
    EXPECT_THAT(Thresholds(), ElementsAre(0.5, 0.25, 0.5, 0.5, 0.5));
    Get().linksBands = true;
    plugin->ChangeParameters([&] { plugin->SetParameter(threshold, 0.3); });
    EXPECT_THAT(Thresholds(), ElementsAre(0.5, 0.3, 0.5, 0.5, 0.5));
    plugin->SendAutomation(999, 1);
    host.sent.clear();
    edit(0.75);
    EXPECT_THAT(Thresholds(), Each(0.75));
    EXPECT_EQ(host.sent.size(), 5u);

    plugin->BeginGesture(threshold);
    EXPECT_THAT(host.held, ElementsAre(8, 17, 26, 35, 44));
    // The end has to release the five gestures that were begun, even though linking is off by
    // then; otherwise the host would go on holding four of them.
    Get().linksBands = false;
    plugin->EndGesture(threshold);
    EXPECT_THAT(host.held, ElementsAre());
}

TEST_F(ProductControl, LeavesGainsAndMIDIAloneWhenItDrawsSettings)
{
    const auto getOthers = [this] {
        std::vector<double> values;
        for (int i = 0; i < 312; ++i) {
            // Leaves out 3 to 53, where drawing may change values. Dry/wet is among these, since
            // it changes while the others stay equal.
            if (i < 3 || i > 53)
                values.push_back(plugin->GetParameter(i));
        }
        return values;
    };
    const std::vector<double> before = getOthers();
    const double wet = plugin->GetParameter(Find("Dry/wet"));
    Get().GenerateRandomSettings(1);
    EXPECT_EQ(Get().GenerateRandomSettingsSmart(), 65536);
    EXPECT_EQ(getOthers(), before);
    EXPECT_NE(plugin->GetParameter(Find("Dry/wet")), wet);
    StereoSound mix(4800);
    YTestMix(48000).Fill(mix.left.data(), mix.right.data(), mix.Length());
    EXPECT_THAT(Play(mix).left, Each(testing::AllOf(testing::Ge(-1.0f), testing::Le(1.0f))));
}

TEST_F(ProductControl, FindsTheOutputGain)
{
    struct Progress final : YActionProgress {
        explicit Progress(ProductControl& test) : test(test) {}
        bool Step(int done, int) override
        {
            test.Play(StereoSound(4800));
            EXPECT_TRUE(test.plugin->IsMeasuringGain());
            return done < 2;
        }
        ProductControl& test;
    };
    Progress progress(*this);
    Get().FindOutputGain(progress);
    EXPECT_FALSE(plugin->IsMeasuringGain());
    // A factor of 2 is 20 * log10(2) = 6.0206 dB, added to 0 dB at 0.5 on a span of 48 dB: about
    // 0.6254. The factor 1e9 is 180 dB and stops at 1, while 0 has no finite level in dB and is
    // refused.
    EXPECT_FALSE(Get().AddOutputGain(0));
    EXPECT_TRUE(Get().AddOutputGain(2));
    EXPECT_NEAR(plugin->GetParameter(1), 0.5 + 6.0206 / 48, 1e-5);
    EXPECT_TRUE(Get().AddOutputGain(1e9));
    EXPECT_EQ(plugin->GetParameter(1), 1);
}
