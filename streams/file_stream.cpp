/*
 * Wraps a C file as a stream and turns its failures into exceptions. Open closes the former file,
 * opens the new one and lets Attach note its size and go back to the start. Reads and writes pass
 * through Prepare, which remembers the last kind of access and puts a seek between the two kinds.
 */
#include "streams/file_stream.h"

#include "core/format.h"
#include "platform/files.h"

#include <unistd.h>
#include <utility>

namespace {

std::FILE* OpenFile(const YString& path, YFileMode mode)
{
    switch (mode) {
    case YFileMode::Read:
        return platform::OpenFile(path, "rb");
    case YFileMode::Change:
        return platform::OpenFile(path, "r+b");
    case YFileMode::Create:
        // Also replaces one that may not be written to. Devices stay.
        if (platform::IsFile(path))
            platform::DeleteFile(path);
        return platform::OpenFile(path, "w+b");
    }
    return nullptr;
}

} // namespace

YStdFileStream::~YStdFileStream()
{
    if (file_)
        std::fclose(file_);
}

void YStdFileStream::Open(const YString& path, YFileMode mode)
{
    // Comes first, so an error in closing the former file is thrown before the new one is touched.
    // The path is stored before the attempt, and after a failure an empty path tries that same
    // file again.
    Close();
    if (!path.IsEmpty())
        path_ = path;
    std::FILE* const file = path_.IsEmpty() ? nullptr : OpenFile(path_, mode);
    if (!file)
        ThrowCannotOpen(path_, mode);
    Attach(file, path_);
}

void YStdFileStream::ThrowCannotOpen(const YString& path, YFileMode mode)
{
    const YString message =
        mode == YFileMode::Create
            ? "File \"{0}\" could not be created. Make sure there is no write-protected file already existing."
            : "File \"{0}\" could not be open. Make sure it exists.";
    throw YException(Format(Translate(message), path), YException::CannotOpen);
}

void YStdFileStream::Attach(std::FILE* file, const YString& path)
{
    path_ = path;
    file_ = file;
    lastAccess_ = Access::None;
    fseeko(file, 0, SEEK_END);
    sizeAtOpen_ = ftello(file);
    std::rewind(file);
}

void YStdFileStream::Close()
{
    // The member is cleared before fclose, which ends the file's life even when it fails.
    // Otherwise the destructor would close it a second time after the exception.
    if (std::FILE* const file = std::exchange(file_, nullptr))
        if (std::fclose(file) != 0)
            ThrowWriteError();
}

std::FILE* YStdFileStream::GetFile() const
{
    if (!file_)
        throw YException(Translate("File stream is not initialized."), YException::NotInitialized);
    return file_;
}

void YStdFileStream::ThrowWriteError() const
{
    throw YException(Format(Translate("Error writing to file \"{0}\". Probably disk full."), path_),
                     YException::InvalidData);
}

void YStdFileStream::Prepare(Access access)
{
    GetFile();
    // A seek by nothing keeps the position and is enough for the C library. It also resets the
    // last access to None, so the new access has to be stored after it.
    if (lastAccess_ != access && lastAccess_ != Access::None)
        Seek(0, FromCurrent);
    lastAccess_ = access;
}

void YStdFileStream::Write(const void* data, int count)
{
    Prepare(Access::Writing);
    if (count > 0 && std::fwrite(data, 1, static_cast<size_t>(count), file_) != static_cast<size_t>(count))
        ThrowWriteError();
}

int YStdFileStream::Read(void* buffer, int count)
{
    Prepare(Access::Reading);
    if (count <= 0)
        return 0;
    const auto result = static_cast<int>(std::fread(buffer, 1, static_cast<size_t>(count), file_));
    // Fewer bytes than asked for are normal at the end of the file; the error flag tells the two
    // cases apart.
    if (result < count && std::ferror(file_))
        throw YException(Format(Translate("Error reading from file \"{0}\"."), path_), YException::InvalidData);
    return result;
}

void YStdFileStream::Seek(int64_t offset, int origin)
{
    GetFile();
    if (origin < FromBeginning || origin > FromEnd || fseeko(file_, offset, origin) != 0)
        throw YException(Translate("Could not perform file seek."), YException::InvalidData);
    lastAccess_ = Access::None;
}

int64_t YStdFileStream::GetPosition()
{
    return ftello(GetFile());
}

void YStdFileStream::Flush()
{
    if (std::fflush(GetFile()) != 0)
        ThrowWriteError();
}

bool YStdFileStream::IsEndOfStream()
{
    return GetPosition() >= sizeAtOpen_;
}

void YStdFileStream::Truncate()
{
    // ftruncate works on the descriptor and knows nothing of the bytes in the C buffer, which have
    // to go out first.
    Flush();
    if (ftruncate(fileno(file_), GetPosition()) != 0)
        ThrowWriteError();
}

int64_t YStdFileStream::GetSize()
{
    // Measures by going to the end and back, so the next read or write begins with no access
    // remembered.
    const int64_t position = GetPosition();
    Seek(0, FromEnd);
    const int64_t size = GetPosition();
    Seek(position, FromBeginning);
    return size;
}
