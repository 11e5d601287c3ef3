/*
 * Cuts a stream of bytes into blocks, has a derived class transform them and passes them to the
 * wrapped stream; reading goes the other way. Write collects bytes in the plain block until it is
 * full, while Read hands out what ReadBlock has made ready. Both directions use the same two
 * buffers, and the processor decides for each block whether it is transformed.
 */
#include "streams/buffering_stream.h"

#include "core/format.h"

#include <algorithm>
#include <cstring>
#include <utility>

void YBufferingStream::BlockModificationProcessor::SetBlockSizes(int plainSize, int processedSize)
{
    plainSize_ = plainSize;
    processedSize_ = processedSize;
}

bool YBufferingStream::BlockModificationProcessor::PrepareForEncoding(uint8_t* plain, int& length)
{
    // Zeros replace what an earlier block left behind the last bytes.
    std::fill(plain + length, plain + plainSize_, uint8_t{0});
    return true;
}

YBufferingStream::YBufferingStream(YStream& wrapped, int plainSize, int processedSize,
                                   std::unique_ptr<BlockModificationProcessor> processor)
    : wrapped_(wrapped), plain_(static_cast<size_t>(std::max(plainSize, 0))),
      processed_(static_cast<size_t>(std::max(processedSize, 0))), processor_(std::move(processor))
{
    processor_->SetBlockSizes(plainSize, processedSize);
}

void YBufferingStream::CheckSizes() const
{
    if (plain_.empty() || processed_.empty())
        throw YException(Translate("Buffering stream has not been initialized."), YException::NotInitialized);
}

void YBufferingStream::Write(const void* data, int count)
{
    CheckSizes();
    const auto* bytes = static_cast<const uint8_t*>(data);
    const int blockSize = static_cast<int>(plain_.size());
    while (count > 0) {
        // With blocks of 16 and 10 bytes pending, 20 new bytes give a piece of 6, which completes
        // a block, and one of 14, which stays pending.
        const int piece = std::min(count, blockSize - pending_);
        std::memcpy(plain_.data() + pending_, bytes, static_cast<size_t>(piece));
        bytes += piece;
        count -= piece;
        pending_ += piece;
        if (pending_ == blockSize)
            FlushBlock();
    }
}

void YBufferingStream::FlushBlock()
{
    // The count is reset before the block is written, so an exception doesn't leave the same bytes
    // pending.
    if (pending_ > 0)
        WriteBlock(std::exchange(pending_, 0));
}

void YBufferingStream::WriteBlock(int length)
{
    // The processor gets the length by reference and may change how much of an untransformed block
    // is written.
    if (!processor_->PrepareForEncoding(plain_.data(), length)) {
        wrapped_.Write(plain_.data(), length);
        return;
    }
    EncodeBlock(plain_.data(), processed_.data());
    processor_->AfterEncoding(processed_.data());
    wrapped_.Write(processed_.data(), static_cast<int>(processed_.size()));
}

int YBufferingStream::Read(void* buffer, int count)
{
    CheckSizes();
    auto* target = static_cast<uint8_t*>(buffer);
    int total = 0;
    while (total < count && (unreadCount_ > 0 || ReadBlock())) {
        const int piece = std::min(count - total, unreadCount_);
        std::memcpy(target + total, unread_, static_cast<size_t>(piece));
        unread_ += piece;
        unreadCount_ -= piece;
        total += piece;
    }
    return total;
}

bool YBufferingStream::ReadBlock()
{
    int length = wrapped_.Read(processed_.data(), static_cast<int>(processed_.size()));
    if (length <= 0)
        return false;
    // A short last block is filled up, or decoding would see bytes of the block before.
    std::fill(processed_.begin() + length, processed_.end(), uint8_t{0});
    if (processor_->CheckForDecoding(processed_.data(), length)) {
        DecodeBlock(processed_.data(), plain_.data());
        processor_->AfterDecoding(plain_.data());
        unread_ = plain_.data();
        unreadCount_ = static_cast<int>(plain_.size());
    } else {
        unread_ = processed_.data();
        unreadCount_ = length;
    }
    // A processor that sets the length to 0 ends the reading here.
    return unreadCount_ > 0;
}
