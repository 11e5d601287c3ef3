/*
 * Reads and writes settings files so that programs sharing them don't overwrite each other's
 * changes. A guard takes a lock among threads first and then one on the user data folder.
 * YSettingsFile holds a guard from before its reading until it is destroyed, and Save writes
 * within that time; LoadSettingsFile takes none.
 */
#include "plugin/settings_files.h"

#include "core/file.h"
#include "core/format.h"
#include "core/path.h"
#include "platform/files.h"
#include "platform/folder_lock.h"
#include "streams/file_stream.h"
#include "streams/memory_stream.h"
#include "streams/replacing_file.h"

#include <cstring>

namespace {

constexpr int LongestWait = 2000; // milliseconds

struct Access {
    YLock lock;
    platform::FolderLock folder; // for the outermost guard: a second one would wait for the first
    int guards = 0;
};

Access& GetAccess()
{
    // Never destroyed, so that guards still work while static objects are torn down at exit.
    static Access& access = *new Access;
    return access;
}

YString FindFreeName(const YString& path, const YString& ending)
{
    YString name = path + ending;
    // With the ending ".damaged" taken, the next tries are ".damaged2" and ".damaged3".
    for (int i = 2; PathExists(name); ++i)
        name = path + ending + YString::FromInteger(i);
    return name;
}

YXMLItem::Extent LoadDocument(const YString& path, YStream& file, YXMLItem& root)
{
    try {
        return root.Load(file);
    } catch (const YException& reason) {
        throw YException(reason.context, Format(Translate("Error loading file \"{0}\"."), path) + " " + reason.message,
                         reason.code);
    }
}

} // namespace

YSettingsFilesGuard::YSettingsFilesGuard() : threads_(GetAccess().lock)
{
    Access& access = GetAccess();
    if (access.guards == 0) {
        // The files themselves are replaced whenever they are saved, so the lock is on their folder.
        const YString folder = GetSystemPath(YSystemFolder::UserData);
        YFile::CreatePath(folder);
        if (!access.folder.Enter(folder, LongestWait))
            throw YException(Translate("The settings are in use by another program. Please try again."));
    }
    // Counted only once the folder is held: when Enter fails, the constructor throws, the guard's
    // destructor doesn't run, and the count must still be 0.
    ++access.guards;
}

YSettingsFilesGuard::~YSettingsFilesGuard()
{
    Access& access = GetAccess();
    // threads_ is released after this body, so the count and the folder are still protected here.
    if (--access.guards == 0)
        access.folder.Leave();
}

YXMLItem LoadSettingsFile(const YString& path, const YString& rootName)
{
    YXMLItem root(rootName);
    if (platform::IsMissing(path))
        return root;
    YStdFileStream file(path, YFileMode::Read);
    LoadDocument(path, file, root);
    return root;
}

YSettingsFile::YSettingsFile(const YString& path, const YString& rootName, NoDocument noDocument)
    : root(new YXMLItem(rootName)), path_(path)
{
    if (platform::IsMissing(path))
        return;
    YMemoryStream bytes;
    YStdFileStream(path, YFileMode::Read).CopyTo(bytes);
    // An empty file has nothing worth keeping, so it counts as undamaged and reads as an empty
    // item, even with IsFailure.
    if (bytes.GetSize() == 0)
        return;
    bytes.Seek(0, YStream::FromBeginning);
    // Blocks that never reached the disk are zeros, which the parser takes for blanks.
    const bool hasGaps = std::memchr(bytes.GetCurrentData(), 0, static_cast<size_t>(bytes.GetSize()));
    try {
        isDamaged_ = LoadDocument(path, bytes, *root) != YXMLItem::Extent::Whole || hasGaps;
    } catch (const YException&) {
        if (noDocument == IsFailure)
            throw;
        isDamaged_ = true;
    }
}

void YSettingsFile::Save() const
{
    YFile::CreatePath(ExtractFileDirectory(path_));
    if (isDamaged_) {
        // Before the save, which replaces the file: if the copying throws, the damaged one stays
        // where it was.
        YReplacingFile copy(FindFreeName(path_, ".damaged"));
        YStdFileStream(path_, YFileMode::Read).CopyTo(copy);
        copy.Commit();
    }
    root->SaveToFile(path_);
}

void PutFileAside(const YString& path, const YString& ending)
{
    RenameFile(path, FindFreeName(path, ending));
}
