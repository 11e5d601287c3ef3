/*
 * Draws a row of tabs, shows the page of the selected one and hides the other pages. Changes of
 * the selection by mouse, arrow keys, menu, saved state or a bound variable meet in
 * ApplySelection, which limits the index, switches the pages through Refresh and lays out the
 * window anew. Painting, hit tests and scrolling take their positions from GetTabRect, which
 * depends on scrollOffset_ and the cached widths. Code that changes the tabs must therefore clear
 * measuredWidths_. The control may be gone after pages were switched, so a YControlWatch is tested
 * before going on.
 */
#include "widgets/tab_set.h"

#include "gui/band_layouts.h"
#include "streams/xml_item.h"
#include "styles/style.h"
#include "widgets/button.h"
#include "widgets/control_help.h"
#include "widgets/menu.h"

#include <algorithm>

namespace {

constexpr int OffAlpha = 60;

} // namespace

YTabSet::YTabSet(YControl* parent, const YString& name, bool fitsAllButtons) : YControl(parent, name)
{
    SetControlType(YControlType::TabSet);
    isInteractive = true;
    layoutRatio.y = 0;
    leftButton_ = &MakeScrollButton("Down", YStdIcon::Left, &YTabSet::ScrollLeft);
    AddLayout<YLayoutLeft>().AddControl(*leftButton_);
    rightButton_ = &MakeScrollButton("Up", YStdIcon::Right, &YTabSet::ScrollRight);
    AddLayout<YLayoutRight>().AddControl(*rightButton_);
    SetFitAllButtons(fitsAllButtons);
    // Called here as well because SetFitAllButtons returns early when false is passed, false being
    // the initial value. Both buttons must exist by now, since UpdateScrollButtons dereferences
    // them.
    UpdateScrollButtons();
    ApplyDefaultSize();
}

YTabSet::~YTabSet() = default;

YRepeaterButton& YTabSet::MakeScrollButton(const char* name, YStdIcon icon,
                                           void (YTabSet::*handler)(const YOnClickParams&))
{
    YRepeaterButton& button = Add<YRepeaterButton>(name, YSharedContentData(icon));
    button.isTabStop = false;
    button.OnClick.AddHandler(*this, handler);
    return button;
}

void YTabSet::LoadFromXml(const YXMLItem& element)
{
    YControl::LoadFromXml(element);
    if (element.HasAttribute("fitallbuttons"))
        SetFitAllButtons(element.GetCachedAttribute().ToInteger() != 0);
    const YXMLItem* const items = element.FindSubItem("items");
    if (!items)
        return;
    // Tabs are appended to those already there and get no page. The size is limited to 0 to 10000
    // before it is narrowed to int, so -5 becomes 0, which means the measured width of the
    // content.
    YXMLItem::Iterator children(*items, "item");
    while (const YXMLItem* const child = children.Next()) {
        YContentData content;
        content.textFlags = YTextLayout::OneLine;
        content.LoadFromXml(*child);
        AddTab(std::move(content), nullptr,
               static_cast<int>(std::clamp<int64_t>(child->GetAttribute("size").ToInteger(), 0, 10'000)));
    }
}

bool YTabSet::SaveState(YXMLItem& element)
{
    YControl::SaveState(element);
    element.SetAttributeInt("selected", GetSelection());
    return true;
}

void YTabSet::LoadState(const YXMLItem& element)
{
    // The tabs must be there before the state is loaded, because ApplySelection limits the index
    // to them: a saved 3 becomes 0 in an empty row. The restored selection is not notified.
    const YControlWatch self = this;
    YControl::LoadState(element);
    if (self && element.HasAttribute("selected"))
        SetSelection(static_cast<int>(std::clamp<int64_t>(element.GetCachedAttribute().ToInteger(), 0, INT32_MAX)));
}

// --- Tabs

YTabSet::Tab& YTabSet::AddTab(const YSharedContentData& content, YControl* page, int width)
{
    {
        const YSyncGuard guard = LockForChange();
        tabs_.push_back({content, page, width, {}, false});
        // A copy of its own, so that centring does not alter content the caller shares with
        // others.
        tabs_.back().content.MakeUnique().alignment = YAlignment::Center;
        measuredWidths_.clear();
    }
    if (page)
        page->SetVisible(GetTabCount() - 1 == GetSelection());
    Relayout();
    return tabs_.back();
}

// The pages belong to the owner and are neither hidden nor destroyed. The selection stays too, so
// it can lie past the last tab, which is why Paint and PreviewEvent compare it with the count.
void YTabSet::DeleteTabs()
{
    const YSyncGuard guard = LockForChange();
    tabs_.clear();
    measuredWidths_.clear();
    hoverTab_ = -1;
}

void YTabSet::SetFitAllButtons(bool fits)
{
    if (std::exchange(fitsAllButtons_, fits) == fits)
        return;
    UpdateScrollButtons();
    Invalidate();
}

void YTabSet::ApplySelection(int index, bool notify)
{
    const YControlWatch self = this;
    // With 3 tabs an index of 7 becomes 2; without tabs the result is 0. The inner max keeps the
    // upper limit from becoming -1, as std::clamp needs one that is not below the lower.
    selection_.Set(std::clamp(index, 0, std::max(0, GetTabCount() - 1)));
    {
        const YWindowUpdateGuard guard(*this);
        Refresh();
    }
    if (self)
        GetWindow().Relayout();
    if (self && notify)
        PostChanged();
}

void YTabSet::SetSelection(int index, bool notify)
{
    if (index != GetSelection())
        ApplySelection(index, notify);
}

void YTabSet::BindSelection(const YValueRef<int>& variable, bool notify)
{
    // Read before Bind, as GetSelection reads the new variable afterwards. ApplySelection runs
    // even when the index is the same, so that the new variable is limited to the tabs and the
    // pages match it.
    const int before = GetSelection();
    selection_.Bind(variable);
    ApplySelection(GetSelection(), notify && before != GetSelection());
}

void YTabSet::Refresh()
{
    const YControlWatch self = this;
    const int selected = GetSelection();
    // Hidden first, so that at no time two of them want room.
    for (const bool visible : {false, true}) {
        // The watch is tested first, because after SetVisible the control may be gone and
        // GetTabCount would read freed memory.
        for (int i = 0; self && i < GetTabCount(); ++i) {
            if (GetTab(i).page && (i == selected) == visible)
                GetTab(i).page->SetVisible(visible);
        }
    }
    if (!self)
        return;
    ScrollToTab(selected);
    Invalidate();
}

// --- Where they stand

YTabSet::Paddings YTabSet::GetPaddings() const
{
    YControlStyle& style = GetStyle();
    return {style.GetMetric(YStyleMetric::TabSetLeftSize), style.GetMetric(YStyleMetric::TabSetRightSize),
            style.GetMetric(YStyleMetric::TabSetOverlapSize)};
}

int YTabSet::GetTabWidth(int index) const
{
    const Tab& tab = tabs_[static_cast<size_t>(index)];
    if (tab.width)
        return GetStyle().ScaleX(tab.width);
    // The cache is good while it has one entry per tab, so clearing it is enough to have it
    // rebuilt. Tabs with a fixed width are measured too, which keeps the indices of both
    // containers the same.
    if (measuredWidths_.size() != tabs_.size()) {
        measuredWidths_.clear();
        const std::unique_ptr<YDrawer> drawer = CreateDrawer();
        for (const Tab& each : tabs_)
            measuredWidths_.push_back(each.content->Measure(*drawer).width);
    }
    return measuredWidths_[static_cast<size_t>(index)];
}

// Neighbours share a column, and overlap by what the style asks for.
YRect YTabSet::GetTabRect(int index) const
{
    // In a row with tabs the index must name one of them, since the loop below ends at that index
    // alone.
    const YRect area = GetClientRect();
    const int count = GetTabCount();
    if (count == 0)
        return area;
    const Paddings padding = GetPaddings();
    const int step = padding.GetStep();
    const int ends = padding.left + padding.right;
    if (fitsAllButtons_ && hasEqualWidths) {
        // Right edges are inclusive. With an area of 0 to 299, 3 tabs, paddings of 10 and 10 and
        // an overlap of 5, step is 15, ends is 20 and room is 299 - 50 = 249. The tabs get 0 to
        // 103, 98 to 201 and 196 to 299. Multiplying before dividing lets the last one end exactly
        // at area.right.
        const int room = area.right - (step * (count - 1) + area.left + ends);
        const int start = area.left + index * step;
        return {start + index * room / count, area.top, start + (index + 1) * room / count + ends, area.bottom};
    }
    int spare = 0;
    if (fitsAllButtons_) {
        spare = area.right - area.left - count + 1;
        for (int i = 0; i < count; ++i)
            spare -= step + GetTabWidth(i);
    }
    int left = area.left - (fitsAllButtons_ ? 0 : scrollOffset_);
    for (int i = 0;; ++i) {
        // Dividing what is left by the tabs that are left hands out the remainder: a spare of 10
        // among 3 tabs gives 3, 3 and 4. A negative spare makes the tabs narrower, and while the
        // row scrolls it is 0.
        const int share = spare / (count - i);
        const int width = GetTabWidth(i) + share;
        if (i == index)
            return {left, area.top, left + width + ends - 1, area.bottom};
        left += step + width;
        spare -= share;
    }
}

int YTabSet::HitTest(YPoint point) const
{
    // Where neighbours overlap, the lower index wins, also when the higher one is selected and
    // painted on top.
    for (int i = 0; i < GetTabCount(); ++i) {
        if (GetTabRect(i).Contains(point.x, point.y))
            return i;
    }
    return -1;
}

YSize YTabSet::GetContentSize()
{
    const int count = GetTabCount();
    if (count == 0)
        return {};
    const std::unique_ptr<YDrawer> drawer = CreateDrawer();
    int widest = 0;
    int sum = 0;
    int height = 0;
    for (int i = 0; i < count; ++i) {
        widest = std::max(widest, GetTabWidth(i));
        sum += GetTabWidth(i);
        height = std::max(height, GetTab(i).content->Measure(*drawer).height);
    }
    const Paddings padding = GetPaddings();
    // A scrolling row asks for its widest tab alone. Contents of 50, 60 and 70 with paddings of 10
    // and 10 and an overlap of 5 need 90 here, 210 + 45 + 5 = 260 with equal widths, and 230
    // otherwise.
    if (!fitsAllButtons_)
        return {widest + padding.left + padding.right, height};
    return {(hasEqualWidths ? count * widest : sum) + count * padding.GetStep() + padding.overlap, height};
}

void YTabSet::UpdateVisibleRect()
{
    YControl::UpdateVisibleRect();
    ScrollToTab(GetSelection());
    // ScrollToTab updates the buttons just when the offset changes, but a new width can also hide
    // or reveal the end of the last tab.
    UpdateScrollButtons();
}

// --- Scrolling

void YTabSet::ScrollToTab(int index)
{
    if (fitsAllButtons_)
        return;
    const int before = scrollOffset_;
    const YRect area = GetClientRect();
    if (GetTabCount() < 2 || area.IsEmpty()) {
        scrollOffset_ = 0;
    } else {
        // No room stays empty behind the last one.
        const int gap = area.right - GetTabRect(GetTabCount() - 1).right;
        // If the last tab ends 50 before the right edge, an offset of 80 goes down to 30. This
        // comes before the next GetTabRect, whose result depends on the offset.
        scrollOffset_ = std::max(0, scrollOffset_ - std::max(0, gap));
        // A tab that is cut off at the left, or fills the area, goes to the left edge. One cut off
        // at the right moves just far enough: an end at 330 in an area up to 299 adds 31 to the
        // offset.
        const YRect tab = GetTabRect(std::clamp(index, 0, GetTabCount() - 1));
        if (tab.left < area.left || tab.Width() >= area.Width())
            scrollOffset_ += tab.left - area.left;
        else if (tab.right > area.right)
            scrollOffset_ += tab.right - area.right;
        scrollOffset_ = std::max(0, scrollOffset_);
    }
    if (scrollOffset_ == before)
        return;
    Invalidate();
    UpdateScrollButtons();
}

void YTabSet::UpdateScrollButtons()
{
    const bool scrolls = !fitsAllButtons_ && GetTabCount() > 0;
    leftButton_->SetVisible(scrolls);
    rightButton_->SetVisible(scrolls);
    if (!scrolls)
        return;
    leftButton_->SetEnabled(scrollOffset_ > 0);
    rightButton_->SetEnabled(GetTabRect(GetTabCount() - 1).right > GetClientRect().right);
}

void YTabSet::ScrollLeft(const YOnClickParams&)
{
    const YRect area = GetClientRect();
    // The tab at the left edge may be cut off, so its predecessor comes into view. The selection
    // is left alone, and the next UpdateVisibleRect scrolls back to it.
    const int first = HitTest({area.left, area.top});
    ScrollToTab(std::max(0, first - 1));
}

void YTabSet::ScrollRight(const YOnClickParams&)
{
    const YRect area = GetClientRect();
    const int last = HitTest({area.right, area.bottom});
    ScrollToTab(last < 0 ? GetTabCount() - 1 : std::min(last + 1, GetTabCount() - 1));
}

// --- Painting

YRect YTabSet::GetSwitchRect(int index) const
{
    const Paddings padding = GetPaddings();
    YRect rect = GetTabRect(index);
    rect.right -= padding.right;
    const int icon = GetStyle().GetIcon(YStdIcon::Enable, this, YDrawer::Enabled).GetWidth();
    // The mark ends before the right padding and takes at most half of the room for the content:
    // with 20 columns there, an icon of 16 gets 10.
    rect.left = rect.right - std::min(icon, (rect.Width() - padding.left) / 2) + 1;
    return rect;
}

void YTabSet::PaintTab(YDrawer& drawer, int index)
{
    const Tab& tab = GetTab(index);
    const YRect rect = GetTabRect(index);
    const YRect area = GetClientRect();
    const YDrawerClip clip(drawer, {area.left, 0, area.right, GetPaintedRect().bottom});
    const YDrawerClip tabClip(drawer, {rect.left, 0, rect.right, GetPaintedRect().bottom});
    const bool isSelected = index == GetSelection();
    int state = GetVisualState() & ~(YDrawer::Pressed | YDrawer::Highlighted);
    state |= index == hoverTab_ ? YDrawer::Highlighted : 0;
    drawer.SetState(state);
    if (GetControlType() == YControlType::TabSet) {
        YStyle::Of(*this).PaintTab(*this, drawer, rect, isSelected);
    } else if (isSelected) {
        drawer.FillRectangle(rect, drawer.GetStyleColor(YStdColor::Shape), YColorOp::Alphablend);
        drawer.SetState(state | YDrawer::Pressed);
    }
    const Paddings padding = GetPaddings();
    tab.content->Paint(drawer, {rect.left + padding.left, rect.top, rect.right - padding.right, rect.bottom});
    if (!tab.hasSwitch)
        return;
    const YBitmap& icon = drawer.GetIcon(YStdIcon::Enable);
    drawer.StretchBltProportional(GetSwitchRect(index), icon, icon.GetBounds(), 0, tab.isOn.Get() ? 255 : OffAlpha,
                                  YColorOp::Alphablend);
}

void YTabSet::Paint(YDrawer& drawer)
{
    const int before = drawer.GetState();
    if (GetControlType() != YControlType::TabSet && GetTabCount() > 0)
        drawer.FillRectangle(GetClientRect(), drawer.GetStyleColor(YStdColor::Shape).Faded(30), YColorOp::Alphablend);
    // The selected one lies over its neighbours.
    const int selected = GetSelection();
    for (int i = 0; i < GetTabCount(); ++i) {
        if (i != selected)
            PaintTab(drawer, i);
    }
    if (selected < GetTabCount())
        PaintTab(drawer, selected);
    drawer.SetState(before);
}

// --- Mouse and keys

void YTabSet::SetHover(int index)
{
    if (std::exchange(hoverTab_, index) != index)
        Invalidate();
}

void YTabSet::Press(YPoint point)
{
    const int hit = HitTest(point);
    if (hit < 0)
        return;
    Tab& tab = GetTab(hit);
    if (!tab.hasSwitch || !GetSwitchRect(hit).Contains(point.x, point.y))
        return SetSelection(hit, true);
    tab.isOn.Set(!tab.isOn.Get());
    Invalidate();
    OnSwitch.Post(YEventProcessor::Global(), {this, hit});
}

// The shortcuts of the page count in the row of its tab, too.
bool YTabSet::PreviewEvent(YControl* addressee, const YSystemEvent& event)
{
    YControl* const page = GetSelection() < GetTabCount() ? GetTab(GetSelection()).page.Get() : nullptr;
    const bool isKey = event.kind == YSystemEvent::KeyDown || event.kind == YSystemEvent::KeyUp;
    if (page && isKey && page->shortcuts.Handle(*page, event, YKeyboardShortcut::Preview))
        return true;
    return YControl::PreviewEvent(addressee, event);
}

bool YTabSet::OnEvent(const YSystemEvent& event)
{
    switch (event.kind) {
    case YSystemEvent::LeftDown:
        SetHover(HitTest(event.point));
        Press(event.point);
        return true;
    case YSystemEvent::MouseMove:
        SetHover(HitTest(event.point));
        return true;
    case YSystemEvent::MouseLeave:
        SetHover(-1);
        break;
    case YSystemEvent::RightDown:
        return true;
    case YSystemEvent::RightUp:
        if (!fitsAllButtons_)
            ShowContextMenu();
        return true;
    case YSystemEvent::KeyDown:
    case YSystemEvent::KeyUp: {
        if (event.key != platform::KeyLeft && event.key != platform::KeyRight)
            break;
        const int next = GetSelection() + (event.key == platform::KeyRight ? 1 : -1);
        if (event.kind == YSystemEvent::KeyDown && next >= 0 && next < GetTabCount())
            SetSelection(next, true);
        // Taken even at either end of the row, where there is no neighbour and the selection does
        // not wrap around.
        return true;
    }
    default:
        break;
    }
    return YControl::OnEvent(event);
}

void YTabSet::ShowContextMenu()
{
    // Kept in a member because HearMenu reads the choice from it after this call. The item ids are
    // the tab indices.
    contextMenu_ = std::make_unique<YMenu>(this);
    for (int i = 0; i < GetTabCount(); ++i)
        contextMenu_->Append<YMenuItem>(GetTab(i).content, i);
    contextMenu_->SetSelectedIndex(GetSelection());
    contextMenu_->OnNotified.AddHandler(*this, &YTabSet::HearMenu);
    contextMenu_->ShowModeless(this);
}

void YTabSet::HearMenu(const YOnNotifyParams&)
{
    // A negative id selects nothing. Should tabs have gone since the menu opened, ApplySelection
    // limits the index.
    if (contextMenu_->chosenId >= 0)
        SetSelection(contextMenu_->chosenId, true);
}

YStdCursor YTabSet::GetCursorAt(YPoint point, const YCursor*& custom) const
{
    return HitTest(point) >= 0 ? YStdCursor::Link : YControl::GetCursorAt(point, custom);
}

void YTabSet::WriteHelpInfo(YXMLItem& record)
{
    YControl::WriteHelpInfo(record);
    WriteControlHelp(record, "Tab-set",
                     "Tab-set is typically used whereever there is too much to edit, but not enough space to fit. It "
                     "also switches between alternatives.",
                     {"<control>Left mouse button</control> selects a tab.",
                      "<control>Right mouse button</control> shows a menu containing all of the tabs. That helps when "
                      "the tabs do not fit.",
                      "<control>Left and right arrows</control> select neighboring tab.",
                      "Click on one of the buttons on the border to scroll in the control and show currently invisible "
                      "tabs."});
}
