#pragma once

#include "gui/panel.h"
#include "widgets/list_box.h"
#include "widgets/splitter.h"
#include "widgets/tree_control.h"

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

    YTreeControl& GetTree() const { return *tree_; }
    void AddText(YTreeControlItem& group, const YString& text);
    // In the order in which they were added; -1: none.
    int GetChosenText() const;

    void UpdateVisibleRect() override;
    // Fills the list with the texts of the selected group.
    void Refresh() override;

protected:
    YListBox& GetShownList() const;

private:
    struct Entry {
        YTreeControlItem* group;
        YString text;
    };

    void HearTree(const YOnNotifyParams&) { Refresh(); }
    void HearDoubleClick(const YOnClickParams&);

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
