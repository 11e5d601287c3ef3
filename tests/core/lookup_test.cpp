/*
 * Checks two containers: a map whose string keys match in any case, and a table whose integer keys
 * may repeat and whose entries may be owned or borrowed.
 */
#include "core/hash_map.h"
#include "core/tag_table.h"

#include <gtest/gtest.h>

TEST(HashMap, FindsNamesInAnyCase)
{
    YHashMap32<int> map;
    map.Insert("Band", 1);
    map.Insert("Gain", 2);
    map.Insert(YString::FromUTF8("Ärger"), 3);
    ASSERT_TRUE(map.Find("BAND"));
    EXPECT_EQ(*map.Find("band"), 1);
    EXPECT_FALSE(map.Find("arger")) << "equal to a comparison, but not to the hash";
    map.Clear();
    EXPECT_FALSE(map.Find("Gain"));
}

TEST(TagTable, TakesAnyNumberAndLetsGoOfOne)
{
    struct Item {
        YTagTable& table;
        int number;
        // Item i sits under the key i / 2, so a lookup must already miss an item when its
        // destructor runs.
        ~Item() { EXPECT_NE(table.Find<Item>(number / 2), this); }
    };
    YTagTable table;
    for (int i = 0; i < 40; ++i)
        table.Insert(i / 2, std::make_unique<Item>(table, i));
    EXPECT_EQ(table.Find<Item>(3)->number, 6);
    table.Remove(3);
    EXPECT_EQ(table.Find<Item>(3)->number, 7);
    EXPECT_EQ(table.Find<Item>(77), nullptr);

    int borrowed = 5;
    table.Insert(-1, &borrowed);
    EXPECT_EQ(table.Find<int>(-1), &borrowed);
}
