#pragma once

#include "core/string.h"

#include <memory>

class YControl;
class YPresetTarget;

// The preset buttons in a control's caption. They live as long as this object, which goes with the control.
class YPresetLink {
public:
    virtual ~YPresetLink() = default;

    virtual void OpenWindow() = 0;
    // Settings blended from presets. Tells why when there are none.
    virtual void GenerateRandomPreset() = 0;
    virtual int GetCurrentIndex() const = 0;
};

// What editors of single things ask of the presets, which lie in a later folder and set this function.
struct YPresetButtons {
    // Presets are kept under the owner's name. Null: there are no buttons.
    std::unique_ptr<YPresetLink> (*addPresetButtons)(YControl& control, YPresetTarget& target, const YString& ownerName,
                                                     bool withRandom) =
        [](YControl&, YPresetTarget&, const YString&, bool) { return std::unique_ptr<YPresetLink>(); };
};

inline YPresetButtons PresetButtons;
