#pragma once

#include "core/containers.h"

#include <cstdint>

struct YXMLStorer;

struct YEnvelopePoint {
    enum Flag : uint8_t {
        FixedX = 0x01,
        FixedY = 0x02,
        LockSides = 0x04,    // the right smoothing follows the left
        Proportional = 0x08, // smoothing is measured on the nearer neighbour's side
        Selected = 0x10,
        Locked = 0x40,
    };
    // The shape of the segment that starts at the point.
    enum Type { Mode1, Mode2, Mode3, Free1, Double1, Smooth1, Smooth2, Stairs, Pulses, Saw, Triangles, Sines };
    enum { TypeCount = Sines + 1 };

    double x = 0;
    double y = 0;
    double c = 0;  // curvature of the segment; for the repeating types its square sets their number
    double cx = 0; // horizontal curvature, used by Free1
    double smoothX1 = 0;
    double smoothX2 = 0;
    int type = Mode2;
    int smoothingType = 0; // 1: faster, with a cubic
    uint8_t flags = LockSides | Proportional;

    bool Has(int flag) const { return (flags & flag) != 0; }
    bool IsImmovable() const { return Has(FixedX) && Has(FixedY); }
    double RightSmoothing() const { return Has(LockSides) ? smoothX1 : smoothX2; }
    // How often a repeating type repeats.
    int GetRepeatCount() const;
    void Store(const YXMLStorer& storer);

    friend bool operator==(const YEnvelopePoint&, const YEnvelopePoint&) = default;
};

// A curve over x, made of points in ascending order that the user places and bends. Owners serialise access.
class YEnvelope {
public:
    YArray<YEnvelopePoint> points;
    double minX = 0;
    double maxX = 1;
    double minY = 0;
    double maxY = 1;
    bool drawingMode = false;
    bool snapToGridX = false;
    bool snapToGridY = false;
    int overrideUnitsX = 0;
    int overrideUnitsY = 0;
    bool storeRanges = false;

    // The point whose segment holds x: -1 before the first point, the number of points from the last one on.
    int FindSegment(double x) const;
    // How far the point's smoothing can reach.
    void GetPointRange(int index, double& left, double& right) const;
    // How far it does reach.
    void GetSmoothingRange(int index, double& left, double& right) const;
    // Builds a computer for a single question; who asks often keeps one.
    double GetValue(double x) const;

    void SortPoints();
    // Brings all points into the ranges and into order, after every edit. Only free ones give way to others.
    void ValidatePoints();
    void RemoveDuplicates();
    int CountSelected() const;
    void SelectAll();
    void DeselectAll();
    void DeleteSelected();
    void AddEndPoints(double yLeft, double yRight);
    void ScaleY(double factor, bool alsoRange);
    void FitY();

    void Store(const YXMLStorer& storer);
};

void StorePointList(const YXMLStorer& storer, YArray<YEnvelopePoint>& points, const YString& name, bool clearFirst);
