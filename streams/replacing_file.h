#pragma once

#include "platform/files.h"
#include "streams/file_stream.h"

// Writes a whole file anew. Until Commit the old one stays as it was, and without Commit for ever.
class YReplacingFile : public YStdFileStream {
public:
    explicit YReplacingFile(const YString& path);
    ~YReplacingFile() override;
    void Commit();

private:
    platform::Replacement replacement_;
};
