#pragma once

#include <memory>

class YAudioPlugin;

// What hosts know a plug-in by before they have an instance. A library shows them one.
struct YPluginIdentity {
    char code[5]; // of four characters, by which projects find the plug-in again: it never changes
    const char* name;
    const char* version;
    const char* categories; // those of VST 3, such as "Fx|Dynamics"
    // Ready to be driven by a host. Null when it could not be made.
    std::unique_ptr<YAudioPlugin> (*create)();
};
