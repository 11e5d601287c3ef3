/*
 * Tests the color operations first by known results for single pixels, then by comparing the loops
 * that take many pixels with CombinePixel, which takes one. WithColorOp turns a YColorOp value
 * into a type, and the row functions are instantiated with that type. The loops run in up to three
 * versions according to the processor's registers, and every version that runs must give identical
 * pixels. Division and source-over blending have tests of their own, since a rounding error of 1
 * shows there.
 */
#include "graphics/kernels/pen.h"

#include <gtest/gtest.h>
#include <random>
#include <vector>

namespace {

YColor Draw(YColorOp op, YColor pixel, YColor color, int coverage)
{
    // The generic lambda receives the operation as a type, so a single call serves every YColorOp
    // value.
    WithColorOp(op, [&]<class Op>() {
        CoverRow<Op>(&pixel, std::array{static_cast<uint8_t>(coverage)}.data(), 1, color, false);
    });
    return pixel;
}

} // namespace

TEST(ColorOps, CombineColorAndPixel)
{
    // Color alpha 128 and coverage 200 combine to the weight (200 * 129) >> 8 = 100, which Copy
    // shows as its alpha. Alphablend's red is then (80 * 100 + 200 * 155) / 256 = 152. Subtract
    // takes 240 * 100 / 255 = 94 from a blue of 50 and stops at 0. None and the value 17, which is
    // no operation, leave the pixel as it was.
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
    // Extreme inputs. Alphablend divides by 256 with weights that add up to 255, so even white at
    // full weight, or white left alone, ends at 254. Overlay on a clear pixel takes over the color
    // with its alpha, and alphas of 200 and 100 stop at 255. The contrast cases use black and
    // white, the two ends of the range.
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

TEST(ColorOps, DivideExactly)
{
    // MultiplyDivide must equal the integer division, which rounds towards zero, for negative
    // values too. Small divisors are tried with many factors, those above 255 with the factor 255
    // alone.
    for (int divisor = 1; divisor <= 1530; ++divisor) {
        // The larger factors are those of the contrast operations.
        for (int factor = 0; factor <= 4335; factor += factor < 255 ? 1 : 16) {
            if (divisor > 255 && factor != 255)
                continue;
            // Takes every second value and lets the start depend on the factor: 255, 253 and so on
            // for even factors, 254, 252 for odd ones. That halves the work, while neighboring
            // factors still cover both kinds.
            for (int value = 255 - factor % 2; value > 0; value -= 2) {
                // Exactness is asked for only while the product is below 2^20; 255 * 4335 =
                // 1105425 is already beyond it.
                if (value * factor >= 1 << 20)
                    continue;
                ASSERT_EQ(MultiplyDivide(value, factor, divisor), value * factor / divisor)
                    << value << " * " << factor << " / " << divisor;
                ASSERT_EQ(MultiplyDivide(-value, factor, divisor), -value * factor / divisor);
            }
        }
    }
}

// Each processor takes as many pixels at once as it can.
TEST(ColorOps, AreTheSameForOnePixelAndForMany)
{
    // Not a multiple of 8 or 16: 501 = 31 * 16 + 5, so a loop that takes several pixels at once
    // also has to deal with a remainder.
    constexpr int Count = 501;
    // The fixed seed makes a failure repeatable.
    std::mt19937 random(3);
    std::vector<YColor> old(Count);
    std::vector<YColor> source(Count);
    std::vector<uint8_t> coverage(Count);
    for (size_t i = 0; i < Count; ++i) {
        // A third of the choices each are 0, 255 and random, so that clear and opaque pixels,
        // which loops may treat specially, turn up often and mixed together.
        const uint8_t alphas[] = {0, 255, static_cast<uint8_t>(random())};
        old[i] = YColor(static_cast<uint32_t>(random())).WithAlpha(alphas[random() % 3]);
        source[i] = YColor(static_cast<uint32_t>(random())).WithAlpha(alphas[random() % 3]);
        coverage[i] = alphas[random() % 3];
    }
    // Forty rounds for each of the operations 1 to 16, with a new color and weight every time.
    for (int i = 0; i < 16 * 40; ++i) {
        const YColor color(static_cast<uint32_t>(random()));
        const int weight = static_cast<int>(random() % 256);
        WithColorOp(static_cast<YColorOp>(i % 16 + 1), [&]<class Op>() {
            std::vector<YColor> filled = old;
            std::vector<YColor> covered = old;
            std::vector<YColor> blended = old;
            for (size_t p = 0; p < Count; ++p) {
                filled[p] = CombinePixel<Op>(old[p], color, weight);
                // Uncovered pixels are expected untouched. Combining them at weight 0 would not
                // do, since Alphablend then still turns 100 into 99.
                if (coverage[p] != 0)
                    covered[p] = CombinePixel<Op>(old[p], color, (coverage[p] * (color.alpha + 1)) >> 8);
                blended[p] = CombinePixel<Op>(old[p], source[p], (weight * (source[p].alpha + 1)) >> 8);
            }
            // Runs the three loops with the given runner, each on a fresh copy of the old pixels
            // because they work in place. The runner takes the loop as a template argument, which
            // is why its call operator is named explicitly.
            const auto check = [&](auto run) {
                std::vector<YColor> pixels = old;
                run.template operator()<FillWords<Op>>(ToWords(pixels.data()), Count, color, weight);
                EXPECT_EQ(pixels, filled) << "operation " << i % 16 + 1;
                pixels = old;
                run.template operator()<CoverWords<Op>>(ToWords(pixels.data()), coverage.data(), Count, color, 1);
                EXPECT_EQ(pixels, covered) << "operation " << i % 16 + 1;
                pixels = old;
                run.template operator()<BlendWords<Op>>(ToWords(pixels.data()), ToWords(std::as_const(source).data()),
                                                        Count, weight);
                EXPECT_EQ(pixels, blended) << "operation " << i % 16 + 1;
            };
            check([]<auto Body>(auto... arguments) { RunBaseline<Body>(arguments...); });
            // The wider versions use instructions that not every processor has, so they are only
            // called after asking for them.
            if (HasWideRegisters())
                check([]<auto Body>(auto... arguments) { RunWide<Body>(arguments...); });
            if (HasWidestRegisters())
                check([]<auto Body>(auto... arguments) { RunWidest<Body>(arguments...); });
        });
    }
}

TEST(ColorOps, SourceOverKeepsOpaqueColorsAndClearGround)
{
    // Here the values fit a division by 255: 10 + (200 - 10) * 128 / 255 = 105.4. An opaque source
    // therefore arrives as exactly 200, where Alphablend would give 199, and a clear one leaves
    // the ground at 10, 20, 30. Opacity 128 halves the alpha again to about 64, so red becomes 10
    // + 190 * 64 / 255 = 57.7, rounded to 58.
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
