/*
 * Keeps the player's trophies and league rewards as the host last sent them, finds rewards that
 * can be taken and claims them. Refresh replaces the whole state and then informs the screens.
 * AddTrophies runs ahead of the host, whose next answer corrects it. Rewards are addressed by
 * league number and index, and both ways of claiming end in the same TakeReward with a finished
 * activation.
 */
#include "client/village/LeagueControllerClient.h"

#include "client/village/PlayersVillage.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"

using Duskel::Async::Task;
using ZR_Core::LeagueRewardCommandDesc;
using ZR_Core::Managers::BalanceManager;

int64_t LeagueControllerClient::TotalBattles() const {
    return Session().VillageController->PlayerStatisticDesc.GetStatisticValue(StatisticsActionType::TotalBattles);
}
base::DateTime LeagueControllerClient::FinishSeasonTime() const { return PlayerSeason().FinishSeasonTime; }

// Novice leagues count battles, the others trophies. GetMaxValue has to make the same distinction:
// 12 battles with a MaxCount of 20 give 12 of 20.
int32_t LeagueControllerClient::GetValue(const ILeagueSettings& league) const {
    return league.IsNovice() ? static_cast<int32_t>(TotalBattles()) : Trophies();
}
int32_t LeagueControllerClient::GetMaxValue(const ILeagueSettings& league) const {
    return league.IsNovice() ? league.Value.MaxCount : MaxTrophies;
}

void LeagueControllerClient::Refresh(const ZR_Core::LeagueCommandDesc& desc) {
    MaxTrophies = desc.MaxTrophies;
    // The host's number is also kept apart, because AddTrophies can change the other one before
    // the host confirms it.
    SetTrophies(m_hostTrophies = desc.Trophies);
    Session().PlayerDesc.LeagueDesc.Trophies = Trophies();
    // Removes leagues that the host no longer names. Pointers from GetFirstUntakenReward and
    // GetNextReward don't survive this, so they must not be kept across a Refresh.
    LeagueRewards.Clear();
    for (const auto& league : desc.LeagueRewards) LeagueRewards.Add(league.LeagueNumber, league.Rewards);
    // The events come last, so screens that read trophies and rewards find the new state.
    OnlineVillage::NotifyScreens(EventOnRefresh);
    OnlineVillage::NotifyScreens(EventTrophiesChanged);
}

void LeagueControllerClient::AddTrophies(int32_t count) {
    LeagueControllerBase::AddTrophies(count);
    Duskel::Async::Ignore(Get(m_token.Token())); // requests the league from the host, then calls Refresh
}
// Sends no request, so the count differs from the host's until the next Refresh.
void LeagueControllerClient::HackAddTrophies(int32_t count) {
    LeagueControllerBase::AddTrophies(count);
    EventTrophiesChanged.SafeInvoke();
}

// Goes through the leagues in the order of LeagueRewards, then by index. Returns null if nothing
// can be taken.
const LeagueRewardCommandDesc* LeagueControllerClient::GetFirstUntakenReward() const {
    const bool isNovice = League()->IsNovice(); // for newcomers, only league 0 counts
    for (const auto& [league, rewards] : LeagueRewards)
        for (int32_t index = 0; index < rewards.Count(); ++index)
            if ((league == 0 || !isNovice) && CanTakeReward(league, index) == LeagueError::NoError)
                return &rewards[index];
    return nullptr;
}

const LeagueRewardCommandDesc* LeagueControllerClient::GetNextReward(const ILeagueSettings& league,
                                                                     int32_t value) const {
    const auto* const rewards = LeagueRewards.Find(league.Number);
    // The higher of the two counts. With rewards at 100, 200 and 300, a value of 150 and a reached
    // value of 200, the result is the reward at 300. Find takes the first match, so the rewards
    // must be in ascending order.
    const int32_t reached = std::max(value, GetReachedValue(league));
    return rewards ? rewards->Find([&](const auto& reward) { return reward.Value > reached; }) : nullptr;
}

// The league and the index must exist in LeagueRewards; neither is checked here.
LeagueControllerBase::RewardState LeagueControllerClient::GetRewardState(int32_t leagueNumber,
                                                                         int32_t rewardIndex) const {
    const LeagueRewardCommandDesc& reward = LeagueRewards[leagueNumber][rewardIndex];
    return {reward.Value, reward.Taken};
}

// Relies on CanTakeReward alone, without the restriction to league 0 that GetFirstUntakenReward
// has for newcomers.
BXList<LeagueControllerClient::ClaimableReward> LeagueControllerClient::ClaimableRewards() const {
    BXList<ClaimableReward> claimable;
    for (const auto& [league, rewards] : LeagueRewards)
        for (int32_t index = 0; index < rewards.Count(); ++index)
            if (CanTakeReward(league, index) == LeagueError::NoError)
                claimable.Add({league, index, *rewards[index].Reward});
    return claimable;
}

Task<RewardApplyDesc> LeagueControllerClient::TakeReward(int32_t leagueNumber, int32_t rewardIndex, Token token) {
    return TakeReward(leagueNumber, rewardIndex,
                      MakeActivation(*LeagueRewards[leagueNumber][rewardIndex].Reward, "TakeReward"), std::move(token));
}
// Differs from TakeReward only in the activation, which also carries the player's choice.
Task<RewardApplyDesc> LeagueControllerClient::TakeRewardWithChoice(int32_t leagueNumber, int32_t rewardIndex,
                                                                   int32_t selectedIndex, Token token) {
    return TakeReward(
        leagueNumber, rewardIndex,
        MakeChoiceActivation(*LeagueRewards[leagueNumber][rewardIndex].Reward, selectedIndex, "TakeRewardWithChoice"),
        std::move(token));
}
Task<RewardApplyDesc> LeagueControllerClient::TakeReward(int32_t leagueNumber, int32_t rewardIndex,
                                                         RewardActivateDesc activation, Token token) {
    auto request = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdTakeLeagueRewardDesc>();
    request->LeagueNumber = leagueNumber;
    request->RewardIndex = rewardIndex;
    request->RewardActivateDesc = std::move(activation);
    const auto currentSeason = [this] { return Session().SeasonController->SeasonNumber(); };
    // Looks the flag up anew when called, since a Refresh during the wait may have rebuilt the
    // rewards. The season is noted now: if it was 7 and is 8 by then, the result is null, and the
    // new season's reward with the same numbers isn't marked as taken.
    const auto findTakenFlag = [=, this, season = currentSeason()] {
        return season == currentSeason() ? &LeagueRewards[leagueNumber][rewardIndex].Taken : nullptr;
    };
    constexpr bool ApplyInstantly = true;
    return ClaimReward(std::move(request), findTakenFlag, ApplyInstantly, std::move(token));
}
