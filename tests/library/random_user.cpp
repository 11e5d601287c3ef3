// random_user LIBRARY SECONDS [SEED]: somebody who clicks, drags and types anywhere in two editors, while sound plays,
// the host moves parameters, saves and loads, and closes and deletes what it likes. The same seed does the same steps.

#include "tests/library/editor_forms.h"
#include "tests/support/desktop.h"

#include <array>
#include <chrono>
#include <fcntl.h>
#include <filesystem>
#include <linux/landlock.h>
#include <memory>
#include <random>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <thread>
#include <unistd.h>
#include <vector>

namespace {

using namespace std::chrono_literals;

// ActAtRandom hands one of these names to Desktop::Type, with the same chance for all sixteen.
constexpr const char* Keys[] = {"Escape", "Return", "Tab",  "space", "Left", "Right", "Up",     "Down",
                                "Home",   "End",    "Next", "a",     "5",    "minus", "Delete", "BackSpace"};

// It has no lock, so the main thread alone draws from it. An Automation takes a single seed here,
// in its constructor, and then uses a generator of its own. Otherwise the timing of the threads
// would change the order of the draws, and the same seed would no longer do the same steps.
std::mt19937 dice;

// Gives 0 to end - 1. end must be above zero, as the remainder by zero is undefined.
int Random(int end)
{
    return static_cast<int>(dice() % static_cast<unsigned>(end));
}

// The file dialog deletes folders, with all that is in them. From now on this process changes only what lies in $HOME.
bool StayAtHome()
{
    // Landlock refuses the rights named here wherever no rule grants them. Rights that are not
    // named, such as reading, stay as they were.
    landlock_ruleset_attr changes = {};
    changes.handled_access_fs = LANDLOCK_ACCESS_FS_WRITE_FILE | LANDLOCK_ACCESS_FS_REMOVE_DIR |
                                LANDLOCK_ACCESS_FS_REMOVE_FILE | LANDLOCK_ACCESS_FS_MAKE_DIR |
                                LANDLOCK_ACCESS_FS_MAKE_REG;
    const char* const folder = std::getenv("HOME");
    // The folder must exist before open() can give a descriptor of it for the rule.
    std::filesystem::create_directories(folder);
    const auto rules = static_cast<int>(syscall(SYS_landlock_create_ruleset, &changes, sizeof changes, 0));
    const landlock_path_beneath_attr home = {.allowed_access = changes.handled_access_fs,
                                             .parent_fd = open(folder, O_PATH)};
    // The order counts: the rule has to be in the set before the set is put in force, and the
    // kernel wants PR_SET_NO_NEW_PRIVS from an ordinary process first. Where the kernel has no
    // Landlock, rules is -1, the first call fails and the result is false.
    return syscall(SYS_landlock_add_rule, rules, LANDLOCK_RULE_PATH_BENEATH, &home, 0) == 0 &&
           prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 && syscall(SYS_landlock_restrict_self, rules, 0) == 0;
}

// Another thread of the host: now and then another value, or all settings saved and loaded.
class Automation {
public:
    explicit Automation(VST2Instance& instance) : instance_(instance)
    {
        thread_ = std::jthread([this, seed = dice()](const std::stop_token& stop) { Automate(stop, seed); });
    }

private:
    void Automate(const std::stop_token& stop, unsigned seed)
    {
        std::minstd_rand random(seed);
        vst2::Effect& effect = *instance_.GetEffect();
        while (!stop.stop_requested()) {
            // One in 40 saves and loads, which at 25 ms a round is about once a second. The others
            // set a parameter, to a value from 0 / 999 = 0 up to 999 / 999 = 1.
            const auto choice = random() % 40;
            // GetChunk points this at the settings. SetChunk gets a copy of them in a temporary
            // vector, which lives until that call has returned.
            void* data = nullptr;
            if (choice > 0)
                effect.setParameter(&effect,
                                    static_cast<int32_t>(random() % static_cast<unsigned>(effect.parameterCount)),
                                    static_cast<float>(random() % 1000) / 999);
            else if (const int64_t size = instance_.Dispatch(vst2::GetChunk, 0, 0, &data); size > 0)
                instance_.Dispatch(vst2::SetChunk, 0, size,
                                   std::vector<char>(static_cast<char*>(data), static_cast<char*>(data) + size).data());
            std::this_thread::sleep_for(25ms);
        }
    }

    VST2Instance& instance_;
    // Declared last, so it is destroyed first: a jthread then asks its function to stop and joins
    // it.
    std::jthread thread_;
};

// One plug-in in its host's window.
class Track {
public:
    Track(const char* path, bool isVST2, const YRect& place) : path_(path), isVST2_(isVST2), place_(place) { Make(); }
    ~Track() { Delete(); }

    void Idle() const { form_->Idle(); }
    // Half of the draws, 3 to 5, close the editor and open it again in the same window, while the
    // plug-in lives on. The calls of Idle give it a turn while it is closed or hidden.
    void Disturb()
    {
        switch (Random(6)) {
        case 0:
            Delete();
            return Make();
        case 1:
            return window_->SetSize(300 + Random(400), 200 + Random(400));
        case 2:
            window_->SetVisible(false);
            Idle();
            return window_->SetVisible(true);
        default:
            form_->Close();
            Idle();
            form_->Open(window_->GetNumber());
        }
    }

private:
    // The window comes first, because the form opens in its number. The automation keeps a
    // reference to the instance, which stays valid when form moves to form_: only the pointer
    // moves.
    void Make()
    {
        window_ = std::make_unique<ForeignWindow>(place_);
        if (isVST2_) {
            auto form = std::make_unique<VST2Form>(path_);
            form->Play();
            automation_ = std::make_unique<Automation>(form->GetInstance());
            form_ = std::move(form);
        } else {
            form_ = std::make_unique<VST3Form>(path_);
        }
        form_->Open(window_->GetNumber());
    }
    // The automation goes first, since its thread still calls the instance. The window goes last,
    // so that the form has it to the end. Half of the time the form is deleted while its editor is
    // open.
    void Delete()
    {
        automation_.reset();
        if (Random(2) == 0)
            form_->Close();
        form_.reset();
        window_.reset();
    }

    const char* path_;
    bool isVST2_;
    YRect place_;
    std::unique_ptr<ForeignWindow> window_;
    std::unique_ptr<Form> form_;
    std::unique_ptr<Automation> automation_;
};

void ActAtRandom(Desktop& desktop)
{
    // Mostly in the window in front.
    const YRect screen = {0, 0, Desktop::Width - 1, Desktop::Height - 1};
    const YRect area = Random(4) > 0 ? desktop.GetWindows().back() : screen;
    const int x = area.left + Random(area.Width());
    const int y = area.top + Random(area.Height());
    // Press and release are separate steps, so moves drawn between them become drags. Draws 5 to
    // 9, half of them, are plain clicks.
    switch (Random(10)) {
    case 0:
        return desktop.Type(Keys[Random(std::size(Keys))]);
    case 1:
        return desktop.Click(x, y, 3 + Random(3));
    case 2:
        desktop.MoveTo(x, y);
        return desktop.Press();
    case 3:
        desktop.MoveTo(x, y);
        return desktop.Release();
    case 4:
        return desktop.MoveTo(x, y);
    default:
        return desktop.Click(x, y);
    }
}

} // namespace

int main(int count, char** arguments)
{
    if (count < 3)
        return 2;
    const unsigned seed = count > 3 ? static_cast<unsigned>(std::atoi(arguments[3])) : std::random_device()();
    // Printed and flushed before anything else happens, so that it can be read even after a crash
    // and given as SEED.
    std::printf("seed %u\n", seed);
    std::fflush(stdout);
    dice.seed(seed);

    Desktop desktop;
    // Landlock binds the calling thread and the threads it starts later, so this stands before the
    // tracks, which start theirs.
    if (!StayAtHome()) {
        std::puts("This system can't keep him from deleting folders of yours.");
        return 77;
    }
    std::array<std::unique_ptr<Track>, 2> tracks = {
        std::make_unique<Track>(arguments[1], true, YRect{10, 10, 629, 449}),
        std::make_unique<Track>(arguments[1], false, YRect{640, 10, 1259, 449})};
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(std::atoi(arguments[2]));
    int steps = 0;
    for (; std::chrono::steady_clock::now() < end; ++steps) {
        ActAtRandom(desktop);
        // Random(4) gives 0 to 3, so there are one to four rounds, with 5 ms of rest after each.
        for (int i = Random(4); i >= 0; --i) {
            for (const auto& track : tracks)
                track->Idle();
            std::this_thread::sleep_for(5ms);
        }
        if (Random(100) == 0)
            tracks[static_cast<size_t>(Random(2))]->Disturb();
    }
    // The last press may still be held when the time is up.
    desktop.Release();
    std::printf("%d steps\n", steps);
    return 0;
}
