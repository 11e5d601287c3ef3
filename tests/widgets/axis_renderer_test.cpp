#include "tests/support/styled_window.h"
#include "widgets/axis_renderer.h"

#include <cmath>

namespace {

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
                const YRect rect = {10, 20, 10 + length, 20 + length};
                const YAxisLabelLayout layout = axis->Render(*drawer, rect, orientation, {});
                ASSERT_GE(layout.labels.size(), 2U);
                EXPECT_EQ(layout.labels.front().label, &axis->GetLabels().front());
                EXPECT_EQ(layout.labels.back().label, &axis->GetLabels().back());
                YRect before;
                for (const YAxisLabelLayout::Label& label : layout.labels) {
                    EXPECT_EQ(YRect::Intersect(label.rect, rect), label.rect) << GetTexts(layout);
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
    EXPECT_EQ(layout.labels[1].pixel, 100);
    // Zoomed into the upper half.
    const YAxisLabelLayout half = decibels.Render(*drawer, {0, 0, 400, 20}, YAxisRenderer::Horizontal, {}, 0.5, 1);
    EXPECT_EQ(half.labels.back().pixel, 400);
    EXPECT_EQ(half.labels[half.labels.size() - 2].pixel, 200);
}

} // namespace
