/*
 * Hands the bytes of a stream to a codec, which makes lines of them. ReadByte refills the buffer
 * through Fill when it is used up, while ReadPlainCharacters takes a run from what is already
 * there.
 */
#include "streams/text_reader.h"

#include "streams/stream.h"

#include <algorithm>

YTextReader::YTextReader(YStream& stream, const YString& encoding, int bufferSize)
    : stream_(stream), codec_(&YEncoding::GetCodec(encoding)), buffer_(static_cast<size_t>(std::max(bufferSize, 1)))
{
    // The codec reads the header from the stream itself, so this has to come before the first
    // Fill.
    codec_->ReadHeader(stream);
}

bool YTextReader::Fill()
{
    if (ended_)
        return false;
    const int count = stream_.Read(buffer_.data(), static_cast<int>(buffer_.size()));
    position_ = 0;
    // A Read that answers -1 counts as nothing read.
    count_ = static_cast<size_t>(std::max(count, 0));
    // Some streams fail when they are asked again after their end.
    ended_ = count_ < buffer_.size();
    return count_ > 0;
}

void YTextReader::ReadPlainCharacters(std::u16string& text)
{
    const auto begin = buffer_.begin() + static_cast<std::ptrdiff_t>(position_);
    const auto end = buffer_.begin() + static_cast<std::ptrdiff_t>(count_);
    // May stop at once and add nothing; the byte it stops at is left for ReadByte.
    const auto stop = std::find_if(begin, end, [](uint8_t byte) { return byte < ' ' || byte >= 0x7F; });
    text.append(begin, stop);
    position_ += static_cast<size_t>(stop - begin);
}
