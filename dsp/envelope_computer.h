#pragma once

#include <variant>
#include <vector>

class YEnvelope;

// Evaluates an envelope fast: one value at a time while x moves forward, or blocks of evenly spaced values. Its curves
// may swing beyond the envelope's range; they are cut off there. It copies what it needs, so it stays valid when the
// envelope changes. For one thread at a time.
class YEnvelopeComputer {
public:
    // The last segment has no end, nor does silence that never comes.
    static constexpr double OpenEnd = 1.7e308;

    double minX = 0;
    double maxX = 1;
    double silentFrom = OpenEnd; // from here on the curve stays at zero

    // Later, building from up to so many points allocates nothing.
    void Reserve(int points);
    // Throws for a point of an unknown type; what was built before stays then.
    void Build(const YEnvelope& envelope);
    // Never moves back: before a smaller x call Seek.
    double GetValue(double x);
    void Seek(double x);
    void Render(double* out, double x, double dx, int count);
    void RenderFloat(float* out, double x, double dx, int count);

private:
    // All shapes are functions of u, the distance from the start of their segment: expanded around 0, narrow segments
    // far from it would lose all precision.
    struct Polynomial {
        double c[5] = {}; // c[0] + c[1] u + c[2] u² + ...
        double GetValue(double u) const { return c[0] + u * (c[1] + u * (c[2] + u * (c[3] + u * c[4]))); }
        double GetSlope(double u) const { return c[1] + u * (2 * c[2] + u * (3 * c[3] + u * 4 * c[4])); }
    };
    struct Exponential {
        double scale, y0, range, power;
        double GetValue(double u) const;
    };
    // A parabola over the corner (h, .): x(t) = 2 h t + g t².
    struct Bezier {
        double h, g, a, b, y0;
        double GetValue(double u) const;
    };
    struct Double {
        double split;
        Polynomial first, second;
        double GetValue(double u) const { return u < split ? first.GetValue(u) : second.GetValue(u - split); }
    };
    struct Stairs {
        double scale, y0, step;
        int last;
        double GetValue(double u) const;
    };
    struct Pulses {
        double scale, levels[2];
        double GetValue(double u) const;
    };
    struct Saw {
        double scale, start, range;
        double GetValue(double u) const;
    };
    struct Triangles {
        double scale, start, range;
        double GetValue(double u) const;
    };
    struct Sines {
        double scale, middle, half;
        double GetValue(double u) const;
    };

    struct Segment {
        std::variant<Polynomial, Exponential, Bezier, Double, Stairs, Pulses, Saw, Triangles, Sines> shape;
        double start;
        double end;

        double GetValue(double x) const;
        double GetSlope(double x, double side) const;
    };

    static Segment MakeConstant(double value, double start, double end);
    static Segment MakeSegment(const YEnvelope& envelope, int point);
    static Segment MakeCubic(double x0, double y0, double slope0, double x1, double y1, double slope1);
    static Polynomial MakeFourthOrder(double width, double y0, double y1, double c);
    static void ConnectSmoothly(const YEnvelope& envelope, std::vector<Segment>& segments);
    double SmoothCorners(const YEnvelope& envelope, std::vector<Segment>& segments) const;
    void Advance(double x);
    template<class Sample>
    void RenderSegments(Sample* out, double x, double dx, int count);

    std::vector<Segment> segments_;
    std::vector<Segment> nextSegments_; // while they are built; kept for its memory
    double minY_ = 0;
    double maxY_ = 1;
    double position_ = 0;
    int current_ = 0;
};
