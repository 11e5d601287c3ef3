#include "core/path.h"

#include "core/containers.h"
#include "core/format.h"
#include "platform/folders.h"
#include "platform/system_error.h"

#include <algorithm>
#include <cerrno>
#include <optional>

namespace {

constexpr YString MakerFolder = "Arbenlo";

int FindLastSeparator(const YString& path)
{
    const int backslash = path.FindLast('\\');
    return backslash >= 0 ? backslash : path.FindLast('/');
}

bool IsAbsolute(const YString& path)
{
    return path[0] == '/' || (path.Length() > 1 && path[1] == ':');
}

bool EndsInParentStep(const YString& base)
{
    const int length = base.Length();
    return length >= 3 && base[length - 3] == '.' && base[length - 2] == '.' &&
           (length == 3 || base[length - 4] == '/');
}

bool BeginsWithParentStep(const YString& path)
{
    return path.Length() >= 2 && path[0] == '.' && path[1] == '.' && (path.Length() == 2 || path[2] == '/');
}

std::optional<YString> FindSystemFolder(YSystemFolder folder)
{
    switch (folder) {
    case YSystemFolder::Data:
        return CombinePaths(platform::GetSharedDataFolder(MakerFolder), MakerFolder);
    case YSystemFolder::UserData:
        if (const auto data = platform::GetUserDataFolder())
            return CombinePaths(*data, MakerFolder);
        return {};
    case YSystemFolder::User:
        return platform::GetHomeFolder();
    case YSystemFolder::Documents:
    case YSystemFolder::UserDocuments:
        return platform::GetUserFolder("XDG_DOCUMENTS_DIR", "Documents");
    case YSystemFolder::ProgramFiles:
        return "/opt";
    case YSystemFolder::Components:
        return "/usr/lib";
    case YSystemFolder::StartMenu:
    case YSystemFolder::StartMenuPrograms:
        return "/usr/share/applications";
    case YSystemFolder::UserStartMenu:
    case YSystemFolder::UserStartMenuPrograms:
        if (const auto data = platform::GetUserDataFolder())
            return CombinePaths(*data, "applications");
        return {};
    case YSystemFolder::Desktop:
    case YSystemFolder::UserDesktop:
        return platform::GetUserFolder("XDG_DESKTOP_DIR", "Desktop");
    case YSystemFolder::System:
        return "/usr";
    case YSystemFolder::Fonts:
        return "/usr/share/fonts";
    case YSystemFolder::Temporary:
        return platform::GetTemporaryFolder();
    }
    platform::RememberFailure(EINVAL);
    return {};
}

} // namespace

YString MakeAbsolutePath(const YString& path)
{
    if (path.IsEmpty())
        return {};
    YString result = path;
    const YString current = IsAbsolute(path) ? YString() : GetCurrentDirectory();
    if (!current.IsEmpty())
        result = current + (current == "/" ? "" : "/") + path;
    result.ReplaceCharacter('\\', "/");
    if (result.Length() > 1 && result[result.Length() - 1] == '/')
        result.Delete(result.Length() - 1, 1);
    return result;
}

YString GetCurrentDirectory()
{
    return platform::GetCurrentFolder().value_or(YString());
}

YString CombinePaths(const YString& base, const YString& relative)
{
    if (base.IsEmpty())
        return relative;
    if (relative.IsEmpty())
        return base;
    YString folder = base;
    if (folder[folder.Length() - 1] != '/')
        folder.Append('/');
    YString rest = relative[0] == '/' ? relative.Mid(1) : relative;
    while (folder.Length() > 1 && BeginsWithParentStep(rest) && !EndsInParentStep(folder)) {
        rest.Delete(0, std::min(rest.Length(), 3));
        folder = folder.Mid(0, folder.FindLast('/', folder.Length() - 2) + 1);
    }
    return folder + rest;
}

YString MakeRelativePath(const YString& path, const YString& base)
{
    if (path == base)
        return {};
    YStringList names;
    YStringList baseNames;
    path.Split('/', names);
    base.Split('/', baseNames);
    int common = 0;
    while (common < std::min(names.Count(), baseNames.Count()) && names[common] == baseNames[common])
        ++common;
    if (common == 0)
        return path;
    YString result;
    for (int i = common; i < baseNames.Count(); ++i)
        result = CombinePaths(result, "..");
    for (int i = common; i < names.Count(); ++i)
        result = CombinePaths(result, names[i]);
    return result;
}

YString ExtractFileDirectory(const YString& path)
{
    const int separator = FindLastSeparator(path);
    if (separator == 0 && path[0] == '/')
        return path.Length() > 1 ? "/" : "";
    return separator < 0 ? YString() : path.Mid(0, separator);
}

YString GetFileName(const YString& path)
{
    return path.Mid(FindLastSeparator(path) + 1);
}

YString RemoveExtension(const YString& path)
{
    const YString name = GetFileName(path);
    const int dot = name.FindLast('.');
    return dot < 0 ? name : name.Mid(0, dot);
}

YString GetExtension(const YString& path)
{
    const YString name = GetFileName(path);
    const int dot = name.FindLast('.');
    return dot < 0 ? YString() : name.Mid(dot + 1);
}

YString JoinNameAndExtension(const YString& name, const YString& extension)
{
    return name + "." + extension;
}

YString ChangeExtension(const YString& path, const YString& extension)
{
    const int dot = path.FindLast('.');
    const bool inName = dot >= std::max(FindLastSeparator(path), 0);
    return JoinNameAndExtension(inName ? path.Mid(0, dot) : path, extension);
}

YString GetSystemPath(YSystemFolder folder)
{
    const std::optional<YString> path = FindSystemFolder(folder);
    if (!path)
        ThrowSystemFailure(Translate("Could not retrieve system path."));
    return MakeAbsolutePath(*path);
}
