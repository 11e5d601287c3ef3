#pragma once

#include "gui/content.h"

class YControl;
class YControlValue;
class YStatic;
class YValue;

// Panels that are lists of settings: each control gets a label in front of it, in a grid of two columns.

// In the last layout of the panel, or in a new grid. The label follows the control's visibility and enabled state.
YStatic& AddLabeledControl(YControl& panel, const YSharedContentData& label, YControl& control);

enum class YValueControlKind { Tracker, Knob, Button };

// A knob carries its label and covers both columns. The value stays the caller's.
YControlValue& CreateValueControl(YControl& panel, YValueControlKind kind, const YSharedContentData& label,
                                  const YString& name, YValue& value);
// Where there is no room for knobs, they are trackers.
YControlValue& CreateValueControlCompact(YControl& panel, YValueControlKind kind, const YSharedContentData& label,
                                         const YString& name, YValue& value);
