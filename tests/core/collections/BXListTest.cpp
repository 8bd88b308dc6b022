/*
 * Checks that BXList keeps its items in order through changes, rejects bad indexes and copes with
 * awkward items. Most string tests start from one constant list, whose repeated word and long text
 * exercise duplicates and allocated strings. The later tests use items that can't be copied and
 * items that look at the list from their own destructor.
 */
#include "core/collections/BXList.h"

#include "base/Errors.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace BX::Core {
namespace {
using testing::ElementsAre;

const BXList<std::string> Words = {"gate", "a text that is too long for the string's own buffer", "axe", "gate"};

TEST(BXList, AddsInsertsAndRemovesInOrder) {
    BXList<std::string> list = Words;
    list.Insert(0, "first");
    list.Insert(list.size(), "last");
    // Removes the first match only; the second "gate" stays in front of "last".
    EXPECT_TRUE(list.Remove("gate"));
    EXPECT_FALSE(list.Remove("shield"));
    list.RemoveRange(0, 0);
    list.RemoveAt(0);
    EXPECT_THAT(list, ElementsAre(Words[1], "axe", "gate", "last"));
    // Counts "gate" and "last", which both have four letters.
    EXPECT_EQ(list.RemoveAll([](const std::string& word) { return word.size() == 4; }), 2);
    EXPECT_EQ(list.RemoveAll([](const std::string& word) { return word.empty(); }), 0);
    EXPECT_THAT(list, ElementsAre(Words[1], "axe"));
    // The source is the list that grows, so the two items must be appended once and not chased as
    // the end moves.
    list.AddRange(list);
    // The argument refers to an item of the list itself and must survive if the storage is
    // reallocated.
    list.Add(list[1]);
    EXPECT_THAT(list, ElementsAre(Words[1], "axe", Words[1], "axe", "axe"));
}

TEST(BXList, ReturnsNewListsAndFindsItems) {
    const auto isGate = [](const std::string& word) { return word == "gate"; };
    EXPECT_THAT(Words.FindAll(isGate), ElementsAre("gate", "gate"));
    EXPECT_THAT(Words.GetRange(2, 2), ElementsAre("axe", "gate"));
    // A start equal to the size is valid for an empty range.
    EXPECT_THAT(Words.GetRange(4, 0), ElementsAre());
    EXPECT_THAT(Words.ConvertAll([](const std::string& word) { return word.size() < 5; }),
                ElementsAre(true, false, true, true));
    // The result points at the item inside the list, not at a copy.
    EXPECT_EQ(Words.Find(isGate), &Words[0]);
    EXPECT_EQ(Words.IndexOf("axe"), 2);
    EXPECT_EQ(Words.IndexOf("shield"), -1);
    EXPECT_FALSE(BXList<std::string>().Exists(isGate));
    EXPECT_EQ(ToBXList(std::set{3, 1, 2}), (BXList<int>{1, 2, 3}));
}

TEST(BXList, RejectsAnIndexOutsideTheList) {
    BXList<int> list = {1, 2};
    EXPECT_THROW(list[2], base::ArgumentOutOfRangeException);
    EXPECT_THROW(list[-1], base::ArgumentOutOfRangeException);
    EXPECT_THROW(list.RemoveAt(2), base::ArgumentOutOfRangeException);
    // Index 2 would still be valid here, since it appends; 3 leaves a gap.
    EXPECT_THROW(list.Insert(3, 0), base::ArgumentOutOfRangeException);
    // Start 1 is valid, but two items from there would end at 3, beyond the size of 2.
    EXPECT_THROW(list.GetRange(1, 2), base::ArgumentOutOfRangeException);
    EXPECT_THROW(BXList<int>().Last(), base::ArgumentOutOfRangeException);
}

// The unique_ptr rules out copies, and Branches needs a list type that can be declared while Tree
// is still incomplete.
struct Tree {
    std::unique_ptr<int> Leaf;
    BXList<Tree> Branches;
};

TEST(BXList, ItemsCanBeMoveOnlyAndHaveListsOfTheirOwnClass) {
    BXList<Tree> trees;
    // Add returns a reference to the stored item, so Branches.Add changes the tree in the list.
    for (int i = 0; i < 20; ++i) trees.Add({std::make_unique<int>(i), {}}).Branches.Add({});
    trees.RemoveAt(3);
    EXPECT_EQ(*trees[3].Leaf, 4);
    EXPECT_EQ(trees.Last().Branches.Count(), 1);
}

/// Accesses its list while it is destroyed, like a character that leaves the battle.
struct SelfInspectingMember {
    SelfInspectingMember(BXList<std::shared_ptr<SelfInspectingMember>>& all, std::string& counts)
        : m_list(all), m_log(counts) {}
    // Logs how many items the list reports at this moment and checks that none of them is null.
    ~SelfInspectingMember() {
        m_log += std::to_string(m_list.Count());
        for (const auto& other : m_list) EXPECT_TRUE(other);
    }
    BXList<std::shared_ptr<SelfInspectingMember>>& m_list;
    std::string& m_log;
};

TEST(BXList, IsConsistentWhileARemovedItemIsDestroyed) {
    std::string counts;
    BXList<std::shared_ptr<SelfInspectingMember>> all;
    for (int i = 0; i < 6; ++i) all.Add(std::make_shared<SelfInspectingMember>(all, counts));
    all.RemoveAt(0);
    // A raw pointer, because another shared_ptr would keep the member alive past RemoveAll.
    const SelfInspectingMember* doomed = all[1].get();
    all.RemoveAll([doomed](const auto& member) { return member.get() == doomed; });
    all.RemoveRange(1, 2);
    all.Clear();
    // RemoveAt leaves 5 and RemoveAll 4. Both members of the range see 2, and both cleared ones
    // see 0, so items leave the list before they are destroyed.
    EXPECT_EQ(counts, "542200");
}

}
}
