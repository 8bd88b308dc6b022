/*
 * Pins down the rules that the balance records apply to their numbers: rounding, the limits of
 * ranges, weights, defaults and derived values. Most tests read a record from a short JSON text
 * through Read, the way the balance is loaded, and then ask it for a result. Others check that a
 * type or ID decides the class of a record's members, that copies share nothing with their source,
 * and that the binary form has the expected bytes.
 */
#include "base/BinaryReader.h"
#include "base/BinaryWriter.h"
#include "base/Errors.h"
#include "core/serialization/JsonSerializer.h"
#include "game/data/Serialize.h"
#include "game/data/balance/BattlePass.h"
#include "game/data/balance/CardBalance.h"
#include "game/data/balance/EquipmentBalance.h"
#include "game/data/balance/GeneralSettings.h"
#include "game/data/balance/Leagues.h"
#include "game/data/balance/TutorialVillage.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/kinds/PlayerLooks.h"
#include "game/data/records/BattleMessages.h"
#include "game/data/records/BonusRecords.h"
#include "game/data/records/RewardContents.h"

#include <gtest/gtest.h>

namespace ZR_Core {
namespace {

template <class T> T Read(const char* json) { return JsonSerializer::FromJson<T>(json); }

TEST(BalanceRules, CurvesRoundUpBetweenTheirPoints) {
    const IntPiecewiseLinearDesc curve{.Points = {{0, 0}, {10, 100}, {20, 150}}};
    // Outside its points a curve keeps the value of the nearest one, so -5 gives 0 and 25 gives
    // 150. Between them it is linear: 13 gives 100 + 3 * 50 / 10 = 115.
    for (const auto& [x, y] : {std::pair{-5, 0}, {5, 50}, {10, 100}, {13, 115}, {25, 150}})
        EXPECT_EQ(curve.Evaluate(x), y) << x;
    // The exact value is 1/3, which is rounded up to 1. A curve without points gives 0 instead of
    // failing.
    EXPECT_EQ((IntPiecewiseLinearDesc{.Points = {{0, 0}, {3, 1}}}.Evaluate(1)), 1);
    EXPECT_EQ(IntPiecewiseLinearDesc().Evaluate(7), 0);

    const IntPiecewiseLinearDesc rising{.Points = {{0, 10}, {100, 20}}};
    // The inverse is limited to the ends as well: 5 lies below the lowest value and gives the
    // first x, and 30 gives the last.
    for (const auto& [y, x] : {std::pair{5, 0}, {15, 50}, {30, 100}}) EXPECT_EQ(rising.ReverseEvaluate(y), x) << y;

    CurveDecimalDesc decimals;
    EXPECT_EQ(decimals.Evaluate(2), 0);
    // The keys are added in the wrong order on purpose; the curve must sort them, or the value at
    // 2 wouldn't be halfway between 10 and 20.
    decimals.AddKey(3, 20);
    decimals.AddKey(1, 10);
    for (const auto& [time, value] : {std::pair{0, 10}, {2, 15}, {5, 20}})
        EXPECT_EQ(decimals.Evaluate(time), value) << time;
}

TEST(BalanceRules, TheMainMaterialDecidesTheStatModifier) {
    // Checks that the worst quality gives the minimum and the best the maximum, then returns the
    // value for the middle one.
    const auto ordinary = [](int32_t min, int32_t max) {
        RecipeDesc recipe;
        recipe.MinStatModifierValue = min;
        recipe.MaxStatModifierValue = max;
        EXPECT_EQ(recipe.GetStatModifier(MaterialQuality::Trash), min);
        EXPECT_EQ(recipe.GetStatModifier(MaterialQuality::Brilliant), max);
        return recipe.GetStatModifier(MaterialQuality::Ordinary);
    };
    // The middle is rounded up: 12.5 becomes 13 and 0.5 becomes 1, while 12 stays.
    EXPECT_EQ(ordinary(10, 15), 13);
    EXPECT_EQ(ordinary(10, 14), 12);
    EXPECT_EQ(ordinary(0, 1), 1);
    // Any is a valid enum value but has no place between the minimum and the maximum.
    EXPECT_THROW(RecipeDesc().GetStatModifier(MaterialQuality::Any), base::FormatException);
    EXPECT_THROW(RecipeDesc().MainMaterialQuality(), base::ArgumentOutOfRangeException);
}

TEST(BalanceRules, AllVIPStatusesExceptKarlSaveTimeAndMaterials) {
    auto status = Read<VIPStatusDesc>(
        R"({"VIPStatus":"Jarl","BuildingUpgradeModifier":0.25,"SmithyCraftMaterialsModifier":0.3})");
    // A modifier is the part that is saved: 3600 * (1 - 0.25) = 2700. For materials 7 * (1 - 0.3)
    // = 4.9, which becomes 5 whole pieces.
    EXPECT_EQ(status.BuildingUpgradeTime(3600), 2700);
    EXPECT_EQ(status.SmithyCraftMaterials(7), 5);
    status.VIPStatus = VIPStatus::Karl;
    // The modifier of 0.25 is still in the record, but this status ignores it.
    EXPECT_EQ(status.BuildingUpgradeTime(3600), 3600);
}

TEST(BalanceRules, ARobberyFollowsItsWeights) {
    const auto chances = Read<RobberyTypeChanceBalanceDesc>(
        R"({"QuietRobberyChance":10,"StandartRobberyChance":20,"ViolationRobberyChance":5})");
    using enum RobberyType;
    // The weights follow each other as half-open ranges: 0 to 9 is quiet, 10 to 29 standard and 30
    // to 34 a violation.
    for (const auto& [chance, type] :
         {std::pair{0, Quiet}, {9, Quiet}, {10, Standart}, {29, Standart}, {30, Violation}})
        EXPECT_EQ(chances.GetRobberyType(chance), type) << chance;
    // The largest valid roll, 10 + 20 + 5 - 1, so a random number must include this limit but not
    // go beyond it.
    EXPECT_EQ(chances.GetMaxChanceValue(), 34);
    EXPECT_THROW(chances.GetRobberyType(35), base::FormatException);
    EXPECT_THROW(chances.GetRobberyType(-1), base::FormatException);
}

TEST(BalanceRules, ARecordsTypeDecidesTheClassesOfItsMembers) {
    // Type comes last in the text, yet it must be known before the qualities can be created.
    auto cards = Read<CardSettingsDesc>(R"({"ID":3,"Qualities":{"Special":{"Valor":40}},"Type":"AddValor"})");
    EXPECT_EQ(dynamic_cast<const ValorCardSettings&>(*cards.Qualities[CardQuality::Special]).Valor, 40);
    EXPECT_THROW(cards.SetType(CardType::Silver), base::NotImplementedException); // silver cards have no settings
    // A type that is refused leaves the existing settings in place.
    EXPECT_EQ(cards.Qualities.Count(), 1);
    EXPECT_THROW(Read<CardSettingsDesc>(R"({"Qualities":{"Special":{}}})"), base::Exception);

    auto glyph = Read<GlyphTypeDesc>(R"({"ID":"Shield","BasicEffect":{"InteractType":"Block"}})");
    EXPECT_TRUE(glyph.IsPassive());
    EXPECT_EQ(glyph.BasicEffect->InteractType, CharacterEffectInteractType::Block);
    glyph.SetID(glyph.ID()); // creates a new effect
    // The Block that was read is gone, so an ID has to be set before the members of its effect,
    // even if the ID stays the same.
    EXPECT_EQ(glyph.BasicEffect->InteractType, CharacterEffectInteractType::Ignore);
}

TEST(BalanceRules, GeneralSettingsHaveDerivedAndDefaultValues) {
    // The balance can't change BattleLevelLoadMaxTime, but a value for it isn't an error.
    const auto settings = Read<GeneralSettingsDesc>(
        R"({"PremiumAccountPurchases":{"3":{"ID":7}},"CharacterHitBlockableTime":2.5,"BattleLevelLoadMaxTime":1})");
    // The key 3 wins over the 7 in the text.
    EXPECT_EQ(settings.PremiumAccountPurchases[3].ID, 3);          // its key
    EXPECT_EQ(settings.CharacterBlockableOpportunityTime(), 3.5f); // 2.5 + CharacterShockedUnblockableTime
    EXPECT_EQ(settings.WeaponSectorAngle, 135);
}

TEST(BalanceRules, LeaguesHaveRangesOfTrophiesOrBattles) {
    const auto leagues = Read<LeagueBalanceDesc>(
        R"({"LeaguesSettings":[{"Trophies":{"MinCount":3,"MaxCount":5},"RewardsPerVictory":{"Nemeton":{"Silver":9}}}],
            "NewPlayerBattles":[{"Starting Battles":{"MaxCount":2},"Trophies":{"MaxCount":7}}]})");
    // Both kinds of league are used through one interface, whose Value is the range of trophies
    // for one and of battles for the other.
    const ILeagueSettings &league = leagues.LeaguesSettings[0], &novice = leagues.NewPlayerBattles[0];
    EXPECT_TRUE(league.Value.Contains(3));
    // The upper limit is exclusive: 3 and 4 belong to this league, and 5 doesn't.
    EXPECT_FALSE(league.Value.Contains(5));
    EXPECT_EQ(league.MaxTimeForRatedBattleAwait, 40);
    EXPECT_EQ(league.GetRewardsPerVictory(ArenaType::Nemeton)->Silver, 9);
    // An arena without rewards gives an empty result, not an error, so callers must check it.
    EXPECT_FALSE(league.GetRewardsPerVictory(ArenaType::Paris));
    // The range comes from the starting battles, not from the trophies with their 7, and a missing
    // minimum is 0.
    EXPECT_EQ(novice.Value, (MinMaxCount{0, 2}));
    EXPECT_EQ(novice.MaxTimeForRatedBattleAwait, 0);
}

TEST(BalanceRules, ASeasonShowsItsFirstPremiumRewards) {
    const auto season = Read<BattlePassSeasonBalanceDesc>(
        R"({"Levels":[{"FreeReward":{"Type":"Character","BalanceDesc":{"CharacterType":"Rurik"}}},
                      {"PremiumReward":{"Type":"Character","BalanceDesc":{"CharacterType":"Gunnar"}}},
                      {"PremiumReward":{"Type":"Character","BalanceDesc":{"CharacterType":"Witch"}}}]})");
    // Rurik is on an earlier level but is a free reward, and Witch comes later, so Gunnar is the
    // one to show.
    EXPECT_EQ(season.SeasonCharacter()->CharacterType, CharacterType::Gunnar);
    EXPECT_FALSE(season.SeasonRing());
}

TEST(BalanceRules, ATutorialStartsInTheVillageOfANewPlayer) {
    PlayerBalanceDesc player;
    player.Gold = 5;
    player.KnorrDesc.RunesSackCount = 3; // sacks aren't copied
    TutorialVillageDesc village;
    village.ScreenID = 7;
    village.CopyFrom(player, {Read<StartCharactersBalanceDesc>(R"({"CharacterType":"Spearman","Count":2})")});
    EXPECT_EQ(village.Gold, 5);
    // CopyFrom leaves members that the player's balance doesn't supply, such as this ID, as they
    // were.
    EXPECT_EQ(village.ScreenID, 7);
    EXPECT_EQ(village.KnorrDesc.RunesSackCount, 0);
    // An entry with a count of 2 becomes two separate characters.
    ASSERT_EQ(village.Characters.Count(), 2);
    EXPECT_EQ(village.Characters[1].Type, CharacterViewType::Spearman);
}

TEST(BalanceRules, ACopyOfAStoreRecordIsIndependent) {
    KnorrStoreSectionSlotDesc<EquipmentItemDesc> slot;
    slot.Price = 9;
    slot.Element.GlyphSlots[0]->Level = 4;
    const auto copy = slot.GetCopy();
    EXPECT_TRUE(base::AreEqual(copy, slot));
    // The glyph slots are held by reference, so a plain copy of the members would show this
    // change, too.
    slot.Element.GlyphSlots[0]->Level = 5;
    EXPECT_EQ(copy.Element.GlyphSlots[0]->Level, 4);
}

TEST(BalanceRules, RecordsAreCopiedAndSentCompletely) {
    // Numbers are sent with the lowest byte first, and this enum takes four bytes.
    EXPECT_EQ(Serialize(AddingCardSettings{7, CardQuality::Legendary}), (base::Bytes{7, 0, 0, 0, 3, 0, 0, 0}));
    // The ring type takes only two bytes, 0xE8 + 3 * 256 = 1000, and the 250 follows without
    // padding.
    EXPECT_EQ(Serialize(VIPRingDesc{VIPRingType::Moderator, 250}), (base::Bytes{0xE8, 3, 250, 0, 0, 0, 1}));

    BattleCommandDesc command;
    command.Type = CommandType::Ok;
    command.IntentKind = MessageIntentKind::OtherPlayer;
    command.RecipientType = MessageRecipientType::Team;
    command.SenderAccountID = 7;
    command.ReceiverAccountID = 9;
    const auto clone = command.Clone();
    EXPECT_TRUE(base::AreEqual(dynamic_cast<const BattleCommandDesc&>(*clone), command));
    // Five numbers of four bytes each; the command type Ok is sent as 104.
    EXPECT_EQ(Serialize(command), (base::Bytes{104, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 7, 0, 0, 0, 9, 0, 0, 0}));

    // The reward inside a bonus is stored and sent with it, so its changes count, too.
    BonusTransmitterDesc bonus, read;
    bonus.SetType(RewardType::Trophies);
    bonus.Count = 3;
    EXPECT_TRUE(bonus.IsDeepChanged());
    // Makes the current values the ones that later changes are compared with.
    bonus.FixDeepState();
    EXPECT_FALSE(bonus.IsDeepChanged());
    // Only the inner record changes. The cast is valid because SetType created the class that
    // belongs to Trophies.
    static_cast<TrophiesRewardDesc&>(*bonus.BalanceDesc).Trophies = 20;
    EXPECT_TRUE(bonus.IsDeepChanged());
    const base::Bytes bytes = Serialize(bonus);
    base::BinaryReader(bytes).Read(read);
    // The total isn't set anywhere but calculated from what arrived: 3 * 20 trophies.
    EXPECT_EQ(read.RewardCount(), 60);
    EXPECT_FALSE(read.InternalAccountID); // unset, not 0
}

}
}
