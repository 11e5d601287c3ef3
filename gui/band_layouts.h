#pragma once

#include "gui/layout.h"

// What layouts share that put their controls one behind the other: along the stacking axis each has its own extent or a
// share of the room by its ratio; across it all have the same.
class YLayoutSideBase : public YLayout {
public:
    void LoadControlFromXml(YControl& control, const YXMLItem& element) override;

protected:
    enum Stacking { InRow, InColumn };

    struct Lengths {
        int64_t ratios = 0;
        int64_t fixed = 0; // with the spaces behind each control
        int64_t plasticStretching = 0;
        int64_t plasticFixed = 0;
    };

    // The thickest of the visible controls; false when there is none.
    bool MeasureAcross(Stacking stacking, const SizeComputer& sizes, int& thickness) const;
    // Plastic controls get the extent that belongs to this thickness.
    Lengths MeasureAlong(Stacking stacking, int thickness, const SizeComputer& sizes);
    int GetMinimalLength(Stacking stacking, int64_t fixed, int64_t ratios, const SizeComputer& sizes) const;
    void Distribute(Stacking stacking, const YRect& rect, int64_t fixed, int64_t ratios);
    // Which of the axes a visible control may grow along, when it has a share there.
    int GetGrowingAxes(int axes) const;
};

// A band along one side, as thick as its thickest control.
class YLayoutSide : public YLayoutSideBase {
public:
    enum Side { Left, Top, Right, Bottom };

    explicit YLayoutSide(Side side) : side_(side) {}

    YRect Arrange(YControl& owner, const YRect& rect) override;
    void ComputeSizes(YControl& owner, YLayoutDemand& demand, const SizeComputer& sizes) override;
    void ComputeMinimalSize(YControl& owner, YLayoutDemand& demand) override;
    int GetResizableAxes() const override;

private:
    Stacking GetStacking() const { return side_ == Left || side_ == Right ? InColumn : InRow; }
    // A single plastic control is as thick as its text needs at the band's length.
    void FitSinglePlastic(int length);

    Side side_;
};

struct YLayoutLeft final : YLayoutSide {
    YLayoutLeft() : YLayoutSide(Left) {}
};
struct YLayoutTop final : YLayoutSide {
    YLayoutTop() : YLayoutSide(Top) {}
};
struct YLayoutRight final : YLayoutSide {
    YLayoutRight() : YLayoutSide(Right) {}
};
struct YLayoutBottom final : YLayoutSide {
    YLayoutBottom() : YLayoutSide(Bottom) {}
};

// Takes all that is left, as one row or one column.
class YLayoutClient : public YLayoutSideBase {
public:
    enum Direction { Row, Column };

    explicit YLayoutClient(Direction direction) : stacking_(direction == Row ? InRow : InColumn) {}

    YRect Arrange(YControl& owner, const YRect& rect) override;
    void ComputeSizes(YControl& owner, YLayoutDemand& demand, const SizeComputer& sizes) override;
    int GetResizableAxes() const override;
    // With the space beside it. Controls that stretch count as they must be, not as they are.
    int GetLeastThickness() const;

private:
    Stacking stacking_;
};

struct YLayoutHorizontal final : YLayoutClient {
    YLayoutHorizontal() : YLayoutClient(Row) {}
};
struct YLayoutVertical final : YLayoutClient {
    YLayoutVertical() : YLayoutClient(Column) {}
};

// Keeps borders free and holds no controls.
class YLayoutOccupyBorder final : public YLayout {
public:
    explicit YLayoutOccupyBorder(int left = 0, int top = 0, int right = 0, int bottom = 0)
        : left_(left), top_(top), right_(right), bottom_(bottom)
    {
    }

    void LoadFromXml(const YXMLItem& element) override;
    // Throws.
    void AddControl(YControl& control) override;
    YRect Arrange(YControl& owner, const YRect& rect) override;
    void ComputeSizes(YControl& owner, YLayoutDemand& demand, const SizeComputer& sizes) override;

private:
    int left_;
    int top_;
    int right_;
    int bottom_;
};
