#include "widgets/tree_control.h"

#include "gui/band_layouts.h"
#include "streams/xml_item.h"
#include "styles/style.h"
#include "widgets/control_help.h"
#include "widgets/scroll_bar.h"

#include <algorithm>

namespace {

// Before scaling.
constexpr int LeftMargin = 2;
constexpr int Indent = 18; // of a level
constexpr int LineOffset = 8;
constexpr int ExpanderSize = 14; // with the room around its circle
constexpr int CheckGap = 4;

bool ReadFlag(const YXMLItem& element, const char* key, bool missing)
{
    return element.HasAttribute(key) ? element.GetCachedAttribute().ToInteger() != 0 : missing;
}

YCheckBoxState ReadCheck(const YXMLItem& element)
{
    return static_cast<YCheckBoxState>(std::clamp<int64_t>(element.GetAttribute("check").ToInteger(), 0, 2));
}

} // namespace

// --- Items

YTreeControlItem::~YTreeControlItem() = default;

YTreeControlItem& YTreeControlItem::Add(std::unique_ptr<YTreeControlItem> child)
{
    child->parent_ = this;
    child->depth_ = depth_ + 1;
    child->place_ = static_cast<int>(children_.size());
    children_.push_back(std::move(child));
    return *children_.back();
}

YTreeControlItem* YTreeControlItem::FindChildByText(const YString& text)
{
    YTreeControlItem* similar = nullptr;
    if (text.IsEmpty())
        return nullptr;
    for (const auto& child : GetChildren()) {
        const YString own = child->GetText();
        if (own == text)
            return child.get();
        if (!similar && YString::CompareNoCase(own, text) == 0)
            similar = child.get();
    }
    return similar;
}

bool YTreeControlItem::IsLastChild() const
{
    return !parent_ || place_ + 1 == static_cast<int>(parent_->children_.size());
}

bool YTreeControlItem::IsInside(const YTreeControlItem& ancestor) const
{
    const YTreeControlItem* item = this;
    while (item && item != &ancestor)
        item = item->parent_;
    return item != nullptr;
}

YTreeControlItem* YTreeControlItem::LoadFromXml(const YXMLItem& element)
{
    content.MakeUnique().LoadFromXml(element);
    check = ReadCheck(element);
    hasCheckBox = ReadFlag(element, "hascheckbox", hasCheckBox);
    isEnabled = ReadFlag(element, "enabled", isEnabled);
    isOpen = ReadFlag(element, "open", isOpen);
    YTreeControlItem* selected = ReadFlag(element, "selected", false) ? this : nullptr;
    YXMLItem::Iterator children(element, "item");
    while (const YXMLItem* const child = children.Next()) {
        YContentData text;
        text.textFlags = YTextLayout::OneLine;
        text.alignment = YAlignment::Left;
        if (YTreeControlItem* const inside = Append(std::move(text)).LoadFromXml(*child))
            selected = inside;
    }
    return selected;
}

// --- The tree

YTreeControl::YTreeControl(YControl* parent, const YString& name) : YControl(parent, name)
{
    SetControlType(YControlType::TreeControl);
    showsPressed = false; // a press is on a row
    isAsWideAsText = true;
    keysAfterClick = PlayheadKeys::All;
    scrollBar_ = &Add<YScrollBar>("VScrollBar");
    scrollBar_->OnChange.AddHandler(*this, &YTreeControl::HearScrollBar);
    AddLayout<YLayoutRight>().AddControl(*scrollBar_);
    ApplyDefaultSize();
}

YTreeControl::~YTreeControl() = default;

void YTreeControl::LoadFromXml(const YXMLItem& element)
{
    YControl::LoadFromXml(element);
    showsRoot = ReadFlag(element, "showroot", showsRoot);
    showsChecks = ReadFlag(element, "itemchecks", showsChecks);
    const auto read = [&element](const char* key, int& number) {
        if (element.HasAttribute(key))
            number = static_cast<int>(std::clamp<int64_t>(element.GetCachedAttribute().ToInteger(), 0, 10'000));
    };
    read("itemheight", itemHeight);
    read("minvisiblerows", minimalRows);
    LoadItems(element);
}

void YTreeControl::LoadItems(const YXMLItem& element)
{
    const YXMLItem* const item = element.FindSubItem("item");
    if (!item)
        return;
    auto root = std::make_unique<YTreeControlItem>();
    YTreeControlItem* const selected = root->LoadFromXml(*item);
    SetRoot(std::move(root));
    if (selected)
        SetSelectedItem(selected);
}

void YTreeControl::SetRoot(std::unique_ptr<YTreeControlItem> root)
{
    OnItemChecked.CancelQueued();
    OnItemOpened.CancelQueued();
    {
        const YSyncGuard guard = LockForChange();
        rows_.clear();
        selected_ = nullptr;
        topRow_ = 0;
        root_ = std::move(root);
    }
    Refresh();
}

// The item is about to go, with all that is inside.
void YTreeControl::Forget(const YTreeControlItem& item)
{
    const auto isInside = [&item](const auto& params) { return params.item->IsInside(item); };
    OnItemChecked.CancelQueuedIf(isInside);
    OnItemOpened.CancelQueuedIf(isInside);
}

void YTreeControl::RemoveItem(YTreeControlItem& item, bool notify)
{
    if (&item == root_.get())
        return SetRoot(nullptr);
    Forget(item);
    const bool losesSelection = selected_ && selected_->IsInside(item);
    if (losesSelection)
        selected_ = item.row_ > 0 ? rows_[static_cast<size_t>(item.row_) - 1] : nullptr;
    {
        const YSyncGuard guard = LockForChange();
        ClearRows();
        YTreeControlItem::Children& siblings = item.parent_->children_;
        siblings.erase(siblings.begin() + item.place_);
        for (size_t i = 0; i < siblings.size(); ++i)
            siblings[i]->place_ = static_cast<int>(i);
    }
    Refresh();
    if (losesSelection && notify)
        OnSelectionChanged.Send({this});
}

// --- Rows

void YTreeControl::AddRows(YTreeControlItem& item)
{
    if (&item != root_.get() || showsRoot) {
        item.row_ = static_cast<int>(rows_.size());
        rows_.push_back(&item);
    }
    if (!item.isOpen && (&item != root_.get() || showsRoot))
        return;
    for (const auto& child : item.GetChildren())
        AddRows(*child);
}

void YTreeControl::ClearRows()
{
    for (YTreeControlItem* const item : rows_)
        item->row_ = -1;
    rows_.clear();
}

void YTreeControl::CollectRows()
{
    const YSyncGuard guard = LockForChange();
    ClearRows();
    if (root_)
        AddRows(*root_);
}

void YTreeControl::Refresh()
{
    CollectRows();
    UpdateLayout();
    Invalidate();
}

void YTreeControl::UpdateLayout()
{
    const int count = GetRowCount();
    const int visible = GetVisibleRows();
    topRow_ = std::clamp(topRow_, 0, std::max(0, count - std::max(1, visible)));
    scrollBar_->SetRange(0, std::max(0, count - 1), topRow_, std::max(1, visible));
    if (!selected_ && selectsFirstItem && !rows_.empty() && visible > 0)
        selected_ = rows_[0];
}

void YTreeControl::UpdateVisibleRect()
{
    YControl::UpdateVisibleRect();
    const int before = scrollBar_->GetPageSize();
    UpdateLayout();
    // In a view that was too small for anything before, the selection comes into sight.
    if (selected_ && before <= 1 && GetVisibleRows() > 1)
        ShowItem(*selected_);
}

YTreeControlItem* YTreeControl::GetItemAt(int row) const
{
    return row >= 0 && row < GetRowCount() ? rows_[static_cast<size_t>(row)] : nullptr;
}

int YTreeControl::GetRowHeight() const
{
    YControlStyle& style = GetStyle();
    return std::max(1, itemHeight == HeightOfStyle ? style.GetMetric(YStyleMetric::DefaultTreeItemHeight)
                                                   : style.ScaleY(itemHeight));
}

int YTreeControl::GetVisibleRows() const
{
    return std::max(0, GetClientRect().Height() / GetRowHeight());
}

YSize YTreeControl::GetContentSize()
{
    return {0, static_cast<int>(GetRowHeight() * minimalRows * GetRoomShare().y)};
}

YRect YTreeControl::GetItemRect(const YTreeControlItem& item) const
{
    const int row = item.row_ - topRow_;
    if (item.row_ < 0 || row < 0 || row > GetVisibleRows())
        return {};
    const YRect client = GetClientRect();
    const int top = client.top + row * GetRowHeight();
    return {client.left, top, client.right, top + GetRowHeight() - 1};
}

void YTreeControl::InvalidateRow(const YTreeControlItem* item)
{
    if (item)
        InvalidateRect(GetItemRect(*item));
}

bool YTreeControl::MoveTop(int row)
{
    const int before = topRow_;
    topRow_ = row;
    UpdateLayout();
    if (topRow_ == before)
        return false;
    Invalidate();
    return true;
}

void YTreeControl::OpenAncestors(YTreeControlItem& item)
{
    if (item.row_ >= 0 || !item.parent_)
        return;
    for (YTreeControlItem* ancestor = item.parent_; ancestor; ancestor = ancestor->parent_)
        ancestor->isOpen = true;
    Refresh();
}

void YTreeControl::SetTopItem(YTreeControlItem& item)
{
    OpenAncestors(item);
    if (item.row_ >= 0 && MoveTop(item.row_))
        OnTopItemChanged.Send({this});
}

// Answers whether it scrolled.
bool YTreeControl::ShowItem(YTreeControlItem& item)
{
    OpenAncestors(item);
    const int visible = std::max(1, GetVisibleRows());
    if (item.row_ < 0)
        return false;
    return MoveTop(std::clamp(topRow_, std::max(0, item.row_ - visible + 1), item.row_));
}

void YTreeControl::EnsureItemVisible(YTreeControlItem& item)
{
    if (ShowItem(item))
        OnTopItemChanged.Send({this});
}

void YTreeControl::HearScrollBar(const YOnNotifyParams&)
{
    if (MoveTop(scrollBar_->GetPosition()))
        OnTopItemChanged.Send({this});
}

// --- Selecting, opening, checking

void YTreeControl::SetSelectedItem(YTreeControlItem* item, bool notify)
{
    if (item == selected_)
        return;
    InvalidateRow(selected_);
    selected_ = item;
    InvalidateRow(item);
    if (notify)
        OnSelectionChanged.Send({this});
}

// By a person; the row comes into sight.
void YTreeControl::SelectRow(int row)
{
    YTreeControlItem* const item = GetItemAt(std::clamp(row, 0, std::max(0, GetRowCount() - 1)));
    if (!item)
        return;
    if (item == selected_)
        return EnsureItemVisible(*item);
    const YControlWatch self = this;
    SetSelectedItem(item);
    EnsureItemVisible(*item);
    if (self)
        OnSelectionChanged.Send({this});
}

void YTreeControl::ToggleOpen(YTreeControlItem& item)
{
    if (item.IsLeaf())
        return;
    item.isOpen = !item.isOpen;
    OnItemOpened.Post(YEventProcessor::Global(), {this, &item}); // before others hear of it: they may remove the item
    if (item.isOpen) {
        Refresh();
        // As much of it as there is room for, and the item itself.
        if (!item.GetChildren().empty())
            ShowItem(*item.GetChildren().back());
        EnsureItemVisible(item);
    } else {
        ForgetChildren(item);
    }
}

void YTreeControl::ForgetChildren(YTreeControlItem& item)
{
    const bool losesSelected = selected_ && selected_ != &item && selected_->IsInside(item);
    if (losesSelected)
        selected_ = &item;
    const YTreeControlItem* const top = GetTopItem();
    if (top && top->IsInside(item))
        topRow_ = item.row_;
    for (const auto& child : item.GetKnownChildren())
        Forget(*child);
    ClearRows();
    item.Forget();
    Refresh();
    if (losesSelected) // last: the handler may delete the tree
        OnSelectionChanged.Send({this});
}

void YTreeControl::ToggleCheck(YTreeControlItem& item)
{
    if (!item.isEnabled)
        return;
    item.check = item.check == YCheckBoxState::Off ? YCheckBoxState::On : YCheckBoxState::Off;
    InvalidateRow(&item);
    OnItemChecked.Post(YEventProcessor::Global(), {this, &item});
}

// --- Columns. Levels begin with 1, at the outermost items that show.

int YTreeControl::GetColumn(int level) const
{
    return GetClientRect().left + GetStyle().ScaleX(LeftMargin + Indent * level);
}

// Where the expanders of a level stand, and the lines that lead down from them.
int YTreeControl::GetLineX(int level) const
{
    return GetColumn(level - 1) + GetStyle().ScaleX(LineOffset);
}

YRect YTreeControl::GetCheckRect(const YTreeControlItem& item, const YRect& row) const
{
    const int size = GetStyle().GetMetric(YStyleMetric::TreeItemCheckBoxSize);
    const int left = GetColumn(GetLevel(item));
    const int top = row.top + GetRowHeight() / 2 - size / 2;
    return {left, top, left + size - 1, top + size - 1};
}

YTreeControlItem* YTreeControl::GetItemUnder(YPoint point) const
{
    const YRect client = GetClientRect();
    return client.Contains(point.x, point.y) ? GetItemAt(topRow_ + (point.y - client.top) / GetRowHeight()) : nullptr;
}

bool YTreeControl::HitsCheck(const YTreeControlItem& item, YPoint point) const
{
    const YRect check = GetCheckRect(item, GetItemRect(item));
    return showsChecks && item.hasCheckBox && point.x >= check.left && point.x <= check.right;
}

bool YTreeControl::HitsExpander(YTreeControlItem& item, YPoint point) const
{
    const int left = GetColumn(GetLevel(item) - 1);
    return point.x >= left && point.x < GetColumn(GetLevel(item)) && !item.IsLeaf();
}

// --- Painting

void YTreeControl::Paint(YDrawer& drawer)
{
    const YRect client = GetClientRect();
    const YDrawerClip clip(drawer, client);
    const YRect painted = drawer.GetClipRect();
    if (painted.IsEmpty())
        return;
    const int height = GetRowHeight();
    const int last = std::min(GetRowCount() - 1, topRow_ + (painted.bottom - client.top) / height);
    for (int i = topRow_ + (painted.top - client.top) / height; i <= last; ++i) {
        YTreeControlItem& item = *rows_[static_cast<size_t>(i)];
        const YRect row = GetItemRect(item);
        const YDrawerClip rowClip(drawer, row);
        PaintItem(drawer, row, item);
    }
}

void YTreeControl::PaintItem(YDrawer& drawer, const YRect& row, YTreeControlItem& item)
{
    YStyle& style = YStyle::Of(*this);
    const int before = drawer.GetState();
    const int state = GetVisualState() & ~YDrawer::Highlighted;
    drawer.SetState(item.isEnabled ? state : state & ~YDrawer::Enabled);
    const bool isSelected = &item == selected_;
    const int flags =
        (item.isEnabled ? YStyle::ItemEnabled : 0) | (isSelected && item.isEnabled ? YStyle::ItemSelected : 0);
    style.PaintItemBackground(*this, drawer, row, flags, isSelected);
    PaintLines(drawer, row, item);
    int left = GetColumn(GetLevel(item));
    if (showsChecks && item.hasCheckBox) {
        const YRect check = GetCheckRect(item, row);
        style.PaintCheckIcon(*this, drawer, item.check, check);
        left = check.right + CheckGap;
    }
    item.GetContent(*this)->Paint(drawer, {left, row.top, row.right, row.bottom});
    drawer.SetState(before);
}

void YTreeControl::PaintLines(YDrawer& drawer, const YRect& row, YTreeControlItem& item)
{
    YStyle& style = YStyle::Of(*this);
    const auto draw = [&](YPoint from, YPoint to) { style.PaintTreeLine(*this, drawer, from, to); };
    const int level = GetLevel(item);
    const int middle = (row.top + row.bottom) / 2;
    const int x = GetLineX(level);
    const int size = std::min(GetStyle().ScaleX(ExpanderSize), GetStyle().ScaleY(ExpanderSize));
    if (level > 1) {
        const int parent = GetLineX(level - 1);
        draw({parent, row.top}, {parent, item.IsLastChild() ? middle : row.bottom});
        draw({parent, middle}, {x - size / 2 + 1, middle});
    }
    for (const YTreeControlItem* ancestor = item.parent_; ancestor && GetLevel(*ancestor) > 1;
         ancestor = ancestor->parent_) {
        const int line = GetLineX(GetLevel(*ancestor) - 1);
        if (!ancestor->IsLastChild())
            draw({line, row.top}, {line, row.bottom});
    }
    if (item.IsLeaf())
        return;
    if (item.isOpen)
        draw({x, middle}, {x, row.bottom});
    const YPoint corner = {x - size / 2, middle - size / 2};
    style.PaintTreeExpander(*this, drawer, {corner.x, corner.y, corner.x + size, corner.y + size}, item.isOpen);
}

// --- Mouse and keys

bool YTreeControl::OnEvent(const YSystemEvent& event)
{
    if (rows_.empty())
        return YControl::OnEvent(event);
    switch (event.kind) {
    case YSystemEvent::LeftDown:
    case YSystemEvent::LeftDoubleClick:
        if (!GetClientRect().Contains(event.point.x, event.point.y))
            break;
        HandlePress(event);
        return true;
    case YSystemEvent::MouseWheel:
        HandleWheel(event);
        return true;
    case YSystemEvent::KeyDown:
    case YSystemEvent::KeyUp:
        return HandleKey(event) || YControl::OnEvent(event);
    default:
        break;
    }
    return YControl::OnEvent(event);
}

void YTreeControl::HandlePress(const YSystemEvent& event)
{
    YTreeControlItem* const item = GetItemUnder(event.point);
    if (!item)
        return;
    if (HitsCheck(*item, event.point))
        return ToggleCheck(*item);
    if (HitsExpander(*item, event.point))
        return ToggleOpen(*item);
    if (event.kind == YSystemEvent::LeftDoubleClick && item == selected_)
        return ToggleOpen(*item);
    SetSelectedItem(item, true);
}

void YTreeControl::HandleWheel(const YSystemEvent& event)
{
    if (scrollBar_->IsVisibleInWindow())
        scrollBar_->OnEvent(event);
    else if (selected_ && event.wheel)
        SelectRow(selected_->row_ + (event.wheel < 0 ? 1 : -1));
}

bool YTreeControl::HandleKey(const YSystemEvent& event)
{
    using namespace platform;
    const bool isDown = event.kind == YSystemEvent::KeyDown;
    const int row = selected_ ? selected_->row_ : -1;
    const int page = std::max(1, GetVisibleRows());
    const auto select = [&](int target) {
        if (isDown)
            SelectRow(target);
        return true;
    };
    switch (event.key) {
    case KeyReturn:
    case KeySpace:
        if (!isDown || !selected_)
            return true;
        if (event.key == KeySpace && showsChecks && selected_->hasCheckBox)
            ToggleCheck(*selected_);
        else
            ToggleOpen(*selected_);
        return true;
    case KeyUp:
        return select(row - 1);
    case KeyDown:
        return select(row + 1);
    case KeyPageUp:
        return select(row - page);
    case KeyPageDown:
        return select(row + page);
    case KeyHome:
        return select(0);
    case KeyEnd:
        return select(GetRowCount() - 1);
    default:
        return false;
    }
}

YStdCursor YTreeControl::GetCursorAt(YPoint point, const YCursor*& custom) const
{
    YTreeControlItem* const item = GetItemUnder(point);
    return item && (HitsCheck(*item, point) || HitsExpander(*item, point)) ? YStdCursor::Link
                                                                           : YControl::GetCursorAt(point, custom);
}

void YTreeControl::WriteHelpInfo(YXMLItem& record)
{
    YControl::WriteHelpInfo(record);
    WriteControlHelp(
        record, "Tree-control", "",
        {"<control>Left mouse button</control> selects an item. If you click on a check-box, the item will "
         "be checked/unchecked.",
         "<control>Mouse-wheel</control>, <control>up</control> and <control>down</control> arrow keys, "
         "<control>page-up</control> and <control>page-down</control> move the selection.",
         "<control>Enter</control> opens/closes selected item.",
         "<control>Space</control> checks or unchecks selected item.",
         "<control>Home</control> key selects the topmost item, <control>End</control> selects the last "
         "one."});
}

// --- State: items are found again by their texts.

bool YTreeControl::SaveState(YXMLItem& element)
{
    YControl::SaveState(element);
    WriteItemPath(element, "selected", selected_);
    WriteItemPath(element, "firstvisible", GetTopItem());
    if (root_)
        SaveItemState(*root_, element);
    return true;
}

void YTreeControl::WriteItemPath(YXMLItem& element, const char* name, const YTreeControlItem* item) const
{
    if (!item)
        return;
    std::vector<YString> texts;
    for (; item->parent_; item = item->parent_)
        texts.push_back(item->GetText());
    YXMLItem& path = element.AddSubItem(name);
    for (auto text = texts.rbegin(); text != texts.rend(); ++text) {
        if (!text->IsEmpty())
            path.AddSubItem("item").SetAttribute("id", *text);
    }
}

bool YTreeControl::SaveItemState(YTreeControlItem& item, YXMLItem& element) const
{
    const bool isChecked = showsChecks && item.check != YCheckBoxState::Off;
    const bool isOpen = item.isOpen || (&item == root_.get() && !showsRoot);
    if (isChecked)
        element.SetAttributeInt("check", 1);
    if (isOpen)
        element.SetAttributeInt("open", 1);
    bool hasState = isChecked || isOpen;
    if (!isOpen && !showsChecks)
        return hasState;
    // Never read ones have no state: they may be a whole disk.
    for (const auto& child : item.GetKnownChildren()) {
        const YString text = child->GetText();
        auto state = std::make_unique<YXMLItem>("item");
        if (text.IsEmpty() || !SaveItemState(*child, *state))
            continue;
        state->SetAttribute("id", text);
        element.AddSubItem(std::move(state));
        hasState = true;
    }
    return hasState;
}

void YTreeControl::ClearItemStates(YTreeControlItem& item)
{
    item.isOpen = false;
    item.check = YCheckBoxState::Off;
    for (const auto& child : item.GetKnownChildren())
        ClearItemStates(*child);
}

void YTreeControl::LoadItemState(YTreeControlItem& item, const YXMLItem& element)
{
    if (showsChecks)
        item.check = ReadCheck(element);
    item.isOpen = ReadFlag(element, "open", false);
    YXMLItem::Iterator children(element, "item");
    while (const YXMLItem* const state = children.Next()) {
        if (YTreeControlItem* const child = item.FindChildByText(state->GetAttribute("id")))
            LoadItemState(*child, *state);
    }
}

// The deepest item of the path that there is.
YTreeControlItem* YTreeControl::ReadItemPath(const YXMLItem& element, const char* name) const
{
    YTreeControlItem* item = root_.get();
    const YXMLItem* const path = element.FindSubItem(name);
    if (!path)
        return item;
    YXMLItem::Iterator steps(*path, "item");
    while (const YXMLItem* const step = steps.Next()) {
        YTreeControlItem* const child = item->FindChildByText(step->GetAttribute("id"));
        if (!child)
            break;
        item = child;
    }
    return item;
}

void YTreeControl::LoadState(const YXMLItem& element)
{
    const YControlWatch self = this;
    YControl::LoadState(element);
    if (!self || !root_)
        return;
    YTreeControlItem* const before = selected_;
    ClearItemStates(*root_);
    LoadItemState(*root_, element);
    CollectRows();
    YTreeControlItem* const selected = ReadItemPath(element, "selected");
    OpenAncestors(*selected);
    selected_ = selected->row_ >= 0 ? selected : GetItemAt(0);
    YTreeControlItem* const top = ReadItemPath(element, "firstvisible");
    topRow_ = std::max(0, top->row_);
    UpdateLayout();
    Invalidate();
    if (selected_ != before)
        OnSelectionChanged.Send({this});
}
