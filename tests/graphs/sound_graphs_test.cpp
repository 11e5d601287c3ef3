/*
 * The tests here check what graphs of sound and frequency paint, and how a line in one of them is
 * dragged. GraphPicture paints a graph once, when it is made, onto a black bitmap of its own, and
 * then answers whether something was drawn at a place. A test therefore makes a new picture after
 * it has changed the view, the source or a setting. The ranges of a YAudioOverview are compared
 * with a plain search through the samples.
 */
#include "graphs/areas_graph.h"
#include "graphs/audio_image_graph.h"
#include "graphs/line_graph.h"
#include "tests/graphs/graph_window.h"

namespace {

// The samples run from -1 to 1 in steps of 0.001 and are drawn separately for each channel.
YAudioSampleData MakeNoise(int channels, int length)
{
    YAudioSampleData sound;
    sound.Allocate(channels, length);
    for (int channel = 0; channel < channels; ++channel) {
        for (int i = 0; i < length; ++i)
            sound.GetChannel(channel)[i] = static_cast<float>(DrawRandomIndex(2001) / 1000.0 - 1);
    }
    return sound;
}

// What a graph draws into its own rectangle.
class GraphPicture {
public:
    GraphPicture(GraphWindow& window, YGraph& graph) : rect_(window.editor.GetGraphRect())
    {
        picture_.SetSize(600, 400);
        picture_.Fill(YColor(0, 0, 0));
        YDrawerUsingStyle drawer(window.editor, window.editor.GetStyle(), &picture_);
        graph.Paint(window.editor, drawer);
    }
    // At a place in the graph, from 0 to 1 both ways.
    bool HasColorAt(double x, double y) const
    {
        // Both coordinates are scaled to the last pixel, so 1 is still inside. Rows count
        // downwards, therefore y is taken off the bottom.
        const int column = rect_.left + int(x * (rect_.Width() - 1));
        const int row = rect_.bottom - int(y * (rect_.Height() - 1));
        // Whatever isn't black counts as drawn, so this doesn't tell colors apart.
        return !(picture_.GetRow(row)[column] == YColor(0, 0, 0));
    }

private:
    YRect rect_;
    YBitmap picture_;
};

} // namespace

TEST(AudioOverview, KnowsTheRangeOfEveryPart)
{
    const YAudioSampleData sound = MakeNoise(2, 3000);
    const YAudioOverview overview(sound);
    for (int i = 0; i < 2000; ++i) {
        // The end lies at least one behind the first sample and at most at 3000, so a range is
        // never empty but may be a single sample or the whole sound.
        const int first = DrawRandomIndex(3000);
        const int end = first + 1 + DrawRandomIndex(3000 - first);
        const float* const samples = sound.GetChannel(1);
        const YAudioOverview::Range range = overview.GetRange(1, first, end);
        // The comparison is exact: the range must not take in samples beside it, wherever it
        // begins and ends.
        ASSERT_EQ(range.lowest, *std::min_element(samples + first, samples + end)) << first << ' ' << end;
        ASSERT_EQ(range.highest, *std::max_element(samples + first, samples + end)) << first << ' ' << end;
    }
}

TEST(AudioImageGraph, ShowsThePartInView)
{
    YAudioSampleData sound = MakeNoise(1, 48000);
    std::fill_n(sound.GetChannel(0), 24000, 0.0F);
    YAudioImageGraph graph;
    graph.SetSource(&sound);
    GraphWindow window;
    window.AddGraph(graph);
    const GraphPicture whole(window, graph);
    // The first half is silent and stays on the middle line at 0.5, so nothing reaches 0.7 there,
    // while the noise in the second half does.
    EXPECT_FALSE(whole.HasColorAt(0.25, 0.7));
    EXPECT_TRUE(whole.HasColorAt(0.75, 0.7));
    window.ExpectPartsLikeWhole();
    window.editor.SetView({0.5, 1, 0, 1});
    // The view now begins in the middle of the sound, so 0.25 of the width is 0.625 of the sound,
    // within the noise.
    EXPECT_TRUE(GraphPicture(window, graph).HasColorAt(0.25, 0.7));
    // Down to single samples, and to a sound that has only one.
    window.editor.SetView({0.25, 0.25 + 1e-6, 0, 1});
    // A millionth of 48000 samples is about a twentieth of one, so the window shows less than the
    // distance between two. The sound is silent there, which puts the line at 0.5.
    EXPECT_TRUE(GraphPicture(window, graph).HasColorAt(0.5, 0.5));
    sound.Allocate(1, 1);
    sound.GetChannel(0)[0] = 0.5;
    graph.SetSource(&sound);
    // Samples from -1 to 1 fill the height, so 0.5 is drawn at 0.75.
    EXPECT_TRUE(GraphPicture(window, graph).HasColorAt(0.5, 0.75));
    window.editor.SetView({});
    for (const YValueScale scale : {ValueDecibel90, ValueAbs}) {
        for (const bool isVertical : {false, true}) {
            sound = MakeNoise(2, 48000);
            graph.SetSource(&sound);
            graph.SetScale(scale);
            graph.SetVertical(isVertical);
            EXPECT_TRUE(GraphPicture(window, graph).HasColorAt(0.3, 0.3));
        }
    }
}

TEST(LineGraph, KeepsItsDistanceAndItsRange)
{
    double value = 3; // 1 kHz
    YLineGraphVerticalLogFrequency graph;
    GraphWindow window;
    window.AddGraph(graph);
    graph.SetValue(&value);
    // The axis begins at log10(20) = 1.30103 and is 3 wide, up to 20000 Hz, which puts 1 kHz at
    // about 0.57 of the width.
    const YPoint line = window.At({(3 - 1.30103) / 3, 0.5});
    window.Click({line.x + 3, line.y});
    EXPECT_EQ(value, 3);
    // Five pixels are too far to take hold of the line, while the three further down are near
    // enough.
    window.Press({line.x + 5, line.y});
    window.Move({line.x + 50, line.y});
    window.Release({line.x + 50, line.y});
    EXPECT_EQ(value, 3) << "too far away";
    window.Press({line.x + 3, line.y});
    window.Move({line.x + 4, line.y});
    EXPECT_NEAR(value, 3, 0.01);
    // The mouse goes far beyond the edge, and the value stops at the upper end of the range.
    window.Move({line.x + 1000, line.y});
    EXPECT_NEAR(value, std::log10(20000), 1e-9);
    EXPECT_EQ(window.begins, 1);
    window.Release({line.x + 1000, line.y});
    EXPECT_EQ(window.ends, 1);
    window.ExpectPartsLikeWhole();
}

TEST(AreasGraph, FillsItsHeightWithTheRowsInUse)
{
    YAreasGraph graph;
    GraphWindow window;
    window.AddGraph(graph);
    // Rows 2 and 3 are the ones in use, so they share the whole height, with row 2 in the lower
    // half. The second area runs from 4 down to 3 and must be painted all the same.
    graph.settings.areas = {{.text = "low", .from = 1.4, .to = 2, .color = YColor(200, 0, 0), .row = 2},
                            {.text = "high", .from = 4, .to = 3, .color = YColor(0, 200, 0), .row = 3}};
    const GraphPicture upright(window, graph);
    EXPECT_TRUE(upright.HasColorAt(0.1, 0.1));
    EXPECT_TRUE(upright.HasColorAt(0.7, 0.9));
    EXPECT_FALSE(upright.HasColorAt(0.7, 0.1));
    graph.settings.hasInvertedRows = true;
    EXPECT_TRUE(GraphPicture(window, graph).HasColorAt(0.7, 0.1));

    YXMLItem item;
    graph.SaveSettings(item);
    // Numbers from a file may be anything. Loading keeps both areas and brings their heights into
    // the range from 1 to 100.
    item.GetSubItem(0).SetAttribute("Height", "-2000000000");
    item.GetSubItem(1).SetAttribute("Height", "2000000000");
    item.GetSubItem(1).SetAttribute("Row", "2000000000");
    item.GetSubItem(1).SetAttribute("Min", "nan");
    graph.LoadSettings(item);
    ASSERT_EQ(graph.settings.areas.size(), 2u);
    EXPECT_EQ(graph.settings.areas[0].text, "low");
    EXPECT_EQ(graph.settings.areas[0].rowSpan, 1);
    EXPECT_EQ(graph.settings.areas[1].rowSpan, 100);
    graph.settings.fillsHeight = true;
    // Painting has to cope with what was loaded from the huge row and the "nan" as well.
    window.ExpectPartsLikeWhole();
}
