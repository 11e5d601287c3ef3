/*
 * Checks that an equalizer's settings survive both ways a plug-in is saved, as a state buffer and
 * as an XML preset, and that a value set from the host's side reaches listeners of the automation
 * adapter. EqualizerPlugin wraps the Equalizer module, which it creates and calls through the
 * callback EqualizerInterface. Parameter indexes reach the bands through the one adapter that the
 * module registers in its constructor.
 */
#include "dsp/equalizer_automation.h"
#include "dsp/xml_storer.h"
#include "plugin/effect_adapter.h"

#include <gtest/gtest.h>

// A plug-in without ordinary parameters: its module lends it those of an equalizer.
namespace {

class Equalizer final : public YAudioEffectPlugin {
public:
    Equalizer()
    {
        // Hands out the address of the member instead of a new adapter, so a test that subscribes
        // to Get().automation.OnChange listens to the very object that host calls move.
        bands_.create = [this](YParameterModule&, YArray<YAutomationAdapterPtr>& adapters) {
            adapters.Add(YAutomationAdapterPtr(&automation));
        };
        specialParameters.Add(&bands_);
    }
    void Process(const float* const*, float* const*, int) override {}

    YEqualizerProcessor equalizer;
    YEqualizerBase::AutomationAdapterType automation{equalizer, *this};

private:
    // The flag gives the direction: true writes into a new sub-item, false reads from the one
    // found.
    void SaveSettings(YXMLItem& item) override { equalizer.Store({true, item.AddSubItem("Equalizer")}); }
    void LoadSettings(const YXMLItem& item) override { equalizer.Store({false, *item.FindSubItem("Equalizer")}); }

    YPluginSpecialParameterInfo bands_;
};

intptr_t EqualizerInterface(void* module, int request, const YCallbackArgs& arguments)
{
    return YPlugin::Call<Equalizer>(module, request, arguments);
}

struct EqualizerPlugin : YAudioEffectPluginToAudioPluginAdapter {
    EqualizerPlugin() { Initialize("Equalizer", EqualizerInterface); }
    Equalizer& Get() const { return static_cast<Equalizer&>(GetModule()); }
};

// Indexes run band by band, so this skips the parameters of three bands and takes offset 2 in the
// fourth.
constexpr int Gain4 = 3 * YEqualizerBase::AutomationAdapterType::ParameterCount + 2;

} // namespace

TEST(EqualizerPlugin, KeepsItsSettings)
{
    EqualizerPlugin plugin;
    plugin.SetParameter(Gain4, 1);
    YSharedBufferPtr state;
    ASSERT_TRUE(plugin.SaveState(state));
    YXMLItem preset("preset");
    plugin.StorePresetData(preset);

    EqualizerPlugin fromState;
    EXPECT_TRUE(fromState.LoadState(state.Bytes().data(), static_cast<int64_t>(state.Bytes().size())));
    EXPECT_EQ(fromState.GetParameter(Gain4), 1);
    EqualizerPlugin fromPreset;
    EXPECT_TRUE(fromPreset.LoadPresetData(preset));
    EXPECT_EQ(fromPreset.GetParameter(Gain4), 1);
    EXPECT_FALSE(fromPreset.LoadPresetData(YXMLItem("preset"))) << "that of another plug-in";
}

TEST(EqualizerPlugin, TellsItsEditorWhatHostsMove)
{
    struct Editor : YEventTarget {
        void Hear(const YOnNotifyParams&) { ++changes; }
        int changes = 0;
    };
    EqualizerPlugin plugin;
    Editor editor;
    plugin.Get().automation.OnChange.AddHandler(editor, &Editor::Hear);
    plugin.SetParameter(Gain4, 0.75);
    plugin.OnAutomationUpdateRequest();
    EXPECT_EQ(editor.changes, 1);
}
