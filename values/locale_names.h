/*
 * Converts languages, countries and thread priorities to names and back, with the place in a
 * YNameList as the number.
 */
#pragma once

#include "core/thread.h"
#include "values/name_list.h"

extern const YNameList LanguageNames;
extern const YNameList CountryNames;
extern const YNameList ThreadPriorityNames;

inline YString GetLanguageName(int index)
{
    return LanguageNames.GetName(index);
}
inline int ParseLanguageName(const YString& text)
{
    return LanguageNames.Parse(text);
}
inline YString GetCountryName(int index)
{
    return CountryNames.GetName(index);
}
inline int ParseCountryName(const YString& text)
{
    return CountryNames.Parse(text);
}
inline YString GetThreadPriorityName(YThread::Priority priority)
{
    return ThreadPriorityNames.GetName(static_cast<int>(priority));
}
inline YThread::Priority ParseThreadPriorityName(const YString& text)
{
    /* The cast needs the names in the order of YThread::Priority; an unknown text gives the
       fallback of the list. */
    return static_cast<YThread::Priority>(ThreadPriorityNames.Parse(text));
}
