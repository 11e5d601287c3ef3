// The editor and every window that it opens, as people see them. The scale is 1, the screen 1920 x 1080, or what is
// said: editor_pictures FOLDER [SCALE_X SCALE_Y [WIDTH HEIGHT]]

#include "core/char_filter.h"
#include "core/data_folder.h"
#include "core/thread.h"
#include "dialogs/advanced_settings_window.h"
#include "dialogs/band_window.h"
#include "dialogs/custom_editor.h"
#include "dialogs/dialogs.h"
#include "dialogs/file_dialog.h"
#include "dialogs/main_menu.h"
#include "dialogs/message_dialog.h"
#include "dialogs/morph_window.h"
#include "dialogs/note_window.h"
#include "dialogs/parameter_selector.h"
#include "dialogs/progress_window.h"
#include "dialogs/settings_window.h"
#include "dialogs/text_dialog.h"
#include "dialogs/waiting_window.h"
#include "gui/control_watch.h"
#include "platform/screen.h"
#include "plugin/configuration.h"
#include "plugin/crestura_plugin.h"
#include "presets/preset_manager.h"
#include "presets/preset_submission.h"
#include "resources/built_in_help.h"
#include "richtext/stml.h"
#include "tools/sheet.h"
#include "widgets/dialog_link.h"
#include "widgets/edit.h"
#include "widgets/help_viewer.h"
#include "widgets/menu.h"
#include "widgets/widget_library.h"

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <string>

namespace {

constexpr const char* LongText =
    "The file \"/home/ann/Music/Projects/2026/Autumn sessions/Mixes/Third mix, louder, with the new bass.xml\" can't "
    "be read. It may have been written by a newer version, or its medium was taken out while it was being read.";

// Loud enough to be turned down; each channel is quieter than the one before.
void Play(YAudioPlugin& plugin)
{
    // The inner vectors keep their memory when the outer one grows and moves them, so the pointers
    // gathered in channels stay good.
    std::vector<std::vector<float>> sounds;
    std::vector<float*> channels;
    for (int channel = 0; channel < plugin.hostGroupSize; ++channel) {
        std::vector<float>& sound = sounds.emplace_back(4096);
        // The peak is 1.2 for the first channel, then 0.4 and 0.24. The first goes above full
        // scale on purpose, so that the meters have something to show.
        for (size_t i = 0; i < sound.size(); ++i)
            sound[i] = static_cast<float>(1.2 * std::sin(0.08 * static_cast<double>(i)) / (1 + 2 * channel));
        channels.push_back(sound.data());
    }
    plugin.SetSampleRate(48000);
    // Input and output are the same buffers, so the sound is overwritten. What counts is what the
    // plugin has measured by then.
    plugin.ProcessBuffers(channels.data(), channels.data(), static_cast<int>(sounds[0].size()), true);
}

// Takes pictures of the editor and of what it shows on top of itself.
class Album {
public:
    explicit Album(std::string folder) : folder_(std::move(folder)), plugin_(CreateCresturaPlugin()) { Renew(); }
    // The editor was built on the plugin, so it has to go first.
    ~Album()
    {
        editor_.reset();
        plugin_.reset();
    }
    Album(const Album&) = delete;
    Album& operator=(const Album&) = delete;

    // Good only until the next Renew, which replaces the editor. The same holds for GetWindow.
    YCustomEditor& GetEditor() const { return *editor_; }
    YControl& GetWindow() const { return editor_->GetWindow(); }
    YArbenloAudioEffectPlugin& GetPlugin() const { return static_cast<YArbenloAudioEffectPlugin&>(*plugin_); }

    // A new editor, with its natural size.
    void Renew()
    {
        // The new editor is built before the assignment destroys the old one, so references taken
        // from the old one end here.
        editor_ = std::make_unique<YCustomEditor>(GetPlugin());
        editor_->CreateContents();
        // Has to be off before the window shows, so that the size from one picture does not carry
        // over to the next.
        GetWindow().GetDescriptor()->savesState = false;
        GetWindow().ShowModeless(nullptr);
        Turn();
    }
    void SaveEditor(const char* name)
    {
        // Sound, waiting and serving belong in this order: the meters pick up the sound on their
        // timer, and the loop has to run after that is due.
        Play(GetPlugin());
        YSleep(60); // the meters move every 50 ms
        Turn();
        Save(name, *GetWindow().GetDescriptor());
    }
    // Of the window that the work opens; it is closed again, also when it waits for an answer.
    void Save(const char* name, const std::function<void()>& work)
    {
        // Some of the work does not return until its window is answered. Entering it through the
        // loop lets the picture be taken meanwhile.
        platform::EventLoop::Get().Enter(work);
        Turn();
        YWindowDescriptor* window = GetWindow().GetDescriptor();
        // Goes down from owner to owned window, so when a dialog has opened another, the innermost
        // one is pictured.
        while (YWindowDescriptor* const owned = window->GetFirstVisibleOwnedWindow())
            window = owned;
        // When nothing opened, this is said and no file is written, and the album goes on with the
        // next picture.
        if (window == GetWindow().GetDescriptor())
            std::printf("%s: no window\n", name);
        else
            Save(name, *window);
        // Starts again from the editor after each close and serves the loop in between, so that
        // work waiting for an answer can end. The next picture then finds the editor alone.
        while (YWindowDescriptor* const owned = GetWindow().GetDescriptor()->GetFirstVisibleOwnedWindow()) {
            owned->Close();
            Turn();
        }
    }
    // Does what a click would do, without a mouse. A name that isn't found is reported and nothing
    // is pressed.
    void PressCaptionButton(const char* name) const
    {
        for (YHintSource* const source : GetWindow().GetHintSources()) {
            // Hint sources of other kinds give null here and are passed over.
            auto* const button = dynamic_cast<YCaptionButton*>(source);
            if (button && button->name == name) {
                // Leaves right after the click, so the list is not walked any further once the
                // handler has run.
                button->OnClick.Send({button, button});
                return;
            }
        }
        std::printf("no caption button \"%s\"\n", name);
    }

private:
    static void Turn() { platform::EventLoop::Get().Serve(); }
    void Save(const char* name, const YWindowDescriptor& window) const
    {
        // The window is only read; the alpha is changed in a local bitmap.
        YBitmap picture = window.picture;
        // Makes each pixel opaque, so the file looks the same on any background.
        picture.SetAlpha(255);
        picture.SavePNGFile(YString::FromUTF8(folder_ + "/" + name + ".png"));
    }

    std::string folder_;
    std::unique_ptr<YAudioPlugin> plugin_;
    // Holds on to the plugin above, which has to outlive it.
    std::unique_ptr<YCustomEditor> editor_;
};

void SaveEditors(Album& album)
{
    constexpr const char* Modes[] = {"editor_sliders", "editor_knobs", "editor_buttons"};
    // Number 1 comes last because the mode stays set, and the pictures after these are to show
    // that one.
    for (int mode : {0, 2, 1}) {
        // The mode is set first, and the editor made after it is built accordingly.
        YPluginConfiguration::SetEditorMode(mode);
        album.Renew();
        album.SaveEditor(Modes[mode]);
    }
    // Taken after the last Renew of the loop and good until the next one below, so it must not be
    // used beyond that.
    YControl& window = album.GetWindow();
    const YSize natural = window.GetSize();
    window.SetSize({natural.width * 2, natural.height * 2});
    album.SaveEditor("editor_double");
    // Asks the window itself for its limit, so the picture stays right when the layout changes.
    window.SetSize(window.GetMinimalSize());
    album.SaveEditor("editor_smallest");

    YArbenloAudioEffectPlugin& plugin = album.GetPlugin();
    // Set before Renew, so the editor is built with the bypass already on. Afterwards it is turned
    // off and the editor made anew, which also gives the natural size back to those who come next.
    plugin.bypass = true;
    album.Renew();
    album.SaveEditor("editor_bypassed");
    plugin.bypass = false;
    album.Renew();
}

void SaveSurround(Album& album)
{
    // Belongs to an album of its own in main, so the changed channel mode does not reach the other
    // pictures.
    album.GetPlugin().SetChannelMode(YAudioPlugin::Surround);
    album.SaveEditor("editor_surround");
    album.Save("settings_surround",
               [&] { album.GetEditor().ShowWindow(std::make_unique<YSettingsWindow>(album.GetEditor())); });
}

void SaveMenusAndSettings(Album& album)
{
    YCustomEditor& editor = album.GetEditor();
    album.Save("main_menu", [&] { album.PressCaptionButton("settings"); });
    album.Save("channel_menu", [&] { album.PressCaptionButton("ChannelMode"); });
    album.Save("settings", [&] { editor.ShowWindow(std::make_unique<YSettingsWindow>(editor)); });
    YMIDIControllers& midi = album.GetPlugin().midiControllers;
    // Fills the first three controllers by hand, so that the settings window has rows to show.
    midi.controllersEnabled = true;
    constexpr const char* Moved[] = {"Input gain", "Output gain", "Band 1 - Advanced - Look-ahead"};
    for (int i = 0; i < 3; ++i) {
        // True for the first two and false for the third, so both states are in the picture.
        midi.controllers[i]->enabled.toggle.value = i < 2;
        midi.controllers[i]->parameterName = Moved[i];
    }
    // Only names were entered so far. They are resolved before the window opens.
    album.GetPlugin().ResolveMIDIParameters();
    album.Save("midi_settings", [&] { editor.EditControllers(); });
    album.Save("parameter_selector", [&] {
        const YArbenloAudioEffectPlugin& plugin = editor.GetPlugin();
        // Opens with a parameter already chosen, to show the selection too.
        ShowParameterSelector(plugin, album.GetWindow(), plugin.FindParameter("Band 3 - Threshold"));
    });
    album.Save("style", [&] { editor.EditStyle(); });
    album.Save("presets_morphed", [&] { MorphPresets(editor); });
    album.Save("help", [&] { album.GetWindow().ShowHelp(); });
}

void SaveBand(Album& album)
{
    constexpr int Band = 2;
    // Sends sound through the plugin first, so that the band has levels to show.
    Play(album.GetPlugin());
    // The same window for the same band, once with each kind of control.
    const auto show = [&](YValueControlKind kind) {
        album.GetEditor().ShowWindow(std::make_unique<YBandWindow>(&album.GetWindow(), album.GetPlugin(), Band, kind));
    };
    album.Save("band", [&] { show(YValueControlKind::Knob); });
    album.Save("band_sliders", [&] { show(YValueControlKind::Tracker); });
    // The cast is not checked and holds as long as the effect of a band is of this type.
    auto& module = static_cast<YDynamicsAudioEffectPlugin&>(album.GetPlugin().GetBandHost(Band).GetEffect());
    album.Save("band_settings", [&] {
        album.GetEditor().ShowWindow(std::make_unique<YAdvancedSettingsWindow>(&album.GetWindow(), module));
    });
}

void SaveMessages(Album& album)
{
    YControl* const owner = &album.GetWindow();
    YString endless;
    // A hundred times the long text, some 20000 characters: far more than fits on the screen, so
    // the window has to cope with its limit.
    for (int i = 0; i < 100; ++i)
        endless = endless + LongText + " ";
    album.Save("message",
               [=] { YMessageDialogWindow::Information(owner, "Default settings have successfuly been set."); });
    album.Save("message_long", [=] { YMessageDialogWindow::Error(owner, LongText); });
    album.Save("message_endless", [=] { YMessageDialogWindow::Error(owner, endless); });
    album.Save("question", [=] {
        YMessageDialogWindow::Question(owner, "Are you sure you want to delete the selected preset?", false);
    });
    album.Save("question_with_box", [=] {
        YMessageDialogWindow::Confirm(*owner, "Are you sure you want to reset the saturation settings?", [] {});
    });
}

void SaveForms(Album& album)
{
    album.Save("note", [&] { ShowNoteForm(album.GetWindow()); });
    album.Save("submission", [&] { SendPreset(album.GetPlugin(), album.GetWindow()); });
    album.Save("waiting", [&] {
        // Stands for work that does not end by itself. It lasts until it is told to stop, so the
        // window is still open when the picture is taken.
        const auto wait = [](YShared<int>&) {
            while (!YThread::MustStop())
                YSleep(10);
        };
        WaitFor(album.GetWindow(), {"Searching for internet connection for online preset exchange",
                                    "Performing online preset exchange", 5, wait});
    });
    album.Save("presets", [&] { album.PressCaptionButton("presetbutton"); });
}

// Shows one window with one or several bars. It lives on the stack here and outlasts Save, which
// takes the picture and closes it.
void SaveProgress(Album& album, const char* name, int bars)
{
    YProgressWindow progress(&album.GetWindow(), "Processing presets", 0, 10, true, bars);
    album.Save(name, [&] {
        progress.ShowModeless(&album.GetWindow());
        for (int bar = 0; bar < bars; ++bar) {
            progress.SetInfo("Step " + YString::FromInteger(bar + 1), bar);
            // The bars stand at 2, 4, 6 and 8 of 10, so each can be told from the others. With
            // four bars the last is still below the end.
            progress.SetProgress(2 + bar * 2, bar);
        }
    });
}

void SaveTextEntries(Album& album)
{
    YControl* const owner = &album.GetWindow();
    // The entered text is a local copy and is dropped, since only the look of the dialog matters.
    const auto save = [&](const char* name, const char* text, const YEditTextDialog::Options& options) {
        album.Save(name, [=] {
            YString entered = text;
            YEditTextDialog::Execute(owner, "Name of the preset", entered, options);
        });
    };
    save("text", "Gentle glue", {.title = "Rename"});
    save("text_number", "-3.00 dB", {.title = "Value", .filter = &YCharFilter::FloatFilter});
    save("text_lines", "For loud drums.\nLess of it on vocals.", {.title = "Description", .isMultiLine = true});

    // Made outside the work and shown modeless, so it is still there when the work has returned
    // and the keyboard stands beside it.
    YEditTextDialog dialog(owner, "Name of the preset", "Gentle glue", {.title = "Rename"});
    album.Save("keyboard", [&] {
        dialog.ShowModeless(owner);
        // Looks for the first text field among the children and opens the keyboard for it. The
        // dialog has to be shown before that.
        for (YControl* const child : dialog.GetChildren()) {
            if (auto* const edit = dynamic_cast<YEdit*>(child))
                return DialogLink.openKeyboard(*edit);
        }
    });
}

void SaveFileDialogs(Album& album)
{
    using Mode = YFileDialog::Mode;
    const auto save = [&](const char* name, Mode mode, const char* caption, const std::vector<YFileType>& types) {
        // Mode, caption and types are copied into the work, and the album is taken by reference.
        // What Execute returns is not used.
        album.Save(name, [&, mode, caption, types] {
            YFileDialog::Execute(album.GetWindow(), mode, "Pictures", caption, types);
        });
    };
    const auto type = [](const char* description, const char* extension) {
        // The list of extensions starts empty and gets its one entry below.
        YFileType made = {.description = description, .extensions = {}};
        made.extensions.Add(extension);
        return made;
    };
    const YFileType presets = type("Presets", "xml");
    // An empty list of types, to show the dialog without a choice of types.
    save("open_any_file", Mode::Open, "Open", {});
    save("open_file", Mode::Open, "Import presets", {presets});
    save("save_file", Mode::Save, "Save sound",
         {type("Wave sounds", "wav"), type("Compressed sounds", "flac"), presets});
}

// Files that look like somebody's.
void MakeHome(const std::string& folder)
{
    // Clears what an interrupted run may have left, so the file dialogs list the same names each
    // time. The whole folder is deleted, so it must be one that belongs to this program.
    std::filesystem::remove_all(folder);
    for (const char* const name : {"Documents/Presets", "Documents/Mixes/Autumn", "Music", "Pictures"})
        std::filesystem::create_directories(folder + "/" + name);
    // Each file holds just an empty root element, enough to appear in a list.
    for (const char* const name : {"Drums.xml", "Gentle glue.xml", "Loud, for the radio.xml"})
        YXMLItem("Presets").SaveToFile(YString::FromUTF8(folder + "/Documents/" + name));
    // From here on, whoever asks for the home or data folder gets the made-up one. It has to
    // happen before the plugin and the dialogs look for theirs.
    setenv("HOME", folder.c_str(), 1);
    setenv("XDG_DATA_HOME", (folder + "/data").c_str(), 1);
    std::filesystem::create_directories(folder + "/data/Arbenlo");
}

} // namespace

int main(int count, char** arguments)
{
    if (count < 2) {
        std::fputs("editor_pictures FOLDER [SCALE_X SCALE_Y [WIDTH HEIGHT]]\n", stderr);
        return 2;
    }
    // Made absolute because the folder also goes into HOME, where a relative path would depend on
    // the working directory.
    const std::string folder = std::filesystem::absolute(arguments[1]);
    std::filesystem::create_directories(folder);
    MakeHome(folder + "/home");
    const double scaleX = count > 2 ? std::atof(arguments[2]) : 1;
    // Width and height count only when both are given, and are set before the sheet and its
    // windows exist.
    if (count > 5)
        platform::screenWithoutDisplay = {std::atoi(arguments[4]), std::atoi(arguments[5])};
    // A single scale serves for both directions: 1.5 alone means 1.5 x 1.5.
    Sheet sheet(scaleX, count > 3 ? std::atof(arguments[3]) : scaleX);
    // Help, rich text, widgets and dialogs are registered before the first album, which opens an
    // editor at once.
    SetBuiltInDocumentation(GetBuiltInHelp);
    AddRichText();
    AddWidgets();
    AddDialogs();
    AddHelpViewer();
    SetPluginPresetsMaker(MakePluginPresets);

    {
        // The block ends the life of this album, with its editor and plugin, before the surround
        // setting is changed below. SaveEditors comes first and leaves a fresh editor for the
        // others.
        Album album(folder);
        SaveEditors(album);
        SaveMenusAndSettings(album);
        SaveBand(album);
        SaveMessages(album);
        SaveForms(album);
        SaveProgress(album, "progress", 1);
        SaveProgress(album, "progress_4", 4);
        SaveTextEntries(album);
        SaveFileDialogs(album);
    }
    {
        // Set before the album, because its constructor already creates the plugin and the editor.
        YPluginConfiguration::SetSurround(true);
        Album album(folder);
        SaveSurround(album);
    }
    // Only after both albums are gone, so that nothing they still write on closing misses its
    // folder.
    std::filesystem::remove_all(folder + "/home");
}
