/*
 * Drives the one shared event loop the way a host does: work goes in through Enter or EnterToEnd,
 * may stop halfway in WaitUntil, and goes on when its condition holds or its owner is broken off.
 * Enter comes back while such work still waits, EnterToEnd when it has ended. Most tests run
 * without a display; the last two end a server under the loop and use it from two threads.
 */
#include "platform/event_loop.h"
#include "tests/support/desktop.h"

#include <gtest/gtest.h>
#include <string>
#include <thread>

namespace {

using platform::EventLoop;

// Its address alone counts: it names the owner of a wait, so that BreakOff can find it.
const int editor = 0;

class EventLoopTest : public testing::Test {
protected:
    EventLoopTest() { loop.OpenWithoutDisplay(); }
    ~EventLoopTest() override
    {
        loop.BreakOff(nullptr);
        // The loop outlives each test, and a handler left here would write to a log that no longer
        // exists.
        loop.itemDone = nullptr;
        loop.Close();
    }

    EventLoop& loop = EventLoop::Get();
    std::string log;
};

TEST_F(EventLoopTest, HostsGoOnWhileWorkWaits)
{
    bool isAnswered = false;
    int answers = 0;
    // False says that the work hasn't ended. The next Enter makes the condition true and resumes
    // this work before it returns, so the sum is 1 by then.
    EXPECT_FALSE(loop.Enter([&] { answers += loop.WaitUntil(&editor, [&] { return isAnswered; }); }));
    EXPECT_TRUE(loop.Enter([&] { isAnswered = true; }));
    EXPECT_EQ(answers, 1);
}

TEST_F(EventLoopTest, ServesTheWindowsForAHostThatStandsStill)
{
    int ticks = 0;
    int ticksAtEnd = 0;
    loop.SetTimer(&ticks, 1, [&] { ++ticks; });
    // Nobody calls Serve here, so the timer has to tick inside this call, or it would never
    // return.
    loop.EnterToEnd([&] {
        loop.WaitUntil(&editor, [&] { return ticks >= 3; });
        ticksAtEnd = ticks;
    });
    EXPECT_GE(ticksAtEnd, 3);
}

TEST_F(EventLoopTest, TimersTickOnceATurnUntilTheirEnd)
{
    loop.SetTimer("a", 1, [&] {
        log += 'a';
        // An interval of 0 takes the timer away. "b" is due in this same turn, but must not tick
        // any more.
        loop.SetTimer("b", 0);
    });
    loop.SetTimer("b", 1, [&] { log += 'b'; });
    loop.SetTimer("c", 100000, [&] { log += 'c'; });
    // Long enough for "a" to be due many times over, yet it ticks once, after the function given
    // to Serve.
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    loop.Serve([&] { log += '0'; });
    EXPECT_EQ(log, "0a");
}

TEST_F(EventLoopTest, RunsAProgramOfItsOwn)
{
    int ticks = 0;
    loop.SetTimer(&ticks, 2, [&] {
        if (++ticks == 5)
            loop.Quit();
    });
    loop.Run();
    EXPECT_EQ(ticks, 5);
}

TEST_F(EventLoopTest, DeliversWhatWasPostedAfterEachItem)
{
    loop.itemDone = [&] { log += '.'; };
    bool ended = false;
    loop.Enter([&] {
        log += 'a';
        loop.WaitUntil(&editor, [&] { return ended; });
        log += 'b';
    });
    EXPECT_EQ(log, "a.");
    loop.Enter([&] { ended = true; });
    // The second dot belongs to the item that sets the flag. Then the first one resumes, adds its
    // b and gets a dot of its own.
    EXPECT_EQ(log, "a..b.");
}

TEST_F(EventLoopTest, ClosingFromInsideEndsTheDialogAfterTheHandler)
{
    const int other = 0;
    const auto openDialog = [&](const char* name, const void* of) {
        // The name and the owner are copied because the work outlives this call: it is still
        // waiting when Enter returns.
        loop.Enter([&, name, of] {
            const bool isAnswered = loop.WaitUntil(of, [] { return false; });
            log += name + std::string(isAnswered ? " answered, " : " broken off, ");
        });
    };
    openDialog("own", &editor);
    openDialog("other", &other);
    loop.Serve([&] {
        // The handler calls the host, which closes this editor and deletes the other one.
        loop.Enter([&] { loop.BreakOff(&editor); });
        // BreakOffNow ends the other dialog before the handler goes on, while BreakOff above
        // leaves its own until the handler is over.
        loop.EnterToEnd([&] { loop.BreakOffNow(&other); });
        log += "handler ended, ";
    });
    EXPECT_EQ(log, "other broken off, handler ended, own broken off, ");
}

TEST(EventLoopOnADesktop, SurvivesTheEndOfTheServer)
{
    EventLoop& loop = EventLoop::Get();
    EXPECT_FALSE(loop.Open()) << "no display";
    // The second round shows that the loop can connect again after it has lost a server.
    for (int round = 0; round < 2; ++round) {
        Desktop desktop;
        ASSERT_TRUE(loop.Open());
        loop.Serve();
        bool isBrokenOff = false;
        loop.Enter([&] { isBrokenOff = !loop.WaitUntil(&editor, [] { return false; }); });
        desktop.EndServer();
        loop.Serve();
        EXPECT_TRUE(isBrokenOff);
        EXPECT_FALSE(loop.Open());
    }
    loop.Close();
}

TEST(EventLoopThreads, OneThreadDeletesWhileAnotherServes)
{
    EventLoop& loop = EventLoop::Get();
    loop.OpenWithoutDisplay();
    std::atomic<bool> isOver = false;
    std::thread server([&] {
        while (!isOver)
            loop.Serve();
    });
    // Without this wait the first rounds could run before the other thread serves at all.
    while (!loop.IsServed())
        std::this_thread::yield();
    int brokenOff = 0;
    for (int i = 0; i < 200; ++i) {
        loop.Enter([&] { brokenOff += !loop.WaitUntil(&editor, [] { return false; }); });
        loop.EnterToEnd([&] { loop.BreakOffNow(&editor); });
        EXPECT_EQ(brokenOff, i + 1);
    }
    isOver = true;
    // The thread must be out of Serve before the loop closes.
    server.join();
    loop.Close();
}

} // namespace
