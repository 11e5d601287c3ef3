#pragma once

#include "core/format.h"
#include "streams/zlib_stream.h"

// For compressed documents, which may come from strangers: a few megabytes can inflate to gigabytes. What goes beyond
// the limit counts as damaged.
class YDocumentInflater : public YZLibStream {
public:
    explicit YDocumentInflater(YStream& wrapped) : YZLibStream(wrapped, Direction::Decompress) {}

    int Read(void* buffer, int count) override
    {
        const int received = YZLibStream::Read(buffer, count);
        if (GetPosition() > MaximumSize)
            throw YException(Translate("Source compressed stream has invalid content."), YException::InvalidData);
        return received;
    }

private:
    static constexpr int64_t MaximumSize = 128 << 20;
};
