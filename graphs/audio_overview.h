#pragma once

#include <vector>

class YAudioSampleData;

// The lowest and the highest sample of any part of a sound, without reading all of them.
class YAudioOverview {
public:
    struct Range {
        float lowest;
        float highest;

        void Include(const Range& other);
    };

    // The sound stays the caller's, who builds the overview anew when it has changed.
    explicit YAudioOverview(const YAudioSampleData& sound);

    // At least one sample, inside the sound.
    Range GetRange(int channel, int first, int end) const;

private:
    static constexpr int BlockLength = 256;

    const YAudioSampleData& sound_;
    std::vector<std::vector<Range>> blocks_; // by channel
};
