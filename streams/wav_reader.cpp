/*
 * Loads a WAV file into an audio sample. ReadHeader checks the RIFF header and walks through the
 * chunks, taking the format from one and skipping unknown ones, until it stands at the samples.
 * LoadWAV then reads these in one go and has them converted. The format chunk has to come before
 * the data chunk, and the stream has to support Seek, GetSize and GetPosition.
 */
#include "core/byte_order.h"
#include "streams/audio_sample.h"
#include "streams/stream.h"

#include <cstring>

namespace {

struct WaveFormat {
    int channels = 0;
    int sampleRate = 0;
    int bits = 0;
    bool isFloat = false;
};

constexpr int ExtensibleTag = 0xFFFE;

// A longer format has its tag in front of 14 bytes that are the same for all tags. The stream is behind the part that
// every format has.
int ReadExtendedTag(YStream& stream)
{
    constexpr uint8_t Family[] = {0, 0, 0, 0, 0x10, 0, 0x80, 0, 0, 0xAA, 0, 0x38, 0x9B, 0x71};
    uint8_t extension[24];
    if (stream.Read(extension, sizeof extension) != sizeof extension)
        ThrowInvalidFileContents("No format chunk found.");
    // An unknown family gives back ExtensibleTag, which ReadFormat then refuses, as it accepts
    // just 1 and 3.
    return std::memcmp(extension + 10, Family, sizeof Family) == 0 ? LittleEndian16(extension + 8) : ExtensibleTag;
}

// What the size of a chunk stands in front of; what follows it is skipped.
WaveFormat ReadFormat(YStream& stream)
{
    // 4 bytes of size and the 16 bytes that every format has, so the fields lie 4 further on than
    // in the chunk itself.
    uint8_t chunk[20];
    if (stream.Read(chunk, sizeof chunk) != sizeof chunk)
        ThrowInvalidFileContents("No format chunk found.");
    // A size of 2^31 or more turns negative here and fails the test below.
    const auto size = static_cast<int32_t>(LittleEndian32(chunk));
    if (size < 16)
        ThrowInvalidFileContents("No format chunk found.");

    int tag = LittleEndian16(chunk + 4);
    int rest = size - 16;
    // 40 is the 16 bytes already read and the 24 of the extension. A size of 18 leaves a rest of 2
    // to skip, one of 40 leaves none.
    if (tag == ExtensibleTag && size >= 40) {
        tag = ReadExtendedTag(stream);
        rest = size - 40;
    }
    const WaveFormat format = {.channels = LittleEndian16(chunk + 6),
                               .sampleRate = static_cast<int32_t>(LittleEndian32(chunk + 8)),
                               .bits = LittleEndian16(chunk + 18),
                               .isFloat = tag == 3};
    // Refusing fewer than one channel also lets ReadHeader take 0 channels as the sign that no
    // format was read.
    if ((tag != 1 && tag != 3) || format.channels < 1 || format.channels > YAudioSampleData::MaximumChannels ||
        format.sampleRate < 1 || format.bits < 8)
        ThrowInvalidFileContents("Invalid WAVe file format tag contents.");
    stream.Seek(rest, YStream::FromCurrent);
    return format;
}

// Leaves the stream at the samples and answers how many bytes they take.
int ReadHeader(YStream& stream, WaveFormat& format)
{
    uint8_t header[12];
    if (stream.Read(header, sizeof header) != sizeof header)
        ThrowInvalidFileContents("No WAVe header found.");
    // The size in bytes 4 to 7 of the header isn't looked at.
    if (std::memcmp(header, "RIFF", 4) != 0)
        ThrowInvalidFileContents("The stream is not a RIFF standard file.");
    if (std::memcmp(header + 8, "WAVE", 4) != 0)
        ThrowInvalidFileContents("Note a WAVe file.");

    for (;;) {
        uint8_t name[4];
        if (stream.Read(name, sizeof name) != sizeof name)
            ThrowInvalidFileContents("No chunk identifier found.");
        // ReadFormat reads the size of the chunk itself, so this comes before the size is read
        // below. If there are several format chunks, the last one before the data counts.
        if (std::memcmp(name, "fmt ", 4) == 0) {
            format = ReadFormat(stream);
            continue;
        }
        const bool isData = std::memcmp(name, "data", 4) == 0;
        uint8_t sizeBytes[4];
        const bool hasSize = stream.Read(sizeBytes, sizeof sizeBytes) == sizeof sizeBytes;
        // A missing size becomes -1, which lets the test for unknown chunks catch both a missing
        // and a negative one.
        const auto size = hasSize ? static_cast<int32_t>(LittleEndian32(sizeBytes)) : -1;
        if (isData) {
            if (!hasSize)
                ThrowInvalidFileContents("No data chunk length found.");
            if (size <= 0)
                ThrowInvalidFileContents("Invalid data chunk length.");
            if (format.channels == 0)
                ThrowInvalidFileContents("No format chunk found.");
            return size;
        }
        if (size < 0)
            ThrowInvalidFileContents("No unknown chunk length found.");
        // Chunks are padded to an even length: 5 bytes skip 6, and 4 skip 4. The sum is made in 64
        // bits, as the largest size plus one would overflow an int.
        stream.Seek((int64_t{size} + 1) / 2 * 2, YStream::FromCurrent);
    }
}

} // namespace

YAudioSampleData YAudioSampleData::LoadWAV(YStream& stream)
{
    WaveFormat format;
    const int size = ReadHeader(stream, format);
    // Checked before the buffer is made, so that a wrong size can't ask for up to 2 GB of memory.
    if (size > stream.GetSize() - stream.GetPosition())
        ThrowInvalidFileContents("Could not load WAV samples.");
    std::vector<uint8_t> data(static_cast<size_t>(size));
    if (stream.Read(data.data(), size) != size)
        ThrowInvalidFileContents("Could not load WAV samples.");

    YAudioSampleData sample;
    sample.sampleRate_ = format.sampleRate;
    sample.sourceBits_ = format.bits;
    sample.sourceFloat_ = format.isFloat;
    sample.ConvertInterleaved(data, format.bits, format.channels, format.isFloat);
    return sample;
}
