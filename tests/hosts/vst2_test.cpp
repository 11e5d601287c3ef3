/*
 * Plays the host for a VST 2 instance: it calls the functions of the effect structure, lets blocks
 * of audio run and compares what the instance answers and what it tells the host. The usual path
 * is a call by host or plug-in, then a block, then a look at parameters, latency or the list of
 * edits. What a host says of itself, such as its vendor, is changed between Stop and Start, so
 * that the new instance meets it from the beginning. Tests that make a second instance close it
 * themselves through the dispatcher.
 */
#include "plugin/configuration.h"
#include "tests/hosts/fake_editor.h"
#include "tests/hosts/vst2_host.h"

#include <cmath>
#include <set>
#include <thread>

using namespace vst2;

TEST_F(VST2Host, DescribesItself)
{
    // Hosts find the plug-in of a saved project by this number and its automation by the
    // parameter's index, so a change here breaks old projects.
    EXPECT_EQ(effect->uniqueID, 0x59437273);
    EXPECT_EQ(effect->parameterCount, 312);
    EXPECT_EQ(effect->inputCount, 2);
    EXPECT_EQ(effect->outputCount, 2);
    EXPECT_EQ(effect->flags, HasProcessReplacing | StateAsChunks) << "no editor yet";
    EXPECT_EQ(GetText(GetEffectName), "YCrestura");
    EXPECT_EQ(GetText(GetVendorName), "Arbenlo");
    EXPECT_EQ(GetText(GetParameterName, 8), "Band 1 - Threshold");
    EXPECT_EQ(GetText(GetParameterName, 14), "Band 1 - Mode");
    // The name ends after 24 characters, in the middle of a word, because longer names are cut.
    EXPECT_EQ(GetText(GetParameterName, 310), "Preset trigger - previou");
    std::set<std::string> names;
    // Cutting must not make two names equal, so the set has to end up as large as the number of
    // parameters.
    for (int i = 0; i < 312; ++i)
        names.insert(GetText(GetParameterName, i));
    EXPECT_EQ(names.size(), 312u);
    EXPECT_EQ(names.count("Controller 12 MaxValue"), 1u);
    EXPECT_EQ(GetText(GetParameterText, 53), "-3.00 dB");
    // Valid indices run from 0 to 311; one step beyond either end gives an empty text.
    EXPECT_EQ(GetText(GetParameterName, 312), "");
    EXPECT_EQ(GetText(GetParameterText, -1), "");
    PinProperties pin{};
    EXPECT_EQ(Call(GetInputProperties, 1, 0, &pin), 1);
    EXPECT_STREQ(pin.label, "In R");
    // Pins count from 0, so 1 was the right input and 2 is already outside.
    EXPECT_EQ(Call(GetInputProperties, 2, 0, &pin), 0);
    // The answers mean 1 for yes, -1 for no and 0 for unknown. Case matters: "bypass" is known and
    // refused, "Bypass" is a word that the plug-in doesn't know.
    const std::pair<const char*, int> abilities[] = {
        {"receiveVstEvents", 1}, {"sendVstEvents", -1}, {"canMono", 1}, {"bypass", -1}, {"Bypass", 0}};
    for (const auto& [ability, answer] : abilities)
        EXPECT_EQ(Call(CanDo, 0, 0, const_cast<char*>(ability)), answer) << ability;

    Stop();
    version = 0;
    EXPECT_EQ(YAudioPluginVSTAdapter::Create(Answer, identity), nullptr) << "an unusable host";
}

TEST_F(VST2Host, KeepsItsState)
{
    effect->setParameter(effect, 8, 0.25f);
    effect->setParameter(effect, 312, 0.9f); // there is no such parameter
    effect->setParameter(effect, -1, 0.9f);
    void* data = nullptr;
    const int64_t size = Call(GetChunk, 0, 0, &data);
    ASSERT_GT(size, 0);
    // Copied before Stop, because the chunk's memory belongs to the instance that is about to go.
    const std::string chunk(static_cast<const char*>(data), static_cast<size_t>(size));
    Stop();
    Start();
    // As hosts do: values that were moved come first, then the state.
    effect->setParameter(effect, 311, 1);
    // Has to lose against the 0.25 in the chunk. Parameter 311, moved just before, triggers the
    // next preset, and it must not replace the loaded state either when the block plays.
    effect->setParameter(effect, 8, 0.75f);
    EXPECT_EQ(Call(SetChunk, 0, size, const_cast<char*>(chunk.data())), 1);
    Play(0.1f);
    EXPECT_FLOAT_EQ(effect->getParameter(effect, 8), 0.25f);
    // Neither four bytes that are no state nor a null pointer may be accepted, and both must leave
    // the 0.25 alone.
    EXPECT_EQ(Call(SetChunk, 0, 4, const_cast<char*>("text")), 0);
    EXPECT_EQ(Call(SetChunk, 0, 4, nullptr), 0);
    EXPECT_FLOAT_EQ(effect->getParameter(effect, 8), 0.25f);
}

TEST_F(VST2Host, StaysAsItIsWhenTheHostWritesWhatItRead)
{
    const auto getState = [this] {
        void* data = nullptr;
        const int64_t size = Call(GetChunk, 0, 0, &data);
        return std::string(static_cast<const char*>(data), static_cast<size_t>(size));
    };
    const std::string before = getState();
    // The values travel as float, so one that is kept as a double may come back slightly rounded.
    // That must not count as a change, nor may writing back a trigger set it off.
    for (int i = 0; i < effect->parameterCount; ++i)
        effect->setParameter(effect, i, effect->getParameter(effect, i));
    // Compared inside EXPECT_TRUE, so that a failure doesn't print two binary chunks.
    EXPECT_TRUE(getState() == before);
}

TEST_F(VST2Host, IgnoresEchoesAndReportsLatency)
{
    auto& adapter = *static_cast<YAudioPluginVSTAdapter*>(effect->object);
    effect->setParameter(effect, 8, 0.4f);
    // Meanwhile the host's audio thread goes on.
    onAutomate = [this] { std::thread([this] { effect->setParameter(effect, 9, 0.7f); }).join(); };
    // The callback waits until its thread has ended. If the adapter called the host under a lock
    // that setParameter needs as well, this line would hang. The 0.7 for parameter 9 comes during
    // the edit of 8 but is no echo of it, so it has to arrive.
    adapter.SendAutomation(8, 0.4);
    EXPECT_EQ(automated.load().index, 8);
    EXPECT_EQ(automated.load().value, 0.4f);
    EXPECT_FLOAT_EQ(effect->getParameter(effect, 8), 0.4f);
    EXPECT_FLOAT_EQ(effect->getParameter(effect, 9), 0.7f);

    EXPECT_EQ(effect->initialDelay, 0);
    effect->setParameter(effect, 20, 0.562341f); // 10 ms of attack in the second band
    Play(0.1f);
    // 10 ms at 48 kHz are 480 samples.
    EXPECT_EQ(effect->initialDelay, 480);
    // Rates that can't be used are ignored, so the latency stays that of the last valid rate. NaN
    // is among them because it fails any comparison and slips through a simple range check.
    for (const float rate : {0.0f, std::nanf(""), INFINITY}) {
        Call(SetSampleRate, 0, 0, nullptr, rate);
        Play(0.1f);
        EXPECT_EQ(effect->initialDelay, 480) << rate;
    }
}

TEST_F(VST2Host, TellsWhatIsTouched)
{
    auto& adapter = *static_cast<YAudioPluginVSTAdapter*>(effect->object);
    // A single value outside a gesture gets its own begin and end: 43, 0, 44.
    adapter.SendAutomation(8, 0.4);
    adapter.BeginGesture(9);
    adapter.BeginGesture(9);
    adapter.SendAutomation(9, 0.4);
    adapter.SendAutomation(9, 0.5);
    adapter.EndGesture(9);
    adapter.EndGesture(9);
    // Opcode 43 begins an edit, 0 carries the value and 44 ends it. Parameter 9 was begun and
    // ended twice, yet the host sees one pair around its two values.
    EXPECT_EQ(edits, (std::vector<std::pair<int, int>>{{43, 8}, {0, 8}, {44, 8}, {43, 9}, {0, 9}, {0, 9}, {44, 9}}));
}

TEST_F(VST2Host, TellsArdourWhatIsTouchedInBlocks)
{
    Stop();
    vendor = "Linux Audio Systems";
    Start();
    auto& adapter = *static_cast<YAudioPluginVSTAdapter*>(effect->object);
    adapter.SendAutomation(8, 0.4);
    adapter.BeginGesture(9);
    adapter.SendAutomation(9, 0.4);
    // Before a block comes, no 43, 0 or 44 goes out. The host gets just 42, which tells it that
    // something has changed.
    EXPECT_EQ(edits, (std::vector<std::pair<int, int>>{{42, 0}, {42, 0}}))
        << "has something to save, if no block comes";
    edits.clear();
    adapter.GetPlugin().SetParameter(9, 0.4);
    // The plug-in's 0.4 is under the user's hand, while the host still plays its old automation of
    // 0.8. The next block has to report 0.4, or the host would record its own curve again.
    effect->setParameter(effect, 9, 0.8f);
    Play(0.1f);
    EXPECT_EQ(automated.load().value, 0.4f) << "not the automation that this touch replaces";
    // The end waits for a block as well, hence the Play before the list is compared.
    adapter.EndGesture(9);
    Play(0.1f);
    EXPECT_EQ(edits, (std::vector<std::pair<int, int>>{{43, 8}, {0, 8}, {44, 8}, {43, 9}, {0, 9}, {44, 9}}));
}

// A preset changes all at once, but Ardour's own controls miss what comes too fast.
TEST_F(VST2Host, TellsArdourOfManyEditsOneAfterTheOther)
{
    Stop();
    vendor = "Linux Audio Systems";
    Start();
    auto& adapter = *static_cast<YAudioPluginVSTAdapter*>(effect->object);
    for (const int count : {64, 1024}) {
        // Fills the queue with 53 edits at once, as a preset would.
        for (int i = 0; i < 53; ++i)
            adapter.SendAutomation(i, 0.4);
        std::set<int> told;
        // Lasts less than 15000 samples. With blocks of 1024 that makes 14 blocks of at most four
        // edits, so 56 places for 53 parameters, and the busy parameter 7 may take just three
        // places more than its own.
        for (int played = count; played < 60 * 250; played += count) {
            adapter.SendAutomation(7, 0.4); // somebody turns it all the time
            // Cleared after SendAutomation, since that call itself already reports a 42.
            edits.clear();
            Play(0.1f, count);
            // Four edits of three calls each: begin, value, end.
            EXPECT_LE(edits.size(), 3u * 4);
            for (const auto& [opcode, index] : edits)
                told.insert(index);
        }
        EXPECT_EQ(told.size(), 53u) << count;
    }
    for (int i = 0; i < 9; ++i) {
        adapter.BeginGesture(i);
        adapter.SendAutomation(i, 0.4);
    }
    edits.clear();
    Play(0.1f, 64);
    // Nine begins and nine values in a single block: the limit of four edits doesn't hold for
    // gestures.
    EXPECT_EQ(edits.size(), 2u * 9) << "the host may record what a hand moves";
    for (int i = 0; i < 9; ++i)
        adapter.EndGesture(i);
    edits.clear();
    Play(0.1f, 64);
    EXPECT_EQ(edits.size(), 9u);
}

TEST_F(VST2Host, TellsThePluginOfExports)
{
    const YAudioPlugin& plugin = static_cast<YAudioPluginVSTAdapter*>(effect->object)->GetPlugin();
    // Level 4 stands for an export and 2 for normal playing. Both are noticed with the next block,
    // so each check needs its Play.
    processLevel = 4;
    Play(0.1f);
    EXPECT_TRUE(plugin.IsExporting());
    processLevel = 2;
    Play(0.1f);
    EXPECT_FALSE(plugin.IsExporting());
}

TEST_F(VST2Host, TakesOfTheTransportWhatIsValid)
{
    YAudioPlugin& plugin = static_cast<YAudioPluginVSTAdapter*>(effect->object)->GetPlugin();
    plugin.wantsTransport = true;
    time.tempo = 90;
    time.quarterPosition = 7;
    time.numerator = 3;
    time.denominator = 8;
    time.barStart = 6;
    // Tempo and signature aren't marked as valid yet, so the 90 and the 3/8 above must be ignored,
    // and 120 and 4 remain.
    time.flags = TransportPlaying | QuarterPositionValid | BarStartValid;
    Play(0.1f);
    EXPECT_TRUE(plugin.transport.hasJumped);
    // The first block reports the jump to the new position but not yet playing, although the flag
    // is set; the second block reports the start.
    EXPECT_FALSE(plugin.transport.isPlaying);
    EXPECT_EQ(plugin.songPosition, 7);
    EXPECT_EQ(plugin.barStart, 6);
    EXPECT_EQ(plugin.tempo, 120);
    EXPECT_EQ(plugin.numerator, 4);
    time.flags |= TempoValid | SignatureValid;
    time.denominator = 0;
    Play(0.1f);
    EXPECT_TRUE(plugin.transport.isPlaying && plugin.transport.hasPlayStateChanged);
    EXPECT_EQ(plugin.tempo, 90);
    EXPECT_EQ(plugin.denominator, 4) << "there are no such bars";
    // Marked as valid and still no number, so the last good tempo stays.
    time.tempo = std::nan("");
    Play(0.1f);
    EXPECT_EQ(plugin.tempo, 90);
}

TEST_F(VST2Host, PlaysTheChannelsThatTheHostHas)
{
    SpeakerArrangement mono{};
    mono.channelCount = 1;
    EXPECT_EQ(Call(SetSpeakerArrangement, 0, reinterpret_cast<int64_t>(&mono), &mono), 1);
    std::vector<float> samples(256, 0.1f);
    // The second channel is null, as a mono host may leave it; touching it would crash. Input and
    // output share one buffer, so processing has to work in place.
    float* channels[] = {samples.data(), nullptr};
    effect->processReplacing(effect, channels, channels, 256);
    EXPECT_NE(samples.back(), 0.1f);
    // Different from the input but not silent either, so the block really was processed.
    EXPECT_GT(std::abs(samples.back()), 0.01f);
    SpeakerArrangement surround{};
    surround.channelCount = 6;
    EXPECT_EQ(Call(SetSpeakerArrangement, 0, reinterpret_cast<int64_t>(&surround), &surround), 0);

    MIDIEvent note{};
    note.type = MIDIEventType;
    note.bytes[0] = 0x90;
    EventList events{1, nullptr, {reinterpret_cast<Event*>(&note)}};
    EXPECT_EQ(Call(ProcessEvents, 0, 0, &events), 1);
    // Missing buffers and a block without frames have to be survived.
    effect->processReplacing(effect, channels, nullptr, 256);
    effect->processReplacing(effect, nullptr, channels, 0);
}

TEST_F(VST2Host, LeavesASidechainToHostsWithoutSurround)
{
    YPluginConfiguration::SetSurround(true);
    version = 2200;
    YPluginIdentity withSidechain = identity;
    withSidechain.create = [] {
        auto plugin = CreateCresturaPlugin();
        for (int i = 0; i < plugin->hostGroupSize; ++i)
            plugin->inputNames.Add("Sidechain");
        return plugin;
    };
    Effect* const old = YAudioPluginVSTAdapter::Create(Answer, withSidechain);
    // Two main inputs and two for the sidechain. Surround is switched on, but for this host the
    // outputs stay at two.
    EXPECT_EQ(old->inputCount, 4);
    EXPECT_EQ(old->outputCount, 2);
    old->dispatcher(old, Close, 0, 0, nullptr, 0);
}

TEST_F(VST2Host, MayDeleteAnInstanceWhileThatServesTheWindows)
{
    const WithEditor editor;
    Effect* const idled = YAudioPluginVSTAdapter::Create(Answer, identity);
    bool isDeleted = false;
    // The timer fires inside EditorIdle of the very instance that it closes, so nothing on the way
    // back may touch that instance. Interval 0 then stops the timer, which would otherwise close
    // it a second time.
    platform::EventLoop::Get().SetTimer(this, 1, [&] {
        isDeleted = idled->dispatcher(idled, Close, 0, 0, nullptr, 0) == 1;
        platform::EventLoop::Get().SetTimer(this, 0);
    });
    // Longer than the interval of 1 ms, so the timer is due when EditorIdle looks.
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
    idled->dispatcher(idled, EditorIdle, 0, 0, nullptr, 0);
    EXPECT_TRUE(isDeleted);
}

TEST_F(VST2Host, ShowsTheEditor)
{
    EditorRectangle* rectangle = nullptr;
    EXPECT_EQ(Call(GetEditorRectangle, 0, 0, &rectangle), 0);
    Stop();
    // Has to exist before Start, because the instance shows in its flags whether it has an editor.
    const WithEditor editor;
    Start();
    EXPECT_EQ(effect->flags & HasEditor, HasEditor);
    ASSERT_EQ(Call(GetEditorRectangle, 0, 0, &rectangle), 1);
    EXPECT_EQ(rectangle->right, 500);
    EXPECT_EQ(rectangle->bottom, 300);
    EXPECT_EQ(Call(OpenEditor, 0, 0, reinterpret_cast<void*>(76)), 1);
    // Opening again without closing moves the editor: it is hidden and leaves window 76 before it
    // enters 77.
    EXPECT_EQ(Call(OpenEditor, 0, 0, reinterpret_cast<void*>(77)), 1);
    Call(EditorIdle);
    Call(KeyDown, 'a');
    // The editor is asked for the modifiers, as the call brings none. With Shift, '3' becomes 35,
    // which is '#'.
    FakeEditor::last->modifiers = YPluginEditor::Shift;
    Call(KeyDown, '3');
    Call(KeyUp, 0, 15);
    auto& adapter = *static_cast<YAudioPluginVSTAdapter*>(effect->object);
    EXPECT_TRUE(adapter.ChangeEditorSize(600, 400));
    // If the host refuses the new size, the adapter resizes the container itself, hence "container
    // 700" in the log but nothing for 600.
    takesSize = false;
    EXPECT_TRUE(adapter.ChangeEditorSize(700, 400));
    Call(CloseEditor);
    EXPECT_FALSE(adapter.ChangeEditorSize(800, 400));
    EXPECT_EQ(FakeEditor::log,
              "parent 76;show;hide;parent 0;parent 77;show;c97;d65;c35;u33;container 700;hide;parent 0;");

    Effect* const other = YAudioPluginVSTAdapter::Create(Answer, identity);
    EditorRectangle* otherRectangle = nullptr;
    other->dispatcher(other, GetEditorRectangle, 0, 0, &otherRectangle, 0);
    EXPECT_NE(otherRectangle, rectangle) << "editors may be opened on different threads";
    other->dispatcher(other, Close, 0, 0, nullptr, 0);
}

TEST_F(VST2Host, TellsWhenTheLatencyIsNoLongerThatOfTheStart)
{
    effect->setParameter(effect, 20, 0.562341f);
    Play(0.1f);
    std::this_thread::sleep_for(std::chrono::milliseconds(50)); // while a knob is turned the host isn't told
    Call(SetActive, 0, 1);
    // Notes the 480 as what the host knows. The way back to 0 must then be reported without being
    // asked for.
    heardLatency = effect->initialDelay;
    EXPECT_EQ(heardLatency, 480);
    effect->setParameter(effect, 20, 0);
    Play(0.1f);
    // The report may come some time after the block, so this waits up to 5 seconds, but ends as
    // soon as it is there.
    for (int i = 0; i < 500 && heardLatency != 0; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_EQ(heardLatency, 0);
}
