#pragma once

#include "core/containers.h"

// Values by name, in any case. An accent counts for the bucket, so "Ä" doesn't find "a". Equal names may stand in it
// more than once; the last one added is found first.
template<class Value>
class YHashMap32 {
public:
    struct Entry {
        YString name;
        Value value;
    };

    int Count() const { return count_; }
    void Insert(const YString& name, Value value)
    {
        YArray<Entry>& bucket = buckets_[name.Hash() % BucketCount];
        bucket.Insert(FindPlace(bucket, name), {name, std::move(value)});
        ++count_;
    }
    // Null when there is none.
    const Value* Find(const YString& name) const
    {
        const YArray<Entry>& bucket = buckets_[name.Hash() % BucketCount];
        const int place = FindPlace(bucket, name);
        if (place == bucket.Count() || YString::CompareNoCase(bucket[place].name, name) != 0)
            return nullptr;
        return &bucket[place].value;
    }
    void Clear()
    {
        for (YArray<Entry>& bucket : buckets_)
            bucket.Clear();
        count_ = 0;
    }
    template<class Visit>
    void ForEach(Visit visit) const
    {
        for (const YArray<Entry>& bucket : buckets_) {
            for (const Entry& entry : bucket)
                visit(entry.name, entry.value);
        }
    }

private:
    static constexpr uint32_t BucketCount = 32;

    static int FindPlace(const YArray<Entry>& bucket, const YString& name)
    {
        const auto place =
            std::lower_bound(bucket.begin(), bucket.end(), name, [](const Entry& entry, const YString& key) {
                return YString::CompareNoCase(entry.name, key) < 0;
            });
        return static_cast<int>(place - bucket.begin());
    }

    YArray<Entry> buckets_[BucketCount];
    int count_ = 0;
};
