/*
 * Loads each preset of the file into the plug-in, has it find the gain, and writes the resulting
 * settings back. The presets are walked in a copy read at the start, while each write goes through
 * a YPresetPlace into the file as it is by then. PresentMix must be made before the first preset
 * is loaded; its destructor, which also runs after a cancel, decides whether the mix is put back.
 */
#include "presets/preset_gains.h"

#include "core/exception.h"
#include "plugin/effect_adapter.h"
#include "presets/preset_file.h"
#include "presets/preset_manager.h"

#include <optional>

namespace {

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
        // An empty lastPreset equals no index, so nothing is put back when no preset was loaded.
        if (lastPreset != manager_.GetCurrentIndex())
            return;
        // An exception that leaves a destructor would end the program.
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

// One preset's part of the whole. It ends when somebody steps to another one: those settings don't belong here.
class PresetProgress final : public YActionProgress {
public:
    PresetProgress(YActionProgress& all, const YPresetManagerBase& manager, int index, int count)
        : all_(all), manager_(manager), index_(index), count_(count)
    {
    }
    bool Step(int done, int steps) override
    {
        // Index 2 of 5 at step 30 of 100 reports 230 of 500. Only a cancel sets isCancelled and
        // ends the whole run; a changed index just ends this preset's part.
        isCancelled = !all_.Step(index_ * steps + done, count_ * steps);
        return !isCancelled && manager_.GetCurrentIndex() == index_;
    }

    bool isCancelled = false;

private:
    YActionProgress& all_;
    const YPresetManagerBase& manager_;
    const int index_;
    const int count_;
};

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
        PresetProgress part(progress, manager, i, count);
        const bool isFound = plugin.FindOutputGain(part);
        if (part.isCancelled)
            return;
        YXMLItem settings("preset");
        if (!isFound || !plugin.StorePresetData(settings))
            continue;
        const YPresetPlace place(*presets[i]);
        manager.ChangeFile([&](YXMLItem& root) {
            // Somebody may have removed or changed the preset since the document was read. Then
            // Find gives null, and what they made of it stays.
            YXMLItem* const preset = place.Find(root);
            if (preset)
                ReplacePresetSettings(*preset, settings);
            return preset != nullptr;
        });
    }
}
