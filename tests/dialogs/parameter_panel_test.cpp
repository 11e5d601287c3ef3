#include "dialogs/parameter_panel.h"
#include "tests/support/styled_window.h"

namespace {

// A switch in the caption of a group, and a number below it.
class Module final : public YAudioEffectPlugin {
public:
    Module()
    {
        group.SetGroupHeader("Level", {}, false);
        fast.SetBool("Fast", "fast", {}, true, true);
        gain.SetFloat("Gain", "gain", {}, -24, 24, 0);
        for (YPluginParameterInfo* const info : {&group, &fast, &gain})
            parameters.Add(info);
    }
    void Process(const float* const*, float* const*, int) override {}

    YPluginParameterInfo group;
    YPluginParameterInfo fast;
    YPluginParameterInfo gain;
};

intptr_t Interface(void* module, int request, const YCallbackArgs& arguments)
{
    return YPlugin::Call<Module>(module, request, arguments);
}

} // namespace

TEST(ParameterPanel, GreysOutWhatTheModuleSwitchesOff)
{
    const auto host = YPluginSystem::LoadPlugin(Interface, "Module");
    auto& module = static_cast<Module&>(host->GetEffect());
    PlainWindow window;
    auto& panel = window.Add<YPluginParameters>("parameters", true);
    window.SetClientControl(&panel);
    panel.SetPlugin(host.get(), YValueControlKind::Tracker);
    window.ShowModeless(nullptr);
    PlainWindow::Turn();
    const YControl* const caption = FindControl(*FindControl(panel, "Group0"), "CaptionPanel");
    const auto isSwitchEnabled = [caption] {
        const auto& buttons = caption->GetChildren();
        return std::any_of(buttons.begin(), buttons.end(),
                           [](const YControl* button) { return button->IsVisible() && button->IsEnabled(); });
    };
    for (const bool isEnabled : {true, false, true}) {
        module.fast.enabled = module.gain.enabled = isEnabled;
        module.CallHost(YPlugin::HostSettingsChanged);
        PlainWindow::Turn();
        EXPECT_EQ(isSwitchEnabled(), isEnabled);
        EXPECT_EQ(panel.GetControl(2)->IsEnabled(), isEnabled);
    }
}
