/*
 * Builds pop-up menus as list boxes in windows of their own, and a plain pop-up window for menus
 * made of other controls. A menu's showing goes through Prepare, which sizes and places the window
 * and clears the state of the last showing. Open sub-menus form a chain through openSubMenu_ and
 * parentMenu_; a choice is recorded at its root, whose Finish closes the sub-menus and reports the
 * result once. Handlers and closing windows may delete a menu, so several methods hold a watch on
 * it across such calls.
 */
#include "widgets/menu.h"

#include "core/format.h"
#include "gui/window_descriptor.h"
#include "platform/screen.h"
#include "streams/xml_item.h"
#include "styles/style.h"
#include "widgets/scroll_bar.h"

#include <algorithm>
#include <array>

namespace {

constexpr int SpaceAtArrow = 12;

YSharedContentData MakeRow(const YString& icon, const YString& text, std::span<const YBitmap* const> pictures = {})
{
    YSharedContentData row = YSharedContentData::FromSTML(
        Format("<tr padding=0 cellspaces=0 height=100%><td valign=center width=MaxStdIconSizeX padding=5>"
               "{0}</td>{1}</tr>",
               icon, text),
        pictures);
    // With no borders of its own, the row gets its spacing from the cell's padding.
    row.MakeUnique().borders = YPoint();
    return row;
}

YString GetIconMarkup(std::optional<YStdIcon> icon)
{
    // Without an icon the first cell stays empty but keeps its width in MakeRow, so the text
    // beside it does not shift.
    return icon ? Format("<img icon={0} align=center valign=center>", GetStdIconName(*icon)) : YString();
}

YString MakeTextCell(const YString& text)
{
    return "<td valign=center>" + text + "</td>";
}

void MakePopUp(YControl& window)
{
    window.SetControlType(YControlType::Menu);
    window.SetCaptionType(YCaptionType::None);
    // The descriptor is used without a test, so the window must have one by now; YMenu calls
    // InitWindow first.
    YWindowDescriptor& descriptor = *window.GetDescriptor();
    descriptor.isPopUp = true;
    descriptor.resizableAxes = YWindowDescriptor::NoAxis;
    descriptor.resizeBorder = 0;
    descriptor.isMovable = false;
    descriptor.movesToScreenCenter = false;
    descriptor.savesState = false;
    descriptor.closesOnFocusLoss = true;
}

} // namespace

// --- Entries

YMenuItem::YMenuItem(const YSharedContentData& content, int id) : YListBoxItem(content), id(id)
{
}

YMenuItem::YMenuItem(const YString& text, std::optional<YStdIcon> icon, int id)
    : YMenuItem(MakeRow(GetIconMarkup(icon), MakeTextCell(text)), id)
{
}

YMenuItem::YMenuItem(const YString& text, const YBitmap& picture, int id)
    : YMenuItem(MakeRow("<img number=0 align=center valign=center>", MakeTextCell(text),
                        std::array<const YBitmap*, 1>{&picture}),
                id)
{
}

YMenuItem::YMenuItem(const YString& title, const YString& description, std::optional<YStdIcon> icon, int id)
    : YMenuItem(MakeRow(GetIconMarkup(icon),
                        "<td valign=center autosize=1><p><b>" + title + "</b><p>" + description + "</td>"),
                id)
{
}

YMenuItem::~YMenuItem() = default;

// --- The menu

YMenu::YMenu(YControl* owner) : YListBox(nullptr)
{
    InitWindow(owner, "", false, {}, {1, 1});
    MakePopUp(*this);
    skipsDisabledItems = true;
    // Moving over an entry selects it, and the handler below turns a new selection into an open
    // sub-menu.
    selectsOnMove = true;
    savesItemStates = false;
    hasExactSize = true;
    // Hidden until ArrangeItems finds more rows than the screen holds.
    GetScrollBar().SetVisible(false);
    GetDescriptor()->dismiss = [this] { Cancel(); };
    OnSelectionChange.AddHandler(*this, &YMenu::OpenSubMenuOfCurrent);
}

YMenu::~YMenu()
{
    // Set before the window closes, so that a notification sent by the closing stops in OnNotify.
    isDying_ = true;
    CloseWindow();
}

// Whoever deletes an open menu knows it, and may be dying too.
void YMenu::OnNotify()
{
    if (!isDying_)
        YListBox::OnNotify();
}

void YMenu::LoadItems(const YXMLItem& element)
{
    YXMLItem::Iterator children(element, "item");
    while (const YXMLItem* const child = children.Next()) {
        std::optional<YStdIcon> icon;
        if (child->HasAttribute("icon"))
            icon = ParseStdIconName(child->GetCachedAttribute());
        YMenuItem& item = Append<YMenuItem>(child->GetAttribute("text"), icon,
                                            static_cast<int>(child->GetAttribute("id").ToInteger()));
        if (!child->HasSubItem("item"))
            continue;
        // Entries nested in this one become its sub-menu. It has no owner yet; OpenSubMenu passes
        // one to Prepare.
        item.subMenu = std::make_unique<YMenu>(nullptr);
        item.subMenu->LoadFromXml(*child);
    }
}

void YMenu::AddSeparator()
{
    YSharedContentData line = YSharedContentData::FromSTML("<hline>");
    line.MakeUnique().alignment = YAlignment::Left;
    // Disabled, so the selection skips it and ActivateCurrentItem refuses it. It still counts as
    // an item and takes a full row.
    Append<YMenuItem>(line, 0).isEnabled = false;
}

YMenu& YMenu::GetRootMenu()
{
    // parentMenu_ is set while a menu is open as a sub-menu; a menu without one is its own root.
    YMenu* menu = this;
    while (menu->parentMenu_)
        menu = menu->parentMenu_;
    return *menu;
}

// --- Showing it

int YMenu::GetArrowWidth(const YDrawer& drawer) const
{
    // Depends on hasSubMenus_, which ArrangeItems must have set. One entry with a sub-menu
    // reserves the space in all rows.
    return hasSubMenus_ ? drawer.GetIcon(YStdIcon::Right).GetWidth() + SpaceAtArrow : 0;
}

// As many columns as the height needs, as far as the width allows; then the rows end with the screen and scroll.
void YMenu::ArrangeItems(const YRect& workArea)
{
    const int count = GetItemCount();
    const std::unique_ptr<YDrawer> drawer = CreateDrawer();
    // Found anew for each showing, as entries may have been added, and before GetArrowWidth reads
    // it.
    hasSubMenus_ = false;
    for (int i = 0; i < count; ++i)
        hasSubMenus_ |= GetMenuItem(i).subMenu != nullptr;
    int beside = GetArrowWidth(*drawer);
    if (showsChecks)
        beside += drawer->GetMetric(YStyleMetric::ListBoxItemCheckBoxSize) + 2 * CheckMargin;

    int width = 1;
    int height = 1;
    for (int i = 0; i < count; ++i) {
        int used = 0;
        // The entry may use the work area less the arrow and check box, but at least 1, so that a
        // narrow screen gives no zero or negative width.
        height = std::max(
            height, GetItem(i).content->MeasureHeightForWidth(*drawer, std::max(1, workArea.Width() - beside), &used));
        width = std::max(width, used);
    }
    width += beside + 4;
    // Zero drops the height set at an earlier showing, which would otherwise act as a minimum in
    // the next line.
    SetRowHeight(0);
    SetRowHeight(std::max(GetItemHeight(), height + 2));
    const int row = GetItemHeight();

    const int frame = GetStyle().AddFrameSize(*this, true, 0);
    // At least one row, which also keeps the next line from dividing by zero. With 50 entries and
    // 20 rows that fit, wanted is (50 + 19) / 20 = 3. If the width allows just 2 columns, rows
    // becomes (50 + 1) / 2 = 25, the scroll bar appears and the height stays at 20 rows. A
    // columnCount set beforehand is the least that is wanted.
    const int rowsThatFit = std::max(1, (workArea.Height() - frame) / row);
    const int wanted = std::max(columnCount, (count + rowsThatFit - 1) / rowsThatFit);
    columnCount = std::max(1, std::min(wanted, workArea.Width() / width));
    const int rows = (count + columnCount - 1) / columnCount;
    GetScrollBar().SetVisible(rows > rowsThatFit);
    contentSize_ = {columnCount * width, std::min(rows, rowsThatFit) * row};
}

void YMenu::Prepare(YControl* owner, YPoint point)
{
    if (owner)
        GetDescriptor()->SetOwner(owner->GetDescriptor());
    // The content size must be known before the window is measured, and the window's size before
    // it is moved inside the screen.
    ArrangeItems(platform::GetWorkArea(&point));
    MeasureWindow();
    GetDescriptor()->MoveWindowInsideScreen(point);
    // Relative to the window, so it is taken after the move.
    restingPointer_ = GetMouseWindowPosition();
    chosenItem = nullptr;
    chosenId = -1;
    openSubMenu_ = nullptr;
    parentMenu_ = nullptr;
    ownerControl_ = nullptr;
    // From here on Finish has an effect again, once.
    isFinished_ = false;
}

int YMenu::ShowModal(YControl* owner)
{
    // The menu may be deleted while it is open, which then counts as cancelled. The result comes
    // from chosenItem, not from the base class.
    const YControlWatch self = this;
    Prepare(owner, platform::GetPointer());
    YControl::ShowModal(owner);
    return self && chosenItem ? 1 : 2;
}

void YMenu::ShowModeless(YControl* owner)
{
    Prepare(owner, platform::GetPointer());
    YControl::ShowModeless(owner);
}

void YMenu::OpenAt(YControl& control, YPoint point)
{
    Prepare(&control, point);
    // Set after Prepare, which clears it. It makes Finish report to the control instead of calling
    // EndModal.
    ownerControl_ = &control;
    YControl::ShowModeless(&control);
}

// --- Sub-menus

void YMenu::OpenSubMenu(YMenu* menu, int index)
{
    // While all of them close, what the pointer meets opens none.
    if (menu == openSubMenu_ || (menu && GetRootMenu().isFinished_))
        return;
    // Closing the old sub-menu can run code that deletes this menu or the new one.
    const YWatch<YMenu> self = this;
    const YWatch<YMenu> opened = menu;
    if (YMenu* const before = openSubMenu_) {
        // Unlinked first, so that calls arriving during the closing find no open sub-menu. The
        // recursive call then closes the deepest menu before its parents.
        openSubMenu_ = nullptr;
        before->OpenSubMenu(nullptr, 0);
        before->CloseWindow();
    }
    // A null menu ends here too: the caller just wanted the open one closed.
    if (!self || !opened)
        return;
    const YRect own = GetDescriptor()->GetRect();
    const int top = own.top + GetItemRect(index).top;
    // Example: on a screen 1200 wide this menu spans 900 to 1099 and the new one is 200 wide. It
    // asks for 1100, is moved in to 1000, which overlaps this menu, and so goes to the left side
    // at 900 - 200 = 700.
    opened->Prepare(this, {own.right + 1, top});
    // At the edge of the screen it would lie under the pointer.
    if (const YRect rect = opened->GetDescriptor()->GetRect(); rect.left <= own.right)
        opened->GetDescriptor()->MoveWindowInsideScreen({own.left - rect.Width(), top});
    openSubMenu_ = menu;
    // Must follow Prepare, which clears the link in the new menu.
    opened->parentMenu_ = this;
    opened->GetDescriptor()->Open(); // the keyboard stays here until Right
}

void YMenu::OpenSubMenuOfItem(int index)
{
    // An invalid index leaves things as they are, while an entry that is disabled or has no
    // sub-menu closes the one now open.
    if (IsValidIndex(index))
        OpenSubMenu(GetItem(index).isEnabled ? GetMenuItem(index).subMenu.get() : nullptr, index);
}

void YMenu::OpenSubMenuOfCurrent(const YOnNotifyParams&)
{
    OpenSubMenuOfItem(GetSelectedIndex());
}

void YMenu::EnterSubMenu(const YSystemEvent& event)
{
    const YWatch<YMenu> self = this;
    // Without a sub-menu, Right goes to the owner control, where a menu bar can move on to its
    // next item. In a sub-menu ownerControl_ is null, so the key has no effect there.
    if (IsValidIndex(GetSelectedIndex()) && GetMenuItem(GetSelectedIndex()).subMenu)
        OpenSubMenuOfCurrent({});
    else
        ForwardToOwner(event);
    if (self && openSubMenu_)
        openSubMenu_->ActivateWindow();
}

void YMenu::LeaveToParent()
{
    const YWatch<YMenu> self = this;
    // Needs a parent, which HandleMenuKey tests for. The parent takes the keyboard before this
    // window disappears.
    parentMenu_->ActivateWindow();
    if (!self || !parentMenu_)
        return;
    // Both links are cut before the closing, so the parent can open this sub-menu again later.
    parentMenu_->openSubMenu_ = nullptr;
    parentMenu_ = nullptr;
    OpenSubMenu(nullptr, 0);
    CloseWindow();
}

// --- How it ends

void YMenu::ActivateCurrentItem()
{
    const int index = GetSelectedIndex();
    if (!IsValidIndex(index))
        return;
    YMenuItem& item = GetMenuItem(index);
    if (item.subMenu)
        return OpenSubMenuOfItem(index);
    if (!item.isEnabled)
        return;
    YMenu& menu = GetRootMenu();
    const YWatch<YMenu> root = &menu;
    // Recorded before the handlers run, as Cancel may come in the middle of them and looks at
    // chosenItem. Afterwards nothing but the watched root is used, since a handler may delete the
    // menu.
    menu.chosenItem = &item;
    menu.chosenId = item.id;
    item.OnChoose.Send({&menu, &item});
    if (root)
        root->Finish(1);
}

// Also when somebody else takes the focus: a dialog that the choice has just opened, for one. The choice stays.
void YMenu::Cancel()
{
    YMenu& root = GetRootMenu();
    root.Finish(root.chosenItem ? 1 : 2);
}

void YMenu::Finish(int result)
{
    // Lets one call through until Prepare resets the flag. A menu that was never shown counts as
    // finished.
    if (std::exchange(isFinished_, true))
        return;
    const YWatch<YMenu> self = this;
    OpenSubMenu(nullptr, 0);
    if (!self)
        return;
    // The control that opened the menu gets the result and has to close the window, as YMenuBar
    // does in SetCurrentItem.
    if (ownerControl_)
        ownerControl_->RouteEvent({.kind = YSystemEvent::SubmenuResult, .submenu = this, .value = result});
    else
        EndModal(result);
}

// --- Mouse and keys

bool YMenu::OnEvent(const YSystemEvent& event)
{
    // A menu that appears under the pointer keeps its present entry until somebody moves.
    if (event.kind == YSystemEvent::MouseMove && event.point == restingPointer_)
        return true;
    // Once dropped, the resting point equals no event, so a later move back to that spot counts.
    if (event.kind == YSystemEvent::MouseMove || event.kind == YSystemEvent::MouseWheel)
        restingPointer_.reset();
    return (event.IsKey() && HandleMenuKey(event)) || YListBox::OnEvent(event);
}

bool YMenu::HandleMenuKey(const YSystemEvent& event)
{
    using namespace platform;
    const bool isOwn = event.key == KeyReturn || event.key == KeySpace || event.key == KeyEscape ||
                       event.key == KeyLeft || event.key == KeyRight;
    if (!isOwn || event.kind == YSystemEvent::Character)
        return false;
    // Releases of these keys are swallowed, so the list box does not act on half a stroke.
    if (event.kind == YSystemEvent::KeyUp)
        return true;
    // Escape ends the whole chain through the root, Left just one level. Return and Space end up
    // at ActivateCurrentItem.
    if (event.key == KeyEscape)
        Cancel();
    else if (event.key == KeyRight)
        EnterSubMenu(event);
    else if (event.key != KeyLeft)
        ActivateCurrentItem();
    else if (parentMenu_)
        LeaveToParent();
    else
        ForwardToOwner(event);
    return true;
}

void YMenu::ForwardToOwner(const YSystemEvent& event)
{
    if (ownerControl_)
        ForwardEventTo(*ownerControl_, event);
}

void YMenu::ClickItem(const YSystemEvent& event, int index)
{
    const YWatch<YMenu> self = this;
    // The base class goes first because ActivateCurrentItem works on the selection, not on index.
    YListBox::ClickItem(event, index);
    if (!self)
        return;
    if (event.kind == YSystemEvent::LeftUp)
        ActivateCurrentItem();
    else if (event.kind == YSystemEvent::MouseMove)
        OpenSubMenuOfCurrent({}); // the first entry is the current one from the start
}

YStdCursor YMenu::GetCursorAt(YPoint, const YCursor*&) const
{
    return GetItemCount() > 0 ? YStdCursor::Link : YStdCursor::No;
}

void YMenu::PaintItemContent(YDrawer& drawer, const YRect& rect, int index)
{
    const int arrow = GetArrowWidth(drawer);
    // Example: with rect.right at 199 and an arrow width of 20, the strip covers 180 to 199 and
    // the text ends at 179.
    const YRect strip = {rect.right - arrow + 1, rect.top, rect.right, rect.bottom};
    if (arrow && GetMenuItem(index).subMenu) {
        const YBitmap& icon = drawer.GetIcon(YStdIcon::Right);
        drawer.StretchBltProportional(strip, icon, icon.GetBounds(), 0, 255, YColorOp::Alphablend);
    }
    YListBox::PaintItemContent(drawer, {rect.left, rect.top, rect.right - arrow, rect.bottom}, index);
}

YWindowMenu::YWindowMenu(YControl* owner, const YString& name) : YWindow(owner, name, "")
{
    MakePopUp(*this);
}

void YWindowMenu::MoveToPointer()
{
    // Measured first, as the move needs the size to keep the window inside the screen.
    MeasureWindow();
    GetDescriptor()->MoveWindowInsideScreen(platform::GetPointer());
}

int YWindowMenu::ShowModal(YControl* owner)
{
    MoveToPointer();
    return YWindow::ShowModal(owner);
}

void YWindowMenu::ShowModeless(YControl* owner)
{
    MoveToPointer();
    YWindow::ShowModeless(owner);
}
