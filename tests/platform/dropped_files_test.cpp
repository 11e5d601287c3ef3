/*
 * Checks how file addresses become paths, first by handing a list straight to the parser, then by
 * a drop from another program onto a window. The drop needs a running desktop and an open loop.
 * The window's client keeps the point and the paths it was given, and the test compares them after
 * each drop has returned.
 */
#include "platform/dropped_files.h"
#include "tests/support/desktop.h"
#include "tests/support/file_manager.h"

#include <gtest/gtest.h>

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

} // namespace

TEST(DroppedFiles, AreReadFromAListOfAddresses)
{
    const YStringList paths =
        DroppedFiles::ParseAddresses("# a comment\r\nfile:///tmp/a%20b%C3%B6.wav\r\n"
                                     "file://computer/home/x%2\r\nhttps://example.org/y\r\nfile:/z");
    // The https address is left out, and so is the name of the computer. %C3%B6 is two bytes that
    // make one UTF-8 character, while the unfinished %2 stays as it is.
    EXPECT_EQ(paths.Join("|"), YString::FromUTF8("/tmp/a b\u00F6.wav|/home/x%2|/z"));
}

TEST(DroppedFiles, ComeFromOtherPrograms)
{
    Desktop desktop;
    EventLoop& loop = EventLoop::Get();
    loop.Open();
    {
        // This scope ends the window and the source before the loop closes.
        DropTarget target;
        FileManager source;
        const auto drop = [&] {
            return source.Drop(target.window, {110, 120}, "file:///tmp/a.wav\r\nfile:///tmp/b.wav\r\n");
        };
        target.window.Show(Window::Dialog);
        EXPECT_FALSE(drop());
        target.window.AcceptFiles(true);
        const auto before = std::chrono::steady_clock::now();
        EXPECT_TRUE(drop());
        EXPECT_GT(loop.GetLastAction(), before) << "what they change is to be saved";
        EXPECT_EQ(target.files.Join("|"), "/tmp/a.wav|/tmp/b.wav");
        // The window begins at 100,100, so 110,120 on the screen is 10,20 in it.
        EXPECT_EQ(target.place, (YPoint{10, 20}));
    }
    loop.Close();
}
