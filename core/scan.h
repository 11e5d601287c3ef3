#pragma once

#include "core/placeholder.h"

#include <concepts>

// Reads the values back out of a text that a template like those of YTextFormatPtr made. A text that doesn't fit has
// fewer pieces; a read behind the last one leaves its target alone.
class YTextScanPtr {
public:
    YTextScanPtr(const YString& pattern, const YString& text);

    int Count() const { return count_; }
    const YString& GetPiece(int number) const { return pieces_[number].text; }
    bool IsHexadecimal(int number) const { return pieces_[number].hexadecimal; }

    YTextScanPtr& ReadInt64(int64_t& value);
    // A piece without a number gives 0 and ends the reading.
    template<std::integral T>
    YTextScanPtr& ReadInteger(T& value)
    {
        int64_t wide;
        if (ReadNumber(wide))
            value = static_cast<T>(wide);
        return *this;
    }
    YTextScanPtr& ReadDouble(double& value);

private:
    struct Piece {
        YString text;
        bool hexadecimal = false;
        int64_t ToInteger(int* consumed) const { return text.ToInteger(hexadecimal ? 16 : 10, consumed); }
    };

    void Match(const YString& pattern, const YString& text);
    bool ReadNumber(int64_t& value);

    Piece pieces_[YPlaceholder::MaximumCount];
    int count_ = 0;
    int next_ = 0;
};
