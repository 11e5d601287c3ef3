#pragma once

#include "core/sync.h"
#include "streams/xml_item.h"

#include <memory>

// Files that all instances change in turn, also those of other plug-ins, of other copies of this library and in other
// processes. Who reads one to write it back holds a guard from before the one to after the other; reading alone needs
// none, as a file is always whole. A thread may hold several. Throws when somebody else doesn't let go.
class YSettingsFilesGuard {
public:
    YSettingsFilesGuard();
    ~YSettingsFilesGuard();
    YSettingsFilesGuard(const YSettingsFilesGuard&) = delete;
    YSettingsFilesGuard& operator=(const YSettingsFilesGuard&) = delete;

private:
    YLockGuard threads_;
};

// A missing file reads as an empty item of that name; any other failure is thrown.
YXMLItem LoadSettingsFile(const YString& path, const YString& rootName);

// A settings file that is changed: nobody else can write it from the reading to the end.
class YSettingsFile {
public:
    // What isn't a document is a failure, or reads as empty where the settings can be done without.
    enum NoDocument { IsFailure, ReadsAsEmpty };

    YSettingsFile(const YString& path, const YString& rootName, NoDocument noDocument);
    // A damaged file is kept beside the new one, with the ending ".damaged".
    void Save() const;

    std::unique_ptr<YXMLItem> root;

private:
    const YSettingsFilesGuard guard_;
    const YString path_;
    bool isDamaged_ = false;
};

// Renames the file to its name and the ending, with a number when that is taken.
void PutFileAside(const YString& path, const YString& ending);
