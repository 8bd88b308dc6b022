/*
 * Invents the result of a finished battle and fills one TestBattle with it. MakeRandomBattle
 * decides the winner first, because silver, trophies, points, medals and the league bonus depend
 * on it. The helpers then run in an order that matters: kills and robbed buildings give the valor,
 * the valor is divided among the heroes, and the counters at the end repeat totals that are
 * already in the reward and the statistics. Adding or moving a random draw changes what later
 * draws yield for the same seed.
 */
#include "village/player/RandomBattle.h"

#include "EnvironmentNumber.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/TrophiesCalculator.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/util/ZRRandomUtils.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/session/RaidController.h"
#include "village/session/SeasonControllers.h"
#include "village/session/VillageSessionBase.h"

using BX::Core::RandomUtils;
using ZR_Core::Managers::BalanceManager;
using ZR_Core::Utils::ZRRandomUtils;

namespace {

/// Returns one player's share of something that all players of a battle find together. Rounds up or down at random, so
/// that all shares add up to the total on average.
int32_t GetPlayerShare(const MinMaxCount& total) {
    const int32_t count = ZRRandomUtils::Draw(total);
    // The division rounds down, so adding up to one less than the number of players lets the
    // remainder decide how often the share is one higher. With 10 players, a total of 7 would give
    // 1 for the draws 3 to 9 and 0 for the draws 0 to 2, which is 0.7 on average.
    return (count + ZRRandomUtils::DrawBetween(0, BalanceManager::MaxPlayersCount - 1)) /
           BalanceManager::MaxPlayersCount;
}

/// Based on battles of one player among bots, in which two thirds of the silver are found. The winners find more than
/// the losers, and take a part of the losers' silver.
int32_t DrawSilver(const LevelGoodsDesc& goods, bool isWon) {
    constexpr int32_t Bots = BalanceManager::MaxPlayersCount - 1;
    const BalanceManager& balance = BalanceManager::Instance();
    const auto share =
        float(GetPlayerShare(goods.LootInBuildingsCount.Silver) + GetPlayerShare(goods.LootInLootObjectsCount.Silver) +
              GetPlayerShare(goods.SilverInNpcsCount));
    const float found = share * balance.GetSilverLootCoefficient(Bots) * 2 / 3;
    const float foundByLoser = 0.75f * found, takenByWinner = foundByLoser * balance.GeneralSettings->WinnerProfitCoeff;
    // Both results add up to twice what was found, so the transfer only moves silver. With 100
    // found and a coefficient of 0.2, the loser keeps 75 - 15 = 60 and the winner gets 125 + 15 =
    // 140. The cast drops fractions.
    return int32_t(isWon ? 1.25f * found + takenByWinner : foundByLoser - takenByWinner);
}

BXList<int32_t> GetBattleHeroes(const Arsenal& arsenal) {
    BXList<int32_t> heroes = arsenal.DrakkarCharacters().Keys();
    // A login can change the heroes' order, but the same random numbers must choose the same heroes.
    std::ranges::sort(heroes);
    // The limit matters for a player with one hero or none. Without heroes the list is empty, so
    // the loop in DrawHeroes, which divides by the number of fighters, doesn't run.
    return ZRRandomUtils::GetRandomElements(heroes, std::min(ZRRandomUtils::DrawBetween(1, 2), heroes.Count()));
}

}

static RaidRewardDesc DrawRaid(const VillageSessionBase& village) {
    const RaidController& raids = *village.RaidController;
    const int32_t raidID = raids.ProgressDesc.CurrentRaidProgressDescID;
    RaidRewardDesc raid;
    raid.Played = raidID > 0 && !village.VillageController->Arsenal().RaidCharacters().empty();
    // The chance is looked up and a number drawn only if a raid was played, so a village without a
    // raid uses up no random number here. After a loss, the reward keeps its initial value.
    raid.IsWon = raid.Played && RandomUtils::GetRandomNumber() < raids.GetPlayerChanceToWin(raidID);
    if (raid.IsWon) raid.BattleReward = raids.GetProgressByDescID(raidID).Reward;
    return raid;
}

/// Draws what the player has achieved. Returns the number of robbed houses.
static int32_t DrawAchievements(BattleStatisticsDesc& statistics) {
    const int32_t buildings = ZRRandomUtils::DrawBetween(0, 4);
    statistics.Kills = ZRRandomUtils::DrawBetween(0, 5);
    statistics.Deaths = ZRRandomUtils::DrawBetween(0, 3);
    statistics.DrakkarsBurnt = ZRRandomUtils::DrawBetween(0, 1);
    statistics.KillsByOneCharacters = statistics.Kills;
    statistics.KillsPerMinute = statistics.Kills / 2;
    statistics.BuildingsByOneCharacters = buildings;
    statistics.BuildingsPerMinute = buildings - buildings / 4;
    return buildings;
}

/// Draws what the player has found.
static void DrawLoot(BattleRewardDesc& reward, const LevelGoodsDesc& goods, const VillageController& owner,
                     bool isWon) {
    reward.Silver = DrawSilver(goods, isWon);
    reward.Gold = GetPlayerShare(goods.LootInBuildingsCount.Gold);
    // Each quality gets its own random type and share. A share can be rounded down to 0, and is
    // added even then.
    for (const auto& [quality, count] : goods.LootInBuildingsCount.Materials)
        reward.Materials.Add({ZRRandomUtils::GetRandomMaterialType(), quality, GetPlayerShare(count)});
    for (const auto& [type, count] : goods.LootInBuildingsCount.Runes) reward.Runes.Add({type, GetPlayerShare(count)});
    // The bonus is computed from the silver, so that must be drawn before.
    if (owner.IsPremiumAccount())
        reward.PremiumBonusSilver =
            BalanceManager::Instance().GetPremiumBonusForSilverValue(reward.Silver, owner.VIPPoints());
}

/// Returns how the player's trophies change after a battle against a bot with the same number of trophies.
static int32_t CalculateTrophies(const LeagueControllerBase& league, const Arsenal& arsenal, bool isWon) {
    ZR_Core::AccountGameplayInfo player, enemy;
    player.PlayerTotalBattles = league.TotalBattles();
    player.PlayerTrophies = enemy.PlayerTrophies = league.Trophies();
    player.Metascore = 0;
    for (const auto& [id, hero] : arsenal.DrakkarCharacters()) player.Metascore += hero->Metascore;
    // The changes for both outcomes are read from `player` after this call, so its battles,
    // trophies and metascore must be complete before it. The enemy gets only trophies; its other
    // values stay at their defaults.
    TrophiesCalculator::SetStakes(BattleMode::Rating,
                                  {{TeamType::Team1, player, false}, {TeamType::Team2, enemy, true}});
    return isWon ? player.DeltaTrophiesWin : player.DeltaTrophiesDefeat;
}

/// Chooses the heroes who fought, and divides the achievements and the valor among them. The level of the ship limits
/// their valor.
static void DrawHeroes(TestBattle& battle, const VillageController& owner) {
    const int32_t maximum = BalanceManager::Instance().GetCharacterMaxValorByDrakar(owner.Drakkar().Level());
    BattleStatisticsDesc& statistics = battle.Statistics();
    const auto fighters = GetBattleHeroes(owner.Arsenal());
    for (const int32_t hero : fighters) {
        const CharacterDesc& desc = *owner.Arsenal().Characters()[hero];
        const CharacterViewType type = desc.Type;
        const int32_t share = battle.Reward().BattleReward.Valor / fighters.Count();
        // A hero gets no more than is left up to the maximum: with a maximum of 100, a hero at 95
        // gets 5 of a share of 12, and one at or above 100 gets 0.
        battle.Reward().CharactersValor.Add(hero, {.BaseValor = std::clamp(maximum - desc.Valor, 0, share)});
        // Valor is stored by hero, but these statistics by type. A second hero of the same type
        // has received valor above and adds nothing here.
        if (statistics.UsedCharacters.Contains(type)) continue;
        statistics.UsedCharacters.Add(type);
        statistics.KillsPlayersByCharacters.Add(type, statistics.Kills / fighters.Count());
        statistics.KillsCharactersWithTorchByCharacters.Add(type, statistics.Kills / 4);
        statistics.DrakarsBurnByCharacters.Add(type, statistics.DrakkarsBurnt);
    }
}

static void DrawCounters(TestBattle& battle, int32_t buildings, bool isWon) {
    using enum StatisticsActionType;
    const BattleStatisticsDesc& statistics = battle.Statistics();
    const BattleRewardDesc& reward = battle.Reward().BattleReward;
    const auto& glyphs = BalanceManager::Instance().Glyphs->GlyphsActivityBalanceDesc[GlyphActivity::Active].Glyphs;
    // Drawn once, because the glyph statistics and TotalUsedGlyphs below must agree.
    const int32_t usedGlyphs = ZRRandomUtils::DrawBetween(0, 2);
    battle.End->DeltaStatisticsDesc.AddUsedGlyphs(RandomUtils::GetRandomElement(glyphs).ID(), usedGlyphs);
    // The conditions in the last rows count as 1 or 0: TotalFirstInTeam needs at least 4 of the at
    // most 5 kills, TotalBattleWinsToNil a victory with at least 3.
    battle.End->DeltaStatistics.AddRange(PlayerStatisticDesc::Counters{
        {TotalKills, statistics.Kills},
        {TotalDrakarsBurns, statistics.DrakkarsBurnt},
        {TotalRobbedBuildings, buildings},
        {TotalRobbedSilver, reward.Silver},
        {TotalRobbedGold, reward.Gold},
        {TotalRobbedMaterials, SumOf(reward.Materials)},
        {TotalRobbedRunes, SumOf(reward.Runes)},
        {TotalValorReceived, reward.Valor},
        {TotalMakeDamage, ZRRandomUtils::DrawBetween(0, 3000)},
        {TotalUsedAbilities, ZRRandomUtils::DrawBetween(0, 10)},
        {TotalMetersMoved, ZRRandomUtils::DrawBetween(200, 1500)},
        {TotalHelpKills, ZRRandomUtils::DrawBetween(0, 4)},
        {TotalKillsWithoutAsist, statistics.Kills / 2},
        {TotalKillsCharactersWithTorch, statistics.Kills / 4},
        {TotalKilledLancelots, ZRRandomUtils::DrawBetween(0, 1)},
        {TotalLootSilverBags, ZRRandomUtils::DrawBetween(0, 6)},
        {TotalLootGoldBags, ZRRandomUtils::DrawBetween(0, 1)},
        {TotalFireplacesIgnited, ZRRandomUtils::DrawBetween(0, 2)},
        {TotalDestroyGates, ZRRandomUtils::DrawBetween(0, 1)},
        {TotalUsedGlyphs, usedGlyphs},
        {TotalFirstInTeam, statistics.Kills > 3},
        {TotalBattleWinsToNil, isWon && statistics.Kills > 2},
    });
}

TestBattle MakeRandomBattle(const VillageSessionBase& village) {
    const VillageController& owner = *village.VillageController;
    const auto& balance = BalanceManager::Instance();
    const LeagueControllerBase& league = village.LeagueController();
    // WINS is a percentage, 50 by default. The conversion to float comes before the division, so
    // that 50 becomes 0.5 and not 0.
    const bool isWon = RandomUtils::GetRandomNumber() < float(EnvironmentNumber("WINS", 50)) / 100;
    TestBattle battle(isWon);
    PlayerBattleRewardDesc& reward = battle.Reward();
    BattleRewardDesc& battleReward = reward.BattleReward;
    reward.ArenaType = ArenaType::Breendalen;
    const BattleSettingsDesc& settings = *balance.BattleSettings[reward.ArenaType];

    const int32_t buildings = DrawAchievements(battle.Statistics());
    // DrawHeroes divides this valor and DrawCounters reports it, so it has to be set before both.
    battleReward.Valor = battle.Statistics().Kills * settings.ActionScoreValues.PlayerKillOtherPlayer +
                         buildings * settings.ActionScoreValues.RobBuilding;
    DrawLoot(battleReward, *balance.LevelGoods[reward.ArenaType][league.LeagueNumber()], owner, isWon);

    battleReward.Trophies = CalculateTrophies(league, owner.Arsenal(), isWon);
    battleReward.BattlePoints = isWon ? settings.VictoryPoints : settings.DefeatPoints;
    battleReward.Medals = isWon ? village.BattlePassController().BattleVictoryMedalCount() : 0;
    const auto leagueSettings = balance.GetLeagueSettings(league.TotalBattles(), league.Trophies());
    if (isWon) reward.LeagueReward = ZRRandomUtils::GenerateLeagueBonuses(*leagueSettings, reward.ArenaType);
    reward.RaidReward = DrawRaid(village);
    DrawHeroes(battle, owner);
    DrawCounters(battle, buildings, isWon);
    return battle;
}
