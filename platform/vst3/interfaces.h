/*
 * Describes the binary contract between a plug-in and its host. Control starts at the factory,
 * which lists classes and creates them; a component then announces its buses and keeps its state,
 * while the processor side gets each block through one structure of borrowed buffers, parameter
 * queues and events. The controller side publishes parameters with values from 0 to 1, reports
 * edits to the host's handler and creates the view, which sits in a host's frame and is served by
 * a run loop. Function order, field order and numbers are shared with the host, so neither side
 * can change them alone.
 */
#pragma once

#include <cstddef>
#include <cstdint>

// The VST 3 interfaces as hosts on 64-bit Linux see them: tables of functions in their order, structures, numbers.
// None has a virtual destructor, since that would take places in the tables; objects end with their last reference.
namespace vst3 {

using Result = int32_t;
using ID = uint8_t[16];
using String128 = char16_t[128];

// The numbers of platforms without COM; Windows uses HRESULT values instead. As a condition, Ok
// counts as false and False as true, so results must be compared with Ok by name.
enum : Result {
    NoInterface = -1,
    Ok = 0,
    False = 1,
    InvalidArgument = 2,
    NotImplemented = 3,
    InternalError = 4,
};

// Each interface defined here derives singly from this one, directly or through another, so its
// table begins with these three functions. In IPluginFactory, getFactoryInfo therefore has place 3
// and createInstance place 6.
class FUnknown {
public:
    static constexpr ID Identifier = {0, 0, 0, 0, 0, 0, 0, 0, 0xC0, 0, 0, 0, 0, 0, 0, 0x46};
    // On Ok the object has one more reference, which the caller must release. The answer has to be
    // the address of the interface asked for, since an object with several bases has a different
    // address for each.
    virtual Result queryInterface(const uint8_t* identifier, void** object) = 0;
    virtual uint32_t addRef() = 0;
    virtual uint32_t release() = 0;

protected:
    // Protected, so `delete` through an interface pointer doesn't compile. Each derived interface
    // repeats it, because the destructor it would get by default is public.
    ~FUnknown() = default;
};

struct FactoryInfo {
    char vendor[64];
    char url[256];
    char email[128];
    int32_t flags;
};
// Stops the build when a changed field moves the layout away from what hosts expect: 64 + 256 =
// 320, + 128 = 448, and 4 bytes of flags make 452.
static_assert(offsetof(FactoryInfo, vendor) == 0 && offsetof(FactoryInfo, url) == 64 &&
              offsetof(FactoryInfo, email) == 320 && offsetof(FactoryInfo, flags) == 448);
static_assert(sizeof(FactoryInfo) == 452);

struct ClassInfo {
    ID identifier;
    int32_t cardinality;
    char category[32];
    char name[64];
};
static_assert(offsetof(ClassInfo, identifier) == 0 && offsetof(ClassInfo, cardinality) == 16 &&
              offsetof(ClassInfo, category) == 20 && offsetof(ClassInfo, name) == 52);
static_assert(sizeof(ClassInfo) == 116);

// Begins with the fields of ClassInfo at the same offsets; the additions start at 116, where
// ClassInfo ends.
struct ClassInfo2 {
    ID identifier;
    int32_t cardinality;
    char category[32];
    char name[64];
    uint32_t classFlags;
    char subCategories[128];
    char vendor[64];
    char version[64];
    char sdkVersion[64];
};
static_assert(offsetof(ClassInfo2, identifier) == 0 && offsetof(ClassInfo2, cardinality) == 16 &&
              offsetof(ClassInfo2, category) == 20 && offsetof(ClassInfo2, name) == 52 &&
              offsetof(ClassInfo2, classFlags) == 116 && offsetof(ClassInfo2, subCategories) == 120 &&
              offsetof(ClassInfo2, vendor) == 248 && offsetof(ClassInfo2, version) == 312 &&
              offsetof(ClassInfo2, sdkVersion) == 376);
static_assert(sizeof(ClassInfo2) == 440);

// Category and subCategories stay in bytes, the other texts have units of two bytes. So name takes
// 128 bytes and classFlags lies at 52 + 128 = 180 instead of 116; a ClassInfo2 can't be copied
// over it as a block.
struct ClassInfoW {
    ID identifier;
    int32_t cardinality;
    char category[32];
    char16_t name[64];
    uint32_t classFlags;
    char subCategories[128];
    char16_t vendor[64];
    char16_t version[64];
    char16_t sdkVersion[64];
};
static_assert(offsetof(ClassInfoW, identifier) == 0 && offsetof(ClassInfoW, cardinality) == 16 &&
              offsetof(ClassInfoW, category) == 20 && offsetof(ClassInfoW, name) == 52 &&
              offsetof(ClassInfoW, classFlags) == 180 && offsetof(ClassInfoW, subCategories) == 184 &&
              offsetof(ClassInfoW, vendor) == 312 && offsetof(ClassInfoW, version) == 440 &&
              offsetof(ClassInfoW, sdkVersion) == 568);
static_assert(sizeof(ClassInfoW) == 696);

constexpr int32_t FactoryIsUnicode = 0x10;
// For `cardinality`: the largest int32_t, in effect no limit on instances.
constexpr int32_t ManyInstances = 0x7FFFFFFF;

class IPluginFactory : public FUnknown {
public:
    static constexpr ID Identifier = {0x7A, 0x4D, 0x81, 0x1C, 0x52, 0x11, 0x4A, 0x1F,
                                      0xAE, 0xD9, 0xD2, 0xEE, 0x0B, 0x43, 0xBF, 0x9F};
    virtual Result getFactoryInfo(FactoryInfo* info) = 0;
    virtual int32_t countClasses() = 0;
    virtual Result getClassInfo(int32_t index, ClassInfo* info) = 0;
    // Both identifiers point to 16 bytes: the first chooses the class, as getClassInfo reported
    // it, the second the interface to return. The new object comes with one reference for the
    // caller.
    virtual Result createInstance(const uint8_t* classID, const uint8_t* interfaceID, void** object) = 0;

protected:
    ~IPluginFactory() = default;
};

class IPluginFactory2 : public IPluginFactory {
public:
    static constexpr ID Identifier = {0x00, 0x07, 0xB6, 0x50, 0xF2, 0x4B, 0x4C, 0x0B,
                                      0xA4, 0x64, 0xED, 0xB9, 0xF0, 0x0B, 0x2A, 0xBB};
    // Takes place 7, behind the functions of IPluginFactory. A host gets here only by asking for
    // this identifier, so one that knows just the first factory still finds its table unchanged.
    virtual Result getClassInfo2(int32_t index, ClassInfo2* info) = 0;

protected:
    ~IPluginFactory2() = default;
};

class IPluginFactory3 : public IPluginFactory2 {
public:
    static constexpr ID Identifier = {0x45, 0x55, 0xA2, 0xAB, 0xC1, 0x23, 0x4E, 0x57,
                                      0x9B, 0x12, 0x29, 0x10, 0x36, 0x87, 0x89, 0x31};
    virtual Result getClassInfoUnicode(int32_t index, ClassInfoW* info) = 0;
    virtual Result setHostContext(FUnknown* context) = 0;

protected:
    ~IPluginFactory3() = default;
};

class IBStream : public FUnknown {
public:
    static constexpr ID Identifier = {0xC3, 0xBF, 0x6E, 0xA2, 0x30, 0x99, 0x47, 0x52,
                                      0x9B, 0x6B, 0xF9, 0x90, 0x1E, 0xE3, 0x3E, 0x9B};
    // A short read is possible, so the caller must look at `read` and not only at the result.
    virtual Result read(void* buffer, int32_t count, int32_t* read) = 0;
    virtual Result write(void* buffer, int32_t count, int32_t* written) = 0;
    virtual Result seek(int64_t position, int32_t mode, int64_t* result) = 0;
    virtual Result tell(int64_t* position) = 0;

protected:
    ~IBStream() = default;
};

enum MediaType : int32_t { Audio = 0, Events = 1 };
enum Direction : int32_t { Input = 0, Output = 1 };
enum BusType : int32_t { MainBus = 0, AuxiliaryBus = 1 };
// For BusInfo::flags. It is advice to the host; activateBus still decides.
constexpr uint32_t ActiveByDefault = 1;

// The name has 128 units of two bytes, so busType lies at 12 + 256 = 268.
struct BusInfo {
    int32_t mediaType;
    int32_t direction;
    int32_t channelCount;
    String128 name;
    int32_t busType;
    uint32_t flags;
};
static_assert(offsetof(BusInfo, mediaType) == 0 && offsetof(BusInfo, direction) == 4 &&
              offsetof(BusInfo, channelCount) == 8 && offsetof(BusInfo, name) == 12 &&
              offsetof(BusInfo, busType) == 268 && offsetof(BusInfo, flags) == 272);
static_assert(sizeof(BusInfo) == 276);

struct RoutingInfo {
    int32_t mediaType;
    int32_t busIndex;
    int32_t channel;
};
static_assert(offsetof(RoutingInfo, mediaType) == 0 && offsetof(RoutingInfo, busIndex) == 4 &&
              offsetof(RoutingInfo, channel) == 8);
static_assert(sizeof(RoutingInfo) == 12);

class IPluginBase : public FUnknown {
public:
    static constexpr ID Identifier = {0x22, 0x88, 0x8D, 0xDB, 0x15, 0x6E, 0x45, 0xAE,
                                      0x83, 0x58, 0xB3, 0x48, 0x08, 0x19, 0x06, 0x25};
    // Comes before other work with the object, and terminate before its last release. The context
    // is the host's object, which can be asked for further interfaces.
    virtual Result initialize(FUnknown* context) = 0;
    virtual Result terminate() = 0;

protected:
    ~IPluginBase() = default;
};

class IComponent : public IPluginBase {
public:
    static constexpr ID Identifier = {0xE8, 0x31, 0xFF, 0x31, 0xF2, 0xD5, 0x43, 0x01,
                                      0x92, 0x8E, 0xBB, 0xEE, 0x25, 0x69, 0x78, 0x02};
    virtual Result getControllerClassId(uint8_t* classID) = 0;
    virtual Result setIoMode(int32_t mode) = 0;
    virtual int32_t getBusCount(int32_t mediaType, int32_t direction) = 0;
    virtual Result getBusInfo(int32_t mediaType, int32_t direction, int32_t index, BusInfo* info) = 0;
    virtual Result getRoutingInfo(RoutingInfo* input, RoutingInfo* output) = 0;
    virtual Result activateBus(int32_t mediaType, int32_t direction, int32_t index, uint8_t active) = 0;
    virtual Result setActive(uint8_t active) = 0;
    // The host hands the bytes written by getState to the controller's setComponentState too, so
    // both sides must read one format.
    virtual Result setState(IBStream* stream) = 0;
    virtual Result getState(IBStream* stream) = 0;

protected:
    ~IComponent() = default;
};

using Arrangement = uint64_t; // one bit for each speaker
// A speaker of its own, bit 19, and not the left one of Stereo.
constexpr Arrangement Mono = 0x80000;
constexpr Arrangement Stereo = 3;
constexpr Arrangement Surround51 = 0x3F;
// Bits 0, 1, 2, 4, 5, 8, 9 and 10, hence eight channels. Bit 3, the low-frequency speaker in
// Surround51, is absent.
constexpr Arrangement Surround80Music = 0x737;

// Three 4-byte fields end at 12; the double needs a multiple of 8, so 4 bytes of padding put it at
// 16. maxBlock limits ProcessData::frames until the next setup.
struct ProcessSetup {
    int32_t processMode;
    int32_t sampleSize;
    int32_t maxBlock;
    double sampleRate;
};
static_assert(offsetof(ProcessSetup, processMode) == 0 && offsetof(ProcessSetup, sampleSize) == 4 &&
              offsetof(ProcessSetup, maxBlock) == 8 && offsetof(ProcessSetup, sampleRate) == 16);
static_assert(sizeof(ProcessSetup) == 24);

struct AudioBusBuffers {
    int32_t channelCount;
    // Bit n stands for channel n: the value 2 in a stereo bus marks only the second channel as
    // silent.
    uint64_t silentChannels;
    // One pointer for each channel. The type fits Sample32; with Sample64 the host's pointers lead
    // to doubles.
    float** channels;
};
static_assert(offsetof(AudioBusBuffers, channelCount) == 0 && offsetof(AudioBusBuffers, silentChannels) == 8 &&
              offsetof(AudioBusBuffers, channels) == 16);
static_assert(sizeof(AudioBusBuffers) == 24);

struct Chord {
    uint8_t key;
    uint8_t root;
    int16_t mask;
};
static_assert(offsetof(Chord, key) == 0 && offsetof(Chord, root) == 1 && offsetof(Chord, mask) == 2);

// The bits in `state` tell which of the optional fields are filled in. Musical times count quarter
// notes: at tempo 120 and 48000 samples a second, one quarter lasts 24000 samples. Padding after
// `state` and at the end brings the size to 112.
struct ProcessContext {
    uint32_t state;
    double sampleRate;
    int64_t projectTimeSamples;
    int64_t systemTime;
    int64_t continuousTimeSamples;
    double projectTimeMusic;
    double barPositionMusic;
    double cycleStartMusic;
    double cycleEndMusic;
    double tempo;
    int32_t numerator;
    int32_t denominator;
    Chord chord;
    int32_t smpteOffset;
    uint32_t framesPerSecond;
    uint32_t frameRateFlags;
    int32_t samplesToNextClock;
};
static_assert(offsetof(ProcessContext, state) == 0 && offsetof(ProcessContext, sampleRate) == 8 &&
              offsetof(ProcessContext, projectTimeSamples) == 16 && offsetof(ProcessContext, systemTime) == 24 &&
              offsetof(ProcessContext, continuousTimeSamples) == 32 &&
              offsetof(ProcessContext, projectTimeMusic) == 40 && offsetof(ProcessContext, barPositionMusic) == 48 &&
              offsetof(ProcessContext, cycleStartMusic) == 56 && offsetof(ProcessContext, cycleEndMusic) == 64 &&
              offsetof(ProcessContext, tempo) == 72 && offsetof(ProcessContext, numerator) == 80 &&
              offsetof(ProcessContext, denominator) == 84 && offsetof(ProcessContext, chord) == 88 &&
              offsetof(ProcessContext, smpteOffset) == 92 && offsetof(ProcessContext, framesPerSecond) == 96 &&
              offsetof(ProcessContext, frameRateFlags) == 100 && offsetof(ProcessContext, samplesToNextClock) == 104);
static_assert(sizeof(ProcessContext) == 112);

// Bits to be tested one by one: 0x602 means playing, with valid musical time and tempo but no
// valid bar position, cycle or signature. CycleActive says that the loop is on, CycleValid that
// its two ends are filled in.
enum ContextState : uint32_t {
    Playing = 2,
    CycleActive = 4,
    ProjectTimeMusicValid = 0x200,
    TempoValid = 0x400,
    BarPositionValid = 0x800,
    CycleValid = 0x1000,
    SignatureValid = 0x2000,
};

class IParamValueQueue : public FUnknown {
public:
    static constexpr ID Identifier = {0x01, 0x26, 0x3A, 0x18, 0xED, 0x07, 0x4F, 0x6F,
                                      0x98, 0xC9, 0xD3, 0x56, 0x46, 0x86, 0xF9, 0xBA};
    virtual uint32_t getParameterId() = 0;
    virtual int32_t getPointCount() = 0;
    // `frame` counts from the start of the block and rises from point to point; `value` is
    // normalized, from 0 to 1.
    virtual Result getPoint(int32_t index, int32_t* frame, double* value) = 0;
    virtual Result addPoint(int32_t frame, double value, int32_t* index) = 0;

protected:
    ~IParamValueQueue() = default;
};

class IParameterChanges : public FUnknown {
public:
    static constexpr ID Identifier = {0xA4, 0x77, 0x96, 0x63, 0x0B, 0xB6, 0x4A, 0x56,
                                      0xB4, 0x43, 0x84, 0xA8, 0x46, 0x6F, 0xEB, 0x9D};
    virtual int32_t getParameterCount() = 0;
    // The index runs over the parameters changed in this block and is no parameter id; the queue
    // itself tells the id. The queue is borrowed, so the caller gets no reference to release.
    virtual IParamValueQueue* getParameterData(int32_t index) = 0;
    virtual IParamValueQueue* addParameterData(const uint32_t* id, int32_t* index) = 0;

protected:
    ~IParameterChanges() = default;
};

// Shares only channel and pitch with NoteOff. At offset 4 this has the tuning and NoteOff the
// velocity, and noteID lies at 16 here but at 8 there, so reading the wrong one gives believable
// but wrong numbers.
struct NoteOn {
    int16_t channel;
    int16_t pitch;
    float tuning;
    float velocity;
    int32_t length;
    int32_t noteID;
};
static_assert(offsetof(NoteOn, channel) == 0 && offsetof(NoteOn, pitch) == 2 && offsetof(NoteOn, tuning) == 4 &&
              offsetof(NoteOn, velocity) == 8 && offsetof(NoteOn, length) == 12 && offsetof(NoteOn, noteID) == 16);

struct NoteOff {
    int16_t channel;
    int16_t pitch;
    float velocity;
    int32_t noteID;
    float tuning;
};
static_assert(offsetof(NoteOff, channel) == 0 && offsetof(NoteOff, pitch) == 2 && offsetof(NoteOff, velocity) == 4 &&
              offsetof(NoteOff, noteID) == 8 && offsetof(NoteOff, tuning) == 12);

struct Data {
    uint32_t size;
    uint32_t type;
    // Borrowed from the sender; a receiver that needs the bytes after the call must copy them.
    const uint8_t* bytes;
};
static_assert(offsetof(Data, size) == 0 && offsetof(Data, type) == 4 && offsetof(Data, bytes) == 8);

// The fields before the union end at 20, but the pointer in Data makes the union start at a
// multiple of 8, so at 24. NoteOn, its largest member with 20 bytes, is rounded up to 24, which
// gives 48.
struct Event {
    int32_t bus;
    int32_t frame;
    double quarterPosition;
    uint16_t flags;
    uint16_t type;
    union {
        NoteOn noteOn;
        NoteOff noteOff;
        Data data;
    };
};
static_assert(offsetof(Event, bus) == 0 && offsetof(Event, frame) == 4 && offsetof(Event, quarterPosition) == 8 &&
              offsetof(Event, flags) == 16 && offsetof(Event, type) == 18 && offsetof(Event, noteOn) == 24 &&
              offsetof(Event, noteOff) == 24 && offsetof(Event, data) == 24);
static_assert(sizeof(Event) == 48);

// Chooses the member of the union in Event. The standard has more types than these, so a reader
// must pass over unknown numbers instead of falling back to one member.
enum EventType : uint16_t { NoteOnEvent = 0, NoteOffEvent = 1, DataEvent = 2 };

class IEventList : public FUnknown {
public:
    static constexpr ID Identifier = {0x3A, 0x2C, 0x42, 0x14, 0x34, 0x63, 0x49, 0xFE,
                                      0xB2, 0xC4, 0xF3, 0x97, 0xB9, 0x69, 0x5A, 0x44};
    virtual int32_t getEventCount() = 0;
    virtual Result getEvent(int32_t index, Event* event) = 0;
    virtual Result addEvent(Event* event) = 0;

protected:
    ~IEventList() = default;
};

struct ProcessData {
    int32_t processMode;
    int32_t sampleSize;
    // Can be 0 when the host only delivers parameter changes; the audio buffers may then be
    // missing.
    int32_t frames;
    int32_t inputCount;
    int32_t outputCount;
    AudioBusBuffers* inputs;
    AudioBusBuffers* outputs;
    // These, the event lists and the context can be null, so each needs a check before use.
    IParameterChanges* inputParameterChanges;
    IParameterChanges* outputParameterChanges;
    IEventList* inputEvents;
    IEventList* outputEvents;
    ProcessContext* context;
};
static_assert(offsetof(ProcessData, processMode) == 0 && offsetof(ProcessData, sampleSize) == 4 &&
              offsetof(ProcessData, frames) == 8 && offsetof(ProcessData, inputCount) == 12 &&
              offsetof(ProcessData, outputCount) == 16 && offsetof(ProcessData, inputs) == 24 &&
              offsetof(ProcessData, outputs) == 32 && offsetof(ProcessData, inputParameterChanges) == 40 &&
              offsetof(ProcessData, outputParameterChanges) == 48 && offsetof(ProcessData, inputEvents) == 56 &&
              offsetof(ProcessData, outputEvents) == 64 && offsetof(ProcessData, context) == 72);
static_assert(sizeof(ProcessData) == 80);

enum ProcessMode : int32_t { ProcessRealTime = 0, ProcessPrefetch = 1, ProcessOffline = 2 };
enum SampleSize : int32_t { Sample32 = 0, Sample64 = 1 };
// From getTailSamples, for sound without an end. As the largest uint32_t it wraps around when
// something is added.
constexpr uint32_t InfiniteTail = 0xFFFFFFFF;

class IAudioProcessor : public FUnknown {
public:
    static constexpr ID Identifier = {0x42, 0x04, 0x3F, 0x99, 0xB7, 0xDA, 0x45, 0x3C,
                                      0xA5, 0x69, 0xE7, 0x9D, 0x9A, 0xAE, 0xC3, 0x3D};
    // One arrangement for each audio bus, in bus order. After a refusal the host learns from
    // getBusArrangement what the plug-in uses instead.
    virtual Result setBusArrangements(Arrangement* inputs, int32_t inputCount, Arrangement* outputs,
                                      int32_t outputCount) = 0;
    virtual Result getBusArrangement(int32_t direction, int32_t index, Arrangement* arrangement) = 0;
    virtual Result canProcessSampleSize(int32_t sampleSize) = 0;
    virtual uint32_t getLatencySamples() = 0;
    // Comes while the component is inactive; then follow setActive, setProcessing and process, and
    // the way back runs in reverse. Memory that depends on maxBlock can so be ready before
    // process, which must not wait for it.
    virtual Result setupProcessing(ProcessSetup* setup) = 0;
    virtual Result setProcessing(uint8_t on) = 0;
    virtual Result process(ProcessData* data) = 0;
    virtual uint32_t getTailSamples() = 0;

protected:
    ~IAudioProcessor() = default;
};

struct ParameterInfo {
    uint32_t id;
    String128 title;
    String128 shortTitle;
    String128 units;
    // One less than the number of values: 0 means continuous, 1 a switch, and 3 gives the
    // normalized values 0, 1/3, 2/3 and 1.
    int32_t stepCount;
    double defaultValue;
    int32_t unit;
    int32_t flags;
};
static_assert(offsetof(ParameterInfo, id) == 0 && offsetof(ParameterInfo, title) == 4 &&
              offsetof(ParameterInfo, shortTitle) == 260 && offsetof(ParameterInfo, units) == 516 &&
              offsetof(ParameterInfo, stepCount) == 772 && offsetof(ParameterInfo, defaultValue) == 776 &&
              offsetof(ParameterInfo, unit) == 784 && offsetof(ParameterInfo, flags) == 788);
static_assert(sizeof(ParameterInfo) == 792);

// Bits for ParameterInfo::flags; a bypass that can be automated has 0x10001.
enum ParameterFlags : int32_t { CanAutomate = 1, IsBypass = 0x10000 };

enum RestartFlags : int32_t { LatencyChanged = 8 };

class IComponentHandler : public FUnknown {
public:
    static constexpr ID Identifier = {0x93, 0xA0, 0xBE, 0xA3, 0x0B, 0xD0, 0x45, 0xDB,
                                      0x8E, 0x89, 0x0B, 0x0C, 0xC1, 0xE4, 0x6A, 0xC6};
    virtual Result beginEdit(uint32_t id) = 0;
    // Belongs between beginEdit and endEdit for the same id, which the host records as one
    // gesture. The value is normalized.
    virtual Result performEdit(uint32_t id, double value) = 0;
    virtual Result endEdit(uint32_t id) = 0;
    virtual Result restartComponent(int32_t flags) = 0;

protected:
    ~IComponentHandler() = default;
};

// Not derived from IComponentHandler, so it must be asked for with queryInterface, and a host may
// lack it.
class IComponentHandler2 : public FUnknown {
public:
    static constexpr ID Identifier = {0xF0, 0x40, 0xB4, 0xB3, 0xA3, 0x60, 0x45, 0xEC,
                                      0xAB, 0xCD, 0xC0, 0x45, 0xB4, 0xD5, 0xA2, 0xCC};
    virtual Result setDirty(uint8_t on) = 0;
    virtual Result requestOpenEditor(const char* name) = 0;
    virtual Result startGroupEdit() = 0;
    virtual Result finishGroupEdit() = 0;

protected:
    ~IComponentHandler2() = default;
};

// Named ahead of its definition because createView and resizeView take or return pointers to it.
class IPlugView;

class IEditController : public IPluginBase {
public:
    static constexpr ID Identifier = {0xDC, 0xD7, 0xBB, 0xE3, 0x77, 0x42, 0x44, 0x8D,
                                      0xA8, 0x74, 0xAA, 0xCC, 0x97, 0x9C, 0x75, 0x9E};
    // Brings the component's bytes, from which the controller sets the values it shows; setState
    // brings the controller's own bytes from its getState.
    virtual Result setComponentState(IBStream* stream) = 0;
    virtual Result setState(IBStream* stream) = 0;
    virtual Result getState(IBStream* stream) = 0;
    virtual int32_t getParameterCount() = 0;
    virtual Result getParameterInfo(int32_t index, ParameterInfo* info) = 0;
    // `text` must have room for a String128, the ending zero included.
    virtual Result getParamStringByValue(uint32_t id, double value, char16_t* text) = 0;
    virtual Result getParamValueByString(uint32_t id, char16_t* text, double* value) = 0;
    virtual double normalizedParamToPlain(uint32_t id, double value) = 0;
    virtual double plainParamToNormalized(uint32_t id, double value) = 0;
    virtual double getParamNormalized(uint32_t id) = 0;
    // Tells the controller a value that the host already has. Answering with performEdit would
    // send it round in a circle.
    virtual Result setParamNormalized(uint32_t id, double value) = 0;
    virtual Result setComponentHandler(IComponentHandler* handler) = 0;
    // The view comes with one reference for the caller; null means that there is none by this
    // name.
    virtual IPlugView* createView(const char* name) = 0;

protected:
    ~IEditController() = default;
};

class IMidiMapping : public FUnknown {
public:
    static constexpr ID Identifier = {0xDF, 0x0F, 0xF9, 0xF7, 0x49, 0xB7, 0x46, 0x69,
                                      0xB6, 0x3A, 0xB7, 0x32, 0x7A, 0xDB, 0xF5, 0xE5};
    // Controllers reach a VST 3 plug-in as parameter changes: the host asks here which id stands
    // for one and then sends changes for that id. Beyond 127 come channel pressure, 128, and pitch
    // bend, 129.
    virtual Result getMidiControllerAssignment(int32_t bus, int16_t channel, int16_t controller, uint32_t* id) = 0;

protected:
    ~IMidiMapping() = default;
};

// Edges and not a size: from left 10 to right 310 the width is 300.
struct ViewRect {
    int32_t left;
    int32_t top;
    int32_t right;
    int32_t bottom;
};
static_assert(offsetof(ViewRect, left) == 0 && offsetof(ViewRect, top) == 4 && offsetof(ViewRect, right) == 8 &&
              offsetof(ViewRect, bottom) == 12);
static_assert(sizeof(ViewRect) == 16);

class IPlugFrame : public FUnknown {
public:
    static constexpr ID Identifier = {0x36, 0x7F, 0xAF, 0x01, 0xAF, 0xA9, 0x46, 0x93,
                                      0x8D, 0x4D, 0xA2, 0xA0, 0xED, 0x08, 0x82, 0xA3};
    // The host answers by calling onSize on the view, possibly before this returns, so the caller
    // must bear the nested call.
    virtual Result resizeView(IPlugView* view, ViewRect* size) = 0;

protected:
    ~IPlugFrame() = default;
};

class IPlugView : public FUnknown {
public:
    static constexpr ID Identifier = {0x5B, 0xC3, 0x25, 0x07, 0xD0, 0x60, 0x49, 0xEA,
                                      0xA6, 0x15, 0x1B, 0x52, 0x2B, 0x75, 0x5B, 0x29};
    virtual Result isPlatformTypeSupported(const char* type) = 0;
    // On Linux `parent` is the number of an X11 window carried in a pointer, not an address to
    // read from.
    virtual Result attached(void* parent, const char* type) = 0;
    virtual Result removed() = 0;
    virtual Result onWheel(float distance) = 0;
    virtual Result onKeyDown(int16_t character, int16_t keyCode, int16_t modifiers) = 0;
    virtual Result onKeyUp(int16_t character, int16_t keyCode, int16_t modifiers) = 0;
    virtual Result getSize(ViewRect* size) = 0;
    virtual Result onSize(ViewRect* size) = 0;
    virtual Result onFocus(uint8_t on) = 0;
    // On Linux the frame is also the object to ask for IRunLoop.
    virtual Result setFrame(IPlugFrame* frame) = 0;
    virtual Result canResize() = 0;
    // May change the rectangle in place to a size the view accepts, and the host goes on with the
    // changed numbers.
    virtual Result checkSizeConstraint(ViewRect* size) = 0;

protected:
    ~IPlugView() = default;
};

class ITimerHandler : public FUnknown {
public:
    static constexpr ID Identifier = {0x10, 0xBD, 0xD9, 0x4F, 0x41, 0x42, 0x47, 0x74,
                                      0x82, 0x1F, 0xAD, 0x8F, 0xEC, 0xA7, 0x2C, 0xA9};
    virtual void onTimer() = 0;

protected:
    ~ITimerHandler() = default;
};

class IEventHandler;

class IRunLoop : public FUnknown {
public:
    static constexpr ID Identifier = {0x18, 0xC3, 0x53, 0x66, 0x97, 0x76, 0x4F, 0x1A,
                                      0x9C, 0x5B, 0x83, 0x85, 0x7A, 0x87, 0x13, 0x89};
    virtual Result registerEventHandler(IEventHandler* handler, int32_t descriptor) = 0;
    virtual Result unregisterEventHandler(IEventHandler* handler) = 0;
    // Repeats until unregisterTimer gets the same handler, which has to happen before the
    // handler's object ends.
    virtual Result registerTimer(ITimerHandler* handler, uint64_t milliseconds) = 0;
    virtual Result unregisterTimer(ITimerHandler* handler) = 0;

protected:
    ~IRunLoop() = default;
};

} // namespace vst3
