/*
 * Fills a table with one of nine window curves, and has the Bessel series that the Kaiser window
 * needs. Set kaiserAttenuation before Create, which reads it for the new table.
 */
#include "dsp/signal_window.h"

#include "core/exception.h"

#include <algorithm>
#include <cmath>
#include <numbers>

// term is (x / 2)^k / k!, and the sum takes its square. For x = 2 that is 1 + 1 + 0.25 + 0.028 and
// so on, about 2.28.
double BesselI0(double x)
{
    double sum = 1;
    double term = 1;
    for (int k = 1; k <= 25; ++k) {
        term *= x / 2 / k;
        sum += term * term;
        if (term * term < 1e-8 * sum)
            break;
    }
    return sum;
}

void YSignalWindow::Create(int length, int type)
{
    // At least 1, so that a length of 1 doesn't divide by zero.
    const double last = std::max(length - 1, 1);
    // 170 dB gives about 17.8. Below 20 dB the 0 makes the Kaiser window flat.
    const double beta = kaiserAttenuation < 20 ? 0 : 0.1102 * (kaiserAttenuation - 8.7);
    const auto getValue = [&](int i) {
        const double turn = 2 * std::numbers::pi * i / last;
        switch (type) {
        case Rectangular:
            return 1.0;
        case Hamming:
            return 0.53836 - 0.46164 * std::cos(turn);
        case Hann:
            return 0.5 - 0.5 * std::cos(turn);
        case Blackman:
            return 0.42 - 0.5 * std::cos(turn) + 0.08 * std::cos(2 * turn);
        case Cosine:
            return std::sin(turn / 2);
        case Lanczos: {
            const double x = 2 * i / last - 1;
            return std::abs(x) < 1e-50 ? 1 : std::sin(x) / x;
        }
        case Bartlett:
            return 1 - std::abs(2 * i / last - 1);
        case Gauss:
            return std::exp(-0.5 * std::pow((i - last / 2) / (0.2 * last), 2));
        case Kaiser: {
            // Divided by length and not by last: the peak lies at length / 2.
            const double x = (i - length / 2.0) / length;
            return BesselI0(beta * std::sqrt(std::max(1 - 4 * x * x, 0.0))) / BesselI0(beta);
        }
        default:
            throw YException("Unknown signal window type.");
        }
    };
    values_.resize(length);
    for (int i = 0; i < length; ++i)
        values_[i] = static_cast<float>(getValue(i));
}
