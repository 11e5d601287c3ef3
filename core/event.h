#pragma once

#include "core/containers.h"
#include "core/sync.h"

#include <algorithm>
#include <atomic>
#include <bit>
#include <cstdint>
#include <utility>

class YEventBase;
class YEventProcessor;

// Holds the one lock that guards the handlers and queues of all events. No handler runs under it.
[[nodiscard]] YLockGuard LockEventSystem();
// That lock: the library's own, until another module of this process hands over the one that all shall share.
YSynchronizer& EventLock();
void ShareEventLock(YSynchronizer& lock);

// An object whose member functions events call. Objects that another thread may destroy call Disconnect first in
// their destructor, holding no lock.
class YEventTarget {
public:
    YEventTarget() = default;
    // Handlers stay with the object that they were connected to.
    YEventTarget(const YEventTarget&) {}
    YEventTarget& operator=(const YEventTarget&) { return *this; }
    virtual ~YEventTarget();
    // Removes all handlers of this target and waits for a call to it that runs on another thread.
    void Disconnect();

private:
    friend class YEventBase;
    void RemoveAllHandlers();

    YArray<YEventBase*> events_; // those that hold a handler of this target, each once
};

// An event of any parameter type, as its targets and the processor see it.
class YEventBase {
public:
    virtual ~YEventBase() = default;
    YEventBase(const YEventBase&) = delete;
    YEventBase& operator=(const YEventBase&) = delete;

    // Takes no lock: the audio thread may ask.
    bool HasHandlers() const { return handlerCount_.load(std::memory_order_relaxed) != 0; }
    void RemoveHandlersOf(YEventTarget& target);
    // Calls the handlers with the oldest posted parameters; there must be some.
    void DeliverQueued();
    virtual void CancelQueued() = 0;

protected:
    using Entry = void (YEventTarget::*)();
    using Invoker = void (*)(YEventTarget& target, Entry entry, const void* params);

    YEventBase() = default;

    void Connect(YEventTarget& target, Entry entry);
    void RemoveAllHandlers();
    // Under the lock, which is open while a handler runs. Handlers may change anything, this event's end included.
    bool CallHandlers(YLockGuard& lock, Invoker invoke, const void* params, bool alsoNewHandlers);
    virtual void DeliverOldest(YLockGuard& lock) = 0;

private:
    friend class YEventProcessor;
    friend class YEventTarget;
    class RunningCall;
    struct Handler {
        uint64_t number; // grows with every connection
        YEventTarget* target;
        Entry entry;
    };

    YArray<Handler> handlers_;
    uint64_t lastNumber_ = 0;
    std::atomic<int> handlerCount_ = 0;
};

// Delivers what was posted, in the order of posting, on the thread that processes it.
class YEventProcessor {
public:
    // The one that the editor's thread serves. It is drained only while an editor is open: who posts from another
    // thread asks the editor link first.
    static YEventProcessor& Global();

    // Also what the handlers post meanwhile.
    void ProcessPendingEvents();

    void QueueEvent(YEventBase& event);
    // The oldest entry of this event, a later one, or all of them.
    void RemoveFirst(const YEventBase& event) { RemoveEntry(event, 0); }
    void RemoveEntry(const YEventBase& event, int index);
    void RemoveEvent(const YEventBase& event);

private:
    YArray<YEventBase*> pending_; // an event stands here once for all parameters that it has queued
};

// Tells its handlers, member functions of event targets, that something happened: at once with Send, or later on the
// processor's thread with Post. Any thread may connect and post; the audio thread may not.
template<class Params>
class YEvent final : public YEventBase {
public:
    YEvent() = default;
    ~YEvent() override
    {
        const YLockGuard lock = LockEventSystem();
        CancelQueued();
        RemoveAllHandlers();
    }

    // event.AddHandler(*this, &YPanel::OnClick), with void YPanel::OnClick(const Params&).
    template<class Target, class Owner>
    void AddHandler(Target& target, void (Owner::*handler)(const Params&))
    {
        void (Target::*const member)(const Params&) = handler;
        Connect(target, std::bit_cast<Entry>(static_cast<Member>(member)));
    }

    // Answers whether a handler ran.
    bool Send(const Params& params)
    {
        if (!HasHandlers())
            return false;
        YLockGuard lock = LockEventSystem();
        return CallHandlers(lock, Invoke, &params, true);
    }

    // Without handlers nothing is queued and the answer is false.
    bool Post(YEventProcessor& processor, Params params)
    {
        const YLockGuard lock = LockEventSystem();
        if (!HasHandlers())
            return false;
        params.processor = &processor;
        queue_.Add(std::move(params));
        try {
            processor.QueueEvent(*this);
        } catch (...) {
            queue_.RemoveAt(queue_.Count() - 1);
            throw;
        }
        return true;
    }

    void CancelQueued() override
    {
        const YLockGuard lock = LockEventSystem();
        for (const Params& params : queue_)
            params.processor->RemoveEvent(*this);
        queue_.Truncate(0);
    }

    // Only what the caller no longer wants: its item is about to go.
    template<class Choose>
    void CancelQueuedIf(const Choose& isUnwanted)
    {
        const YLockGuard lock = LockEventSystem();
        for (int i = queue_.Count() - 1; i >= 0; --i) {
            if (!isUnwanted(queue_[i]))
                continue;
            YEventProcessor* const processor = queue_[i].processor;
            const auto isBefore = [processor](const Params& params) { return params.processor == processor; };
            processor->RemoveEntry(*this,
                                   static_cast<int>(std::count_if(queue_.begin(), queue_.begin() + i, isBefore)));
            queue_.RemoveAt(i);
        }
    }

private:
    using Member = void (YEventTarget::*)(const Params&);

    static void Invoke(YEventTarget& target, Entry entry, const void* params)
    {
        (target.*std::bit_cast<Member>(entry))(*static_cast<const Params*>(params));
    }

    void DeliverOldest(YLockGuard& lock) override
    {
        const Params params = queue_[0];
        queue_.RemoveAt(0);
        params.processor->RemoveFirst(*this);
        CallHandlers(lock, Invoke, &params, false);
    }

    YArray<Params> queue_; // oldest first
};

// What events hand to their handlers. The processor is null when the event was sent at once.
struct YOnNotifyParams {
    void* sender = nullptr;
    YEventProcessor* processor = nullptr;
};

template<class Item>
struct YOnItemParams {
    void* sender = nullptr;
    Item item = {};
    YEventProcessor* processor = nullptr;
};

struct YOnStringParams {
    void* sender = nullptr;
    YString text;
    YEventProcessor* processor = nullptr;
};
