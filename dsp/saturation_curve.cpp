/*
 * Applies a saturation curve to samples in place. Setup turns the kind and the knee into two
 * scales and a gain, finding the gain by sending one sample through Process itself; Process takes
 * the loop for the kind from a table and hands it these numbers. The kind is a template argument
 * of the loop, so it is chosen once per call and not for each sample. Both tables are indexed by
 * Kind and have to change along with its order.
 */
#include "dsp/saturation_curve.h"

#include "dsp/vectorized.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>

namespace {

using std::numbers::pi;

// The shapes, each starting at 0. Its slope there times both scales is 1. Sine, arc tangent and exponential are written
// out over the ranges that occur here, to 1e-10, because the C library's run one sample at a time.

[[gnu::always_inline]] inline double SineUpToHalfPi(double u)
{
    const double s = u * u;
    const double series =
        1 + s * (-1.0 / 6 +
                 s * (1.0 / 120 + s * (-1.0 / 5040 +
                                       s * (1.0 / 362880 + s * (-1.0 / 39916800 +
                                                                s * (1.0 / 6227020800 - s * (1.0 / 1307674368000)))))));
    return u * series;
}

[[gnu::always_inline]] inline double HyperbolicTangentUpToPi(double u)
{
    // e^(-2u) from e^(-u/8), which is near enough to 1 for a short series.
    const double v = u * -0.125;
    double e =
        1 + v * (1 + v * (1.0 / 2 +
                          v * (1.0 / 6 +
                               v * (1.0 / 24 +
                                    v * (1.0 / 120 +
                                         v * (1.0 / 720 +
                                              v * (1.0 / 5040 +
                                                   v * (1.0 / 40320 + v * (1.0 / 362880 + v * (1.0 / 3628800))))))))));
    for (int i = 0; i < 4; ++i)
        e *= e;
    return (1 - e) / (1 + e);
}

[[gnu::always_inline]] inline double ArcTangent(double u)
{
    for (int i = 0; i < 3; ++i) // each round halves the angle
        u /= 1 + std::sqrt(1 + u * u);
    const double s = u * u;
    // After three halvings the series yields an eighth of the angle, hence the 8.
    return 8 * u *
           (1 + s * (-1.0 / 3 + s * (1.0 / 5 + s * (-1.0 / 7 + s * (1.0 / 9 + s * (-1.0 / 11 + s * (1.0 / 13)))))));
}

template<int kind>
[[gnu::always_inline]] inline double Shape(double u)
{
    switch (kind) {
    case YSaturationCurve::Soft1:
        return SineUpToHalfPi(u);
    case YSaturationCurve::Soft2:
        return u * (1 - u * (0.15 + 0.15 * u));
    case YSaturationCurve::Soft3:
        return 1 - (u - 1) * (u - 1);
    case YSaturationCurve::Soft4:
        return u / (u * u + 1);
    case YSaturationCurve::Clip1:
        return HyperbolicTangentUpToPi(u);
    case YSaturationCurve::Clip2:
        return u * (u * u + 27) / (9 * u * u + 27);
    case YSaturationCurve::Clip3:
        return ArcTangent(u);
    default:
        return u;
    }
}

struct Transfer {
    double knee;
    double gain;
    double inputScale;
    double outputScale;
};

template<int kind>
[[gnu::always_inline]] inline void Saturate(double* samples, int count, Transfer curve)
{
    for (int i = 0; i < count; ++i) {
        const double magnitude = std::abs(samples[i]);
        // Both sides of the knee are computed and one is picked afterwards. The clamps keep the
        // argument of the shape between 0 and the input scale of its kind, even when its result
        // goes unused.
        const double above = (magnitude < 1 ? magnitude : 1) - curve.knee;
        const double shaped = Shape<kind>((above > 0 ? above : 0) * curve.inputScale) * curve.outputScale + curve.knee;
        const double y = (above < 0 ? magnitude : shaped) * curve.gain;
        samples[i] = std::copysign(magnitude < 1 ? y : 1, samples[i]);
    }
}

template<int kind>
void Run(double* samples, int count, Transfer curve)
{
    RunVectorized<Saturate<kind>>(samples, count, curve);
}

using Loop = void (*)(double*, int, Transfer);
constexpr Loop Loops[] = {Run<0>, Run<1>, Run<2>, Run<3>, Run<4>, Run<5>, Run<6>, Run<7>};
static_assert(std::size(Loops) == YSaturationCurve::Straight + 1);

// The input is the argument that the shape gets at full scale: Clip2 is read from 0 to 3, where it
// grows from 0 to 1.
constexpr struct {
    double input;
    double output;
} scales[] = {
    {pi / 2, 2 / pi},
    {1.1941918983186133, 0.837386354243376},
    {1, 0.5},
    {1, 1},
    {pi, 1 / pi},
    {3, 1.0 / 3},
    {2 * pi, 1 / (2 * pi)},
    {1, 1},
};
static_assert(std::size(scales) == std::size(Loops));

} // namespace

void YSaturationCurve::Setup(int kind, double knee)
{
    kind_ = kind >= 0 && kind < Straight ? kind : Straight;
    knee_ = knee;
    // With Soft3 and a knee of 0.5 the scales are 2 and 0.25. An input just under 1 gives 0.75, so
    // the gain becomes 4/3, and an input of 0.75 then gives (0.1875 + 0.5) · 4/3, about 0.92. A
    // knee of 1 leaves no room for a shape and would divide by 0.
    inputScale_ = (knee == 1 ? 1 : 1 / (1 - knee)) * scales[kind_].input;
    outputScale_ = (1 - knee) * scales[kind_].output;
    // Process multiplies by the gain, so it has to be 1 while the curve is measured. The probe is
    // the number just below 1, because 1 itself passes by the curve and comes out as 1.
    gain_ = 1;
    double full = std::nextafter(1.0, 0.0);
    Process(&full, 1);
    gain_ = knee < 1 ? 1 / full : 1;
}

double YSaturationCurve::operator()(double x) const
{
    Process(&x, 1);
    return x;
}

void YSaturationCurve::Process(double* samples, int count) const
{
    Loops[kind_](samples, count, {knee_, gain_, inputScale_, outputScale_});
}
