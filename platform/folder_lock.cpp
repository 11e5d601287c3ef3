#include "platform/folder_lock.h"

#include "platform/clock.h"
#include "platform/files.h"
#include "platform/threads.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace platform {

bool FolderLock::Enter(const YString& folder, int milliseconds)
{
    const uint32_t start = GetMilliseconds();
    // The system's own waiting has no limit.
    while (!TryToEnter(folder)) {
        if (GetMilliseconds() - start >= static_cast<uint32_t>(milliseconds)) {
            Leave();
            return false;
        }
        Sleep(2);
    }
    return true;
}

bool FolderLock::TryToEnter(const YString& folder)
{
    if (descriptor_ < 0)
        descriptor_ = open(ToFileName(folder).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor_ < 0)
        return errno == EACCES; // its files may still be open to changes; a drive that fails may come back
    if (flock(descriptor_, LOCK_EX | LOCK_NB) == 0)
        return true;
    if (errno == EWOULDBLOCK || errno == EINTR)
        return false;
    Leave();
    return true;
}

void FolderLock::Leave()
{
    if (descriptor_ < 0)
        return;
    flock(descriptor_, LOCK_UN); // a process that the host has just forked still has the descriptor
    close(descriptor_);
    descriptor_ = -1;
}

} // namespace platform
