#pragma once

#include <memory>
#include <vector>

// Transforms N real samples, N a power of two, in place. Spectra are packed: the real bins 0 and N/2, then real and
// imaginary part of the bins 1 to N/2 - 1.
class YFFT {
public:
    YFFT() = default;
    explicit YFFT(int size) { SetSize(size); }
    YFFT(const YFFT& other) { SetSize(other.size_); }
    YFFT& operator=(const YFFT& other);
    YFFT(YFFT&&) = default;
    YFFT& operator=(YFFT&&) = default;

    // Allocates; the transforms don't.
    void SetSize(int size);
    int GetSize() const { return size_; }
    void Forward(float* data);
    // With the division by N: brings back what Forward took.
    void Inverse(float* data);

private:
    struct Free {
        void operator()(void* plan) const;
    };
    using Plan = std::unique_ptr<void, Free>;

    int size_ = 0;
    Plan forward_;
    Plan inverse_;
    std::vector<float> buffer_;
};

// out = a · b, packed spectra of `size` values.
void MultiplySpectra(float* out, const float* a, const float* b, int size);
