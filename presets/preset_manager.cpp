/*
 * Loads presets from an XML file into a target, by step, at random or by index. Each such
 * operation reads the file anew through Load, lines up its presets with CollectPresetItems and
 * hands candidates to TryPreset, which leads through LoadPreset and ApplyPreset to the target. A
 * preset that was taken becomes the current one; a random blend goes straight to ApplyPreset and
 * leaves the current one alone. The current preset is an index plus, where known, a place in the
 * document; both are set under currentLock_.
 */
#include "presets/preset_manager.h"

#include "core/editor_link.h"
#include "core/file.h"
#include "core/path.h"
#include "core/random.h"
#include "plugin/settings_files.h"
#include "presets/preset_head.h"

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
        // The first preset that lacks one of the two attributes decides. Named and plain behind
        // named and compressed gives true; unnamed before named and plain gives false, or ReadFile
        // would start a change that compresses nothing.
        if (!preset->HasAttribute("name"))
            return false;
        if (!preset->HasAttribute("compressed"))
            return true;
    }
    return false;
}

// In the order in which presets are counted; -1: none.
int GetPresetIndex(const YXMLItem& preset)
{
    const YXMLItem* root = &preset;
    while (root->GetParent())
        root = root->GetParent();
    YPresetItems presets;
    CollectPresetItems(*root, presets);
    const auto found = std::find(presets.begin(), presets.end(), &preset);
    return found == presets.end() ? -1 : static_cast<int>(found - presets.begin());
}

} // namespace

YPresetManagerBase::YPresetManagerBase(YPresetTarget& target, const YString& ownerName, File file)
    : target_(target), ownerName_(ownerName), file_(file)
{
}

YString YPresetManagerBase::GetPresetsFilePath() const
{
    const YString folder = GetSystemPath(YSystemFolder::UserData);
    const YString path = CombinePaths(folder, GetPresetsFileName());
    const YString older = CombinePaths(ExtractFileDirectory(folder), GetPresetsFileName());
    if (PathExists(older) && PathExists(path)) {
        Guarded("Merge presets", [&] {
            // The test above ran without this guard. From here to the end of the block, merging
            // and putting aside are one step for others who take it too.
            const YSettingsFilesGuard guard;
            if (!PathExists(older)) // somebody else was faster
                return;
            MergePresetsFile(path, older, 0);
            // Comes after merging: if that throws, the older file stays and the next call tries
            // again.
            PutFileAside(older, ".old");
        });
    }
    return path;
}

std::unique_ptr<YXMLItem> YPresetManagerBase::Load() const
{
    try {
        return ReadFile();
    } catch (const YException&) {
        // Readers then see no presets: the count is 0 and a step answers false. ChangeFile starts
        // from the path, so this empty document isn't what it writes.
        return std::make_unique<YXMLItem>(GetRootName());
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
    return target_.IsOwnPreset(GetPresetHead(preset));
}

bool YPresetManagerBase::Keeps(const YXMLItem& settings) const
{
    if (target_.IsOwnPreset(settings))
        return true;
    const YSettingsKind kind = GetSettingsKind(settings);
    return file_ == File::Shared &&
           (kind == YSettingsKind::Plugin || kind == YSettingsKind::Master || kind == YSettingsKind::Band);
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

bool YPresetManagerBase::LoadPreset(const YXMLItem& preset)
{
    // The owner may close the window that holds the document.
    const int index = GetPresetIndex(preset);
    YPresetPlace place(preset);
    // After this call preset may be gone, so only index and place are used below. A refusal leaves
    // the current preset as it was.
    if (!ApplyPreset(preset))
        return false;
    SetCurrent(index, std::move(place));
    return true;
}

bool YPresetManagerBase::TryPreset(const YXMLItem& preset)
{
    // The head is checked before the content is fetched, which passes over foreign presets early.
    // An exception counts as false, so a damaged preset doesn't stop a search.
    return Guarded("YPresetManagerBase::LoadPreset", false, [&] { return IsOwnPreset(preset) && LoadPreset(preset); });
}

// --- The current preset

void YPresetManagerBase::SetCurrent(int index, std::optional<YPresetPlace> place)
{
    // Both fields change under one lock, so that FindCurrentPreset can't pair a new index with an
    // old place.
    const YLockGuard guard(currentLock_);
    currentIndex_ = index;
    currentPlace_ = std::move(place);
}

void YPresetManagerBase::SetCurrentIndex(int index)
{
    SetCurrent(index, std::nullopt);
}

void YPresetManagerBase::SetCurrentPreset(const YXMLItem& preset)
{
    SetCurrent(GetPresetIndex(preset), YPresetPlace(preset));
}

YXMLItem* YPresetManagerBase::FindCurrentPreset(YXMLItem& root)
{
    const YLockGuard guard(currentLock_);
    if (currentPlace_) {
        // The place counts more than the index: when a preset was inserted before it, the current
        // one moves from 3 to 4 and the index follows. If it is gone, the index keeps its old
        // value.
        YXMLItem* const preset = currentPlace_->Find(root);
        if (preset)
            currentIndex_ = GetPresetIndex(*preset);
        return preset;
    }
    YPresetItems presets;
    CollectPresetItems(root, presets);
    const int index = currentIndex_;
    return index >= 0 && index < presets.Count() ? presets[index] : nullptr;
}

// --- Steps

bool YPresetManagerBase::LoadFirst(const YXMLItem& root, int64_t place, int direction)
{
    YPresetItems presets;
    CollectPresetItems(root, presets);
    const int count = presets.Count();
    // At most one try per preset, so the search ends when the target takes none. With no presets
    // the division by count isn't reached.
    for (int i = 0; i < count; ++i, place += direction) {
        // In C++ the remainder keeps the sign, hence the second one: place -1 of 5 gives -1, then
        // 4, which is the last preset.
        if (TryPreset(*presets[static_cast<int>((place % count + count) % count)]))
            return true;
    }
    return false;
}

bool YPresetManagerBase::Step(int direction)
{
    const std::unique_ptr<YXMLItem> root = Load();
    // Called for its effect on currentIndex_, which has to fit the document just read.
    FindCurrentPreset(*root);
    // Without a current one, the last is the previous one.
    const int64_t place = currentIndex_ < 0 && direction < 0 ? -1 : int64_t{currentIndex_} + direction;
    // Without a current preset, forwards starts at -1 + 1 = 0 and backwards at -1, which LoadFirst
    // wraps to the last. The sum has 64 bits, since SetCurrentIndex takes any int.
    return LoadFirst(*root, place, direction);
}

bool YPresetManagerBase::LoadRandom()
{
    const std::unique_ptr<YXMLItem> root = Load();
    const YXMLItem* const current = FindCurrentPreset(*root);
    YPresetItems presets;
    CollectPresetItems(*root, presets);
    while (presets.Count() > 0) {
        const int index = DrawRandomIndex(presets.Count());
        const YXMLItem* const preset = presets[index];
        // What was drawn leaves the array, so no preset is tried twice and the loop ends. The
        // document still owns the item.
        presets.RemoveAt(index);
        if (preset != current && TryPreset(*preset))
            return true;
    }
    return current && TryPreset(*current);
}

bool YPresetManagerBase::LoadPresetByIndex(int index)
{
    const std::unique_ptr<YXMLItem> root = Load();
    YPresetItems presets;
    CollectPresetItems(*root, presets);
    return index >= 0 && index < presets.Count() && TryPreset(*presets[index]);
}

int YPresetManagerBase::GetPresetCount() const
{
    YPresetItems presets;
    const std::unique_ptr<YXMLItem> root = Load();
    CollectPresetItems(*root, presets);
    return presets.Count();
}

int YPresetManagerBase::MixRandom(YSettingsKind kind, YXMLItem& result)
{
    const std::unique_ptr<YXMLItem> document = Load();
    const YXMLItem& root = *document;
    // Two folders steer this: one for blends of a few presets, one for blends of many.
    const YXMLItem* folder = FindFolder(root, "Randomizer");
    // With a Randomizer folder, the other one is looked for only on an odd random number; without
    // it, at every call. If neither is found, the whole document is the source.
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
    // Many: 10 choices give 5 further presets, 40 give 8. Few: about the cube root, so 30 give 3.
    // From two choices on this stays below their number, so take doesn't run out of items.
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
    const int choices = MixRandom(YSettingsKind::Unknown, blend);
    return choices > 0 && ApplyPreset(blend) ? choices : 0;
}

void YPresetManagerBase::AddPreset(const YString& name)
{
    YXMLItem preset("preset");
    // Asked before the file is touched: if the target stores nothing, nothing is written.
    if (!target_.StorePresetData(preset))
        return;
    if (target_.HasNamedPresets())
        preset.SetAttribute("name", name);
    ChangeFile([&](YXMLItem& root) {
        root.AddSubItem(std::make_unique<YXMLItem>(preset));
        return true;
    });
}

std::unique_ptr<YPluginPresets> MakePluginPresets(YPresetTarget& target, const YString& name)
{
    return std::make_unique<YPresetManagerBase>(target, name, YPresetManagerBase::File::Shared);
}
