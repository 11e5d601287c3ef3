#pragma once

// The static transfer of the saturators: a straight line up to the knee, then a soft or clipping shape that reaches
// full scale at an input of 1. Odd: negative inputs give the negative output.
class YSaturationCurve {
public:
    enum Kind { Soft1, Soft2, Soft3, Soft4, Clip1, Clip2, Clip3, Straight };

    // Any other number gives Straight.
    void Setup(int kind, double knee);
    double operator()(double x) const;
    void Process(double* samples, int count) const;
    bool operator==(const YSaturationCurve&) const = default;

private:
    int kind_ = Straight;
    double knee_ = 1;
    double gain_ = 1;
    double inputScale_ = 1;
    double outputScale_ = 0;
};
