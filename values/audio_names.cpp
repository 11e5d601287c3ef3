#include "values/audio_names.h"

namespace {

constexpr const char* rangeModes[] = {"Up and down", "Full range", "Up only", "Down only", "Interval"};
constexpr const char* noteControllerModes[] = {"Linear", "Logarithmic",         "On/Off", "On/Off (all octaves)",
                                               "Switch", "Switch (all octaves)"};
constexpr const char* gainCompensationModes[] = {"Manual", "Automatic output gain compensation",
                                                 "Automatic threshold compensation"};
constexpr const char* crossoverSlopes[] = {"12dB/oct", "24dB/oct", "48dB/oct", "72dB/oct", "96dB/oct", "120dB/oct"};
constexpr const char* attackReleaseModes[] = {"Slowest", "Slow",    "Medium", "Fast",
                                              "Fastest", "Extreme", "Custom", "Custom (logarithmic)"};
constexpr const char* filterTypes[] = {"Peak",      "LowShelf", "HighShelf", "LowPass", "HighPass", "LowPass6",
                                       "HighPass6", "BandPass", "Notch",     "AllPass", "AllPass"};
constexpr const char* lowPassTypes[] = {"LP 6",  "LP 12", "LP 24", "LP 36",  "LP 48", "LP 60",
                                        "LP 72", "LP 84", "LP 96", "LP 108", "LP 120"};
constexpr const char* highPassTypes[] = {"HP 6",  "HP 12", "HP 24", "HP 36",  "HP 48", "HP 60",
                                         "HP 72", "HP 84", "HP 96", "HP 108", "HP 120"};
constexpr const char* channelModes[] = {"Left + Right",       "Left",    "Right", "Mono", "Stereo", "Mono + Stereo",
                                        "Left + Right (neg)", "Surround"};
constexpr const char* envelopePointTypes[] = {"Mode 1",   "Mode 2", "Mode 3", "Free 1", "Double 1",  "Smooth 1",
                                              "Smooth 2", "Stairs", "Pulses", "Saw",    "Triangles", "Sines"};
constexpr const char* envelopeSmoothingTypes[] = {"Mode 1", "Mode 2"};
constexpr const char* signalGeneratorModes[] = {"Normal", "Harmonics"};
constexpr const char* editorModes[] = {"Sliders", "Knobs", "Buttons"};

} // namespace

constinit const YNameList RangeModeNames(rangeModes);
constinit const YNameList NoteControllerModeNames(noteControllerModes);
constinit const YNameList GainCompensationModeNames(gainCompensationModes);
constinit const YNameList CrossoverSlopeNames(crossoverSlopes);
constinit const YNameList AttackReleaseModeNames(attackReleaseModes, 3);
constinit const YNameList FilterTypeNames(filterTypes);
constinit const YNameList LowPassTypeNames(lowPassTypes);
constinit const YNameList HighPassTypeNames(highPassTypes);
constinit const YNameList ChannelModeNames(channelModes);
constinit const YNameList EnvelopePointTypeNames(envelopePointTypes);
constinit const YNameList EnvelopeSmoothingTypeNames(envelopeSmoothingTypes);
constinit const YNameList SignalGeneratorModeNames(signalGeneratorModes);
constinit const YNameList EditorModeNames(editorModes);
