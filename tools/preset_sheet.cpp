// The preset window, its buttons and its menu, as people see them: preset_sheet FOLDER [SCALE]

#include "dialogs/dialogs.h"
#include "graphs/color_editor.h"
#include "graphs/envelope_editor.h"
#include "gui/band_layouts.h"
#include "presets/preset_bar.h"
#include "presets/preset_manager.h"
#include "presets/preset_menu.h"
#include "presets/preset_window.h"
#include "richtext/stml.h"
#include "tools/sheet.h"
#include "widgets/widget_library.h"

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <string>

namespace {

// Accepts everything, as the pictures need presets to show but no settings behind them.
struct Owner final : YPresetTarget {
    bool StorePresetData(YXMLItem&) override { return true; }
    bool LoadPresetData(const YXMLItem&) override { return true; }
    bool IsOwnPreset(const YXMLItem&) const override { return true; }
};

void AddPresets(YXMLItem& folder, const char* name, int count)
{
    for (int i = 1; i <= count; ++i)
        folder.AddSubItem("preset").SetAttribute("name", name + YString(" ") + YString::FromInteger(i));
}

// Returns the new folder and not its parent, so that calls can be nested to make folders in
// folders.
YXMLItem& AddFolder(YXMLItem& folder, const char* name)
{
    YXMLItem& added = folder.AddSubItem("Directory");
    added.SetAttribute("Name", name);
    return added;
}

// Makes a manager of its own, so whatever the picture has to show must be in the file of this
// owner before. The index is set before the window is made, which then opens with that preset as
// the current one.
void Save(const std::string& path, YPresetTarget& target, const char* owner, int index)
{
    YPresetManagerBase manager(target, owner, YPresetManagerBase::File::Shared);
    manager.SetCurrentIndex(index);
    YWindow anchor(nullptr, "", "");
    YPresetWindow window(manager, anchor);
    Sheet::Save(window, path.c_str());
}

void SaveNames(const std::string& folder)
{
    Owner target;
    YPresetManagerBase manager(target, "Full", YPresetManagerBase::File::Shared);
    // Covers the cases a tree can show: presets beside folders, a long folder, a folder that holds
    // just a folder, and empty ones.
    manager.ChangeFile([](YXMLItem& root) {
        AddPresets(root, "Master", 3);
        YXMLItem& mastering = AddFolder(root, "Mastering");
        AddPresets(mastering, "Gentle glue", 40);
        AddFolder(AddFolder(mastering, "Loud"), "Very loud");
        AddFolder(root, "Drums");
        AddFolder(root, "New folder ");
        return true;
    });
    Save(folder + "/presets.png", target, "Full", 10);
    // Nothing is written for "Empty" and main has cleared the data folder, so this window has no
    // presets.
    Save(folder + "/no_presets.png", target, "Empty", 0);

    YWindow anchor(nullptr, "", "");
    anchor.ShowModeless(nullptr);
    YPresetMenu menu(&anchor, manager);
    Sheet::Save(menu, (folder + "/menu.png").c_str());

    YWindow window(nullptr, "", "Buttons");
    // Keeps the bars until the picture is taken. Declared after the window, they are destroyed
    // before it and its panels.
    std::vector<std::unique_ptr<YPresetBar>> bars;
    // The plus signs turn single values into int, the type that | yields, so that the list has one
    // type.
    for (const int buttons :
         {+YPresetBar::OnlyWindow, +YPresetBar::PreviousAndNext, YPresetBar::PreviousAndNext | YPresetBar::Random}) {
        YPanel& panel = window.Add<YPanel>("panel");
        panel.SetCaption("Compressor");
        panel.minimalClientSize = {400, 30};
        window.AddLayout<YLayoutTop>().AddControl(panel);
        bars.push_back(std::make_unique<YPresetBar>(panel, manager, buttons));
    }
    Sheet::Save(window, (folder + "/buttons.png").c_str());
}

void SaveColors(const std::string& folder)
{
    YWindow window(nullptr, "", "");
    YColorEditor& editor = window.Add<YColorEditor>("editor");
    // This manager lives for one statement and just writes. Save makes another one, which finds
    // the colours because the name is the same. Hues from 0 to 230 in steps of 10 make 24 presets.
    YPresetManagerBase(editor, "ycolor").ChangeFile([](YXMLItem& root) {
        for (int hue = 0; hue < 240; hue += 10) {
            YColor color;
            color.SetHSV({hue, 160, 220});
            root.AddSubItem("preset").SetAttribute("value", color.ToHexString());
        }
        return true;
    });
    Save(folder + "/colors.png", editor, "ycolor", 3);
}

void SaveEnvelopes(const std::string& folder)
{
    YWindow window(nullptr, "", "");
    YEnvelopeEditorControl& editor = window.Add<YEnvelopeEditorControl>("editor");
    window.SetClientControl(&editor);
    YPresetManagerBase manager(editor.GetGraph(), "yenvelope");
    for (int i = 0; i < 20; ++i) {
        YEnvelope envelope;
        // Gives 2 to 6 points spread evenly over x from 0 to 1. For i = 7 there are four, at 0,
        // 1/3, 2/3 and 1. The cosine keeps y between 0.1 and 0.9.
        for (int point = 0; point <= i % 5 + 1; ++point) {
            YEnvelopePoint added;
            added.x = double(point) / (i % 5 + 1);
            added.y = 0.5 + 0.4 * std::cos(point * i);
            envelope.points.Add(added);
        }
        // The editor has to show the envelope first: AddPreset is given no shape, and the
        // manager's target is the graph of this editor.
        editor.Show(envelope);
        manager.AddPreset("");
    }
    Save(folder + "/envelopes.png", editor.GetGraph(), "yenvelope", 3);
}

} // namespace

int main(int count, char** arguments)
{
    if (count < 2) {
        std::fputs("preset_sheet FOLDER [SCALE]\n", stderr);
        return 2;
    }
    // XDG_DATA_HOME has to be an absolute path, since a relative one is to be ignored by the
    // standard.
    const std::string folder = std::filesystem::absolute(arguments[1]);
    const std::string data = folder + "/preset_sheet_data";
    setenv("XDG_DATA_HOME", data.c_str(), 1);
    Sheet sheet(count > 2 ? std::atof(arguments[2]) : 1);
    AddRichText();
    AddWidgets();
    AddDialogs();

    // Clears what an interrupted run may have left, which would otherwise appear in the pictures.
    // Just this subfolder is removed, so the pictures beside it stay.
    std::filesystem::remove_all(data);
    std::filesystem::create_directories(data + "/Arbenlo");
    SaveNames(folder);
    SaveColors(folder);
    SaveEnvelopes(folder);
    std::filesystem::remove_all(data);
}
