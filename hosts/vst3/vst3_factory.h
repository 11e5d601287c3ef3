#pragma once

#include "platform/vst3/interfaces.h"

// The same object every time, with one reference for the caller.
vst3::IPluginFactory* GetVST3Factory();
