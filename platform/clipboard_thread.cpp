/*
 * Runs the loop that ties the store to the X11 selection, over a connection of its own. Other
 * threads only set an atomic flag and ring an eventfd; each pass of the loop follows the flags,
 * handles the queued events, then sleeps on the socket and the bell. The owner part offers what
 * was copied here, the reader part fetches what others offer, and the store's mutex guards what
 * the editor's thread sees. Ending first tries to hand the contents to a clipboard manager, and a
 * single deadline limits both that and a fetch.
 */
#include "platform/clipboard_thread.h"

#include "core/exception.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>
#include <xcb/xfixes.h>

namespace platform {

namespace {

using namespace std::chrono_literals;

// Owners and managers that don't answer are given up.
constexpr auto LongestFetch = 2s;
constexpr auto LongestHandOver = 500ms;

} // namespace

std::unique_ptr<ClipboardThread> ClipboardThread::Start(ClipboardStore& store)
{
    std::unique_ptr<Connection> connection = Connection::Make();
    if (!connection)
        return nullptr;
    std::unique_ptr<ClipboardThread> thread(new ClipboardThread(store, std::move(connection)));
    const auto body = [](void* self) { static_cast<ClipboardThread*>(self)->Run(); };
    // Without its bell it would never hear that it is to end.
    return thread->bell_ >= 0 && thread->thread_.Create(body, thread.get()) ? std::move(thread) : nullptr;
}

ClipboardThread::ClipboardThread(ClipboardStore& store, std::unique_ptr<Connection> connection)
    : store_(store), connection_(std::move(connection)), window_(xcb_generate_id(*connection_)),
      owner_(*connection_, window_), reader_(*connection_, window_), bell_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK))
{
    // Long transfers go piece by piece through window properties, and each step is announced by a
    // property event.
    const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
    // An input-only window must have depth 0 and border 0, or the server refuses it. It is never
    // mapped: it only owns and asks for selections.
    xcb_create_window(*connection_, 0, window_, connection_->Root(), 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                      XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK, &events);
    ListenToOwners();
}

// Programs copy also while a window of ours has the keyboard, such as the menus of clipboard managers.
void ClipboardThread::ListenToOwners()
{
    const xcb_query_extension_reply_t* const extension = connection_->FindExtension(xcb_xfixes_id);
    if (!extension)
        return;
    // XFIXES wants its version negotiated before other requests. Version 1 already reports
    // selection owners.
    const auto request = xcb_xfixes_query_version(*connection_, 1, 0);
    const Reply<xcb_xfixes_query_version_reply_t> version(
        xcb_xfixes_query_version_reply(*connection_, request, nullptr));
    if (!version)
        return;
    xcb_xfixes_select_selection_input(*connection_, window_, connection_->Atom("CLIPBOARD"),
                                      XCB_XFIXES_SELECTION_EVENT_MASK_SET_SELECTION_OWNER);
    ownerEvent_ = static_cast<uint8_t>(extension->first_event + XCB_XFIXES_SELECTION_NOTIFY);
}

// Joins before the members go, as the loop uses them to its end. This can last as long as the
// hand-over.
ClipboardThread::~ClipboardThread()
{
    if (thread_.Exists()) {
        Order(ends_);
        thread_.Join();
    }
    close(bell_);
}

void ClipboardThread::Order(std::atomic<bool>& order)
{
    // The flag comes before the bell, so that the woken loop finds it set.
    order = true;
    eventfd_write(bell_, 1);
}

void ClipboardThread::Run()
{
    while (!isOver_) {
        // What is thrown ends this pass only, not the thread.
        Guarded("ClipboardThread::Run", [this] {
            FollowOrders();
            HandleEvents();
        });
        if (!isOver_)
            Wait();
    }
    // Whoever waits for a paste is let go, also when the loop ended in the middle of a fetch.
    EndFetching();
}

void ClipboardThread::FollowOrders()
{
    // Taking the flag before the work keeps an order that arrives meanwhile for the next pass.
    // Claims come before the end, so that the last copy is offered before it is handed over.
    if (claims_.exchange(false)) {
        const std::lock_guard guard(store_.mutex);
        // Read under the same lock as the contents, so the number belongs to exactly what is
        // offered.
        offeredCopy_ = store_.copies;
        owner_.Offer(store_.contents, store_.formats);
    }
    if (fetches_.exchange(false))
        StartFetching();
    // While a claim is still under way the flag stays set, and later passes look again.
    if (ends_ && !owner_.IsClaiming()) {
        ends_ = false;
        isHandingOver_ = owner_.HandOver();
        isOver_ = !isHandingOver_;
        deadline_ = Clock::now() + LongestHandOver;
    }
}

void ClipboardThread::StartFetching()
{
    // With our own copy on offer the store is already right, so those who wait are released
    // without a fetch.
    if (owner_.Owns() || isHandingOver_) {
        EndFetching();
        return;
    }
    YStringList formats;
    {
        const std::lock_guard guard(store_.mutex);
        formats = store_.formats;
        // Fetches that a new owner sets off don't come through FetchClipboard, so the flag is set
        // here, too.
        store_.isFetching = true;
    }
    reader_.Start(formats);
    deadline_ = Clock::now() + LongestFetch;
}

void ClipboardThread::EndFetching()
{
    const std::lock_guard guard(store_.mutex);
    store_.isFetching = false;
    store_.fetched.notify_all();
}

void ClipboardThread::HandleEvents()
{
    const bool wasFetching = !reader_.IsDone();
    while (const auto event = connection_->TakeEvent())
        Handle(*event);
    if (wasFetching && reader_.IsDone()) {
        {
            const std::lock_guard guard(store_.mutex);
            // If copy 3 was offered and copy 4 was made during the fetch, the numbers differ and
            // the newer text stays.
            if (store_.copies == offeredCopy_ && !owner_.Owns())
                store_.contents = reader_.TakeContents();
        }
        EndFetching();
    }
    if (connection_->IsLost())
        isOver_ = true;
}

// What was there before is forgotten at once: from a slow owner nothing is pasted, rather than the old text.
void ClipboardThread::OnNewOwner(xcb_window_t owner)
{
    if (owner == window_ || owner_.Owns())
        return;
    {
        const std::lock_guard guard(store_.mutex);
        if (store_.copies == offeredCopy_)
            store_.contents.clear();
    }
    StartFetching();
}

void ClipboardThread::Handle(const xcb_generic_event_t& event)
{
    // The top bit marks events that another program sent: a selection notify, 31, then arrives as
    // 159, and the mask makes it 31 again.
    if (ownerEvent_ && (event.response_type & 0x7F) == ownerEvent_)
        return OnNewOwner(reinterpret_cast<const xcb_xfixes_selection_notify_event_t&>(event).owner);
    switch (event.response_type & 0x7F) {
    case XCB_SELECTION_REQUEST:
        owner_.OnRequest(reinterpret_cast<const xcb_selection_request_event_t&>(event));
        break;
    case XCB_SELECTION_CLEAR:
        if (owner_.IsLostBy(reinterpret_cast<const xcb_selection_clear_event_t&>(event))) {
            owner_.Drop();
            // With XFIXES the new owner is announced separately and OnNewOwner fetches; without
            // it, this event is the only sign.
            if (!ownerEvent_)
                StartFetching();
        }
        break;
    case XCB_SELECTION_NOTIFY: {
        const auto& notify = reinterpret_cast<const xcb_selection_notify_event_t&>(event);
        if (notify.selection == connection_->Atom("CLIPBOARD_MANAGER"))
            isOver_ = isHandingOver_;
        else
            reader_.OnNotify(notify);
        break;
    }
    case XCB_PROPERTY_NOTIFY: {
        const auto& notify = reinterpret_cast<const xcb_property_notify_event_t&>(event);
        owner_.OnPropertyChanged(notify);
        reader_.OnPropertyChanged(notify);
        break;
    }
    case XCB_DESTROY_NOTIFY:
        owner_.OnDestroyed(reinterpret_cast<const xcb_destroy_notify_event_t&>(event).window);
        break;
    default:
        break;
    }
}

void ClipboardThread::Wait()
{
    // Requests still in the buffer would never be answered while this thread sleeps.
    connection_->Flush();
    // Events already read from the socket are queued in memory, where poll wouldn't notice them.
    if (connection_->HasEvent())
        return;
    const bool isTimed = isHandingOver_ || !reader_.IsDone();
    // Rounded up: 0.3 ms left become 1 ms, where rounding down would give up too early.
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(deadline_ - Clock::now());
    if (isTimed && left <= 0ms) {
        // A late hand-over ends the thread; a late fetch is only given up, and the loop goes on.
        isOver_ = isHandingOver_;
        reader_.GiveUp();
        EndFetching();
        return;
    }
    pollfd sources[] = {{connection_->Socket(), POLLIN, 0}, {bell_, POLLIN, 0}};
    poll(sources, 2, isTimed ? static_cast<int>(left.count()) : -1);
    eventfd_t count;
    // Resets the bell, or the next poll would return at once. It doesn't block when only the
    // socket woke us.
    eventfd_read(bell_, &count);
}

} // namespace platform
