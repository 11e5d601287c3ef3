// Folders of presets as files of their own, to be kept or passed on.

#include "core/exception.h"
#include "core/format.h"
#include "gui/background_work.h"
#include "gui/window_descriptor.h"
#include "presets/preset_file.h"
#include "presets/preset_items.h"
#include "presets/preset_window.h"
#include "streams/file_stream.h"
#include "widgets/dialog_link.h"

#include <algorithm>

namespace {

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
    folder->LoadFromFile(path);
    const bool isEmpty = folder->GetSubItemCount() == 0;
    KeepPresets(*folder);
    if (!isEmpty && folder->GetSubItemCount() == 0)
        throw YException(Translate(NoPresets));
    CompressPresets(*folder); // not while others wait for the settings
    return folder;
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

// An empty folder is fine, presets of another owner aren't.
bool YPresetWindow::CanImport(const YXMLItem& folder) const
{
    YPresetItems presets;
    CollectPresetItems(folder, presets);
    if (presets.Count() == 0)
        return IsFolderFile(folder);
    return std::any_of(presets.begin(), presets.end(), [this](const YXMLItem* preset) {
        return YPresetListItem::Create(manager_.GetTarget(), *preset) != nullptr;
    });
}

void YPresetWindow::ImportFolder()
{
    const YPresetPlace place(GetSelectedFolder().element, YPresetPlace::HoldsTheSame);
    const std::optional<YString> path = ChooseFile(false, "Import preset directory");
    if (!path)
        return;
    const auto imported = std::make_shared<std::unique_ptr<YXMLItem>>();
    YBackgroundWork reading([imported, path] { *imported = ReadFolderFile(*path); });
    const YControlWatch self = this;
    if (!reading.Wait(*this) || !self || !GetDescriptor()->IsOpen())
        return;
    reading.ThrowFailure();
    YXMLItem& folder = **imported;
    if (!CanImport(folder))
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
        return &root;
    });
}
