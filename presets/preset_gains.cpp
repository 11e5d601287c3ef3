#include "presets/preset_gains.h"

#include "core/exception.h"
#include "plugin/effect_adapter.h"
#include "presets/preset_file.h"
#include "presets/preset_manager.h"

#include <optional>

namespace {

constexpr double AveragingTime = 3; // seconds
constexpr int Steps = 50;           // for each preset, with the time that its first sounds are held back

// The mix from before comes back at the end, unless somebody has loaded another one than the last preset.
class PresentMix {
public:
    PresentMix(YAudioEffectPluginToAudioPluginAdapter& plugin, YPresetManagerBase& manager)
        : plugin_(plugin), manager_(manager), index_(manager.GetCurrentIndex())
    {
        plugin.StorePresetData(settings_);
    }
    ~PresentMix()
    {
        if (lastPreset != manager_.GetCurrentIndex())
            return;
        Guarded("PresentMix", [this] { plugin_.LoadPresetData(settings_); });
        manager_.SetCurrentIndex(index_);
    }
    PresentMix(const PresentMix&) = delete;
    PresentMix& operator=(const PresentMix&) = delete;

    std::optional<int> lastPreset;

private:
    YAudioEffectPluginToAudioPluginAdapter& plugin_;
    YPresetManagerBase& manager_;
    const int index_;
    YXMLItem settings_;
};

// The ends of its range mean that one side was silent; 1 that both were, or that there is nothing to do.
bool HasMeasured(double gain)
{
    return gain > 0.01 && gain < 100 && gain != 1;
}

} // namespace

void AdjustPresetGains(YAudioEffectPluginToAudioPluginAdapter& plugin, YPresetManagerBase& manager,
                       YActionProgress& progress)
{
    const std::unique_ptr<YXMLItem> document = manager.ReadFile();
    YPresetItems presets;
    CollectPresetItems(*document, presets);
    const int count = presets.Count();
    PresentMix mix(plugin, manager);
    for (int i = 0; i < count; ++i) {
        if (!Guarded("AdjustPresetGains", false, [&] { return manager.LoadPreset(*presets[i]); }))
            continue;
        mix.lastPreset = i;
        const YGainMeasurement measurement(plugin, AveragingTime);
        for (int step = 0; step < Steps; ++step) {
            if (!progress.Step(i * Steps + step + 1, count * Steps))
                return;
        }
        // Somebody may have stepped to another preset meanwhile: those settings don't belong here.
        YXMLItem settings("preset");
        if (manager.GetCurrentIndex() != i || !HasMeasured(plugin.GetAGCGain()) || !plugin.TakeMatchedGain() ||
            !plugin.StorePresetData(settings))
            continue;
        const YPresetPlace place(*presets[i]);
        YXMLItem* preset = nullptr;
        const std::unique_ptr<YXMLItem> changed = manager.ChangeFile([&](YXMLItem& root) {
            preset = place.Find(root);
            if (preset)
                ReplacePresetSettings(*preset, settings);
            return preset != nullptr;
        });
        if (preset && manager.GetCurrentIndex() == i)
            manager.SetCurrentPreset(*preset);
    }
}
