/*
 * Plays short blocks of samples through YAudioPlugin and checks what comes out, along with its
 * latency, state, parameters and reports to the host. HalvingPlugin serves as the effect: it
 * halves its input and delays it by the number of samples that a test puts into latency. A test
 * sets the plugin up, calls InitProcessing where a change must take hold at once, and sends a
 * block through Play, on its own thread or on another one. Host collects notes and latency reports
 * and calls back from a second thread, which would hang if a report came with a lock held.
 */
#include "core/module.h"
#include "core/module_user.h"
#include "plugin/audio_plugin.h"
#include "plugin/configuration.h"
#include "plugin/effect_adapter.h"
#include "streams/xml_item.h"
#include "tests/support/audio_files.h"
#include "tests/support/environment.h"
#include "tests/support/temporary_folder.h"
#include "values/parameters/parameter_factory.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <gmock/gmock.h>
#include <limits>
#include <thread>

using testing::Each;
using testing::ElementsAre;

namespace {

// Halves its input, so many samples later.
class HalvingPlugin final : public YAudioPlugin {
public:
    explicit HalvingPlugin(int groupSize = 2)
    {
        // The pins are described before InitProcessing sets up the sound. It may reach the
        // overrides below, since the members, queues_ among them, are already built when the body
        // of the constructor runs.
        hostGroupSize = groupSize;
        for (int i = 0; i < groupSize; ++i) {
            inputNames.Add("In");
            outputNames.Add("Out");
        }
        InitProcessing();
    }
    // The worker has to end before the members go. A base destructor would stop it too late, with
    // latency and onProcess already destroyed.
    ~HalvingPlugin() override { StopWorker(); }

    using YAudioPlugin::NamePins;
    using YAudioPlugin::StartWorker;
    using YAudioPlugin::StopWorker;

    // Atomic because tests change it while other threads may ask for it. A new value reaches
    // queues_ only through ResetEffect, so until then the plugin tells one delay and has another.
    std::atomic<int> latency = 0;
    int calls = 0;
    // Set before onProcess runs, so that a hook can tell how long the present part of the block
    // is.
    int lastCount = 0;
    // Runs inside Process before any output is written, and may throw to act as a failing effect.
    // It must hold a function, as it is called without a check.
    std::function<void()> onProcess = [] {};

private:
    void Store(bool saving, YXMLItem& item) override
    {
        // A negative latency makes saving and loading fail, which is where TellsThatSavingFailed
        // gets its error from.
        if (latency < 0)
            throw YException("unsound");
        if (saving)
            item.SetAttributeInt("latency", latency);
        else
            latency = static_cast<int>(item.GetAttribute("latency").ToInteger());
    }
    bool CanLoad(const YXMLItem& item) const override { return item.HasAttribute("latency"); }
    void InitEffect(int) override { ResetEffect(); }
    void ResetEffect() override
    {
        // As many zeros as the latency go ahead of the input. With a latency of 10, a block of 8
        // plays 8 zeros and the next one 2 more before the first real sample.
        for (auto& queue : queues_)
            queue.assign(static_cast<size_t>(latency), 0.0f);
    }
    void Process(float* const* inputs, float* const* outputs, int count) override
    {
        ++calls;
        lastCount = count;
        onProcess();
        for (int channel = 0; channel < processedChannels_; ++channel) {
            std::vector<float>& queue = queues_[channel];
            // The input is copied before an output is written, so both may be the same buffer.
            // After this the queue holds at least count samples, even with a latency of 0, and the
            // loop can't read past its end.
            queue.insert(queue.end(), inputs[channel], inputs[channel] + count);
            for (int i = 0; i < count; ++i)
                outputs[channel][i] = queue[static_cast<size_t>(i)] / 2;
            // Further output groups get a copy of the first, each GroupStride pointers after the
            // one before.
            for (int group = 1; group < GetOutputGroupCount(); ++group)
                std::copy_n(outputs[channel], count, outputs[group * GroupStride + channel]);
            queue.erase(queue.begin(), queue.begin() + count);
        }
    }
    int GetEffectLatency() const override { return latency; }
    int GetLongestLatency() const override { return 1000; }

    std::vector<float> queues_[GroupStride];
};

// Plays what comes in beside the main input.
class SidechainModule final : public YAudioEffectPlugin {
public:
    int GetInputGroupCount() const override { return 2; }
    void Process(const float* const* inputs, float* const* outputs, int count) override
    {
        // The second input group starts MaximumChannels pointers after the first. The main input
        // is left unread, so what a test hears has come by the sidechain.
        for (int channel = 0; channel < channels_; ++channel)
            std::copy_n(inputs[MaximumChannels + channel], count, outputs[channel]);
    }
};

using Samples = std::vector<float>;

struct Output {
    Samples left;
    Samples right;
};

// Outputs start at 0.25 to tell replacing from adding: an input of 1 gives 0.5 when it replaces
// and 0.75 when it is added, and 0.25 remains where nothing was added. An empty right becomes a
// null pointer, a channel that the host doesn't supply. Otherwise it must be as long as left,
// whose size is that of the block.
Output Play(YAudioPlugin& plugin, const Samples& left, const Samples& right, bool replace = true)
{
    Output out{Samples(left.size(), 0.25f), Samples(left.size(), 0.25f)};
    const float* inputs[8] = {left.data(), right.empty() ? nullptr : right.data()};
    float* outputs[8] = {out.left.data(), out.right.data()};
    plugin.ProcessBuffers(inputs, outputs, static_cast<int>(left.size()), replace);
    return out;
}

class Host final : public YAudioPluginAdapter {
public:
    explicit Host(YAudioPlugin& plugin) : plugin(plugin) {}
    void SendAutomation(int, double) override {}
    void GenerateMIDIEvent(int delta, const uint8_t*) override { notes.push_back(delta); }
    // The thread below needs the plugin for InitProcessing while join waits here, so a caller that
    // kept a lock which InitProcessing takes would hang. The flag finds a report that begins while
    // another is still under way.
    void ReportLatency() override
    {
        EXPECT_FALSE(isRebuilding.exchange(true)) << "the host may stop the sound for each report";
        onReport();
        // Hosts call back, from other threads too.
        std::thread([this] { plugin.InitProcessing(); }).join();
        isRebuilding = false;
        // Counted last: whoever waits for a report knows that the rebuilding is over, and onReport
        // still sees 0 during the first one.
        ++reports;
    }

    YAudioPlugin& plugin;
    std::vector<int> notes;
    std::function<void()> onReport = [] {};
    std::atomic<int> reports = 0;
    std::atomic<bool> isRebuilding = false;
};

} // namespace

TEST(AudioPlugin, NamesItsPins)
{
    // Declared before the variable and so destroyed after it: the folder exists for as long as the
    // variable names it.
    const TemporaryFolder folder;
    const ChangedVariable data("XDG_DATA_HOME", folder.path.string());
    // A group has 2 pins, or 8 in surround, so 3 groups make 6 or 24. Surround channels count from
    // 0, hence 7 for the last, and sidechains are numbered from the second on.
    const struct {
        bool surround;
        int groups;
        int pins;
        const char* last;
    } cases[] = {
        {false, 1, 2, "In R"}, {false, 2, 4, "Sidechain R"}, {false, 3, 6, "Sidechain R 2"},
        {true, 1, 8, "In 7"},  {true, 2, 16, "Sidechain 7"}, {true, 3, 24, "Sidechain 2 7"},
    };
    for (const auto& [surround, groups, pins, last] : cases) {
        YPluginConfiguration::SetSurround(surround);
        HalvingPlugin plugin;
        // The constructor has added names of its own; without them the counts and indexes below
        // are those of NamePins alone.
        plugin.inputNames.Clear();
        plugin.outputNames.Clear();
        plugin.NamePins(groups);
        EXPECT_EQ(plugin.inputNames.Count(), pins);
        EXPECT_EQ(plugin.inputNames[pins - 1], last);
        EXPECT_EQ(plugin.outputNames[1], surround ? "Out 1" : "Out R");
    }
}

TEST(AudioPlugin, AppliesChannelModes)
{
    // In Mid mode, L = 1 and R = 0 make mid 0.5 and side 0.5. Halving mid alone leaves 0.25, so L
    // becomes 0.25 + 0.5 = 0.75 and R becomes 0.25 - 0.5 = -0.25. Side halves the other part and
    // gives 0.75 and 0.25. LeftRightNegative also turns the sign of the right channel.
    const struct {
        YAudioPlugin::ChannelMode mode;
        float left[2]; // of L = 1, R = 0
        float right[2];
    } cases[] = {
        {YAudioPlugin::LeftRight, {0.5, 0}, {0, 0.5}},
        {YAudioPlugin::Left, {0.5, 0}, {0, 1}},
        {YAudioPlugin::Right, {1, 0}, {0, 0.5}},
        {YAudioPlugin::Mid, {0.75, -0.25}, {-0.25, 0.75}},
        {YAudioPlugin::Side, {0.75, 0.25}, {0.25, 0.75}},
        {YAudioPlugin::MidSide, {0.5, 0}, {0, 0.5}},
        {YAudioPlugin::LeftRightNegative, {0.5, 0}, {0, -0.5}},
    };
    for (const auto& [mode, left, right] : cases) {
        HalvingPlugin plugin;
        plugin.SetChannelMode(mode);
        // One channel is silent each time, so what a mode carries from one side to the other can
        // be read off directly.
        const Output fromLeft = Play(plugin, Samples(8, 1.0f), Samples(8, 0.0f));
        EXPECT_NEAR(fromLeft.left[7], left[0], 1e-6) << mode;
        EXPECT_NEAR(fromLeft.right[7], left[1], 1e-6) << mode;
        const Output fromRight = Play(plugin, Samples(8, 0.0f), Samples(8, 1.0f));
        EXPECT_NEAR(fromRight.left[7], right[0], 1e-6) << mode;
        EXPECT_NEAR(fromRight.right[7], right[1], 1e-6) << mode;
    }
}

TEST(AudioPlugin, PlaysSurroundChannelsThatAreEnabled)
{
    HalvingPlugin plugin(8);
    const auto play = [&] {
        float samples[8][4];
        const float* inputs[8];
        float* outputs[8];
        for (int i = 0; i < 8; ++i) {
            std::fill_n(samples[i], 4, static_cast<float>(i + 1));
            // Played in place, so a channel that the plugin leaves alone still holds its input of
            // i + 1.
            inputs[i] = outputs[i] = samples[i];
        }
        plugin.ProcessBuffers(inputs, outputs, 4, true);
        Samples last;
        for (const auto& channel : samples)
            last.push_back(channel[3]);
        return last;
    };
    EXPECT_THAT(play(), ElementsAre(0.5, 1, 3, 4, 5, 6, 7, 8)) << "beyond stereo the input passes";
    // Channel 1 is switched off and passes its 2 whole, while Surround mode halves the seven
    // others, such as 3 to 1.5.
    plugin.surroundEnables[1] = false;
    plugin.SetChannelMode(YAudioPlugin::Surround);
    EXPECT_THAT(play(), ElementsAre(0.5, 2, 1.5, 2, 2.5, 3, 3.5, 4));
}

TEST(AudioPlugin, BringsSidechainsToModules)
{
    const TemporaryFolder folder;
    const ChangedVariable data("XDG_DATA_HOME", folder.path.string());
    YAudioEffectPluginToAudioPluginAdapter plugin;
    plugin.Initialize("Sidechain", YPlugin::Call<SidechainModule>);
    for (const int factor : {1, 2}) {
        plugin.SetUpsamplingFactor(factor);
        // Main, left and right have different levels, so a mix-up of groups or channels changes
        // the result. Just the last sample is compared, when the start of the sound has long
        // passed through the upsampling.
        const Samples main(4800, 0.5f);
        const Samples left(4800, 0.25f);
        const Samples right(4800, 0.125f);
        Samples outs[2] = {main, main};
        const float* inputs[16] = {main.data(), main.data()};
        inputs[8] = left.data();
        inputs[9] = right.data();
        float* outputs[8] = {outs[0].data(), outs[1].data()};
        plugin.ProcessBuffers(inputs, outputs, 4800, true);
        EXPECT_NEAR(outs[0].back(), left.back(), 1e-3) << factor;
        EXPECT_NEAR(outs[1].back(), right.back(), 1e-3) << factor;
    }
}

TEST(AudioPlugin, PlaysAllOutputsOfAnEffect)
{
    HalvingPlugin plugin;
    // Four output names in groups of two make a second stereo output, which the host passes at
    // outputs[8] and outputs[9]. InitProcessing runs again to take it in.
    for (int i = 0; i < 2; ++i)
        plugin.outputNames.Add("Out 2");
    plugin.InitProcessing();
    // Levels of the second output. In Left mode its right channel is silent, where the first
    // output would pass its input, and bypass silences both of its channels.
    const struct {
        YAudioPlugin::ChannelMode mode;
        bool bypass;
        double left, right;
    } cases[] = {
        {YAudioPlugin::LeftRight, false, 0.5, 0.5},
        {YAudioPlugin::Left, false, 0.5, 0},
        {YAudioPlugin::MidSide, false, 0.5, 0.5},
        {YAudioPlugin::MidSide, true, 0, 0},
    };
    const auto playSecond = [&] {
        const Samples in(4800, 1.0f);
        // The buffers start at 1, so an output that nobody writes is heard as 1 and not taken for
        // silence.
        Samples outs[4] = {in, in, in, in};
        const float* inputs[8] = {in.data(), in.data()};
        float* outputs[16] = {outs[0].data(), outs[1].data()};
        outputs[8] = outs[2].data();
        outputs[9] = outs[3].data();
        plugin.ProcessBuffers(inputs, outputs, 4800, true);
        return std::pair(outs[2].back(), outs[3].back());
    };
    for (const int factor : {1, 2}) {
        plugin.SetUpsamplingFactor(factor);
        for (const auto& [mode, bypass, left, right] : cases) {
            plugin.SetChannelMode(mode);
            plugin.bypass = bypass;
            const auto [heardLeft, heardRight] = playSecond();
            EXPECT_NEAR(heardLeft, left, 1e-3) << factor << ' ' << mode;
            EXPECT_NEAR(heardRight, right, 1e-3) << factor << ' ' << mode;
        }
    }
    plugin.bypass = false;
    // An exception from the effect must neither reach the host nor leave old samples in the second
    // output.
    plugin.onProcess = [] { throw YException("unsound"); };
    EXPECT_EQ(playSecond(), std::pair(0.0f, 0.0f));
}

TEST(AudioPlugin, KeepsItsOwnSettingsForAModuleWithoutAny)
{
    const TemporaryFolder folder;
    const ChangedVariable data("XDG_DATA_HOME", folder.path.string());
    YAudioEffectPluginToAudioPluginAdapter plugin;
    plugin.Initialize("Sidechain", YPlugin::Call<SidechainModule>);
    // SidechainModule stores nothing itself, so bypass belongs to the plugin's own part of the
    // state. It is turned off again before loading, so that a true can only come from there.
    plugin.bypass = true;
    YSharedBufferPtr state;
    ASSERT_TRUE(plugin.SaveState(state));
    plugin.bypass = false;
    EXPECT_TRUE(plugin.LoadState(state.Data(), state.Size()));
    EXPECT_TRUE(plugin.bypass);
}

TEST(AudioPlugin, KeepsBadSamplesAway)
{
    HalvingPlugin plugin;
    const float infinity = std::numeric_limits<float>::infinity();
    // Infinities and NaN are played as 0. Finite values are held to 1e6 either way, so 1e30 is
    // heard as 5e5 after halving. The last 1 shows that bad samples leave no trace in later ones.
    const Samples left = {1, infinity, -infinity, std::nanf(""), 1e30f, -1e30f, 1};
    EXPECT_THAT(Play(plugin, left, left).left,
                testing::Pointwise(testing::FloatNear(1e-6f), {0.5f, 0.0f, 0.0f, 0.0f, 5e5f, -5e5f, 0.5f}));
    EXPECT_EQ(left[1], infinity) << "the host's input changed";
}

TEST(AudioPlugin, CompletesMissingChannels)
{
    for (const int groupSize : {2, 8}) {
        HalvingPlugin plugin(groupSize);
        // One input for two outputs: the right one plays the left input, 1 halved to 0.5, though
        // its own pointer is null.
        plugin.SetChannelCounts(1, 2);
        EXPECT_THAT(Play(plugin, Samples(4, 1.0f), {}).right, Each(0.5f)) << "mono on a stereo track";
    }
    HalvingPlugin plugin;
    EXPECT_THAT(Play(plugin, Samples(4, 1.0f), {}).right, Each(0.5f)) << "takes its neighbour";
    // Without inputs the buffers that are passed don't count: replacing gives 0, and adding leaves
    // the 0.25 as it was.
    plugin.SetChannelCounts(0, 2);
    EXPECT_THAT(Play(plugin, Samples(4, 1.0f), Samples(4, 1.0f)).left, Each(testing::FloatNear(0, 1e-6f)));
    EXPECT_THAT(Play(plugin, Samples(4, 1.0f), Samples(4, 1.0f), false).left, Each(testing::FloatNear(0.25, 1e-6f)));
}

TEST(AudioPlugin, AddsToOutputs)
{
    HalvingPlugin plugin;
    EXPECT_THAT(Play(plugin, Samples(4, 1.0f), Samples(4, 0.5f), false).left, Each(0.75f));
    plugin.bypass = true;
    // Makes the bypass take hold at once; without this call it fades in, as in
    // FadesBypassInLineWithTheEffect. The right input of 0.5 then passes whole and makes 0.75 with
    // the 0.25 that was there.
    plugin.InitProcessing();
    EXPECT_THAT(Play(plugin, Samples(4, 1.0f), Samples(4, 0.5f), false).right, Each(0.75f));
}

TEST(AudioPlugin, IsSilentWhileSettingsAreReplaced)
{
    HalvingPlugin plugin;
    // This thread holds the change while another one plays, as the host's would. Its blocks must
    // return without waiting and without a call to the effect.
    const YAudioPlugin::StateChange change(plugin);
    Output replaced;
    Output added;
    std::thread([&] {
        replaced = Play(plugin, Samples(4, 1.0f), Samples(4, 1.0f));
        added = Play(plugin, Samples(4, 1.0f), Samples(4, 1.0f), false);
    }).join();
    EXPECT_THAT(replaced.left, Each(0.0f));
    EXPECT_THAT(added.left, Each(0.25f));
    EXPECT_EQ(plugin.calls, 0);
}

TEST(AudioPluginThreads, PlaysOnWhileTheEditorIsBuilt)
{
    HalvingPlugin plugin;
    Host host(plugin);
    plugin.SetHostAdapter(&host, "Test");
    // Held as if an editor were being built. SetSampleRate gets 50 ms on another thread to come as
    // far as it can, and even then a block has to sound.
    YLockGuard editor(plugin.editorLock);
    std::thread program([&] { plugin.SetSampleRate(48000); });
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    EXPECT_THAT(Play(plugin, Samples(4, 1.0f), Samples(4, 1.0f)).left, Each(0.5f));

    // The latency changes while this thread still has the editor's lock, so the report must be put
    // off. It comes once the lock is free, and just once for both threads.
    plugin.latency = 10;
    plugin.InitProcessing();
    EXPECT_EQ(host.reports, 0) << "called under a lock, the host could wait for ever";
    editor.Release();
    program.join();
    EXPECT_EQ(host.reports, 1);
}

TEST(AudioPluginThreads, LosesNothingInExports)
{
    HalvingPlugin plugin;
    // When exporting, a block waits for the end of the change instead of falling silent. The
    // change therefore has to end with its inner scope, before join; otherwise both threads would
    // wait for each other.
    plugin.SetExporting(true);
    Output out;
    std::thread sound;
    {
        const YAudioPlugin::StateChange change(plugin);
        sound = std::thread([&] { out = Play(plugin, Samples(4, 1.0f), Samples(4, 1.0f)); });
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    sound.join();
    EXPECT_THAT(out.left, Each(0.5f));
}

TEST(AudioPlugin, FadesBypassInLineWithTheEffect)
{
    HalvingPlugin plugin;
    plugin.latency = 10;
    plugin.SetSampleRate(800); // 10 ms are 8 samples
    EXPECT_EQ(plugin.GetLatency(), 16) << "not all hosts can take 10";
    const auto play = [&] { return Play(plugin, Samples(8, 1.0f), Samples(8, 1.0f)).left; };
    // Four blocks are 32 samples, enough for the zeros of a latency of 16 to leave the plugin.
    for (int i = 0; i < 4; ++i)
        play();
    EXPECT_FLOAT_EQ(play()[7], 0.5f);
    plugin.bypass = true;
    // The fade takes 8 samples from the halved to the whole sound, in steps of 0.5 / 8 = 0.0625.
    EXPECT_THAT(play(), ElementsAre(0.5, 0.5625, 0.625, 0.6875, 0.75, 0.8125, 0.875, 0.9375));
    EXPECT_THAT(play(), Each(1.0f));
    const int calls = plugin.calls;
    play();
    EXPECT_EQ(plugin.calls, calls) << "the effect rests";
    plugin.bypass = false;
    // These 32 samples are 16 of latency and 16 more for 20 ms at 800 Hz. Fading back sooner would
    // let the zeros at the start of the effect be heard.
    for (int i = 0; i < 4; ++i)
        EXPECT_THAT(play(), Each(1.0f)) << "its latency has to pass first, and 20 ms";
    EXPECT_THAT(play(), ElementsAre(1, 0.9375, 0.875, 0.8125, 0.75, 0.6875, 0.625, 0.5625));
    EXPECT_THAT(play(), Each(0.5f));
}

TEST(AudioPlugin, SplitsLongBlocks)
{
    HalvingPlugin plugin;
    Samples ramp(10000);
    for (size_t i = 0; i < ramp.size(); ++i)
        ramp[i] = static_cast<float>(i);
    std::vector<double> positions;
    plugin.onProcess = [&] { positions.push_back(plugin.songPosition); };
    const Output out = Play(plugin, ramp, ramp);
    for (size_t i = 0; i < ramp.size(); ++i)
        ASSERT_NEAR(out.right[i], static_cast<float>(i) / 2, 1e-3);
    // The 10000 samples are played in parts of 4096, 4096 and 1808, and songPosition moves on with
    // them. It counts in beats, here of 22050 samples, as at 44100 Hz and a tempo of 120.
    EXPECT_THAT(positions, ElementsAre(0, 4096 / 22050.0, 8192 / 22050.0));
    EXPECT_EQ(plugin.calls, 3);
    // An empty block returns without a call to the effect.
    Play(plugin, {}, {});
    EXPECT_EQ(plugin.calls, 3);
}

TEST(AudioPlugin, MovesParametersInSteps)
{
    // Declared before the plugin that works with it, and so destroyed after it.
    YPluginParameterInfo info;
    info.SetFloat("Gain", {}, {}, 0, 1, 0);
    info.interpolated = true;
    HalvingPlugin plugin;
    plugin.rampStep = 256;
    CreateCustomParameter(plugin, info);
    plugin.RebuildParameterIndex();
    std::vector<double> heard;
    plugin.onProcess = [&] { heard.push_back(info.GetEffectiveValue()); };
    const auto play = [&](size_t count) {
        heard.clear();
        Play(plugin, Samples(count), Samples(count));
        return heard;
    };
    EXPECT_THAT(play(1000), ElementsAre(0));
    plugin.SetParameter(0, 1);
    // The ramp spans the block and is renewed every 256 samples, so the effect sees 0, 256 / 1000,
    // 512 / 1000 and 768 / 1000. The target of 1 is there for the next block.
    EXPECT_THAT(play(1000), ElementsAre(0, 0.256, 0.512, 0.768));
    EXPECT_THAT(play(1000), ElementsAre(1));
    plugin.SetParameter(0, 0.5);
    EXPECT_THAT(play(100), ElementsAre(0.5)) << "shorter than a step";
    EXPECT_THAT(play(1000), ElementsAre(0.5));

    plugin.SetParameter(0, 0);
    // Every step sets 0.75 while the ramp is on its way to 0. Its end must not write the old
    // target over the newer value.
    plugin.onProcess = [&] { plugin.SetParameter(0, 0.75); };
    play(1000);
    EXPECT_EQ(info.GetEffectiveValue(), 0.75) << "arrived during a ramp";
}

TEST(AudioPlugin, KeepsTheTimeInEveryPartOfABlock)
{
    YPluginParameterInfo info;
    info.SetFloat("Gain", {}, {}, 0, 1, 0);
    info.interpolated = true;
    HalvingPlugin plugin;
    CreateCustomParameter(plugin, info);
    plugin.RebuildParameterIndex();
    plugin.SetSampleRate(48000);
    // At 48000 Hz and a tempo of 120, a 16th of a beat is 48000 * 60 / 120 / 16 = 1500 samples.
    // Beat 7 lies on this grid, so notes fall at 0, 1500 and so on to 9000; 10500 is past the
    // block.
    plugin.onProcess = [&] { // an arpeggio of 64th notes
        const double samplesPerNote = plugin.sampleRate * 60 / plugin.tempo / 16;
        const double start = plugin.songPosition * 16;
        // The small allowance keeps a note that falls on the start of a part: a position of
        // 112.0000000001 from rounding would otherwise be taken up to 113.
        for (double note = std::ceil(start - 1e-9);; ++note) {
            const int delta = static_cast<int>(std::lround((note - start) * samplesPerNote));
            // A note at or after the end belongs to the next part, which finds it from its own
            // songPosition. So none is lost or played twice at a split.
            if (delta >= plugin.lastCount)
                break;
            plugin.GenerateNote(delta, 0, 60, 1, true);
        }
    };
    for (const int factor : {1, 4}) {
        plugin.SetUpsamplingFactor(factor);
        Host host(plugin);
        plugin.SetHostAdapter(&host, "Test");
        for (const double gain : {0.25, 0.25, 0.75}) { // the last block is played in steps
            plugin.SetParameter(0, gain);
            host.notes.clear();
            plugin.songPosition = 7;
            Play(plugin, Samples(10000), Samples(10000));
            // The host gets positions in its own samples, counted from the start of its block,
            // whatever the upsampling and however the block was divided.
            EXPECT_THAT(host.notes, ElementsAre(0, 1500, 3000, 4500, 6000, 7500, 9000)) << factor << ' ' << gain;
        }
        // The plugin outlives this host, which goes at the end of each round, so it has to forget
        // the pointer first.
        plugin.SetHostAdapter(nullptr, "Test");
    }
}

TEST(AudioPlugin, ShowsHostsTheGroupWhereTwoNamesAreTheSame)
{
    struct Parameter final : YAutomationAdapter {
        YString GetParameterName(int) const override { return name; }
        YString name;
    };
    // A name that occurs once stands alone. Otherwise the part of the group that differs is put
    // before it, as LFO 1 from a group of three parts. "Envelope 1 - Release shape" has 26
    // characters, so for a limit of 24 the group shrinks to "Envelo.1", and its number stays
    // because it tells the two apart.
    const struct {
        const char* group;
        const char* name;
        const char* shown;
        const char* shownIn24;
    } cases[] = {
        {"Volume", "Attack", "Volume - Attack", "Volume - Attack"},
        {"Filter", "Attack", "Filter - Attack", "Filter - Attack"},
        {"Filter", "Depth", "Depth", "Depth"},
        {"Sound - LFO 1 - Step sequencer", "Value 10", "LFO 1 - Value 10", "LFO 1 - Value 10"},
        {"Sound - LFO 2 - Step sequencer", "Value 10", "LFO 2 - Value 10", "LFO 2 - Value 10"},
        {"Envelope 1", "Release shape", "Envelope 1 - Release shape", "Envelo.1 - Release shape"},
        {"Envelope 2", "Release shape", "Envelope 2 - Release shape", "Envelo.2 - Release shape"},
        {"LFO 1", "Harmonics - Level 10", "LFO 1 - Harmonics - Level 10", "1 - Harmonics - Level 10"},
        {"LFO 2", "Harmonics - Level 10", "LFO 2 - Harmonics - Level 10", "2 - Harmonics - Level 10"},
    };
    HalvingPlugin plugin;
    for (const auto& parameter : cases) {
        auto* const adapter = new Parameter;
        adapter->group = parameter.group;
        adapter->name = parameter.name;
        plugin.AddAutomationAdapter(YAutomationAdapterPtr(adapter));
    }
    plugin.RebuildParameterIndex();
    // HalvingPlugin adds no parameters itself, so the index of a parameter is also that of its
    // case.
    for (int i = 0; i < plugin.GetParameterCount(); ++i) {
        EXPECT_EQ(plugin.GetShortParameterID(i).ToStdString(), cases[i].shown);
        EXPECT_EQ(plugin.GetShortParameterID(i, 24).ToStdString(), cases[i].shownIn24);
    }
}

TEST(AudioPlugin, CountsUpsamplingIntoItsLatency)
{
    HalvingPlugin plugin;
    // These samples are counted after upsampling: 1000 are 250 for the host at factor 4 and 125 at
    // factor 8. The rest of the reported latency comes from the plugin itself.
    plugin.latency = 1000;
    plugin.SetSampleRate(48000);
    plugin.SetUpsamplingFactor(4);
    EXPECT_EQ(plugin.GetLatency(), 640);
    plugin.SetUpsamplingFactor(8);
    EXPECT_EQ(plugin.GetLatency(), 896);

    // Also parts of a sample count: beside an undelayed copy in the host they would dull the highs.
    plugin.SetUpsamplingFactor(5);
    // At factor 5 these are 0 to 4 fifths of a host sample, and the plugin has to make up the
    // whole number it reports. The sine moves by 1 radian per sample, so a fifth too much would be
    // off by up to 0.1, far beyond the tolerance.
    for (int latency = 0; latency < 5; ++latency) {
        plugin.latency = latency;
        plugin.InitProcessing();
        const auto getSine = [](double sample) { return static_cast<float>(std::sin(sample)); }; // 7.6 kHz
        Samples sine(9600);
        std::generate(sine.begin(), sine.end(), [&, i = 0]() mutable { return getSine(i++); });
        const Samples out = Play(plugin, sine, sine).left;
        for (int i = 9500; i < 9600; ++i)
            ASSERT_NEAR(out[static_cast<size_t>(i)], getSine(i - plugin.GetLatency()) / 2, 1e-3) << latency;
    }
}

// As when "Attack" is turned. Between the sound and one that is 16 samples later this tone would vanish.
TEST(AudioPlugin, MovesItsLatencyUnheard)
{
    constexpr int Block = 240; // the next step is due in the very block after a fade
    for (const int factor : {1, 16}) {
        HalvingPlugin plugin;
        plugin.SetSampleRate(48000);
        plugin.SetUpsamplingFactor(factor);
        plugin.latency = 16 * factor;
        plugin.InitProcessing();
        const int before = plugin.GetLatency();
        const auto getSine = [](int i) { return static_cast<float>(std::sin(i * M_PI / 16)); };
        Samples out;
        for (int block = 0; block < 200; ++block) {
            Samples sine(Block);
            std::generate(sine.begin(), sine.end(), [&, i = block * Block]() mutable { return getSine(i++); });
            const Samples played = Play(plugin, sine, sine).left;
            out.insert(out.end(), played.begin(), played.end());
            // From the next block on the effect tells one host sample more, 17 instead of 16. What
            // the plugin reports goes up by 16 all the same, as it moves in steps of that size.
            if (block == 50)
                plugin.latency = 17 * factor;
        }
        EXPECT_EQ(plugin.GetLatency(), before + 16);
        for (size_t i = 1000; i < out.size(); ++i) {
            // The tone repeats after 32 samples, so 8 are a quarter of it and the two values act
            // as sine and cosine. Their hypot is the level, which has to stay at 0.5 all through
            // the move.
            ASSERT_NEAR(std::hypot(out[i], out[i - 8]), 0.5, 0.005) << i;
            // A steady sine obeys sin(x) + sin(x - 2a) = 2 cos(a) sin(x - a), here with a = pi /
            // 16. A jump between neighbours breaks this even where the level is right.
            ASSERT_NEAR(out[i] + out[i - 2], 2 * std::cos(M_PI / 16) * out[i - 1], 1e-3) << "a tick at " << i;
        }
        // The queues weren't refilled, so the effect still delays by 16 while it tells 17, and the
        // plugin adds only 15 more. The last sample, 200 * Block - 1, thus comes from 200 * Block
        // - 1 - before - 15.
        EXPECT_NEAR(out.back(), getSine(200 * Block - before - 16) / 2, 1e-3) << "the effect's own delay stays here";
    }
}

TEST(AudioPluginThreads, ReportsALatencyThatABlockChanged)
{
    HalvingPlugin plugin;
    Host host(plugin);
    plugin.SetHostAdapter(&host, "Test");
    plugin.latency = 32;
    plugin.InitProcessing();
    EXPECT_EQ(host.reports, 1) << "on this thread, once the locks are free";
    YSharedBufferPtr state;
    ASSERT_TRUE(plugin.SaveState(state));
    plugin.latency = 48;
    plugin.InitProcessing();
    // The state holds 32 and the plugin is at 48 by now, so loading changes the latency once more
    // and brings the third report.
    EXPECT_TRUE(plugin.LoadState(state.Data(), state.Size()));
    EXPECT_EQ(host.reports, 3);

    // A knob is turned, and once more while the host rebuilds for what it has heard.
    host.reports = 0;
    // The count is still 0 during the first report, so the knob moves just once from in here.
    host.onReport = [&] {
        if (host.reports == 0)
            plugin.latency += 16;
    };
    // From now on blocks come upon the changes, with no InitProcessing on this thread, and the
    // worker has to pass them on.
    plugin.StartWorker();
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < 50; ++i) {
        plugin.latency += 16;
        Play(plugin, Samples(8), Samples(8));
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    while (host.reports < 2)
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    // 32 from the state, 50 times 16 from the loop and 16 from onReport make 848.
    EXPECT_EQ(plugin.GetLatency(), 848);
    // At most one report in 200 ms, however often the latency moves in between.
    EXPECT_LE(host.reports, (std::chrono::steady_clock::now() - start) / std::chrono::milliseconds(200));
    // The host was declared after the plugin and is destroyed before it, so the worker must not
    // run beyond this line.
    plugin.StopWorker();
}

TEST(AudioPlugin, TellsThatSavingFailed)
{
    HalvingPlugin plugin;
    YSharedBufferPtr state;
    // Store throws for this value, and SaveState has to turn that into false. InitProcessing is
    // left out, as ResetEffect would make a huge size of -1.
    plugin.latency = -1;
    EXPECT_FALSE(plugin.SaveState(state));
}

TEST(AudioPlugin, FindsThePresetsOfItsLibrary)
{
    EXPECT_EQ(HalvingPlugin().GetFactoryPresets().GetSubItemCount(), 0);
    const std::string presets = "<x><preset name=\"a\"/><preset name=\"b\"/></x>";
    const std::string index = "<a><resources><resource id=\"ypresets\" offset=\"0\" size=\"" +
                              std::to_string(presets.size()) + "\"/></resources></a>";
    // The package is four bytes, the sizes of index and data as little-endian numbers, then the
    // index and the data. The offset of 0 in the index counts from the start of the data.
    const std::string package = std::string(4, '\0') + LittleEndian(static_cast<uint32_t>(index.size())) +
                                LittleEndian(static_cast<uint32_t>(presets.size())) + index + presets;
    RegisterGlobalResourcePackage({reinterpret_cast<const uint8_t*>(package.data()), package.size()});
    {
        // Needed for the lookup, and released before the package is withdrawn and its string
        // destroyed.
        const ModuleUser module;
        EXPECT_EQ(HalvingPlugin().GetFactoryPresets().GetSubItemCount(), 2);
    }
    RegisterGlobalResourcePackage({});
}

TEST(AudioPlugin, KeepsDefaultSettings)
{
    const TemporaryFolder folder;
    const ChangedVariable data("XDG_DATA_HOME", folder.path.string());
    HalvingPlugin plugin;
    EXPECT_FALSE(plugin.LoadDefaultSettings());
    plugin.latency = 16;
    plugin.SetDefaultSettingsToCurrent();
    // A new plugin starts with a latency of 0, so the 16 can only come from the stored settings.
    HalvingPlugin other;
    EXPECT_TRUE(other.LoadDefaultSettings());
    EXPECT_EQ(other.GetLatency(), 16);
}
