#pragma once

#include "core/exception.h"
#include "core/string.h"

#include <algorithm>
#include <memory>
#include <new>
#include <stdexcept>
#include <utility>
#include <vector>

// A growing array of values. Indices are checked; where every access counts, use Data().
template<class T>
class YArray {
public:
    int Count() const { return static_cast<int>(items_.size()); }
    bool IsEmpty() const { return items_.empty(); }
    T& operator[](int index) { return items_[Checked(index)]; }
    const T& operator[](int index) const { return items_[Checked(index)]; }
    T* Data() { return items_.data(); }
    const T* Data() const { return items_.data(); }
    auto begin() { return items_.begin(); }
    auto begin() const { return items_.begin(); }
    auto end() { return items_.end(); }
    auto end() const { return items_.end(); }

    // Takes its argument by value: it may live in this array.
    void Add(T item) { Insert(Count(), std::move(item)); }
    int Insert(int index, T item)
    {
        index = std::clamp(index, 0, Count());
        Grow(1, [&] { items_.insert(items_.begin() + index, std::move(item)); });
        return index;
    }
    void RemoveAt(int index) { items_.erase(items_.begin() + Checked(index)); }
    // The first that is equal; answers whether there was one.
    bool Remove(const T& item)
    {
        const auto found = std::find(items_.begin(), items_.end(), item);
        if (found == items_.end())
            return false;
        items_.erase(found);
        return true;
    }
    void Truncate(int count)
    {
        if (count < Count())
            items_.erase(items_.begin() + std::max(count, 0), items_.end());
    }
    void Resize(int count)
    {
        Grow(0, [&] { items_.resize(static_cast<size_t>(std::max(count, 0))); });
    }
    void Reserve(int count)
    {
        Grow(0, [&] { items_.reserve(static_cast<size_t>(std::max(count, 0))); });
    }
    void Move(int from, int to)
    {
        from = std::clamp(from, 0, Count() - 1);
        to = std::clamp(to, 0, Count() - 1);
        const auto first = items_.begin();
        if (from < to)
            std::rotate(first + from, first + from + 1, first + to + 1);
        else
            std::rotate(first + to, first + from, first + from + 1);
    }
    void Clear() { std::vector<T>().swap(items_); }
    // Moves every element to the end of the other array.
    void AppendTo(YArray& other)
    {
        if (&other == this)
            return;
        other.Grow(items_.size(), [&] {
            other.items_.insert(other.items_.end(), std::make_move_iterator(items_.begin()),
                                std::make_move_iterator(items_.end()));
        });
        Clear();
    }

protected:
    size_t Checked(int index) const
    {
        if (index < 0 || index >= Count())
            ThrowIndexOutOfRange();
        return static_cast<size_t>(index);
    }
    template<class Change>
    void Grow(size_t added, Change&& change)
    {
        if (items_.size() + added > 2147483647u)
            ThrowOutOfMemory();
        try {
            change();
        } catch (const std::bad_alloc&) {
            ThrowOutOfMemory();
        } catch (const std::length_error&) {
            ThrowOutOfMemory();
        }
    }

    std::vector<T> items_;
};

// A list that owns its items, each allocated on its own. An item leaves the list before it is deleted.
template<class T>
class YList {
public:
    YList() = default;
    YList(YList&&) noexcept = default;
    YList& operator=(YList&& other) noexcept
    {
        items_.swap(other.items_);
        return *this;
    }
    ~YList() { Clear(); }

    int Count() const { return static_cast<int>(items_.size()); }
    bool IsEmpty() const { return items_.empty(); }
    T* operator[](int index) const { return items_[Checked(index)].get(); }

    // Answers the new number of items.
    int Add(std::unique_ptr<T> item)
    {
        Insert(Count(), std::move(item));
        return Count();
    }
    int Insert(int index, std::unique_ptr<T> item)
    {
        index = std::clamp(index, 0, Count());
        try {
            items_.insert(items_.begin() + index, std::move(item));
        } catch (const std::bad_alloc&) {
            ThrowOutOfMemory();
        }
        return index;
    }
    void RemoveAt(int index) { Detach(index); }
    std::unique_ptr<T> Detach(int index)
    {
        const size_t place = Checked(index);
        std::unique_ptr<T> item = std::move(items_[place]);
        items_.erase(items_.begin() + static_cast<std::ptrdiff_t>(place));
        return item;
    }
    int IndexOf(const T* item) const
    {
        const auto found =
            std::find_if(items_.begin(), items_.end(), [&](const auto& entry) { return entry.get() == item; });
        return found == items_.end() ? -1 : static_cast<int>(found - items_.begin());
    }
    void Clear()
    {
        for (size_t i = 0; i < items_.size(); ++i)
            std::unique_ptr<T>(std::move(items_[i])).reset();
        items_.clear();
    }
    void Swap(int a, int b) { std::swap(items_[Checked(a)], items_[Checked(b)]); }
    void Move(int from, int to)
    {
        from = std::clamp(from, 0, Count() - 1);
        to = std::clamp(to, 0, Count() - 1);
        Insert(to, Detach(from));
    }
    // Moves every item to the end of the other list.
    void MoveTo(YList& other)
    {
        if (&other == this)
            return;
        try {
            other.items_.insert(other.items_.end(), std::make_move_iterator(items_.begin()),
                                std::make_move_iterator(items_.end()));
        } catch (const std::bad_alloc&) {
            ThrowOutOfMemory();
        }
        items_.clear();
    }
    // compare(const T&, const T&) answers below, at or above 0; equal items keep their order.
    template<class Compare>
    void Sort(Compare compare)
    {
        std::stable_sort(items_.begin(), items_.end(),
                         [&](const auto& a, const auto& b) { return compare(*a, *b) < 0; });
    }

private:
    size_t Checked(int index) const
    {
        if (index < 0 || index >= Count())
            ThrowIndexOutOfRange();
        return static_cast<size_t>(index);
    }

    std::vector<std::unique_ptr<T>> items_;
};

// Texts with sorted insertion and search; all comparisons leave case and accents aside.
class YStringList : public YArray<YString> {
public:
    YString Join(const YString& separator) const;
    // Before the first text that isn't smaller.
    int InsertSorted(const YString& text);
    // In a sorted list; -1 when there is none.
    int Find(const YString& text) const;
    void Sort();
};
