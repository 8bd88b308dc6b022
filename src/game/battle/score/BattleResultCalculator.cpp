/*
 * Turns the state of a battle into its overall result, and into a reward, a result row and
 * statistics for each human player. GenerateBattleResult has to run before GeneratePlayersResults,
 * which copies the battle result into the players' replay infos and the short scores into their
 * rewards. AddResults creates the players' entries in BattleEndActions and PlayerData, and
 * AddStatistics completes them, so the first runs for both teams before the second starts. Bots
 * count towards team totals but get no entries of their own.
 */
#include "game/battle/score/BattleResultCalculator.h"

#include "base/Clock.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/replay/Replay.h"
#include "game/battle/score/BattleStatisticsController.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Drakar.h"
#include "game/data/util/ZRRandomUtils.h"
#include "game/effects/fatality/FatalityController.h"

namespace ZR_Core::Analytics {

using Managers::BalanceManager;

namespace {

BXList<int32_t> GetHumanAccounts(const Team& team) {
    BXList<int32_t> accounts;
    for (const auto& [account, player] : team.Players)
        if (!player->SessionInfo->IsBot()) accounts.Add(account);
    return accounts;
}

}

// Reads the battle controller from the session at once, so the session must already have one.
// Leaving out the victory counts means that the daily limit on league bonuses is not applied.
BattleResultCalculator::BattleResultCalculator(BattleSessionBase& battleSession,
                                               StatisticsController& statisticsController, bool isBattleWithRewards,
                                               std::optional<BXDictionary<int32_t, int32_t>> todayVictoriesCount)
    : TodayVictoriesCount(std::move(todayVictoriesCount)), m_session(battleSession),
      m_battle(*battleSession.BattleController), m_statistics(statisticsController),
      m_isBattleWithRewards(isBattleWithRewards) {}

/// Includes bots.
BattleResultCalculator::TeamStats BattleResultCalculator::GetTeamStats(const Team& team) const {
    TeamStats stats;
    for (const auto& [account, player] : team.Players) {
        const auto& info = *player->AccountGameplayInfo;
        stats.Metascore += info.Metascore;
        // Adds the change to the trophies from before the battle, so this is the total after it.
        // Both changes are added, so a loss has to be stored as a negative number.
        stats.Trophies += info.PlayerTrophies + (team.IsTeamWin ? info.DeltaTrophiesWin : info.DeltaTrophiesDefeat);
        if (player->SessionInfo->IsBot()) stats.Bots++;
    }
    // Valor is summed over the characters on the team's ships, unlike the values above, which come
    // from its players.
    for (const auto& drakar : m_battle.DrakarManager->GetTeamDrakars(team.TeamUID))
        for (const auto& hero : drakar->Characters) stats.Valor += hero->Desc.Valor;
    stats.Score = m_battle.ScoreController->GetScoresByTeam(team.TeamUID);
    // Counts the ships that this team burned, not those it lost. AddStatistics therefore reads a
    // team's own losses from the enemy's stats.
    stats.DrakkarScore = m_battle.ScoreController->GetBurnedDrakarsByTeam(team.TeamUID);
    return stats;
}

// ---- Battle results

void BattleResultCalculator::GenerateBattleResult(int32_t battleID, int32_t balanceVersion, int32_t cmdVersion,
                                                  std::optional<bool> overrideTeam1, std::optional<bool> overrideTeam2,
                                                  std::optional<::BattleEndReason> endReason) {
    const TeamStats team1 = GetTeamStats(*m_session.Team1);
    const TeamStats team2 = GetTeamStats(*m_session.Team2);
    ZR_Core::BattleResultDesc& result = BattleResultDesc;
    result.BattleID = battleID;
    // The overrides change the stored result and the replay infos made from it. Trophy totals and
    // rewards still follow IsTeamWin.
    result.Team1Win = overrideTeam1.value_or(m_session.Team1->IsTeamWin);
    result.Team2Win = overrideTeam2.value_or(m_session.Team2->IsTeamWin);
    result.Team1DrakkarScore = team1.DrakkarScore;
    result.Team2DrakkarScore = team2.DrakkarScore;
    result.Team1TotalScore = team1.Score;
    result.Team2TotalScore = team2.Score;
    result.EndReason = endReason.value_or(m_session.SessionController->EndReason);
    // Also used as the replay's date, so all players' replay infos carry the same time. The
    // rewards read the clock on their own.
    result.CreateDate = base::Clock::Device().UtcNow();
    result.ArenaType = m_session.ArenaType();
    result.BattleMode = m_session.BattleMode();
    result.ThorHammerTeamOwnership = m_statistics.ThorHammerTeamOwnership;
    result.Team1Metascore = team1.Metascore;
    result.Team2Metascore = team2.Metascore;
    result.BalanceVersion = balanceVersion;
    result.ReplayVersion = ReplayVersion;
    result.CmdVersion = cmdVersion;
    result.AccountExtra.FatalityEnabled = m_battle.FatalityController->FatalityEnabled;

    // Written from the first team's point of view; FillRewards swaps the sides for players of the
    // second team. Assigning the whole struct also resets any field not named here.
    ShortBattleInfoDesc = {.Team1Score = team1.Score,
                           .Team2Score = team2.Score,
                           .Team1KillsCount = m_statistics.GetKillsCountByTeam(TeamType::Team1),
                           .Team2KillsCount = m_statistics.GetKillsCountByTeam(TeamType::Team2),
                           .Team1DrakkarBurnedCount = m_statistics.GetDrakkarBurnedCountByTeam(TeamType::Team1),
                           .Team2DrakkarBurnedCount = m_statistics.GetDrakkarBurnedCountByTeam(TeamType::Team2)};
}

// ---- Player results

void BattleResultCalculator::GeneratePlayersResults() {
    AddResults(*m_session.Team1);
    AddResults(*m_session.Team2);
    const TeamStats team1 = GetTeamStats(*m_session.Team1);
    const TeamStats team2 = GetTeamStats(*m_session.Team2);
    // The player's own team comes first and its enemy second, so the stats change places between
    // the two calls.
    AddStatistics(*m_session.Team1, team1, team2);
    AddStatistics(*m_session.Team2, team2, team1);
}

void BattleResultCalculator::AddResults(const Team& team) {
    const auto& result = BattleResultDesc;
    for (const int32_t account : GetHumanAccounts(team)) {
        const Team::TeamPlayerInfo& player = *team.Players[account];
        const auto battleEnd = base::Make<VillageActionBattleEndData>();
        // The entry refers to the same object as `battleEnd`, so everything filled in below
        // reaches it although it is added first.
        BattleEndActions.Add(account, {account, battleEnd});

        auto& replay = battleEnd->ReplayInfoDesc;
        replay.BattleId = result.BattleID;
        replay.Date = result.CreateDate;
        replay.ArenaType = result.ArenaType;
        // Taken from the battle result, so an override shows up in the replay info even where the
        // player's own reward says otherwise.
        replay.Team1Win = result.Team1Win;
        replay.Team2Win = result.Team2Win;
        replay.Team1Metascore = result.Team1Metascore;
        replay.Team2Metascore = result.Team2Metascore;
        replay.Team1DrakkarScore = result.Team1DrakkarScore;
        replay.Team2DrakkarScore = result.Team2DrakkarScore;
        replay.Team1TotalScore = result.Team1TotalScore;
        replay.Team2TotalScore = result.Team2TotalScore;
        replay.Team1Accounts = GetHumanAccounts(*m_session.Team1);
        replay.Team2Accounts = GetHumanAccounts(*m_session.Team2);
        replay.Views = 0;
        replay.CmdVersion = result.CmdVersion;
        replay.BalanceVersion = result.BalanceVersion;
        replay.ReplaysVersion = result.ReplayVersion;
        replay.AccountExtra = result.AccountExtra;
        replay.BattleMode = result.BattleMode;

        PlayerBattleRewardDesc& reward = battleEnd->BattleRewardDesc;
        reward.When = base::Clock::Device().UtcNow();
        reward.ArenaType = m_session.ArenaType();
        reward.BattleMode = m_session.BattleMode();
        reward.BattleStatistics = m_battle.BattleStatisticsController->GetBattleStatisticsDescForAccount(account);
        // In a draw nobody has won, whatever IsTeamWin says. Victory points, the league bonus and
        // the summary all depend on this flag, so it is set before FillRewards runs.
        reward.IsWon = team.IsTeamWin && !m_session.IsDraw();
        reward.BattleEndReason = result.EndReason;
        // In a battle without rewards the amounts keep their defaults, and the player still gets a
        // reward entry with the statistics and the outcome.
        if (m_isBattleWithRewards) FillRewards(reward, player);
        // The reward has to be complete here: GetPlayerResult sums up its amounts, and GetSummary
        // later works with what is stored.
        PlayerData.Add(account, {.Result = GetPlayerResult(reward, team, player), .Reward = reward});
    }
}

/// Players see the values of their own team first.
static ZR_Core::ShortBattleInfoDesc SwapTeams(ZR_Core::ShortBattleInfoDesc battle) {
    // The battle is passed by value, so the shared ShortBattleInfoDesc stays as it is for the
    // other players. A new pair of team values needs a swap here too.
    std::swap(battle.Team1Score, battle.Team2Score);
    std::swap(battle.Team1KillsCount, battle.Team2KillsCount);
    std::swap(battle.Team1DrakkarBurnedCount, battle.Team2DrakkarBurnedCount);
    return battle;
}

void BattleResultCalculator::FillRewards(PlayerBattleRewardDesc& reward, const Team::TeamPlayerInfo& player) const {
    const auto& balance = BalanceManager::Instance();
    const auto& info = *player.AccountGameplayInfo;
    const int32_t account = player.SessionInfo->AccountID;
    BattleRewardDesc& battleReward = reward.BattleReward;
    battleReward.Silver = player.SilverProfit;
    if (info.IsPremiumAccount) {
        // The premium bonus is stored beside the battle's silver rather than added to it, and
        // GetPlayerResult adds the two up. It is computed from battle silver alone, without the
        // silver of a league bonus.
        battleReward.IsPremiumApplied = true;
        battleReward.PremiumBonusSilver =
            balance.GetPremiumBonusForSilverValue(battleReward.Silver, info.PlayerVIPPoints);
    }
    battleReward.Gold = player.GoldProfit;
    battleReward.Trophies = player.ReceivedTrophies;
    battleReward.Materials = m_battle.LootController->GetCollectedMaterials(account);
    battleReward.Runes = m_battle.LootController->GetCollectedRunes(account);
    // The league follows from the trophies before the battle, the same value to which GetTeamStats
    // adds the change.
    const auto league = balance.GetLeagueSettings(info.PlayerTotalBattles, info.PlayerTrophies);
    if (HasLeagueBonus(reward, account, league->MaxRewardsPerDay))
        reward.LeagueReward = Utils::ZRRandomUtils::GenerateLeagueBonuses(*league, m_session.ArenaType());
    battleReward.Valor = m_battle.ScoreController->GetTotalScoreByAccount(account);
    const BattleSettingsDesc& settings = m_session.BattleSettings();
    // A draw clears IsWon for both sides, so both teams get the points for a defeat.
    battleReward.BattlePoints = reward.IsWon ? settings.VictoryPoints : settings.DefeatPoints;
    reward.ShortBattleInfoDesc =
        player.SessionInfo->TeamUID == TeamType::Team2 ? SwapTeams(ShortBattleInfoDesc) : ShortBattleInfoDesc;
    FillCharactersValor(reward, player);
}

/// Characters gain valor for what they did, up to the limit of the ship's level. The rest is lost, and the player is
/// shown how much.
void BattleResultCalculator::FillCharactersValor(PlayerBattleRewardDesc& reward,
                                                 const Team::TeamPlayerInfo& player) const {
    const auto& balance = BalanceManager::Instance();
    const auto& info = *player.AccountGameplayInfo;
    for (const auto& score : m_battle.ScoreController->Scores()) {
        // The list has the scores of all players' characters, so those of other accounts are
        // skipped.
        if (score->AccountID != player.SessionInfo->AccountID) continue;
        const auto* hero = info.Characters.Find([&](const auto& desc) { return desc.DBID == score->CharacterDBID; });
        // A score whose character isn't in the player's account info has no valor limit to check
        // against and is left out.
        if (!hero) continue;
        const int32_t maximum = balance.GetCharacterMaxValorByDrakar(info.DrakarLevel);
        const int64_t baseValor = score->TotalScore + score->BonusScore;
        const int64_t bonus =
            info.IsPremiumAccount ? balance.GetPremiumBonusForValorValue(int32_t(baseValor), info.PlayerVIPPoints) : 0;
        const auto* extra = balance.GeneralSettings->CharactersExtraValor.Find(hero->Type);
        const base::DateTime now = base::Clock::Device().UtcNow();
        // Both ends of the period count. A character type without an entry has no extra valor.
        const bool hasExtraValor = extra && now >= extra->ExtraValorStartDate && now <= extra->ExtraValorEndDate;
        // The coefficient applies to the premium bonus as well as to the base, so the ratio
        // between them stays the same.
        const int64_t earned = (baseValor + bonus) * (hasExtraValor ? extra->ExtraValorCoefficient : 1);
        // Caps the gain at the room left below the maximum. With a maximum of 1000, a character at
        // 950 that earned 120 gets 50, and 70 are lost; one already at the maximum gets nothing.
        // The upper bound is raised to at least 0 because std::clamp needs bounds in order, even
        // if `earned` is negative.
        const int64_t added = std::clamp<int64_t>(maximum - hero->Valor, 0, std::max<int64_t>(earned, 0));
        const auto addValor = [&](auto& valor, int64_t part) {
            // Amounts below 1 leave no entry. This also prevents a division by zero below: if base
            // and bonus add up to 0, both parts are 0 and the lambda returns here.
            if (part < 1) return;
            // Splits the amount in the ratio of bonus to total. With a base of 100 and a bonus of
            // 20, a part of 50 has 50 * 20 / 120 = 8 from the bonus and 42 from the base. The
            // division rounds down and the remainder goes to the base, so the pair still adds up
            // to the part.
            const int64_t partOfBonus = part * bonus / (baseValor + bonus);
            valor.Add(hero->DBID, {int32_t(part - partOfBonus), int32_t(partOfBonus)});
        };
        addValor(reward.CharactersValor, added);
        // The same split applies to the lost valor, so the two entries together cover everything
        // the character earned.
        addValor(reward.BurntValor, earned - added);
    }
}

bool BattleResultCalculator::HasLeagueBonus(const PlayerBattleRewardDesc& reward, int32_t accountID,
                                            int32_t maxPerDay) const {
    // Relies on IsWon being set already. A draw therefore gives no bonus to either team.
    if (!reward.IsWon || m_session.BattleMode() == BattleMode::WeeklyMod) return false;
    const int32_t* victoriesToday = TodayVictoriesCount ? TodayVictoriesCount->Find(accountID) : nullptr;
    // With a limit of 3, a count of 2 still allows the bonus and a count of 3 doesn't. If there
    // are no counts, or none for this account, the bonus is given.
    return !victoriesToday || *victoriesToday < maxPerDay;
}

PlayerBattleResultDesc BattleResultCalculator::GetPlayerResult(const PlayerBattleRewardDesc& reward, const Team& team,
                                                               const Team::TeamPlayerInfo& player) const {
    const int32_t account = player.SessionInfo->AccountID;
    const auto& info = *player.AccountGameplayInfo;
    const BattleRewardDesc& battleReward = reward.BattleReward;
    PlayerBattleResultDesc row;
    row.BattleResultID = BattleResultDesc.ID;
    row.TeamID = static_cast<int32_t>(team.TeamUID);
    row.AccountID = account;
    row.AccountName = info.PlayerName;
    row.AccountLevel = info.AccountLevel;
    // The trophies before the battle; the change is in ReceivedTrophies.
    row.AccountTrophies = info.PlayerTrophies;
    row.Survived = !m_battle.IsPlayerDead(account);
    row.DrakkarSurvived = !m_battle.IsPlayerDrakkarBurned(account);
    row.ReceivedValor = battleReward.Valor + reward.RaidReward.BattleReward.Valor;
    row.ReceivedGold = battleReward.Gold;
    // Adds up what the reward keeps apart: 200 silver from the battle, 50 as premium bonus and 30
    // from the league bonus are shown as 280.
    row.ReceivedSilver = battleReward.Silver + battleReward.PremiumBonusSilver + reward.LeagueReward.Silver;
    row.ReceivedTrophies = battleReward.Trophies;
    row.ReceivedMaterials = SumOf(battleReward.Materials) + SumOf(reward.LeagueReward.Materials);
    row.ReceivedRunes = SumOf(battleReward.Runes) + SumOf(reward.LeagueReward.Runes);
    return row;
}

// ---- Statistics

BattleSummary BattleResultCalculator::GetSummary(const Team& team, const Team::TeamPlayerInfo& player) const {
    const int32_t account = player.SessionInfo->AccountID;
    // The entry must exist already, which is why AddResults runs first.
    const PlayerBattleRewardDesc& reward = PlayerData[account].Reward;
    const LootController& loot = *m_battle.LootController;
    const ScoreController& scores = *m_battle.ScoreController;
    BattleSummary summary;
    summary.IsWon = reward.IsWon;
    summary.ArenaType = m_session.ArenaType();
    summary.Duration = m_battle.CurrBattleTime();
    // Compares with all members of the team, bots included. The player is among them and passes
    // the comparison with their own score. Players tied for the highest score all count as first.
    summary.IsFirstInTeam = std::ranges::all_of(team.Players, [&](const auto& other) {
        return scores.GetTotalScoreByAccount(account) >= scores.GetTotalScoreByAccount(other.Key);
    });
    summary.TeamKeptItsDrakkars = team.IsAllTeamDrakarsAlive(m_battle);
    summary.Valor = reward.BattleReward.Valor;
    // Several stacks can have the same type, so their counts are added up: stacks of 2 and 3
    // become 5.
    for (const MaterialDesc& material : loot.GetCollectedMaterials(account))
        summary.RobbedMaterials.GetOrAdd(material.Type) += material.Count;
    summary.RobbedRunes = loot.GetTotalCollectedRunesCount(account);
    summary.RobbedGold = loot.GetCountRobbedGold(account);
    summary.RobbedSilver = loot.GetCountRobbedSilver(account);
    summary.RobbedBuildings = loot.GetCountLootedBuildings(account);
    // Empty slots are skipped. The number used is the difference to the start of the battle: from
    // 5 down to 2 means 3 used. Glyphs that weren't used get no entry, and slots with the same
    // effect are added together.
    for (const auto& glyph : player.AccountGameplayInfo->Locket)
        if (glyph && glyph->InitialCount != glyph->GlyphDesc.Count)
            summary.UsedGlyphs.GetOrAdd(glyph->EffectType) += glyph->InitialCount - glyph->GlyphDesc.Count;
    return summary;
}

static PlayerStatisticDesc::Counters GetNonZeroCounters(const PlayerStatisticDesc& statistics) {
    PlayerStatisticDesc::Counters counters;
    // Leaving out zeros means that a missing counter stands for no change.
    for (const StatisticsActionType type : StatisticsActionTypes())
        if (const int64_t value = statistics.GetStatisticValue(type); value != 0) counters.Add(type, value);
    return counters;
}

void BattleResultCalculator::AddStatistics(const Team& team, const TeamStats& ownStats, const TeamStats& enemyStats) {
    for (const int32_t account : GetHumanAccounts(team)) {
        PlayerStatisticDesc statistics = m_statistics.GetTotalStatisticsForAccount(account);
        try {
            // Has to come before the counters are read below, so that they include the outcome of
            // this battle.
            statistics.UpdateBattleEnded(GetSummary(team, *team.Players[account]));
        } catch (const base::ArgumentException&) { // the arena has no counters; all other counters have been updated
        }
        // The cast is unchecked and relies on AddResults having stored this type for the same
        // account.
        auto& battleEnd = static_cast<VillageActionBattleEndData&>(*BattleEndActions[account].Data);
        battleEnd.DeltaStatistics = GetNonZeroCounters(statistics);
        battleEnd.DeltaStatisticsDesc = statistics.StatisticsDesc;
        const auto counter = [&](StatisticsActionType type) {
            return static_cast<int32_t>(statistics.GetStatisticValue(type));
        };
        // Sets just the analytics part of the entry; the result and the reward from AddResults
        // stay as they are.
        PlayerData[account].AnalyticsData = {
            .SpawnedCharacters = m_statistics.GetSpawnedCharacters(account),
            .DeadCharacters = m_statistics.GetDeadCharacters(account),
            .CharacterSwitches = counter(StatisticsActionType::TotalSoulChangedIfCurrentAlive),
            .Kills = counter(StatisticsActionType::TotalKills),
            .ShockStates = counter(StatisticsActionType::TotalLocalPlayerShocks),
            .SuccessBlock = counter(StatisticsActionType::TotalLocalPlayerHitImmunities),
            .PlayerTeamTrophies = ownStats.Trophies,
            .EnemyTeamTrophies = enemyStats.Trophies,
            .PlayerTeamValor = ownStats.Valor,
            .EnemyTeamValor = enemyStats.Valor,
            .PlayerScore = ownStats.Score,
            .EnemyScore = enemyStats.Score,
            .AlliedBurnedDrakkars = enemyStats.DrakkarScore, // the enemies burned them
            .PlayerTeamMetascore = ownStats.Metascore,
            .EnemyTeamMetascore = enemyStats.Metascore,
            .AlliedBots = ownStats.Bots,
            .EnemyBots = enemyStats.Bots,
            .TotalBattles = counter(StatisticsActionType::TotalBattlesIncludingSinglePlayer),
            .Team = team.TeamUID,
            .TotalRobbedBuildings = counter(StatisticsActionType::TotalRobbedBuildings),
        };
    }
}

}
