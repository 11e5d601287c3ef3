/*
 * Manages the channel buffers of a sound and turns interleaved source bytes into floats, one
 * buffer for each channel. Allocate gives the buffers their shape; SetFormat and
 * ConvertInterleaved build on it, and the conversion then fills them through Deinterleave. A
 * buffer holds two floats more than the length, one before and one behind the samples.
 */
#include "streams/audio_sample.h"

#include "core/byte_order.h"
#include "core/exception.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <new>

void YAudioSampleData::Free()
{
    // Swapping with an empty vector gives the memory back, which clear() wouldn't do.
    for (std::vector<float>& block : blocks_)
        std::vector<float>().swap(block);
    length_ = 0;
}

void YAudioSampleData::Allocate(int channels, int length)
{
    // After Free the blocks are empty though the channel count stays, so the shape alone doesn't
    // prove that there is memory.
    if (channels == channels_ && length == length_ && !blocks_[0].empty())
        return;
    Free();
    try {
        for (int i = 0; i < channels; ++i)
            blocks_[static_cast<size_t>(i)].assign(static_cast<size_t>(length) + 2, 0.0f);
    } catch (const std::bad_alloc&) {
        Free();
        ThrowOutOfMemory();
    }
    channels_ = channels;
    length_ = length;
}

void YAudioSampleData::SetFormat(int channels, double sampleRate, int length, bool clear)
{
    Allocate(channels, length);
    sampleRate_ = sampleRate;
    // Needed because Allocate keeps the old samples when the shape is the same.
    if (clear) {
        for (std::vector<float>& block : blocks_)
            std::fill(block.begin(), block.end(), 0.0f);
    }
}

void YAudioSampleData::TakeSound(YAudioSampleData&& other)
{
    // The move below overwrites the name too, so the own one is lent to the other sound first.
    other.name_ = name_;
    *this = std::move(other);
}

namespace {

// Calls convert with the place of each sample.
template<class Convert>
void Deinterleave(const uint8_t* data, int bytes, YAudioSampleData& sample, Convert convert)
{
    const int channels = sample.GetChannels();
    for (int channel = 0; channel < channels; ++channel) {
        float* target = sample.GetChannel(channel);
        const uint8_t* source = data + channel * bytes;
        for (int i = 0; i < sample.GetLength(); ++i, source += channels * bytes)
            target[i] = convert(source);
    }
}

} // namespace

void YAudioSampleData::ConvertInterleaved(const std::vector<uint8_t>& data, int bits, int channels, bool isFloat)
{
    if (bits != 8 && bits != 16 && bits != 24 && bits != 32)
        throw YException("Invalid source bitrate.");
    const int bytes = bits / 8;
    // The division drops an incomplete last frame: 10 bytes of 16-bit stereo make 2 frames, and 2
    // bytes are left out.
    Allocate(channels, static_cast<int>(data.size() / static_cast<size_t>(channels * bytes)));

    const auto convert = [&](auto function) { Deinterleave(data.data(), bytes, *this, function); };
    if (bits == 8)
        convert([](const uint8_t* s) { return static_cast<float>(*s - 127) * 0.0078740157f; });
    else if (bits == 16)
        convert([](const uint8_t* s) {
            return static_cast<float>(static_cast<int16_t>(LittleEndian16(s))) * 3.0518509e-5f;
        });
    else if (bits == 24)
        convert([](const uint8_t* s) {
            // The three bytes go to the top of the word, so that the shift back by 8 extends the
            // sign: FF FF FF becomes FFFFFF00 and then -1.
            const uint32_t shifted = uint32_t{LittleEndian16(s)} << 8 | uint32_t{s[2]} << 24;
            return static_cast<float>(static_cast<int32_t>(shifted) >> 8) * 1.1920930e-7f;
        });
    else if (isFloat)
        convert([](const uint8_t* s) {
            const float value = std::bit_cast<float>(LittleEndian32(s));
            return std::isfinite(value) ? value : 0.0f;
        });
    else
        convert([](const uint8_t* s) {
            return static_cast<float>(static_cast<int32_t>(LittleEndian32(s))) * 4.656613428188905e-10f;
        });
}
