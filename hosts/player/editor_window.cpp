/*
 * Shows the plug-in's editor in a bare XCB window while a second thread feeds a looping sound to
 * the same instance. ShowEditor asks the plug-in for the editor's size, makes a window of that
 * size, activates the plug-in and hands it the window's number as parent. The calling thread then
 * alternates between reading the window's events and giving the editor idle time, until the window
 * is closed or the connection breaks. The sound thread has to end before the plug-in is
 * deactivated, which the inner scope sees to.
 */
#include "hosts/player/editor_window.h"

#include "hosts/player/vst2_instance.h"
#include "streams/audio_sample.h"

#include <array>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <stdexcept>
#include <string_view>
#include <thread>
#include <xcb/xcb.h>

namespace {

constexpr int BlockLength = 512;
constexpr auto IdlePeriod = std::chrono::milliseconds(16);

// XCB allocates replies and events with malloc, so they go back through std::free. For a null
// pointer the deleter isn't called.
template<class Reply>
std::unique_ptr<Reply, decltype(&std::free)> Own(Reply* reply)
{
    return {reply, &std::free};
}

class Window {
public:
    Window(int width, int height) : server_(xcb_connect(nullptr, nullptr))
    {
        // xcb_connect reports failure through the connection's state, not through null, and even a
        // failed connection must be disconnected. The destructor doesn't run when the constructor
        // throws, so that happens here.
        if (xcb_connection_has_error(server_)) {
            xcb_disconnect(server_);
            throw std::runtime_error("There is no desktop to show the editor on.");
        }
        const xcb_screen_t* const screen = xcb_setup_roots_iterator(xcb_get_setup(server_)).data;
        window_ = xcb_generate_id(server_);
        xcb_create_window(server_, XCB_COPY_FROM_PARENT, window_, screen->root, 0, 0, static_cast<uint16_t>(width),
                          static_cast<uint16_t>(height), 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT,
                          XCB_CW_BACK_PIXEL, &screen->black_pixel);
        constexpr std::string_view Title = "YCrestura";
        xcb_change_property(server_, XCB_PROP_MODE_REPLACE, window_, XCB_ATOM_WM_NAME, XCB_ATOM_STRING, 8, Title.size(),
                            Title.data());
        // Once this atom stands in WM_PROTOCOLS, the window manager asks by message to close the
        // window instead of cutting the connection.
        closing_ = GetAtom("WM_DELETE_WINDOW");
        xcb_change_property(server_, XCB_PROP_MODE_REPLACE, window_, GetAtom("WM_PROTOCOLS"), XCB_ATOM_ATOM, 32, 1,
                            &closing_);
        xcb_map_window(server_, window_);
        // Requests wait in a buffer until they are flushed. The plug-in may use the window's
        // number over another connection, so the server must have seen it.
        xcb_flush(server_);
    }
    ~Window() { xcb_disconnect(server_); }
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    uintptr_t GetNumber() const { return window_; }
    void SetSize(int width, int height)
    {
        const uint32_t size[] = {static_cast<uint32_t>(width), static_cast<uint32_t>(height)};
        xcb_configure_window(server_, window_, XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT, size);
        xcb_flush(server_);
    }
    bool IsOpen()
    {
        // Takes whatever events are waiting, without blocking, and drops those that aren't the
        // request to close.
        while (const auto event = Own(xcb_poll_for_event(server_))) {
            const auto& message = reinterpret_cast<const xcb_client_message_event_t&>(*event);
            // The highest bit marks events that another client sent, as a window manager does: 161
            // & 0x7F gives 33, the client message.
            if ((event->response_type & 0x7F) == XCB_CLIENT_MESSAGE && message.data.data32[0] == closing_)
                return false;
        }
        return !xcb_connection_has_error(server_);
    }

private:
    xcb_atom_t GetAtom(std::string_view name)
    {
        const auto request = xcb_intern_atom(server_, 0, static_cast<uint16_t>(name.size()), name.data());
        const auto reply = Own(xcb_intern_atom_reply(server_, request, nullptr));
        return reply ? reply->atom : xcb_atom_t{XCB_ATOM_NONE};
    }

    xcb_connection_t* server_;
    xcb_window_t window_ = 0;
    xcb_atom_t closing_ = XCB_ATOM_NONE;
};

void PlayAgainAndAgain(const std::stop_token& stop, VST2Instance& plugin, const YAudioSampleData& sound)
{
    const std::chrono::duration<double> blockTime(BlockLength / sound.GetSampleRate());
    auto due = std::chrono::steady_clock::now();
    int place = 0;
    while (!stop.stop_requested()) {
        // Cleared for each block, so the second channel of a mono sound stays silent. Two channels
        // are the most that fit.
        std::array<std::array<float, BlockLength>, 2> in = {};
        std::array<std::array<float, BlockLength>, 2> out = {};
        for (int i = 0; i < BlockLength; ++i) {
            for (int channel = 0; channel < sound.GetChannels(); ++channel)
                in[static_cast<size_t>(channel)][static_cast<size_t>(i)] = sound.GetChannel(channel)[place];
            // A block can run over the end of the sound into its beginning. The sound mustn't be
            // empty, or this divides by zero.
            place = (place + 1) % sound.GetLength();
        }
        float* inputs[] = {in[0].data(), in[1].data()};
        float* outputs[] = {out[0].data(), out[1].data()};
        plugin.Process(inputs, outputs, BlockLength);
        // Counting on from the last due time, not from now, keeps the average pace: after a late
        // block the next waits are shorter.
        due += std::chrono::duration_cast<std::chrono::steady_clock::duration>(blockTime);
        std::this_thread::sleep_until(due);
    }
}

} // namespace

void ShowEditor(VST2Instance& plugin, const YAudioSampleData& sound)
{
    vst2::EditorRectangle* size = nullptr;
    if (!plugin.Dispatch(vst2::GetEditorRectangle, 0, 0, &size) || !size)
        throw std::runtime_error("The plug-in has no editor.");
    Window window(size->right - size->left, size->bottom - size->top);
    // The function refers to the local window, so it is taken away again before the window goes.
    plugin.onResize = [&window](int width, int height) { window.SetSize(width, height); };

    plugin.Dispatch(vst2::SetSampleRate, 0, 0, nullptr, static_cast<float>(sound.GetSampleRate()));
    plugin.Dispatch(vst2::SetBlockSize, 0, BlockLength);
    plugin.SetChannels(sound.GetChannels());
    plugin.Dispatch(vst2::SetActive, 0, 1);
    {
        // At the end of this block the jthread requests a stop and joins, so no sound is being
        // processed when the plug-in is deactivated below.
        const std::jthread playing([&](const std::stop_token& stop) { PlayAgainAndAgain(stop, plugin, sound); });
        plugin.Dispatch(vst2::OpenEditor, 0, 0, reinterpret_cast<void*>(window.GetNumber()));
        while (window.IsOpen()) {
            plugin.Dispatch(vst2::EditorIdle);
            std::this_thread::sleep_for(IdlePeriod);
        }
        // The window still exists here, so the editor can take its own windows out of it in order.
        plugin.Dispatch(vst2::CloseEditor);
    }
    plugin.Dispatch(vst2::SetActive, 0, 0);
    plugin.onResize = nullptr;
}
