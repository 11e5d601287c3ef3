#include "widgets/string_list.h"

#include "widgets/dialog_buttons.h"

YStringListBoxWithTree::YStringListBoxWithTree(YControl* parent, const YString& name, const YString& rootCaption)
    : YContainer(parent, name)
{
    splitter_ = &Add<YSplitter>("splitter");
    splitter_->SetCellCount(2, 1);
    tree_ = &splitter_->Add<YTreeControl>("tree");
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

void YStringListBoxWithTree::AddText(YTreeControlItem& group, const YString& text)
{
    entries_.push_back({&group, text});
}

YListBox& YStringListBoxWithTree::GetShownList() const
{
    return singleList_->IsVisible() ? *singleList_ : *list_;
}

int YStringListBoxWithTree::GetChosenText() const
{
    const auto* const item = static_cast<const YStringListBoxItem*>(GetShownList().GetSelectedItem());
    return item ? item->number : -1;
}

void YStringListBoxWithTree::UpdateVisibleRect()
{
    const bool hasGroups = tree_->GetRoot() && !tree_->GetRoot()->GetChildren().empty();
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
    const YTreeControlItem* const group = tree_->GetSelectedItem() ? tree_->GetSelectedItem() : tree_->GetRoot();
    YListBox& list = GetShownList();
    list.RemoveAllItems();
    for (size_t i = 0; i < entries_.size(); ++i) {
        if (entries_[i].group == group)
            list.Append<YStringListBoxItem>(entries_[i].text, static_cast<int>(i));
    }
    list.Refresh();
}

void YStringListBoxWithTree::HearDoubleClick(const YOnClickParams&)
{
    if (GetShownList().GetSelectedItem() && !GetParent())
        EndModal(1);
}

YStringListBoxWithTreeWindow::YStringListBoxWithTreeWindow(const YString& name, const YString& caption,
                                                           const YString& rootCaption)
    : YStringListBoxWithTree(nullptr, name, rootCaption)
{
    InitWindow(nullptr, caption, false, {0, 0}, {1, 1});
    YDialogButtons::CreateOkCancel(*this);
}
