/*
 * Sets up the channel memory, upsamplers and delays that block processing uses. The order matters:
 * channels first, then upsampling, then delays, whose lengths depend on the factor and the
 * upsampler's latency.
 */
#include "plugin/blocks.h"

#include <algorithm>

void YAudioPlugin::Blocks::PrepareChannels(int inputGroupCount, int outputGroupCount, int groupSize)
{
    inputGroups = std::min(inputGroupCount, MaximumGroups);
    outputGroups = std::min(outputGroupCount, MaximumGroups);
    groups = std::max(inputGroups, outputGroups);
    channels = std::min(groupSize, GroupStride);
    for (int group = 0; group < groups; ++group) {
        for (int channel = 0; channel < channels; ++channel) {
            // Groups lie GroupStride apart whatever their size, so a place keeps its channel when
            // the layout changes. Existing channels are reused.
            auto& place = places[group * GroupStride + channel];
            if (!place)
                place = std::make_unique<Channel>();
        }
    }
}

void YAudioPlugin::Blocks::PrepareUpsampling(double sampleRate, int newFactor, bool highQuality)
{
    factor = newFactor;
    ForEachChannel([&](Channel& channel, int, int) {
        if (factor > 1)
            channel.upsampler.Reserve(LongestPiece);
        channel.upsampler.Configure(sampleRate, factor, highQuality);
    });
}

int YAudioPlugin::Blocks::GetUpsamplingLatency() const
{
    // All channels are configured alike, so the first speaks for all.
    return factor < 2 || !places[0] ? 0 : places[0]->upsampler.GetLatency();
}

void YAudioPlugin::Blocks::SetSurround(const YShared<bool>* enables, int channelCount)
{
    surroundCount = 0;
    for (int i = 0; i < GroupStride; ++i) {
        // The count is checked first, so enables isn't read past its end.
        surroundEnabled[i] = i < channelCount && enables[i];
        surroundCount += surroundEnabled[i];
    }
}

void YAudioPlugin::Blocks::PrepareDelays(double sampleRate, int longestEffectLatency)
{
    // In samples of the host, with one more for the division's remainder: 100 and 30 at factor 4
    // give 33. Delays at the processing rate take the fade times factor, to last the same 10 ms.
    const int longest = (longestEffectLatency + GetUpsamplingLatency()) / factor + 1;
    const int fade = static_cast<int>(0.01 * sampleRate);
    passDelay.Reserve(longestEffectLatency, fade * factor);
    ForEachChannel([&](Channel& channel, int, int) {
        channel.waitDelay.Reserve(YLatencyReport::Step, fade - 1); // a step holds one sample more, and then fades
        channel.dryDelay.Reserve(longest, fade);
        channel.restDelay.Reserve(factor, fade * factor);
    });
}

void YAudioPlugin::Blocks::Reset()
{
    // Without a length, the next Move takes the missing delay at once instead of creeping towards
    // it.
    wait = {};
    clipLevel = {};
    passDelay.Reset();
    ForEachChannel([](Channel& channel, int, int) {
        channel.waitDelay.Reset();
        channel.dryDelay.Reset();
        channel.restDelay.Reset();
        channel.upsampler.Reset();
    });
}
