#pragma once

#include "gui/panel.h"
#include "widgets/list_box.h"

#include <optional>

class YMenu;

// An entry of a menu: what it shows, and what choosing it means.
class YMenuItem : public YListBoxItem {
public:
    YMenuItem(const YSharedContentData& content, int id);
    // In rows of a table, so that all texts begin in one column. Texts are markup: names that people chose go through
    // EncodeEntities first.
    YMenuItem(const YString& text, std::optional<YStdIcon> icon, int id);
    // The picture stays the caller's.
    YMenuItem(const YString& text, const YBitmap& picture, int id);
    YMenuItem(const YString& title, const YString& description, std::optional<YStdIcon> icon, int id);
    ~YMenuItem() override;

    int id;
    std::unique_ptr<YMenu> subMenu; // opens instead of being chosen
    YEvent<YOnItemParams<YMenuItem*>> OnChoose;
};

// A pop-up menu: a list in a window of its own. OnNotified comes once, when it has closed; `chosenId` is then the
// choice, or -1. The owner deletes it later, not in its handler.
class YMenu : public YListBox {
public:
    explicit YMenu(YControl* owner);
    ~YMenu() override;

    // At the pointer, inside the screen.
    int ShowModal(YControl* owner) override; // 1: something was chosen, 2: cancelled
    void ShowModeless(YControl* owner) override;
    // With its corner there, on the screen. The control hears of the menu's end (YSystemEvent::SubmenuResult), and of
    // Left and Right where the menu has no use for them.
    void OpenAt(YControl& control, YPoint point);

    void AddSeparator();
    void Cancel();
    YMenu& GetRootMenu();

    // Of the root menu.
    YMenuItem* chosenItem = nullptr;
    int chosenId = -1;

    YSize GetContentSize() override { return contentSize_; }
    int GetResizableAxes() const override { return NoAxis; }
    void OnNotify() override;
    bool OnEvent(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, const YCursor*& custom) const override;

protected:
    void LoadItems(const YXMLItem& element) override;
    void PaintItemContent(YDrawer& drawer, const YRect& rect, int index) override;
    void ClickItem(const YSystemEvent& event, int index) override;

private:
    YMenuItem& GetMenuItem(int index) const { return static_cast<YMenuItem&>(GetItem(index)); }
    void Prepare(YControl* owner, YPoint point);
    void ArrangeItems(const YRect& workArea);
    void OpenSubMenu(YMenu* menu, int index);
    void OpenSubMenuOfItem(int index);
    void OpenSubMenuOfCurrent(const YOnNotifyParams&);
    void ActivateCurrentItem();
    void Finish(int result);
    void LeaveToParent();
    void EnterSubMenu(const YSystemEvent& event);
    bool HandleMenuKey(const YSystemEvent& event);
    void ForwardToOwner(const YSystemEvent& event);
    int GetArrowWidth(const YDrawer& drawer) const;

    YSize contentSize_;
    std::optional<YPoint> restingPointer_; // in the window, as it opened
    bool hasSubMenus_ = false;
    bool isFinished_ = true;
    bool isDying_ = false;
    YControlWatch ownerControl_;
    YWatch<YMenu> openSubMenu_;
    YWatch<YMenu> parentMenu_;
};

// A window for menus that are made of any controls.
class YWindowMenu : public YWindow {
public:
    explicit YWindowMenu(YControl* owner, const YString& name = {});

    // At the pointer, inside the screen.
    int ShowModal(YControl* owner) override;
    void ShowModeless(YControl* owner) override;

private:
    void MoveToPointer();
};
