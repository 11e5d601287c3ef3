#pragma once

#include "dsp/delay.h"
#include "dsp/upsampler.h"
#include "plugin/agc_processor.h"
#include "plugin/audio_plugin.h"

#include <memory>
#include <vector>

// The memory of the block processing: buffers and delays for every channel in use, made for the longest piece.
struct YAudioPlugin::Blocks {
    static constexpr int MaximumPlaces = GroupStride * MaximumGroups;

    // What is heard: bypass and effect fade into each other over one block. After bypass the effect first plays
    // unheard until what it delivers has passed all its delays.
    enum class Heard { Effect, Bypass, BypassWhileEffectStarts };

    struct Channel {
        std::vector<float> input = std::vector<float>(LongestPiece);
        std::vector<float> output = std::vector<float>(LongestPiece);
        std::vector<float> dry = std::vector<float>(LongestPiece); // the input, as late as the effect's output
        YAudioFilters::Delay<float> dryDelay;
        std::unique_ptr<YUpsampler> upsampler;
    };

    void Prepare(int inputGroups, int outputGroups, int groupSize);
    void PrepareUpsampling(double sampleRate, int factor, bool highQuality);
    int GetUpsamplingLatency() const; // in host samples
    void SetSurround(const YShared<bool>* enables, int channels);
    void ReserveDelays(int effectLatency, int factor);
    void SetDelays(int total, int effect, bool reset);
    void StartAnew(bool bypass);

    // In use are the channels 0 to channels - 1 of the groups 0 to groups - 1.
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
    bool isOneInput = false; // the host gives one buffer for both channels

    YAudioFilters::Delay<float> passDelay; // for the channel that a mode leaves unprocessed, at the processing rate
    YAGCProcessor agc;
    bool isMatchingGain = false;

    Heard heard = Heard::Effect;
    int samplesToStart = 0; // until the effect may be heard after bypass
};
