#pragma once

#include "core/string.h"

#include <cstdint>
#include <cstdio>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Files and folders of the system. What answers false has remembered the reason.
namespace platform {

// Names of files are bytes; those that aren't UTF-8 become characters that nobody else uses, and turn back.
std::string ToFileName(const YString& path);
inline constexpr size_t LongestFileName = 255; // of one file or folder, in bytes
YString FromFileName(std::string_view bytes);

bool Exists(const YString& path);
// Surely: what can't be asked about, on a drive that fails for a moment, is neither missing nor does it exist.
bool IsMissing(const YString& path);
bool IsFile(const YString& path);
bool IsFolder(const YString& path);
bool IsLink(const YString& path);

// As the system goes there: through links, without "..". What leads nowhere stays as it is.
YString ResolvePath(const YString& path);

struct FileIdentity {
    uint64_t device;
    uint64_t number;
    auto operator<=>(const FileIdentity&) const = default;
};
std::optional<FileIdentity> GetIdentity(const YString& path);
// When the contents were last changed, in nanoseconds.
std::optional<int64_t> GetChangeTime(const YString& path);

struct FolderEntry {
    YString name;
    bool isFolder; // also a link to one
};
// In the system's order, without "." and "..".
bool ReadFolder(const YString& path, std::vector<FolderEntry>& entries);

// True as well when the folder is there already.
bool CreateFolder(const YString& path);
bool RemoveFolder(const YString& path);
bool DeleteFile(const YString& path);
// Never replaces anything.
bool Move(const YString& from, const YString& to);

// For whoever the C library serves, as "rb", "r+b" or "w+b". Null also for what is neither a file nor a device.
std::FILE* OpenFile(const YString& path, const char* mode);

// A new file beside the target, which takes its place when everything is written.
class Replacement {
public:
    ~Replacement();
    Replacement() = default;
    Replacement(const Replacement&) = delete;
    Replacement& operator=(const Replacement&) = delete;

    // Null when the target can't be replaced. The caller closes the file.
    std::FILE* Create(const YString& target);
    // After the file was closed.
    bool TakePlace();
    // Else a power cut may bring back the old file up to half a minute later.
    void SynchronizePlace() const;

private:
    std::string target_;
    std::string newFile_;
    int lock_ = -1; // a second descriptor, as the caller closes the file before it takes its place
};
// What was written to the file so far has reached the disk.
bool Synchronize(std::FILE* file);

} // namespace platform
