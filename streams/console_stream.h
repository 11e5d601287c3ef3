#pragma once

#include "streams/stream.h"

// The process's standard input and output.
class YConsoleStream : public YStream {
public:
    void Write(const void* data, int count) override;
    int Read(void* buffer, int count) override;
    // Never answers 1: what doesn't fit is the next line.
    int ReadLine(char* buffer, int size) override;
    void Flush() override;
};
