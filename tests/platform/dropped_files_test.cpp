#include "platform/connection.h"
#include "platform/dropped_files.h"
#include "platform/event_loop.h"
#include "tests/support/desktop.h"

#include <array>
#include <cstring>
#include <gtest/gtest.h>
#include <memory>
#include <thread>

using namespace platform;

namespace {

class DropTarget final : public WindowClient {
public:
    bool OnInput(const InputEvent&) override { return false; }
    void OnPaint(const YRect&) override {}
    void OnResized(int, int) override {}
    void OnFocus(bool, Window*) override {}
    void OnCaptureLost() override {}
    void OnPointerLeft() override {}
    void OnCloseAsked() override {}
    void OnFilesDropped(const YPoint& point, const YStringList& paths) override
    {
        place = point;
        files = paths;
    }
    void OnGone() override {}

    YPoint place;
    YStringList files;
    Window window{*this, "target", {100, 100, 299, 299}, false};
};

// Another program, from which somebody drags files.
class FileManager {
public:
    FileManager() : desktop_(Connection::Make())
    {
        xcb_create_window(*desktop_, XCB_COPY_FROM_PARENT, window_, desktop_->Root(), 0, 0, 1, 1, 0,
                          XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, 0, nullptr);
        xcb_set_selection_owner(*desktop_, window_, desktop_->Atom("XdndSelection"), XCB_CURRENT_TIME);
    }

    void Send(const char* message, uint32_t target, std::array<uint32_t, 4> data)
    {
        xcb_client_message_event_t event = {};
        event.response_type = XCB_CLIENT_MESSAGE;
        event.format = 32;
        event.window = target;
        event.type = desktop_->Atom(message);
        event.data.data32[0] = window_;
        std::copy(data.begin(), data.end(), event.data.data32 + 1);
        xcb_send_event(*desktop_, 0, target, 0, reinterpret_cast<const char*>(&event));
        desktop_->Flush();
    }
    // Hands the data over, and notes how the target answered the last message.
    void Serve(const char* files)
    {
        while (const auto event = desktop_->TakeEvent()) {
            const int type = event->response_type & 0x7F;
            answers += type == XCB_CLIENT_MESSAGE;
            if (type == XCB_CLIENT_MESSAGE)
                accepted = reinterpret_cast<const xcb_client_message_event_t&>(*event).data.data32[1] & 1;
            if (type != XCB_SELECTION_REQUEST)
                continue;
            const auto& request = reinterpret_cast<const xcb_selection_request_event_t&>(*event);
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
    uint32_t Atom(const char* name) { return desktop_->Atom(name); }

    int answers = 0;
    bool accepted = false;

private:
    std::unique_ptr<Connection> desktop_;
    const xcb_window_t window_ = xcb_generate_id(*desktop_);
};

} // namespace

TEST(DroppedFiles, AreReadFromAListOfAddresses)
{
    const YStringList paths =
        DroppedFiles::ParseAddresses("# a comment\r\nfile:///tmp/a%20b%C3%B6.wav\r\n"
                                     "file://computer/home/x%2\r\nhttps://example.org/y\r\nfile:/z");
    EXPECT_EQ(paths.Join("|"), YString::FromUTF8("/tmp/a b\u00F6.wav|/home/x%2|/z"));
}

TEST(DroppedFiles, ComeFromOtherPrograms)
{
    Desktop desktop;
    EventLoop& loop = EventLoop::Get();
    loop.Open();
    {
        DropTarget target;
        FileManager source;
        const auto drop = [&] {
            const uint32_t id = InputState::Get().Find(target.window)->native.Id();
            source.Send("XdndEnter", id, {5u << 24, source.Atom("text/uri-list")});
            source.Send("XdndPosition", id, {0, 110 << 16 | 120, 0, source.Atom("XdndActionCopy")});
            source.Send("XdndDrop", id, {});
            for (int i = 0; i < 2000 && source.answers < 2; ++i) {
                loop.Serve();
                source.Serve("file:///tmp/a.wav\r\nfile:///tmp/b.wav\r\n");
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
            source.answers = 0;
        };
        target.window.Show(Window::Dialog);
        drop();
        EXPECT_FALSE(source.accepted);
        target.window.AcceptFiles(true);
        drop();
        EXPECT_TRUE(source.accepted);
        EXPECT_EQ(target.files.Join("|"), "/tmp/a.wav|/tmp/b.wav");
        EXPECT_EQ(target.place, (YPoint{10, 20}));
    }
    loop.Close();
}
