/*
 * Lays out and paints a row of items, and opens the menu of the current one below it. Two fields
 * steer it: current_ is the highlighted item or -1, and opensMenus_ tells whether becoming current
 * also opens a menu. Mouse, keys and focus change these through SetCurrentItem and SetOpensMenus.
 * An open menu reports back with SubmenuResult, which HearMenuEnd turns into OnMenuChoose. Item
 * sizes come from MeasureItems, which must run before GetItemRect gives useful places.
 */
#include "widgets/menu_bar.h"

#include "gui/window_descriptor.h"
#include "streams/xml_item.h"
#include "styles/style.h"

#include <algorithm>

YMenuBar::YMenuBar(YControl* parent, const YString& name) : YControl(parent, name)
{
    SetControlType(YControlType::MenuBar);
    isInteractive = true;
    layoutRatio.y = 0;
    AddWindowEventFilter();
    ApplyDefaultSize();
}

void YMenuBar::LoadFromXml(const YXMLItem& element)
{
    YControl::LoadFromXml(element);
    YXMLItem::Iterator children(element, "item");
    while (const YXMLItem* const child = children.Next()) {
        // Stays null without nested items, which makes the entry a button.
        std::unique_ptr<YMenu> menu;
        if (child->HasSubItem("item")) {
            menu = std::make_unique<YMenu>(nullptr);
            menu->LoadFromXml(*child);
        }
        YContentData content;
        // The same element is read twice: above for the menu, here for what the bar itself shows.
        content.LoadFromXml(*child);
        AddItem(std::move(content), std::move(menu));
    }
}

YMenuBar::Item& YMenuBar::AddItem(const YSharedContentData& content, std::unique_ptr<YMenu> menu, bool isEnabled)
{
    const YSyncGuard guard = LockForChange();
    items_.push_back(std::make_unique<Item>(content, std::move(menu), isEnabled));
    items_.back()->content.MakeUnique().alignment = YAlignment::Center;
    // The reference stays valid when more items are added, because the vector holds pointers.
    return *items_.back();
}

YMenuBar::Item* YMenuBar::GetItem(int index) const
{
    // Callers rely on null for -1, which is both "no current item" and "nothing hit".
    return index >= 0 && index < GetItemCount() ? items_[static_cast<size_t>(index)].get() : nullptr;
}

// --- Where they stand

void YMenuBar::MeasureItems(int height)
{
    const std::unique_ptr<YDrawer> drawer = CreateDrawer();
    for (const auto& item : items_) {
        item->size = item->content->Measure(*drawer);
        // A wrapping item lower than the bar is measured again for the full height but never made
        // narrower. Example: 60 by 20 in a bar of height 30, where 45 would be wide enough,
        // becomes 60 by 30. With height 0 the natural size stays.
        if (item->size.height < height && item->content->CanWrap(*drawer))
            item->size = {std::max(item->size.width, item->content->MeasureWidthForHeight(*drawer, height)), height};
    }
}

YSize YMenuBar::GetContentSize()
{
    if (items_.empty())
        return {};
    // Comes before GetItemRect, which adds up these sizes. UpdateVisibleRect later replaces them
    // with sizes for the real height.
    MeasureItems(0);
    YSize size = {GetItemRect(GetItemCount() - 1).right + 1 - GetClientRect().left, 0};
    for (const auto& item : items_)
        size.height = std::max(size.height, item->size.height);
    return size;
}

void YMenuBar::UpdateVisibleRect()
{
    YControl::UpdateVisibleRect();
    MeasureItems(GetClientRect().Height());
}

YRect YMenuBar::GetItemRect(int index) const
{
    // The index must be valid. Example: widths 40 and 60, end metrics 8 and 8, overlap 1, client
    // left 0. The first item spans 0 to 55, the second starts at 40 + 16 - 1 = 55 and ends at 130,
    // so they share one pixel column.
    const YRect client = GetClientRect();
    YControlStyle& style = GetStyle();
    const int ends = style.GetMetric(YStyleMetric::MenuBarLeftSize) + style.GetMetric(YStyleMetric::MenuBarRightSize);
    int left = client.left;
    for (int i = 0; i < index; ++i)
        left += GetItem(i)->size.width + ends - style.GetMetric(YStyleMetric::MenuBarOverlapSize);
    return {left, client.top, left + GetItem(index)->size.width + ends - 1, client.bottom};
}

int YMenuBar::HitTest(YPoint point) const
{
    // Where two items overlap, the left one is hit.
    for (int i = 0; i < GetItemCount(); ++i) {
        if (GetItemRect(i).Contains(point.x, point.y))
            return i;
    }
    return -1;
}

// --- Painting

void YMenuBar::PaintItem(YDrawer& drawer, int index)
{
    const Item& item = *GetItem(index);
    const YRect rect = GetItemRect(index);
    const YRect client = GetClientRect();
    const int bottom = GetPaintedRect().bottom;
    // The item is cut at the sides of the client area, but its background runs from the top to the
    // painted bottom; the content keeps to the item's own rectangle.
    const YDrawerClip clip(drawer, {std::max(rect.left, client.left), 0, std::min(rect.right, client.right), bottom});
    const int before = drawer.GetState();
    drawer.SetState(item.isEnabled ? GetVisualState() : GetVisualState() & ~YDrawer::Enabled);
    YStyle::Of(*this).PaintMenuBarItem(*this, drawer, {rect.left, 0, rect.right, bottom}, index == current_,
                                       item.isEnabled);
    item.content->Paint(drawer, {rect.left + drawer.GetMetric(YStyleMetric::MenuBarLeftSize), rect.top,
                                 rect.right - drawer.GetMetric(YStyleMetric::MenuBarRightSize), rect.bottom});
    drawer.SetState(before);
}

void YMenuBar::Paint(YDrawer& drawer)
{
    for (int i = 0; i < GetItemCount(); ++i) {
        if (i != current_)
            PaintItem(drawer, i);
    }
    // The current item comes last, so that it lies over its neighbours where they overlap.
    if (GetItem(current_))
        PaintItem(drawer, current_);
}

// --- Menus

void YMenuBar::SetCurrentItem(int index)
{
    const YControlWatch self = this;
    // The old menu closes when another item becomes current, or when menus are no longer to be
    // open. Closing may delete the bar, hence the watch.
    if (const Item* const item = GetItem(current_); item && item->menu && (index != current_ || !opensMenus_))
        item->menu->CloseWindow();
    if (!self)
        return;
    if (std::exchange(current_, index) != index) {
        Invalidate();
        PostChanged();
    }
    // Also runs when the index is unchanged: that is how a press on the item already under the
    // pointer opens its menu.
    OpenMenuOf(index);
}

void YMenuBar::SetOpensMenus(bool opens)
{
    opensMenus_ = opens;
    if (YWindowDescriptor* const window = GetWindow().GetDescriptor())
        window->openMenuBar = opens ? this : nullptr;
}

void YMenuBar::CloseMenus()
{
    // Switched off first; otherwise SetCurrentItem would not count as a request to close for an
    // unchanged index.
    SetOpensMenus(false);
    SetCurrentItem(-1);
}

void YMenuBar::OpenMenuOf(int index)
{
    const Item* const item = GetItem(index);
    // A visible menu is left alone, so pointer moves within one item do not prepare it again.
    if (!opensMenus_ || !item || !item->isEnabled || !item->menu || item->menu->GetDescriptor()->IsVisible())
        return;
    const YPoint corner = GetScreenPosition();
    item->menu->OpenAt(*this, {corner.x + GetItemRect(index).left, corner.y + GetEffectiveSize().height});
}

void YMenuBar::HearMenuEnd(const YSystemEvent& event)
{
    SetOpensMenus(false);
    // Item and entry are read before SetCurrentItem, which may change current_. After a choice
    // nothing stays current; after a cancellation the item does, and its menu closes because
    // opensMenus_ is already false.
    Item* const item = GetItem(current_);
    YMenuItem* const entry = item && item->menu ? item->menu->chosenItem : nullptr;
    const YControlWatch self = this;
    SetCurrentItem(event.value == 1 ? -1 : current_);
    if (self)
        ActivateWindow();
    if (self && entry)
        OnMenuChoose.Send({this, {item, entry}});
}

// --- Mouse and keys

void YMenuBar::Press(int index)
{
    Item* const item = GetItem(index);
    if (!item || item->menu) {
        // A second press on the same item closes its menu again but leaves the item current. Index
        // -1, beside the items, switches too.
        SetOpensMenus(!opensMenus_);
        return SetCurrentItem(index);
    }
    SetOpensMenus(false);
    if (!item->isEnabled)
        return;
    const YControlWatch self = this;
    // The highlight goes before the handlers run, and the watch guards the second event against a
    // first handler that deletes the bar.
    SetCurrentItem(-1);
    item->OnChoose.Send({this, item});
    if (self)
        OnMenuChoose.Send({this, {item, nullptr}});
}

bool YMenuBar::OnEvent(const YSystemEvent& event)
{
    switch (event.kind) {
    case YSystemEvent::LeftDown:
        Press(HitTest(event.point));
        return true;
    case YSystemEvent::MouseMove:
        SetCurrentItem(HitTest(event.point));
        return true;
    case YSystemEvent::MouseLeave:
        // With the focus here or a menu open, the current item must outlast the pointer.
        if (!HasFocus() && !opensMenus_)
            SetCurrentItem(-1);
        break;
    case YSystemEvent::FocusGained:
        if (current_ < 0)
            SetCurrentItem(0);
        break;
    case YSystemEvent::FocusLost:
    case YSystemEvent::Hiding:
        CloseMenus();
        break;
    case YSystemEvent::SubmenuResult:
        HearMenuEnd(event);
        return true;
    case YSystemEvent::KeyDown:
    case YSystemEvent::KeyUp:
        if (HandleKey(event))
            return true;
        break;
    default:
        break;
    }
    return YControl::OnEvent(event);
}

// A press on the window's ground, which takes no focus.
bool YMenuBar::OnWindowMouseDown(const YSystemEvent& event)
{
    if (event.IsPress() && opensMenus_)
        CloseMenus();
    return YControl::OnWindowMouseDown(event);
}

bool YMenuBar::HandleKey(const YSystemEvent& event)
{
    using namespace platform;
    if (event.key != KeyReturn && event.key != KeyLeft && event.key != KeyRight)
        return false;
    // The release is taken as well, so the base class does not see half a stroke.
    if (event.kind == YSystemEvent::KeyUp)
        return true;
    if (event.key == KeyReturn) {
        SetOpensMenus(true);
        OpenMenuOf(current_);
    } else {
        // Stops at the ends: with 3 items, Right on index 2 gives 3 and is clamped back to 2. The
        // inner max keeps the upper bound from falling below the lower in an empty bar. If
        // opensMenus_ is set, the new item's menu opens at once.
        SetCurrentItem(std::clamp(current_ + (event.key == KeyRight ? 1 : -1), 0, std::max(0, GetItemCount() - 1)));
    }
    return true;
}

YStdCursor YMenuBar::GetCursorAt(YPoint point, const YCursor*& custom) const
{
    const Item* const item = GetItem(HitTest(point));
    return item && item->isEnabled ? YStdCursor::Link : YControl::GetCursorAt(point, custom);
}
