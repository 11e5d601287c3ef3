#include "hosts/settings_watch.h"

#include "platform/event_loop.h"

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
    const YLockGuard guard(lock_);
    known_ = {};
    return hasChanged;
}

bool YSettingsWatch::Compare(YAudioPlugin& plugin, std::chrono::milliseconds rest)
{
    const YLockGuard guard(lock_);
    const bool isFirst = known_.Size() == 0;
    const auto hostKnew = hostKnew_.load();
    const auto touched = std::max(platform::EventLoop::Get().GetLastAction(), hostKnew);
    const bool isTouched = touched > comparedUntil_;
    const auto last = isTouched ? touched : hostChanged_.load();
    if (!isFirst && (last <= comparedUntil_ || last > std::chrono::steady_clock::now() - rest))
        return false;
    const bool isHostTold = hostKnew > std::exchange(comparedUntil_, last);
    YSharedBufferPtr state;
    if (!plugin.SaveState(state))
        return false;
    const YSharedBufferPtr before = std::exchange(known_, state);
    return !isFirst && isTouched && !isHostTold && before.Bytes() != state.Bytes();
}
