// How long graphs take to be painted in the size of the editor, and computed again behind each step of a drag. The
// argument is the seconds for each line.
#include "graphs/audio_image_graph.h"
#include "graphs/envelope_graph.h"
#include "graphs/equalizer_editor.h"
#include "graphs/graph_axes.h"
#include "graphs/graph_editor.h"
#include "graphs/interval_graph.h"
#include "graphs/signal_generator_editor.h"
#include "graphs/step_sequencer_editor.h"
#include "gui/style_drawer.h"
#include "tools/measure.h"
#include "tools/sheet.h"
#include "widgets/widget_library.h"

#include <cstdlib>

namespace {

// Seconds given to one printed line; main may replace it before the first measurement.
double duration = 0.3;

// The result of MeasureSeconds is taken as seconds, so 0.0021 is printed as 2.100 ms.
void Measure(const char* name, const std::function<void()>& work)
{
    std::printf("%-40s %7.3f ms\n", name, MeasureSeconds(duration, work) * 1e3);
}

// Axes, grid and all graphs, without the bars around them.
void MeasurePainting(const char* name, YControl& control)
{
    // The control must have its final size by now, since the bitmap is made to fit it. Bitmap and
    // drawer are created outside the timed work, so their cost is not counted, and each run paints
    // over the pixels of the run before.
    const YSize size = control.GetEffectiveSize();
    YBitmap ground(size.width, size.height, true);
    YDrawerUsingStyle drawer(control, control.GetStyle(), &ground);
    Measure(name, [&] {
        control.PaintBackground(drawer);
        control.Paint(drawer);
    });
}

// Keeps a graph in an editor of fixed size for MeasurePainting. The graph is passed by reference,
// and callers declare it before the stage so that the stage is destroyed first.
struct Stage {
    explicit Stage(YGraph& graph) : editor(window.Add<YGraphEditor>("graph"))
    {
        window.SetClientControl(&editor);
        window.SetSize({576, 300});
        editor.axes[YGraph::BottomAxis] = MakePercentAxis(0, 1);
        editor.axes[YGraph::LeftAxis] = MakePercentAxis(0, 1);
        editor.AddGraph(graph, true);
        // The picture is dropped; the call is there so that the window has been through a painting
        // before anything is timed.
        Sheet::Take(window);
    }

    // Must stay above editor: members are initialised in this order, and editor refers to a
    // control that is added to the window.
    YWindow window{nullptr, "bench", "Bench"};
    YGraphEditor& editor;
};

void MeasureCrossover()
{
    // The values made below keep pointers into these two arrays, so the arrays have to outlive the
    // graph.
    double limits[] = {0.2, 0.4, 0.6, 0.8};
    double gains[] = {-6, -3, 0, 3, 6};
    std::vector<std::unique_ptr<YValue>> limitValues;
    // The loop variable is a reference, so &limit is the address of the array's element and not of
    // a copy that ends with the loop.
    for (double& limit : limits)
        limitValues.push_back(std::make_unique<YValuePercents>(&limit, 0, 1));
    // One band more than there are limits: 4 limits cut the range from 0 to 1 into 5 parts, and
    // each part has its own entry in gains.
    std::vector<YGraphIntervals::Interval> bands(5);
    for (size_t i = 0; i < bands.size(); ++i)
        bands[i].value = std::make_unique<YValueNumber<double>>(&gains[i], -24, 24);
    YGraphIntervals graph;
    // A gain of 0 lies halfway between -24 and 24: 24 / 48 = 0.5.
    graph.referenceLevel = 0.5;
    graph.Show(std::move(limitValues), std::move(bands));
    Stage stage(graph);
    MeasurePainting("crossover with 5 bands", stage.editor);
}

void MeasureEnvelope(int pointCount)
{
    YEnvelope envelope;
    // The end is included so that the last point lies at x = 1: with 12, x runs 0, 1/12, 2/12 and
    // so on up to 12/12. A count of 0 would divide 0 by 0.
    for (int i = 0; i <= pointCount; ++i) {
        YEnvelopePoint point;
        point.x = double(i) / pointCount;
        point.y = i % 2 ? 0.8 : 0.2;
        // Going round the types makes the time cover a mixture of curves instead of one kind.
        point.type = i % YEnvelopePoint::TypeCount;
        point.smoothX1 = 0.5;
        envelope.points.Add(point);
    }
    YEnvelopeGraph graph;
    graph.Show(envelope);
    Stage stage(graph);
    // The text is chosen by size and not built from the count, so it fits the two counts that main
    // passes, 12 and 100.
    MeasurePainting(pointCount < 50 ? "envelope with 12 points" : "envelope with 100 points", stage.editor);
}

void MeasureGenerator()
{
    YSignalGenerator generator;
    YWindow window(nullptr, "bench", "Bench");
    YSignalGeneratorEditor& editor = window.Add<YSignalGeneratorEditor>("editor", &generator);
    window.SetClientControl(&editor);
    window.SetSize({576, 300});
    Sheet::Take(window);
    // The control is found by its place: (300, 250) is in the lower part of the 576 x 300 window.
    // A change of the editor's layout can put another control there, and the line would then time
    // that one.
    MeasurePainting("generator's shape", editor.ContentAt({300, 250}));

    // Set after the shape has been timed, so the line above is for the generator's initial
    // settings and the lines below are for the costly ones.
    generator.smoothness = generator.operations.skew = generator.envelopeDepth = generator.stepDepth = 0.5;
    std::fill(std::begin(generator.operations.harmonics), std::end(generator.operations.harmonics), 0.1);
    // Calling the timer's handler directly puts its work inside the measured step, without waiting
    // for an event loop to fire it.
    Measure("a step of a drag with everything on", [&] {
        editor.TellChange();
        editor.OnTimer();
    });

    YStepSequencerEditor steps(nullptr, "steps", generator);
    Sheet::Take(steps);
    MeasurePainting("steps as they sound", *steps.GetClientControl());
}

void MeasureBars()
{
    float values[256];
    // A ramp from 0 to 15/16 that repeats 16 times over the 256 bars, so neighbouring bars differ
    // in height.
    for (int i = 0; i < 256; ++i)
        values[i] = static_cast<float>(i % 16) / 16;
    const int count = 256;
    YBarGraph graph(values, &count);
    Stage stage(graph);
    // The horizontal view from 0 to 0.5 leaves half of the bars: 256 * 0.5 = 128.
    stage.editor.SetView({0, 0.5, 0, 1});
    MeasurePainting("128 of 256 bars", stage.editor);
}

void MeasureEqualizer()
{
    YEqualizerBase settings;
    for (YEqualizerBase::BandPoint& band : settings.bands) {
        band.enabled = true;
        band.gain = 6;
    }
    YWindow window(nullptr, "bench", "Bench");
    YEqualizerEditor& editor = window.Add<YEqualizerEditor>("editor");
    window.SetClientControl(&editor);
    window.SetSize({960, 300});
    Sheet::Take(window);
    editor.Show(settings, 48000);
    MeasurePainting("equalizer with 6 bands", *editor.GetClientControl());
    for (YEqualizerBase::BandPoint& band : settings.bands)
        band.harmonicsDepth = 1;
    // The settings are handed over again after the change, so that the second line is measured
    // with the harmonics and the first without them.
    editor.Show(settings, 48000);
    MeasurePainting("equalizer with all harmonics", *editor.GetClientControl());
}

void MeasureSound()
{
    YAudioSampleData sound;
    // 10 * 60 * 48000 = 28,800,000 values for each of the two channels.
    sound.Allocate(2, 10 * 60 * 48000);
    YAudioImageGraph graph;
    graph.SetSource(&sound);
    Stage stage(graph);
    const YSize size = stage.editor.GetEffectiveSize();
    YBitmap ground(size.width, size.height, true);
    YDrawerUsingStyle drawer(stage.editor, stage.editor.GetStyle(), &ground);
    // PrepareMapping is inside the timed work and comes before Paint, so its cost counts in each
    // run. That is why MeasurePainting is not used here: it times painting alone, and of the whole
    // editor.
    Measure("ten minutes of stereo at another size", [&] {
        graph.PrepareMapping(stage.editor);
        graph.Paint(stage.editor, drawer);
    });
}

} // namespace

int main(int count, char** arguments)
{
    // Text that is not a number makes atof return 0.
    if (count > 1)
        duration = std::atof(arguments[1]);
    // Stands before the windows and lives until the end of main, so that they are all created,
    // pictured and destroyed while it exists.
    const Sheet sheet;
    AddWidgets();
    MeasureCrossover();
    MeasureEnvelope(12);
    MeasureEnvelope(100);
    MeasureBars();
    MeasureGenerator();
    MeasureEqualizer();
    MeasureSound();
}
