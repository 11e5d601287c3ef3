/*
 * Holds the texts for the choices of the audio settings, such as filter types, slopes and signal
 * shapes, and wraps each table in a name list that other code can use. The tables carry no numbers
 * beside the texts, so a name is known only by its position, and one put in the middle moves all
 * that follow. The envelope point types have a second table, with flags and a help text for each,
 * which has to keep the same order. Everything is made up of constants, so nothing has to be set
 * up at run time.
 */
#include "values/audio_names.h"

namespace {

constexpr const char* RangeModes[] = {"Up and down", "Full range", "Up only", "Down only", "Interval"};
constexpr const char* NoteControllerModes[] = {"Linear", "Logarithmic",         "On/Off", "On/Off (all octaves)",
                                               "Switch", "Switch (all octaves)"};
constexpr const char* GainCompensationModes[] = {"Manual", "Automatic output gain compensation",
                                                 "Automatic threshold compensation"};
// From the second entry on, the slope is 24 times the index: index 3 is 72dB/oct. Only the first,
// 12, falls outside.
constexpr const char* CrossoverSlopes[] = {"12dB/oct", "24dB/oct", "48dB/oct", "72dB/oct", "96dB/oct", "120dB/oct"};
constexpr const char* AttackReleaseModes[] = {"Slowest", "Slow",    "Medium", "Fast",
                                              "Fastest", "Extreme", "Custom", "Custom (logarithmic)"};
constexpr const char* FilterTypes[] = {"Peak",      "LowShelf", "HighShelf", "LowPass", "HighPass", "LowPass6",
                                       "HighPass6", "BandPass", "Notch",     "AllPass", "AllPass"};
// Runs in step with HighPassTypes, so one index means the same slope in both: index 2 is 24 and
// index 10 is 120. From index 1 on it is 12 times the index.
constexpr const char* LowPassTypes[] = {"LP 6",  "LP 12", "LP 24", "LP 36",  "LP 48", "LP 60",
                                        "LP 72", "LP 84", "LP 96", "LP 108", "LP 120"};
constexpr const char* HighPassTypes[] = {"HP 6",  "HP 12", "HP 24", "HP 36",  "HP 48", "HP 60",
                                         "HP 72", "HP 84", "HP 96", "HP 108", "HP 120"};
constexpr const char* ChannelModes[] = {"Left + Right",       "Left",    "Right", "Mono", "Stereo", "Mono + Stereo",
                                        "Left + Right (neg)", "Surround"};
// Goes with EnvelopePointTypeInfos at the end, entry by entry. A type added, removed or moved here
// needs the same change there, or it gets the flags and help of its neighbour.
constexpr const char* EnvelopePointTypes[] = {"Mode 1",   "Mode 2", "Mode 3", "Free 1", "Double 1",  "Smooth 1",
                                              "Smooth 2", "Stairs", "Pulses", "Saw",    "Triangles", "Sines"};
constexpr const char* EnvelopeSmoothingTypes[] = {"Mode 1", "Mode 2"};
constexpr const char* SignalGeneratorModes[] = {"Normal", "Harmonics"};
constexpr const char* SignalShapes[] = {
    "Exponencial",    "Triangle",     "Sine power 8",     "Sine power 4", "Sine square", "Sine", "Harmonics",
    "More harmonics", "Disharmonics", "Sine square root", "Sine 4-root",  "Rectangle",   "Saw",  "Full saw",
    "Noise",          "Mess",
};
// The mirrored wobbles follow the plain ones in the same order, eight places on: "Wobble 1" is at
// index 21 and its mirror at 29.
constexpr const char* StepShapes[] = {
    "Default",         "Linear up",        "Linear down",       "Sqr up",          "Sqr down",        "4th up",
    "4th down",        "SqrRoot up",       "SqrRoot down",      "1/4th up",        "1/4th down",      "Sine up",
    "Sine down",       "Step left smooth", "Step right smooth", "Step left",       "Step right",      "Saw",
    "Saw down",        "Sine saw",         "Sine saw down",     "Wobble 1",        "Wobble 2",        "Wobble 3",
    "Wobble 4",        "Wobble 5",         "Wobble 6",          "Wobble 7",        "Wobble 8",        "Wobble 1 mirror",
    "Wobble 2 mirror", "Wobble 3 mirror",  "Wobble 4 mirror",   "Wobble 5 mirror", "Wobble 6 mirror", "Wobble 7 mirror",
    "Wobble 8 mirror",
};
constexpr const char* EditorModes[] = {"Sliders", "Knobs", "Buttons"};

using Info = YEnvelopePointTypeInfo;
// Shared by the two smooth types, at indices 5 and 6 of the table below.
constexpr const char* SmoothHelp = "Fast, no curvature, provides smooth connection between neighboring segments.";

} // namespace

// With constinit the compiler refuses a list that would need code at start-up. So static objects
// in other source files can use these lists in their own constructors, whatever the order of
// initialisation.
constinit const YNameList RangeModeNames(RangeModes);
constinit const YNameList NoteControllerModeNames(NoteControllerModes);
constinit const YNameList GainCompensationModeNames(GainCompensationModes);
constinit const YNameList CrossoverSlopeNames(CrossoverSlopes);
constinit const YNameList AttackReleaseModeNames(AttackReleaseModes, 3);
constinit const YNameList FilterTypeNames(FilterTypes);
constinit const YNameList LowPassTypeNames(LowPassTypes);
constinit const YNameList HighPassTypeNames(HighPassTypes);
constinit const YNameList ChannelModeNames(ChannelModes);
constinit const YNameList EnvelopePointTypeNames(EnvelopePointTypes);
constinit const YNameList EnvelopeSmoothingTypeNames(EnvelopeSmoothingTypes);
constinit const YNameList SignalGeneratorModeNames(SignalGeneratorModes);
constinit const YNameList SignalShapeNames(SignalShapes, -1);
constinit const YNameList StepShapeNames(StepShapes, -1);
constinit const YNameList EditorModeNames(EditorModes);

// The flags are bits joined with |, and the text is the help for that type. Index 7, for example,
// is "Stairs": it has UsesC but no handle on the curve. The size is fixed at 12, so one entry too
// many does not compile, while a missing one would go unnoticed and leave an empty entry at the
// end.
constexpr YEnvelopePointTypeInfo EnvelopePointTypeInfos[12] = {
    {Info::UsesC | Info::HasHandleOnCurve, "Fastest, minimal curvature freedom."},
    {Info::UsesC | Info::HasHandleOnCurve, "Fast, average curvature freedom."},
    {Info::UsesC | Info::HasHandleOnCurve, "Very slow, very high curvature freedom."},
    {Info::UsesC | Info::UsesCX, "Normal speed, curvature adjustable in both axes."},
    {Info::UsesC | Info::HasHandleOnCurve, "Double curved shape."},
    {Info::HasHandleOnCurve, SmoothHelp},
    {Info::HasHandleOnCurve, SmoothHelp},
    {Info::UsesC, "Stairs-like image, curvature controls number of stairs."},
    {Info::UsesC, "Pulses, curvature controls number of pulses."},
    {Info::UsesC, "Saw, curvature controls number of saw teeth."},
    {Info::UsesC, "Triangles, curvature controls number of triangles."},
    {Info::UsesC, "Sines, curvature controls number of waves."},
};
