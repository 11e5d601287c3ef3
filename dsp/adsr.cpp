/*
 * Turns the settings of an envelope into stage ends and a list of points, from which the computer
 * is then built. The points come either from the durations and levels or from two drawn shapes,
 * joined by a short sustain. Both ways fill the same fields under the owner's lock.
 */
#include "dsp/adsr.h"

#include <cmath>

namespace {

// Sustain has no duration of its own; this is its share of the curve before timeScale.
constexpr double SustainLength = 0.05;
// The start and the ends of six stages.
constexpr int MostPoints = 7; // of the built-in curve

void StretchX(YEnvelope& envelope, double factor)
{
    envelope.minX *= factor;
    envelope.maxX *= factor;
    for (YEnvelopePoint& point : envelope.points)
        point.x *= factor;
}

} // namespace

void YADSR::BuildEnvelope()
{
    const YLockGuard guard(lock);
    if (customShapes)
        BuildFromShapes();
    else
        BuildFromStages();
    computer.Build(envelope);
}

void YADSR::BuildFromStages()
{
    // With timeScale 2, attack 0.1, decay 0.2, release 0.3 and no delay or hold, the ends are 0,
    // 0.2, 0.2, 0.6, 0.7 and 1.3.
    delayEnd = timeScale * delay;
    attackEnd = delayEnd + timeScale * attack;
    holdEnd = attackEnd + timeScale * hold;
    decayEnd = holdEnd + timeScale * decay;
    sustainEnd = decayEnd + timeScale * SustainLength;
    releaseEnd = sustainEnd + timeScale * release;

    // Automation builds it while sound runs: the memory is kept.
    envelope.points.Truncate(0);
    envelope.points.Reserve(MostPoints);
    computer.Reserve(MostPoints);
    // The curvature c of a point belongs to the stretch that follows it.
    const auto add = [this](double x, double y, double c, double smoothLeft, double smoothRight) {
        YEnvelopePoint point;
        point.x = x;
        point.y = y;
        point.c = c;
        point.smoothX1 = smoothLeft;
        point.smoothX2 = smoothRight;
        point.flags = 0;
        envelope.points.Add(point);
    };
    add(0, 0, -attackCurvature, 0, 0);
    if (delayEnd > 0)
        add(delayEnd, 0, -attackCurvature, smoothing, smoothing);
    add(attackEnd, 1, decayCurvature, smoothing, smoothing);
    // A hold without length gets no point, or two would lie at the same place.
    if (holdEnd - 1e-20 > attackEnd)
        add(holdEnd, 1, decayCurvature, smoothing, smoothing);
    // At full sustain nothing decays: the curve runs level to sustainEnd without this point.
    if (std::abs(sustain - 1) >= 1e-50)
        add(decayEnd, sustain, 0, smoothing, 0);
    add(sustainEnd, sustain, releaseCurvature, 0, 0);
    add(releaseEnd, 0, 0, 0, 0);
    envelope.minX = 0;
    envelope.maxX = releaseEnd;
}

void YADSR::BuildFromShapes()
{
    delayEnd = 0;
    attackEnd = holdEnd = decayEnd = timeScale * attack;
    sustainEnd = attackEnd + timeScale * SustainLength;
    releaseEnd = sustainEnd + timeScale * release;

    // A copy, because stretching the shape itself would add up from build to build.
    envelope = attackShape;
    StretchX(envelope, attackEnd);
    envelope.minX = 0;
    // Replaces what StretchX left, since the curve now includes sustain and release.
    envelope.maxX = releaseEnd;

    tail_ = releaseShape;
    StretchX(tail_, timeScale * release);
    for (YEnvelopePoint& point : tail_.points)
        point.x += sustainEnd;
    if (!envelope.points.IsEmpty() && !tail_.points.IsEmpty() && std::abs(tail_.points[0].y) >= 1e-50) {
        // The release starts at the level where the attack ends.
        const double level = envelope.points[envelope.points.Count() - 1].y;
        // An attack that ends at 0.5 and a release shape that starts at 1 give the factor 0.5. The
        // test above keeps the divisor away from zero.
        tail_.ScaleY(level / tail_.points[0].y, true);
    }
    tail_.FitY();
    for (const YEnvelopePoint& point : tail_.points)
        envelope.points.Add(point);
    envelope.ValidatePoints();
}
