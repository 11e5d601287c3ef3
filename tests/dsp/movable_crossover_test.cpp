/*
 * Moves a split across a steady sine while it plays, for each kind of crossover. The bands are
 * summed and compared with the same sine sent through the crossover's all-pass, which has to share
 * the phase of the sum even during the move. After that the steps between samples show whether
 * anything clicked, and the peaks show that the sine changed bands.
 */
#include "dsp/movable_crossover.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <vector>

TEST(MovableCrossover, MovesWithoutClicksAndInPhase)
{
    constexpr int count = 24000;
    constexpr int change = 12000;
    constexpr int bands = 3;
    // The first split moves from below the 440 Hz sine to above it, which takes the sine from the
    // middle band to the low one.
    constexpr double before[] = {317, 5024};
    constexpr double after[] = {1262, 5024};
    std::vector<float> sine(count);
    for (int i = 0; i < count; ++i)
        sine[i] = static_cast<float>(0.3 * std::sin(6.283185307 * 440 * i / 48000));

    for (int kind = 0; kind <= 5; ++kind) {
        YMovableCrossover crossover;
        crossover.Design(bands, before, 48000, kind);
        crossover.Reserve(1);
        std::vector<float> parts[bands + 1]; // and their sum
        for (std::vector<float>& part : parts)
            part.resize(count);
        std::vector<float> beside = sine;
        const auto process = [&](int start, int length) {
            const float* inputs[] = {sine.data() + start};
            float* outputs[] = {parts[0].data() + start, parts[1].data() + start, parts[2].data() + start};
            float* const* places[] = {outputs, outputs + 1, outputs + 2};
            crossover.Process(inputs, places, 1, length);
        };
        for (int start = 0; start < count; start += 500) {
            if (start == change)
                crossover.MoveTo(after);
            // Called once for 500 samples, though they are then processed in pieces of 30 and 470.
            // The all-pass takes them in one go and must follow the same movement.
            crossover.BeginBlock();
            process(start, 30);
            process(start + 30, 470);
            crossover.ProcessAllPass(beside.data() + start, 500, 0);
        }
        for (int i = 0; i < count; ++i) {
            parts[bands][i] = parts[0][i] + parts[1][i] + parts[2][i];
            ASSERT_NEAR(parts[bands][i], beside[i], 1e-4) << kind << ' ' << i;
        }
        for (const std::vector<float>& part : parts) {
            const auto getLargestStep = [&part](int start, int end) {
                float step = 0;
                for (int i = start; i < end; ++i)
                    step = std::max(step, std::abs(part[i] - part[i - 1]));
                return step;
            };
            // The largest step of the settled sine before and after the move. The first 6000
            // samples are left out, as the filters start up there.
            const float own = std::max(getLargestStep(change / 2, change), getLargestStep(count - 2400, count));
            EXPECT_LE(getLargestStep(change, count), 1.5f * own) << kind;
        }
        // 2400 samples hold 22 periods of the sine, so its crest is among them.
        const auto getPeak = [](const float* samples) { return *std::max_element(samples, samples + 2400); };
        EXPECT_GT(getPeak(&parts[1][change - 2400]), getPeak(&parts[0][change - 2400])) << kind;
        EXPECT_LT(getPeak(&parts[1][count - 2400]), getPeak(&parts[0][count - 2400])) << kind;
    }
}
