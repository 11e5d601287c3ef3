#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <thread>
#include <vector>

namespace platform {

// Runs work on call stacks of its own, so that work can wait without holding up its caller: its stack is put aside and
// taken up again later. One thread at a time may use it.
class CallStacks {
public:
    CallStacks();
    ~CallStacks();
    CallStacks(const CallStacks&) = delete;
    CallStacks& operator=(const CallStacks&) = delete;

    // Answers whether the work is done; false: it waits. Nothing that is thrown leaves it.
    bool Run(std::function<void()> work);
    // Puts the work that calls this aside, until `ended` is true in a later turn. False, from now on and at once: it
    // was broken off.
    bool Wait(const void* editor, std::function<bool()> ended);
    // Whether the running work may still wait; false on other threads.
    bool CanWait() const;
    // Does a part of the running work on the thread's own stack, also from inner calls. There only what is run anew can
    // wait. Nothing that is thrown leaves it.
    void RunOutside(const std::function<void()>& work);
    bool IsInside() const { return running_ != nullptr; }

    void BeginTurn() { ++turn_; }
    // Goes on with the latest one whose wait is over; false when there is none. The waits of one editor end in reverse
    // order. Inside of running work only those go on that began there: older ones may delete what that work uses.
    bool GoOnWithOne();

    // Null: all editors.
    void BreakOff(const void* editor);
    // Goes on with them at once, also with older ones.
    void BreakOffNow(const void* editor);

    void FreeUnused();

private:
    class Stack;

    std::unique_ptr<Stack> Take();
    bool Enter(Stack& stack);
    bool CanGoOn(size_t index) const;
    void GoOn(size_t index);

    std::vector<std::unique_ptr<Stack>> unused_;
    std::vector<Stack*> waiting_; // in the order in which they were put aside
    size_t count_ = 0;
    Stack* running_ = nullptr;
    std::atomic<std::thread::id> thread_; // that runs them now
    int depth_ = 0;                       // so many run, each inside a call of the one before
    uint64_t turn_ = 0;
};

} // namespace platform
