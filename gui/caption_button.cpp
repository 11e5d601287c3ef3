/*
 * Makes caption buttons and keeps them registered as hint sources of their control for as long as
 * their holder lives.
 */
#include "gui/caption_button.h"

#include "gui/control.h"

YCaptionButton::YCaptionButton(const YString& name, const YSharedContentData& content, bool isSwitchable,
                               const YValueRef<bool>& isOn)
    : name(name), content(content), isOn(isOn), isSwitchable(isSwitchable)
{
}

YCaptionButtons::~YCaptionButtons()
{
    for (const auto& button : buttons_) {
        // Taken out before the buttons are destroyed, or the control would keep references to dead
        // objects.
        if (control_)
            control_->RemoveHintSource(*button);
    }
}

YCaptionButton& YCaptionButtons::AddSwitch(const YString& name, const YSharedContentData& content,
                                           const YValueRef<bool>& isOn, const YString& help)
{
    auto made = std::make_unique<YCaptionButton>(name, content, true, isOn);
    made->helpText = help;
    return Take(std::move(made));
}

YCaptionButton& YCaptionButtons::Take(std::unique_ptr<YCaptionButton> button)
{
    control_->AddHintSource(*button);
    // Each button has its own allocation, so the reference outlasts growth of the vector.
    return *buttons_.emplace_back(std::move(button));
}
