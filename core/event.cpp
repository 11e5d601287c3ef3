#include "core/event.h"

#include "core/thread.h"

#include <thread>

namespace {

std::atomic<YSynchronizer*> sharedLock = nullptr;

void Remove(YArray<YEventBase*>& events, const YEventBase& event)
{
    for (int i = 0; i < events.Count(); ++i) {
        if (events[i] == &event) {
            events.RemoveAt(i);
            return;
        }
    }
}

} // namespace

// The mark of a call that runs, on the caller's stack. All marks are chained under the event lock, so that events and
// targets find the calls that they are part of.
class YEventBase::RunningCall {
public:
    explicit RunningCall(YEventBase& event) : event(&event), next_(newest) { newest = this; }
    ~RunningCall()
    {
        const YLockGuard lock = LockEventSystem();
        RunningCall** place = &newest;
        while (*place != this)
            place = &(*place)->next_;
        *place = next_;
    }
    RunningCall(const RunningCall&) = delete;
    RunningCall& operator=(const RunningCall&) = delete;

    static void ForgetEvent(const YEventBase& event)
    {
        for (RunningCall* call = newest; call; call = call->next_) {
            if (call->event == &event)
                call->event = nullptr;
        }
    }
    static void ForgetTarget(const YEventTarget& target)
    {
        for (RunningCall* call = newest; call; call = call->next_) {
            if (call->target == &target)
                call->target = nullptr;
        }
    }
    static bool IsInsideOnOtherThread(const YEventTarget& target)
    {
        for (const RunningCall* call = newest; call; call = call->next_) {
            if (call->target == &target && call->thread_ != std::this_thread::get_id())
                return true;
        }
        return false;
    }

    const YEventBase* event;
    const YEventTarget* target = nullptr;

private:
    static inline RunningCall* newest = nullptr;

    std::thread::id thread_ = std::this_thread::get_id();
    RunningCall* next_;
};

YLockGuard LockEventSystem()
{
    return YLockGuard(EventLock());
}

YSynchronizer& EventLock()
{
    static YLock& own = *new YLock;
    YSynchronizer* const shared = sharedLock;
    return shared ? *shared : own;
}

void ShareEventLock(YSynchronizer& lock)
{
    sharedLock = &lock;
}

YEventTarget::~YEventTarget()
{
    const YLockGuard lock = LockEventSystem();
    RemoveAllHandlers();
    YEventBase::RunningCall::ForgetTarget(*this);
}

void YEventTarget::Disconnect()
{
    for (;;) {
        {
            const YLockGuard lock = LockEventSystem();
            RemoveAllHandlers();
            if (!YEventBase::RunningCall::IsInsideOnOtherThread(*this))
                return;
        }
        YSleep(1);
    }
}

void YEventTarget::RemoveAllHandlers()
{
    while (!events_.IsEmpty())
        events_[0]->RemoveHandlersOf(*this);
}

void YEventBase::Connect(YEventTarget& target, Entry entry)
{
    const YLockGuard lock = LockEventSystem();
    if (std::find(target.events_.begin(), target.events_.end(), this) == target.events_.end())
        target.events_.Add(this);
    handlers_.Add({++lastNumber_, &target, entry});
    handlerCount_ = handlers_.Count();
}

void YEventBase::RemoveHandlersOf(YEventTarget& target)
{
    const YLockGuard lock = LockEventSystem();
    const auto kept = std::remove_if(handlers_.begin(), handlers_.end(),
                                     [&](const Handler& handler) { return handler.target == &target; });
    handlers_.Truncate(static_cast<int>(kept - handlers_.begin()));
    handlerCount_ = handlers_.Count();
    Remove(target.events_, *this);
}

void YEventBase::RemoveAllHandlers()
{
    while (!handlers_.IsEmpty())
        RemoveHandlersOf(*handlers_[0].target);
    RunningCall::ForgetEvent(*this);
}

void YEventBase::DeliverQueued()
{
    YLockGuard lock = LockEventSystem();
    DeliverOldest(lock);
}

bool YEventBase::CallHandlers(YLockGuard& lock, Invoker invoke, const void* params, bool alsoNewHandlers)
{
    RunningCall call(*this);
    const uint64_t end = alsoNewHandlers ? UINT64_MAX : lastNumber_;
    uint64_t called = 0;
    while (call.event) {
        const auto next = std::find_if(handlers_.begin(), handlers_.end(),
                                       [&](const Handler& handler) { return handler.number > called; });
        if (next == handlers_.end() || next->number > end)
            break;
        const Handler handler = *next;
        called = handler.number;
        call.target = handler.target;
        lock.Release();
        invoke(*handler.target, handler.entry, params);
        lock.Take();
        call.target = nullptr;
    }
    return called != 0;
}

YEventProcessor& YEventProcessor::Global()
{
    static YEventProcessor& processor = *new YEventProcessor;
    return processor;
}

void YEventProcessor::ProcessPendingEvents()
{
    for (;;) {
        YLockGuard lock = LockEventSystem();
        if (pending_.IsEmpty())
            return;
        pending_[0]->DeliverOldest(lock);
    }
}

void YEventProcessor::QueueEvent(YEventBase& event)
{
    const YLockGuard lock = LockEventSystem();
    pending_.Add(&event);
}

void YEventProcessor::RemoveEntry(const YEventBase& event, int index)
{
    const YLockGuard lock = LockEventSystem();
    for (int i = 0; i < pending_.Count(); ++i) {
        if (pending_[i] != &event || index-- != 0)
            continue;
        pending_.RemoveAt(i);
        return;
    }
}

void YEventProcessor::RemoveEvent(const YEventBase& event)
{
    const YLockGuard lock = LockEventSystem();
    const auto kept = std::remove(pending_.begin(), pending_.end(), &event);
    pending_.Truncate(static_cast<int>(kept - pending_.begin()));
}
