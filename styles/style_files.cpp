/*
 * Finds the definitions of styles and opens them: the bytes built into the library, a file beside
 * it, and the files in the folders of the person and the system. The built-in bytes have to be set
 * first. One package made from them is shared and read at the first request, while the Load
 * functions give each caller a container of its own.
 */
#include "styles/style_files.h"

#include "core/exception.h"
#include "core/file.h"
#include "core/path.h"
#include "platform/libraries.h"

#include <algorithm>

namespace {

std::span<const uint8_t> builtIn;

std::unique_ptr<YResourceContainer>& Package()
{
    // Never deleted on purpose: objects destroyed at the program's end can still use the package.
    static auto& package = *new std::unique_ptr<YResourceContainer>;
    return package;
}

} // namespace

void SetBuiltInStyle(std::span<const uint8_t> bytes)
{
    builtIn = bytes;
    // The next request reads the new bytes. Pointers from GetBuiltInStylePackage end here.
    Package().reset();
}

const YResourceContainer* GetBuiltInStylePackage()
{
    std::unique_ptr<YResourceContainer>& package = Package();
    if (!package && !builtIn.empty()) {
        package = std::make_unique<YResourceContainer>();
        package->ReadFromMemory(builtIn);
    }
    return package.get();
}

std::shared_ptr<YResourceContainer> LoadBuiltInStyle()
{
    if (builtIn.empty())
        throw YException("No style definition has been found.");
    auto copy = std::make_shared<YResourceContainer>();
    copy->ReadFromMemory(builtIn);
    return copy;
}

std::shared_ptr<YResourceContainer> LoadDefaultStyle()
{
    const YString path = CombinePaths(ExtractFileDirectory(platform::GetOwnLibraryPath()), "ystyle.yrf");
    // Only a missing file leads to the built-in style; an exception while reading an existing one
    // goes to the caller.
    if (!PathExists(path))
        return LoadBuiltInStyle();
    auto package = std::make_shared<YResourceContainer>();
    package->ReadFromFile(path);
    return package;
}

YStringList GetStyleFolders()
{
    YStringList folders;
    // The order matters: FindStyleFile takes the first match, so a person's file hides one of the
    // same name in the system's folder.
    for (const YSystemFolder folder : {YSystemFolder::UserData, YSystemFolder::Data}) {
        if (const YString base = GetSystemPath(folder); !base.IsEmpty())
            folders.Add(CombinePaths(base, "YTexturedStyles"));
    }
    return folders;
}

YString FindStyleFile(const YString& name)
{
    // A name is a name: it leads nowhere else.
    if (name.IsEmpty() || name.Find('/') >= 0)
        return {};
    for (const YString& folder : GetStyleFolders()) {
        const YString path = CombinePaths(folder, JoinNameAndExtension(name, StyleFileExtension));
        if (PathExists(path))
            return path;
    }
    return {};
}

YString FindOtherStyleFile()
{
    if (const YString path = FindStyleFile("Default"); !path.IsEmpty())
        return path;
    // The list also holds the built-in name, which may have no file; the search then goes on to
    // the next.
    for (const YString& name : ListStyles()) {
        if (const YString path = FindStyleFile(name); !path.IsEmpty())
            return path;
    }
    return {};
}

YStringList ListStyles()
{
    YFileFilterList filters;
    filters.Add(std::make_unique<YFileFilter>());
    filters[0]->extensions.Add(StyleFileExtension);
    YStringList names;
    names.Add(BuiltInStyleName);
    for (const YString& folder : GetStyleFolders()) {
        YStringList files;
        if (DirectoryExists(folder))
            YFile::ListFiles(false, true, folder, folder, false, files, &filters);
        for (const YString& file : files) {
            const YString name = RemoveExtension(file);
            // Compares exactly: a file "Silver.yrf" adds nothing to the built-in "Silver", but
            // "silver.yrf" gives a second entry.
            if (std::find(names.begin(), names.end(), name) == names.end())
                names.Add(name);
        }
    }
    std::sort(names.begin(), names.end(),
              [](const YString& a, const YString& b) { return YString::CompareNoCase(a, b) < 0; });
    return names;
}
