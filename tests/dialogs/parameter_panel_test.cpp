/*
 * Checks that a parameter panel greys out what its module switches off, in the panel itself and in
 * the window with the advanced parameters. A small module with two groups is loaded through a host
 * and shown in a plain window. The tests change the module's flags and notify the host, or click
 * on the switch of a group, and then compare the controls with the flags.
 */
#include "dialogs/parameter_panel.h"
#include "tests/support/real_clicks.h"

namespace {

// A switch in the caption of a group, and a number below it. Another group can be switched off, and shows in both
// windows.
class Module final : public YAudioEffectPlugin {
public:
    Module()
    {
        group.SetGroupHeader("Level", {}, false);
        fast.SetBool("Fast", "fast", {}, true, true);
        gain.SetFloat("Gain", "gain", {}, -24, 24, 0);
        // The switch of this group and hasTone are tied together: the test sets the flag to change
        // the controls, and a click has to change the flag.
        tone.SetGroupHeader("Tone", {}, false, "tone", &hasTone);
        bass.SetFloat("Bass", "bass", {}, -24, 24, 0);
        tone.advancedPanel = bass.advancedPanel = true;
        // The order gives the numbers that the tests use: "Group0" is Level, control 2 is Gain and
        // "Group3" is Tone.
        for (YPluginParameterInfo* const info : {&group, &fast, &gain, &tone, &bass})
            parameters.Add(info);
    }
    void Process(const float* const*, float* const*, int) override {}

    YPluginParameterInfo group;
    YPluginParameterInfo fast;
    YPluginParameterInfo gain;
    YPluginParameterInfo tone;
    YPluginParameterInfo bass;
    bool hasTone = true;
};

intptr_t Interface(void* module, int request, const YCallbackArgs& arguments)
{
    return YPlugin::Call<Module>(module, request, arguments);
}

struct ParameterPanel : testing::Test {
    ParameterPanel()
    {
        window.SetClientControl(&panel);
        panel.SetPlugin(host.get(), YValueControlKind::Tracker);
        window.ShowModeless(nullptr);
        PlainWindow::Turn();
    }

    const std::unique_ptr<YAudioEffectPluginHost> host = YPluginSystem::LoadPlugin(Interface, "Module");
    // Refers into the host, which therefore has to be declared first.
    Module& module = static_cast<Module&>(host->GetEffect());
    PlainWindow window;
    YPluginParameters& panel = window.Add<YPluginParameters>("parameters", true);
};

} // namespace

TEST_F(ParameterPanel, GreysOutWhatTheModuleSwitchesOff)
{
    const YControl* const caption = FindControl(*FindControl(panel, "Group0"), "CaptionPanel");
    const auto isSwitchEnabled = [caption] {
        const auto& buttons = caption->GetChildren();
        // A caption may hold several buttons; one that can be seen and used counts as the switch
        // being enabled.
        return std::any_of(buttons.begin(), buttons.end(),
                           [](const YControl* button) { return button->IsVisible() && button->IsEnabled(); });
    };
    // Ends with true again, so that coming back is checked as well as greying out.
    for (const bool isEnabled : {true, false, true}) {
        module.fast.enabled = module.gain.enabled = isEnabled;
        module.CallHost(YPlugin::HostSettingsChanged);
        PlainWindow::Turn();
        EXPECT_EQ(isSwitchEnabled(), isEnabled);
        EXPECT_EQ(panel.GetControl(2)->IsEnabled(), isEnabled);
    }
}

TEST_F(ParameterPanel, GreysOutGroupsInBothWindows)
{
    panel.ShowAdvanced();
    PlainWindow::Turn();
    auto& advanced = dynamic_cast<YControl&>(window.GetDescriptor()->GetFirstVisibleOwnedWindow()->GetRoot());
    const auto expect = [&](bool isOn, const char* by) {
        // Bass lies in the Tone group, so it has to follow that group's switch in either window.
        for (YControl* const shown : {static_cast<YControl*>(&panel), &advanced})
            EXPECT_EQ(FindControl<YControl>(*shown, "bass").IsEffectivelyEnabled(), isOn) << by;
    };
    // Leaves the group switched on, which is where the clicks below start from.
    for (const bool isOn : {false, true}) {
        module.hasTone = isOn;
        host->panel->Relayout();
        expect(isOn, "the host");
    }
    for (YControl* const shown : {static_cast<YControl*>(&panel), &advanced}) {
        const YControl& caption = FindControl<YControl>(FindControl<YControl>(*shown, "Group3"), "CaptionPanel");
        // The first click, in the panel, switches the group off; the second, in the advanced
        // window, switches it on again. After each, both windows have to agree with the flag.
        ClickOn(*caption.GetChildren()[0]);
        expect(module.hasTone, "a person");
    }
    EXPECT_TRUE(module.hasTone);
}
