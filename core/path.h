#pragma once

#include "core/string.h"

// Paths are texts with '/' between the names. One is absolute when it begins with '/', or with a drive letter as in
// projects that come from another system; such files don't exist here.

YString MakeAbsolutePath(const YString& path);
YString GetCurrentDirectory();
// Each ".." at the beginning of the second takes a folder from the first.
YString CombinePaths(const YString& base, const YString& relative);
YString MakeRelativePath(const YString& path, const YString& base);
// The folder that holds it.
YString ExtractFileDirectory(const YString& path);

YString GetFileName(const YString& path);
// The bare name, without folder and extension.
YString RemoveExtension(const YString& path);
YString GetExtension(const YString& path);
YString JoinNameAndExtension(const YString& name, const YString& extension);
YString ChangeExtension(const YString& path, const YString& extension);

// Editor windows store these numbers.
enum class YSystemFolder {
    Data,     // the maker's folder for all users
    UserData, // the maker's folder of this user: everything that the product keeps
    User,
    Documents,
    UserDocuments,
    ProgramFiles,
    Components,
    StartMenu,
    UserStartMenu,
    StartMenuPrograms,
    UserStartMenuPrograms,
    Desktop,
    UserDesktop,
    System,
    Fonts,
    Temporary,
};
YString GetSystemPath(YSystemFolder folder);
