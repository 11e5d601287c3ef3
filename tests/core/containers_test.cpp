/*
 * Pins down the edge cases of the containers: places out of range, elements passed back to their
 * own array, items that look at their list while dying, and buffers that share bytes until one is
 * written.
 */
#include "core/buffer.h"
#include "core/containers.h"
#include "tests/support/failure.h"

#include <functional>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

TEST(Array, TakesItsOwnElements)
{
    YStringList list;
    list.Add(YString::InitFromCString("first"));
    // The argument refers into the array itself, so it must survive the array moving its storage
    // to grow.
    for (int i = 0; i < 10; ++i)
        list.Add(list[0]);
    EXPECT_EQ(list[10], "first");
}

TEST(Array, ClampsPlacesButRefusesWrongIndices)
{
    YArray<int> array;
    // Places are clamped to 0 up to the count: 10 becomes 0 in the empty array, -5 becomes 0, and
    // 10 becomes 2 once two elements are in.
    EXPECT_EQ(array.Insert(10, 1), 0);
    EXPECT_EQ(array.Insert(-5, 2), 0);
    EXPECT_EQ(array.Insert(10, 3), 2);
    EXPECT_THAT(std::vector<int>(array.begin(), array.end()), testing::ElementsAre(2, 1, 3));
    array.Move(0, 9);
    EXPECT_THAT(std::vector<int>(array.begin(), array.end()), testing::ElementsAre(1, 3, 2));
    EXPECT_EQ(FailureOf([&] { array.RemoveAt(3); }), "0 Index out of range.");
    EXPECT_EQ(FailureOf([&] { array.RemoveAt(-1); }), "0 Index out of range.");
    // A length above the count changes nothing, and a negative one empties the array.
    array.Truncate(7);
    EXPECT_EQ(array.Count(), 3);
    array.Truncate(-1);
    EXPECT_TRUE(array.IsEmpty());
}

TEST(StringList, SortsAndFindsWithoutCase)
{
    YStringList list;
    for (const char* text : {"pear", "ABC", "Fig", "abc"})
        list.InsertSorted(text);
    // Among equals the later one goes in front, so abc precedes ABC.
    EXPECT_EQ(list.Join(","), "abc,ABC,Fig,pear");
    EXPECT_EQ(list.Find("FIG"), 2);
    EXPECT_EQ(list.Find("figs"), -1);
    EXPECT_EQ(YStringList().Join(","), "");
}

namespace {

struct Item {
    std::function<void()> onDestroyed;
    ~Item()
    {
        if (onDestroyed)
            onDestroyed();
    }
};

} // namespace

TEST(List, TakesAnItemOutBeforeItDies)
{
    YList<Item> list;
    YList<Item> other;
    for (int i = 0; i < 3; ++i) {
        auto item = std::make_unique<Item>();
        const Item* address = item.get();
        // A missing item has index -1, so -2 means that neither list still holds the dying item.
        item->onDestroyed = [&, address] { EXPECT_EQ(list.IndexOf(address) + other.IndexOf(address), -2); };
        list.Add(std::move(item));
    }
    list.RemoveAt(1);
    EXPECT_EQ(list.Count(), 2);
    list.MoveTo(other);
    EXPECT_TRUE(list.IsEmpty());
    EXPECT_EQ(other.Count(), 2);
    other.Clear();
    EXPECT_EQ(other.Count(), 0);
    EXPECT_EQ(FailureOf([&] { other.Detach(0); }), "0 Index out of range.");
}

TEST(SharedBuffer, CopiesBeforeItWrites)
{
    const char borrowed[] = "abc";
    // The borrowed bytes are constant, so writing through second must copy first; growing it from
    // 3 to 5 then fills with zeros.
    YSharedBufferPtr first = YSharedBufferPtr::Borrow(borrowed, 3);
    YSharedBufferPtr second = first;
    second.MakeUnique()[0] = 'X';
    second.Resize(5);
    EXPECT_EQ(first.Bytes(), "abc");
    EXPECT_EQ(first.Data(), reinterpret_cast<const uint8_t*>(borrowed));
    EXPECT_EQ(second.Bytes(), std::string_view("Xbc\0\0", 5));
    YSharedBufferPtr third = second;
    third.Resize(2);
    EXPECT_EQ(second.Size(), 5);
    // 2^31 is one more than a signed 32-bit size can hold; the refusal leaves the two bytes as
    // they were.
    EXPECT_EQ(FailureOf([&] { third.Resize(int64_t{1} << 31); }), "0 Out of memory.");
    EXPECT_EQ(third.Bytes(), "Xb");
}
