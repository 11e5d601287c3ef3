/*
 * Loads an AIFF stream into an audio sample. After the file header it walks the chunks, keeps the
 * format from COMM, skips those it doesn't know and finishes at the first SSND. The format has to
 * come before the samples to have an effect, as nothing is read after them. Numbers in the file
 * are big-endian, so sample bytes are reversed before they are converted.
 */
#include "core/byte_order.h"
#include "streams/audio_sample.h"
#include "streams/stream.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

// These values hold if the samples come before any format chunk.
struct AIFFFormat {
    int channels = 1;
    int bits = 16;
    double sampleRate = 44100;
};

// Ten bytes: sign and exponent, then a mantissa whose first bit counts 1.
double ExtendedToDouble(const uint8_t* bytes)
{
    const int exponent = BigEndian16(bytes) & 0x7FFF;
    const uint64_t mantissa = uint64_t{BigEndian32(bytes + 2)} << 32 | BigEndian32(bytes + 6);
    if (exponent == 0x7FFF)
        return HUGE_VAL;
    // The exponent is biased by 16383, and 63 moves the point behind the mantissa's first bit. For
    // 44100 the exponent is 16398 and the mantissa 44100 * 2^48, so the scale is 2^(15 - 63) =
    // 2^-48.
    const double value = std::ldexp(static_cast<double>(mantissa), exponent - 16383 - 63);
    return bytes[0] & 0x80 ? -value : value;
}

// Signed, so that sizes from 2^31 up come out negative and are refused by the callers' checks.
int ReadSize(YStream& stream)
{
    uint8_t bytes[4];
    stream.ReadExact(bytes, sizeof bytes);
    return static_cast<int32_t>(BigEndian32(bytes));
}

[[noreturn]] void ThrowNoAIFF()
{
    ThrowInvalidFileContents("The stream is not an AIFF standard file.");
}

AIFFFormat ReadFormat(YStream& stream)
{
    uint8_t chunk[18];
    stream.ReadExact(chunk, sizeof chunk);
    // The four bytes after the channels, the number of frames, aren't used: the size of the sample
    // chunk decides. The rate is rounded to a whole number, and an infinite one fails the test
    // below.
    const AIFFFormat format = {.channels = static_cast<int16_t>(BigEndian16(chunk)),
                               .bits = static_cast<int16_t>(BigEndian16(chunk + 6)),
                               .sampleRate = std::floor(ExtendedToDouble(chunk + 8) + 0.5)};
    if (format.channels < 1 || format.channels > YAudioSampleData::MaximumChannels || format.bits < 8 ||
        format.sampleRate < 1 || format.sampleRate > 2147483647)
        ThrowNoAIFF();
    return format;
}

std::vector<uint8_t> ReadSamples(YStream& stream, int chunkSize)
{
    const int offset = ReadSize(stream);
    ReadSize(stream); // the size of a block
    // The 8 are the two fields just read, which count as part of the chunk: a chunk of 1008 with
    // offset 0 has 1000 bytes of samples. The size is checked against the rest of the stream
    // before memory is taken for it.
    const int64_t size = int64_t{chunkSize} - 8 - offset;
    if (offset < 0 || size < 0 || offset + size > stream.GetSize() - stream.GetPosition())
        ThrowInvalidFileContents("Could not load AIFF samples.");
    stream.Seek(offset, YStream::FromCurrent);
    std::vector<uint8_t> data(static_cast<size_t>(size));
    if (stream.Read(data.data(), static_cast<int>(size)) != size)
        ThrowInvalidFileContents("Could not load AIFF samples.");
    return data;
}

// Needs at least 1 byte per sample, or the loop wouldn't advance; the minimum of 8 bits in
// ReadFormat sees to that. An incomplete sample at the end stays as it is.
void SwapSampleBytes(std::vector<uint8_t>& data, size_t bytes)
{
    for (size_t i = 0; i + bytes <= data.size(); i += bytes)
        std::reverse(data.data() + i, data.data() + i + bytes);
}

} // namespace

YAudioSampleData YAudioSampleData::LoadAIFF(YStream& stream)
{
    char header[12];
    stream.ReadExact(header, 4);
    if (std::memcmp(header, "FORM", 4) != 0)
        ThrowNoAIFF();
    stream.ReadExact(header + 4, 8);
    if (std::memcmp(header + 8, "AIFF", 4) != 0)
        ThrowNoAIFF();

    AIFFFormat format;
    // Left only by the return after the samples or by an exception.
    for (;;) {
        char name[4];
        stream.ReadExact(name, sizeof name);
        const int size = ReadSize(stream);
        if (std::memcmp(name, "SSND", 4) == 0) {
            std::vector<uint8_t> data = ReadSamples(stream, size);
            SwapSampleBytes(data, static_cast<size_t>(format.bits / 8));
            if (format.bits == 8) {
                for (uint8_t& byte : data)
                    byte ^= 0x80; // signed here, unsigned there
            }
            YAudioSampleData sample;
            sample.sampleRate_ = format.sampleRate;
            sample.sourceBits_ = format.bits;
            sample.sourceFloat_ = false;
            sample.ConvertInterleaved(data, format.bits, format.channels, false);
            return sample;
        }
        const bool isFormat = std::memcmp(name, "COMM", 4) == 0;
        if (size < (isFormat ? 18 : 0))
            throw YException("Could not read required data from stream.", YException::InvalidData);
        if (isFormat)
            format = ReadFormat(stream);
        // Chunks are padded to an even length that their size doesn't include: 5 bytes take up 6.
        // Of a format chunk 18 bytes are already read, so one of size 19 has 2 more to skip.
        stream.Seek((int64_t{size} + 1) / 2 * 2 - (isFormat ? 18 : 0), YStream::FromCurrent);
    }
}
