#pragma once

#include "core/encoding.h"

#include <cstdint>

class YStream;

// Collects bytes for a stream.
class YBufferedWriter {
public:
    explicit YBufferedWriter(YStream& sink);
    // Writes the rest, unless a failure is under way. It stays silent about a write that fails: whoever must know calls
    // Close.
    ~YBufferedWriter();
    YBufferedWriter(const YBufferedWriter&) = delete;
    YBufferedWriter& operator=(const YBufferedWriter&) = delete;

    void Put(uint8_t byte)
    {
        if (count_ == Capacity)
            Flush();
        buffer_[count_++] = byte;
    }
    // Writes the rest; nothing more is written afterwards.
    void Close();

private:
    static constexpr int Capacity = 1024;

    void Flush();

    YStream* sink_;
    int failuresBefore_;
    int count_ = 0;
    uint8_t buffer_[Capacity];
};

// Writes text to a stream in any encoding.
class YTextWriter {
public:
    YTextWriter(YStream& stream, const YString& encoding);

    void Write(const YString& text) { codec_.Write(writer_, text); }
    void WriteLine(const YString& text);
    // Without it, a write that fails at the end goes unnoticed.
    void Close() { writer_.Close(); }

private:
    const YEncoding::Codec& codec_;
    YBufferedWriter writer_;
};
