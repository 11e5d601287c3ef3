#include "platform/call_stacks.h"

#include "core/exception.h"

#include <algorithm>
#include <cxxabi.h>
#include <new>
#include <sys/mman.h>
#include <ucontext.h>
#include <utility>

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/asan_interface.h>
#include <sanitizer/common_interface_defs.h>
#include <sanitizer/lsan_interface.h>
#endif
#ifdef __SANITIZE_THREAD__
#include <sanitizer/tsan_interface.h>
#endif

namespace platform {

namespace {

// As much as threads have: the host's own code runs here when a handler calls the host. Only what is used takes memory.
constexpr size_t Size = 8 << 20;
constexpr size_t Guard = 64 << 10; // an overflow ends here

// What the C++ runtime keeps for each thread. It belongs to the stack: work may wait inside a catch block.
struct Exceptions {
    void* caught = nullptr;
    unsigned int uncaught = 0;
};

Exceptions& CurrentExceptions()
{
    return *reinterpret_cast<Exceptions*>(abi::__cxa_get_globals());
}

} // namespace

class CallStacks::Stack {
public:
    Stack()
    {
        void* const memory =
            mmap(nullptr, Size, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE | MAP_STACK, -1, 0);
        if (memory == MAP_FAILED)
            throw std::bad_alloc();
        memory_ = static_cast<char*>(memory);
        // Hosts may lock their memory. Unlocked before it is usable, the stack takes none that nobody touches.
        munlock(memory_, Size);
        if (mprotect(Bottom(), Size - Guard, PROT_READ | PROT_WRITE) != 0) {
            munmap(memory_, Size);
            throw std::bad_alloc();
        }
        getcontext(&inside_);
        inside_.uc_stack.ss_sp = Bottom();
        inside_.uc_stack.ss_size = Size - Guard;
        inside_.uc_link = nullptr;
        makecontext(&inside_, Body, 0);
#ifdef __SANITIZE_ADDRESS__
        __lsan_register_root_region(Bottom(), Size - Guard);
#endif
#ifdef __SANITIZE_THREAD__
        fiber_ = __tsan_create_fiber(0);
#endif
    }
    // Only when its work is done.
    ~Stack()
    {
#ifdef __SANITIZE_ADDRESS__
        __lsan_unregister_root_region(Bottom(), Size - Guard);
        ASAN_UNPOISON_MEMORY_REGION(memory_, Size); // it may serve other things next
#endif
#ifdef __SANITIZE_THREAD__
        __tsan_destroy_fiber(fiber_);
#endif
        munmap(memory_, Size);
    }
    Stack(const Stack&) = delete;
    Stack& operator=(const Stack&) = delete;

    // From the caller's side; returns when the work is done or waits.
    void Enter()
    {
        starting = this;
        std::swap(CurrentExceptions(), exceptions_);
#ifdef __SANITIZE_ADDRESS__
        void* fake = nullptr;
        __sanitizer_start_switch_fiber(&fake, Bottom(), Size - Guard);
#endif
#ifdef __SANITIZE_THREAD__
        outsideFiber_ = __tsan_get_current_fiber();
        __tsan_switch_to_fiber(fiber_, 0);
#endif
        swapcontext(&outside_, &inside_);
#ifdef __SANITIZE_ADDRESS__
        __sanitizer_finish_switch_fiber(fake, nullptr, nullptr);
#endif
        std::swap(CurrentExceptions(), exceptions_);
    }
    // From the inside.
    void Leave()
    {
#ifdef __SANITIZE_ADDRESS__
        void* fake = nullptr;
        __sanitizer_start_switch_fiber(&fake, outsideBottom_, outsideSize_);
#endif
#ifdef __SANITIZE_THREAD__
        __tsan_switch_to_fiber(outsideFiber_, 0);
#endif
        swapcontext(&inside_, &outside_);
#ifdef __SANITIZE_ADDRESS__
        __sanitizer_finish_switch_fiber(fake, &outsideBottom_, &outsideSize_);
#endif
    }

    std::function<void()> work; // none: done
    const std::function<void()>* workOutside = nullptr; // it left for this

    // While it waits.
    const void* editor = nullptr;
    std::function<bool()> ended;
    int depth = 0; // how many stacks it waits above
    uint64_t turn = 0;
    bool isBrokenOff = false; // until the work is done

private:
    static void Body()
    {
        Stack& stack = *starting;
#ifdef __SANITIZE_ADDRESS__
        __sanitizer_finish_switch_fiber(nullptr, &stack.outsideBottom_, &stack.outsideSize_);
#endif
        for (;;) {
            Guarded("CallStacks::Run", [&stack] { stack.work(); });
            // What the work captured goes here, too: its end may call anything.
            Guarded("CallStacks::Run", [&stack] { stack.work = nullptr; });
            stack.Leave();
        }
    }

    char* Bottom() const
    {
        return memory_ + Guard;
    }

    static inline Stack* starting = nullptr;

    char* memory_;
    ucontext_t inside_;
    ucontext_t outside_;
    Exceptions exceptions_;
#ifdef __SANITIZE_ADDRESS__
    const void* outsideBottom_ = nullptr;
    size_t outsideSize_ = 0;
#endif
#ifdef __SANITIZE_THREAD__
    void* fiber_;
    void* outsideFiber_ = nullptr;
#endif
};

CallStacks::CallStacks() = default;
CallStacks::~CallStacks() = default;

bool CallStacks::Run(std::function<void()> work)
{
    std::unique_ptr<Stack> stack = Take();
    if (!stack) {
        // Without memory for a stack the work can't wait, but it can still be done.
        Stack* const below = std::exchange(running_, nullptr);
        Guarded("CallStacks::Run", work);
        running_ = below;
        return true;
    }
    stack->work = std::move(work);
    return Enter(*stack.release());
}

std::unique_ptr<CallStacks::Stack> CallStacks::Take()
{
    if (!unused_.empty()) {
        std::unique_ptr<Stack> stack = std::move(unused_.back());
        unused_.pop_back();
        return stack;
    }
    return Guarded("CallStacks::Take", std::unique_ptr<Stack>(), [this] {
        // So that putting stacks aside and back never needs memory.
        unused_.reserve(count_ + 1);
        waiting_.reserve(count_ + 1);
        auto stack = std::make_unique<Stack>();
        ++count_;
        return stack;
    });
}

bool CallStacks::Enter(Stack& stack)
{
    ++depth_;
    for (;;) {
        Stack* const below = std::exchange(running_, &stack);
        const std::thread::id threadBelow = thread_.exchange(std::this_thread::get_id());
        stack.Enter();
        thread_ = threadBelow;
        running_ = below;
        if (!stack.workOutside)
            break;
        RunOutside(*std::exchange(stack.workOutside, nullptr)); // the caller may be on one of these stacks, too
    }
    --depth_;
    // What began inside a call that is over is no longer inside.
    for (Stack* const waiting : waiting_)
        waiting->depth = std::min(waiting->depth, depth_);
    if (stack.work)
        return false;
    stack.isBrokenOff = false;
    unused_.emplace_back(&stack);
    return true;
}

bool CallStacks::CanWait() const
{
    return thread_ == std::this_thread::get_id() && running_ && !running_->isBrokenOff;
}

void CallStacks::RunOutside(const std::function<void()>& work)
{
    if (thread_ != std::this_thread::get_id() || !running_) {
        Guarded("CallStacks::RunOutside", work);
        return;
    }
    Stack* const stack = running_;
    stack->workOutside = &work;
    stack->Leave();
}

bool CallStacks::Wait(const void* editor, std::function<bool()> ended)
{
    if (!CanWait())
        return false;
    Stack* const stack = running_;
    stack->editor = editor;
    stack->ended = std::move(ended);
    stack->depth = depth_ - 1;
    stack->turn = turn_;
    waiting_.push_back(stack);
    stack->Leave();
    stack->ended = nullptr;
    return !stack->isBrokenOff;
}

bool CallStacks::CanGoOn(size_t index) const
{
    const Stack& stack = *waiting_[index];
    if (stack.depth < depth_)
        return false;
    // Who was broken off belongs to an editor that was closed: it doesn't wait for what was opened after that.
    const bool isCovered = std::any_of(waiting_.begin() + index + 1, waiting_.end(), [&](const Stack* later) {
        return later->editor == stack.editor && (later->isBrokenOff || !stack.isBrokenOff);
    });
    if (isCovered)
        return false;
    return stack.isBrokenOff || (stack.turn != turn_ && Guarded("CallStacks::CanGoOn", true, stack.ended));
}

bool CallStacks::GoOnWithOne()
{
    for (size_t i = waiting_.size(); i-- > 0;) {
        if (CanGoOn(i)) {
            GoOn(i);
            return true;
        }
    }
    return false;
}

void CallStacks::GoOn(size_t index)
{
    Stack& stack = *waiting_[index];
    waiting_.erase(waiting_.begin() + index);
    Enter(stack);
}

void CallStacks::BreakOff(const void* editor)
{
    for (Stack* const stack : waiting_) {
        if (!editor || stack->editor == editor)
            stack->isBrokenOff = true;
    }
}

void CallStacks::BreakOffNow(const void* editor)
{
    BreakOff(editor);
    for (;;) {
        const auto latest = std::find_if(waiting_.rbegin(), waiting_.rend(),
                                         [&](const Stack* stack) { return !editor || stack->editor == editor; });
        if (latest == waiting_.rend())
            return;
        (*latest)->isBrokenOff = true;
        GoOn(waiting_.rend() - latest - 1);
    }
}

void CallStacks::FreeUnused()
{
    count_ -= unused_.size();
    unused_.clear();
}

} // namespace platform
