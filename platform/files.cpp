/*
 * Carries out file operations through the system's own calls, turning a YString path into bytes on
 * the way in and names into YStrings on the way out. SystemPath gives the empty name for what
 * can't be a path here, and the call that gets it then fails. Failures are handed to
 * RememberFailure before another call can change errno. A Replacement goes through Create, writing
 * and closing by the caller, TakePlace and then SynchronizePlace. Create also clears away copies
 * that killed processes left in the same folder, which it knows by name, age and lock.
 */
#include "platform/files.h"

#include "core/utf8.h"
#include "platform/system_error.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <ctime>
#include <dirent.h>
#include <fcntl.h>
#include <memory>
#include <sys/file.h>
#include <sys/stat.h>
#include <tuple>
#include <unistd.h>

namespace platform {

namespace {

// Byte 0x80 of a name that isn't UTF-8 is the character FirstRawByte + 0x80, and so on.
constexpr char32_t FirstRawByte = 0x10FE00;

bool IsRawByte(char32_t code)
{
    return code >= FirstRawByte + 0x80 && code <= FirstRawByte + 0xFF;
}

// The length of the UTF-8 sequence at the beginning, 0 when there is none. Refuses everything that would not come back
// as the same bytes.
size_t DecodeSequence(std::string_view bytes, char32_t& code)
{
    // The caller must not pass an empty view.
    const auto first = static_cast<uint8_t>(bytes[0]);
    // 0x80 to 0xBF only continue a sequence, 0xC0 and 0xC1 could only begin overlong ones, and
    // from 0xF5 on the code would exceed 0x10FFFF.
    const size_t length = first < 0x80   ? 1
                          : first < 0xC2 ? 0
                          : first < 0xE0 ? 2
                          : first < 0xF0 ? 3
                          : first < 0xF5 ? 4
                                         : 0;
    if (length == 0 || length > bytes.size())
        return 0;
    // Keeps the payload of the first byte: for length 2 the mask is 0x1F, for 3 it is 0x0F, for 4
    // it is 0x07.
    code = length == 1 ? first : first & (0x7Fu >> length);
    for (size_t i = 1; i < length; ++i) {
        const auto byte = static_cast<uint8_t>(bytes[i]);
        if ((byte & 0xC0) != 0x80)
            return 0;
        code = (code << 6) | (byte & 0x3F);
    }
    // Indexed by length; a smaller code was written too long, as E0 80 80 is for 0, and would come
    // back shorter.
    constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    const bool surrogate = code >= 0xD800 && code < 0xE000;
    // A proper sequence for a raw-byte character is refused, too: F4 8F BA 80, which is 0x10FE80,
    // becomes four raw characters, else it would come back as the single byte 0x80.
    return code < smallest[length] || code > 0x10FFFF || surrogate || IsRawByte(code) ? 0 : length;
}

// The system's form of a path. A path with a drive letter names nothing here: the empty name is refused everywhere.
std::string SystemPath(const YString& path)
{
    // A zero character would end the name early in c_str() and reach another file.
    if ((path[0] != '/' && path.Length() > 1 && path[1] == ':') || path.Find(u'\0') >= 0)
        return {};
    return ToFileName(path);
}

std::optional<struct stat> GetStatus(const std::string& path, bool followLinks = true)
{
    struct stat status;
    if ((followLinks ? stat(path.c_str(), &status) : lstat(path.c_str(), &status)) != 0) {
        RememberFailure();
        return {};
    }
    return status;
}

// Wrap the call itself in this, so that errno is still its own.
bool Succeeded(int result)
{
    return result == 0 || RememberFailure();
}

// Not two names of one file that both stay: the file system takes them for the same.
bool IsSameEntry(const std::string& from, const std::string& to)
{
    const auto a = GetStatus(from, false);
    const auto b = GetStatus(to, false);
    // Folders count links for their subfolders as well, so the count says something only for other
    // entries.
    return a && b && a->st_dev == b->st_dev && a->st_ino == b->st_ino && (S_ISDIR(a->st_mode) || a->st_nlink == 1);
}

// Copies from the current positions to the end of the source; on failure errno holds the reason
// for the caller.
bool CopyContents(int source, int target)
{
    char block[65536];
    for (;;) {
        const ssize_t count = read(source, block, sizeof block);
        if (count < 0 && errno == EINTR)
            continue;
        if (count <= 0)
            return count == 0;
        for (ssize_t written = 0; written < count;) {
            const ssize_t result = write(target, block + written, static_cast<size_t>(count - written));
            if (result < 0 && errno != EINTR)
                return false;
            // A write may take only a part, and an interrupted one counts as 0 bytes, so the loop
            // goes on with the rest.
            written += std::max<ssize_t>(result, 0);
        }
    }
}

// Copies, then deletes the source. The source goes only after the copy has been synchronised and
// closed without an error; whatever fails before that removes the copy instead.
bool MoveToOtherFileSystem(const std::string& from, const std::string& to)
{
    const auto status = GetStatus(from, false);
    if (!status)
        return false;
    if (!S_ISREG(status->st_mode))
        return RememberFailure(EXDEV);
    const int source = open(from.c_str(), O_RDONLY | O_CLOEXEC);
    if (source < 0)
        return RememberFailure();
    // O_EXCL keeps the promise never to replace: an existing target fails with EEXIST and stays
    // untouched.
    const int target = open(to.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, status->st_mode & 0777);
    if (target < 0) {
        RememberFailure();
        close(source);
        return false;
    }
    const timespec times[] = {status->st_atim, status->st_mtim};
    bool copied = (CopyContents(source, target) && fsync(target) == 0) || RememberFailure();
    // Only after the last write, since writing sets the modification time anew.
    futimens(target, times);
    close(source);
    // Closing may be the first to report that data could not be written.
    if (close(target) != 0 && copied)
        copied = RememberFailure();
    if (!copied || unlink(from.c_str()) != 0) {
        // Remembered before the next unlink can overwrite errno. If the source can't be deleted,
        // the copy goes, so that the file doesn't stay in both places.
        if (copied)
            RememberFailure();
        unlink(to.c_str());
        return false;
    }
    return true;
}

// For file systems that can't refuse to replace.
bool MoveByHand(const std::string& from, const std::string& to)
{
    const auto status = GetStatus(from, false);
    if (!status)
        return false;
    if (!S_ISDIR(status->st_mode)) {
        // Making a link checks and creates in one step, so an existing target is never replaced.
        // Folders can't be linked, and some file systems have no links; these go on to the check
        // and rename below.
        if (link(from.c_str(), to.c_str()) == 0)
            return Succeeded(unlink(from.c_str()));
        if (errno == EEXIST)
            return RememberFailure();
    }
    if (GetStatus(to, false))
        return RememberFailure(EEXIST);
    return Succeeded(rename(from.c_str(), to.c_str()));
}

// Keeps the slash, so that a name can be appended directly: "/a/b" gives "/a/", and "b" gives the
// empty string.
std::string FolderOf(const std::string& path)
{
    const size_t slash = path.rfind('/');
    return slash == std::string::npos ? std::string() : path.substr(0, slash + 1);
}

// Where links lead, even to a file that isn't there yet.
std::string FollowLinks(std::string path)
{
    // The limit ends circles of links. What isn't a link, or isn't there, makes readlink fail and
    // is the answer; a target that fills the whole buffer may be cut off and isn't followed.
    for (int links = 0; links < 40; ++links) {
        char target[4096];
        const ssize_t length = readlink(path.c_str(), target, sizeof target);
        if (length <= 0 || length == sizeof target)
            break;
        const std::string_view text(target, static_cast<size_t>(length));
        // A relative target counts from the link's own folder: "/a/b" leading to "../c" gives
        // "/a/../c".
        path = text[0] == '/' ? std::string(text) : FolderOf(path).append(text);
    }
    return path;
}

constexpr std::string_view CopyPrefix = ".new-";
constexpr std::string_view HexDigits = "0123456789abcdef";
constexpr size_t CopyDigits = 8;

std::string MakeUniqueName()
{
    static std::atomic<uint32_t> counter = 0;
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    // Multiplying carries differences only towards higher bits, so the digits come from the upper
    // 32. Names may still collide; Create then asks for another.
    const uint64_t mixed =
        (static_cast<uint64_t>(now.tv_nsec) << 32 ^ static_cast<uint64_t>(getpid()) << 16 ^ ++counter) *
        0x9E3779B97F4A7C15u;
    std::string name(CopyPrefix);
    for (size_t i = 0; i < CopyDigits; ++i)
        name += HexDigits[(mixed >> (32 + 4 * i)) & 15];
    return name;
}

// Must accept just what MakeUniqueName makes, 5 characters and 8 digits as in ".new-0f3a9c12":
// what passes here may be deleted.
bool IsUniqueName(std::string_view name)
{
    return name.size() == CopyPrefix.size() + CopyDigits && name.starts_with(CopyPrefix) &&
           name.find_first_not_of(HexDigits, CopyPrefix.size()) == std::string_view::npos;
}

// Whoever writes a copy holds its lock, but for the moment between making and locking it.
bool IsAbandoned(const std::string& copy)
{
    constexpr time_t LongestMoment = 60;
    struct stat status;
    // A copy younger than a minute may be in that moment before its lock, and would look free.
    if (lstat(copy.c_str(), &status) != 0 || !S_ISREG(status.st_mode) || status.st_uid != geteuid() ||
        std::time(nullptr) - status.st_mtime < LongestMoment)
        return false;
    // The name may have changed hands since lstat: a link isn't followed, and a pipe doesn't
    // block.
    const int descriptor = open(copy.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
    if (descriptor < 0)
        return false;
    // Only a test: closing the descriptor gives the lock back at once.
    const bool isFree = flock(descriptor, LOCK_EX | LOCK_NB) == 0;
    close(descriptor);
    return isFree;
}

// Processes that were killed while they saved leave them.
void RemoveAbandonedCopies(const std::string& folder)
{
    DIR* const directory = opendir(folder.empty() ? "." : folder.c_str());
    if (!directory)
        return;
    while (const dirent* entry = readdir(directory)) {
        const std::string copy = folder + entry->d_name;
        if (IsUniqueName(entry->d_name) && IsAbandoned(copy))
            unlink(copy.c_str());
    }
    closedir(directory);
}

} // namespace

std::string ToFileName(const YString& path)
{
    std::string name;
    YUTF8Encoder encoder;
    const auto put = [&](uint8_t byte) { name += static_cast<char>(byte); };
    for (int i = 0; i < path.Length(); ++i) {
        const char16_t ch = path[i];
        // 0xDBFF begins the pairs from 0x10FC00 on. Only second units from 0xDE80 to 0xDEFF give a
        // raw byte: 0xDEE9 makes 0x10FEE9, hence byte 0xE9. Other units go to the encoder.
        if (ch == 0xDBFF && i + 1 < path.Length()) {
            const char32_t code = 0x10FC00u + (path[i + 1] - 0xDC00u);
            if (IsRawByte(code)) {
                put(static_cast<uint8_t>(code - FirstRawByte));
                ++i;
                continue;
            }
        }
        encoder.Feed(ch, put);
    }
    return name;
}

YString FromFileName(std::string_view bytes)
{
    std::u16string text;
    while (!bytes.empty()) {
        char32_t code = 0;
        size_t length = DecodeSequence(bytes, code);
        if (length == 0) {
            // Takes one byte only and tries again at the next: a lone 0xE9 becomes 0x10FEE9,
            // stored as 0xDBFF 0xDEE9, which ToFileName turns back.
            code = FirstRawByte + static_cast<uint8_t>(bytes[0]);
            length = 1;
        }
        if (code > 0xFFFF) {
            text += static_cast<char16_t>(0xD800 + ((code - 0x10000) >> 10));
            text += static_cast<char16_t>(0xDC00 + ((code - 0x10000) & 0x3FF));
        } else {
            text += static_cast<char16_t>(code);
        }
        bytes.remove_prefix(length);
    }
    return YString::InitFromUTF16(text);
}

bool Exists(const YString& path)
{
    return GetStatus(SystemPath(path)).has_value();
}

bool IsMissing(const YString& path)
{
    // Needs errno as stat left it. ENOTDIR means that something on the way is not a folder; a
    // refused path is empty, gives ENOENT and counts as missing.
    return !GetStatus(SystemPath(path)) && (errno == ENOENT || errno == ENOTDIR);
}

bool IsFile(const YString& path)
{
    const auto status = GetStatus(SystemPath(path));
    return status && S_ISREG(status->st_mode);
}

bool IsFolder(const YString& path)
{
    const auto status = GetStatus(SystemPath(path));
    return status && (S_ISDIR(status->st_mode) || RememberFailure(ENOTDIR));
}

bool IsLink(const YString& path)
{
    const auto status = GetStatus(SystemPath(path), false);
    return status && S_ISLNK(status->st_mode);
}

YString ResolvePath(const YString& path)
{
    const std::unique_ptr<char, decltype(&std::free)> resolved(realpath(ToFileName(path).c_str(), nullptr), std::free);
    return resolved ? FromFileName(resolved.get()) : path;
}

// Links are followed, so a link and its target have the same identity, as do two hard links to one
// file.
std::optional<FileIdentity> GetIdentity(const YString& path)
{
    const auto status = GetStatus(SystemPath(path));
    if (!status)
        return {};
    return FileIdentity{status->st_dev, status->st_ino};
}

std::optional<int64_t> GetChangeTime(const YString& path)
{
    const auto status = GetStatus(SystemPath(path));
    if (!status)
        return {};
    return status->st_mtim.tv_sec * int64_t{1000000000} + status->st_mtim.tv_nsec;
}

// Appends to the entries and keeps what the caller already had there.
bool ReadFolder(const YString& path, std::vector<FolderEntry>& entries)
{
    const std::string folder = SystemPath(path);
    DIR* const directory = opendir(folder.c_str());
    if (!directory)
        return RememberFailure();
    while (const dirent* entry = readdir(directory)) {
        const std::string_view name = entry->d_name;
        if (name == "." || name == "..")
            continue;
        bool isFolder = entry->d_type == DT_DIR;
        // The type in the entry saves a stat, but some file systems leave it unknown, and for a
        // link the target decides. A link to nowhere is no folder.
        if (entry->d_type == DT_LNK || entry->d_type == DT_UNKNOWN) {
            struct stat status;
            isFolder = fstatat(dirfd(directory), entry->d_name, &status, 0) == 0 && S_ISDIR(status.st_mode);
        }
        entries.push_back({FromFileName(name), isFolder});
    }
    closedir(directory);
    return true;
}

bool CreateFolder(const YString& path)
{
    if (mkdir(SystemPath(path).c_str(), 0777) == 0)
        return true;
    // EEXIST only says that the name is taken: a folder there is a success, while a file leaves
    // EEXIST as the reason.
    if (errno != EEXIST)
        return RememberFailure();
    // On a dead drive the system says so, too; what it says of the folder itself is the reason.
    return IsFolder(path) || (Exists(path) && RememberFailure(EEXIST));
}

bool RemoveFolder(const YString& path)
{
    return Succeeded(rmdir(SystemPath(path).c_str()));
}

bool DeleteFile(const YString& path)
{
    return Succeeded(unlink(SystemPath(path).c_str()));
}

bool Move(const YString& from, const YString& to)
{
    const std::string source = SystemPath(from);
    const std::string target = SystemPath(to);
    // Checks and renames in one step, so no file made in between can be lost.
    if (renameat2(AT_FDCWD, source.c_str(), AT_FDCWD, target.c_str(), RENAME_NOREPLACE) == 0)
        return true;
    // Kept, because the calls below change errno.
    const int reason = errno;
    if (reason == EXDEV)
        return MoveToOtherFileSystem(source, target);
    const bool cannotRefuse = reason == EINVAL || reason == ENOSYS;
    // On a file system that ignores case, "a.txt" to "A.txt" finds the target taken by the source
    // itself; a plain rename then changes the spelling.
    if ((reason == EEXIST || cannotRefuse) && IsSameEntry(source, target))
        return Succeeded(rename(source.c_str(), target.c_str()));
    return cannotRefuse ? MoveByHand(source, target) : RememberFailure(reason);
}

std::FILE* OpenFile(const YString& path, const char* mode)
{
    const int access = std::string_view(mode) == "rb" ? O_RDONLY : O_RDWR;
    const int creation = mode[0] == 'w' ? O_CREAT | O_TRUNC : 0;
    // Else a pipe waits for somebody at its other end.
    const int descriptor = open(SystemPath(path).c_str(), access | creation | O_NONBLOCK | O_CLOEXEC, 0666);
    if (descriptor < 0) {
        RememberFailure();
        return nullptr;
    }
    struct stat status;
    const bool isFile = fstat(descriptor, &status) == 0 &&
                        (S_ISREG(status.st_mode) || S_ISCHR(status.st_mode) || S_ISBLK(status.st_mode));
    // Ends the non-blocking mode, which was only for opening; the access mode isn't affected by
    // this call.
    fcntl(descriptor, F_SETFL, 0);
    // From here on the stream owns the descriptor, and closing the stream closes it.
    std::FILE* const file = isFile ? fdopen(descriptor, mode) : nullptr;
    if (!file) {
        RememberFailure(isFile ? errno : EINVAL);
        close(descriptor);
    }
    return file;
}

Replacement::~Replacement()
{
    // Still set unless TakePlace succeeded, so an unfinished copy disappears and the target stays
    // as it was.
    if (!newFile_.empty())
        unlink(newFile_.c_str());
    if (lock_ >= 0)
        close(lock_);
}

// Call it once for each object: newFile_ and lock_ hold one copy only.
std::FILE* Replacement::Create(const YString& target)
{
    // Through links, so that the rename replaces the file they lead to and not the link.
    target_ = FollowLinks(SystemPath(target));
    struct stat old;
    const bool replaces = stat(target_.c_str(), &old) == 0;
    if (target_.empty() || (replaces && !S_ISREG(old.st_mode))) {
        RememberFailure(target_.empty() ? ENOENT : EEXIST);
        return nullptr;
    }
    // The same folder is on the same file system, without which the final rename would fail.
    const std::string folder = FolderOf(target_);
    RemoveAbandonedCopies(folder);
    int descriptor = -1;
    std::string newFile;
    do {
        newFile = folder + MakeUniqueName();
        descriptor = open(newFile.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    } while (descriptor < 0 && errno == EEXIST);
    if (descriptor < 0) {
        RememberFailure();
        return nullptr;
    }
    // Set as soon as the file exists, so that the destructor removes it whatever fails later.
    newFile_ = newFile;
    flock(descriptor, LOCK_EX | LOCK_NB);
    // The lock belongs to the opened file that both descriptors share, so it lasts after the
    // caller closes the stream, until the destructor closes this one.
    lock_ = fcntl(descriptor, F_DUPFD_CLOEXEC, 0);
    if (replaces) {
        // The owner comes first, as changing it can clear the set-user and set-group bits that
        // fchmod then restores.
        std::ignore = fchown(descriptor, old.st_uid, old.st_gid); // a host of the superuser takes nobody's files away
        fchmod(descriptor, old.st_mode & 07777);
    }
    std::FILE* const file = fdopen(descriptor, "w+b");
    if (!file) {
        RememberFailure();
        close(descriptor);
    }
    return file;
}

// The rename swaps the files in one step: others find either the old contents or the new.
bool Replacement::TakePlace()
{
    if (!Succeeded(rename(newFile_.c_str(), target_.c_str())))
        return false;
    newFile_.clear();
    return true;
}

// Synchronising the folder makes the rename itself last; the contents need Synchronize before the
// file is closed.
void Replacement::SynchronizePlace() const
{
    const std::string folder = FolderOf(target_);
    const int descriptor = open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0)
        return;
    fsync(descriptor);
    close(descriptor);
}

// What the stream still buffers isn't included, so flush it first.
bool Synchronize(std::FILE* file)
{
    // Some file systems have nothing to synchronise and say so.
    return fsync(fileno(file)) == 0 || errno == EINVAL || RememberFailure();
}

} // namespace platform
