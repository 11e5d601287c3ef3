#include "gui/caption_button.h"

YCaptionButton::YCaptionButton(const YString& name, const YSharedContentData& content, bool isSwitchable,
                               const YValueRef<bool>& isOn)
    : name(name), content(content), isOn(isOn), isSwitchable(isSwitchable)
{
}
