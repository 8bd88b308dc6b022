#include "screens/tasks/TaskNavigation.h"

#include "app/profile/Profile.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/lobby/BattleSearch.h"
#include "client/village/ChallengeControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/data/balance/TaskSettings.h"
#include "screens/shared/HeaderPanel.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "screens/tasks/DailyTasksPanel.h"
#include "ui/screens/PanelType.h"

using Tasks::Task;
using ZR_Core::ChallengeDesc;
using ZR_Core::ChallengeStatus;
using ZR_Core::TaskType;

namespace {

bool Always() { return true; }

// ---- Battles

bool CanFight() { return !MultiPlayerManager::Instance().BattleSearch().IsSearchingForBattle(); }
/// Training and raids don't count for these tasks, so OnBattleButtonClick selects online battles instead. Any other
/// mode that the player used last is kept.
void ToBattle(const Task&) {
    SubpanelsContainer::Open<IBattleSettingsPanel>(PanelType::BattleSettingsPanel, [](auto& battle) {
        const auto& last = Profile::Instance().SelectedStorage;
        if (last.SelectedRaidMode || last.SelectedBattleMode == BattleMode::Training) battle.OnBattleButtonClick();
    });
}
template <BattleMode Mode> void ToBattleMode(const Task&) {
    SubpanelsContainer::Open<IBattleSettingsPanel>(PanelType::BattleSettingsPanel,
                                                   [](auto& battle) { battle.ForceSelectBattleMode(Mode); });
}

// ---- Buildings

void Enter(
    VillageBuildingType building, std::function<void(Panel*)> then = [](Panel*) {}) {
    BuildingPanel::Enter(building, [then](const engine::Handle<Panel>& panel) { then(panel.Get()); });
}

VillageBuildingType GetTaskBuilding(const Task& task) {
    const auto building = task.Settings<ZR_Core::UpgradeBuildingTaskSettings>().VillageBuildingType;
    return building == VillageBuildingType::Drakkar ? VillageBuildingType::Shipyard : building;
}
void ToUpgrade(const Task& task) {
    const VillageBuildingType building = GetTaskBuilding(task);
    Enter(building, [building](Panel*) {
        const bool hasUpgradeButtonInHeader =
            building == VillageBuildingType::Shrine || building == VillageBuildingType::Smithy;
        if (const auto* const header = hasUpgradeButtonInHeader ? HeaderPanel::Current() : nullptr)
            header->BuildingUpgradeBehaviour()->TaskArrow()->ShowTaskArrow();
    });
}

template <CharactersSubpanelOpenSourceType Source> void ToSquad(const Task&) {
    VillageSubpanels::OpenIn(VillageBuildingType::GreatHall, [](auto& halves) { halves.ShowStartArsenalFrom(Source); });
}
void ToHall(const Task&) { Enter(VillageBuildingType::GreatHall); }
void ToSmithy(const Task&) {
    VillageSubpanels::OpenIn(VillageBuildingType::Smithy, [](auto& halves) { halves.ShowStartSmith(); });
}

/// The ID 0 means no particular challenge.
void ToChallenge(int32_t challenge) {
    Enter(VillageBuildingType::Ting, [challenge](Panel* panel) {
        if (auto* const ting = dynamic_cast<ITingPanel*>(panel)) ting->ShowChallengeLeaders(challenge);
    });
}
void ToChallenges(const Task&) { ToChallenge(0); }

/// Opens the first Yule challenge that the task still needs: a running one, or else a future one.
void ToYule(const Task& task) {
    const auto& completed = task.ProgressSettings<ZR_Core::YuleTaskProgress>().CompletedChallenges;
    const auto challenges = PlayerChallenges().GetChallengeDescs().FindAll([&](const ChallengeDesc& one) {
        const auto type = one.SpecificChallengeType();
        return type != ZR_Core::SpecificChallengeType::Default && !completed.Contains(type) &&
               (one.Status == ChallengeStatus::Active || one.Status == ChallengeStatus::Planned);
    });
    const auto next = std::ranges::min_element(challenges, {}, &ChallengeDesc::StartDate);
    ToChallenge(next == challenges.end() ? 0 : next->ID);
}

// ---- Account and friends. `true` adds an arrow that points to the e-mail address or the name.

void ToAccount(const Task&) {
    VillageSubpanels::Open([](auto& halves) { halves.ForceShowAccount(/*showWithMailArrow*/ false); });
}
void ToMail(const Task&) {
    if (PlayerSession().AccountDesc.Mail.empty())
        VillageSubpanels::Open([](auto& halves) { halves.ForceShowAccount(/*showWithMailArrow*/ true); });
}
void ToName(const Task&) {
    VillageSubpanels::Open([](auto& halves) { halves.ShowProfileFull(/*showWithNameArrow*/ true); });
}
void ToFriends(const Task&) {
    SubpanelsContainer::Open<ICommunicationsPanel>(
        PanelType::CommunicationsPanel, [](auto& screen) { screen.OpenChatSubpanel(ChatChannelType::FriendList); });
}
void DoNothing(const Task&) {} // the button only closes the task's line on the main screen

void ToAdverts(const Task&) {
    SubpanelsContainer::Open<DailyTasksPanel>(PanelType::DailyTasksPanel, [](auto& tasks) { tasks.ShowAdverts(); });
}

// ---- Table

/// A task has a button in the task list, and can have another on its line on the main screen.
struct Route {
    TaskType Type;
    bool (*IsAvailable)();
    void (*FromList)(const Task&);
    void (*FromLine)(const Task&); // null: no such button
};
using enum TaskType;
constexpr Route Routes[] = {
    {GeneralTaskPlayBattles, CanFight, ToBattle, ToBattle},
    {GeneralTaskWinBattles, CanFight, ToBattle, ToBattle},
    {GeneralTaskPlayTrainingBattles, CanFight, ToBattleMode<BattleMode::Training>, ToBattleMode<BattleMode::Training>},
    {GeneralTaskWinMoreBattles, CanFight, ToBattle, nullptr},
    {GeneralTaskPlayMoreBattles, CanFight, ToBattle, nullptr},
    {GeneralTaskDestroyDrakkars, CanFight, ToBattle, nullptr},
    {GeneralTaskTakeTrophies, CanFight, ToBattleMode<BattleMode::Rating>, nullptr},
    {GeneralTaskUpgradePlayer, CanFight, ToBattle, nullptr},
    {GeneralTaskHireCharaters, Always, ToSquad<CharactersSubpanelOpenSourceType::Tasks>, ToHall},
    // In the balance, tasks of this type only ask for Berserks.
    {GeneralTaskHireCharacterType, Always, ToSquad<CharactersSubpanelOpenSourceType::HireBerserkTask>, nullptr},
    {GeneralTaskUpgradeCharaters, Always, ToSquad<CharactersSubpanelOpenSourceType::Tasks>, nullptr},
    {GeneralTaskUpgradeBuilding, Always, ToUpgrade, ToUpgrade},
    {GeneralTaskSmithing, Always, ToSmithy, nullptr},
    {GeneralTaskTiedMail, Always, ToAccount, ToMail},
    {GeneralTaskConnectSocialNetwork, Always, ToAccount, ToAccount},
    {GeneralTaskInviteSocialFriends, Always, ToFriends, DoNothing},
    {GeneralTaskChangeName, Always, ToName, ToName},
    {GeneralTaskChallengeSeasonTopN, Always, ToChallenges, nullptr},
    {RepeatableTaskAdvertisementView, AdsTaskTab::HasAdvertToWatch, ToAdverts, nullptr},
    {TimeLimitedDestroyDrakkars, CanFight, ToBattle, nullptr},
    {TimeLimitedKillsCharactersWithTorch, CanFight, ToBattle, nullptr},
    {TimeLimitedKillsPlayers, CanFight, ToBattle, nullptr},
    {TimeLimitedWinWithOneCharacter, CanFight, ToBattle, nullptr},
    {TimeLimitedSuperWin, CanFight, ToBattle, nullptr},
    {TimeLimitedYule, Always, ToYule, nullptr},
};

auto FindRoute(const Task& task, TaskNavigation::StartPoint from) -> void (*)(const Task&) {
    const auto route = std::ranges::find(Routes, task.TaskType(), &Route::Type);
    if (route == std::end(Routes) || task.IsCompleted() || !route->IsAvailable()) return nullptr;
    return from == TaskNavigation::StartPoint::Line ? route->FromLine : route->FromList;
}

}

bool TaskNavigation::Exists(const Task& task, StartPoint from) { return FindRoute(task, from); }
void TaskNavigation::NavigateTo(const Task& task, StartPoint from) {
    if (const auto go = FindRoute(task, from)) go(task);
}
