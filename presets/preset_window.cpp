/*
 * Shows the folders of a preset document as a tree and the presets of the selected folder as a
 * list. document_ owns the nodes that tree, list and current_ point into, so a newly read document
 * comes in through ShowDocument, which renews them together. Selecting a folder ends in FillList,
 * which rebuilds the list and then the state of the buttons. When an exchange is due, ShowModeless
 * starts it in the background; OnTimer waits for its end and shows the file again if presets were
 * fetched.
 */
#include "presets/preset_window.h"

#include "core/exception.h"
#include "core/format.h"
#include "gui/band_layouts.h"
#include "gui/control_style.h"
#include "plugin/configuration.h"
#include "presets/preset_exchange.h"
#include "presets/preset_file.h"
#include "presets/preset_items.h"
#include "widgets/button.h"
#include "widgets/dialog_buttons.h"
#include "widgets/dialog_link.h"
#include "widgets/splitter.h"

#include <algorithm>

namespace {

constexpr YSize LeastListSize = {150, 300};
constexpr int ColumnGap = 10;
constexpr int ExchangeCheckPeriod = 200; // milliseconds

} // namespace

// A row of the button tables below. EnableButtons compares need with what is shown; command is
// kept beside the button in buttons_.
struct YPresetWindow::ButtonLook {
    const char* name;
    const char* caption;
    YStdIcon icon;
    Command command;
    Need need;
    const char* help;
};

YPresetWindow::YPresetWindow(YPresetManagerBase& manager, YControl& owner)
    : YWindow(&owner, manager.GetOwnerName() + "presets", Translate("Presets")), manager_(manager)
{
    SetHelpText(Translate("<name>Preset management window</name> provides management for your presets."));
    // Comes first, as the tree is built from the document.
    ReadFile();

    YDialogButtons::CreateClose(*this);
    YSplitter& splitter = Add<YSplitter>("splitter");
    splitter.SetCellCount(2, 1);
    SetClientControl(&splitter);
    AddFolderTree(splitter);
    AddPresetList(splitter);
    splitter.SetCellControl(0, 0, tree_);
    splitter.SetCellControl(1, 0, list_);

    current_ = manager.FindCurrentPreset(*document_);
    // Through SelectFolder this also fills the list, which the other branch does itself.
    if (current_)
        SelectPreset(*current_);
    else
        FillList();
}

void YPresetWindow::ReadFile()
{
    try {
        document_ = manager_.ReadFile();
    } catch (const YException& exception) {
        // Kept until ShowModeless, when there is a window to show it on. The empty document lets
        // tree and list be built as usual.
        failure_ = exception.message;
        document_ = std::make_unique<YXMLItem>();
    }
}

void YPresetWindow::ShowModeless(YControl* owner)
{
    // The base may close and destroy this window while showing it; then no member may be touched
    // any more.
    const YControlWatch self = this;
    YWindow::ShowModeless(owner);
    if (!self)
        return;
    // It was selected before the list had its size.
    list_->ScrollTo(0);
    list_->EnsureItemVisible(list_->GetSelectedIndex());
    // After a failure no exchange begins, so the unreadable file is left alone.
    if (!failure_.IsEmpty())
        return DialogLink.showError(*this, failure_);
    BeginExchange();
}

void YPresetWindow::BeginExchange()
{
    if (manager_.exchangeAddress.IsEmpty() || !YPluginConfiguration::GetOnlinePresetExchange() ||
        !IsPresetExchangeDue(*document_, manager_.exchangeDays))
        return;
    const YPresetExchange exchange = {manager_.GetPresetsFilePath(), manager_.GetOwnerName(), manager_.exchangeAddress};
    fetched_ = std::make_shared<YShared<int>>(0);
    // The work gets a copy of exchange and a share in the counter, nothing of the window itself,
    // so its thread needs no window. No result counts as 0.
    exchange_ = std::make_unique<YBackgroundWork>([exchange, fetched = fetched_] {
        YShared<int> step = 0;
        *fetched = exchange.Run(step).value_or(0);
    });
    SetTimer(ExchangeCheckPeriod);
}

void YPresetWindow::OnTimer()
{
    if (!exchange_ || !exchange_->HasEnded())
        return;
    // Dropped at the first tick after the end, so what follows runs once per exchange.
    exchange_.reset();
    StopTimer();
    if (*fetched_ == 0)
        return;
    // A file that can't be read now stays as it is shown.
    Guarded("YPresetWindow::OnTimer", [this] {
        std::unique_ptr<YXMLItem> document = manager_.ReadFile();
        const YXMLItem* const selected = GetSelectedPreset();
        // Pointers into the old document mean nothing in the new one, so the selected preset is
        // looked up by its place. Null makes ShowDocument fall back to the folder.
        const YXMLItem* const found = selected ? YPresetPlace(*selected).Find(*document) : nullptr;
        ShowDocument(std::move(document), found);
    });
}

void YPresetWindow::AddButton(YControl& parent, YLayout& row, const ButtonLook& look)
{
    YButton& button = parent.Add<YButton>(look.name, YSharedContentData(Translate(look.caption), look.icon));
    button.SetHelpText(Translate(look.help));
    button.isTabStop = false;
    // These buttons share one handler; buttons_ holds what tells them apart.
    button.OnClick.AddHandler(*this, &YPresetWindow::HearButton);
    row.AddControl(button);
    buttons_.push_back({&button, look.command, look.need});
}

void YPresetWindow::AddFolderTree(YControl& splitter)
{
    tree_ = &splitter.Add<YTreeControl>("tree");
    tree_->SetCaption(Translate("Folders"), YCaptionType::Small);
    tree_->SetHelpText(Translate(
        "<name>Folders tree</name> lets you organize your presets into any number of folders. Use the buttons "
        "in the bottom to create, rename or delete subfolders."));
    tree_->SetRoot(YPresetFolder::BuildTree(*document_));
    tree_->SetSelectedItem(tree_->GetRoot());
    // Attached after the first selection: HearFolder fills list_, which is still null here.
    tree_->OnSelectionChanged.AddHandler(*this, &YPresetWindow::HearFolder);

    static constexpr ButtonLook Buttons[] = {
        {"add", "Add", YStdIcon::Add, &YPresetWindow::AddFolder, Need::Nothing,
         "<name>Add</name> makes a new folder inside the selected one."},
        {"rename", "Rename", YStdIcon::Process, &YPresetWindow::RenameFolder, Need::Subfolder,
         "<name>Rename</name> gives the selected folder another name."},
        {"delete", "Delete", YStdIcon::Delete, &YPresetWindow::DeleteFolder, Need::Subfolder,
         "<name>Delete</name> deletes the selected folder with all presets and folders in it."},
        {"export", "Export", YStdIcon::Save, &YPresetWindow::ExportFolder, Need::Nothing,
         "<name>Export</name> writes the selected folder with all it holds into a file, to keep it safe or to pass it "
         "on."},
        {"import", "Import", YStdIcon::Load, &YPresetWindow::ImportFolder, Need::Nothing,
         "<name>Import</name> replaces all that the selected folder holds by the presets of an exported file. To keep "
         "both, add a new folder first."},
    };
    YLayout& row = tree_->AddLayout<YLayoutBottom>();
    for (const ButtonLook& look : Buttons)
        AddButton(*tree_, row, look);
}

void YPresetWindow::AddPresetList(YControl& splitter)
{
    list_ = &splitter.Add<YListBox>("listbox");
    list_->SetCaption(Translate("Presets"), YCaptionType::Small);
    list_->SetHelpText(
        Translate("<name>Presets list</name> contains all presets available in selected folder. "
                  "<control>Double-click</control> or a preset or use <control>Load</control> button to load a preset. "
                  "Use buttons in the bottom of the list to perform additional changes."));
    list_->itemHeight = YListBox::HeightOfContent;
    list_->computesColumnCount = true;
    list_->minimalClientSize = LeastListSize;
    list_->OnLeftDoubleClick.AddHandler(*this, &YPresetWindow::HearDoubleClick);
    list_->OnItemActivate.AddHandler(*this, &YPresetWindow::HearReturn);
    list_->SetFocus();

    static constexpr ButtonLook Buttons[] = {
        {"load", "Load", YStdIcon::Load, &YPresetWindow::LoadPreset, Need::Preset,
         "<name>Load</name> replaces the current settings by the selected preset."},
        {"add", "Add", YStdIcon::Add, &YPresetWindow::AddPreset, Need::Nothing,
         "<name>Add</name> keeps the current settings as a new preset in the selected folder."},
        {"replace", "Replace", YStdIcon::Process, &YPresetWindow::ReplacePreset, Need::Preset,
         "<name>Replace</name> keeps the current settings in the selected preset, in place of what it held."},
        {"delete", "Delete", YStdIcon::Delete, &YPresetWindow::DeletePreset, Need::Preset,
         "<name>Delete</name> deletes the selected preset."},
    };
    YLayout& row = list_->AddLayout<YLayoutBottom>();
    for (const ButtonLook& look : Buttons)
        AddButton(*list_, row, look);
}

// The stored folder first, then the stored place in its list. The current preset counts more than both.
void YPresetWindow::LoadState(const YXMLItem& element)
{
    const YControlWatch self = this;
    // The stored state is loaded twice. With the list left out, the tree gets its folder and
    // FillList shows that folder's presets; with the tree left out, the list then gets its place
    // among them. In one go, the place could be applied to the presets of another folder.
    list_->savesState = false;
    YWindow::LoadState(element);
    if (!self)
        return;
    list_->savesState = true;
    FillList();
    tree_->savesState = false;
    YWindow::LoadState(element);
    if (!self)
        return;
    tree_->savesState = true;
    if (current_)
        SelectPreset(*current_);
    // From now on the stored state decides when this is called again.
    current_ = nullptr;
}

// --- What it shows

// Tree and list point into the old document: it goes last, and no event runs in between.
void YPresetWindow::ShowDocument(std::unique_ptr<YXMLItem> document, const YXMLItem* selected)
{
    // Remembers the selected folder while the old tree is there. What to show is the given node,
    // else this folder in the new document, else the root.
    const YPresetPlace place(GetSelectedFolder().element);
    if (!selected)
        selected = place.Find(*document);
    if (!selected)
        selected = document.get();
    auto root = YPresetFolder::BuildTree(*document);
    // Needs both trees, so it comes before SetRoot replaces the old one.
    root->TakeStates(static_cast<const YPresetFolder&>(*tree_->GetRoot()));
    current_ = nullptr;
    list_->RemoveAllItems();
    tree_->SetRoot(std::move(root));
    // Moving the pointer leaves the nodes where they are, so selected is still valid.
    document_ = std::move(document);
    if (YString::CompareNoCase(selected->GetName(), "preset") == 0)
        SelectPreset(*selected);
    else
        SelectFolder(*selected);
}

void YPresetWindow::SelectFolder(const YXMLItem& folder)
{
    YPresetFolder* const item = static_cast<YPresetFolder&>(*tree_->GetRoot()).Find(folder);
    // If the folder isn't found, this selects nothing, and GetSelectedFolder answers the root,
    // which FillList then shows.
    tree_->SetSelectedItem(item);
    if (item)
        tree_->EnsureItemVisible(*item);
    FillList();
}

void YPresetWindow::SelectPreset(const YXMLItem& preset)
{
    SelectFolder(*preset.GetParent());
    for (int i = 0; i < list_->GetItemCount(); ++i) {
        // Compares addresses, so preset must be a node of document_. One that got no list item
        // leaves the selection as the refilled list has it.
        if (&static_cast<YPresetListItem&>(list_->GetItem(i)).preset == &preset)
            list_->SetSelectedIndex(i);
    }
}

YPresetFolder& YPresetWindow::GetSelectedFolder() const
{
    YTreeControlItem* const selected = tree_->GetSelectedItem();
    return static_cast<YPresetFolder&>(selected ? *selected : *tree_->GetRoot());
}

const YXMLItem* YPresetWindow::GetSelectedPreset() const
{
    const YListBoxItem* const selected = list_->GetSelectedItem();
    return selected ? &static_cast<const YPresetListItem*>(selected)->preset : nullptr;
}

void YPresetWindow::FillList()
{
    // The owner draws its pictures: no lock is held yet.
    std::vector<std::unique_ptr<YPresetListItem>> items;
    int width = 0;
    const std::unique_ptr<YDrawer> drawer = list_->CreateDrawer();
    YXMLItem::Iterator presets(GetSelectedFolder().element, "preset");
    while (const YXMLItem* const preset = presets.Next()) {
        auto item = YPresetListItem::Create(manager_.GetTarget(), *preset);
        if (!item)
            continue;
        width = std::max(width, item->content->Measure(*drawer).width);
        items.push_back(std::move(item));
    }
    {
        const YSyncGuard guard = LockForChange();
        // Items are built and measured by now, so the lock is held only while the contents are
        // exchanged.
        list_->RemoveAllItems();
        for (auto& item : items)
            list_->AddItem(std::move(item));
        // The list scales it.
        constexpr int Percent = 100;
        // Takes the scale out beforehand: width 300 at 150 percent gives 300 * 100 / 150 + 10 =
        // 210. The lower bound of 1 keeps the divisor from being zero.
        list_->columnWidth = width * Percent / std::max(1, GetStyle().ScaleX(Percent)) + ColumnGap;
    }
    list_->Refresh();
    EnableButtons();
}

void YPresetWindow::EnableButtons()
{
    const bool hasSubfolder = GetSelectedFolder().GetParent() != nullptr;
    // Asks for items, not for a selected one, so with a filled list GetSelectedPreset may still be
    // null behind an enabled button.
    const bool hasPreset = list_->GetItemCount() > 0;
    for (const CommandButton& each : buttons_) {
        each.button->SetEnabled(each.need == Need::Nothing || (each.need == Need::Subfolder && hasSubfolder) ||
                                (each.need == Need::Preset && hasPreset));
    }
}
