/*
 * Adds the preset buttons to a control's caption and carries out what they ask of the preset
 * manager. Loading by button goes through Load, which explains a failure, while the menu's choices
 * throw and HearMenu shows the message. Window and menu belong to the bar and report back through
 * OnNotified. Since loading and dialogs can end the control, watches are checked before it is used
 * again.
 */
#include "presets/preset_bar.h"

#include "core/exception.h"
#include "core/file.h"
#include "core/format.h"
#include "gui/control.h"
#include "presets/preset_menu.h"
#include "presets/preset_window.h"
#include "widgets/dialog_link.h"

YPresetBar::YPresetBar(YControl& control, YPresetManagerBase& manager, int buttons)
    : manager_(manager), control_(&control), hasMenu_(buttons & Menu), buttons_(control)
{
    // The buttons are flags and stand in the order of these calls: 3, for Random and
    // PreviousAndNext, gives random, presets, previous, next.
    if (buttons & Random)
        buttons_.Add("random", {Translate("Random"), YTextLayout::OneLine},
                     Translate("<name>Random button</name> generates random settings using existing presets."), *this,
                     &YPresetBar::HearRandom);
    presetButton_ =
        &buttons_.Add("presetbutton",
                      buttons & PreviousAndNext ? YSharedContentData(Translate("Presets"), YStdIcon::Process)
                                                : YSharedContentData(YStdIcon::Process),
                      Translate("<name>Presets button</name> displays a window where you can load and manage available "
                                "presets. Hold <control>Ctrl</control> to load a random preset instead."),
                      *this, &YPresetBar::HearPresets);
    if (buttons & PreviousAndNext) {
        buttons_.Add("presetprevious", YStdIcon::Left,
                     Translate("<name><img icon=left> button</name> loads previous preset."), *this,
                     &YPresetBar::HearPrevious);
        buttons_.Add("presetnext", YStdIcon::Right,
                     Translate("<name><img icon=right> button</name> loads next preset."), *this,
                     &YPresetBar::HearNext);
    }
    // The next group of the caption stands apart.
    buttons_.GetLast().hasSpaceBefore = true;
}

YPresetBar::YPresetBar(YControl& control, std::unique_ptr<YPresetManagerBase> manager, int buttons)
    : YPresetBar(control, *manager, buttons)
{
    // The delegated constructor has already bound manager_ to the object; moving the pointer
    // leaves that object where it is. As the first member, ownManager_ is destroyed last, after
    // the window and the menu that use it.
    ownManager_ = std::move(manager);
}

YPresetBar::~YPresetBar()
{
    window_.reset(); // it still tells that it closes
}

void YPresetBar::HearPresets(const YOnItemParams<YCaptionButton*>&)
{
    if (YControl::GetModifierKeys() & platform::ControlKey)
        Load([this] { return manager_.LoadRandom(); });
    else if (hasMenu_)
        OpenMenu();
    else
        OpenWindow();
}

void YPresetBar::Load(const std::function<bool()>& load, const char* reason)
{
    // A copy on the stack, because loading may end the control and this bar with it. After that no
    // member may be touched, so the watch is tested before manager_ is used.
    const YControlWatch control = control_;
    if (load() || !control)
        return;
    try {
        manager_.ReadFile(); // throws when that is why
        DialogLink.showInformation(*control, Translate(reason));
    } catch (const YException& exception) {
        DialogLink.showError(*control, exception.message);
    }
}

void YPresetBar::GenerateRandomPreset()
{
    // The manager answers a number here; 0 counts as failure and brings up this reason, unless the
    // file can't be read.
    Load([this] { return manager_.GenerateRandomPreset() > 0; },
         "Random settings are mixed from presets of this part of the plugin: it needs at least two.");
}

// The one that was open stays until the new one has been built.
void YPresetBar::OpenWindow()
{
    auto window = std::make_unique<YPresetWindow>(manager_, *control_);
    window->OnNotified.AddHandler(*this, &YPresetBar::HearClosed);
    window_ = std::move(window);
    window_->ShowModeless(control_);
}

// It holds all presets in memory.
void YPresetBar::HearClosed(const YOnNotifyParams& params)
{
    // When OpenWindow replaces a window, window_ already points to the new one while the old one
    // is deleted. A late message from the old one must not close the new one.
    if (params.sender == window_.get())
        window_.reset();
}

// --- The menu

void YPresetBar::OpenMenu()
{
    // Without a file there is nothing to list, so the window opens at once.
    if (!PathExists(manager_.GetPresetsFilePath()))
        return OpenWindow();
    try {
        menu_ = std::make_unique<YPresetMenu>(control_, manager_);
    } catch (const YException&) {
        return OpenWindow(); // it tells why
    }
    menu_->OnNotified.AddHandler(*this, &YPresetBar::HearMenu);
    menu_->ShowModeless(control_);
}

void YPresetBar::HearMenu(const YOnNotifyParams&)
{
    // Loading a preset or a dialog may end the control before an exception gets here, so the error
    // is shown only if it still exists.
    const YControlWatch control = control_;
    try {
        if (const YXMLItem* const preset = menu_->GetChosenPreset())
            LoadPreset(*preset);
        else if (menu_->chosenId == YPresetMenu::Edit)
            OpenWindow();
        else if (menu_->chosenId == YPresetMenu::Add)
            AddPreset(menu_->GetPresetCount() + 1);
    } catch (const YException& exception) {
        if (control)
            DialogLink.showError(*control, exception.message);
    }
}

void YPresetBar::LoadPreset(const YXMLItem& preset)
{
    // The manager gets a copy; the preset itself belongs to the menu.
    if (!manager_.ApplyPreset(YXMLItem(preset)))
        throw YException(Translate(ForeignPreset));
}

void YPresetBar::AddPreset(int number)
{
    const YWatch<YPresetBar> self(this);
    const bool hasName = manager_.GetTarget().HasNamedPresets();
    // A target without named presets gets an empty name, which still counts as one below. A
    // cancelled question gives no value, and nothing is added.
    const std::optional<YString> name = hasName ? EnterPresetName(*control_, number) : YString();
    if (self && name)
        manager_.AddPreset(*name);
}
