/*
 * Builds WAVE, AIFF, YAF, FLAC and MP3 files in memory as strings of bytes. The two number writers
 * are the base of the uncompressed formats: chunks are made from them, and files from chunks, so a
 * test can combine the parts or pass contradictory values. FLAC goes through the real encoder, and
 * MP3 is a row of equal silent frames.
 */
#pragma once

#include <FLAC/stream_encoder.h>
#include <cstdint>
#include <string>
#include <vector>

// Small sound files, made byte by byte.

inline std::string LittleEndian(uint32_t value, int bytes = 4)
{
    // The lowest byte comes first: 0xAC44 in two bytes gives 44 AC. Higher bytes that don't fit
    // are dropped, and a count above four would shift too far.
    std::string result;
    for (int i = 0; i < bytes; ++i)
        result += static_cast<char>(value >> (8 * i));
    return result;
}

inline std::string BigEndian(uint32_t value, int bytes = 4)
{
    // Cuts first and reverses then, so a short count keeps the low bytes: 0x400E in two bytes
    // gives 40 0E.
    const std::string reversed = LittleEndian(value, bytes);
    return {reversed.rbegin(), reversed.rend()};
}

inline std::string WaveChunk(const std::string& name, const std::string& contents)
{
    // The length counts the contents only, without the name and the length itself.
    return name + LittleEndian(static_cast<uint32_t>(contents.size())) + contents;
}

inline std::string WaveFormat(uint32_t tag, uint32_t channels, uint32_t bits, uint32_t rate = 44100)
{
    // The six zero bytes take the place of the byte rate and the block size, so these files suit
    // readers that work them out from the other fields.
    return LittleEndian(tag, 2) + LittleEndian(channels, 2) + LittleEndian(rate) + std::string(6, '\0') +
           LittleEndian(bits, 2);
}

inline std::string WaveFile(const std::string& format, const std::string& samples)
{
    // The overall length stays zero; the chunks carry their true lengths.
    return "RIFF" + LittleEndian(0) + "WAVE" + WaveChunk("fmt ", format) + WaveChunk("data", samples);
}

inline std::string AIFFChunk(const std::string& name, const std::string& contents)
{
    // An odd chunk gets a zero byte at its end that its length doesn't count: three bytes of
    // contents are stored as length 3 and four bytes.
    return name + BigEndian(static_cast<uint32_t>(contents.size())) + contents + std::string(contents.size() % 2, '\0');
}

// The rate as an 80-bit number: exponent and the upper 32 bits of the mantissa.
inline std::string AIFFFormat(uint32_t channels, uint32_t bits, uint32_t exponent = 0x400E,
                              uint32_t mantissa = 0xAC440000)
{
    // The exponent is biased by 16383, so 0x400E means 15, and 0xAC440000 / 2^31 * 2^15 is 44100.
    // The last zero is the lower half of the mantissa; the one after the channels is the number of
    // frames, which is not filled in.
    return BigEndian(channels, 2) + BigEndian(0) + BigEndian(bits, 2) + BigEndian(exponent, 2) + BigEndian(mantissa) +
           BigEndian(0);
}

inline std::string AIFFFile(const std::string& chunks)
{
    return "FORM" + BigEndian(0) + "AIFF" + chunks;
}

inline std::string AIFFSamples(const std::string& samples)
{
    // Offset and block size come before the samples, so the chunk is eight bytes longer than they
    // are.
    return AIFFChunk("SSND", BigEndian(0) + BigEndian(0) + samples);
}

inline std::string YAFFile(uint32_t channels, uint32_t length, uint32_t scale, const std::vector<int32_t>& samples)
{
    // The length is written as given and not taken from the samples, so a header can promise more
    // or less than follows.
    std::string file = "YAF1" + std::string(32, '\0') + LittleEndian(48000) + LittleEndian(channels) +
                       LittleEndian(length) + LittleEndian(scale) + std::string(8, '\0');
    for (const int32_t sample : samples)
        file += LittleEndian(static_cast<uint32_t>(sample));
    return file;
}

inline std::string FLACFile(unsigned bits, const std::vector<int32_t>& samples, unsigned rate = 44100)
{
    std::string file;
    FLAC__StreamEncoder* encoder = FLAC__stream_encoder_new();
    FLAC__stream_encoder_set_channels(encoder, 1);
    FLAC__stream_encoder_set_bits_per_sample(encoder, bits);
    FLAC__stream_encoder_set_sample_rate(encoder, rate);
    // The encoder gets no way to seek back, so it cannot correct the header at the end. The number
    // of samples has to be known beforehand.
    FLAC__stream_encoder_set_total_samples_estimate(encoder, samples.size());
    const auto write = [](const FLAC__StreamEncoder*, const FLAC__byte* bytes, size_t count, uint32_t, uint32_t,
                          void* client) {
        // The callback is a plain function without captures, so the string reaches it through the
        // client pointer.
        static_cast<std::string*>(client)->append(reinterpret_cast<const char*>(bytes), count);
        return FLAC__STREAM_ENCODER_WRITE_STATUS_OK;
    };
    FLAC__stream_encoder_init_stream(encoder, write, nullptr, nullptr, nullptr, &file);
    FLAC__stream_encoder_process_interleaved(encoder, samples.data(), static_cast<uint32_t>(samples.size()));
    // Writes out the last, incomplete block, which still goes into the string, so it must come
    // before the return.
    FLAC__stream_encoder_finish(encoder);
    FLAC__stream_encoder_delete(encoder);
    return file;
}

// Silence at 128 kbit/s.
inline std::string MP3Frames(int count, bool isMono = false)
{
    std::string frames;
    // Each frame has 3 + 1 + 413 = 417 bytes. Their length has to fit the header, as the next
    // frame is found by it. Mono and stereo differ in the fourth byte only.
    for (int i = 0; i < count; ++i)
        frames += std::string("\xFF\xFB\x90") + (isMono ? '\xC4' : '\x64') + std::string(413, '\0');
    return frames;
}
