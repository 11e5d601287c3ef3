/*
 * Encodes text into a small buffer that goes to the stream when it is full, on Close or on
 * destruction.
 */
#include "streams/text_writer.h"

#include "streams/stream.h"

#include <exception>
#include <utility>

YBufferedWriter::YBufferedWriter(YStream& sink) : sink_(&sink), failuresBefore_(std::uncaught_exceptions())
{
}

YBufferedWriter::~YBufferedWriter()
{
    // Compares counts rather than asking for any exception: a writer made while one was already
    // under way still writes its rest.
    if (std::uncaught_exceptions() > failuresBefore_)
        return;
    try {
        Flush();
    } catch (...) {
    }
}

void YBufferedWriter::Close()
{
    Flush();
    sink_ = nullptr;
}

void YBufferedWriter::Flush()
{
    // Emptied first: what failed once isn't written again.
    const int count = std::exchange(count_, 0);
    if (sink_ && count > 0)
        sink_->Write(buffer_, count);
}

YTextWriter::YTextWriter(YStream& stream, const YString& encoding)
    : codec_(YEncoding::GetCodec(encoding)), writer_(stream)
{
    // Goes straight to the stream, ahead of anything the buffer will hold.
    codec_.WriteHeader(stream);
}

void YTextWriter::WriteLine(const YString& text)
{
    Write(text);
    Write("\n");
}
