/*
 * Runs data through zlib on its way into or out of another stream. An existing state_ means that
 * the stream is open, and direction_ tells which way it works. Open creates the state, Write and
 * Read move data through its block, and Terminate has to finish compression before Close or
 * another Open, which throw otherwise.
 */
#include "streams/zlib_stream.h"

#include "core/format.h"

#include <algorithm>
#include <cassert>
#include <exception>
#define ZLIB_CONST // for input that stays unchanged
#include <zlib.h>

struct YZLibStream::State {
    z_stream zlib = {};
    bool ended = false; // inflating: the end of the data was seen
    Bytef block[4096];  // compressed bytes: read and not yet inflated, or just deflated
};

YZLibStream::YZLibStream() = default;

YZLibStream::YZLibStream(YStream& wrapped, Direction direction, int quality)
{
    Open(wrapped, direction, quality);
}

YZLibStream::~YZLibStream()
{
    if (IsCompressing()) {
        // An unfinished stream is accepted only while an exception that came up after Open unwinds
        // the stack. Otherwise the call was forgotten and the data lacks its end.
        assert(std::uncaught_exceptions() > failuresAtOpen_ && "the compressed data has no end: Terminate is missing");
        deflateEnd(&state_->zlib);
    } else if (state_) {
        inflateEnd(&state_->zlib);
    }
}

void YZLibStream::Open(YStream& wrapped, Direction direction, int quality)
{
    Close();
    // Held locally until zlib has initialized it, so after a failure neither Close nor the
    // destructor tries to release it.
    auto state = std::make_unique<State>();
    if (direction == Direction::Compress) {
        // Quality 100 gives (100 - 1) / 10 = 9, 55 gives 5, and 1 gives 0, at which zlib stores
        // without compressing.
        const int level = std::clamp((quality - 1) / 10, 0, 9);
        if (deflateInit2(&state->zlib, level, Z_DEFLATED, 15, 8, Z_DEFAULT_STRATEGY) != Z_OK)
            throw YException(Translate("Could not initialize deflating."), YException::CannotOpen);
    } else if (inflateInit2(&state->zlib, 15) != Z_OK) {
        throw YException(Translate("Could not initialize inflating."), YException::CannotOpen);
    }
    state_ = std::move(state);
    wrapped_ = &wrapped;
    direction_ = direction;
    total_ = 0;
    // An exception may already be under way here, as in a cleanup, so the destructor compares with
    // this count rather than with 0.
    failuresAtOpen_ = std::uncaught_exceptions();
}

void YZLibStream::Close()
{
    if (IsCompressing())
        throw YException("ZLIB stream has not been terminated.", YException::InvalidData);
    if (state_)
        inflateEnd(&state_->zlib);
    state_.reset();
    wrapped_ = nullptr;
}

void YZLibStream::Terminate()
{
    if (!IsCompressing())
        return;
    state_->zlib.avail_in = 0;
    Deflate(Z_FINISH);
    deflateEnd(&state_->zlib);
    // wrapped_ stays set, so Flush and GetSubstream still reach the wrapped stream. Without a
    // state, calling Terminate again does nothing.
    state_.reset();
}

void YZLibStream::Deflate(int flush)
{
    z_stream& zlib = state_->zlib;
    // A full block may mean that more output is waiting, so this repeats until one has room left.
    // Output of 10000 bytes leaves in pieces of 4096, 4096 and 1808.
    do {
        zlib.next_out = state_->block;
        zlib.avail_out = sizeof state_->block;
        deflate(&zlib, flush);
        const int produced = static_cast<int>(sizeof state_->block - zlib.avail_out);
        if (produced > 0)
            wrapped_->Write(state_->block, produced);
    } while (zlib.avail_out == 0);
}

YStream& YZLibStream::GetSubstream()
{
    return wrapped_ ? *wrapped_ : YStream::GetSubstream();
}

void YZLibStream::Write(const void* data, int count)
{
    if (!IsCompressing())
        YStream::Write(data, count);
    if (count <= 0)
        return;
    state_->zlib.next_in = static_cast<const Bytef*>(data);
    state_->zlib.avail_in = static_cast<uInt>(count);
    Deflate(Z_NO_FLUSH);
    total_ += count;
}

int YZLibStream::Read(void* buffer, int count)
{
    if (!state_ || IsCompressing())
        return YStream::Read(buffer, count);
    if (count <= 0 || state_->ended)
        return 0;

    z_stream& zlib = state_->zlib;
    zlib.next_out = static_cast<Bytef*>(buffer);
    zlib.avail_out = static_cast<uInt>(count);
    while (zlib.avail_out > 0 && !state_->ended) {
        // Input that an earlier call didn't use is still in the block and goes first; more is
        // fetched only when it has run out.
        if (zlib.avail_in == 0) {
            const int received = wrapped_->Read(state_->block, sizeof state_->block);
            // The source ended ahead of the end mark of the compressed data, so it was cut off.
            if (received <= 0)
                throw YException(Translate("Source compressed stream has invalid content."));
            zlib.next_in = state_->block;
            zlib.avail_in = static_cast<uInt>(received);
        }
        const int result = inflate(&zlib, Z_SYNC_FLUSH);
        if (result == Z_STREAM_END)
            state_->ended = true;
        else if (result != Z_OK && result != Z_BUF_ERROR)
            throw YException(Translate("Source compressed stream has invalid content."), YException::InvalidData);
    }
    // Less than count only when the data has ended, as the loop otherwise runs until the buffer is
    // full.
    const int produced = count - static_cast<int>(zlib.avail_out);
    total_ += produced;
    return produced;
}

void YZLibStream::Flush()
{
    GetSubstream().Flush();
}

bool YZLibStream::IsEndOfStream()
{
    return GetSubstream().IsEndOfStream();
}
