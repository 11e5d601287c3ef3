#pragma once

#include "core/string.h"

// Lists of pointers to objects with a `name`, kept in ascending order; case and accents don't count.

// Where the name belongs: the first entry that isn't smaller.
template<class List>
int FindSortedPlace(const List& list, const YString& name)
{
    int first = 0;
    int last = list.Count();
    while (first < last) {
        const int middle = first + (last - first) / 2;
        if (YString::CompareNoCase(list[middle]->name, name) < 0)
            first = middle + 1;
        else
            last = middle;
    }
    return first;
}

// -1 when there is no entry of that name.
template<class List>
int FindSortedByName(const List& list, const YString& name)
{
    const int place = FindSortedPlace(list, name);
    return place < list.Count() && YString::CompareNoCase(list[place]->name, name) == 0 ? place : -1;
}
