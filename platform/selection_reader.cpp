/*
 * Pastes through a chain of requests to the clipboard's owner, driven by events. Start asks for
 * the list of targets; OnNotify takes the answer, queues those wanted and asks for them one after
 * another. Contents too large for one answer come through OnPropertyChanged instead and are put
 * together in pieces_. One start uses the same property for all its requests, so the next may go
 * out only when the last answer is taken or refused. An empty queue sets asked_ to XCB_NONE, which
 * ends the reading.
 */
#include "platform/selection_reader.h"

#include "core/encoding.h"

#include <algorithm>
#include <cstring>
#include <string>

namespace platform {

namespace {

constexpr size_t Longest = 64 << 20; // larger texts are nothing that anybody pastes here

} // namespace

void SelectionReader::Start(const YStringList& formats)
{
    formats_ = formats;
    contents_.clear();
    wanted_.clear();
    // Ten names in turn: the first start uses PASTED1, the ninth PASTED9, the tenth PASTED0.
    start_ = start_ == '9' ? '0' : static_cast<char>(start_ + 1);
    property_ = connection_.Atom((std::string("PASTED") + start_).c_str());
    Ask(connection_.Atom("TARGETS"));
}

void SelectionReader::Ask(xcb_atom_t target)
{
    asked_ = target;
    comesInPieces_ = false;
    pieces_.clear();
    xcb_convert_selection(connection_, window_, connection_.Atom("CLIPBOARD"), target, property_, XCB_CURRENT_TIME);
}

void SelectionReader::AskNext()
{
    if (wanted_.empty()) {
        asked_ = XCB_NONE;
        return;
    }
    // Taken from the back, so named formats are asked for before the text that was queued first.
    const Target next = wanted_.back();
    wanted_.pop_back();
    format_ = next.format;
    Ask(next.atom);
}

void SelectionReader::OnNotify(const xcb_selection_notify_event_t& event)
{
    const bool isLate = event.property != XCB_NONE && event.property != property_;
    if (event.target != asked_ || comesInPieces_ || isLate)
        return;
    // Refused: this format is left out. If it was the list of targets, nothing is queued and the
    // reading ends without contents.
    if (event.property == XCB_NONE) {
        AskNext();
        return;
    }
    const Property property = TakeProperty();
    if (asked_ == connection_.Atom("TARGETS")) {
        ChooseTargets(property);
        AskNext();
    } else if (property.type == connection_.Atom("INCR")) {
        comesInPieces_ = true; // taking the property asked for the first
    } else {
        Store(property.bytes);
        AskNext();
    }
}

void SelectionReader::OnPropertyChanged(const xcb_property_notify_event_t& event)
{
    if (!comesInPieces_ || event.window != window_ || event.state != XCB_PROPERTY_NEW_VALUE || event.atom != property_)
        return;
    // An empty piece is the last.
    const std::vector<uint8_t> piece = TakeProperty().bytes;
    // Checked before adding, so the last piece kept may go beyond Longest. Later ones are still
    // taken, since the owner waits for each deletion, but they are dropped, and nothing is stored
    // at the end.
    const bool isTooLong = pieces_.size() > Longest;
    if (!piece.empty()) {
        if (!isTooLong)
            pieces_.insert(pieces_.end(), piece.begin(), piece.end());
        return;
    }
    if (!isTooLong)
        Store(pieces_);
    AskNext();
}

void SelectionReader::ChooseTargets(const Property& offered)
{
    const auto isOffered = [&](xcb_atom_t atom) {
        // Whole atoms only: of 10 bytes, those at 0 and 4 are compared and the last two ignored.
        for (size_t i = 0; i + sizeof atom <= offered.bytes.size(); i += sizeof atom) {
            if (std::memcmp(&offered.bytes[i], &atom, sizeof atom) == 0)
                return true;
        }
        return false;
    };
    const xcb_atom_t text = connection_.Atom("UTF8_STRING");
    if (isOffered(text))
        wanted_.push_back({text, TextFormat});
    else if (isOffered(XCB_ATOM_STRING))
        wanted_.push_back({XCB_ATOM_STRING, NarrowTextFormat});
    for (int i = 0; i < formats_.Count(); ++i) {
        const xcb_atom_t atom = connection_.Atom(formats_[i].ToStdString().c_str());
        // The number follows the place in formats_: the third name becomes FirstNamedFormat + 2.
        if (isOffered(atom))
            wanted_.push_back({atom, FirstNamedFormat + static_cast<uint32_t>(i)});
    }
}

void SelectionReader::Store(const std::vector<uint8_t>& bytes)
{
    YSharedBufferPtr buffer(bytes.data(), static_cast<int64_t>(bytes.size()));
    if (format_ == TextFormat) {
        const YString text = YEncoding::GetCodec("utf-8").Decode(buffer.Bytes());
        const YSharedBufferPtr wide = text.ToWide(true);
        buffer = YSharedBufferPtr(wide.Data(), wide.Size()); // a copy: the text's own bytes go with it
    }
    contents_[format_] = buffer;
}

SelectionReader::Property SelectionReader::TakeProperty()
{
    // The 1 deletes the property once it is read to its end, which also asks for the next piece.
    // The length counts units of four bytes, hence Longest / 4.
    const auto request =
        xcb_get_property(connection_, 1, window_, property_, XCB_GET_PROPERTY_TYPE_ANY, 0, Longest / 4);
    const Reply<xcb_get_property_reply_t> reply(xcb_get_property_reply(connection_, request, nullptr));
    if (!reply)
        return {XCB_NONE, {}};
    const auto* const bytes = static_cast<const uint8_t*>(xcb_get_property_value(reply.get()));
    return {reply->type, {bytes, bytes + xcb_get_property_value_length(reply.get())}};
}

} // namespace platform
