// Folders of presets as files of their own, to be kept or passed on.

#include "core/exception.h"
#include "core/format.h"
#include "gui/background_work.h"
#include "gui/window_descriptor.h"
#include "presets/preset_file.h"
#include "presets/preset_head.h"
#include "presets/preset_items.h"
#include "presets/preset_window.h"
#include "streams/file_stream.h"
#include "widgets/dialog_link.h"

#include <algorithm>
#include <map>
#include <string>

namespace {

// One for each set of names: very many presets have few of these, and values don't tell whose they are.
using PresetHeads = std::map<std::string, YXMLItem>;

constexpr int64_t LargestFile = int64_t{128} << 20;
constexpr const char* NoPresets = "The file does not contain any presets for this list.";

bool IsElement(const YXMLItem& item, const char* name)
{
    return YString::CompareNoCase(item.GetName(), name) == 0;
}

// People may choose any file: only what belongs to presets is taken.
void KeepPresets(YXMLItem& folder)
{
    for (std::unique_ptr<YXMLItem>& item : TakeItems(folder)) {
        const bool isFolder = IsElement(*item, "Directory");
        if (isFolder)
            KeepPresets(*item);
        if (isFolder || (IsElement(*item, "preset") && !IsPresetTooLarge(*item)))
            folder.AddSubItem(std::move(item));
    }
}

// What an export writes.
bool IsFolderFile(const YXMLItem& root)
{
    return IsElement(root, "Directory") || root.GetName().FindNoCase("presets") >= 0;
}

std::unique_ptr<YXMLItem> ReadFolderFile(const YString& path)
{
    if (YStdFileStream(path, YFileMode::Read).GetSize() > LargestFile)
        throw YException(Translate(NoPresets));
    auto folder = std::make_unique<YXMLItem>();
    if (folder->LoadFromFile(path) == YXMLItem::Extent::Beginning)
        ThrowInvalidFileContents("No ending delimiter found.");
    const bool isEmpty = folder->GetSubItemCount() == 0;
    KeepPresets(*folder);
    if (!isEmpty && folder->GetSubItemCount() == 0)
        throw YException(Translate(NoPresets));
    return folder;
}

// A damaged preset counts with an empty one.
PresetHeads CollectHeads(const YXMLItem& folder)
{
    PresetHeads heads;
    YPresetItems presets;
    CollectPresetItems(folder, presets);
    for (const YXMLItem* preset : presets) {
        YXMLItem head;
        Guarded("CollectHeads", [&] { head = GetPresetHead(*preset); });
        std::string names;
        for (int i = 0; i < head.GetAttributes().Count(); ++i)
            names += head.GetAttributes()[i]->name.ToStdString() + ' ';
        for (int i = 0; i < head.GetSubItemCount(); ++i)
            names += '<' + head.GetSubItem(i).GetName().ToStdString();
        heads.try_emplace(std::move(names), head);
    }
    return heads;
}

} // namespace

std::optional<YString> YPresetWindow::ChooseFile(bool saving, const char* caption)
{
    if (!DialogLink.chooseFile)
        return std::nullopt;
    const YControlWatch self = this;
    YFileType type = {Translate("Preset directories"), {}};
    type.extensions.Add("ypresets");
    std::optional<YString> path = DialogLink.chooseFile(*this, saving, Translate(caption), {type}, "ExportPresets");
    return self && GetDescriptor()->IsOpen() ? path : std::nullopt;
}

void YPresetWindow::ExportFolder()
{
    const YXMLItem folder = GetSelectedFolder().element; // as it is shown now
    if (const std::optional<YString> path = ChooseFile(true, "Export preset directory"))
        folder.SaveToFile(*path);
}

void YPresetWindow::ImportFolder()
{
    const YPresetPlace place(GetSelectedFolder().element, YPresetPlace::HoldsTheSame);
    const std::optional<YString> path = ChooseFile(false, "Import preset directory");
    if (!path)
        return;
    const auto imported = std::make_shared<std::unique_ptr<YXMLItem>>();
    const auto heads = std::make_shared<PresetHeads>();
    YBackgroundWork reading([imported, heads, path] {
        *imported = ReadFolderFile(*path);
        *heads = CollectHeads(**imported);
        CompressPresets(**imported); // not while others wait for the settings
    });
    const YControlWatch self = this;
    if (!reading.Wait(*this) || !self || !GetDescriptor()->IsOpen())
        return;
    reading.ThrowFailure();
    YXMLItem& folder = **imported;
    // One preset of the owner's is enough: its neighbours may be damaged. An empty folder is fine as well.
    const bool fits = heads->empty() ? IsFolderFile(folder)
                                     : std::any_of(heads->begin(), heads->end(),
                                                   [this](const auto& head) { return manager_.Keeps(head.second); });
    if (!fits)
        throw YException(Translate(NoPresets));

    if (!Ask("This function will replace remove all presets in selected directory and replace them with presets loaded "
             "from the file. Are you sure you want to continue?"))
        return;
    Change([&](YXMLItem& root) -> const YXMLItem* {
        YXMLItem* const target = place.Find(root);
        if (!target)
            return nullptr;
        target->ClearSubitems();
        for (std::unique_ptr<YXMLItem>& item : TakeItems(folder))
            target->AddSubItem(std::move(item));
        return target; // a second file is not to replace all folders
    });
}
