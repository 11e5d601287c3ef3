#pragma once

#include "core/exception.h"
#include "core/string.h"

#include <cstdint>

// Bytes from and to anywhere. A stream implements what it supports; the rest works through other operations or throws
// "Service "..." is not implemented.".
class YStream {
public:
    enum Origin { FromBeginning = 0, FromCurrent = 1, FromEnd = 2 };

    YStream() = default;
    virtual ~YStream() = default;
    YStream(const YStream&) = delete;
    YStream& operator=(const YStream&) = delete;

    virtual YStream& GetSubstream();
    virtual void Write(const void* data, int count);
    virtual void WritePadding(int count);
    // Fewer bytes than asked at the end of the data.
    virtual int Read(void* buffer, int count);
    // 0: a line was read, 1: the buffer is full and the line goes on, 2: there was nothing left.
    virtual int ReadLine(char* buffer, int size);
    virtual void WriteString(const YString& text);
    virtual void WriteLine(const YString& text);
    virtual void Seek(int64_t offset, int origin);
    virtual int64_t GetPosition();
    virtual void Flush();
    virtual bool IsEndOfStream();
    virtual void Truncate();
    virtual int64_t GetSize();
    virtual bool IsOpen() { return true; }

    void CopyTo(YStream& target);
    void ReadExact(void* buffer, int count);
    bool TryReadLineString(YString& line);
    YString ReadLineString();
    YString ReadAllAsString(bool rewind);
    YString ReadAllAsHex(bool rewind);
};

// "Invalid file contents. " and what is wrong with them.
[[noreturn]] void ThrowInvalidFileContents(const YString& message = {});
