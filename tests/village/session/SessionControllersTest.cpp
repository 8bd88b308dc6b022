/*
 * Checks raid odds, the weekly arena, trial heroes, trophies and emotes by driving village
 * sessions and reading their controllers. Apart from the raid arithmetic, the tests build a
 * TestVillage, prepare its balance or stored data, and look at return values or at events they
 * subscribed to. Where a result depends on time, AdvanceTime steps to just before and just after
 * the moment of interest. Several tests load a second village from Save() to show that a result
 * outlives its session.
 */
#include "game/data/kinds/PlayerLooks.h"
#include "village/TestBattle.h"
#include "village/TestVillage.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/session/GameTime.h"
#include "village/session/RaidController.h"
#include "village/session/SeasonControllers.h"
#include "village/session/SmileyControllerBase.h"
#include "village/session/TrialCharactersController.h"
#include "village/session/WeeklyModeController.h"

namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using ZR_Core::Managers::BalanceManager;

// ---- Raids

TEST(Raids, TheChanceFollowsFromAllDuels) {
    const auto chance = [](const BXList<float>& player, const BXList<float>& raid) {
        return RaidController::GetPlayerChanceToWin(player, raid);
    };
    // Having no heroes counts more than facing nobody: two empty lists give 0, while one hero
    // against an empty raid gives 1.
    EXPECT_EQ(chance({}, {}), 0);
    EXPECT_EQ(chance({1}, {}), 1);
    EXPECT_EQ(chance({3}, {3}), 0.5f);
    // Two strengths of zero must count as an even duel, because a plain share of the total would
    // divide 0 by 0.
    EXPECT_EQ(chance({0}, {0}), 0.5f);
    // The values fit duels won by share of strength, with the winner fighting on at full strength:
    // 2 beats 1 with 2 / (2 + 1) = 2/3, and two such wins in a row give 4/9. Swapping the sides
    // gives the rest, 5/9.
    EXPECT_FLOAT_EQ(chance({2}, {1, 1}), 4.f / 9);
    EXPECT_FLOAT_EQ(chance({1, 1}, {2}), 5.f / 9);
    EXPECT_FLOAT_EQ(chance({1, 1}, {1, 1}), 0.5f);
    EXPECT_FLOAT_EQ(chance({5, 4, 3}, {5, 4, 3}), 0.5f);
    BXList<float> crowd;
    for (int32_t i = 0; i < 30; ++i) crowd.Add(1);
    EXPECT_NEAR(chance(crowd, crowd), 0.5f, 0.01f);
}

TEST(Raids, AreSetByTheHost) {
    TestVillage village;
    RaidProgressDesc raid{.DescID = 7, .RaidCharacters = {{.Metascore = 10}}};
    village.RaidController->SetProgress({{raid}, 0});
    village.SetCurrentRaidProgress(7);
    // The host hasn't calculated the strength of the player's heroes yet, so they have no chance.
    EXPECT_EQ(village.RaidController->GetPlayerChanceToWin(7), 0);
    // An unknown raid is an error, not a chance of 0, so callers must pass the DescID of a raid
    // that was set.
    EXPECT_THROW(village.RaidController->GetPlayerChanceToWin(8), base::NullReferenceException);
    const TestVillage another(village.Save());
    EXPECT_EQ(another.RaidController->ProgressDesc.CurrentRaidProgressDescID, 7);
}

// ---- The weekly mode

TEST(WeeklyMode, EachWeekHasAnotherArena) {
    VillageSessionDesc desc = TestVillage::LoadStored();
    const TestVillage idleVillage; // GameTime() needs the clock of a village
    const auto& maps = BalanceManager::Instance().WeeklyBattleModsSettings->WeeklyMaps;
    // The rotation began 6 days ago, so one day of its first week is left: the 24 hours below lead
    // exactly to 6 + 1 = 7 days.
    desc.GeneralSettings.WeeklyModRotationStartInternal = GameTime().AddDays(-6);
    desc.LastWinDates = {{BattleMode::WeeklyMod, GameTime()}};
    TestVillage village(desc);
    WeeklyModeController& weekly = *village.WeeklyModeController;
    int32_t refreshes = 0;
    weekly.EventWeeklyPeriodRefresh += [&] { refreshes++; };
    EXPECT_EQ(weekly.ArenaMods()->ArenaType, maps[0].ArenaType);
    EXPECT_TRUE(weekly.IsRewardTaken());
    EXPECT_TRUE(TestVillage(village.Save()).WeeklyModeController->IsRewardTaken());
    village.AdvanceTime(24h);
    // The reward is counted per day and not per week, so it is open again before the arena
    // changes.
    EXPECT_FALSE(weekly.IsRewardTaken());
    EXPECT_EQ(refreshes, 0); // the last moment still belongs to the week
    // Three more frames cross the border once. The event must come a single time, not in each
    // frame of the new week.
    for (int32_t frame = 0; frame < 3; ++frame) village.AdvanceTime(1s);
    EXPECT_EQ(refreshes, 1);
    EXPECT_EQ(weekly.ArenaMods()->ArenaType, maps[1].ArenaType);
    EXPECT_EQ(weekly.BattleSettings()->ArenaType, maps[1].ArenaType);
}

/// Client and host must choose the same bonus, and the player gets it right after the battle.
TEST(WeeklyMode, TheFirstVictoryOfADayIsRewarded) {
    TestVillage client, host;
    const auto win = [&](int32_t battleID) {
        TestBattle battle(/*isWon*/ true);
        battle.End->BattleID = battleID;
        battle.Reward().When = GameTime();
        battle.Reward().BattleMode = BattleMode::WeeklyMod;
        // Both sides get the same battle result and exchange nothing else here, so equal bonuses
        // below must follow from their own calculation.
        for (VillageSessionBase* side : {&client, &host}) side->ProcessAction({side->AccountID, battle.End});
        return client.ReceivedBonuses.Count();
    };
    EXPECT_FALSE(client.WeeklyModeController->IsRewardTaken());
    EXPECT_EQ(win(7), 1);
    EXPECT_TRUE(client.WeeklyModeController->IsRewardTaken());
    EXPECT_EQ(win(8), 1);
    client.AdvanceTime(24h);
    EXPECT_FALSE(client.WeeklyModeController->IsRewardTaken());
    EXPECT_EQ(win(9), 2);
    EXPECT_EQ(host.ReceivedBonuses.Keys(), client.ReceivedBonuses.Keys());
    EXPECT_EQ(host.Save().LastWinDates, client.Save().LastWinDates);
}

TEST(WeeklyMode, CanStartInTheFuture) {
    VillageSessionDesc desc = TestVillage::LoadStored();
    const TestVillage idleVillage; // GameTime() needs the clock of a village
    // For 10 days there is no arena, so ArenaMods() is empty and callers have to test it. After 11
    // days the first week is one day old.
    desc.GeneralSettings.WeeklyModRotationStartInternal = GameTime().AddDays(10);
    TestVillage village(desc);
    EXPECT_FALSE(village.WeeklyModeController->ArenaMods());
    village.AdvanceTime(11 * 24h);
    EXPECT_TRUE(village.WeeklyModeController->ArenaMods());
}

// ---- Trial heroes

TEST(TrialCharacters, AreOnlyAvailableDuringTheirPromotion) {
    TestVillage village;
    VillageController& owner = *village.VillageController;
    // The promotion runs from one to two hours after the start. The steps of 59 min, 1 min, 1 h -
    // 1 s and 1 min below therefore land just before and on its start, then just before and after
    // its end.
    village.Environment->ChangeBalance(&BalanceManager::TrialCharacters, [](auto& promotions) {
        const auto settings = [](PremiumCharacterType type) {
            return TrialCharacterSettingsDesc{.PremiumCharacterType = type};
        };
        TrialCharactersShareDesc promotion;
        promotion.ID = 5;
        promotion.StartDate = GameTime().AddHours(1);
        promotion.EndDate = GameTime().AddHours(2);
        promotion.PremiumCharactersSettings = {settings(PremiumCharacterType::Rurik),
                                               settings(PremiumCharacterType::Gunnar)};
        promotions = {ZR_Core::MakeRecord(promotion)};
    });
    BXList<std::string> notifications;
    // Added heroes arrive grouped by promotion, removed ones as plain hero IDs. Both go into one
    // list of texts, so their order can be checked too.
    owner.TrialCharactersController->EventNeedUpdateTrialCharacters += [&](const auto& added, const auto& removed) {
        for (const auto& [promotion, heroes] : added)
            for (const auto& hero : heroes)
                notifications.Add(base::Format("{0}: {1}", promotion, hero.PremiumCharacterType));
        for (const int32_t hero : removed) notifications.Add("without " + base::ToText(hero));
    };
    village.AdvanceTime(59min);
    EXPECT_TRUE(notifications.empty());
    village.AdvanceTime(1min);
    EXPECT_THAT(notifications, ElementsAre("5: Rurik", "5: Gunnar"));

    CharacterDesc hero;
    hero.DBID = 77;
    hero.Type = CharacterViewType::Rurik;
    // Ties the hero to promotion 5, whose end is then reported with the hero's DBID, 77.
    hero.SetTrialShareID(5);
    // SyncCharacters takes the complete list of heroes, so the present ones are copied and passed
    // along with the new one.
    auto heroes = owner.Arsenal().Characters().Values().ConvertAll([](const auto& character) { return *character; });
    heroes.Add(hero);
    owner.Arsenal().SyncCharacters(heroes);
    village.AdvanceTime(1h - 1s);
    EXPECT_EQ(notifications.Count(), 2);
    village.AdvanceTime(1min);
    EXPECT_THAT(notifications.Last(), "without 77");
    EXPECT_TRUE(owner.ProcessedTrialCharactersShares.empty());
}

// ---- Trophies and emotes

TEST(League, TrophiesAreLimited) {
    TestVillage village;
    LeagueControllerBase& league = village.LeagueController();
    const auto maximum = static_cast<int32_t>(Rules().TrophiesCalculator.T3);
    // Extreme amounts show that the sum is limited without overflowing: INT32_MAX ends at the
    // maximum, and INT32_MIN leads from there to 0 instead of below it.
    league.AddTrophies(INT32_MAX);
    EXPECT_EQ(league.Trophies(), maximum);
    EXPECT_EQ(league.League()->Number, league.LeagueNumber());
    league.AddTrophies(INT32_MIN);
    EXPECT_EQ(league.Trophies(), 0);
}

TEST(Smileys, AreBoughtOnce) {
    TestVillage village; // has the emotes Laugh and Cry; Crazy, Facepalm and Berserk are for sale
    SmileyControllerBase& smileys = *village.SmileyController;
    EXPECT_EQ(smileys.CanBuy(SmileyType::Crazy), SmileyPurchaseError::NoError);
    smileys.Add(SmileyType::Crazy);
    EXPECT_EQ(smileys.CanBuy(SmileyType::Crazy), SmileyPurchaseError::AlreadyBought);
    EXPECT_EQ(smileys.CanBuy(SmileyType::Raven), SmileyPurchaseError::NotBuyable);
    // Owned emotes and those for sale appear together, and buying Crazy doesn't list it twice.
    // Raven is neither, so it is missing.
    EXPECT_THAT(smileys.AllAvailableSmileys(), ElementsAre(SmileyType::Laugh, SmileyType::Cry, SmileyType::Crazy,
                                                           SmileyType::Facepalm, SmileyType::Berserk));
    // Only asks whether a swap is possible and changes nothing. The new emote must be owned and
    // the previous one must be in use for battle. That is why Crazy can replace Cry but can't be
    // replaced itself, although the player owns it.
    const auto replace = [&](SmileyType with, SmileyType previous) {
        return smileys.CanAddWithReplacementToSmileysUsedInBattle(with, previous);
    };
    EXPECT_EQ(replace(SmileyType::Crazy, SmileyType::Cry), SmileyReplacementError::NoError);
    EXPECT_EQ(replace(SmileyType::Raven, SmileyType::Cry), SmileyReplacementError::AdditionSmileyNotFound);
    EXPECT_EQ(replace(SmileyType::Cry, SmileyType::Crazy), SmileyReplacementError::ReplaceableSmileyNotFound);
    const TestVillage another(village.Save());
    EXPECT_EQ(another.SmileyController->CanBuy(SmileyType::Crazy), SmileyPurchaseError::AlreadyBought);
    // Leaves 29 gold, but an emote costs 30. The price is checked first: the player already has Laugh.
    village.VillageController->ChangeResourceCount(ResourceType::Premium, -171, ResourceChangeReason::Clan);
    EXPECT_EQ(smileys.CanBuy(SmileyType::Laugh), SmileyPurchaseError::NotEnoughResources);
}

}
