/*
 * Draws graphs of bands, equalizers and sounds with made-up content and stores them as PNG files,
 * so that their look can be judged by eye. Each of the three Show functions takes a folder and a
 * scale, sets up its editor, then brings it into one state after another and saves a picture of
 * each. The states build on each other, as the same window is resized, zoomed or clicked between
 * two pictures, so moving a step also changes the pictures after it. The two Make functions
 * compute their content from fixed numbers, which gives the same input at each run.
 */
#pragma once

#include "core/module.h"
#include "core/module_user.h"
#include "graphs/audio_image_graph.h"
#include "graphs/equalizer_band_window.h"
#include "graphs/equalizer_editor.h"
#include "graphs/line_graph.h"
#include "graphs/plugin_crossover.h"
#include "gui/style_drawer.h"
#include "plugin/crestura_plugin.h"
#include "resources/built_in_package.h"
#include "tools/graph_stage.h"
#include "values/unit_values.h"
#include "widgets/axis_renderer.h"

#include <cmath>
#include <string>
#include <vector>

// Graphs of bands and of sounds.

// Of a real plug-in. The third band is selected, the second solo, the fifth muted.
inline void ShowCrossover(const std::string& folder, double scale)
{
    RegisterGlobalResourcePackage(GetBuiltInPackage()); // with the pictures of bands and filter types
    const ModuleUser module;
    const std::unique_ptr<YAudioPlugin> plugin = CreateCresturaPlugin();
    // The cast is not checked at run time: it relies on the plug-in made above being of this type.
    auto& bands = static_cast<YArbenloAudioEffectPlugin&>(*plugin);
    // The loop below reads one gain for each band of the plug-in, so this list must be at least as
    // long as its band count.
    constexpr double gains[] = {3, -2, 1.5, 4, -4.5};
    for (int i = 0; i < bands.GetBandCount(); ++i)
        bands.bandValues[i].gain.SetValue(gains[i]);
    bands.bandValues[1].isSolo = true;
    bands.bandValues[4].isMuted = true;
    // Works on the bands of the plug-in, which is declared earlier and so outlives it.
    YPluginCrossover crossover(bands);
    YCrossoverGraph& graph = crossover.GetGraph();
    graph.selection = 2;
    Stage stage(scale, 1000, 270);
    stage.editor.AddGraph(graph, true);
    Sheet::Save(stage.window, (folder + "/crossover.png").c_str());
    // A point in the units of the graph, not in pixels: the x is the third limit between bands.
    const YPointF border = {bands.bandLimits[2].GetValue(), 15};
    stage.Do(platform::InputEvent::LeftDown, border);
    // The button stays down while the next picture is saved, so it shows the drag itself.
    stage.Do(platform::InputEvent::MouseMove, {border.x + 0.1, border.y});
    Sheet::Save(stage.window, (folder + "/crossover_drag.png").c_str());
    stage.Do(platform::InputEvent::LeftUp, border);
    stage.Do(platform::InputEvent::RightDown, border);
    stage.Do(platform::InputEvent::RightUp, border);
    // The right click has opened the menu as a window owned by the stage, so it is not part of the
    // stage's own picture and is fetched from there.
    YBitmap menu = stage.window.GetDescriptor()->GetFirstVisibleOwnedWindow()->picture;
    // Makes the picture opaque, so that the PNG does not depend on the alpha the menu was drawn
    // with.
    menu.SetAlpha(255);
    menu.SavePNGFile(YString::FromUTF8(folder + "/crossover_menu.png"));
    stage.editor.SetView({0.2, 0.5, 0, 1});
    Sheet::Save(stage.window, (folder + "/crossover_zoomed.png").c_str());
    // Back to the whole view, or the small picture would be zoomed too.
    stage.editor.SetView({});
    stage.window.SetSize(stage.window.GetMinimalSize());
    Sheet::Save(stage.window, (folder + "/crossover_small.png").c_str());
}

// An equalizer with all kinds of bands, two of them off, and the areas of a mix.
inline YEqualizerBase MakeEqualizer()
{
    YEqualizerBase equalizer;
    // One row for each band. The loop below runs to BandCount, so the table has to grow along with
    // it.
    const struct {
        double frequency, gain, width;
        int type;
        bool enabled;
    } bands[] = {
        {60, 5, YEqualizerBase::DefaultWidth, YAudioFilters::LowShelf, true},
        {180, -7, 0.6, YAudioFilters::Peak, true},
        {700, 9, 0.4, YAudioFilters::Peak, false},
        {1500, 10, 0.3, YAudioFilters::Peak, true},
        {5000, -12, 0.2, YAudioFilters::Peak, true},
        {12000, 6, YEqualizerBase::DefaultWidth, YAudioFilters::HighShelf, true},
    };
    for (int i = 0; i < YEqualizerBase::BandCount; ++i) {
        // Bands lie on a logarithmic axis: 60 Hz becomes about 1.778 and 12000 Hz about 4.079.
        equalizer.bands[i].x = std::log10(bands[i].frequency);
        equalizer.bands[i].gain = bands[i].gain;
        equalizer.bands[i].width = bands[i].width;
        equalizer.bands[i].type = bands[i].type;
        equalizer.bands[i].enabled = bands[i].enabled;
    }
    // Each area starts at the frequency where the one before it ends, which leaves neither gaps
    // nor overlaps.
    const struct {
        const char* name;
        double from, to;
        const char* color;
    } areas[] = {
        {"Bass", 20, 250, "E8704AFF"},
        {"Low mids", 250, 800, "E8B93AFF"},
        {"Mids", 800, 4000, "45C29AFF"},
        {"Highs", 4000, 20000, "5AB0ECFF"},
    };
    for (const auto& area : areas) {
        YXMLItem& item = equalizer.areas.AddSubItem("Item");
        item.SetAttribute("Name", area.name);
        // The same logarithm as for the bands, so areas and bands share one axis: 20 to 250 Hz
        // becomes about 1.301 to 2.398.
        item.SetAttributeDouble("Min", std::log10(area.from));
        item.SetAttributeDouble("Max", std::log10(area.to));
        item.SetAttribute("Color", area.color);
    }
    return equalizer;
}

inline void ShowEqualizer(const std::string& folder, double scale)
{
    RegisterGlobalResourcePackage(GetBuiltInPackage());
    const ModuleUser module;
    YWindow window(nullptr, "sheet", "Equalizer");
    YEqualizerEditor& editor = window.Add<YEqualizerEditor>("Equalizer");
    window.SetClientControl(&editor);
    window.GetDescriptor()->savesState = false;
    // Fractions of a pixel are cut off; a scale of 1.25 gives 1125 by 525.
    window.SetSize({int(900 * scale), int(420 * scale)});
    editor.Show(MakeEqualizer(), 48000);
    Sheet::Save(window, (folder + "/equalizer.png").c_str());
    // Kept because the next picture shrinks the window, while the band windows are to open over
    // the editor at its full size.
    const YSize size = window.GetSize();
    window.SetSize(window.GetMinimalSize());
    Sheet::Save(window, (folder + "/equalizer_small.png").c_str());
    window.SetSize(size);
    for (const auto& [kind, name] :
         {std::pair{YValueControlKind::Tracker, "/band.png"}, std::pair{YValueControlKind::Knob, "/band_knobs.png"}}) {
        // Set before the band window opens, so that each picture shows its own kind of control.
        editor.controlKind = kind;
        // Index 1 is the second row of the table in MakeEqualizer, the peak at 180 Hz with -7 dB.
        editor.OpenBandWindow(1);
        Sheet::Save(*editor.GetBandWindow(), (folder + name).c_str());
    }
}

// A plucked string, on the right a little later and lower.
inline YAudioSampleData MakeSound(int channels, int length)
{
    YAudioSampleData sound;
    sound.Allocate(channels, length);
    for (int channel = 0; channel < channels; ++channel) {
        for (int i = 0; i < length; ++i) {
            // In seconds. The second channel starts 0.05 later, which is 2400 samples, and its
            // time is negative until then.
            const double time = double(i) / 48000 - 0.05 * channel;
            double sample = 0;
            // Before the string is plucked the loop does not run and the sample stays 0. The
            // eleven harmonics reach up to 1210 Hz, and the higher ones are weaker and fade
            // sooner.
            for (int harmonic = 1; time > 0 && harmonic < 12; ++harmonic)
                sample += std::sin(2 * M_PI * 110 * harmonic * time) * std::exp(-time * (2 + harmonic)) / harmonic;
            // The first channel is scaled by 0.6 and the second by 0.4. Further channels would get
            // still less, and the fourth nothing.
            sound.GetChannel(channel)[i] = static_cast<float>((0.6 - 0.2 * channel) * sample);
        }
    }
    return sound;
}

inline void ShowSounds(const std::string& folder, double scale)
{
    for (const int channels : {1, 2}) {
        Stage stage(scale, 600, 260);
        const YAudioSampleData sound = MakeSound(channels, 48000);
        // The marker and the graph are given pointers to this number and to the sound, so both are
        // declared before them.
        double position = 0.2;
        YLineGraphVertical marker;
        YAudioImageGraph graph;
        marker.SetValue(&position);
        graph.SetSource(&sound);
        // One second from left to right, as the sound has 48000 samples, and the full swing from
        // -1 to 1.
        stage.editor.range = {0, 1, -1, 1};
        stage.editor.AddGraph(marker);
        stage.editor.AddGraph(graph);
        const std::string name = folder + "/sound" + std::to_string(channels);
        Sheet::Save(stage.window, (name + ".png").c_str());
        // A fiftieth of the sound, 960 samples, where single waves can be told apart.
        stage.editor.SetView({0.1, 0.12, 0, 1});
        Sheet::Save(stage.window, (name + "_zoomed.png").c_str());
        // Only 96 samples over a stage 600 wide, so each has several pixels and the graph has to
        // show single samples.
        stage.editor.SetView({0.1, 0.102, 0, 1});
        Sheet::Save(stage.window, (name + "_samples.png").c_str());
    }
}
