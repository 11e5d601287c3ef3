#pragma once

#include "core/containers.h"
#include "core/string.h"

#include <functional>

// True for the empty path, which stands for the top of everything.
bool PathExists(const YString& path);
// The empty path or a folder.
bool PathOrDriveExists(const YString& path);
bool DirectoryExists(const YString& path);

// One type of files to list; without extensions it is every file.
struct YFileFilter {
    bool Accepts(const YString& fileName) const;

    YString description;
    YStringList extensions; // sorted, without dots
};
using YFileFilterList = YList<YFileFilter>;

struct YDirectoryEntry {
    YString name;
    bool isDirectory = false;
};

// Whether a user may see an entry of that name. Not "." and "..", what begins with two dots, a dot with one character
// behind it, and what paths take for several names.
bool IsListed(const YString& name);

// The entries that a user may see, by name. For the empty path these are the roots of the file system.
class YDirectoryEnumerator {
public:
    YDirectoryEnumerator(const YString& path, bool listDirectories, bool listFiles,
                         const YFileFilterList* filters = nullptr);
    bool Next(YDirectoryEntry& entry);

private:
    YArray<YDirectoryEntry> entries_;
    int next_ = 0;
};

// Does nothing only when both texts are the same; never replaces another file.
void RenameFile(const YString& from, const YString& to);

// Calls for everything below the path, and for the path itself at the end. A link counts as a file.
using YTreeCallback = std::function<void(const YString& path, bool isDirectory)>;
void WalkTree(const YString& path, const YTreeCallback& callback, bool skipRoot = false);

class YFile {
public:
    // Appends paths, relative to the base when there is one. Without recursion the whole list is sorted afterwards.
    static void ListFiles(bool includeDirectories, bool includeFiles, const YString& base, const YString& path,
                          bool recursive, YStringList& out, const YFileFilterList* filters = nullptr,
                          const std::function<bool(const YString& path)>& folderFilter = {});
    static void CreateDirectory(const YString& path);
    // With all the folders on the way.
    static void CreatePath(const YString& path);
    static void Delete(const YString& path);
    static void RemoveDirectory(const YString& path);
    static void DeleteTree(const YString& path, bool keepRoot = false);

    // Runs a program, or opens a document with the user's program for it. Answers the exit code after waiting, else 0.
    // The program starts in the folder when there is such a one.
    static int Execute(const YString& path, const YStringList& arguments = {}, const YString& folder = {},
                       bool wait = false);
    // Both ask the desktop, and wait up to two seconds for it to find no program.
    // Opens a web address or a file. Answers whether somebody has taken it.
    static bool ExecuteWWW(const YString& address);
    // Begins a new mail. Throws when there is no program for that.
    static void ExecuteMail(const YString& address, const YString& subject);
};
