/*
 * Takes in files dragged from other programs, as the receiving side of the XDND protocol.
 * OnMessage sorts the client messages: entering notes the source and whether it offers files, each
 * position is answered with a yes or no, and a drop asks for the data. The data comes later as a
 * selection event, which OnData parses, confirms to the source and hands to the window's client.
 * source_ ties these steps together: positions and drops from another source are ignored.
 */
#include "platform/dropped_files.h"

#include "core/characters.h"
#include "platform/connection.h"

#include <algorithm>
#include <span>

namespace platform {
namespace {

constexpr char ListType[] = "text/uri-list";
constexpr char Selection[] = "XdndSelection";

std::string Unescape(std::string_view text)
{
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        // A percent sign without two hexadecimal digits behind it stays as it is: "a%20b" becomes
        // "a b", but "50%" doesn't change.
        const bool escaped =
            text[i] == '%' && i + 2 < text.size() && DigitValue(text[i + 1]) < 16 && DigitValue(text[i + 2]) < 16;
        if (!escaped) {
            result += text[i];
            continue;
        }
        result += static_cast<char>(DigitValue(text[i + 1]) * 16 + DigitValue(text[i + 2]));
        i += 2;
    }
    return result;
}

Reply<xcb_get_property_reply_t> TakeProperty(Connection& desktop, xcb_window_t window, xcb_atom_t property, bool remove)
{
    // Counted in units of four bytes, so this asks for just under 2 GB, and the property comes in
    // one piece. With `remove` the server deletes it once it has been read to its end.
    constexpr uint32_t Everything = 0x1FFFFFFF;
    const auto request = xcb_get_property(desktop, remove, window, property, XCB_ATOM_ANY, 0, Everything);
    return Reply<xcb_get_property_reply_t>(xcb_get_property_reply(desktop, request, nullptr));
}

} // namespace

DroppedFiles& DroppedFiles::Get()
{
    static DroppedFiles* const files = new DroppedFiles;
    return *files;
}

YStringList DroppedFiles::ParseAddresses(std::string_view list)
{
    constexpr std::string_view Scheme = "file:";
    YStringList paths;
    while (!list.empty()) {
        // The length of 3 is needed, since the set would otherwise end before its zero. A line
        // ending in "\r\n" is followed by an empty one, which the test of the scheme drops.
        const size_t end = std::min(list.find_first_of(std::string_view("\r\n\0", 3)), list.size());
        std::string_view line = list.substr(0, end);
        list.remove_prefix(std::min(end + 1, list.size()));
        if (!line.starts_with(Scheme))
            continue;
        line.remove_prefix(Scheme.size());
        if (line.starts_with("//")) // the computer's name, usually left out
            line.remove_prefix(std::min(line.find('/', 2), line.size()));
        // Escapes stand for bytes, not characters: %C3%A4 has to become two bytes before they are
        // read as one UTF-8 letter.
        if (!line.empty())
            paths.Add(YString::FromUTF8(Unescape(line)));
    }
    return paths;
}

bool DroppedFiles::OnMessage(const xcb_client_message_event_t& event, Window::Record& window)
{
    Connection& desktop = *Connection::Get();
    if (event.type == desktop.Atom("XdndEnter"))
        OnEnter(event);
    else if (event.type == desktop.Atom("XdndPosition"))
        OnPosition(event, window);
    else if (event.type == desktop.Atom("XdndLeave"))
        source_ = XCB_WINDOW_NONE;
    else if (event.type == desktop.Atom("XdndDrop"))
        OnDrop(event, window);
    else
        return false;
    return true;
}

// The first three forms of the data come with the message; a source that has more keeps a list.
void DroppedFiles::OnEnter(const xcb_client_message_event_t& event)
{
    Connection& desktop = *Connection::Get();
    const auto& data = event.data.data32;
    source_ = data[0];
    const xcb_atom_t wanted = desktop.Atom(ListType);
    // Values 2 to 4 hold the three forms; bit 0 of value 1 says that there are more.
    hasFiles_ = std::ranges::count(std::span(data).subspan(2), wanted) > 0;
    if (hasFiles_ || !(data[1] & 1))
        return;
    const auto types = TakeProperty(desktop, source_, desktop.Atom("XdndTypeList"), false);
    // Only with format 32 does value_len count atoms.
    if (types && types->format == 32) {
        const std::span list(static_cast<const xcb_atom_t*>(xcb_get_property_value(types.get())), types->value_len);
        hasFiles_ = std::ranges::count(list, wanted) > 0;
    }
}

void DroppedFiles::OnPosition(const xcb_client_message_event_t& event, const Window::Record& window)
{
    const auto& data = event.data.data32;
    if (data[0] != source_)
        return;
    // One value holds both coordinates, x in the upper half. The casts keep the sign, for screens
    // left of or above the origin: 0xFFF60014 is -10, 20.
    place_ = {static_cast<int16_t>(data[2] >> 16), static_cast<int16_t>(data[2])};
    // A refusal is sent too, because the source waits for a status before it sends its next
    // position.
    const bool accepted = hasFiles_ && window.acceptsFiles;
    Answer("XdndStatus", window.native.Id(), accepted, accepted ? Connection::Get()->Atom("XdndActionCopy") : 0);
}

void DroppedFiles::OnDrop(const xcb_client_message_event_t& event, const Window::Record& window)
{
    Connection& desktop = *Connection::Get();
    const auto& data = event.data.data32;
    if (data[0] != source_)
        return;
    // This only asks for the data, with the time of the drop; the source's answer reaches OnData
    // through the property named here.
    if (hasFiles_ && window.acceptsFiles)
        xcb_convert_selection(desktop, window.native.Id(), desktop.Atom(Selection), desktop.Atom(ListType),
                              desktop.Atom(Selection), data[2]);
    else
        Answer("XdndFinished", window.native.Id(), false);
}

void DroppedFiles::OnData(const xcb_selection_notify_event_t& event)
{
    // The window may have gone between the request and its answer, so it's looked up anew.
    Window::Record* const window = InputState::Get().Find(event.requestor);
    Connection* const desktop = Connection::Get();
    if (!window || !desktop || event.selection != desktop->Atom(Selection) || !source_)
        return;
    YStringList paths;
    // No property means that the source couldn't deliver; the list then stays empty and the source
    // is told of a failure.
    const auto data = event.property ? TakeProperty(*desktop, event.requestor, event.property, true) : nullptr;
    if (data && data->format == 8)
        paths = ParseAddresses({static_cast<const char*>(xcb_get_property_value(data.get())), data->value_len});
    // The source waits for this answer, and the handler may take its time.
    Answer("XdndFinished", event.requestor, !paths.IsEmpty());
    // Cleared before the handler runs, so that a drag that begins meanwhile isn't forgotten
    // afterwards.
    source_ = XCB_WINDOW_NONE;
    const YRect area = window->window.GetScreenRect();
    if (!paths.IsEmpty())
        window->client.OnFilesDropped({place_.x - area.left, place_.y - area.top}, paths);
}

void DroppedFiles::Answer(const char* message, uint32_t window, bool accepted, uint32_t value4) const
{
    Connection& desktop = *Connection::Get();
    xcb_client_message_event_t answer = {};
    answer.response_type = XCB_CLIENT_MESSAGE;
    answer.format = 32;
    answer.window = source_;
    answer.type = desktop.Atom(message);
    answer.data.data32[0] = window;
    answer.data.data32[1] = accepted;
    // The two answers keep the action in different places. XdndStatus has it in value 4, with an
    // empty rectangle in values 2 and 3; XdndFinished has it in value 2 and passes no value4,
    // which tells them apart here.
    if (accepted)
        answer.data.data32[2] = value4 ? 0 : desktop.Atom("XdndActionCopy");
    answer.data.data32[4] = value4;
    xcb_send_event(desktop, 0, source_, XCB_EVENT_MASK_NO_EVENT, reinterpret_cast<const char*>(&answer));
    desktop.Flush();
}

} // namespace platform
