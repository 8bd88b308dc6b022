/*
 * Checks the small helpers of the game data: random draws, validation and parsing of strings,
 * collections, time spans, distances, luck and ranges. The tests are independent and mostly
 * compare fixed inputs with exact results. Random helpers are called many times instead, and the
 * tests look at the set or the frequency of the outcomes.
 */
#include "base/RecordJson.h"
#include "game/battle/targeting/DistanceHelper.h"
#include "game/data/balance/GeneralSettings.h"
#include "game/data/balance/Leagues.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/records/BattleRecords.h"
#include "game/data/records/VillageRecords.h"
#include "game/data/util/ListExtensions.h"
#include "game/data/util/LuckCalculator.h"
#include "game/data/util/Pair.h"
#include "game/data/util/Range.h"
#include "game/data/util/TimeSpanExtensions.h"
#include "game/data/util/ZRRandomUtils.h"
#include "game/data/util/ZRStringUtils.h"

#include <gmock/gmock.h>

namespace ZR_Core::Utils {
namespace {

using testing::ElementsAre;

TEST(ZRRandomUtils, DrawsByWeight) {
    const BXList<WeightRewardDesc> rewards{{.Weight = 3}, {.Weight = 0}, {.Weight = 1}, {.Weight = 5}};
    // The items are told apart by address, so GetRandomWeightIndex has to pass the list's own
    // elements to the predicate and not copies.
    const auto isNotLast = [&](const WeightRewardDesc& reward) { return &reward != &rewards[3]; };
    std::array<int, 4> draws{};
    for (int i = 0; i < 4000; ++i) ++draws.at(ZRRandomUtils::GetRandomWeightIndex(rewards, isNotLast));
    // The last item is filtered out, which leaves a total weight of 3 + 0 + 1 = 4. The first item
    // should get 4000 * 3 / 4 = 3000 draws. The standard deviation is about 27, so a tolerance of
    // 200 practically never fails by chance.
    EXPECT_NEAR(draws[0], 3000, 200);
    EXPECT_EQ(draws[0] + draws[2], 4000);

    const auto isAt = [&](size_t index) {
        return [&, index](const auto& reward) { return &reward == &rewards[index]; };
    };
    // A single allowed item is chosen even if its weight is 0.
    EXPECT_EQ(ZRRandomUtils::GetRandomWeightIndex(rewards, isAt(1)), 1);
    // An empty list gives index 0, which isn't a valid position in it, so callers must check for
    // an empty list first. A list with items of which none is allowed throws instead.
    EXPECT_EQ(ZRRandomUtils::GetRandomWeightIndex(BXList<WeightRewardDesc>(), isAt(0)), 0);
    const auto isNone = [](const auto&) { return false; };
    EXPECT_THROW(ZRRandomUtils::GetRandomWeightIndex(rewards, isNone), base::Exception);
}

TEST(ZRRandomUtils, GivesTheBonusOfALeague) {
    LeagueSettingsDesc league;
    league.Number = 4;
    LeagueReward reward{.Silver = 70};
    reward.MaterialRewards.resize(2);
    reward.MaterialRewards[1].Count = 3;
    reward.RunesRewards.resize(1);
    reward.RunesRewards[0].Count = 2;
    league.RewardsPerVictory.Add(ArenaType::Lindisfarne, reward);
    std::set<MaterialType> types;
    for (int i = 0; i < 100; ++i) {
        const LeagueRewardDesc bonus = ZRRandomUtils::GenerateLeagueBonuses(league, ArenaType::Lindisfarne);
        ASSERT_EQ(bonus.Materials.size(), 1); // the first one has a count of 0, and is left out
        EXPECT_EQ(bonus.Materials[0].Count, 3);
        EXPECT_EQ(bonus.Runes[0].ExtraCount, 0);
        EXPECT_EQ(bonus.Silver, 70);
        // The types are collected over all 100 rounds, since a single draw couldn't show that the
        // type varies.
        types.insert(bonus.Materials[0].Type);
    }
    EXPECT_EQ(types.size(), 3) << "the type of the material is random";
    // A league without an entry for the arena gives an empty bonus, which still carries the
    // league's number.
    league.RewardsPerVictory.Clear();
    const LeagueRewardDesc none = ZRRandomUtils::GenerateLeagueBonuses(league, ArenaType::Lindisfarne);
    EXPECT_TRUE(none.IsEmpty());
    EXPECT_EQ(none.LeagueNumber, 4);
}

TEST(ZRRandomUtils, DrawsWithinBounds) {
    BattleRewardBalanceDesc balance{.MinSilver = 5, .MaxSilver = 7};
    balance.Materials.Add({MaterialQuality::Brilliant, 2, 2});
    std::set<int32_t> silver, dice;
    for (int i = 0; i < 200; ++i) {
        const BattleRewardDesc reward = ZRRandomUtils::RandomizeBattleReward(balance);
        // Both bounds are inclusive. With 200 draws from three values, each of them is practically
        // certain to turn up.
        silver.insert(reward.Silver);
        EXPECT_EQ(reward.Materials[0].Count, 2);
        dice.insert(ZRRandomUtils::ThrowDice(/*minDiceValue*/ 5));
        EXPECT_TRUE(ZRRandomUtils::CheckSuccess(1));
        EXPECT_FALSE(ZRRandomUtils::CheckSuccess(0));
    }
    EXPECT_THAT(silver, ElementsAre(5, 6, 7));
    EXPECT_THAT(dice, ElementsAre(5, 6));
    // Elements are drawn without repetition, so three draws from three elements return each one
    // once, in any order. Asking for more than there are is an error.
    EXPECT_THAT(ZRRandomUtils::GetRandomElements<int32_t>({1, 2, 3}, 3), testing::UnorderedElementsAre(1, 2, 3));
    EXPECT_THROW(ZRRandomUtils::GetRandomElements<int32_t>({1}, 2), BX::Core::AssertionException);
    // This predicate is true for the types to leave out, the opposite of the filter for
    // GetRandomWeightIndex. Fergus is the only type that remains.
    const auto isDisabled = [](CharacterType type) { return type != CharacterType::Fergus; };
    EXPECT_EQ(ZRRandomUtils::GetRandomCharacterType(isDisabled), CharacterType::Fergus);
}

TEST(ZRStringUtils, ChecksPasswords) {
    // Lengths of 6 and 20 are both still allowed. Spaces may stand inside a password but not at
    // its ends, and Cyrillic letters are accepted while an accented Latin letter isn't.
    for (const char* good : {"abcdef", "ab cd_Ёё", "12345678901234567890"})
        EXPECT_TRUE(ZRStringUtils::IsGoodPassword(good)) << good;
    for (const char* bad : {"", "abcde", "123456789012345678901", " abcdef", "abcdef ", "abc-def", "abcdéf"})
        EXPECT_FALSE(ZRStringUtils::IsGoodPassword(bad)) << bad;
}

TEST(ZRStringUtils, ChecksNames) {
    GeneralSettingsDesc settings;
    settings.MaxAccountNameLength = 8;
    // The length is counted in characters, not bytes: the Cyrillic name has exactly 8 characters
    // but takes 15 bytes in UTF-8. The shortest good name has 3 characters.
    for (const char* good : {"Ulf", "Ulf_2 an", "Ёжик щит"})
        EXPECT_TRUE(ZRStringUtils::IsGoodAccountName(good, settings)) << good;
    for (const char* bad : {"", "Ul", "Ulf Ulf Ulf", " Ulf", "Ulf ", "Ulf-2", "Ülfi"})
        EXPECT_FALSE(ZRStringUtils::IsGoodAccountName(bad, settings)) << bad;
}

TEST(ZRStringUtils, ChecksMailAndWebAddresses) {
    for (const char* good : {"ulf@fjord.example", "Ulf.Eir+raid@sub.fjord.example", "o'neil@fjord"})
        EXPECT_TRUE(ZRStringUtils::IsEmail(good)) << good;
    EXPECT_EQ(ZRStringUtils::MayGetFormattedEmail("Ulf@Fjord.example"), "ulf@fjord.example");
    // The final line break has to be refused explicitly, as the end anchor of some regular
    // expressions also matches just before it.
    for (const char* bad : {"", "ulf", "@fjord.example", "ulf@", "ulf@fjord..example", ".ulf@fjord", "ulf @fjord",
                            "ülf@fjord", "ulf@fjord@fjord", "ulf@fjord.example\n"})
        EXPECT_FALSE(ZRStringUtils::IsEmail(bad)) << bad;
    // The scheme may be in upper case. A space is accepted in the path but not in the host.
    for (const char* good : {"http://fjord.example/a.png", "HTTPS://fjord.example", "http://fjord.example/a b"})
        EXPECT_TRUE(ZRStringUtils::IsUrl(good)) << good;
    for (const char* bad : {"", "a.png", "/a.png", "ftp://fjord.example", "http://", "http:/a", "http://a b/"})
        EXPECT_FALSE(ZRStringUtils::IsUrl(bad)) << bad;
}

TEST(ZRStringUtils, ReadsLists) {
    // Empty parts are skipped, so leading and doubled separators don't produce zeros.
    EXPECT_THAT(ZRStringUtils::StringToList<int32_t>(";3;;-4", ';'), ElementsAre(3, -4));
    EXPECT_THAT(ZRStringUtils::StringToList<std::string>("a b", ' '), ElementsAre("a", "b"));
    EXPECT_THAT(ZRStringUtils::StringToList<size_t>("a,bc", ',', [](std::string_view part) { return part.size(); }),
                ElementsAre(1, 2));
    EXPECT_TRUE(ZRStringUtils::StringToList<int32_t>("", ';').empty());
    EXPECT_THROW(ZRStringUtils::StringToList<int32_t>("3;x", ';'), base::FormatException);
}

TEST(ListExtensions, FindsTheMiddle) {
    BXList<int32_t> odd{3, 1, 2}, even{4, 1}, none;
    EXPECT_EQ(ListExtensions::Median(odd), 2);
    // Median sorts the caller's list in place, so its old order is lost. For an even count it
    // averages the two middle values: (1 + 4) / 2 = 2.5.
    EXPECT_THAT(odd, ElementsAre(1, 2, 3));
    EXPECT_EQ(ListExtensions::Median(even), 2.5);
    EXPECT_THROW(ListExtensions::Median(none), base::InvalidOperationException);
}

TEST(CollectionHelpers, HandleListsQueuesAndPairs) {
    EXPECT_EQ(ListExtensions::Get(BXList{7, 8}, 1), 8);
    // An index past the end gives the default value and doesn't throw.
    EXPECT_EQ(ListExtensions::Get(BXList{7, 8}, 2), 0);

    BXDictionary<std::string, BXList<int32_t>> lists;
    for (const int32_t value : {3, 4, 3}) GenericExtensions::Insert(lists, std::string("a"), value);
    // Insert creates the list for a new key, and Remove takes out just the first match: 3, 4, 3
    // becomes 4, 3.
    GenericExtensions::Remove(lists, std::string("a"), 3);
    EXPECT_THAT(lists["a"], ElementsAre(4, 3));
    // Values are taken from the front until the list is empty, and after that the result is an
    // empty optional.
    for (const auto& value : {std::optional(4), std::optional(3), std::optional<int32_t>()})
        EXPECT_EQ(GenericExtensions::TryRemoveValue(lists, std::string("a")), value);

    std::string log;
    std::queue<std::function<void()>> actions;
    // This action queues another one while the queue is being executed. ExecuteAll has to continue
    // until nothing is left, so the late action still runs, after the one that was already
    // waiting.
    actions.push([&] { actions.push([&] { log += "b"; }); });
    actions.push([&] { log += "a"; });
    QueueExtensions::ExecuteAll(actions);
    EXPECT_EQ(log, "ab");

    const Pair<std::string, int32_t> pair("a", 1);
    EXPECT_EQ(pair.ToString(), "[a, 1]");
    EXPECT_EQ(base::ToJson(pair, base::CompactJson), R"({"m_key":"a","m_value":1})");
}

/// The order of equal items changes, but always in the same way.
TEST(SortExtensions, SortsLikeTheServers) {
    BXList<std::string> words{"b1", "a1", "b2", "a2", "c", "b3"};
    // Only the first letters are compared, so the digits show what happens to equal items: b1, b2,
    // b3 end up as b2, b1, b3. A stable sort would keep b1 in front, so another algorithm can't
    // simply replace this one.
    SortExtensions::SyncSort(words, [](const std::string& a, const std::string& b) { return a[0] - b[0]; });
    EXPECT_THAT(words, ElementsAre("a1", "a2", "b2", "b1", "b3", "c"));
}

TEST(TimeSpanExtensions, KeepsTheLargestUnits) {
    const auto time = [](int32_t hours, int32_t minutes, int32_t seconds) {
        return base::TimeSpan(hours, minutes, seconds);
    };
    EXPECT_EQ(TimeSpanExtensions::Floor(time(24, 5, 30), 2), time(24, 0, 0)); // 1 day and 0 hours
    EXPECT_EQ(TimeSpanExtensions::Floor(time(24, 5, 30), 3), time(24, 5, 0));
    EXPECT_EQ(TimeSpanExtensions::Floor(time(2, 10, 15), 2), time(2, 10, 0));
    // The second argument is the number of units to keep, counted from the largest one that isn't
    // zero. Here hours and minutes stay, and the remaining 15 seconds raise the minutes from 10 to
    // 11.
    EXPECT_EQ(TimeSpanExtensions::Ceilling(time(2, 10, 15), 2), time(2, 11, 0));
    EXPECT_EQ(TimeSpanExtensions::Ceilling(time(1, 0, 20), 2), time(1, 0, 0)); // 0 minutes aren't rounded up
    // Rounding up carries into the next unit: 59 minutes become 60, which is a full hour.
    EXPECT_EQ(TimeSpanExtensions::Ceilling(time(1, 59, 1), 2), time(2, 0, 0));
    EXPECT_EQ(TimeSpanExtensions::Ceilling(time(0, 0, 20), 1), time(0, 0, 20));
}

TEST(DistanceHelper, OnlyCompareDistanceIncludesTheHeight) {
    // The heights 9 and 2 are ignored: the differences of 3 and 4 in x and z give 5.
    EXPECT_EQ(DistanceHelper::CalcDist({1, 9, 1}, {4, 2, 5}), 5);
    // The result is the sign of the distance minus the limit. The height counts here, so 3 and 4
    // give exactly 5 and the result is 0.
    EXPECT_EQ(DistanceHelper::CompareDistance({0, 0, 0}, {3, 4, 0}, 5), 0);
    EXPECT_EQ(DistanceHelper::CompareDistance({0, 0, 0}, {3, 5, 0}, 5), 1);
    EXPECT_EQ(DistanceHelper::CompareDistance({0, 0, 0}, {3, 3, 0}, 5), -1);
}

TEST(LuckCalculator, GoesFromZeroToAHundred) {
    const auto dice = [](int32_t value) {
        return CharacterLevelUpDesc{
            .HealthDiceValue = value, .DamageDiceValue = value, .Ability1DiceValue = value, .Ability2DiceValue = value};
    };
    EXPECT_EQ(LuckCalculator::GetLuckForCharacter({}), 0);
    // A dice value of 6 is worth 100, 1 is worth 0 and 2 is worth 20, so a 6 and a 1 average 50.
    EXPECT_EQ(LuckCalculator::GetLuckForCharacter({dice(6), dice(1)}), 50);
    BXDictionary<int32_t, BXList<CharacterLevelUpDesc>> squad;
    squad.Add(1, {dice(6)});
    squad.Add(2, {dice(1)});
    squad.Add(3, {dice(2)});
    squad.Add(4, {dice(6)});
    // The average of 100 and 20. Characters without any luck don't count.
    EXPECT_EQ(LuckCalculator::GetLuckForSquad(squad, [](int32_t id) { return id != 4; }), 60);

    RaidProgressDesc raid;
    EXPECT_EQ(LuckCalculator::GetLuckForRaid(raid), 0);
    // The share for the second character is (88 - 8) / (168 - 8) = 0.5. Unlike in a squad, a
    // character with zero luck stays in the average.
    raid.RaidCharacters = {{.Level = 1, .HealthIncrement = 3}, {.Level = 3, .HealthIncrement = 88}};
    // The average of 0 (no level-ups) and 50: two level-ups add between 8 and 168 points, and 88 is halfway.
    EXPECT_EQ(LuckCalculator::GetLuckForRaid(raid), 25);
}

TEST(Range, CanBePrintedAddedAndChangedButNeverInverted) {
    EXPECT_EQ(Range(3, 5).ToString(), "3-5");
    EXPECT_EQ(Range(4, 4).ToString(), "4");
    EXPECT_EQ(Range(1, 2) + Range(3, 4), Range(4, 6));
    // An empty argument keeps the old bound. The new pair is checked like that of the constructor,
    // so With can't create an inverted range either.
    EXPECT_EQ(Range(3, 5).With(4, {}), Range(4, 5));
    EXPECT_EQ(base::ToJson(Range(3, 5), base::CompactJson), R"({"Min":3,"Max":5})");
    EXPECT_EQ(base::FromJson<Range>(R"({"Min":3,"Max":5})"), Range(3, 5));
    EXPECT_THROW(Range(2, 1), base::ArgumentException);
    EXPECT_THROW(Range(3, 5).With({}, 2), base::ArgumentException);
    EXPECT_THROW(base::FromJson<Range>(R"({"Min":2,"Max":1})"), base::Exception);
}

}
}
