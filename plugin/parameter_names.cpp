/*
 * Turns stored parameter identifiers back into indices. Each Add puts the identifier and a
 * respelled copy into two tables, Sort orders both, and Find searches them by halving, so Sort has
 * to come between the last Add and the first Find. A name is looked up as it stands first, and
 * only then with its brackets moved, among the respelled copies.
 */
#include "plugin/parameter_names.h"

#include <algorithm>

namespace {

// "Attack Shape (Custom)" was the name of "Attack Custom Shape": what stands in brackets goes in front of the nearest
// word before them that begins with a capital letter.
YString MoveBrackets(YString name)
{
    // Each pass takes away one closing bracket, so the loop ends. With no capitalised word before
    // them, the contents go to the very front.
    for (;;) {
        const int open = name.Find(u'(');
        const int close = open < 0 ? -1 : name.Find(u')', open);
        if (close < 0)
            return name;
        const YString inside = name.Mid(open + 1, close - open - 1);
        const int start = std::max(open - 1, 0);
        name.Delete(start, close - start + 1);
        int place = start;
        while (place > 0 && !(name[place - 1] <= u' ' && name[place] >= u'A' && name[place] <= u'Z'))
            --place;
        name.Insert(place, inside + " ");
    }
}

} // namespace

void YParameterNames::Clear()
{
    names_.Clear();
    spacedNames_.Clear();
    count_ = 0;
}

void YParameterNames::Add(const YString& identifier)
{
    names_.Add(identifier, count_);
    YString spaced = identifier;
    // Must come first: "Attack - Shape - Shape" becomes "Attack Shape", whereas the next line
    // alone would leave "Attack Shape Shape".
    spaced.ReplaceAll("- Shape - Shape", "Shape");
    spaced.ReplaceAll(" - ", " ");
    spacedNames_.Add(spaced, count_);
    ++count_;
}

void YParameterNames::Sort()
{
    names_.Sort();
    spacedNames_.Sort();
}

int YParameterNames::Find(const YString& identifier) const
{
    const int index = names_.Find(identifier);
    return index >= 0 ? index : spacedNames_.Find(MoveBrackets(identifier));
}

void YParameterNames::Table::Sort()
{
    // Stable, so that of names equal but for case the one added first is found.
    std::stable_sort(entries_.begin(), entries_.end(),
                     [](const Entry& a, const Entry& b) { return YString::CompareNoCase(a.name, b.name) < 0; });
}

int YParameterNames::Table::Find(const YString& name) const
{
    const int index = FindExactly(name);
    return index >= 0 ? index : FindExactly("Band 1 " + name);
}

int YParameterNames::Table::FindExactly(const YString& name) const
{
    const auto found =
        std::lower_bound(entries_.begin(), entries_.end(), name, [](const Entry& entry, const YString& wanted) {
            return YString::CompareNoCase(entry.name, wanted) < 0;
        });
    return found != entries_.end() && YString::CompareNoCase(found->name, name) == 0 ? found->index : -1;
}
