/*
 * Applies the rules of the balance to the values that derived classes supply through virtual
 * methods: which rewards can be claimed, how trophies change and which season a hero belongs to.
 * The checks change nothing and return the first reason that applies, so the order of their tests
 * decides which error the player gets. Changes go through the virtual setters.
 * UnlockPremiumForJarls reads the session and needs Init first.
 */
#include "village/session/SeasonControllers.h"

#include "base/Rounding.h"
#include "game/balance/BalanceManager.h"
#include "game/data/balance/BattlePass.h"
#include "village/buildings/VillageController.h"
#include "village/session/VillageSessionBase.h"

using ZR_Core::Managers::BalanceManager;

BattlePassError BattlePassControllerBase::CanOpenNextLevelByResources() const {
    const auto& cost = BalanceManager::Instance().BattlePass->OpenLevel;
    if (!Owner().HasResourceCount(cost.Type, cost.Count)) return BattlePassError::NotEnoughResources;
    const LastLevels last = GetLastLevels();
    return last.Open < last.Unlocked ? BattlePassError::NoError : BattlePassError::LevelLocked;
}

// With level 5 unlocked and level 3 opened, level 4 gives LevelClosed, and so does level 6,
// because the test against the opened level comes first.
BattlePassError BattlePassControllerBase::CanTakeReward(int32_t level, bool isPremiumReward) const {
    const LastLevels last = GetLastLevels();
    if (isPremiumReward && !IsPremium()) return BattlePassError::NoPremium;
    if (last.Open < level) return BattlePassError::LevelClosed;
    if (last.Unlocked < level) return BattlePassError::LevelLocked;
    return IsRewardTaken(level, isPremiumReward) ? BattlePassError::AlreadyRewardTaken : BattlePassError::NoError;
}

int32_t LeagueControllerBase::LeagueNumber() const {
    return BalanceManager::Instance().GetLeagueNumber(TotalBattles(), Trophies());
}
BalanceRecord<ILeagueSettings> LeagueControllerBase::League() const {
    return BalanceManager::Instance().GetLeagueSettings(TotalBattles(), Trophies());
}
void LeagueControllerBase::AddTrophies(int32_t count) {
    const int32_t maximum = base::TowardZero(Rules().TrophiesCalculator.T3);
    // Adds in 64 bits, so that a large count can't overflow before the clamp. With 30 trophies, a
    // count of -50 gives 0.
    SetTrophies(static_cast<int32_t>(std::clamp<int64_t>(int64_t{Trophies()} + count, 0, maximum)));
}
int32_t LeagueControllerBase::GetReachedValue(const ILeagueSettings& league) const {
    return league.IsNovice() ? static_cast<int32_t>(TotalBattles()) : MaxSeasonTrophies();
}
LeagueError LeagueControllerBase::CanTakeReward(int32_t leagueNumber, int32_t rewardIndex) const {
    const RewardState reward = GetRewardState(leagueNumber, rewardIndex);
    if (reward.IsTaken) return LeagueError::AlreadyRewardTaken;
    // This is the league that the reward belongs to, not the player's current one. It decides
    // whether battles or trophies are compared.
    const auto league = BalanceManager::Instance().GetLeagueSettingsByNumber(leagueNumber);
    return GetReachedValue(*league) < reward.Value ? LeagueError::NoTrophiesNeeded : LeagueError::NoError;
}
int32_t LeagueControllerBase::TrophiesAfterSeason(int32_t trophies) {
    const auto& best = BalanceManager::Instance().LegendaryLeague;
    // With a minimum of 5000, 5600 trophies become 5000 and 4200 stay. Without a best league in
    // the balance nothing is cut.
    return best ? std::min(trophies, best->Value.MinCount) : trophies;
}

void SeasonControllerBase::UnlockPremiumForJarls() {
    const int32_t points = m_session->VillageController->VIPPoints();
    if (!BattlePassController->IsPremium() &&
        BalanceManager::Instance().GetVIPStatusByVIPPoints(points) >= ZR_Core::VIPStatus::Jarl)
        BattlePassController->SetPremium();
}

bool SeasonControllerBase::IsSeasonWithCharacter(CharacterType characterType) const {
    // 0 if the hero comes with no season.
    const int32_t season = BalanceManager::Instance().GetCharacterBattlePassSeasonIndex(characterType) + 1;
    return season > 0 && season == SeasonNumber(); // the season number is 0 until it is known
}
bool SeasonControllerBase::IsCharacterInNextSeasons(CharacterType characterType) const {
    // Indexes start at 0 and season numbers at 1. A hero without a season gives 0 here and so
    // isn't in a later one.
    return BalanceManager::Instance().GetCharacterBattlePassSeasonIndex(characterType) + 1 > SeasonNumber();
}
