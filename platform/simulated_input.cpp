/*
 * Puts one event into the shared InputState and hands it to a window at once. Buttons come first,
 * then the pointer, and the receiver last, as a capturing window replaces the one addressed.
 * Buttons and pointer outlive the call, so each event builds on those before.
 */
#include "platform/simulated_input.h"

#include "platform/window_record.h"

namespace platform {
namespace {

constexpr uint8_t Buttons[] = {LeftButton, RightButton, MiddleButton}; // in the order of the kinds

// The pressed button counts as held in its press, and no longer in its release.
uint8_t GetButtonsAfter(InputEvent::Kind kind, uint8_t held)
{
    // The kinds below MouseMove run in threes, one for each button, so the remainder picks it.
    if (kind >= InputEvent::MouseMove)
        return held;
    const uint8_t button = Buttons[kind % 3];
    const bool released = kind >= InputEvent::LeftUp && kind <= InputEvent::MiddleUp;
    return static_cast<uint8_t>(released ? held & ~button : held | button);
}

} // namespace

bool SimulateInput(Window& window, InputEvent event)
{
    InputState& state = InputState::Get();
    const uint8_t buttons = GetButtonsAfter(event.kind, state.modifiers & AnyButton);
    event.modifiers = static_cast<uint8_t>((event.modifiers & ~AnyButton) | buttons);
    state.modifiers = event.modifiers;

    Window::Record* target = state.Find(window);
    if (event.kind <= InputEvent::MouseWheel) {
        // Moving the pointer may end the window; then target must not be touched.
        const WindowWatch watch = target->weak_from_this();
        state.pointer = {target->rect.left + event.point.x, target->rect.top + event.point.y};
        state.MovePointerInto(target->rect.Contains(state.pointer.x, state.pointer.y) ? target : nullptr);
        if (watch.expired())
            return false;
        if (state.capturing)
            target = state.capturing;
        // With the pointer at 105, a capturing window whose left is 80 gets 25.
        event.point = {state.pointer.x - target->rect.left, state.pointer.y - target->rect.top};
    }
    return target->shown && target->client.OnInput(event);
}

void SimulatePressElsewhere()
{
    InputState& state = InputState::Get();
    state.MovePointerInto(nullptr);
    state.MoveFocus(nullptr);
}

} // namespace platform
