/*
 * Plays the source of an X drag and drop over a connection of its own. The constructor makes a
 * window that owns the XdndSelection. Drop then sends the three messages of a drag and takes turns
 * between the event loop of the target and Serve, until two answers have come or the rounds run
 * out. Serve hands over the file list when asked for it, and the last answer it sees decides what
 * Drop returns.
 */
#pragma once

#include "platform/connection.h"
#include "platform/event_loop.h"
#include "platform/window_record.h"

#include <array>
#include <chrono>
#include <cstring>
#include <memory>
#include <thread>

// Another program, from which somebody drags files.
class FileManager {
public:
    FileManager() : desktop_(platform::Connection::Make())
    {
        // It is not mapped, as it only serves as an address. It needs no event mask either: what
        // is sent with an empty mask goes to the client that made the window.
        xcb_create_window(*desktop_, XCB_COPY_FROM_PARENT, window_, desktop_->Root(), 0, 0, 1, 1, 0,
                          XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, 0, nullptr);
        // The server sends requests for the data to the owner of the selection, so without this
        // Serve would never be asked for the files.
        xcb_set_selection_owner(*desktop_, window_, desktop_->Atom("XdndSelection"), XCB_CURRENT_TIME);
    }

    // On a window of ours, at a place on the screen. Answers whether it takes them.
    bool Drop(const platform::Window& window, YPoint place, const char* files)
    {
        // The window must be one that Find knows, as its record is used at once.
        const uint32_t target = platform::InputState::Get().Find(window)->native.Id();
        // The high byte is the protocol version, 5. The lowest bit stays 0: the types stand in the
        // message itself, not in a property.
        Send("XdndEnter", target, {5u << 24, desktop_->Atom("text/uri-list")});
        // x goes into the upper 16 bits and y into the lower: 300, 200 becomes 19661000. A
        // negative y would overwrite x.
        Send("XdndPosition", target,
             {0, static_cast<uint32_t>(place.x << 16 | place.y), 0, desktop_->Atom("XdndActionCopy")});
        Send("XdndDrop", target, {});
        answers_ = 0;
        // One answer belongs to the position and one to the drop; entering gets none. With a
        // millisecond of sleep per round it gives up after two seconds at the earliest.
        for (int i = 0; i < 2000 && answers_ < 2; ++i) {
            platform::EventLoop::Get().Serve();
            Serve(files);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return isAccepted_;
    }

private:
    void Send(const char* message, uint32_t target, std::array<uint32_t, 4> data)
    {
        xcb_client_message_event_t event = {};
        event.response_type = XCB_CLIENT_MESSAGE;
        event.format = 32;
        event.window = target;
        event.type = desktop_->Atom(message);
        // The first word names the source, so that the target knows where to send its answers.
        event.data.data32[0] = window_;
        std::copy(data.begin(), data.end(), event.data.data32 + 1);
        xcb_send_event(*desktop_, 0, target, 0, reinterpret_cast<const char*>(&event));
        desktop_->Flush();
    }
    // Hands the data over, and notes how the target answered the last message.
    void Serve(const char* files)
    {
        while (const auto event = desktop_->TakeEvent()) {
            // The top bit marks events that another client sent, as these answers are; without the
            // mask they would match no type.
            const int type = event->response_type & 0x7F;
            answers_ += type == XCB_CLIENT_MESSAGE;
            // In the answer to the position this bit says that the target would take the drop, in
            // the one to the drop that it did. The later one wins.
            if (type == XCB_CLIENT_MESSAGE)
                isAccepted_ = reinterpret_cast<const xcb_client_message_event_t&>(*event).data.data32[1] & 1;
            if (type != XCB_SELECTION_REQUEST)
                continue;
            const auto& request = reinterpret_cast<const xcb_selection_request_event_t&>(*event);
            // The data must be in place before the notification below, on which the target reads
            // it. The length leaves out the closing zero.
            xcb_change_property(*desktop_, XCB_PROP_MODE_REPLACE, request.requestor, request.property, request.target,
                                8, static_cast<uint32_t>(std::strlen(files)), files);
            xcb_selection_notify_event_t answer = {};
            answer.response_type = XCB_SELECTION_NOTIFY;
            answer.requestor = request.requestor;
            answer.selection = request.selection;
            answer.target = request.target;
            answer.property = request.property;
            xcb_send_event(*desktop_, 0, request.requestor, 0, reinterpret_cast<const char*>(&answer));
            desktop_->Flush();
        }
    }

    const std::unique_ptr<platform::Connection> desktop_;
    const xcb_window_t window_ = xcb_generate_id(*desktop_);
    int answers_ = 0;
    bool isAccepted_ = false;
};
