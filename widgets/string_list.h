#pragma once

#include "gui/panel.h"
#include "widgets/list_box.h"
#include "widgets/splitter.h"
#include "widgets/tree_control.h"

#include <optional>
#include <vector>

// A plain text in a list, with a number of its owner's.
class YStringListBoxItem final : public YListBoxItem {
public:
    explicit YStringListBoxItem(const YString& text, int number = 0)
        : YListBoxItem(YSharedContentData(text, YTextLayout::OneLine)), number(number)
    {
    }
    int number;
};

// One text out of many that are grouped under the items of a tree. Without groups there is only a list.
class YStringListBoxWithTree : public YContainer {
public:
    YStringListBoxWithTree(YControl* parent, const YString& name, const YString& rootCaption);

    // The last part is the text; those before it are the groups that lead to it.
    void AddItem(const YStringList& path, int value);
    // Throws when there is none with the value.
    void SelectItem(int value);
    // Nothing while no group is selected.
    std::optional<int> GetSelectedValue() const;

    void UpdateVisibleRect() override;
    // Fills the list with the texts of the selected group.
    void Refresh() override;

private:
    struct Entry {
        YTreeControlItem* group;
        YString text;
        int value;
    };

    YListBox& GetShownList() const { return singleList_->IsVisible() ? *singleList_ : *list_; }

    void HearTree(const YOnNotifyParams&) { Refresh(); }
    void HearDoubleClick(const YOnClickParams& params);

    YSplitter* splitter_;
    YTreeControl* tree_;
    YListBox* list_;
    YListBox* singleList_;
    std::vector<Entry> entries_;
};

// The same as a dialog: 1 when a text was chosen.
class YStringListBoxWithTreeWindow final : public YStringListBoxWithTree {
public:
    YStringListBoxWithTreeWindow(const YString& name, const YString& caption, const YString& rootCaption);
};
