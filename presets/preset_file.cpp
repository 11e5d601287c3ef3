#include "presets/preset_file.h"

#include "core/sorted_names.h"
#include "plugin/settings_files.h"
#include "streams/memory_stream.h"

namespace {

const YXMLItem* FindByName(const YXMLItem& parent, const YString& element, const YString& attribute,
                           const YString& name, int count)
{
    for (int i = 0; i < count; ++i) {
        const YXMLItem& item = parent.GetSubItem(i);
        if (YString::CompareNoCase(item.GetName(), element) == 0 &&
            YString::CompareNoCase(item.GetRequiredAttribute(attribute), name) == 0)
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
    YXMLItem::Iterator preset(folder, "preset");
    while (YXMLItem* item = preset.Next())
        presets.Add(item);
    YXMLItem::Iterator subfolder(folder, "Directory");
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
        preset->SetAttribute("compressed", "1");
        preset->SetHexDocument(content, true);
        ++count;
    }
    return count;
}

int MergePresetTrees(YXMLItem& target, const YXMLItem& source, int exchangeIndex)
{
    // Only what was there before counts: two new presets may share a name.
    const int existing = target.GetSubItemCount();
    int added = 0;
    YXMLItem::Iterator preset(source, "preset");
    while (const YXMLItem* item = preset.Next()) {
        if (FindByName(target, "preset", "name", item->GetRequiredAttribute("name"), existing))
            continue;
        AddCopy(target, *item).SetAttributeInt("ExchangeIndex", exchangeIndex);
        ++added;
    }
    YXMLItem::Iterator folder(source, "Directory");
    while (const YXMLItem* item = folder.Next()) {
        const YXMLItem* same = FindByName(target, "Directory", "Name", item->GetRequiredAttribute("Name"), existing);
        if (same) {
            added += MergePresetTrees(const_cast<YXMLItem&>(*same), *item, exchangeIndex);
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
