#!/usr/bin/env bash
# exports.sh LIBRARY: fails when the library exports another set of names than hosts look for.
diff <(nm -D --defined-only "$1" | awk '{print $3}' | LC_ALL=C sort) - <<'END'
ExitDll
GetPluginFactory
InitDll
ModuleEntry
ModuleExit
VSTPluginMain
YDynamicsAudioEffectPluginInterface
YLibraryDLLInitialize
YLimiterAudioEffectPluginInterface
main
END
