/*
 * Divides the host's calls into turns and runs each piece of work as an item on a stack of its
 * own. Entry brackets a call: it holds the lock, begins the turn, and at the end flushes the
 * connection. Serve runs the given work, then input, timers and painting; all go through RunItem,
 * which also delivers what was posted and takes up waits that are over. Run and EnterToEnd repeat
 * Serve and sleep in between.
 */
#include "platform/event_loop.h"

#include "core/exception.h"
#include "core/module.h"
#include "core/module_user.h"
#include "platform/connection.h"
#include "platform/window_layer.h"

#include <algorithm>
#include <memory>
#include <poll.h>
#include <thread>
#include <utility>

namespace platform {

namespace {

using namespace std::chrono_literals;

constexpr int MaximalItems = 1024; // a turn
constexpr auto ServedTime = 1s;
constexpr auto LongestSleep = 50ms;
constexpr auto LongestHeldTurn = 50ms;
constexpr auto HeldStep = 10ms;

} // namespace

// One call of the host.
class EventLoop::Entry {
public:
    explicit Entry(EventLoop& loop) : loop_(loop), guard_(loop.lock_) { loop_.stacks_.BeginTurn(); }
    // This body runs before guard_ is destroyed, so the turn still ends under the lock.
    ~Entry() { loop_.FinishTurn(); }
    Entry(const Entry&) = delete;
    Entry& operator=(const Entry&) = delete;

private:
    EventLoop& loop_;
    YLockGuard guard_;
};

EventLoop& EventLoop::Get()
{
    static EventLoop& loop = *new EventLoop;
    return loop;
}

bool EventLoop::Open()
{
    const YLockGuard guard(lock_);
    EndWithModule();
    // A dead connection would pass the next test as an open one, so it's closed first and a new
    // one is tried below.
    if (Connection::Get() && Connection::Get()->IsLost())
        OnServerLost();
    if (withoutDisplay_ || Connection::Get())
        return true;
    Connection* const connection = Connection::Open();
    if (connection)
        WindowLayer::OnConnected(*connection);
    return connection != nullptr;
}

void EventLoop::OpenWithoutDisplay()
{
    const YLockGuard guard(lock_);
    EndWithModule();
    withoutDisplay_ = true;
}

void EventLoop::EndWithModule()
{
    YModule* const module = ModuleInstance();
    if (std::exchange(isClosed_, false) && module)
        module->AtRelease([] { Get().Close(); });
}

void EventLoop::Close()
{
    const YLockGuard guard(lock_);
    Connection::Close();
    timers_.clear();
    withoutDisplay_ = false;
    isClosed_ = true;
    FreeStacks();
}

bool EventLoop::IsServed() const
{
    // Only Serve sets turnBegan_, so work that comes through Enter alone doesn't count. Before the
    // first turn the answer is false.
    return turnBegan_.load() > Clock::now() - ServedTime;
}

bool EventLoop::Enter(std::function<void()> work)
{
    // From here on neither the lock nor the stacks are touched.
    if (processEnds_) {
        Guarded("EventLoop::Enter", work);
        return true;
    }
    const Entry entry(*this);
    return RunItem(std::move(work));
}

void EventLoop::EnterToEnd(std::function<void()> work)
{
    // Shared instead of a plain local, because the work may be put aside and finish in a later
    // turn, on another stack.
    const auto done = std::make_shared<std::atomic<bool>>(false);
    Enter([work = std::move(work), done] {
        Guarded("EventLoop::EnterToEnd", work);
        *done = true;
    });
    while (!*done) {
        WaitForInput(HeldStep);
        Serve();
    }
}

void EventLoop::Serve(std::function<void()> first)
{
    if (processEnds_)
        return;
    const Entry entry(*this);
    if (ModuleInstance())
        EndWithModule(); // while it's closed, each turn makes its stack anew
    const Clock::time_point now = Clock::now();
    // The limit of one second also keeps the first turn from subtracting the smallest time point,
    // which would overflow.
    const Clock::duration sinceLast = now - std::max(turnBegan_.exchange(now), now - 1s);
    // Even without work an empty item runs, since RunItem is what takes up the waits that are
    // over.
    RunItem(first ? std::move(first) : [] {});
    HandleInput();
    Tick();
    Paint();
    // Half the time since the last turn, at most 50 ms: calls every 100 ms leave 50 ms for a held
    // button, calls every 30 ms leave 15, room for one step.
    ServeHeldButton(now + std::min<Clock::duration>(sinceLast / 2, LongestHeldTurn));
}

void EventLoop::Run()
{
    // A Quit from before Run began has no effect.
    quits_ = false;
    while (!quits_) {
        Serve();
        WaitForInput(LongestSleep);
    }
}

void EventLoop::Quit()
{
    quits_ = true;
}

bool EventLoop::WaitUntil(const void* editor, std::function<bool()> ended)
{
    return !processEnds_ && stacks_.Wait(editor, std::move(ended));
}

void EventLoop::BreakOff(const void* editor)
{
    if (processEnds_)
        return;
    const YLockGuard guard(lock_);
    stacks_.BreakOff(editor);
    // Inside an item the waits go on when that item ends; outside, an empty item does it now.
    // Enter takes the lock a second time on this thread, so the lock has to allow that.
    if (!stacks_.IsInside())
        Enter([] {});
}

void EventLoop::BreakOffNow(const void* editor)
{
    if (processEnds_)
        return;
    const YLockGuard guard(lock_);
    stacks_.BreakOffNow(editor);
}

void EventLoop::SetTimer(const void* key, int milliseconds, std::function<void()> tick)
{
    const YLockGuard guard(lock_);
    // A key has one timer at most: setting it again replaces the old one and starts the interval
    // anew.
    std::erase_if(timers_, [key](const Timer& timer) { return timer.key == key; });
    const Clock::duration interval = std::chrono::milliseconds(milliseconds);
    if (milliseconds > 0)
        timers_.push_back({key, interval, Clock::now() + interval, std::move(tick)});
}

// What was posted meanwhile belongs to the item, so it still sees the pointer where the item saw it.
bool EventLoop::RunItem(std::function<void()> work)
{
    auto& moment = WindowLayer::CurrentMoment();
    // Items can nest, so the outer one's moment is put back at the end. Waits taken up below
    // belong to no input and see none.
    const auto outer = std::exchange(moment, std::nullopt);
    const bool isDone = stacks_.Run(std::move(work));
    DeliverPosted();
    moment = std::nullopt;
    while (stacks_.GoOnWithOne()) {
        NoteAction(); // it may change settings long after the click that began it
        DeliverPosted();
    }
    moment = outer;
    return isDone;
}

void EventLoop::DeliverPosted()
{
    // Not through RunItem, which would call this again without end.
    if (itemDone)
        stacks_.Run(itemDone);
}

void EventLoop::HandleInput()
{
    // The limit keeps a flood of events from holding the host's call; the rest waits for the next
    // turn. The connection is asked for each time, as an item may close it.
    for (int i = 0; i < MaximalItems; ++i) {
        Connection* const connection = Connection::Get();
        if (!connection)
            return;
        const auto event = connection->TakeEvent();
        if (!event) {
            if (connection->IsLost())
                OnServerLost();
            return;
        }
        // The top bit only marks events that another program sent.
        const int type = event->response_type & 0x7F;
        const bool bringsFiles = type == XCB_SELECTION_NOTIFY;
        if (bringsFiles || (type >= XCB_KEY_PRESS && type <= XCB_BUTTON_RELEASE))
            NoteAction();
        // The item shares the event, since it may be put aside and outlast this round.
        RunItem([event] { WindowLayer::Handle(*event); });
    }
}

void EventLoop::OnServerLost()
{
    Connection::Close();
    stacks_.BreakOff(nullptr);
    RunItem(WindowLayer::OnServerLost);
}

void EventLoop::Tick()
{
    const Clock::time_point now = Clock::now();
    std::vector<const void*> due;
    for (const Timer& timer : timers_) {
        if (timer.due <= now)
            due.push_back(timer.key);
    }
    // A tick may end other timers, and start them anew.
    for (const void* const key : due) {
        // Looked up by key, as a tick may have moved the entries. One that was started anew is due
        // later and is passed over.
        const auto timer = std::find_if(timers_.begin(), timers_.end(),
                                        [=](const Timer& each) { return each.key == key && each.due <= now; });
        if (timer == timers_.end())
            continue;
        // Missed ticks aren't made up for: with an interval of 100, due at 1000 and served at
        // 1350, the next is due at 1350, not 1100. It's set before the tick, which may erase the
        // timer.
        timer->due = std::max(timer->due + timer->interval, now);
        RunItem(timer->tick);
    }
}

void EventLoop::Paint()
{
    for (Window* const window : WindowLayer::GetDamaged())
        RunItem([window] { WindowLayer::Paint(window); });
}

// Some hosts call ten times a second. What a person drags has to follow the hand more smoothly.
void EventLoop::ServeHeldButton(Clock::time_point end)
{
    while (WindowLayer::IsButtonHeld() && Clock::now() + HeldStep <= end) {
        // Flushes before the sleep; what was painted would otherwise stay in the buffer meanwhile.
        FinishTurn();
        std::this_thread::sleep_for(HeldStep);
        HandleInput();
        Paint();
    }
}

void EventLoop::FinishTurn()
{
    if (Connection* const connection = Connection::Get()) {
        WindowLayer::OnTurnEnd();
        connection->Flush();
    }
    FreeStacks();
}

// The module may end inside a call, on one of the stacks.
void EventLoop::FreeStacks()
{
    if (isClosed_ && !stacks_.IsInside())
        stacks_.FreeUnused();
}

void EventLoop::WaitForInput(Clock::duration longest)
{
    pollfd socket = {-1, POLLIN, 0}; // without a connection poll only sleeps
    {
        // The lock is let go before poll, so other threads can enter while this one sleeps.
        const YLockGuard guard(lock_);
        // Ends at the nearest timer, or at zero if one is overdue: 50 ms with timers due in 30 ms
        // and 5 ms ago becomes 30, then 0.
        for (const Timer& timer : timers_)
            longest = std::clamp(timer.due - Clock::now(), Clock::duration::zero(), longest);
        if (Connection* const connection = Connection::Get()) {
            if (connection->HasEvent())
                return;
            socket.fd = connection->Socket();
        }
    }
    // Rounded up: 0.4 ms cut to 0 would make the caller spin until the timer is due.
    poll(&socket, 1, static_cast<int>(std::chrono::ceil<std::chrono::milliseconds>(longest).count()));
}

} // namespace platform
