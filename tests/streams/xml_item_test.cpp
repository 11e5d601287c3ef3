/*
 * Tests YXMLItem as a tree of named items with attributes, text and children. Two helpers flatten
 * attributes or children into one string with a space after each name, so a single comparison
 * checks names, spelling and order. The tests build small trees, change them, and look at sorting,
 * number formatting, the caches behind HasAttribute and HasSubItem, copying and the iterators.
 * Failures are compared as text through FailureOf.
 */
#include "streams/xml_item.h"
#include "tests/support/failure.h"
#include "tests/support/foreign_locale.h"

#include <gtest/gtest.h>

static std::string NamesOf(const YAttributeList& attributes)
{
    std::string names;
    for (int i = 0; i < attributes.Count(); ++i)
        names += attributes[i]->name.ToStdString() + " ";
    return names;
}

static std::string ChildrenOf(const YXMLItem& item)
{
    std::string names;
    for (int i = 0; i < item.GetSubItemCount(); ++i)
        names += item.GetSubItem(i).GetName().ToStdString() + " ";
    return names;
}

TEST(XMLItem, KeepsAttributesSorted)
{
    YXMLItem item("root");
    for (const char* name : {"b", "A", "c", "gain"})
        item.SetAttribute(name, name);
    // Names match regardless of case: this replaces the value of "gain" and keeps its first
    // spelling, so the list below still has four names, with "A" sorted before "b".
    item.SetAttribute("GAIN", "2");
    EXPECT_EQ(NamesOf(item.GetAttributes()), "A b c gain ");
    EXPECT_EQ(item.GetRequiredAttribute("Gain"), "2");
    EXPECT_EQ(item.GetAttribute("d", "missing"), "missing");
    EXPECT_EQ(FailureOf([&] { item.GetRequiredAttribute("d"); }), "0 Could not find required attribute (d).");
    item.RemoveAttribute("B");
    // Removing a name that isn't there must do nothing, while "B" above has already removed "b".
    item.RemoveAttribute("d");
    EXPECT_EQ(NamesOf(item.GetAttributes()), "A c gain ");
}

TEST(XMLItem, WritesNumbersInAnyLocale)
{
    const ForeignLocale locale;
    YXMLItem item;
    const struct {
        double value;
        const char* text;
    } cases[] = {{0.5, "0.5"}, {1234567.25, "1234567.25"}, {1.0 / 3, "0.333333333333"}, {1e21, "1e+21"}};
    for (const auto& [value, text] : cases) {
        item.SetAttributeDouble("double", value);
        EXPECT_EQ(item.GetAttribute("double"), text);
    }
    // Floats are written differently from doubles, with six decimals even for a whole number.
    item.SetAttributeFloat("float", 1);
    EXPECT_EQ(item.GetAttribute("float"), "1.000000");
    item.SetAttributeInt("int", -5);
    EXPECT_EQ(item.GetAttribute("int"), "-5");
}

TEST(XMLItem, CachesWhatItFound)
{
    YXMLItem item;
    item.SetAttribute("z", "last");
    EXPECT_TRUE(item.HasAttribute("z"));
    // These five names sort before "z" and push it from index 0 to index 5. The cache must still
    // lead to "last", so remembering a bare index would not do.
    for (const char* name : {"a", "b", "c", "d", "e"})
        item.SetAttribute(name, "");
    EXPECT_EQ(item.GetCachedAttribute(), "last");
    // Removing the attribute that HasAttribute found must also empty the cache, or it would lead
    // to something that is gone.
    item.RemoveAttribute("z");
    EXPECT_EQ(FailureOf([&] { item.GetCachedAttribute(); }),
              "0 There is no attribute in the cache. Previous call to HasAttribute probably did not succeed.");

    item.AddSubItem("child");
    EXPECT_TRUE(item.HasSubItem("Child"));
    EXPECT_EQ(item.GetCachedSubitem().GetName(), "child");
    item.ClearSubitems();
    EXPECT_EQ(FailureOf([&] { item.GetCachedSubitem(); }),
              "0 There is no subitem in the cache. Previous call to HasSubItem probably did not succeed.");
}

TEST(XMLItem, FindsAndRemovesChildren)
{
    YXMLItem item;
    for (const char* name : {"preset", "a", "Preset", "b"})
        item.AddSubItem(name);
    item.GetSubItem(2).SetAttribute("name", "Loud");
    // Two children match here; the first one is returned and none is created.
    EXPECT_EQ(&item.GetOrCreateSubItem("PRESET"), &item.GetSubItem(0));
    // Only the child at index 2 has the attribute, so the first "preset" is passed over. Case is
    // ignored in the item's name, the attribute's name and its value.
    EXPECT_EQ(item.FindSubItemWithAttribute("preset", "Name", "loud"), &item.GetSubItem(2));
    EXPECT_EQ(FailureOf([&] { item.GetRequiredSubItem("c"); }), "0 Could not find required subitem (c).");
    item.RemoveSubItems("preset");
    EXPECT_EQ(ChildrenOf(item), "a b ");
    // The item removes itself from the list that holds it, so the reference it was called through
    // is dead afterwards.
    item.GetSubItem(0).DeleteFromParent();
    EXPECT_EQ(ChildrenOf(item), "b ");
}

TEST(XMLItem, CopiesItselfAndWhatStandsBelow)
{
    YXMLItem root("root");
    root.SetText("text");
    YXMLItem& child = root.AddSubItem("child");
    child.AddSubItem("grandchild").SetAttribute("a", "1");

    YXMLItem parent;
    YXMLItem& copy = parent.AddSubItem("copy");
    // Assignment replaces the contents but not the place in the tree: the copy stays below its own
    // parent, and the copied children point to their new parents instead of those below root.
    copy = root;
    EXPECT_EQ(copy.GetParent(), &parent);
    EXPECT_EQ(copy.GetSubItem(0).GetSubItem(0).GetParent(), &copy.GetSubItem(0));

    const YXMLItem& itself = root;
    root = itself;
    EXPECT_EQ(root.GetSubItem(0).GetSubItem(0).GetAttribute("a"), "1");
    // The source lies inside the target. Clearing the target before the source has been copied
    // would destroy what is still to be read.
    root = root.GetSubItem(0);
    EXPECT_EQ(root.GetName(), "child");
    EXPECT_EQ(ChildrenOf(root), "grandchild ");
    EXPECT_EQ(copy.GetText(), "text");
}

TEST(XMLItem, WalksChildrenAndTrees)
{
    YXMLItem root("root");
    YXMLItem& a = root.AddSubItem("A");
    a.AddSubItem("A1");
    a.AddSubItem("A2");
    root.AddSubItem("B");
    root.AddSubItem("Resource12");
    const auto walk = [&](const char* removed) {
        // Each walk gets a tree of its own, because a removal would otherwise show in the walks
        // after it.
        YXMLItem copy(root);
        std::string names;
        YXMLItem::TreeIterator items(copy);
        while (const YXMLItem* item = items.Next()) {
            const std::string name = item->GetName().ToStdString();
            names += name + " ";
            if (name == removed)
                items.RemoveCurrent();
        }
        return names;
    };
    EXPECT_EQ(walk(""), "A A1 A2 B Resource12 ");
    EXPECT_EQ(walk("A1"), "A A1 A2 B Resource12 ");
    EXPECT_EQ(walk("A"), "A B Resource12 ");
    EXPECT_EQ(walk("Resource12"), "A A1 A2 B Resource12 ");

    YXMLItem::TreeIterator items(root);
    items.RemoveCurrent(); // it has no parent
    EXPECT_EQ(FailureOf([&] { items.GetCurrent(); }), "0 XML item iterator has not been initialized.");
    // The walk starts with the first child and leaves out the root itself; the RemoveCurrent
    // before it must not have disturbed that.
    EXPECT_EQ(items.Next(), &a);

    YXMLItem::PrefixIterator resources(root, "resource");
    EXPECT_EQ(resources.Next()->GetName(), "Resource12");
    EXPECT_EQ(resources.Next(), nullptr);
}
