#pragma once

#include "core/string.h"

#include <optional>
#include <vector>

// Where this system keeps what belongs to a user, and what belongs to all.
namespace platform {

std::optional<YString> GetCurrentFolder();
std::optional<YString> GetHomeFolder();
std::optional<YString> GetUserDataFolder();
// The one that holds such a subfolder, if any does.
YString GetSharedDataFolder(const YString& subfolder);
// The user's own choice for a setting such as "XDG_DESKTOP_DIR", else the usual name, else the home folder.
std::optional<YString> GetUserFolder(const char* setting, const YString& usualName);
YString GetTemporaryFolder();
// The top of the file system, then the drives that the user has plugged in.
std::vector<YString> ListRoots();

} // namespace platform
