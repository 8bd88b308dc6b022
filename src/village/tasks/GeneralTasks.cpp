#include "base/Cancellation.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/buildings/VillageController.h"
#include "village/contests/ChallengeController.h"
#include "village/contests/ChallengeSeasons.h"
#include "village/heroes/Arsenal.h"
#include "village/session/GameTime.h"
#include "village/session/InvitedSocialFriendsControllerBase.h"
#include "village/session/SeasonControllers.h"
#include "village/session/TrainingBattles.h"
#include "village/session/TutorialController.h"
#include "village/session/VillageSessionBase.h"
#include "village/tasks/ComeIntoGameTask.h"
#include "village/tasks/TaskKinds.h"

// Tasks that stay until they are done.

namespace Tasks {

void FollowPlayerLevel(Task& task) {
    const auto update = [&task] { task.RaiseScoreTo(task.VillageController().Level()); };
    task.Follow(task.VillageController().EventBattlePointsChanged, update);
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
        EventUpdateProgress.SafeInvoke(*this, CurrentScore(), true);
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
    task.Follow(task.VillageController().EventStatisticChanged, update);
    update(task.VillageController().PlayerStatisticDesc);
}

/// Counts from when the player got the task. `Start` keeps the value of that time.
template <StatisticsActionType Counter, class Settings> void CountMore(Task& task, int64_t Settings::*Start) {
    const auto update = [&task, Start](const PlayerStatisticDesc& statistic) {
        task.SetCurrentScore(statistic.GetStatisticValue(Counter) - task.ProgressSettings<Settings>().*Start);
    };
    const PlayerStatisticDesc& now = task.VillageController().PlayerStatisticDesc;
    task.Follow(task.VillageController().EventStatisticChanged, update);
    if (int64_t& start = task.ProgressSettings<Settings>().*Start; start < 0)
        start = now.GetStatisticValue(Counter) - task.CurrentScore();
    else
        update(now);
}
void PlayMoreBattles(Task& task) {
    CountMore<StatisticsActionType::TotalBattles>(task, &PlayMoreBattlesTaskProgress::StartBattlePlayed);
}
void WinMoreBattles(Task& task) {
    CountMore<StatisticsActionType::TotalBattleWins>(task, &WinMoreBattlesTaskProgress::StartBattleWins);
}
void TakeTrophies(Task& task) {
    LeagueControllerBase& league = task.Session().LeagueController();
    const auto update = [&task, &league] { task.RaiseScoreTo(league.Trophies()); };
    task.Follow(league.EventTrophiesChanged, update);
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
    task.Follow(arsenal.EventCharactersChanged, update);
    update(arsenal.Characters());
}
bool IsAnybody(const Task&, const CharacterDesc&) { return true; }
bool IsOfType(const Task& task, const CharacterDesc& hero) {
    return hero.Type == task.Settings<HireCharacterTaskSettings>().CharacterType;
}

bool HasLevel(const Task& task, const CharacterDesc& hero) {
    return hero.Level() >= task.Settings<UpgradeCharactersTaskSettings>().CharacterLevel;
}
void RaiseHeroes(Task& task) {
    Arsenal& arsenal = task.VillageController().Arsenal();
    const auto update = [&task, &arsenal](const auto&...) {
        task.RaiseScoreTo(CountHeroes<HasLevel>(task, arsenal.Characters()));
    };
    task.Follow(task.VillageController().EventBattleEnded, update);
    task.Follow(arsenal.EventCharacterLevelIncreased, update);
    task.Follow(arsenal.EventCharactersChanged, update);
    task.Follow(arsenal.EventCharacterValorChanged, update);
    update();
}

// ---- The village

void UpgradeBuilding(Task& task) {
    VillageBuilding& building = task.VillageController().VillageBuildingsController->GetBuilding(
        task.Settings<UpgradeBuildingTaskSettings>().VillageBuildingType);
    task.RaiseScoreTo(building.Level());
    task.Follow(building.EventUpgradeFinished, [&task](const VillageBuilding& raised, bool isFinished) {
        if (isFinished) task.SetCurrentScore(raised.Level());
    });
}

/// Counts everything that the player has ever done, including before they got the task.
void ForgeItems(Task& task) {
    task.RaiseScoreTo(task.VillageController().PlayerVillageStatisticDesc.GetStatisticsValue(
        VillageStatisticsActionType::TotalCreateItems));
    task.Follow(task.VillageController().Smithy().EventItemCreated, [&task](const auto&...) { task.AddScore(1); });
}

void PlayTrainingBattles(Task& task) {
    task.Follow(task.Session().TutorialController->EventPackageFinished,
                [&task](int32_t package) { task.AddScore(package == TrainingBattles::PackageID); });
}

// ---- The account

void ConfirmEmail(Task& task) {
    task.SetCurrentScore(task.VillageController().IsEmailConfirmed());
    task.Follow(task.VillageController().EventEmailConfirmed,
                [&task](bool isConfirmed) { task.SetCurrentScore(isConfirmed); });
}

void ConnectSocialNetworks(Task& task) {
    const auto update = [&task] {
        const AccountDesc& account = task.Session().AccountDesc;
        task.SetCurrentScore(!account.FacebookID.empty() + !account.GameCenterID.empty() + !account.VKID.empty());
    };
    task.Follow(task.Session().EventSocialNetworkConnected, update);
    update();
}

/// The number of invited friends isn't known yet at login.
void InviteSocialFriends(Task& task) {
    InvitedSocialFriendsControllerBase& friends = *task.Session().InvitedSocialFriendsController;
    task.RaiseScoreTo(friends.InvitesCount());
    task.Follow(friends.EventInvitesCountChanged, [&task, &friends] { task.SetCurrentScore(friends.InvitesCount()); });
}

/// Completed immediately if the player chose a name before getting the task, because another one would cost money.
void CountNewNames(Task& task) {
    if (task.VillageController().FreeRenameCount() == 0) task.RaiseScoreTo(1);
    task.Follow(task.Session().EventNameChanged, [&task] { task.AddScore(1); });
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
        if (Season().SeasonType == ChallengeSeasonType::Default) TryIn(now);
        if (IsTriedIn(now))
            WaitForEnd();
        else // the season has ended in the meantime
            Session().ChallengeController->GetPlaceInSeasonLeaderboardAsync(
                Season().Year, Season().SeasonType, Method<&ChallengeSeasonTask::OnPlace>(this), m_request.Token());
    }
    void DeInit() override {
        m_request.Cancel();
        Task::DeInit();
    }

private:
    ChallengeSeasonTaskProgress& Season() { return ProgressSettings<ChallengeSeasonTaskProgress>(); }
    bool IsTriedIn(const ChallengeSeasonDesc& season) {
        return Season().SeasonType == season.SeasonType && Season().Year == season.SeasonYear();
    }
    void TryIn(const ChallengeSeasonDesc& season) {
        Season().SeasonType = season.SeasonType;
        Season().Year = season.SeasonYear();
    }
    void WaitForEnd() {
        Follow(Session().ChallengeController->EventSeasonFinished,
               [this](int32_t year, ChallengeSeasonType type, int32_t place) { OnSeasonFinished(year, type, place); });
    }

    void OnPlace(int32_t place) {
        if (!Judge(place)) WaitForEnd();
    }
    void OnSeasonFinished(int32_t year, ChallengeSeasonType type, int32_t place) {
        if (IsCompleted()) return;
        if (Season().Year != year || Season().SeasonType != type)
            throw base::Exception(
                base::Format("Expected year: {0}, season type: {1}, recevied year: {2}, season type: {3}",
                             Season().Year, Season().SeasonType, year, type));
        Judge(place);
    }
    bool Judge(int32_t place) {
        const auto& settings = Settings<ChallengeSeasonTaskSettings>();
        if (place >= settings.PlaceStart && place <= settings.PlaceEnd) {
            SetCurrentScore(1);
            return true;
        }
        const ChallengeSeasonDesc now = ChallengeSeasonUtils::GetCurrentSeason(GameTime());
        TryIn(IsTriedIn(now) ? now.GetNext() : now); // the host may be slightly ahead
        return false;
    }

    base::CancellationSource m_request;
};

using enum ZR_Core::TaskType;
using enum StatisticsActionType;
constexpr TaskKind GeneralKinds[] = {
    {GeneralTaskPlayBattles, Follows<ReachTotal<TotalBattles>>},
    {GeneralTaskHireCharaters, Follows<HireHeroes<IsAnybody>>},
    {GeneralTaskUpgradeCharaters, Follows<RaiseHeroes>},
    {GeneralTaskUpgradeBuilding, Follows<UpgradeBuilding>},
    {GeneralTaskWinBattles, Follows<ReachTotal<TotalBattleWins>>},
    {GeneralTaskDestroyDrakkars, Follows<ReachTotal<TotalDrakarsBurns>>},
    {GeneralTaskUpgradePlayer, Follows<FollowPlayerLevel>},
    {GeneralTaskSmithing, Follows<ForgeItems>},
    {GeneralTaskTiedMail, Follows<ConfirmEmail>},
    {GeneralTaskPlayTrainingBattles, Follows<PlayTrainingBattles>},
    {GeneralTaskConnectSocialNetwork, Follows<ConnectSocialNetworks>},
    {GeneralTaskTakeTrophies, Follows<TakeTrophies>},
    {GeneralTaskComeIntoGame, MakeTask<ComeIntoGameTask>},
    {GeneralTaskWinMoreBattles, Follows<WinMoreBattles>},
    {GeneralTaskInviteSocialFriends, Follows<InviteSocialFriends>},
    {GeneralTaskChangeName, Follows<CountNewNames>},
    {GeneralTaskChallengeSeasonTopN, MakeTask<ChallengeSeasonTask>},
    {GeneralTaskPlayMoreBattles, Follows<PlayMoreBattles>},
    {GeneralTaskHireCharacterType, Follows<HireHeroes<IsOfType>>},
};

}

std::span<const TaskKind> GeneralTaskKinds() { return GeneralKinds; }

}
