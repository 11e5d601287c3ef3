#pragma once

#include "graphics/bitmap.h"
#include "widgets/list_box.h"
#include "widgets/tree_control.h"

#include <optional>

class YPresetTarget;

// A folder of a presets document.
class YPresetFolder final : public YTreeControlItem {
public:
    // With all subfolders.
    static std::unique_ptr<YPresetFolder> BuildTree(YXMLItem& root);
    explicit YPresetFolder(YXMLItem& element);

    // Opens and closes what was open and closed in another reading of the document.
    void TakeStates(const YPresetFolder& other);
    YPresetFolder* Find(const YXMLItem& folder);

    YXMLItem& element;

private:
    void AddSubfolders();
};

class YPresetListItem final : public YListBoxItem {
public:
    // Null when the owner's presets aren't shown without a name, or a picture.
    static std::unique_ptr<YPresetListItem> Create(const YPresetTarget& target, const YXMLItem& preset);
    explicit YPresetListItem(const YXMLItem& preset) : preset(preset) {}

    const YXMLItem& preset;

private:
    YBitmap picture_;
};

// Of a new preset, the so-manieth of its folder; never empty. Nothing when the person cancels.
std::optional<YString> EnterPresetName(YControl& owner, int number);
