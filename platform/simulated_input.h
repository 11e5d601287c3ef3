#pragma once

#include "platform/input.h"

namespace platform {

class Window;

// A person's input without a desktop, for tests and pictures; handled before the call returns. Pointer and capture
// behave as on a desktop: held buttons are remembered and needn't be stated, and a window that captures the pointer
// gets the input of others, in its own coordinates. Answers whether somebody used it.
bool SimulateInput(Window& window, InputEvent event);
// A press where no window of ours is.
void SimulatePressElsewhere();

} // namespace platform
