/*
 * Reads and writes a package: a 12-byte header with two sizes, then an index in XML, then the
 * data. Both ways of reading clear the container, read the index, set the data and end in
 * ListEntries, which turns elements of the index into entries. From memory the pieces are
 * borrowed; from a stream they are collected in buffers of the container's own. Entries point into
 * the index and the data, so they hold only as long as both stay in place.
 */
#include "streams/resource_container.h"

#include "core/byte_order.h"
#include "core/format.h"
#include "graphics/bitmap.h"
#include "streams/file_stream.h"
#include "streams/zlib_stream.h"

#include <algorithm>

namespace {

constexpr int HeaderSize = 12;

// The first 4 of the 12 bytes are passed over; Save writes a zero there. The size of the index
// stands at 4, that of the data at 8.
struct Header {
    explicit Header(const uint8_t* bytes) : indexSize(LittleEndian32(bytes + 4)), dataSize(LittleEndian32(bytes + 8)) {}

    int64_t indexSize;
    int64_t dataSize;
};

// Memory grows only with the bytes that arrive: the size may be wrong.
YSharedBufferPtr ReadBytes(YStream& stream, int64_t size)
{
    constexpr int64_t PieceSize = 64 << 10;
    YMemoryStream bytes;
    YSharedBufferPtr piece(std::min(size, PieceSize));
    // A size of 150000 arrives as pieces of 65536, 65536 and 18928 bytes. ReadExact throws when
    // the stream ends before the last of them.
    for (int64_t left = size; left > 0;) {
        const int count = static_cast<int>(std::min(left, PieceSize));
        stream.ReadExact(piece.MakeUnique(), count);
        bytes.Write(piece.Data(), count);
        left -= count;
    }
    bytes.Compact();
    return bytes.GetSharedBuffer();
}

} // namespace

std::span<const uint8_t> YResourceEntry::GetBytes() const
{
    if (compressed_)
        throw YException(Translate("Attempt to attach compressed resource using memory-stream."));
    return bytes_;
}

YMemoryStream YResourceEntry::AttachStream() const
{
    const auto bytes = GetBytes();
    return YMemoryStream(YSharedBufferPtr::Borrow(bytes.data(), static_cast<int64_t>(bytes.size())));
}

// The streams live on this stack frame, so the callback must not keep the reference it gets. Both
// branches hand over the uncompressed bytes.
void YResourceEntry::Read(const std::function<void(YStream&)>& read) const
{
    YMemoryStream stream(YSharedBufferPtr::Borrow(bytes_.data(), static_cast<int64_t>(bytes_.size())));
    if (!compressed_) {
        read(stream);
        return;
    }
    YZLibStream inflater(stream, YZLibStream::Direction::Decompress);
    read(inflater);
}

void YResourceContainer::ReadFromMemory(std::span<const uint8_t> package)
{
    Clear();
    // Cuts the next piece off the front of the package, so the order of the calls is the layout:
    // with an index of 100 bytes, the data begin at byte 112. Nothing is copied.
    const auto take = [&package](int64_t size) {
        if (size > static_cast<int64_t>(package.size()))
            throw YException(Translate("Could not read required data from stream."), YException::InvalidData);
        const auto piece = package.first(static_cast<size_t>(size));
        package = package.subspan(piece.size());
        return YSharedBufferPtr::Borrow(piece.data(), size);
    };
    const Header header(take(HeaderSize).Data());
    ReadIndex(take(header.indexSize));
    data_ = take(header.dataSize);
    ListEntries();
}

void YResourceContainer::ReadFromStream(YStream& stream)
{
    Clear();
    uint8_t bytes[HeaderSize];
    stream.ReadExact(bytes, HeaderSize);
    const Header header(bytes);
    ReadIndex(ReadBytes(stream, header.indexSize));
    // Has to be set before ListEntries, which checks offsets against its size and stores pointers
    // into it.
    data_ = ReadBytes(stream, header.dataSize);
    ListEntries();
}

void YResourceContainer::ReadFromFile(const YString& path)
{
    YStdFileStream file(path, YFileMode::Read);
    ReadFromStream(file);
}

void YResourceContainer::ReadIndex(const YSharedBufferPtr& bytes)
{
    YMemoryStream stream(bytes);
    index_.LoadMaybeCompressed(stream);
}

void YResourceContainer::ListEntries()
{
    YXMLItem::PrefixIterator items(index_.GetOrCreateSubItem("resources"), "resource");
    while (const YXMLItem* const item = items.Next()) {
        const bool compressed = item->GetAttribute("compressed", "0").ToInteger() != 0;
        const int64_t size = item->GetRequiredAttribute("size").ToInteger();
        const int64_t offset = item->GetRequiredAttribute("offset").ToInteger();
        // The size is compared with what is left behind the offset, as a sum of two large numbers
        // could overflow. With 100 bytes of data, offset 90 and size 20, 20 > 10 throws.
        if (offset < 0 || offset > data_.Size() || size < 0 || size > data_.Size() - offset)
            ThrowInvalidFileContents();
        entries_.Add({*item, {data_.Data() + offset, static_cast<size_t>(size)}, compressed});
    }
}

void YResourceContainer::Save(YStream& stream) const
{
    YMemoryStream index;
    // The index is compressed into memory first, because its compressed size stands in front of it
    // in the header.
    index_.SaveCompressed(index);
    const auto writeNumber = [&stream](int number) {
        stream.Write(ToLittleEndian(static_cast<uint32_t>(number)).data(), 4);
    };
    writeNumber(0);
    writeNumber(static_cast<int>(index.GetSize()));
    writeNumber(data_.Size());
    index.Seek(0, YStream::FromBeginning);
    index.CopyTo(stream);
    stream.Write(data_.Data(), data_.Size());
}

void YResourceContainer::Clear()
{
    // The entries go first, as they point into the other two.
    entries_.Clear();
    index_.Clear();
    data_ = {};
}

const YResourceEntry* YResourceContainer::FindResource(const YString& id) const
{
    // Searches from the front and ignores case: of two entries whose ids differ only in case, the
    // earlier one is found.
    const auto entry = std::find_if(entries_.begin(), entries_.end(), [&](const YResourceEntry& candidate) {
        return YString::CompareNoCase(candidate.GetId(), id) == 0;
    });
    return entry == entries_.end() ? nullptr : &*entry;
}

const YResourceEntry& YResourceContainer::GetResource(const YString& id) const
{
    const YResourceEntry* const entry = FindResource(id);
    if (!entry)
        throw YException(Format(Translate("Cannot find requested resource ({0})."), id));
    return *entry;
}

void LoadBitmapResource(YBitmap& bitmap, const YResourceEntry& entry, bool systemBitmap)
{
    entry.Read([&](YStream& stream) { bitmap.LoadTGA(stream, systemBitmap); });
}
