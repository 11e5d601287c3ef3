/*
 * Runs kissfft's real transforms on packed spectra. Its own spectrum has N/2 + 1 complex bins,
 * which take N + 2 floats, so both directions go through buffer_; one YFFT therefore can't serve
 * two threads at once.
 */
#include "dsp/fft.h"

#include <algorithm>
#include <kiss_fftr.h>

YFFT& YFFT::operator=(const YFFT& other)
{
    SetSize(other.size_);
    return *this;
}

void YFFT::Free::operator()(void* plan) const
{
    kiss_fftr_free(plan);
}

void YFFT::SetSize(int size)
{
    if (size == size_)
        return;
    size_ = size;
    forward_.reset(size > 0 ? kiss_fftr_alloc(size, false, nullptr, nullptr) : nullptr);
    inverse_.reset(size > 0 ? kiss_fftr_alloc(size, true, nullptr, nullptr) : nullptr);
    buffer_.resize(size > 0 ? size + 2 : 0);
}

void YFFT::Forward(float* data)
{
    auto* spectrum = reinterpret_cast<kiss_fft_cpx*>(buffer_.data());
    kiss_fftr(static_cast<kiss_fftr_cfg>(forward_.get()), data, spectrum);
    std::copy_n(buffer_.data(), size_, data);
    // Bin N/2 takes the place of bin 0's imaginary part, which is 0 for real input: with N = 8,
    // buffer_[8] goes to data[1].
    data[1] = buffer_[size_];
}

void YFFT::Inverse(float* data)
{
    std::copy_n(data, size_, buffer_.data());
    buffer_[1] = 0;
    buffer_[size_] = data[1];
    buffer_[size_ + 1] = 0;
    const float scale = 1 / static_cast<float>(size_);
    for (float& value : buffer_)
        value *= scale;
    kiss_fftri(static_cast<kiss_fftr_cfg>(inverse_.get()), reinterpret_cast<kiss_fft_cpx*>(buffer_.data()), data);
}

void MultiplySpectra(float* out, const float* a, const float* b, int size)
{
    // Taken before the loop, which treats slots 0 and 1 as one complex bin and overwrites a or b
    // if out is the same.
    const float zero = a[0] * b[0];
    const float half = a[1] * b[1];
    for (int i = 0; i < size; i += 2) {
        const float real = a[i] * b[i] - a[i + 1] * b[i + 1];
        const float imaginary = a[i] * b[i + 1] + a[i + 1] * b[i];
        out[i] = real;
        out[i + 1] = imaginary;
    }
    out[0] = zero;
    out[1] = half;
}
