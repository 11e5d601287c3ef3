/*
 * Keeps one selected cell in a row or column of equal cells and paints them. The selection lives
 * in selection_, which may refer to a variable of the owner's; StoreSelection writes it back
 * limited to the cells and passes it on to value_ when there is one. Clicks and arrow keys go
 * through SetSelection with notification, while Refresh brings in changes made to the value
 * elsewhere, without one. Painting and hit testing both take their cells from GetItemRect.
 */
#include "widgets/selector.h"

#include "streams/xml_item.h"

#include <algorithm>

namespace {

constexpr int SelectedOpacity = 90;
constexpr int CenteredText = YTextLayout::Center | YTextLayout::Middle | YTextLayout::SingleLine;

// Towards the middle a light colour darkens and a dark one lightens.
YColor GetMiddleColor(YColor color)
{
    // Taken once before the loop, since the channels change in it. All channels scale by target /
    // most, which keeps the hue: {200, 100, 0} becomes {160, 80, 0}. Black has nothing to scale
    // and becomes {40, 40, 40}.
    const int most = std::max({color.red, color.green, color.blue});
    const int target = most >= 128 ? most - 40 : most + 40;
    for (uint8_t* channel : {&color.red, &color.green, &color.blue})
        *channel = static_cast<uint8_t>(most ? *channel * target / most : target);
    return color;
}

} // namespace

YSelector::YSelector(YControl* parent, const YString& name, YValue* value) : YControl(parent, name)
{
    SetControlType(YControlType::NoBackground);
    SetValue(value);
}

void YSelector::SetValue(YValue* value)
{
    items_.clear();
    // An owned value goes once another takes its place; TakeValue passes the owned one itself,
    // which therefore stays.
    if (value != ownValue_.get())
        ownValue_.reset();
    value_ = value;
    for (int i = 0; value && i < value->GetCount(); ++i)
        AddItem({value->GetStepContent(i), CenteredText});
    // Set directly rather than through StoreSelection, so the value isn't written to merely by
    // being shown.
    if (value)
        selection_.Set(value->GetStepIndex());
    Relayout();
}

void YSelector::TakeValue(std::unique_ptr<YValue> value)
{
    ownValue_ = std::move(value);
    SetValue(ownValue_.get());
}

void YSelector::AddItem(const YSharedContentData& content)
{
    const YSyncGuard guard = LockForChange();
    items_.push_back(content);
}

void YSelector::ClearItems()
{
    const YSyncGuard guard = LockForChange();
    items_.clear();
}

// --- The selection

void YSelector::StoreSelection(int index)
{
    // Without cells the upper limit is 0 rather than -1, which std::clamp needs, so the selection
    // is then 0.
    const int limited = std::clamp(index, 0, std::max(0, GetItemCount() - 1));
    selection_.Set(limited);
    if (value_)
        value_->SetIndex(limited);
    Invalidate();
}

void YSelector::SetSelection(int index, bool notify)
{
    if (index == GetSelection())
        return;
    StoreSelection(index);
    if (notify)
        PostChanged();
}

void YSelector::BindSelection(const YValueRef<int>& variable, bool notify)
{
    // Read before binding, as GetSelection reads the new variable afterwards. StoreSelection then
    // writes the limited index back into that variable.
    const int before = GetSelection();
    selection_.Bind(variable);
    StoreSelection(GetSelection());
    if (notify && GetSelection() != before)
        PostChanged();
}

void YSelector::Refresh()
{
    Invalidate();
    if (value_)
        SetSelection(value_->GetStepIndex());
}

void YSelector::UpdateVisibleRect()
{
    Refresh();
    YControl::UpdateVisibleRect();
}

bool YSelector::SaveState(YXMLItem& element)
{
    YControl::SaveState(element);
    element.SetAttributeInt("selected", GetSelection());
    return true;
}

void YSelector::LoadState(const YXMLItem& element)
{
    YControl::LoadState(element);
    // Limited as 64 bits first, so that a huge number can't wrap in the cast; StoreSelection then
    // limits it to the cells there are. Listeners aren't notified.
    if (element.HasAttribute("selected"))
        StoreSelection(static_cast<int>(std::clamp<int64_t>(element.GetCachedAttribute().ToInteger(), 0, INT32_MAX)));
}

// --- Cells

YRect YSelector::GetItemRect(int index) const
{
    const int count = GetItemCount();
    if (index < 0 || index >= count)
        return {};
    // The ends of a rectangle are inclusive, hence the + 1 and - 1 here. A room of 11 for three
    // cells gives 11 / 3 = 3, then 8 / 2 = 4, then 4 / 1 = 4, so the cells fill it without a gap.
    YRect rect = GetClientRect();
    int& start = isVertical ? rect.top : rect.left;
    int& end = isVertical ? rect.bottom : rect.right;
    int room = end - start + 1;
    for (int i = 0;; ++i) {
        const int share = room / (count - i); // what the division leaves goes to the later cells
        if (i == index) {
            end = start + share - 1;
            return rect;
        }
        start += share;
        room -= share;
    }
}

int YSelector::HitTest(YPoint point) const
{
    for (int i = 0; i < GetItemCount(); ++i) {
        if (GetItemRect(i).Contains(point.x, point.y))
            return i;
    }
    return -1;
}

YSize YSelector::GetContentSize()
{
    const std::unique_ptr<YDrawer> drawer = CreateDrawer();
    YSize largest;
    for (const YSharedContentData& item : items_)
        largest = YSize::Max(largest, item->Measure(*drawer));
    // A margin of one on each side. Since the cells are equal, the largest item sets the size of
    // all: three items of at most 40 x 12 in a row need 126 x 14.
    largest = {largest.width + 2, largest.height + 2};
    (isVertical ? largest.height : largest.width) *= GetItemCount();
    return largest;
}

void YSelector::Paint(YDrawer& drawer)
{
    const YColor color = drawer.GetStyleColor(YStdColor::Shape);
    const auto fill = [&](const YRect& rect, int opacity) {
        drawer.FillRectangle(rect, color.Faded(opacity), YColorOp::Alphablend);
    };
    const int state = drawer.GetState();
    if ((state & YDrawer::Focused) || isAlwaysHighlighted)
        fill(GetClientRect(), 15);
    for (int i = 0; i < GetItemCount(); ++i) {
        const YRect rect = GetItemRect(i);
        const bool isSelected = i == GetSelection();
        if (isSelected && hasGradient) {
            const YColor edge = color.Faded(SelectedOpacity); // texts stay readable on it
            drawer.FillRectangleMirroredGradient(rect, edge, GetMiddleColor(edge), YDrawer::Vertical,
                                                 YColorOp::Alphablend);
        } else if (isSelected || i == hoverIndex_) {
            fill(rect, isSelected ? SelectedOpacity : 30);
        }
        // The changed state is for this one cell's content; it is put back below before the next
        // cell and the focus frame.
        if (isSelected && hasGradient)
            drawer.SetState(state | YDrawer::Pressed);
        items_[static_cast<size_t>(i)]->Paint(drawer, rect);
        drawer.SetState(state);
    }
    PaintFocusFrame(drawer, GetClientRect(), 3);
}

// --- Mouse and keys

void YSelector::SetHover(int index)
{
    // Repaints only when the pointer reaches another cell, not on each move.
    if (std::exchange(hoverIndex_, index) != index)
        Invalidate();
}

bool YSelector::OnEvent(const YSystemEvent& event)
{
    switch (event.kind) {
    case YSystemEvent::LeftDown:
        if (const int hit = HitTest(event.point); hit >= 0)
            SetSelection(hit, true);
        SetHover(HitTest(event.point));
        return true;
    case YSystemEvent::MouseMove:
        SetHover(HitTest(event.point));
        return true;
    case YSystemEvent::MouseLeave:
        SetHover(-1);
        break;
    case YSystemEvent::KeyDown:
    case YSystemEvent::KeyUp: {
        // Left and right also serve a vertical selector. Both are consumed even at the first or
        // last cell and on release, so they don't reach the base class.
        if (event.key != platform::KeyLeft && event.key != platform::KeyRight)
            break;
        const int next = GetSelection() + (event.key == platform::KeyRight ? 1 : -1);
        if (event.kind == YSystemEvent::KeyDown && next >= 0 && next < GetItemCount())
            SetSelection(next, true);
        return true;
    }
    default:
        break;
    }
    return YControl::OnEvent(event);
}
