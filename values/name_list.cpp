/*
 * Searches a list from its start without regard to case, so the first of equal names counts.
 */
#include "values/name_list.h"

#include "core/exception.h"
#include "core/format.h"

int YNameList::Find(const YString& text) const
{
    if (text.IsEmpty())
        return -1;
    for (int i = 0; i < count_; ++i) {
        if (YString::CompareNoCase(names_[i], text) == 0)
            return i;
    }
    return -1;
}

int YNameList::Parse(const YString& text) const
{
    const int index = Find(text);
    return index < 0 ? missing_ : index;
}

int YNameList::ParseStrictly(const YString& text, const char* type) const
{
    const int index = Find(text);
    // An empty text counts as left out: it gives `missing_` and no exception.
    if (index < 0 && !text.IsEmpty())
        throw YException(Format("Invalid {0} identifier to parse ({1}).", YString(type), text));
    return index < 0 ? missing_ : index;
}
