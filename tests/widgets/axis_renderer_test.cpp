/*
 * Tests how axes choose and place their labels. An axis is rendered into a rectangle, and the
 * returned layout lists the labels that found room, with their pixels and rectangles. The checks
 * cover the ends of the axis, overlaps, positions under zoom, and an even choice of numbers that
 * stays the same while scrolling.
 */
#include "tests/support/styled_window.h"
#include "widgets/axis_renderer.h"

#include <cmath>

namespace {

// Joins the texts in layout order with a space after each, so expected strings end with a space
// too.
std::string GetTexts(const YAxisLabelLayout& layout)
{
    std::string texts;
    for (const YAxisLabelLayout::Label& label : layout.labels)
        texts += label.label->content->GetText().ToStdString() + ' ';
    return texts;
}

TEST(AxisRenderer, ShowsTheEndsAndWhatHasRoomBetween)
{
    PlainWindow window;
    const std::unique_ptr<YDrawer> drawer = window.CreateDrawer();
    const YAxisRendererFrequencyLog frequencies(std::log10(20), std::log10(20'000));
    const YAxisRendererVolumedB levels(0);
    const YAxisRendererVolumedBValues decibels(-24, 24, 12, true);
    for (const YAxisRenderer* const axis :
         std::initializer_list<const YAxisRenderer*>{&frequencies, &levels, &decibels}) {
        for (const auto orientation : {YAxisRenderer::Horizontal, YAxisRenderer::Vertical}) {
            for (const int length : {120, 333, 2000}) {
                // The rectangle is square, so both orientations get the same length, and it starts
                // away from zero to expose positions that ignore its origin.
                const YRect rect = {10, 20, 10 + length, 20 + length};
                const YAxisLabelLayout layout = axis->Render(*drawer, rect, orientation, {});
                ASSERT_GE(layout.labels.size(), 2U);
                // The layout points to labels owned by the axis, so the axis must outlive it.
                // Comparing addresses proves that the first and last labels are the real ends.
                EXPECT_EQ(layout.labels.front().label, &axis->GetLabels().front());
                EXPECT_EQ(layout.labels.back().label, &axis->GetLabels().back());
                YRect before;
                for (const YAxisLabelLayout::Label& label : layout.labels) {
                    // A label lies inside the rectangle if cutting it to the rectangle changes
                    // nothing.
                    EXPECT_EQ(YRect::Intersect(label.rect, rect), label.rect) << GetTexts(layout);
                    // Comparing neighbours is enough for labels that follow each other along the
                    // axis; the first one has none before it.
                    EXPECT_TRUE(before.IsEmpty() || YRect::Intersect(label.rect, before).IsEmpty()) << GetTexts(layout);
                    before = label.rect;
                }
            }
        }
    }
}

TEST(AxisRenderer, PlacesLabelsByTheirValues)
{
    PlainWindow window;
    const std::unique_ptr<YDrawer> drawer = window.CreateDrawer();
    const YAxisRendererVolumedBValues decibels(-24, 24, 12, true);
    const YAxisLabelLayout layout = decibels.Render(*drawer, {0, 0, 400, 20}, YAxisRenderer::Horizontal, {});
    EXPECT_EQ(GetTexts(layout), "-24 dB -12 dB 0 dB 12 dB 24 dB ");
    // -12 dB is 12 of 48 dB from the left, a quarter of 400 pixels.
    EXPECT_EQ(layout.labels[1].pixel, 100);
    // Zoomed into the upper half.
    const YAxisLabelLayout half = decibels.Render(*drawer, {0, 0, 400, 20}, YAxisRenderer::Horizontal, {}, 0.5, 1);
    // The visible half runs from 0 to 24 dB, so 24 dB lies at the right edge and 12 dB in the
    // middle.
    EXPECT_EQ(half.labels.back().pixel, 400);
    EXPECT_EQ(half.labels[half.labels.size() - 2].pixel, 200);
}

TEST(AxisRenderer, LeavesOutNumbersEvenly)
{
    PlainWindow window;
    const std::unique_ptr<YDrawer> drawer = window.CreateDrawer();
    // Numbers come in steps of 20 and are thinned to every nth one. From 0 to 400 every fourth
    // fits. The 31 steps up to 620 can't be divided evenly, so every third is kept and 600 gives
    // way to the end, 620.
    const struct {
        int first, last, height;
        const char* texts;
    } cases[] = {
        {0, 400, 200, "0% 80% 160% 240% 320% 400% "},
        {-100, 100, 200, "-100% 0% 100% "},
        {0, 620, 400, "0% 60% 120% 180% 240% 300% 360% 420% 480% 540% 620% "}, // 31 steps
    };
    for (const auto& [first, last, height, texts] : cases) {
        const YAxisRendererPercents percents(first, last, 20);
        const YRect rect = {0, 0, 40, height};
        EXPECT_EQ(GetTexts(percents.Render(*drawer, rect, YAxisRenderer::Vertical, {})), texts);
        // Scrolling changes nothing.
        const std::string zoomed = GetTexts(percents.Render(*drawer, rect, YAxisRenderer::Vertical, {}, 0, 0.7));
        // The window keeps its width of 0.7 while it moves, up to the end of the axis. The choice
        // may depend on the zoom but not on the start, or labels would flicker during scrolling.
        for (double start = 0; start < 0.3; start += 0.0137)
            EXPECT_EQ(GetTexts(percents.Render(*drawer, rect, YAxisRenderer::Vertical, {}, start, start + 0.7)),
                      zoomed);
    }
}

} // namespace
