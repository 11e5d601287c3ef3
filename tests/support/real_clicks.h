/*
 * Finds a control by type and name in a tree and clicks on it with simulated mouse input. The
 * search goes depth first, and a miss becomes an exception that carries the name, so callers can
 * use the reference at once.
 */
#pragma once

#include "tests/support/styled_window.h"

#include <stdexcept>

// A visible control of that kind and name, anywhere below the parent.
template<class Control>
Control* SearchControl(YControl& parent, const char* name)
{
    for (YControl* const child : parent.GetChildren()) {
        // A control of the wrong type, or a hidden one, doesn't end the search: its children are
        // still visited.
        auto* const match = dynamic_cast<Control*>(child);
        if (match && child->GetID() == name && child->IsVisibleInWindow())
            return match;
        if (Control* const found = SearchControl<Control>(*child, name))
            return found;
    }
    return nullptr;
}
template<class Control>
Control& FindControl(YControl& parent, const char* name)
{
    Control* const found = SearchControl<Control>(parent, name);
    return found ? *found : throw std::runtime_error(name);
}

// In the middle of a part of the control, in whatever window it is.
inline void ClickOn(const YControl& control, const YRect& part)
{
    WaitUntilPressesCount();
    const YPoint corner = control.GetPositionInWindow();
    // The part is relative to the control: with the control at x = 100, a part from 10 to 30 is
    // hit at 120.
    const YPoint point = {corner.x + (part.left + part.right) / 2, corner.y + (part.top + part.bottom) / 2};
    // Each event gets its own turn of the loop, so what the press posts is delivered before the
    // release.
    for (const auto kind : {platform::InputEvent::LeftDown, platform::InputEvent::LeftUp}) {
        PlainWindow::Turn([&, &window = *control.GetWindow().GetDescriptor()] {
            platform::SimulateInput(window.GetNativeWindow(), {.kind = kind, .point = point});
        });
    }
}
inline void ClickOn(const YControl& control)
{
    ClickOn(control, control.GetContentRect());
}
