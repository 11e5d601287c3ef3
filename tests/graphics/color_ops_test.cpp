#include "graphics/kernels/pen.h"

#include <gtest/gtest.h>

namespace {

YColor Draw(YColorOp op, YColor pixel, YColor color, int coverage)
{
    WithColorOp(op, [&]<class Op>() {
        CoverRow<Op>(&pixel, std::array{static_cast<uint8_t>(coverage)}.data(), 1, color, false);
    });
    return pixel;
}

} // namespace

TEST(ColorOps, CombineColorAndPixel)
{
    const struct {
        YColorOp op;
        YColor result;
    } cases[] = {
        {YColorOp::None, {200, 100, 50}},
        {YColorOp::Alphablend, {152, 123, 124}},
        {YColorOp::Modulate, {145, 85, 48}},
        {YColorOp::Copy, {80, 160, 240, 100}},
        {YColorOp::Overlay, {152, 123, 124}},
        {YColorOp::Color, {140, 109, 108}},
        {YColorOp::Invert, {142, 121, 110}},
        {YColorOp::Add, {231, 162, 144}},
        {YColorOp::Subtract, {169, 38, 0}},
        {YColorOp::Lighten, {255, 127, 63}},
        {YColorOp::Darken, {194, 97, 48}},
        {YColorOp::Difference, {121, 83, 104}},
        {YColorOp::IncContrast, {220, 60, 30}},
        {YColorOp::DecContrast, {179, 103, 51}},
        {YColorOp::LightenByContrast, {227, 132, 79}},
        {YColorOp::DarkenByContrast, {180, 73, 45}},
        {YColorOp::AddAndOverflow, {24, 4, 34}},
        {static_cast<YColorOp>(17), {200, 100, 50}},
    };
    for (const auto& [op, result] : cases)
        EXPECT_EQ(Draw(op, {200, 100, 50}, {80, 160, 240, 128}, 200).Value(), result.Value())
            << "operation " << static_cast<int>(op);
}

TEST(ColorOps, KeepTheirLimits)
{
    const YColor white(255, 255, 255);
    const YColor black(0, 0, 0);
    const struct {
        YColorOp op;
        YColor pixel;
        YColor color;
        YColor result;
    } cases[] = {
        {YColorOp::Alphablend, black, white, {254, 254, 254}},
        {YColorOp::Alphablend, white, white.WithAlpha(0), {254, 254, 254}},
        {YColorOp::Overlay, black.WithAlpha(0), {1, 2, 3, 4}, {1, 2, 3, 4}},
        {YColorOp::Overlay, black.WithAlpha(200), {0, 0, 0, 100}, {0, 0, 0, 255}},
        {YColorOp::Lighten, black, {0, 50, 0}, {50, 50, 50}},
        {YColorOp::Darken, black, white, black},
        {YColorOp::LightenByContrast, black, white, white},
        {YColorOp::DarkenByContrast, white, black, black},
    };
    for (const auto& [op, pixel, color, result] : cases)
        EXPECT_EQ(Draw(op, pixel, color, 255).Value(), result.Value()) << "operation " << static_cast<int>(op);
}

TEST(ColorOps, SourceOverKeepsOpaqueColorsAndClearGround)
{
    const struct {
        YColor source;
        int opacity;
        YColor result;
    } cases[] = {
        {{200, 100, 50, 128}, 255, {105, 60, 40}},
        {{200, 100, 50, 128}, 128, {58, 40, 35}},
        {{200, 100, 50}, 255, {200, 100, 50}},
        {{200, 100, 50, 0}, 255, {10, 20, 30}},
    };
    for (const auto& [source, opacity, result] : cases) {
        // Long enough for every loop that takes several pixels at once.
        std::array<YColor, 37> pixels;
        pixels.fill({10, 20, 30});
        std::array<YColor, 37> sources;
        sources.fill(source);
        BlendRow<ColorOps::SourceOver>(pixels.data(), sources.data(), 37, opacity);
        for (const YColor pixel : pixels)
            EXPECT_EQ(pixel.Value(), result.Value());
    }
}
