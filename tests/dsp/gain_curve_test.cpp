/*
 * Checks the gain that a limiter curve gives for a level. Levels go in as natural logarithms and
 * gains come out as plain factors. Below the knee the gain is the output gain, above it the level
 * is held at the threshold, and the two knee shapes differ in between.
 */
#include "dsp/gain_curve.h"

#include <cmath>
#include <gtest/gtest.h>

namespace {

double GainAt(int mode, double threshold, bool symmetric, double level)
{
    YGainCurve curve;
    curve.Setup(mode, threshold, 1, symmetric, 1);
    return curve.GetGain(std::log(level));
}

} // namespace

TEST(GainCurve, TurnsDownBehindItsKnee)
{
    constexpr double threshold = 0.462381;
    const struct {
        double level, crisp, clean;
    } cases[] = {
        {0.2, 1, 0.980642},        {0.3, 0.995614, 0.935416}, {threshold, 0.885806, 0.841296},
        {0.6, 0.755564, 0.744461}, {1, 0.462381, 0.462381},   {2, 0.231191, 0.231191},
    };
    for (const auto& [level, crisp, clean] : cases) {
        EXPECT_NEAR(GainAt(YGainCurve::Squared, threshold, true, level), crisp, 1e-6) << level;
        EXPECT_NEAR(GainAt(YGainCurve::Squared, threshold, false, level), clean, 1e-6) << level;
    }
}

TEST(GainCurve, HasThreeScales)
{
    const double gains[] = {0.875, 0.899127, 0.917004};
    for (int mode = 0; mode < 3; ++mode) {
        EXPECT_NEAR(GainAt(mode, 0.5, true, 0.5), gains[mode], 1e-6) << mode;
        // A threshold above full scale leaves everything alone up to itself.
        for (const bool symmetric : {true, false}) {
            for (const double level : {1e-15, 0.5, 1.2, 1.84})
                EXPECT_NEAR(GainAt(mode, 1.840772, symmetric, level), 1, 1e-6) << mode << ' ' << level;
            EXPECT_NEAR(GainAt(mode, 1.840772, symmetric, 4), 0.460193, 1e-6) << mode;
        }
    }
}

TEST(GainCurve, StaysANumberAtTheEndOfItsKnee)
{
    YGainCurve curve;
    // The threshold rounds to the largest double below 1, which leaves the knee almost no width. A
    // division of zero by zero there would give NaN, which equals nothing.
    curve.Setup(YGainCurve::Squared, 1 - 1.2e-16, 0.35, false, 1);
    EXPECT_EQ(curve.GetGain(0), 1);
}

TEST(GainCurve, HasExactlyTheOutputGainBelowTheKnee)
{
    YGainCurve curve;
    curve.Setup(YGainCurve::Squared, 0.5, 1, true, 0.25);
    const float logs[] = {-34.5f, std::log(0.2f), std::log(0.999f)};
    float gains[3];
    curve.GetGains(logs, gains, 3);
    EXPECT_TRUE(curve.IsBelowKnee(logs[1]));
    // Compared exactly: no rounding of the curve may show below the knee.
    EXPECT_EQ(gains[0], 0.25f);
    EXPECT_EQ(gains[1], 0.25f);
    EXPECT_FALSE(curve.IsBelowKnee(logs[2]));
    // Near full scale the gain is about 0.5 / 0.999 * 0.25 = 0.125.
    EXPECT_LT(gains[2], 0.13f);
}
