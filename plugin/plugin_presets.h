#pragma once

#include "core/format.h"
#include "plugin/settings_kind.h"
#include "streams/xml_item.h"

#include <memory>

class YBitmap;

// Whose settings a preset holds, and who applies it.
class YPresetTarget {
public:
    // False when there is nothing to store.
    virtual bool StorePresetData(YXMLItem& item) = 0;
    // False, and nothing has changed, when the item holds settings of another kind.
    virtual bool LoadPresetData(const YXMLItem& item) = 0;
    // Whether these settings are of the kind that the owner stores. Their first element and the name of the one inside
    // are enough to tell.
    virtual bool IsOwnPreset(const YXMLItem& settings) const = 0;
    // What lists show for it.
    virtual YString GetPresetCaption(const YXMLItem& preset) const
    {
        const YString name = preset.GetAttribute("name");
        return name.IsEmpty() ? Translate("Unnamed preset") : name;
    }
    // Presets of colours and curves have none: lists show pictures of them.
    virtual bool HasNamedPresets() const { return true; }
    // False when there is no picture.
    virtual bool DrawPresetPicture(const YXMLItem& /*preset*/, YBitmap& /*picture*/) const { return false; }

protected:
    ~YPresetTarget() = default;
};

// The plug-in's presets, as MIDI and hosts step through them. Works without an editor; reads files.
class YPluginPresets {
public:
    virtual ~YPluginPresets() = default;

    // To the next suitable preset in that direction, -1 or 1. False when there is none.
    virtual bool Step(int direction) = 0;
    // Another one than the current one, if there is one. False when there is none at all.
    virtual bool LoadRandom() = 0;
    // Blends some presets that hold settings of that kind, Unknown: that the target takes. Answers how many there were
    // to choose from; 0: nothing.
    virtual int MixRandom(YSettingsKind kind, YXMLItem& result) = 0;
    virtual int GetCurrentIndex() const = 0; // -1: none was loaded yet
    virtual void SetCurrentIndex(int index) = 0;
};

// Makes the presets that are kept under the given name. Null while nothing provides them.
using YPluginPresetsMaker = std::unique_ptr<YPluginPresets> (*)(YPresetTarget& target, const YString& name);
void SetPluginPresetsMaker(YPluginPresetsMaker maker);
YPluginPresetsMaker GetPluginPresetsMaker();
