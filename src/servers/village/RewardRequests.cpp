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

// Requests for the rewards of tasks, seasons, leagues and contests, and for the progress of the tutorial.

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
    const auto& option = choices->ChoiceRewards[chosen.RewardIndex];
    return IsValidChoice(*option.BalanceDesc, option.Type(), chosen.RewardActivateDesc);
}

/// Determines what exactly the player gets, and gives it.
RewardApplyDesc Give(const VillageRequest& context, const RewardDesc& reward, const RewardActivateDesc& choice,
                     ResourceChangeReason reason) {
    context.Require(IsValidChoice(*reward.BalanceDesc, reward.Type(), choice), "the choice doesn't match the reward");
    const RewardApplyDesc applied = RewardFacade::CreateApplyDesc(context.Village, *reward.BalanceDesc, choice, reason);
    RewardFacade::ApplyReward(context.Village, applied);
    return applied;
}

// ---- Tasks

void ClaimTaskReward(const VillageRequest& context, const CmdTakeTaskRewardDesc& request) {
    std::string error;
    context.Require(context.Village.TaskController->CanTakeTaskReward(request.TaskID, error), error);
    // If the task expired while the request was on its way, bonuses have replaced its rewards.
    context.Village.RemoveBonuses(HostVillage::NameOf(*context.Village.TaskController->GetTaskByID(request.TaskID)));
    context.Village.TakeTaskReward(request.TaskID);
}

void ChangeTask(const VillageRequest& context, const CmdChangeDailyTaskDesc& request) {
    TaskController& tasks = *context.Village.TaskController;
    const auto* const task = tasks.DailyTasks().Find(request.TaskID);
    if (!task || (*task)->IsCompleted())
        return; // its day is over, or a battle that the client didn't know has finished it
    context.Require(tasks.CanChangeDailyTask(request.TaskID), "the task can't be changed");
    const TaskProgressDesc next = tasks.CreateDailyTaskForChange(request.TaskID);
    context.Answer<CmdChangeDailyTaskAnswerDesc>([&](auto& answer) {
        answer.TaskIDForDelete = request.TaskID;
        answer.TaskProgressForAdd = DeepCopy(next);
    });
    tasks.ChangeDailyTask(request.TaskID, next);
}

// ---- Rewards for returning

void ClaimDailyReward(const VillageRequest& context, const CmdTakeDailyRewardDesc& request) {
    DailyRewardsDesc& daily = context.Village.PlayerDesc.DailyRewardsDesc;
    context.Require(context.Village.CanClaimDailyReward() && request.Day == daily.RewardsTaken + 1,
                    "this daily reward isn't available");
    ++daily.RewardsTaken;
    const auto reward = BalanceManager::Instance().GetDailyRewardDesc(request.Day);
    const auto applied = Give(context, reward->Desc, request.RewardActivateDesc, ResourceChangeReason::DailyReward);
    context.Answer<CmdTakeDailyRewardAnswerDesc>([&](auto& answer) { answer.RewardApplyDesc = applied; });
}

void ClaimBonuses(const VillageRequest& context, const CmdAcceptBonusesDesc& request) {
    for (const int32_t id : request.Bonuses) {
        context.Village.AcceptBonus(id); // a reward that can't be given any more is logged, and lost
        context.Village.ReceivedBonuses.Remove(id);
    }
}

// ---- Season, battle pass and league

void GetSeason(const VillageRequest& context, const CmdGetSeasonDesc&) {
    context.Answer<CmdGetSeasonAnswerDesc>([&](auto& answer) { context.Village.Season->FillAnswer(answer); });
}
void MarkSeasonSeen(const VillageRequest& context, const CmdViewNewSeasonDesc&) {
    context.Village.Season->Desc.NewSeasonViewed = true;
    context.Answer();
}
void GetBattlePass(const VillageRequest& context, const CmdGetBattlePassDesc&) {
    const HostSeason& season = *context.Village.Season;
    context.Answer<CmdGetBattlePassAnswerDesc>(
        [&](auto& answer) { answer.Desc = season.BattlePass->ForClient(season.SeasonNumber(), season.End()); });
}
void GetLeague(const VillageRequest& context, const CmdGetLeagueDesc&) {
    context.Answer<CmdGetLeagueAnswerDesc>(
        [&](auto& answer) { answer.Desc = context.Village.Season->League->ForClient(); });
}

void ClaimBattlePassReward(const VillageRequest& context, const CmdTakeBattlePassRewardDesc& request) {
    HostBattlePass& pass = *context.Village.Season->BattlePass;
    const BattlePassError error = pass.CanTakeReward(request.Level, request.Premium);
    context.Require(error == BattlePassError::NoError, base::EnumText(error));
    const RewardDesc& reward = pass.TakeReward(request.Level, request.Premium);
    context.Village.RemoveBonuses(pass.NameOf(request.Level, request.Premium));
    const auto applied = Give(context, reward, request.RewardActivateDesc, ResourceChangeReason::BattlePassReward);
    context.Answer<CmdTakeBattlePassRewardAnswerDesc>([&](auto& answer) { answer.RewardApplyDesc = applied; });
}
/// Players open unlocked levels with medals, or buy them. If the medals of a battle have just opened the last one, the
/// client may still ask to buy it. Then the player pays nothing.
void OpenBattlePassLevel(const VillageRequest& context, const CmdBattlePassOpenNextLevelDesc&) {
    HostBattlePass& pass = *context.Village.Season->BattlePass;
    const BattlePassError error = pass.CanOpenNextLevelByResources();
    const bool isOpen = error == BattlePassError::LevelLocked; // by a battle that the client doesn't know yet
    context.Require(isOpen || error == BattlePassError::NoError, base::EnumText(error));
    const ResourceDesc& cost = BalanceManager::Instance().BattlePass->OpenLevel;
    context.Owner.ChangeResourceCount(cost.Type, -cost.Count, ResourceChangeReason::BattlePassOpenLevel);
    if (!isOpen) ++pass.Desc.LastOpenLevel;
    context.Answer<CmdBattlePassOpenNextLevelAnswerDesc>(
        [&](auto& answer) { answer.LastOpenLevel = pass.Desc.LastOpenLevel; });
    if (!isOpen) return;
    context.Village.ConvertToBonuses("BattlePass", {MoneyReward(cost.Type, cost.Count)}); // the player gets it back
    context.Village.SendChests();
}
void ClaimStash(const VillageRequest& context, const CmdTakeBattlePassCacheDesc&) {
    BattlePassDesc& pass = context.Village.Season->BattlePass->Desc;
    const int32_t count = std::exchange(pass.PrevSeasonCache, 0);
    context.Owner.ChangeResourceCount(pass.PrevSeasonCacheResourceType, count,
                                      ResourceChangeReason::BattlePassTakeCache);
    context.Answer<CmdTakeBattlePassCacheAnswerDesc>([&](auto& answer) {
        answer.CacheResourceType = pass.PrevSeasonCacheResourceType;
        answer.CacheCount = count;
    });
}

void ClaimLeagueReward(const VillageRequest& context, const CmdTakeLeagueRewardDesc& request) {
    HostLeague& league = *context.Village.Season->League;
    const LeagueError error = league.CanTakeReward(request.LeagueNumber, request.RewardIndex);
    context.Require(error == LeagueError::NoError, base::EnumText(error));
    league.SetRewardTaken(request.LeagueNumber, request.RewardIndex);
    context.Village.RemoveBonuses(league.NameOf(request.LeagueNumber, request.RewardIndex));
    const auto applied = Give(context, *league.FindReward(request.LeagueNumber, request.RewardIndex),
                              request.RewardActivateDesc, ResourceChangeReason::BattleRewardLeague);
    context.Answer<CmdTakeLeagueRewardAnswerDesc>([&](auto& answer) { answer.RewardApplyDesc = applied; });
}

/// Claims the reward of a victory. The copy that the client sends only identifies which one the player means.
void ClaimVictoryReward(const VillageRequest& context, const CmdProcessExtraLeagueRewardDesc& request) {
    BXList<LeagueRewardDesc>& rewards = context.Village.ServerData.LeagueRewards;
    const LeagueRewardDesc* requested =
        rewards.Find([&](const LeagueRewardDesc& reward) { return base::AreEqual(reward, request.LeagueReward); });
    context.Require(requested, "unknown reward");
    const LeagueRewardDesc reward = *requested;
    rewards.RemoveAt(requested - rewards.begin());
    context.Owner.ApplyLeagueReward(reward, {});
    if (!request.AdViewed) return;
    context.Require(context.Village.AdsController->CanTakeExtraLeagueReward(), "no more adverts today");
    context.Village.AdsController->TakeExtraLeagueReward(reward);
    context.Village.AdvertisementViewed(0); // counts for tasks; all adverts have type 0
}

// ---- Challenges

void JoinChallenge(const VillageRequest& context, const CmdJoinChallengeDesc& request) {
    ChallengeController& challenges = *context.Village.ChallengeController;
    const ChallengeJoiningResult result = challenges.CanJoin(request.ChallengeID);
    PersonalChallengeResultDesc ownResult;
    if (result == ChallengeJoiningResult::Success) {
        ownResult = context.Realm.Challenges->Join(context.Account, request.ChallengeID);
        challenges.PayJoiningCost(request.ChallengeID);
        challenges.JoinChallenge(ownResult);
    }
    context.Answer<CmdJoinChallengeAnswerDesc>([&](auto& answer) {
        answer.ChallengeID = request.ChallengeID;
        answer.JoiningResult = result;
        answer.ChallengeResultDesc = ownResult;
    });
}
void ClaimChallengeReward(const VillageRequest& context, const CmdTakeChallengeRewardDesc& request) {
    ChallengeController& challenges = *context.Village.ChallengeController;
    if (!challenges.IsJoined(request.ChallengeID))
        return; // the challenge has just been removed, and its reward was given
    context.Require(challenges.CanTakeReward(request.ChallengeID),
                    "the reward isn't available yet, or was already taken");
    const auto& ownResult = challenges.GetChallengeResultDesc(request.ChallengeID);
    challenges.TakeChallengeReward(request.ChallengeID);
    context.Realm.Challenges->Put(ownResult);
}

/// Adds the names of the players' clans, which the challenges don't know.
template <class Row> BXList<Row> WithClans(const VillageRequest& context, BXList<Row> rows) {
    std::map<int32_t, std::string> clans; // by member
    for (const Clan& clan : context.Realm.Clans->All())
        for (const auto& member : clan.Members) clans[member.AccountId] = clan.Info.Name;
    for (Row& row : rows) row.PlayerClanName = clans[row.AccountID];
    return rows;
}

void GetChallengeLeaderboard(const VillageRequest& context, const CmdGetChallengeLeaderboardDesc& request) {
    context.Answer<CmdGetChallengeLeaderboardAnswerDesc>([&](auto& answer) {
        answer.ChallengeID = request.ChallengeID;
        answer.ChallengeResults =
            WithClans(context, context.Realm.Challenges->Leaderboard(request.ChallengeID, context.Account));
    });
}
void GetChampions(const VillageRequest& context, const CmdGetLastChampionsLeaderboardDesc&) {
    context.Answer<CmdGetLastChampionsLeaderboardAnswerDesc>([&](auto& answer) {
        answer.LastChampionsDescs = WithClans(context, context.Realm.Challenges->LastChampions());
    });
}
void GetChallengeSeason(const VillageRequest& context, const CmdGetSeasonLeaderboardDesc& request) {
    context.Answer<CmdGetSeasonLeaderboardAnswerDesc>([&](auto& answer) {
        answer.Season = request.Season;
        answer.Year = request.Year;
        answer.SeasonLeaderboardDescs =
            WithClans(context, context.Realm.Challenges->SeasonLeaderboard(request.Season, request.Year));
    });
}
void GetSeasonRank(const VillageRequest& context, const CmdGetPlaceInSeasonLeaderboardDesc& request) {
    context.Answer<CmdGetPlaceInSeasonLeaderboardAnswerDesc>([&](auto& answer) {
        answer.Year = request.Year;
        answer.SeasonType = request.SeasonType;
        answer.Place = context.Realm.Challenges->SeasonRank(request.SeasonType, request.Year, context.Account);
    });
}

// ---- The tutorial

void PlayTutorial(const VillageRequest& context, const CmdPlayTutorialPackageDesc& request) {
    context.Require(context.Village.TutorialController->CanPlayTutorialPackage(request.PackageID));
    context.Village.PlayTutorialPackage(request.PackageID);
}
void FinishScreen(const VillageRequest& context) {
    context.Require(context.Village.TutorialController->CanStartNextScreen(), "no tutorial screen can start");
    context.Village.FinishTutorialScreen(/*saveProgress*/ true);
    context.Answer();
}
void FinishTutorialScreen(const VillageRequest& context, const CmdFinishTutorialScreenDesc&) { FinishScreen(context); }
/// The battle's results in the request have no effect: the only reward is that of the tutorial screen.
void FinishTutorialBattle(const VillageRequest& context, const CmdFinishTutorialScreenTrainingBattleDesc&) {
    FinishScreen(context);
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
