/*
 * Builds envelopes from points, reads them at chosen places and compares the values with known
 * ones. YEnvelope holds the points, YEnvelopeComputer turns them into a curve through Build and
 * then answers single values or renders whole blocks, and YADSR makes both from its stages. The
 * computer remembers its place while it reads, so going back takes a Seek. Further tests cover the
 * order of points, storing to XML and the smoothing of corners.
 */
#include "core/exception.h"
#include "dsp/adsr.h"
#include "dsp/envelope.h"
#include "dsp/envelope_computer.h"
#include "dsp/xml_storer.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <random>
#include <vector>

namespace {

using Point = YEnvelopePoint;

// The type and curvature of a point shape the segment to its right. With the defaults that segment
// is a straight line.
Point MakePoint(double x, double y, int type = Point::Mode2, double c = 0, double cx = 0)
{
    Point point;
    point.x = x;
    point.y = y;
    point.type = type;
    point.c = c;
    point.cx = cx;
    return point;
}

// Keeps the points in the order given, without validating them. The range up to 7 leaves room for
// values above 1, which tests of clipping have to narrow themselves.
YEnvelope MakeEnvelope(std::initializer_list<Point> points)
{
    YEnvelope envelope;
    envelope.maxY = 7;
    for (const Point& point : points)
        envelope.points.Add(point);
    return envelope;
}

} // namespace

TEST(Envelope, HasItsSegmentShapesAlsoWhereTheyAreNarrow)
{
    const struct {
        int type;
        double at3, at7;
    } cases[] = {
        {Point::Mode1, 0.195, 0.595},
        {Point::Mode2, 0.154050, 0.470050},
        {Point::Mode3, 0.001014, 0.049155},
        {Point::Free1, 0.405, 0.805},
        {Point::Double1, 0.182400, 0.817600},
        {Point::Stairs, 0.25, 0.6875},
        {Point::Pulses, 0, 1},
        {Point::Saw, 0.8, 0.2},
        {Point::Triangles, 0.7, 0.3},
        {Point::Sines, 0.793893, 0.206107},
    };
    for (const auto& [type, at3, at7] : cases) {
        const YEnvelope wide = MakeEnvelope({MakePoint(0, 0, type, 0.5), MakePoint(1, 1)});
        // The same shapes squeezed into a width of 0.0001: 0.90003 lies 30% into the segment, as
        // 0.3 does in the wide one, so little precision is left for the position.
        const YEnvelope narrow = MakeEnvelope({MakePoint(0.9, 0, type, 0.5), MakePoint(0.9001, 1)});
        EXPECT_NEAR(wide.GetValue(0.3), at3, 1e-6) << type;
        EXPECT_NEAR(wide.GetValue(0.7), at7, 1e-6) << type;
        EXPECT_NEAR(narrow.GetValue(0.90003), at3, 1e-6) << type;
        EXPECT_NEAR(narrow.GetValue(0.90007), at7, 1e-6) << type;
    }
}

TEST(Envelope, HoldsItsEndsAndSteps)
{
    YEnvelope envelope;
    envelope.minY = 1;
    envelope.maxY = 7;
    // Without points the middle of the range is returned, (1 + 7) / 2 = 4. A single point then
    // holds its value everywhere.
    EXPECT_EQ(envelope.GetValue(7), 4);
    envelope.points.Add(MakePoint(0.2, 1));
    EXPECT_EQ(envelope.GetValue(-7), 1);
    // Two points at the same x make a step, and at that x the later one counts: 1 just before 0.2,
    // and 5 at 0.2 itself.
    envelope.points.Add(MakePoint(0.2, 5));
    envelope.points.Add(MakePoint(0.4, 7));
    EXPECT_EQ(envelope.GetValue(0.19), 1);
    EXPECT_EQ(envelope.GetValue(0.2), 5);
    EXPECT_EQ(envelope.GetValue(INFINITY), 7);
    EXPECT_EQ(YEnvelopeComputer().GetValue(0.5), 0);
}

TEST(Envelope, MovesForwardUnlessItIsToldToSeek)
{
    YEnvelopeComputer computer;
    computer.Build(MakeEnvelope({MakePoint(0, 1, Point::Pulses, 0.125), MakePoint(1, 3), MakePoint(2, 3)}));
    EXPECT_EQ(computer.GetValue(0.1), 3);
    EXPECT_EQ(computer.GetValue(0.6), 1);
    EXPECT_EQ(computer.GetValue(1.5), 3);
    // The read at 1.5 has moved the computer on to the second segment, so the first can be read
    // again only after this.
    computer.Seek(0.6);
    EXPECT_EQ(computer.GetValue(0.6), 1);
}

TEST(Envelope, KeepsItsCurveWhenAPointHasNoKnownType)
{
    YEnvelope envelope = MakeEnvelope({MakePoint(0, 0), MakePoint(1, 1), MakePoint(2, 5)});
    YEnvelopeComputer computer;
    computer.Build(envelope);
    envelope.points[1].type = 12;
    // The failed build must leave the earlier curve whole, which at 1.5 is halfway between 1 and
    // 5.
    EXPECT_THROW(computer.Build(envelope), YException);
    EXPECT_EQ(computer.GetValue(1.5), 3);
}

TEST(Envelope, RendersWhatItReads)
{
    YEnvelope envelope;
    for (int type = 0; type < Point::TypeCount; ++type)
        envelope.points.Add(MakePoint(type, type * 5 % 7, type, 0.3, 0.2));
    envelope.points.Add(MakePoint(Point::TypeCount, 0));
    for (int i = 0; i < envelope.points.Count(); i += 3)
        envelope.points[i].smoothX1 = 0.5;
    YEnvelopeComputer computer;
    computer.Build(envelope);
    constexpr int count = 997;
    // 997 steps over a width of 14 don't line up with the points, which lie at whole numbers.
    // Starting at -1 also covers the stretch before the first point.
    const double dx = 14.0 / count;
    std::vector<double> rendered(count);
    std::vector<float> floats(count);
    computer.Render(rendered.data(), -1, dx, count);
    // Each pass leaves the computer at its end, so it has to go back before the next one.
    computer.Seek(-1);
    computer.RenderFloat(floats.data(), -1, dx, count);
    computer.Seek(-1);
    for (int i = 0; i < count; ++i) {
        const double value = computer.GetValue(-1 + i * dx);
        EXPECT_NEAR(rendered[static_cast<size_t>(i)], value, 1e-9) << i;
        EXPECT_NEAR(floats[static_cast<size_t>(i)], value, 1e-6) << i;
    }
    computer.Seek(3);
    // A step of 0 stays in one place, and both values must be the same.
    computer.Render(rendered.data(), 3.5, 0, 2);
    EXPECT_EQ(rendered[0], rendered[1]);
}

TEST(Envelope, RoundsCornersWithoutAStep)
{
    for (const int smoothingType : {0, 1}) {
        YEnvelope envelope = MakeEnvelope({MakePoint(0, 0), MakePoint(0.5, 1), MakePoint(1, 0), MakePoint(2, 0)});
        envelope.points[1].smoothX1 = 1;
        envelope.points[1].smoothingType = smoothingType;
        YEnvelopeComputer computer;
        computer.Build(envelope);
        // The smoothing reaches halfway to each neighbour, from 0.25 to 0.75, and joins the
        // straight lines there at 0.5. In the middle the corner is lowered from 1 to 0.75.
        EXPECT_NEAR(computer.GetValue(0.25), 0.5, 1e-9);
        EXPECT_NEAR(computer.GetValue(0.5), 0.75, 1e-9);
        EXPECT_NEAR(computer.GetValue(0.75), 0.5, 1e-9);
        // The curve is zero from the third point on, although another point follows at 2.
        EXPECT_EQ(computer.silentFrom, 1);
    }
}

TEST(Envelope, StaysLevelBehindACornerThatIsSmoothedOnItsRight)
{
    for (const int type : {Point::Mode1, Point::Mode2, Point::Mode3}) {
        for (int i = 1; i < 100; ++i) { // rounding has to go either way
            const double y = i * 0.01;
            YEnvelope envelope = MakeEnvelope({MakePoint(0, 0, type, 0.5), MakePoint(y, y), MakePoint(1, y)});
            envelope.points[1].smoothX2 = 1;
            envelope.points[1].flags = 0;
            // The place is a tenth into the level segment, 0.55 for y = 0.5, and so still within
            // the smoothed part. Both sides of the corner have the same height there, so smoothing
            // must not lift or lower it.
            EXPECT_NEAR(envelope.GetValue(0.9 * y + 0.1), y, 1e-9) << type;
        }
    }
}

TEST(Envelope, JoinsNeighboursSmoothly)
{
    for (const int type : {Point::Mode2, Point::Saw}) {
        const YEnvelope matched =
            MakeEnvelope({MakePoint(0, 0, type), MakePoint(1, 1, Point::Smooth1), MakePoint(2, 1), MakePoint(3, 0)});
        // The incoming slope is 1, so a segment that goes on smoothly rises by 0.001 first, even
        // though its two ends are equally high.
        EXPECT_NEAR(matched.GetValue(1.001) - 1, 0.001, 1e-5) << type; // leaves as steep as it came
    }
    const YEnvelope valley = MakeEnvelope({MakePoint(0, 1), MakePoint(1, 0, Point::Smooth2), MakePoint(2, 1)});
    // Smooth2 leaves its point level; a straight line would already be at 0.001 here, far outside
    // the tolerance.
    EXPECT_NEAR(valley.GetValue(1.001), 0, 1e-5);
}

TEST(Envelope, StaysWithinItsRangeHoweverItIsSmoothed)
{
    YEnvelope sines =
        MakeEnvelope({MakePoint(0, 0.2, Point::Sines, 0.4), MakePoint(0.5, 0.8, Point::Sines, 0.4), MakePoint(1, 0.2)});
    for (YEnvelopePoint& point : sines.points)
        point.smoothX1 = 1;
    const YEnvelope steep = MakeEnvelope(
        {MakePoint(0, 0), MakePoint(0.4, 0, Point::Smooth2), MakePoint(0.5, 1, Point::Smooth2), MakePoint(1, 1)});
    for (YEnvelope envelope : {sines, steep}) {
        // MakeEnvelope allowed values up to 7, which would let an overshoot pass. The loop works
        // on copies, so the narrower range has to be set before Build.
        envelope.maxY = 1;
        YEnvelopeComputer computer;
        computer.Build(envelope);
        float values[1000];
        computer.RenderFloat(values, 0, 0.001, 1000);
        EXPECT_EQ(*std::max_element(values, values + 1000), 1);
        EXPECT_GE(*std::min_element(values, values + 1000), 0);
        for (int i = 0; i < 1000; ++i)
            EXPECT_NEAR(envelope.GetValue(i * 0.001), values[i], 1e-5) << i;
    }
}

TEST(Envelope, FindsSegmentsAndRanges)
{
    YEnvelope envelope = MakeEnvelope({MakePoint(0, 0), MakePoint(1, 0), MakePoint(4, 0)});
    const struct {
        double x;
        int segment;
    } cases[] = {{-0.1, -1}, {0, 0}, {0.9, 0}, {1, 1}, {3.9, 1}, {4, 3}, {5, 3}};
    // A place on a point belongs to the segment to its right. Before the first point the answer is
    // -1, and from the last point on it is the number of points, 3, so 2 is not returned for this
    // envelope.
    for (const auto& [x, segment] : cases)
        EXPECT_EQ(envelope.FindSegment(x), segment) << x;

    double left, right;
    envelope.GetPointRange(1, left, right);
    // The range reaches halfway to the neighbours, which are 1 and 3 away. By default the smaller
    // half, 0.5, holds for both sides; with the flags cleared the right side gets its own, 1 + 3 /
    // 2 = 2.5.
    EXPECT_EQ(left, 0.5);
    EXPECT_EQ(right, 1.5);
    envelope.points[1].flags = 0;
    envelope.GetPointRange(1, left, right);
    EXPECT_EQ(right, 2.5);
}

TEST(Envelope, BringsPointsIntoOrder)
{
    YEnvelope envelope = MakeEnvelope({MakePoint(0.2, 0.5), MakePoint(0.2, 9), MakePoint(1, 1), MakePoint(1.5, 1)});
    envelope.points[2].flags |= Point::FixedX; // keeps its place at the end
    // Points are brought into the range first: 1.5 becomes 1 and a y of 9 becomes 7. Where two
    // share a place, the free one moves 1e-10 to the left, and the fixed point at 1 stays and ends
    // up last.
    envelope.ValidatePoints();
    ASSERT_EQ(envelope.points.Count(), 4);
    EXPECT_EQ(envelope.points[0].x, 0.2 - 1e-10);
    EXPECT_EQ(envelope.points[1].x, 0.2);
    EXPECT_EQ(envelope.points[1].y, 7);
    EXPECT_EQ(envelope.points[2].x, 1 - 1e-10);
    EXPECT_EQ(envelope.points[3].x, 1);

    YEnvelope fixed = MakeEnvelope({MakePoint(0.7, 1), MakePoint(0.3, 2), MakePoint(0.3, 3)});
    for (Point& point : fixed.points)
        point.flags |= Point::FixedX;
    fixed.points[2].flags |= Point::FixedY;
    fixed.maxY = 5;
    fixed.ValidatePoints();
    // The two points at 0.3 come before the one at 0.7, and of these two the one whose y is fixed
    // as well comes first.
    EXPECT_EQ(fixed.points[0].y, 3);
    EXPECT_EQ(fixed.points[2].y, 1);
}

TEST(Envelope, KeepsEveryPointWhereverItIsDragged)
{
    // The fixed seed makes each run draw the same points, so a failing round can be repeated.
    std::minstd_rand random(1);
    const auto draw = [&](int count) { return static_cast<int>(random() % count); };
    for (int round = 0; round < 10000; ++round) {
        YEnvelope envelope;
        envelope.AddEndPoints(0, 1);
        // The places where fixed points have to be found afterwards. Each is erased once found, so
        // two fixed points at the same place need two entries.
        std::vector<double> fixed = {0, 1};
        for (int i = draw(8); i >= 0; --i) {
            // Places run from -0.2 to 1 in steps of 0.2, so that points often coincide or lie
            // outside the range. About one in four is then fixed or locked.
            envelope.points.Add(MakePoint((draw(7) - 1) / 5.0, 0.5));
            if (draw(4) > 0)
                continue;
            envelope.points[envelope.points.Count() - 1].flags |= draw(2) ? Point::Locked : Point::FixedX;
            fixed.push_back(std::clamp(envelope.points[envelope.points.Count() - 1].x, 0.0, 1.0));
        }
        const int count = envelope.points.Count();
        envelope.ValidatePoints();
        ASSERT_EQ(envelope.points.Count(), count);
        for (int i = 0; i < count; ++i) {
            const Point& point = envelope.points[i];
            ASSERT_TRUE(point.x >= 0 && point.x <= 1 && (i == 0 || point.x >= envelope.points[i - 1].x)) << round;
            if (point.Has(Point::FixedX | Point::Locked)) {
                const auto place = std::find(fixed.begin(), fixed.end(), point.x);
                ASSERT_NE(place, fixed.end()) << point.x;
                fixed.erase(place);
            }
        }
    }
}

TEST(Envelope, SurvivesItsDocument)
{
    YEnvelope envelope =
        MakeEnvelope({MakePoint(0, 0), MakePoint(0.25, 0.5, Point::Stairs, -0.5), MakePoint(1, 1, Point::Mode3, 0.1)});
    envelope.points[1].flags = Point::FixedX;
    envelope.points[1].smoothX1 = 0.5;
    envelope.points[1].smoothX2 = 0.25;
    envelope.points[1].smoothingType = 1;
    envelope.snapToGridX = true;
    envelope.maxY = 4;
    envelope.storeRanges = true;
    YXMLItem item("shape");
    // The first member chooses the direction: true writes into the item, false reads from it.
    envelope.Store({true, item});
    EXPECT_EQ(item.GetAttributes().Count(), 2);
    // The first point lies at 0, 0 with the default type, and such values are left out of the
    // document.
    EXPECT_EQ(item.GetSubItem(0).GetAttributes().Count(), 1); // the flags

    YEnvelope read;
    read.storeRanges = true;
    read.Store({false, item});
    ASSERT_EQ(read.points.Count(), 3);
    EXPECT_TRUE(read.snapToGridX);
    EXPECT_EQ(read.maxY, 4);
    const Point& point = read.points[1];
    EXPECT_EQ(point.x, 0.25);
    EXPECT_EQ(point.type, Point::Stairs);
    EXPECT_EQ(point.c, -0.5);
    EXPECT_EQ(point.smoothX1, 0.5);
    EXPECT_EQ(point.smoothX2, 0.25);
    EXPECT_EQ(point.smoothingType, 1);
    EXPECT_EQ(point.flags, Point::FixedX);

    // A document in which a point has the single attribute "fixed" instead of flags: it is
    // translated to 0x0D. The curvature of 5 is limited to 1, and the points read before are
    // replaced.
    YXMLItem old("shape");
    YXMLItem& oldPoint = old.AddSubItem("Point");
    oldPoint.SetAttribute("fixed", "1");
    oldPoint.SetAttribute("c", "5");
    read.Store({false, old});
    EXPECT_EQ(read.points[0].flags, 0x0D);
    EXPECT_EQ(read.points[0].c, 1);
}

TEST(ADSR, BuildsItsStages)
{
    YADSR adsr;
    adsr.attack = 0.1;
    adsr.decay = 0.2;
    adsr.release = 0.5;
    adsr.sustain = 0.5;
    adsr.BuildEnvelope();
    // The attack ends at 0.1 and the decay at 0.3; the sustain is held for 0.05, and the release
    // takes 0.5 from 0.35 on. These corners and the start make the five points, and 0.6 is the
    // middle of the release, at half of 0.5.
    EXPECT_NEAR(adsr.releaseEnd, 0.85, 1e-12);
    EXPECT_EQ(adsr.envelope.points.Count(), 5);
    for (const auto& [x, y] : {std::pair{0.05, 0.5}, {0.1, 1.0}, {0.2, 0.75}, {0.32, 0.5}, {0.6, 0.25}, {0.9, 0.0}})
        EXPECT_NEAR(adsr.computer.GetValue(x), y, 1e-9) << x;
    adsr.sustain = 1;
    adsr.BuildEnvelope();
    // With a sustain of 1 there is nothing to decay, which saves a point.
    EXPECT_EQ(adsr.envelope.points.Count(), 4);
}

TEST(ADSR, JoinsDrawnShapesAtTheirLevel)
{
    YADSR adsr;
    adsr.customShapes = true;
    adsr.attack = adsr.release = 1;
    adsr.attackShape = MakeEnvelope({MakePoint(0, 0), MakePoint(1, 0.5)});
    adsr.releaseShape = MakeEnvelope({MakePoint(0, 1), MakePoint(1, 0)});
    adsr.BuildEnvelope();
    EXPECT_NEAR(adsr.computer.GetValue(0.5), 0.25, 1e-9);
    // The attack's drawing ends at 0.5, so the release's, which starts at 1, is scaled to begin
    // there. It begins at 1.05, after the short hold, and halfway through, at 1.55, its own 0.5
    // becomes 0.25.
    EXPECT_NEAR(adsr.computer.GetValue(1.05), 0.5, 1e-9);
    EXPECT_NEAR(adsr.computer.GetValue(1.55), 0.25, 1e-9);
    EXPECT_NEAR(adsr.computer.GetValue(2.05), 0, 1e-9);
}
