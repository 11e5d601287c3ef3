/*
 * Covers how incoming MIDI moves a product's parameters: through controller records, note records
 * and the stepping of presets. The first two tests and the last one call the mapping classes
 * directly. Others load settings whose records name their parameters, send raw messages through
 * the plug-in and read normalized values back. Loading resolves the names to parameters; the slot
 * test, which edits records in place, asks for that with ResolveMIDIParameters.
 */
#include "core/editor_link.h"
#include "tests/support/product.h"

#include <gmock/gmock.h>
#include <thread>

using testing::ElementsAre;

namespace {

struct MIDIControl : Product {
    void Send(int status, int first, int second) const
    {
        // The low four bits of the status are the channel, counted from zero: 0xB0 is a controller
        // message on channel 1, 0xB1 one on channel 2.
        const uint8_t bytes[] = {static_cast<uint8_t>(status), static_cast<uint8_t>(first),
                                 static_cast<uint8_t>(second)};
        plugin->ProcessMIDIEvent(0, bytes);
    }
    YMIDIControllers& Controls() const { return Get().midiControllers; }
    double InputGain() const { return plugin->GetParameter(0); }
};

} // namespace

TEST(MIDIControllers, MapControllersToRanges)
{
    using Record = YControllerRecord;
    // With UpAndDown the reach on both sides shrinks to the nearer limit: around 0.1 a range of 1
    // gives 0 to 0.2. FullRange keeps its width and shifts inside 0 to 1, so 0.9 with 0.5 gives
    // 0.5 to 1 and not 0.65 to 1.15. UpOnly and DownOnly start at the value and are cut at the
    // limit, while Interval runs to maxValue and ignores the range.
    const struct {
        Record::RangeMode mode;
        double value, range, low, high;
    } cases[] = {
        {Record::UpAndDown, 0.1, 1, 0, 0.2},   {Record::UpAndDown, 0.5, 0.5, 0.25, 0.75},
        {Record::FullRange, 0.1, 0.5, 0, 0.5}, {Record::FullRange, 0.9, 0.5, 0.5, 1},
        {Record::UpOnly, 0.1, 0.5, 0.1, 0.6},  {Record::UpOnly, 0.8, 0.5, 0.8, 1},
        {Record::DownOnly, 0.1, 0.5, 0.1, 0},  {Record::Interval, 0.1, 0.5, 0.1, 0.7},
    };
    for (const auto& [mode, value, range, low, high] : cases) {
        Record record(1);
        record.rangeMode = mode;
        record.value.SetValue(value);
        record.range.SetValue(range);
        record.maxValue.SetValue(0.7);
        EXPECT_NEAR(record.Map(0), low, 1e-12) << mode << ' ' << value;
        EXPECT_NEAR(record.Map(1), high, 1e-12) << mode << ' ' << value;
        record.invert.SetValue(1);
        EXPECT_NEAR(record.Map(0), high, 1e-12) << mode << ' ' << value << " inverted";
    }
}

TEST(MIDIControllers, MapNotesToFrequencies)
{
    // The numbers fit (f - 10) / 9990 and log10(f / 10) / 3 for the key's frequency f in Hz. Key
    // 60 is 261.63 Hz, which gives 0.025188 and 0.472560. Results aren't clamped: key 0 lies below
    // 0 and key 127 above 1.
    const struct {
        int key;
        double linear, logarithmic;
    } cases[] = {{0, -0.000183, -0.029157}, {60, 0.025188, 0.472560}, {127, 1.254640, 1.032810}};
    YNoteControllerRecord record(1);
    for (const auto& [key, linear, logarithmic] : cases) {
        record.mode = YNoteControllerRecord::Linear;
        EXPECT_NEAR(record.MapPitch(key, 0), linear, 1e-6) << key;
        record.mode = YNoteControllerRecord::Logarithmic;
        EXPECT_NEAR(record.MapPitch(key, 0), logarithmic, 1e-6) << key;
    }
}

TEST_F(MIDIControl, MovesParametersByControllers)
{
    // The mode 4294967297 is 2^32 + 1 and would turn into 1 if it were cut to 32 bits. Being
    // unknown, it has to leave the output gain at 0.5.
    ASSERT_TRUE(Load(R"(<settings ControllersEnabled="1"><Controllers>
        <Controller0 Enabled="1" ParameterName="Input gain" Controller="5" Channel="2"/>
        <Controller1 Enabled="1" ParameterName="Gone" Controller="5"/>
        <Controller2 Enabled="1" ParameterName="Output gain" Controller="5" FullRange="4294967297"/>
        </Controllers></settings>)"));
    const double before = InputGain();
    Send(0xB0, 5, 127);
    EXPECT_EQ(InputGain(), before) << "another channel, and a parameter that doesn't exist";
    Send(0xB1, 5, 127);
    EXPECT_EQ(InputGain(), 1);
    EXPECT_EQ(plugin->GetParameter(1), 0.5) << "an unknown mode";

    YControllerRecord& record = *Controls().controllers[0];
    // Text given here sets the value, empty text just reads it. The gain spans 48 dB with 0 dB at
    // 0.5, so -12 dB is (-12 + 24) / 48 = 0.25.
    EXPECT_EQ(Controls().ControlledValueText(record, record.value, "-12 dB"), "-12 dB");
    EXPECT_EQ(record.value.GetValue(), 0.25);
    EXPECT_EQ(Controls().ControlledValueText(record, record.value, {}), "-12.00 dB");
    YControllerRecord& unknown = *Controls().controllers[1];
    Controls().ControlledValueText(unknown, unknown.value, "5");
    EXPECT_EQ(unknown.value.GetValue(), 0);
}

TEST_F(MIDIControl, MovesParametersByNotes)
{
    ASSERT_TRUE(Load(R"X(<settings NoteControllersEnabled="1"><NoteControllers>
        <NoteController0 Enabled="1" ParameterName="Input gain" Mode="Switch" Note="60"/>
        <NoteController1 Enabled="1" ParameterName="Output gain" Mode="On/Off (all octaves)" Note="60"/>
        <NoteController2 Enabled="1" ParameterName="Temporary gain" Logarithmic="1"/>
        </NoteControllers></settings>)X"));
    const auto play = [&](int status, int key) {
        Send(status, key, 100);
        return std::vector{InputGain(), plugin->GetParameter(1)};
    };
    // Switch flips at each press of key 60 and disregards its release and key 72. The mode for all
    // octaves is on from press to release and takes key 72 too, an octave above.
    plugin->SetParameter(0, 0);
    EXPECT_THAT(play(0x90, 60), ElementsAre(1, 1));
    EXPECT_THAT(play(0x80, 60), ElementsAre(1, 0));
    EXPECT_THAT(play(0x90, 72), ElementsAre(1, 1));
    EXPECT_THAT(play(0x90, 60), ElementsAre(0, 1));
    EXPECT_NEAR(plugin->GetParameter(2), 0.47256, 1e-5);
    // A full bend adds one semitone, which is log10(2) / 36 on a scale where three decades span 0
    // to 1.
    Send(0xE0, 127, 127);
    EXPECT_NEAR(plugin->GetParameter(2), 0.47256 + std::log10(2) / 36, 1e-5) << "the bend moves it on";
    // Keys that are down while everything is rebuilt.
    plugin->InitProcessing();
    // The rebuild forgets held keys, so neither the release nor the bend has a note to act on.
    Send(0x80, 60, 0);
    Send(0xE0, 0, 0);
    EXPECT_NEAR(plugin->GetParameter(2), 0.47256 + std::log10(2) / 36, 1e-5);
}

TEST_F(MIDIControl, SwitchesBetweenTwoValuesOfOneSide)
{
    ASSERT_TRUE(Load(R"(<settings NoteControllersEnabled="1"><NoteControllers>
        <NoteController0 Enabled="1" ParameterName="Input gain" Mode="Switch" Note="60" Value="0.5" MaxValue="0.625"/>
        </NoteControllers></settings>)"));
    // Both values lie at 0.5 or above, so the switch can't find its side by comparing with the
    // middle: from 0.5 it has to go to 0.625 and back.
    for (const double gain : {0.625, 0.5, 0.625}) {
        Send(0x90, 60, 100);
        EXPECT_EQ(InputGain(), gain);
    }
}

TEST_F(MIDIControl, KeepsAssignmentsThatAreSwitchedOff)
{
    Controls().controllers[4]->parameterName = "Input gain";
    Controls().controllers[4]->controller = 20;
    YSharedBufferPtr state;
    ASSERT_TRUE(plugin->SaveState(state));
    Renew();
    ASSERT_TRUE(Load(std::string(state.Bytes())));
    EXPECT_EQ(Controls().controllers[4]->parameter, Find("Input gain"));
    EXPECT_EQ(Controls().controllers[4]->controller, 20);
    EXPECT_FALSE(Controls().controllers[4]->enabled.toggle.value);
}

TEST_F(MIDIControl, GoesOnAfterSettingsWithoutAssignments)
{
    const std::string project = R"(<settings ControllersEnabled="1"><Controllers>
        <Controller0 Enabled="1" ParameterName="Input gain" Controller="20"/></Controllers>
        <Preset2 InputGain="0"><Controllers>
        <Controller1 Enabled="1" ParameterName="Output gain" Controller="20"/></Controllers></Preset2></settings>)";
    ASSERT_TRUE(Load(project));
    // Slot 1 has no assignments in the project, so controller 20 goes on moving the input gain
    // there.
    Get().OnChangePreset(1);
    Send(0xB0, 20, 127);
    EXPECT_EQ(InputGain(), 1);
    Get().OnChangePreset(2);
    Send(0xB0, 20, 0);
    EXPECT_EQ(InputGain(), 0.5) << "these have their own";
    EXPECT_EQ(plugin->GetParameter(1), 0);
    ASSERT_TRUE(Load(R"(<settings ControllersEnabled="1" InputGain="0"/>)"));
    Send(0xB0, 20, 127);
    EXPECT_EQ(plugin->GetParameter(1), 0.5) << "another project";
    EXPECT_EQ(Controls().controllers[0]->parameterName, "") << "nor is it saved with those of the last one";
}

TEST_F(MIDIControl, SlotsShareAssignmentsUntilTheyChangeThem)
{
    const auto assign = [&](int row, const char* name) {
        YControllerRecord& record = *Controls().controllers[row];
        record.enabled.toggle.value = true;
        record.parameterName = name;
        Get().ResolveMIDIParameters();
    };
    const auto isAssigned = [&](int row) { return Controls().controllers[row]->enabled.toggle.value; };
    assign(0, "Input gain");
    plugin->SetDefaultSettingsToCurrent();
    Renew();
    Get().OnChangePreset(1);
    YSharedBufferPtr project;
    ASSERT_TRUE(plugin->SaveState(project));
    Renew();
    ASSERT_TRUE(Load(std::string(project.Bytes())));
    Get().OnChangePreset(0);
    EXPECT_TRUE(Get().IsSlotUnused(1));
    assign(1, "Output gain");
    Get().OnChangePreset(1);
    EXPECT_TRUE(isAssigned(1)) << "came after the slot was visited";
    // Up to here slot 1 took over what was assigned in slot 0. This change gives it records of its
    // own, which slot 0 doesn't see.
    assign(2, "Slope");
    Get().OnChangePreset(0);
    EXPECT_FALSE(isAssigned(2));
    Get().OnChangePreset(1);
    EXPECT_TRUE(isAssigned(2));
    // Slot 4 becomes current while slot 1 is in use and shares its assignments from then on, so
    // row 3, set in slot 1 later, shows up there.
    Get().SetCurrentSlot(4);
    Get().OnChangePreset(1);
    assign(3, "Ceiling");
    Get().OnChangePreset(4);
    EXPECT_TRUE(isAssigned(3)) << "came after a mix was put there";
}

TEST_F(MIDIControl, LearnsTheKeyAndNotItsPressure)
{
    struct Learner final : YEventTarget {
        void OnLearn(const YOnMIDILearnParams& params) { notes.push_back(params.note); }
        std::vector<int> notes;
    } learner;
    EditorLink.isLoopServed = [] { return true; };
    Get().OnMIDILearn.AddHandler(learner, &Learner::OnLearn);
    Send(0x90, 60, 100);
    // Channel pressure, whose first data byte is an amount: taken for a key, it would report note
    // 50.
    Send(0xD0, 50, 0);
    for (int i = 0; i < 1000 && learner.notes.empty(); ++i) {
        YEventProcessor::Global().ProcessPendingEvents();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_EQ(learner.notes.at(0), 60);
    // The fixture's plug-in would outlive the local learner, so it goes here. The link is shared
    // beyond this test and is put back after it.
    plugin.reset();
    EditorLink = {};
}

TEST(MIDIControllers, StepThroughPresets)
{
    YPresetController controller;
    EXPECT_EQ(controller.Process(1, 0, 1), 0) << "off";
    controller.enabled = true;
    std::vector<int> steps;
    // A high value steps forward once and needs a return to the middle before it steps again: 0.8
    // and 0.95 do nothing after 0.9, but 0.7 does after 0.5. A low value steps back likewise, also
    // straight from 0.7 to 0.2.
    for (const double value : {0.9, 0.8, 0.95, 0.5, 0.7, 0.2, 0.1, 0.4, 0.3})
        steps.push_back(controller.Process(1, 0, value));
    EXPECT_THAT(steps, ElementsAre(1, 0, 0, 0, 1, -1, 0, 0, -1));
    // A pedal that drops to the bottom is released and doesn't step back: 1 then 0 gives 1, 0,
    // whereas 0.7 then 0.2 gave 1, -1 above.
    const struct {
        int code;
        std::vector<double> values;
    } pedals[] = {{0, {0, 1, 0, 1, 0}}, {0, {0.01, 0.99, 0.01, 0.99, 0.01}}, {64, {0.5, 0.9, 0.5, 0.9, 0}}};
    for (const auto& [code, values] : pedals) {
        YPresetController pedal;
        pedal.enabled = true;
        pedal.controller = code;
        steps.clear();
        for (const double value : values)
            steps.push_back(pedal.Process(1, code, value));
        EXPECT_THAT(steps, ElementsAre(0, 1, 0, 1, 0)) << code << ' ' << values[0];
    }
}
