/*
 * Fixes the memory layout and the numbers through which a VST 2 host and an effect talk. The host
 * calls the function pointers in Effect, with an Opcode where it goes through dispatcher; the
 * effect calls back through a HostCallback with a HostOpcode. What a call's index, value and
 * pointer mean depends on its code. Host and effect are built separately, so no field may move and
 * no number may change; the static_asserts stop the build when a checked offset or size differs.
 */
#pragma once

#include <cstddef>
#include <cstdint>

// The VST 2 interface as hosts on 64-bit Linux see it: structures, operation codes, numbers.
namespace vst2 {

// Needed ahead: the function types take a pointer to Effect, which itself holds pointers to such
// functions.
struct Effect;

using HostCallback = int64_t (*)(Effect*, int32_t opcode, int32_t index, int64_t value, void* pointer, float opt);
using Dispatcher = int64_t (*)(Effect*, int32_t opcode, int32_t index, int64_t value, void* pointer, float opt);
using ProcessFunction = void (*)(Effect*, float** inputs, float** outputs, int32_t frames);
using ProcessDoubleFunction = void (*)(Effect*, double** inputs, double** outputs, int32_t frames);
using SetParameterFunction = void (*)(Effect*, int32_t index, float value);
using GetParameterFunction = float (*)(Effect*, int32_t index);

// A code of four characters, the first one in the highest byte.
constexpr int32_t FourCharacters(const char (&text)[5])
{
    // Shifted as unsigned, since a high first character would reach the sign bit. "VstP" gives
    // 0x56737450. The array of 5 counts the closing zero, so a literal of another length doesn't
    // compile. Characters have to be ASCII: a negative char would also fill the bytes above its
    // own.
    return static_cast<int32_t>(static_cast<uint32_t>(text[0]) << 24 | static_cast<uint32_t>(text[1]) << 16 |
                                static_cast<uint32_t>(text[2]) << 8 | static_cast<uint32_t>(text[3]));
}

// Alignment leaves two gaps of four bytes, after signature and after flags, as pointers start at
// multiples of eight. Reordering or narrowing a field shifts what the host reads.
struct Effect {
    int32_t signature;
    Dispatcher dispatcher;
    ProcessFunction process; // adds to the outputs
    // Values run from 0 to 1, whatever the parameter shows to the user.
    SetParameterFunction setParameter;
    GetParameterFunction getParameter;
    int32_t programCount;
    int32_t parameterCount;
    int32_t inputCount;
    int32_t outputCount;
    // Bits of EffectFlags, combined.
    int32_t flags;
    void* host1; // both belong to the host
    void* host2;
    // The effect's latency in samples, which hosts use to line up its output with other tracks.
    int32_t initialDelay;
    int32_t unused1;
    int32_t unused2;
    float unused3;
    // For the effect itself: the callbacks get only the Effect and can find their own data through
    // this.
    void* object;
    void* user; // some hosts write here
    int32_t uniqueID;
    int32_t version;
    ProcessFunction processReplacing;
    ProcessDoubleFunction processDoubleReplacing;
    char reserved[56];
};
static_assert(offsetof(Effect, signature) == 0 && offsetof(Effect, dispatcher) == 8 &&
              offsetof(Effect, process) == 16 && offsetof(Effect, setParameter) == 24 &&
              offsetof(Effect, getParameter) == 32 && offsetof(Effect, programCount) == 40 &&
              offsetof(Effect, parameterCount) == 44 && offsetof(Effect, inputCount) == 48 &&
              offsetof(Effect, outputCount) == 52 && offsetof(Effect, flags) == 56 && offsetof(Effect, host1) == 64 &&
              offsetof(Effect, host2) == 72 && offsetof(Effect, initialDelay) == 80 &&
              offsetof(Effect, unused1) == 84 && offsetof(Effect, unused2) == 88 && offsetof(Effect, unused3) == 92 &&
              offsetof(Effect, object) == 96 && offsetof(Effect, user) == 104 && offsetof(Effect, uniqueID) == 112 &&
              offsetof(Effect, version) == 116 && offsetof(Effect, processReplacing) == 120 &&
              offsetof(Effect, processDoubleReplacing) == 128 && offsetof(Effect, reserved) == 136);
// Catches a changed length of reserved, which no offset would show: 136 + 56 = 192.
static_assert(sizeof(Effect) == 192);

constexpr int32_t EffectSignature = FourCharacters("VstP");

// Single bits, joined with "or": an effect with all three has 1 + 16 + 32 = 49.
enum EffectFlags : int32_t {
    HasEditor = 1,
    HasProcessReplacing = 16,
    StateAsChunks = 32,
};

// What the host asks of the effect. The numbers have gaps, and hosts also send codes that have no
// name here, so a dispatcher needs an answer for unknown ones.
enum Opcode : int32_t {
    Open = 0,
    Close = 1,
    GetProgramName = 5,
    GetParameterUnit = 6,
    GetParameterText = 7,
    GetParameterName = 8,
    SetSampleRate = 10,
    SetBlockSize = 11,
    SetActive = 12,
    GetEditorRectangle = 13,
    OpenEditor = 14,
    CloseEditor = 15,
    EditorIdle = 19,
    Identify = 22,
    GetChunk = 23,
    SetChunk = 24,
    ProcessEvents = 25,
    CanBeAutomated = 26,
    GetProgramNameIndexed = 29,
    GetInputProperties = 33,
    GetOutputProperties = 34,
    GetCategory = 35,
    SetSpeakerArrangement = 42,
    SetBypass = 44,
    GetEffectName = 45,
    GetVendorName = 47,
    GetProductName = 48,
    GetVendorVersion = 49,
    CanDo = 51,
    GetTailSize = 52,
    GetInterfaceVersion = 58,
    KeyDown = 59,
    KeyUp = 60,
    GetSpeakerArrangement = 69,
};

constexpr int32_t IdentifyAnswer = FourCharacters("NvEf");
// Pins the order of the characters: with the first one in the lowest byte it would be 0x6645764E.
static_assert(IdentifyAnswer == 0x4E764566);
constexpr int32_t InterfaceVersion = 2400;

enum Category : int32_t { CategoryUnknown = 0, CategoryEffect = 1, CategorySynth = 2, CategoryMastering = 4 };

// What the effect asks of the host, numbered apart from Opcode: 8 is HostProcessEvents here but
// GetParameterName there, so the two must not be mixed up.
enum HostOpcode : int32_t {
    HostAutomate = 0,
    HostVersion = 1,
    HostWantEvents = 6,
    HostGetTime = 7,
    HostProcessEvents = 8,
    HostIOChanged = 13,
    HostSizeWindow = 15,
    HostGetProcessLevel = 23,
    HostGetVendor = 32,
    HostUpdateDisplay = 42,
    HostBeginEdit = 43,
    HostEndEdit = 44,
};

enum ProcessLevel : int32_t { ProcessLevelExport = 4 };

// Filled in by the host. Tempo, bar start, cycle, signature and quarter position count only when
// their bit in flags is set; without it the field may hold anything.
struct TimeInfo {
    double samplePosition;
    double sampleRate;
    double systemTime;
    double quarterPosition;
    double tempo;
    double barStart;
    double cycleStart;
    double cycleEnd;
    int32_t numerator;
    int32_t denominator;
    int32_t smpteOffset;
    int32_t smpteRate;
    int32_t framesToClock;
    int32_t flags;
};
static_assert(offsetof(TimeInfo, samplePosition) == 0 && offsetof(TimeInfo, sampleRate) == 8 &&
              offsetof(TimeInfo, systemTime) == 16 && offsetof(TimeInfo, quarterPosition) == 24 &&
              offsetof(TimeInfo, tempo) == 32 && offsetof(TimeInfo, barStart) == 40 &&
              offsetof(TimeInfo, cycleStart) == 48 && offsetof(TimeInfo, cycleEnd) == 56 &&
              offsetof(TimeInfo, numerator) == 64 && offsetof(TimeInfo, denominator) == 68 &&
              offsetof(TimeInfo, smpteOffset) == 72 && offsetof(TimeInfo, smpteRate) == 76 &&
              offsetof(TimeInfo, framesToClock) == 80 && offsetof(TimeInfo, flags) == 84);
static_assert(sizeof(TimeInfo) == 88);

// Bits again: playing with a valid position and tempo is 0x2 + 0x200 + 0x400 = 0x602.
enum TimeFlags : int32_t {
    TransportChanged = 1,
    TransportPlaying = 2,
    CycleOn = 4,
    QuarterPositionValid = 0x200,
    TempoValid = 0x400,
    BarStartValid = 0x800,
    CycleValid = 0x1000,
    SignatureValid = 0x2000,
};

// The general form of an event. Its first four fields lie where those of MIDIEvent do, so type can
// be read first and the pointer then cast to the matching structure.
struct Event {
    int32_t type;
    int32_t byteSize;
    // Samples from the start of the block that is processed next.
    int32_t frame;
    int32_t flags;
    uint8_t data[16];
};
static_assert(offsetof(Event, type) == 0 && offsetof(Event, byteSize) == 4 && offsetof(Event, frame) == 8 &&
              offsetof(Event, flags) == 12 && offsetof(Event, data) == 16);

struct MIDIEvent {
    int32_t type;
    int32_t byteSize;
    int32_t frame;
    int32_t flags;
    int32_t noteLength;
    int32_t noteOffset;
    // A short MIDI message takes at most three of these.
    uint8_t bytes[4];
    int8_t detune;
    int8_t noteOffVelocity;
    int8_t reserved[2];
};
static_assert(offsetof(MIDIEvent, type) == 0 && offsetof(MIDIEvent, byteSize) == 4 && offsetof(MIDIEvent, frame) == 8 &&
              offsetof(MIDIEvent, flags) == 12 && offsetof(MIDIEvent, noteLength) == 16 &&
              offsetof(MIDIEvent, noteOffset) == 20 && offsetof(MIDIEvent, bytes) == 24 &&
              offsetof(MIDIEvent, detune) == 28 && offsetof(MIDIEvent, noteOffVelocity) == 29 &&
              offsetof(MIDIEvent, reserved) == 30);
static_assert(sizeof(MIDIEvent) == 32);

enum EventType : int32_t { MIDIEventType = 1 };

// The pointers of the events follow it directly.
struct EventList {
    // How many pointers really follow. The array is declared with one, so sizeof covers a single
    // event; a list of three needs 16 + 3 * 8 = 40 bytes.
    int32_t count;
    void* reserved;
    Event* events[1];
};
static_assert(offsetof(EventList, count) == 0 && offsetof(EventList, reserved) == 8 &&
              offsetof(EventList, events) == 16);

struct PinProperties {
    // The closing zero has to fit as well, which leaves 63 characters here and 7 in shortLabel.
    char label[64];
    int32_t flags;
    // An ArrangementType, which counts only with PinUsesArrangement in flags.
    int32_t arrangement;
    char shortLabel[8];
    char reserved[48];
};
static_assert(offsetof(PinProperties, label) == 0 && offsetof(PinProperties, flags) == 64 &&
              offsetof(PinProperties, arrangement) == 68 && offsetof(PinProperties, shortLabel) == 72 &&
              offsetof(PinProperties, reserved) == 80);
static_assert(sizeof(PinProperties) == 128);

enum PinFlags : int32_t { PinIsActive = 1, PinIsStereo = 2, PinUsesArrangement = 4 };

struct Speaker {
    float azimuth;
    float elevation;
    float radius;
    float reserved1;
    char name[64];
    int32_t type;
    char reserved2[28];
};
static_assert(offsetof(Speaker, azimuth) == 0 && offsetof(Speaker, elevation) == 4 && offsetof(Speaker, radius) == 8 &&
              offsetof(Speaker, reserved1) == 12 && offsetof(Speaker, name) == 16 && offsetof(Speaker, type) == 80 &&
              offsetof(Speaker, reserved2) == 84);
static_assert(sizeof(Speaker) == 112);

struct SpeakerArrangement {
    int32_t type;
    int32_t channelCount;
    Speaker speakers[8]; // hosts may hand over fewer: read only the channels that it counts
};
static_assert(offsetof(SpeakerArrangement, type) == 0 && offsetof(SpeakerArrangement, channelCount) == 4 &&
              offsetof(SpeakerArrangement, speakers) == 8);
// Eight speakers in full: 8 + 8 * 112. For two channels a host may provide just 8 + 2 * 112 = 232
// bytes, so copying the whole structure could read beyond its end.
static_assert(sizeof(SpeakerArrangement) == 904);

// Two values are below zero, so the type has to stay signed.
enum ArrangementType : int32_t {
    ArrangementOwn = -2,
    ArrangementNone = -1,
    ArrangementMono = 0,
    ArrangementStereo = 1,
    Arrangement51 = 15,
    Arrangement80Music = 25,
};

// Top comes before left: 0, 0, 300, 400 is an editor 400 wide and 300 high.
struct EditorRectangle {
    int16_t top;
    int16_t left;
    int16_t bottom;
    int16_t right;
};
static_assert(offsetof(EditorRectangle, top) == 0 && offsetof(EditorRectangle, left) == 2 &&
              offsetof(EditorRectangle, bottom) == 4 && offsetof(EditorRectangle, right) == 6);
static_assert(sizeof(EditorRectangle) == 8);

} // namespace vst2
