/*
 * Turns a mask into runs of neighbouring pixels, row by row from the top: with threshold 128, a
 * row of 0, 200, 130, 50, 255 gives 1 to 2 and 4 to 4.
 */
#include "graphics/region.h"

#include "graphics/alpha_mask.h"

YRegion ToRegion(const YAlphaMask& mask, uint8_t threshold)
{
    YRegion region;
    for (int y = 0; y < mask.GetHeight(); ++y) {
        const uint8_t* row = mask.GetRow(y);
        for (int x = 0; x < mask.GetWidth(); ++x) {
            if (row[x] < threshold)
                continue;
            const int first = x;
            while (x + 1 < mask.GetWidth() && row[x + 1] >= threshold)
                ++x;
            region.spans.push_back({y, first, x});
        }
    }
    return region;
}
