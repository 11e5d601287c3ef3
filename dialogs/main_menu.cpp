/*
 * Builds the menu from one table and carries out the command that comes back from it. Each entry's
 * number is handed to its menu item, and the same number later selects the case in Run. Some
 * commands open windows or pages, others store defaults or switch the editor's mode. Everything
 * runs inside Try, so a YException from any command ends as an error message over the editor's
 * window.
 */
#include "dialogs/main_menu.h"

#include "core/data_folder.h"
#include "core/exception.h"
#include "core/file.h"
#include "core/format.h"
#include "core/maker.h"
#include "dialogs/custom_editor.h"
#include "dialogs/message_dialog.h"
#include "dialogs/note_window.h"
#include "dialogs/other_programs.h"
#include "dialogs/settings_window.h"
#include "dialogs/update_check.h"
#include "plugin/configuration.h"
#include "presets/preset_submission.h"
#include "styles/style.h"
#include "widgets/menu.h"

namespace {

// The numbers tie the table to the switch in Run. The modes take three in a row from FirstMode, so
// 30, 31 and 32 must stay free of other commands.
enum Command {
    MIDISettings = 0,
    Style = 1,
    Home = 10,
    ContactSupport = 11,
    MailSupport = 12,
    Tutorials = 13,
    SubmitPreset = 14, // no entry offers it
    CheckForUpdates = 15,
    Settings = 20,
    SetDefaultSize = 21,
    SetDefaultSettings = 22,
    ResetSizeAndStyle = 23,
    FirstMode = 30,
};

struct Entry {
    const char* title; // null: a line
    const char* description;
    YStdIcon icon;
    int command;
};
constexpr const char* ModeHelp =
    "Changes the editor mode for all instances of the plugin, the change may need restart of your host.";
// The order here is the order in the menu. An empty entry has a null title and command 0, which is
// also the number of MIDISettings, so separators have to be told by the title and not by the
// command.
constexpr Entry Entries[] = {
    {"Settings", "Displays plugin processing settings defining mostly audio quality and performance.",
     YStdIcon::Process, Settings},
    {"MIDI settings", "Displays a setup for external MIDI controllers.", YStdIcon::Process, MIDISettings},
    {"Style", "Shows a style configuration, which defines appearance and size of the plugin.", YStdIcon::Eye, Style},
    {},
    {"Set default editor size", "Sets current size of the GUI as default for all new instances of this plugin.",
     YStdIcon::Process, SetDefaultSize},
    {"Reset default editor size and style", "Reverts to original style and default size of the GUI.", YStdIcon::Process,
     ResetSizeAndStyle},
    {"Set default settings", "Sets current settings as defaults which will be used everytime the plugin is open.",
     YStdIcon::Process, SetDefaultSettings},
    {},
    {"Sliders", ModeHelp, YStdIcon::CheckBoxOff, FirstMode},
    {"Knobs", ModeHelp, YStdIcon::CheckBoxOff, FirstMode + 1},
    {"Buttons", ModeHelp, YStdIcon::CheckBoxOff, FirstMode + 2},
    {},
    {"Check for updates", "Checks Arbenlo server for potential updates.", YStdIcon::Process, CheckForUpdates},
    {"Home", "Opens Arbenlo home page.", YStdIcon::Web, Home},
    {"Audio tutorials", "Opens Arbenlo audio processing tutorials page.", YStdIcon::Web, Tutorials},
    {"Contact support", "Lets you write a message to Arbenlo.", YStdIcon::Pencil, ContactSupport},
    {"Mail support", "Opens your mail client with a message for Arbenlo.", YStdIcon::Mail, MailSupport},
};

// The mode is stored before the editor is created; if storing throws, CreateEditor isn't reached.
void SetEditorMode(YCustomEditor& editor, int mode)
{
    YPluginConfiguration::SetEditorMode(mode);
    editor.GetPlugin().CreateEditor();
}

void ResetAppearance(YCustomEditor& editor)
{
    // The question is modal and the window may be gone when it returns. The watch is therefore
    // tested before anything of the editor is used again.
    const YControlWatch window = &editor.GetWindow();
    // Asked through Question and not Confirm, so it appears even when confirmations are switched
    // off. No is the default button.
    if (!YMessageDialogWindow::Question(
            window, Translate("Are you sure you want to reset the default editor size and style?"), false) ||
        !window)
        return;
    YPluginConfiguration::ClearDefaultSize(editor.GetPlugin().pluginName);
    // There may be no style file, so it is deleted only if it exists. A YException here skips the
    // message of success and reaches Try in RunMainMenuCommand.
    if (const YString path = GetDataFilePath("Style.cfg"); PathExists(path))
        YFile::Delete(path);
    YMessageDialogWindow::Information(
        window, Translate("Default editor size and style has successfuly been reverted to original settings. Please "
                          "restart your host for the changes to take effect."));
}

void ReplaceDefaultSettings(YCustomEditor& editor)
{
    // Confirm runs the command before it returns, or not at all, so the lambda may hold the editor
    // by reference. With confirmations switched off it runs without a question.
    YMessageDialogWindow::Confirm(
        editor.GetWindow(),
        Translate("Are you sure you want to replace the default settings? From now on, new instances of this plugin "
                  "will begin with the current ones."),
        [&editor] {
            // Comes before the message, so that success is reported only when nothing was thrown.
            editor.GetPlugin().SetDefaultSettingsToCurrent();
            YMessageDialogWindow::Information(&editor.GetWindow(),
                                              Translate("Default settings have successfuly been set."));
        });
}

// Does one command; a number without a case does nothing. Exceptions pass through to
// RunMainMenuCommand.
void Run(YCustomEditor& editor, int command)
{
    YControl& window = editor.GetWindow();
    YArbenloAudioEffectPlugin& plugin = editor.GetPlugin();
    switch (command) {
    case Settings:
        return editor.ShowWindow(std::make_unique<YSettingsWindow>(editor));
    case MIDISettings:
        return editor.EditControllers();
    case Style:
        return editor.EditStyle();
    case SetDefaultSize:
        plugin.SaveCurrentSizeAsDefault();
        return YMessageDialogWindow::Information(&window, Translate("Default editor size has successfuly been set."));
    case SetDefaultSettings:
        return ReplaceDefaultSettings(editor);
    case ResetSizeAndStyle:
        return ResetAppearance(editor);
    case CheckForUpdates:
        return CheckForUpdate(window);
    case Home:
        return OpenPage(window, YString(MakerWebAddress) + "/plugins/product.php?id=YCrestura");
    case MailSupport:
        return SendMailToMaker(window);
    case ContactSupport:
        return ShowNoteForm(window);
    case SubmitPreset:
        return SendPreset(plugin, window);
    case Tutorials:
        return OpenPage(window, YString(MakerWebAddress) + "/audiotutorials/");
    case FirstMode:
    case FirstMode + 1:
    case FirstMode + 2:
        // Turns the command back into a mode: 32 - 30 gives 2, the buttons.
        return SetEditorMode(editor, command - FirstMode);
    default:
        return;
    }
}

} // namespace

std::unique_ptr<YMenu> MakeMainMenu(YCustomEditor& editor)
{
    auto menu = std::make_unique<YMenu>(&editor.GetWindow());
    // The plug-in's own default mode is handed in along with the request for the stored one.
    const int mode = YPluginConfiguration::GetEditorMode(editor.GetPlugin().defaultEditorMode);
    for (const Entry& entry : Entries) {
        // Tested first, because the title of a separator must not reach Translate.
        if (!entry.title)
            menu->AddSeparator();
        else
            menu->Append<YMenuItem>(Translate(entry.title), Translate(entry.description),
                                    entry.command == FirstMode + mode ? YStdIcon::CheckBoxOn : entry.icon,
                                    entry.command);
    }
    return menu;
}

// The only way into Run, so that each command has the same handling of failures.
void RunMainMenuCommand(YCustomEditor& editor, int command)
{
    YMessageDialogWindow::Try(editor.GetWindow(), [&] { Run(editor, command); });
}
