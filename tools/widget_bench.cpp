// What widgets cost that hold much, or are repainted all the time. Each figure stands next to that of a small or still
// one, since other work on the machine slows both. The argument is the seconds for each line.

#include "tools/measure.h"
#include "tools/sheet.h"
#include "values/unit_values.h"
#include "widgets/button.h"
#include "widgets/knob.h"
#include "widgets/list_box.h"
#include "widgets/peak_meter.h"
#include "widgets/tree_control.h"

#include <cstdlib>

namespace {

constexpr int Few = 40;
constexpr int Many = 100'000;
constexpr YSize Size = {300, 400};

// Read by every measurement below, so main has to set it before the first one starts.
double duration = 0.3;

// Takes seconds and prints microseconds: a limit of 20e-3 comes out as 20000 us. The limit is only
// printed beside the figure; nothing here compares the two or fails.
void Print(const char* name, double seconds, double limit, double comparison, const char* compared)
{
    std::printf("%-28s %9.1f us, at most %6.0f us; %7.2f times %s\n", name, seconds * 1e6, limit * 1e6,
                seconds / comparison, compared);
}

void Show(YControl& window)
{
    window.GetDescriptor()->savesState = false;
    window.ShowModeless(nullptr);
    platform::EventLoop::Get().Serve();
}

struct Costs {
    double opening = 1e9;
    double scrolling = 1e9;
};

void Fill(YListBox& list, int count)
{
    // Held until the function returns, so all entries are appended under one lock.
    const YSyncGuard guard = list.LockForChange();
    for (int i = 0; i < count; ++i)
        list.Append<YListBoxItem>(YSharedContentData("Preset " + YString::FromInteger(i)));
}

void Fill(YTreeControl& tree, int count)
{
    auto root = std::make_unique<YTreeControlItem>(YSharedContentData("Presets"));
    // A folder and its nine presets make ten items, so 40 gives 4 folders and 40 items below the
    // root, and 100'000 gives 10'000 folders.
    for (int folder = 0; folder < count / 10; ++folder) {
        YTreeControlItem& item = root->Append(YSharedContentData("Folder " + YString::FromInteger(folder)));
        for (int i = 0; i < 9; ++i)
            item.Append(YSharedContentData("Preset " + YString::FromInteger(i)));
    }
    tree.SetRoot(std::move(root));
}

// These two overloads give MeasureEntries one call for both kinds of widget, whose own ways of
// scrolling differ.
void ScrollTo(YListBox& list, int row)
{
    list.ScrollTo(row);
}

void ScrollTo(YTreeControl& tree, int row)
{
    // The result is dereferenced at once, so the row must exist in the tree.
    tree.SetTopItem(*tree.GetItemAt(row));
}

// From the entries, which are there already, to the picture; then from one row to the next.
template<class Widget>
Costs MeasureEntries(int count)
{
    Costs costs;
    YWindow window(nullptr, "bench", "");
    auto& widget = window.Add<Widget>("");
    static_cast<YControl&>(widget).SetSize(Size);
    Fill(widget, count);
    // The entries were filled in before, so the time covers refreshing, showing, one turn of the
    // event loop and closing. Closing belongs to the round, as the next one has to open the window
    // again.
    costs.opening = MeasureSeconds(duration, [&] {
        widget.Refresh();
        Show(window);
        window.CloseWindow();
    });
    // The last round above left the window closed.
    Show(window);
    int row = count / 2;
    costs.scrolling = MeasureSeconds(duration, [&] {
        // Jumps between the top and the middle, so that no round scrolls to where the widget
        // already is: with 40 entries the rows are 0, 20, 0 and so on.
        row = row == count / 2 ? 0 : count / 2;
        ScrollTo(widget, row);
        platform::EventLoop::Get().Serve();
    });
    return costs;
}

template<class Widget>
void MeasureMany(const char* opening, const char* scrolling)
{
    const Costs many = MeasureEntries<Widget>(Many); // first: then both find memory that was used before
    const Costs few = MeasureEntries<Widget>(Few);
    Print(opening, many.opening, 20e-3, few.opening, "one with 40 entries");
    Print(scrolling, many.scrolling, 1e-3, few.scrolling, "one with 40 entries");
}

struct CountingButton final : YButton {
    using YButton::YButton;
    void Paint(YDrawer& drawer) override
    {
        ++painted;
        YButton::Paint(drawer);
    }
    int painted = 0;
};

// A step of a drag in a full window.
void MeasureKnob()
{
    double level = 1;
    YValueVolume gain(&level, 0.01, 10);
    YWindow window(nullptr, "bench", "");
    std::vector<CountingButton*> others;
    for (int i = 0; i < 40; ++i) {
        auto& button = window.Add<CountingButton>("", YSharedContentData("Reset"));
        // Eight buttons to a row: number 10 stands at x = 2 * 90 = 180 and y = 60 + 1 * 30 = 90.
        static_cast<YControl&>(button).SetPosition({i % 8 * 90, 60 + i / 8 * 30});
        others.push_back(&button);
    }
    YKnob& knob = window.Add<YKnob>("knob", &gain);
    Show(window);
    // The yardstick for the knob: the same turn of the loop, but with everything invalid.
    const double all = MeasureSeconds(duration, [&] {
        window.Invalidate();
        platform::EventLoop::Get().Serve();
    });
    const auto countPainted = [&] {
        int painted = 0;
        for (const CountingButton* const other : others)
            painted += other->painted;
        return painted;
    };
    // Taken after the full repaints above, so that only paintings during the knob's steps are
    // counted.
    const int before = countPainted();
    int step = 1;
    const double one = MeasureSeconds(duration, [&] {
        // The sign flips each time, -1, 1, -1, so the knob stays near its start however many
        // rounds there are.
        knob.StepBy(step = -step);
        platform::EventLoop::Get().Serve();
    });
    // The last figure is the sum over all rounds and all 40 buttons, not a count for each step.
    std::printf("%-28s %9.1f us; %7.2f times the whole window, others repainted: %d\n", "a knob's step", one * 1e6,
                one / all, countPainted() - before);
}

void MeasureMeters()
{
    YPeakMeter meters;
    YWindow window(nullptr, "bench", "");
    YControl& meter = meters.AddGainReductionMeter(window, YPeakMeter::Reduction, "R", YStdColor::Blue);
    meter.SetSize({40, 300});
    meters.SetChannels(0b11);
    Show(window);
    // Starts at the clock's epoch and is moved on by hand, so the meters see ten seconds pass in
    // each round without any waiting.
    YPeakMeter::Clock::time_point now;
    const auto refresh = [&](double gain) {
        for (const int channel : {0, 1})
            meters.ShowReduction(channel, gain);
        meters.UpdateAll(now += std::chrono::seconds(10)); // the last level has gone
        platform::EventLoop::Get().Serve();
    };
    double gain = 0.5;
    const double still = MeasureSeconds(duration, [&] { refresh(gain); });
    const double idle = MeasureSeconds(duration, [] { platform::EventLoop::Get().Serve(); });
    // Alternates between about 0.6 and 0.5, so each round shows another level than the one before.
    const double moving = MeasureSeconds(duration, [&] { refresh(gain = 1.1 - gain); });
    Print("a meter that moves", moving, 20e-6, idle, "an idle turn");
    Print("a meter that stands still", still, 20e-6, idle, "an idle turn");
}

} // namespace

int main(int count, char** arguments)
{
    if (count > 1)
        duration = std::atof(arguments[1]);
    const Sheet sheet;
    MeasureMany<YListBox>("opening a list", "scrolling it");
    MeasureMany<YTreeControl>("opening a tree", "scrolling it");
    MeasureKnob();
    MeasureMeters();
}
