#pragma once

#include <cstdint>
#include <vector>

class YAlphaMask;

// The shape of a window, row by row.
struct YRegion {
    struct Span {
        int row;
        int first;
        int last;

        friend constexpr bool operator==(const Span&, const Span&) = default;
    };

    std::vector<Span> spans;
};

// The pixels whose coverage reaches the threshold.
YRegion ToRegion(const YAlphaMask& mask, uint8_t threshold);
