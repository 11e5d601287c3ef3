// The preset window, as people see it: preset_sheet FOLDER [SCALE]

#include "dialogs/dialogs.h"
#include "presets/preset_manager.h"
#include "presets/preset_window.h"
#include "richtext/stml.h"
#include "tools/sheet.h"
#include "widgets/widget_library.h"

#include <cstdlib>
#include <filesystem>
#include <string>

namespace {

struct Owner final : YPresetTarget {
    bool StorePresetData(YXMLItem&) override { return true; }
    bool LoadPresetData(const YXMLItem&) override { return true; }
};

void AddPresets(YXMLItem& folder, const char* name, int count)
{
    for (int i = 1; i <= count; ++i)
        folder.AddSubItem("preset").SetAttribute("name", name + YString(" ") + YString::FromInteger(i));
}

YXMLItem& AddFolder(YXMLItem& folder, const char* name)
{
    YXMLItem& added = folder.AddSubItem("Directory");
    added.SetAttribute("Name", name);
    return added;
}

void Save(const std::string& path, const char* owner, int index)
{
    Owner target;
    YPresetManagerBase manager(target, owner, YSettingsKind::Plugin);
    manager.SetCurrentIndex(index);
    YPanel anchor(nullptr);
    anchor.InitWindow(nullptr, "", false, {0, 0}, {100, 100});
    YPresetWindow window(manager, anchor);
    Sheet::Save(window, path.c_str());
}

} // namespace

int main(int count, char** arguments)
{
    if (count < 2) {
        std::fputs("preset_sheet FOLDER [SCALE]\n", stderr);
        return 2;
    }
    const std::string folder = arguments[1];
    const std::string data = folder + "/preset_sheet_data";
    setenv("XDG_DATA_HOME", data.c_str(), 1);
    Sheet sheet(count > 2 ? std::atof(arguments[2]) : 1);
    AddRichText();
    AddWidgets();
    AddDialogs();

    YXMLItem root("Fullpresets");
    AddPresets(root, "Master", 3);
    YXMLItem& mastering = AddFolder(root, "Mastering");
    AddPresets(mastering, "Gentle glue, long release", 40);
    AddFolder(AddFolder(mastering, "Loud"), "Very loud");
    AddFolder(root, "Drums");
    AddFolder(root, "New folder ");
    std::filesystem::create_directories(data + "/Arbenlo");
    root.SaveToFile(YString(data.c_str()) + "/Arbenlo/Fullpresets.xml");
    Save(folder + "/presets.png", "Full", 10);
    Save(folder + "/no_presets.png", "Empty", 0);
}
