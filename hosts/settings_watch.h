#pragma once

#include "core/sync.h"
#include "plugin/audio_plugin.h"

#include <atomic>
#include <chrono>

// Many settings are no parameters. Hosts that aren't told when a person changes them in the editor close their project
// without saving it.
class YSettingsWatch {
public:
    // With each idle call, before the windows get their time. Answers true once for each change, when the hands rest.
    bool TakeChange(YAudioPlugin& plugin);
    // The host has just heard of a parameter, or loaded settings: it knows what there is to save.
    void OnHostKnows() { hostKnew_ = std::chrono::steady_clock::now(); }
    // Before the editor closes. Answers whether the last change wasn't taken yet.
    bool End(YAudioPlugin& plugin);

private:
    bool Compare(YAudioPlugin& plugin, std::chrono::milliseconds rest);

    YLock lock_;
    YString known_; // empty while no editor is open
    std::chrono::steady_clock::time_point comparedUntil_;
    std::atomic<std::chrono::steady_clock::time_point> hostKnew_ = std::chrono::steady_clock::time_point();
};
