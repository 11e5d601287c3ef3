#include "hosts/settings_watch.h"

#include "platform/event_loop.h"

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
    const auto action = platform::EventLoop::Get().GetLastAction();
    if (!isFirst && (action == comparedAction_ || action > std::chrono::steady_clock::now() - rest))
        return false;
    comparedAction_ = action;
    const bool isHostTold = isHostTold_.exchange(false);
    YSharedBufferPtr state;
    if (!plugin.SaveState(state))
        return false;
    const YSharedBufferPtr before = std::exchange(known_, state);
    return !isFirst && !isHostTold && before.Bytes() != state.Bytes();
}
