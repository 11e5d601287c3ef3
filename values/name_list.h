#pragma once

#include "core/string.h"

#include <span>

// The fixed names of a kind of thing; the place of a name is the number that it stands for.
class YNameList {
public:
    // Unknown texts stand for `missing`.
    template<int N>
    constexpr explicit YNameList(const char* const (&names)[N], int missing = 0)
        : names_(names), count_(N), missing_(missing)
    {
    }

    int Count() const { return count_; }
    std::span<const char* const> GetNames() const { return {names_, static_cast<size_t>(count_)}; }
    // Empty outside the list.
    YString GetName(int index) const { return index >= 0 && index < count_ ? YString(names_[index]) : YString(); }
    int Parse(const YString& text) const;
    // Throws for a name that isn't in the list; `type` says in the message what it should have named.
    int ParseStrictly(const YString& text, const char* type) const;

private:
    // -1 when there is none.
    int Find(const YString& text) const;

    const char* const* names_;
    int count_;
    int missing_;
};
