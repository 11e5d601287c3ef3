#pragma once

#include "widgets/list_box.h"

class YMenu;

// An entry of a menu: what it shows, and what choosing it means.
class YMenuItem : public YListBoxItem {
public:
    YMenuItem(const YSharedContentData& content, int id);
    // In rows of a table, so that all texts begin in one column. Texts are markup: names that people chose go through
    // EncodeEntities first.
    YMenuItem(const YString& text, YStdIcon icon, int id);
    YMenuItem(const YString& text, const YBitmap& bitmap, int id);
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
    // With its corner there, on the screen.
    void OpenAt(YControl* owner, YPoint point);

    void AddSeparator();
    void SetColumnCount(int count);
    void Cancel();
    YMenu& GetRootMenu();
    // A menu bar hears of Left, Right and the end, in place of the modal loop.
    void SetOwnerControl(YControl* control) { ownerControl_ = control; }

    YMenuItem* chosenItem = nullptr; // of the root menu
    int chosenId = -1;

    YSize GetContentSize() override;
    bool OnEvent(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, const YCursor*& custom) const override;

protected:
    void PaintItemContent(YDrawer& drawer, const YRect& rect, int index) override;
    void ClickItem(const YSystemEvent& event, int index) override;

private:
    YControlWatch ownerControl_;
    YWatch<YMenu> openSubMenu_;
    YWatch<YMenu> parentMenu_;
};

// A window for menus that are made of any controls.
class YWindowMenu : public YControl {
public:
    explicit YWindowMenu(YControl* owner, const YString& name = {});
};
