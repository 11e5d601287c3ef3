/*
 * Passes reads and writes on to the C library's standard streams, with a negative count taken as
 * zero.
 */
#include "streams/console_stream.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

void YConsoleStream::Write(const void* data, int count)
{
    std::fwrite(data, 1, static_cast<size_t>(std::max(count, 0)), stdout);
}

int YConsoleStream::Read(void* buffer, int count)
{
    return static_cast<int>(std::fread(buffer, 1, static_cast<size_t>(std::max(count, 0)), stdin));
}

int YConsoleStream::ReadLine(char* buffer, int size)
{
    if (!std::fgets(buffer, size, stdin))
        return 2;
    // fgets keeps the line break. "abc\r\n" is cut at the '\r', after which no '\n' is found.
    for (const char end : {'\r', '\n'}) {
        if (char* const place = std::strrchr(buffer, end))
            *place = 0;
    }
    return 0;
}

void YConsoleStream::Flush()
{
    std::fflush(stdout);
}
