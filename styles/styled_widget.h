#pragma once

#include "core/event.h"
#include "core/rect.h"
#include "gui/control.h"
#include "values/gui_names.h"
#include "values/value_ref.h"

#include <cstdint>

// What the style asks of widgets, which lie in a later folder. It looks for these with dynamic_cast; a control that
// says it is of such a type and doesn't implement the interface is painted without a value.

// Trackers, knobs, rotators and progress bars.
class YStyledSlider {
public:
    struct Range {
        double first = 0; // 0 to 1
        double last = 0;
    };
    virtual Range GetShownRange() const = 0;
    // Whether there is a box for the value's text, room permitting.
    virtual bool HasValueBox() const = 0;
    // Then the box is twice as wide.
    virtual bool ShowsTwoValues() const { return false; }

protected:
    ~YStyledSlider() = default;
};

class YStyledScrollBar {
public:
    // First and last pixel of the thumb along the bar.
    struct Thumb {
        int first = 0;
        int last = 0;
    };
    virtual Thumb GetThumb(int arrowLength, int leastThumb) const = 0;

protected:
    ~YStyledScrollBar() = default;
};

class YStyledCheckBox {
public:
    // A picture of the control's own in place of the style's mark; null: none.
    struct Picture {
        const YBitmap* bitmap = nullptr;
        uint8_t opacity = 255;
    };
    virtual YCheckBoxState GetState() const = 0;
    virtual bool IsRadioButton() const = 0;
    virtual Picture GetStatePicture(YCheckBoxState state) const = 0;

protected:
    ~YStyledCheckBox() = default;
};

// The buttons that the style puts into captions.
class YStyledButton {
public:
    virtual YControl& GetControl() = 0;
    virtual void SetContents(const YSharedContentData& content, const YSharedContentData* switched) = 0;
    virtual void SetSwitchable(bool switchable) = 0;
    virtual void BindSwitched(const YValueRef<bool>& variable) = 0;
    virtual bool IsSwitched() const = 0;
    // The click and the click of the right button.
    virtual YEvent<YOnClickParams>& GetClickEvent() = 0;

protected:
    ~YStyledButton() = default;
};
