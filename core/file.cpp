#include "core/file.h"

#include "core/format.h"
#include "core/path.h"
#include "platform/files.h"
#include "platform/folders.h"
#include "platform/system_error.h"

#include <algorithm>
#include <cerrno>
#include <set>

namespace {

bool Accepts(const YFileFilterList* filters, const YString& fileName)
{
    if (!filters || filters->IsEmpty())
        return true;
    for (int i = 0; i < filters->Count(); ++i) {
        if ((*filters)[i]->Accepts(fileName))
            return true;
    }
    return false;
}

int CompareNames(const YString& a, const YString& b)
{
    const int result = YString::CompareNoCase(a, b);
    return result ? result : a.ToStdU16String().compare(b.ToStdU16String());
}

struct Listing {
    bool includeDirectories;
    bool includeFiles;
    bool recursive;
    YStringList& out;
    const YFileFilterList* filters;
    const std::function<bool(const YString&)>& folderFilter;
    std::set<platform::FileIdentity> visited;

    void Add(const YString& path, const YString& prefix)
    {
        if (folderFilter && !folderFilter(path))
            return;
        // A link may lead back to a folder above.
        const auto identity = platform::GetIdentity(path);
        if (identity && !visited.insert(*identity).second)
            return;
        YDirectoryEnumerator entries(path, includeDirectories || recursive, includeFiles, filters);
        for (YDirectoryEntry entry; entries.Next(entry);) {
            const YString element = CombinePaths(prefix, entry.name);
            const YString full = CombinePaths(path, entry.name);
            // A folder may be open to readers of its list, but not to visitors.
            if (entry.isDirectory && recursive && !DirectoryExists(full))
                continue;
            if (!entry.isDirectory || includeDirectories)
                out.Add(element);
            if (entry.isDirectory && recursive)
                Add(full, element);
        }
    }
};

} // namespace

bool IsListed(const YString& name)
{
    const bool isSkipped = name[0] == '.' && (name.Length() <= 2 || name[1] == '.');
    return !isSkipped && name.Find('\\') < 0;
}

bool PathExists(const YString& path)
{
    return path.IsEmpty() || platform::Exists(path);
}

bool PathOrDriveExists(const YString& path)
{
    return DirectoryExists(path);
}

bool DirectoryExists(const YString& path)
{
    return path.IsEmpty() || platform::IsFolder(path);
}

bool YFileFilter::Accepts(const YString& fileName) const
{
    return extensions.IsEmpty() || extensions.Find(GetExtension(fileName)) >= 0;
}

YDirectoryEnumerator::YDirectoryEnumerator(const YString& path, bool listDirectories, bool listFiles,
                                           const YFileFilterList* filters)
{
    if (path.IsEmpty()) {
        if (listDirectories) {
            for (const YString& root : platform::ListRoots())
                entries_.Add({root, true});
        }
        return;
    }
    if (!DirectoryExists(path))
        ThrowSystemFailure(Format(Translate("Could not access path \"{0}\" to get file list."), path));
    std::vector<platform::FolderEntry> found;
    platform::ReadFolder(path, found);
    for (const auto& [name, isFolder] : found) {
        if (IsListed(name) && (isFolder ? listDirectories : listFiles && Accepts(filters, name)))
            entries_.Add({name, isFolder});
    }
    std::sort(entries_.begin(), entries_.end(),
              [](const auto& a, const auto& b) { return CompareNames(a.name, b.name) < 0; });
}

bool YDirectoryEnumerator::Next(YDirectoryEntry& entry)
{
    if (next_ >= entries_.Count())
        return false;
    entry = entries_[next_++];
    return true;
}

void RenameFile(const YString& from, const YString& to)
{
    if (!(from == to) && !platform::Move(from, to))
        ThrowSystemFailure(Format(Translate("Could not rename file \"{0}\" to \"{1}\"."), from, to));
}

void WalkTree(const YString& path, const YTreeCallback& callback, bool skipRoot)
{
    if (!DirectoryExists(path) || (platform::IsLink(path) && !skipRoot)) {
        callback(path, false);
        return;
    }
    std::vector<platform::FolderEntry> entries;
    platform::ReadFolder(path, entries);
    for (const platform::FolderEntry& entry : entries) {
        const YString full = CombinePaths(path, entry.name);
        if (entry.isFolder)
            WalkTree(full, callback);
        else
            callback(full, false);
    }
    if (!skipRoot)
        callback(path, true);
}

void YFile::ListFiles(bool includeDirectories, bool includeFiles, const YString& base, const YString& path,
                      bool recursive, YStringList& out, const YFileFilterList* filters,
                      const std::function<bool(const YString& path)>& folderFilter)
{
    const YString folder = MakeAbsolutePath(path);
    const YString prefix = base.IsEmpty() ? folder : MakeRelativePath(folder, MakeAbsolutePath(base));
    if (PathOrDriveExists(folder)) {
        Listing{includeDirectories, includeFiles, recursive, out, filters, folderFilter, {}}.Add(folder, prefix);
        if (!recursive)
            out.Sort();
    } else if (includeFiles && PathExists(folder) && Accepts(filters, folder)) {
        out.Add(prefix);
    }
}

void YFile::CreateDirectory(const YString& path)
{
    if (!PathOrDriveExists(path) && !platform::CreateFolder(path))
        ThrowSystemFailure(Format(Translate("Could not create path \"{0}\"."), path));
}

void YFile::CreatePath(const YString& path)
{
    if (PathOrDriveExists(path))
        return;
    for (int slash = path.Find('/'); slash >= 0; slash = path.Find('/', slash + 1))
        CreateDirectory(path.Mid(0, slash));
    CreateDirectory(path);
}

void YFile::Delete(const YString& path)
{
    if (!platform::DeleteFile(path))
        ThrowSystemFailure(Format(Translate("Could not delete file \"{0}\"."), path));
}

void YFile::RemoveDirectory(const YString& path)
{
    if (!platform::RemoveFolder(path))
        ThrowSystemFailure(Format(Translate("Could not remove directory \"{0}\"."), path));
}

void YFile::DeleteTree(const YString& path, bool keepRoot)
{
    YString root = path;
    while (root.Length() > 1 && root[root.Length() - 1] == '/')
        root.Delete(root.Length() - 1, 1); // else a link at the end would count as its folder
    const auto identity = platform::GetIdentity(root);
    if (root.IsEmpty() || (identity && identity == platform::GetIdentity("/"))) {
        platform::RememberFailure(EPERM);
        ThrowSystemFailure(Format(Translate("Could not remove directory \"{0}\"."), path));
    }
    WalkTree(
        root, [](const YString& entry, bool isDirectory) { isDirectory ? RemoveDirectory(entry) : Delete(entry); },
        keepRoot);
}
