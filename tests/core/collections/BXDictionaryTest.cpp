/*
 * Pins down the contract of BXDictionary: iteration follows insertion order, equality ignores it,
 * and misuse of keys throws. Small tests trace single operations, and a long random run compares
 * the dictionary with a std::map that also records when each key was added. That run is repeated
 * with a key type whose hashes collide. The last test removes entries in the middle of a loop.
 */
#include "core/collections/BXDictionary.h"

#include "base/Errors.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace BX::Core {
namespace {
using testing::ElementsAre;
using testing::FieldsAre;

ENUM(Weapon, int32_t, Axe, Bow = 7)

TEST(BXDictionary, IteratesInInsertionOrder) {
    BXDictionary<std::string, int> prices = {{"bow", 5}, {"axe", 3}, {"shield", 8}};
    // Set on an existing key keeps its place, while removing and adding a key moves it to the end:
    // bow, axe, shield becomes axe, shield, bow.
    prices.Set("axe", 4);
    prices.Remove("bow");
    prices.Add("bow", 6);
    EXPECT_THAT(prices, ElementsAre(FieldsAre("axe", 4), FieldsAre("shield", 8), FieldsAre("bow", 6)));
    EXPECT_THAT(BXDictionary(prices).Keys(), ElementsAre("axe", "shield", "bow"));
    EXPECT_EQ(prices, (BXDictionary<std::string, int>{{"bow", 6}, {"axe", 4}, {"shield", 8}}))
        << "the order doesn't matter";
    // Both shield (8) and bow (6) match, and the earlier one in insertion order wins.
    EXPECT_EQ(prices.FindKey([](const auto& pair) { return pair.Value > 5; }), "shield");
    // Without a match the result is the value type's default, 0 for int.
    EXPECT_EQ(prices.FindValue([](const auto& pair) { return pair.Value > 50; }), 0);
    // The postfix increment steps to the next entry before Remove takes away the current one.
    for (auto entry = prices.begin(); entry != prices.end();) prices.Remove((entry++)->Key);
    EXPECT_THAT(prices, ElementsAre());
}

// Catches just the missing-key error; an exception of another type passes through and fails the
// test.
template <class F> std::string MessageOf(F action) {
    try {
        action();
    } catch (const base::KeyNotFoundException& error) {
        return error.Message();
    }
    return "no error";
}

TEST(BXDictionary, FailsOnADuplicateAndOnAMissingKey) {
    BXDictionary<int, int> numbers = {{1, 10}};
    EXPECT_THROW(numbers.Add(1, 11), base::ArgumentException);
    // Pairs are added one by one: 2 gets in, 1 throws, and 3 is never reached. The pairs before
    // the failure stay.
    EXPECT_THROW(numbers.AddRange(BXDictionary<int, int>{{2, 20}, {1, 11}, {3, 30}}), base::ArgumentException);
    EXPECT_THAT(numbers, ElementsAre(FieldsAre(1, 10), FieldsAre(2, 20)));
    EXPECT_EQ(numbers.Find(3), nullptr);
    EXPECT_EQ(MessageOf([&] { numbers[42]; }), "42");
    // An enum key appears in the message by its name, not as 7.
    EXPECT_EQ(MessageOf([] { (BXDictionary<Weapon, int>()[Weapon::Bow]); }), "Bow");
    // The keys are 0, 1 and 1, so the third item is the duplicate.
    EXPECT_THROW(ToBXDictionary(
                     BXList<int>{1, 2, 3}, [](int i) { return i / 2; }, [](int i) { return i; }),
                 base::ArgumentException);
}

/// A key with few hash values, so that keys collide.
struct CollidingKey {
    int Id = 0;
    bool operator==(const CollidingKey&) const = default;
};
}
}
// Specialized outside the namespaces above, and before a dictionary with this key is first used
// below.
template <> struct std::hash<BX::Core::CollidingKey> {
    // Ids 0 to 299 share 13 hash values, so about 23 ids fall on each.
    size_t operator()(const BX::Core::CollidingKey& key) const noexcept { return key.Id % 13; }
};
namespace BX::Core {
namespace {

/// Makes the same random changes to a dictionary and to a std::map, and compares them.
template <class K> void CompareWithMap(auto toKey) {
    // The fixed seed repeats the same sequence of changes in each run.
    std::mt19937 random(7);
    BXDictionary<K, std::string> dictionary;
    std::map<int, std::pair<int, std::string>> expected; // by key: the insertion order and the value
    for (int step = 0; step < 20000; ++step) {
        // The first 10000 steps spread over 300 keys. Later steps touch only ids 0 to 5, so these
        // are added and removed again and again behind older entries that stay.
        const int id = static_cast<int>(random() % (step < 10000 ? 300 : 6));
        if (random() % 2) {
            // Also covers absent keys, where both sides must report that nothing was removed.
            EXPECT_EQ(dictionary.Remove(toKey(id)), expected.erase(id) == 1);
        } else if (!expected.contains(id)) {
            dictionary.Add(toKey(id), "a value long enough to be allocated " + std::to_string(step));
            // The step number serves as the position in insertion order, and the value is read
            // back through the dictionary.
            expected[id] = {step, dictionary[toKey(id)]};
        }
        ASSERT_EQ(dictionary.ContainsKey(toKey(id)), expected.contains(id));
    }
    std::map<int, std::string> inOrder;
    // Sorts the survivors by step; steps are unique, so no entry is lost.
    for (const auto& [id, entry] : expected) inOrder.insert(entry);
    auto next = inOrder.begin();
    for (const auto& [key, value] : dictionary) EXPECT_EQ(value, next++->second);
    EXPECT_EQ(next, inOrder.end());
}

TEST(BXDictionary, KeepsItsOrderAndContentsThroughLongUse) {
    CompareWithMap<int>([](int id) { return id; });
    CompareWithMap<CollidingKey>([](int id) { return CollidingKey{id}; });
}

TEST(BXDictionary, EntriesCanBeRemovedDuringIteration) {
    BXDictionary<int, std::string> dictionary;
    for (int i = 0; i < 20; ++i) dictionary.Add(i, std::to_string(i));
    int seen = 0;
    // Key 0 removes 1 and itself, key 2 removes 3 and itself, and so on: the loop visits the 10
    // even keys and leaves nothing.
    for (const auto& [key, value] : dictionary) {
        dictionary.Remove(key + 1);
        dictionary.Remove(key);
        ++seen;
    }
    EXPECT_EQ(seen, 10);
    EXPECT_TRUE(dictionary.empty());
}

}
}
