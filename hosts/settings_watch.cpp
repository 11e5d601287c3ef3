/*
 * Finds changes of settings that aren't parameters by comparing the plug-in's saved state with the
 * one from last time. TakeChange does so when the last action lies half a second back, and End at
 * once, after which it forgets the state. The lock covers the state and the time of the
 * comparison.
 */
#include "hosts/settings_watch.h"

#include "platform/event_loop.h"
#include "plugin/settings_kind.h"

#include <algorithm>
#include <utility>

using namespace std::chrono_literals;

bool YSettingsWatch::TakeChange(YAudioPlugin& plugin)
{
    return plugin.IsEditorOpen() && Compare(plugin, 500ms); // some of the work that an action asks for is done later
}

bool YSettingsWatch::End(YAudioPlugin& plugin)
{
    const bool hasChanged = plugin.IsEditorOpen() && Compare(plugin, 0ms);
    // Compare takes the same lock itself, so it has to be finished by now.
    const YLockGuard guard(lock_);
    known_ = {};
    return hasChanged;
}

bool YSettingsWatch::Compare(YAudioPlugin& plugin, std::chrono::milliseconds rest)
{
    const YLockGuard guard(lock_);
    const bool isFirst = known_.IsEmpty();
    const auto hostKnew = hostKnew_.load();
    const auto last = std::max(platform::EventLoop::Get().GetLastAction(), hostKnew);
    // Saving the state costs time, so it waits for a new action and then for the rest: with 500
    // ms, an action at 10.0 s is looked at from 10.5 s on.
    if (!isFirst && (last <= comparedUntil_ || last > std::chrono::steady_clock::now() - rest))
        return false;
    // When the host has heard something since the last comparison, the new state is kept but not
    // reported.
    const bool isHostTold = hostKnew > std::exchange(comparedUntil_, last);
    return Guarded("YSettingsWatch::Compare", false, [&] {
        YXMLItem state = plugin.GetState();
        RemoveParameters(state); // automation moves them meanwhile
        const YString before = std::exchange(known_, state.SaveToString());
        return !isFirst && !isHostTold && before != known_;
    });
}
