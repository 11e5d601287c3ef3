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
    descriptor_ = open(ToFileName(folder).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    const uint32_t start = GetMilliseconds();
    // The system's own waiting has no limit.
    while (descriptor_ >= 0 && flock(descriptor_, LOCK_EX | LOCK_NB) != 0) {
        const bool isTaken = errno == EWOULDBLOCK;
        if (!isTaken && errno != EINTR)
            Leave();
        else if (GetMilliseconds() - start >= static_cast<uint32_t>(milliseconds)) {
            Leave();
            return false;
        } else if (isTaken)
            Sleep(2);
    }
    return true;
}

void FolderLock::Leave()
{
    if (descriptor_ >= 0)
        close(descriptor_);
    descriptor_ = -1;
}

} // namespace platform
