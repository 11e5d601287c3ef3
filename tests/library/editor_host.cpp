// editor_host CASE LIBRARY vst2|vst3 [openbox]: a host with a window of its own, an X server, and a person in front of
// it. The case has passed when the program ends with 0. With "Look" it stays on the present desktop until somebody ends
// it.
//
// The library's editor is blue, orange after an answer; a click opens a green dialog in the middle of the screen. There
// a click answers it, and the right button opens a yellow one above it.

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

constexpr uint32_t Blue = 0x2040A0;
constexpr uint32_t Orange = 0xE08020;
constexpr uint32_t Green = 0x20A040;
constexpr uint32_t Yellow = 0xE0D030;
constexpr YPoint Inside = {150, 150}; // a place in the editor
constexpr YPoint Centre = {Desktop::Width / 2, Desktop::Height / 2};

std::function<std::unique_ptr<Form>()> makeForm;

// The host ticks on whatever the editor does.
struct Host {
    explicit Host(Desktop& desktop) : desktop(desktop), form(makeForm()), window(std::make_unique<ForeignWindow>(Place))
    {
        form->resize = [this](int width, int height) { window->SetSize(width, height); };
        form->Open(window->GetNumber());
        WaitForColour(Inside, Blue, "the editor shows");
    }

    void Tick()
    {
        const auto begin = std::chrono::steady_clock::now();
        form->Idle();
        Expect(std::chrono::steady_clock::now() - begin < 1s, "the host goes on");
        std::this_thread::sleep_for(16ms);
    }
    void WaitForColour(YPoint place, uint32_t colour, const char* what)
    {
        for (int i = 0; i < 500 && desktop.GetPixel(place.x, place.y) != colour; ++i)
            Tick();
        Expect(desktop.GetPixel(place.x, place.y) == colour, what);
    }
    void OpenDialog()
    {
        // Right after a window was hidden clicks are dropped.
        for (int i = 0; i < 8; ++i)
            Tick();
        desktop.Click(Inside.x, Inside.y);
        WaitForColour(Centre, Green, "a dialog opens");
    }
    void ExpectNoDialog() const
    {
        for (int i = 0; i < 100 && desktop.GetPixel(Centre.x, Centre.y) == Green; ++i)
            std::this_thread::sleep_for(10ms);
        Expect(desktop.GetPixel(Centre.x, Centre.y) != Green, "the dialog is gone");
    }

    static constexpr YRect Place = {20, 20, 419, 319};
    Desktop& desktop;
    std::unique_ptr<Form> form;
    std::unique_ptr<ForeignWindow> window;
};

void AnswerDialogs(Desktop& desktop)
{
    Host host(desktop);
    for (int round = 0; round < 2; ++round) {
        host.OpenDialog();
        for (int i = 0; i < 20; ++i)
            host.Tick();
        desktop.Click(Centre.x, Centre.y);
        host.WaitForColour(Inside, Orange, "the editor gets the answer");
        host.ExpectNoDialog();
    }
    Expect(host.form->PressKey('d'), "a key that opens a dialog is used");
    host.WaitForColour(Centre, Green, "it opens one, too");
    host.form->Close();
}

// The host's window follows.
void DragCorner(Desktop& desktop)
{
    Host host(desktop);
    host.form->Idle();
    desktop.MoveTo(415, 315);
    host.Tick();
    desktop.Press();
    for (int i = 1; i <= 10; ++i) {
        desktop.MoveTo(415 + 10 * i, 315 + 5 * i);
        host.Tick();
    }
    desktop.Release();
    host.WaitForColour({515, 365}, Blue, "the editor has grown");
    const YRect place = host.window->GetScreenRect();
    Expect(place.Width() == 500 && place.Height() == 350, "the host's window is as large");
    host.form->Close();
}

// Each is opened where a failure is handled, and each failure has to come back to its own caller.
void AnswerTwoDialogs(Desktop& desktop)
{
    Host host(desktop);
    host.OpenDialog();
    desktop.Click(Centre.x, Centre.y, 3);
    host.WaitForColour(Centre, Yellow, "a second dialog opens above the first");
    for (int i = 0; i < 60; ++i)
        host.Tick();
    desktop.Click(Centre.x, Centre.y);
    host.WaitForColour(Centre, Green, "the first one is still there");
    for (int i = 0; i < 8; ++i)
        host.Tick();
    desktop.Click(Centre.x, Centre.y);
    host.WaitForColour(Inside, Orange, "the editor gets its own answer");
}

void CloseEditor(Desktop& desktop)
{
    Host host(desktop);
    for (int round = 0; round < 2; ++round) {
        host.OpenDialog();
        host.form->Close();
        host.ExpectNoDialog();
        host.form->Open(host.window->GetNumber());
        host.WaitForColour(Inside, Blue, "the editor shows again");
    }
    host.form->Close();
}

void DestroyWindow(Desktop& desktop)
{
    Host host(desktop);
    host.OpenDialog();
    host.window->Destroy();
    for (int i = 0; i < 5; ++i)
        host.Tick();
    host.ExpectNoDialog();
    host.form->Close();
    host.window = std::make_unique<ForeignWindow>(Host::Place);
    host.form->Open(host.window->GetNumber());
    host.WaitForColour(Inside, Blue, "the editor shows in a new window");
    host.window->Destroy(); // and it closes too late
    host.form->Close();
}

void DeletePlugin(Desktop& desktop)
{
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
    ForeignWindow otherWindow({700, 20, 1099, 319});
    other->Open(otherWindow.GetNumber());
    {
        Host host(desktop);
        host.OpenDialog();
        host.form.reset();
        host.ExpectNoDialog();
    }
    for (int i = 0; i < 100 && desktop.GetPixel(830, 150) != Blue; ++i) {
        other->Idle();
        std::this_thread::sleep_for(16ms);
    }
    Expect(desktop.GetPixel(830, 150) == Blue, "the other one still shows");
}

void LoseServer(Desktop& desktop)
{
    Host host(desktop);
    host.OpenDialog();
    desktop.EndServer();
    for (int i = 0; i < 5; ++i)
        host.Tick();
    host.form->Close();
}

void EndProcess(Desktop& desktop)
{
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
    constexpr int Turns = 2000;
    Host host(desktop);
    for (int i = 0; i < 50; ++i)
        host.Tick();
    const std::clock_t before = std::clock();
    for (int i = 0; i < Turns; ++i)
        host.form->Idle();
    const double used = 1e6 * static_cast<double>(std::clock() - before) / CLOCKS_PER_SEC / Turns;
    std::printf("%.1f us a turn\n", used);
    Expect(used < 150, "it is idle");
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
// drag, a number waits for so many milliseconds, "FILE.png" takes another picture, and the rest are names of keys.
void TakePicture(const char* file, const std::vector<std::string>& steps)
{
    Desktop desktop;
    const std::unique_ptr<Form> form = makeForm();
    if (auto* const playing = dynamic_cast<VST2Form*>(form.get()))
        playing->Play();
    ForeignWindow window({20, 20, 1259, 779});
    form->Open(window.GetNumber());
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
        if (std::sscanf(step.c_str(), "%d,%d-%d,%d", &x, &y, &toX, &toY) == 4) {
            desktop.MoveTo(x, y);
            desktop.Press();
            for (int i = 1; i <= 10; ++i) {
                desktop.MoveTo(x + (toX - x) * i / 10, y + (toY - y) * i / 10);
                goOn(16);
            }
            desktop.Release();
        } else if (std::sscanf(step.c_str(), "%d,%d,%d", &x, &y, &button) >= 2) {
            desktop.Click(x, y, button);
        } else if (step.ends_with(".png")) {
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
    {"DragCorner", DragCorner},
    {"CloseEditor", CloseEditor},
    {"DestroyWindow", DestroyWindow},
    {"DeletePlugin", DeletePlugin},
    {"DeleteOneOfTwo", DeleteOneOfTwo},
    {"LoseServer", LoseServer},
    {"StayIdle", StayIdle},
    {"EndProcess", EndProcess},
    {"EndProcessAndDeleteLate", EndProcessAndDeleteLate},
};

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
    auto* const desktop = new Desktop(count > 4 ? Desktop::Manager::Openbox : Desktop::Manager::None);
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
