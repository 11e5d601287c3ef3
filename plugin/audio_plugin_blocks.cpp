/*
 * Carries each host block through the effect and back. ProcessBuffers takes the processing lock
 * and then the parameter lock, cuts the block into pieces and sends each through fetching, effect,
 * bypass fade and delivery. Every channel owns an input, a dry and an output buffer; the dry one
 * is delayed as much as the effect delays its sound, so the two can be mixed or swapped at any
 * sample. The effect may run at a multiple of the host's rate, and positions inside a block count
 * in that higher rate.
 */
#include "core/thread.h"
#include "dsp/filter.h"
#include "dsp/vector_ops.h"
#include "plugin/blocks.h"

#include <algorithm>
#include <functional>

namespace {

using Places = const float* const*;

// In seconds: at 48000 Hz the fade takes 480 samples.
constexpr double BypassFadeTime = 0.01;
// After it the filters have forgotten that they began in the middle of a wave, or with an older sound.
constexpr double SettlingTime = 0.02;

// The buffer that a channel of a group hears: missing ones take their left neighbour's, a mono input is for both sides.
const float* FindSource(Places group, int channel, int connectedInputs, int connectedOutputs)
{
    // Without a first buffer the whole group is silent, which also lets the search below rely on
    // finding one.
    if (connectedInputs == 0 || !group[0])
        return nullptr;
    // With one input and two outputs, channel 1 gets group[0]; with two inputs, channel 2 gets
    // nothing. A negative count skips this test and leaves the choice to the pointers.
    if (connectedInputs > 0 && channel >= connectedInputs)
        return connectedInputs == 1 && connectedOutputs <= 2 ? group[0] : nullptr;
    // Stops at channel 0 at the latest, since group[0] was checked above.
    while (!group[channel])
        --channel;
    return group[channel];
}

// Works in place. Left 0.75 and right 0.25 become mid 0.5 and side 0.25; because the halving
// happens here, decoding is a plain sum and difference.
void EncodeMidSide(float* left, float* right, int count)
{
    for (int i = 0; i < count; ++i) {
        // Kept aside because the side still needs the old left sample.
        const float mid = (left[i] + right[i]) * 0.5f;
        right[i] = (left[i] - right[i]) * 0.5f;
        left[i] = mid;
    }
}

void DecodeMidSide(float* mid, float* side, int count)
{
    for (int i = 0; i < count; ++i) {
        const float left = mid[i] + side[i];
        side[i] = mid[i] - side[i];
        mid[i] = left;
    }
}

bool IsMidSide(int mode)
{
    return mode == YAudioPlugin::Mid || mode == YAudioPlugin::Side || mode == YAudioPlugin::MidSide;
}

// Steps by GroupStride from group to group, however few channels are filled, and skips places
// without a buffer.
void Silence(float* const* outputs, int groups, int channels, int count)
{
    for (int group = 0; group < groups; ++group, outputs += YAudioPlugin::GroupStride) {
        for (int channel = 0; channel < channels; ++channel) {
            if (outputs[channel])
                std::fill_n(outputs[channel], count, 0.0f);
        }
    }
}

} // namespace

// In an export, until the settings are in that MIDI or a trigger asked for: the next block may bring automation that
// counts over them. Those that let the sound fade out first need blocks for that.
void YAudioPlugin::AwaitSettings(int count)
{
    constexpr int LongestWait = 2000; // who brings them may be telling a host that itself waits for this block
    // The count goes on from block to block while settings are missing, so 2000 rounds are the
    // limit for all these blocks together, not for each.
    if (!IsAwaitingSettings())
        waited_ = 0;
    for (; waited_ < LongestWait && IsAwaitingSettings() && !blocks_->pause.HasBegun(); ++waited_) {
        YSleep(1);
        blocks_->pause.HearBlock(count); // it's still to come
    }
}

// Answers false while the processing is rebuilt or about to be, unless there is time to wait for the end of that, as in
// exports.
bool YAudioPlugin::EnterBlock()
{
    // Read once, so that the way of locking and the end of the loop agree even if the flag changes
    // meanwhile.
    const bool isExporting = isExporting_;
    // In real time, 2 spare sleeps give three tries with two sleeps between them. After true the
    // caller holds processingLock and has to leave it.
    for (int left = blocks_->pause.GetSpareSleeps();; --left) {
        if (processingLock.Enter(isExporting ? -1 : 0) == 0) {
            if (!blocks_->pause.IsSilent())
                return true;
            // Left before sleeping, or whoever wants to rebuild during the silence could not get
            // the lock.
            processingLock.Leave();
        }
        if (!isExporting && left <= 0)
            return false;
        YSleep(1);
    }
}

void YAudioPlugin::ProcessBuffers(const float* const* inputs, float* const* outputs, int count, bool replace)
{
    if (count <= 0 || !outputs || !outputs[0])
        return;
    blocks_->pause.HearBlock(count);
    HearTriggers();
    if (isExporting_)
        AwaitSettings(count);
    // A refused block is silenced only when replacing; when adding, untouched outputs already mean
    // that nothing was added.
    if (!EnterBlock()) {
        if (replace)
            Silence(outputs, GetOutputGroupCount(), hostGroupSize, count);
        return;
    }
    // Taken after processingLock and left before it.
    parameterLock.Enter(-1);
    // MoveTo overwrites songPosition for every part, so the position at the block's start is kept
    // here.
    blockPosition_ = songPosition;
    const bool isDone = Guarded("YAudioPlugin::ProcessBuffers", false, [&] {
        if (!isReady_)
            return false;
        // Blocks outside an export set the flag; the first one inside finds it set and clears it,
        // so BeginExport runs once for each export.
        if (isNextExportNew_.exchange(!isExporting_) && isExporting_)
            BeginExport();
        const float* inputPlaces[Blocks::MaximumPlaces] = {};
        float* outputPlaces[Blocks::MaximumPlaces] = {};
        for (int start = 0; start < count; start += LongestPiece) {
            // Positions count at the effect's rate: sample 64 of the block with factor 4 is 256.
            MoveTo(start * blocks_->factor);
            blocks_->ForEachChannel([&](const Blocks::Channel&, int group, int channel) {
                const int place = group * GroupStride + channel;
                const bool isInput = inputs && group < blocks_->inputGroups && inputs[place];
                const bool isOutput = group < blocks_->outputGroups && outputs[place];
                // Null marks a missing buffer, and adding an offset to it would hide that.
                inputPlaces[place] = isInput ? inputs[place] + start : nullptr;
                outputPlaces[place] = isOutput ? outputs[place] + start : nullptr;
            });
            ProcessPiece(inputPlaces, outputPlaces, std::min(count - start, LongestPiece), replace);
        }
        return true;
    });
    // Puts the position back to the block's start, also when the body ended early.
    MoveTo(0);
    if (!isDone && replace)
        Silence(outputs, GetOutputGroupCount(), hostGroupSize, count);
    // Asked under the lock, but the worker is woken only after both locks are left.
    const bool hasNewLatency = latency_.IsDue();
    parameterLock.Leave();
    processingLock.Leave();
    if (hasNewLatency)
        WakeWorker();
}

void YAudioPlugin::MoveTo(int start)
{
    partStart_ = start;
    // Set back first, so that offsets count from the block's start and don't add up over several
    // calls.
    songPosition = blockPosition_;
    if (wantsTransport)
        songPosition = GetPositionAfter(start);
}

void YAudioPlugin::ProcessPiece(const float* const* inputs, float* const* outputs, int count, bool replace)
{
    Blocks& blocks = *blocks_;
    DoMarkedWork();
    TakeLatency();
    FetchInputs(inputs, count);

    const bool isBypassed = bypass;
    // While the share is still above 0 the effect plays on, so that the fade to bypass has
    // something to fade.
    if (isBypassed && blocks.effectShare == 0) {
        blocks.effectRests = true;
        MeasureBypass(count);
        // Swapping saves a copy; the old output may end up in dry because FetchInputs fills that
        // anew for the next piece.
        blocks.ForEachChannel([&](Blocks::Channel& channel, int, int) { channel.output.swap(channel.dry); });
        DeliverOutputs(outputs, count, replace);
        return;
    }
    // True only for the first piece after a rest, so the effect is reset once and not in every
    // piece.
    if (std::exchange(blocks.effectRests, false)) {
        ResetEffect();
        blocks.clipLevel = {};
        // With a latency of 100 at 48000 Hz, 100 + 960 = 1060 samples pass before the effect fades
        // in.
        blocks.samplesToStart = GetLatency() + static_cast<int>(SettlingTime * hostSampleRate_);
    }
    PlayEffect(count);
    FadeBypass(isBypassed, count);
    DeliverOutputs(outputs, count, replace);
}

// The meters go on with what the effect would get.
void YAudioPlugin::MeasureBypass(int count)
{
    if (!meters_)
        return;
    float* inputs[Blocks::MaximumPlaces] = {};
    float* outputs[Blocks::MaximumPlaces] = {};
    blocks_->ForEachChannel([&](Blocks::Channel& channel, int group, int index) {
        inputs[group * GroupStride + index] = channel.input.data();
    });
    // May rewrite the input buffers as mid and side, which does no harm here: what is heard comes
    // from dry, filled before. The output pointers stay null and are merely reordered.
    ArrangeChannels(inputs, outputs, count);
    meters_->MeasureInput(inputs, processedChannels_, count);
    meters_->MeasureOutput(inputs, processedChannels_, count);
    for (int channel = 0; channel < processedChannels_; ++channel) {
        // Otherwise the displays could keep the values from before the bypass.
        meters_->ShowReduction(channel, 1);
        meters_->ShowSaturation(channel, 1);
    }
}

void YAudioPlugin::FadeBypass(bool isBypassed, int count)
{
    Blocks& blocks = *blocks_;
    // The share stands still for these samples. With 1060 left and pieces of 512, two pieces pass
    // whole and the fade starts at sample 36 of the third.
    const int unheard = std::min(blocks.samplesToStart, count);
    blocks.samplesToStart -= unheard;
    const float start = blocks.effectShare;
    const float step = (isBypassed ? -1.0f : 1.0f) / static_cast<float>(BypassFadeTime * hostSampleRate_);
    // Calculated from the index instead of summed up: starting from 0 at 48000 Hz, sample 240 gets
    // 0.5. The clamp ends the fade in the middle of a piece.
    const auto getShare = [=](int i) {
        return std::clamp(start + static_cast<float>(std::max(i - unheard, 0)) * step, 0.0f, 1.0f);
    };
    // The share at index count belongs to the next piece's first sample, so the pieces join
    // without a jump.
    blocks.effectShare = getShare(count);
    // Full effect at both ends means full effect throughout, and the output can stay as it is.
    if (start == 1 && blocks.effectShare == 1)
        return;
    blocks.ForEachChannel([&](Blocks::Channel& channel, int, int) {
        for (int i = 0; i < count; ++i)
            channel.output[i] = channel.dry[i] + (channel.output[i] - channel.dry[i]) * getShare(i);
    });
}

void YAudioPlugin::FetchInputs(const float* const* inputs, int count)
{
    Blocks& blocks = *blocks_;
    const YSoundPause::Fade fade = blocks.pause.FadeIn(count);
    // Makes up the difference between the latency given by GetLatency and that of the present
    // processing: 500 against 300 gives a wait of 200.
    const int wait = blocks.wait.Move(GetLatency() - blocks.latency, count, hostSampleRate_);
    blocks.ForEachChannel([&](Blocks::Channel& channel, int group, int index) {
        const float* source = group < blocks.inputGroups
                                  ? FindSource(inputs + group * GroupStride, index, connectedInputs_, connectedOutputs_)
                                  : nullptr;
        if (source)
            CopyGuardedVector(channel.input.data(), source, count);
        else
            std::fill_n(channel.input.data(), count, YAudioFilters::Silence);
        fade.Apply(channel.input.data());
        // Comes before the path splits into dry and effect, so both wait equally.
        channel.waitDelay.Process(channel.input.data(), channel.input.data(), count, wait);
        channel.dryDelay.Process(channel.input.data(), channel.dry.data(), count, blocks.latency);
    });
}

void YAudioPlugin::PlayEffect(int count)
{
    Blocks& blocks = *blocks_;
    RunEffect(count);
    if (blocks.agc.IsActive())
        ApplyMatchedGain(count);
    // Channels beside the effect are only as late as it.
    blocks.ForEachChannel([&](Blocks::Channel& channel, int, int index) {
        // ArrangeChannels keeps disabled surround channels away from the effect, so their output
        // has to be filled from dry here.
        if (index >= channelsPerGroup_ || (activeMode_ == Surround && !blocks.surroundEnabled[index]))
            std::copy_n(channel.dry.data(), count, channel.output.data());
    });
}

// Where the effect changes something.
void YAudioPlugin::ApplyMatchedGain(int count)
{
    Blocks& blocks = *blocks_;
    // The processed channels are packed to the front: in Right mode channel 1 lands at index 0 and
    // the count is 1.
    const float* dry[GroupStride] = {};
    float* matched[GroupStride] = {};
    int matchedCount = 0;
    for (int i = 0; i < channelsPerGroup_; ++i) {
        if (!IsProcessed(i))
            continue;
        dry[matchedCount] = blocks.places[i]->dry.data();
        matched[matchedCount++] = blocks.places[i]->output.data();
    }
    // While an effect starts after bypass, it hasn't the sound yet that the input would be compared with.
    const bool measures = blocks.samplesToStart == 0;
    // Without input groups there is nothing to compare with, hence the null.
    blocks.agc.Process(blocks.inputGroups > 0 ? dry : nullptr, matched, count, matchedCount, measures);
}

// At its own rate.
void YAudioPlugin::RunEffect(int count)
{
    Blocks& blocks = *blocks_;
    float* inputs[Blocks::MaximumPlaces] = {};
    float* outputs[Blocks::MaximumPlaces] = {};
    const bool isUpsampled = blocks.factor > 1;
    blocks.ForEachChannel([&](Blocks::Channel& channel, int group, int index) {
        if (index >= channelsPerGroup_)
            return; // passes beside the effect
        const int place = group * GroupStride + index;
        if (isUpsampled)
            channel.upsampler.Upsample(channel.input.data(), count);
        else
            std::fill_n(channel.output.data(), count, 0.0f); // a mode may leave it out
        inputs[place] = isUpsampled ? channel.upsampler.GetInput() : channel.input.data();
        outputs[place] = isUpsampled ? channel.upsampler.GetOutput() : channel.output.data();
        // Runs in place at the effect's rate, so its length is counted in upsampled samples.
        channel.restDelay.Process(inputs[place], inputs[place], count * blocks.factor, blocks.restOfLatency);
    });
    ProcessChannelModes(inputs, outputs, count * blocks.factor);
    if (isUpsampled) {
        // From the effect's rate to the host's: 96 samples with factor 4 are 24.
        const int latency = blocks.GetUpsamplingLatency() / blocks.factor;
        const float level = blocks.clipLevel.Move(static_cast<float>(GetOutputClipLevel()), latency, count);
        blocks.ForEachChannel([&](Blocks::Channel& channel, int group, int index) {
            if (group >= blocks.outputGroups || index >= channelsPerGroup_)
                return;
            channel.upsampler.Downsample(channel.output.data(), count);
            // The filter for downsampling can overshoot the level that the effect kept to, so
            // peaks are cut again afterwards.
            if (IsAllProcessed(index))
                ClampVector(channel.output.data(), count, -level, level);
        });
    }
}

bool YAudioPlugin::IsProcessed(int channel) const
{
    if (activeMode_ == Surround)
        return blocks_->surroundEnabled[channel];
    // Left mode leaves out channel 1 and Right mode channel 0. In Mid and Side modes both count as
    // processed, since decoding spreads the result over both.
    return channelsPerGroup_ < 2 || activeMode_ != (channel == 0 ? Right : Left);
}

// What passes beside the effect may be louder than its ceiling.
bool YAudioPlugin::IsAllProcessed(int channel) const
{
    // In Mid mode left is mid plus an unprocessed side, so neither channel may be clamped.
    return IsProcessed(channel) && (channelsPerGroup_ < 2 || (activeMode_ != Mid && activeMode_ != Side));
}

void YAudioPlugin::ProcessChannelModes(float* const* modeInputs, float* const* modeOutputs, int count)
{
    float* inputs[Blocks::MaximumPlaces];
    float* outputs[Blocks::MaximumPlaces];
    // ArrangeChannels reorders these copies, while the caller's arrays keep the order that
    // decoding needs.
    std::copy_n(modeInputs, Blocks::MaximumPlaces, inputs);
    std::copy_n(modeOutputs, Blocks::MaximumPlaces, outputs);
    ArrangeChannels(inputs, outputs, count);
    ProcessInSteps(inputs, outputs, count);
    if (activeMode_ == Surround || channelsPerGroup_ != 2)
        return;
    // The channel that the mode leaves out was put in second place by ArrangeChannels.
    if (processedChannels_ == 1)
        PassUnprocessed(inputs[1], outputs[1], count);
    if (!IsMidSide(activeMode_))
        return;
    // In Side mode the effect wrote through the swapped pointer into modeOutputs[1], so mid and
    // side are in their proper places here.
    for (int group = 0; group < blocks_->outputGroups; ++group, modeOutputs += GroupStride)
        DecodeMidSide(modeOutputs[0], modeOutputs[1], count);
}

// Gives the channels the form in which the mode processes them; those that it processes come first.
void YAudioPlugin::ArrangeChannels(float** inputs, float** outputs, int count)
{
    const Blocks& blocks = *blocks_;
    for (int group = 0; group < blocks.groups; ++group, inputs += GroupStride, outputs += GroupStride) {
        if (activeMode_ == Surround) {
            // Closes the gaps: with channels 0 and 2 enabled, channel 2 moves to place 1. As next
            // never passes i, no entry is overwritten before it is read.
            for (int i = 0, next = 0; i < blocks.channels; ++i) {
                if (!blocks.surroundEnabled[i])
                    continue;
                inputs[next] = inputs[i];
                outputs[next++] = outputs[i];
            }
            continue;
        }
        if (channelsPerGroup_ != 2)
            continue;
        // Has to come before the swap below, which would turn the sign of the side.
        if (IsMidSide(activeMode_))
            EncodeMidSide(inputs[0], inputs[1], count);
        if (activeMode_ == LeftRightNegative)
            std::transform(inputs[1], inputs[1] + count, inputs[1], std::negate<float>());
        if (activeMode_ == Right || activeMode_ == Side) {
            std::swap(inputs[0], inputs[1]);
            std::swap(outputs[0], outputs[1]);
        }
    }
}

// Gives the channel the effect's delay and crossover phase, so that it still fits the processed
// one.
void YAudioPlugin::PassUnprocessed(float* input, float* output, int count)
{
    blocks_->passDelay.Process(input, output, count, blocks_->effectLatency);
    ApplyCrossoverPhase(output, count, 1);
}

void YAudioPlugin::ProcessInSteps(float* const* blockInputs, float* const* blockOutputs, int count)
{
    // At least 1, or a rampStep of 0 would keep the loop below from ending.
    const int longestStep = std::max<int>(rampStep, 1);
    if (!ramps_.Prepare(count, longestStep)) {
        Process(blockInputs, blockOutputs, count);
        return;
    }
    ActualiseParameters();
    float* inputs[Blocks::MaximumPlaces];
    float* outputs[Blocks::MaximumPlaces];
    // MoveTo changes partStart_, so adding to the member itself would count earlier steps twice.
    const int start = partStart_;
    for (int done = 0; done < count;) {
        for (int i = 0; i < Blocks::MaximumPlaces; ++i) {
            inputs[i] = blockInputs[i] ? blockInputs[i] + done : nullptr;
            outputs[i] = blockOutputs[i] ? blockOutputs[i] + done : nullptr;
        }
        MoveTo(start + done);
        const int step = std::min(longestStep, count - done);
        Process(inputs, outputs, step);
        done += step;
        // With 100 samples and steps of 32, the steps are 32, 32, 32 and 4. The ramps advance
        // after the first three; Finish covers the last.
        if (done < count) {
            ramps_.Advance(step);
            ActualiseParameters();
        }
    }
    ramps_.Finish();
    ActualiseParameters();
}

void YAudioPlugin::DeliverOutputs(float* const* outputs, int count, bool replace)
{
    const YSoundPause::Fade fade = blocks_->pause.FadeOut(count);
    blocks_->ForEachChannel([&](Blocks::Channel& channel, int group, int index) {
        // Applied before the test for a missing buffer, so all channels go through the same fade.
        fade.Apply(channel.output.data());
        float* output = outputs[group * GroupStride + index];
        if (!output || group >= blocks_->outputGroups)
            return;
        if (replace)
            std::copy_n(channel.output.data(), count, output);
        else
            std::transform(output, output + count, channel.output.data(), output, std::plus<float>());
    });
}
