/*
 * Cuts the stream into half-overlapping windowed frames and derives a pitch from the spectrum of
 * each. Write queues samples and hands full frames to ProcessFrame, where Analyze fills magnitudes
 * and exact bin frequencies, FindPitchBin picks the fundamental's bin, and Confirm and Accept
 * decide whether and how far pitch_ follows. SetSampleRate has to come first: it sizes the buffers
 * and sets the bin range, without which Write ignores its input.
 */
#include "dsp/pitch_detector.h"

#include "dsp/filter.h"
#include "dsp/vector_ops.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

// Leaves only the peaks: the slopes on both sides of each get the lowest value.
void IsolatePeaks(std::vector<float>& values)
{
    const float lowest = *std::min_element(values.begin(), values.end());
    const int last = static_cast<int>(values.size()) - 1;
    for (int i = 1; i < last; ++i) {
        if (values[i] <= values[i - 1] || values[i] <= values[i + 1])
            continue;
        // Walks downhill from the peak until the values stop falling; previous keeps the original
        // value, since the array is overwritten. {1, 3, 5, 2, 4, 1} becomes {1, 1, 5, 1, 4, 1}.
        const auto flatten = [&](int direction) {
            float previous = values[i];
            for (int k = i + direction; k >= 0 && k <= last && values[k] < previous; k += direction) {
                previous = values[k];
                values[k] = lowest;
            }
        };
        flatten(-1);
        flatten(1);
    }
}

} // namespace

void YPitchDetectorFFT::SetSampleRate(double sampleRate)
{
    pitch_ = 0;
    candidate_ = 0;
    framesLeft_ = 0;
    const double framesPerSecond = sampleRate / FrameStep;
    framesToConfirm_ = static_cast<int>(std::clamp(std::floor(framesPerSecond * confirmationTime + 0.5), 0.0, 1e6));
    step_ = 0;
    // With confirmation, Accept runs at most once in framesToConfirm_ frames, so the step grows by
    // that factor to keep the speed per second.
    if (smoothing + 1e-50 < 1)
        step_ = (20 * std::pow(smoothing, 4) + 0.01) / framesPerSecond * std::max(framesToConfirm_, 1);

    // Very high rates have no bin below the lowest pitch, very low ones none for any pitch.
    binWidth_ = sampleRate / FrameLength;
    const auto getBin = [&](double frequency) {
        return static_cast<int>(std::min(frequency / binWidth_, BinCount - 1.0));
    };
    const bool isUsable = sampleRate >= 1;
    // At 48000 Hz a bin is about 11.72 Hz wide, which gives bins 4 to 170.
    lowestBin_ = isUsable ? std::max(getBin(50), 1) : 0;
    highestBin_ = isUsable ? getBin(2000) : 0;

    window_.Create(FrameLength, YSignalWindow::Hann);
    queue_.Clear();
    queue_.Reserve(2 * FrameLength); // a frame and a block
    spectrum_.resize(FrameLength);
    magnitudes_.resize(BinCount);
    peaks_.resize(BinCount);
    frequencies_.resize(BinCount);
    phases_.assign(BinCount, 0);
}

void YPitchDetectorFFT::Write(const float* samples, int count)
{
    if (highestBin_ <= lowestBin_)
        return;
    for (queue_.Write(samples, count); queue_.GetCount() >= FrameLength; queue_.Skip(FrameStep))
        ProcessFrame(queue_.GetSamples());
}

void YPitchDetectorFFT::ProcessFrame(const float* samples)
{
    MultiplyVectors(spectrum_.data(), samples, window_.GetValues().data(), FrameLength);
    fft_.Forward(spectrum_.data());
    for (float& value : spectrum_)
        value += YAudioFilters::Silence;
    // Has to run even for frames that are dropped below, because the next frame measures its phase
    // movement against phases_.
    Analyze();
    if (levelThreshold > 0 && MaxAbsValue(magnitudes_.data(), BinCount) < BinCount * levelThreshold)
        return;
    const int bin = FindPitchBin();
    if (bin < 1)
        return;
    const double frequency = frequencies_[bin];
    if (frequency >= lowestPitch && frequency <= highestPitch)
        Confirm(frequency);
}

void YPitchDetectorFFT::Analyze()
{
    for (int k = 0; k < BinCount; ++k) {
        const double real = spectrum_[2 * k];
        const double imaginary = spectrum_[2 * k + 1];
        magnitudes_[k] = static_cast<float>(std::hypot(real, imaginary));
        const double phase = std::atan2(imaginary, real);
        // Frames follow each other by half their length, in which a bin's centre turns by half a turn.
        const double turn = std::remainder(phase - phases_[k] - k * std::numbers::pi, 2 * std::numbers::pi);
        phases_[k] = phase;
        // A turn of half pi in bin 10 means 10.5 bins, about 123 Hz at 48000 Hz.
        frequencies_[k] = (k + turn / std::numbers::pi) * binWidth_;
    }
}

// -1 when there is none.
int YPitchDetectorFFT::FindPitchBin()
{
    if (MaxAbsValue(magnitudes_.data(), BinCount) < 1)
        return -1;
    std::vector<float>& values = peaks_;
    values = magnitudes_;
    IsolatePeaks(values);
    const auto findHighest = [&](int first) {
        const auto begin = values.begin();
        return static_cast<int>(std::max_element(begin + first, begin + highestBin_ + 1) - begin);
    };
    const auto isAbove = [](float limit) { return [limit](float value) { return value >= limit; }; };

    int bin = findHighest(lowestBin_);
    const float faint = values[bin] * 0.01f;
    const bool hasLowerPartials =
        bin > lowestBin_ &&
        std::any_of(values.begin() + lowestBin_, values.begin() + std::max(bin - 1, lowestBin_), isAbove(faint));
    if (hasLowerPartials) {
        // The fundamental is where the harmonics agree, not where the loudest partial stands.
        values = magnitudes_;
        int lowestPartial = bin;
        for (int k = bin - 1; k >= lowestBin_; --k) {
            if (values[k] < faint)
                values[k] = 0;
            else
                lowestPartial = k;
        }
        bin = lowestPartial;
        // Multiplies each bin by those at two, three and four times its frequency, so that one
        // with strong harmonics outgrows a louder one without them.
        for (int harmonic = 2; harmonic <= 4; ++harmonic) {
            for (int k = bin; harmonic * k < BinCount; ++k)
                values[k] *= magnitudes_[harmonic * k];
        }
        // From bin 512 on, the fourth harmonic lies beyond the spectrum; these products lack a
        // factor and can't be compared with the others.
        std::fill(values.begin() + std::max(bin, BinCount / 4), values.end(), 0.0f);
        bin = findHighest(bin);
    }

    // It may still be an octave too high.
    if (bin >= 2 * lowestBin_) {
        // Halving rounds down and a peak may sit a bin off, so the neighbours are tried too: for
        // bin 21 these are 10, 11 and 9.
        for (const int lower : {bin / 2, bin / 2 + 1, bin / 2 - 1}) {
            if (lower >= lowestBin_ && values[lower] >= values[bin] * 0.1f)
                return lower;
        }
    }
    return bin;
}

void YPitchDetectorFFT::Confirm(double frequency)
{
    if (framesToConfirm_ == 0)
        return Accept(frequency);
    // Compared with the last candidate, not with pitch_, so a slow glide still counts as staying.
    // With framesToConfirm_ at 2, the first frame starts the count and the second one after it
    // accepts.
    if (frequency < 0.8 * candidate_ || frequency > 1.25 * candidate_) {
        framesLeft_ = framesToConfirm_;
    } else if (--framesLeft_ <= 0) {
        Accept(frequency);
        framesLeft_ = framesToConfirm_;
    }
    candidate_ = frequency;
}

void YPitchDetectorFFT::Accept(double frequency)
{
    // The first pitch is taken whole. Later ones move by at most step_: with 0.1, a jump from 100
    // to 200 Hz gets to about 126 Hz.
    if (step_ > 0 && pitch_ >= 1) {
        const double old = std::log10(pitch_);
        frequency = std::pow(10, std::clamp(std::log10(frequency), old - step_, old + step_));
    }
    pitch_ = frequency;
}
