/*
 * Keeps a tree of named items with text, attributes and subitems. Attributes are looked up in a
 * list sorted by name, subitems by walking through them in order; both ignore case. An item owns
 * its subitems, and these point back to it through parent_, which has to be kept right whenever
 * they move. HasAttribute and HasSubItem remember what they found for the getter that follows, so
 * whatever removes an attribute or subitem also has to clear that memory. The iterators hold
 * positions and go back by one when they remove an item.
 */
#include "streams/xml_item.h"

#include "core/exception.h"
#include "core/format.h"
#include "core/sorted_names.h"

#include <utility>

int YAttributeList::InsertSorted(const YString& name, const YString& value)
{
    return Insert(FindSortedPlace(*this, name), std::make_unique<YAttribute>(YAttribute{name, value}));
}

void YAttributeList::SortAdded()
{
    // Turned round first, so that what was added last goes into the sort first: a, b, A becomes A,
    // b, a. The comparison takes a and A as equal.
    for (int i = 0; i < Count() / 2; ++i)
        Swap(i, Count() - 1 - i);
    Sort([](const YAttribute& a, const YAttribute& b) { return YString::CompareNoCase(a.name, b.name); });
}

// Copies the whole tree below the item. The copy doesn't take over the parent or the caches, which
// would point into the other tree.
YXMLItem::YXMLItem(const YXMLItem& other) : name_(other.name_), text_(other.text_)
{
    for (int i = 0; i < other.attributes_.Count(); ++i)
        attributes_.Add(std::make_unique<YAttribute>(*other.attributes_[i]));
    for (int i = 0; i < other.subItems_.Count(); ++i)
        AddSubItem(std::make_unique<YXMLItem>(*other.subItems_[i]));
}

YXMLItem& YXMLItem::operator=(const YXMLItem& other)
{
    // The other one may be this item or stand below it.
    YXMLItem copy(other);
    ExchangeContents(copy);
    return *this;
}

// The items keep their own places in their trees: parent_ isn't exchanged.
void YXMLItem::ExchangeContents(YXMLItem& other)
{
    std::swap(name_, other.name_);
    std::swap(text_, other.text_);
    std::swap(attributes_, other.attributes_);
    std::swap(subItems_, other.subItems_);
    for (YXMLItem* item : {this, &other}) {
        // The caches point to attributes and subitems that now belong to the other item.
        item->cachedAttribute_ = nullptr;
        item->cachedSubItem_ = nullptr;
        for (int i = 0; i < item->subItems_.Count(); ++i)
            item->subItems_[i]->parent_ = item;
    }
}

// The name and the place in the parent stay.
void YXMLItem::Clear()
{
    text_.Clear();
    ClearAttributes();
    ClearSubitems();
}

void YXMLItem::AppendText(const YString& text)
{
    if (!text_.IsEmpty())
        text_.Append(u' ');
    text_.Append(text);
}

void YXMLItem::SetAttribute(const YString& name, const YString& value)
{
    const int index = FindSortedByName(attributes_, name);
    // The value changes in place, so a cached attribute stays valid and shows the new value.
    if (index >= 0)
        attributes_[index]->value = value;
    else
        attributes_.InsertSorted(name, value);
}

void YXMLItem::SetAttributeInt(const YString& name, int64_t value)
{
    SetAttribute(name, YString::FromInteger(value));
}

void YXMLItem::SetAttributeDouble(const YString& name, double value)
{
    SetAttribute(name, YString::FromDouble(value, 12));
}

void YXMLItem::SetAttributeFloat(const YString& name, float value)
{
    SetAttribute(name, YString::FromDouble(value, 6));
}

// The list has to be sorted by name already, or the look-ups miss attributes.
void YXMLItem::TakeAttributes(YAttributeList&& attributes)
{
    ClearAttributes();
    attributes_ = std::move(attributes);
}

void YXMLItem::RemoveAttribute(const YString& name)
{
    const int index = FindSortedByName(attributes_, name);
    if (index >= 0)
        RemoveAttributeAt(index);
}

void YXMLItem::RemoveAttributeAt(int index)
{
    if (attributes_[index] == cachedAttribute_)
        cachedAttribute_ = nullptr;
    attributes_.RemoveAt(index);
}

void YXMLItem::ClearAttributes()
{
    cachedAttribute_ = nullptr;
    attributes_.Clear();
}

// Const, yet it writes the cache: two threads must not call it on the same item at once. A failed
// search empties the cache.
bool YXMLItem::HasAttribute(const YString& name) const
{
    const int index = FindSortedByName(attributes_, name);
    cachedAttribute_ = index >= 0 ? attributes_[index] : nullptr;
    return cachedAttribute_;
}

const YString& YXMLItem::GetCachedAttribute() const
{
    if (!cachedAttribute_)
        throw YException("There is no attribute in the cache. Previous call to HasAttribute probably did not succeed.");
    return cachedAttribute_->value;
}

// Returns a copy, because the default may be a temporary, like the "0" that ListEntries passes for
// "compressed".
YString YXMLItem::GetAttribute(const YString& name, const YString& missing) const
{
    const int index = FindSortedByName(attributes_, name);
    return index >= 0 ? attributes_[index]->value : missing;
}

// The reference holds until the attribute is removed or the list is replaced.
const YString& YXMLItem::GetRequiredAttribute(const YString& name) const
{
    const int index = FindSortedByName(attributes_, name);
    if (index < 0)
        throw YException(Format(Translate("Could not find required attribute ({0})."), name));
    return attributes_[index]->value;
}

YXMLItem& YXMLItem::AddSubItem(const YString& name)
{
    return AddSubItem(std::make_unique<YXMLItem>(name));
}

YXMLItem& YXMLItem::AddSubItem(std::unique_ptr<YXMLItem> item)
{
    // The reference is taken before the pointer is moved away. The item must not be null.
    YXMLItem& added = *item;
    subItems_.Add(std::move(item));
    added.parent_ = this;
    return added;
}

YXMLItem& YXMLItem::GetOrCreateSubItem(const YString& name)
{
    YXMLItem* found = FindSubItem(name);
    return found ? *found : AddSubItem(name);
}

YXMLItem* YXMLItem::FindSubItem(const YString& name) const
{
    return Iterator(*this, name).Next();
}

YXMLItem* YXMLItem::FindSubItemWithAttribute(const YString& name, const YString& attribute, const YString& value) const
{
    Iterator items(*this, name);
    while (YXMLItem* item = items.Next()) {
        // Overwrites the cached attribute of the items it tests; in the item returned, the match
        // stays cached.
        if (item->HasAttribute(attribute) && YString::CompareNoCase(item->GetCachedAttribute(), value) == 0)
            return item;
    }
    return nullptr;
}

YXMLItem& YXMLItem::GetRequiredSubItem(const YString& name) const
{
    YXMLItem* found = FindSubItem(name);
    if (!found)
        throw YException(Format(Translate("Could not find required subitem ({0})."), name));
    return *found;
}

bool YXMLItem::HasSubItem(const YString& name) const
{
    cachedSubItem_ = FindSubItem(name);
    return cachedSubItem_;
}

YXMLItem& YXMLItem::GetCachedSubitem() const
{
    if (!cachedSubItem_)
        throw YException("There is no subitem in the cache. Previous call to HasSubItem probably did not succeed.");
    return *cachedSubItem_;
}

// The caller becomes the owner, and the item the root of its own tree.
std::unique_ptr<YXMLItem> YXMLItem::DetachSubItem(int index)
{
    std::unique_ptr<YXMLItem> item = subItems_.Detach(index);
    if (item.get() == cachedSubItem_)
        cachedSubItem_ = nullptr;
    item->parent_ = nullptr;
    return item;
}

void YXMLItem::RemoveSubItems(const YString& name)
{
    Iterator items(*this, name);
    while (items.Next())
        items.RemoveCurrent();
}

void YXMLItem::ClearSubitems()
{
    cachedSubItem_ = nullptr;
    subItems_.Clear();
}

void YXMLItem::DeleteFromParent()
{
    // An item without a parent stays as it is.
    if (parent_)
        parent_->RemoveSubItemAt(parent_->subItems_.IndexOf(this));
}

namespace {

[[noreturn]] void ThrowNoCurrentItem()
{
    throw YException("XML item iterator has not been initialized.");
}

} // namespace

// Walks on to the next subitem of that name. At the end it returns null and there is no current
// item.
YXMLItem* YXMLItem::Iterator::Next()
{
    current_ = nullptr;
    while (!current_ && ++index_ < parent_.GetSubItemCount()) {
        YXMLItem& item = parent_.GetSubItem(index_);
        if (YString::CompareNoCase(item.name_, name_) == 0)
            current_ = &item;
    }
    return current_;
}

YXMLItem& YXMLItem::Iterator::GetCurrent() const
{
    if (!current_)
        ThrowNoCurrentItem();
    return *current_;
}

void YXMLItem::Iterator::RemoveCurrent()
{
    GetCurrent().DeleteFromParent();
    current_ = nullptr;
    // The items behind move up by one. After removing number 3 the index is 2, so Next looks at
    // the new number 3.
    --index_;
}

YXMLItem* YXMLItem::PrefixIterator::Next()
{
    while (++index_ < parent_.GetSubItemCount()) {
        YXMLItem& item = parent_.GetSubItem(index_);
        // Shorter names are ruled out first, as they can't hold the whole prefix.
        if (item.name_.Length() >= prefix_.Length() &&
            YString::CompareNoCase(item.name_, 0, prefix_, 0, prefix_.Length()) == 0)
            return &item;
    }
    return nullptr;
}

void YXMLItem::TreeIterator::Begin(YXMLItem& item)
{
    places_.Clear();
    // -1 stands for no child visited yet. The starting item is current now, but Next won't return
    // it.
    places_.Add({&item, -1});
    current_ = &item;
}

// Goes down before it goes on: for a root with children b and d, where b holds c, it gives b, c,
// d. The places are the path from the root to the current item, whose own place is on top.
YXMLItem* YXMLItem::TreeIterator::Next()
{
    current_ = nullptr;
    while (!current_ && !places_.IsEmpty()) {
        Place& place = places_[places_.Count() - 1];
        if (++place.child < place.item->GetSubItemCount()) {
            current_ = &place.item->GetSubItem(place.child);
            // Adding may move the places in memory, so the reference to the last one isn't used
            // after this.
            places_.Add({current_, -1});
        } else {
            places_.RemoveAt(places_.Count() - 1);
        }
    }
    return current_;
}

YXMLItem& YXMLItem::TreeIterator::GetCurrent() const
{
    if (!current_)
        ThrowNoCurrentItem();
    return *current_;
}

void YXMLItem::TreeIterator::RemoveCurrent()
{
    YXMLItem& item = GetCurrent();
    current_ = nullptr;
    // A root can't be removed; its place is kept, and Next goes on with its children.
    if (!item.parent_)
        return;
    // The current item's own place goes with it, so its children aren't visited.
    places_.RemoveAt(places_.Count() - 1);
    if (!places_.IsEmpty())
        --places_[places_.Count() - 1].child; // the sibling that follows takes its place
    item.DeleteFromParent();
}
