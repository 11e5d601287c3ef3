/*
 * Declares a menu bar that owns its items, and through them their menus. Callers add items and
 * listen either to one item's OnChoose or to OnMenuChoose, which covers buttons and menu entries
 * alike. What is current and whether menus open is private and changes through events.
 */
#pragma once

#include "gui/control.h"
#include "widgets/menu.h"

#include <memory>
#include <vector>

// A row of entries that open menus below themselves, or act as buttons.
class YMenuBar final : public YControl {
public:
    // Held by pointer in items_, so the addresses handed out by AddItem and in events survive
    // further additions.
    struct Item {
        Item(const YSharedContentData& content, std::unique_ptr<YMenu> menu, bool isEnabled)
            : content(content), menu(std::move(menu)), isEnabled(isEnabled)
        {
        }
        YSharedContentData content;
        std::unique_ptr<YMenu> menu; // null: a button
        bool isEnabled;
        // Written by MeasureItems, without the style's end metrics, which GetItemRect adds.
        YSize size;
        YEvent<YOnItemParams<Item*>> OnChoose;
    };
    // What was chosen: an entry of a menu, or an item of the bar without a menu.
    struct Choice {
        Item* item = nullptr;
        // Null when a button of the bar was chosen.
        YMenuItem* entry = nullptr;
    };

    explicit YMenuBar(YControl* parent, const YString& name = {});

    void LoadFromXml(const YXMLItem& element) override;

    Item& AddItem(const YSharedContentData& content, std::unique_ptr<YMenu> menu = nullptr, bool isEnabled = true);
    int GetItemCount() const { return static_cast<int>(items_.size()); }
    Item* GetItem(int index) const; // null outside
    int GetCurrentItem() const { return current_; }
    YRect GetItemRect(int index) const;

    YEvent<YOnItemParams<Choice>> OnMenuChoose;

    YSize GetContentSize() override;
    int GetResizableAxes() const override { return AxisX; }
    void UpdateVisibleRect() override;
    void Paint(YDrawer& drawer) override;
    bool OnEvent(const YSystemEvent& event) override;
    bool OnWindowMouseDown(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, const YCursor*& custom) const override;

private:
    int HitTest(YPoint point) const;
    void MeasureItems(int height);
    void SetCurrentItem(int index);
    void SetOpensMenus(bool opens);
    void CloseMenus();
    void OpenMenuOf(int index);
    void Press(int index);
    bool HandleKey(const YSystemEvent& event);
    void HearMenuEnd(const YSystemEvent& event);
    void PaintItem(YDrawer& drawer, int index);

    std::vector<std::unique_ptr<Item>> items_;
    // Index into items_, or -1 for none.
    int current_ = -1;
    // While true, an enabled item with a menu opens it on becoming current.
    bool opensMenus_ = false;
};
