/*
 * Tests the counters kept for a player: their size in bytes, the rules for increasing them, what a
 * finished battle adds and how characters, effects and arenas map to counters. Battles and
 * additions change the plain counters, and UpdateTotal then derives percentages, averages and
 * favourites from them, so it has to run after those changes. Each test builds its own records and
 * leaves nothing behind for the next.
 */
#include "game/data/records/Statistics.h"

#include "base/BinaryWriter.h"
#include "base/Errors.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/kinds/EffectTypes.h"

#include <gtest/gtest.h>

namespace ZR_Core {
namespace {

using enum StatisticsActionType;

TEST(Statistics, AreWrittenAsTheAccountTheCountersAndTheGlyphs) {
    base::BinaryWriter writer;
    writer.Write(PlayerStatisticDesc(7));
    // Skips the account's 4 bytes and 138 counters of 8 bytes, 1108 bytes in all. The glyphs
    // follow as text, so adding a counter moves their start.
    const auto glyphs = base::AsText(writer.Written().subspan(4 + 138 * 8));
    EXPECT_NE(glyphs.find("TotalUsedGlyphsByEffect"), std::string_view::npos);
    // Without this, the size below would include the first record.
    writer.Clear();
    writer.Write(PlayerVillageStatisticDesc());
    // The village record ends after its 16 counters, at 132 bytes.
    EXPECT_EQ(writer.Size(), 4u + 16 * 8);
}

TEST(Statistics, RejectNegativeIncreasesAndOverflows) {
    PlayerStatisticDesc statistic;
    statistic.Add({{TotalKills, 5}});
    // The smallest int64_t has no positive counterpart, so a check that negates the value would
    // overflow.
    for (const int64_t decrease : {int64_t{-3}, std::numeric_limits<int64_t>::min()})
        EXPECT_THROW(statistic.IncreaseStatisticValue(TotalKills, decrease), base::ArgumentException);
    // The counter already holds 5, so the sum doesn't fit into an int64_t.
    EXPECT_THROW(statistic.IncreaseStatisticValue(TotalKills, std::numeric_limits<int64_t>::max()),
                 base::OverflowException);
    // A refused increase leaves the counter as it was.
    EXPECT_EQ(statistic.GetStatisticValue(TotalKills), 5);
}

TEST(Statistics, ADefeatEndsTheWinStreak) {
    PlayerStatisticDesc total;
    // A 1 for the win streak is added like for other counters, so two wins give 2.
    for (int battle = 0; battle < 2; ++battle) total.Add({{TotalBattleWins, 1}, {TotalBattleWinsInARow, 1}});
    EXPECT_EQ(total.GetStatisticValue(TotalBattleWinsInARow), 2);
    // A 0 for the win streak resets it to 0, where plain addition would leave it at 2.
    total.Add({{TotalBattleLosses, 1}, {TotalBattleWinsInARow, 0}});
    EXPECT_EQ(total.GetStatisticValue(TotalBattleWinsInARow), 0);
}

TEST(Statistics, CountABattleAtItsEnd) {
    PlayerStatisticDesc battle, parisBattle;
    // The expected counters follow from these values: the duration 61.9 is cut to 61, the
    // materials add up to 3 + 4 = 7 and the glyphs to 2 + 1 = 3. No leather was robbed, so its
    // counter stays at 0.
    battle.UpdateBattleEnded({.IsWon = true,
                              .ArenaType = ArenaType::Nemeton,
                              .Duration = 61.9f,
                              .RobbedMaterials = {{MaterialType::Wood, 3}, {MaterialType::Metal, 4}},
                              .UsedGlyphs = {{CharacterEffectType::Life01, 2}, {CharacterEffectType::Wind01, 1}}});
    for (const auto& [counter, count] : {std::pair{TotalBattles, 1},
                                         {TotalBattleWins, 1},
                                         {TotalBattleWinsInARow, 1},
                                         {TotalBattleWinsToNil, 0},
                                         {TotalTimeInGame, 61},
                                         {TotalRobbedMaterials, 7},
                                         {TotalRoberedLeather, 0},
                                         {TotalUsedGlyphs, 3}})
        EXPECT_EQ(battle.GetStatisticValue(counter), count) << base::EnumText(counter);
    EXPECT_EQ(battle.GetTotalBattlesAtArena(ArenaType::Nemeton), 1);
    // Besides the total of 3, the uses are counted for each effect.
    EXPECT_EQ(battle.StatisticsDesc.TotalUsedGlyphsByEffect[CharacterEffectType::Life01], 2);
    // Paris has no counters.
    EXPECT_THROW(parisBattle.UpdateBattleEnded({.ArenaType = ArenaType::Paris}), base::ArgumentException);
}

TEST(Statistics, CalculateDerivedValues) {
    PlayerStatisticDesc statistic;
    // There are no battles yet, so the percentage of wins must come out as 0 without a division by
    // zero. The favourites fall back to defaults, stored as numbers like the other counters.
    statistic.UpdateTotal(/*maxDamagePerBattle*/ 0, /*maxTrophiesPerBattle*/ 0, /*maxValorPerBattle*/ 0);
    EXPECT_EQ(statistic.GetStatisticValue(TotalLikeAbility), 7);   // the favourite: by default TrippleHit
    EXPECT_EQ(statistic.GetStatisticValue(TotalLikeCharacter), 4); // the favourite: by default Axefighter
    EXPECT_EQ(statistic.GetStatisticValue(TotalPercentOfWins), 0);

    statistic.Add({{TotalBattles, 3},
                   {TotalBattleWins, 2},
                   {TotalValorReceived, 10},
                   {TotalUsedCounterblow, 5},
                   {TotalUsedCrownHit, 5},
                   {TotalPlayedWitch, 1},
                   {TotalMaxDamagePerBattle, 80}});
    statistic.UpdateTotal(70, 0, 0); // the new maximum damage is below the previous one
    // Fractions are dropped: 2 wins in 3 battles are 66.67 percent and give 66, and 10 valor in 3
    // battles gives 3.
    EXPECT_EQ(statistic.GetStatisticValue(TotalPercentOfWins), 66);
    EXPECT_EQ(statistic.GetStatisticValue(TotalAverageValorPerBattle), 3);
    // A maximum can rise but not fall, so 80 stays when 70 is passed.
    EXPECT_EQ(statistic.GetStatisticValue(TotalMaxDamagePerBattle), 80);
    EXPECT_EQ(statistic.GetLikeAbility(), CharacterEffectType::CrownHit); // of equals, the first in the enumeration
    // A single battle is enough to replace the default, since the other characters have none.
    EXPECT_EQ(statistic.GetLikeCharacter(), CharacterViewType::Witch);
}

TEST(Statistics, BelongToGroupsAndAbilities) {
    // The group is an indexed list of 20 counters, so 19 is the last index.
    const auto kills = CountersOf(StatisticGroup::TotalKillsAll);
    EXPECT_EQ(kills.Count(), 20);
    EXPECT_EQ(kills[19], TotalKilledGalvins);
    // The effect and its counter are spelled differently, so they can't be matched by name.
    EXPECT_EQ(ToTotalUsedStatistics(CharacterEffectType::ValiantSpirit), TotalUsedValianceSpirit);
    // These have no counters.
    EXPECT_THROW(ToTotalUsedStatistics(CharacterEffectType::AccelerationEagerness), base::ArgumentOutOfRangeException);
    EXPECT_THROW(ToTotalPlayedStatistics(CharacterViewType::Lancelot), base::ArgumentOutOfRangeException);
    // Reading a counter that doesn't exist throws too, so that it can't be mistaken for a count of
    // zero.
    EXPECT_THROW(PlayerStatisticDesc().GetTotalBattlesAtArena(ArenaType::Paris), base::ArgumentOutOfRangeException);
}

}
}
