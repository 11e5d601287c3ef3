#pragma once

#include "platform/clipboard_store.h"
#include "platform/connection.h"

#include <list>
#include <vector>

namespace platform {

// Answers the programs that want to paste what was copied here.
class SelectionOwner {
public:
    SelectionOwner(Connection& connection, xcb_window_t window) : connection_(connection), window_(window) {}

    void Offer(const ClipboardContents& contents, const YStringList& formats);
    bool Owns() const { return isClaiming_ || ownedSince_ != 0; }
    bool IsClaiming() const { return isClaiming_; }
    // Another program copied something.
    bool IsLostBy(const xcb_selection_clear_event_t& event) const;
    void Drop();

    // Asks the desktop's clipboard manager to keep the contents. False when there is none.
    bool HandOver();

    void OnPropertyChanged(const xcb_property_notify_event_t& event);
    void OnRequest(const xcb_selection_request_event_t& event);
    void OnDestroyed(xcb_window_t window);

private:
    struct Item {
        xcb_atom_t target;
        YSharedBufferPtr bytes;
    };
    // What is too large for one request goes in pieces; the reader deletes each when it has it.
    struct Transfer {
        xcb_window_t reader;
        xcb_atom_t property;
        Item item;
        int sent = 0;
    };

    bool Convert(xcb_window_t reader, xcb_atom_t target, xcb_atom_t property);
    void ConvertMany(xcb_window_t reader, xcb_atom_t property);
    void Put(xcb_window_t reader, xcb_atom_t property, const Item& item);
    void PutAtoms(xcb_window_t window, xcb_atom_t property, xcb_atom_t type, const std::vector<xcb_atom_t>& atoms);
    std::vector<xcb_atom_t> GetTargets() const;
    int GetLargestPiece() const;

    Connection& connection_;
    const xcb_window_t window_;
    std::vector<Item> items_;
    std::list<Transfer> transfers_;
    xcb_timestamp_t ownedSince_ = 0;
    bool isClaiming_ = false;
};

} // namespace platform
