#pragma once

#include "gui/control.h"

#include <memory>
#include <vector>

class YListBox;
class YScrollBar;

// A row of a list, of a menu or of a file list. It belongs to its list.
class YListBoxItem {
public:
    explicit YListBoxItem(const YSharedContentData& content = {}) : content(content) {}
    virtual ~YListBoxItem() = default;

    virtual void LoadFromXml(const YXMLItem& element);
    // What the list paints and measures.
    virtual YSharedContentData GetContent(const YListBox& /*list*/) const { return content; }
    // Names the item in stored states and look-ups.
    virtual YString GetText() const { return content->GetText(); }
    // The height of its content for a width, or by nature when the width is 0.
    virtual int Measure(const YListBox& list, int width, bool isCurrent) const;
    virtual YCheckBoxState GetCheck() const { return check_; }
    virtual void SetCheck(YCheckBoxState state) { check_ = state; }
    // In lists with several selected items.
    bool IsSelected() const { return isSelected_; }

    YSharedContentData content;
    bool hasCheckBox = true;
    bool isEnabled = true;

private:
    friend class YListBox; // counts the selected ones

    YCheckBoxState check_ = YCheckBoxState::Off;
    bool isSelected_ = false;
};

// A list, in one or more columns. One item is the current one; with `isMultiSelection` each has a mark of its own.
//
// Items may be many: adding one only marks the arrangement as due, and the next question or painting makes it. Who adds
// thousands holds LockForChange around it.
class YListBox : public YControl {
public:
    static constexpr int HeightOfStyle = -1;
    static constexpr int HeightOfContent = 0;
    static constexpr int CheckMargin = 4;

    explicit YListBox(YControl* parent, const YString& name = {});
    ~YListBox() override;

    void LoadFromXml(const YXMLItem& element) override;
    bool SaveState(YXMLItem& element) override;
    void LoadState(const YXMLItem& element) override;

    // --- Items
    template<class Item, class... Args>
    Item& Append(Args&&... args)
    {
        auto item = std::make_unique<Item>(std::forward<Args>(args)...);
        Item& added = *item;
        AddItem(std::move(item));
        return added;
    }
    void AddItem(std::unique_ptr<YListBoxItem> item, int index = YControl::Unlimited);
    // What is queued for it is dropped.
    void RemoveItem(int index);
    // The current index stays until the next arrangement limits it: a list that is filled again keeps its place.
    void RemoveAllItems();
    int GetItemCount() const { return static_cast<int>(items_.size()); }
    bool IsValidIndex(int index) const { return index >= 0 && index < GetItemCount(); }
    YListBoxItem& GetItem(int index) const { return *items_[static_cast<size_t>(index)]; }
    // The exact text, else one that differs in case; -1: none.
    int IndexOfText(const YString& text) const;

    // --- Selection
    int GetSelectedIndex() const;
    YListBoxItem* GetSelectedItem() const; // null when the list is empty
    YString GetSelectedText() const;
    int GetFirstSelectedIndex() const; // by the items' marks
    void SetSelectedIndex(int index, bool notify = false);
    // And it alone is marked.
    void SelectItem(int index, bool notify = false);
    void SetItemSelected(int index, bool selected, bool notify = false);
    void SelectAll(bool selected, bool notify = false);
    void SetItemCheck(int index, YCheckBoxState state, bool notify = false);
    void SetCheckOfSelected(YCheckBoxState state, bool notify = false);
    // Of all that are selected, when this one is.
    void ToggleItemCheck(int index, bool notify = false);
    virtual void ClearItemStates();

    // --- Arrangement, in the control's coordinates
    YRect GetItemRect(int index) const; // empty when it doesn't show
    YRect GetItemCheckRect(int index) const;
    int GetItemIndexAt(YPoint point) const; // the nearest one; -1 in an empty list
    // Double clicks beside the items mean nothing.
    bool IsOnSelectedItem(const YOnClickParams& click) const;
    int GetItemHeight() const; // 0: each has its own
    int GetTopIndex() const;
    void ScrollTo(int index);
    void EnsureItemVisible(int index);
    void InvalidateItem(int index);
    YScrollBar& GetScrollBar() const { return *scrollBar_; }

    // --- How it looks and behaves; Refresh afterwards
    int itemHeight = HeightOfStyle; // any other is scaled with the style
    int columnCount = 1;
    int columnWidth = 10;
    int minimalRows = 2;
    bool isMultiSelection = false;
    bool selectsOnMove = false; // as menus do
    bool showsChecks = false;
    bool isReorderable = false;       // by dragging
    bool computesColumnCount = false; // from the width, not the width from the count
    bool skipsDisabledItems = false;
    bool savesItemStates = true;

    // --- Events
    YEvent<YOnNotifyParams> OnSelectionChange;              // sent, last of all
    YEvent<YOnItemParams<YListBoxItem*>> OnItemCheckChange; // posted
    YEvent<YOnNotifyParams> OnScroll;
    YEvent<YOnNotifyParams> OnItemsMoving;  // with each step of a drag
    YEvent<YOnNotifyParams> OnItemsMoved;   // at its end
    YEvent<YOnNotifyParams> OnItemActivate; // Return, where it neither selects nor checks

    YSize GetContentSize() override;
    int GetResizableAxes() const override { return BothAxes; }
    void UpdateVisibleRect() override;
    void ForgetSizes() override;
    void Refresh() override;
    void Paint(YDrawer& drawer) override;
    bool OnEvent(const YSystemEvent& event) override;
    void OnCaptureLost() override;
    YStdCursor GetCursorAt(YPoint point, const YCursor*& custom) const override;
    void WriteHelpInfo(YXMLItem& record) override;
    bool HasCustomHelp() const override { return true; }

protected:
    virtual void LoadItems(const YXMLItem& element);
    // In pixels of the screen, in place of `itemHeight`; 0: that one counts.
    void SetRowHeight(int pixels);
    virtual void PaintItemContent(YDrawer& drawer, const YRect& rect, int index);
    // The reaction to a click, the wheel or a key that leads to an item. It may end in foreign code.
    virtual void ClickItem(const YSystemEvent& event, int index);

private:
    // How much shows. Made by UpdateLayout from the items, the options and the size.
    struct Arrangement {
        int columns = 1;
        int columnWidth = 10;
        int visible = 0; // with those that are cut
        int whole = 0;
        int top = 0;
        int current = 0;
        int anchor = 0; // of a range that Shift extends
    };

    void MarkLayout();
    void UpdateLayout() const;
    void LimitCurrent() const;
    void CountFixedRows() const;
    void CountOwnHeights() const;
    const Arrangement& GetArrangement() const;
    template<class Visit>
    bool WalkItems(int first, Visit visit) const;
    int GetOwnHeight(int index) const;
    int GetStep() const; // from one row to the next
    int GetCheckSize() const;
    bool ShowsCheckOf(int index) const { return showsChecks && GetItem(index).hasCheckBox; }

    bool MoveTop(int index);
    bool ShowItem(int index);
    void MoveCurrent(int index);
    bool MarkItem(int index, bool selected);
    void MarkRange(int from, int to);
    void MoveItem(int from, int to);
    void MoveSelectedItems(int distance);

    void HandlePress(const YSystemEvent& event);
    bool HandleRelease(const YSystemEvent& event);
    void HandleWheel(const YSystemEvent& event);
    bool HandleKeyDown(const YSystemEvent& event);
    bool HandleReturn();
    void MoveSideways(const YSystemEvent& event, int direction);
    bool UsesKey(int key) const;
    void DragItems(YPoint point);
    void EndPress();
    void HearScrollBar(const YOnNotifyParams&);
    void PaintItem(YDrawer& drawer, const YRect& rect, int index);

    std::vector<std::unique_ptr<YListBoxItem>> items_;
    int rowHeight_ = 0;
    YScrollBar* scrollBar_; // a child
    bool isPressed_ = false;
    bool hasMovedItems_ = false;
    bool showsCurrentLater_ = false; // once it is known how much shows

    mutable int selectedCount_ = 0;
    mutable bool isLayoutDue_ = true;
    mutable Arrangement arrangement_;
    mutable std::vector<int> heights_; // of items with their own; 0: not measured yet
    mutable int measuredWidth_ = 0;
};
