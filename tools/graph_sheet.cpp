// Graphs with real data, as people see them: graph_sheet FOLDER [SCALE] writes a picture of each.

#include "dialogs/dialogs.h"
#include "graphs/advanced_shape_editor.h"
#include "graphs/envelope_editor.h"
#include "graphs/envelope_graph_menu.h"
#include "graphs/graph_editor.h"
#include "graphs/harmonics_generator.h"
#include "graphs/signal_generator_editor.h"
#include "graphs/step_sequencer_editor.h"
#include "graphs/vector_editor.h"
#include "gui/band_layouts.h"
#include "richtext/stml.h"
#include "tools/band_graph_pictures.h"
#include "widgets/axis_renderer.h"
#include "widgets/widget_library.h"

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <string>

namespace {

// Builds one point for each type and a last one that starts over with type 0, since TypeCount %
// TypeCount is 0. Bends is indexed by type and holds 12 values, so TypeCount must not exceed 12; x
// ends at exactly 1 when it is 12. A new type needs a value there and another divisor for x.
YEnvelope MakeAllTypes()
{
    static constexpr double Bends[] = {0.5, 0.5, -0.6, -0.6, 0.7, 0, 0, 0.3, 0.25, 0.25, 0.2, 0.25};
    YEnvelope envelope;
    for (int i = 0; i <= YEnvelopePoint::TypeCount; ++i) {
        YEnvelopePoint point;
        point.x = i / 12.0;
        point.y = i % 2 ? 0.85 : 0.2;
        point.type = i % YEnvelopePoint::TypeCount;
        point.c = Bends[i % YEnvelopePoint::TypeCount];
        point.cx = point.type == YEnvelopePoint::Free1 ? 0.5 : 0;
        envelope.points.Add(point);
    }
    // Smoothing, selection and locking are put on different points, so that one picture shows them
    // all.
    envelope.points[1].smoothX1 = envelope.points[1].smoothX2 = 0.6;
    envelope.points[2].flags |= YEnvelopePoint::Selected;
    envelope.points[4].flags |= YEnvelopePoint::Locked;
    return envelope;
}

// The pictures build on each other: the drag changes the graph that the zoomed view and the menu
// then show. A step moved up or down changes the pictures after it.
void ShowEnvelope(const std::string& folder, double scale)
{
    Stage stage(scale, 800, 400);
    YEnvelopeGraph graph;
    graph.Show(MakeAllTypes());
    stage.editor.axes[YGraph::BottomAxis].renderer = std::make_shared<YAxisRendererPercents>(0, 100, 20);
    stage.editor.axes[YGraph::LeftAxis].renderer = std::make_shared<YAxisRendererPercents>(0, 100, 20);
    stage.editor.AddGraph(graph, true);
    Sheet::Save(stage.window, (folder + "/envelope.png").c_str());
    // Point 3 starts at x = 3/12 = 0.25 and, being odd, at y = 0.85, so the move below goes to
    // (0.27, 0.75). This is a reference, so the coordinates are read anew for each event.
    const YEnvelopePoint& held = graph.GetEnvelope().points[3];
    stage.Do(platform::InputEvent::LeftDown, {held.x, held.y});
    stage.Do(platform::InputEvent::MouseMove, {held.x + 0.02, held.y - 0.1});
    // Saved before the button is released, to show the graph in the middle of a drag.
    Sheet::Save(stage.window, (folder + "/envelope_drag.png").c_str());
    stage.Do(platform::InputEvent::LeftUp, {held.x, held.y});
    stage.editor.SetView({0.1, 0.45, 0.1, 0.9});
    Sheet::Save(stage.window, (folder + "/envelope_zoomed.png").c_str());

    // The menu has to be shown first, as GetMenu is dereferenced right after it.
    graph.ShowMenu({200, 100}, graph.GetTargets(), true);
    Sheet::Save(*graph.GetMenu(), (folder + "/envelope_menu.png").c_str());
}

void ShowWindows(const std::string& folder)
{
    YSignalGenerator generator;
    // Values fall from 0.9 in steps of 0.22 to 0.9 - 7 * 0.22 = -0.64, so both signs appear; types
    // go 0, 3, 6 up to 21.
    for (int i = 0; i < 8; ++i) {
        generator.stepValues[i] = static_cast<float>(0.9 - i * 0.22);
        generator.stepTypes[i] = static_cast<int8_t>(i * 3);
    }
    YEnvelopeEditor envelope(nullptr, "signalenvelopeeditor", "Edit signal shape", generator.envelope);
    Sheet::Save(envelope, (folder + "/envelope_editor.png").c_str());
    YStepSequencerEditor steps(nullptr, "StepSequencerEditor", generator);
    Sheet::Save(steps, (folder + "/steps.png").c_str());
    // This constructor gets just the count and the values, without a generator, and so gives the
    // plain form of the same window.
    YStepSequencerEditor plainSteps(nullptr, "StepSequencerEditor", &generator.stepCount, generator.stepValues);
    Sheet::Save(plainSteps, (folder + "/steps_plain.png").c_str());
}

// One generator serves nearly all of these pictures and is changed between them, so the order of
// the steps decides what each picture shows. The later dialogs are built on the first editor,
// which has to stay alive as long as they do.
void ShowGenerator(const std::string& folder, double scale)
{
    YSignalGenerator generator;
    generator.smoothness = 0.1;
    generator.operations.harmonics[1] = 0.4;
    YWindow window(nullptr, "sheet", "Signal generator");
    YSignalGeneratorEditor& editor = window.Add<YSignalGeneratorEditor>("editor", &generator);
    editor.SetCaption("Oscillator");
    window.SetClientControl(&editor);
    window.SetSize({int(500 * scale), int(330 * scale)});
    // The fields above were set directly, so the generator computes before its picture is taken.
    generator.Compute();
    Sheet::Save(window, (folder + "/generator.png").c_str());
    // Found by place, in the middle and three quarters down: at scale 1 that is (250, 247) in a
    // window of 500 x 330. The control there must be the one that answers a right click with a
    // menu.
    YControl& viewer = editor.ContentAt({window.GetSize().width / 2, window.GetSize().height * 3 / 4});
    // The click is sent from within the event loop. The menu must still be open afterwards, since
    // the next line reads the picture of the first visible window that this one owns.
    platform::EventLoop::Get().Serve([&] { viewer.OnRightClick.Send({&viewer, {}}); });
    YBitmap menu = window.GetDescriptor()->GetFirstVisibleOwnedWindow()->picture;
    // Makes the copy opaque, so that the file has no transparent parts.
    menu.SetAlpha(255);
    menu.SavePNGFile(YString::FromUTF8(folder + "/generator_menu.png"));
    YSignalGeneratorEditorAdvanced advanced(editor);
    Sheet::Save(advanced, (folder + "/generator_advanced.png").c_str());
    // The harmonics are derived from the generator's own current cycle. This happens behind the
    // editor's back, hence the Refresh before the picture.
    generator.SetHarmonicsFromWaveform(generator.GetCycle());
    editor.Refresh();
    Sheet::Save(window, (folder + "/generator_harmonics.png").c_str());
    generator.analysis.sample.SetFormat(1, 44100, 40000, true);
    // Makes a fading tone to analyse. The argument of GetValue grows by 1 in 200 samples, which is
    // 44100 / 200 = 220.5 times a second, and the loudness falls to exp(-40000 / 15000), about
    // 0.07, at the end. The loop's limit must match the length given to SetFormat.
    for (int i = 0; i < 40000; ++i)
        generator.analysis.sample.GetChannel(0)[i] =
            static_cast<float>(generator.GetValue(i / 200.0) * std::exp(-i / 15000.0));
    // Has to come after the sample is filled and before the dialogs for harmonics are made, so
    // that they find the result.
    generator.AnalyzeSample();
    YSignalGeneratorEditorHarmonicsGenerator harmonics(editor, YValueControlKind::Tracker);
    Sheet::Save(harmonics, (folder + "/harmonics_generator.png").c_str());

    YWindow wide(nullptr, "sheet", "Signal generator");
    // Made without a generator, with buttons for its values; no size is set, so the window keeps
    // the one it gets by itself.
    wide.SetClientControl(&wide.Add<YSignalGeneratorEditor>("editor", nullptr, YValueControlKind::Button));
    Sheet::Save(wide, (folder + "/generator_wide.png").c_str());
    YSignalGeneratorEditorHarmonicsGenerator knobs(editor, YValueControlKind::Knob);
    Sheet::Save(knobs, (folder + "/harmonics_generator_knobs.png").c_str());
}

void ShowVector(const std::string& folder)
{
    YWindow window(nullptr, "sheet", "Vector");
    // The vector has length 1: 0.36 + 0.64 = 1.
    window.AddLayout<YLayoutTop>().AddControl(window.Add<YVector2DEditor>("vector", YPointF{0.6, -0.8}));
    Sheet::Save(window, (folder + "/vector.png").c_str());
}

// Takes a picture and drops it, so that the window has been through a painting before its minimal
// size is asked, then saves it at that size. The window stays that small afterwards.
void SaveSmallest(YControl& window, const std::string& path)
{
    Sheet::Take(window);
    window.SetSize(window.GetMinimalSize());
    Sheet::Save(window, path.c_str());
}

void ShowSmallest(const std::string& folder)
{
    YSignalGenerator generator;
    YEnvelopeEditor envelope(nullptr, "signalenvelopeeditor", "Edit signal shape", generator.envelope);
    SaveSmallest(envelope, folder + "/envelope_editor_smallest.png");
    YStepSequencerEditor steps(nullptr, "StepSequencerEditor", generator);
    SaveSmallest(steps, folder + "/steps_smallest.png");
    // The mode is set before the editor is built, and each mode gets a new window. The file's name
    // depends on the mode being nonzero, so Normal must be 0 and Harmonics must not.
    for (const int mode : {YSignalGenerator::Normal, YSignalGenerator::Harmonics}) {
        generator.mode = mode;
        YWindow window(nullptr, "sheet", "Signal generator");
        window.SetClientControl(&window.Add<YSignalGeneratorEditor>("editor", &generator));
        SaveSmallest(window, folder + (mode ? "/generator_harmonics_smallest.png" : "/generator_smallest.png"));
    }
}

} // namespace

int main(int count, char** arguments)
{
    if (count < 2) {
        std::fputs("graph_sheet FOLDER [SCALE]\n", stderr);
        return 2;
    }
    const std::string folder = arguments[1];
    // Creates parent folders too, and a folder that exists already is no error.
    std::filesystem::create_directories(folder);
    const double scale = count > 2 ? std::atof(arguments[2]) : 1;
    // The scale goes to the sheet and also to the functions that choose a window's size
    // themselves, so 800 x 400 becomes 1600 x 800 at scale 2.
    const Sheet sheet(scale);
    AddRichText();
    AddWidgets();
    AddDialogs();
    // A YException ends the run at the first picture that fails, with exit code 1; pictures saved
    // before it stay in the folder.
    try {
        ShowEnvelope(folder, scale);
        ShowCrossover(folder, scale);
        ShowEqualizer(folder, scale);
        ShowSounds(folder, scale);
        ShowWindows(folder);
        ShowGenerator(folder, scale);
        ShowVector(folder);
        ShowSmallest(folder);
    } catch (const YException& exception) {
        std::fprintf(stderr, "%s\n", exception.message.ToStdString().c_str());
        return 1;
    }
    return 0;
}
