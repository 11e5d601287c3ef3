#pragma once

#include "core/containers.h"

#include <cstdint>
#include <memory>

// Objects that others keep at a bitmap, a control or an item, each under a tag of its own, often four characters.
class YTagTable {
public:
    YTagTable() = default;
    YTagTable(const YTagTable&) = delete;
    YTagTable& operator=(const YTagTable&) = delete;
    ~YTagTable() { Clear(); }

    // The table deletes the object.
    template<class T>
    void Insert(int32_t tag, std::unique_ptr<T> object)
    {
        entries_.Add({tag, std::shared_ptr<void>(std::move(object))});
    }
    // The object lives elsewhere, longer than its entry.
    template<class T>
    void Insert(int32_t tag, T* object)
    {
        entries_.Add({tag, std::shared_ptr<void>(std::shared_ptr<void>(), object)});
    }
    // The first one under this tag, or null. T is exactly the type that it was inserted as.
    template<class T>
    T* Find(int32_t tag) const
    {
        const int index = IndexOf(tag);
        return index < 0 ? nullptr : static_cast<T*>(entries_[index].object.get());
    }
    void Remove(int32_t tag)
    {
        const int index = IndexOf(tag);
        if (index < 0)
            return;
        // Whatever the object's destructor does, it finds a table without it.
        const std::shared_ptr<void> object = std::move(entries_[index].object);
        entries_.RemoveAt(index);
    }
    void Clear()
    {
        while (!entries_.IsEmpty())
            Remove(entries_[0].tag);
    }

private:
    struct Entry {
        int32_t tag;
        std::shared_ptr<void> object;
    };

    int IndexOf(int32_t tag) const
    {
        for (int i = 0; i < entries_.Count(); ++i) {
            if (entries_[i].tag == tag)
                return i;
        }
        return -1;
    }

    YArray<Entry> entries_;
};
