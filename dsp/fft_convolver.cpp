/*
 * Designs low-pass taps and convolves a stream with several filters at once, in blocks by
 * overlap-add. Process collects input in the State and hands out results of the block before, so
 * the output comes one block late. Each full block is transformed once and then multiplied with
 * the spectrum of each filter. Reset sets the block and drops the filters, so AddFilter comes
 * after it, and the State needs the same block.
 */
#include "dsp/fft_convolver.h"

#include "dsp/filter.h"
#include "dsp/signal_window.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

void AddSilence(std::vector<float>& spectrum)
{
    for (float& value : spectrum)
        value += YAudioFilters::Silence;
}

} // namespace

std::vector<float> DesignLowPass(double cutoff, double sampleRate, int length, double qFrequency)
{
    length |= 1;
    int windowLength = length;
    if (qFrequency > 0) {
        // The higher qFrequency, the shorter the window: 1000 Hz at 48 kHz gives 601 taps. The
        // rest of the length stays 0.
        const double needed = 180 / (qFrequency / sampleRate * 14.357078426905355);
        windowLength = static_cast<int>(std::min<double>(length, needed)) | 1;
    }
    YSignalWindow window;
    window.Create(windowLength, YSignalWindow::Kaiser);
    const double width = 2 * cutoff / sampleRate;
    const int middle = length / 2;
    const int reach = windowLength / 2;
    std::vector<float> taps(length);
    for (int t = -reach; t <= reach; ++t) {
        const double angle = t * std::numbers::pi;
        // The quotient tends to width at 0, where the division itself would give NaN.
        const double tap = t == 0 ? width : std::sin(angle * width) / angle;
        taps[middle + t] = static_cast<float>(tap) * window.GetValues()[reach + t];
    }
    return taps;
}

void YFFTConvolver::State::Reset(int block, int filterCount)
{
    input.assign(block, 0);
    outputs.resize(filterCount);
    for (std::vector<float>& output : outputs)
        output.assign(2 * block, 0);
    position = 0;
}

void YFFTConvolver::Reset(int block)
{
    block_ = block;
    spectra_.clear();
    fft_.SetSize(2 * block);
    spectrum_.resize(2 * block);
    product_.resize(2 * block);
}

void YFFTConvolver::AddFilter(std::vector<float> taps)
{
    // Pads with zeros. A block and a filter of up to block + 1 taps fit into 2 · block values; the
    // end of a longer result would wrap around to its start.
    taps.resize(2 * block_);
    fft_.Forward(taps.data());
    spectra_.push_back(std::move(taps));
}

void YFFTConvolver::Process(State& state, const float* in, float* const* outputs, int count)
{
    const int filterCount = std::min(GetFilterCount(), static_cast<int>(state.outputs.size()));
    for (int done = 0; done < count;) {
        const int piece = std::min(count - done, block_ - state.position);
        // Input is read before output is written, so in may also be one of the outputs.
        std::copy_n(in + done, piece, state.input.data() + state.position);
        for (int i = 0; i < filterCount; ++i)
            std::copy_n(state.outputs[i].data() + state.position, piece, outputs[i] + done);
        done += piece;
        state.position += piece;
        if (state.position == block_)
            ProcessBlock(state);
    }
}

void YFFTConvolver::ProcessBlock(State& state)
{
    state.position = 0;
    std::copy(state.input.begin(), state.input.end(), spectrum_.begin());
    std::fill(spectrum_.begin() + block_, spectrum_.end(), 0.0f);
    fft_.Forward(spectrum_.data());
    AddSilence(spectrum_);
    const int filterCount = std::min(GetFilterCount(), static_cast<int>(state.outputs.size()));
    for (int i = 0; i < filterCount; ++i) {
        MultiplySpectra(product_.data(), spectrum_.data(), spectra_[i].data(), 2 * block_);
        AddSilence(product_); // what a filter doesn't let through gets too small otherwise
        fft_.Inverse(product_.data());
        float* output = state.outputs[i].data();
        // The start of this result is added to the tail of the last one. The new tail may replace
        // the old one only after that.
        for (int k = 0; k < block_; ++k)
            output[k] = product_[k] + output[block_ + k];
        std::copy_n(product_.data() + block_, block_, output + block_);
    }
}
