/*
 * Offers the clipboard's contents to other X programs. Offer prepares the items and asks for the
 * server's time; the claim itself follows in OnPropertyChanged, once that time arrives. From then
 * on OnRequest answers readers through Convert, which writes the data into a property of the
 * reader's window. Data too large for one request goes in pieces, each sent when the reader has
 * deleted the one before, so the events of properties and of destroyed windows must keep coming in
 * here.
 */
#include "platform/selection_owner.h"

#include "core/encoding.h"

#include <algorithm>

namespace platform {

void SelectionOwner::Offer(const ClipboardContents& contents, const YStringList& formats)
{
    items_.clear();
    const auto offerText = [this](const YString& text) {
        for (const char* const target : {"UTF8_STRING", "text/plain;charset=utf-8"})
            items_.push_back({connection_.Atom(target), text.ToUTF8(false)});
        items_.push_back({XCB_ATOM_STRING, text.ToNarrow(false)});
    };
    // Text is offered under several targets, a named format under its own name. Numbers from
    // FirstNamedFormat on are indexes into formats, so the first named one is formats[0]. Other
    // formats below that are left out.
    for (const auto& [format, bytes] : contents) {
        if (format == TextFormat)
            offerText(YEncoding::GetCodec("utf-16").Decode(bytes.Bytes()));
        else if (format == NarrowTextFormat)
            offerText(YString::InitFromBytes(bytes.Bytes()));
        else if (format >= FirstNamedFormat)
            items_.push_back({connection_.Atom(formats[format - FirstNamedFormat].ToStdString().c_str()), bytes});
    }
    // The server's time comes with any change of a property: a claim without it could win against a later one.
    isClaiming_ = true;
    // Appending nothing leaves the property as it is, but still brings a notification with the
    // time, and OnPropertyChanged goes on from there.
    xcb_change_property(connection_, XCB_PROP_MODE_APPEND, window_, connection_.Atom("TIMESTAMP"), XCB_ATOM_INTEGER, 32,
                        0, nullptr);
}

bool SelectionOwner::IsLostBy(const xcb_selection_clear_event_t& event) const
{
    // While a new claim is under way, the event can only concern the old one, and dropping would
    // throw away the new items. The signed difference survives the wrap of the server's 32-bit
    // milliseconds: owned since 0xFFFFFFF0 and lost at 0x10 gives 32, which is later. Events older
    // than the claim are ignored.
    return ownedSince_ != 0 && !isClaiming_ && event.selection == connection_.Atom("CLIPBOARD") &&
           static_cast<int32_t>(event.time - ownedSince_) >= 0;
}

// Transfers that have begun aren't ended here; they stay in the list until their last piece or the
// end of their reader.
void SelectionOwner::Drop()
{
    ownedSince_ = 0;
    items_.clear();
}

// Asks the clipboard manager to take over the contents, so that they outlast this program. True
// means only that the request was sent: the manager then fetches each target through OnRequest, so
// events must still be handled for a while.
bool SelectionOwner::HandOver()
{
    const xcb_atom_t manager = connection_.Atom("CLIPBOARD_MANAGER");
    const Reply<xcb_get_selection_owner_reply_t> owner(
        xcb_get_selection_owner_reply(connection_, xcb_get_selection_owner(connection_, manager), nullptr));
    if (!Owns() || !owner || owner->owner == XCB_NONE)
        return false;
    const xcb_atom_t property = connection_.Atom("SAVED");
    // The list tells the manager which targets to save. It has to be in place before the request
    // that names its property.
    PutAtoms(window_, property, XCB_ATOM_ATOM, GetTargets());
    xcb_convert_selection(connection_, window_, manager, connection_.Atom("SAVE_TARGETS"), property, ownedSince_);
    return true;
}

void SelectionOwner::OnPropertyChanged(const xcb_property_notify_event_t& event)
{
    if (isClaiming_ && event.window == window_ && event.atom == connection_.Atom("TIMESTAMP")) {
        isClaiming_ = false;
        // The claim and ownedSince_ must have the same time, since IsLostBy compares later events
        // with it and readers can ask for it as TIMESTAMP.
        ownedSince_ = event.time;
        xcb_set_selection_owner(connection_, window_, connection_.Atom("CLIPBOARD"), event.time);
    }
    // By deleting the property a reader asks for the next piece. The pieces written below are
    // reported here as well, as new values, and must not set off another.
    if (event.state != XCB_PROPERTY_DELETE)
        return;
    const auto transfer = std::find_if(transfers_.begin(), transfers_.end(), [&](const Transfer& each) {
        return each.reader == event.window && each.property == event.atom;
    });
    if (transfer == transfers_.end())
        return;
    // An empty piece is the last.
    const Item& item = transfer->item;
    // With pieces of 262144 bytes, 600000 bytes go as 262144, 262144 and 75712, and then 0. The
    // empty one is needed even when the last piece was full, since the reader knows the end by
    // nothing else.
    const int count = std::min(item.bytes.Size() - transfer->sent, GetLargestPiece());
    xcb_change_property(connection_, XCB_PROP_MODE_REPLACE, event.window, event.atom, item.target, 8,
                        static_cast<uint32_t>(count), item.bytes.Data() + transfer->sent);
    transfer->sent += count;
    // Erased last, because item refers into the transfer.
    if (count == 0)
        transfers_.erase(transfer);
}

void SelectionOwner::OnRequest(const xcb_selection_request_event_t& event)
{
    // Old programs name no property.
    const xcb_atom_t property = event.property != XCB_NONE ? event.property : event.target;
    xcb_selection_notify_event_t answer = {};
    answer.response_type = XCB_SELECTION_NOTIFY;
    answer.time = event.time;
    answer.requestor = event.requestor;
    answer.selection = event.selection;
    answer.target = event.target;
    // Convert has to finish before the notification is sent: the reader fetches the property as
    // soon as it hears of it. No property in the answer means a refusal.
    answer.property = Convert(event.requestor, event.target, property) ? property : XCB_NONE;
    xcb_send_event(connection_, 0, event.requestor, 0, reinterpret_cast<const char*>(&answer));
}

// A reader that is gone deletes no more properties, so its transfers would never come to their
// end.
void SelectionOwner::OnDestroyed(xcb_window_t window)
{
    transfers_.remove_if([=](const Transfer& transfer) { return transfer.reader == window; });
}

bool SelectionOwner::Convert(xcb_window_t reader, xcb_atom_t target, xcb_atom_t property)
{
    if (target == connection_.Atom("TARGETS")) {
        // GetTargets names only the data; the targets that describe the selection itself are added
        // for readers.
        std::vector<xcb_atom_t> targets = GetTargets();
        for (const char* const name : {"TARGETS", "MULTIPLE", "TIMESTAMP", "SAVE_TARGETS"})
            targets.push_back(connection_.Atom(name));
        PutAtoms(reader, property, XCB_ATOM_ATOM, targets);
        return true;
    }
    if (target == connection_.Atom("TIMESTAMP")) {
        PutAtoms(reader, property, XCB_ATOM_INTEGER, {ownedSince_});
        return true;
    }
    if (target == connection_.Atom("MULTIPLE")) {
        ConvertMany(reader, property);
        return true;
    }
    const auto item =
        std::find_if(items_.begin(), items_.end(), [=](const Item& each) { return each.target == target; });
    if (item == items_.end())
        return false;
    Put(reader, property, *item);
    return true;
}

// The property holds pairs of target and property; what can't be had loses its target.
void SelectionOwner::ConvertMany(xcb_window_t reader, xcb_atom_t property)
{
    // Counted in atoms of 32 bits, so at most 128 pairs are read.
    constexpr uint32_t Most = 256;
    const xcb_atom_t pairType = connection_.Atom("ATOM_PAIR");
    const auto request = xcb_get_property(connection_, 0, reader, property, pairType, 0, Most);
    const Reply<xcb_get_property_reply_t> reply(xcb_get_property_reply(connection_, request, nullptr));
    if (!reply || reply->format != 32)
        return;
    const auto* const first = static_cast<const xcb_atom_t*>(xcb_get_property_value(reply.get()));
    std::vector<xcb_atom_t> pairs(first, first + reply->value_len);
    // A single atom left at the end is no pair and stays as it is. MULTIPLE within MULTIPLE is
    // refused, as Convert would come back here and could do so without end.
    for (size_t i = 0; i + 1 < pairs.size(); i += 2) {
        if (pairs[i] == connection_.Atom("MULTIPLE") || !Convert(reader, pairs[i], pairs[i + 1]))
            pairs[i] = XCB_NONE;
    }
    // Written back over the request, so the reader sees by the cleared targets which conversions
    // failed.
    PutAtoms(reader, property, pairType, pairs);
}

void SelectionOwner::Put(xcb_window_t reader, xcb_atom_t property, const Item& item)
{
    const auto size = static_cast<uint32_t>(item.bytes.Size());
    if (item.bytes.Size() <= GetLargestPiece()) {
        xcb_change_property(connection_, XCB_PROP_MODE_REPLACE, reader, property, item.target, 8, size,
                            item.bytes.Data());
        return;
    }
    const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE | XCB_EVENT_MASK_STRUCTURE_NOTIFY;
    // Before the property is written, or the reader's first deletion could be missed and the
    // transfer would never move. Property changes drive the pieces, structure events tell of the
    // window's end. The mask counts for this connection only and leaves the reader's own alone.
    xcb_change_window_attributes(connection_, reader, XCB_CW_EVENT_MASK, &events);
    transfers_.push_back({reader, property, item});
    // Type INCR announces pieces instead of data, with the whole size as its value. No data goes
    // out until the reader deletes this property.
    PutAtoms(reader, property, connection_.Atom("INCR"), {size});
}

void SelectionOwner::PutAtoms(xcb_window_t window, xcb_atom_t property, xcb_atom_t type,
                              const std::vector<xcb_atom_t>& atoms)
{
    xcb_change_property(connection_, XCB_PROP_MODE_REPLACE, window, property, type, 32,
                        static_cast<uint32_t>(atoms.size()), atoms.data());
}

std::vector<xcb_atom_t> SelectionOwner::GetTargets() const
{
    std::vector<xcb_atom_t> targets;
    for (const Item& item : items_)
        targets.push_back(item.target);
    return targets;
}

// The server's limit counts units of 4 bytes, so twice the number is half the limit in bytes and
// leaves room for the request's header. A limit of 65535 units gives 131070 bytes; larger ones are
// capped at 262144, which keeps single requests short.
int SelectionOwner::GetLargestPiece() const
{
    return static_cast<int>(std::min<uint32_t>(xcb_get_maximum_request_length(connection_) * 2, 1 << 18));
}

} // namespace platform
