// What a tree of 2,000 controls costs. Each figure stands next to that of a tree of 200, since other work on the
// machine slows both. The argument is the seconds for each line.

#include "gui/grid_layout.h"
#include "gui/static.h"
#include "tools/measure.h"
#include "tools/sheet.h"

#include <cstdlib>
#include <memory>
#include <string>

namespace {

constexpr int Few = 200;
constexpr int Many = 2000;
// Counts the panel itself: 1 panel and 49 labels. So 2000 controls are 40 panels and 200 are 4;
// counts should be multiples of 50.
constexpr int InPanel = 50;

double duration = 0.3;
// Summed up by Label::Paint and set back to 0 before each repaint in Measure.
int64_t paintedPixels = 0;

class Label final : public YStatic {
public:
    using YStatic::YStatic;
    void Paint(YDrawer& drawer) override
    {
        // The clip is counted and not the label's size, so painting more than was needed shows up
        // in the sum.
        const YRect clip = drawer.GetClipRect();
        paintedPixels += int64_t(clip.Width()) * clip.Height();
        YStatic::Paint(drawer);
    }
};

// Panels in a grid, with short texts in grids of their own.
std::unique_ptr<YWindow> MakeWindow(int count)
{
    auto window = std::make_unique<YWindow>(nullptr, "", "Bench");
    YLayout& panels = window->AddLayout<YLayoutGrid>(8, 0);
    for (int made = 0; made < count; made += InPanel) {
        YPanel& panel = window->Add<YPanel>("");
        panels.AddControl(panel);
        YLayout& grid = panel.AddLayout<YLayoutGrid>(5, 0);
        // Starts at 1 because the panel is the first of the InPanel controls.
        for (int i = 1; i < InPanel; ++i)
            grid.AddControl(panel.Add<Label>("", YString("Gain")));
    }
    Sheet::Take(*window);
    return window;
}

// Times are in seconds for a single operation.
struct Costs {
    double measuring = 0;
    double arranging = 0;
    double hitting = 0;
    double repainting = 0;
    double repaintedShare = 0; // of the control
};

Costs Measure(int count)
{
    const std::unique_ptr<YWindow> window = MakeWindow(count);
    Costs costs;
    costs.measuring = MeasureSeconds(duration, [&] { window->ResetSizeCache(); });
    costs.arranging = MeasureSeconds(duration, [&] { window->UpdateGeometry(); });

    // Children are asked from the last one on: the first panel is the farthest.
    YControl& first = *window->GetChildren()[0];
    YControl& label = *first.GetChildren()[0];
    // One pixel inside the label's corner, so that the point belongs to the label and not to its
    // border with a neighbour.
    const YPoint point = {label.GetPositionInWindow().x + 1, label.GetPositionInWindow().y + 1};
    constexpr int Repeats = 1000;
    // One search is too short to time well, so a run does 1000 and the result is divided by 1000.
    // Hitting any control but the label ends the program, as the figure would then be for another
    // search.
    costs.hitting = MeasureSeconds(duration,
                                   [&] {
                                       for (int i = 0; i < Repeats; ++i) {
                                           if (&window->ContentAt(point) != &label)
                                               std::abort();
                                       }
                                   }) /
                    Repeats;

    // Lets pending events finish first, so that their work is not counted as repainting.
    platform::EventLoop::Get().Serve();
    const YSize size = label.GetSize();
    costs.repainting = MeasureSeconds(duration, [&] {
        paintedPixels = 0;
        label.Repaint();
    });
    // Holds the pixels of the last run alone. A share of 1 means that just the label's own area
    // was painted, 2 that twice as much was.
    costs.repaintedShare = double(paintedPixels) / (size.width * size.height);
    return costs;
}

// A limit of 0 means that none is printed; others are shown beside the figure and not enforced,
// 2e-3 as 2000 us. With ten times the controls, a ratio near 10 means a cost that grows with their
// number, and one near 1 a cost that does not.
void Print(const char* name, double many, double few, double limit)
{
    std::printf("%-28s %9.2f us", name, many * 1e6);
    if (limit > 0)
        std::printf(", at most %.0f us", limit * 1e6);
    std::printf("; %5.1f times that of %d\n", many / few, Few);
}

} // namespace

int main(int argumentCount, char** arguments)
{
    if (argumentCount > 1)
        duration = std::atof(arguments[1]);
    const Sheet sheet;
    const Costs few = Measure(Few);
    const Costs many = Measure(Many);
    Print("measuring and arranging", many.measuring, few.measuring, 2e-3);
    Print("arranging", many.arranging, few.arranging, 0);
    Print("finding who is hit", many.hitting, few.hitting, 5e-6);
    Print("repainting one control", many.repainting, few.repainting, 0);
    std::printf("%-28s %9.2f times its own pixels\n", "", many.repaintedShare);
}
