#pragma once

#include "streams/stream.h"

#include <cstdio>

enum class YFileMode {
    Read,
    Change, // reads and writes a file that is there
    Create, // in place of one that may be there; whoever must not lose that one takes YReplacingFile
};

class YStdFileStream : public YStream {
public:
    YStdFileStream() = default;
    YStdFileStream(const YString& path, YFileMode mode) : YStdFileStream() { Open(path, mode); }
    // Stays silent about a write that fails: whoever must know calls Close.
    ~YStdFileStream() override;

    // The empty path opens the same file again.
    void Open(const YString& path, YFileMode mode);
    void Close();

    void Write(const void* data, int count) override;
    int Read(void* buffer, int count) override;
    void Seek(int64_t offset, int origin) override;
    int64_t GetPosition() override;
    void Flush() override;
    // Compares with the size that the file had when it was opened.
    bool IsEndOfStream() override;
    void Truncate() override;
    int64_t GetSize() override;
    bool IsOpen() override { return file_; }

protected:
    void Attach(std::FILE* file, const YString& path);
    std::FILE* GetFile() const;
    [[noreturn]] static void ThrowCannotOpen(const YString& path, YFileMode mode);
    [[noreturn]] void ThrowWriteError() const;

private:
    enum class Access { None, Reading, Writing };

    // C files need a new position between reading and writing.
    void Prepare(Access access);

    YString path_;
    std::FILE* file_ = nullptr;
    int64_t sizeAtOpen_ = 0;
    Access lastAccess_ = Access::None;
};
