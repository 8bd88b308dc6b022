#include "base/Cancellation.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/buildings/VillageController.h"
#include "village/challenges/ChallengeController.h"
#include "village/challenges/ChallengeSeasons.h"
#include "village/heroes/Arsenal.h"
#include "village/session/GameTime.h"
#include "village/session/InvitedSocialFriendsControllerBase.h"
#include "village/session/SeasonControllers.h"
#include "village/session/TrainingBattles.h"
#include "village/session/TutorialController.h"
#include "village/session/VillageSessionBase.h"
#include "village/tasks/ComeIntoGameTask.h"
#include "village/tasks/TaskKinds.h"

// Tasks that stay until they are done. Only ComeIntoGameTask has a deadline.

namespace Tasks {

void TrackPlayerLevel(Task& task) {
    const auto update = [&task] { task.RaiseScoreTo(task.VillageController().Level()); };
    task.SubscribeTo(task.VillageController().EventBattlePointsChanged, update);
    update();
}

// ---- Logging in on a certain day

int32_t ComeIntoGameTask::CurrentDay() const {
    const auto dateOf = [&](base::DateTime time) { return (time + Session().PlayerDesc.TimeZoneOffset).Date(); };
    return (dateOf(GameTime()) - dateOf(Session().AccountDesc.CreateDate)).Days() + 1;
}

void ComeIntoGameTask::Tick() {
    const int32_t day = CurrentDay();
    if (GoalScore() < day)
        EventUpdateProgress.SafeInvoke(*this, CurrentScore(), true); // the task has failed
    else if (CurrentScore() != day)
        EventUpdateProgress.SafeInvoke(*this, day, false);
}

namespace {

// ---- Battles

/// Counts everything that the player has ever done, including before they got the task.
template <StatisticsActionType Counter> void ReachTotal(Task& task) {
    const auto update = [&task](const PlayerStatisticDesc& statistic) {
        task.RaiseScoreTo(statistic.GetStatisticValue(Counter));
    };
    task.SubscribeTo(task.VillageController().EventStatisticChanged, update);
    update(task.VillageController().PlayerStatisticDesc);
}

/// Counts from when the player got the task. `Start` is the counter's value at that time, or -1 if it isn't set yet.
template <StatisticsActionType Counter, class Settings> void CountMore(Task& task, int64_t Settings::*Start) {
    const auto update = [&task, Start](const PlayerStatisticDesc& statistic) {
        task.SetCurrentScore(statistic.GetStatisticValue(Counter) - task.ProgressSettings<Settings>().*Start);
    };
    const PlayerStatisticDesc& current = task.VillageController().PlayerStatisticDesc;
    task.SubscribeTo(task.VillageController().EventStatisticChanged, update);
    if (int64_t& start = task.ProgressSettings<Settings>().*Start; start < 0)
        start = current.GetStatisticValue(Counter) - task.CurrentScore();
    else
        update(current);
}
void PlayMoreBattles(Task& task) {
    CountMore<StatisticsActionType::TotalBattles>(task, &PlayMoreBattlesTaskProgress::StartBattlePlayed);
}
void WinMoreBattles(Task& task) {
    CountMore<StatisticsActionType::TotalBattleWins>(task, &WinMoreBattlesTaskProgress::StartBattleWins);
}
void ReachTrophies(Task& task) {
    // Not the league's: on the client, it shows the trophies from before a battle until the player sees the results.
    const auto update = [&task] { task.RaiseScoreTo(task.Session().PlayerDesc.LeagueDesc.Trophies); };
    task.SubscribeTo(task.Session().LeagueController().EventTrophiesChanged, update);
    update();
}

// ---- Heroes

template <bool (*IsWanted)(const Task& task, const CharacterDesc& hero)>
int32_t CountHeroes(const Task& task, const Arsenal::Heroes& heroes) {
    return static_cast<int32_t>(
        std::ranges::count_if(heroes, [&](const auto& hero) { return IsWanted(task, *hero.Value); }));
}

template <bool (*IsWanted)(const Task& task, const CharacterDesc& hero)> void HireHeroes(Task& task) {
    Arsenal& arsenal = task.VillageController().Arsenal();
    const auto update = [&task](const Arsenal::Heroes& heroes) {
        task.RaiseScoreTo(CountHeroes<IsWanted>(task, heroes));
    };
    task.SubscribeTo(arsenal.EventCharactersChanged, update);
    update(arsenal.Characters());
}
// Heroes on trial aren't hired.
bool IsAnyHero(const Task&, const CharacterDesc& hero) { return !hero.IsTrial(); }
bool IsOfType(const Task& task, const CharacterDesc& hero) {
    return !hero.IsTrial() && hero.Type == task.Settings<HireCharacterTaskSettings>().CharacterType;
}

bool HasLevel(const Task& task, const CharacterDesc& hero) {
    return !hero.IsTrial() && hero.Level() >= task.Settings<UpgradeCharactersTaskSettings>().CharacterLevel;
}
void RaiseHeroes(Task& task) {
    Arsenal& arsenal = task.VillageController().Arsenal();
    const auto update = [&task, &arsenal](const auto&...) {
        task.RaiseScoreTo(CountHeroes<HasLevel>(task, arsenal.Characters()));
    };
    task.SubscribeTo(task.VillageController().EventBattleEnded, update);
    task.SubscribeTo(arsenal.EventCharacterLevelIncreased, update);
    task.SubscribeTo(arsenal.EventCharactersChanged, update);
    task.SubscribeTo(arsenal.EventCharacterValorChanged, update);
    update();
}

// ---- The village

void UpgradeBuilding(Task& task) {
    VillageBuilding& building = task.VillageController().VillageBuildingsController->GetBuilding(
        task.Settings<UpgradeBuildingTaskSettings>().VillageBuildingType);
    task.RaiseScoreTo(building.Level());
    task.SubscribeTo(building.EventUpgradeFinished, [&task](const VillageBuilding& changed, bool isUpgraded) {
        if (isUpgraded) task.SetCurrentScore(changed.Level());
    });
}

/// Counts everything that the player has ever forged, including before they got the task.
void ForgeItems(Task& task) {
    task.RaiseScoreTo(task.VillageController().PlayerVillageStatisticDesc.GetStatisticsValue(
        VillageStatisticsActionType::TotalCreateItems));
    task.SubscribeTo(task.VillageController().Smithy().EventItemCreated, [&task](const auto&...) { task.AddScore(1); });
}

void PlayTrainingBattles(Task& task) {
    task.SubscribeTo(task.Session().TutorialController->EventPackageFinished,
                     [&task](int32_t package) { task.AddScore(package == TrainingBattles::PackageID); });
}

// ---- The account

void ConfirmEmail(Task& task) {
    task.SetCurrentScore(task.VillageController().IsEmailConfirmed());
    task.SubscribeTo(task.VillageController().EventEmailConfirmed,
                     [&task](bool isConfirmed) { task.SetCurrentScore(isConfirmed); });
}

void ConnectSocialNetworks(Task& task) {
    const auto update = [&task] {
        const AccountDesc& account = task.Session().AccountDesc;
        task.SetCurrentScore(!account.FacebookID.empty() + !account.GameCenterID.empty() + !account.VKID.empty());
    };
    task.SubscribeTo(task.Session().EventSocialNetworkConnected, update);
    update();
}

/// The number of invited friends isn't known yet at login, so it doesn't lower the score then.
void InviteSocialFriends(Task& task) {
    InvitedSocialFriendsControllerBase& friends = *task.Session().InvitedSocialFriendsController;
    task.RaiseScoreTo(friends.InvitesCount());
    task.SubscribeTo(friends.EventInvitesCountChanged,
                     [&task, &friends] { task.SetCurrentScore(friends.InvitesCount()); });
}

/// Completed immediately if the player chose a name before getting the task, because another one would cost money.
void CountNewNames(Task& task) {
    if (task.VillageController().FreeRenameCount() == 0) task.RaiseScoreTo(1);
    task.SubscribeTo(task.Session().EventNameChanged, [&task] { task.AddScore(1); });
}

// ---- A top rank in a season. Players who don't reach it try again in the next one.

class ChallengeSeasonTask final : public Task {
public:
    using Task::Task;

    void Init(VillageSessionBase& session, ::TaskController& taskController) override {
        Task::Init(session, taskController);
        m_request = base::CancellationSource();
        if (IsCompleted()) return;
        const ChallengeSeasonDesc now = ChallengeSeasonUtils::GetCurrentSeason(GameTime());
        if (Season().SeasonType == ChallengeSeasonType::Default) SetSeason(now);
        if (IsInSeason(now))
            WaitForEnd();
        else // the season has ended in the meantime
            Session().ChallengeController->GetPlaceInSeasonLeaderboardAsync(
                Season().Year, Season().SeasonType, Method<&ChallengeSeasonTask::OnRankReceived>(this),
                m_request.Token());
    }
    void DeInit() override {
        m_request.Cancel();
        Task::DeInit();
    }

private:
    ChallengeSeasonTaskProgress& Season() { return ProgressSettings<ChallengeSeasonTaskProgress>(); }
    bool IsInSeason(const ChallengeSeasonDesc& season) {
        return Season().SeasonType == season.SeasonType && Season().Year == season.SeasonYear();
    }
    void SetSeason(const ChallengeSeasonDesc& season) {
        Season().SeasonType = season.SeasonType;
        Season().Year = season.SeasonYear();
    }
    void WaitForEnd() {
        SubscribeTo(
            Session().ChallengeController->EventSeasonFinished,
            [this](int32_t year, ChallengeSeasonType type, int32_t rank) { OnSeasonFinished(year, type, rank); });
    }

    void OnRankReceived(int32_t rank) {
        if (!CheckRank(rank)) WaitForEnd();
    }
    void OnSeasonFinished(int32_t year, ChallengeSeasonType type, int32_t rank) {
        if (IsCompleted()) return;
        if (Season().Year != year || Season().SeasonType != type)
            throw base::Exception(
                base::Format("Expected year: {0}, season type: {1}, recevied year: {2}, season type: {3}",
                             Season().Year, Season().SeasonType, year, type));
        CheckRank(rank);
    }
    bool CheckRank(int32_t rank) {
        const auto& settings = Settings<ChallengeSeasonTaskSettings>();
        if (rank >= settings.PlaceStart && rank <= settings.PlaceEnd) {
            SetCurrentScore(1);
            return true;
        }
        const ChallengeSeasonDesc now = ChallengeSeasonUtils::GetCurrentSeason(GameTime());
        // If this machine's clock is slightly behind the host's, `now` is still the season that has ended.
        SetSeason(IsInSeason(now) ? now.GetNext() : now);
        return false;
    }

    base::CancellationSource m_request;
};

using enum ZR_Core::TaskType;
using enum StatisticsActionType;
constexpr TaskTypeInfo GeneralTypeInfos[] = {
    {GeneralTaskPlayBattles, Tracks<ReachTotal<TotalBattles>>},
    {GeneralTaskHireCharaters, Tracks<HireHeroes<IsAnyHero>>},
    {GeneralTaskUpgradeCharaters, Tracks<RaiseHeroes>},
    {GeneralTaskUpgradeBuilding, Tracks<UpgradeBuilding>},
    {GeneralTaskWinBattles, Tracks<ReachTotal<TotalBattleWins>>},
    {GeneralTaskDestroyDrakkars, Tracks<ReachTotal<TotalDrakarsBurns>>},
    {GeneralTaskUpgradePlayer, Tracks<TrackPlayerLevel>},
    {GeneralTaskSmithing, Tracks<ForgeItems>},
    {GeneralTaskTiedMail, Tracks<ConfirmEmail>},
    {GeneralTaskPlayTrainingBattles, Tracks<PlayTrainingBattles>},
    {GeneralTaskConnectSocialNetwork, Tracks<ConnectSocialNetworks>},
    {GeneralTaskTakeTrophies, Tracks<ReachTrophies>},
    {GeneralTaskComeIntoGame, MakeTask<ComeIntoGameTask>},
    {GeneralTaskWinMoreBattles, Tracks<WinMoreBattles>},
    {GeneralTaskInviteSocialFriends, Tracks<InviteSocialFriends>},
    {GeneralTaskChangeName, Tracks<CountNewNames>},
    {GeneralTaskChallengeSeasonTopN, MakeTask<ChallengeSeasonTask>},
    {GeneralTaskPlayMoreBattles, Tracks<PlayMoreBattles>},
    {GeneralTaskHireCharacterType, Tracks<HireHeroes<IsOfType>>},
};

}

std::span<const TaskTypeInfo> GeneralTaskTypeInfos() { return GeneralTypeInfos; }

}
