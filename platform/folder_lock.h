#pragma once

#include "core/string.h"

namespace platform {

// Keeps out everybody else who takes it for that folder: other processes, and other copies of this library in this one.
// It ends with the process.
class FolderLock {
public:
    FolderLock() = default;
    ~FolderLock() { Leave(); }
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

    // False when somebody else has kept it for so long, or the folder couldn't be opened. Where there are no such
    // locks, it answers true and locks nothing.
    bool Enter(const YString& folder, int milliseconds);
    void Leave();

private:
    bool TryToEnter(const YString& folder);

    int descriptor_ = -1;
};

} // namespace platform
