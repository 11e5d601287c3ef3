/*
 * Arranges items in rows and columns, scrolls them and lets mouse and keys choose, check and
 * reorder them. Changes mark the arrangement as due, and GetArrangement computes it when it is
 * next needed; painting, hit tests and scrolling start from its top and current item. If
 * GetItemHeight answers 0, items have measured heights and run down the columns through WalkItems,
 * otherwise equal rows are filled across. selectedCount_ has to match the marks of the items.
 * Handlers may destroy the list, so several methods hold a YControlWatch across a notification.
 */
#include "widgets/list_box.h"

#include "gui/band_layouts.h"
#include "streams/xml_item.h"
#include "styles/style.h"
#include "widgets/control_help.h"
#include "widgets/scroll_bar.h"

#include <algorithm>

void YListBoxItem::LoadFromXml(const YXMLItem& element)
{
    content.MakeUnique().LoadFromXml(element);
    // Limited before the cast, so that a number such as 7 becomes 2 and not a state that does not
    // exist.
    check_ = static_cast<YCheckBoxState>(std::clamp<int64_t>(element.GetAttribute("check").ToInteger(), 0, 2));
    hasCheckBox = element.GetAttribute("hascheckbox", "1").ToInteger() != 0;
    isEnabled = element.GetAttribute("enabled", "1").ToInteger() != 0;
    isSelected_ = element.GetAttribute("selected").ToInteger() != 0;
}

int YListBoxItem::Measure(const YListBox& list, int width, bool) const
{
    const std::unique_ptr<YDrawer> drawer = list.CreateDrawer();
    const YSharedContentData shown = GetContent(list);
    // With a width the text may wrap, and the height follows from it. The unnamed parameter, by
    // which GetOwnHeight marks the current item, plays no part here.
    return width > 0 ? shown->MeasureHeightForWidth(*drawer, width) : shown->Measure(*drawer).height;
}

YListBox::YListBox(YControl* parent, const YString& name) : YControl(parent, name)
{
    SetControlType(YControlType::ListBox);
    isAsWideAsText = true;
    keysAfterClick = PlayheadKeys::All;
    scrollBar_ = &Add<YScrollBar>("VScrollBar");
    scrollBar_->OnChange.AddHandler(*this, &YListBox::HearScrollBar);
    AddLayout<YLayoutRight>().AddControl(*scrollBar_);
    ApplyDefaultSize();
}

YListBox::~YListBox() = default;

void YListBox::LoadFromXml(const YXMLItem& element)
{
    YControl::LoadFromXml(element);
    const auto read = [&element](const char* key, auto& option) {
        // An option whose attribute is missing keeps its value. Numbers are limited to 0 to 10000
        // and then cast to the option's own type, so for a bool 5 means true and -1 means false.
        if (element.HasAttribute(key))
            option = static_cast<std::remove_reference_t<decltype(option)>>(
                std::clamp<int64_t>(element.GetCachedAttribute().ToInteger(), 0, 10'000));
    };
    read("multiselect", isMultiSelection);
    read("selectonmove", selectsOnMove);
    read("itemchecks", showsChecks);
    read("itemmovable", isReorderable);
    read("itemheight", itemHeight);
    read("columncount", columnCount);
    read("columnwidth", columnWidth);
    read("computecolumncount", computesColumnCount);
    read("minvisiblerows", minimalRows);
    LoadItems(element);
    // Comes after LoadItems, because SetSelectedIndex ignores an index that has no item yet.
    if (element.HasAttribute("selected"))
        SetSelectedIndex(static_cast<int>(element.GetCachedAttribute().ToInteger()));
    Refresh();
}

void YListBox::LoadItems(const YXMLItem& element)
{
    YXMLItem::Iterator children(element, "item");
    while (const YXMLItem* const child = children.Next()) {
        YContentData content;
        // Defaults, set before LoadFromXml so that the element can replace them.
        content.textFlags = YTextLayout::Middle;
        content.alignment = YAlignment::Left;
        auto item = std::make_unique<YListBoxItem>(std::move(content));
        item->LoadFromXml(*child);
        AddItem(std::move(item));
    }
}

// --- Items

void YListBox::AddItem(std::unique_ptr<YListBoxItem> item, int index)
{
    const YSyncGuard guard = LockForChange();
    // An item may arrive already selected. The count has to follow, since LimitCurrent marks an
    // item by itself when it finds 0.
    selectedCount_ += item->isSelected_;
    const int place = std::clamp(index, 0, GetItemCount());
    // At the end the measured heights stay right, and a 0 for the new item is enough. An insertion
    // further up shifts the indices, so all heights are measured anew. An index beyond the end
    // appends, a negative one inserts at the front.
    if (place == GetItemCount())
        heights_.push_back(0);
    else
        heights_.clear();
    items_.insert(items_.begin() + place, std::move(item));
    MarkLayout();
}

void YListBox::RemoveItem(int index)
{
    if (!IsValidIndex(index))
        return;
    YListBoxItem* const item = &GetItem(index);
    // Changes of checks are posted and carry a pointer to their item. Those still waiting must be
    // gone before the item is destroyed.
    OnItemCheckChange.CancelQueuedIf([item](const auto& params) { return params.item == item; });
    const YSyncGuard guard = LockForChange();
    selectedCount_ -= item->isSelected_;
    items_.erase(items_.begin() + index);
    heights_.clear();
    MarkLayout();
}

void YListBox::RemoveAllItems()
{
    // All items go, so no queued change may keep a pointer to one.
    OnItemCheckChange.CancelQueued();
    const YSyncGuard guard = LockForChange();
    items_.clear();
    heights_.clear();
    selectedCount_ = 0;
    MarkLayout();
}

int YListBox::IndexOfText(const YString& text) const
{
    // An exact match wins wherever it stands, otherwise the first that differs only in case. Among
    // "drum" and "Drum", the text "Drum" finds the second and "DRUM" the first. An empty text
    // finds nothing.
    int similar = -1;
    for (int i = 0; i < GetItemCount() && !text.IsEmpty(); ++i) {
        const YString own = GetItem(i).GetText();
        if (own == text)
            return i;
        if (similar < 0 && YString::CompareNoCase(own, text) == 0)
            similar = i;
    }
    return similar;
}

// --- Arrangement

void YListBox::MarkLayout()
{
    // Only the first change since the last layout asks for a repaint, so filling a long list does
    // not invalidate it for each item.
    if (std::exchange(isLayoutDue_, true))
        return;
    Invalidate();
}

const YListBox::Arrangement& YListBox::GetArrangement() const
{
    if (isLayoutDue_)
        UpdateLayout();
    return arrangement_;
}

void YListBox::UpdateLayout() const
{
    // Cleared before the work, so that an item's Measure or the scroll bar can ask for the
    // arrangement without starting the layout again.
    isLayoutDue_ = false;
    const int width = GetClientRect().Width();
    // A width of 500 with a column width of 120 gives 4 columns. With a fixed count of 3, each
    // column gets 166 pixels. Both numbers stay at 1 or more, since others divide by them.
    if (computesColumnCount) {
        arrangement_.columnWidth = std::max(1, GetStyle().ScaleX(columnWidth));
        arrangement_.columns = std::max(1, width / arrangement_.columnWidth);
    } else {
        arrangement_.columns = std::max(1, columnCount);
        arrangement_.columnWidth = std::max(1, width / arrangement_.columns);
    }
    // Text may wrap differently at another width, so the heights measured for the old one are
    // void.
    if (std::exchange(measuredWidth_, width) != width)
        heights_.clear();
    heights_.resize(items_.size(), 0);

    LimitCurrent();
    const int count = GetItemCount();
    // An empty list leaves here, because the limits below need `count - 1` to be at least 0.
    if (count == 0) {
        arrangement_.visible = arrangement_.whole = arrangement_.top = 0;
        scrollBar_->SetRange(0, 0, 0, 1);
        return;
    }
    arrangement_.top = std::clamp(arrangement_.top, 0, count - 1);
    if (GetItemHeight())
        CountFixedRows();
    else
        CountOwnHeights();
    const int columns = GetStep();
    // With several columns the range ends on a full row: 10 items in 3 columns give 12, in one
    // column 9.
    const int last = columns > 1 ? (count + columns - 1) / columns * columns : count - 1;
    scrollBar_->increase = columns;
    scrollBar_->SetRange(0, last, arrangement_.top, arrangement_.whole);
    // Takes over what the bar made of the position and rounds it down to the start of a row: 7 in
    // 3 columns becomes 6.
    arrangement_.top = std::clamp(scrollBar_->GetPosition() / columns * columns, 0, count - 1);
}

void YListBox::LimitCurrent() const
{
    const int last = std::max(0, GetItemCount() - 1);
    int& current = arrangement_.current;
    current = std::clamp(current, 0, last);
    // Goes on to the next enabled item. If there is none up to the end, the last item becomes
    // current although it is disabled.
    while (skipsDisabledItems && current < last && !GetItem(current).isEnabled)
        ++current;
    arrangement_.anchor = std::clamp(arrangement_.anchor, 0, last);
    // In a multi-selection a layout leaves at least one item marked. The mark is set directly,
    // since MarkItem would ask for the item's rectangle while the arrangement is still being
    // worked out.
    if (isMultiSelection && selectedCount_ == 0 && !items_.empty()) {
        GetItem(current).isSelected_ = true;
        selectedCount_ = 1;
    }
}

void YListBox::CountFixedRows() const
{
    const int height = GetClientRect().Height();
    const int row = GetItemHeight();
    // A height of 105 with rows of 20 in 3 columns holds 5 whole rows, so `whole` is 15 and
    // `visible` 18, with the cut row counted. A list lower than one row still counts one.
    const int rows = std::max(1, height / row);
    arrangement_.whole = rows * arrangement_.columns;
    arrangement_.visible = arrangement_.whole + (height > rows * row ? arrangement_.columns : 0);
}

// Hands each item that shows to `visit`: its index, its column, its top and height. It goes on while that answers true.
// The answer: all items to the last one fit completely.
template<class Visit>
bool YListBox::WalkItems(int first, Visit visit) const
{
    const int room = GetClientRect().Height();
    const int lastColumn = arrangement_.columns - 1;
    int column = 0;
    int y = 0;
    for (int i = first; i < GetItemCount(); ++i) {
        const int height = GetOwnHeight(i);
        // An item that does not fit moves to the next column; only the last column shows one that
        // is cut off. With a room of 100, two columns and heights of 40, two items fit in each
        // column, and the fifth is visited at 80 before the walk ends with false. An item higher
        // than the room ends up in the last column.
        while (y + height > room && column < lastColumn) {
            ++column;
            y = 0;
        }
        if (y >= room || !visit(i, column, y, height) || y + height > room)
            return false;
        y += height;
    }
    return true;
}

void YListBox::CountOwnHeights() const
{
    const auto fits = [this](int first) { return WalkItems(first, [](int, int, int, int) { return true; }); };
    // Items before the first one fill what is left at the end.
    if (fits(arrangement_.top)) {
        while (arrangement_.top > 0 && fits(arrangement_.top - 1))
            --arrangement_.top;
    }
    int visible = 0;
    int whole = 0;
    const int room = GetClientRect().Height();
    // `visible` includes an item cut off at the bottom, `whole` does not. Both become at least 1
    // below, so that paging and ShowItem still advance when a single item is higher than the list.
    WalkItems(arrangement_.top, [&](int, int, int y, int height) {
        ++visible;
        whole += y + height <= room;
        return true;
    });
    arrangement_.whole = std::max(1, whole);
    arrangement_.visible = std::max(visible, arrangement_.whole);
}

int YListBox::GetOwnHeight(int index) const
{
    const size_t place = static_cast<size_t>(index);
    // 0 means not measured yet, so a measured height is at least 1. The check box and its margins
    // are taken off the width that is left for the text.
    if (heights_[place] == 0) {
        const int check = ShowsCheckOf(index) ? GetCheckSize() + 2 * CheckMargin : 0;
        const int width = std::max(0, arrangement_.columnWidth - check);
        heights_[place] = std::max(1, GetItem(index).Measure(*this, width, index == arrangement_.current));
    }
    return heights_[place];
}

void YListBox::SetRowHeight(int pixels)
{
    rowHeight_ = pixels;
    isLayoutDue_ = true;
}

int YListBox::GetItemHeight() const
{
    // Pixels set by SetRowHeight come first and are not scaled; 0 there gives the choice back to
    // itemHeight. The answer 0 tells callers that each item has a height of its own.
    if (rowHeight_)
        return rowHeight_;
    if (itemHeight == HeightOfStyle)
        return std::max(1, GetStyle().GetMetric(YStyleMetric::DefaultListBoxItemHeight));
    return itemHeight == HeightOfContent ? 0 : std::max(1, GetStyle().ScaleY(itemHeight));
}

int YListBox::GetCheckSize() const
{
    return GetStyle().GetMetric(YStyleMetric::ListBoxItemCheckBoxSize);
}

int YListBox::GetStep() const
{
    // The distance between an item and the one below it. Equal rows are filled across, so it is
    // the number of columns; items with their own heights run downwards, so it is 1.
    return GetItemHeight() ? arrangement_.columns : 1;
}

int YListBox::GetTopIndex() const
{
    return GetArrangement().top;
}

YRect YListBox::GetItemRect(int index) const
{
    const Arrangement& shown = GetArrangement();
    // An item that does not show has an empty rectangle, which InvalidateItem and GetItemCheckRect
    // take as a sign to do nothing.
    if (!IsValidIndex(index) || index < shown.top || index >= shown.top + shown.visible)
        return {};
    const YRect client = GetClientRect();
    const int place = index - shown.top;
    if (const int height = GetItemHeight()) {
        // With 6 on top and 3 columns, item 10 has place 4 and so stands in column 1 of row 1.
        // Rectangles include their right and bottom pixels, hence the -1.
        const int left = client.left + place % shown.columns * shown.columnWidth;
        const int top = client.top + place / shown.columns * height;
        return {left, top, left + shown.columnWidth - 1, top + height - 1};
    }
    YRect found;
    WalkItems(shown.top, [&](int i, int column, int y, int height) {
        const int left = client.left + column * shown.columnWidth;
        if (i == index)
            found = {left, client.top + y, left + shown.columnWidth - 1, client.top + y + height - 1};
        return i != index;
    });
    return found;
}

YRect YListBox::GetItemCheckRect(int index) const
{
    const YRect rect = GetItemRect(index);
    if (rect.IsEmpty())
        return rect;
    const int size = GetCheckSize();
    const int left = rect.left + CheckMargin;
    const int top = rect.top + rect.Height() / 2 - size / 2;
    return {left, top, left + size - 1, top + size - 1};
}

bool YListBox::IsOnSelectedItem(const YOnClickParams& click) const
{
    // The click counts from the corner of the window, the item's rectangle from that of the list.
    const YPoint corner = GetPositionInWindow();
    return GetItemRect(GetSelectedIndex()).Contains(click.point.x - corner.x, click.point.y - corner.y);
}

int YListBox::GetItemIndexAt(YPoint point) const
{
    const Arrangement& shown = GetArrangement();
    if (items_.empty())
        return -1;
    const YRect client = GetClientRect();
    const int last = GetItemCount() - 1;
    // A point beside the list counts for the nearest column.
    const int column = std::clamp((point.x - client.left) / shown.columnWidth, 0, shown.columns - 1);
    const int y = point.y - client.top;
    // With 6 on top, 3 columns and rows of 20, a point at y = 45 in column 1 means 6 + 2 * 3 + 1 =
    // 13. A point below the last item means the last item.
    if (const int height = GetItemHeight())
        return std::clamp(shown.top + y / height * shown.columns + column, 0, last);

    // The height of the top item stands in for those outside the view. At 20 pixels, a point 45
    // above the list means two items before the top. DragItems relies on such answers to scroll
    // when the pointer leaves the list.
    const int unit = GetOwnHeight(shown.top);
    if (y < 0)
        return std::clamp(shown.top + y / unit, 0, last);
    if (const int below = y - client.Height(); below >= 0)
        return std::clamp(shown.top + shown.visible + below / unit, 0, last);
    int found = shown.top;
    WalkItems(shown.top, [&](int i, int itemColumn, int top, int height) {
        if (itemColumn > column)
            return false;
        // Earlier columns are only passed through. In the right column the walk stops at the first
        // item that reaches below the point.
        found = itemColumn == column && top + height <= y ? i + 1 : i;
        return itemColumn < column || top + height <= y;
    });
    return std::clamp(found, 0, last);
}

void YListBox::InvalidateItem(int index)
{
    if (const YRect rect = GetItemRect(index); !rect.IsEmpty())
        InvalidateRect(rect);
}

bool YListBox::MoveTop(int index)
{
    const Arrangement& shown = GetArrangement();
    const int count = GetItemCount();
    if (count == 0)
        return false;
    int top = index;
    // The top has to start a row, and the end of the list should leave no whole row empty. With 10
    // items in 3 columns and 6 that fit, index 9 would leave one, so the top becomes 6. In one
    // column with 4 that fit, index 8 becomes 6.
    if (const int step = GetStep(); step > 1) {
        top = top / step * step;
        if (shown.whole + top > step + count)
            top = (step - shown.whole + count) / step * step;
    } else if (shown.whole + top > count) {
        top = count - shown.whole;
    }
    top = std::clamp(top, 0, count - 1);
    // `shown` refers to arrangement_ itself, so the old top must be copied before it changes.
    const int before = shown.top;
    if (top == before)
        return false;
    arrangement_.top = top;
    UpdateLayout();
    Invalidate();
    // UpdateLayout can correct the top again, so only this comparison tells whether the list
    // really moved.
    return arrangement_.top != before;
}

void YListBox::ScrollTo(int index)
{
    // Sent only if the top moved. A report of the scroll bar about a place where the list already
    // stands ends here.
    if (MoveTop(index))
        OnScroll.Send({this});
}

// Answers whether it scrolled.
bool YListBox::ShowItem(int index)
{
    if (items_.empty())
        return false;
    index = std::clamp(index, 0, GetItemCount() - 1);
    // Without a window or a size nobody knows how many rows fit. UpdateVisibleRect makes up for it
    // later, but for the current item and not for this index.
    if (!IsWindowReady() || GetClientRect().IsEmpty()) {
        showsCurrentLater_ = true;
        return false;
    }
    const Arrangement& shown = GetArrangement();
    if (index < shown.top)
        return MoveTop(index);
    if (index < shown.top + shown.whole)
        return false;
    // Makes the item the last whole one: with 5 that fit, index 7 gives a top of 3. In several
    // columns MoveTop rounds down and can fall a row short, which the loop corrects: with 3
    // columns and 6 that fit, index 10 first gives 3, then 6.
    bool isMoved = MoveTop(index - shown.whole + 1);
    // Items of their own heights: others fit than did before.
    while (index >= shown.top + shown.whole && shown.whole > 0 && MoveTop(shown.top + GetStep()))
        isMoved = true;
    return isMoved;
}

void YListBox::EnsureItemVisible(int index)
{
    if (ShowItem(index))
        OnScroll.Send({this});
}

void YListBox::HearScrollBar(const YOnNotifyParams&)
{
    ScrollTo(scrollBar_->GetPosition());
}

void YListBox::UpdateVisibleRect()
{
    YControl::UpdateVisibleRect();
    isLayoutDue_ = true;
    if (showsCurrentLater_ && !GetClientRect().IsEmpty()) {
        // Cleared first, because ShowItem sets it again if the window is still not ready.
        showsCurrentLater_ = false;
        ShowItem(GetSelectedIndex());
    }
}

void YListBox::ForgetSizes()
{
    heights_.clear();
    isLayoutDue_ = true;
}

void YListBox::Refresh()
{
    heights_.clear();
    isLayoutDue_ = true;
    Invalidate();
}

YSize YListBox::GetContentSize()
{
    // Asks for no more width than a check box needs in each column. With items of their own
    // heights GetItemHeight is 0, and so is the height asked for.
    return {(GetCheckSize() + 2 * CheckMargin) * std::max(1, columnCount),
            static_cast<int>(GetItemHeight() * minimalRows * GetRoomShare().y)};
}

// --- Selection

int YListBox::GetSelectedIndex() const
{
    // Goes through GetArrangement, so that an index left over from removed items is limited first.
    // An empty list answers 0 and not -1, which is why GetSelectedItem looks for items itself.
    return GetArrangement().current;
}

YListBoxItem* YListBox::GetSelectedItem() const
{
    return items_.empty() ? nullptr : &GetItem(GetSelectedIndex());
}

YString YListBox::GetSelectedText() const
{
    const YListBoxItem* const item = GetSelectedItem();
    return item ? item->GetText() : YString();
}

int YListBox::GetFirstSelectedIndex() const
{
    const auto found = std::find_if(items_.begin(), items_.end(), [](const auto& item) { return item->isSelected_; });
    return found == items_.end() ? -1 : static_cast<int>(found - items_.begin());
}

void YListBox::MoveCurrent(int index)
{
    // Equal rows need no new layout, only a repaint of the old and the new row.
    if (GetItemHeight()) {
        InvalidateItem(arrangement_.current);
        arrangement_.current = index;
        return InvalidateItem(index);
    }
    // heights_ has a place for each item only after a layout. Callers make sure of it by asking
    // GetSelectedIndex first.
    for (const int changed : {arrangement_.current, index}) // the current item may be a larger one
        heights_[static_cast<size_t>(changed)] = 0;
    arrangement_.current = index;
    MarkLayout();
}

void YListBox::SetSelectedIndex(int index, bool notify)
{
    // Moves the current item only. In a multi-selection the marks stay as they are; SelectItem
    // changes both.
    if (!IsValidIndex(index) || index == GetSelectedIndex())
        return;
    MoveCurrent(index);
    arrangement_.anchor = index;
    // EnsureItemVisible may send OnScroll, and a handler of it may destroy the list.
    const YControlWatch self = this;
    EnsureItemVisible(index);
    if (self && notify)
        OnSelectionChange.Send({this});
}

void YListBox::SelectItem(int index, bool notify)
{
    if (!IsValidIndex(index))
        return;
    const YControlWatch self = this;
    // Asked before SetSelectedIndex makes the two equal.
    const bool isOther = index != GetSelectedIndex();
    if (isMultiSelection) {
        // No layout may run between this call and the mark below: with nothing selected,
        // LimitCurrent would mark the old current item as well.
        SelectAll(false);
        MarkItem(index, true);
    }
    SetSelectedIndex(index);
    if (self && notify && isOther)
        OnSelectionChange.Send({this});
}

bool YListBox::MarkItem(int index, bool selected)
{
    YListBoxItem& item = GetItem(index);
    // An item that already has the state must not be counted again, or selectedCount_ would drift
    // away from the marks.
    if (item.isSelected_ == selected)
        return false;
    item.isSelected_ = selected;
    selectedCount_ += selected ? 1 : -1;
    InvalidateItem(index);
    return true;
}

void YListBox::MarkRange(int from, int to)
{
    for (int i = std::min(from, to); i <= std::max(from, to); ++i)
        MarkItem(i, true);
}

void YListBox::SetItemSelected(int index, bool selected, bool notify)
{
    if (isMultiSelection && IsValidIndex(index) && MarkItem(index, selected) && notify)
        OnSelectionChange.Send({this});
}

void YListBox::SelectAll(bool selected, bool notify)
{
    if (!isMultiSelection)
        return;
    // Sets the marks directly and the count once. MarkItem would look up and repaint a rectangle
    // for each item.
    for (const auto& item : items_)
        item->isSelected_ = selected;
    selectedCount_ = selected ? GetItemCount() : 0;
    Invalidate();
    if (notify)
        OnSelectionChange.Send({this});
}

void YListBox::SetItemCheck(int index, YCheckBoxState state, bool notify)
{
    if (!IsValidIndex(index) || GetItem(index).GetCheck() == state)
        return;
    GetItem(index).SetCheck(state);
    InvalidateItem(index);
    if (notify)
        OnItemCheckChange.Post(YEventProcessor::Global(), {this, &GetItem(index)});
}

void YListBox::SetCheckOfSelected(YCheckBoxState state, bool notify)
{
    for (int i = 0; i < GetItemCount() && isMultiSelection; ++i) {
        if (GetItem(i).isSelected_ && GetItem(i).isEnabled)
            SetItemCheck(i, state, notify);
    }
}

void YListBox::ToggleItemCheck(int index, bool notify)
{
    if (!IsValidIndex(index))
        return;
    const YListBoxItem& item = GetItem(index);
    // Each state but Off turns to Off. The item that was hit decides for all selected ones, so a
    // mixed selection comes out alike; disabled items are left out.
    const YCheckBoxState state = item.GetCheck() == YCheckBoxState::Off ? YCheckBoxState::On : YCheckBoxState::Off;
    if (isMultiSelection && item.isSelected_)
        SetCheckOfSelected(state, notify);
    else if (item.isEnabled)
        SetItemCheck(index, state, notify);
}

void YListBox::ClearItemStates()
{
    for (const auto& item : items_) {
        item->SetCheck(YCheckBoxState::Off);
        item->isSelected_ = false;
    }
    selectedCount_ = 0;
    MarkLayout();
}

// --- Its state

bool YListBox::SaveState(YXMLItem& element)
{
    bool hasState = YControl::SaveState(element);
    if (!savesItemStates)
        return hasState;
    if (const YString selected = GetSelectedText(); !selected.IsEmpty()) {
        element.SetAttribute("selected", selected);
        hasState = true;
    }
    for (const auto& item : items_) {
        const YCheckBoxState check = showsChecks ? item->GetCheck() : YCheckBoxState::Off;
        const bool isMarked = isMultiSelection && item->isSelected_;
        // States are stored under the item's text, so they survive another order of the items. An
        // empty text serves as the sign to skip: for items without a state, and for those whose
        // text could not be found again.
        const YString text = isMarked || check != YCheckBoxState::Off ? item->GetText() : YString();
        if (text.IsEmpty())
            continue;
        YXMLItem& state = element.AddSubItem("item");
        state.SetAttribute("id", text);
        if (check != YCheckBoxState::Off)
            state.SetAttributeInt("check", static_cast<int>(check));
        if (isMarked)
            state.SetAttributeInt("selected", 1);
        hasState = true;
    }
    return hasState;
}

void YListBox::LoadState(const YXMLItem& element)
{
    const YControlWatch self = this;
    YControl::LoadState(element);
    if (!self || !savesItemStates)
        return;
    ClearItemStates();
    YXMLItem::Iterator states(element, "item");
    while (const YXMLItem* const state = states.Next()) {
        // Answers -1 if the list shows neither checks nor marks. States of items that are gone are
        // skipped.
        const int index = showsChecks || isMultiSelection ? IndexOfText(state->GetAttribute("id")) : -1;
        if (index < 0)
            continue;
        if (ShowsCheckOf(index)) {
            const int64_t check = std::clamp<int64_t>(state->GetAttribute("check").ToInteger(), 0, 2);
            SetItemCheck(index, static_cast<YCheckBoxState>(check), true);
        }
        if (isMultiSelection && state->GetAttribute("selected").ToInteger() != 0)
            MarkItem(index, true);
    }
    const int current = IndexOfText(element.GetAttribute("selected"));
    const bool isOther = current >= 0 && current != GetSelectedIndex();
    if (isOther)
        SetSelectedIndex(current);
    // The selection is reported once for the whole state, not for each mark. `self` comes first
    // because scrolling in SetSelectedIndex may have run a handler that destroyed the list, and
    // selectedCount_ with it.
    if (self && (isOther || selectedCount_ > 0))
        OnSelectionChange.Send({this});
}

// --- Painting

void YListBox::Paint(YDrawer& drawer)
{
    const YDrawerClip clip(drawer, GetClientRect());
    const YRect painted = drawer.GetClipRect();
    const Arrangement& shown = GetArrangement();
    // `visible` counts full rows, so the last row may hold fewer items than it says.
    const int end = std::min(GetItemCount(), shown.top + shown.visible);
    for (int i = shown.top; i < end; ++i) {
        const YRect rect = GetItemRect(i);
        if (rect.top > painted.bottom)
            break;
        if (YRect::Intersect(rect, painted).IsEmpty())
            continue;
        const YDrawerClip itemClip(drawer, rect);
        PaintItem(drawer, rect, i);
    }
}

void YListBox::PaintItem(YDrawer& drawer, const YRect& rect, int index)
{
    const YListBoxItem& item = GetItem(index);
    const bool isCurrent = index == arrangement_.current;
    // Without multi-selection the marks do not matter, and the current item is the selected one.
    const bool isSelected = isMultiSelection ? item.isSelected_ : isCurrent;
    const int flags = (item.isEnabled ? YStyle::ItemEnabled : 0) | (isSelected ? YStyle::ItemSelected : 0);
    // The drawer goes on to the next item, so the state changed for a disabled one is put back at
    // the end.
    const int before = drawer.GetState();
    drawer.SetState(item.isEnabled ? GetVisualState() : GetVisualState() & ~YDrawer::Enabled);
    YStyle& style = YStyle::Of(*this);
    style.PaintItemBackground(*this, drawer, rect, flags, isCurrent);
    YRect content = rect;
    if (ShowsCheckOf(index)) {
        const YRect check = GetItemCheckRect(index);
        style.PaintCheckIcon(*this, drawer, item.GetCheck(), check);
        content.left = check.right + CheckMargin;
    }
    PaintItemContent(drawer, content, index);
    drawer.SetState(before);
}

void YListBox::PaintItemContent(YDrawer& drawer, const YRect& rect, int index)
{
    GetItem(index).GetContent(*this)->Paint(drawer, {rect.left + 2, rect.top, rect.right - 2, rect.bottom});
}

// --- Mouse and keys

bool YListBox::OnEvent(const YSystemEvent& event)
{
    // Once the list is hidden the release may not arrive, so a drag under way is finished here.
    if (event.kind == YSystemEvent::Hiding)
        EndPress();
    // The handlers below rely on at least one item; GetItemIndexAt, for one, answers -1 without
    // any.
    if (items_.empty())
        return YControl::OnEvent(event);
    switch (event.kind) {
    case YSystemEvent::LeftDown:
        hasMovedItems_ = false;
        isPressed_ = GetClientRect().Contains(event.point.x, event.point.y);
        if (isPressed_)
            HandlePress(event);
        return true;
    case YSystemEvent::LeftUp:
        return HandleRelease(event);
    case YSystemEvent::MouseMove:
        // Where moving selects, a pointer over the list does not drag items, even if they are
        // reorderable.
        if (selectsOnMove && GetClientRect().Contains(event.point.x, event.point.y))
            HandlePress(event);
        else if (isPressed_ && isReorderable)
            DragItems(event.point);
        return true;
    case YSystemEvent::MouseWheel:
        HandleWheel(event);
        return true;
    case YSystemEvent::KeyDown:
        return HandleKeyDown(event) || YControl::OnEvent(event);
    case YSystemEvent::KeyUp:
        // The release of a key that the list uses is used up as well, so that nobody else acts on
        // it.
        return UsesKey(event.key) || YControl::OnEvent(event);
    default:
        return YControl::OnEvent(event);
    }
}

void YListBox::HandlePress(const YSystemEvent& event)
{
    const int index = GetItemIndexAt(event.point);
    const bool isMove = event.kind == YSystemEvent::MouseMove;
    // A pointer that only passes over a check box must not toggle it, so moves always go to the
    // selection.
    if (!isMove && ShowsCheckOf(index) && GetItemCheckRect(index).Contains(event.point.x, event.point.y)) {
        isPressed_ = false; // or a drag would take the current item along, which is another one
        ToggleItemCheck(index, true);
    } else if (GetItem(index).isEnabled || !skipsDisabledItems) {
        ClickItem(event, index);
    }
}

bool YListBox::HandleRelease(const YSystemEvent& event)
{
    // EndPress may send OnItemsMoved, and a handler of it may destroy the list.
    const YControlWatch self = this;
    EndPress();
    if (!self)
        return true;
    if (!GetClientRect().Contains(event.point.x, event.point.y))
        return YControl::OnEvent(event);
    const int index = GetItemIndexAt(event.point);
    if (index >= 0 && index == GetSelectedIndex())
        ClickItem(event, index);
    return true;
}

void YListBox::EndPress()
{
    isPressed_ = false;
    // Cleared before sending. Release, hiding and loss of the capture may all come for one drag,
    // but its end is reported once.
    if (std::exchange(hasMovedItems_, false))
        OnItemsMoved.Send({this});
}

void YListBox::OnCaptureLost()
{
    const YControlWatch self = this;
    YControl::OnCaptureLost();
    if (self)
        EndPress();
}

void YListBox::HandleWheel(const YSystemEvent& event)
{
    // Without a scroll bar the wheel moves the selection by rows. A step past either end does
    // nothing, since ClickItem ignores such an index.
    if (!scrollBar_->IsVisibleInWindow()) {
        if (!selectsOnMove)
            ClickItem(event, GetSelectedIndex() - event.GetWheelSteps() * GetStep());
        return;
    }
    scrollBar_->OnEvent(event);
    if (!selectsOnMove)
        return;
    const YControlWatch self = this;
    // Takes over the bar's position at once, so that the move below finds the item that now lies
    // under the pointer.
    ScrollTo(scrollBar_->GetPosition());
    YSystemEvent move = event; // another item lies under the pointer now
    move.kind = YSystemEvent::MouseMove;
    if (self)
        OnEvent(move);
}

bool YListBox::UsesKey(int key) const
{
    using namespace platform;
    // One range stands for the paging, Home, End and arrow keys, so it relies on their codes being
    // neighbours.
    if (key >= KeyPageUp && key <= KeyDown)
        return true; // they would move the focus
    return key == KeyReturn && (isMultiSelection || ShowsCheckOf(GetSelectedIndex()) || OnItemActivate.HasHandlers());
}

bool YListBox::HandleKeyDown(const YSystemEvent& event)
{
    using namespace platform;
    const Arrangement& shown = GetArrangement();
    const int current = shown.current;
    switch (event.key) {
    case KeyReturn:
        return HandleReturn();
    case KeySpace:
        if (!ShowsCheckOf(current))
            return false;
        ToggleItemCheck(current, true);
        return true;
    case 'A':
        if (!isMultiSelection || !event.Has(ControlKey))
            return false;
        SelectAll(true, true);
        return true;
    case KeyDown:
        // Not limited on purpose of the result: from item 8 of 10 in 3 columns, 11 is no item and
        // the selection stays in its column.
        ClickItem(event, current + GetStep());
        return true;
    case KeyUp:
        ClickItem(event, current - GetStep());
        return true;
    case KeyLeft:
    case KeyRight:
        if (shown.columns > 1)
            MoveSideways(event, event.key == KeyRight ? 1 : -1);
        return true;
    case KeyPageDown:
        // Limited to the last item, unlike the arrows, so that a page key near the end still gets
        // there.
        ClickItem(event, std::min(current + shown.visible, GetItemCount() - 1));
        return true;
    case KeyPageUp:
        ClickItem(event, std::max(current - shown.visible, 0));
        return true;
    case KeyHome:
        ClickItem(event, 0);
        return true;
    case KeyEnd:
        ClickItem(event, GetItemCount() - 1);
        return true;
    default:
        return false;
    }
}

bool YListBox::HandleReturn()
{
    const int current = GetSelectedIndex();
    // The first two cases use the key up. Activation hands on the answer of Send, so Return can
    // reach the base class.
    if (isMultiSelection)
        SetItemSelected(current, !GetItem(current).isSelected_, true);
    else if (ShowsCheckOf(current))
        ToggleItemCheck(current, true);
    else
        return OnItemActivate.Send({this});
    return true;
}

void YListBox::MoveSideways(const YSystemEvent& event, int direction)
{
    const Arrangement& shown = GetArrangement();
    if (GetItemHeight())
        return ClickItem(event, shown.current + direction);
    const YRect rect = GetItemRect(shown.current);
    const YRect client = GetClientRect();
    // In the first column there is nothing further left, so the key goes to the top item; in the
    // last column, the right key goes to the last one that shows.
    if (direction < 0 && rect.left < client.left + shown.columnWidth)
        return ClickItem(event, shown.top);
    if (direction > 0 && rect.right > client.right - shown.columnWidth)
        return ClickItem(event, shown.top + shown.visible - 1);
    // Looks one column aside at the same height. With columns of 100 pixels, an item from 100 to
    // 199 has its middle at 149, and the right key asks for the item at 249.
    ClickItem(event, GetItemIndexAt({(rect.left + rect.right) / 2 + direction * shown.columnWidth, rect.top}));
}

void YListBox::ClickItem(const YSystemEvent& event, int index)
{
    // The press has already done the work, so a release changes nothing.
    if (event.kind == YSystemEvent::LeftUp || !IsValidIndex(index))
        return;
    const bool isOther = index != GetSelectedIndex();
    if (!isMultiSelection && !isOther)
        return;
    const bool extends = isMultiSelection && event.Has(platform::ShiftKey);
    // A plain press on the current item keeps the other marks, so that a drag from there can take
    // the whole selection along.
    if (isMultiSelection && isOther && !event.Has(platform::ControlKey))
        SelectAll(false);
    // Shift marks from the anchor, which then stays. With the anchor at 3, Shift on 6 marks 3 to
    // 6, and Shift on 1 afterwards marks 1 to 3. Without Shift the item is marked, or switched if
    // Ctrl is held.
    if (extends)
        MarkRange(arrangement_.anchor, index);
    else if (isMultiSelection)
        MarkItem(index, !event.Has(platform::ControlKey) || !GetItem(index).isSelected_);
    MoveCurrent(index);
    if (isOther && !extends)
        arrangement_.anchor = index;

    const YControlWatch self = this;
    // Rows that scroll under the mouse would put another one below the second half of a double click.
    if (event.kind == YSystemEvent::KeyDown || event.kind == YSystemEvent::MouseWheel)
        EnsureItemVisible(index);
    if (self)
        OnSelectionChange.Send({this});
}

YStdCursor YListBox::GetCursorAt(YPoint point, const YCursor*& custom) const
{
    const int index = GetItemIndexAt(point);
    if (index >= 0 && ShowsCheckOf(index) && GetItemCheckRect(index).Contains(point.x, point.y))
        return GetItem(index).isEnabled ? YStdCursor::Link : YStdCursor::No;
    return YControl::GetCursorAt(point, custom);
}

// --- Moving items by hand

void YListBox::MoveItem(int from, int to)
{
    const auto begin = items_.begin();
    // In A B C D, from 1 to 3 gives A C D B, and from 3 to 1 gives A D B C. The indices and
    // heights that the list keeps are not adapted here; DragItems sees to them.
    if (from < to)
        std::rotate(begin + from, begin + from + 1, begin + to + 1);
    else
        std::rotate(begin + to, begin + from, begin + from + 1);
}

// They keep their order and gather at the ends, where they can go no further.
void YListBox::MoveSelectedItems(int distance)
{
    const int count = GetItemCount();
    if (distance < 0) {
        // `free` is the first place not yet taken by a moved item. In A B C D with B and D
        // selected, a distance of -2 puts B at 0 and D at 1, which gives B D A C. Going from the
        // front, a move shifts only items that were already passed.
        int free = 0;
        for (int i = 0; i < count; ++i) {
            if (GetItem(i).isSelected_) {
                free = std::max(free, i + distance);
                MoveItem(i, free++);
            }
        }
        return;
    }
    // The mirror image: going from the end keeps the lower indices right, which are still to come.
    int free = count - 1;
    for (int i = count - 1; i >= 0; --i) {
        if (GetItem(i).isSelected_) {
            free = std::min(free, i + distance);
            MoveItem(i, free--);
        }
    }
}

void YListBox::DragItems(YPoint point)
{
    const int target = GetItemIndexAt(point);
    // Counted from the current item, which the drag holds; in a multi-selection all marked items
    // move by the same distance.
    const int distance = target - GetSelectedIndex();
    if (distance == 0)
        return;
    {
        // The block ends the lock before the handlers of OnScroll and OnItemsMoving run.
        const YSyncGuard guard = LockForChange();
        if (isMultiSelection)
            MoveSelectedItems(distance);
        else
            MoveItem(arrangement_.current, target);
        arrangement_.current = arrangement_.anchor = target;
        // Heights are stored by index, and the items behind the indices have changed.
        heights_.clear();
        isLayoutDue_ = true;
    }
    // EndPress turns this into a single OnItemsMoved, while OnItemsMoving goes out at each step of
    // the drag.
    hasMovedItems_ = true;
    Invalidate();
    const YControlWatch self = this;
    EnsureItemVisible(target);
    if (self)
        OnItemsMoving.Send({this});
}

void YListBox::WriteHelpInfo(YXMLItem& record)
{
    YControl::WriteHelpInfo(record);
    WriteControlHelp(record, isMultiSelection ? "Multi-selection listbox" : "Listbox", "");
    // Lines about dragging, Ctrl and Shift appear only if the list's options allow these actions.
    const auto add = [&record](bool applies, const char* line) { applies ? AddControlHelpLine(record, line) : void(); };
    add(true, "<control>Left mouse button</control> selects an item. If you click on a check-box, the item will be "
              "checked/unchecked.");
    add(isReorderable, "<control>Left mouse button drag</control> changes the order of items by moving selected "
                       "item(s).");
    add(true, "<control>Mouse-wheel</control> scrolls the view.");
    add(true, "<control>Arrow keys</control>, <control>page-up</control> and <control>page-down</control> move the "
              "selection.");
    add(true, "<control>Space</control> checks or unchecks selected item(s).");
    add(true, "<control>Home</control> key selects the first item, <control>End</control> selects the last one.");
    add(isMultiSelection, "<control>Click with Ctrl</control> switches items selection state.");
    add(isMultiSelection, "<control>Click with Shift</control> selects all items from the clicked one to the selected "
                          "one.");
}
