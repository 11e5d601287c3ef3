#pragma once

#include "core/containers.h"

// Finds parameters by the identifiers that settings have stored, also by those of earlier versions.
class YParameterNames {
public:
    void Clear();
    // In the order of the indices, from 0 on.
    void Add(const YString& identifier);
    void Sort();
    // -1 when there is none.
    int Find(const YString& identifier) const;

private:
    struct Entry {
        YString name;
        int index;
    };
    class Table {
    public:
        void Add(const YString& name, int index) { entries_.Add({name, index}); }
        void Sort();
        void Clear() { entries_.Clear(); }
        // The name itself, or that of the first band: once there was only one.
        int Find(const YString& name) const;

    private:
        int FindExactly(const YString& name) const;
        YArray<Entry> entries_;
    };

    Table names_;
    Table spacedNames_; // with blanks between their parts
    int count_ = 0;
};
