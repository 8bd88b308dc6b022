/*
 * Checks the lookups of the balance manager, from levels and leagues to prices and battle
 * settings, against small JSON tables written in the tests. Balance.Load fills the one shared
 * manager, so it has to run before the lookups that need its tables. Many inputs lie on a
 * boundary, between two rows or beyond the last one, where the results are easiest to get wrong.
 * The tests also pin down how a lookup reports a missing entry, since some throw, some return an
 * empty result and others return 0 or -1. Lookups that depend on the date run under a manual
 * clock.
 */
#include "TestBalance.h"
#include "base/Errors.h"
#include "base/ManualClock.h"
#include "core/diagnostics/Assert.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/kinds/EffectTypes.h"

#include <gmock/gmock.h>

namespace ZR_Core::Managers {
namespace {

using BX::Core::AssertionException;
using testing::ElementsAre;

// GoogleTest builds a new fixture for each test, but Manager refers to the process-wide instance.
// What a test loads through Balance is what it then sees through Manager.
struct LookupsTest : testing::Test {
    TestBalance Balance;
    const BalanceManager& Manager = BalanceManager::Instance();
};

TEST_F(LookupsTest, FindLevelsByTheirRequirements) {
    // Level 3 is listed before level 2 on purpose: the lookups by valor must not depend on the
    // order of the rows.
    Balance.Load({{"character_levels", R"([{"Level":1,"NeededValor":10},{"Level":3,"NeededValor":250},
                                           {"Level":2,"NeededValor":100}])"},
                  {"player_levels", R"([{"Level":1},{"Level":2,"NeededPoints":50},{"Level":3,"NeededPoints":120}])"},
                  {"ranks", R"([{"ID":5,"MinLevel":1},{"ID":6,"MinLevel":10},{"ID":7,"MinLevel":20}])"}});
    // The result is the highest level whose NeededValor is reached: 99 is still level 1, and 100
    // is level 2. A valor of 5 is below even the first requirement of 10 and gives level 1 all the
    // same.
    for (const auto& [valor, level] : std::map<int, int>{{5, 1}, {99, 1}, {100, 2}, {1000, 3}})
        EXPECT_EQ(Manager.GetCharacterLevelByValor(valor), level) << valor;
    EXPECT_EQ(Manager.MaxCharacterlevel(), 3);
    EXPECT_EQ(Manager.GetCharacterValorByLevel(3), 250);
    // The two lookups differ for an unknown level: this one throws, and the one ending in
    // OrDefault returns an empty result.
    EXPECT_THROW(Manager.GetCharacterValorByLevel(4), base::Exception);
    EXPECT_FALSE(Manager.GetCharacterLevelDescOrDefault(4));

    EXPECT_EQ(Manager.GetPlayerLevelDescByPoints(60)->Level, 2);
    EXPECT_EQ(Manager.GetBottomValorBoundByPlayerLevel(2), 50);
    // The top bound is one point below the start of the next level: 120 - 1 = 119.
    EXPECT_EQ(Manager.GetTopValorBoundByPlayerLevel(2), 119);
    EXPECT_EQ(Manager.GetTopValorBoundByPlayerLevel(3), 120); // the last level has no end, so this is its beginning
    EXPECT_THROW(Manager.GetTopValorBoundByPlayerLevel(4), base::ArgumentException);
    EXPECT_EQ(Manager.GetPlayerNextLevel(2), 3);
    // -1 means that there is no further level.
    EXPECT_EQ(Manager.GetPlayerNextLevel(3), -1);

    // The rank is the last one whose MinLevel is reached, so level 9 still has rank 5. Level 0 is
    // below the first MinLevel and gives 0, which is no rank's ID.
    for (const auto& [level, rank] : std::map<int, int>{{0, 0}, {9, 5}, {20, 7}})
        EXPECT_EQ(Manager.GetRankByLevel(level), rank) << level;
}

TEST_F(LookupsTest, ConvertVIPPointsToStatusesAndBenefits) {
    Balance.Load({{"vip_status", R"([{"VIPStatus":"Karl","VIPPointsCount":10,"RethrowDecesCount":1},
                                     {"VIPStatus":"Stiresman","VIPPointsCount":100,"PremiumModifier":-1}])"},
                  {"general_settings", R"([{"PremiumValorModifier":1.5,"PremiumSilverModifier":1.25,
                                            "ThrowDicesCostMultiplier":2,"MaxThrowDicesAttemptsCountPaidOrdinary":3}])"}});
    // Karl starts at 10 points. Fewer points than the first status needs are an error here, not a
    // status of their own.
    EXPECT_THROW(Manager.GetVIPStatusByVIPPoints(5), AssertionException);
    EXPECT_EQ(Manager.GetVIPStatusByVIPPoints(99), VIPStatus::Karl);
    EXPECT_EQ(Manager.TryGetNextVIPStatusDescByVIPPoints(99)->VIPStatus, VIPStatus::Stiresman);
    // At 100 points the last status is reached, so there is no next one.
    EXPECT_FALSE(Manager.TryGetNextVIPStatusDescByVIPPoints(100));

    // 2.5 and 3.5 are rounded to the even number.
    EXPECT_EQ(Manager.GetPremiumBonusForValorValue(5, /*playerVIPPoints*/ 10), 2);
    // The bonus is just the part above the normal value: 7 * (1.5 - 1) = 3.5, which becomes 4. For
    // silver below, 10 * (1.25 - 1) = 2.5 becomes 2.
    EXPECT_EQ(Manager.GetPremiumBonusForValorValue(7, /*playerVIPPoints*/ 10), 4);
    EXPECT_EQ(Manager.GetPremiumBonusForSilverValue(10, /*playerVIPPoints*/ 10), 2);
    // Stiresman has a negative modifier.
    EXPECT_THROW(Manager.GetPremiumBonusForValorValue(10, /*playerVIPPoints*/ 100), base::Exception);

    // By the attempts that are left: the first one is free, and each further one costs twice as much.
    for (const auto& [left, cost] : std::map<int, int>{{5, 0}, {4, 10}, {3, 20}, {2, 40}})
        EXPECT_EQ(Manager.GetThrowDicesCost(left, CharacterViewType::Swordsman, /*cost*/ 10, /*vipPoints*/ 10), cost)
            << left;
}

/// League 10 is the lowest. There are no others between it and league 2 here.
TEST_F(LookupsTest, FindLeagues) {
    // Leagues 2 and 1 share the highest bound, 300, which makes the choice of the legendary league
    // a tie. League 1 alone has battle settings.
    Balance.Load({{"league", R"([{"NewPlayerBattles":[{"Number":0,"Starting Battles":{"MaxCount":5}}],
        "LeaguesSettings":[{"Number":10,"Trophies":{"MaxCount":100},"Metascore":{"MaxCount":50}},
                           {"Number":2,"Trophies":{"MinCount":100,"MaxCount":300}},
                           {"Number":1,"Trophies":{"MinCount":300,"MaxCount":300},"BattleSettings":{"BotDifficulty":[9]}}]}])"}});
    EXPECT_EQ(Manager.LegendaryLeague->Number, 2); // the first league with the highest bound
    EXPECT_TRUE(Manager.GetLeagueSettings(2)->IsLegendary());
    EXPECT_FALSE(Manager.GetLeagueSettings(1)->IsLegendary());

    // MaxCount is exclusive: with a limit of 5, a player with 4 battles is a novice and one with 5
    // isn't.
    EXPECT_TRUE(Manager.IsPlayerNovice(4));
    EXPECT_FALSE(Manager.IsPlayerNovice(5));
    // A novice is in league 0 whatever the trophies are; 200 would otherwise mean league 2.
    EXPECT_EQ(Manager.GetLeagueNumber(/*countOfBattles*/ 4, /*trophies*/ 200), 0);
    // A lower bound belongs to its league and an upper one doesn't, so 99 gives league 10 and 100
    // gives league 2. Trophies beyond all the bounds, such as 5000, lead to the legendary league
    // 2, not to league 1.
    for (const auto& [trophies, number] : std::map<int, int>{{0, 10}, {99, 10}, {100, 2}, {5000, 2}})
        EXPECT_EQ(Manager.GetLeagueNumber(5, trophies), number) << trophies;
    EXPECT_EQ(Manager.GetLeagueNumberByMetascore(49), 10);
    // 50 is already outside league 10, and it leads to league 2 although that row has no bounds
    // for the metascore.
    EXPECT_EQ(Manager.GetLeagueNumberByMetascore(50), 2);
    EXPECT_THROW(Manager.GetLeagueNumber(-1), AssertionException);

    const auto next = [this](int32_t number) {
        const auto league = Manager.GetNextLeagueSettings(*Manager.GetLeagueSettingsByNumber(number));
        return league ? league->Number : -1;
    };
    // Leagues improve as their numbers fall, and novices go from 0 to 10. League 10 has no next
    // one because league 9 isn't in the table: the search doesn't skip ahead to league 2. League 1
    // is the end.
    EXPECT_THAT((std::array{next(0), next(10), next(2), next(1)}), ElementsAre(10, -1, 1, -1));
    EXPECT_EQ(Manager.GetPrevLeagueSettings(*Manager.GetLeagueSettings(1))->Number, 2);
    EXPECT_EQ(Manager.GetBattleLevel(1)->BotDifficulty[0], 9);
    EXPECT_THROW(Manager.GetBattleLevel(3), AssertionException);
    EXPECT_TRUE(Manager.ShouldUseSingleCharacterSlot(4));
}

TEST_F(LookupsTest, LimitCharactersByTheDrakkar) {
    // This has to come before Load, as it checks the error for a balance without drakkars.
    EXPECT_THROW(Manager.CharacterMaxLevel(), base::InvalidOperationException);
    Balance.Load({{"drakkars", R"([{"Level":1,"MaxCharacterLevel":10},{"Level":2,"MaxCharacterLevel":20},
                                   {"Level":3,"MaxCharacterLevel":30}])"}});
    EXPECT_EQ(Manager.CharacterMaxLevel(), 30);
    // The first level has no previous one, so its own limit of 10 applies.
    EXPECT_EQ(Manager.GetCharacterMaxLevelToHire(1), 10);
    EXPECT_EQ(Manager.GetCharacterMaxLevelToHire(3), 20); // the limit of the previous level
    // A drakkar of level 2 allows characters up to level 20: from 19 there is room for one more
    // level, from 20 there is none.
    EXPECT_TRUE(Manager.CanCharacterIncreaseLevel(19, 2));
    EXPECT_FALSE(Manager.CanCharacterIncreaseLevel(20, 2));
    EXPECT_FALSE(Manager.IsCharacterMaxLevel(20, 2)); // a better ship allows more
    EXPECT_TRUE(Manager.IsCharacterMaxLevel(30, 3));
    EXPECT_THROW(Manager.GetCharacterMaxLevelByDrakar(4), base::KeyNotFoundException);
}

TEST_F(LookupsTest, GiveCharactersTheirRecordsAndAbilities) {
    // "Number" stands for no weapon.
    Balance.Load(
        {{"characters", R"([{"CharacterType":"Lancelot","BaseHealth":90,"RightWeaponType":"Sword",
                                      "LeftWeaponType":"Number"}])"},
         {"abilities", R"([{"AbilityType":"Stunning","Level":1,"Cooldown":10},
                                    {"AbilityType":"Stunning","Level":2,"Cooldown":9.5}])"},
         {"character_levels", R"([{"Level":1,"NeededValor":3}])"},
         {"general_settings", R"([{"PremiumCharactersCost":{"Rurik":{"CostByLevel":[{"Level":5,"Cost":70}]}}}])"}});
    // The records are kept by character type, so the view type Lancelot02 finds the row of
    // Lancelot.
    EXPECT_EQ(Manager.GetCharacterBalance(CharacterViewType::Lancelot02)->BaseHealth, 90);
    EXPECT_THROW(Manager.GetCharacterBalance(CharacterViewType::Priest), base::KeyNotFoundException);
    EXPECT_TRUE(Manager.IsCharacterHasWeaponSlot(CharacterViewType::Lancelot, CharacterSlotType::RightWeapon));
    EXPECT_FALSE(Manager.IsCharacterHasWeaponSlot(CharacterViewType::Lancelot, CharacterSlotType::LeftWeapon));
    // A helmet isn't held in a hand. Asking about such a slot is an error, unlike asking about an
    // empty hand, which gives false.
    EXPECT_THROW(Manager.IsCharacterHasWeaponSlot(CharacterViewType::Lancelot, CharacterSlotType::Helmet),
                 base::Exception);

    // The table ends at level 2, so level 4 continues the step between the two rows: 10 + 3 * (9.5
    // - 10) = 8.5. Floats hold these values exactly, which allows the plain comparison.
    const auto ability = Manager.GetAbility(CharacterEffectType::Stunning, 4);
    EXPECT_EQ(ability->Cooldown, 8.5f);                                       // calculated from levels 1 and 2
    EXPECT_EQ(Manager.GetAbility(CharacterEffectType::Stunning, 4), ability); // the same record, from the cache
    EXPECT_THROW(Manager.GetAbility(CharacterEffectType::Parry, 1), base::KeyNotFoundException);

    // The valor is the one that level 1 needs. Priest has no row in the characters table, and
    // generating the character doesn't require one.
    EXPECT_EQ(Manager.GenerateNPCCharacter(CharacterViewType::Priest).Valor, 3);
    EXPECT_EQ(Manager.GetCharacterName(CharacterType::Rurik), "Rurik");
    EXPECT_EQ(Manager.GetPremiumCharacterBuyCost(5, PremiumCharacterType::Rurik), 70);
    // The cost needs an entry for exactly this level; the one for level 5 isn't used for level 6.
    EXPECT_THROW(Manager.GetPremiumCharacterBuyCost(6, PremiumCharacterType::Rurik), base::Exception);
}

TEST_F(LookupsTest, ChooseRecipes) {
    // Recipes 1 and 2 are equal default items of rank 0, so a choice between them is a tie, which
    // the first one wins. Recipes 3 and 4 share rank 2, and the maximum of 8 makes the latter
    // better. Recipe 5 is the one with crafting costs and times.
    Balance.Load(
        {{"recipes", R"([
        {"ID":1,"DefaultItem":true,"CharacterViewTypes":"Swordsman","ItemType":"RightWeapon","MinStatModifierValue":5},
        {"ID":2,"DefaultItem":true,"CharacterViewTypes":"Swordsman","ItemType":"RightWeapon","MinStatModifierValue":5},
        {"ID":3,"CharacterViewTypes":"Swordsman","ItemType":"RightWeapon","Rank":2,"MaxStatModifierValue":7},
        {"ID":4,"CharacterViewTypes":"Swordsman","ItemType":"RightWeapon","Rank":2,"MaxStatModifierValue":8},
        {"ID":5,"CharacterViewTypes":"Swordsman","ItemType":"AnyHandWeapon","Rank":3,"CraftingType":"Large"}])"},
         {"equipment_crafting_desc", R"([{"CraftingType":"Large","CraftingCostByRank":{"3":999},
                      "CraftingTimeByRank":{"3":{"CraftingTimeByQuality":{"Ordinary":1000}}}}])"},
         {"general_settings", R"([{"ReforgingCraftingTimeModifier":0.55,"ReforgingCraftingCostModifier":0.55}])"}});
    EXPECT_THROW(Manager.GetCraftingRecipe(1), base::Exception); // default items can't be forged
    const RecipeDesc& large = *Manager.GetCraftingRecipe(5);
    EXPECT_EQ(Manager.GetCraftingTime(large, MaterialQuality::Ordinary, /*reforging*/ false), 1000);
    EXPECT_EQ(Manager.GetCraftingTime(large, MaterialQuality::Ordinary, /*reforging*/ true), 550);
    // 999 * 0.55 = 549.45, which gives 549.
    EXPECT_EQ(Manager.GetCraftingCost(large, /*reforging*/ true), 549);
    // The table has a time for Ordinary alone, and a missing quality throws instead of counting as
    // 0.
    EXPECT_THROW(Manager.GetCraftingTime(large, MaterialQuality::Trash, /*reforging*/ false),
                 base::KeyNotFoundException);

    const auto idsOf = [](const BalanceList<RecipeDesc>& recipes) {
        return recipes.ConvertAll([](const auto& recipe) { return recipe->ID; });
    };
    // The best recipes of ranks 0 and 2.
    EXPECT_EQ(idsOf(Manager.GetBestEquipPrevRanks(*Manager.AllRecipes[3])), (BXList<int32_t>{1, 4}));
    // Recipes 1 and 2 have a low enough rank but are default items, which can't be crafted, and
    // recipe 5 has rank 3.
    EXPECT_EQ(idsOf(Manager.GetCraftingRecipesLowerOrEqualRank(2)), (BXList<int32_t>{3, 4}));

    const auto generate = [this](EquipmentItemType type, int32_t rank, int32_t maxRankGap) {
        return Manager.GenerateEqupmentItemType(CharacterViewType::Swordsman, type, rank, maxRankGap);
    };
    EXPECT_EQ(generate(EquipmentItemType::RightWeapon, 3, 0), 5); // fits either hand
    // 0 stands for no matching recipe. No recipe makes a helmet, so even a gap of 3 ranks doesn't
    // help.
    EXPECT_EQ(generate(EquipmentItemType::Helmet, 3, 3), 0);
    // With a gap of 0 the recipe must have rank 1 itself, and there is none.
    EXPECT_EQ(generate(EquipmentItemType::RightWeapon, 1, 0), 0);

    GreatHallCharacterGenerationBalanceDesc hall;
    // The quality is drawn by weight. With a single weight the draw has one possible outcome, so
    // the test can expect Brilliant.
    hall.MaterialQualityWeights.Add(MaterialQuality::Brilliant, 1);
    const auto item =
        Manager.GenerateDefaultEquipmentItem(CharacterViewType::Swordsman, CharacterSlotType::RightWeapon, hall);
    // Of the equal default recipes 1 and 2, the first is taken.
    EXPECT_EQ(item->BalanceID, 1);
    EXPECT_EQ(item->MainMaterial, MaterialQuality::Brilliant);
    EXPECT_THROW(Manager.GenerateDefaultEquipmentItem(CharacterViewType::Swordsman, CharacterSlotType::Chest, hall),
                 base::Exception);
    EXPECT_TRUE(Manager.CanEquipItem(*item, CharacterType::Swordsman));
    // Recipe 1 names just the Swordsman in its CharacterViewTypes.
    EXPECT_FALSE(Manager.CanEquipItem(*item, CharacterType::Spearman));
}

TEST_F(LookupsTest, CountItemBonusesAndRefunds) {
    Balance.Load({{"recipes", R"([{"ID":1,"MinStatModifierValue":10,"MaxStatModifierValue":30,
                                   "Materials":[{"Quality":"Any","Count":3},{"Quality":"Ordinary","Count":1}]}])"},
                  {"runes_count", R"([{"Activity":"Passive","Counts":{"Ordinary":10,"Special":0}}])"},
                  {"general_settings", R"([{"ReturningRunePercent":25}])"}});
    EquipmentItemDesc sword, axe;
    // Both items use the same recipe but are separate objects, which the cases with One below
    // depend on.
    sword.BalanceID = axe.BalanceID = 1;
    const int32_t bonus = Manager.GetBonus(sword, EquipmentItemBonusType::Damage);
    // The amount itself isn't fixed here; the checks below compare with it, so they hold for
    // whatever positive value the recipe yields.
    EXPECT_GT(bonus, 0);
    EXPECT_EQ(Manager.GetBonus(sword, EquipmentItemBonusType::Health), 0);
    const auto getDamageBonus = [&](const EquipmentItemDesc& right, WeaponCountType count) {
        return Manager.GetBonus(sword, right, count, EquipmentItemBonusType::Damage);
    };
    EXPECT_EQ(getDamageBonus(sword, WeaponCountType::One), bonus); // a two-handed weapon is in both slots
    // With Two, the same item in both slots counts twice. With One it counts once, unless the
    // other slot has a different item, as with the axe.
    EXPECT_EQ(getDamageBonus(sword, WeaponCountType::Two), 2 * bonus);
    EXPECT_EQ(getDamageBonus(axe, WeaponCountType::One), 2 * bonus);

    // Half of the 3 pieces of any quality is 1.5 and gives 2, returned in the item's main
    // material, Brilliant. Half of the single Ordinary piece is 0.5 and gives 1. Halves go up
    // here, unlike in the premium bonuses, which round to even.
    const auto returned = Manager.GetReturnedMaterialsFromEquipmentItem(
        *Manager.AllRecipes[1], MaterialQuality::Brilliant, /*returnPercentage*/ 50);
    ASSERT_EQ(returned.size(), 2u);
    EXPECT_EQ(returned[0].Quality, MaterialQuality::Brilliant);
    EXPECT_EQ(returned[0].Count, 2);
    EXPECT_EQ(returned[1].Count, 1);
    // At 0 percent the list is empty; it doesn't keep entries with a count of 0.
    EXPECT_TRUE(
        Manager.GetReturnedMaterialsFromEquipmentItem(*Manager.AllRecipes[1], {}, /*returnPercentage*/ 0).empty());

    const auto runes = Manager.GetReturnedRunesFromGlyph(GlyphActivity::Passive);
    // A quarter of 10 runes is 2.5 and gives 3. The rune with a count of 0 keeps its entry here,
    // hence the size of 2.
    EXPECT_EQ(runes.size(), 2u);
    EXPECT_EQ(runes[0].Count, 3);
}

TEST_F(LookupsTest, DescribeGlyphs) {
    // The ID is listed twice on purpose. The first entry wins: the glyph appears once in
    // GlyphTypes and has the cooldown of 12.5.
    Balance.Load({{"glyphs_balance_desc", R"([{"GlyphsActivityBalanceDesc":{"Active":{"CraftCost":7,
        "Glyphs":[{"ID":"Life01","ShrineLevelNeeded":2,"Cooldown":12.5},{"ID":"Life01"}]}}}])"}});
    EXPECT_EQ(Manager.GlyphTypes[GlyphActivity::Active], BXList<CharacterEffectType>{CharacterEffectType::Life01});
    EXPECT_EQ(Manager.GetGlyphCooldown(CharacterEffectType::Life01), 12.5f);
    EXPECT_TRUE(Manager.IsGlyphAvailable(*Manager.GetGlyphType(CharacterEffectType::Life01), 2));
    // ShrineLevelNeeded is inclusive: a shrine of level 2 is enough, and one of level 1 isn't.
    EXPECT_FALSE(Manager.IsGlyphAvailable(*Manager.GetGlyphType(CharacterEffectType::Life01), 1));
    EXPECT_EQ(Manager.GetGlyphEffect(CharacterEffectType::Life01, 3)->CharacterEffectType, CharacterEffectType::Life01);
    EXPECT_EQ(Manager.GetGlyphCraftCost(GlyphActivity::Active), 7);
    // The exception tells which part is missing: here the activity has its glyphs but not this
    // one, and below the whole activity is absent.
    EXPECT_THROW(Manager.GetGlyphType(CharacterEffectType::Life02), base::ArgumentOutOfRangeException);
    EXPECT_THROW(Manager.GetGlyphType(CharacterEffectType::Shield),
                 base::KeyNotFoundException); // this balance has no passive glyphs
}

TEST_F(LookupsTest, PriceTimeAndMoney) {
    // The rows aren't sorted by EndTime, so the lookup can't rely on their order.
    Balance.Load({{"time_costs", R"([{"TimeType":"Upgrade","EndTime":3600,"Cost":10},
                                     {"TimeType":"Upgrade","EndTime":60,"Cost":1},
                                     {"TimeType":"Upgrade","EndTime":86400,"Cost":100}])"},
                  {"resource_conversion_rates", R"([{"ResourceConversionPair":"SilverForGold",
                       "PiecewiseLinearDesc":{"Points":[{"X":0,"Y":0},{"X":10,"Y":5}]},
                       "DiscreteConversionDesc":[{"Target":100,"Source":9}]}])"}});
    // Between two rows the cost grows in a straight line: 1830 is halfway from 60 to 3600, so 1 +
    // 9 / 2 = 5.5, which gives 6. Before the first row and after the last one, the cost stays at 1
    // and at 100.
    for (const auto& [time, cost] : std::map<int, int>{{30, 1}, {60, 1}, {1830, 6}, {3600, 10}, {100000, 100}})
        EXPECT_EQ(Manager.GetAccelerateCost(time, TimeCostType::Upgrade), cost) << time;
    EXPECT_THROW(Manager.GetAccelerateCost(1, TimeCostType::GlyphCraft), base::NotImplementedException);

    constexpr auto Pair = ResourceConversionPair::SilverForGold;
    // The point lies on the line from (0, 0) to (10, 5), so X = 4 gives Y = 2.
    EXPECT_EQ(Manager.GetConvertedSourceResourceCount(Pair, 4), 2);
    EXPECT_EQ(Manager.GetDiscreteConversionDesc(Pair, 100)->Source, 9);
    // A discrete conversion needs its exact target; 99 isn't rounded to the offer for 100.
    EXPECT_FALSE(Manager.GetDiscreteConversionDesc(Pair, 99));
    EXPECT_THROW(Manager.GetConvertedSourceResourceCount({}, 4), base::KeyNotFoundException);
}

TEST_F(LookupsTest, SetUpBattles) {
    Balance.Load(
        {{"battle_settings", R"([{"ArenaType":"Ting","RespawnTime":30,"MaxPlayersPerTeam":3}])"},
         {"league", R"([{"LeaguesSettings":[{"Number":1,"BattleSettings":{"DifficultyType":"Hard"}},
                                                     {"Number":2}]}])"},
         {"bot_generation_difficulty_desc", R"([{"DifficultyType":"Hard","DefaultSettings":{"CharacterCount":4}}])"},
         {"general_settings", R"([{"BattleLootCoefficientsByBotsCount":{"Gold":{"2":0.5}}}])"}});
    const auto settings = [this](BattleMode mode, std::optional<BattleModsArenaDesc> mods = {}) {
        return Manager.GetBattleSettingsModded(ArenaType::Ting, mode, std::move(mods));
    };
    const auto plain = settings(BattleMode::Rating);
    // Without modifications both parts of the result are equal.
    EXPECT_EQ(plain->Modded, plain->Original);
    // The tutorial brings a modification of its own, which sets the respawn time from 30 to 0.
    EXPECT_EQ(settings(BattleMode::Tutorial)->Modded->RespawnTime, 0);
    const auto modded = settings(
        BattleMode::Tutorial, {{.Mods = {{BattleModType::PlayerCount, "2"}, {BattleModType::LootDisabled, "True"}}}});
    EXPECT_EQ(modded->Modded->MaxPlayersPerTeam, 2);
    EXPECT_EQ(modded->Modded->RespawnTime, 30); // the tutorial's own modifications are replaced
    EXPECT_TRUE(modded->Modded->LootDropsDisabled);
    // Modifications go into a copy. Changing the loaded record would carry them over into later
    // battles on the same arena.
    EXPECT_EQ(modded->Original->MaxPlayersPerTeam, 3);
    // The values of modifications are texts and are parsed when they are applied, so a word in
    // place of a number throws.
    EXPECT_THROW(settings(BattleMode::Rating, {{.Mods = {{BattleModType::PlayerCount, "few"}}}}), base::Exception);

    // The lookup goes from league 1 to its difficulty, Hard, and from there to the default
    // settings of that difficulty. League 2 names no difficulty, so its result is empty.
    EXPECT_EQ(Manager.GetBotGenerationSettings(1, ArenaType::Ting)->CharacterCount, 4);
    EXPECT_FALSE(Manager.GetBotGenerationSettings(2, ArenaType::Ting));
    EXPECT_EQ(Manager.GetGoldLootCoefficient(2), 0.5f);
    EXPECT_THROW(Manager.GetSilverLootCoefficient(2), base::KeyNotFoundException);
}

TEST_F(LookupsTest, ChangeTheWeeklyArena) {
    const base::DateTime start(2026, 3, 2, 12, 0, 0, base::DateTimeKind::Utc);
    const ZR_Core::GeneralSettings settings{start};
    Balance.Load({{"battle_settings", R"([{"ArenaType":"Ting"},{"ArenaType":"Paris"},{"ArenaType":"Nemeton"}])"},
                  {"weekly_battle_mods",
                   R"([{"WeeklyMaps":[{"ArenaType":"Ting"},{"ArenaType":"Paris"},{"ArenaType":"Nemeton"}]}])"}});
    // The manual clock is in effect while it exists, so it has to be created before the lookup in
    // the same scope.
    const auto arenaAfter = [&](double days) {
        const base::ManualClock clock(start.AddDays(days));
        return Manager.GetCurrentWeeklyModdedSettings(settings)->ArenaType;
    };
    // IsDisabled(ArenaType::Paris) is true, but the weekly rotation doesn't check that.
    EXPECT_EQ(Manager.GetBattleSettingsDescs({ArenaType::Nemeton, ArenaType::Paris}).Count(), 1);
    EXPECT_EQ(arenaAfter(-6), ArenaType::Ting); // the week before the start has the first arena, too
    // The arena changes after whole weeks: 13.95 days are one full week and give the second arena,
    // while 14 days are two. After 21 days the list of three starts again.
    EXPECT_EQ(arenaAfter(13.95), ArenaType::Paris);
    EXPECT_EQ(arenaAfter(14), ArenaType::Nemeton);
    EXPECT_EQ(arenaAfter(21), ArenaType::Ting);
    // -6 days are less than a whole week and still count as week 0, but -8 days reach week -1,
    // which has no arena.
    EXPECT_THROW(arenaAfter(-8), base::ArgumentOutOfRangeException);

    // 14.9 days after the start is within the third week, so the rotation lasts from day 14 to day
    // 21.
    const base::ManualClock clock(start.AddDays(14.9));
    EXPECT_EQ(Manager.CurrentWeeklyRotationStartTime(settings), start.AddDays(14));
    EXPECT_EQ(Manager.CurrentWeeklyRotationEndTime(settings), start.AddDays(21));
}

TEST_F(LookupsTest, LookUpValuesForTheVillage) {
    Balance.Load(
        {{"building_access", R"([{"BuildingType":"Smithy","TutorialPackageID":1},
                                          {"BuildingType":"Smithy","TutorialPackageID":21}])"},
         {"building_upgrades", R"([{"BuildingType":"Smithy","Level":3},{"BuildingType":"Smithy","Level":2,"Cost":8}])"},
         {"daily_rewards", R"([{"Rewards":[{"Type":"Epic"}]}])"},
         {"challenges", R"([{"ChallengeDescs":[{"ID":6}]}])"}});
    EXPECT_EQ(Manager.GetTutorialPackageIdForOpen(VillageBuildingType::Smithy), 21); // the last row counts
    EXPECT_EQ(Manager.GetTutorialPackageIdForOpen(VillageBuildingType::Shrine), -1);
    // Upgrades are found by their level, not by their position: level 2 is in the second row here,
    // after level 3.
    EXPECT_EQ(Manager.GetBuildingUpgradeDesc(VillageBuildingType::Smithy, 2)->Cost, 8);
    EXPECT_FALSE(Manager.GetBuildingUpgradeDesc(VillageBuildingType::Smithy, 4));
    EXPECT_TRUE(Manager.IsVillageBuildingUpgradable(VillageBuildingType::Smithy));
    // A building without any upgrades gives an empty result, just as an unknown level does.
    EXPECT_FALSE(Manager.GetBuildingUpgradeDesc(VillageBuildingType::Shrine, 1));
    EXPECT_EQ(Manager.GetDailyRewardDesc(1)->Type, DailyRewardBalanceDesc::RewardType::Epic);
    // Days are counted from 1, so 1 is the first reward in the list and 0 is out of range.
    EXPECT_THROW(Manager.GetDailyRewardDesc(0), base::ArgumentOutOfRangeException);
    EXPECT_EQ(Manager.GetChallengeBalanceDesc(6)->ID, 6);
    EXPECT_THROW(Manager.GetChallengeBalanceDesc(7), base::KeyNotFoundException);
}

}
}
