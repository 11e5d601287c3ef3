/*
 * Finds folders from environment variables first, then from the password database, the user's
 * settings file or fixed paths. Names stay bytes in std::string while they are put together, with
 * the empty string for "not found", and become a YString at the end. FindHome supports the user's
 * folders, and its failure leaves the reason for callers that answer nothing.
 */
#include "platform/folders.h"

#include "platform/files.h"
#include "platform/system_error.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <pwd.h>
#include <string>
#include <string_view>
#include <unistd.h>

namespace platform {

namespace {

// Only an absolute path counts.
std::string GetFolderVariable(const char* name)
{
    const char* const value = std::getenv(name);
    // Unset, empty and relative values all become the empty string.
    return value && value[0] == '/' ? value : "";
}

std::string FindHome()
{
    std::string home = GetFolderVariable("HOME");
    if (!home.empty())
        return home;
    char buffer[4096];
    passwd entry;
    passwd* found = nullptr;
    // An unknown user is no error here: the result is 0 and found stays null, hence ENOENT below.
    // The strings of the entry lie in the buffer, so the answer must be a copy.
    const int error = getpwuid_r(getuid(), &entry, buffer, sizeof buffer, &found);
    if (found && found->pw_dir && found->pw_dir[0] == '/')
        return found->pw_dir;
    RememberFailure(error ? error : ENOENT);
    return {};
}

// In the user's own folders, so nowhere without a home.
std::string FindFolder(const char* variable, const char* belowHome)
{
    std::string folder = GetFolderVariable(variable);
    if (!folder.empty())
        return folder;
    const std::string home = FindHome();
    // An empty home stays empty; appending would give a folder at the root, such as
    // "/.local/share".
    return home.empty() ? home : home + belowHome;
}

std::optional<YString> AsPath(const std::string& name)
{
    if (name.empty())
        return {};
    return FromFileName(name);
}

std::string ReadSmallFile(const std::string& path)
{
    std::string text;
    if (std::FILE* const file = std::fopen(path.c_str(), "re")) {
        char block[4096];
        // A file that can't be opened gives an empty text, just as an empty one does.
        while (const size_t count = std::fread(block, 1, sizeof block, file))
            text.append(block, count);
        std::fclose(file);
    }
    return text;
}

// A line such as XDG_DOCUMENTS_DIR="$HOME/Papers".
std::string ReadUserFolderSetting(const std::string& setting, const std::string& home)
{
    // The line break ties the match to the beginning of a line, so "#XDG_..." doesn't count; the
    // one put before the text lets the first line match, too.
    const std::string start = "\n" + setting + "=\"";
    const std::string text = "\n" + ReadSmallFile(FindFolder("XDG_CONFIG_HOME", "/.config") + "/user-dirs.dirs");
    // The last assignment wins, as it would in a shell.
    size_t place = text.rfind(start);
    if (place == std::string::npos)
        return {};
    std::string value;
    for (place += start.size(); place < text.size() && text[place] != '"' && text[place] != '\n'; ++place) {
        // A backslash takes the next character as it is, so an escaped quote doesn't end the
        // value.
        if (text[place] == '\\' && place + 1 < text.size())
            ++place;
        value += text[place];
    }
    // With the home "/home/u", "$HOME/Papers" becomes "/home/u/Papers".
    if (value.starts_with("$HOME"))
        value.replace(0, 5, home);
    return value.starts_with('/') ? value : "";
}

// The first that holds the subfolder, else the first; empty when the list names none.
YString FindSharedDataFolder(std::string_view folders, const YString& subfolder)
{
    YString first;
    while (!folders.empty()) {
        const std::string_view folder = folders.substr(0, folders.find(':'));
        // Removes the colon as well, if there is one: "/a:/b" loses 3 characters, then the
        // remaining 2, and the loop ends.
        folders.remove_prefix(std::min(folder.size() + 1, folders.size()));
        if (!folder.starts_with('/'))
            continue;
        const YString path = FromFileName(folder);
        if (IsFolder(path + "/" + subfolder))
            return path;
        if (first.IsEmpty())
            first = path;
    }
    return first;
}

} // namespace

std::optional<YString> GetCurrentFolder()
{
    char* const folder = getcwd(nullptr, 0);
    if (!folder) {
        RememberFailure();
        return {};
    }
    const YString path = FromFileName(folder);
    std::free(folder);
    return path;
}

std::optional<YString> GetHomeFolder()
{
    return AsPath(FindHome());
}

std::optional<YString> GetUserDataFolder()
{
    return AsPath(FindFolder("XDG_DATA_HOME", "/.local/share"));
}

YString GetSharedDataFolder(const YString& subfolder)
{
    const char* const variable = std::getenv("XDG_DATA_DIRS");
    YString folder = FindSharedDataFolder(variable ? variable : "", subfolder);
    // The usual folders count only when the variable names no absolute path, not when its folders
    // lack the subfolder.
    return folder.IsEmpty() ? FindSharedDataFolder("/usr/local/share:/usr/share", subfolder) : folder;
}

std::optional<YString> GetUserFolder(const char* setting, const YString& usualName)
{
    const std::string home = FindHome();
    if (home.empty())
        return {};
    const std::string chosen = ReadUserFolderSetting(setting, home);
    if (!chosen.empty())
        return FromFileName(chosen);
    const YString usual = FromFileName(home) + "/" + usualName;
    // The usual folder must exist, while one chosen in the settings is answered unchecked.
    return IsFolder(usual) ? usual : FromFileName(home);
}

YString GetTemporaryFolder()
{
    const std::string folder = GetFolderVariable("TMPDIR");
    return FromFileName(folder.empty() ? "/tmp" : folder);
}

std::vector<YString> ListRoots()
{
    std::vector<YString> roots = {"/"};
    const char* const user = std::getenv("USER");
    if (!user || !*user)
        return roots;
    for (const char* const parent : {"/media/", "/run/media/"}) {
        const YString folder = parent + FromFileName(user);
        std::vector<FolderEntry> entries;
        // A parent that can't be read leaves the entries empty and adds no roots.
        ReadFolder(folder, entries);
        for (const FolderEntry& entry : entries) {
            if (entry.isFolder)
                roots.push_back(folder + "/" + entry.name);
        }
    }
    return roots;
}

} // namespace platform
