/*
 * Writes the new contents to a replacement beside the old file, which takes the old one's place in
 * Commit.
 */
#include "streams/replacing_file.h"

YReplacingFile::YReplacingFile(const YString& path)
{
    std::FILE* const file = replacement_.Create(path);
    if (!file)
        ThrowCannotOpen(path, YFileMode::Create);
    Attach(file, path);
}

YReplacingFile::~YReplacingFile() = default;

void YReplacingFile::Commit(Outlives end)
{
    Flush();
    // The contents go to disk before the file takes its place, or a power cut in between could
    // leave the name with incomplete data.
    if (end == Outlives::PowerCut && !platform::Synchronize(GetFile()))
        ThrowWriteError();
    Close();
    if (!replacement_.TakePlace())
        ThrowWriteError();
    if (end == Outlives::PowerCut)
        replacement_.SynchronizePlace();
}
