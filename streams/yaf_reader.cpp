/*
 * Reads a YAF file into sample data: a header of 60 bytes, then little-endian 32-bit integers that
 * are scaled to floating point, with all samples of one channel ahead of the next channel. Invalid
 * or short input throws, so no partly filled sample is returned.
 */
#include "core/byte_order.h"
#include "streams/audio_sample.h"
#include "streams/stream.h"

#include <bit>
#include <cmath>
#include <cstring>

YAudioSampleData YAudioSampleData::LoadYAF(YStream& stream)
{
    uint8_t header[60];
    if (stream.Read(header, sizeof header) != sizeof header)
        ThrowInvalidFileContents("No YAF header found.");
    const auto sampleRate = static_cast<int32_t>(LittleEndian32(header + 36));
    const auto channels = static_cast<int32_t>(LittleEndian32(header + 40));
    const auto length = static_cast<int32_t>(LittleEndian32(header + 44));
    const auto scale = std::bit_cast<float>(LittleEndian32(header + 48));
    if (std::memcmp(header, "YAF1", 4) != 0 || sampleRate < 1 || channels < 1 || channels > MaximumChannels ||
        length < 1 || !std::isfinite(scale))
        ThrowInvalidFileContents("Invalid YAF header.");
    // Tested before memory is allocated for what the header claims. 2 channels of 100000 samples
    // need 800000 bytes; the product is taken in 64 bits because it can exceed an int.
    if (int64_t{length} * channels * 4 > stream.GetSize() - stream.GetPosition())
        ThrowInvalidFileContents("Could not load samples.");

    YAudioSampleData sample;
    sample.sampleRate_ = sampleRate;
    sample.sourceBits_ = 32;
    sample.Allocate(channels, length);
    // The largest integer becomes the scale itself: with a scale of 1, 1073741824 gives about 0.5.
    const double factor = scale / 2147483647.0;
    for (int channel = 0; channel < channels; ++channel) {
        for (int i = 0; i < length; ++i) {
            uint8_t bytes[4];
            if (stream.Read(bytes, sizeof bytes) != sizeof bytes)
                ThrowInvalidFileContents("Could not load samples.");
            const auto value = static_cast<float>(static_cast<int32_t>(LittleEndian32(bytes)) * factor);
            sample.GetChannel(channel)[i] = std::isfinite(value) ? value : 0;
        }
    }
    return sample;
}
