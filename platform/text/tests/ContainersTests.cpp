/*
 * Puts the array, the list and the map through their edge cases: growth past the end, places that
 * do not exist, and removal during a walk.
 */
#include "platform/mfc/Containers.h"

#include <gtest/gtest.h>

#include "platform/testing/PrintGbk.h"

TEST(Containers, ArrayGrowsAndRefusesPlacesThatDoNotExist) {
    CStringArray names;
    names.Add("b");
    names.InsertAt(0, "a");
    // The argument lies in the array that has to grow, as it does in Append below, so the value
    // must survive a move of the elements.
    names.SetAtGrow(3, names[0]);
    ASSERT_EQ(names.GetSize(), 4);
    EXPECT_EQ(names[3], "a");
    names.Append(names);
    EXPECT_EQ(names.GetSize(), 8);
    names.RemoveAt(1, 100);
    EXPECT_EQ(names.GetSize(), 1);
    EXPECT_THROW(names[1], std::out_of_range);
    EXPECT_THROW(names[-1], std::out_of_range);
}

TEST(Containers, ListWalksBothWaysAndBearsRemovalOnTheWay) {
    CStringList list;
    for (const char* item : {"1", "2", "3"})
        list.AddTail(item);
    for (POSITION next = list.GetHeadPosition(); next;) {
        const POSITION here = next;
        // GetNext has already moved `next` on, so removing `here` does not touch the walk.
        if (list.GetNext(next) == "2")
            list.RemoveAt(here);
    }
    CString backwards;
    for (POSITION next = list.GetTailPosition(); next;)
        backwards += list.GetPrev(next);
    EXPECT_EQ(backwards, "31");
}

TEST(Containers, MapFindsByTextAndWalksByPosition) {
    CMapStringToString map;
    map.SetAt("b", "2");
    map["a"] = "1";
    CString key, value, all;
    EXPECT_TRUE(map.Lookup(CString("b"), value));
    EXPECT_EQ(value, "2");
    EXPECT_FALSE(map.Lookup("c", value));
    for (POSITION next = map.GetStartPosition(); next;) {
        map.GetNextAssoc(next, key, value);
        all += key + value;
        map.RemoveKey(key);
    }
    // "b" went in first, so this also checks the order of the keys.
    EXPECT_EQ(all, "a1b2");
    EXPECT_TRUE(map.IsEmpty());
}
