#pragma once

#include "streams/stream.h"

#include <memory>

// Deflates what is written into the wrapped stream, or inflates what is read from it. The wrapped stream belongs to
// somebody else and must live longer. After the last write comes Terminate.
class YZLibStream : public YStream {
public:
    enum class Direction { Compress, Decompress };

    YZLibStream();
    YZLibStream(YStream& wrapped, Direction direction, int quality = 100);
    ~YZLibStream() override;

    // Quality 1 to 100.
    void Open(YStream& wrapped, Direction direction, int quality = 100);
    void Close();
    // Writes the end of the compressed data.
    void Terminate();

    YStream& GetSubstream() override;
    void Write(const void* data, int count) override;
    int Read(void* buffer, int count) override;
    // In bytes that aren't compressed.
    int64_t GetPosition() override { return total_; }
    void Flush() override;
    bool IsEndOfStream() override;

private:
    struct State;

    bool IsCompressing() const { return state_ && direction_ == Direction::Compress; }
    void Deflate(int flush);

    YStream* wrapped_ = nullptr;
    Direction direction_ = Direction::Decompress;
    std::unique_ptr<State> state_;
    int64_t total_ = 0;
    int failuresAtOpen_ = 0;
};
