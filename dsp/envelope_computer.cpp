/*
 * Turns the points of an envelope into a list of segments and evaluates it. Build makes one
 * segment for each pair of neighbouring points, with constants before and after, then
 * ConnectSmoothly fills in the smooth ones and SmoothCorners inserts rounded corners. The finished
 * list is swapped in last. GetValue and the render methods share a position in that list which
 * Advance only moves forward, so Seek has to come before a smaller x.
 */
#include "dsp/envelope_computer.h"

#include "core/exception.h"
#include "core/format.h"
#include "core/rect.h"
#include "dsp/envelope.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using std::numbers::pi;

namespace {

constexpr double NearX = 1e-8; // points nearer than this make a step

} // namespace

// Follows 1 - (1 - t^p)^(1/p), which runs from 0 to 1 for any positive p. A power of 1 is a line;
// at t = 0.5 a power of 2 gives 0.134 and a power of 0.5 gives 0.914. The bounds keep rounding
// from handing std::pow a negative base.
double YEnvelopeComputer::Exponential::GetValue(double u) const
{
    const double t = std::clamp(u * scale, 0.0, 1.0);
    return y0 + range * (1 - std::pow(std::max(0.0, 1 - std::pow(t, power)), 1 / power));
}

double YEnvelopeComputer::Bezier::GetValue(double u) const
{
    // Written so that it also holds for g = 0, where the corner stands in the middle.
    const double root = std::sqrt(std::max(0.0, h * h + g * u));
    // This is the root of g t² + 2 h t = u, in a form that does not divide by g. At the full
    // width, u = 2 h + g, the root is h + g and t becomes 1. Testing u first avoids 0 / 0 when h
    // is 0.
    const double t = u <= 0 ? 0 : u / (h + root);
    return y0 + t * (b + t * a);
}

// Four stairs from 0 to 1 stand at 0, 0.25, 0.5 and 0.75; the target is reached only by the next
// segment. The bound by last prevents an extra stair when u rounds up to the full width.
double YEnvelopeComputer::Stairs::GetValue(double u) const
{
    return y0 + std::trunc(std::clamp(u * scale, 0.0, static_cast<double>(last))) * step;
}

// Even halves take the first level and odd halves the second, so each pulse covers two units of u
// * scale.
double YEnvelopeComputer::Pulses::GetValue(double u) const
{
    return levels[std::fmod(std::trunc(std::max(0.0, u * scale)), 2) != 0];
}

double YEnvelopeComputer::Saw::GetValue(double u) const
{
    return start + std::fmod(std::max(0.0, u * scale), 1) * range;
}

// The product climbs from 0 to 1 and falls back by 2. With two repeats it runs to 3, that is up,
// down and up, and so ends at start + range.
double YEnvelopeComputer::Triangles::GetValue(double u) const
{
    return start + range * (1 - std::abs(std::fmod(std::max(0.0, u * scale), 2) - 1));
}

// The shift by a quarter wave starts the curve at middle - half. The scale covers an odd number of
// half waves, so it ends at middle + half.
double YEnvelopeComputer::Sines::GetValue(double u) const
{
    return middle + half * std::sin(u * scale - pi / 2);
}

double YEnvelopeComputer::Segment::GetValue(double x) const
{
    return std::visit([u = x - start](const auto& shape) { return shape.GetValue(u); }, shape);
}

// The slope just left (side -1) or right (side 1) of x.
double YEnvelopeComputer::Segment::GetSlope(double x, double side) const
{
    // Exact for polynomials, which include the constants and the cubics that ConnectSmoothly
    // builds.
    if (const auto* polynomial = std::get_if<Polynomial>(&shape))
        return polynomial->GetSlope(x - start);
    if (std::holds_alternative<Stairs>(shape) || std::holds_alternative<Pulses>(shape))
        return 0;
    if (const auto* saw = std::get_if<Saw>(&shape)) // not that of its jumps
        return saw->scale * saw->range;
    // The step goes towards the given side, so a segment asked at its own end is sampled inside
    // itself and not beyond it.
    const double step = 1e-10 * side;
    return (GetValue(x + step) - GetValue(x)) / step;
}

YEnvelopeComputer::Segment YEnvelopeComputer::MakeConstant(double value, double start, double end)
{
    return {Polynomial{{value}}, start, end};
}

YEnvelopeComputer::Polynomial YEnvelopeComputer::MakeFourthOrder(double width, double y0, double y1, double c)
{
    const double h = 1 / width;
    const double r = y1 - y0;
    // With t = u / width this is (1 - c) t + c t⁴. The other branch is its mirror image, (1 - k) t
    // + k (1 - (1 - t)⁴) with k = -c. At t = 0.5, c = 1 gives 0.0625 of the rise and c = -1 gives
    // 0.9375.
    if (c > 0)
        return {{y0, r * (1 - c) * h, 0, 0, r * c * h * h * h * h}};
    return {{y0, r * (1 - 3 * c) * h, r * 6 * c * h * h, r * -4 * c * h * h * h, r * c * h * h * h * h}};
}

// The third-order curve through two places with the given slopes.
YEnvelopeComputer::Segment YEnvelopeComputer::MakeCubic(double x0, double y0, double slope0, double x1, double y1,
                                                        double slope1)
{
    // Must not be zero, as the coefficients divide by it. From (0, 0) to (1, 1) with flat ends, b
    // is 3 and a is -2, giving 3u² - 2u³.
    const double h = x1 - x0;
    const double d = y1 - y0;
    const double b = (3 * d - h * (2 * slope0 + slope1)) / (h * h);
    const double a = (d - h * h * b - h * slope0) / (h * h * h);
    return {Polynomial{{y0, slope0, b, a}}, x0, x1};
}

// The segment that starts at a point and ends at the next one.
YEnvelopeComputer::Segment YEnvelopeComputer::MakeSegment(const YEnvelope& envelope, int point)
{
    using Point = YEnvelopePoint;
    const Point& from = envelope.points[point];
    const Point& to = envelope.points[point + 1];
    const double width = to.x - from.x;
    const double range = to.y - from.y;
    const double c = from.c;
    const auto make = [&](auto shape) { return Segment{shape, from.x, to.x}; };

    // Comes before anything that divides by the width.
    if (std::abs(width) <= NearX)
        return MakeConstant(from.y, from.x, to.x);

    // From 0 to 1 with c = -0.5, a saw has 16 teeth that each fall from 1 towards 0. Stairs ignore
    // the sign.
    const bool falls = c < -1e-50; // repeating shapes run backwards
    const double start = falls ? to.y : from.y;
    const double reach = falls ? -range : range;
    const int n = from.GetRepeatCount();
    switch (from.type) {
    case Point::Stairs:
        return n <= 1 ? MakeConstant(from.y, from.x, to.x) : make(Stairs{n / width, from.y, range / n, n - 1});
    case Point::Pulses:
        // A positive c begins with the level of the next point, otherwise the pulses begin with
        // that of this one.
        return make(c > 1e-20 ? Pulses{2 * n / width, {to.y, from.y}} : Pulses{2 * n / width, {from.y, to.y}});
    case Point::Saw:
        return make(Saw{n / width, start, reach});
    case Point::Triangles:
        return make(Triangles{(2 * n - 1) / width, start, reach});
    case Point::Sines:
        return make(Sines{(2 * pi * n - pi) / width, (from.y + to.y) / 2, reach / 2});
    case Point::Smooth1:
    // The placeholder keeps one segment per point, so that segment i + 1 still belongs to point i.
    case Point::Smooth2:
        return MakeConstant(from.y, from.x, to.x); // replaced when its neighbours stand
    default:
        break;
    }

    // The repeating and smooth types have returned by now. Throwing is harmless to the curve in
    // use, since Build has only touched the list under construction.
    if (from.type < Point::Mode1 || from.type > Point::Double1)
        throw YException(Translate("Invalid control point type."));
    if (std::abs(range) < 1e-20)
        return MakeConstant(from.y, from.x, to.x);
    // Free1 also bends through cx, so c = 0 alone does not make it a line.
    const bool isStraight = std::abs(c) < 1e-20 && (from.type != Point::Free1 || std::abs(from.cx) < 1e-20);
    const double slope = range / width;
    if (isStraight)
        return make(Polynomial{{from.y, slope}});

    switch (from.type) {
    // In t = u / width this is (1 - c) t + c t²: halfway, c = 1 gives a quarter of the rise and c
    // = -1 three quarters.
    case Point::Mode1:
        return make(Polynomial{{from.y, slope * (1 - c), slope * c / width}});
    case Point::Mode2:
        return make(MakeFourthOrder(width, from.y, to.y, c));
    case Point::Mode3:
        return make(Exponential{1 / width, from.y, range, std::exp(3 * c)});
    // The curvatures place the corner inside the box between the points: cx = 0.5 and c = -0.5 put
    // it at 3/4 of the width and 1/4 of the rise.
    case Point::Free1: {
        const double h = width * (from.cx + 1) / 2;
        const double v = range * (c + 1) / 2;
        return make(Bezier{h, width - 2 * h, range - 2 * v, 2 * v, from.y});
    }
    // Only Double1 gets here. Opposite curvatures in the two halves make an S that is symmetric
    // about the middle.
    default: {
        const double middle = (from.y + to.y) / 2;
        return make(Double{width / 2, MakeFourthOrder(width / 2, from.y, middle, c),
                           MakeFourthOrder(width / 2, middle, to.y, -c)});
    }
    }
}

// Segment i ends at point i, so segment i + 1 starts there.
void YEnvelopeComputer::ConnectSmoothly(const YEnvelope& envelope, std::vector<Segment>& segments)
{
    using Point = YEnvelopePoint;
    const auto& points = envelope.points;
    const int count = points.Count();
    const auto isOpen = [&](int i) {
        return i + 1 < count && (points[i].type == Point::Smooth1 || points[i].type == Point::Smooth2) &&
               std::abs(points[i + 1].x - points[i].x) > NearX;
    };
    // Flat at the foot of a valley, else between the slopes of both sides.
    const auto slopeThrough = [](const Point& left, const Point& middle, const Point& right) {
        // Also covers the first and last points, where the caller passes the same point twice for
        // want of a neighbour; the curve is flat there.
        if (std::abs(left.x - middle.x) < 1e-50 || std::abs(middle.x - right.x) < 1e-50)
            return 0.0;
        if (std::min(left.y, right.y) >= middle.y - 1e-20)
            return 0.0;
        // For (0, 0), (1, 1) and (3, 0) the slopes are 1 and -0.5, so the curve passes the middle
        // point at 0.25.
        return ((right.y - middle.y) / (right.x - middle.x) + (middle.y - left.y) / (middle.x - left.x)) / 2;
    };
    // Ascending order matters: a Smooth1 segment takes over the slope at the end of the previous
    // one, which must already have its final shape.
    for (int i = 0; i < count; ++i) {
        if (!isOpen(i))
            continue;
        const Point& from = points[i];
        const Point& to = points[i + 1];
        double slope0, slope1;
        if (from.type == Point::Smooth1) {
            slope0 = segments[i].GetSlope(from.x, -1);
            // An open neighbour is still a placeholder, so this segment ends flat. If that
            // neighbour is Smooth1, it then picks up the same zero slope.
            slope1 = isOpen(i + 1) ? 0 : segments[i + 2].GetSlope(to.x, 1);
        } else {
            slope0 = slopeThrough(points[std::max(i - 1, 0)], from, to);
            slope1 = slopeThrough(from, to, points[std::min(i + 2, count - 1)]);
        }
        segments[i + 1] = MakeCubic(from.x, from.y, slope0, to.x, to.y, slope1);
    }
}

// Rounds the corners of points with smoothing; answers from where on the curve is silent.
double YEnvelopeComputer::SmoothCorners(const YEnvelope& envelope, std::vector<Segment>& segments) const
{
    const auto& points = envelope.points;
    double silent = OpenEnd;
    bool isSilent = true;
    // Points arrive from right to left, and the first value that is not zero ends the search. For
    // (0, 1), (0.5, 0) and (1, 0) the answer moves from 1 to 0.5 and stays there.
    const auto pass = [&](double x, double y) {
        if (std::abs(y) >= 1e-50)
            isSilent = false;
        else if (isSilent)
            silent = x;
    };
    // Backwards, so that an inserted corner leaves the indices of the segments still to be handled
    // unchanged.
    for (int i = points.Count() - 1; i >= 0; --i) {
        const YEnvelopePoint& point = points[i];
        // Points of a vertical step stay sharp.
        if ((i > 0 && std::abs(point.x - points[i - 1].x) <= NearX) ||
            (i + 1 < points.Count() && std::abs(points[i + 1].x - point.x) <= NearX))
            continue;
        pass(point.x, point.y);
        if (std::abs(point.smoothX1) < 1e-5 && std::abs(point.smoothX2) < 1e-5)
            continue;

        YPointF from, to;
        envelope.GetSmoothingRange(i, from.x, to.x);
        Segment& left = segments[i];
        Segment& right = segments[i + 1];
        // Lines end at the point, whatever rounding says; only repeating shapes may end elsewhere.
        const bool isLine = points[std::max(i - 1, 0)].type < YEnvelopePoint::Stairs;
        from.y = isLine && from.x == point.x ? point.y : left.GetValue(from.x);
        to.y = right.GetValue(to.x);
        if (std::abs(from.y - point.y) < 1e-50 && std::abs(to.y - point.y) < 1e-50)
            continue;

        const double slope0 = left.GetSlope(from.x, -1);
        const double slope1 = right.GetSlope(to.x, 1);
        const double width = to.x - from.x;
        Segment corner = MakeCubic(from.x, from.y, slope0, to.x, to.y, slope1);
        // Parallel tangents have no meeting point, so they keep the cubic, as does the other
        // smoothing type.
        if (point.smoothingType == 0 && std::abs(slope0 - slope1) >= 1e-50) {
            // Where the tangents meet stands the corner of a parabola.
            const double h = (from.y - to.y + slope1 * width) / (slope1 - slope0);
            const double rise = slope0 * h;
            // A meeting place outside the stretch would make x run backwards along the parabola,
            // so the cubic stays.
            if (h >= 1e-10 && h <= width - 1e-10)
                corner.shape = Bezier{h, width - 2 * h, to.y - from.y - 2 * rise, 2 * rise, from.y};
        }
        // Comes after the point itself was passed: a zero point at 0.5 whose corner reaches to 0.6
        // is silent only from 0.6.
        pass(to.x, to.y);
        // Shortened before the insertion, which can invalidate both references. The right segment
        // keeps its start, because its shape is measured from there; Advance selects by end alone,
        // so the corner still covers the stretch up to to.x.
        left.end = from.x;
        segments.insert(segments.begin() + i + 1, corner);
    }
    return silent;
}

void YEnvelopeComputer::Reserve(int points)
{
    // A list of n points makes n + 1 segments and at most n corners. Both vectors need the room,
    // since Build swaps them.
    for (std::vector<Segment>* segments : {&segments_, &nextSegments_})
        segments->reserve(static_cast<size_t>(2 * points + 1));
}

void YEnvelopeComputer::Build(const YEnvelope& envelope)
{
    const auto& points = envelope.points;
    const int count = points.Count();
    Reserve(count);
    std::vector<Segment>& segments = nextSegments_;
    segments.clear();
    double silent = OpenEnd;
    if (count < 2) {
        const double value = count == 0 ? (envelope.minY + envelope.maxY) / 2 : points[0].y;
        segments.push_back(MakeConstant(value, 0, OpenEnd));
    } else {
        const YEnvelopePoint& last = points[count - 1];
        // Has no length, yet serves every x before the first point, because Advance leaves it only
        // once x reaches its end.
        segments.push_back(MakeConstant(points[0].y, points[0].x, points[0].x));
        for (int i = 0; i + 1 < count; ++i)
            segments.push_back(MakeSegment(envelope, i));
        segments.push_back(MakeConstant(last.y, last.x, OpenEnd));
        ConnectSmoothly(envelope, segments);
        silent = SmoothCorners(envelope, segments);
    }
    // Nothing before this line changes the curve in use, so an exception leaves it whole.
    segments_.swap(segments);
    silentFrom = silent;
    minX = envelope.minX;
    maxX = envelope.maxX;
    minY_ = envelope.minY;
    // Keeps the bounds in order for std::clamp.
    maxY_ = std::max(envelope.minY, envelope.maxY);
    position_ = minX;
    current_ = 0;
}

void YEnvelopeComputer::Advance(double x)
{
    const int last = static_cast<int>(segments_.size()) - 1;
    // An x on a boundary belongs to the segment that starts there, so segments without length are
    // passed over and a step shows its new value at once.
    while (current_ < last && x >= segments_[static_cast<size_t>(current_)].end)
        ++current_;
}

double YEnvelopeComputer::GetValue(double x)
{
    if (segments_.empty())
        return 0;
    // Infinite input would turn into invalid numbers inside the shapes.
    x = std::clamp(x, -OpenEnd, OpenEnd);
    Advance(x);
    position_ = x;
    return std::clamp(segments_[static_cast<size_t>(current_)].GetValue(x), minY_, maxY_);
}

void YEnvelopeComputer::Seek(double x)
{
    if (position_ <= x)
        return;
    // With ends at 0, 0.5 and 1 and the third segment current, x = 0.2 goes back one segment: 0.5
    // lies beyond it, 0 does not. An x equal to an end stays, which agrees with Advance.
    while (current_ > 0 && segments_[static_cast<size_t>(current_ - 1)].end > x)
        --current_;
    position_ = x;
}

template<class Sample>
void YEnvelopeComputer::RenderSegments(Sample* out, double x, double dx, int count)
{
    // A step of zero would be a divisor below, and one value serves the whole block. Otherwise dx
    // should be positive, as Advance only goes forward.
    if (segments_.empty() || dx == 0) {
        std::fill_n(out, count, static_cast<Sample>(GetValue(x)));
        return;
    }
    int done = 0;
    while (done < count) {
        // Multiplied afresh for each run, so rounding errors do not add up over a block.
        const double from = x + done * dx;
        Advance(from);
        const Segment& segment = segments_[static_cast<size_t>(current_)];
        int run = count - done;
        // Compared as doubles: the end may be further away than any number of samples.
        const double toEnd = std::ceil((segment.end - from) / dx);
        // At least one sample per run, or rounding could leave the loop without progress.
        if (toEnd < run && current_ + 1 < static_cast<int>(segments_.size()))
            run = static_cast<int>(std::max(1.0, toEnd));
        // The shape is looked up once per run and not for each sample.
        std::visit(
            [&](const auto& shape) {
                const double u = from - segment.start;
                for (int i = 0; i < run; ++i)
                    out[done + i] = static_cast<Sample>(std::clamp(shape.GetValue(u + i * dx), minY_, maxY_));
            },
            segment.shape);
        done += run;
    }
    // One step past the last sample, where the following block starts, so continuous rendering
    // needs no Seek.
    position_ = x + count * dx;
}

void YEnvelopeComputer::Render(double* out, double x, double dx, int count)
{
    RenderSegments(out, x, dx, count);
}

// Computes in double as well; only the finished sample is narrowed.
void YEnvelopeComputer::RenderFloat(float* out, double x, double dx, int count)
{
    RenderSegments(out, x, dx, count);
}
