#pragma once

#include "core/encoding.h"

#include <string>
#include <vector>

class YStream;

// Reads a stream as lines of text. It takes bytes from the stream a buffer at a time: whoever reads on behind the text
// gives it a buffer of one byte.
class YTextReader {
public:
    YTextReader(YStream& stream, const YString& encoding, int bufferSize = 1024);

    // False when nothing is left.
    bool ReadLine(YString& line) { return codec_->ReadLine(*this, line); }
    // For the lines that follow.
    void SetEncoding(const YString& encoding) { codec_ = &YEncoding::GetCodec(encoding); }
    // -1 at the end of the data.
    int ReadByte() { return position_ < count_ || Fill() ? buffer_[position_++] : -1; }
    // Those of ASCII that stand next in the buffer, up to the first control character. Most of a document is such.
    void ReadPlainCharacters(std::u16string& text);

private:
    bool Fill();

    YStream& stream_;
    const YEncoding::Codec* codec_;
    std::vector<uint8_t> buffer_;
    size_t count_ = 0;
    size_t position_ = 0;
    bool ended_ = false;
};
