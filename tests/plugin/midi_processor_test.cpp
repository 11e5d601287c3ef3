/*
 * Feeds raw MIDI bytes to a YMIDIProcessor and checks what its listener receives. Recorder keeps
 * the notes in order, as key, on or off, and heldOnKey, but of the other values just the last.
 * Those start outside their valid ranges, such as -2 for a bend, so a call that didn't come can't
 * pass for one that did.
 */
#include "plugin/midi_processor.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Recorder final : public YMIDIProcessorBase {
public:
    int ProcessNote(const YNoteEvent& event) override
    {
        notes.push_back({event.key, event.on, event.heldOnKey});
        velocity = event.velocity;
        delta = event.delta;
        return 0;
    }
    void ProcessPitchBend(int, double, int, double value) override { bend = value; }
    void ProcessProgramChange(int, double, int, int value) override { program = value; }

    using Note = std::tuple<int, bool, int>;
    std::vector<Note> notes;
    double velocity = -1;
    double bend = -2;
    int program = -1;
    int delta = -1;
};

struct MIDIProcessor : testing::Test {
    MIDIProcessor() { processor.AddMIDIListener(recorder); }
    bool Send(int status, int first, int second, int delta = 0)
    {
        const uint8_t bytes[] = {static_cast<uint8_t>(status), static_cast<uint8_t>(first),
                                 static_cast<uint8_t>(second)};
        return processor.ProcessMIDIEvent(delta, bytes);
    }

    // Declared before the processor that gets it as a listener, and so destroyed after it.
    Recorder recorder;
    YMIDIProcessor processor;
};

} // namespace

TEST_F(MIDIProcessor, PassesOnOnlyMatchedNotes)
{
    Send(0x80, 60, 0);
    EXPECT_THAT(recorder.notes, IsEmpty());
    Send(0x90, 60, 127, 10);
    EXPECT_DOUBLE_EQ(recorder.velocity, 126 / 127.0);
    EXPECT_EQ(recorder.delta, 9);
    // A press with velocity 0 counts as a release, as MIDI defines it.
    Send(0x90, 60, 0);
    EXPECT_THAT(recorder.notes, ElementsAre(std::tuple(60, true, 1), std::tuple(60, false, 0)));
}

TEST_F(MIDIProcessor, HoldsNotesWhileThePedalIsDown)
{
    Send(0xB0, 64, 127);
    Send(0x90, 60, 100);
    Send(0x80, 60, 0);
    Send(0x80, 60, 0); // once more than it was played
    EXPECT_EQ(recorder.notes.size(), 1u);
    // Raising the pedal passes on one release for the single press, although two came in.
    Send(0xB0, 64, 0);
    EXPECT_THAT(recorder.notes, ElementsAre(std::tuple(60, true, 1), std::tuple(60, false, 0)));

    Send(0xB0, 64, 127);
    Send(0x91, 60, 100);
    Send(0x81, 60, 0);
    EXPECT_EQ(recorder.notes.back(), std::tuple(60, false, 0)) << "the pedal is for its own channel";
    Send(0xB0, 64, 0);

    Send(0x90, 61, 100);
    Send(0xB0, 123, 0);
    EXPECT_EQ(recorder.notes.back(), std::tuple(61, false, 0));
}

TEST_F(MIDIProcessor, DecodesBendAndProgram)
{
    // Seven bits of each byte make the value, second * 128 + first: 64 * 128 = 8192, and 8192 /
    // 8191.5 - 1 is just above 0. The last case has the top bits set, which are masked off: 0x80
    // counts as 0 and 0xC0 as 64.
    const struct {
        int first, second;
        double bend;
    } cases[] = {{0, 64, 8192 / 8191.5 - 1}, {0, 0, -1}, {127, 127, 1}, {0x80, 0xC0, 8192 / 8191.5 - 1}};
    for (const auto& [first, second, bend] : cases) {
        EXPECT_TRUE(Send(0xE0, first, second));
        EXPECT_DOUBLE_EQ(recorder.bend, bend) << first << ' ' << second;
    }
    EXPECT_FALSE(Send(0xC0, 5, 0));
    EXPECT_EQ(recorder.program, 5);
    EXPECT_FALSE(Send(0xF8, 0, 0));
    EXPECT_FALSE(Send(0x45, 0, 0));
}

TEST_F(MIDIProcessor, IgnoresNotesThatDontExist)
{
    // Each pair is one step outside channels 0 to 15 or keys 0 to 127. They go in as events
    // because the four channel bits of a status byte can't hold 16 or -1.
    for (const auto& [channel, key] : {std::pair(16, 60), {-1, 60}, {0, 128}, {0, -1}}) {
        YNoteEvent event;
        event.channel = channel;
        event.key = key;
        event.on = true;
        processor.ProcessNotePerform(event);
    }
    EXPECT_THAT(recorder.notes, IsEmpty());
}
