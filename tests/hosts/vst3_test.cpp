/*
 * Drives the VST 3 adapter as a host would, through blocks, streams, views and the edit
 * controller, and checks that plug-in and host end up with the same values. Many tests turn on one
 * question: is a value from the host an echo of the plug-in's own change, an old value or
 * something new? The sleeps of 220 ms let the time pass in which the adapter holds back such
 * values. Threads count as well: edits from the main thread go to the handler, others wait for a
 * block or a timer. Tests with their own handler end with terminate, as the handler goes out of
 * scope before the fixture's component.
 */
#include "plugin/crestura_plugin.h"
#include "tests/hosts/fake_editor.h"
#include "tests/hosts/vst3_host.h"

#include <thread>

using namespace vst3;

namespace {

// A plug-in whose preparation fails, to see what the adapter makes of the exception. Its other
// methods do as little as the base class allows.
class UnpreparedPlugin final : public YAudioPlugin {
public:
    UnpreparedPlugin()
    {
        for (const char* name : {"L", "R"}) {
            inputNames.Add(name);
            outputNames.Add(name);
        }
    }
    // Stopped here because virtual calls no longer reach this class once its destructor has ended.
    ~UnpreparedPlugin() override { StopWorker(); }

private:
    void Store(bool, YXMLItem&) override {}
    bool CanLoad(const YXMLItem&) const override { return true; }
    void InitEffect(int) override { throw std::bad_alloc(); }
    void ResetEffect() override {}
    void Process(float* const*, float* const*, int) override {}
    int GetEffectLatency() const override { return 0; }
    int GetLongestLatency() const override { return 0; }
};

// On a thread of its own, which may not call the host.
void ChooseByMIDI(YAudioPlugin& plugin, int index, double value)
{
    // Setting the value inside TellHostOfChanges is what makes the adapter notice it. The join
    // makes sure that the change is complete when this returns.
    std::thread([&] { plugin.TellHostOfChanges([&] { plugin.SetParameter(index, value); }); }).join();
}

} // namespace

TEST_F(VST3Host, DescribesItself)
{
    ClassInfo2 info{};
    auto* const factory = static_cast<IPluginFactory2*>(static_cast<IPluginFactory*>(GetVST3Factory(CresturaIdentity)));
    ASSERT_EQ(factory->getClassInfo2(0, &info), Ok);
    // The identifier is 16 bytes without a terminator, so it can't be compared as a string. Hosts
    // find the plug-in of a project by it.
    EXPECT_EQ(std::memcmp(info.identifier, "ArbenlosYCrsYCrs", 16), 0);
    EXPECT_STREQ(info.subCategories, "Fx|Dynamics");
    EXPECT_EQ(factory->getClassInfo2(1, &info), InvalidArgument);

    // 312 parameters of the plug-in, the bypass and 130 MIDI controllers make 443.
    ASSERT_EQ(controller->getParameterCount(), 443);
    const struct {
        int index;
        uint32_t id;
        std::u16string title;
        int steps;
        int flags;
    } parameters[] = {{8, 8, u"Band 1 - Threshold", 0, CanAutomate},
                      {14, 14, u"Band 1 - Mode", 0, CanAutomate},
                      {54, 54, u"Controller 1 Enabled", 0, CanAutomate},
                      {311, 311, u"Preset trigger - next", 1, CanAutomate},
                      {312, 32767, u"Bypass", 1, CanAutomate | IsBypass},
                      {442, 10129, u"Controller 130", 0, 0}};
    // For the plug-in's own parameters, index and identifier are equal. The bypass follows at
    // index 312 with 32767, then the controllers from 10000 on. Their titles count from 1, so
    // index 442 is 10000 + 129 and is called "Controller 130". They have no flags, so hosts don't
    // offer them for automation.
    for (const auto& expected : parameters) {
        ParameterInfo parameter{};
        ASSERT_EQ(controller->getParameterInfo(expected.index, &parameter), Ok);
        EXPECT_EQ(parameter.id, expected.id);
        EXPECT_EQ(parameter.title, expected.title);
        EXPECT_EQ(parameter.stepCount, expected.steps);
        EXPECT_EQ(parameter.flags, expected.flags) << expected.index;
    }
    String128 text;
    double value = 0;
    EXPECT_EQ(controller->getParamStringByValue(32767, 1, text), Ok);
    EXPECT_EQ(std::u16string(text), u"On");
    // Text is in the unit that the user sees: 127 is the largest value of a controller and becomes
    // 1.
    EXPECT_EQ(controller->getParamValueByString(10003, const_cast<char16_t*>(u"127"), &value), Ok);
    EXPECT_EQ(value, 1);
    for (const uint32_t id : {8, 32767})
        EXPECT_EQ(controller->getParamValueByString(id, const_cast<char16_t*>(u"abc"), &value), False);
    // Text that can't be read must not touch the result, so the 1 from before is still there.
    EXPECT_EQ(value, 1);
    EXPECT_EQ(controller->getParamValueByString(32767, const_cast<char16_t*>(u"Off"), &value), Ok);
    EXPECT_EQ(value, 0);
    EXPECT_EQ(component->getBusCount(Audio, Input), 1);
    EXPECT_EQ(component->getBusCount(Events, Input), 1);
    EXPECT_EQ(component->getBusCount(Events, Output), 0);
    uint32_t id = 0;
    const auto mapping = Pointer<IMidiMapping>::Ask(component.get());
    EXPECT_EQ(mapping->getMidiControllerAssignment(0, 0, 64, &id), Ok);
    // 10000 + 64, the sustain pedal.
    EXPECT_EQ(id, 10064u);
    // Controllers run from 0 to 129, the last two being aftertouch and pitch bend, so 130 is the
    // first without a parameter.
    EXPECT_EQ(mapping->getMidiControllerAssignment(0, 0, 130, &id), False);
}

TEST_F(VST3Host, TakesArrangements)
{
    const struct {
        Arrangement input, output;
        Result answer;
        Arrangement currentInput, currentOutput;
    } cases[] = {
        {Stereo, Stereo, Ok, Stereo, Stereo},
        {Stereo, Mono, Ok, Stereo, Mono},
        {Mono, Mono, Ok, Mono, Mono},
        {Surround51, Stereo, False, Stereo, Stereo},
    };
    // Bound as copies, because the calls take pointers to values that aren't const. The cases
    // share one instance, so their order matters: when surround is refused, both buses are stereo
    // again and not mono as in the case before.
    for (auto [input, output, answer, currentInput, currentOutput] : cases) {
        EXPECT_EQ(processor->setBusArrangements(&input, 1, &output, 1), answer);
        Arrangement current = 0;
        EXPECT_EQ(processor->getBusArrangement(Input, 0, &current), Ok);
        EXPECT_EQ(current, currentInput);
        EXPECT_EQ(processor->getBusArrangement(Output, 0, &current), Ok);
        EXPECT_EQ(current, currentOutput);
    }
}

TEST_F(VST3Host, LosesNoChange)
{
    // With two points in one queue, the later one counts.
    Changes flushed(8, {0.1, 0.7});
    Flush(flushed);
    EXPECT_DOUBLE_EQ(controller->getParamNormalized(8), 0.7);
    Changes empty(8, {});
    Flush(empty);
    EXPECT_DOUBLE_EQ(controller->getParamNormalized(8), 0.7);
    // 500 lies between the plug-in's parameters and the controllers. It is ignored and reads as 0.
    Changes unknown(500, {1});
    Flush(unknown);
    EXPECT_EQ(controller->getParamNormalized(500), 0);
    // A trigger has no lasting value, so it reads as 0.
    EXPECT_EQ(controller->getParamNormalized(311), 0);

    YAudioPlugin& plugin = static_cast<YAudioPluginVST3Adapter*>(component.get())->GetPlugin();
    Changes changes(8, {0.2});
    // Starts at 1, so that the 0 below must come from the block.
    float sample = 1;
    {
        // While this object lives, settings are being replaced. The block on the other thread has
        // to return without waiting for its end, since the join comes first, and its change must
        // survive until afterwards.
        const YAudioPlugin::StateChange change(plugin);
        std::thread([&] { sample = Play(&changes); }).join();
    }
    EXPECT_EQ(sample, 0) << "silent while settings are replaced";
    EXPECT_DOUBLE_EQ(controller->getParamNormalized(8), 0.2);
    // Half is not enough to switch the bypass on.
    Changes bypass(32767, {0.5});
    Flush(bypass);
    EXPECT_EQ(controller->getParamNormalized(32767), 0);
}

TEST_F(VST3Host, PassesOnlyNotesThatExist)
{
    struct Listener final : YMIDIProcessorBase {
        int ProcessNote(const YNoteEvent& event) override
        {
            keys.push_back(event.key);
            return 0;
        }
        std::vector<int> keys;
    } listener;
    static_cast<YAudioPluginVST3Adapter*>(component.get())->GetPlugin().AddMIDIListener(listener);
    const auto makeNote = [](int16_t channel, int16_t pitch) {
        // A zeroed event has type 0, which is a note-on.
        Event event{};
        event.noteOn = {channel, pitch, 0, 1, 0, -1};
        return event;
    };
    const auto makeData = [](std::vector<uint8_t>& bytes) {
        Event event{};
        event.type = DataEvent;
        // The event points into the vector, so the vectors are named variables that outlive the
        // call of process.
        event.data = {static_cast<uint32_t>(bytes.size()), 0, bytes.data()};
        return event;
    };
    std::vector<uint8_t> none;
    std::vector<uint8_t> cut = {0x90};
    std::vector<uint8_t> whole = {0x90, 62, 100};
    EventList events;
    // Three notes are out of range: a channel of 256, a key of 128 and a channel of -1. The 256
    // would turn into 0 if it were cut to a byte before the check, and key 61 would sound. Of the
    // raw messages, one is empty and one stops after its status byte, so 60 and 62 remain.
    events.events = {makeNote(0, 60), makeNote(256, 61), makeNote(0, 128), makeNote(-1, 63),
                     makeData(none),  makeData(cut),     makeData(whole)};
    ProcessData data{};
    data.frames = 16;
    data.inputEvents = &events;
    EXPECT_EQ(processor->process(&data), Ok);
    EXPECT_EQ(listener.keys, (std::vector{60, 62}));
}

TEST_F(VST3Host, MovesThePedalOfAllChannels)
{
    YAudioPlugin& plugin = static_cast<YAudioPluginVST3Adapter*>(component.get())->GetPlugin();
    // The parameter says nothing of a channel, so the pedal is set for all 16.
    Changes down(10064, {1});
    Flush(down);
    EXPECT_EQ(std::count(plugin.sustain, plugin.sustain + 16, true), 16);
    Changes up(10064, {0});
    Flush(up);
    EXPECT_EQ(std::count(plugin.sustain, plugin.sustain + 16, true), 0);
}

TEST_F(VST3Host, HearsControllersWhateverTheirChannel)
{
    auto& plugin = static_cast<YArbenloAudioEffectPlugin&>(
        static_cast<YAudioPluginVST3Adapter*>(component.get())->GetPlugin());
    YMIDIControllers& midi = plugin.midiControllers;
    midi.controllersEnabled = true;
    midi.controllers[0]->enabled.toggle.value = true;
    midi.controllers[0]->parameterName = "Input gain";
    // The wheel's parameter carries no channel, and yet this controller, bound to channel 5, has
    // to hear it.
    midi.controllers[0]->channel = 5;
    // Needed after the name is set, as it finds the parameter that the name means.
    plugin.ResolveMIDIParameters();
    Changes wheel(10001, {1});
    Changes out;
    Play(&wheel, &out);
    EXPECT_EQ(plugin.GetParameter(0), 1);
    ASSERT_EQ(out.queues.size(), 1u) << "the host is told what moves";
    EXPECT_EQ(out.queues[0]->id, 0u);
    // The controller has to read as the 1 that arrived. If it read as 0, a host that repeats what
    // it reads would pull the gain down.
    Changes repeated(10001, {controller->getParamNormalized(10001)});
    Play(&repeated);
    EXPECT_EQ(plugin.GetParameter(0), 1) << "hosts say what they read after loading";
    Changes down(10001, {0});
    Play(&down);
    EXPECT_EQ(plugin.GetParameter(0), 0);

    struct Listener final : YMIDIProcessorBase {
        bool ProcessMIDIController(int, double, int, int, double value) override
        {
            values.push_back(value);
            return false;
        }
        std::vector<double> values;
    } listener;
    plugin.AddMIDIListener(listener);
    // Down and up within one call. For a parameter the last point would do, but a listener has to
    // get both, in order.
    Changes tap(10064, {1, 0});
    Flush(tap);
    EXPECT_EQ(listener.values, (std::vector<double>{1, 0})) << "a pedal, quicker than a block";
}

TEST_F(VST3Host, KnowsEchoes)
{
    Handler handler;
    ASSERT_EQ(controller->setComponentHandler(&handler), Ok);
    auto& adapter = *static_cast<YAudioPluginVST3Adapter*>(component.get());
    // Sets the value and tells the host, as turning a knob does.
    const auto edit = [&](double value) {
        adapter.GetPlugin().SetParameter(8, value);
        adapter.SendAutomation(8, value);
    };
    edit(0.3);
    edit(0.4);
    EXPECT_EQ(handler.edits.size(), 2u);
    // The host returns the first of the two edits late. Taking it would throw the knob back from
    // 0.4 to 0.3.
    Changes old(8, {0.3});
    Play(&old);
    EXPECT_DOUBLE_EQ(controller->getParamNormalized(8), 0.4);
    // Matches neither edit but comes right after them, so it is held back for now.
    Changes newer(8, {0.9});
    Play(&newer);
    EXPECT_DOUBLE_EQ(controller->getParamNormalized(8), 0.4);
    // After the wait, a block without any change is enough to let the held 0.9 through.
    std::this_thread::sleep_for(std::chrono::milliseconds(220));
    Play();
    EXPECT_DOUBLE_EQ(controller->getParamNormalized(8), 0.9) << "the host's last word";

    std::thread([&] {
        adapter.SendAutomation(9, 0.6);
        adapter.SendBypassAutomation(true);
    }).join();
    EXPECT_EQ(handler.edits.size(), 2u) << "only the main thread may edit";
    // This block has no place for output changes, so both edits have to wait for the next one
    // instead of getting lost.
    Play();
    Changes out;
    Play(nullptr, &out);
    ASSERT_EQ(out.queues.size(), 2u);
    EXPECT_EQ(out.queues[0]->id, 9u);
    EXPECT_EQ(out.queues[1]->id, 32767u);

    Changes attack(20, {0.562341});
    Play(&attack);
    EXPECT_EQ(processor->getLatencySamples(), 448u);
    // The restart is reported some time after the block; this waits for it for up to 5 seconds.
    for (int i = 0; i < 500 && handler.restarts == 0; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_EQ(handler.restarts, LatencyChanged);
    component->terminate();
    // Every reference taken on the handler has been given back.
    EXPECT_EQ(handler.references, 0);
}

TEST_F(VST3Host, KeepsWhatIsLoadedWhenABlockBringsTheOldValuesFirst)
{
    Handler handler;
    ASSERT_EQ(controller->setComponentHandler(&handler), Ok);
    YAudioPlugin& plugin = static_cast<YAudioPluginVST3Adapter*>(component.get())->GetPlugin();
    // Holds the value from before the change, which the host goes on sending.
    Changes known(8, {plugin.GetParameter(8)});
    Play(&known);
    plugin.TellHostOfChanges([&] {
        plugin.SetParameter(8, 0.3);
        // One block falls into the middle of the change and another follows it. Neither may bring
        // the old value back over the 0.3.
        Play(&known);
    });
    Play(&known);
    EXPECT_DOUBLE_EQ(plugin.GetParameter(8), 0.3);
    // Nobody called SendAutomation; the adapter found the difference itself and told it once.
    EXPECT_EQ(handler.edits, (std::vector<std::pair<uint32_t, double>>{{8, 0.3}}));

    known.queues[0]->id = 9;
    Play(&known);
    ChooseByMIDI(plugin, 9, 0.4);
    Changes told;
    Play(&known, &told);
    EXPECT_DOUBLE_EQ(plugin.GetParameter(9), 0.4) << "MIDI chose it";
    // The choice came from another thread, so the host hears of it through the block instead of
    // the handler.
    EXPECT_EQ(told.queues.size(), 1u);

    // The host has not said 0.7 for this parameter before, so it is no old value and wins over the
    // choice by MIDI.
    Changes automation(10, {0.7});
    ChooseByMIDI(plugin, 10, 0.4);
    Play(&automation, &told);
    EXPECT_DOUBLE_EQ(plugin.GetParameter(10), 0.7) << "the host says something new";

    automation.queues[0]->id = 11;
    Play(&automation);
    plugin.SetParameter(11, 0.4);
    // The exception has to get through, but the change must be closed on the way. Otherwise the
    // host's 0.7 would still be taken for an old value below.
    EXPECT_THROW(plugin.TellHostOfChanges([] { throw std::bad_alloc(); }), std::bad_alloc);
    Play(&automation);
    EXPECT_DOUBLE_EQ(plugin.GetParameter(11), 0.7) << "the change has ended all the same";
    component->terminate();
}

TEST_F(VST3Host, MeansWhatItSaysAgain)
{
    YAudioPlugin& plugin = static_cast<YAudioPluginVST3Adapter*>(component.get())->GetPlugin();
    Changes automation(8, {0.7});
    Play(&automation);
    ChooseByMIDI(plugin, 8, 0.4);
    // A block without the parameter separates the two. What the host says after such a pause is
    // meant anew, even if it is the same number.
    Play();
    Play(&automation);
    EXPECT_DOUBLE_EQ(plugin.GetParameter(8), 0.7) << "at the same point of a loop";
    ChooseByMIDI(plugin, 8, 0.4);
    Play(&automation);
    // Here there is no pause: the host sends 0.7 in block after block. Right after the choice this
    // may be the old value, but once the time is over the host is believed.
    std::this_thread::sleep_for(std::chrono::milliseconds(220));
    Play(&automation);
    EXPECT_DOUBLE_EQ(plugin.GetParameter(8), 0.7) << "in every block, and nobody tells it of changes";
}

TEST_F(VST3Host, TellsWhenTheLatencyIsNoLongerThatOfTheStart)
{
    Handler handler;
    ASSERT_EQ(controller->setComponentHandler(&handler), Ok);
    Changes attack(20, {0.562341});
    Play(&attack);
    std::this_thread::sleep_for(std::chrono::milliseconds(50)); // while a knob is turned the host isn't told
    EXPECT_EQ(component->setActive(1), Ok);
    EXPECT_EQ(processor->getLatencySamples(), 448u);
    // Sends the same change once more, now with an attack of 0, which takes the latency away from
    // what setActive began with.
    attack.queues[0]->points[0] = 0;
    Play(&attack);
    for (int i = 0; i < 500 && handler.restarts == 0; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_EQ(handler.restarts, LatencyChanged);
    component->terminate();
}

TEST_F(VST3Host, TellsWithWhatNewInstancesBegin)
{
    YAudioPlugin& plugin = static_cast<YAudioPluginVST3Adapter*>(component.get())->GetPlugin();
    plugin.SetParameter(8, 0.25);
    // From here on, new instances begin with 0.25 for parameter 8. The host can't know that,
    // because the description still names the old default.
    plugin.SetDefaultSettingsToCurrent();
    const Pointer<IComponent> next = Create();
    Changes out;
    Play(*Pointer<IAudioProcessor>::Ask(next.get()).get(), nullptr, &out);
    // The first block reports the one parameter that differs, not all 312.
    ASSERT_EQ(out.queues.size(), 1u) << "what differs from the defaults that it describes";
    EXPECT_EQ(out.queues[0]->id, 8u);
    EXPECT_EQ(out.queues[0]->points, (std::vector{0.25}));
}

TEST_F(VST3Host, HasTheValueThatTheHostHeardLast)
{
    auto& adapter = *static_cast<YAudioPluginVST3Adapter*>(component.get());
    // Changes made on another thread wait for a block to tell them.
    const auto changeElsewhere = [&](double value) {
        std::thread([&] {
            adapter.GetPlugin().SetParameter(8, value);
            adapter.SendAutomation(8, value);
        }).join();
    };
    Changes out;
    changeElsewhere(0.4);
    Play(nullptr, &out);
    changeElsewhere(0.6);
    // In this block the 0.6 goes out while the host's 0.9 comes in.
    Changes automation(8, {0.9});
    Play(&automation, &out);
    std::this_thread::sleep_for(std::chrono::milliseconds(220));
    Play();
    // Whichever of the two wins, the plug-in must hold what it said last, or host and plug-in
    // would show different values.
    EXPECT_DOUBLE_EQ(controller->getParamNormalized(8), out.queues.back()->points.back());
}

TEST_F(VST3Host, ForgetsWhatIsOlderThanItsState)
{
    Handler handler;
    ASSERT_EQ(controller->setComponentHandler(&handler), Ok);
    auto& adapter = *static_cast<YAudioPluginVST3Adapter*>(component.get());
    Changes changes(8, {0.25});
    Flush(changes);
    Stream saved;
    ASSERT_EQ(component->getState(&saved), Ok);
    // Leaves three traces that are newer than the saved state: the value itself, an edit that
    // expects its echo, and an automation that waits for a block.
    adapter.GetPlugin().SetParameter(8, 0.9);
    adapter.SendAutomation(8, 0.9);
    Changes echo(8, {0.9});
    Play(&echo);
    std::thread([&] { adapter.SendAutomation(9, 0.6); }).join(); // waits for a block
    ASSERT_EQ(component->setState(&saved), Ok);
    // Waits until held values would be let through, to prove that none comes back after loading.
    std::this_thread::sleep_for(std::chrono::milliseconds(220));
    Changes out;
    Play(nullptr, &out);
    EXPECT_DOUBLE_EQ(controller->getParamNormalized(8), 0.25);
    // The waiting 0.6 for parameter 9 has been dropped together with the rest.
    EXPECT_EQ(out.queues.size(), 0u);
    component->terminate();
}

TEST_F(VST3Host, FollowsAutomationInExports)
{
    Handler handler;
    ASSERT_EQ(controller->setComponentHandler(&handler), Ok);
    auto& adapter = *static_cast<YAudioPluginVST3Adapter*>(component.get());
    adapter.SendAutomation(8, 0.5);
    adapter.SendAutomation(9, 0.5);
    // Comes right after the edit and is held back, so the plug-in's 0.5 stays.
    Changes kept(8, {0.3});
    Play(&kept);
    EXPECT_DOUBLE_EQ(controller->getParamNormalized(8), 0.5);
    Changes automation(9, {0.7});
    // An export runs faster than real time, so waiting by the clock would put values in the wrong
    // place. The 0.7 counts at once, and the 0.3 that was held back for parameter 8 does as well.
    Play(&automation, nullptr, ProcessOffline);
    EXPECT_TRUE(adapter.GetPlugin().IsExporting());
    EXPECT_DOUBLE_EQ(controller->getParamNormalized(8), 0.3);
    EXPECT_DOUBLE_EQ(controller->getParamNormalized(9), 0.7);
    Play();
    EXPECT_FALSE(adapter.GetPlugin().IsExporting());
    component->terminate();
}

TEST_F(VST3Host, SavesWhatTheHostSetsWhileNothingPlays)
{
    Handler handler;
    ASSERT_EQ(controller->setComponentHandler(&handler), Ok);
    auto& adapter = *static_cast<YAudioPluginVST3Adapter*>(component.get());
    Stream untouched;
    ASSERT_EQ(component->getState(&untouched), Ok);
    // Loads the state into a second instance and reads the value there, so the check covers what
    // was saved and not what the first instance shows.
    const auto getSaved = [&](uint32_t id) {
        Stream saved;
        EXPECT_EQ(component->getState(&saved), Ok);
        const Pointer<IComponent> other = Create();
        EXPECT_EQ(other->setState(&saved), Ok);
        return Pointer<IEditController>::Ask(other.get())->getParamNormalized(id);
    };
    // No block runs here, so the value has to reach the state straight from the controller. The
    // bypass is saved in the same way.
    for (const uint32_t id : {8u, 32767u}) {
        EXPECT_EQ(controller->setParamNormalized(id, 1), Ok);
        EXPECT_EQ(controller->getParamNormalized(id), 1);
        EXPECT_EQ(getSaved(id), 1);
    }
    // Still waiting when the state is loaded, and has to give way to the state's 0.5.
    EXPECT_EQ(controller->setParamNormalized(9, 0.9), Ok);
    EXPECT_EQ(component->setState(&untouched), Ok);
    EXPECT_EQ(controller->getParamNormalized(8), 0.5);
    EXPECT_EQ(controller->getParamNormalized(9), 0.5);

    controller->setParamNormalized(8, 0.9);
    // This doesn't set the plug-in's own value, which is still 0.5. Reading 0.5 shows that the
    // host's waiting 0.9 has been dropped.
    adapter.SendAutomation(8, 0.5);
    EXPECT_EQ(controller->getParamNormalized(8), 0.5) << "a later change by the plug-in";
    controller->setParamNormalized(8, 0.9);
    EXPECT_EQ(controller->getParamNormalized(8), 0.5) << "may be its echo";
    controller->setParamNormalized(9, 0.9);
    // The block brings no change for parameter 9, so the 0.9 that was set outside it is not taken
    // over.
    Play();
    EXPECT_EQ(controller->getParamNormalized(9), 0.5) << "blocks bring the host's word";
    component->terminate();
}

TEST_F(VST3Host, KeepsItsState)
{
    Changes changes(8, {0.25});
    Flush(changes);
    Stream saved;
    // The stream takes 1000 bytes at a time, so getState has to go on until all is written.
    saved.piece = 1000;
    ASSERT_EQ(component->getState(&saved), Ok);
    const Pointer<IComponent> other = Create();
    EXPECT_EQ(other->setState(&saved), Ok);
    EXPECT_DOUBLE_EQ(Pointer<IEditController>::Ask(other.get())->getParamNormalized(8), 0.25);
    // As hosts do: twice, then every value again, as a 32-bit number. None of that is a change.
    saved.position = 0;
    EXPECT_EQ(other->setState(&saved), Ok);
    Stream before;
    EXPECT_EQ(other->getState(&before), Ok);
    Changes all;
    for (uint32_t id = 0; id < 312; ++id) {
        int32_t place = 0;
        const double value = Pointer<IEditController>::Ask(other.get())->getParamNormalized(id);
        // As float, a value such as 0.1 comes back as about 0.1000000015. The saved bytes must
        // still be the same afterwards.
        all.addParameterData(&id, &place)->addPoint(0, static_cast<double>(static_cast<float>(value)), &place);
    }
    Play(*Pointer<IAudioProcessor>::Ask(other.get()).get(), &all, nullptr);
    Stream after;
    EXPECT_EQ(other->getState(&after), Ok);
    EXPECT_TRUE(before.bytes == after.bytes);

    Stream cut;
    // A state that lacks its last byte is refused.
    cut.bytes = saved.bytes.substr(0, saved.bytes.size() - 1);
    EXPECT_EQ(other->setState(&cut), False);
    Stream full;
    // After 10 bytes the stream takes nothing more but still says Ok. Saving has to notice this
    // and fail instead of trying on for ever.
    full.room = 10;
    EXPECT_EQ(other->getState(&full), False);
}

TEST_F(VST3Host, TellsThatTheSetUpFailed)
{
    const Pointer<IComponent> failing(new YAudioPluginVST3Adapter(std::make_unique<UnpreparedPlugin>()));
    failing->release();
    // The bad_alloc becomes an error code, since no exception may cross into the host.
    EXPECT_EQ(failing->initialize(nullptr), InternalError);
    // A host may play it all the same. Play expects that process returns Ok, and the block is
    // silent.
    EXPECT_EQ(Play(*Pointer<IAudioProcessor>::Ask(failing.get()).get(), nullptr, nullptr), 0);
}

TEST_F(VST3Host, ShowsTheEditor)
{
    EXPECT_EQ(controller->createView("editor"), nullptr);
    const WithEditor editor;
    // The name of the view is compared with its case.
    EXPECT_EQ(controller->createView("Editor"), nullptr);
    IPlugView* const asked = controller->createView("editor");
    IPlugView* const view = controller->createView("editor");
    EXPECT_EQ(asked->isPlatformTypeSupported("X11EmbedWindowID"), Ok);
    // On Linux the view gets its time from the host's run loop, which it finds through the frame,
    // so setFrame has to come before attached.
    EXPECT_EQ(view->attached(reinterpret_cast<void*>(5), "X11EmbedWindowID"), False) << "without a run loop";
    RunLoopFrame frame;
    EXPECT_EQ(view->setFrame(&frame), Ok);
    EXPECT_EQ(view->attached(reinterpret_cast<void*>(5), "X11EmbedWindowID"), Ok);
    // The instance's one editor is open in the other view by now and must stay there.
    EXPECT_EQ(asked->release(), 0u) << "it was never attached, so nothing closes";
    ASSERT_TRUE(frame.timer);
    frame.timer->onTimer();
    auto& adapter = *static_cast<YAudioPluginVST3Adapter*>(component.get());
    EXPECT_TRUE(adapter.ChangeEditorSize(640, 480));
    ViewRect size{};
    EXPECT_EQ(view->getSize(&size), Ok);
    EXPECT_EQ(size.right, 640);
    // Far too small, so the view corrects it to its smallest width of 410.
    size = {0, 0, 10, 10};
    EXPECT_EQ(view->checkSizeConstraint(&size), Ok);
    EXPECT_EQ(size.right, 410);
    // The host takes its frame away before the view is removed. The timer has to be unregistered
    // even so, or the run loop would keep a handler that is gone.
    EXPECT_EQ(view->setFrame(nullptr), Ok);
    view->removed();
    EXPECT_FALSE(frame.timer);
    EXPECT_EQ(view->release(), 0u);
    EXPECT_EQ(FakeEditor::log, "parent 5;show;hide;parent 0;");
}

TEST_F(VST3Host, TellsWhatIsTouched)
{
    const WithEditor editor;
    Handler handler;
    ASSERT_EQ(controller->setComponentHandler(&handler), Ok);
    auto& adapter = *static_cast<YAudioPluginVST3Adapter*>(component.get());
    // Returns the log and empties it, so each check sees what happened since the last one.
    const auto takeLog = [&] { return std::exchange(handler.log, {}); };
    adapter.SendAutomation(8, 0.5);
    adapter.SendBypassAutomation(true);
    EXPECT_EQ(takeLog(), "begin 8;edit 8;end 8;begin 32767;edit 32767;end 32767;");
    adapter.BeginGesture(8);
    adapter.BeginGesture(8);
    adapter.SendAutomation(8, 0.6);
    adapter.SendAutomation(8, 0.7);
    adapter.EndGesture(8);
    adapter.EndGesture(8);
    // The inner begin and the extra end don't reach the host, which expects them in pairs.
    EXPECT_EQ(takeLog(), "begin 8;edit 8;edit 8;end 8;");

    RunLoopFrame frame;
    const Pointer<IPlugView> view(controller->createView("editor"));
    view->release();
    view->setFrame(&frame);
    ASSERT_EQ(view->attached(reinterpret_cast<void*>(5), "X11EmbedWindowID"), Ok);
    adapter.BeginGesture(8);
    // The end comes from a thread that may not call the handler, so it waits for the timer, just
    // as the report of the latency below does.
    std::thread([&] { adapter.EndGesture(8); }).join(); // another host's thread serves the windows, too
    EXPECT_EQ(takeLog(), "begin 8;");
    std::thread([&] { adapter.ReportLatency(); }).join();
    EXPECT_EQ(handler.restarts, 0);
    frame.timer->onTimer();
    EXPECT_EQ(takeLog(), "end 8;");
    EXPECT_EQ(handler.restarts, LatencyChanged);
    // Left open on purpose: removing the view has to end it, or the host would go on waiting for
    // the hand to let go.
    adapter.GetPlugin().BeginGesture(9);
    view->removed();
    EXPECT_EQ(takeLog(), "begin 9;end 9;");
    component->terminate();
}

TEST_F(VST3Host, StandsHostsThatCallLateOrFromElsewhere)
{
    const WithEditor editor;
    Handler handler;
    Pointer<IComponent> loaded;
    // Created on a thread that has ended since. The adapter must not take that thread for the main
    // thread for good.
    std::thread([&] { loaded = Create(); }).join();
    auto edited = Pointer<IEditController>::Ask(loaded.get());
    edited->setComponentHandler(&handler);
    RunLoopFrame frame;
    IPlugView* const view = edited->createView("editor");
    view->setFrame(&frame);
    ASSERT_EQ(view->attached(reinterpret_cast<void*>(5), "X11EmbedWindowID"), Ok);
    auto& adapter = *static_cast<YAudioPluginVST3Adapter*>(loaded.get());
    adapter.SendAutomation(8, 0.5);
    // Told at once, so the thread that attached the view now counts as the main thread.
    EXPECT_EQ(handler.edits.size(), 1u);
    // The timer comes first: its call shows the adapter that this thread now serves the editor, so
    // the edit after it may go straight to the handler.
    const auto turnKnob = [&] {
        frame.timer->onTimer();
        adapter.SendAutomation(8, 0.6);
    };
    std::thread(turnKnob).join(); // the editor may get its time elsewhere, too
    EXPECT_EQ(handler.edits.size(), 2u);
    ViewRect size{0, 0, 1, 1};
    view->onSize(&size);
    EXPECT_EQ(view->getSize(&size), Ok);
    EXPECT_EQ(size.right, 410) << "the next opening would be as small";

    IPlugView* const moved = edited->createView("editor");
    moved->setFrame(&frame);
    // The editor moves to this view while the first one is still attached, as happens when a host
    // opens the new window before it closes the old one.
    ASSERT_EQ(moved->attached(reinterpret_cast<void*>(6), "X11EmbedWindowID"), Ok);
    std::thread([&] { adapter.ReportLatency(); }).join();
    // The waiting report may be delivered inside the next attached, and the host then drops the
    // view whose method is still running. The view has to live until that method returns.
    handler.onRestart = [&] { moved->release(); };
    moved->attached(reinterpret_cast<void*>(7), "X11EmbedWindowID");
    ASSERT_EQ(view->attached(reinterpret_cast<void*>(5), "X11EmbedWindowID"), Ok);

    // Holds a reference of its own, so that the timer's handler outlives its view and can be
    // called once more at the end.
    const Pointer<ITimerHandler> timer(frame.timer);
    std::thread([&] { adapter.ReportLatency(); }).join();
    handler.onRestart = [&] { view->removed(); }; // it asks its user, who closes the editor
    // Delivers the report, during which the host removes the view that this timer belongs to.
    timer->onTimer();
    EXPECT_FALSE(frame.timer);
    view->release();
    loaded->terminate();
    edited = {};
    loaded = {};
    // A host may still have a call of the timer on its way. By now view and component are
    // released, so the handler must not reach for either.
    timer->onTimer();
}
