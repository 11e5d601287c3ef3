// editor_host CASE LIBRARY vst2|vst3 [openbox]: a host with a window of its own, an X server, and a person in front of
// it. The case has passed when the program ends with 0. With "Look" it stays on the present desktop until somebody ends
// it.

#include "tests/library/editor_forms.h"
#include "tests/support/desktop.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <functional>
#include <memory>
#include <string_view>
#include <thread>
#include <vector>

namespace {

using namespace std::chrono_literals;

// Plays a person at the screen against a plug-in's editor, one named case per run. The main
// function picks the VST 2 or VST 3 form, makes an X desktop and runs the case, which judges by
// pixels, by the number of windows and by what the form reports. Host owns a form and the window
// around it; its constructor already opens the editor, and Tick then calls Idle as a host's timer
// would. Unless the case is about the end of the process, the threads are counted before and after
// it.
constexpr YRect Place = {20, 20, 595, 409}; // of the editor, in its natural size
constexpr YPoint Caption = {Place.left + 90, Place.top + 5};
constexpr YPoint InputGain = {Place.left + 26, Place.top + 54};
// From here on these are plain screen coordinates, not offsets from Place as above. If Place moves
// or the layout changes, they have to be changed by hand.
constexpr YPoint Morph = {512, 392}; // the button that opens a dialog
constexpr YPoint Upsampling = {171, 391};
constexpr YPoint AGC = {204, 391};
constexpr YPoint SlotA = {275, 391};
constexpr YPoint Compare = {477, 391}; // before Morph
// PressKey takes these codes, the way a host hands a key on. Desktop::Type takes names instead and
// goes through the X server, so a case can test both ways.
constexpr int16_t TabKey = 2;
constexpr int16_t ReturnKey = 4;
constexpr int16_t EndKey = 9;
constexpr int16_t LeftKey = 11;
constexpr int16_t RightKey = 13;

// Set by main before a case runs, since Host calls it in its constructor and an empty function
// would throw. Every call makes a new form, which lets DeleteOneOfTwo have two at once.
std::function<std::unique_ptr<Form>()> makeForm;

// The host ticks on whatever the editor does.
struct Host {
    // The resize callback holds this, so a Host must stay where it was made. Members go in reverse
    // order: the window is destroyed before the form, also when a case leaves the editor open.
    explicit Host(Desktop& desktop) : desktop(desktop), form(makeForm()), window(std::make_unique<ForeignWindow>(Place))
    {
        form->resize = [this](int width, int height) { window->SetSize(width, height); };
        Open();
    }

    // The sleep makes 8 ticks last at least 128 ms and 60 about a second. The limit of 5 s is for
    // a single Idle call, not for the whole loop.
    void Tick(int times = 1)
    {
        for (int i = 0; i < times; ++i) {
            const auto begin = std::chrono::steady_clock::now();
            form->Idle();
            Expect(std::chrono::steady_clock::now() - begin < 5s, "the host goes on");
            std::this_thread::sleep_for(16ms);
        }
    }
    // Gives the editor up to 500 ticks, at least 8 s. The condition is asked again after the loop,
    // so it must not change anything by being asked; if it holds at once, there is no tick at all.
    void WaitFor(const std::function<bool()>& condition, const char* what)
    {
        for (int i = 0; i < 500 && !condition(); ++i)
            Tick();
        Expect(condition(), what);
    }
    void Open()
    {
        // Has to be read before the form opens, or the editor's colour would be compared with
        // itself and the wait would fail.
        const uint32_t empty = desktop.GetPixel(Caption.x, Caption.y);
        form->Open(window->GetNumber());
        WaitFor([&] { return desktop.GetPixel(Caption.x, Caption.y) != empty; }, "the editor shows");
        // The base for CountDialogs, so it is taken once the editor shows and while no dialog is
        // open. It counts windows of others as well, such as the second editor in DeleteOneOfTwo.
        windowCount = desktop.GetWindows().size();
        // Right after a window was hidden clicks are dropped.
        Tick(8);
    }

    // --- Dialogs: what is above the host's window
    size_t CountDialogs() const { return desktop.GetWindows().size() - windowCount; }
    void OpenDialog()
    {
        desktop.Click(Morph.x, Morph.y);
        WaitFor([this] { return CountDialogs() == 1; }, "a dialog opens");
    }
    // By the last button at the bottom of the highest one.
    void Answer()
    {
        const size_t count = CountDialogs();
        // Taken before the click, as the dialog's place is unknown: with its right edge at 400 and
        // its bottom at 300, the click goes to 360, 282.
        const YRect dialog = desktop.GetWindows().back();
        Tick(8);
        desktop.Click(dialog.right - 40, dialog.bottom - 18);
        WaitFor([&] { return CountDialogs() == count - 1; }, "the answer closes it");
        Tick(8);
    }
    // Sleeps without calling Idle, for up to a second: the form may be closed or deleted by now,
    // and the dialog has to vanish without its help.
    void ExpectNoDialog() const
    {
        for (int i = 0; i < 100 && CountDialogs() > 0; ++i)
            std::this_thread::sleep_for(10ms);
        Expect(CountDialogs() == 0, "the dialog is gone");
    }

    Desktop& desktop;
    // Empty after a case has reset it; Tick, Open and WaitFor must not be called from then on.
    std::unique_ptr<Form> form;
    std::unique_ptr<ForeignWindow> window;
    size_t windowCount = 0;
};

void AnswerDialogs(Desktop& desktop)
{
    Host host(desktop);
    for (int round = 0; round < 2; ++round) {
        host.OpenDialog();
        host.Answer();
    }
    // The click leaves the focus on Compare, so that Tab moves it to Morph and Return then presses
    // that. The two keys below work only in this order.
    desktop.Click(Compare.x, Compare.y);
    host.Tick(8);
    Expect(host.form->PressKey(TabKey) && host.form->PressKey(ReturnKey), "a key on the button is used");
    host.WaitFor([&] { return host.CountDialogs() == 1; }, "it opens one, too");
    host.form->Close();
}

// Whoever clicks and goes on listening means the host's playhead with them.
void ShareKeys(Desktop& desktop)
{
    Host host(desktop);
    const auto click = [&](YPoint place) { desktop.Click(place.x, place.y); };
    // The steps build on each other, so their order matters: the pointer leaves the knob that was
    // clicked just before, and Tab starts from what that left. The two flags tell whether the
    // editor keeps Right and End for itself.
    const struct {
        const char* when;
        std::function<void()> action;
        bool takesRight;
        bool takesEnd;
    } steps[] = {
        {"before the first click", [&] { host.window->TakeKeyboard(); }, false, false},
        {"after a click beside the controls", [&] { click(Caption); }, false, false},
        {"after a click on a knob", [&] { click(InputGain); }, true, false},
        {"with the pointer elsewhere", [&] { desktop.MoveTo(Caption.x, Caption.y); }, false, false},
        {"after Tab", [&] { desktop.Type("Tab"); }, true, true},
        {"after a click on a slot", [&] { click(SlotA); }, false, false},
    };
    for (const auto& [when, action, takesRight, takesEnd] : steps) {
        action();
        host.Tick(8);
        const std::string what = std::string("who gets the keys ") + when;
        Expect(host.form->PressKey(RightKey) == takesRight && host.form->PressKey(EndKey) == takesEnd, what);
        // Throws away what the window got so far, or events from the action would stand in front
        // of the typed keys in the comparison below.
        host.window->TakeEvents();
        desktop.Type("Right");
        desktop.Type("End");
        host.Tick(8);
        // What the editor does not take must reach the host's window, as press and release. After
        // the click on a knob only End is left, "key 115, up 115, "; after Tab the text is empty;
        // before the first click it has both keys, Right first.
        const std::string expected =
            std::string(takesRight ? "" : "key 114, up 114, ") + (takesEnd ? "" : "key 115, up 115, ");
        Expect(host.window->TakeEvents() == expected, what + " from the desktop");
    }
    host.form->Close();
}

void AnswerTwoDialogs(Desktop& desktop)
{
    Host host(desktop);
    host.OpenDialog();
    host.desktop.Type("F1");
    host.WaitFor([&] { return host.CountDialogs() == 2; }, "a second dialog opens above the first");
    host.Tick(60);
    // Answer always takes the highest window, so this closes the second dialog, from 2 to 1, and
    // the next call the first, from 1 to 0.
    host.Answer();
    host.Answer();
    // Shows that the button still works after the pair, and leaves this dialog open: Host then
    // goes without a Close, its window first.
    host.OpenDialog();
}

// The host's window follows.
void DragCorner(Desktop& desktop)
{
    Host host(desktop);
    // Three pixels inside the lower right corner, at 592, 406, where the editor can be gripped.
    desktop.MoveTo(Place.right - 3, Place.bottom - 3);
    host.Tick();
    desktop.Press();
    // Ten moves of 10 by 5 pixels with a tick after each, so the editor follows a drag and not a
    // single jump. They add up to the 100 and 50 expected below.
    for (int i = 1; i <= 10; ++i) {
        desktop.MoveTo(Place.right - 3 + 10 * i, Place.bottom - 3 + 5 * i);
        host.Tick();
    }
    desktop.Release();
    host.WaitFor(
        [&] {
            const YRect place = host.window->GetScreenRect();
            return place.Width() == Place.Width() + 100 && place.Height() == Place.Height() + 50;
        },
        "the host's window follows");
    host.form->Close();
}

// Or the host would close its project without saving them.
void ChangeSettings(Desktop& desktop)
{
    Host host(desktop);
    // Waits about a second for late reports, then takes the count and sets it to zero in one step,
    // so that each check sees only what came since the last one.
    const auto rest = [&host] {
        host.Tick(60);
        return host.form->changes.exchange(0);
    };
    desktop.Click(Caption.x, Caption.y);
    Expect(rest() == 0, "a click alone changes nothing");
    desktop.Click(Upsampling.x, Upsampling.y);
    Expect(rest() == 1, "the host hears of changed settings");
    desktop.Click(AGC.x, AGC.y);
    Expect(rest() == 1, "and of a button");
    desktop.Click(SlotA.x, SlotA.y);
    Expect(rest() == 0, "a click on the present slot changes nothing");
    Expect(host.form->PressKey(TabKey) && host.form->PressKey(ReturnKey) && rest() == 1,
           "but keys that the host hands on do");
    desktop.Click(InputGain.x, InputGain.y, 4);
    host.Tick();
    // Drops what the first tick has reported. Whatever still arrived during the rest would be a
    // second report of the same change.
    host.form->changes = 0;
    Expect(rest() == 0, "a parameter is told once");
    desktop.Click(Upsampling.x, Upsampling.y);
    // Only 8 ticks, not the 60 of a rest, so the report may still be waiting when the editor
    // closes. Close must then deliver it, and the sum has to be 1 either way.
    host.Tick(8);
    host.form->Close();
    Expect(host.form->changes == 1, "also when the editor closes at once");
}

void CloseEditor(Desktop& desktop)
{
    Host host(desktop);
    for (int round = 0; round < 2; ++round) {
        host.OpenDialog();
        host.form->Close();
        host.ExpectNoDialog();
        // The same form opens again in the same window, which also takes a new count of windows
        // for the next round.
        host.Open();
        host.Tick(30); // or the next click would be half of a double click
    }
    host.form->Close();
}

void DestroyWindow(Desktop& desktop)
{
    Host host(desktop);
    host.OpenDialog();
    host.window->Destroy();
    // One less than at opening, because the host's window is gone along with the dialog: from 1
    // window to 2 with the dialog, then to 0.
    host.WaitFor([&] { return desktop.GetWindows().size() == host.windowCount - 1; }, "the dialog is gone with it");
    host.form->Close();
    host.window = std::make_unique<ForeignWindow>(Place);
    host.Open();
    host.window->Destroy(); // and it closes too late
    host.form->Close();
}

void DeletePlugin(Desktop& desktop)
{
    // The second round loads the library anew after it was unloaded, so anything the first one
    // left behind would show.
    for (int round = 0; round < 2; ++round) {
        Host host(desktop);
        host.OpenDialog();
        host.form.reset(); // the library is unloaded with it
        host.ExpectNoDialog();
    }
}

void DeleteOneOfTwo(Desktop& desktop)
{
    const std::unique_ptr<Form> other = makeForm();
    // The same size as Place but 620 pixels further right, so the editors do not overlap and a
    // click on Morph's place plus 620 hits the same button here.
    ForeignWindow otherWindow({640, 20, 1215, 409});
    other->Open(otherWindow.GetNumber());
    {
        Host host(desktop);
        host.OpenDialog();
        host.form.reset();
        host.ExpectNoDialog();
    }
    // Host is gone by now, so the other form has to be kept going by hand. Tells after at most 200
    // turns, some 3 s, whether the count was reached.
    const auto waitForWindows = [&](size_t count) {
        for (int i = 0; i < 200 && desktop.GetWindows().size() != count; ++i) {
            other->Idle();
            std::this_thread::sleep_for(16ms);
        }
        return desktop.GetWindows().size() == count;
    };
    Expect(waitForWindows(1), "only the other one's window is left");
    for (int i = 0; i < 8; ++i) { // right after a window was hidden clicks are dropped
        other->Idle();
        std::this_thread::sleep_for(16ms);
    }
    desktop.Click(Morph.x + 620, Morph.y);
    Expect(waitForWindows(2), "the other one still opens its dialogs");
}

void LoseServer(Desktop& desktop)
{
    Host host(desktop);
    host.OpenDialog();
    desktop.EndServer();
    host.form->Close(); // before its next idle call

    // A second server in the same process must work after the first was lost. This time the editor
    // gets idle calls without a server before it is closed, the other order of the two.
    Desktop other;
    Host next(other);
    next.OpenDialog();
    other.EndServer();
    next.Tick(5);
    next.form->Close();
}

void EndProcess(Desktop& desktop)
{
    // Never deleted, so no destructor closes anything: the process ends with the editor and its
    // dialog open.
    static Host* const host = new Host(desktop);
    host->OpenDialog();
}

void EndProcessAndDeleteLate(Desktop& desktop)
{
    static Host host(desktop); // goes after the library's own end
    host.OpenDialog();
}

// An open editor that shows nothing new costs nothing: hosts call up to 60 times a second.
void StayIdle(Desktop& desktop)
{
    Host host(desktop);
    desktop.Click(InputGain.x, InputGain.y);
    host.Tick(50);
    // Counts processor time, not time on the clock, and does not sleep between turns. POSIX has a
    // million clock units to the second, so the result is in microseconds.
    const auto measure = [&](const std::function<void(int)>& change) {
        constexpr int Turns = 500;
        const std::clock_t before = std::clock();
        for (int i = 0; i < Turns; ++i) {
            change(i);
            host.form->Idle();
        }
        return static_cast<double>(std::clock() - before) / Turns;
    };
    const double idle = measure([](int) {});
    // Right and Left take turns, so the knob moves in every turn and never gets stuck at an end.
    // The click above gave it the focus.
    const double turned = measure([&](int i) { host.form->PressKey(i % 2 ? LeftKey : RightKey); });
    std::printf("%.1f us a turn, %.1f while a knob moves\n", idle, turned);
    // Compared with the other measurement, not with a fixed time, so the speed of the machine
    // hardly matters: at 400 us a turn with the knob moving, idle turns must stay below 100.
    Expect(idle < turned / 4, "it is idle"); // a sixtieth, and with sanitizers a sixteenth
}

void Look()
{
    const std::unique_ptr<Form> form = makeForm();
    ForeignWindow window({20, 20, 1259, 779});
    form->Open(window.GetNumber());
    for (;;) {
        form->Idle();
        std::this_thread::sleep_for(16ms);
    }
}

// A picture of the whole screen after a person has done these steps: "X,Y" and "X,Y,BUTTON" are clicks, "X,Y-X,Y" is a
// drag, a number waits for so many milliseconds, "FILE.png" takes another picture, and the rest are names of keys; "+"
// in front of one holds it, "-" releases it.
void TakePicture(const char* file, const std::vector<std::string>& steps)
{
    Desktop desktop;
    const std::unique_ptr<Form> form = makeForm();
    // The cast gives null for a VST 3 form, so only the VST 2 form plays while the picture is
    // taken.
    if (auto* const playing = dynamic_cast<VST2Form*>(form.get()))
        playing->Play();
    ForeignWindow window({20, 20, 1259, 779});
    form->Open(window.GetNumber());
    // Rounds up to whole turns of 16 ms: 300 ms are 19 idle calls.
    const auto goOn = [&](int milliseconds) {
        for (int i = 0; i < milliseconds; i += 16) {
            form->Idle();
            std::this_thread::sleep_for(16ms);
        }
    };
    goOn(1000);
    for (const std::string& step : steps) {
        int x = 0;
        int y = 0;
        int toX = 0;
        int toY = 0;
        int button = 1;
        // Tried before the clicks, because "10,20-30,40" would also pass as a click at 10, 20.
        // Both tests come before the signs and names below.
        if (std::sscanf(step.c_str(), "%d,%d-%d,%d", &x, &y, &toX, &toY) == 4) {
            desktop.MoveTo(x, y);
            desktop.Press();
            for (int i = 1; i <= 10; ++i) {
                // Whole numbers, but the last step lands exactly on the goal: from 100 to 150 the
                // third is at 115 and the tenth at 150.
                desktop.MoveTo(x + (toX - x) * i / 10, y + (toY - y) * i / 10);
                goOn(16);
            }
            desktop.Release();
        } else if (std::sscanf(step.c_str(), "%d,%d,%d", &x, &y, &button) >= 2) {
            desktop.Click(x, y, button);
        } else if (step[0] == '+') {
            desktop.HoldKey(step.c_str() + 1);
        } else if (step[0] == '-') {
            desktop.ReleaseKey(step.c_str() + 1);
        } else if (step.ends_with(".png")) {
            // Asked before the numbers, or "1.png" would be read as a wait of 1 ms. A step "0" is
            // no wait either and ends up as a key.
            Expect(desktop.SavePicture(step), "the picture is written");
        } else if (std::atoi(step.c_str()) > 0) {
            goOn(std::atoi(step.c_str()));
        } else {
            desktop.Type(step.c_str());
        }
        goOn(300);
    }
    Expect(desktop.SavePicture(file), "the picture is written");
}

const struct {
    std::string_view name;
    void (*run)(Desktop& desktop);
} cases[] = {
    {"AnswerDialogs", AnswerDialogs},
    {"AnswerTwoDialogs", AnswerTwoDialogs},
    {"ShareKeys", ShareKeys},
    {"DragCorner", DragCorner},
    {"ChangeSettings", ChangeSettings},
    {"CloseEditor", CloseEditor},
    {"DestroyWindow", DestroyWindow},
    {"DeletePlugin", DeletePlugin},
    {"DeleteOneOfTwo", DeleteOneOfTwo},
    {"LoseServer", LoseServer},
    {"StayIdle", StayIdle},
    {"EndProcess", EndProcess},
    {"EndProcessAndDeleteLate", EndProcessAndDeleteLate},
};

// Linux lists one directory here for every thread of the process, the main one included.
auto CountThreads()
{
    return std::distance(std::filesystem::directory_iterator("/proc/self/task"), {});
}

} // namespace

int main(int count, char** arguments)
{
    if (count < 4)
        return 2;
    const std::string_view name = arguments[1];
    const char* const path = arguments[2];
    if (std::string_view(arguments[3]) == "vst2")
        makeForm = [path] { return std::make_unique<VST2Form>(path); };
    else
        makeForm = [path] { return std::make_unique<VST3Form>(path); };
    if (name == "Look")
        Look();
    if (name == "Picture") {
        TakePicture(arguments[4], {arguments + 5, arguments + count});
        return 0;
    }
    // On the heap because the EndProcess cases return without deleting it: a static Host is
    // destroyed after main and still refers to it. Any fifth argument asks for Openbox.
    auto* const desktop = new Desktop(count > 4 ? Desktop::Manager::Openbox : Desktop::Manager::None);
    // Counted after the desktop was made, so that threads of its own would be in both numbers.
    const auto threads = CountThreads();
    for (const auto& [each, run] : cases) {
        if (each != name)
            continue;
        run(*desktop);
        if (name.starts_with("EndProcess"))
            return 0;
        Expect(CountThreads() == threads, "no thread is left");
        delete desktop;
        return 0;
    }
    return 2;
}
