#pragma once

#include "core/buffer.h"
#include "core/containers.h"
#include "streams/memory_stream.h"
#include "streams/xml_item.h"

#include <functional>
#include <span>

class YBitmap;

// One named piece of a package. Every reader gets a stream of its own, so several threads may read at once.
class YResourceEntry {
public:
    YResourceEntry(const YXMLItem& item, std::span<const uint8_t> bytes, bool compressed)
        : item_(&item), id_(item.GetRequiredAttribute("id")), bytes_(bytes), compressed_(compressed)
    {
    }

    const YString& GetId() const { return id_; }
    // Its element of the index, with what the users of the entry keep there.
    const YXMLItem& GetItem() const { return *item_; }
    // The bytes as they lie in the package: these throw when they are compressed.
    std::span<const uint8_t> GetBytes() const;
    YMemoryStream AttachStream() const;
    // Compressed or not.
    void Read(const std::function<void(YStream&)>& read) const;

private:
    const YXMLItem* item_;
    YString id_;
    std::span<const uint8_t> bytes_;
    bool compressed_;
};

// Pictures, style definitions and presets in one file, behind an index. The elements of the index whose names begin
// with "resource" are the entries.
class YResourceContainer {
public:
    YResourceContainer() = default;
    YResourceContainer(const YResourceContainer&) = delete;
    YResourceContainer& operator=(const YResourceContainer&) = delete;

    // The bytes stay where they are and must outlive the container.
    void ReadFromMemory(std::span<const uint8_t> package);
    void ReadFromStream(YStream& stream);
    void ReadFromFile(const YString& path);
    void Save(YStream& stream) const;
    void Clear();

    // Styles keep their settings in it.
    YXMLItem& GetIndex() { return index_; }
    bool IsEmpty() const { return index_.GetAttributes().IsEmpty() && index_.GetSubItemCount() == 0; }
    bool HasResource(const YString& id) const { return FindResource(id) != nullptr; }
    // Throws "Cannot find requested resource ({0}).". Entries stay until the next read.
    const YResourceEntry& GetResource(const YString& id) const;

private:
    const YResourceEntry* FindResource(const YString& id) const;
    void ReadIndex(const YSharedBufferPtr& bytes);
    void ListEntries();

    YXMLItem index_;
    YSharedBufferPtr data_;
    YArray<YResourceEntry> entries_;
};

// From a TGA image.
void LoadBitmapResource(YBitmap& bitmap, const YResourceEntry& entry, bool systemBitmap);
