/*
 * Reads, compares, packs and merges presets in documents of nested folders. CompressPresets turns
 * a plain preset into one whose text holds its document as hexadecimal digits, and
 * GetPresetContent goes back by way of UnpackPreset. ChangePresetsFile reads, changes, packs and
 * saves a file while it holds one YSettingsFile. Pointers to elements serve one reading only, so
 * YPresetPlace keeps names, counts and content and looks for them in the next, with IsSame to
 * decide which presets are equal.
 */
#include "presets/preset_file.h"

#include "core/format.h"
#include "plugin/settings_files.h"
#include "streams/hex_stream.h"
#include "streams/memory_stream.h"
#include "streams/zlib_stream.h"

#include <algorithm>
#include <string>
#include <unordered_map>
#include <unordered_set>

namespace {

constexpr const char* PresetElement = "preset";
constexpr const char* FolderElement = "Directory";
// UnpackPreset comes to 4 << 20 bytes, or 4,194,304, with 1,024 full blocks and then gives up, so
// a document of exactly this size is refused there as in IsTooLarge.
constexpr int64_t LargestPreset = 4 << 20;
constexpr int64_t MostParts = 300'000; // elements and attributes: each costs about a microsecond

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
    // Each list has an index of its own, as skip may move one alone: name, ExchangeIndex, volume
    // against name, volume compares our third with their second.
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

// The reverse of CountBefore: number goes down only at a match, so 0 finds the first match and 2
// the third. Both need the same kind of match, or the count leads to another item.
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

// What a merge takes for the same preset. Those without a name are the same when they hold the same; no name begins
// like a document.
std::string GetMergeKey(const YXMLItem& preset)
{
    if (preset.HasAttribute("name"))
        return "name " + preset.GetCachedAttribute().ToLower().ToStdString();
    // The exchange number is taken out of a copy, or a nameless preset that came by exchange would
    // not match the same one without a number.
    YXMLItem content = preset;
    content.RemoveAttribute("ExchangeIndex");
    return content.SaveToString().ToStdString();
}

YXMLItem& AddCopy(YXMLItem& target, const YXMLItem& item)
{
    return target.AddSubItem(std::make_unique<YXMLItem>(item));
}

// Whether reading it would hold up the editor. A curve of 10,000 points has a tenth of that.
bool IsTooLarge(YMemoryStream& document)
{
    // GetCurrentData must point at the first byte, and the stream stands at its end after writing.
    // GetPresetContent relies on this as well: it loads the document from here without a seek of
    // its own.
    document.Seek(0, YStream::FromBeginning);
    const uint8_t* const bytes = document.GetCurrentData();
    const int64_t size = document.GetSize();
    return size >= LargestPreset ||
           std::count_if(bytes, bytes + size, [](uint8_t byte) { return byte == '<' || byte == '='; }) > MostParts;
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

std::vector<std::unique_ptr<YXMLItem>> TakeItems(YXMLItem& folder)
{
    std::vector<std::unique_ptr<YXMLItem>> items(static_cast<size_t>(folder.GetSubItemCount()));
    // The last one leaves without moving the others.
    for (auto item = items.rbegin(); item != items.rend(); ++item)
        *item = folder.DetachSubItem(folder.GetSubItemCount() - 1);
    return items;
}

bool UnpackPreset(const YXMLItem& preset, int64_t limit, YStream& document)
{
    // Digits become bytes, and bytes the document when they are deflated. The second digit tells:
    // '<' is 3C in hexadecimal, while a zlib header for deflate has 8 there, as in 78.
    YMemoryStream digits(preset.GetText().ToUTF8(false));
    YHexaStream bytes(digits);
    YZLibStream inflated(bytes, YZLibStream::Direction::Decompress);
    // Others write it plain. No document begins with the mark of deflated bytes.
    const bool isDeflated = preset.GetText().Length() > 1 && preset.GetText()[1] == '8';
    YStream& source = isDeflated ? static_cast<YStream&>(inflated) : bytes;
    char block[4096];
    // Only a short block proves the end. With a limit of 4,096, one full block is written and the
    // answer is false even if nothing follows it.
    for (int64_t size = 0; size < limit; size += sizeof block) {
        const int count = source.Read(block, sizeof block);
        document.Write(block, count);
        if (count < static_cast<int>(sizeof block))
            return true;
    }
    return false;
}

YXMLItem GetPresetContent(const YXMLItem& preset)
{
    if (!preset.HasAttribute("compressed"))
        return preset;
    YMemoryStream document;
    if (!UnpackPreset(preset, LargestPreset, document) || IsTooLarge(document))
        throw YException(Translate("Source compressed stream has invalid content."), YException::InvalidData);
    YXMLItem content;
    content.Load(document);
    return content;
}

bool IsPresetTooLarge(const YXMLItem& preset)
{
    // Two digits make a byte, so 8,388,608 digits reach the limit. That measures the packed bytes;
    // GetPresetContent bounds what comes out of them.
    if (preset.HasAttribute("compressed"))
        return preset.GetText().Length() / 2 >= LargestPreset;
    YMemoryStream document;
    preset.Save(document);
    return IsTooLarge(document);
}

int CompressPresets(YXMLItem& root)
{
    YPresetItems presets;
    CollectPresetItems(root, presets);
    int count = 0;
    for (YXMLItem* preset : presets) {
        if (!preset->HasAttribute("name"))
            return 0;
        // GetCachedAttribute takes no name and belongs to the HasAttribute before it, so it must
        // be read before the next attribute is asked for.
        const YString name = preset->GetCachedAttribute();
        if (preset->HasAttribute("compressed"))
            continue;
        const YXMLItem content = *preset;
        YMemoryStream document;
        content.Save(document);
        if (IsTooLarge(document)) // it could never be read again
            continue;
        preset->Clear();
        preset->SetAttribute("name", name);
        // Otherwise what came from others would count as the person's own.
        if (content.HasAttribute("ExchangeIndex"))
            preset->SetAttribute("ExchangeIndex", content.GetCachedAttribute());
        preset->SetAttribute("compressed", "1");
        preset->WriteHexData(document, true);
        ++count;
    }
    return count;
}

void ReplacePresetSettings(YXMLItem& preset, const YXMLItem& settings)
{
    // No "compressed" mark is carried over from the old preset: with it, the text of the new
    // settings would be read as digits.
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
    // Climbing puts each folder in front of those below it, and the root is left out because it
    // has no parent. For the second of two neighbours named Bass, the step is {Bass, 1}.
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
    // The scope is needed because the enumerator of the same name hides the function inside the
    // class. The folder's path has matched already, so only what it holds is compared, and without
    // content_ its existence is enough.
    return !content_ || ::HoldsTheSame(*folder, *content_) ? folder : nullptr;
}

std::unique_ptr<YXMLItem> ChangePresetsFile(const YString& path, const YString& rootName,
                                            const std::function<bool(YXMLItem& root)>& change)
{
    YSettingsFile file(path, rootName, YSettingsFile::IsFailure);
    if (change(*file.root)) {
        CompressPresets(*file.root);
        file.Save();
    }
    // root is a member, so it has to be moved out explicitly. The tree itself stays where it is,
    // and pointers to folders and presets that the change took from it remain good for the caller.
    return std::move(file.root);
}

int MergePresetTrees(YXMLItem& target, const YXMLItem& source, int64_t exchangeIndex)
{
    // Only what was there before counts: two new presets may share a name.
    std::unordered_set<std::string> presets;
    YXMLItem::Iterator ourPresets(target, PresetElement);
    while (const YXMLItem* item = ourPresets.Next())
        presets.insert(GetMergeKey(*item));
    std::unordered_map<std::string, YXMLItem*> folders;
    YXMLItem::Iterator ourFolders(target, FolderElement);
    while (YXMLItem* item = ourFolders.Next())
        folders.emplace(item->GetAttribute("Name").ToLower().ToStdString(), item);

    int added = 0;
    YXMLItem::Iterator preset(source, PresetElement);
    while (const YXMLItem* item = preset.Next()) {
        if (presets.contains(GetMergeKey(*item)))
            continue;
        AddCopy(target, *item).SetAttributeInt("ExchangeIndex", exchangeIndex);
        ++added;
    }
    YXMLItem::Iterator folder(source, FolderElement);
    while (const YXMLItem* item = folder.Next()) {
        const auto same = folders.find(item->GetAttribute("Name").ToLower().ToStdString());
        if (same != folders.end()) {
            added += MergePresetTrees(*same->second, *item, exchangeIndex);
            continue;
        }
        // A folder unknown to the target comes whole, so all presets in it are numbered and
        // counted without a look at their names. One with three presets adds 3, one with none adds
        // 0.
        YPresetItems copies;
        CollectPresetItems(AddCopy(target, *item), copies);
        for (YXMLItem* copy : copies)
            copy->SetAttributeInt("ExchangeIndex", exchangeIndex);
        added += copies.Count();
    }
    return added;
}

int MergePresetsFile(const YString& targetPath, const YString& sourcePath, int exchangeIndex)
{
    YXMLItem source;
    source.LoadFromFile(sourcePath);
    int added = 0;
    ChangePresetsFile(targetPath, source.GetName(), [&](YXMLItem& target) {
        added = MergePresetTrees(target, source, exchangeIndex);
        // Nothing new means no write, and that includes new folders without presets, as they don't
        // count.
        return added > 0;
    });
    return added;
}
