#pragma once

#include "core/event.h"
#include "plugin/midi_processor.h"
#include "values/parameters/parameter_info.h"

#include <atomic>

class YAudioPlugin;
class YAutomationOwner;
class YXMLItem;

// What can move a parameter: the MIDI controllers 0 to 127, and these.
enum YMIDIControllerCode { AftertouchCode = 128, PitchBendCode = 129, AnyNoteCode = 130, NoteOnCode = 131 };

// What arrived last by MIDI, for editors that learn controllers.
struct YOnMIDILearnParams {
    int channel = 0;
    int code = 0;
    int note = -1;
    YEventProcessor* processor = nullptr;
};

// Channels count from 1. 0 stands for all, also where the host doesn't tell the event's.
inline bool IsChannelMeant(int channel, int eventChannel)
{
    return channel == 0 || eventChannel == 0 || channel == eventChannel;
}

// One source that MIDI moves a parameter with.
struct YMIDIAssignment {
    bool Hears(int eventChannel) const { return enabled.toggle.value && IsChannelMeant(channel, eventChannel); }
    void Clear();
    void Store(bool saving, YXMLItem& item);

    YPluginParameterInfo enabled;
    YPluginParameterInfo value; // positions of the parameter
    YPluginParameterInfo maxValue;
    YString parameterName;
    YShared<int> parameter = -1; // the host's index; -1 while no parameter has the name
    YShared<int> channel = 0;
};

struct YControllerRecord : YMIDIAssignment {
    enum RangeMode { UpAndDown, FullRange, UpOnly, DownOnly, Interval };

    explicit YControllerRecord(int number);
    YControllerRecord(const YControllerRecord&) = delete;
    void Store(bool saving, YXMLItem& item);
    // From what arrived, between 0 and 1, to the parameter's position.
    double Map(double input) const;

    YPluginParameterInfo range;
    YPluginParameterInfo invert;
    YShared<int> controller = 1;
    YShared<int> rangeMode = UpOnly;
};

struct YNoteControllerRecord : YMIDIAssignment {
    enum Mode { Linear, Logarithmic, OnOff, OnOffAllOctaves, Toggle, ToggleAllOctaves };

    explicit YNoteControllerRecord(int number);
    YNoteControllerRecord(const YNoteControllerRecord&) = delete;
    void Store(bool saving, YXMLItem& item);
    bool FollowsPitch() const { return mode == Linear || mode == Logarithmic; }
    bool IsMeant(int key) const;
    double MapPitch(int key, double bend) const;

    YShared<int> mode = Logarithmic;
    YShared<int> note = 48;
};

// Lets MIDI move the plug-in's parameters: by controllers, bend, pressure and velocity, and by notes. Apart from
// loading and saving, everything runs on the audio thread.
class YMIDIControllers {
public:
    static constexpr int Count = 32;

    explicit YMIDIControllers(YAudioPlugin& plugin);

    // So that hosts can drive the records too.
    void CreateParameters();
    // After the list of parameters has changed: find(name) answers the index.
    template<class Find>
    void ResolveParameters(Find find)
    {
        for (auto& record : controllers)
            record->parameter = find(record->parameterName);
        for (auto& record : notes)
            record->parameter = find(record->parameterName);
    }
    // The two lists of records. A record without settings is cleared; but without any, all stay as they are:
    // people go on turning their knobs after another preset.
    void Store(bool saving, YXMLItem& item);
    static bool AreIn(const YXMLItem& settings);
    static void RemoveFrom(YXMLItem& settings);
    // Before settings are loaded that replace all.
    void Clear();

    // For editors of one of a record's positions, which speak like the parameter that it moves. With a text they set
    // the position and answer the text.
    YString ControlledValueText(const YMIDIAssignment& record, YPluginParameterInfo& position, const YString& text);

    void ProcessController(int channel, int code, double value);
    void ProcessPitchBend(int channel, double bend);
    void ProcessNote(const YNoteEvent& event, double bend);
    void ForgetNotes() { heldNotes_ = 0; }

    std::unique_ptr<YControllerRecord> controllers[Count];
    std::unique_ptr<YNoteControllerRecord> notes[Count];
    YShared<bool> controllersEnabled = false;
    YShared<bool> notesEnabled = false;

private:
    bool IsKnown(int parameter) const;
    void SetParameter(const YMIDIAssignment& record, double position);
    void PlayNote(const YNoteControllerRecord& record, const YNoteEvent& event, double bend);

    YAudioPlugin& plugin_;
    YShared<int> heldNotes_ = 0; // rebuilding forgets them
    int lastPitchNote_ = 0;
};

// A MIDI controller that steps through the presets.
struct YPresetController {
    void Store(bool saving, YXMLItem& item);
    // Answers the step, -1 or 1, or 0.
    int Process(int eventChannel, int code, double value);
    bool IsStepNote(int eventChannel, bool on) const;

    YShared<bool> enabled = false;
    YShared<int> controller = 0;
    YShared<int> channel = 0;
    double last = 0; // as pedals rest
};

// Two parameters that step through the presets when the host switches them on.
class YPresetTriggers {
public:
    YPresetTriggers();

    void CreateParameters(YAutomationOwner& owner);
    // For each block. Answers the step, -1 or 1, or 0.
    int Process();
    // Takes the values that were loaded for what they are.
    void Ignore() { isIgnored_ = true; }

private:
    struct Trigger {
        YPluginParameterInfo info;
        bool wasOn = false;
    };

    Trigger previous_;
    Trigger next_;
    std::atomic<bool> isIgnored_ = true;
};
