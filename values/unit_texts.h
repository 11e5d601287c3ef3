#pragma once

#include "core/string.h"

// How quantities read: "12.5%", "-3.20 dB", "1.2 kHz", "25% left", "10 ms".

// 1 is 100%.
YString FormatPercent(double fraction);
// From a linear gain.
YString FormatGainDecibels(double gain);
YString FormatGainDecibelNumber(double gain);
YString FormatFrequency(double hertz);
YString FormatLogFrequency(double logarithm);
// With something else than a blank before the unit.
YString FormatFrequency(double hertz, const YString& separator);
YString FormatLogFrequency(double logarithm, const YString& separator);
// The nearest note and how far off it is; empty when the frequency is none.
YString FormatFrequencyAsNote(double hertz);
// Empty below 0. Note 60 is C5.
YString FormatNote(int note);
// From -1, left, to 1, right.
YString FormatPan(double position);
// From a fraction of a turn.
YString FormatDegrees(double turn);
YString FormatSecondsAsMilliseconds(double seconds);
// From the place of an equalizer band's Q between 0 and 1; Q runs from 20 down to 0.05.
YString FormatEqualizerQ(double position);
// With its slope, where the type has one.
YString FormatFilterTypeText(int type, int order, const YString& separator);
// The generator's sixteen shapes, and mixtures of neighbours between them.
YString GetMixText(double position);

// Where people type or paste, a comma between two digits is a decimal point, and every minus is one. Documents have
// neither.
YString ToPlainNumbers(const YString& typed);

// The same texts as people type them, or as they were shown. They are not a number when they don't begin with one.

double ParseNumber(const YString& text);
double ParseSwitch(const YString& text); // "On", "Off" or a number
double ParsePercent(const YString& text);
// "k" behind the number means thousands.
double ParseFrequency(const YString& text);
// Only above 0 Hz.
double ParseLogFrequency(const YString& text);
// Decibels; "silence" is 0.
double ParseGain(const YString& text);
// "left" makes it negative.
double ParsePan(const YString& text);
double ParseDegrees(const YString& text);
double ParseMilliseconds(const YString& text);
double ParseEqualizerQ(const YString& text);
double ParseMix(const YString& text);
