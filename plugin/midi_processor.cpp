/*
 * Turns raw MIDI messages into calls of the Process methods, which Forward hands to the listeners.
 * Notes go through ProcessNotePerform first, which counts the held keys and drops or postpones
 * note-offs; ProcessNote merely distributes what that method or Release has filled in. The three
 * arrays of counts belong together: postponed_ must not exceed held_ for a key, and heldOnChannel_
 * is the sum of held_ over a channel. A controller goes to the listeners as it came, and the ones
 * decoded here then have their effect too.
 */
#include "plugin/midi_processor.h"

// A negative channel passes whatever the mask. Otherwise bit n stands for channel n: a mask of 5
// lets channels 0 and 2 through. The flag behind the enabled pointer is read for each call, so a
// switch counts from the next event on.
template<class Call>
void YMIDIProcessor::Forward(int channel, Call call)
{
    for (YMIDIProcessorBase* listener : listeners_) {
        const bool wanted = channel < 0 || (listener->channelMask >> (channel & 31) & 1) != 0;
        if (wanted && (!listener->enabled || *listener->enabled))
            call(*listener);
    }
}

int YMIDIProcessor::ProcessNote(const YNoteEvent& event)
{
    Forward(event.channel, [&](auto& listener) { listener.ProcessNote(event); });
    return 0;
}

// Listeners get the general call first, then a note-off for each press still counted.
void YMIDIProcessor::ProcessAllNotesOff(int delta, double time)
{
    Guarded("YMIDIProcessor::ProcessAllNotesOff", [&] {
        Forward(-1, [&](auto& listener) { listener.ProcessAllNotesOff(delta, time); });
        for (int channel = 0; channel < Channels; ++channel) {
            for (int key = 0; key < Keys; ++key) {
                // Cleared before the releases, which don't wait for the pedal. Otherwise the next
                // pedal-up would release the key again and take the counts below zero.
                postponed_[channel][key] = 0;
                while (held_[channel][key] > 0)
                    Release(delta, time, channel, key);
            }
        }
    });
}

void YMIDIProcessor::ProcessMonoModeOn(int delta, double time, int channel)
{
    Forward(channel, [&](auto& listener) { listener.ProcessMonoModeOn(delta, time, channel); });
    ProcessAllNotesOff(delta, time);
}

void YMIDIProcessor::ProcessAftertouch(int delta, double time, int channel, int key, double value)
{
    Forward(channel, [&](auto& listener) { listener.ProcessAftertouch(delta, time, channel, key, value); });
}

void YMIDIProcessor::ProcessProgramChange(int delta, double time, int channel, int program)
{
    Forward(channel, [&](auto& listener) { listener.ProcessProgramChange(delta, time, channel, program); });
}

void YMIDIProcessor::ProcessVolume(int delta, double time, int channel, double value)
{
    volume_ = value;
    Forward(channel, [&](auto& listener) { listener.ProcessVolume(delta, time, channel, value); });
}

void YMIDIProcessor::ProcessPanorama(int delta, double time, int channel, double value)
{
    panorama_ = value;
    Forward(channel, [&](auto& listener) { listener.ProcessPanorama(delta, time, channel, value); });
}

void YMIDIProcessor::ProcessPitchBend(int delta, double time, int channel, double value)
{
    pitchBend_ = value;
    Forward(channel, [&](auto& listener) { listener.ProcessPitchBend(delta, time, channel, value); });
}

bool YMIDIProcessor::ProcessMIDIController(int delta, double time, int channel, int controller, double value)
{
    return Guarded("YMIDIProcessor::ProcessMIDIController", false, [&] {
        Forward(channel,
                [&](auto& listener) { listener.ProcessMIDIController(delta, time, channel, controller, value); });
        switch (controller) {
        case 7:
            ProcessVolume(delta, time, channel, value);
            return true;
        case 10:
            // Moves 0 to 1 onto -1 to 1: 0.25 becomes -0.5.
            ProcessPanorama(delta, time, channel, value * 2 - 1);
            return true;
        case 64:
            // Without a channel all 16 pedals move. Byte 64 gives 0.504, which is down, and byte
            // 63 gives 0.496, which is up.
            for (int moved = 0; moved < Channels; ++moved) {
                if (channel < 0 || channel == moved)
                    MovePedal(delta, time, moved, value >= 0.5);
            }
            return true;
        case 123:
            ProcessAllNotesOff(delta, time);
            return true;
        case 126:
            ProcessMonoModeOn(delta, time, channel);
            return true;
        default:
            return false;
        }
    });
}

bool YMIDIProcessor::ProcessMIDIEvent(int delta, const uint8_t* bytes)
{
    return Guarded("YMIDIProcessor::ProcessMIDIEvent", false, [&] {
        if (delta > 0)
            --delta;
        // Stray data bytes and system messages carry no channel and are left alone.
        if (bytes[0] < 0x80 || bytes[0] >= 0xF0)
            return false;
        const double time = GetPositionAfter(delta);
        const int channel = bytes[0] & 0x0F;
        const int first = bytes[1] & 0x7F;
        const int second = bytes[2] & 0x7F;
        switch (bytes[0] & 0xF0) {
        case 0xA0:
            ProcessAftertouch(delta, time, channel, first, second / 127.0);
            return true;
        case 0xB0:
            return ProcessMIDIController(delta, time, channel, first, second / 127.0);
        case 0xC0:
            ProcessProgramChange(delta, time, channel, first);
            return false;
        case 0xD0:
            ProcessAftertouch(delta, time, channel, -1, first / 127.0);
            return true;
        case 0xE0:
            // The low seven bits come first: 0 gives -1 and 16383 gives 1.
            ProcessPitchBend(delta, time, channel, (first | second << 7) / 8191.5 - 1);
            return true;
        default:
            YNoteEvent event;
            event.delta = delta;
            event.time = time;
            event.channel = channel;
            event.key = first;
            event.velocity = (second > 0 ? second - 1 : 0) / 127.0;
            // By the MIDI standard a note-on with velocity 0 is a note-off.
            event.on = (bytes[0] & 0xF0) == 0x90 && second != 0;
            ProcessNotePerform(event);
            return true;
        }
    });
}

int YMIDIProcessor::ProcessNotePerform(YNoteEvent event)
{
    return Guarded("YMIDIProcessor::ProcessNotePerform", 0, [&] {
        if (event.channel < 0 || event.channel >= Channels || event.key < 0 || event.key >= Keys)
            return 0;
        int& held = held_[event.channel][event.key];
        if (event.on) {
            ++held;
            ++heldOnChannel_[event.channel];
        } else {
            // A note-off without a counted press goes no further, for example when
            // ProcessAllNotesOff has already released the key.
            if (held < 1)
                return 0;
            if (sustain[event.channel]) { // passed on when the pedal goes up
                int& postponed = postponed_[event.channel][event.key];
                // Capped by the presses: a key struck twice and let go three times under the pedal
                // leaves 2 here, so MovePedal sends two note-offs, with 1 and then 0 still held.
                postponed = std::min(postponed + 1, held);
                return 0;
            }
            --held;
            --heldOnChannel_[event.channel];
        }
        event.heldOnKey = held;
        event.heldOnChannel = heldOnChannel_[event.channel];
        event.sustain = sustain[event.channel];
        return ProcessNote(event);
    });
}

void YMIDIProcessor::MovePedal(int delta, double time, int channel, bool down)
{
    sustain[channel] = down;
    if (down)
        return;
    for (int key = 0; key < Keys; ++key) {
        while (postponed_[channel][key] > 0) {
            --postponed_[channel][key];
            Release(delta, time, channel, key);
        }
    }
}

void YMIDIProcessor::Release(int delta, double time, int channel, int key)
{
    // Needs a counted press. The event keeps its defaults for the rest, which makes it a note-off.
    // It goes straight to ProcessNote, since ProcessNotePerform would postpone it while the pedal
    // is down.
    YNoteEvent event;
    event.delta = delta;
    event.time = time;
    event.channel = channel;
    event.key = key;
    event.heldOnKey = --held_[channel][key];
    event.heldOnChannel = --heldOnChannel_[channel];
    ProcessNote(event);
}

void YMIDIProcessor::GenerateNote(int delta, int channel, int key, double velocity, bool on)
{
    // The velocity is clamped before the cast, as a value beyond 1 could set the top bit, which
    // marks a status byte. A velocity of 0.5 becomes 63.
    const uint8_t bytes[] = {static_cast<uint8_t>((on ? 0x90 : 0x80) | (channel & 0x0F)),
                             static_cast<uint8_t>(key & 0x7F),
                             static_cast<uint8_t>(std::clamp(velocity, 0.0, 1.0) * 127), 1};
    SendMIDIEvent(delta, bytes);
}
