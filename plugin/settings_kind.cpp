/*
 * Tells from the attributes and children of a settings item whose it is, and strips parameter
 * values from a plug-in's state. The kind rests on which names are present, not on their values,
 * and the tests run from the plug-in's own marks down to a single module's. RemoveParameters
 * leaves marks such as "Version" and "band0" in place, by which a state is still known as a
 * plug-in's.
 */
#include "plugin/settings_kind.h"

#include "streams/xml_item.h"

#include <algorithm>

YSettingsKind GetSettingsKind(const YXMLItem& item)
{
    static constexpr const char* attributes[] = {
        "AGC",
        "Bypass",
        "ChannelMode",
        "ControllersEnabled",
        "CrossoverMode",
        "DryWetAffectsInputGain",
        "DryWetAffectsInputPan",
        "EnableSurroundProcessing",
        "hqupsampling",
        "InputGain",
        "LimiterMode",
        "LimiterSlope",
        "LinearPhaseCrossover",
        "LinearPhaseCrossoverFixedQ",
        "MasterEnabled",
        "MaxLFOBlockSize",
        "NoteControllersEnabled",
        "OutputGain",
        "PresetIndex",
        "SurroundChannelsEnable",
        "TempGain",
        "upsampling",
        "Version",
    };
    static constexpr const char* children[] = {"band0", "master", "PreviousNextPresetController"};
    // One match is enough, and this test comes first because a plug-in's state can hold module
    // parameters too: "Version" beside "parameterdepth" means Plugin.
    const bool isPlugin =
        std::any_of(std::begin(attributes), std::end(attributes), [&](auto name) { return item.HasAttribute(name); }) ||
        std::any_of(std::begin(children), std::end(children), [&](auto name) { return item.FindSubItem(name); });
    if (isPlugin)
        return YSettingsKind::Plugin;
    if (item.HasAttribute("CurrentPresetIndex") || item.FindSubItem("Controllers") ||
        item.FindSubItem("NoteControllers"))
        return YSettingsKind::Part;
    // Tested before "parameterdepth", so an item that has both counts as a band's.
    if (item.HasAttribute("parameterkneesize1"))
        return YSettingsKind::Band;
    return item.HasAttribute("parameterdepth") ? YSettingsKind::Master : YSettingsKind::Unknown;
}

void RemoveParameters(YXMLItem& state)
{
    const auto removeFrom = [](YXMLItem& module) {
        module.RemoveAttribute("LookAheadDelay"); // follows from one
        // Backwards, as a removal moves the later attributes down and a forward loop would skip
        // one.
        for (int i = module.GetAttributes().Count() - 1; i >= 0; --i) {
            if (module.GetAttributes()[i]->name.Mid(0, 9) == "parameter")
                module.RemoveAttributeAt(i);
        }
    };
    for (const char* name : {"InputGain", "LimiterSlope", "OutputGain", "TempGain"})
        state.RemoveAttribute(name);
    removeFrom(state); // where a lone module writes its own
    for (int i = 0; i < state.GetSubItemCount(); ++i)
        removeFrom(state.GetSubItem(i));
}
