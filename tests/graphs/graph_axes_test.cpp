/*
 * Checks the labels and value texts of graph axes, first on the axis objects alone and then on
 * what an editor paints. The painted tests set a range and an axis, choose a view, paint into a
 * bitmap and search its pixels for text. Views are given as parts of the range, so {0, 1, 0, 1}
 * shows all of it. The searches depend on the graph rectangle, which must be read after the view
 * is set because the room for labels changes with it.
 */
#include "graphs/graph_axes.h"
#include "gui/text_measure.h"
#include "tests/graphs/graph_window.h"
#include "widgets/axis_renderer.h"

namespace {

// The black ground lets the callers take green pixels beside the graph for text.
YBitmap PaintOnBlack(YGraphEditor& editor)
{
    YBitmap picture(editor.GetSize().width, editor.GetSize().height);
    picture.Fill(YColor(0, 0, 0));
    YDrawerUsingStyle drawer(editor, editor.GetStyle(), &picture);
    editor.Paint(drawer);
    return picture;
}

int MeasureWidth(const YGraphEditor& editor, const char* text)
{
    return MeasureText(editor.GetStyle().GetFont(YStdFont::Small, &editor, 0), text).width;
}

} // namespace

TEST(PercentAxis, HasAsManyLabelsAsAnybodyReads)
{
    const struct {
        double minimum, maximum;
        size_t labels;
        const char* first;
    } cases[] = {{0, 1, 6, "0%"}, {-1, 1, 11, "-100%"}, {0.1, 2, 10, "10%"}};
    for (const auto& [minimum, maximum, labels, first] : cases) {
        const YGraphAxis axis = MakePercentAxis(minimum, maximum);
        // Has to stop the test on a wrong count, since the next line reads the first label.
        ASSERT_EQ(axis.renderer->GetLabels().size(), labels) << minimum;
        EXPECT_EQ(axis.renderer->GetLabels()[0].content->text, first);
    }
    // Labels 20% apart would number about 1e301 here, so the count must be limited by something
    // other than the range.
    EXPECT_LE(MakePercentAxis(-1e300, 1e300).renderer->GetLabels().size(), 51u);
}

TEST(GraphAxes, TellNeighboursApart)
{
    const YGraphAxis percents = MakePercentAxis(0, 1);
    const YGraphAxis decibels = MakeDecibelAxis(-24, 24);
    // Frequencies are plotted as logarithms to base 10: 20 Hz to 20 kHz becomes about 1.3 to 4.3.
    const YGraphAxis frequencies = MakeFrequencyAxis(std::log10(20), std::log10(20'000));
    const struct {
        const YGraphAxis& axis;
        // The step decides the decimals: 0.0001 is a hundredth of a percent, so 0.10124 reads
        // "10.12%", while a step of 0.2 needs none. A step of zero still gives a finite text, and
        // a negative value that rounds to zero loses its minus.
        double value, step;
        const char* text;
    } cases[] = {
        {percents, 0.5, 0.2, "50%"},
        {percents, 0.10124, 0.0001, "10.12%"},
        {percents, -0.000001, 0.001, "0.0%"},
        {percents, 0.5, 0, "50.0%"},
        {decibels, 18.72, 0.5, "+18.7 dB"},
        {decibels, -18.72, 1, "-19 dB"},
        {decibels, -0.001, 0, "0.00 dB"},
        {frequencies, std::log10(1234), 0.01, "1234 Hz"},
        {frequencies, std::log10(12'345), 0.0001, "12.345 kHz"},
    };
    for (const auto& [axis, value, step, text] : cases)
        EXPECT_EQ(axis.text(value, step), text);
}

TEST(GraphAxes, GetTheRoomThatTheirTextsNeed)
{
    GraphWindow window;
    YGraphEditor& editor = window.editor;
    editor.range = {0, 1, -24, 24};
    editor.axes[YGraph::LeftAxis] = MakeDecibelAxis(-24, 24);
    editor.Refresh();
    const YSize smallest = editor.GetMinimalSize();
    const int left = editor.GetGraphRect().left;
    // A thousandth of 48 dB is shown, from 14.4 to 14.448 dB. Such labels need more decimals,
    // hence a wider margin.
    editor.SetView({0, 1, 0.8, 0.801});
    const int zoomed = editor.GetGraphRect().left;
    EXPECT_GT(zoomed, left);
    // Scrolling at the same zoom must keep the margin, whatever labels are in sight, or the graph
    // would jump sideways.
    for (double start = 0; start < 0.9; start += 0.0137) {
        editor.SetView({0, 1, start, start + 0.001});
        EXPECT_EQ(editor.GetGraphRect().left, zoomed) << start;
    }
    // The size is computed afresh while zoomed in and must still be that of the whole view;
    // otherwise zooming would change the window's smallest size.
    editor.ResetSizeCache();
    EXPECT_EQ(editor.GetMinimalSize(), smallest);
    editor.SetView({});
    EXPECT_EQ(editor.GetGraphRect().left, left);
}

TEST(GraphAxes, ShowTwoValuesAtLeastAndAsManyWhileOneScrolls)
{
    GraphWindow window;
    YGraphEditor& editor = window.editor;
    editor.range = {0, 1, -24, 24};
    editor.axes[YGraph::LeftAxis] = MakeDecibelAxis(-24, 24);
    for (double part = 1; part > 0.01; part *= 0.8) {
        int textsAtStart = 0;
        // Zero has to come first, because its count is what the other two starts are compared
        // with.
        for (const double start : {0.0, 0.02, 1 - part}) {
            editor.SetView({0, 1, start, start + part});
            const YBitmap picture = PaintOnBlack(editor);
            int texts = 0;
            bool wasText = false;
            for (int y = 0; y < picture.GetHeight(); ++y) {
                const YColor* const row = picture.GetRow(y);
                // Leaves out the two columns next to the graph, so that only the label area
                // counts.
                const bool isText = std::any_of(row, row + editor.GetGraphRect().left - 2,
                                                [](YColor color) { return color.green > 0; });
                // A text begins where a row has text and the row above has none, so each block of
                // rows counts once, however tall it is.
                texts += isText && !wasText;
                wasText = isText;
            }
            EXPECT_GE(texts, 2) << start << " + " << part;
            textsAtStart = start == 0 ? texts : textsAtStart;
            EXPECT_NEAR(texts, textsAtStart, 1) << start << " + " << part;
            // The grid disappears at a tenth of the range: the parts run 1, 0.8, 0.64 and so on,
            // and the change falls between 0.107 and 0.086.
            EXPECT_EQ(editor.GetGridY().empty(), part <= 0.1) << start << " + " << part;
        }
    }
}

TEST(GraphAxes, KeepTheirSignsAtTheEdge)
{
    GraphWindow window;
    YGraphEditor& editor = window.editor;
    editor.range = {-1, 1, 0, 1};
    editor.axes[YGraph::BottomAxis] = MakePercentAxis(-1, 1);
    // Half of the range is in view and its left edge goes from -100% to about -30%, so the first
    // label is a negative one.
    for (double start = 0; start < 0.35; start += 0.01) {
        editor.SetView({start, start + 0.5, 0, 1});
        const YBitmap picture = PaintOnBlack(editor);
        const YRect& graph = editor.GetGraphRect();
        const auto isText = [&](int x) {
            for (int y = graph.bottom + 2; y < graph.bottom + 14; ++y) {
                if (picture.GetRow(y)[x].green > 0)
                    return true;
            }
            return false;
        };
        // The search starts at the graph's edge, so a label whose minus sticks out to the left
        // measures too short.
        int first = graph.left;
        while (!isText(first))
            ++first;
        int last = first;
        // Keeps the last column with text, so the gaps between letters don't end the label.
        for (int x = first; x < first + 40; ++x)
            last = isText(x) ? x : last;
        EXPECT_GE(last - first, MeasureWidth(editor, "-20%") - 3) << start;
    }
}

TEST(GraphAxes, TextsBelowTheGraphStandApart)
{
    ScaleStyle({1, 1.8}); // the letters grow, the room doesn't
    {
        GraphWindow window;
        YGraphEditor& editor = window.editor;
        editor.range = {std::log10(20), std::log10(20'000), 0, 1};
        editor.axes[YGraph::BottomAxis] = MakeFrequencyAxis(editor.range.minX, editor.range.maxX);
        const int longest = MeasureWidth(editor, "15.0 kHz");
        for (int width = 200; width < 1000; width += 37) {
            window.SetSize({width, 400});
            // On this logarithmic axis the views show about 630 to 1850 Hz, 15 to 20 kHz, and 20
            // Hz to 6.2 kHz, which mixes short and long texts.
            for (const YGraphRange& view : {YGraphRange{0.5, 0.655}, {0.958, 1}, {0, 0.83}}) {
                editor.SetView(view);
                const YBitmap picture = PaintOnBlack(editor);
                constexpr int Gap = 8;
                int start = 0;
                int end = -Gap;
                for (int x = 0; x < width; ++x) {
                    const auto isText = [&](int y) { return picture.GetRow(y)[x].green > 30; };
                    const int top = editor.GetGraphRect().bottom + 3;
                    if (!isText(top) && !isText(top + 8) && !isText(top + 12) && !isText(top + 16))
                        continue;
                    // Columns at most 8 pixels apart belong to one text. Two labels that come
                    // closer than that merge into a run longer than the longest label, and the
                    // assertion below fails.
                    start = x - end > Gap ? x : start;
                    end = x;
                    ASSERT_LE(end - start, longest) << width << " from " << view.minX;
                }
            }
        }
    }
    // Stands outside the block, so the window is gone before the scale changes back.
    ScaleStyle({1, 1});
}
