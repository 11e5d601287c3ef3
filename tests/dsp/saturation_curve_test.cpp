/*
 * Compares YSaturationCurve with formulas written out here for kinds 0 to 7, and checks what holds
 * for each of them: odd symmetry, no jump at the knee, and an output limited to 1. A second test
 * covers a new curve and a knee at full scale, where the result is plain clipping.
 */
#include "dsp/saturation_curve.h"

#include <cmath>
#include <gtest/gtest.h>
#include <numbers>

TEST(SaturationCurve, FollowsItsShapes)
{
    const double knee = 0.25;
    // Stretches the part above the knee so that t * a runs from 0 to 1 while x runs from the knee
    // to 1. Here t = 0.45 and t * a = 0.6.
    const double a = 1 / (1 - knee);
    // Where the argument of the shape at x = 0.7 stands, and the shape before it is scaled to reach 1.
    const double t = 0.7 - knee;
    // Adds the straight part below the knee and divides by the value at x = 1. For kind 3: (0.45 /
    // 1.36 + 0.25) / (0.75 / 2 + 0.25) = 0.5809 / 0.625 = 0.9294.
    const auto curve = [&](auto shape) { return (shape(t) + knee) / (shape(1 - knee) + knee); };
    const double pi = std::numbers::pi;
    // Indexed by kind. Each shape starts at 0 with slope 1, so it leaves the knee in the direction
    // of the straight part. The last kind has no bend and returns 0.7 itself.
    const double expected[] = {
        curve([&](double t) { return std::sin(t * a * pi / 2) / a * 2 / pi; }),
        curve([&](double t) {
            const double u = t * a * 1.1941918983186133;
            return (u - 0.15 * u * u - 0.15 * u * u * u) / a * 0.837386354243376;
        }),
        curve([&](double t) { return (1 - std::pow(t * a - 1, 2)) / a * 0.5; }),
        curve([&](double t) { return t / (t * a * t * a + 1); }),
        curve([&](double t) { return std::tanh(t * a * pi) / a / pi; }),
        curve([&](double t) {
            const double u = t * a * 3;
            return u * (u * u + 27) / (9 * u * u + 27) / a / 3;
        }),
        curve([&](double t) { return std::atan(t * a * 2 * pi) / a / (2 * pi); }),
        0.7,
    };
    for (int kind = 0; kind < 8; ++kind) {
        YSaturationCurve saturation;
        saturation.Setup(kind, knee);
        EXPECT_NEAR(saturation(0.7), expected[kind], 1e-9) << kind;
        EXPECT_NEAR(saturation(-0.7), -expected[kind], 1e-9) << kind;
        // The two inputs are 2e-9 apart, so a larger difference than 1e-8 would be a jump at the
        // knee.
        EXPECT_NEAR(saturation(knee - 1e-9), saturation(knee + 1e-9), 1e-8) << kind;
        EXPECT_LE(saturation(1 - 1e-6), 1) << kind;
        EXPECT_GT(saturation(1 - 1e-6), 0.99999) << kind;
        EXPECT_EQ(saturation(1), 1) << kind;
        EXPECT_EQ(saturation(-3), -1) << kind;
    }
}

TEST(SaturationCurve, ClipsWhenItIsNewOrItsKneeIsAtFullScale)
{
    YSaturationCurve curve;
    // The checks come before Setup, so the first pass sees a curve that was never set up and the
    // second one sees kind -1.
    for (int kind = -1; kind < 8; ++kind) {
        EXPECT_EQ(curve(0.4), 0.4);
        EXPECT_EQ(curve(0), 0);
        EXPECT_EQ(curve(1.5), 1);
        curve.Setup(kind, 1);
    }
}
