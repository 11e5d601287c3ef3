#pragma once

#include "platform/clipboard_store.h"
#include "platform/connection.h"
#include "platform/selection_owner.h"
#include "platform/selection_reader.h"
#include "platform/threads.h"

#include <atomic>
#include <chrono>

namespace platform {

// The desktop keeps no data: who copied something answers every program that pastes it, also when its editor is closed.
// And what others copied is fetched here in advance: the owner is often the host, whose thread is inside our call when
// somebody pastes.
class ClipboardThread {
public:
    // Null without a display, or when the system refuses it.
    static std::unique_ptr<ClipboardThread> Start(ClipboardStore& store);
    // Lets the desktop's clipboard manager keep what was copied.
    ~ClipboardThread();
    ClipboardThread(const ClipboardThread&) = delete;
    ClipboardThread& operator=(const ClipboardThread&) = delete;

    void Claim() { Order(claims_); }
    void Fetch() { Order(fetches_); }

private:
    using Clock = std::chrono::steady_clock;

    ClipboardThread(ClipboardStore& store, std::unique_ptr<Connection> connection);
    void Order(std::atomic<bool>& order);
    void Run();
    void FollowOrders();
    void StartFetching();
    void EndFetching();
    void HandleEvents();
    void Handle(const xcb_generic_event_t& event);
    void ListenToOwners();
    void OnNewOwner(xcb_window_t owner);
    void Wait();

    ClipboardStore& store_;
    const std::unique_ptr<Connection> connection_;
    const xcb_window_t window_;
    SelectionOwner owner_;
    SelectionReader reader_;
    Thread thread_;
    const int bell_; // wakes the thread
    std::atomic<bool> claims_ = false;
    std::atomic<bool> fetches_ = false;
    std::atomic<bool> ends_ = false;
    int offeredCopy_ = 0;
    uint8_t ownerEvent_ = 0; // tells of each new owner; 0 on servers that can't
    bool isHandingOver_ = false;
    bool isOver_ = false;
    Clock::time_point deadline_ = Clock::time_point::max(); // of fetching or of handing over
};

} // namespace platform
