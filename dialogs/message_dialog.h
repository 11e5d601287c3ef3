#pragma once

#include "gui/content.h"

#include <functional>

class YControl;

// Messages and questions in a window of their own. Each returns when the person has answered; the host goes on
// meanwhile. An empty title is that of the kind.
namespace YMessageDialogWindow {

void Information(YControl* owner, const YSharedContentData& message, const YString& title = {});
void Error(YControl* owner, const YSharedContentData& message, const YString& title = {});
// Only "Yes" counts as yes, whatever else ended the window.
bool Question(YControl* owner, const YSharedContentData& message, bool defaultYes, const YString& title = {});
// Does what can't be undone, after "Yes" or when the person has switched these questions off.
void Confirm(YControl& owner, const YString& question, const std::function<void()>& command);

// Runs what may fail, and shows the reason then.
void Try(YControl& owner, const std::function<void()>& command);

} // namespace YMessageDialogWindow
