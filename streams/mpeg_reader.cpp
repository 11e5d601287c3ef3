/*
 * Loads MPEG sound into a sample, whether it comes bare, in a WAV file, behind an "INFO" block or
 * in a program stream with pictures. LoadMP3 tells these apart by the first four bytes and brings
 * the stream to the sound. A Decoder then feeds it piece by piece to mpg123 and collects 16-bit
 * samples, which are converted at the end.
 */
#include "core/byte_order.h"
#include "streams/audio_sample.h"
#include "streams/memory_stream.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <mpg123.h>

namespace {

constexpr uint32_t PackHeader = 0x1BA;
constexpr uint32_t ProgramEnd = 0x1B9;
constexpr uint32_t FirstAudioStream = 0x1C0;

using Bytes = std::vector<uint8_t>;

// How many bytes stand before the sound in the payload of a packet: stuffing, buffer size and times.
size_t PacketHeaderSize(const Bytes& packet)
{
    // Bytes behind the end read as 0, so a short packet needs no other checks here. The result can
    // exceed the packet, which the caller has to compare.
    const auto byteAt = [&](size_t index) { return index < packet.size() ? packet[index] : 0; };
    // The top bits 10 mark the MPEG-2 form: three fixed bytes, the last of which tells how many
    // more follow. A 5 there gives 8.
    if (byteAt(0) >> 6 == 2)
        return 3 + size_t{static_cast<uint8_t>(byteAt(2))};
    size_t size = 0;
    while (byteAt(size) == 0xFF)
        ++size;
    if (byteAt(size) >> 6 == 1)
        size += 2;
    // The upper four bits tell whether one time of 5 bytes, two of 5 each, or a single byte
    // follows. For FF FF 40 20 21 the size is 2 for stuffing, 2 for the buffer size and 5 for the
    // time, 9 in all.
    const int times = byteAt(size) >> 4;
    return size + (times == 2 ? 5 : times == 3 ? 10 : 1);
}

// Collects the first audio stream of a film or the like.
void SplitProgramStream(YStream& stream, YMemoryStream& audio)
{
    uint8_t code[4];
    while (stream.Read(code, sizeof code) == sizeof code) {
        const uint32_t kind = BigEndian32(code);
        // Each part begins with the bytes 0, 0, 1 and its kind. Anything else ends the search, and
        // the sound found so far is used.
        if (kind >> 8 != 1 || kind == ProgramEnd)
            break;
        if (kind == PackHeader) {
            uint8_t pack[10];
            if (stream.Read(pack, 8) != 8)
                break;
            // The top bits 01 mark an MPEG-2 pack, which is two bytes longer; the low three bits
            // of its last byte count the stuffing behind it.
            if (pack[0] >> 6 == 1 && stream.Read(pack + 8, 2) == 2)
                stream.Seek(pack[9] & 7, YStream::FromCurrent);
            continue;
        }
        uint8_t size[2];
        if (stream.Read(size, sizeof size) != sizeof size)
            break;
        if (kind != FirstAudioStream) {
            stream.Seek(BigEndian16(size), YStream::FromCurrent);
            continue;
        }
        Bytes packet(BigEndian16(size));
        // A packet cut off by the end of the stream shrinks to what was read, and a negative
        // answer counts as nothing.
        packet.resize(static_cast<size_t>(std::max(stream.Read(packet.data(), BigEndian16(size)), 0)));
        const size_t start = PacketHeaderSize(packet);
        if (start < packet.size())
            audio.Write(packet.data() + start, static_cast<int>(packet.size() - start));
    }
    if (audio.GetSize() == 0)
        ThrowInvalidFileContents("MPEG stream header error.");
    // The decoder reads from the current position, which stands at the end after the writes.
    audio.Seek(0, YStream::FromBeginning);
}

// Leaves the stream at the sound in a WAV file and answers its size.
int64_t FindWaveData(YStream& stream)
{
    // Passes over "RIFF", the size of the file and "WAVE", four bytes each.
    stream.Seek(12, YStream::FromCurrent);
    for (;;) {
        uint8_t chunk[8];
        const bool isThere = stream.Read(chunk, sizeof chunk) == sizeof chunk;
        // A missing chunk header and a size of 2 GB or more both come out negative and fail. This
        // also ends the loop when there is no "data" chunk.
        const auto size = isThere ? static_cast<int32_t>(LittleEndian32(chunk + 4)) : -1;
        if (size < 0)
            ThrowInvalidFileContents("Invalid MPEG header in WAVe file.");
        if (std::memcmp(chunk, "data", 4) == 0)
            return size;
        stream.Seek(size, YStream::FromCurrent);
    }
}

void SkipInfo(YStream& stream)
{
    uint8_t header[8];
    stream.ReadExact(header, sizeof header);
    // The size is big-endian here, unlike in WAV files, and doesn't include the eight bytes of the
    // header.
    const auto size = static_cast<int32_t>(BigEndian32(header + 4));
    if (size < 0)
        ThrowInvalidFileContents("Invalid MPEG header in WAVe file.");
    stream.Seek(size, YStream::FromCurrent);
}

// Wraps one mpg123 handle. Decode comes first; the format and the samples can be asked for
// afterwards.
class Decoder {
public:
    Decoder() : handle_(mpg123_new(nullptr, nullptr), mpg123_delete)
    {
        // All output formats are cleared before signed 16-bit mono and stereo are allowed, so no
        // other encoding can arrive. When a step fails and this throws, the handle is still freed,
        // as its member already exists.
        mpg123_handle* handle = handle_.get();
        // The sound as it is in the file, silence at both ends included.
        const bool isReady =
            handle && mpg123_param(handle, MPG123_REMOVE_FLAGS, MPG123_GAPLESS, 0) == MPG123_OK &&
            mpg123_param(handle, MPG123_ADD_FLAGS, MPG123_QUIET | MPG123_SKIP_ID3V2, 0) == MPG123_OK &&
            mpg123_format_none(handle) == MPG123_OK &&
            mpg123_format2(handle, 0, MPG123_MONO | MPG123_STEREO, MPG123_ENC_SIGNED_16) == MPG123_OK &&
            mpg123_open_feed(handle) == MPG123_OK;
        if (!isReady)
            ThrowInvalidFileContents("Error decompressing MPEG stream.");
    }

    // Takes at most so many bytes of the stream.
    void Decode(YStream& stream, int64_t size)
    {
        Bytes block(1 << 16);
        while (size > 0) {
            const int wanted = static_cast<int>(std::min<int64_t>(size, static_cast<int64_t>(block.size())));
            const int received = stream.Read(block.data(), wanted);
            // An early end or an error only stops the loop, and what was decoded before it is
            // kept. It becomes a failure below if not even a format was found.
            if (received <= 0 || mpg123_feed(handle_.get(), block.data(), static_cast<size_t>(received)) != MPG123_OK)
                break;
            if (!TakeSamples())
                break;
            size -= received;
        }
        if (sampleRate_ == 0)
            ThrowInvalidFileContents("Error initializing MPEG decoder.");
    }

    int GetChannels() const { return channels_; }
    double GetSampleRate() const { return static_cast<double>(sampleRate_); }
    const Bytes& GetSamples() const { return samples_; }

private:
    // False when the decoder can't go on.
    bool TakeSamples()
    {
        Bytes block(1 << 16);
        for (;;) {
            size_t count = 0;
            const int result = mpg123_read(handle_.get(), block.data(), block.size(), &count);
            // Two bytes make a sample, and those of both channels count. The check comes before
            // the new bytes are stored.
            if ((samples_.size() + count) / 2 > YAudioSampleData::MaximumSamples)
                ThrowInvalidFileContents("The sound is too long.");
            // The bytes are stored before the result is examined, because a read can deliver sound
            // and ask for more input at once.
            samples_.insert(samples_.end(), block.begin(), block.begin() + static_cast<std::ptrdiff_t>(count));
            if (result == MPG123_NEED_MORE)
                return true;
            // This result only announces a format, so the loop goes on to read the sound itself.
            if (result == MPG123_NEW_FORMAT)
                KeepFormat();
            else if (result != MPG123_OK)
                return false;
        }
    }

    // The first frame decides; frames that differ are converted.
    void KeepFormat()
    {
        if (sampleRate_)
            return;
        int encoding = 0;
        mpg123_getformat(handle_.get(), &sampleRate_, &channels_, &encoding);
        // With the rate forced and only this one format allowed, mpg123 converts later frames to
        // match, and all the samples fit together.
        mpg123_param(handle_.get(), MPG123_FORCE_RATE, sampleRate_, 0);
        mpg123_format_none(handle_.get());
        mpg123_format(handle_.get(), sampleRate_, channels_, MPG123_ENC_SIGNED_16);
    }

    std::unique_ptr<mpg123_handle, void (*)(mpg123_handle*)> handle_;
    // Zero until the first format is known; KeepFormat and Decode both rely on that.
    long sampleRate_ = 0;
    int channels_ = 0;
    Bytes samples_;
};

} // namespace

YAudioSampleData YAudioSampleData::LoadMP3(YStream& stream)
{
    const int64_t start = stream.GetPosition();
    // The zeros make sure that a stream of less than four bytes matches none of the kinds below.
    uint8_t head[4] = {};
    stream.Read(head, sizeof head);
    // The bytes were only looked at. Each branch expects the stream to be at its start again.
    stream.Seek(start, YStream::FromBeginning);

    Decoder decoder;
    if (BigEndian32(head) == PackHeader) {
        YMemoryStream audio;
        SplitProgramStream(stream, audio);
        decoder.Decode(audio, audio.GetSize());
    } else if (std::memcmp(head, "RIFF", 4) == 0) {
        const int64_t size = FindWaveData(stream);
        decoder.Decode(stream, size);
    } else {
        if (std::memcmp(head, "INFO", 4) == 0)
            SkipInfo(stream);
        // The size is what remains behind the position, so a skipped "INFO" block isn't counted.
        decoder.Decode(stream, stream.GetSize() - stream.GetPosition());
    }

    YAudioSampleData sample;
    sample.sampleRate_ = decoder.GetSampleRate();
    sample.ConvertInterleaved(decoder.GetSamples(), 16, decoder.GetChannels(), false);
    return sample;
}
