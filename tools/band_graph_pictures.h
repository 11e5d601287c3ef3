#pragma once

#include "core/module.h"
#include "core/module_user.h"
#include "graphs/audio_image_graph.h"
#include "graphs/equalizer_band_window.h"
#include "graphs/equalizer_editor.h"
#include "graphs/interval_graph.h"
#include "graphs/line_graph.h"
#include "gui/style_drawer.h"
#include "resources/built_in_package.h"
#include "tools/graph_stage.h"
#include "values/unit_values.h"
#include "widgets/axis_renderer.h"

#include <cmath>
#include <string>
#include <vector>

// Graphs of bands and of sounds.

// Frequencies below, gains on the left.
inline void ShowFrequencies(YGraphEditor& editor)
{
    editor.range = {std::log10(20), std::log10(20000), -24, 24};
    editor.axes[YGraph::BottomAxis] = {
        std::make_shared<YAxisRendererFrequencyLog>(editor.range.minX, editor.range.maxX),
        [](double x) { return FormatLogFrequency(x); }};
    editor.axes[YGraph::LeftAxis] = {std::make_shared<YAxisRendererVolumedBValues>(-24, 24, 12, true),
                                     [](double gain) { return Format("{0.1} dB", gain); }};
}

// A letter on a grey ground, or on a bright one when it is on.
inline YSharedContentData MakeBandButton(YGraphEditor& editor, const char* letter, bool isOn)
{
    static std::vector<std::unique_ptr<YBitmap>> pictures;
    YBitmap& picture = *pictures.emplace_back(std::make_unique<YBitmap>(editor.ScaleX(11), editor.ScaleY(11)));
    YDrawerUsingStyle drawer(editor, editor.GetStyle(), &picture);
    drawer.FillRoundRectangle(picture.GetBounds(), editor.ScaleX(2), YColor(isOn ? 0xFFF4D81D : 0xFF5A5A57),
                              YColorOp::Copy);
    drawer.AlignedTextOut(drawer.GetFont(YStdFont::Small), picture.GetBounds(), letter,
                          YTextLayout::Center | YTextLayout::Middle | YTextLayout::SingleLine,
                          YColor(isOn ? 0xFF141412 : 0xFFECEAE0), YColorOp::Alphablend);
    YContentData content;
    content.borders = YPoint{0, 0};
    content.image = &picture;
    return content;
}

// Five bands as a crossover has them: the third selected, the second solo, the fifth muted.
struct Crossover {
    explicit Crossover(YGraphEditor& editor)
    {
        static constexpr uint32_t Colors[] = {0xFFE8704A, 0xFFE8B93A, 0xFF45C29A, 0xFF5AB0EC, 0xFFCF86C0};
        std::vector<std::unique_ptr<YValue>> values;
        for (double& limit : limits)
            values.push_back(std::make_unique<YValueFrequencyLog>(&limit, std::log10(20), std::log10(20000)));
        std::vector<YGraphIntervals::Interval> intervals(5);
        for (size_t i = 0; i < 5; ++i) {
            auto gain = std::make_unique<YValueNumber<double>>(&gains[i], -24, 24);
            gain->format = "{+0.2} dB";
            intervals[i].value = std::move(gain);
            intervals[i].color = YColor(Colors[i]);
            intervals[i].items.push_back(
                {&muted[i], MakeBandButton(editor, "M", false), MakeBandButton(editor, "M", true)});
            intervals[i].items.push_back(
                {&solo[i], MakeBandButton(editor, "S", false), MakeBandButton(editor, "S", true)});
        }
        graph.Show(std::move(values), std::move(intervals));
        graph.referenceLevel = 0.5;
        graph.selection = 2;
    }

    double limits[4] = {std::log10(80), std::log10(315), std::log10(1260), std::log10(5000)};
    double gains[5] = {3, -2, 1.5, 4, -4.5};
    bool muted[5] = {false, false, false, false, true};
    bool solo[5] = {false, true, false, false, false};
    YGraphIntervals graph;
};

inline void ShowCrossover(const std::string& folder, double scale)
{
    Stage stage(scale, 1000, 270);
    Crossover crossover(stage.editor);
    ShowFrequencies(stage.editor);
    stage.editor.AddGraph(crossover.graph);
    Sheet::Save(stage.window, (folder + "/crossover.png").c_str());
    const YPointF border = {crossover.limits[2], 15};
    stage.Do(platform::InputEvent::LeftDown, border);
    stage.Do(platform::InputEvent::MouseMove, {border.x + 0.1, border.y});
    Sheet::Save(stage.window, (folder + "/crossover_drag.png").c_str());
    stage.Do(platform::InputEvent::LeftUp, border);
    stage.editor.SetView({0.2, 0.5, 0, 1});
    Sheet::Save(stage.window, (folder + "/crossover_zoomed.png").c_str());
}

// An equalizer with all kinds of bands, two of them off, and the areas of a mix.
inline YEqualizerBase MakeEqualizer()
{
    YEqualizerBase equalizer;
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
        equalizer.bands[i].x = std::log10(bands[i].frequency);
        equalizer.bands[i].gain = bands[i].gain;
        equalizer.bands[i].width = bands[i].width;
        equalizer.bands[i].type = bands[i].type;
        equalizer.bands[i].enabled = bands[i].enabled;
    }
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
        item.SetAttributeDouble("Min", std::log10(area.from));
        item.SetAttributeDouble("Max", std::log10(area.to));
        item.SetAttribute("Color", area.color);
    }
    return equalizer;
}

inline void ShowEqualizer(const std::string& folder, double scale)
{
    RegisterGlobalResourcePackage(GetBuiltInPackage()); // with the pictures of filter types
    const ModuleUser module;
    YWindow window(nullptr, "sheet", "Equalizer");
    YEqualizerEditor& editor = window.Add<YEqualizerEditor>("Equalizer");
    window.SetClientControl(&editor);
    window.GetDescriptor()->savesState = false;
    window.SetSize({int(900 * scale), int(420 * scale)});
    editor.Show(MakeEqualizer(), 48000);
    Sheet::Save(window, (folder + "/equalizer.png").c_str());
    for (const auto& [kind, name] :
         {std::pair{YValueControlKind::Tracker, "/band.png"}, std::pair{YValueControlKind::Knob, "/band_knobs.png"}}) {
        editor.controlKind = kind;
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
            const double time = double(i) / 48000 - 0.05 * channel;
            double sample = 0;
            for (int harmonic = 1; time > 0 && harmonic < 12; ++harmonic)
                sample += std::sin(2 * M_PI * 110 * harmonic * time) * std::exp(-time * (2 + harmonic)) / harmonic;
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
        double position = 0.2;
        YLineGraphVertical marker;
        YAudioImageGraph graph;
        marker.SetValue(&position);
        graph.SetSource(&sound);
        stage.editor.range = {0, 1, -1, 1};
        stage.editor.AddGraph(marker);
        stage.editor.AddGraph(graph);
        const std::string name = folder + "/sound" + std::to_string(channels);
        Sheet::Save(stage.window, (name + ".png").c_str());
        stage.editor.SetView({0.1, 0.12, 0, 1});
        Sheet::Save(stage.window, (name + "_zoomed.png").c_str());
        stage.editor.SetView({0.1, 0.102, 0, 1});
        Sheet::Save(stage.window, (name + "_samples.png").c_str());
    }
}
