// The editor and its windows, as people see them: editor_pictures FOLDER [SCALE]

#include "dialogs/custom_editor.h"
#include "dialogs/dialogs.h"
#include "plugin/crestura_plugin.h"
#include "presets/preset_manager.h"
#include "richtext/stml.h"
#include "tools/sheet.h"
#include "widgets/widget_library.h"

#include <cstdlib>
#include <string>

int main(int count, char** arguments)
{
    if (count < 2) {
        std::fputs("editor_pictures FOLDER [SCALE]\n", stderr);
        return 2;
    }
    const std::string folder = arguments[1];
    Sheet sheet(count > 2 ? std::atof(arguments[2]) : 1);
    AddRichText();
    AddWidgets();
    AddDialogs();
    SetPluginPresetsMaker(MakePluginPresets);

    const std::unique_ptr<YAudioPlugin> plugin = CreateCresturaPlugin();
    YCustomEditor editor(static_cast<YArbenloAudioEffectPlugin&>(*plugin));
    editor.CreateContents();
    Sheet::Save(editor.GetWindow(), (folder + "/editor.png").c_str());
}
