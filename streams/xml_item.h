#pragma once

#include "core/containers.h"
#include "core/string.h"

#include <cstdint>
#include <memory>

class YStream;

struct YAttribute {
    YString name;
    YString value;
};

// In ascending order of the names.
class YAttributeList : public YList<YAttribute> {
public:
    // Ahead of an entry with an equal name.
    int InsertSorted(const YString& name, const YString& value);
    // Gives the list its order after entries were added at its end, as if they had been inserted one by one.
    void SortAdded();
};

// One element of a document: a name, attributes, text and child elements that belong to it. Everything the system
// stores is a tree of these. Names are compared without case and accents.
//
// A tree is used by one thread at a time; even HasAttribute and HasSubItem write, into their caches.
class YXMLItem {
public:
    enum class Layout { Indented, Compact };

    YXMLItem() = default;
    explicit YXMLItem(const YString& name) : name_(name) {}
    // Copies have everything but the parent.
    YXMLItem(const YXMLItem& other);
    YXMLItem& operator=(const YXMLItem& other);
    ~YXMLItem() = default;

    // Null for the root of a document.
    YXMLItem* GetParent() const { return parent_; }
    const YString& GetName() const { return name_; }
    void SetName(const YString& name) { name_ = name; }
    const YString& GetText() const { return text_; }
    void SetText(const YString& text) { text_ = text; }
    // Behind a space when there is text already.
    void AppendText(const YString& text);
    // Removes attributes, text and children.
    void Clear();

    const YAttributeList& GetAttributes() const { return attributes_; }
    void SetAttribute(const YString& name, const YString& value);
    void SetAttributeInt(const YString& name, int64_t value);
    // 12 significant digits.
    void SetAttributeDouble(const YString& name, double value);
    // 6 decimals.
    void SetAttributeFloat(const YString& name, float value);
    // In place of those that it has.
    void TakeAttributes(YAttributeList&& attributes);
    void RemoveAttribute(const YString& name);
    void RemoveAttributeAt(int index);
    void ClearAttributes();
    // Remembers the attribute for GetCachedAttribute.
    bool HasAttribute(const YString& name) const;
    const YString& GetCachedAttribute() const;
    YString GetAttribute(const YString& name, const YString& missing = {}) const;
    const YString& GetRequiredAttribute(const YString& name) const;

    int GetSubItemCount() const { return subItems_.Count(); }
    YXMLItem& GetSubItem(int index) const { return *subItems_[index]; }
    YXMLItem& AddSubItem(const YString& name);
    YXMLItem& AddSubItem(std::unique_ptr<YXMLItem> item);
    // The first child of that name, made when there is none.
    YXMLItem& GetOrCreateSubItem(const YString& name);
    // The first child of that name, or null.
    YXMLItem* FindSubItem(const YString& name) const;
    YXMLItem* FindSubItemWithAttribute(const YString& name, const YString& attribute, const YString& value) const;
    YXMLItem& GetRequiredSubItem(const YString& name) const;
    // Remembers the child for GetCachedSubitem.
    bool HasSubItem(const YString& name) const;
    YXMLItem& GetCachedSubitem() const;
    std::unique_ptr<YXMLItem> DetachSubItem(int index);
    void RemoveSubItemAt(int index) { DetachSubItem(index); }
    void RemoveSubItems(const YString& name);
    void ClearSubitems();
    // Deletes this item; one without parent stays.
    void DeleteFromParent();

    // What there is of a document. One that was cut off has open elements at its end, which count as they are.
    enum class Extent { Nothing, Beginning, Whole };
    // After a failure the item is what it was.
    Extent Load(YStream& stream);
    Extent LoadFromFile(const YString& path);
    // Compressed or plain.
    Extent LoadMaybeCompressed(YStream& stream);
    void LoadFromString(const YString& text);
    void LoadFromClipboard(uint32_t format);

    void Save(YStream& stream, Layout layout = Layout::Indented, const YString& encoding = "utf-8") const;
    void SaveCompressed(YStream& stream, const YString& encoding = "utf-8") const;
    // A file that was there stays complete until the new one is.
    void SaveToFile(const YString& path, Layout layout = Layout::Indented, const YString& encoding = "utf-8") const;
    void SaveCompressedToFile(const YString& path, const YString& encoding = "utf-8") const;
    YString SaveToString() const;
    void SaveToClipboard(uint32_t format) const;

    // Bytes as hexadecimal digits in the text, deflated first when compressed.
    void SetHexData(const void* data, int count, bool compressed);
    void GetHexData(void* data, int count, bool compressed) const;
    // The whole stream, from its beginning.
    void WriteHexData(YStream& stream, bool compressed);
    // Leaves the stream where the payload begins.
    void ReadHexData(YStream& stream, bool compressed) const;
    void SetHexDocument(const YXMLItem& document, bool compressed);
    void GetHexDocument(YXMLItem& document, bool compressed) const;

    // Blends the other item into this one at random; the other one is used up.
    void RandomMix(YXMLItem& other);

    class Iterator;
    class PrefixIterator;
    class TreeIterator;

private:
    void ExchangeContents(YXMLItem& other);

    YXMLItem* parent_ = nullptr;
    YString name_;
    YString text_;
    YAttributeList attributes_;
    YList<YXMLItem> subItems_;
    mutable const YAttribute* cachedAttribute_ = nullptr;
    mutable YXMLItem* cachedSubItem_ = nullptr;
};

// Children of one name: while (YXMLItem* preset = presets.Next()) ...
class YXMLItem::Iterator {
public:
    Iterator(const YXMLItem& parent, const YString& name) : parent_(parent), name_(name) {}
    YXMLItem* Next();
    YXMLItem& GetCurrent() const;
    void RemoveCurrent();

private:
    const YXMLItem& parent_;
    YString name_;
    int index_ = -1;
    YXMLItem* current_ = nullptr;
};

// Children whose names begin with the prefix.
class YXMLItem::PrefixIterator {
public:
    PrefixIterator(const YXMLItem& parent, const YString& prefix) : parent_(parent), prefix_(prefix) {}
    YXMLItem* Next();

private:
    const YXMLItem& parent_;
    YString prefix_;
    int index_ = -1;
};

// Everything below an item, each item ahead of its children.
class YXMLItem::TreeIterator {
public:
    explicit TreeIterator(YXMLItem& item) { Begin(item); }
    void Begin(YXMLItem& item);
    YXMLItem* Next();
    YXMLItem& GetCurrent() const;
    void RemoveCurrent();

private:
    struct Place {
        YXMLItem* item;
        int child;
    };

    YArray<Place> places_;
    YXMLItem* current_ = nullptr;
};

// What settings are stored into or restored from.
class YXMLItemHolder {
public:
    YXMLItemHolder(YXMLItem& item, bool saving) : saving(saving), item(&item) {}
    YString GetAttribute(const YString& name) const { return item->GetAttribute(name); }

    bool saving;
    YXMLItem* item;
};

// A holder with a document of its own, to be filled.
class YXMLDocument : public YXMLItemHolder {
public:
    explicit YXMLDocument(const YString& rootName) : YXMLItemHolder(root_, true), root_(rootName) {}
    YXMLDocument(const YXMLDocument&) = delete;
    YXMLDocument& operator=(const YXMLDocument&) = delete;
    void SaveCompressedToFile(const YString& path) const { root_.SaveCompressedToFile(path); }

private:
    YXMLItem root_;
};
