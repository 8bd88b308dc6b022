/*
 * Connects each supported kind of task with the action that takes the player to where it can be
 * done. The table Ways gives a task type its condition and two actions, one for the task list and
 * one for the line on the main screen. FindWay does the lookup for both public functions, so
 * Exists and Go agree as long as neither the task nor the condition changes between the calls. An
 * action typically opens a panel or building and passes a callback that does the rest once it is
 * there.
 */
#include "screens/tasks/TaskWays.h"

#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/lobby/BattleSearch.h"
#include "client/village/PlayersVillage.h"
#include "game/data/balance/TaskSettings.h"
#include "screens/shared/HeaderPanel.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/halves/VillageSubpanels.h"
#include "screens/tasks/DailyTasksPanel.h"
#include "ui/screens/PanelType.h"

using Tasks::Task;
using ZR_Core::TaskType;

namespace {

bool Always() { return true; }

// ---- To battle

bool CanFight() { return !MultiPlayerManager::Instance().BattleSearch().IsSearchingForBattle(); }
void ToBattle(const Task&) {
    SubpanelsContainer::Open<IBattleSettingsPanel>(PanelType::BattleSettingsPanel, [](auto&) {});
}
// The mode is a template argument because Ways stores plain function pointers, which can't carry a
// captured value.
template <BattleMode Mode> void ToBattleOf(const Task&) {
    SubpanelsContainer::Open<IBattleSettingsPanel>(PanelType::BattleSettingsPanel,
                                                   [](auto& battle) { battle.ForceSelectBattleMode(Mode); });
}

// ---- Into a building

void Enter(
    VillageBuildingType building, std::function<void(Panel*)> then = [](Panel*) {}) {
    // `then` is captured by copy, so it stays valid even if the building opens after Enter has
    // returned.
    BuildingPanel::Enter(building, [then](const engine::Handle<Panel>& panel) { then(panel.Get()); });
}

// The task must have upgrade settings. A Drakkar task leads to the Shipyard, any other building to
// itself.
VillageBuildingType BuildingOf(const Task& task) {
    const auto building = task.Settings<ZR_Core::UpgradeBuildingTaskSettings>().VillageBuildingType;
    return building == VillageBuildingType::Drakkar ? VillageBuildingType::Shipyard : building;
}
void ToUpgrade(const Task& task) {
    const VillageBuildingType building = BuildingOf(task);
    Enter(building, [building](Panel*) {
        // Other buildings open without an arrow. The header stays null for them, which also covers
        // the case that there is no current header.
        const bool isPointedAt = building == VillageBuildingType::Shrine || building == VillageBuildingType::Smithy;
        if (const auto* const header = isPointedAt ? HeaderPanel::Current() : nullptr)
            header->BuildingUpgradeBehaviour()->TaskArrow()->ShowTaskArrow();
    });
}

template <CharactersSubpanelOpenSourceType Source> void ToSquad(const Task&) {
    VillageSubpanels::OpenIn(VillageBuildingType::GreatHall, [](auto& halves) { halves.ShowStartArsenalFrom(Source); });
}
void ToHall(const Task&) { Enter(VillageBuildingType::GreatHall); }
void ToSmithy(const Task&) { Enter(VillageBuildingType::Smithy); }

void ToChallenges(const Task&) {
    Enter(VillageBuildingType::Ting, [](Panel* panel) {
        if (auto* const ting = dynamic_cast<ITingPanel*>(panel)) ting->ShowChallengeLeaders(0);
    });
}

// ---- To the player's account and friends

void ToAccount(const Task&) {
    VillageSubpanels::Open([](auto& halves) { halves.ForceShowAccount(false); });
}
void ToMail(const Task&) {
    // With a mail address already set, the click does nothing.
    if (PlayersSession().AccountDesc.Mail.empty())
        VillageSubpanels::Open([](auto& halves) { halves.ForceShowAccount(true); });
}
void ToName(const Task&) {
    VillageSubpanels::Open([](auto& halves) { halves.ShowProfileFull(true); });
}
void ToFriends(const Task&) {
    SubpanelsContainer::Open<ICommunicationsPanel>(
        PanelType::CommunicationsPanel, [](auto& screen) { screen.OpenChatSubpanel(ChatChannelType::FriendList); });
}
// Doing nothing still counts as a way: Exists is true for this function but would be false for
// nullptr.
void Stay(const Task&) {}

void ToAdverts(const Task&) {
    SubpanelsContainer::Open<DailyTasksPanel>(PanelType::DailyTasksPanel, [](auto& tasks) { tasks.ShowAdverts(); });
}

// ---- All of them

struct Way {
    TaskType Type;
    // Evaluated at each lookup, so a way can vanish and return, for example while a battle is
    // being searched for.
    bool (*IsThere)();
    void (*FromList)(const Task&);
    void (*FromLine)(const Task&); // none: the line has no button for it
};
using enum TaskType;
// The lookup takes the first row with a matching type, so a second row for the same type would
// have no effect. FromList must be set in each row if the list is to offer the way.
constexpr Way Ways[] = {
    {GeneralTaskPlayBattles, CanFight, ToBattle, ToBattle},
    {GeneralTaskWinBattles, CanFight, ToBattle, ToBattle},
    {GeneralTaskPlayTrainingBattles, CanFight, ToBattleOf<BattleMode::Training>, ToBattleOf<BattleMode::Training>},
    {GeneralTaskWinMoreBattles, CanFight, ToBattle, nullptr},
    {GeneralTaskPlayMoreBattles, CanFight, ToBattle, nullptr},
    {GeneralTaskDestroyDrakkars, CanFight, ToBattle, nullptr},
    {GeneralTaskTakeTrophies, CanFight, ToBattleOf<BattleMode::Rating>, nullptr},
    {GeneralTaskUpgradePlayer, CanFight, ToBattle, nullptr},
    {GeneralTaskHireCharaters, Always, ToSquad<CharactersSubpanelOpenSourceType::Tasks>, ToHall},
    {GeneralTaskHireCharacterType, Always, ToSquad<CharactersSubpanelOpenSourceType::HireBerserkTask>, nullptr},
    {GeneralTaskUpgradeCharaters, Always, ToSquad<CharactersSubpanelOpenSourceType::Tasks>, nullptr},
    {GeneralTaskUpgradeBuilding, Always, ToUpgrade, ToUpgrade},
    {GeneralTaskSmithing, Always, ToSmithy, nullptr},
    {GeneralTaskTiedMail, Always, ToAccount, ToMail},
    {GeneralTaskConnectSocialNetwork, Always, ToAccount, ToAccount},
    {GeneralTaskInviteSocialFriends, Always, ToFriends, Stay},
    {GeneralTaskChangeName, Always, ToName, ToName},
    {GeneralTaskChallengeSeasonTopN, Always, ToChallenges, nullptr},
    {RepeatableTaskAdvertisementView, AdsTaskTab::HasAdvertToWatch, ToAdverts, nullptr},
    {TimeLimitedDestroyDrakkars, CanFight, ToBattle, nullptr},
    {TimeLimitedKillsCharactersWithTorch, CanFight, ToBattle, nullptr},
    {TimeLimitedKillsPlayers, CanFight, ToBattle, nullptr},
    {TimeLimitedWinWithOneCharacter, CanFight, ToBattle, nullptr},
    {TimeLimitedSuperWin, CanFight, ToBattle, nullptr},
    {TimeLimitedYule, Always, ToChallenges, nullptr},
};

// Returns null for a type without a row, a completed task, an unmet condition or an empty
// FromLine. The test against the end must come first, because the last one dereferences `way`.
auto FindWay(const Task& task, TaskWays::From from) -> void (*)(const Task&) {
    const auto way = std::ranges::find(Ways, task.TaskType(), &Way::Type);
    if (way == std::end(Ways) || task.IsCompleted() || !way->IsThere()) return nullptr;
    return from == TaskWays::From::Line ? way->FromLine : way->FromList;
}

}

bool TaskWays::Exists(const Task& task, From from) { return FindWay(task, from); }
// Looks the way up again, so a click on an outdated button does nothing.
void TaskWays::Go(const Task& task, From from) {
    if (const auto go = FindWay(task, from)) go(task);
}
