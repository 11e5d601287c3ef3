#pragma once

#include "gui/control.h"

#include <memory>
#include <vector>

class YScrollBar;
class YTreeControl;

// A row of a tree with all that is below it.
class YTreeControlItem {
public:
    using Children = std::vector<std::unique_ptr<YTreeControlItem>>;

    explicit YTreeControlItem(const YSharedContentData& content = {}) : content(content) {}
    virtual ~YTreeControlItem();
    YTreeControlItem(const YTreeControlItem&) = delete;
    YTreeControlItem& operator=(const YTreeControlItem&) = delete;

    // Names it in stored states and look-ups.
    virtual YString GetText() const { return content->GetText(); }
    virtual YSharedContentData GetContent(const YTreeControl& /*tree*/) const { return content; }
    // Trees that come from elsewhere read their children now.
    virtual const Children& GetChildren() { return children_; }
    const Children& GetKnownChildren() const { return children_; }
    // Without an expander.
    virtual bool IsLeaf() { return GetChildren().empty(); }
    // Drops what can be read again. Only the tree calls it: its rows may show the children.
    virtual void Forget() {}

    template<class Item = YTreeControlItem, class... Args>
    Item& Append(Args&&... args)
    {
        return static_cast<Item&>(Add(std::make_unique<Item>(std::forward<Args>(args)...)));
    }
    YTreeControlItem& Add(std::unique_ptr<YTreeControlItem> child);
    // The exact text, else one that differs in case; null: none.
    YTreeControlItem* FindChildByText(const YString& text);

    YTreeControlItem* GetParent() const { return parent_; }
    int GetDepth() const { return depth_; }
    bool IsLastChild() const;
    bool IsInside(const YTreeControlItem& ancestor) const; // or the same
    // Answers the last one in there that is marked as selected.
    YTreeControlItem* LoadFromXml(const YXMLItem& element);

    YSharedContentData content;
    YCheckBoxState check = YCheckBoxState::Off;
    bool hasCheckBox = true;
    bool isEnabled = true;
    bool isOpen = true;

protected:
    Children& ChangeChildren() { return children_; }

private:
    friend class YTreeControl;

    Children children_;
    YTreeControlItem* parent_ = nullptr;
    int depth_ = 0;
    int place_ = 0; // among its parent's children
    int row_ = -1;  // in the tree; -1: closed in
};

// A tree of items, one in each row. Items of a shown tree leave it through RemoveItem and SetRoot.
class YTreeControl : public YControl {
public:
    static constexpr int HeightOfStyle = 0;

    explicit YTreeControl(YControl* parent, const YString& name = {});
    ~YTreeControl() override;

    void LoadFromXml(const YXMLItem& element) override;
    bool SaveState(YXMLItem& element) override;
    void LoadState(const YXMLItem& element) override;

    // --- Items
    // Selection and view begin anew. Null empties the tree.
    void SetRoot(std::unique_ptr<YTreeControlItem> root);
    YTreeControlItem* GetRoot() const { return root_.get(); }
    // The selection goes to the row above it.
    void RemoveItem(YTreeControlItem& item, bool notify = false);
    // Those that come from elsewhere have changed there, or don't show any more. If one was selected, the item is now.
    void ForgetChildren(YTreeControlItem& item);
    // Items were added, opened or closed by the program.
    void Refresh() override;
    int GetRowCount() const { return static_cast<int>(rows_.size()); }
    YTreeControlItem* GetItemAt(int row) const; // null outside the rows

    // --- Selection and view
    YTreeControlItem* GetSelectedItem() const { return selected_; }
    void SetSelectedItem(YTreeControlItem* item, bool notify = false);
    YTreeControlItem* GetTopItem() const { return GetItemAt(topRow_); }
    void SetTopItem(YTreeControlItem& item);
    void EnsureItemVisible(YTreeControlItem& item);
    void ToggleOpen(YTreeControlItem& item);
    void ToggleCheck(YTreeControlItem& item);
    YRect GetItemRect(const YTreeControlItem& item) const; // empty when it doesn't show
    YScrollBar& GetScrollBar() const { return *scrollBar_; }

    // --- How it looks; Refresh afterwards
    bool showsRoot = true;
    bool showsChecks = false;
    bool selectsFirstItem = true;   // while nothing else is selected
    int itemHeight = HeightOfStyle; // any other is scaled with the style
    int minimalRows = 2;

    // --- Events
    YEvent<YOnNotifyParams> OnSelectionChanged;             // sent
    YEvent<YOnNotifyParams> OnTopItemChanged;               // sent
    YEvent<YOnItemParams<YTreeControlItem*>> OnItemChecked; // posted
    YEvent<YOnItemParams<YTreeControlItem*>> OnItemOpened;  // posted, also when it was closed

    YSize GetContentSize() override;
    int GetResizableAxes() const override { return BothAxes; }
    void UpdateVisibleRect() override;
    void Paint(YDrawer& drawer) override;
    bool OnEvent(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, const YCursor*& custom) const override;
    void WriteHelpInfo(YXMLItem& record) override;
    bool HasCustomHelp() const override { return true; }

protected:
    virtual void LoadItems(const YXMLItem& element);

private:
    int GetRowHeight() const;
    int GetVisibleRows() const;
    int GetLevel(const YTreeControlItem& item) const { return item.depth_ + (showsRoot ? 1 : 0); }
    int GetColumn(int level) const;
    int GetLineX(int level) const;
    YRect GetCheckRect(const YTreeControlItem& item, const YRect& row) const;
    YTreeControlItem* GetItemUnder(YPoint point) const;
    bool HitsCheck(const YTreeControlItem& item, YPoint point) const;
    bool HitsExpander(YTreeControlItem& item, YPoint point) const;

    void ClearRows();
    void CollectRows();
    void AddRows(YTreeControlItem& item);
    void UpdateLayout();
    bool MoveTop(int row);
    bool ShowItem(YTreeControlItem& item);
    void OpenAncestors(YTreeControlItem& item);
    void InvalidateRow(const YTreeControlItem* item);
    void SelectRow(int row);
    void Forget(const YTreeControlItem& item);

    void HandlePress(const YSystemEvent& event);
    void HandleWheel(const YSystemEvent& event);
    bool HandleKey(const YSystemEvent& event);
    void HearScrollBar(const YOnNotifyParams&);

    void PaintItem(YDrawer& drawer, const YRect& row, YTreeControlItem& item);
    void PaintLines(YDrawer& drawer, const YRect& row, YTreeControlItem& item);

    void ClearItemStates(YTreeControlItem& item);
    bool SaveItemState(YTreeControlItem& item, YXMLItem& element) const;
    void LoadItemState(YTreeControlItem& item, const YXMLItem& element);
    void WriteItemPath(YXMLItem& element, const char* name, const YTreeControlItem* item) const;
    YTreeControlItem* ReadItemPath(const YXMLItem& element, const char* name) const;

    std::unique_ptr<YTreeControlItem> root_;
    std::vector<YTreeControlItem*> rows_; // what isn't closed in
    YTreeControlItem* selected_ = nullptr;
    int topRow_ = 0;
    YScrollBar* scrollBar_; // a child
};
