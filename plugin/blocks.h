#pragma once

#include "dsp/delay.h"
#include "dsp/upsampler.h"
#include "plugin/agc_processor.h"
#include "plugin/audio_plugin.h"
#include "plugin/sound_pause.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

// The memory of the block processing: buffers and delays for every channel in use, made for the longest piece.
struct YAudioPlugin::Blocks {
    static constexpr int MaximumPlaces = GroupStride * MaximumGroups;

    // The highest level that may leave the plug-in. What comes down from the higher rate was limited a while ago: all
    // levels count that what is still on its way may have had.
    class ClipLevel {
    public:
        float Move(float level, int latency, int count)
        {
            if (samplesLeft_ <= 0) {
                last_ = std::exchange(highest_, level);
                samplesLeft_ = latency + count; // the first block still moves to its level
            }
            highest_ = std::max(highest_, level);
            samplesLeft_ -= count;
            return std::max(highest_, last_);
        }

    private:
        float highest_ = 0; // in a stretch as long as the way down
        float last_ = 0;    // in the one before
        int samplesLeft_ = 0;
    };

    // How long the sound waits in front of everything, so that it becomes as late as the host is told. While what is
    // missing changes, as when a knob turns, this stays, or tones would be heard beside their own later copy. Then it
    // goes on by a sample in 10 ms.
    class Wait {
    public:
        int Move(int missing, int count, double sampleRate)
        {
            if (std::exchange(missing_, missing) != missing)
                samplesLeft_ = 0.04 * sampleRate;
            if (!length_)
                length_ = missing;
            if (samplesLeft_ <= 0 && length_ != missing) {
                *length_ += length_ < missing ? 1 : -1;
                samplesLeft_ = 0.01 * sampleRate;
            }
            samplesLeft_ -= count;
            return *length_;
        }

    private:
        int missing_ = 0;
        std::optional<int> length_; // once it plays
        double samplesLeft_ = 0;    // to the next change
    };

    struct Channel {
        std::vector<float> input = std::vector<float>(LongestPiece);
        std::vector<float> output = std::vector<float>(LongestPiece);
        std::vector<float> dry = std::vector<float>(LongestPiece); // the input, as late as the effect's output
        YAudioFilters::Delay<float> waitDelay;
        YAudioFilters::Delay<float> dryDelay;
        YAudioFilters::Delay<float> restDelay; // in front of the effect, by less than a sample of the host
        YUpsampler upsampler;
    };

    void PrepareChannels(int inputGroupCount, int outputGroupCount, int groupSize);
    void PrepareUpsampling(double sampleRate, int newFactor, bool highQuality);
    int GetUpsamplingLatency() const; // at the processing rate
    void SetSurround(const YShared<bool>* enables, int channelCount);
    void PrepareDelays(double sampleRate, int longestEffectLatency);
    // Forgets the past.
    void Reset();

    // Those of all groups in use: call(channel, group, index in the group).
    template<class Call>
    void ForEachChannel(Call call)
    {
        for (int group = 0; group < groups; ++group) {
            for (int channel = 0; channel < channels; ++channel)
                call(*places[group * GroupStride + channel], group, channel);
        }
    }

    std::unique_ptr<Channel> places[MaximumPlaces];
    int inputGroups = 0;
    int outputGroups = 0;
    int groups = 0;
    int channels = 0;
    int factor = 1;

    bool surroundEnabled[GroupStride] = {};
    int surroundCount = GroupStride;

    int effectLatency = 0;                 // at the processing rate
    int restOfLatency = 0;                 // at that rate, up to a whole sample of the host
    int latency = 0;                       // with upsampling, at the host's rate
    Wait wait;
    YAudioFilters::Delay<float> passDelay; // for the channel that a mode leaves unprocessed
    YAGCProcessor agc;

    ClipLevel clipLevel;
    YSoundPause pause;
    float effectShare = 1; // of what is heard; the rest is bypass
    bool effectRests = false;
    int samplesToStart = 0; // until it may be heard: what it delivers has passed all its delays then
};
