/*
 * Answers for the lowest and highest sample of a part by measuring whole blocks once, in the
 * constructor, and reading single samples only at the edges of the part that is asked for.
 */
#include "graphs/audio_overview.h"

#include "streams/audio_sample.h"

#include <algorithm>

namespace {

YAudioOverview::Range Measure(const float* samples, int first, int end)
{
    // The first sample is read without a test, so a range must never be empty.
    YAudioOverview::Range range = {samples[first], samples[first]};
    for (int i = first + 1; i < end; ++i) {
        range.lowest = samples[i] < range.lowest ? samples[i] : range.lowest;
        range.highest = samples[i] > range.highest ? samples[i] : range.highest;
    }
    return range;
}

} // namespace

void YAudioOverview::Range::Include(const Range& other)
{
    lowest = std::min(lowest, other.lowest);
    highest = std::max(highest, other.highest);
}

YAudioOverview::YAudioOverview(const YAudioSampleData& sound) : sound_(sound)
{
    for (int channel = 0; channel < sound.GetChannels(); ++channel) {
        std::vector<Range>& blocks = blocks_.emplace_back();
        blocks.reserve(static_cast<size_t>(sound.GetLength() / BlockLength));
        // Only full blocks are kept. What is left at the end of the sound is read from the samples
        // when it is needed.
        for (int first = 0; first + BlockLength <= sound.GetLength(); first += BlockLength)
            blocks.push_back(Measure(sound.GetChannel(channel), first, first + BlockLength));
    }
}

YAudioOverview::Range YAudioOverview::GetRange(int channel, int first, int end) const
{
    const float* const samples = sound_.GetChannel(channel);
    // The start is rounded up and the end down, to the blocks that lie wholly inside. For 200 to
    // 1000 these are blocks 1 and 2, samples 256 to 767; 200 to 255 and 768 to 999 are then
    // measured singly.
    const int firstBlock = (first + BlockLength - 1) / BlockLength;
    const int endBlock = end / BlockLength;
    // No whole block lies inside, so there is none to begin with below.
    if (firstBlock >= endBlock)
        return Measure(samples, first, end);
    const std::vector<Range>& blocks = blocks_[static_cast<size_t>(channel)];
    Range range = blocks[static_cast<size_t>(firstBlock)];
    for (int i = firstBlock + 1; i < endBlock; ++i)
        range.Include(blocks[static_cast<size_t>(i)]);
    if (first < firstBlock * BlockLength)
        range.Include(Measure(samples, first, firstBlock * BlockLength));
    if (endBlock * BlockLength < end)
        range.Include(Measure(samples, endBlock * BlockLength, end));
    return range;
}
