/*
 * Gives digests the shape of a stream: the base class owns a buffer of one block, and a derived
 * class supplies the transformation of a block and the digest. YMD5Stream does so with blocks of
 * 64 bytes and keeps its own state.
 */
#pragma once

#include "streams/stream.h"

#include <algorithm>
#include <array>
#include <vector>

// Computes a digest of what is written: write, Finish, then take the digest. Reset begins a new message.
class YHashStream : public YStream {
public:
    void Write(const void* data, int count) override;
    // Resets the base's count alone; a derived class with a state of its own has to override this.
    virtual void Reset() { blockCount_ = 0; }
    virtual void Finish();
    virtual void WriteDigest(YStream& target) = 0;
    virtual int GetDigestSize() = 0;
    // Two upper-case digits for each byte.
    YString GetDigestHex();

protected:
    // A negative size would turn into a huge one in the conversion.
    explicit YHashStream(int blockSize) : block_(static_cast<size_t>(std::max(blockSize, 0))) {}
    virtual void ProcessBlock(const uint8_t* block) = 0;
    int GetBlockCount() const { return blockCount_; }

private:
    std::vector<uint8_t> block_;
    int blockCount_ = 0;
};

class YMD5Stream : public YHashStream {
public:
    YMD5Stream() : YHashStream(64) {}

    void Write(const void* data, int count) override;
    void Reset() override;
    void Finish() override;
    void WriteDigest(YStream& target) override;
    // The state's four words of 32 bits.
    int GetDigestSize() override { return 16; }

private:
    using State = std::array<uint32_t, 4>;
    static constexpr State Start = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476};

    void ProcessBlock(const uint8_t* block) override;

    State state_ = Start;
    uint64_t byteCount_ = 0;
};
