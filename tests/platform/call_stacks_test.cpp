/*
 * Checks CallStacks, which lets work stop in the middle of a call, in Wait, and go on in a later
 * turn with its stack and its caught exceptions as they were. Call plays one call of the host: it
 * begins a turn, runs new work and then goes on with waits until none is ready. The work writes to
 * one log, so the order of the words shows which stack went on when. A wait belongs to an address,
 * and BreakOff and BreakOffNow end waits by that address.
 */
#include "core/exception.h"
#include "platform/call_stacks.h"

#include <cstdlib>
#include <exception>
#include <gtest/gtest.h>
#include <string>
#include <thread>

namespace {

using platform::CallStacks;

// Their addresses tell the editors apart; the equal values play no part.
const int editor = 0;
const int otherEditor = 0;

// Calls of a host: each a turn that goes on with all whose wait is over.
class CallStacksTest : public testing::Test {
protected:
    void Call(std::function<void()> work = {})
    {
        stacks.BeginTurn();
        if (work)
            stacks.Run(std::move(work));
        while (stacks.GoOnWithOne()) {
        }
    }
    void Note(const std::string& text) { log += text + ' '; }
    // Work that waits for `ended` and notes how that went.
    std::function<void()> Waiter(const char* name, const void* of, const bool& ended)
    {
        // ended is held by reference, so the flag must outlive the wait. The result of Wait is
        // written as a digit: "a1" when the condition came true, "b0" when the wait was broken
        // off.
        return [=, this, &ended] { Note(name + std::to_string(stacks.Wait(of, [&] { return ended; }))); };
    }

    CallStacks stacks;
    std::string log;
};

TEST_F(CallStacksTest, KeepsTheExceptionsOfEachCaller)
{
    // Each dialog is opened in the catch block of what went wrong in the one before.
    bool firstAnswered = false;
    bool secondAnswered = false;
    // reason is copied into the work, which runs after this call has returned, while answered
    // still refers to the flag of the test.
    const auto failAndAsk = [&](const char* reason, const bool& answered) {
        return [&, reason] {
            try {
                try {
                    throw YException(reason);
                } catch (const YException&) {
                    stacks.Wait(&editor, [&] { return answered; });
                    // A bare throw takes the current exception of the thread. It gives "first"
                    // back only if each stack has kept its own.
                    throw;
                }
            } catch (const YException& exception) {
                Note(exception.message.ToStdString());
            }
        };
    };
    // False says that no exception came out of the work, which is still stopped in its Wait.
    EXPECT_FALSE(stacks.Run(failAndAsk("first", firstAnswered)));
    EXPECT_FALSE(stacks.Run(failAndAsk("second", secondAnswered)));
    EXPECT_EQ(std::uncaught_exceptions(), 0);
    firstAnswered = true;
    Call();
    EXPECT_EQ(log, "") << "the dialog above it is still open";
    secondAnswered = true;
    Call();
    EXPECT_EQ(log, "second first ");
}

// b waits above a, but for the other editor, so a can end before it. Breaking b off makes its Wait
// return false although its condition never came true.
TEST_F(CallStacksTest, EditorsDoNotWaitForEachOther)
{
    const bool never = false;
    bool ended = false;
    Call(Waiter("a", &editor, ended));
    Call(Waiter("b", &otherEditor, never));
    ended = true;
    Call();
    EXPECT_EQ(log, "a1 ");
    stacks.BreakOff(&otherEditor);
    Call();
    EXPECT_EQ(log, "a1 b0 ");
}

// The condition of "old" is true all along. Still it has to wait for the end of the outer call,
// because it began before that call.
TEST_F(CallStacksTest, OlderWaitsGoOnWhenTheOuterCallHasEnded)
{
    const bool always = true;
    Call(Waiter("old", &otherEditor, always));
    Call([&] {
        Call(Waiter("inner", &editor, always)); // the host calls back in
        // A wait does not end in the turn that began it, so "inner" needs this further one.
        Call();
        Note("outer");
    });
    EXPECT_EQ(log, "inner1 outer old1 ");
}

// "a" began in an inner call that is over. For the next outer call it counts as an older wait, so
// the turn inside leaves it alone and "handler" comes first.
TEST_F(CallStacksTest, WaitsOfAnInnerCallBecomeOlderWhenItEnds)
{
    bool ended = false;
    Call([&] { Call(Waiter("a", &editor, ended)); });
    ended = true;
    Call([&] {
        Call();
        Note("handler");
    });
    EXPECT_EQ(log, "handler a1 ");
}

// BreakOffNow returns after both waits have ended, the upper one first. A new Wait for the same
// address fails even with a condition that is true.
TEST_F(CallStacksTest, DeletingEndsWaitsOnTheSpotAndForGood)
{
    const bool never = false;
    Call([&] {
        while (stacks.Wait(&editor, [] { return false; })) {
        }
        Note("asked again:" + std::to_string(stacks.Wait(&editor, [] { return true; })));
    });
    Call(Waiter("upper", &editor, never));
    Call([&] {
        stacks.BreakOffNow(&editor);
        Note("deleted");
    });
    EXPECT_EQ(log, "upper0 asked again:0 deleted ");
}

TEST_F(CallStacksTest, CallsTheHostOnItsOwnStack)
{
    // Compares the address of the present frame with that of the test body. Less than 1 MiB apart
    // counts as the same stack.
    const auto isOnHostStack = [host = static_cast<char*>(__builtin_frame_address(0))] {
        return std::abs(static_cast<char*>(__builtin_frame_address(0)) - host) < 1 << 20;
    };
    const bool always = true;
    Call(Waiter("old", &otherEditor, always));
    const auto callHost = [&] {
        EXPECT_FALSE(isOnHostStack());
        try {
            throw YException("kept");
        } catch (const YException&) {
            stacks.RunOutside([&] {
                EXPECT_TRUE(isOnHostStack());
                EXPECT_FALSE(std::current_exception());
                EXPECT_FALSE(stacks.CanWait());
                Call(Waiter("dialog", &editor, always)); // the host calls back in
                Call();
                Note("host");
                // This ends at RunOutside. The work behind it goes on in its catch block, on its
                // own stack and with "kept" still the current exception.
                throw 1;
            });
            EXPECT_FALSE(isOnHostStack());
            stacks.Wait(&editor, [] { return true; });
            Note(std::current_exception() ? "kept" : "lost");
        }
    };
    Call([&] {
        Call(callHost);
        Call();
        Note("outer");
    });
    EXPECT_EQ(log, "dialog1 host kept outer old1 ");
    // No work is running here, so there is no stack to leave and the function simply runs.
    stacks.RunOutside([&] { Note("at once"); });
    EXPECT_EQ(log, "dialog1 host kept outer old1 at once ");
}

// The condition is true from the start, yet each Wait costs one turn. The first Call logs nothing,
// the second "0", and two more add "1" and "2".
TEST_F(CallStacksTest, WaitsEndInALaterTurn)
{
    Call([&] {
        for (int i = 0; i < 3; ++i) {
            stacks.Wait(&editor, [] { return true; });
            Note(std::to_string(i));
        }
    });
    EXPECT_EQ(log, "");
    Call();
    EXPECT_EQ(log, "0 ");
    Call();
    Call();
    EXPECT_EQ(log, "0 1 2 ");
}

// Run returns true when an exception of whatever type came out of the work. Wait returns false at
// once outside of work, and also on a second thread while the first one is inside Run.
TEST_F(CallStacksTest, RefusesWhatCannotBe)
{
    EXPECT_TRUE(stacks.Run([] { throw YException("x"); }));
    EXPECT_TRUE(stacks.Run([] { throw 1; }));
    EXPECT_FALSE(stacks.Wait(&editor, [] { return false; })) << "outside nobody can wait";
    stacks.Run([&] {
        std::thread([&] { EXPECT_FALSE(stacks.Wait(&editor, [] { return false; })) << "on another thread"; }).join();
    });
}

} // namespace
