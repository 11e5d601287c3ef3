/*
 * Checks the transform against a spectrum worked out by hand, and the window shapes against known
 * values.
 */
#include "core/exception.h"
#include "dsp/fft.h"
#include "dsp/signal_window.h"

#include <gtest/gtest.h>

TEST(FFT, PacksItsSpectrumAndBringsTheSignalBack)
{
    // A one at index 1 has the spectrum exp(-2 * pi * i * k / 8). The packing puts the real bins 0
    // and 4 first, then real and imaginary parts of bins 1 to 3.
    float data[8] = {0, 1};
    YFFT fft;
    fft.SetSize(8);
    YFFT copy = fft;
    // The copy has to work on without the original's tables.
    fft = YFFT();
    copy.Forward(data);
    const float expected[] = {1, -1, 0.70711f, -0.70711f, 0, -1, -0.70711f, -0.70711f};
    for (int i = 0; i < 8; ++i)
        EXPECT_NEAR(data[i], expected[i], 1e-5) << i;
    copy.Inverse(data);
    for (int i = 0; i < 8; ++i)
        EXPECT_NEAR(data[i], i == 1, 1e-6) << i;
}

TEST(SignalWindow, HasTheShapeOfItsType)
{
    // At the start, at a quarter and in the middle of nine values.
    const double expected[][3] = {
        {1, 1, 1},   {0.07672, 0.53836, 1}, {0, 0.5, 1},          {0, 0.34, 1}, {0, 0.70711, 1}, {0.84147, 0.95885, 1},
        {0, 0.5, 1}, {0.04394, 0.45783, 1}, {0, 0.05493, 0.8986},
    };
    YSignalWindow window;
    for (int type = 0; type < 9; ++type) {
        window.Create(9, type);
        for (int i = 0; i < 3; ++i)
            EXPECT_NEAR(window.GetValues()[2 * i], expected[type][i], 2e-5) << type << ' ' << i;
    }
    EXPECT_THROW(window.Create(9, 9), YException);
    // By Kaiser's formula, so little attenuation needs no taper, which leaves a rectangle.
    window.kaiserAttenuation = 10;
    window.Create(4, YSignalWindow::Kaiser);
    EXPECT_EQ(window.GetValues(), std::vector<float>(4, 1));
}
