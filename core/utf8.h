#pragma once

#include <cstdint>

// Both go through a text one unit at a time and pass on what is complete.

// A lone half of a surrogate pair gives no bytes.
class YUTF8Encoder {
public:
    template<class Put>
    void Feed(char16_t ch, Put&& put)
    {
        const char32_t high = high_;
        high_ = 0;
        if (ch >= 0xD800 && ch < 0xDC00)
            high_ = ch;
        else if (ch < 0xD800 || ch > 0xDFFF)
            PutCodePoint(ch, put);
        else if (high)
            PutCodePoint(((high - 0xD800) << 10) + (ch - 0xDC00u) + 0x10000, put);
    }

private:
    template<class Put>
    static void PutCodePoint(char32_t code, Put& put)
    {
        const auto continuation = [&](int shift) { put(static_cast<uint8_t>(0x80 | ((code >> shift) & 0x3F))); };
        if (code < 0x80) {
            put(static_cast<uint8_t>(code));
        } else if (code < 0x800) {
            put(static_cast<uint8_t>(0xC0 | (code >> 6)));
            continuation(0);
        } else if (code < 0x10000) {
            put(static_cast<uint8_t>(0xE0 | (code >> 12)));
            continuation(6);
            continuation(0);
        } else {
            put(static_cast<uint8_t>(0xF0 | (code >> 18)));
            continuation(12);
            continuation(6);
            continuation(0);
        }
    }

    char16_t high_ = 0;
};

// A broken sequence gives U+0001; stray bytes, byte-order marks and a zero in disguise give nothing.
class YUTF8Decoder {
public:
    template<class Put>
    void Feed(uint8_t byte, Put&& put)
    {
        if (pending_ > 0) {
            if ((byte & 0xC0) == 0x80) {
                code_ = (code_ << 6) | (byte & 0x3F);
                if (--pending_ == 0)
                    PutCodePoint(put);
                return;
            }
            pending_ = 0;
            put(u'\x01');
        }
        if (byte < 0x80)
            put(static_cast<char16_t>(byte));
        else if ((byte & 0xE0) == 0xC0)
            Start(byte & 0x1F, 1);
        else if ((byte & 0xF0) == 0xE0)
            Start(byte & 0x0F, 2);
        else if ((byte & 0xF8) == 0xF0)
            Start(byte & 0x07, 3);
    }

    // Plain characters may be taken past the decoder now.
    bool IsBetweenCharacters() const { return pending_ == 0; }

private:
    void Start(int bits, int pending)
    {
        code_ = static_cast<char32_t>(bits);
        pending_ = pending;
    }
    template<class Put>
    void PutCodePoint(Put& put)
    {
        if (code_ > 0xFFFF) {
            put(static_cast<char16_t>(0xD800 + ((code_ - 0x10000) >> 10)));
            put(static_cast<char16_t>(0xDC00 + ((code_ - 0x10000) & 0x3FF)));
        } else if (code_ != 0xFEFF && code_ != 0) {
            put(static_cast<char16_t>(code_));
        }
    }

    char32_t code_ = 0;
    int pending_ = 0;
};
