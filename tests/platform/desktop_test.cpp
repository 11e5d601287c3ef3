/*
 * Drives Window and EventLoop on a desktop, with ForeignWindow in the part of the host and of
 * other programs. Picture is the client of a window: it paints one colour and records its input.
 * The tests act through Desktop as a person would, serve the loop in Await or Settle until the
 * effect has arrived, and then compare pixels, recorded input and what the foreign windows heard.
 * The TEST_P cases run once without a window manager and once with Openbox.
 */
#include "platform/event_loop.h"
#include "platform/screen.h"
#include "platform/window.h"
#include "tests/support/desktop.h"

#include <algorithm>
#include <chrono>
#include <functional>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <memory>
#include <thread>
#include <utility>
#include <vector>

using namespace platform;
using testing::ElementsAre;

namespace {

// Shows one colour and writes down its input.
class Picture final : public WindowClient {
public:
    Picture(const YRect& rect, uint32_t color) : window(*this, "picture", rect, false), color(color) {}

    bool OnInput(const InputEvent& event) override
    {
        // Recorded before uses runs, because uses may destroy this picture, as one test does.
        // Nothing here touches a member after that call.
        inputs.push_back(event);
        // Without a function in uses the answer is false: nobody used the input, and a key may go
        // on to the host.
        return uses && uses(event);
    }
    void OnPaint(const YRect& damage) override
    {
        const YRect rect = window.GetScreenRect();
        const std::vector<uint32_t> pixels(static_cast<size_t>(rect.Width()) * static_cast<size_t>(rect.Height()),
                                           color);
        window.Present(pixels.data(), rect.Width(), damage);
        ++paints;
    }
    void OnResized(int width, int height) override { size = {width, height}; }
    void OnFocus(bool gained, Window*) override { hasFocus = gained; }
    void OnCaptureLost() override {}
    void OnPointerLeft() override { left = true; }
    void OnCloseAsked() override { asked = true; }
    void OnFilesDropped(const YPoint&, const YStringList& paths) override { files = paths; }
    void OnGone() override { gone = true; }

    std::function<bool(const InputEvent&)> uses;
    std::vector<InputEvent> inputs;
    YStringList files;
    YSize size;
    int paints = 0;
    bool hasFocus = false;
    bool left = false;
    bool asked = false;
    bool gone = false;
    // Declared after the records, so it is destroyed before them, and a late callback would still
    // find them.
    Window window;
    const uint32_t color;
};

constexpr uint32_t Red = 0xFF0000;
constexpr uint32_t Green = 0x00FF00;

std::vector<int> TakeKinds(Picture& picture)
{
    // Empties the record as well, so the next check sees only what came after this one.
    std::vector<int> kinds;
    for (const InputEvent& event : std::exchange(picture.inputs, {}))
        kinds.push_back(event.kind);
    return kinds;
}

} // namespace

class DesktopTest : public testing::Test {
protected:
    // The members are made before the body runs, so the desktop is there when the loop opens. At
    // the end the loop closes before the desktop goes.
    explicit DesktopTest(Desktop::Manager manager, int depth = 24) : desktop(manager, depth) { loop.Open(); }
    ~DesktopTest() override { loop.Close(); }

    // Serves our windows until it is so.
    void Await(const std::function<bool()>& isSo)
    {
        // Gives up after 2000 rounds, at least four seconds, and does not report it. Callers check
        // the condition again themselves.
        for (int i = 0; i < 2000 && !isSo(); ++i) {
            loop.Serve();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
    }
    // What was done arrives by way of other programs.
    void Settle(const std::function<bool()>& isSo = [] { return true; })
    {
        Await(isSo);
        // Goes on for 20 more rounds, at least 40 ms, after the condition holds. An event too
        // many, or a late change of the focus, then arrives before the checks and not after them.
        for (int i = 0; i < 20; ++i) {
            loop.Serve();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
    }
    void Show(Picture& picture, Window::Role role)
    {
        picture.window.Show(role);
        // Looks at the pixel 20 to the right of and 20 below the corner. A picture shown this way
        // must be larger than that, and nothing may cover it there.
        const auto isThere = [&] {
            const YRect area = picture.window.GetScreenRect();
            return desktop.GetPixel(area.left + 20, area.top + 20) == picture.color;
        };
        Settle(isThere);
        EXPECT_TRUE(isThere());
        // Input that came while the window appeared, such as the pointer entering it, must not
        // count in the test.
        picture.inputs.clear();
    }
    void MoveInto(const Picture& picture)
    {
        const YRect area = picture.window.GetScreenRect();
        desktop.MoveTo(area.left + 50, area.top + 50);
    }
    void EmbedWithKeyboard(Picture& editor, const ForeignWindow& host)
    {
        // The window needs its host before it is shown, and it has to be on the screen before it
        // can take the keyboard.
        editor.window.EmbedIn(host.GetNumber());
        Show(editor, Window::Embedded);
        editor.window.TakeKeyboard();
        Settle();
    }

    Desktop desktop;
    EventLoop& loop = EventLoop::Get();
};

class WindowOnDesktop : public DesktopTest, public testing::WithParamInterface<Desktop::Manager> {
protected:
    WindowOnDesktop() : DesktopTest(GetParam()) {}
};
// The names tell in the test report which of the two desktops failed.
INSTANTIATE_TEST_SUITE_P(All, WindowOnDesktop, testing::Values(Desktop::Manager::None, Desktop::Manager::Openbox),
                         [](const auto& info) { return info.param == Desktop::Manager::None ? "Bare" : "Managed"; });

TEST_P(WindowOnDesktop, ShowsItsPictureWhereItStands)
{
    ForeignWindow host({100, 100, 499, 399});
    Picture editor({0, 0, 299, 199}, Red);
    editor.window.EmbedIn(host.GetNumber());
    Show(editor, Window::Embedded);
    const YRect area = editor.window.GetScreenRect();
    EXPECT_EQ(desktop.GetPixel(area.left, area.top), Red);
    EXPECT_EQ(desktop.GetPixel(area.right, area.bottom), Red);
    // The editor is smaller than its host, so the next pixel to the right is the white of the
    // host.
    EXPECT_EQ(desktop.GetPixel(area.right + 1, area.bottom), 0xFFFFFFu);

    host.SetVisible(false);
    Settle([&] { return !editor.window.IsViewable(); });
    // Painting is asked for while the host is hidden. That must not make the editor viewable.
    editor.window.Invalidate({0, 0, 9, 9});
    Settle();
    EXPECT_FALSE(editor.window.IsViewable());
    host.SetVisible(true);
    Settle([&] { return editor.window.IsViewable(); });
    EXPECT_TRUE(editor.window.IsViewable());

    Picture dialog({600, 300, 699, 399}, Green);
    // The dialog is owned and not embedded, so its rectangle counts from the corner of the screen.
    dialog.window.SetOwner(&editor.window);
    Show(dialog, Window::Dialog);
    EXPECT_EQ(desktop.GetPixel(600, 300), Green);
    // One pixel to the left of its edge: the dialog begins at 600 exactly.
    EXPECT_NE(desktop.GetPixel(599, 300), Green);
    dialog.window.SetRect({650, 310, 849, 409});
    Settle([&] { return desktop.GetPixel(849, 409) == Green; });
    EXPECT_EQ(desktop.GetPixel(849, 409), Green);
    EXPECT_EQ(dialog.window.GetScreenRect(), (YRect{650, 310, 849, 409}));
    EXPECT_EQ(dialog.size, YSize()); // it knows what it asked for
    dialog.window.Hide();
    Settle([&] { return desktop.GetPixel(700, 350) != Green; });
    EXPECT_NE(desktop.GetPixel(700, 350), Green);
}

TEST_P(WindowOnDesktop, BeginsAnewInEachWindowOfTheHost)
{
    ForeignWindow first({100, 100, 399, 299});
    ForeignWindow second({500, 100, 799, 299});
    Picture editor({0, 0, 299, 199}, Red);
    // The editor would use the space key, but the host has the keyboard and so hears it, though
    // the pointer is over the editor.
    editor.uses = [](const InputEvent&) { return true; };
    std::vector<uintptr_t> numbers;
    for (ForeignWindow* const host : {&first, &second}) {
        Settle();
        host->TakeKeyboard();
        editor.window.EmbedIn(host->GetNumber());
        Show(editor, Window::Embedded);
        // The number of the editor's window inside this host. After the editor has been taken out
        // with EmbedIn(0) and embedded again it must be another one.
        numbers.push_back(host->FindContent());
        MoveInto(editor);
        Settle();
        host->TakeEvents();
        desktop.Type("space");
        Settle();
        EXPECT_EQ(host->TakeEvents(), "key 65, up 65, ");
        host->GiveKeyboardToContent(); // as Qt does
        Settle();
        editor.window.Hide();
        editor.window.EmbedIn(0);
    }
    EXPECT_NE(numbers[0], numbers[1]) << "GTK remembers by the number whether it has shown it, and where";
}

TEST_P(WindowOnDesktop, StaysAboveItsHost)
{
    ForeignWindow host({100, 100, 499, 399});
    Picture editor({0, 0, 199, 199}, Red);
    editor.window.EmbedIn(host.GetNumber());
    Show(editor, Window::Embedded);
    Picture dialog({350, 250, 449, 349}, Green);
    dialog.window.SetOwner(&editor.window);
    Show(dialog, Window::Dialog);
    // This point is in the host, but outside the editor, which ends at 299, and the dialog, which
    // ends at 449. If the click raises the host, the dialog must come up with it.
    desktop.Click(470, 370);
    Settle();
    EXPECT_EQ(desktop.GetPixel(400, 300), Green);
    // It covers the place at 400, 300, where the dialog was seen, and has to hide it there.
    ForeignWindow other({300, 200, 599, 499});
    Settle([&] { return desktop.GetPixel(400, 300) == 0xFFFFFF; });
    EXPECT_EQ(desktop.GetPixel(400, 300), 0xFFFFFFu); // not above other programs
}

TEST_P(WindowOnDesktop, HearsOfThePointer)
{
    Picture window({200, 200, 399, 399}, Red);
    Show(window, Window::Dialog);
    window.window.ReportLeaving();
    desktop.MoveTo(250, 260);
    Settle([&] { return !window.inputs.empty(); });
    // Drops the motions, so that the first recorded input is the first press.
    TakeKinds(window);

    // The second of three quick left presses is a double click, and the third counts as a single
    // one again. Buttons 4 and 5 are the wheel and give one event each, so 5 * 2 + 2 = 12 in all.
    for (const int button : {1, 1, 1, 3, 2, 4, 5}) {
        const size_t before = window.inputs.size();
        desktop.Press(button);
        desktop.Release(button);
        Await([&] { return window.inputs.size() >= before + (button > 3 ? 1 : 2); });
    }
    ASSERT_EQ(window.inputs.size(), 12u);
    // 250 - 200 and 260 - 200: points count from the corner of the window.
    EXPECT_EQ(window.inputs[0].point, (YPoint{50, 60}));
    // The state at a press includes the button itself, and the state at its release no longer
    // does.
    EXPECT_EQ(window.inputs[0].modifiers, LeftButton);
    EXPECT_EQ(window.inputs[1].modifiers, 0);
    EXPECT_EQ(window.inputs[10].wheel, 120);
    EXPECT_EQ(window.inputs[11].wheel, -120);
    EXPECT_THAT(TakeKinds(window), ElementsAre(InputEvent::LeftDown, InputEvent::LeftUp, InputEvent::LeftDoubleClick,
                                               InputEvent::LeftUp, InputEvent::LeftDown, InputEvent::LeftUp,
                                               InputEvent::RightDown, InputEvent::RightUp, InputEvent::MiddleDown,
                                               InputEvent::MiddleUp, InputEvent::MouseWheel, InputEvent::MouseWheel));
    EXPECT_FALSE(window.left);
    desktop.MoveTo(100, 100);
    Settle([&] { return window.left; });
    EXPECT_TRUE(window.left);
}

// Each step of such a drag puts the pointer back. Motions that were made before the server obeys must count once.
TEST_P(WindowOnDesktop, CountsEachWayOfARelativeDragOnce)
{
    Picture knob({200, 200, 399, 399}, Red);
    Show(knob, Window::Dialog);
    desktop.MoveTo(300, 300);
    Await([&] { return !knob.inputs.empty(); });
    desktop.Press();
    Settle([&] { return !knob.inputs.empty() && knob.inputs.back().kind == InputEvent::LeftDown; });
    // The window takes the pointer, since the motions may lead out of it before the pointer is put
    // back.
    knob.window.Capture();
    // With one motion a turn the pointer is put back after each. With ten, a whole bundle was made
    // before the first of them is handled.
    for (const int motionsPerTurn : {1, 2, 4, 10}) {
        int way = 0;
        knob.uses = [&](const InputEvent& event) {
            // The middle is where the pointer is put back to, so an event there is no motion of
            // the hand.
            if (event.point == YPoint{100, 100})
                return true;
            way += event.point.x - 100;
            return MovePointer(knob.window, {100, 100});
        };
        for (int i = 1; i <= 40; ++i) {
            desktop.MoveBy(9, 0);
            if (i % motionsPerTurn == 0)
                loop.Serve();
        }
        // 40 motions of 9 make 360. The further rounds of Settle would bring to light what is
        // counted twice, and then way would be larger.
        Settle([&] { return way >= 360; });
        EXPECT_EQ(way, 360) << motionsPerTurn << " motions a turn";
    }
    desktop.Release(); // until then it may stray
    // After the release the real pointer has to stand at 300, 300, the middle of the knob, where
    // the drag began.
    Settle([&] { return desktop.GetPointer() == YPoint{300, 300}; });
    EXPECT_EQ(desktop.GetPointer(), (YPoint{300, 300}));
}

// Each time that the pointer is put back the server forgets parts of a pixel.
TEST_P(WindowOnDesktop, LetsThePointerStrayWhileASlowHandDrags)
{
    Picture knob({200, 200, 399, 399}, Red);
    Show(knob, Window::Dialog);
    int way = 0;
    knob.uses = [&](const InputEvent& event) {
        // Moves without the button are left alone. Only a drag puts the pointer back.
        if (!(event.modifiers & LeftButton) || event.point == YPoint{100, 100})
            return true;
        way += event.point.y - 100;
        return MovePointer(knob.window, {100, 100});
    };
    desktop.MoveTo(300, 300);
    desktop.Press();
    for (int i = 1; i <= 10; ++i) {
        desktop.MoveBy(0, -1);
        // Waits for each step by itself, so that every single pixel has to arrive before the next
        // motion.
        Settle([&] { return way == -i; });
    }
    EXPECT_EQ(way, -10);
    // The real pointer may run ahead by up to the whole way here, while GetPointer of the platform
    // keeps to the middle of the knob.
    EXPECT_LT(desktop.GetPointer().y, 295);
    Settle();
    EXPECT_EQ(GetPointer(), (YPoint{300, 300})) << "what a picture says of the place under the pointer";
    desktop.Release();
    desktop.MoveBy(5, 0);
    Settle([&] { return desktop.GetPointer().y == 300; });
    // The release has put the pointer back to 300, 300, and the 5 pixels that follow count from
    // there.
    EXPECT_EQ(desktop.GetPointer(), (YPoint{305, 300}));
}

TEST_P(WindowOnDesktop, AClickSoonAfterARelativeDragCountsWhereItWasMade)
{
    Picture knob({200, 200, 399, 399}, Red);
    Show(knob, Window::Dialog);
    // Only moves with the left button down put the pointer back. The click at the end must not do
    // so.
    knob.uses = [&](const InputEvent& event) {
        return event.kind == InputEvent::MouseMove && (event.modifiers & LeftButton) &&
               MovePointer(knob.window, {100, 100});
    };
    // The window manager holds back what follows a press until it has raised the window.
    const auto rest = [] { std::this_thread::sleep_for(std::chrono::milliseconds(50)); };
    desktop.MoveTo(300, 300);
    desktop.Press();
    rest();
    desktop.MoveBy(0, -40);
    desktop.Release();
    // Made before the loop has handled any of the drag. Its place in the window is 350 - 200 =
    // 150, and putting the pointer back late must neither shift the click nor pull the pointer
    // away from it.
    desktop.Click(350, 350);
    rest(); // and only then the host gives it time
    Settle([&] { return !knob.inputs.empty() && knob.inputs.back().point == YPoint{150, 150}; });
    EXPECT_EQ(knob.inputs.back().point, (YPoint{150, 150}));
    EXPECT_EQ(desktop.GetPointer(), (YPoint{350, 350}));
}

TEST_P(WindowOnDesktop, FollowsTheHandInHostsThatCallSeldom)
{
    Picture picture({100, 100, 499, 399}, Red);
    Show(picture, Window::Dialog);
    // Each input asks for painting, so the number of paints tells how often the motions were
    // followed.
    picture.uses = [&](const InputEvent&) {
        picture.window.Invalidate({0, 0, 9, 9});
        return true;
    };
    desktop.MoveTo(120, 120);
    desktop.Press();
    // The hand moves for about 400 ms on a thread of its own, because the main thread sleeps
    // between its calls.
    std::thread hand([&] {
        for (int i = 0; i < 100; ++i) {
            desktop.MoveTo(120 + i, 120);
            std::this_thread::sleep_for(std::chrono::milliseconds(4));
        }
    });
    picture.paints = 0;
    constexpr int Calls = 4;
    auto next = std::chrono::steady_clock::now();
    for (int i = 0; i < Calls; ++i) {
        loop.Serve();
        // The times are fixed 100 ms apart, so a call that takes longer does not push the later
        // ones back.
        std::this_thread::sleep_until(next += std::chrono::milliseconds(100));
    }
    // One paint a call would leave the picture behind the hand. Serve has to go on with new
    // motions within a call.
    EXPECT_GT(picture.paints, Calls);
    hand.join();
    desktop.Release();
}

TEST_P(WindowOnDesktop, TakesKeysAndHandsOnWhatNobodyUses)
{
    ForeignWindow host({100, 100, 499, 399});
    Picture editor({0, 0, 299, 199}, Red);
    EmbedWithKeyboard(editor, host);
    host.TakeEvents();

    // Key events carry the key 'A' and character events the letter 'a', so both are named to use
    // up the whole keystroke.
    editor.uses = [](const InputEvent& event) { return event.key == 'A' || event.character == 'a'; };
    desktop.Type("a");
    desktop.Type("space");
    Settle([&] { return editor.inputs.size() >= 6; });
    EXPECT_THAT(TakeKinds(editor), ElementsAre(InputEvent::KeyDown, InputEvent::Character, InputEvent::KeyUp,
                                               InputEvent::KeyDown, InputEvent::Character, InputEvent::KeyUp));
    // 65 is the key code of the space bar. The editor did not use it, so the host got the press
    // and the release. The "a" before it was used and is missing here.
    EXPECT_EQ(host.TakeEvents(), "key 65, up 65, ");

    // The host has the keyboard, but the server gives its keys to the window under the pointer.
    host.TakeKeyboard();
    const YRect area = editor.window.GetScreenRect();
    desktop.MoveTo(area.left + 50, area.top + 50);
    Settle();
    TakeKinds(editor);
    host.TakeEvents();
    desktop.Type("a");
    Settle();
    // With the keyboard at the host, a letter goes to the host even though the pointer is over the
    // editor, and the editor is not asked.
    EXPECT_THAT(TakeKinds(editor), ElementsAre());
    EXPECT_EQ(host.TakeEvents(), "key 38, up 38, ");
    desktop.Type("F1");
    Settle();
    EXPECT_THAT(TakeKinds(editor), ElementsAre(InputEvent::KeyDown, InputEvent::KeyUp)) << "it asks what is there";
    // A click brings the keyboard to the editor.
    desktop.Click(area.left + 50, area.top + 50);
    Settle([&] { return editor.inputs.size() >= 2; });
    TakeKinds(editor);
    // A held key gives a press and a character again and again, but one release at the end.
    desktop.HoldKey("a");
    Settle([&] { return editor.inputs.size() >= 4; });
    desktop.ReleaseKey("a");
    Settle();
    std::vector<int> kinds = TakeKinds(editor);
    EXPECT_EQ(std::ranges::count(kinds, InputEvent::KeyUp), 1);
    // How often the key repeats depends on the time, so the pattern is compared on the first four
    // events.
    kinds.resize(4);
    EXPECT_THAT(kinds,
                ElementsAre(InputEvent::KeyDown, InputEvent::Character, InputEvent::KeyDown, InputEvent::Character));
}

TEST_P(WindowOnDesktop, AHeldKeyStaysWithWhoeverHadItsPress)
{
    ForeignWindow host({100, 100, 499, 399});
    Picture editor({0, 0, 299, 199}, Red);
    EmbedWithKeyboard(editor, host);
    host.TakeEvents();
    bool isOverKnob = false;
    editor.uses = [&](const InputEvent&) { return isOverKnob; };
    // First the editor uses the press and then would no longer use the key; the second time it is
    // the other way round. The repetitions and the release have to follow the press both times.
    for (const bool begins : {true, false}) {
        isOverKnob = begins;
        desktop.HoldKey("Right");
        Settle();
        isOverKnob = !begins;
        std::this_thread::sleep_for(std::chrono::milliseconds(900)); // the key repeats itself after 0.66
        Settle();
        desktop.ReleaseKey("Right");
        Settle();
        // In the first round the host hears nothing at all. In the second it gets the press with
        // at least one repetition, and then a single release.
        EXPECT_THAT(host.TakeEvents(), testing::MatchesRegex(begins ? "" : "(key 114, ){2,}up 114, "));
    }
}

TEST_P(WindowOnDesktop, AKeyThatWasReleasedElsewhereIsPressedAnew)
{
    ForeignWindow host({100, 100, 499, 399});
    ForeignWindow other({600, 100, 799, 299});
    Picture editor({0, 0, 299, 199}, Red);
    EmbedWithKeyboard(editor, host);
    MoveInto(editor);
    host.TakeKeyboard();
    Settle();
    desktop.HoldKey("Escape"); // comes to the editor, under the pointer, and is the host's
    Settle();
    // The release goes to this window, so the editor does not see it. It must not go on taking
    // Escape for a key that the host holds.
    other.TakeKeyboard();
    desktop.ReleaseKey("Escape");
    editor.window.TakeKeyboard();
    Settle();
    editor.uses = [](const InputEvent&) { return true; };
    TakeKinds(editor);
    host.TakeEvents();
    desktop.Type("Escape");
    Settle();
    // The editor now has the keyboard and uses all input, so the new press is its own and the host
    // hears nothing of it.
    EXPECT_THAT(TakeKinds(editor), testing::Contains(InputEvent::KeyDown));
    EXPECT_EQ(host.TakeEvents(), "");
}

TEST_P(WindowOnDesktop, AHeldKeyClosesOneDialogAndNothingBehindIt)
{
    ForeignWindow host({100, 100, 499, 399});
    Picture editor({0, 0, 299, 199}, Red);
    Picture dialog({600, 200, 899, 399}, Green);
    EmbedWithKeyboard(editor, host);
    dialog.window.SetOwner(&editor.window);
    MoveInto(editor);
    // When the dialog goes, the keyboard may come back to the editor or go to the host directly.
    // Both ways are tried.
    for (const bool managerChoosesHost : {false, true}) {
        Show(dialog, Window::Dialog);
        dialog.window.TakeKeyboard();
        Settle([&] { return dialog.hasFocus; });
        // The press of Escape already hides the dialog, so the repetitions and the release find
        // other windows with the keyboard.
        dialog.uses = [&](const InputEvent&) {
            dialog.window.Hide();
            return true;
        };
        host.TakeEvents();
        desktop.HoldKey("Escape");
        Settle([&] { return editor.hasFocus; });
        if (managerChoosesHost)
            host.TakeKeyboard();
        std::this_thread::sleep_for(std::chrono::milliseconds(900)); // the key repeats itself after 0.66
        Settle();
        desktop.ReleaseKey("Escape");
        Settle();
        // Neither the repetitions nor the release may reach the host, where Escape could close
        // something else.
        EXPECT_EQ(host.TakeEvents(), "") << managerChoosesHost;
        // After the release a new press counts again. The editor does not use it, so it goes to
        // the host.
        desktop.Type("Escape");
        Settle();
        EXPECT_EQ(host.TakeEvents(), "key 9, up 9, ") << managerChoosesHost;
    }
}

TEST_P(WindowOnDesktop, AHeldKeyThatEndsADialogIsNotTakenForTheLastOneOfTheHost)
{
    ForeignWindow host({100, 100, 499, 399});
    ForeignWindow other({600, 500, 799, 699});
    Picture editor({0, 0, 299, 199}, Red);
    EmbedWithKeyboard(editor, host);
    desktop.HoldKey("Escape");
    Settle();
    // The host has had this press but does not get its release, because the keyboard is elsewhere
    // by then.
    EXPECT_EQ(host.TakeEvents(), "key 9, ");
    other.TakeKeyboard();
    desktop.ReleaseKey("Escape");

    // On the heap, so that its handler can delete it while it is handling the key.
    auto dialog = std::make_unique<Picture>(YRect{600, 200, 899, 399}, Green);
    dialog->window.SetOwner(&editor.window);
    Show(*dialog, Window::Dialog);
    dialog->window.TakeKeyboard();
    Settle([&] { return dialog->hasFocus; });
    dialog->uses = [&](const InputEvent&) {
        dialog->window.Hide();
        dialog.reset();
        return true;
    };
    desktop.HoldKey("Escape");
    Settle([&] { return !dialog && editor.hasFocus; });
    std::this_thread::sleep_for(std::chrono::milliseconds(900)); // the key repeats itself after 0.66
    Settle();
    desktop.ReleaseKey("Escape");
    Settle();
    // The second release belongs to the press that the dialog got. It must not pass for the one
    // that the host still lacks.
    EXPECT_EQ(host.TakeEvents(), "");
}

TEST_P(WindowOnDesktop, LeavesTheKeyboardToTheHostWhereItsOwnWindowGoesNext)
{
    ForeignWindow host({100, 100, 499, 399});
    // A window inside the host that selects no keys; the editor is embedded in it and not in the
    // host itself.
    ForeignWindow area({0, 50, 399, 299}, false, &host);
    Picture editor({0, 0, 299, 199}, Red);
    EmbedWithKeyboard(editor, area);
    editor.window.Hide();
    loop.Serve();
    // It goes right after the editor in it. The keyboard has to end up at the host around both, or
    // the space would be lost.
    area.Destroy();
    Settle();
    host.TakeEvents();
    desktop.Type("space");
    EXPECT_EQ(host.TakeEvents(), "key 65, up 65, ");
}

TEST_P(WindowOnDesktop, LeavesTheKeyboardToWhatTheClickOpensThatClosesIt)
{
    if (GetParam() != Desktop::Manager::None)
        return; // it does as it likes
    ForeignWindow host({100, 100, 499, 399});
    ForeignWindow opened({600, 100, 799, 299});
    Picture editor({0, 0, 299, 199}, Red);
    Picture dialog({600, 400, 899, 599}, Green);
    dialog.window.SetOwner(&editor.window);
    // The second round closes a dialog along with the editor, while the host has the keyboard.
    for (const bool hasDialog : {false, true}) {
        EmbedWithKeyboard(editor, host);
        if (hasDialog) {
            Show(dialog, Window::Dialog);
            dialog.window.TakeKeyboard();
            Settle();
            host.TakeKeyboard();
        }
        // The press stays with the server's queue for this window until
        // HandOnPressAndTakeKeyboard, so the editor is hidden between the press and the answer to
        // it.
        opened.HoldBackPress();
        desktop.MoveTo(700, 200);
        desktop.Press();
        // Makes the hiding later than the press. The X server ignores a request for the focus that
        // is dated before the last change, so a change dated now would shut out the window that
        // answers the press.
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        dialog.window.Hide();
        editor.window.Hide();
        loop.Serve();
        opened.HandOnPressAndTakeKeyboard();
        desktop.Release();
        opened.TakeEvents();
        desktop.Type("a");
        EXPECT_EQ(opened.TakeEvents(), "key 38, up 38, ") << hasDialog;
    }
}

TEST_P(WindowOnDesktop, KeepsTheKeyboardAtAPressUnlessThePersonHasGoneOn)
{
    if (GetParam() != Desktop::Manager::None)
        return; // it does as it likes
    ForeignWindow host({100, 100, 499, 399});
    ForeignWindow other({600, 100, 799, 299});
    Picture editor({0, 0, 299, 199}, Red);
    EmbedWithKeyboard(editor, host);
    MoveInto(editor);

    // What some window managers do later is dated by the press, too.
    host.HoldBackPress();
    desktop.Press();
    host.ActivateAndHandOnPress();
    desktop.Release();
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    Settle();
    // This comes after the editor has settled with the press, so it is a new wish of the host and
    // has to stand.
    host.HandOnPressAndTakeKeyboard();
    TakeKinds(editor);
    desktop.Type("a");
    Settle();
    EXPECT_THAT(TakeKinds(editor), ElementsAre()) << "the host has opened something";

    // The first value says whether the host also takes the keyboard with a later date, the second
    // whether another window takes it before our loop is served.
    for (const auto& [isDatedLater, goesOn] : {std::pair(false, false), {false, true}, {true, false}, {true, true}}) {
        host.HoldBackPress();
        desktop.Press();
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        if (isDatedLater)
            host.TakeKeyboard();
        host.HandOnPressAndTakeKeyboard();
        desktop.Release();
        std::this_thread::sleep_for(std::chrono::milliseconds(10)); // a busy host
        if (goesOn)
            other.TakeKeyboard();
        Settle();
        TakeKinds(editor);
        desktop.Type("a");
        Settle();
        // The editor gets the keyboard back from its host in both kinds of dating. If the keyboard
        // has gone to the other window, it stays there and the "a" is heard there.
        EXPECT_EQ(TakeKinds(editor).empty(), goesOn) << isDatedLater;
        EXPECT_EQ(other.TakeEvents(), goesOn ? "key 38, up 38, " : "");
    }
}

TEST_P(WindowOnDesktop, HandsKeysToHostsThatSelectNone)
{
    // false means that this host does not select key events. They have to be sent to it all the
    // same.
    ForeignWindow host({100, 100, 499, 399}, false);
    Picture editor({0, 0, 299, 199}, Red);
    editor.window.EmbedIn(host.GetNumber());
    Show(editor, Window::Embedded);
    const YRect area = editor.window.GetScreenRect();
    desktop.Click(area.left + 50, area.top + 50);
    editor.window.TakeKeyboard();
    Settle();
    host.TakeEvents();
    desktop.Type("space");
    Settle();
    EXPECT_EQ(host.TakeEvents(), "key 65, up 65, ");
}

TEST_P(WindowOnDesktop, HandsKeysToTheWindowThatSelectsThemAboveTheOneItIsIn)
{
    ForeignWindow host({100, 100, 499, 399});
    // Selects no keys, unlike the host around it. What the editor leaves has to pass by this
    // window and reach the host.
    ForeignWindow area({0, 50, 399, 299}, false, &host);
    Picture editor({0, 0, 299, 199}, Red);
    EmbedWithKeyboard(editor, area);
    host.TakeEvents();
    desktop.Type("space");
    Settle();
    EXPECT_EQ(host.TakeEvents(), "key 65, up 65, ");
}

TEST_P(WindowOnDesktop, HandsNoKeysToTheFrameAroundTheHost)
{
    if (GetParam() != Desktop::Manager::None)
        return; // it has a frame of its own
    // Plays the frame that a window manager puts around a window. It selects keys, so a search
    // that goes too far up would end here.
    ForeignWindow frame({100, 100, 499, 399});
    for (const bool selectsKeys : {false, true}) {
        ForeignWindow host({0, 50, 399, 299}, selectsKeys, &frame);
        // Marks the window as one that a manager looks after. The search for a receiver has to
        // stop here, even in the round where it selects no keys.
        host.StateManaged();
        ForeignWindow area({0, 0, 399, 249}, false, &host);
        // The same mark on an inner window must not end the search too early: the keys still
        // belong to the host.
        area.StateManaged(); // it was a window of its own once
        Picture editor({0, 0, 299, 199}, Red);
        EmbedWithKeyboard(editor, area);
        frame.TakeEvents();
        desktop.Type("space");
        Settle();
        EXPECT_EQ(host.TakeEvents(), "key 65, up 65, ") << selectsKeys;
        EXPECT_EQ(frame.TakeEvents(), "");
    }
}

TEST_P(WindowOnDesktop, TellsTheHostOfAReleaseThatADialogGot)
{
    ForeignWindow host({100, 100, 499, 399});
    Picture editor({0, 0, 299, 199}, Red);
    EmbedWithKeyboard(editor, host);
    host.TakeEvents();
    // Shift is not used by the editor, so the host hears the press.
    desktop.HoldKey("Shift_L");
    Settle();
    Picture dialog({600, 200, 799, 399}, Green);
    dialog.window.SetOwner(&editor.window);
    Show(dialog, Window::Dialog);
    dialog.window.TakeKeyboard();
    Settle([&] { return dialog.hasFocus; });
    desktop.ReleaseKey("Shift_L");
    Settle();
    // The release came to the dialog. Without being told of it the host would take Shift as still
    // held.
    EXPECT_EQ(host.TakeEvents(), "key 50, up 50, ");
}

TEST_P(WindowOnDesktop, GetsNoRepetitionsOfTheKeyThatOpenedIt)
{
    Picture list({100, 100, 299, 299}, Red);
    Picture dialog({200, 200, 499, 399}, Green);
    list.window.Show(Window::Dialog);
    list.window.TakeKeyboard();
    Show(list, Window::Dialog);
    // The press opens the dialog, which takes the keyboard while the key is still down. From then
    // on the repetitions arrive there.
    list.uses = [&](const InputEvent& event) {
        if (event.kind == InputEvent::KeyDown) {
            dialog.window.SetOwner(&list.window);
            dialog.window.Show(Window::Dialog);
            dialog.window.TakeKeyboard();
        }
        return true;
    };
    desktop.HoldKey("Return");
    Settle([&] { return dialog.hasFocus; });
    std::this_thread::sleep_for(std::chrono::milliseconds(900)); // the key repeats itself after 0.66
    Settle();
    desktop.ReleaseKey("Return");
    Settle();
    // Neither the repetitions nor the release count for the dialog, or a held Return could confirm
    // it at once.
    EXPECT_THAT(TakeKinds(dialog), ElementsAre());
    // A press that began after the release is a new one and has to be heard.
    desktop.Type("Return");
    Settle();
    EXPECT_THAT(TakeKinds(dialog), testing::Contains(InputEvent::KeyDown));
}

// In a host that is busy people type on before the dialog is there, and again before it is gone.
TEST_P(WindowOnDesktop, TakesWhatIsTypedAheadForTheOneItIsMeantFor)
{
    ForeignWindow host({100, 100, 499, 399});
    Picture editor({0, 0, 299, 199}, Red);
    Picture dialog({600, 200, 899, 399}, Green);
    EmbedWithKeyboard(editor, host);
    const YRect area = editor.window.GetScreenRect();
    editor.uses = [&](const InputEvent& event) {
        if (event.kind != InputEvent::LeftDown)
            return false;
        dialog.window.SetOwner(&editor.window);
        dialog.window.Show(Window::Dialog);
        dialog.window.TakeKeyboard();
        return true;
    };
    dialog.uses = [&](const InputEvent& event) {
        if (event.key == KeyReturn && event.kind == InputEvent::KeyDown)
            dialog.window.Hide();
        return true;
    };
    host.TakeEvents();
    desktop.Click(area.left + 50, area.top + 50);
    std::this_thread::sleep_for(std::chrono::milliseconds(100)); // window managers look at the click first
    // Typed before the loop has handled the click, so the dialog does not exist yet on the screen.
    // The key still has to reach it and not the host.
    desktop.Type("5");
    Settle([&] { return dialog.inputs.size() >= 3; });
    EXPECT_THAT(TakeKinds(dialog), ElementsAre(InputEvent::KeyDown, InputEvent::Character, InputEvent::KeyUp));
    EXPECT_EQ(host.TakeEvents(), "");
    desktop.Type("Return");
    // Both keys are typed before the dialog hears of Return, which closes it. The space after it
    // is meant for the host.
    desktop.Type("space");
    std::string heard;
    // TakeEvents empties the record, so the parts are joined until the release of the space bar is
    // in.
    Settle([&] { return (heard += host.TakeEvents()).find("up 65") != std::string::npos; });
    EXPECT_EQ(heard, "key 65, up 65, ");
}

TEST_P(WindowOnDesktop, WritesWhatPeopleCompose)
{
    Picture field({200, 200, 399, 399}, Red);
    field.window.Show(Window::Dialog);
    field.window.TakeKeyboard(); // as soon as the desktop lets it
    Show(field, Window::Dialog);
    desktop.SetKeyboard("de");
    Settle();
    // Types the keys, waits until the last input is a release, and returns the characters alone.
    // It takes the inputs away, so each call begins with none.
    const auto type = [&](const std::vector<const char*>& keys) {
        for (const char* key : keys)
            desktop.Type(key);
        Settle([&] { return !field.inputs.empty() && field.inputs.back().kind == InputEvent::KeyUp; });
        std::u16string text;
        for (const InputEvent& event : std::exchange(field.inputs, {})) {
            if (event.kind == InputEvent::Character)
                text += event.character;
        }
        return text;
    };
    // The accent and the "e" become one letter. Delete writes nothing, and Return gives a carriage
    // return.
    EXPECT_EQ(type({"odiaeresis", "dead_acute", "e", "Z", "Delete", "Return"}), u"\u00F6\u00E9Z\r");
    // BackSpace takes back the accent that was waiting and gives no character itself.
    EXPECT_EQ(type({"dead_acute", "BackSpace", "e"}), u"e");
    // There is no "t" with this accent, so both are written one after the other. The second
    // accent, before Return, vanishes.
    EXPECT_EQ(type({"n", "dead_acute", "t", "dead_acute", "Return"}), u"n't\r");

    Picture other({500, 200, 699, 399}, Green);
    Show(other, Window::Dialog);
    other.window.TakeKeyboard();
    Settle();
    desktop.Type("dead_acute");
    Settle();
    field.window.TakeKeyboard();
    Settle();
    EXPECT_EQ(type({"minus"}), u"-") << "a dead key was for the other window";

    desktop.HoldKey("Alt_L");
    // With Alt held a letter is a command and no text.
    EXPECT_EQ(type({"a"}), u"");
    desktop.ReleaseKey("Alt_L");
    desktop.HoldKey("Control_L");
    desktop.Type("y");
    desktop.ReleaseKey("Control_L");
    Settle([&] { return field.inputs.size() >= 2; });
    // The press and the release of the letter. Neither Control itself nor a character is reported.
    ASSERT_EQ(field.inputs.size(), 2u) << "no text";
    EXPECT_EQ(field.inputs[0].key, 'Y');
    EXPECT_EQ(field.inputs[0].modifiers, ControlKey);

    field.inputs.clear();
    desktop.SetKeyboard("gr");
    Settle();
    desktop.HoldKey("Control_L");
    desktop.Type("Greek_psi");
    desktop.ReleaseKey("Control_L");
    Settle([&] { return !field.inputs.empty(); });
    ASSERT_FALSE(field.inputs.empty());
    // Psi is on the key that has "c" on a Latin keyboard, so a shortcut with that letter works
    // with the Greek layout, too.
    EXPECT_EQ(field.inputs[0].key, 'C') << "copies also where no key has a Latin letter";
}

TEST_P(WindowOnDesktop, LosesTheFocusToAPressElsewhere)
{
    ForeignWindow elsewhere({0, 0, 99, 99});
    Picture dialog({200, 200, 399, 399}, Red);
    Show(dialog, Window::Dialog);
    dialog.window.TakeKeyboard();
    Picture menu({380, 380, 499, 499}, Green);
    menu.window.SetOwner(&dialog.window);
    Show(menu, Window::PopUp);
    menu.window.TakeKeyboard();
    Settle();
    desktop.Type("a");
    // A press on the dialog, outside the menu, which begins at 380. It is one of our own windows,
    // so the menu keeps the keyboard.
    desktop.Click(300, 300);
    Settle([&] { return menu.inputs.size() >= 3; });
    EXPECT_THAT(TakeKinds(menu), ElementsAre(InputEvent::KeyDown, InputEvent::Character, InputEvent::KeyUp));
    EXPECT_EQ(Window::GetFocused(), &menu.window);
    // A press on a window of another program ends the focus, after which none of our windows has
    // it.
    desktop.Click(50, 50);
    Settle([&] { return !menu.hasFocus; });
    EXPECT_FALSE(menu.hasFocus);
    EXPECT_EQ(Window::GetFocused(), nullptr);
    std::string heard; // a window manager hands the press on when it is ready
    Settle([&] { return (heard += elsewhere.TakeEvents()).find("press 1") != std::string::npos; });
    EXPECT_THAT(heard, testing::HasSubstr("press 1"));
}

TEST_P(WindowOnDesktop, SurvivesAHostThatDestroysItsWindow)
{
    Picture editor({0, 0, 299, 199}, Red);
    // The second round shows that the same editor can be embedded anew after its host has gone.
    for (int i = 0; i < 2; ++i) {
        ForeignWindow host({100, 100, 499, 399});
        editor.window.EmbedIn(host.GetNumber());
        Show(editor, Window::Embedded);
        const YRect area = editor.window.GetScreenRect();
        EXPECT_EQ(desktop.GetPixel(area.left, area.top), Red);
        host.Destroy();
        // Destroying the host's window takes the editor's window with it. OnGone is the notice of
        // that, and the window must then say that it is not shown.
        Settle([&] { return editor.gone; });
        EXPECT_TRUE(std::exchange(editor.gone, false));
        EXPECT_FALSE(editor.window.IsShown());
        editor.window.EmbedIn(0);
    }
}

// With 30 bits the screen has no picture format like ours.
class DeepColours : public DesktopTest {
protected:
    DeepColours() : DesktopTest(Desktop::Manager::None, 30) {}
};

TEST_F(DeepColours, AreTheSame)
{
    ForeignWindow host({100, 100, 499, 399});
    Picture editor({0, 0, 299, 199}, Red);
    editor.window.EmbedIn(host.GetNumber());
    Show(editor, Window::Embedded);
    // Three different values for red, green and blue, so that exchanged or shifted parts would
    // change the colour. Show itself compares the pixel.
    Picture dialog({600, 300, 699, 399}, 0x1080F0);
    dialog.window.SetOwner(&editor.window);
    Show(dialog, Window::Dialog);
}

class ManagedWindow : public DesktopTest {
protected:
    ManagedWindow() : DesktopTest(Desktop::Manager::Openbox) {}
};

TEST_F(ManagedWindow, HidesAndComesBackWithItsHost)
{
    ForeignWindow host({100, 100, 499, 399});
    Picture editor({0, 0, 199, 199}, Red);
    editor.window.EmbedIn(host.GetNumber());
    Show(editor, Window::Embedded);
    Picture tool({350, 250, 649, 549}, Green);
    tool.window.SetOwner(&editor.window);
    Show(tool, Window::Dialog);
    Picture dialog({600, 500, 799, 599}, Red);
    // Owned by the tool and not by the editor, so hiding has to pass through two owners.
    dialog.window.SetOwner(&tool.window);
    Show(dialog, Window::Dialog);
    const auto showsThem = [&] {
        // The first place is in the tool alone of these two, the second in the dialog alone, so
        // each is judged by itself.
        return std::pair(desktop.GetPixel(400, 300) == Green, desktop.GetPixel(700, 550) == Red);
    };
    for (const bool isShown : {false, true}) {
        host.SetVisible(isShown);
        Settle([&] { return showsThem() == std::pair(isShown, isShown); });
        EXPECT_EQ(showsThem(), std::pair(isShown, isShown));
    }
}

TEST_F(ManagedWindow, DoesWhatPeopleAskOfTheDesktop)
{
    Picture window({200, 200, 399, 399}, Red);
    Show(window, Window::Dialog);
    window.window.TakeKeyboard();
    Settle();
    window.window.Minimize();
    // Minimising goes through the window manager, so the test waits until the red is really gone.
    Settle([&] { return desktop.GetPixel(300, 300) != Red; });
    EXPECT_NE(desktop.GetPixel(300, 300), Red);
    EXPECT_TRUE(window.window.IsMinimized());
    window.window.Restore();
    Settle([&] { return desktop.GetPixel(300, 300) == Red; });
    EXPECT_EQ(desktop.GetPixel(300, 300), Red);
    EXPECT_FALSE(window.window.IsMinimized());

    window.window.TakeKeyboard();
    Settle();
    desktop.HoldKey("Alt_L");
    // The window manager takes Alt+F4 and asks the window to close, which arrives as OnCloseAsked.
    desktop.Type("F4");
    desktop.ReleaseKey("Alt_L");
    Settle([&] { return window.asked; });
    EXPECT_TRUE(window.asked);
    EXPECT_TRUE(window.window.IsShown()); // it decides itself
}
