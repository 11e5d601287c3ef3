// What the editor costs: until it shows, painted as a whole, and while music plays. The last figure is a share of one
// core. editor_bench [SECONDS of music]

#include "dialogs/custom_editor.h"
#include "dialogs/dialogs.h"
#include "hosts/player/mix.h"
#include "presets/preset_manager.h"
#include "richtext/stml.h"
#include "tests/support/temporary_folder.h"
#include "tools/measure.h"
#include "tools/sheet.h"
#include "widgets/widget_library.h"

#include <cstdlib>
#include <ctime>
#include <thread>

namespace {

// The cast is not checked: the plugin has to be a YArbenloAudioEffectPlugin. The contents must
// exist before the sheet takes the window.
std::unique_ptr<YCustomEditor> OpenEditor(YAudioPlugin& plugin)
{
    auto editor = std::make_unique<YCustomEditor>(static_cast<YArbenloAudioEffectPlugin&>(plugin));
    editor->CreateContents();
    Sheet::Take(editor->GetWindow());
    return editor;
}

// The sound is counted apart: it runs without an editor, too.
double MeasureWhilePlaying(YAudioPlugin& plugin, double seconds)
{
    constexpr int Block = 480; // 10 ms
    YTestMix mix(48000);
    double used = 0;
    // A hundred blocks for each second. The sleep keeps roughly the pace of real playing, so
    // timers in the editor come due as they would then.
    for (int i = 0; i < static_cast<int>(seconds * 100); ++i) {
        float samples[2][Block];
        mix.Fill(samples[0], samples[1], Block);
        const float* inputs[] = {samples[0], samples[1]};
        float* outputs[] = {samples[0], samples[1]};
        plugin.ProcessBuffers(inputs, outputs, Block, true);
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        // Counts processor time, not time on the clock. It is read after the sound and the sleep,
        // so only the work of the event loop is added.
        const std::clock_t before = std::clock();
        platform::EventLoop::Get().Serve();
        used += static_cast<double>(std::clock() - before) / CLOCKS_PER_SEC;
    }
    // 0.1 s of work in 5 s gives 0.02, printed as 2 %.
    return used / seconds;
}

} // namespace

int main(int count, char** arguments)
{
    const double seconds = count > 1 ? std::atof(arguments[1]) : 5;
    const TemporaryFolder data;
    // Set before the plugin is created, so that settings are looked for in the temporary folder
    // and not in the user's own.
    setenv("XDG_DATA_HOME", data.path.c_str(), 1);
    const std::unique_ptr<YAudioPlugin> plugin = CreateCresturaPlugin();
    plugin->SetSampleRate(48000);
    AddRichText();
    AddWidgets();
    AddDialogs();
    SetPluginPresetsMaker(MakePluginPresets);

    const Sheet sheet;
    std::unique_ptr<YCustomEditor> editor;
    // The first opening keeps its editor, so closing it is not in the figure, but whatever is
    // loaded only once is.
    std::printf("opening, first  %6.1f ms\n", MeasureSeconds(0, [&] { editor = OpenEditor(*plugin); }) * 1e3);
    editor.reset();
    // The editor is dropped at the end of each run, so this figure includes closing it.
    std::printf("opening, again  %6.1f ms\n", MeasureSeconds(0.5, [&] { OpenEditor(*plugin); }) * 1e3);
    editor = OpenEditor(*plugin);
    const double painting = MeasureSeconds(0.5, [&] {
        // Marks the window as needing paint; the painting itself happens when the loop is served.
        editor->GetWindow().Invalidate();
        platform::EventLoop::Get().Serve();
    });
    std::printf("full repaint    %6.2f ms\n", painting * 1e3);
    std::printf("while it plays  %6.2f %%\n", MeasureWhilePlaying(*plugin, seconds) * 100);
    editor.reset();
}
