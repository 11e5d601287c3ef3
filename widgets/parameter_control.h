#pragma once

#include "widgets/value_rows.h"

struct YPluginParameterInfo;

// The control of a parameter, in a panel. It works on the description's own value, which stays in its place as long as
// the control.
struct YParameterControl {
    YControl* control = nullptr; // null: this kind has none
    bool wantsLabel = false;     // it doesn't show the name itself
};
YParameterControl CreateParameterControl(YPluginParameterInfo& info, YControl& parent, YValueControlKind kind);
