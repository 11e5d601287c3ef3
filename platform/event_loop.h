#pragma once

#include "core/sync.h"
#include "platform/call_stacks.h"

#include <atomic>
#include <chrono>
#include <functional>
#include <vector>

namespace platform {

// Gives the windows their time. Everything that the host calls runs on a call stack of its own: when the work has to
// wait, for the answer to a dialog, its stack is put aside and the host's call returns. Later calls serve all windows,
// and one of them takes the stack up again when the wait is over: same locals, same open catch blocks.
//
// What waits holds no lock and no reference to a local of the host's call. Waits of one editor end in reverse order;
// editors don't wait for each other. An editor is told apart by any pointer, here that of its top window.
class EventLoop {
public:
    // One for each copy of the library.
    static EventLoop& Get();

    // Connects to the desktop when that hasn't happened. False without a display; tries again after a lost server.
    bool Open();
    // Windows that work without a server, for tests and pictures.
    void OpenWithoutDisplay();
    // Ends the connection and the stacks; the module's end calls it. Nobody may wait any more.
    void Close();
    // The process ends: nothing that waits is taken up any more, and work runs at once, where it is called.
    void OnProcessEnd() { processEnds_ = true; }
    // Any thread may ask: a turn began within the last second.
    bool IsServed() const;
    // Any thread may ask: when a person last did something in one of the windows, with a button, a key or dropped
    // files, or what had waited there went on. The loop has to be told of keys that a host hands on, and of MIDI that a
    // window learns from.
    std::chrono::steady_clock::time_point GetLastAction() const { return lastAction_; }
    void NoteAction() { lastAction_ = std::chrono::steady_clock::now(); }

    // Runs the work on a stack of its own, then goes on with all whose wait is over. False: the work waits, and the
    // host gets the answer for "done".
    bool Enter(std::function<void()> work);
    // The same for what the host needs at once. When something inside waits, the host stands still: the loop serves the
    // windows itself until the work is done.
    void EnterToEnd(std::function<void()> work);
    // One turn, for idle calls and timers: Enter with `first`, then all that waits on the desktop: input in its order,
    // timers, painting.
    void Serve(std::function<void()> first = {});
    // For programs of our own: serves, then sleeps until input comes.
    void Run();
    void Quit();

    // Puts the caller aside until `ended` is true, which is asked from the next turn on: with one that is always true,
    // a long operation gives the host a turn. False: broken off, like all further waits of this caller. Only inside
    // Enter.
    bool WaitUntil(const void* editor, std::function<bool()> ended);
    // False: WaitUntil would answer false at once.
    bool CanWait() const { return !processEnds_ && stacks_.CanWait(); }
    // Does the work on the host's own stack, at once, for calls of hosts that take any other for an overflow.
    void RunOutside(const std::function<void()>& work) { stacks_.RunOutside(work); }
    // Ends all waits of this editor with false; they go on as soon as no handler of theirs runs below.
    void BreakOff(const void* editor);
    // The same, before it returns: for what is about to be deleted.
    void BreakOffNow(const void* editor);

    // Called every so many milliseconds, at most once a turn; 0 ends it. A timer ends with its key.
    void SetTimer(const void* key, int milliseconds, std::function<void()> tick = {});

    // After each item of input, timer and painting, and after the work of Enter.
    std::function<void()> itemDone;

private:
    using Clock = std::chrono::steady_clock;
    class Entry;
    struct Timer {
        const void* key;
        Clock::duration interval;
        Clock::time_point due;
        std::function<void()> tick;
    };

    EventLoop() = default;
    ~EventLoop() = delete; // hosts may call while the process ends

    void EndWithModule();
    bool RunItem(std::function<void()> work);
    void DeliverPosted();
    void HandleInput();
    void OnServerLost();
    void Tick();
    void Paint();
    void ServeHeldButton(Clock::time_point end);
    void FinishTurn();
    void FreeStacks();
    void WaitForInput(Clock::duration longest);

    // Held during each entry, on the host's stack: what waits never holds it.
    YLock lock_;
    CallStacks stacks_;
    std::vector<Timer> timers_;
    std::atomic<Clock::time_point> turnBegan_ = Clock::time_point::min();
    std::atomic<Clock::time_point> lastAction_ = Clock::time_point::min();
    std::atomic<bool> quits_ = false;
    std::atomic<bool> processEnds_ = false;
    bool withoutDisplay_ = false;
    bool isClosed_ = true;
};

} // namespace platform
