#pragma once

#include "presets/preset_items.h"
#include "widgets/menu.h"

class YPresetManagerBase;

// The presets that are in no folder, and what else people do with presets.
class YPresetMenu final : public YMenu {
public:
    enum Command { Close = -1, Edit = 100000, Add };

    // Throws when the file can't be read.
    YPresetMenu(YControl* owner, const YPresetManagerBase& manager);

    int GetPresetCount() const { return static_cast<int>(items_.size()); }
    // Null: something else was chosen, or nothing.
    const YXMLItem* GetChosenPreset() const;

private:
    std::unique_ptr<YXMLItem> document_;
    std::vector<std::unique_ptr<YPresetListItem>> items_; // they keep the pictures that the menu shows
};
