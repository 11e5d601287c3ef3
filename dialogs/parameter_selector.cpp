/*
 * Lists a plugin's parameters as a tree and returns the index of the chosen one.
 */
#include "dialogs/parameter_selector.h"

#include "core/format.h"
#include "plugin/audio_plugin.h"
#include "widgets/string_list.h"

int ShowParameterSelector(const YAudioPlugin& plugin, YControl& owner, int parameter)
{
    YStringListBoxWithTreeWindow window("ParameterSelector", Translate("Select parameter"), Translate("Global"));
    window.minimalClientSize = {460, 300}; // all groups
    window.isAsWideAsText = true;
    window.savesChildrenState = false; // the last choice would hide the present one
    window.SetHelpText(
        Translate("<name>Select parameter</name> lists everything that can be controlled: choose a group "
                  "at the left, then the parameter at the right."));
    for (int i = 0; i < plugin.GetParameterCount(); ++i) {
        YStringList path;
        // The ID's parts become the levels of the tree: "Band 1 - Gain" stands as "Gain" under
        // "Band 1". The index goes along as the item's value, so the answer doesn't depend on the
        // order shown.
        plugin.GetParameterID(i).SplitNoCase(" - ", path);
        window.AddItem(path, i);
    }
    if (parameter >= 0)
        window.SelectItem(parameter);
    const int answer = window.ShowModal(&owner);
    // Closing the window in another way, or confirming without a selection, both give -1.
    return answer == 1 ? window.GetSelectedValue().value_or(-1) : -1;
}
