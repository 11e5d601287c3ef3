#include "presets/preset_bar.h"

#include "core/exception.h"
#include "core/file.h"
#include "core/format.h"
#include "gui/control.h"
#include "presets/preset_menu.h"
#include "presets/preset_window.h"
#include "widgets/dialog_link.h"

YPresetBar::YPresetBar(YControl& control, YPresetManagerBase& manager, int buttons)
    : manager_(manager), control_(&control), hasMenu_(buttons & Menu)
{
    if (buttons & Random)
        AddButton("random", {Translate("Random"), YTextLayout::OneLine},
                  "<name>Random button</name> generates random settings using presets.", &YPresetBar::HearRandom);
    presetButton_ = &AddButton("presetbutton",
                               buttons & PreviousAndNext ? YSharedContentData(Translate("Presets"), YStdIcon::Process)
                                                         : YSharedContentData(YStdIcon::Process),
                               "<name>Presets button</name> displays a window where you can load and manage available "
                               "presets. Hold <control>Ctrl</control> to load a random preset instead.",
                               &YPresetBar::HearPresets);
    if (buttons & PreviousAndNext) {
        AddButton("presetprevious", YStdIcon::Left, "<name><img icon=left> button</name> loads previous preset.",
                  &YPresetBar::HearPrevious);
        AddButton("presetnext", YStdIcon::Right, "<name><img icon=right> button</name> loads next preset.",
                  &YPresetBar::HearNext);
    }
    // The next group of the caption stands apart.
    buttons_.back()->hasSpaceBefore = true;
}

YPresetBar::YPresetBar(YControl& control, std::unique_ptr<YPresetManagerBase> manager, int buttons)
    : YPresetBar(control, *manager, buttons)
{
    ownManager_ = std::move(manager);
}

YPresetBar::~YPresetBar()
{
    window_.reset(); // it still tells that it closes
    for (const auto& button : buttons_) {
        if (control_)
            control_->RemoveHintSource(*button);
    }
}

YCaptionButton& YPresetBar::AddButton(const char* name, const YSharedContentData& content, const char* help,
                                      Handler handler)
{
    YCaptionButton& button = *buttons_.emplace_back(std::make_unique<YCaptionButton>(name, content));
    button.helpText = Translate(help);
    button.OnClick.AddHandler(*this, handler);
    control_->AddHintSource(button);
    return button;
}

void YPresetBar::HearPresets(const YOnItemParams<YCaptionButton*>&)
{
    if (YControl::GetModifierKeys() & platform::ControlKey)
        manager_.LoadRandom();
    else if (hasMenu_)
        OpenMenu();
    else
        OpenWindow();
}

void YPresetBar::HearPrevious(const YOnItemParams<YCaptionButton*>&)
{
    manager_.Step(-1);
}

void YPresetBar::HearNext(const YOnItemParams<YCaptionButton*>&)
{
    manager_.Step(1);
}

void YPresetBar::HearRandom(const YOnItemParams<YCaptionButton*>&)
{
    GenerateRandomPreset();
}

bool YPresetBar::GenerateRandomPreset()
{
    return manager_.GenerateRandomPreset() > 0;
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
    if (params.sender == window_.get())
        window_.reset();
}

// --- The menu

void YPresetBar::OpenMenu()
{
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
    const YControlWatch control = control_;
    if (!manager_.ApplyPreset(YXMLItem(preset)) && control)
        DialogLink.showError(*control, Translate("This preset belongs to another part of the plugin."));
}

void YPresetBar::AddPreset(int number)
{
    const YWatch<YPresetBar> self(this);
    const bool hasName = manager_.GetTarget().HasNamedPresets();
    const std::optional<YString> name = hasName ? EnterPresetName(*control_, number) : YString();
    if (self && name)
        manager_.AddPreset(*name);
}
