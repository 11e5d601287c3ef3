/*
 * Offers entries with a number each, arranged in groups: a tree chooses the group and a list
 * beside it shows its entries. Without groups a single list takes the place of both. AddItem only
 * records entries and adds groups to the tree; Refresh fills the lists from entries_, and
 * UpdateVisibleRect switches between the two layouts.
 */
#include "widgets/string_list.h"

#include "core/exception.h"
#include "widgets/dialog_buttons.h"

#include <algorithm>

YStringListBoxWithTree::YStringListBoxWithTree(YControl* parent, const YString& name, const YString& rootCaption)
    : YContainer(parent, name)
{
    splitter_ = &Add<YSplitter>("splitter");
    splitter_->SetCellCount(2, 1);
    tree_ = &splitter_->Add<YTreeControl>("tree");
    tree_->selectsFirstItem = false;
    tree_->minimalClientSize = {200, 200};
    tree_->SetRoot(std::make_unique<YTreeControlItem>(YSharedContentData(rootCaption, YTextLayout::OneLine)));
    tree_->OnSelectionChanged.AddHandler(*this, &YStringListBoxWithTree::HearTree);
    list_ = &splitter_->Add<YListBox>("list");
    list_->minimalClientSize = {200, 200};
    singleList_ = &Add<YListBox>("listsingle");
    singleList_->minimalClientSize = {300, 200};
    for (YListBox* const list : {list_, singleList_})
        list->OnLeftDoubleClick.AddHandler(*this, &YStringListBoxWithTree::HearDoubleClick);
    splitter_->SetCellControl(0, 0, tree_);
    splitter_->SetCellControl(1, 0, list_);
    singleList_->SetVisible(false);
    SetClientControl(splitter_);
}

void YStringListBoxWithTree::AddItem(const YStringList& path, int value)
{
    if (path.IsEmpty())
        return;
    YTreeControlItem* group = tree_->GetRoot();
    // The last part of the path is the entry's text, those before it are nested groups: {"A", "B",
    // "C"} puts C into B within A. A path of one part belongs to the root.
    const int last = path.Count() - 1;
    for (int i = 0; i < last; ++i) {
        if (YTreeControlItem* const known = group->FindChildByText(path[i])) {
            group = known;
            continue;
        }
        group = &group->Append(YSharedContentData(path[i], YTextLayout::OneLine));
        tree_->Refresh();
    }
    // Entries point to tree items, so an item must stay in the tree as long as an entry refers to
    // it.
    entries_.push_back({group, path[last], value});
}

void YStringListBoxWithTree::SelectItem(int value)
{
    const auto entry =
        std::find_if(entries_.begin(), entries_.end(), [value](const Entry& each) { return each.value == value; });
    // Thrown before the tree or the lists change. Among equal values the first entry counts.
    if (entry == entries_.end())
        throw YException("Unknown item to set.");
    // The group must be selected before Refresh, which fills the lists from it.
    tree_->SetSelectedItem(entry->group);
    Refresh();
    // The index in the list is the number of earlier entries in the same group: for groups A, B, A
    // the third entry is at 1.
    const auto place =
        std::count_if(entries_.begin(), entry, [&](const Entry& each) { return each.group == entry->group; });
    for (YListBox* const list : {list_, singleList_})
        list->SetSelectedIndex(static_cast<int>(place));
}

std::optional<int> YStringListBoxWithTree::GetSelectedValue() const
{
    // The cast relies on Refresh, which appends no other type of item.
    const auto* const item = static_cast<const YStringListBoxItem*>(GetShownList().GetSelectedItem());
    return item ? std::optional(item->number) : std::nullopt;
}

void YStringListBoxWithTree::UpdateVisibleRect()
{
    const bool hasGroups = !tree_->GetRoot()->GetChildren().empty();
    // The splitter's visibility remembers which layout is in use, so the switch happens only when
    // the first group appears or the last goes.
    if (splitter_->IsVisible() != hasGroups) {
        splitter_->SetVisible(hasGroups);
        singleList_->SetVisible(!hasGroups);
        SetClientControl(hasGroups ? static_cast<YControl*>(splitter_) : singleList_);
        Refresh();
    }
    YContainer::UpdateVisibleRect();
}

void YStringListBoxWithTree::Refresh()
{
    const bool hasGroups = !tree_->GetRoot()->GetChildren().empty();
    // With groups but nothing selected this is null, which matches no entry, and the lists stay
    // empty.
    const YTreeControlItem* const group = hasGroups ? tree_->GetSelectedItem() : tree_->GetRoot();
    for (YListBox* const list : {list_, singleList_}) {
        list->RemoveAllItems();
        for (const Entry& entry : entries_) {
            if (entry.group == group)
                list->Append<YStringListBoxItem>(entry.text, entry.value);
        }
        list->Refresh();
    }
}

void YStringListBoxWithTree::HearDoubleClick(const YOnClickParams& params)
{
    // Only as a window of its own does a double click end it; inside another control it does
    // nothing here.
    if (!GetParent() && GetShownList().IsOnSelectedItem(params))
        EndModal(1);
}

YStringListBoxWithTreeWindow::YStringListBoxWithTreeWindow(const YString& name, const YString& caption,
                                                           const YString& rootCaption)
    : YStringListBoxWithTree(nullptr, name, rootCaption)
{
    InitWindow(nullptr, caption, false, {0, 0}, {1, 1});
    YDialogButtons::CreateOkCancel(*this);
}
