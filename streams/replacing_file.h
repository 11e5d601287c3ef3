#pragma once

#include "platform/files.h"
#include "streams/file_stream.h"

// Writes a whole file anew. Until Commit the old one stays as it was, and without Commit for ever.
class YReplacingFile : public YStdFileStream {
public:
    // What outlives a power cut waits for the disk: that can take seconds while the host records.
    enum class Outlives { Crash, PowerCut };

    explicit YReplacingFile(const YString& path);
    ~YReplacingFile() override;
    void Commit(Outlives end = Outlives::PowerCut);

private:
    platform::Replacement replacement_;
};
