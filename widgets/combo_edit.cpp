/*
 * Adds a button and a menu of ready texts to an edit. Button and arrow keys open the menu; its
 * notification brings the choice to HearMenu, which puts the text into the edit and posts the
 * change.
 */
#include "widgets/combo_edit.h"

#include "gui/band_layouts.h"
#include "streams/xml_item.h"
#include "widgets/button.h"
#include "widgets/control_help.h"

YComboEdit::YComboEdit(YControl* parent, const YString& name, const YString& text)
    : YEdit(parent, name, text, true), menu_(nullptr)
{
    YButton& button = Add<YButton>("Menu", MakeTightContent(YStdIcon::Down));
    button.MakePart();
    button.OnClick.AddHandler(*this, &YComboEdit::HearButton);
    AddLayout<YLayoutRight>().AddControl(button);
    menu_.OnNotified.AddHandler(*this, &YComboEdit::HearMenu);
}

YComboEdit::~YComboEdit() = default;

void YComboEdit::LoadFromXml(const YXMLItem& element)
{
    YEdit::LoadFromXml(element);
    YStringList texts;
    if (const YXMLItem* const items = element.FindSubItem("items")) {
        YXMLItem::Iterator children(*items, "item");
        while (const YXMLItem* const child = children.Next())
            texts.Add(child->GetRequiredAttribute("text"));
    }
    // Also called without an "items" element, and then empties the menu.
    SetItems(texts);
}

void YComboEdit::SetItems(const YStringList& texts)
{
    // The id of a menu item is its index in texts_, so both lists are replaced together.
    texts_ = texts;
    menu_.RemoveAllItems();
    for (int i = 0; i < texts.Count(); ++i)
        menu_.Append<YMenuItem>(YSharedContentData(texts[i], YTextLayout::OneLine), i);
}

void YComboEdit::ShowMenu()
{
    if (menu_.GetItemCount() > 0)
        menu_.ShowModeless(this);
}

void YComboEdit::HearMenu(const YOnNotifyParams&)
{
    const int chosen = menu_.chosenId;
    // An id outside the list, or the text that is there already, causes no change event.
    if (chosen < 0 || chosen >= texts_.Count() || texts_[chosen] == GetText())
        return;
    SetText(texts_[chosen]);
    PostChanged();
}

bool YComboEdit::OnEvent(const YSystemEvent& event)
{
    // Here KeyUp and KeyDown are the arrow keys; the constants of YSystemEvent with the same names
    // mean release and press.
    const bool isArrow = event.key == platform::KeyUp || event.key == platform::KeyDown;
    if (isArrow && event.kind == YSystemEvent::KeyDown)
        ShowMenu();
    // Both are swallowed even if the menu is empty, so the edit never sees these arrows.
    if (isArrow && (event.kind == YSystemEvent::KeyDown || event.kind == YSystemEvent::KeyUp))
        return true;
    return YEdit::OnEvent(event);
}

void YComboEdit::WriteHelpInfo(YXMLItem& record)
{
    YEdit::WriteHelpInfo(record);
    WriteControlHelp(record, "Combo-edit",
                     "Combo-edit control is editable like normal editor, but the button on the right side shows a menu "
                     "of predefined values. ",
                     {"<control>Up or Down key</control> or a click on the button shows the menu."});
}
