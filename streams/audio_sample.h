#pragma once

#include "core/string.h"

#include <array>
#include <cstdint>
#include <vector>

class YStream;

// A sound in memory: up to eight channels of 32-bit samples.
class YAudioSampleData {
public:
    static constexpr int MaximumChannels = 8;
    // Of all channels together, for formats in which long silence takes next to nothing.
    static constexpr uint64_t MaximumSamples = (uint64_t{1} << 31) / sizeof(float);

    int GetLength() const { return length_; }
    int GetChannels() const { return channels_; }
    double GetSampleRate() const { return sampleRate_; }
    // Of the file that the sound was read from.
    int GetSourceBits() const { return sourceBits_; }
    bool IsSourceFloat() const { return sourceFloat_; }
    // A zero stands before the first sample and behind the last one, for those who interpolate.
    float* GetChannel(int channel) { return blocks_[static_cast<size_t>(channel)].data() + 1; }
    const float* GetChannel(int channel) const { return blocks_[static_cast<size_t>(channel)].data() + 1; }
    const YString& GetName() const { return name_; }
    void SetName(const YString& name) { name_ = name; }

    void Free();
    // Silence, unless the sound has this shape already: then it stays.
    void Allocate(int channels, int length);
    void SetFormat(int channels, double sampleRate, int length, bool clear);
    // Takes over the other one's sound; the name stays.
    void TakeSound(YAudioSampleData&& other);

    static YAudioSampleData LoadWAV(YStream& stream);
    static YAudioSampleData LoadMP3(YStream& stream);
    static YAudioSampleData LoadAIFF(YStream& stream);
    static YAudioSampleData LoadFLAC(YStream& stream);
    static YAudioSampleData LoadYAF(YStream& stream);

private:
    // Little-endian samples of 8 (unsigned), 16, 24 or 32 bits.
    void ConvertInterleaved(const std::vector<uint8_t>& data, int bits, int channels, bool isFloat);

    std::array<std::vector<float>, MaximumChannels> blocks_;
    int length_ = 0;
    int channels_ = 1;
    double sampleRate_ = 44100;
    int sourceBits_ = 16;
    bool sourceFloat_ = true;
    YString name_;
};

// By the file's extension; with an unknown one every reader is tried. After a failure the sample is what it was.
void LoadAudioFile(YAudioSampleData& sample, const YString& path);
