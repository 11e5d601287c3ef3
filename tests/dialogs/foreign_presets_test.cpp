/*
 * Exports the presets of eight owners to files, then imports each file into each owner's preset
 * window and checks whether it is taken or refused. Hooks in DialogLink stand in for the dialogs:
 * one hands out the file to open or write, the others note in a static string what the person
 * would have been told or asked. Import presses the button and turns the event loop until that
 * string is filled. Each attempt is followed by an import of the owner's own file, so that the
 * next one starts from the same presets.
 */
#include "core/thread.h"
#include "dialogs/controller_editor.h"
#include "dialogs/master_panel.h"
#include "dialogs/style_window.h"
#include "graphs/color_editor.h"
#include "graphs/envelope_editor.h"
#include "graphs/signal_generator_editor.h"
#include "graphs/step_sequencer_editor.h"
#include "presets/preset_window.h"
#include "tests/support/product.h"
#include "tests/support/styled_window.h"
#include "widgets/button.h"
#include "widgets/dialog_link.h"

namespace {

// Everybody who keeps presets, with one preset in a file of his own.
struct ForeignPresets : Product {
    struct Owner {
        const char* name;
        YPresetTarget& target;
        YPresetManagerBase::File file = YPresetManagerBase::File::Own;
        // Built from the three members above it, so it has to stay below them. An entry that
        // leaves out the file gets one of its own.
        YPresetManagerBase manager = {target, name, file};
    };

    ForeignPresets()
    {
        DialogLink.showError = [](YControl&, const YString& text) { heard = text.ToStdString(); };
        DialogLink.askQuestion = [](YControl&, const YString&, bool) {
            heard = "question";
            // Agrees to the question, so an import that gets this far goes through and changes the
            // list.
            return true;
        };
        DialogLink.chooseFile = [](YControl&, bool, const YString&, const std::vector<YFileType>&, const YString&) {
            return std::optional<YString>(chosenFile);
        };
        for (Owner& owner : owners)
            owner.manager.AddPreset("its own");
    }
    // The hooks are global and would outlast this fixture.
    ~ForeignPresets() override { DialogLink = {}; }

    YString GetExport(const Owner& owner) const { return folder / (std::string(owner.name) + ".ypresets"); }
    static void Press(YControl& window, const char* name, const YString& file)
    {
        // Set before the press, because the hook reads it as soon as the button asks for a file.
        chosenFile = file;
        auto& button = dynamic_cast<YButton&>(*FindControl(window, name));
        PlainWindow::Turn([&] { button.OnClick.Send({.sender = &button, .point = {}}); });
    }
    // Until the person was asked, or told why not.
    static std::string Import(YControl& window, const YString& file)
    {
        heard.clear();
        Press(window, "import", file);
        // Gives up after 500 rounds. The text is then empty, which matches neither outcome the
        // test expects.
        for (int i = 0; i < 500 && heard.empty(); ++i) {
            YSleep(1);
            PlainWindow::Turn();
        }
        return heard;
    }
    static std::string Describe(const YXMLItem& presets)
    {
        std::string text;
        for (int i = 0; i < presets.GetSubItemCount(); ++i)
            text += presets.GetSubItem(i).SaveToString().ToStdString();
        return text;
    }

    static inline std::string heard;
    static inline YString chosenFile;
    PlainWindow anchor;
    YSignalGenerator generator;
    YMasterPanel master{&anchor, Get(), YValueControlKind::Tracker};
    YControllerEditor controllers{&anchor, Get()};
    YEnvelopeEditor curve{nullptr, "", "", generator.envelope};
    YStepSequencerEditor steps{nullptr, "", generator};
    YSignalGeneratorEditor generatorEditor{nullptr, "", &generator};
    YTexturedStyleConfiguration style{&anchor, static_cast<YTexturedStyle&>(YWindows::Require().GetDefaultStyle())};
    YColorEditor& color = anchor.Add<YColorEditor>("");
    // Comes last, as the entries refer to the controls above. The test relies on the two that
    // share a file being at 0 and 1.
    Owner owners[8] = {
        {"plugin", Get(), YPresetManagerBase::File::Shared},
        {"master", master, YPresetManagerBase::File::Shared},
        {"controllers", controllers},
        {"curve", curve.GetGraph()},
        {"steps", steps},
        {"generator", generatorEditor},
        {"style", style},
        {"color", color},
    };
};

} // namespace

TEST_F(ForeignPresets, AreNeverImported)
{
    std::vector<std::unique_ptr<YPresetWindow>> windows;
    for (Owner& owner : owners) {
        windows.push_back(std::make_unique<YPresetWindow>(owner.manager, anchor));
        windows.back()->ShowModeless(&anchor);
        Press(*windows.back(), "export", GetExport(owner));
    }
    for (size_t i = 0; i < std::size(owners); ++i) {
        const std::string own = Describe(*owners[i].manager.ReadFile());
        // For the master (i = 1) the files of "plugin" and "master" fit; for "controllers" (i = 2)
        // just its own does.
        for (const Owner& other : owners) {
            // The plug-in and its master share one file.
            const bool fits = &other == &owners[i] || (&other < owners + 2 && i < 2);
            YXMLItem exported;
            exported.LoadFromFile(GetExport(other));
            EXPECT_EQ(Import(*windows[i], GetExport(other)),
                      fits ? "question" : "The file does not contain any presets for this list.")
                << other.name << " into " << owners[i].name;
            EXPECT_EQ(Describe(*owners[i].manager.ReadFile()), fits ? Describe(exported) : own);
            // Puts the owner's presets back after a foreign file that fitted has replaced them.
            Import(*windows[i], GetExport(owners[i]));
            EXPECT_EQ(Describe(*owners[i].manager.ReadFile()), own);
        }
    }
}
