#pragma once

#include "dsp/array_queue.h"
#include "dsp/fft.h"
#include "dsp/signal_window.h"

#include <vector>

// Follows the pitch of a stream of samples, from 50 to 2000 Hz: the strongest partials of overlapping frames lead to
// the fundamental, and the movement of its phase from frame to frame gives the exact frequency.
class YPitchDetectorFFT {
public:
    // The settings below have to stand before.
    void SetSampleRate(double sampleRate);
    void Write(const float* samples, int count);
    // In Hz; 0 as long as there is none.
    double GetPitch() const { return pitch_; }

    double levelThreshold = -1;
    double lowestPitch = 50;
    double highestPitch = 2000;
    double confirmationTime = 0; // seconds for which a new pitch has to stay
    double smoothing = 1;        // from 0, slow, to 1, none

private:
    static constexpr int FrameLength = 4096;
    static constexpr int FrameStep = FrameLength / 2;
    static constexpr int BinCount = FrameLength / 2;

    void ProcessFrame(const float* samples);
    void Analyze();
    int FindPitchBin();
    void Confirm(double frequency);
    void Accept(double frequency);

    YFFT fft_{FrameLength};
    YSignalWindow window_;
    YArrayQueue<float> queue_; // the samples of the next frame
    std::vector<float> spectrum_;
    std::vector<float> magnitudes_;
    std::vector<float> peaks_;   // what FindPitchBin makes of them
    std::vector<double> phases_; // of the last frame
    std::vector<double> frequencies_;
    double binWidth_ = 0;
    int lowestBin_ = 0;
    int highestBin_ = 0;
    double pitch_ = 0;
    double candidate_ = 0;
    int framesToConfirm_ = 0;
    int framesLeft_ = 0;
    double step_ = 0; // the largest between two frames, in powers of 10; 0 without smoothing
};
