#pragma once

#include "platform/clipboard_store.h"
#include "platform/connection.h"

#include <vector>

namespace platform {

// Fetches what another program has copied: text, and the formats that were registered here.
class SelectionReader {
public:
    SelectionReader(Connection& connection, xcb_window_t window) : connection_(connection), window_(window) {}

    void Start(const YStringList& formats);
    void GiveUp() { asked_ = XCB_NONE; }
    bool IsDone() const { return asked_ == XCB_NONE; }
    ClipboardContents TakeContents() { return std::move(contents_); }

    void OnNotify(const xcb_selection_notify_event_t& event);
    void OnPropertyChanged(const xcb_property_notify_event_t& event);

private:
    struct Target {
        xcb_atom_t atom;
        uint32_t format;
    };
    struct Property {
        xcb_atom_t type;
        std::vector<uint8_t> bytes;
    };

    void Ask(xcb_atom_t target);
    void AskNext();
    void ChooseTargets(const Property& offered);
    void Store(const std::vector<uint8_t>& bytes);
    Property TakeProperty();

    Connection& connection_;
    const xcb_window_t window_;
    YStringList formats_;
    xcb_atom_t asked_ = XCB_NONE;
    // Another one for each start: answers to the one before, perhaps of another owner, still come.
    xcb_atom_t property_ = XCB_NONE;
    char start_ = '0';
    std::vector<Target> wanted_; // the last is asked for next
    uint32_t format_ = 0;
    bool comesInPieces_ = false;
    std::vector<uint8_t> pieces_;
    ClipboardContents contents_;
};

} // namespace platform
