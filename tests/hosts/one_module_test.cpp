/*
 * Builds a small gain and polarity effect and runs the same tests on it in a VST 2 and a VST 3
 * host. The adapter reaches the effect through AmplifierInterface, and the hosts reach the adapter
 * through their own formats. InVST2 and InVST3 give both formats the same method names, so that
 * OneModule and its typed tests needn't know which one they have.
 */
#include "plugin/effect_adapter.h"
#include "presets/preset_manager.h"
#include "tests/hosts/fake_editor.h"
#include "tests/hosts/vst2_host.h"
#include "tests/hosts/vst3_host.h"

#include <array>
#include <cmath>
#include <thread>

// Another plug-in, as small as one can be.
namespace {

// Turns its two parameters into one signed factor in UpdateParameters, so that Process just
// multiplies. At +6 dB and "Inverted" the factor is -10^(6/20), about -2.
class Amplifier final : public YAudioEffectPlugin {
public:
    Amplifier()
    {
        static constexpr const char* Polarities[] = {"Normal", "Inverted"};
        gain_.SetFloat("Gain", "gain", {}, -24, 24, 0, "{+0.2} dB");
        gain_.outputGain = true;
        polarity_.SetList("Polarity", "polarity", {}, Polarities, 0);
        // The order of adding gives the parameters their indices, which Gain and Polarity in
        // OneModule repeat.
        parameters.Add(&gain_);
        parameters.Add(&polarity_);
    }

    void UpdateParameters() override
    {
        const double sign = polarity_.GetValue() == 0 ? 1 : -1;
        factor_ = static_cast<float>(sign * std::pow(10, gain_.GetValue() / 20));
    }
    void Process(const float* const* inputs, float* const* outputs, int count) override
    {
        for (int channel = 0; channel < channels_; ++channel)
            std::transform(inputs[channel], inputs[channel] + count, outputs[channel],
                           [this](float sample) { return sample * factor_; });
    }

private:
    YPluginParameterInfo gain_;
    YPluginParameterInfo polarity_;
    YShared<float> factor_ = 1;
};

intptr_t AmplifierInterface(void* module, int request, const YCallbackArgs& arguments)
{
    return YPlugin::Call<Amplifier>(module, request, arguments);
}

std::unique_ptr<YAudioPlugin> CreateAmplifier()
{
    auto plugin = std::make_unique<YAudioEffectPluginToAudioPluginAdapter>();
    // The adapter gets a function and no effect object; the function's template argument names the
    // class to serve.
    plugin->Initialize("Amplifier", AmplifierInterface);
    return plugin;
}

// VST2Host keeps a reference to the identity, so it has to outlive the fixtures, as a namespace
// constant does.
constexpr YPluginIdentity AmplifierIdentity = {
    .code = "Ampl", .name = "Amplifier", .version = "1.0", .categories = "Fx", .create = CreateAmplifier};

// What hosts of both kinds do with it.
struct InVST2 : vst2::VST2Host {
    InVST2() : VST2Host(AmplifierIdentity) {}

    YAudioPlugin& GetPlugin() const { return static_cast<YAudioPluginVSTAdapter*>(effect->object)->GetPlugin(); }
    double Get(int index) const { return effect->getParameter(effect, index); }
    void Set(int index, double value) const { effect->setParameter(effect, index, static_cast<float>(value)); }
    // 0xB0 is a control change on the first MIDI channel, and 0x90 below a note-on.
    void SendController(uint8_t number, uint8_t value) { Send(0, {0xB0, number, value}); }
    void SendNote(int frame) { Send(frame, {0x90, 60, 127}); }
    void Send(int frame, const std::array<uint8_t, 3>& bytes)
    {
        vst2::MIDIEvent event{};
        event.type = vst2::MIDIEventType;
        event.frame = frame;
        std::copy(bytes.begin(), bytes.end(), event.bytes);
        // The list points at a local event, so both are valid just for the length of the call.
        vst2::EventList events{1, nullptr, {reinterpret_cast<vst2::Event*>(&event)}};
        Call(vst2::ProcessEvents, 0, 0, &events);
    }
    float PlayBlock() { return Play(0.1f); }
    std::string Save()
    {
        void* data = nullptr;
        const int64_t size = Call(vst2::GetChunk, 0, 0, &data);
        return {static_cast<const char*>(data), static_cast<size_t>(size)};
    }
    bool HasEditor() const { return (effect->flags & vst2::HasEditor) != 0; }
    void Load(std::string state) { Call(vst2::SetChunk, 0, static_cast<int64_t>(state.size()), state.data()); }
};

struct InVST3 : vst3::VST3Host {
    InVST3() : VST3Host([] { return Create(CreateAmplifier()); }) {}

    YAudioPlugin& GetPlugin() const { return static_cast<YAudioPluginVST3Adapter*>(component.get())->GetPlugin(); }
    double Get(int index) const { return controller->getParamNormalized(static_cast<uint32_t>(index)); }
    // Hands over a list with one change, where the VST 2 form calls a setter.
    void Set(int index, double value) const
    {
        vst3::Changes changes(static_cast<uint32_t>(index), {value});
        Flush(changes);
    }
    // Controllers come in as parameters numbered from 10000, scaled so that 127 becomes 1.
    void SendController(int number, int value) const { Set(10000 + number, value / 127.0); }
    void SendNote(int frame) const
    {
        vst3::EventList events;
        vst3::Event event{};
        event.type = vst3::NoteOnEvent;
        event.frame = frame;
        event.noteOn = {0, 60, 0, 1, 0, -1};
        events.addEvent(&event);
        // Carries a note but no audio buffers; all other fields stay zero.
        vst3::ProcessData data{};
        data.frames = 256;
        data.inputEvents = &events;
        EXPECT_EQ(processor->process(&data), vst3::Ok);
    }
    float PlayBlock() const { return Play(); }
    std::string Save() const
    {
        vst3::Stream stream;
        component->getState(&stream);
        return stream.bytes;
    }
    bool HasEditor() const { return controller->createView("editor") != nullptr; }
    void Load(const std::string& state) const
    {
        vst3::Stream stream;
        stream.bytes = state;
        component->setState(&stream);
    }
};

// Keeps a copy of the latest note, which the test can read after the host's call has returned.
struct LastNote final : YMIDIProcessorBase {
    int ProcessNote(const YNoteEvent& note) override
    {
        event = note;
        return 0;
    }
    YNoteEvent event;
};

struct WithPresets {
    WithPresets() { SetPluginPresetsMaker(MakePluginPresets); }
    ~WithPresets() { SetPluginPresetsMaker(nullptr); }
};

// The order of the bases matters: the makers of presets and editors are installed before Host
// creates the plug-in, and are taken away after it is gone.
template<class Host>
struct OneModule : WithPresets, WithEditor, Host {
    // Mirrors the plug-in's parameter list: its own two, 257 for MIDI from index 2, then
    // NextPreset at 259, which makes Count 260.
    enum { Gain, Polarity, FirstOfMIDI, NextPreset = FirstOfMIDI + 257, Count };

    YAudioEffectPluginToAudioPluginAdapter& GetAdapter() const
    {
        // The cast holds because CreateAmplifier makes an adapter of just this class.
        return static_cast<YAudioEffectPluginToAudioPluginAdapter&>(this->GetPlugin());
    }
    // Plays 20 blocks unheard, so that a change has settled by the time the last sample of the
    // 21st is returned.
    float PlayToTheEnd()
    {
        for (int i = 0; i < 20; ++i)
            this->PlayBlock();
        return this->PlayBlock();
    }
    // Maps the normalised gain back to decibels and compares it with what is heard at an input of
    // 0.1. For 0.75 that is 0.75 * 48 - 24 = 12 dB, a factor of 3.98 and a level of 0.398. The
    // sign is dropped, as polarity may flip it.
    void ExpectShownGain()
    {
        const double gain = std::pow(10, (this->Get(Gain) * 48 - 24) / 20);
        EXPECT_NEAR(std::abs(PlayToTheEnd()), 0.1 * gain, 1e-4);
    }
};

using Hosts = testing::Types<InVST2, InVST3>;
TYPED_TEST_SUITE(OneModule, Hosts);

} // namespace

TYPED_TEST(OneModule, PlaysAndKeepsItsSettings)
{
    EXPECT_EQ(this->GetPlugin().GetParameterCount(), this->Count);
    EXPECT_NEAR(this->PlayToTheEnd(), 0.1, 1e-6);
    const std::string before = this->Save();
    this->Set(this->Gain, 0.75);
    this->Set(this->Polarity, 1);
    this->GetPlugin().SetUpsamplingFactor(2);
    EXPECT_LT(this->PlayToTheEnd(), -0.1);
    this->ExpectShownGain();
    const std::string after = this->Save();
    // Goes back to the defaults first, so that loading the later state has something to change.
    this->Load(before);
    EXPECT_EQ(this->Save(), before);
    EXPECT_NEAR(this->PlayToTheEnd(), 0.1, 1e-6);
    this->Load(after);
    EXPECT_EQ(this->Save(), after);
    EXPECT_EQ(this->Get(this->Gain), 0.75);
    EXPECT_EQ(this->GetPlugin().GetUpsamplingFactor(), 2);
}

TYPED_TEST(OneModule, LeavesTheEditorToTheProduct)
{
    // Holds although WithEditor has installed an editor maker.
    EXPECT_FALSE(this->HasEditor());
}

TYPED_TEST(OneModule, TakesPresetsAndChance)
{
    YAudioEffectPluginToAudioPluginAdapter& adapter = this->GetAdapter();
    YPresetManagerBase presets(adapter, "Amplifier", YPresetManagerBase::File::Shared);
    // Both presets get the same name but different gains, so the gain alone tells which one is
    // loaded later.
    for (const double gain : {0.25, 0.75}) {
        this->Set(this->Gain, gain);
        presets.AddPreset("one");
    }
    YXMLItem preset("preset");
    EXPECT_TRUE(adapter.StorePresetData(preset));
    EXPECT_TRUE(presets.Keeps(preset));
    adapter.GenerateRandomSettings(1);
    // The gain must be away from 0.25 here, or the wait below would be over before a preset is
    // loaded.
    EXPECT_NE(this->Get(this->Gain), 0.25);
    this->ExpectShownGain();
    this->Set(this->NextPreset, 1);
    this->PlayBlock();
    // The preset may arrive some time after the block, so this waits for up to 5 seconds or a
    // little more.
    for (int i = 0; i < 1000 && this->Get(this->Gain) != 0.25; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_EQ(this->Get(this->Gain), 0.25) << "the first one";
    EXPECT_EQ(adapter.GenerateRandomSettingsSmart(), 2);
}

TYPED_TEST(OneModule, HearsControllersAndMatchesItsGain)
{
    YAudioEffectPluginToAudioPluginAdapter& adapter = this->GetAdapter();
    YControllerRecord& record = *adapter.midiControllers.controllers[0];
    record.enabled.SetValue(1);
    record.controller = 7;
    record.parameterName = "Gain";
    adapter.midiControllers.controllersEnabled = true;
    // Called once the record names its parameter, and before the controller is sent.
    adapter.ResolveMIDIParameters();
    this->SendController(7, 127);
    // The top of the range, +24 dB, amplifies about 15.8 times.
    EXPECT_EQ(this->Get(this->Gain), 1);

    adapter.TakeMatchedGain(); // there is none yet
    this->PlayToTheEnd();
    EXPECT_EQ(this->Get(this->Gain), 1);
    adapter.SetAGC(true);
    this->PlayToTheEnd();
    // With AGC on, the output returns to the input's level in spite of the +24 dB.
    EXPECT_NEAR(this->PlayToTheEnd(), 0.1, 1e-3);
    EXPECT_TRUE(adapter.TakeMatchedGain());
    // Taking the match moves the parameter itself to about 0 dB, the middle of its range, so the
    // level stays once AGC is off.
    EXPECT_NEAR(this->Get(this->Gain), 0.5, 1e-2);
    adapter.SetAGC(false);
    this->ExpectShownGain();
}

TYPED_TEST(OneModule, HearsNotesAtTheirTime)
{
    LastNote listener;
    YAudioPlugin& plugin = this->GetPlugin();
    plugin.AddMIDIListener(listener);
    plugin.SetSampleRate(48000);
    for (const int factor : {1, 4}) {
        plugin.SetUpsamplingFactor(factor);
        this->SendNote(240);
        // The offset grows with upsampling, from 240 to 960 samples at a factor of 4, while the
        // time below must stay the same.
        EXPECT_NEAR(listener.event.delta, 240 * factor, 1) << "in samples of the effect";
        EXPECT_NEAR(listener.event.time, 0.01, 1e-4) << factor;
    }
}
