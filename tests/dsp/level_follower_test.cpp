/*
 * Checks how a follower tracks the size of a signal, with separate shapes for rising and falling.
 * Its state is a single level that SetLevel seeds and that lasts between calls, while the output
 * holds logarithms. The helper turns these back into levels and checks that the last one equals
 * the stored state.
 */
#include "dsp/envelope.h"
#include "dsp/envelope_computer.h"
#include "dsp/level_follower.h"

#include <cmath>
#include <gtest/gtest.h>
#include <vector>

namespace {

std::vector<double> Follow(const YFollowerShapes& shapes, double level, const std::vector<float>& samples)
{
    YLevelFollower follower;
    follower.SetLevel(level);
    YLevelFollower* followers[] = {&follower};
    const float* source[] = {samples.data()};
    std::vector<float> logs(samples.size());
    float* out[] = {logs.data()};
    YLevelFollower::Follow(shapes, 1, followers, source, out, static_cast<int>(samples.size()));
    std::vector<double> levels;
    for (const float log : logs)
        levels.push_back(std::exp(log));
    EXPECT_NEAR(follower.GetLevel(), levels.back(), 1e-6);
    return levels;
}

} // namespace

TEST(LevelFollower, RisesAtOnceAndFallsByTheLogarithm)
{
    YFollowerShapes shapes;
    shapes.releaseCoefficient = std::exp(-1 / 48.0);
    const std::vector<double> levels = Follow(shapes, 0, {1, -0.5f, 0.5f, 0, 0});
    // The sign is ignored, and falling mixes logarithms: 0.5^(1 - c) with c = exp(-1 / 48) gives
    // 0.985810. Zero input counts as a level of about 1e-15, since its logarithm would be
    // infinite.
    const double expected[] = {1, 0.985810, 0.972109, 0.477200, 0.237716};
    for (size_t i = 0; i < levels.size(); ++i)
        EXPECT_NEAR(levels[i], expected[i], 1e-6) << i;
}

TEST(LevelFollower, TakesOneStepInEveryShape)
{
    // Shape numbers differ between attack and release. Shape 3 rises linearly, 0.9 * 0.5 + 0.1 * 1
    // = 0.55, but falls by the logarithm, 0.5^0.9 * 0.25^0.1 = 0.466516.
    const double attacks[] = {0.535887, 0.542279, 0.550953, 0.550000, 0.570088, 0.611320, 0.550000, 0.535887};
    const double releases[] = {0.480885, 0.475000, 0.471140, 0.466516, 0.461691, 0.450606, 0.475000, 0.466516};
    YEnvelope flat;
    flat.AddEndPoints(1, 1);
    YEnvelopeComputer curve;
    curve.Build(flat);
    for (int shape = 0; shape < 8; ++shape) {
        const YFollowerShapes shapes{shape, shape, 0.9, 0.9, &curve, &curve};
        EXPECT_NEAR(Follow(shapes, 0.5, {1})[0], attacks[shape], 1e-6) << shape;
        EXPECT_NEAR(Follow(shapes, 0.5, {0.25f})[0], releases[shape], 1e-6) << shape;
    }
}

TEST(LevelFollower, KeepsWhatIsNoNumberForItsOwnerToSee)
{
    YLevelFollower follower;
    follower.SetLevel(0.5);
    YLevelFollower* followers[] = {&follower};
    float logs[3];
    float* out[] = {logs};
    for (const int attack : {3, 1}) {
        for (const float bad : {NAN, -NAN, INFINITY}) {
            // The good sample after the bad one must not hide it: the state stays not finite until
            // the owner calls SetLevel.
            const float samples[] = {0.1f, bad, 0.2f};
            const float* source[] = {samples};
            YLevelFollower::Follow({attack, 3, 0, 0.9}, 1, followers, source, out, 3);
            EXPECT_FALSE(follower.IsFinite()) << bad;
            follower.SetLevel(0.5);
            EXPECT_TRUE(follower.IsFinite());
        }
    }
}
