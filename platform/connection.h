#pragma once

#include <cstdint>
#include <cstdlib>
#include <map>
#include <memory>
#include <string>
#include <xcb/xcb.h>

// Only the files of this folder include this and other headers of the X server.
namespace platform {

struct FreeReply {
    void operator()(void* reply) const { std::free(reply); }
};
// What the server answers; null when it refused or is gone.
template<class T>
using Reply = std::unique_ptr<T, FreeReply>;

// A connection of our own to the X server, next to the host's. Requests that come too late, for a window that somebody
// has destroyed, only bring errors, which are dropped.
class Connection {
public:
    // The windows' one. Null without a display, and once the server is gone. Ask anew after every call of foreign code.
    static Connection* Get();
    static Connection* Open();
    static void Close();

    // Another one. Null when there is no server that can show our pictures.
    static std::unique_ptr<Connection> Make();
    ~Connection();
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    operator xcb_connection_t*() const { return server_; }
    // Another one for each connection: what the server made for one is worth nothing to the next.
    int Number() const { return number_; }
    bool IsLost() const { return xcb_connection_has_error(server_) != 0; }
    void Flush() const { xcb_flush(server_); }

    const xcb_screen_t& Screen() const { return *screen_; }
    xcb_window_t Root() const { return screen_->root; }
    // 32 bits a pixel, 0xFFRRGGBB in our byte order. The root window's may be another, so windows state depth, visual,
    // colormap and border colour.
    uint8_t Depth() const { return depth_; }
    xcb_visualid_t Visual() const { return visual_; }
    xcb_colormap_t Colormap() const { return colormap_; }

    // The next event without waiting; null: none. Errors are left out.
    std::shared_ptr<const xcb_generic_event_t> TakeEvent();
    // Whether one is here already, read together with some reply: then the socket won't tell of it.
    bool HasEvent();
    int Socket() const { return xcb_get_file_descriptor(server_); }

    // Asked of the server once.
    xcb_atom_t Atom(const char* name);
    // Null: the server doesn't have it, or is gone.
    const xcb_query_extension_reply_t* FindExtension(xcb_extension_t& extension) const;

private:
    explicit Connection(xcb_connection_t* server);
    bool Prepare(int screenNumber);
    bool FindVisual();
    bool FindVisual(uint8_t bits);

    xcb_connection_t* server_;
    int number_;
    const xcb_screen_t* screen_ = nullptr;
    uint8_t depth_ = 0;
    xcb_visualid_t visual_ = 0;
    xcb_colormap_t colormap_ = 0;
    xcb_generic_event_t* next_ = nullptr;
    std::map<std::string, xcb_atom_t, std::less<>> atoms_;
};

// Whether the server sent the event before it had seen the request. The numbers start anew after 2^32 requests.
inline bool IsBefore(const xcb_generic_event_t& event, unsigned int request)
{
    return static_cast<int32_t>(event.full_sequence - request) < 0;
}

} // namespace platform
