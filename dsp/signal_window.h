#pragma once

#include <vector>

// The modified Bessel function of the first kind, order 0.
double BesselI0(double x);

class YSignalWindow {
public:
    enum Type { Rectangular, Hamming, Hann, Blackman, Cosine, Lanczos, Bartlett, Gauss, Kaiser };

    // Throws "Unknown signal window type.".
    void Create(int length, int type);

    const std::vector<float>& GetValues() const { return values_; }

    double kaiserAttenuation = 170; // dB

private:
    std::vector<float> values_;
};
