#pragma once

#include "core/containers.h"
#include "values/value_ref.h"

#include <cstdint>

// The transport of the block being played, positions in quarter notes.
struct YMIDIState {
    // So many samples of the effect later.
    double GetPositionAfter(int samples) const { return songPosition + samples * tempo / (sampleRate * 60); }

    double tempo = 120;
    double songPosition = 0; // the same in every block while the host stands still: see YTransportFlags
    double barStart = 0;
    int numerator = 4;
    int denominator = 4;
    YShared<double> sampleRate = 44100; // at which the effect runs
    double cycleStart = -1;             // without a cycle both are -1
    double cycleEnd = -1;
    bool sustain[16] = {}; // the pedals of the channels
};

struct YNoteEvent {
    int delta = 0;   // samples of the effect from the start of the host's block, which it may get in several parts
    double time = 0; // quarter notes
    int channel = 0;
    int key = 0;
    double velocity = 0;
    bool on = false;
    int heldOnKey = 0; // after this event
    int heldOnChannel = 0;
    bool sustain = false;
};

// What receives decoded MIDI. Channels count from 0, values lie between 0 and 1, panorama and bend between -1 and 1.
// Some hosts tell the channels of notes only: for the rest -1 stands for all.
class YMIDIProcessorBase {
public:
    virtual int ProcessNote(const YNoteEvent&) { return 0; }
    virtual void ProcessAllNotesOff(int /*delta*/, double /*time*/) {}
    virtual void ProcessMonoModeOn(int /*delta*/, double /*time*/, int /*channel*/) {}
    // The key is -1 for the pressure of a whole channel.
    virtual void ProcessAftertouch(int /*delta*/, double /*time*/, int /*channel*/, int /*key*/, double /*value*/) {}
    virtual void ProcessProgramChange(int /*delta*/, double /*time*/, int /*channel*/, int /*program*/) {}
    virtual void ProcessVolume(int /*delta*/, double /*time*/, int /*channel*/, double /*value*/) {}
    virtual void ProcessPanorama(int /*delta*/, double /*time*/, int /*channel*/, double /*value*/) {}
    virtual void ProcessPitchBend(int /*delta*/, double /*time*/, int /*channel*/, double /*value*/) {}
    virtual bool ProcessMIDIController(int /*delta*/, double /*time*/, int /*channel*/, int /*controller*/,
                                       double /*value*/)
    {
        return false;
    }

    int channelMask = -1;
    const bool* enabled = nullptr; // without one always

protected:
    ~YMIDIProcessorBase() = default;
};

// Decodes the messages of a block, counts held notes with the sustain pedal in mind, and passes everything on to its
// listeners. Runs on the thread that brings the events, which is the audio thread.
class YMIDIProcessor : public YMIDIProcessorBase, public YMIDIState {
public:
    virtual ~YMIDIProcessor() = default;

    void AddMIDIListener(YMIDIProcessorBase& listener) { listeners_.Add(&listener); }

    int ProcessNote(const YNoteEvent& event) override;
    void ProcessAllNotesOff(int delta, double time) override;
    void ProcessMonoModeOn(int delta, double time, int channel) override;
    void ProcessAftertouch(int delta, double time, int channel, int key, double value) override;
    void ProcessProgramChange(int delta, double time, int channel, int program) override;
    void ProcessVolume(int delta, double time, int channel, double value) override;
    void ProcessPanorama(int delta, double time, int channel, double value) override;
    void ProcessPitchBend(int delta, double time, int channel, double value) override;
    bool ProcessMIDIController(int delta, double time, int channel, int controller, double value) override;

    // Three bytes, the status first. Answers whether the message was one for the effect.
    bool ProcessMIDIEvent(int delta, const uint8_t* bytes);
    int ProcessNotePerform(YNoteEvent event);

    void GenerateNote(int delta, int channel, int key, double velocity, bool on);
    virtual void SendMIDIEvent(int /*delta*/, const uint8_t* /*bytes*/) {}

protected:
    double volume_ = 0.5;
    double panorama_ = 0;
    double pitchBend_ = 0;

private:
    static constexpr int Channels = 16;
    static constexpr int Keys = 128;

    template<class Call>
    void Forward(int channel, Call call);
    void MovePedal(int delta, double time, int channel, bool down);
    void Release(int delta, double time, int channel, int key);

    YArray<YMIDIProcessorBase*> listeners_;
    int postponed_[Channels][Keys] = {}; // note-offs that wait for the pedal
    int held_[Channels][Keys] = {};
    int heldOnChannel_[Channels] = {};
};
