#pragma once

#include "streams/stream.h"

// Bytes as hexadecimal digits in the wrapped stream, two for each. The wrapped stream belongs to somebody else.
class YHexaStream : public YStream {
public:
    explicit YHexaStream(YStream& wrapped) : wrapped_(wrapped) {}

    void Write(const void* data, int count) override;
    int Read(void* buffer, int count) override;
    void Seek(int64_t offset, int origin) override { wrapped_.Seek(offset * 2, origin); }
    int64_t GetPosition() override { return wrapped_.GetPosition() / 2; }
    void Flush() override { wrapped_.Flush(); }
    bool IsEndOfStream() override { return wrapped_.IsEndOfStream(); }
    int64_t GetSize() override { return wrapped_.GetSize() / 2; }

    static int ParseHexDigit(char16_t digit);

private:
    YStream& wrapped_;
};
