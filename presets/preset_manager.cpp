#include "presets/preset_manager.h"

#include "core/editor_link.h"
#include "core/file.h"
#include "core/path.h"
#include "core/random.h"
#include "plugin/settings_files.h"
#include "presets/preset_file.h"

#include <algorithm>
#include <cmath>

namespace {

const YXMLItem* FindFolder(const YXMLItem& root, const YString& name)
{
    return root.FindSubItemWithAttribute("Directory", "Name", name);
}

// Those of older versions, which stored presets as they are. Behind one without a name nothing is compressed.
bool HasPlainPresets(const YXMLItem& root)
{
    YPresetItems presets;
    CollectPresetItems(root, presets);
    for (const YXMLItem* preset : presets) {
        if (!preset->HasAttribute("name"))
            return false;
        if (!preset->HasAttribute("compressed"))
            return true;
    }
    return false;
}

} // namespace

YPresetManagerBase::YPresetManagerBase(YPresetTarget& target, const YString& ownerName, YSettingsKind kind)
    : target_(target), ownerName_(ownerName), kind_(kind)
{
}

YString YPresetManagerBase::GetPresetsFilePath() const
{
    const YString folder = GetSystemPath(YSystemFolder::UserData);
    const YString path = CombinePaths(folder, GetPresetsFileName());
    const YString older = CombinePaths(ExtractFileDirectory(folder), GetPresetsFileName());
    if (PathExists(older) && PathExists(path)) {
        Guarded("Merge presets", [&] {
            const YSettingsFilesGuard guard;
            if (!PathExists(older)) // somebody else was faster
                return;
            MergePresetsFile(path, older, 0);
            PutFileAside(older, ".old");
        });
    }
    return path;
}

YXMLItem YPresetManagerBase::Load() const
{
    try {
        return LoadSettingsFile(GetPresetsFilePath(), GetRootName());
    } catch (const YException&) {
        return YXMLItem(GetRootName());
    }
}

std::unique_ptr<YXMLItem> YPresetManagerBase::ReadFile() const
{
    std::unique_ptr<YXMLItem> root(new YXMLItem(LoadSettingsFile(GetPresetsFilePath(), GetRootName())));
    if (HasPlainPresets(*root))
        Guarded("Compress presets", [&] { root = ChangeFile([](YXMLItem& all) { return CompressPresets(all) > 0; }); });
    return root;
}

std::unique_ptr<YXMLItem> YPresetManagerBase::ChangeFile(const std::function<bool(YXMLItem& root)>& change) const
{
    return ChangePresetsFile(GetPresetsFilePath(), GetRootName(), change);
}

bool YPresetManagerBase::IsOwnPreset(const YXMLItem& preset) const
{
    return target_.IsOwnPreset(GetPresetContent(preset));
}

bool YPresetManagerBase::ApplyPreset(const YXMLItem& preset)
{
    const YXMLItem settings = GetPresetContent(preset);
    if (!target_.IsOwnPreset(settings) || !target_.LoadPresetData(settings))
        return false;
    if (EditorLink.isLoopServed())
        OnChange.Post(YEventProcessor::Global(), {this});
    return true;
}

bool YPresetManagerBase::TryPreset(const YXMLItem& preset)
{
    return Guarded("YPresetManagerBase::ApplyPreset", false, [&] { return ApplyPreset(preset); });
}

bool YPresetManagerBase::LoadFirst(int64_t place, int direction)
{
    const YXMLItem root = Load();
    YPresetItems presets;
    CollectPresetItems(root, presets);
    const int count = presets.Count();
    for (int i = 0; i < count; ++i, place += direction) {
        const int index = static_cast<int>((place % count + count) % count);
        if (TryPreset(*presets[index])) {
            currentIndex_ = index;
            return true;
        }
    }
    return false;
}

bool YPresetManagerBase::Step(int direction)
{
    return LoadFirst(int64_t{currentIndex_} + direction, direction);
}

bool YPresetManagerBase::LoadRandom()
{
    return LoadFirst(DrawRandomIndex(1 << 16), 1);
}

bool YPresetManagerBase::LoadPresetByIndex(int index)
{
    const YXMLItem root = Load();
    YPresetItems presets;
    CollectPresetItems(root, presets);
    if (index < 0 || index >= presets.Count() || !TryPreset(*presets[index]))
        return false;
    currentIndex_ = index;
    return true;
}

int YPresetManagerBase::GetPresetCount() const
{
    const YXMLItem root = Load();
    YPresetItems presets;
    CollectPresetItems(root, presets);
    return presets.Count();
}

int YPresetManagerBase::MixRandom(YSettingsKind kind, YXMLItem& result)
{
    const YXMLItem root = Load();
    // Two folders steer this: one for blends of a few presets, one for blends of many.
    const YXMLItem* folder = FindFolder(root, "Randomizer");
    const YXMLItem* const manyFolder =
        !folder || (DrawRandom() & 1) != 0 ? FindFolder(root, "Randomizer Multi") : nullptr;
    if (manyFolder)
        folder = manyFolder;

    YPresetItems presets;
    CollectPresetItems(folder ? *folder : root, presets);
    YArray<YXMLItem> pool;
    for (const YXMLItem* preset : presets) {
        Guarded("YPresetManagerBase::MixRandom", [&] {
            YXMLItem content = GetPresetContent(*preset);
            if (kind == YSettingsKind::Unknown ? target_.IsOwnPreset(content) : GetSettingsKind(content) == kind)
                pool.Add(std::move(content));
        });
    }
    const int choices = pool.Count();
    if (choices < 2)
        return 0;
    const int further =
        manyFolder ? std::min(choices / 2, 8) : std::clamp(static_cast<int>(std::pow(choices, 0.3333)), 1, 5);
    const auto take = [&pool] {
        const int index = DrawRandomIndex(pool.Count());
        YXMLItem item = pool[index];
        pool.RemoveAt(index);
        return item;
    };
    result = take();
    for (int i = 0; i < further; ++i) {
        YXMLItem other = take();
        result.RandomMix(other);
    }
    result.GetOrCreateSubItem("ActivePreset").SetAttribute("Edit", "1");
    return manyFolder ? choices * choices : choices;
}

int YPresetManagerBase::GenerateRandomPreset()
{
    YXMLItem blend;
    const int choices = MixRandom(kind_, blend);
    return choices > 0 && ApplyPreset(blend) ? choices : 0;
}

void YPresetManagerBase::AddPreset(const YString& name)
{
    YXMLItem preset("preset");
    if (!target_.StorePresetData(preset))
        return;
    if (target_.HasNamedPresets())
        preset.SetAttribute("name", name);
    ChangeFile([&](YXMLItem& root) {
        root.AddSubItem(std::make_unique<YXMLItem>(preset));
        return true;
    });
}

bool YPresetManagerBase::ReplacePreset()
{
    YXMLItem settings("preset");
    if (!target_.StorePresetData(settings))
        return false;
    bool isDone = false;
    ChangeFile([&](YXMLItem& root) {
        YPresetItems presets;
        CollectPresetItems(root, presets);
        const int index = currentIndex_;
        if (index < 0 || index >= presets.Count())
            return false;
        ReplacePresetSettings(*presets[index], settings);
        isDone = true;
        return true;
    });
    return isDone;
}

std::unique_ptr<YPluginPresets> MakePluginPresets(YPresetTarget& target, const YString& name)
{
    return std::make_unique<YPresetManagerBase>(target, name, YSettingsKind::Plugin);
}
