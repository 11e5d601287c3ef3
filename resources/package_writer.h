/*
 * Gathers pictures and raw bytes in one growing data block, keeps an index of where they lie, and
 * joins both into a single string. The two Add methods append to the block and then call AddEntry,
 * which records offset and size; the form given to the constructor decides whether pictures pass
 * through a compressor first. GetBytes comes last, as it takes the index and the block as they are
 * at that moment.
 */
#pragma once

#include "graphics/bitmap.h"
#include "streams/memory_stream.h"
#include "streams/xml_item.h"
#include "streams/zlib_stream.h"

#include <string>

// Collects pictures and files for a resource package, for the programs that make those of the library.
class PackageWriter {
public:
    enum class Form { Plain, Compressed };
    // The form of the index and of the pictures; files stay as they are, so that they can be read where they lie.
    PackageWriter(const YString& rootName, Form form) : index_(rootName), form_(form) {}

    YXMLItem& GetIndex() { return index_; }

    enum class Rows { FromTop, FromBottom };
    // These answer the entry's element, where its users keep more.
    YXMLItem& Add(const YString& element, const YString& id, const YBitmap& picture, Rows rows)
    {
        const int64_t offset = data_.GetSize();
        if (form_ == Form::Plain) {
            WriteTGA(data_, picture, rows);
            return AddEntry(element, id, offset);
        }
        YZLibStream deflater(data_, YZLibStream::Direction::Compress);
        WriteTGA(deflater, picture, rows);
        // The compressor may hold bytes back until it is terminated, and AddEntry derives the size
        // from the length of the data, so this must come first.
        deflater.Terminate();
        YXMLItem& item = AddEntry(element, id, offset);
        item.SetAttributeInt("compressed", 1);
        return item;
    }
    YXMLItem& Add(const YString& element, const YString& id, const std::string& bytes)
    {
        const int64_t offset = data_.GetSize();
        data_.Write(bytes.data(), static_cast<int>(bytes.size()));
        return AddEntry(element, id, offset);
    }

    std::string GetBytes()
    {
        YMemoryStream index;
        if (form_ == Form::Compressed)
            index_.SaveCompressed(index);
        else
            index_.Save(index, YXMLItem::Layout::Compact);
        // Layout: four zero bytes, the index size, the data size, then the two blocks. Sizes take
        // four bytes, lowest first: 300 is written as 2C 01 00 00.
        std::string bytes(4, '\0');
        for (YMemoryStream* const part : {&index, &data_}) {
            part->Compact();
            for (int shift = 0; shift < 32; shift += 8)
                bytes += static_cast<char>(part->GetSize() >> shift);
        }
        return bytes.append(index.GetSharedBuffer().Bytes()).append(data_.GetSharedBuffer().Bytes());
    }

private:
    // Call it right after writing, as the entry is taken to reach to the end of the data: from
    // offset 100, with 140 bytes in the data, the size is 40.
    YXMLItem& AddEntry(const YString& element, const YString& id, int64_t offset)
    {
        YXMLItem& item = index_.GetOrCreateSubItem("resources").AddSubItem(element);
        item.SetAttribute("id", id);
        item.SetAttributeInt("offset", offset);
        item.SetAttributeInt("size", data_.GetSize() - offset);
        return item;
    }

    static void WriteTGA(YStream& stream, const YBitmap& picture, Rows rows)
    {
        const auto width = static_cast<uint8_t>(picture.GetWidth());
        const auto height = static_cast<uint8_t>(picture.GetHeight());
        const bool fromTop = rows == Rows::FromTop;
        // Picture sides must be 255 at most, as one byte holds each and the high byte stays zero.
        const uint8_t header[18] = {0, 0, 2, 0,     0, 0,      0, 0,  0,
                                    0, 0, 0, width, 0, height, 0, 32, static_cast<uint8_t>(fromTop ? 0x20 : 0x08)};
        stream.Write(header, sizeof header);
        for (int y = 0; y < height; ++y)
            stream.Write(picture.GetRow(fromTop ? y : height - 1 - y), width * 4);
        if (!fromTop)
            stream.Write("\0\0\0\0\0\0\0\0TRUEVISION-XFILE.", 26); // the footer that the format asks for
    }

    YXMLItem index_;
    Form form_;
    YMemoryStream data_;
};
