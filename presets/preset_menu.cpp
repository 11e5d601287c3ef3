/*
 * Fills a menu from one reading of the preset file, which it keeps in document_ so that a chosen
 * id can lead back to its preset.
 */
#include "presets/preset_menu.h"

#include "core/format.h"
#include "presets/preset_manager.h"

YPresetMenu::YPresetMenu(YControl* owner, const YPresetManagerBase& manager)
    : YMenu(owner), document_(manager.ReadFile())
{
    YXMLItem::Iterator presets(*document_, "preset");
    while (const YXMLItem* const preset = presets.Next()) {
        auto item = YPresetListItem::Create(manager.GetTarget(), *preset);
        if (!item)
            continue;
        // The id is the count before the item is stored, hence its position in items_. Presets
        // that are skipped leave no gap.
        Append<YMenuItem>(item->content, GetPresetCount());
        items_.push_back(std::move(item));
    }
    const YString help = Translate("Shows a preset editor providing additional features.");
    Append<YMenuItem>("Add", help, YStdIcon::Add, Add);
    Append<YMenuItem>("Edit", help, YStdIcon::Process, Edit);
    Append<YMenuItem>("Close", Translate("Closes this menu."), YStdIcon::Close, Close);
}

const YXMLItem* YPresetMenu::GetChosenPreset() const
{
    return chosenId >= 0 && chosenId < GetPresetCount() ? &items_[static_cast<size_t>(chosenId)]->preset : nullptr;
}
