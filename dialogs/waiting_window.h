/*
 * Declares the modal wait without pulling in the window's headers.
 */
#pragma once

class YControl;
struct YStepwiseWork;

// See YDialogLink::waitFor.
bool WaitFor(YControl& owner, const YStepwiseWork& work);
