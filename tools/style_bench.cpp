// How long a style takes to load, and what controls cost next to blending pictures of their sizes. The argument is the
// seconds for each line.
#include "gui/style_drawer.h"
#include "tools/measure.h"
#include "tools/sheet.h"
#include "values/unit_values.h"
#include "widgets/button.h"
#include "widgets/knob.h"

#include <cstdlib>

int main(int count, char** arguments)
{
    // Seven measurements take this long, one for loading and two for each of three controls, so
    // the default needs a little over two seconds.
    const double duration = count > 1 ? std::atof(arguments[1]) : 0.3;
    const Sheet sheet;
    const double loading = MeasureSeconds(duration, [] {
        YTexturedStyle style;
        style.Initialize();
    });
    std::printf("%-24s %6.2f ms\n", "loading", loading * 1e3);

    double level = 1;
    YValueVolume gain(&level, 0.01, 10);
    YWindow window(nullptr, "bench", "Bench");
    YKnob& knob = window.Add<YKnob>("knob", &gain);
    knob.SetKnobContent(YSharedContentData("Ceiling"));
    YButton& button = window.Add<YButton>("button", YSharedContentData("Reset"));
    button.SetSize({84, 24});
    YPanel& panel = window.Add<YPanel>("panel");
    panel.SetCaption("Saturation");
    panel.SetSize({300, 30});
    // Showing the window once gets its first painting done before anything is timed.
    Sheet::Take(window);

    double painting = 0;
    double blending = 0;
    const auto measure = [&](const char* name, YControl& control) {
        const YSize size = control.GetEffectiveSize();
        YBitmap ground(size.width, size.height, true);
        YBitmap picture(size.width, size.height);
        // Half transparent, so that the pixels have to be mixed with the ground and not just
        // replaced.
        picture.Fill(YColor(200, 100, 50, 128));
        // Both measurements draw through this drawer into the same bitmap, without the event loop,
        // so their times can be compared.
        YDrawerUsingStyle drawer(control, control.GetStyle(), &ground);
        const double painted = MeasureSeconds(duration, [&] {
            control.PaintBackground(drawer);
            control.Paint(drawer);
        });
        const double blended = MeasureSeconds(
            duration, [&] { drawer.BitBlt(ground.GetBounds(), picture, {}, 255, YColorOp::Alphablend); });
        std::printf("%-24s %6.2f us, blending a picture %.2f us\n", name, painted * 1e6, blended * 1e6);
        painting += painted;
        blending += blended;
    };
    measure("knob", knob);
    measure("button", button);
    measure("panel with a caption", panel);
    // Divides the sums and does not average the three ratios, so a control that takes longer
    // weighs more: 12 us of painting against 4 us of blending gives 3.0.
    std::printf("%-24s %6.1f times the pictures\n", "together", painting / blending);
}
