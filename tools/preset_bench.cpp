// How long the preset window takes to open a large file and to show a large folder, how long a merge keeps others from
// the settings, the longest time that a stranger's preset can take, and how long a step looks for a preset.

#include "dialogs/dialogs.h"
#include "presets/preset_file.h"
#include "presets/preset_items.h"
#include "presets/preset_window.h"
#include "richtext/stml.h"
#include "tests/support/temporary_folder.h"
#include "tools/measure.h"
#include "tools/sheet.h"
#include "widgets/widget_library.h"

#include <string>

namespace {

constexpr int Folders = 500;
constexpr int PresetsInFolder = 20;
constexpr int SettingsSize = 800; // compressed, in bytes

// Says yes to everything, so that each preset counts as its own. The opposite is the Stranger in
// MeasureSteps.
struct Owner final : YPresetTarget {
    bool StorePresetData(YXMLItem&) override { return true; }
    bool LoadPresetData(const YXMLItem&) override { return true; }
    bool IsOwnPreset(const YXMLItem&) const override { return true; }
};

void AddPresets(YXMLItem& folder, int count, const char* name = "Preset ")
{
    // Two characters for each byte make 1600 of them, the same filler for each preset. It gives
    // the file a real size without being real settings.
    const YString settings = YString::FromUTF8(std::string(2 * SettingsSize, 'A'));
    for (int i = 0; i < count; ++i) {
        YXMLItem& preset = folder.AddSubItem("preset");
        preset.SetAttribute("name", name + YString::FromInteger(i));
        preset.SetAttribute("compressed", "1");
        preset.SetText(settings);
    }
}

// Writes a file with one tree and merges another of the same size into it. The names differ,
// "Preset 0" against "Received 0", so that no received preset shares its name with one in the
// file.
void MeasureMerge(const YString& path, int count)
{
    YXMLItem own("Ownpresets");
    AddPresets(own, count);
    own.SaveToFile(path);
    YXMLItem received("Received");
    AddPresets(received, count, "Received ");
    // A duration of 0 runs the body once. A second run would merge into a file that has the
    // received presets already, which is another task than the one to be timed.
    const double merging = MeasureSeconds(0, [&] {
        ChangePresetsFile(path, "Ownpresets", [&](YXMLItem& root) { return MergePresetTrees(root, received, 1) > 0; });
    });
    std::printf("merging %d and %d  %6.1f ms\n", count, count, merging * 1e3);
}

void MeasureWorstPreset()
{
    YXMLItem content("preset");
    for (int i = 0; i < 299'000; ++i) // a few more are refused
        content.AddSubItem("a");
    YXMLItem preset("preset");
    preset.SetAttribute("compressed", "1");
    // Packing is done before the clock starts, so that the time is that of GetPresetContent alone.
    preset.SetHexDocument(content, true);
    const double reading = MeasureSeconds(1, [&] { GetPresetContent(preset); });
    std::printf("the worst preset         %6.1f ms\n", reading * 1e3);
}

// Of an owner who shares the file and has no presets in it yet.
void MeasureSteps(const YString& path, int count)
{
    // Says no to everything, so that none of the presets in the file counts as its own however far
    // a step looks.
    struct Stranger final : YPresetTarget {
        bool StorePresetData(YXMLItem&) override { return false; }
        bool LoadPresetData(const YXMLItem&) override { return false; }
        bool IsOwnPreset(const YXMLItem&) const override { return false; }
    } stranger;
    // Content of a plausible size, 500 bands, which is packed separately into each preset.
    YXMLItem content("preset");
    content.SetAttribute("Version", "1");
    for (int i = 0; i < 500; ++i)
        content.AddSubItem("band").SetAttributeInt("parameter", i);
    YXMLItem root("Sharedpresets");
    for (int i = 0; i < count; ++i) {
        YXMLItem& preset = root.AddSubItem("preset");
        preset.SetAttribute("name", "Preset");
        preset.SetAttribute("compressed", "1");
        preset.SetHexDocument(content, true);
    }
    // The manager gets the name "Shared" and not this path, so the caller has to pass the place
    // where that name is looked for. The file must be complete before the manager is made.
    root.SaveToFile(path);
    YPresetManagerBase manager(stranger, "Shared", YPresetManagerBase::File::Shared);
    const double stepping = MeasureSeconds(1, [&] { manager.Step(1); });
    std::printf("stepping over %d      %6.1f ms\n", count, stepping * 1e3);
}

} // namespace

int main()
{
    // Declared first and so destroyed last, after the managers and windows that work with its
    // files.
    const TemporaryFolder data;
    // Set before the first manager is made, so that the presets of the user stay out of it.
    setenv("XDG_DATA_HOME", data.path.c_str(), 1);
    std::filesystem::create_directories(data.path / "Arbenlo");
    // Two sizes show how the time grows: about twice as long for twice the presets is linear, four
    // times is quadratic. The second call writes the file anew.
    MeasureMerge(data / "own.xml", 10000);
    MeasureMerge(data / "own.xml", 20000);
    MeasureWorstPreset();
    MeasureSteps(data / "Arbenlo/Sharedpresets.xml", 10000);
    // 500 folders of 20 make 10000 presets, a number which the text printed below repeats. Change
    // it together with the constants.
    YXMLItem many("Manypresets");
    for (int i = 0; i < Folders; ++i) {
        YXMLItem& folder = many.AddSubItem("Directory");
        folder.SetAttribute("Name", "Folder " + YString::FromInteger(i));
        AddPresets(folder, PresetsInFolder);
    }
    many.SaveToFile(data / "Arbenlo/Manypresets.xml");
    YXMLItem large("Largepresets");
    YXMLItem& folder = large.AddSubItem("Directory");
    folder.SetAttribute("Name", "All");
    AddPresets(folder, 1000);
    large.SaveToFile(data / "Arbenlo/Largepresets.xml");

    // Has to come before the first window, as it opens the event loop and sets the maker of
    // styles.
    Sheet sheet;
    AddRichText();
    AddWidgets();
    AddDialogs();
    YPanel anchor(nullptr);
    anchor.InitWindow(nullptr, "", false, {0, 0}, {100, 100});
    Owner owner;
    YPresetManagerBase manyPresets(owner, "Many", YPresetManagerBase::File::Shared);
    YPresetManagerBase largeFolder(owner, "Large", YPresetManagerBase::File::Shared);
    // The index goes back to -1 so that each run begins alike. Sheet::Take also serves the event
    // loop, so the first painting is part of the time.
    const auto open = [&](YPresetManagerBase& manager) {
        manager.SetCurrentIndex(-1);
        auto window = std::make_unique<YPresetWindow>(manager, anchor);
        Sheet::Take(*window);
        return window;
    };
    std::printf("reading them             %6.1f ms\n", MeasureSeconds(1, [&] { manyPresets.ReadFile(); }) * 1e3);
    // The returned window is dropped at once, so closing it is counted too.
    const double opening = MeasureSeconds(1, [&] { open(manyPresets); });
    std::printf("opening 10000 presets    %6.1f ms\n", opening * 1e3);

    const auto window = open(largeFolder);
    // Relies on the tree being the first child of the client control. The cast is not checked, so
    // another order of the children in the window would break this.
    auto& tree = static_cast<YTreeControl&>(*window->GetClientControl()->GetChildren()[0]);
    const double showing = MeasureSeconds(1, [&] {
        // Selecting another item first makes the next line a real change in each run. Otherwise
        // the second run would find its item selected already.
        tree.SetSelectedItem(tree.GetItemAt(0));
        tree.SetSelectedItem(tree.GetItemAt(1), true);
        platform::EventLoop::Get().Serve(); // paints it
    });
    std::printf("showing 1000 presets     %6.1f ms\n", showing * 1e3);
}
