#include "presets/preset_file.h"

#include "core/file.h"
#include "core/path.h"
#include "core/sorted_names.h"
#include "plugin/settings_files.h"
#include "streams/memory_stream.h"

namespace {

constexpr const char* PresetElement = "preset";
constexpr const char* FolderElement = "Directory";

// But for the numbers of the exchange.
bool IsSame(const YXMLItem& a, const YXMLItem& b);

bool HoldsTheSame(const YXMLItem& a, const YXMLItem& b)
{
    const int count = a.GetSubItemCount();
    bool isSame = count == b.GetSubItemCount();
    for (int i = 0; i < count && isSame; ++i)
        isSame = IsSame(a.GetSubItem(i), b.GetSubItem(i));
    return isSame;
}

bool IsSame(const YXMLItem& a, const YXMLItem& b)
{
    const auto skip = [](const YAttributeList& list, int& i) {
        while (i < list.Count() && list[i]->name == "ExchangeIndex")
            ++i;
        return i < list.Count();
    };
    if (a.GetName() != b.GetName() || a.GetText() != b.GetText())
        return false;
    const YAttributeList& ours = a.GetAttributes();
    const YAttributeList& theirs = b.GetAttributes();
    for (int i = 0, j = 0;; ++i, ++j) {
        const bool hasOurs = skip(ours, i);
        const bool hasTheirs = skip(theirs, j);
        if (hasOurs != hasTheirs)
            return false;
        if (!hasOurs)
            break;
        if (ours[i]->name != theirs[j]->name || ours[i]->value != theirs[j]->value)
            return false;
    }
    return HoldsTheSame(a, b);
}

// How many neighbours before the item match.
template<class Match>
int CountBefore(const YXMLItem& item, const char* element, Match match)
{
    int count = 0;
    YXMLItem::Iterator neighbours(*item.GetParent(), element);
    for (const YXMLItem* neighbour = neighbours.Next(); neighbour && neighbour != &item; neighbour = neighbours.Next())
        count += match(*neighbour) ? 1 : 0;
    return count;
}

template<class Match>
YXMLItem* FindMatch(const YXMLItem& parent, const char* element, int number, Match match)
{
    YXMLItem::Iterator items(parent, element);
    while (YXMLItem* const item = items.Next()) {
        if (match(*item) && number-- == 0)
            return item;
    }
    return nullptr;
}

auto HasFolderName(const YString& name)
{
    return [name](const YXMLItem& folder) { return folder.GetAttribute("Name") == name; };
}

auto IsSameAs(const YXMLItem& preset)
{
    return [&preset](const YXMLItem& other) { return IsSame(other, preset); };
}

// Damaged files have presets without a name: those count as the same when they are.
bool HasSameName(const YXMLItem& a, const YXMLItem& b)
{
    if (!a.HasAttribute("name") || !b.HasAttribute("name"))
        return IsSame(a, b);
    return YString::CompareNoCase(a.GetAttribute("name"), b.GetAttribute("name")) == 0;
}

template<class Match>
YXMLItem* FindAmong(const YXMLItem& parent, const char* element, int count, Match match)
{
    for (int i = 0; i < count; ++i) {
        YXMLItem& item = parent.GetSubItem(i);
        if (YString::CompareNoCase(item.GetName(), element) == 0 && match(item))
            return &item;
    }
    return nullptr;
}

YXMLItem& AddCopy(YXMLItem& target, const YXMLItem& item)
{
    return target.AddSubItem(std::make_unique<YXMLItem>(item));
}

} // namespace

void CollectPresetItems(const YXMLItem& folder, YPresetItems& presets)
{
    YXMLItem::Iterator preset(folder, PresetElement);
    while (YXMLItem* item = preset.Next())
        presets.Add(item);
    YXMLItem::Iterator subfolder(folder, FolderElement);
    while (const YXMLItem* item = subfolder.Next())
        CollectPresetItems(*item, presets);
}

YXMLItem GetPresetContent(const YXMLItem& preset)
{
    if (!preset.HasAttribute("compressed"))
        return preset;
    YMemoryStream bytes;
    preset.ReadHexData(bytes, false);
    YXMLItem content;
    content.LoadMaybeCompressed(bytes); // others write it plain
    return content;
}

int CompressPresets(YXMLItem& root)
{
    YPresetItems presets;
    CollectPresetItems(root, presets);
    int count = 0;
    for (YXMLItem* preset : presets) {
        if (!preset->HasAttribute("name"))
            return 0;
        const YString name = preset->GetCachedAttribute();
        if (preset->HasAttribute("compressed"))
            continue;
        const YXMLItem content = *preset;
        preset->Clear();
        preset->SetAttribute("name", name);
        // Otherwise what came from others would count as the person's own.
        if (content.HasAttribute("ExchangeIndex"))
            preset->SetAttribute("ExchangeIndex", content.GetCachedAttribute());
        preset->SetAttribute("compressed", "1");
        preset->SetHexDocument(content, true);
        ++count;
    }
    return count;
}

void ReplacePresetSettings(YXMLItem& preset, const YXMLItem& settings)
{
    YXMLItem replacement = settings;
    replacement.SetName(preset.GetName());
    for (const char* kept : {"name", "ExchangeIndex"}) {
        if (preset.HasAttribute(kept))
            replacement.SetAttribute(kept, preset.GetCachedAttribute());
    }
    preset = replacement;
}

YPresetPlace::YPresetPlace(const YXMLItem& item, Condition condition)
    : isPreset_(item.GetParent() && YString::CompareNoCase(item.GetName(), PresetElement) == 0)
{
    if (isPreset_)
        number_ = CountBefore(item, PresetElement, IsSameAs(item));
    if (isPreset_ || condition == HoldsTheSame)
        content_ = item;
    for (const YXMLItem* folder = isPreset_ ? item.GetParent() : &item; folder->GetParent();
         folder = folder->GetParent()) {
        const YString name = folder->GetAttribute("Name");
        folders_.insert(folders_.begin(), {name, CountBefore(*folder, FolderElement, HasFolderName(name))});
    }
}

YXMLItem* YPresetPlace::Find(YXMLItem& root) const
{
    YXMLItem* folder = &root;
    for (const Folder& step : folders_) {
        folder = FindMatch(*folder, FolderElement, step.number, HasFolderName(step.name));
        if (!folder)
            return nullptr;
    }
    if (isPreset_)
        return FindMatch(*folder, PresetElement, number_, IsSameAs(*content_));
    return !content_ || ::HoldsTheSame(*folder, *content_) ? folder : nullptr;
}

std::unique_ptr<YXMLItem> ChangePresetsFile(const YString& path, const YString& rootName,
                                            const std::function<bool(YXMLItem& root)>& change)
{
    const YSettingsFilesGuard guard;
    std::unique_ptr<YXMLItem> root(new YXMLItem(LoadSettingsFile(path, rootName)));
    if (change(*root)) {
        CompressPresets(*root);
        YFile::CreatePath(ExtractFileDirectory(path));
        root->SaveToFile(path);
    }
    return root;
}

int MergePresetTrees(YXMLItem& target, const YXMLItem& source, int64_t exchangeIndex)
{
    // Only what was there before counts: two new presets may share a name.
    const int existing = target.GetSubItemCount();
    int added = 0;
    YXMLItem::Iterator preset(source, PresetElement);
    while (const YXMLItem* item = preset.Next()) {
        if (FindAmong(target, PresetElement, existing,
                      [item](const YXMLItem& other) { return HasSameName(*item, other); }))
            continue;
        AddCopy(target, *item).SetAttributeInt("ExchangeIndex", exchangeIndex);
        ++added;
    }
    YXMLItem::Iterator folder(source, FolderElement);
    while (const YXMLItem* item = folder.Next()) {
        const YString name = item->GetAttribute("Name");
        YXMLItem* const same = FindAmong(target, FolderElement, existing, [&name](const YXMLItem& other) {
            return YString::CompareNoCase(other.GetAttribute("Name"), name) == 0;
        });
        if (same) {
            added += MergePresetTrees(*same, *item, exchangeIndex);
            continue;
        }
        YPresetItems presets;
        CollectPresetItems(AddCopy(target, *item), presets);
        for (YXMLItem* copied : presets)
            copied->SetAttributeInt("ExchangeIndex", exchangeIndex);
        added += presets.Count();
    }
    return added;
}

int MergePresetsFile(const YString& targetPath, const YString& sourcePath, int exchangeIndex)
{
    const YSettingsFilesGuard guard;
    YXMLItem target;
    target.LoadFromFile(targetPath);
    YXMLItem source;
    source.LoadFromFile(sourcePath);
    const int added = MergePresetTrees(target, source, exchangeIndex);
    if (added > 0)
        target.SaveToFile(targetPath);
    return added;
}
