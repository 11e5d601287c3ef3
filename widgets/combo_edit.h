/*
 * Joins an edit, a button and a menu: the button leads to ShowMenu, and the choice comes back
 * through HearMenu.
 */
#pragma once

#include "widgets/edit.h"
#include "widgets/menu.h"

// An edit with a menu of texts to choose from.
class YComboEdit : public YEdit {
public:
    explicit YComboEdit(YControl* parent, const YString& name = {}, const YString& text = {});
    ~YComboEdit() override;

    void LoadFromXml(const YXMLItem& element) override;
    void SetItems(const YStringList& texts);

    bool OnEvent(const YSystemEvent& event) override;
    void WriteHelpInfo(YXMLItem& record) override;

private:
    void ShowMenu();
    void HearButton(const YOnClickParams&) { ShowMenu(); }
    void HearMenu(const YOnNotifyParams&);

    // Entry i belongs to the menu item with id i.
    YStringList texts_;
    YMenu menu_;
};
