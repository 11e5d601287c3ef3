#pragma once

#include "platform/vst3/interfaces.h"
#include "plugin/plugin_identity.h"

// The same object every time, for the plug-in of the first call, with one reference for the caller.
vst3::IPluginFactory* GetVST3Factory(const YPluginIdentity& identity);
