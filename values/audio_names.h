/*
 * Connects the numbers that stand for choices of the plug-in with the names that settings and
 * presets use. A get function reads the name at an index and gives an empty text for an index
 * outside the list; a parse function searches the list and falls back to its `missing` number.
 * Both rest on the order of the names, so moving a name changes the number it is parsed to, and
 * renaming one makes texts with the old name unknown.
 */
#pragma once

#include "values/name_list.h"

// What settings and presets call the choices of the plug-in and its sound.

extern const YNameList RangeModeNames;
extern const YNameList NoteControllerModeNames;
extern const YNameList GainCompensationModeNames;
extern const YNameList CrossoverSlopeNames;
extern const YNameList AttackReleaseModeNames;
extern const YNameList FilterTypeNames;
extern const YNameList LowPassTypeNames;
extern const YNameList HighPassTypeNames;
extern const YNameList ChannelModeNames;
extern const YNameList EnvelopePointTypeNames;
extern const YNameList EnvelopeSmoothingTypeNames;
extern const YNameList SignalGeneratorModeNames;
// With -1 a caller can tell an unknown text from the shape at place 0. This list and the next have
// no functions below, so callers use the lists themselves.
extern const YNameList SignalShapeNames; // -1 for others
extern const YNameList StepShapeNames;   // -1 for others
extern const YNameList EditorModeNames;

// How editors offer the types of envelope points, in the order of their names.
struct YEnvelopePointTypeInfo {
    enum Class {
        UsesCX = 1, // bends sideways too
        UsesC = 2,
        HasHandleOnCurve = 4, // above the middle of the segment, otherwise where the curve is pulled to
    };
    // Bits of Class joined by or: a type with UsesCX and UsesC has 3, and `classes & UsesC` tests
    // for one of them.
    int classes;
    const char* help;
};
// Goes by the same index as EnvelopePointTypeNames, so a type added there needs its entry at the
// same place here and a larger bound.
extern const YEnvelopePointTypeInfo EnvelopePointTypeInfos[12];

inline int ParseRangeModeName(const YString& text)
{
    return RangeModeNames.Parse(text);
}
inline YString GetNoteControllerModeName(int index)
{
    return NoteControllerModeNames.GetName(index);
}
inline int ParseNoteControllerModeName(const YString& text)
{
    return NoteControllerModeNames.Parse(text);
}
inline YString GetGainCompensationModeName(int index)
{
    return GainCompensationModeNames.GetName(index);
}
inline int ParseGainCompensationModeName(const YString& text)
{
    return GainCompensationModeNames.Parse(text);
}
inline YString GetCrossoverSlopeName(int index)
{
    return CrossoverSlopeNames.GetName(index);
}
inline int ParseCrossoverSlopeName(const YString& text)
{
    return CrossoverSlopeNames.Parse(text);
}
inline YString GetAttackReleaseModeName(int index)
{
    return AttackReleaseModeNames.GetName(index);
}
inline int ParseAttackReleaseModeName(const YString& text)
{
    return AttackReleaseModeNames.Parse(text);
}
inline YString GetFilterTypeName(int index)
{
    return FilterTypeNames.GetName(index);
}
// All-passes can't be chosen by name.
inline int ParseFilterTypeName(const YString& text)
{
    const int type = FilterTypeNames.Parse(text);
    // Places from 9 on become 0, though GetFilterTypeName still names them. Written as a name and
    // parsed again, type 8 comes back as 8, but type 9 as 0.
    return type < 9 ? type : 0;
}
inline YString GetLowPassTypeName(int index)
{
    return LowPassTypeNames.GetName(index);
}
inline int ParseLowPassTypeName(const YString& text)
{
    return LowPassTypeNames.Parse(text);
}
inline YString GetHighPassTypeName(int index)
{
    return HighPassTypeNames.GetName(index);
}
inline int ParseHighPassTypeName(const YString& text)
{
    return HighPassTypeNames.Parse(text);
}
inline YString GetChannelModeName(int index)
{
    return ChannelModeNames.GetName(index);
}
inline int ParseChannelModeName(const YString& text)
{
    return ChannelModeNames.Parse(text);
}
inline YString GetEnvelopePointTypeName(int index)
{
    return EnvelopePointTypeNames.GetName(index);
}
inline int ParseEnvelopePointTypeName(const YString& text)
{
    return EnvelopePointTypeNames.Parse(text);
}
inline YString GetEnvelopeSmoothingTypeName(int index)
{
    return EnvelopeSmoothingTypeNames.GetName(index);
}
inline int ParseEnvelopeSmoothingTypeName(const YString& text)
{
    return EnvelopeSmoothingTypeNames.Parse(text);
}
inline YString GetSignalGeneratorModeName(int index)
{
    return SignalGeneratorModeNames.GetName(index);
}
inline int ParseSignalGeneratorModeName(const YString& text)
{
    return SignalGeneratorModeNames.Parse(text);
}
inline YString GetEditorModeName(int index)
{
    return EditorModeNames.GetName(index);
}
inline int ParseEditorModeName(const YString& text)
{
    return EditorModeNames.Parse(text);
}
