#pragma once

#include <vector>

// The modified Bessel function of the first kind, order 0.
double BesselI0(double x);

class YSignalWindow {
public:
    enum Type { Rectangular, Hamming, Hann, Blackman, Cosine, Lanczos, Bartlett, Gauss, Kaiser };

    // Throws "Unknown signal window type.". A complement has a first half that adds up to 1 with the second.
    void Create(int length, int type, bool complement = false);

    const std::vector<float>& GetValues() const { return values_; }
    float GetSum() const { return sum_; }
    float GetSumOfSquares() const { return sumOfSquares_; }

    double kaiserAttenuation = 170; // dB

private:
    std::vector<float> values_;
    float sum_ = 0;
    float sumOfSquares_ = 0;
};
