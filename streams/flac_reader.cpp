/*
 * Decodes a FLAC stream into a sample with libFLAC, which pulls bytes and pushes frames through
 * the callbacks here. They share one Decoding object: TakeMetadata stores the stream's
 * description, TakeFrame checks each frame against it and appends the samples as floats. When the
 * decoder has reached the end, LoadFLAC checks the description, adds the closing zeros and moves
 * the blocks into the result.
 */
#include "streams/audio_sample.h"
#include "streams/stream.h"

#include <FLAC/stream_decoder.h>
#include <algorithm>
#include <memory>

namespace {

struct Decoding {
    // Puts the leading zero into all eight blocks, also those of channels that the stream doesn't
    // have.
    explicit Decoding(YStream& stream) : stream(stream) { PadBlocks(); }
    // A zero stands at both ends.
    void PadBlocks()
    {
        for (std::vector<float>& block : blocks)
            block.push_back(0);
    }

    YStream& stream;
    // Stays zero until the stream info arrives. A frame that came without it would fail the
    // comparison of channels in TakeFrame.
    FLAC__StreamMetadata_StreamInfo info = {};
    std::array<std::vector<float>, YAudioSampleData::MaximumChannels> blocks;
};

// What libFLAC calls: nothing may be thrown through its code.

YStream& StreamOf(void* decoding)
{
    return static_cast<Decoding*>(decoding)->stream;
}

FLAC__StreamDecoderReadStatus ReadBytes(const FLAC__StreamDecoder*, FLAC__byte* buffer, size_t* count, void* decoding)
{
    return Guarded("FLAC read", FLAC__STREAM_DECODER_READ_STATUS_ABORT, [&] {
        // An answer of no bytes means the end of the stream below, so a request for none must not
        // get that far.
        if (*count == 0)
            return FLAC__STREAM_DECODER_READ_STATUS_ABORT;
        // The cap keeps the size within an int; libFLAC asks again for the rest.
        const int received = StreamOf(decoding).Read(buffer, static_cast<int>(std::min<size_t>(*count, 1 << 30)));
        *count = static_cast<size_t>(std::max(received, 0));
        return *count ? FLAC__STREAM_DECODER_READ_STATUS_CONTINUE : FLAC__STREAM_DECODER_READ_STATUS_END_OF_STREAM;
    });
}

FLAC__StreamDecoderSeekStatus SeekTo(const FLAC__StreamDecoder*, FLAC__uint64 offset, void* decoding)
{
    return Guarded("FLAC seek", FLAC__STREAM_DECODER_SEEK_STATUS_ERROR, [&] {
        StreamOf(decoding).Seek(static_cast<int64_t>(offset), YStream::FromBeginning);
        return FLAC__STREAM_DECODER_SEEK_STATUS_OK;
    });
}

FLAC__StreamDecoderTellStatus TellPosition(const FLAC__StreamDecoder*, FLAC__uint64* offset, void* decoding)
{
    return Guarded("FLAC tell", FLAC__STREAM_DECODER_TELL_STATUS_ERROR, [&] {
        *offset = static_cast<FLAC__uint64>(StreamOf(decoding).GetPosition());
        return FLAC__STREAM_DECODER_TELL_STATUS_OK;
    });
}

FLAC__StreamDecoderLengthStatus TellLength(const FLAC__StreamDecoder*, FLAC__uint64* length, void* decoding)
{
    return Guarded("FLAC length", FLAC__STREAM_DECODER_LENGTH_STATUS_ERROR, [&] {
        *length = static_cast<FLAC__uint64>(StreamOf(decoding).GetSize());
        return FLAC__STREAM_DECODER_LENGTH_STATUS_OK;
    });
}

FLAC__bool IsAtEnd(const FLAC__StreamDecoder*, void* decoding)
{
    // After a failure the answer is that the stream has ended, so the decoder doesn't go on
    // asking.
    return Guarded("FLAC end", true, [&] { return StreamOf(decoding).IsEndOfStream(); });
}

FLAC__StreamDecoderWriteStatus TakeFrame(const FLAC__StreamDecoder*, const FLAC__Frame* frame,
                                         const FLAC__int32* const samples[], void* client)
{
    return Guarded("FLAC frame", FLAC__STREAM_DECODER_WRITE_STATUS_ABORT, [&] {
        auto& decoding = *static_cast<Decoding*>(client);
        const FLAC__FrameHeader& header = frame->header;
        // The blocks have one shape for the whole sound, so a frame that departs from the stream
        // info ends the decoding. The last condition keeps the channel index within the array.
        if (header.channels != decoding.info.channels || header.bits_per_sample != decoding.info.bits_per_sample ||
            header.channels > decoding.blocks.size())
            return FLAC__STREAM_DECODER_WRITE_STATUS_ABORT;
        // Counts the leading zero as well. The larger of this and the announced total is held
        // against the limit: a stream that announces too much stops at its first frame, and one
        // that delivers more than it announced stops on the way. Stereo may reach 268435456 for
        // each channel.
        const uint64_t length = decoding.blocks[0].size() + header.blocksize;
        if (std::max<uint64_t>(length, decoding.info.total_samples) * header.channels >
            YAudioSampleData::MaximumSamples)
            return FLAC__STREAM_DECODER_WRITE_STATUS_ABORT;
        const unsigned shift = 32 - header.bits_per_sample;
        for (unsigned channel = 0; channel < header.channels; ++channel) {
            for (unsigned i = 0; i < header.blocksize; ++i) {
                // Moves the sample to the top of 32 bits, so that one factor suits every depth. A
                // 16-bit 16384 is shifted by 16 to 1073741824 and becomes 0.5. The shift is done
                // unsigned because the sample may be negative.
                const auto full = static_cast<int32_t>(static_cast<uint32_t>(samples[channel][i]) << shift);
                decoding.blocks[channel].push_back(static_cast<float>(full) * 4.6566134e-10f);
            }
        }
        return FLAC__STREAM_DECODER_WRITE_STATUS_CONTINUE;
    });
}

void TakeMetadata(const FLAC__StreamDecoder*, const FLAC__StreamMetadata* metadata, void* decoding)
{
    if (metadata->type == FLAC__METADATA_TYPE_STREAMINFO)
        static_cast<Decoding*>(decoding)->info = metadata->data.stream_info;
}

// libFLAC refuses to start without an error callback. Whether the sound is accepted depends on the
// checks in LoadFLAC.
void IgnoreError(const FLAC__StreamDecoder*, FLAC__StreamDecoderErrorStatus, void*)
{
}

} // namespace

YAudioSampleData YAudioSampleData::LoadFLAC(YStream& stream)
{
    // Declared before the decoder and so destroyed after it, since the decoder keeps its address.
    Decoding decoding(stream);
    const std::unique_ptr<FLAC__StreamDecoder, void (*)(FLAC__StreamDecoder*)> decoder(FLAC__stream_decoder_new(),
                                                                                       FLAC__stream_decoder_delete);
    if (!decoder)
        throw YException("Error allocating flac decoder.");
    if (FLAC__stream_decoder_init_stream(decoder.get(), ReadBytes, SeekTo, TellPosition, TellLength, IsAtEnd, TakeFrame,
                                         TakeMetadata, IgnoreError, &decoding) != FLAC__STREAM_DECODER_INIT_STATUS_OK)
        throw YException("Error initializing flac decoder.");

    const bool isComplete = FLAC__stream_decoder_process_until_end_of_stream(decoder.get());
    const FLAC__StreamMetadata_StreamInfo& info = decoding.info;
    // A stream that doesn't announce its total, which FLAC expresses as 0, is refused too.
    if (!isComplete || info.bits_per_sample < 8 || info.total_samples == 0 || info.sample_rate < 11000 ||
        info.sample_rate > 9999999 || info.channels < 1 || info.channels > MaximumChannels)
        throw YException("Could not load flac file.");

    YAudioSampleData sample;
    sample.sourceBits_ = static_cast<int>(info.bits_per_sample);
    sample.sourceFloat_ = false;
    sample.channels_ = static_cast<int>(info.channels);
    // The length is what was really decoded, not what was announced. It has to be taken before the
    // closing zero is added: 1000 samples stand in 1001 floats now and in 1002 afterwards, the
    // same layout that Allocate makes.
    sample.length_ = static_cast<int>(decoding.blocks[0].size() - 1);
    sample.sampleRate_ = info.sample_rate;
    decoding.PadBlocks();
    sample.blocks_ = std::move(decoding.blocks);
    return sample;
}
