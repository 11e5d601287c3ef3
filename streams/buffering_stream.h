#pragma once

#include "streams/stream.h"

#include <memory>
#include <vector>

// For streams that transform blocks of one size into blocks of another. A derived class says how; its processor, which
// can be replaced, which blocks and with what padding. After the last write comes FlushBlock.
class YBufferingStream : public YStream {
public:
    class BlockModificationProcessor {
    public:
        virtual ~BlockModificationProcessor() = default;
        virtual void SetBlockSizes(int plainSize, int processedSize);
        // These two answer whether to transform the block; otherwise it passes as it is, with this length.
        virtual bool PrepareForEncoding(uint8_t* plain, int& length);
        virtual bool CheckForDecoding(uint8_t* /*processed*/, int& /*length*/) { return true; }
        // Called when the block is transformed; they answer its size.
        virtual int AfterEncoding(uint8_t* /*processed*/) { return processedSize_; }
        virtual int AfterDecoding(uint8_t* /*plain*/) { return plainSize_; }

    protected:
        int plainSize_ = 0;
        int processedSize_ = 0;
    };

    void Write(const void* data, int count) override;
    int Read(void* buffer, int count) override;
    // Transforms and writes the last block, which isn't full.
    virtual void FlushBlock();

protected:
    // A stream whose blocks have no size can't be used.
    YBufferingStream(YStream& wrapped, int plainSize, int processedSize,
                     std::unique_ptr<BlockModificationProcessor> processor);

    virtual void EncodeBlock(const uint8_t* plain, uint8_t* processed) = 0;
    virtual void DecodeBlock(const uint8_t* processed, uint8_t* plain) = 0;

private:
    void CheckSizes() const;
    void WriteBlock(int length);
    bool ReadBlock();

    YStream& wrapped_;
    std::vector<uint8_t> plain_;
    std::vector<uint8_t> processed_;
    std::unique_ptr<BlockModificationProcessor> processor_;
    int pending_ = 0; // bytes written into the plain block
    // What is left to read: in the plain block, or in the processed one when that came untransformed.
    const uint8_t* unread_ = nullptr;
    int unreadCount_ = 0;
};
