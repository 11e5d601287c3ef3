#include "core/containers.h"

namespace {

bool IsLess(const YString& a, const YString& b)
{
    return YString::CompareNoCase(a, b) < 0;
}

} // namespace

YString YStringList::Join(const YString& separator) const
{
    YString text;
    for (int i = 0; i < Count(); ++i) {
        if (i > 0)
            text.Append(separator);
        text.Append(items_[static_cast<size_t>(i)]);
    }
    return text;
}

int YStringList::InsertSorted(const YString& text)
{
    const auto place = std::find_if_not(begin(), end(), [&](const YString& entry) { return IsLess(entry, text); });
    return Insert(static_cast<int>(place - begin()), text);
}

int YStringList::Find(const YString& text) const
{
    const auto place = std::lower_bound(begin(), end(), text, IsLess);
    return place != end() && !IsLess(text, *place) ? static_cast<int>(place - begin()) : -1;
}

void YStringList::Sort()
{
    std::stable_sort(begin(), end(), IsLess);
}
