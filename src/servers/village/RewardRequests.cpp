#include "game/balance/BalanceManager.h"
#include "game/data/records/RewardContents.h"
#include "protocol/metagame/ChallengeCommands.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/SeasonCommands.h"
#include "protocol/metagame/TaskCommands.h"
#include "protocol/metagame/TutorialCommands.h"
#include "servers/village/AllVillageRequests.h"
#include "village/challenges/ChallengeController.h"
#include "village/items/InventoryJunk.h"
#include "village/rewards/RewardFacade.h"
#include "village/session/DeepCopy.h"
#include "village/session/TutorialController.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"
#include "village/trade/AdsController.h"

// Rewards for players.

namespace GameServers {
namespace {

using namespace BX::Challenges::Core;
using ZR_Core::Managers::BalanceManager;

/// Returns whether the player's choice is of the same type as the reward, including nested choices.
bool IsValidChoice(const RewardBalanceDesc& balance, RewardType type, const RewardActivateDesc& choice) {
    if (!choice.ActivateDesc || choice.Type() != type) return false;
    const auto* choices = dynamic_cast<const ChoiceRewardDesc*>(&balance);
    if (!choices) return true;
    const auto& chosen = dynamic_cast<const ChoiceRewardActivateDesc&>(*choice.ActivateDesc);
    if (chosen.RewardIndex < 0 || chosen.RewardIndex >= choices->ChoiceRewards.Count()) return false;
    const auto& one = choices->ChoiceRewards[chosen.RewardIndex];
    return IsValidChoice(*one.BalanceDesc, one.Type(), chosen.RewardActivateDesc);
}

/// Determines what exactly the player gets, and gives it.
RewardApplyDesc Give(const VillageRequest& at, const RewardDesc& reward, const RewardActivateDesc& choice,
                     ResourceChangeReason reason) {
    at.Require(IsValidChoice(*reward.BalanceDesc, reward.Type(), choice), "a choice for another reward");
    const RewardApplyDesc given = RewardFacade::CreateApplyDesc(at.Village, *reward.BalanceDesc, choice, reason);
    RewardFacade::ApplyReward(at.Village, given);
    return given;
}

// ---- Tasks

void ClaimTaskReward(const VillageRequest& at, const CmdTakeTaskRewardDesc& wish) {
    std::string error;
    at.Require(at.Village.TaskController->CanTakeTaskReward(wish.TaskID, error), error);
    at.Village.RemoveBonuses(HostVillage::NameOf(*at.Village.TaskController->GetTaskByID(wish.TaskID)));
    at.Village.TakeTaskReward(wish.TaskID);
}

void ChangeTask(const VillageRequest& at, const CmdChangeDailyTaskDesc& wish) {
    TaskController& tasks = *at.Village.TaskController;
    if (!tasks.DailyTasks().ContainsKey(wish.TaskID)) return; // its day is over, and the player has new tasks
    at.Require(tasks.CanChangeDailyTask(wish.TaskID), "it can't be exchanged");
    const TaskProgressDesc next = tasks.CreateDailyTaskForChange(wish.TaskID);
    at.Answer<CmdChangeDailyTaskAnswerDesc>([&](auto& answer) {
        answer.TaskIDForDelete = wish.TaskID;
        answer.TaskProgressForAdd = DeepCopy(next);
    });
    tasks.ChangeDailyTask(wish.TaskID, next);
}

// ---- Rewards for returning

void ClaimDailyReward(const VillageRequest& at, const CmdTakeDailyRewardDesc& wish) {
    DailyRewardsDesc& daily = at.Village.PlayerDesc.DailyRewardsDesc;
    at.Require(at.Village.CanClaimDailyReward() && wish.Day == daily.RewardsTaken + 1, "not the day for it");
    ++daily.RewardsTaken;
    const auto reward = BalanceManager::Instance().GetDailyRewardDesc(wish.Day);
    const auto given = Give(at, reward->Desc, wish.RewardActivateDesc, ResourceChangeReason::DailyReward);
    at.Answer<CmdTakeDailyRewardAnswerDesc>([&](auto& answer) { answer.RewardApplyDesc = given; });
}

void ClaimBonuses(const VillageRequest& at, const CmdAcceptBonusesDesc& wish) {
    for (const int32_t id : wish.Bonuses) {
        at.Village.AcceptBonus(id); // if this fails, the bonus is lost
        at.Village.ReceivedBonuses.Remove(id);
    }
}

// ---- Season, battle pass and league

void GetSeason(const VillageRequest& at, const CmdGetSeasonDesc&) {
    at.Answer<CmdGetSeasonAnswerDesc>([&](auto& answer) { at.Village.Season->FillAnswer(answer); });
}
void MarkSeasonSeen(const VillageRequest& at, const CmdViewNewSeasonDesc&) {
    at.Village.Season->Desc.NewSeasonViewed = true;
    at.Answer();
}
void GetBattlePass(const VillageRequest& at, const CmdGetBattlePassDesc&) {
    const HostSeason& season = *at.Village.Season;
    at.Answer<CmdGetBattlePassAnswerDesc>(
        [&](auto& answer) { answer.Desc = season.BattlePass->ForClient(season.SeasonNumber(), season.End()); });
}
void GetLeague(const VillageRequest& at, const CmdGetLeagueDesc&) {
    at.Answer<CmdGetLeagueAnswerDesc>([&](auto& answer) { answer.Desc = at.Village.Season->League->ForClient(); });
}

void ClaimBattlePassReward(const VillageRequest& at, const CmdTakeBattlePassRewardDesc& wish) {
    HostBattlePass& pass = *at.Village.Season->BattlePass;
    const BattlePassError error = pass.CanTakeReward(wish.Level, wish.Premium);
    at.Require(error == BattlePassError::NoError, base::EnumText(error));
    const RewardDesc& reward = pass.TakeReward(wish.Level, wish.Premium);
    at.Village.RemoveBonuses(pass.NameOf(wish.Level, wish.Premium));
    const auto given = Give(at, reward, wish.RewardActivateDesc, ResourceChangeReason::BattlePassReward);
    at.Answer<CmdTakeBattlePassRewardAnswerDesc>([&](auto& answer) { answer.RewardApplyDesc = given; });
}
/// If the medals of a battle have just opened all levels, the client doesn't know it yet. The player then gets the
/// level without paying.
void OpenBattlePassLevel(const VillageRequest& at, const CmdBattlePassOpenNextLevelDesc&) {
    HostBattlePass& pass = *at.Village.Season->BattlePass;
    const BattlePassError error = pass.CanOpenNextLevelByResources();
    const bool isFree = error == BattlePassError::LevelLocked;
    at.Require(isFree || error == BattlePassError::NoError, base::EnumText(error));
    if (!isFree) {
        const ResourceDesc& cost = BalanceManager::Instance().BattlePass->OpenLevel;
        at.Owner.ChangeResourceCount(cost.Type, -cost.Count, ResourceChangeReason::BattlePassOpenLevel);
        ++pass.Desc.LastOpenLevel;
    }
    at.Answer<CmdBattlePassOpenNextLevelAnswerDesc>([&](auto& answer) {
        answer.LastOpenLevel = pass.Desc.LastOpenLevel;
        answer.IsFree = isFree;
    });
}
void ClaimStash(const VillageRequest& at, const CmdTakeBattlePassCacheDesc&) {
    BattlePassDesc& pass = at.Village.Season->BattlePass->Desc;
    const int32_t count = std::exchange(pass.PrevSeasonCache, 0);
    at.Owner.ChangeResourceCount(pass.PrevSeasonCacheResourceType, count, ResourceChangeReason::BattlePassTakeCache);
    at.Answer<CmdTakeBattlePassCacheAnswerDesc>([&](auto& answer) {
        answer.CacheResourceType = pass.PrevSeasonCacheResourceType;
        answer.CacheCount = count;
    });
}

void ClaimLeagueReward(const VillageRequest& at, const CmdTakeLeagueRewardDesc& wish) {
    HostLeague& league = *at.Village.Season->League;
    const LeagueError error = league.CanTakeReward(wish.LeagueNumber, wish.RewardIndex);
    at.Require(error == LeagueError::NoError, base::EnumText(error));
    league.SetRewardTaken(wish.LeagueNumber, wish.RewardIndex);
    at.Village.RemoveBonuses(league.NameOf(wish.LeagueNumber, wish.RewardIndex));
    const auto given = Give(at, *league.FindReward(wish.LeagueNumber, wish.RewardIndex), wish.RewardActivateDesc,
                            ResourceChangeReason::BattleRewardLeague);
    at.Answer<CmdTakeLeagueRewardAnswerDesc>([&](auto& answer) { answer.RewardApplyDesc = given; });
}

/// Claims the reward of a victory. The copy that the client sends only identifies which one the player means.
void ClaimVictoryReward(const VillageRequest& at, const CmdProcessExtraLeagueRewardDesc& wish) {
    BXList<LeagueRewardDesc>& rewards = at.Village.ServerData.LeagueRewards;
    const LeagueRewardDesc* meant =
        rewards.Find([&](const LeagueRewardDesc& reward) { return base::AreEqual(reward, wish.LeagueReward); });
    at.Require(meant, "no such reward");
    const LeagueRewardDesc reward = *meant;
    rewards.RemoveAt(meant - rewards.begin());
    at.Owner.ApplyLeagueReward(reward, {});
    if (!wish.AdViewed) return;
    at.Require(at.Village.AdsController->CanTakeExtraLeagueReward(), "no more adverts today");
    at.Village.AdsController->TakeExtraLeagueReward(reward);
    at.Village.AdvertisementViewed(0);
}

// ---- Challenges

void JoinChallenge(const VillageRequest& at, const CmdJoinChallengeDesc& wish) {
    ChallengeController& challenges = *at.Village.ChallengeController;
    const ChallengeJoiningResult result = challenges.CanJoin(wish.ChallengeID);
    PersonalChallengeResultDesc mine;
    if (result == ChallengeJoiningResult::Success) {
        mine = at.Realm.Challenges->Join(at.Account, wish.ChallengeID);
        challenges.PayJoiningCost(wish.ChallengeID);
        challenges.JoinChallenge(mine);
    }
    at.Answer<CmdJoinChallengeAnswerDesc>([&](auto& answer) {
        answer.ChallengeID = wish.ChallengeID;
        answer.JoiningResult = result;
        answer.ChallengeResultDesc = mine;
    });
}
void ClaimChallengeReward(const VillageRequest& at, const CmdTakeChallengeRewardDesc& wish) {
    ChallengeController& challenges = *at.Village.ChallengeController;
    if (!challenges.IsJoined(wish.ChallengeID)) return; // the challenge has just been removed, and its reward was given
    at.Require(challenges.CanTakeReward(wish.ChallengeID), "not yet, or not any more");
    const auto& mine = challenges.GetChallengeResultDesc(wish.ChallengeID);
    challenges.TakeChallengeReward(wish.ChallengeID);
    at.Realm.Challenges->Put(mine);
}

/// Adds the names of the players' clans, which the challenges don't know.
template <class Row> BXList<Row> WithClans(const VillageRequest& at, BXList<Row> rows) {
    std::map<int32_t, std::string> clans; // by member
    for (const Clan& clan : at.Realm.Clans->All())
        for (const auto& member : clan.Members) clans[member.AccountId] = clan.Info.Name;
    for (Row& row : rows) row.PlayerClanName = clans[row.AccountID];
    return rows;
}

void GetChallengeLeaderboard(const VillageRequest& at, const CmdGetChallengeLeaderboardDesc& wish) {
    at.Answer<CmdGetChallengeLeaderboardAnswerDesc>([&](auto& answer) {
        answer.ChallengeID = wish.ChallengeID;
        answer.ChallengeResults = WithClans(at, at.Realm.Challenges->Leaderboard(wish.ChallengeID, at.Account));
    });
}
void GetChampions(const VillageRequest& at, const CmdGetLastChampionsLeaderboardDesc&) {
    at.Answer<CmdGetLastChampionsLeaderboardAnswerDesc>(
        [&](auto& answer) { answer.LastChampionsDescs = WithClans(at, at.Realm.Challenges->LastChampions()); });
}
void GetChallengeSeason(const VillageRequest& at, const CmdGetSeasonLeaderboardDesc& wish) {
    at.Answer<CmdGetSeasonLeaderboardAnswerDesc>([&](auto& answer) {
        answer.Season = wish.Season;
        answer.Year = wish.Year;
        answer.SeasonLeaderboardDescs = WithClans(at, at.Realm.Challenges->SeasonLeaderboard(wish.Season, wish.Year));
    });
}
void GetSeasonRank(const VillageRequest& at, const CmdGetPlaceInSeasonLeaderboardDesc& wish) {
    at.Answer<CmdGetPlaceInSeasonLeaderboardAnswerDesc>([&](auto& answer) {
        answer.Year = wish.Year;
        answer.SeasonType = wish.SeasonType;
        answer.Place = at.Realm.Challenges->SeasonRank(wish.SeasonType, wish.Year, at.Account);
    });
}

// ---- The tutorial

void PlayTutorial(const VillageRequest& at, const CmdPlayTutorialPackageDesc& wish) {
    at.Require(at.Village.TutorialController->CanPlayTutorialPackage(wish.PackageID));
    at.Village.PlayTutorialPackage(wish.PackageID);
}
void FinishScreen(const VillageRequest& at) {
    at.Require(at.Village.TutorialController->CanStartNextScreen(), "no tutorial");
    at.Village.FinishTutorialScreen(false);
    at.Answer();
}
void FinishTutorialScreen(const VillageRequest& at, const CmdFinishTutorialScreenDesc&) { FinishScreen(at); }
/// There is no other reward for training battles.
void FinishTutorialBattle(const VillageRequest& at, const CmdFinishTutorialScreenTrainingBattleDesc&) {
    FinishScreen(at);
}

constexpr VillageRequestHandler AllRewardRequests[] = {
    HandlerFor<ClaimTaskReward>,
    HandlerFor<ChangeTask>,
    HandlerFor<ClaimDailyReward>,
    HandlerFor<ClaimBonuses>,
    HandlerFor<GetSeason>,
    HandlerFor<MarkSeasonSeen>,
    HandlerFor<GetBattlePass>,
    HandlerFor<GetLeague>,
    HandlerFor<ClaimBattlePassReward>,
    HandlerFor<OpenBattlePassLevel>,
    HandlerFor<ClaimStash>,
    HandlerFor<ClaimLeagueReward>,
    HandlerFor<ClaimVictoryReward>,
    HandlerFor<JoinChallenge>,
    HandlerFor<ClaimChallengeReward>,
    HandlerFor<GetChallengeLeaderboard>,
    HandlerFor<GetChampions>,
    HandlerFor<GetChallengeSeason>,
    HandlerFor<GetSeasonRank>,
    HandlerFor<PlayTutorial>,
    HandlerFor<FinishTutorialScreen>,
    HandlerFor<FinishTutorialBattle>,
};

}

std::span<const VillageRequestHandler> RewardRequests() { return AllRewardRequests; }

}
