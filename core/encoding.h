#pragma once

#include "core/buffer.h"
#include "core/string.h"

#include <string_view>

class YBufferedWriter;
class YStream;
class YTextReader;

namespace YEncoding {

// Turns characters into the bytes of one encoding and back. Each exists once, for the whole process, without state.
class Codec {
public:
    virtual YString GetName() const = 0;
    // Up to the first zero.
    virtual YString Decode(std::string_view bytes) const = 0;
    virtual YSharedBufferPtr Encode(const YString& text, bool terminated) const = 0;

    virtual void ReadHeader(YStream& stream) const = 0;
    virtual void WriteHeader(YStream& stream) const = 0;
    // False when nothing is left. Failures of the stream pass on.
    virtual bool ReadLine(YTextReader& reader, YString& line) const = 0;
    virtual void Write(YBufferedWriter& writer, const YString& text) const = 0;

protected:
    ~Codec() = default;
};

// Throws "No codec found for encoding {0}.". The empty name stands for ASCII.
const Codec& GetCodec(const YString& name);

} // namespace YEncoding
