/*
 * Exercises events that reach their handlers at once through Send, or later through Post and a
 * processor that drains its queue. Listeners append their letters to one shared string, so the
 * order of calls can be compared as text. Further tests destroy events and targets during
 * delivery, throw from handlers, and let several threads post, disconnect and drain together.
 */
#include "core/event.h"
#include "core/thread.h"
#include "tests/support/failure.h"

#include <functional>
#include <gtest/gtest.h>
#include <string>
#include <thread>

namespace {

// Writes its name down when it is called, then does what the test asks for.
class Listener : public YEventTarget {
public:
    Listener(std::string& calls, char name, std::function<void()> action = {})
        : calls_(calls), name_(name), action_(std::move(action))
    {
    }
    void OnNotify(const YOnNotifyParams&)
    {
        // The letter is written before the action, which may throw or destroy the event.
        calls_ += name_;
        if (action_)
            action_();
    }

private:
    std::string& calls_;
    char name_;
    std::function<void()> action_;
};

using Event = YEvent<YOnNotifyParams>;

// Tries the lock from a second thread without waiting, so that a lock held by the calling thread
// shows as taken. If it was free, it is given back at once.
bool IsLockFree()
{
    bool free = false;
    std::thread([&] {
        free = EventLock().Enter(0) == 0;
        if (free)
            EventLock().Leave();
    }).join();
    return free;
}

struct Events : testing::Test {
    // Clears the string first, so the result holds only the calls of this run.
    std::string Process()
    {
        calls.clear();
        processor.ProcessPendingEvents();
        return calls;
    }
    void Connect(Event& event, Listener& listener) { event.AddHandler(listener, &Listener::OnNotify); }

    std::string calls;
    YEventProcessor processor;
};

TEST_F(Events, DeliverInTheOrderOfPostingWhatHandlersPostIncluded)
{
    Event first, second, third;
    Listener a(calls, 'a'), b(calls, 'b'), c(calls, 'c', [&] { third.Post(processor, {}); }), d(calls, 'd');
    // With no handler connected, both ways report false.
    EXPECT_FALSE(first.Post(processor, {}));
    EXPECT_FALSE(first.Send({}));
    Connect(first, a);
    Connect(first, b);
    Connect(second, c);
    Connect(third, d);
    first.Post(processor, {});
    second.Post(processor, {});
    first.Post(processor, {});
    // The first post gives ab, the second c, whose handler posts to third; that goes behind the
    // waiting ab, and d still comes in the same run.
    EXPECT_EQ(Process(), "abcabd");
    // The queue is empty by now, so there is nothing to deliver.
    EXPECT_EQ(FailureOf([&] { first.DeliverQueued(); }), "0 Index out of range.");
}

TEST_F(Events, CarryTheirParameters)
{
    struct Reader : YEventTarget {
        void OnText(const YOnStringParams& params) { got = params; }
        YOnStringParams got;
    } reader;
    YEvent<YOnStringParams> event;
    event.AddHandler(reader, &Reader::OnText);
    EXPECT_TRUE(event.Send({&calls, "now"}));
    EXPECT_EQ(reader.got.text, "now");
    // Only a posted call names its processor; a direct one carries null.
    EXPECT_EQ(reader.got.processor, nullptr);
    event.Post(processor, {&calls, "later"});
    processor.ProcessPendingEvents();
    EXPECT_EQ(reader.got.text, "later");
    EXPECT_EQ(reader.got.sender, &calls);
    EXPECT_EQ(reader.got.processor, &processor);
}

TEST_F(Events, LetHandlersChangeTheHandlers)
{
    Event event;
    auto b = std::make_unique<Listener>(calls, 'B');
    Listener c(calls, 'C'), d(calls, 'D');
    Listener a(calls, 'A', [&] {
        // Acts on the first call only, since b is null afterwards.
        if (b) {
            b.reset();
            Connect(event, d);
        }
    });
    Connect(event, a);
    Connect(event, *b);
    Connect(event, c);
    event.Post(processor, {});
    // B died before its turn and is skipped. D was connected during this delivery, so it is first
    // called for the next post.
    EXPECT_EQ(Process(), "AC");
    event.Post(processor, {});
    EXPECT_EQ(Process(), "ACD");

    // At once, those that are connected meanwhile are called too.
    Listener f(calls, 'F'), e(calls, 'E', [&] { event.RemoveHandlersOf(a), Connect(event, f); });
    Connect(event, e);
    calls.clear();
    event.Send({});
    // E removes A, which has already been called in this round, and connects F, which is reached
    // at the end of the same round.
    EXPECT_EQ(calls, "ACDEF");
}

TEST_F(Events, MayDieInTheirOwnHandler)
{
    auto event = std::make_unique<Event>();
    Event other;
    Listener a(calls, 'a', [&] { event.reset(); }), b(calls, 'b'), c(calls, 'c');
    Connect(*event, a);
    Connect(*event, b);
    Connect(other, c);
    event->Post(processor, {});
    event->Post(processor, {});
    other.Post(processor, {});
    // The event dies in its first handler: b is not called, the second post of that event
    // vanishes, and the post of the other event still arrives.
    EXPECT_EQ(Process(), "ac");
}

TEST_F(Events, ForgetWhatIsCancelledAndWhoIsGone)
{
    Event event, other;
    Listener b(calls, 'b');
    Connect(other, b);
    {
        Listener a(calls, 'a');
        Connect(event, a);
        // Connecting twice is no mistake and gives two calls for one post, hence aa below.
        Connect(event, a);
        event.Post(processor, {});
        other.Post(processor, {});
        // Takes back only the posts of this event; b still gets its call from the other one.
        event.CancelQueued();
        EXPECT_EQ(Process(), "b");
        event.Post(processor, {});
        EXPECT_EQ(Process(), "aa");
    }
    // The listener went out of scope, and its destruction alone has removed both connections.
    EXPECT_FALSE(event.HasHandlers());
    EXPECT_FALSE(event.Post(processor, {}));
}

TEST_F(Events, LeaveTheLockOpenWhenAHandlerThrows)
{
    Event event;
    Listener a(calls, 'a', [&] {
        // The lock must be free while a handler runs, not just after it has thrown.
        EXPECT_TRUE(IsLockFree());
        throw YException("refused");
    });
    Connect(event, a);
    event.Post(processor, {});
    event.Post(processor, {});
    EXPECT_EQ(FailureOf([&] { processor.ProcessPendingEvents(); }), "0 refused");
    EXPECT_TRUE(IsLockFree());
    // A throw uses up only the post being delivered: the second post is still queued and throws in
    // turn, and the third run finds nothing.
    EXPECT_EQ(FailureOf([&] { processor.ProcessPendingEvents(); }), "0 refused");
    EXPECT_EQ(Process(), "");
}

TEST(EventThreads, DisconnectWaitsForTheCallOnAnotherThread)
{
    struct Slow : YEventTarget {
        // Must happen here: by the time the base destructor runs, the members that the handler
        // uses are already gone.
        ~Slow() override { Disconnect(); }
        void OnNotify(const YOnNotifyParams&)
        {
            inside.Leave();
            YSleep(20);
            ++done;
        }
        YSemaphore inside;
        int done = 0;
    };
    Event event;
    auto slow = std::make_unique<Slow>();
    event.AddHandler(*slow, &Slow::OnNotify);
    std::thread caller([&] { event.Send({}); });
    // Waits until the other thread is inside the handler, so that Disconnect really meets a
    // running call.
    slow->inside.Enter(-1);
    slow->Disconnect();
    // Disconnect returned only after the handler's sleep had ended, so the count can be read and
    // the object freed while the caller thread may still be in Send.
    EXPECT_EQ(slow->done, 1);
    slow.reset();
    caller.join();
}

// Nothing is compared here; the test fails by crashing or hanging. Two threads create and destroy
// events while a third delivers their posts.
TEST(EventThreads, PostersAndDyingTargetsMeetTheProcessor)
{
    struct Counter : YEventTarget {
        ~Counter() override { Disconnect(); }
        void OnNotify(const YOnNotifyParams&) { ++count; }
        int count = 0;
    };
    YEventProcessor processor;
    std::atomic<bool> end = false;
    std::thread drain([&] {
        while (!end)
            processor.ProcessPendingEvents();
    });
    const auto live = [&] {
        for (int i = 0; i < 300; ++i) {
            Event event;
            // Declared after the event, so it dies first, possibly with posts for it still queued
            // or being delivered.
            Counter counter;
            event.AddHandler(counter, &Counter::OnNotify);
            for (int post = 0; post < 5; ++post)
                event.Post(processor, {});
            // One round in three cancels its posts; the others leave the rest to the dying event.
            if (i % 3 == 0)
                event.CancelQueued();
        }
    };
    std::thread other(live);
    live();
    other.join();
    // Set only after both posting threads are done, so the processor is drained throughout their
    // work.
    end = true;
    drain.join();
}

} // namespace
