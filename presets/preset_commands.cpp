// What the buttons of the preset window do.

#include "core/exception.h"
#include "core/format.h"
#include "gui/window_descriptor.h"
#include "presets/preset_file.h"
#include "presets/preset_items.h"
#include "presets/preset_window.h"
#include "widgets/button.h"
#include "widgets/dialog_link.h"

#include <algorithm>

// Every command of the buttons and the double click runs through here, so commands may simply
// throw to show a message. The window can be gone by the time the exception arrives, hence the
// watch.
void YPresetWindow::Run(Command command)
{
    const YControlWatch self = this;
    try {
        (this->*command)();
    } catch (const YException& exception) {
        if (self)
            DialogLink.showError(*self, exception.message);
    }
}

void YPresetWindow::HearButton(const YOnClickParams& params)
{
    const auto isSender = [&params](const CommandButton& each) { return each.button == params.sender; };
    const auto found = std::find_if(buttons_.begin(), buttons_.end(), isSender);
    if (found != buttons_.end())
        Run(found->command);
}

void YPresetWindow::HearDoubleClick(const YOnClickParams& params)
{
    if (list_->IsOnSelectedItem(params))
        Run(&YPresetWindow::LoadPreset);
}

// --- Questions

std::optional<YString> YPresetWindow::EnterText(const char* prompt, const YString& proposal)
{
    // The window can be closed or deleted while the question is open. Then the text is dropped as
    // if it had been cancelled, so that callers need to check only for a missing value.
    const YControlWatch self = this;
    std::optional<YString> text = DialogLink.enterText(*this, Translate(prompt), proposal);
    return self && GetDescriptor()->IsOpen() ? text : std::nullopt;
}

bool YPresetWindow::Ask(const char* question)
{
    const YControlWatch self = this;
    // The question comes first in the condition because the other two checks are about what
    // happened while it was open. A yes counts as no once the window is closed.
    return DialogLink.askQuestion(*this, Translate(question), true) && self && GetDescriptor()->IsOpen();
}

// --- Changes

const YXMLItem* YPresetWindow::Change(const std::function<const YXMLItem*(YXMLItem& root)>& change)
{
    // The change works on the root that the manager hands over, not on the tree in the window. It
    // answers the item to select afterwards, or null when its place is no longer found. That item
    // lies in the returned document, which therefore goes to ShowDocument together with it.
    const YXMLItem* shown = nullptr;
    std::unique_ptr<YXMLItem> document = manager_.ChangeFile([&](YXMLItem& root) {
        shown = change(root);
        return shown != nullptr;
    });
    // Shown in both cases: after a failed change people see what the presets are now, and then the
    // message.
    ShowDocument(std::move(document), shown);
    if (!shown)
        DialogLink.showError(*this, Translate("The presets have been changed meanwhile. Please check your selection."));
    return shown;
}

void YPresetWindow::EndWith(const YXMLItem& preset)
{
    // Before the window closes, as the preset lies in the document that the window shows.
    manager_.SetCurrentPreset(preset);
    EndModal(YWindowDescriptor::ClosedResult);
}

// --- Presets

void YPresetWindow::LoadPreset()
{
    const YXMLItem* const selected = GetSelectedPreset();
    if (!selected)
        return;
    if (!manager_.LoadPreset(*selected))
        throw YException(Translate(ForeignPreset));
}

void YPresetWindow::AddPreset()
{
    // The place is remembered instead of the element, because the change looks for the folder in
    // another tree. The same goes for the other commands.
    const YPresetPlace folder(GetSelectedFolder().element);
    std::optional<YString> name;
    if (manager_.GetTarget().HasNamedPresets()) {
        const YControlWatch self = this;
        name = EnterPresetName(*this, list_->GetItemCount() + 1);
        if (!name || !self || !GetDescriptor()->IsOpen())
            return;
    }
    YXMLItem preset("preset");
    // The settings are collected before the file is changed, so a target that has none to give
    // leaves it untouched.
    if (!manager_.GetTarget().StorePresetData(preset))
        return;
    if (name)
        preset.SetAttribute("name", *name);
    const YXMLItem* const stored = Change([&](YXMLItem& root) -> const YXMLItem* {
        YXMLItem* const parent = folder.Find(root);
        // A copy goes into the tree, and the answer is the stored one: EndWith needs the item in
        // the document, not the local preset.
        return parent ? &parent->AddSubItem(std::make_unique<YXMLItem>(preset)) : nullptr;
    });
    if (stored)
        EndWith(*stored);
}

void YPresetWindow::ReplacePreset()
{
    const YXMLItem* const selected = GetSelectedPreset();
    if (!selected)
        return;
    // Checked before the question, so nobody confirms a replacement that is then refused.
    if (!manager_.IsOwnPreset(*selected))
        throw YException(Translate(ForeignPreset));
    // From here on the selected item isn't used any more: the question may outlast the tree it
    // lies in.
    const YPresetPlace place(*selected);
    if (!Ask("Are you sure you want to replace selected preset?"))
        return;
    YXMLItem settings("preset");
    if (!manager_.GetTarget().StorePresetData(settings))
        return;
    const YXMLItem* const stored = Change([&](YXMLItem& root) {
        YXMLItem* const preset = place.Find(root);
        // Only the settings are exchanged in the item that was found; the item itself stays in its
        // folder.
        if (preset)
            ReplacePresetSettings(*preset, settings);
        return preset;
    });
    if (stored)
        EndWith(*stored);
}

void YPresetWindow::DeletePreset()
{
    const YXMLItem* const selected = GetSelectedPreset();
    if (!selected)
        return;
    const YPresetPlace place(*selected);
    if (!Ask("Are you sure you want to delete selected preset?"))
        return;
    Change([&place](YXMLItem& root) -> const YXMLItem* {
        YXMLItem* const preset = place.Find(root);
        if (!preset)
            return nullptr;
        // Asked for before the deletion, since the preset can't tell its parent afterwards. The
        // folder is what gets selected then.
        const YXMLItem* const folder = preset->GetParent();
        preset->DeleteFromParent();
        return folder;
    });
}

// --- Folders

void YPresetWindow::AddFolder()
{
    const YPresetPlace place(GetSelectedFolder().element);
    const std::optional<YString> name = EnterText("Enter name of the new folder", Translate("New folder "));
    if (!name)
        return;
    Change([&](YXMLItem& root) -> const YXMLItem* {
        YXMLItem* const parent = place.Find(root);
        if (!parent)
            return nullptr;
        YXMLItem& folder = parent->AddSubItem("Directory");
        folder.SetAttribute("Name", *name);
        return &folder;
    });
}

void YPresetWindow::RenameFolder()
{
    const YXMLItem& selected = GetSelectedFolder().element;
    // The element without a parent is the root, which stands for the whole collection and has no
    // name to change.
    if (!selected.GetParent())
        return;
    const YPresetPlace place(selected);
    const std::optional<YString> name = EnterText("Enter new name of the folder", selected.GetAttribute("Name"));
    if (!name)
        return;
    Change([&](YXMLItem& root) {
        YXMLItem* const folder = place.Find(root);
        if (folder)
            folder->SetAttribute("Name", *name);
        return folder;
    });
}

void YPresetWindow::DeleteFolder()
{
    const YXMLItem& selected = GetSelectedFolder().element;
    // The root can't be deleted; that would take the whole document along.
    if (!selected.GetParent())
        return;
    // Unlike for a rename, the place is taken with HoldsTheSame: the answer covers what lies in
    // the folder, not just the folder itself.
    const YPresetPlace place(selected, YPresetPlace::HoldsTheSame);
    if (!Ask("Are you sure you want to delete selected folder including all presets and subfolders?"))
        return;
    Change([&place](YXMLItem& root) -> const YXMLItem* {
        YXMLItem* const folder = place.Find(root);
        if (!folder)
            return nullptr;
        const YXMLItem* const parent = folder->GetParent();
        folder->DeleteFromParent();
        return parent;
    });
}
